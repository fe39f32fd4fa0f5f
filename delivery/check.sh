# check.sh OBJDUMP FOLDER: fails when a library there needs another than those of Windows, or when its entry points do
# not have their plain names.
set -euo pipefail
cd "$2"

windows="ADVAPI32 COMCTL32 GDI32 KERNEL32 OLE32 OLEAUT32 RPCRT4 SHELL32 SHLWAPI USER32 VERSION msvcrt"
entry_points="DllCanUnloadNow DllGetClassObject DllRegisterServer DllUnregisterServer"

for library in *.dll; do
    headers=$("$1" -p "$library")
    needed=$(sed -n 's/^\tDLL Name: //p' <<<"$headers")
    for name in $needed; do
        grep -qiwF "${name%.*}" <<<"$windows" || { echo "$library needs $name, which Windows does not bring."; exit 1; }
    done

    [[ $library = Qerit* ]] || continue
    exports=$(sed -n '/Name Pointer] Table/,/^$/s/^\t\[.*\] //p' <<<"$headers" | grep -v IBaseExceptionAdapter)
    [ "$(echo $exports)" = "$entry_points" ] || { echo "$library exports" $exports; exit 1; }
done
