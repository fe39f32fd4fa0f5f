#include "framework/dtm/base/DTMBase.h"

#include "framework/documents/DTMInformationDocument.h"
#include "framework/dtm/base/Entry.h"
#include "framework/foundation/Path.h"
#include "framework/foundation/XMLLoader.h"

namespace
{
constexpr wchar_t ParameterSchema[] = L"x-schema:DTMParameterSchema.xml";

// A document that the frame's schemas refuse loses what the frame's FDT version does not know.
void FitToFrame(const CEntry& entry, const CDTMBaseImpl& impl,
                void (CXMLTagFilterBase::*filter)(_bstr_t&) const, _bstr_t& text)
{
    try
    {
        GetXMLLoader().Validate({}, text, true);
    }
    catch (const CBaseException&)
    {
        (impl.GetFdtVersionExtender()->GetXMLTagFilter().*filter)(text);
        GetXMLLoader().Validate(entry.GetLocation().GetText(), text, true);
    }
}

template <class Body>
HRESULT FetchAndLog(const CEntry& entry, const wchar_t* message, BSTR* result, Body&& body)
{
    const HRESULT outcome = entry.Fetch(result, body);
    if (result) entry.Log(LOG_LEVEL_LIBRARY_TRACE, message, *result);
    return outcome;
}
}  // namespace

// ---- Information ----

HRESULT CDTMBase::_GetInformation(BSTR* result)
{
    const CEntry entry(*this, "CDTMBase::_GetInformation", FdtCondition::DtmInformation);
    const auto body = [&](CDTMBaseImpl& impl, _bstr_t& text)
    {
        text = BuildInformationText();
        FitToFrame(entry, impl, &CXMLTagFilterBase::FilterInformationDocument, text);
    };
    return FetchAndLog(entry, L"Returned information XML", result, body);
}

_bstr_t CDTMBase::BuildInformationText()
{
    const _bstr_t finished = Callback_GetInformationXML();
    if (finished.length()) return finished;

    CDTMInformationDocumentImpl document(this);
    Callback_GetInformation(document);
    return document.GetXML();
}

HRESULT CDTMBase::_GetDeviceIdentificationInformation(BSTR deviceType, BSTR protocolId, BSTR* result)
{
    const auto body = [&](CDTMBaseImpl& impl, _bstr_t& text)
    {
        CDeviceType type(deviceType, &impl);
        if (!type.HasProtocol(protocolId)) return SignalErrorCode(impl, ErrorProtocolNotSupported);
        if (!Callback_IsDeviceTypeSupported(type)) return SignalErrorCode(impl, ErrorDeviceTypeNotSupported);

        text = Callback_GetDeviceIdentificationInformation(type, protocolId);
        if (!FileExists(CombinePath(impl.GetXMLSchemaPath(), protocolId)))
            SignalErrorCode(impl, ErrorNoProtocolSchema);
    };
    return CEntry(*this, "CDTMBase::_GetDeviceIdentificationInformation", FdtCondition::DtmInformation2)
        .Fetch(result, body);
}

// ---- Parameters and channels ----

HRESULT CDTMBase::_GetParameters(BSTR, BSTR* result)
{
    const CEntry entry(*this, "CDTMBase::_GetParameters", FdtCondition::DtmParameter);
    const auto body = [&](CDTMBaseImpl& impl, _bstr_t& text)
    {
        text = impl.GetParameterDocument().GetParameters();
        FitToFrame(entry, impl, &CXMLTagFilterBase::FilterParameterDocument, text);
    };
    return FetchAndLog(entry, L"Returned parameter document", result, body);
}

