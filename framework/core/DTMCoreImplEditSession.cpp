#include "framework/core/DTMCoreImpl.h"

#include <algorithm>
#include <set>

#include "DeviceModel/commands/FFIdentificationService.h"
#include "DeviceModel/model/DocumentationService.h"
#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/AuditService.h"
#include "DeviceModel/services/OnlineConsistencyService.h"
#include "DeviceModel/ui/UILayoutXMLBuilder.h"
#include "DeviceModel/ui/UIService.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/core/OpenEdits.h"
#include "framework/core/ViewCall.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
using Type = EditSessionRequestType;

ParameterID ReadParameterId(const _bstr_t& text)
{
    return CConversions::to_ulong(text, 10);
}

// The read belongs to all who have asked for something that it brings.
class CReadRequest : public CommandRequest
{
public:
    CReadRequest(long uiMode, const _bstr_t& requesterKey, ParameterID id)
        : CommandRequest(uiMode, Type::ReadItem, CConversions::ulong_to_bstr(id))
    {
        Join(requesterKey);
    }

    void Join(const _bstr_t& requester)
    {
        m_requesters.emplace(ToView(requester));
        isOfSeries = false;  // nothing older will do for him
    }
    bool Leave(const _bstr_t& requester) override
    {
        m_requesters.erase(std::wstring(ToView(requester)));
        return m_requesters.empty();
    }

private:
    std::set<std::wstring> m_requesters;
};

// One read brings both. What is derived comes only with a read of its own kind.
bool AreReadTogether(CCommunicationService& communication, ParameterID one, ParameterID other)
{
    const CCommandSelector& commands = communication.GetCommandSelector();
    return one == other || (commands.HasReadCommand(one) && commands.HasReadCommand(other) &&
                            commands.IsDerived(one) == commands.IsDerived(other) &&
                            communication.GetReadCommandIdentifier(one).commandId ==
                                communication.GetReadCommandIdentifier(other).commandId);
}

bool IsDynamic(const IParameters& parameters, ParameterID id)
{
    const CAutoLock lock(*parameters.GetLock());
    return parameters.Get(OnlineDataSet)->GetPrimitiveParameter(id)->IsDynamic();
}

_bstr_t GetOnlineValue(const IParameters& parameters, ParameterID id)
{
    const CAutoLock lock(*parameters.GetLock());
    return parameters.Get(OnlineDataSet)->GetPrimitiveParameter(id)->GetEngineeringValue();
}

void MarkStale(const IParameters& parameters, ParameterID id)
{
    const CAutoLock lock(*parameters.GetLock());
    IVirtualMemory& online = *parameters.Get(OnlineDataSet);
    online.GetPrimitiveParameter(id)->SetValueValid(false);
    online.Notify(UINotifyValueChanged, id);
}

// A number beyond its limits stays in the working copy when it is refused. It must not get into the project.
bool CommitAcceptedEdits(IVirtualMemory& dataSet)
{
    const CAutoLock lock(*dataSet.GetLock());
    const auto takeBack = [&](ParameterID id)
    {
        dataSet.GetPrimitiveParameter(id)->GetValueWrapper()->RevertValue();
        dataSet.NotifyValueChanged(id);
    };
    for (const ParameterID id : dataSet.GetModifiedParameterIds())
        if (dataSet.GetPrimitiveParameter(id)->HoldsRefusedValue()) takeBack(id);
    // A value may have passed only because one that has gone back had moved its limits, and so on.
    const auto isBeyond = [&](ParameterID id)
    {
        _bstr_t reason;
        return !dataSet.GetPrimitiveParameter(id)->CheckValidity(reason);
    };
    for (std::vector<ParameterID> edits = dataSet.GetModifiedParameterIds();;)
    {
        const auto edit = std::ranges::find_if(edits, isBeyond);
        if (edit == edits.end()) break;
        takeBack(*edit);
        edits.erase(edit);
    }
    return dataSet.GetBufferAdministration()->CommitWorkingCopy();
}

bool HasPreEditAction(const _bstr_t& viewData)
{
    return ToView(CXMLUtilities::GetNodeValue(LoadXml(viewData), L"/ViewData/@preEditActionFlag", false)) ==
           L"1";
}

bool HasPostEditAction(const IVirtualMemory& dataSet, ParameterID id)
{
    const auto* const parameter = dynamic_cast<const CPrimitiveParameter*>(dataSet.GetParameter(id));
    return parameter && parameter->GetPostEditAction();
}

_bstr_t BuildEditActionPage()
{
    CUILayoutXMLBuilder page(LoadXml(EmptyMethodPage));
    page.AddGenericView(1);
    page.AddCaptionControl(1, CStringUtilities::Trim(GetLanguageText(L"DTMCOREIMPL_EDITACTION_RUN")));
    return page.GetXML();
}
}  // namespace

