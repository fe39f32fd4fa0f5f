#include "DeviceModel/commands/FFCommunicationService.h"

#include <algorithm>

#include "DeviceModel/commands/AutoFFH1AccessRelease.h"
#include "DeviceModel/commands/BaseLibraryInterfaces.h"
#include "DeviceModel/commands/FFError.h"
#include "DeviceModel/commands/ReadList.h"
#include "framework/FF/FailureText.h"
#include "framework/FF/DTMStatus.h"
#include "framework/dtm/Persistence.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/UINotificationId.h"

namespace
{
constexpr DWORD Timeout = 5000;  // milliseconds

// Of the classes of a service error, those that concern more than the object.
constexpr signed char VfdState = 1;
constexpr signed char ApplicationReference = 2;

bool ConcernsWholeDevice(const CErrorInfo& error)
{
    return error.GetErrorClass() == VfdState || error.GetErrorClass() == ApplicationReference;
}

bool IsPackedByMasks(const CFFCommand& command)
{
    return std::ranges::any_of(command.GetItems(), [](const CTransactionItem& item) { return item.mask; });
}

_bstr_t DescribeObject(const wchar_t* action, const CFFCommand& command)
{
    const _bstr_t text = FormatText(L"Error during %s object index %u", {action, command.GetObjectIndex()});
    return text + (command.GetSubIndex() ? FormatText(L", subindex %u.\n", {command.GetSubIndex()}) : L".\n");
}

// Why the device refuses, in words, and the numbers for the support.
_bstr_t DescribeServiceError(CommandAccess access, const CErrorInfo& error, WORD objectIndex, BYTE subIndex)
{
    const bool reads = access == CommandAccess::Read;
    const wchar_t* const key = subIndex ? (reads ? L"FMS_READ_SERVICE_ERROR_WITH_SUBINDEX"
                                                 : L"FMS_WRITE_SERVICE_ERROR_WITH_SUBINDEX")
                                        : (reads ? L"FMS_READ_SERVICE_ERROR_WITHOUT_SUBINDEX"
                                                 : L"FMS_WRITE_SERVICE_ERROR_WITHOUT_SUBINDEX");
    const _bstr_t numbers = FormatText(GetLanguageText(key),
                                       {error.GetErrorClass(), error.GetErrorCode(), objectIndex, subIndex});
    const _bstr_t reason = GetServiceErrorText(error);
    return reason.length() ? reason + L" " + numbers : numbers;
}
}  // namespace

void CFFCommunicationService::SetBaseLibraryInterfaces(const CBaseLibraryInterfaces& interfaces)
{
    const auto* const ff = dynamic_cast<const CFFBaseLibraryInterfaces*>(&interfaces);
    if (!ff) return;
    m_h1Access = ff->GetFFH1Access();
    m_h1Access->SetTimeouts(Timeout, Timeout, Timeout);
    m_dtmStatus = ff->GetDTMStatus();
    m_publisher = ff->GetPersistenceManager();
}

void CFFCommunicationService::ExecuteReadCommand(CCommandIdentifier identifier)
{
    const CFFCommand* const command = GetCommandAssembler().GetCommand(identifier, CommandAccess::Read);
    if (!command) return;

    ExecutePossiblePreReadActions(*command);
    if (!m_h1Access) return GetCommunicationOptimizer().ForgetAll();
    const CLocation here("CFFCommunicationService::ExecuteReadCommand");
    bool isRefused = false;
    SetIsCommunicating(true);
    try
    {
        CFmsServiceError error;
        isRefused = !ReadObject(here, *command, error);
        if (isRefused) ThrowServiceError(here, *command, error.GetErrorInfo());
    }
    catch (...)
    {
        const CBaseException failure = CCurrentFailure(here).exception;
        if (!isRefused)
            PassLossIfConnected(command->GetVfdTag(), command->GetObjectIndex(), command->GetSubIndex());
        if (!HasToldFailure())
            LogError(L"Error reading from device.",
                     DescribeObject(L"reading from", *command) + failure.Format(L"%m %d"));
        ForgetItems(*command);
        SetIsCommunicating(false);
        throw CBaseException(here, ErrorReadFailed, DescribeFailure(failure));
    }
    SetIsCommunicating(false);
}

