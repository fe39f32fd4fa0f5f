#include "framework/core/DTMCoreImpl.h"

#include "DeviceModel/commands/AutoFFH1AccessRelease.h"
#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/management/FFMIBCache.h"
#include "DeviceModel/model/DocumentationService.h"
#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/AuditService.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/core/EditWriter.h"
#include "framework/core/OpenEdits.h"
#include "framework/dtm/AuditTrailEvent.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

using namespace Ids;
using Type = EditSessionRequestType;

namespace
{
// A user interface sends the document of an event or, as ours does, plain words.
_bstr_t GetEventDocument(const _bstr_t& text)
{
    if (ToView(text).starts_with(L'<')) return text;
    CAuditTrailEvent event;
    event.InitFunctionEvent(text);
    return event.GetXML();
}

void SendAuditEvent(IAuditService& audit, const _bstr_t& text)
{
    const _bstr_t event = GetEventDocument(text);
    if (!audit.StartAuditTransaction()) return;
    audit.LogStandardAuditEvent(event);
    audit.StopAuditTransaction();
}

void RegisterUserDocumentation(IDocumentationService& service, const _bstr_t& text)
{
    const IXMLDOMDocument2Ptr document = LoadXml(text);
    const _bstr_t functionId =
        CXMLUtilities::GetAttributeValue(document, L"//UserDocumentation", L"functionId", false);
    const IXMLDOMNodePtr data = SelectNode(document, L"//UserDocumentation/DocumentationData");
    service.RegisterFunctionDocumentation(CConversions::to_ulong(functionId, 10), GetXml(data));
}

// Runs a change of an item of the online data set, and has the user interfaces show it.
template <class Change>
void ChangeItem(CDTMCoreImpl& core, ParameterID id, Change change)
{
    const IVirtualMemory& online = *core.GetDeviceModel().GetParameters().Get(OnlineDataSet);
    const CAutoLock lock(*online.GetLock());
    change(*online.GetPrimitiveParameter(id));
    core.GetUIManager().NotifyAllControls(UINotifyValueChanged, CConversions::ulong_to_bstr(id));
}

template <class Change>
void ChangeDerivedItems(CDTMCoreImpl& core, Change change)
{
    CCommunicationService& communication = core.GetDeviceModel().GetCommunicationService();
    for (const ParameterID item : communication.GetCommandSelector().GetDerived())
        ChangeItem(core, item, change);
}

void MarkCurrent(CPrimitiveParameter& item)
{
    item.SetValueValid(true);
    item.SetTimeStamp(CParameterBase::GetCurrentTime());
}
}  // namespace

void CDTMCoreImpl::HandleEditSessionRequest(CommandRequest& request)
{
    const CLocation here("CDTMCoreImpl::HandleEditSessionRequest");
    const auto handle = [&]
    {
        // The user hears also of a write for which the frame has not waited.
        const bool isOvertaken = request.IsOrderedWrite() && !m_gate.IsOpen();
        const bool isOnline =
            IsOnlineMode(request.uiMode) && (GetStateMachine().IsCommunicationSet() || isOvertaken);
        if (request.kind == Type::AuditEvent)
            SendAuditEvent(GetDeviceModel().GetAuditService(), request.data);
        else if (request.kind == Type::RegisterUserDocumentation && !IsOnlineMode(request.uiMode))
            RegisterUserDocumentation(GetDeviceModel().GetDocumentationService(), request.data);
        else if (request.kind == Type::PreEditAction || request.kind == Type::PostEditAction)
            HandleEditActionRequest(request, isOnline);

        if (isOnline)
            ExecuteManageEditSessionFromOnlineView(request);
        else if (request.kind == Type::ConsistencyUpload)
            EndConsistencyUpload();
    };
    Guard(here, handle);
    AnnounceEnd(request);
}

// The view has been told that an action runs. It hears of the end also when none can.
void CDTMCoreImpl::HandleEditActionRequest(const CommandRequest& request, bool isOnline)
{
    const auto run = [&]
    {
        const CScopedDataSet scope(GetDeviceModel().GetParameters(), OnlineDataSet);
        if (request.kind == Type::PreEditAction)
            RunPreEditActions(request.uiMode, request.data);
        else
            RunPostEditAction(request.uiMode, CConversions::to_ulong(request.data, 10));
    };
    if (!isOnline || FAILED(Guard("CDTMCoreImpl::HandleEditActionRequest", run)))
        GetUIManager().NotifyAllControls(UINotifyEditActionFinished, L"");
}