HRESULT CDTMCoreImpl::ReadWriteParameters(long uiMode, BSTR requesterKey, long parameterId,
                                          VARIANT_BOOL urgent, VARIANT_BOOL* result)
{
    const auto queue = [&]
    {
        IDeviceModel& model = GetDeviceModel();
        if (!IsDynamic(model.GetParameters(), parameterId)) return false;
        if (GetState() != DtmState::Online)
        {
            MarkStale(model.GetParameters(), parameterId);
            return false;
        }
        if (!ClaimRead(requesterKey, parameterId)) return false;

        auto read = std::make_unique<CReadRequest>(uiMode, requesterKey, parameterId);
        if (QueueOnlineWork(std::move(read), urgent == VARIANT_TRUE)) return true;
        MarkUnread(parameterId);
        return false;
    };
    return ServeView("CDTMCoreImpl::ReadWriteParameters", result, queue);
}

// Whoever gets true must queue the read. False: the value comes with a read that waits, or never.
bool CDTMCoreImpl::ClaimRead(const _bstr_t& requesterKey, ParameterID id)
{
    CCommunicationService& communication = GetDeviceModel().GetCommunicationService();
    const bool comesFromManagement =
        id == Ids::Device::PD_TAG || id == Ids::Device::DEVICE_ID || id == Ids::Device::NODE_ID_IN_DEVICE;
    if (!comesFromManagement && !communication.GetCommandSelector().HasReadCommand(id)) return false;

    bool isNeeded = true;
    const auto join = [&](CommandRequest* request)
    {
        auto* const read = dynamic_cast<CReadRequest*>(request);
        if (!read && request->kind != Type::WriteItem) return;
        if (!AreReadTogether(communication, id, ReadParameterId(request->data))) return;
        isNeeded = !read;  // a read that waits before a write brings the former value
        if (read) read->Join(requesterKey);
    };
    m_queue.Visit(join);
    return isNeeded;
}

HRESULT CDTMCoreImpl::QueueParameterWrite(long uiMode, BSTR requesterKey, long parameterId,
                                          VARIANT_BOOL urgent, VARIANT_BOOL* result)
{
    const auto queue = [&]
    {
        return IsDynamic(GetDeviceModel().GetParameters(), parameterId) &&
               QueueWrite(uiMode, requesterKey, parameterId, urgent == VARIANT_TRUE);
    };
    return ServeView("CDTMCoreImpl::QueueParameterWrite", result, queue);
}

bool CDTMCoreImpl::QueueWrite(long uiMode, const _bstr_t& requesterKey, ParameterID id, bool urgent)
{
    auto write = std::make_unique<CommandRequest>(uiMode, Type::WriteItem, CConversions::ulong_to_bstr(id),
                                                  requesterKey);

    // This mode needs no apply, so a cancel of the open edits must not take it from its write.
    if (id == Ids::DIAG::MODE_BLK_TARGET) write->mode = GetOnlineValue(GetDeviceModel().GetParameters(), id);
    const bool isQueued = urgent ? PushFrontRequest(std::move(write)) : PushBackRequest(std::move(write));
    return isQueued && !DropModesForMethod();
}

// Work that may begin with a consistency upload. Locked, so that the worker clears the flag after it was set.
bool CDTMCoreImpl::QueueOnlineWork(std::unique_ptr<CommandRequest> request, bool urgent)
{
    const CAutoLock lock(m_consistencyUploadSection);
    const bool isQueued = urgent ? PushFrontRequest(std::move(request)) : PushBackRequest(std::move(request));
    if (isQueued) m_isConsistencyUploadPending = true;
    return isQueued;
}

HRESULT CDTMCoreImpl::CancelParameterReads(BSTR requesterKey, VARIANT_BOOL all, VARIANT_BOOL* result)
{
    const auto cancel = [&] { return CancelRequests(Type::ReadItem, requesterKey, all == VARIANT_TRUE); };
    return ServeView("CDTMCoreImpl::CancelParameterReads", result, cancel);
}

HRESULT CDTMCoreImpl::CancelParameterWrites(BSTR requesterKey, VARIANT_BOOL all, VARIANT_BOOL* result)
{
    const auto cancel = [&] { return CancelRequests(Type::WriteItem, requesterKey, all == VARIANT_TRUE); };
    return ServeView("CDTMCoreImpl::CancelParameterWrites", result, cancel);
}

bool CDTMCoreImpl::CancelRequests(Type type, const _bstr_t& requesterKey, bool ofAll)
{
    if (m_queue.IsRunning()) m_queue.Flush(CManageEditSessionPredicate(type, requesterKey, ofAll));
    return true;  // none of them waits any more
}