HRESULT CDTMBase::_SetParameters(BSTR, BSTR document, VARIANT_BOOL* result)
{
    const CEntry entry(*this, "CDTMBase::_SetParameters", {}, document);
    if (!result) return E_POINTER;
    *result = VARIANT_FALSE;

    bool locked = false;
    const auto body = [&](CDTMBaseImpl& impl)
    {
        try
        {
            Convert(entry.GetLocation(),
                    [&] { TakeParameters(entry.GetLocation(), document, locked, *result); });
        }
        catch (const CBaseException& failure)  // the user is told too, also of a refusal by the DTM's state
        {
            const CBaseException refusal(entry.GetLocation(), ErrorParameterDocumentRefused);
            impl.SignalError(refusal.GetDescription() + L" " + failure.GetDescription());
            LogCurrentFailure(entry.GetLocation(), entry.GetContext());
        }
        if (locked) impl.GetPersistenceManager().UnlockDataSet();
    };
    return entry.Do(body);
}

void CDTMBase::TakeParameters(const CLocation& here, const _bstr_t& text, bool& locked,
                              VARIANT_BOOL& delivered)
{
    VerifyCondition(FdtCondition::DtmParameter);
    if (GetUserInfo().GetUserLevel() == LevelObserver) throw CBaseException(here, ErrorUserLevel);

    CDTMParameterDocumentImpl document;
    document.Init(nullptr, text);
    locked = GetPersistenceManager().LockDataSet();
    if (!locked) return;

    VerifyCondition(FdtCondition::DtmParameter);  // the frame may have begun the release before it answered
    GetXMLLoader().CheckNamespace(LoadFdtXml(text, true), ParameterSchema);
    const bool changed = Callback_SetParameterDocument(document);
    delivered = VARIANT_TRUE;
    if (!changed) return;

    SetDataSetState(DataSetValidModified);
    GetPersistenceManager().Publish(true, false);
}

HRESULT CDTMBase::_GetChannels(IFdtChannelCollection** result)
{
    const CEntry entry(*this, "CDTMBase::_GetChannels", FdtCondition::DtmChannel);
    if (!result) return E_POINTER;
    *result = nullptr;
    return entry.Do([&](CDTMBaseImpl& impl) { *result = impl.GetChannelCollection().Detach(); });
}

// ---- Functions ----

HRESULT CDTMBase::_GetFunctions(BSTR operationPhase, BSTR* result)
{
    const CEntry entry(*this, "CDTMBase::_GetFunctions", FdtCondition::GetFunctions);
    const auto body = [&](CDTMBaseImpl& impl, _bstr_t& text)
    {
        text = impl.GetFunctionManager().GetXML(operationPhase);
        FitToFrame(entry, impl, &CXMLTagFilterBase::FilterFunctionsDocument, text);
    };
    return entry.Fetch(result, body);
}

HRESULT CDTMBase::_InvokeFunctionRequest(BSTR invokeId, BSTR functionCall, VARIANT_BOOL* result)
{
    const auto body = [&](CDTMBaseImpl& impl)
    {
        impl.GetFunctionManager().ExecuteFunction(invokeId, functionCall);
        return true;  // how it ends is an event
    };
    return CEntry(*this, "CDTMBase::_InvokeFunctionRequest", FdtCondition::InvokeFunctionRequest)
        .Ask(result, body);
}

HRESULT CDTMBase::_PrivateDialogEnabled(VARIANT_BOOL enabled, VARIANT_BOOL* result)
{
    const auto body = [&](CDTMBaseImpl& impl)
    {
        impl.CanOpenPrivateDialog(enabled == VARIANT_TRUE);
        return true;
    };
    return CEntry(*this, "CDTMBase::_PrivateDialogEnabled", FdtCondition::PrivateDialogEnabled)
        .Ask(result, body);
}

// ---- What the frame reports ----

HRESULT CDTMBase::_OnChildParameterChanged(BSTR systemTag)
{
    const CEntry entry(*this, "CDTMBase::_OnChildParameterChanged");
    return entry.Do([&](CDTMBaseImpl&) { Callback_OnChildParameterChanged(systemTag); });
}

HRESULT CDTMBase::_OnParameterChanged(BSTR, BSTR)
{
    return CEntry(*this, "CDTMBase::_OnParameterChanged").Do([](CDTMBaseImpl&) {});
}
