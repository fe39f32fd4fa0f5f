// The FMS connections and services of the access to the device.

#include <iterator>

#include "framework/FF/CommunicationProvider.h"
#include "framework/FF/FFH1AccessSynchron.h"
#include "framework/FF/FFH1XMLBuilder.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
struct InitiateForm
{
    ConnectOption option;
    bool hasTag;  // the request names the VFD
};

// The place is the VfdKind.
constexpr InitiateForm InitiateForms[] = {
    {ConnectOption::VCRSelector, true },
    {ConnectOption::NMAAccess,   true },
    {ConnectOption::VCRSelector, false},
    {ConnectOption::VCRSelector, true },
    {ConnectOption::FBAPConnect, false},
};

_bstr_t Describe(const CErrorInfo& error)
{
    _bstr_t text = L"Error class: " + CConversions::char_to_bstr(error.GetErrorClass()) +
                   L"\r\nError code: " + CConversions::char_to_bstr(error.GetErrorCode()) +
                   L"\r\nAdditional code: " +
                   CConversions::uint_to_bstr(static_cast<WORD>(error.GetAdditionalCode())) +
                   L"\r\nAdditional description: " + error.GetAdditionalDescription();
    if (error.HasErrorDescription())
        text += L"\r\nErrorDescription1: " + error.GetErrorClassDescription().descriptor +
                L"\r\nErrorDescription2: " + error.GetErrorCodeDescription().descriptor;
    return text;
}
}  // namespace

// Learns the device's tag, which the FMS connections need.
void CFFH1AccessSynchron::IdentifyDevice()
{
    const CLocation here("CFFH1AccessSynchron::IdentifyDevice");
    CSmIdentifyResponse response;
    CSmStandardResponse error;
    if (!SMIdentify(response, error) || response.GetEntries().empty())
        throw CBaseException(here, ErrorRequestDenied,
                             L"Failed to identify the device: " + SmReasonCodeToText(error.GetResult()));

    const CSmIdentifyResponseEntry device = response.GetEntries().front();
    AdmitDevice(device.GetDeviceId());
    SetPhysicalDeviceTag(device.GetPdTag());
    Trace(here, L"Received PDTag: " + device.GetPdTag());
}

void CFFH1AccessSynchron::KeepToOneDevice()
{
    const bool isConnected = m_provider && m_provider->IsConnected();
    const CAutoLock lock(m_identitySection);
    m_onlyDeviceId = isConnected ? m_deviceId : _bstr_t();
}

void CFFH1AccessSynchron::AdmitDevice(const _bstr_t& deviceId)
{
    const CAutoLock lock(m_identitySection);
    if (m_onlyDeviceId && !m_onlyDeviceId->length()) m_onlyDeviceId = deviceId;
    if (m_onlyDeviceId && *m_onlyDeviceId != deviceId)
        throw CBaseException(
            "CFFH1AccessSynchron::AdmitDevice",
            FormatText(GetLanguageText(L"ANOTHER_DEVICE_ANSWERS"), {deviceId, *m_onlyDeviceId}), {});
    m_deviceId = deviceId;
}

// False when the parent or, twice, the device refuses; the error tells why.
bool CFFH1AccessSynchron::FMSInitiate(const _bstr_t& vfdTag, CFmsInitiateError& error)
{
    const CLocation here("CFFH1AccessSynchron::FMSInitiate");
    const auto run = [&]
    {
        const CCommunicationProvider& provider = GetProvider(here);
        for (const bool isRetry : {false, true})
        {
            if (!provider.IsConnected()) Connect();
            if (!provider.IsConnected())
                throw CBaseException(here, ErrorNoConnection, L"Failed to connect CommunicationProvider.");
            if (!GetPhysicalDeviceTag().length()) IdentifyDevice();

            const _bstr_t answer =
                SendRequest(PendingRequestKind::Transaction, BuildInitiateRequest(vfdTag, isRetry));
            if (!ValidateInitiateResponse(answer, error)) return false;
            if (!m_answer.Contains(L"//fms:FmsInitiateError"))
            {
                const _bstr_t reference = m_answer.GetFmsInitiateResponse().GetCommunicationReference();
                Trace(here, L"FMSInitiate: Successful. FMS Communication Ref in next log message");
                Trace(here, reference);
                m_fmsConnections.emplace(
                    vfdTag, CFmsConnection(GetVfdKind(vfdTag), vfdTag, m_deviceNodeId, reference));
                return true;
            }
            Trace(here, L"FMSInitiate: Contains FMS Initiate Error");
            error = m_answer.GetFmsInitiateError();
            Trace(here, L"Validation of response failed.");
            if (!isRetry) Trace(here, L"Perform FMS Initiate Retry.");
        }
        return false;
    };
    return Convert(here, run);
}