void CDTMCoreImpl::ExecuteManageEditSessionFromOnlineView(const CommandRequest& request)
{
    const Type type = request.kind;
    const _bstr_t& data = request.data;
    if (type == Type::CancelConsistencyUpload || type == Type::AuditEvent) return;
    if (request.IsViewsOwn() && !m_provider.IsConnected() && m_connectionLosses.AreTooMany())
        return EndConsistencyUpload();
    if (type == Type::BlockSchedule && m_identity != IdentityState::Accepted) return;  // it does not connect

    constexpr const wchar_t* Unreachable = L"CANNOT_CONNECT_TO_DEVICE";
    const wchar_t* obstacle = nullptr;  // to the whole request; without one each write looks for its own
    const auto findObstacle = [&]
    {
        if (obstacle) return obstacle;
        return ReachDevice() ? nullptr : Unreachable;
    };
    // For every request: what it reads must not replace an edit for which an apply may be waiting.
    CEditWriter writer(GetDeviceModel(), *this, *m_openEdits, findObstacle);
    if (!ReachDevice())
    {
        obstacle = Unreachable;
        CancelRequests(Type::ReadItem, {}, true);  // each would try again, and bring the same error message
        // The view of an apply tells the user itself. All else that he counts on is taken back and reported.
        const bool isLeftToView = type == Type::Apply && m_gate.IsOpen() &&
                                  !m_openEdits->HasClosed(request.requesterKey) &&
                                  !m_openEdits->HasNothingLeft(request);
        if (isLeftToView || !request.IsOrderedWrite()) return;
    }
    else if (IsForOtherDevice(request))
        obstacle = L"ERROR_WRITING_OTHER_DEVICE";
    if (obstacle && type == Type::WriteArrayElement) return SignalError(GetLanguageText(obstacle));

    switch (type)
    {
    case Type::ConsistencyUpload:
        return;  // the preparation was all of it
    case Type::Apply:
        return writer.ApplyModifedOnlineParameters(request);
    case Type::ReadItem:
        return ReadItem(CConversions::to_ulong(data, 10));
    case Type::WriteItem:
        if (request.mode.length()) return WriteMode(writer, CConversions::to_ulong(data, 10), request.mode);
        return WriteItem(writer, CConversions::to_ulong(data, 10));
    case Type::ConfirmMode:
        return ConfirmMode(writer, data);
    default:
        if (!HandleOnlineViewRequest(type, data))
            ExecuteManageEditSessionFromOnlineViewDeviceSpecfic(type, data);
    }
}

bool CDTMCoreImpl::ReachDevice()
{
    if (m_gate.IsOpen())
        PrepareOnlineRequest();
    else if (!m_provider.IsConnected() || m_h1Access.IsSilent())
        return false;  // the release waits neither for a new connection nor once more for an answer
    return m_identity == IdentityState::Accepted;
}

void CDTMCoreImpl::ReadItem(ParameterID id)
{
    if (id == Device::PD_TAG || id == Device::DEVICE_ID) return ReadIdentificationItems();

    CCommunicationService& communication = GetDeviceModel().GetCommunicationService();
    CReadList list(communication, m_recentReads);
    list.LetRefusalsPass();
    if (id == Device::NODE_ID_IN_DEVICE)
    {
        ReadNodeAddressItem();
        return;
    }

    try
    {
        communication.ReadParameter(id);
        if (communication.GetCommandSelector().IsDerived(id)) ChangeDerivedItems(*this, MarkCurrent);
    }
    catch (const CBaseException&)  // it has been logged and shown
    {
        m_recentReads = {};  // what has become stale may be a unit
        if (m_provider.IsConnected()) return MarkUnread(id);
        // Each read that waits would connect anew. The views ask again after the next upload.
        m_queue.Flush(CManageEditSessionPredicate(Type::ReadItem));
    }
}

// With all that would have come with it: their views were told that no further read is needed.
void CDTMCoreImpl::MarkUnread(ParameterID id)
{
    CCommunicationService& communication = GetDeviceModel().GetCommunicationService();
    const CCommandSelector& commands = communication.GetCommandSelector();
    const auto mark = [](CPrimitiveParameter& item) { item.SetUnread(true); };
    if (!commands.HasReadCommand(id)) return ChangeItem(*this, id, mark);
    communication.GetCommandAssembler().ResetParameterStatus(communication.GetReadCommandIdentifier(id));
    if (commands.IsDerived(id)) ChangeDerivedItems(*this, mark);
}

void CDTMCoreImpl::ReadIdentificationItems()
{
    const CLocation here("CDTMCoreImpl::ReadIdentificationItems");
    std::optional<_bstr_t> tag;
    std::optional<_bstr_t> deviceId;
    const auto identify = [&]
    {
        const CAutoFFH1AccessRelease access(m_h1Access);
        access.CheckAccess(here);
        CSmIdentifyResponse response;
        if (CSmStandardResponse refusal; !m_h1Access.SMIdentify(response, refusal)) return;

        const auto& entries = response.GetEntries();
        const CSmIdentifyResponseEntry first = entries.empty() ? CSmIdentifyResponseEntry() : entries.front();
        tag = first.GetPdTag();
        deviceId = first.GetDeviceId();
    };
    Guard(here, identify);
    ShowIdentificationItem(Device::PD_TAG, tag);
    ShowIdentificationItem(Device::DEVICE_ID, deviceId);
}

bool CDTMCoreImpl::ReadNodeAddressItem()
{
    const CLocation here("CDTMCoreImpl::ReadNodeAddressItem");
    std::optional<_bstr_t> address;
    const auto read = [&]
    {
        const CScopedDataSet scope(GetDeviceModel().GetParameters(), ManagementDataSet);
        CFFMIBCache& cache = GetDeviceModel().GetMIBCache();
        cache.ReadDlmeBasicInfo(
            m_capabilities.GetNetworkManagement().GetNmOdDirectory().GetDlmeBasicOdIndex() + 1);
        address = cache.GetNetworkMIB().GetDlmeBasicInfo().GetThisNode();
    };
    Guard(here, read);
    return GuardResult(here, false,
                       [&] { return ShowIdentificationItem(Device::NODE_ID_IN_DEVICE, address); });
}

bool CDTMCoreImpl::ShowIdentificationItem(ParameterID id, const std::optional<_bstr_t>& answer)
{
    bool isCurrent = false;
    const auto take = [&](CPrimitiveParameter& item)
    {
        _bstr_t refusal;
        isCurrent = answer && item.SetFromEngineeringValue(*answer, refusal) && answer->length();
        item.GetValueWrapper()->CommitValue();
        isCurrent ? MarkCurrent(item) : item.SetUnread(true);
    };
    ChangeItem(*this, id, take);
    return isCurrent;
}
