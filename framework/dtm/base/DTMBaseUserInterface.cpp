#include "framework/dtm/base/DTMBase.h"

#include "framework/dtm/base/Entry.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/XMLDocumentWriter.h"

// ---- Which control a function has ----

HRESULT CDTMBase::_GetActiveXGuid(BSTR functionCall, BSTR* result)
{
    const auto body = [&](CDTMBaseImpl& impl, _bstr_t& text)
    { text = impl.GetFunctionManager().FindActiveXClassId(functionCall); };
    return CEntry(*this, "CDTMBase::_GetActiveXGuid", FdtCondition::DtmActiveXInformation)
        .Fetch(result, body);
}

HRESULT CDTMBase::_GetActiveXProgId(BSTR functionCall, BSTR* result)
{
    const auto body = [&](CDTMBaseImpl& impl, _bstr_t& text)
    { text = impl.GetFunctionManager().FindActiveXProgId(functionCall); };
    return CEntry(*this, "CDTMBase::_GetActiveXProgId", FdtCondition::DtmActiveXInformation)
        .Fetch(result, body);
}

// ---- A control comes and goes ----

HRESULT CDTMBase::_RegisterActiveXControl(BSTR progId, BSTR invokeId, IUnknown* control, VARIANT_BOOL lock,
                                          VARIANT_BOOL* result)
{
    const auto body = [&](CDTMBaseImpl& impl)
    {
        impl.GetUIManager().RegisterControl(progId, invokeId, control);  // it stays when the lock is refused
        return lock != VARIANT_TRUE || impl.GetPersistenceManager().LockDataSet();
    };
    return CEntry(*this, "CDTMBase::_RegisterActiveXControl").Ask(result, body);
}

HRESULT CDTMBase::_UnregisterActiveXControl(BSTR invokeId, VARIANT_BOOL unlock, VARIANT_BOOL* result)
{
    const auto body = [&](CDTMBaseImpl& impl)
    {
        impl.GetUIManager().UnregisterControl(invokeId);
        if (unlock == VARIANT_TRUE) impl.GetPersistenceManager().UnlockDataSet();
        return true;
    };
    return CEntry(*this, "CDTMBase::_UnregisterActiveXControl").Ask(result, body);
}

HRESULT CDTMBase::_CloseRequest(BSTR invokeId)
{
    const CEntry entry(*this, "CDTMBase::_CloseRequest");
    return entry.Do([&](CDTMBaseImpl& impl) { impl.GetUIManager().CloseRequest(invokeId); });
}

// ---- What a control asks ----

// Needs nothing of the DTM, so that a control gets an answer also after the release.
HRESULT CDTMBase::_GetLanguageText(BSTR key, BSTR* result)
{
    if (!result) return E_POINTER;
    *result = nullptr;
    return Guard("CDTMBase::_GetLanguageText", [&] { *result = GetLanguageText(key).copy(); });
}

HRESULT CDTMBase::_GetVersionInfo(BSTR* result)
{
    const CEntry entry(*this, "CDTMBase::_GetVersionInfo");
    return entry.Fetch(result, [&](CDTMBaseImpl&, _bstr_t& text) { text = GetVersionInfo(); });
}

HRESULT CDTMBase::_GetDTMInfo(BSTR* result)
{
    const CEntry entry(*this, "CDTMBase::_GetDTMInfo");
    if (!result) return E_POINTER;

    const auto body = [&] { *result = BuildDTMInfo().copy(); };
    const HRESULT outcome = GuardWithErrorInfo(entry.GetLocation(), body, entry.GetContext());
    if (FAILED(outcome)) *result = SysAllocString(L"<DTMInfo/>");
    return outcome;
}

_bstr_t CDTMBase::BuildDTMInfo() const
{
    CXMLDocumentWriter info;
    info.AddElement(L"DTMInfo");
    info.SetAttribute(L"state", CDTMStateMachine::GetStateName(GetState()));
    info.SetAttribute(L"dataSetState", DataSetStateToString(GetDataSetState()));
    info.SetAttribute(L"tag", GetInstanceText());
    info.SetAttribute(L"deviceDescription", GetDefaultTagText());
    info.SetAttribute(L"name", GetDeviceType().GetVerInfo_Name());
    info.SetAttribute(L"userLevel", UserLevelToString(GetUserInfo().GetUserLevel()));
    info.SetAttribute(L"isPrivateDialogEnabled", CConversions::bool_to_bstr(IsPrivateDialogEnabled()));
    info.SetAttribute(L"modifiedInDevice", CConversions::bool_to_bstr(IsModifiedInDevice()));
    return info.GetXml();
}

HRESULT CDTMBase::_GetItem(BSTR name, VARIANT* result)
{
    if (!result) return E_POINTER;
    VariantInit(result);

    const auto body = [&]
    {
        CheckInitialized();
        _variant_t value;
        Callback_GetItem(name, value);
        *result = value.Detach();
    };
    return GuardWithErrorInfo("CDTMBase::_GetItem", body, GetInstanceText());
}

HRESULT CDTMBase::_SetItem(BSTR name, VARIANT value, VARIANT_BOOL* result)
{
    if (!result) return E_POINTER;
    *result = VARIANT_FALSE;

    const auto body = [&]
    {
        CheckInitialized();
        *result = CConversions::bool_to_variant_bool(Callback_SetItem(name, value));
    };
    return GuardWithErrorInfo("CDTMBase::_SetItem", body, GetInstanceText());
}