_bstr_t CFFH1AccessSynchron::BuildInitiateRequest(const _bstr_t& vfdTag, bool isRetry) const
{
    const CLocation here("CFFH1AccessSynchron::FMSInitiate");
    const auto kind = static_cast<size_t>(GetVfdKind(vfdTag));
    const InitiateForm& form = InitiateForms[kind < std::size(InitiateForms) ? kind : 0];

    _bstr_t requestedTag = form.hasTag ? vfdTag : _bstr_t();
    if (form.option == ConnectOption::NMAAccess)
    {
        if (isRetry) requestedTag = L"MIB";  // the usual name of a management VFD
        Trace(here, L"VFD tag for FMS initiate", requestedTag);
        Trace(here, L"H1Connection_MIB");
    }
    return CFFH1XMLBuilder::BuildFmsInitiateRequest({form.option, GetCommunicationReference(),
                                                     GetPhysicalDeviceTag(), GetDataLinkAddress(),
                                                     requestedTag});
}

// False when the parent reports that the device could not be reached.
bool CFFH1AccessSynchron::ValidateInitiateResponse(const _bstr_t& answer, CFmsInitiateError& error)
{
    const CLocation here("CFFH1AccessSynchron::FMSInitiate");
    Trace(here, L"FMSInitiate: Validating Response");
    try
    {
        ValidateResponseXML(answer);
    }
    catch (const CBaseException& failure)
    {
        Trace(here, L"FMSInitiate: Exception on Validating Response");
        if (failure.GetErrorCode() != ErrorFdtCommunication)
        {
            Trace(here,
                  L"FMSInitiate: No FDT communication error but expcetion is thrown on Validating Response");
            throw;
        }
        Trace(here, L"FMSInitiate: FDT Communication Error on Validating Response");
        error.SetCommunicationErrorText(answer);
        return false;
    }
    Trace(here, L"FMSInitiate: No FDT communication Error Validating Response");
    Trace(here, L"FMSInitiate: Check for FMS Initiate Error");
    return true;
}

const CFmsConnection& CFFH1AccessSynchron::EnsureFmsConnection(const _bstr_t& vfdTag)
{
    const CLocation here("CFFH1AccessSynchron::EnsureFmsConnection");
    if (const CFmsConnection* connection = FindFmsConnection(vfdTag)) return *connection;

    CFmsInitiateError error;
    if (!FMSInitiate(vfdTag, error)) Trace(here, Describe(error.GetErrorInfo()));
    if (const CFmsConnection* connection = FindFmsConnection(vfdTag)) return *connection;
    throw CBaseException(here, ErrorNoConnection, L"Error creating FMS Connection for " + vfdTag);
}

const CFmsConnection* CFFH1AccessSynchron::FindFmsConnection(const _bstr_t& vfdTag) const
{
    const auto found = m_fmsConnections.find(vfdTag);
    return found == m_fmsConnections.end() ? nullptr : &found->second;
}

void CFFH1AccessSynchron::RemoveAllFmsConnections(bool withAbort)
{
    while (withAbort && !m_fmsConnections.empty())
        FMSAbort(_bstr_t(m_fmsConnections.begin()->first), AbortIdentifier::FmsUser, 0, {});
    m_fmsConnections.clear();
}

void CFFH1AccessSynchron::FMSAbort(const _bstr_t& vfdTag, AbortIdentifier identifier, BYTE reason,
                                   const _bstr_t& detail)
{
    const CLocation here("CFFH1AccessSynchron::FMSAbort");
    const auto run = [&]
    {
        GetProvider(here);
        const CFmsConnection* const connection = FindFmsConnection(vfdTag);
        if (!connection)
            throw CBaseException(here, ErrorNoConnection, L"The connection does not exist." + vfdTag);

        const _bstr_t answer =
            SendRequest(PendingRequestKind::Transaction,
                        CFFH1XMLBuilder::BuildFmsAbortRequest(connection->GetCommunicationReference(),
                                                              identifier, reason, detail));
        ValidateResponseXML(answer);
        if (!IsFmsStandardResponse(FmsResponseType::Abort))
            throw CBaseException(here, ErrorUnexpectedResponse,
                                 L"Received wrong FMS abort response: \r\n" + answer);
        m_fmsConnections.erase(vfdTag);
    };
    Convert(here, run);
}