HRESULT CDTMCoreImpl::_ManageEditSession(long uiMode, long requestType, BSTR data, VARIANT_BOOL* result)
{
    const auto serve = [&]
    {
        if (m_gate.IsClosedFor(CWorkerGate::DTMEnds))
        {
            GetLogger().Log(LOG_LEVEL_LIBRARY_TRACE, GetInstanceText(),
                            "CDTMCoreImpl::_ManageEditSession - shutting down!!!", {}, {});
            return false;
        }
        GetDeviceModel();  // throws before the DTM has started
        // Without the thread the queue refuses, and whoever waits for a request hears of that.
        Guard("CDTMCoreImpl::StartWorker", [this] { StartWorker(); });
        return ServeViewRequest(uiMode, static_cast<Type>(requestType), data);
    };
    return ServeView("CDTMCoreImpl::_ManageEditSession", result, serve);
}

// What needs no device is done at once.
bool CDTMCoreImpl::ServeViewRequest(long uiMode, Type type, const _bstr_t& data)
{
    switch (type)
    {
    case Type::CancelConsistencyUpload:
        if (ToView(data) != L"CancelConsistencyUpload") break;
        CancelConsistencyUpload();
        return false;
    case Type::Apply:
        if (IsOnlineMode(uiMode)) break;
        CommitOfflineEditSession(uiMode);
        return false;
    case Type::Cancel:
        CancelEditSession(uiMode, data);
        return false;
    case Type::Hold:
        m_openEdits->Hold(data);
        return false;
    case Type::Drop:
        m_openEdits->Drop(data);
        return false;
    case Type::Mistype:
        m_openEdits->NoteEntered(ReadParameterId(data), false);
        return false;
    case Type::ApplyData:
        Guard("CDTMCoreImpl::HandleApplyDataRequest", [&] { HandleApplyDataRequest(data); });
        return false;
    case Type::Print:  // the frame prints from inside this call, and waits for the worker there
        GetDeviceModel().GetDocumentationService().RequestPrinting(CConversions::to_long(data, 10));
        return true;
    case Type::Probe:
        return true;
    case Type::None:
        return false;
    default:
        break;
    }
    return QueueViewRequest(uiMode, type, data);
}

bool CDTMCoreImpl::QueueViewRequest(long uiMode, Type type, const _bstr_t& data)
{
    const _bstr_t requester = type == Type::Apply ? COpenEdits::ReadInvokeId(data) : _bstr_t();
    auto request = std::make_unique<CommandRequest>(uiMode, type, data, requester);
    request->onDropped = [this, &dropped = *request] { AnnounceEnd(dropped); };
    if (IsQueueFull())
    {
        if (request->IsOrderedWrite()) SignalError(GetLanguageText(L"TOO_MANY_ORDERS"));
        return false;
    }

    IDeviceModel& model = GetDeviceModel();
    switch (type)
    {
    case Type::Apply:
        m_openEdits->Order(*request);  // before the worker can see it
        return PushBackRequest(std::move(request));
    case Type::ConsistencyUpload:
        if (m_wiring != Wiring::Done && IsOnlineMode(uiMode))
        {
            m_wiring = Wiring::Awaited;
            return true;
        }
        return QueueOnlineWork(std::move(request), true);
    case Type::ReadItem:
        if (!ClaimRead({}, ReadParameterId(data))) return true;  // it comes with a read that waits
        return PushBackRequest(std::make_unique<CReadRequest>(uiMode, L"", ReadParameterId(data)));
    case Type::WriteItem:
        return QueueWrite(uiMode, {}, ReadParameterId(data), true);
    case Type::StopItemReads:
        if (!IsOnlineMode(uiMode)) break;
        return CancelRequests(Type::ReadItem, {}, true);
    case Type::StopItemWrites:
        if (!IsOnlineMode(uiMode)) break;
        m_queue.Flush(CManageEditSessionPredicate(Type::WriteItem));
        return true;
    case Type::ConfirmMode:
        return PushBackRequest(std::move(request)) && !DropModesForMethod();
    case Type::BlockSchedule:
        if (IsWaiting(*request)) return true;
        break;
    case Type::PreEditAction:
        return HasPreEditAction(DescribeControls(uiMode, data)) && QueueEditAction(std::move(request));
    case Type::PostEditAction:
        return HasPostEditAction(*model.GetParameters().Get(GetDataSetIdForMode(uiMode)),
                                 ReadParameterId(data)) &&
               QueueEditAction(std::move(request));
    default:
        break;
    }
    return PushBackRequest(std::move(request));
}

