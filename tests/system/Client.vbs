' A DTM that has just been created knows no frame application and takes no user.
Set dtm = CreateObject("Merolin500Qerit.DTMCore")
accepted = dtm.Config("<FDT/>")
Set dtm = Nothing
If VarType(accepted) = vbBoolean And Not accepted Then WScript.Echo "Config is refused"