bool CFFH1AccessSynchron::IsFmsStandardResponse(FmsResponseType type) const
{
    return m_answer.Contains(L"//fms:FmsStandardResponse") && m_answer.GetResponseType() == type;
}

bool CFFH1AccessSynchron::IsFmsServiceError(CFmsServiceError& error) const
{
    if (!m_answer.Contains(L"//fms:FmsServiceError")) return false;

    error.GetErrorInfo() = m_answer.GetErrorInfo();
    error.SetCommunicationReference(m_answer.GetCommunicationReference());
    const bool isCommon = m_answer.Contains(L"//fms:CommonErrorType");
    error.SetErrorType(isCommon ? 0 : 1);
    if (!isCommon) error.SetIndex(m_answer.GetIndex());
    return true;
}

bool CFFH1AccessSynchron::RunFmsService(const _bstr_t& request, CFmsServiceError& error)
{
    ValidateResponseXML(SendRequest(PendingRequestKind::Transaction, request));
    return !IsFmsServiceError(error);
}

bool CFFH1AccessSynchron::FMSRead(const _bstr_t& vfdTag, WORD objectIndex, _bstr_t& data,
                                  CFmsServiceError& error)
{
    return Convert("CFFH1AccessSynchron::FMSRead",
                   [&] { return FMSReadHelper(vfdTag, objectIndex, {}, data, error); });
}

bool CFFH1AccessSynchron::FMSRead(const _bstr_t& vfdTag, WORD objectIndex, BYTE subIndex, _bstr_t& data,
                                  CFmsServiceError& error)
{
    return Convert("CFFH1AccessSynchron::FMSRead",
                   [&] { return FMSReadHelper(vfdTag, objectIndex, subIndex, data, error); });
}

bool CFFH1AccessSynchron::FMSReadHelper(const _bstr_t& vfdTag, WORD objectIndex,
                                        std::optional<DWORD> subIndex, _bstr_t& data, CFmsServiceError& error)
{
    const CLocation here("CFFH1AccessSynchron::FMSReadHelper");
    const auto run = [&]
    {
        const _bstr_t request = CFFH1XMLBuilder::BuildFmsReadRequest(
            EnsureFmsConnection(vfdTag).GetCommunicationReference(), objectIndex, subIndex);
        Trace(here, L"FMSReadHelper: FieldbusFrame prepared. Fieldbus frame in next log message.");
        Trace(here, request);
        if (!RunFmsService(request, error)) return false;
        if (m_answer.Contains(L"//@numberOfObjectDescriptions"))  // the one other answer that has octets
            throw CBaseException(here, ErrorUnexpectedResponse, L"Received object descriptions.");
        data = m_answer.GetByteArray();
        return true;
    };
    return Convert(here, run);
}

bool CFFH1AccessSynchron::FMSWrite(const _bstr_t& vfdTag, WORD objectIndex, const _bstr_t& data,
                                   CFmsServiceError& error)
{
    return Convert("CFFH1AccessSynchron::FMSWrite",
                   [&] { return FMSWriteHelper(vfdTag, objectIndex, {}, data, error); });
}

bool CFFH1AccessSynchron::FMSWrite(const _bstr_t& vfdTag, WORD objectIndex, BYTE subIndex,
                                   const _bstr_t& data, CFmsServiceError& error)
{
    return Convert("CFFH1AccessSynchron::FMSWrite",
                   [&] { return FMSWriteHelper(vfdTag, objectIndex, subIndex, data, error); });
}