void CFFCommunicationService::ExecuteWriteCommand(CCommandIdentifier identifier)
{
    const CFFCommand* const command = GetCommandAssembler().GetCommand(identifier, CommandAccess::Write);
    if (!command) return;

    ExecutePossiblePreWriteActions(*command);
    if (!m_h1Access) return GetCommunicationOptimizer().ForgetAll();
    const CLocation here("CFFCommunicationService::ExecuteWriteCommand");
    CFmsServiceError error;
    bool isRefused = false;
    SetIsCommunicating(true);
    try
    {
        isRefused = !WriteObject(here, *command, error);
        if (isRefused) ThrowServiceError(here, *command, error.GetErrorInfo());
    }
    catch (...)
    {
        LogError(L"Error writing to device.", DescribeObject(L"writing to", *command));
        SignalSyncronizerCommunicationError(CCurrentFailure(here).exception, error.WasSent() && !isRefused);
    }
    SetIsCommunicating(false);
}

void CFFCommunicationService::ExecuteCommand(CCommandIdentifier identifier)
{
    ExecuteReadCommand(identifier);  // each leaves the commands of the other direction alone
    ExecuteWriteCommand(identifier);
}

bool CFFCommunicationService::RequestObject(const CFFCommand& command, _bstr_t& octets,
                                            CFmsServiceError& error)
{
    const CReadList* const list = CReadList::Find(*this);
    if (list) octets = list->FindAnswer(command);
    if (octets.length()) return true;

    CReadList::ForgetAnswers();
    const WORD index = command.GetObjectIndex();
    const BYTE subIndex = command.GetSubIndex();
    const bool isRead = subIndex ? m_h1Access->FMSRead(command.GetVfdTag(), index, subIndex, octets, error)
                                 : m_h1Access->FMSRead(command.GetVfdTag(), index, octets, error);
    if (isRead) return true;
    if (ConcernsWholeDevice(error.GetErrorInfo()) ||
        !PassFailure(Failure::Refusal, command.GetVfdTag(), index, subIndex))
        m_h1Access->CountFailures(2);  // as a refusal and as a failure
    return false;
}

// The errors of these two are reported once the access is free: the frame application may be waiting for it.
bool CFFCommunicationService::ReadObject(const CLocation& here, const CFFCommand& command,
                                         CFmsServiceError& error)
{
    const CAutoFFH1AccessRelease access(*m_h1Access);
    const bool isForPage = LetsRefusalsPass();
    _bstr_t octets;
    const auto read = [&]
    {
        if (!RequestObject(command, octets, error)) return false;
        if (!isForPage) TakeAnswer(command, octets);
        return true;
    };
    if (!access.Communicate(here, read)) return false;
    if (!isForPage) return true;

    if (!CReadList::Find(*this)->m_keepsCountOfLosses)
        m_h1Access->ResetFailures();  // whatever the answer is worth, the device has sent it
    TakeAnswer(command, octets);
    return true;
}

void CFFCommunicationService::TakeAnswer(const CFFCommand& command, const _bstr_t& octets)
{
    ForgetItems(command);
    GetCommandAssembler().AnalyseHexStringByteArray(octets, command.GetIdentifier());
    if (CReadList* const list = CReadList::Find(*this)) list->KeepAnswer(command, octets);
    ExecutePossiblePostReadActions(command);
    NoteArrival(command.GetVfdTag(), command.GetObjectIndex(), command.GetSubIndex());
}

// One that has ended the connection is news again over the next.
void CFFCommunicationService::PassLossIfConnected(const _bstr_t& vfdTag, WORD objectIndex, BYTE subIndex)
{
    const Failure failure = m_h1Access->IsSilent() ? Failure::Loss : Failure::Refusal;
    if (m_h1Access->IsConnected()) PassFailure(failure, vfdTag, objectIndex, subIndex);
}

// The reads that wait for other objects still bring theirs.
void CFFCommunicationService::ForgetItems(const CFFCommand& command)
{
    for (const CTransactionItem& item : command.GetItems())
        GetCommunicationOptimizer().ForgetParameter(item.parameterId);
}