void CDTMCoreImpl::CancelEditSession(long uiMode, const _bstr_t& listOfControls)
{
    if (GetDataSetIdForMode(uiMode) == OnlineDataSet)
        return m_openEdits->Cancel(listOfControls, m_identity == IdentityState::Accepted);

    IDeviceModel& model = GetDeviceModel();
    const CAutoLock lock(*model.GetParameters().GetLock());
    model.GetParameters().Get(GetDataSetIdForMode(uiMode))->GetBufferAdministration()->RevertWorkingCopy();
    model.GetAuditService().DiscardCachedEvents();
}

// However much the views read, it takes no room from the user.
bool CDTMCoreImpl::IsQueueFull() const
{
    long orders = 0;
    m_queue.Visit([&](const CommandRequest* each) { orders += !each->IsViewsOwn(); });
    return orders >= m_maxQueuedRequests;
}

bool CDTMCoreImpl::IsWaiting(const CommandRequest& request) const
{
    bool isWaiting = false;
    const auto compare = [&](const CommandRequest* each) {
        isWaiting |=
            each->kind == request.kind && each->uiMode == request.uiMode && each->data == request.data;
    };
    m_queue.Visit(compare);
    return isWaiting;
}

bool CDTMCoreImpl::QueueEditAction(std::unique_ptr<CommandRequest> request)
{
    GetUIManager().NotifyAllControls(UINotifyEditActionStarted, BuildEditActionPage());  // before it can end
    request->onDropped = [this] { GetUIManager().NotifyAllControls(UINotifyEditActionFinished, L""); };
    return PushBackRequest(std::move(request));
}

void CDTMCoreImpl::RunPreEditActions(long uiMode, const _bstr_t& listOfControls)
{
    const auto run = [&]
    { GetDeviceModel().GetUIService().ExecutePreEditActions(GetDataSetIdForMode(uiMode), listOfControls); };
    Guard("CDTMCoreImpl::RunPreEditActions", run);
    GetUIManager().NotifyAllControls(UINotifyEditActionFinished, L"");
}

void CDTMCoreImpl::RunPostEditAction(long uiMode, ParameterID id)
{
    const auto run = [&]
    {
        IDeviceModel& model = GetDeviceModel();
        IIdentificationService& identification = model.GetIdentificationService();
        if (identification.IsExpectedDeviceTypeConnected())
            model.GetUIService().ExecutePostEditAction(GetDataSetIdForMode(uiMode), id);
        else
            SignalError(GetLanguageText(L"POSTEDIT_ACTION_DEVICE_DISCONNECT") + L" " +
                        identification.GetIdentificationErrorText());
    };
    Guard("CDTMCoreImpl::RunPostEditAction", run);
    GetUIManager().NotifyAllControls(UINotifyEditActionFinished, L"");
}

// For a user interface that closes. The others wait for the end.
void CDTMCoreImpl::CancelConsistencyUpload()
{
    if (GetUIManager().CountControls() > 1) return;

    const CAutoLock lock(m_consistencyUploadSection);
    if (!m_isConsistencyUploadPending) return;
    GetDeviceModel().GetOnlineConsistencyService().Cancel();
    m_identity = IdentityState::NotChecked;
    m_isConsistencyUploadPending = false;
}

void CDTMCoreImpl::CommitOfflineEditSession(long uiMode)
{
    if (uiMode != UIModeOffline) return;

    IDeviceModel& model = GetDeviceModel();
    const bool hadEdits = CommitAcceptedEdits(*model.GetParameters().Get(OfflineDataSet));
    if (IAuditService& audit = model.GetAuditService(); audit.StartAuditTransaction())
    {
        audit.CommitCachedEvents();
        audit.StopAuditTransaction();
    }
    if (!hadEdits) return;

    SetDataSetState(DataSetValidModified);
    GetPersistenceManager().SetDirty();
    GetPersistenceManager().Publish(true, false);
}

// Into the offline data set, whatever the mode of the view. Nobody hears of a value that is refused.
void CDTMCoreImpl::HandleApplyDataRequest(const _bstr_t& document)
{
    const IXMLDOMNodePtr request = SelectNode(LoadXml(document), L"//ApplyData");
    if (!request) return;

    const ParameterID id =
        ReadParameterId(CXMLUtilities::GetAttributeValue(request, L".", L"parameterId", true));
    const _bstr_t value = CXMLUtilities::GetAttributeValue(request, L".", L"newValue", true);
    const _bstr_t refusal = GetDeviceModel().GetUIService().SetEngineeringValue(OfflineDataSet, id, value);
    if (!refusal.length()) CommitOfflineEditSession(UIModeOffline);
}
