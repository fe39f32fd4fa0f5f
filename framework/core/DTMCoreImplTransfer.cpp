// Upload and download: the whole offline data set from the device, or to it.

#include <set>

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/DownloadService.h"
#include "DeviceModel/services/OnlineConsistencyService.h"
#include "DeviceModel/services/UploadService.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/core/DTMCoreImpl.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/UINotificationId.h"

namespace
{
// The project's lock, if the frame gives it, to the end of the scope.
class CDataSetLock
{
public:
    explicit CDataSetLock(CPersistenceManager& persistence)
        : m_persistence(persistence), m_isGranted(persistence.LockDataSet())
    {
    }
    CDataSetLock(const CDataSetLock&) = delete;
    CDataSetLock& operator=(const CDataSetLock&) = delete;
    ~CDataSetLock()
    {
        if (m_isGranted) Guard("CDataSetLock::~CDataSetLock", [&] { m_persistence.UnlockDataSet(); });
    }

    bool IsGranted() const { return m_isGranted; }

private:
    CPersistenceManager& m_persistence;
    const bool m_isGranted;
};

// The parameters of the blocks for which the condition holds, by id; but each scale before what is measured
// in it, as a device converts its numbers with a new unit.
template <class Condition>
void ListParameters(CFFDeviceModel& model, ITransferService& service, Condition condition)
{
    const IVirtualMemory& dataSet = *model.GetParameters().Get(OfflineDataSet);
    const CAutoLock lock(*dataSet.GetLock());
    std::vector<ParameterID> ids = dataSet.GetParameterIds();
    std::ranges::sort(ids);

    service.ClearParameters();
    std::set<ParameterID> listed;
    const auto add = [&](const CPrimitiveParameter& each)
    {
        if (condition(each) && listed.insert(each.GetId()).second) service.AddParameter(each.GetId());
    };
    for (const ParameterID id : ids)
    {
        const auto* const parameter = dynamic_cast<CPrimitiveParameter*>(dataSet.GetParameter(id));
        const bool isOfBlock = id < Ids::Device::NODE_ID;
        if (!parameter || !isOfBlock) continue;
        for (const CPrimitiveParameter* const member : parameter->GetScale()) add(*member);
        add(*parameter);
    }
}

bool Upload(CFFDeviceModel& model, bool& cancelled)
{
    const auto isReadable = [](const CPrimitiveParameter& each)
    { return each.GetHandling() == ParameterHandlingRead || each.GetHandling() == ParameterHandlingBoth; };
    ListParameters(model, model.GetUploadService(), isReadable);
    return model.GetUploadService().PerformUploadFromDevice(cancelled);
}

// What a relation holds read-only is listed too: the service then makes sure that the device has its value.
bool Download(CFFDeviceModel& model, bool& cancelled)
{
    const CCommandSelector& commands = model.GetCommunicationService().GetCommandSelector();
    ListParameters(model, model.GetDownloadService(),
                   [&](const CPrimitiveParameter& each) { return commands.CanBeWritten(each); });
    return model.GetDownloadService().PerformDownloadToDevice(cancelled);
}

// Device and project have the same values now, but for those that a download does not write, and the hidden
// ones, which an upload does not read.
void AlignDataSets(CFFDeviceModel& model, SyncDirection direction)
{
    const IParameters& parameters = model.GetParameters();
    const CAutoLock lock(*parameters.GetLock());
    IVirtualMemory& online = *parameters.Get(OnlineDataSet);
    const IVirtualMemory& project = *parameters.Get(OfflineDataSet);
    for (const ParameterID id : online.GetDifferingParameterIds(project))
    {
        const bool isRead =
            direction == SyncDirection::FromDevice && project.GetPrimitiveParameter(id)->IsVisible();
        online.GetPrimitiveParameter(id)->SetUnread(!isRead);
    }
    online.GetBufferAdministration()->CopyImageFrom(*project.GetImage(CurrentImage));
    online.GetBufferAdministration()->CommitWorkingCopy();
    online.EvaluateAllRelations();
    model.GetOnlineConsistencyService().SetConsistent();
}
}  // namespace

void CDTMCoreImpl::OnSynchronize(SyncDirection direction)
{
    if (!m_gate.IsOpen()) return;  // no edit is dropped for a transfer that cannot run

    CFFDeviceModel& model = GetDeviceModel();
    const bool mayGoOn = direction == SyncDirection::FromDevice
                             ? model.GetUploadService().AskForUnappliedData()
                             : model.GetDownloadService().AskForUnappliedData();
    if (!mayGoOn) return;

    StartWorker();
    PushForUser(std::make_unique<CSyncCommandRequest>(direction));
}

void CDTMCoreImpl::HandleSyncRequest(const CommandRequest& request)
{
    const IDtmEventsPtr frame = GetDtmEvents();  // else COM builds a proxy for each step of the progress
    if (static_cast<const CSyncCommandRequest&>(request).direction == SyncDirection::FromDevice)
        UploadParameters();
    else
        DownloadParameters();
}

void CDTMCoreImpl::UploadParameters()
{
    const CDataSetLock lock(GetPersistenceManager());
    bool cancelled = false;
    const auto upload = [&] { return lock.IsGranted() && Upload(GetDeviceModel(), cancelled); };
    if (GuardResult("CDTMCoreImpl::UploadParameters", false, upload, GetInstanceText()))
    {
        GetUIManager().NotifyAllControls(UINotifyUploadFinished, L"Success");
        AlignDataSets(GetDeviceModel(), SyncDirection::FromDevice);
        return GetPersistenceManager().SetChanged();  // it was published before
    }
    if (!lock.IsGranted())
        SignalError(GetLanguageText(L"LOCKING_DATASET_FAILED_UPLOAD_PARAMETERS_NOT_PERFORMED"));
    else if (!cancelled)
        SignalError(GetLanguageText(L"UPLOAD_PARAMETERS_FAILED"));
    GetUIManager().NotifyAllControls(UINotifyUploadFinished, cancelled ? L"Canceled" : L"Failed");
}

void CDTMCoreImpl::DownloadParameters()
{
    const CDataSetLock lock(GetPersistenceManager());
    bool cancelled = false;
    const auto download = [&] { return lock.IsGranted() && Download(GetDeviceModel(), cancelled); };
    if (GuardResult("CDTMCoreImpl::DownloadParameters", false, download, GetInstanceText()))
    {
        AlignDataSets(GetDeviceModel(), SyncDirection::ToDevice);
        GetPersistenceManager().SetChanged();  // it was published before
        return GetUIManager().NotifyAllControls(UINotifyDownloadFinished, L"Success");
    }
    if (!lock.IsGranted())
        SignalError(GetLanguageText(L"LOCKING_DATASET_FAILED_DOWNLOAD_PARAMETERS_NOT_PERFORMED"));
    if (cancelled) SignalProgress({}, 100, false);
    GetUIManager().NotifyAllControls(UINotifyDownloadFinished, cancelled ? L"Canceled" : L"Error");
}