bool CFFCommunicationService::WriteObject(const CLocation& here, const CFFCommand& command,
                                          CFmsServiceError& error)
{
    const CAutoFFH1AccessRelease access(*m_h1Access);
    _bstr_t present;
    const auto read = [&] { return RequestObject(command, present, error); };
    if (IsPackedByMasks(command) && !access.Communicate(here, read)) return false;

    CReadList::ForgetAnswers();
    const auto write = [&]
    {
        const WORD index = command.GetObjectIndex();
        const BYTE subIndex = command.GetSubIndex();
        const _bstr_t octets = GetCommandAssembler().AssembleRequest(command.GetIdentifier(), present);
        return subIndex ? m_h1Access->FMSWrite(command.GetVfdTag(), index, subIndex, octets, error)
                        : m_h1Access->FMSWrite(command.GetVfdTag(), index, octets, error);
    };
    try
    {
        if (!access.Communicate(here, write)) return false;
    }
    catch (...)
    {
        // The device may have taken the value all the same, and the next read brings it.
        if (m_publisher) m_publisher->SetChanged();
        throw;
    }
    if (m_dtmStatus) m_dtmStatus->SetIsModifiedInDevice(true);
    if (m_publisher) m_publisher->SetChanged();  // the project has the former value
    ExecutePossiblePostWriteActions(command);
    return true;
}

// The caller tells the frame application, which knows what the user wanted.
void CFFCommunicationService::ThrowServiceError(const CLocation& here, const CFFCommand& command,
                                                const CErrorInfo& error) const
{
    _bstr_t labels;
    for (const CTransactionItem& item : command.GetItems())
    {
        if (labels.length()) labels += L", ";
        labels += GetParameterText(item.parameterId);
    }
    const _bstr_t text =
        DescribeServiceError(command.GetAccess(), error, command.GetObjectIndex(), command.GetSubIndex());
    if (!HasToldFailure())
    {
        LogError(text + L" (" + labels + L")", {});
        NotifyUserInterfaces(UINotifyFFError, BuildFFErrorXml(command, error));
    }
    throw CBaseException(here, text, error.GetAdditionalDescription());
}

bool CFFCommunicationService::FMSReadFromMIB(WORD objectIndex, _bstr_t& octets, CFmsServiceError& error)
{
    return FMSReadFromMIB(objectIndex, 0, octets, error);
}

bool CFFCommunicationService::FMSReadFromMIB(WORD objectIndex, BYTE subIndex, _bstr_t& octets,
                                             CFmsServiceError& error)
{
    if (!m_h1Access)
    {
        GetCommunicationOptimizer().ForgetAll();
        return false;
    }
    const CLocation here("CFFCommunicationService::FMSReadFromMIB");
    bool isRead = false;
    SetIsCommunicating(true);
    try
    {
        const auto read = [&]
        {
            isRead = subIndex ? m_h1Access->FMSRead(ManagementVfdTag, objectIndex, subIndex, octets, error)
                              : m_h1Access->FMSRead(ManagementVfdTag, objectIndex, octets, error);
            if (isRead && !subIndex) m_h1Access->ResetFailures();
        };
        CAutoFFH1AccessRelease(*m_h1Access).Communicate(here, read);
        if (isRead)
            NoteArrival(ManagementVfdTag, objectIndex, subIndex);
        else if (!PassFailure(Failure::Refusal, ManagementVfdTag, objectIndex, subIndex) || !HasToldFailure())
            SignalError(
                GetLanguageText(L"DEVICE_COMMUNICATION_ERROR") + L" " +
                DescribeServiceError(CommandAccess::Read, error.GetErrorInfo(), objectIndex, subIndex));
    }
    catch (...)
    {
        PassLossIfConnected(ManagementVfdTag, objectIndex, subIndex);
        if (HasToldFailure())
            LogCurrentFailure(here);
        else if (subIndex)
            ReportCommunicationError(CCurrentFailure(here).exception);
        else
        {
            LogCurrentFailure(here);
            SignalError(
                AddReason(GetLanguageText(L"DEVICE_COMMUNICATION_ERROR"), CCurrentFailure(here).exception));
        }
        GetCommunicationOptimizer().ForgetAll();
        SetIsCommunicating(false);
        throw CBaseException(here, ErrorReadFailed, L"Error during communication with synchronizer!");
    }
    SetIsCommunicating(false);
    return isRead;
}