bool CFFH1AccessSynchron::FMSWriteHelper(const _bstr_t& vfdTag, WORD objectIndex,
                                         std::optional<DWORD> subIndex, const _bstr_t& data,
                                         CFmsServiceError& error)
{
    const CLocation here("CFFH1AccessSynchron::FMSWriteHelper");
    const auto run = [&]
    {
        const _bstr_t request = CFFH1XMLBuilder::BuildFmsWriteRequest(
            EnsureFmsConnection(vfdTag).GetCommunicationReference(), objectIndex, subIndex, data);
        ValidateResponseXML(SendRequest(PendingRequestKind::Transaction, request, &error));
        if (IsFmsServiceError(error)) return false;
        if (!IsFmsStandardResponse(FmsResponseType::Write))
            throw CBaseException(here, ErrorUnexpectedResponse,
                                 L"Wrong response code: \r\n" +
                                     FmsResponseTypeToText(m_answer.GetResponseType()));
        return true;
    };
    return Convert(here, run);
}

bool CFFH1AccessSynchron::FMSStatus(const _bstr_t& vfdTag, long& logicalStatus, long& physicalStatus,
                                    CFmsServiceError& error)
{
    const auto run = [&]
    {
        const _bstr_t request =
            CFFH1XMLBuilder::BuildFmsStatusRequest(EnsureFmsConnection(vfdTag).GetCommunicationReference());
        if (!RunFmsService(request, error)) return false;
        logicalStatus = static_cast<long>(m_answer.GetLogicalStatus());
        physicalStatus = static_cast<long>(m_answer.GetPhysicalStatus());
        return true;
    };
    return Convert("CFFH1AccessSynchron::FMSStatus", run);
}

bool CFFH1AccessSynchron::FMSIdentify(const _bstr_t& vfdTag, _bstr_t& vendor, _bstr_t& modelName,
                                      _bstr_t& revision, CFmsServiceError& error)
{
    const auto run = [&]
    {
        const _bstr_t request =
            CFFH1XMLBuilder::BuildFmsIdentifyRequest(EnsureFmsConnection(vfdTag).GetCommunicationReference());
        if (!RunFmsService(request, error)) return false;
        vendor = m_answer.GetVendor();
        modelName = m_answer.GetModelName();
        revision = m_answer.GetRevision();
        return true;
    };
    return Convert("CFFH1AccessSynchron::FMSIdentify", run);
}

bool CFFH1AccessSynchron::FMSGetOd(const _bstr_t& vfdTag, bool allAttributes, bool startFlag,
                                   GetOdIndexKind kind, DWORD index, bool& moreFollows,
                                   BYTE& numberOfObjectDescriptions, _bstr_t& objectDescriptions,
                                   CFmsServiceError& error)
{
    const auto run = [&]
    {
        const _bstr_t request = CFFH1XMLBuilder::BuildFmsGetOdRequest(
            EnsureFmsConnection(vfdTag).GetCommunicationReference(), allAttributes, startFlag, kind, index);
        if (!RunFmsService(request, error)) return false;
        moreFollows = m_answer.GetMoreFollows();
        numberOfObjectDescriptions = m_answer.GetNumberOfObjectDescriptions();
        objectDescriptions = m_answer.GetByteArray();
        return true;
    };
    return Convert("CFFH1AccessSynchron::FMSGetOd", run);
}

_bstr_t CFFH1AccessSynchron::FMSStatusRaw(const _bstr_t& vfdTag)
{
    return RequestRaw("CFFH1AccessSynchron::FMSStatusRaw",
                      [&] {
                          return CFFH1XMLBuilder::BuildFmsStatusRequest(
                              EnsureFmsConnection(vfdTag).GetCommunicationReference());
                      });
}

_bstr_t CFFH1AccessSynchron::FMSIdentifyRaw(const _bstr_t& vfdTag)
{
    return RequestRaw("CFFH1AccessSynchron::FMSIdentifyRaw",
                      [&]
                      {
                          return CFFH1XMLBuilder::BuildFmsIdentifyRequest(
                              EnsureFmsConnection(vfdTag).GetCommunicationReference());
                      });
}

_bstr_t CFFH1AccessSynchron::FMSGetOdRaw(const _bstr_t& vfdTag, bool allAttributes, bool startFlag,
                                         GetOdIndexKind kind, DWORD index)
{
    const auto build = [&]
    {
        return CFFH1XMLBuilder::BuildFmsGetOdRequest(EnsureFmsConnection(vfdTag).GetCommunicationReference(),
                                                     allAttributes, startFlag, kind, index);
    };
    return RequestRaw("CFFH1AccessSynchron::FMSGetOdRaw", build);
}