// The services that only pass a question on. The answer is what the service gives.
template <class Service>
bool CFFCommunicationService::PassOn(const CLocation& here, Service service)
{
    try
    {
        if (!m_h1Access) throw CBaseException(here, ErrorNotInitialized);
        const CAutoFFH1AccessRelease access(*m_h1Access);
        access.CheckAccess(here);
        return service();
    }
    catch (...)
    {
        ReportCommunicationError(CCurrentFailure(here).exception);
        return false;
    }
}

bool CFFCommunicationService::PublishAnswer(long notification, const _bstr_t& answer) const
{
    if (!answer.length()) throw CBaseException("CFFCommunicationService::PublishAnswer", ErrorNoResponse);
    NotifyUserInterfaces(notification, answer);
    return true;
}

bool CFFCommunicationService::FMSStatus(const _bstr_t& vfdTag, long& logicalStatus, long& physicalStatus,
                                        CFmsServiceError& error, bool raw)
{
    return PassOn("CFFCommunicationService::FMSStatus",
                  [&]
                  {
                      return raw ? PublishAnswer(UINotifyFMSStatus, m_h1Access->FMSStatusRaw(vfdTag))
                                 : m_h1Access->FMSStatus(vfdTag, logicalStatus, physicalStatus, error);
                  });
}

bool CFFCommunicationService::FMSIdentify(const _bstr_t& vfdTag, _bstr_t& vendor, _bstr_t& modelName,
                                          _bstr_t& revision, CFmsServiceError& error, bool raw)
{
    return PassOn("CFFCommunicationService::FMSIdentify",
                  [&]
                  {
                      return raw ? PublishAnswer(UINotifyFMSIdentify, m_h1Access->FMSIdentifyRaw(vfdTag))
                                 : m_h1Access->FMSIdentify(vfdTag, vendor, modelName, revision, error);
                  });
}

bool CFFCommunicationService::FMSGetOd(const _bstr_t& vfdTag, bool allAttributes, bool startFlag,
                                       GetOdIndexKind kind, DWORD index, bool& moreFollows,
                                       BYTE& numberOfObjectDescriptions, _bstr_t& objectDescriptions,
                                       CFmsServiceError& error, bool raw)
{
    return PassOn(
        "CFFCommunicationService::FMSGetOd",
        [&]
        {
            return raw ? PublishAnswer(UINotifyFMSGetOd,
                                       m_h1Access->FMSGetOdRaw(vfdTag, allAttributes, startFlag, kind, index))
                       : m_h1Access->FMSGetOd(vfdTag, allAttributes, startFlag, kind, index, moreFollows,
                                              numberOfObjectDescriptions, objectDescriptions, error);
        });
}

bool CFFCommunicationService::SMIdentify(CSmIdentifyResponse& response, CSmStandardResponse& error, bool raw)
{
    return PassOn("CFFCommunicationService::SMIdentify",
                  [&]
                  {
                      return raw ? PublishAnswer(UINotifySMIdentify, m_h1Access->SMIdentifyRaw())
                                 : m_h1Access->SMIdentify(response, error);
                  });
}

template <class Query, class Reply>
bool CFFCommunicationService::FindTag(const Query& query, Reply& reply, CSmStandardResponse& error, bool raw)
{
    return PassOn("CFFCommunicationService::SMFindTag",
                  [&]
                  {
                      return raw ? PublishAnswer(UINotifySMFindTag, m_h1Access->SMFindTagRaw(query))
                                 : m_h1Access->SMFindTag(query, reply, error);
                  });
}

bool CFFCommunicationService::SMFindTag(const CSmQueryFB& query, CSmReplyFB& reply,
                                        CSmStandardResponse& error, bool raw)
{
    return FindTag(query, reply, error, raw);
}

bool CFFCommunicationService::SMFindTag(const CSmQueryVFD& query, CSmReplyVFD& reply,
                                        CSmStandardResponse& error, bool raw)
{
    return FindTag(query, reply, error, raw);
}

bool CFFCommunicationService::SMFindTag(const CSmQueryPhysicalDevice& query, CSmReplyPhysicalDevice& reply,
                                        CSmStandardResponse& error, bool raw)
{
    return FindTag(query, reply, error, raw);
}
