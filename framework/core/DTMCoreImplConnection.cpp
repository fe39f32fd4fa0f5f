// The connection to the device, and whether that is the right one.

#include "DeviceModel/commands/AutoFFH1AccessRelease.h"
#include "DeviceModel/commands/FFIdentificationService.h"
#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/OnlineConsistencyService.h"
#include "DeviceModel/ui/ParameterDescriptionBuilder.h"
#include "DeviceModel/ui/UIService.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/core/DTMCoreImpl.h"
#include "framework/core/OpenEdits.h"
#include "framework/dtm/StateSet.h"
#include "framework/dtm/UserDialog.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/UINotificationId.h"

namespace
{
constexpr DWORD FormerReleasePatience = 5000;  // milliseconds

// What one device has answered must not pass for a value of the next. Each identity check shows tag and id
// itself, also those of a device that it refuses.
void MarkAllUnread(const IParameters& parameters)
{
    const IVirtualMemory& online = *parameters.Get(OnlineDataSet);
    const CAutoLock lock(*online.GetLock());
    for (const ParameterID id : online.GetReadableParameterIds())
        if (id != Ids::Device::PD_TAG && id != Ids::Device::DEVICE_ID)
            online.GetPrimitiveParameter(id)->SetUnread(true);
}
}  // namespace

// Nothing connects here: the first request that needs the device does.
bool CDTMCoreImpl::Callback_SetCommunication()
{
    const CLocation here("CDTMCoreImpl::Callback_SetCommunication");

    // The wait has a limit: the frame may be calling from inside an event that the release waits for.
    if (!m_releaseThread.WaitForWork(FormerReleasePatience)) throw CBaseException(here, ErrorBusy);

    // The frame has heard of the new state already, and may have begun to take the communication back.
    if (m_gate.IsClosedFor(CWorkerGate::DTMEnds)) return false;
    if (!m_gate.IsOpen() || !IsCommunicationState(GetState())) return true;

    m_identity = IdentityState::NotChecked;
    m_connectionLosses.Forget();
    ForgetDevice();
    EndConsistencyUpload();
    const auto wire = [&] { WireCommunication(); };
    Guard(here, wire, GetInstanceText());

    const auto start = [&]
    {
        StartWorker();
        PushFrontRequest(std::make_unique<CommandRequest>(CommandRequestType::AttachCommunication));
    };
    Guard(here, start, GetInstanceText());  // else the next request tries again

    if (m_wiring.exchange(Wiring::Done) == Wiring::Awaited)
        QueueViewRequest(UIModeOnline, EditSessionRequestType::ConsistencyUpload, {});
    return true;
}

void CDTMCoreImpl::WireCommunication()
{
    // One that still works may hold its lock over the very event from which the frame is calling.
    if (!m_provider.IsInitialized()) m_provider.Initialize(this, this);
    m_provider.GetResponseWaiter().SetPumpMessages(m_settings.dispatchMessageOnWaitForResponse);

    m_h1Access.SetCommunicationProvider(&m_provider);
    m_h1Access.SetTimeouts(m_settings.connectTimeout, m_settings.transactionTimeout,
                           m_settings.disconnectTimeout);
    m_h1Access.SetDeviceNodeId(m_busInformation.GetThisNode());
}

// On the frame's thread, the worker or the event thread.
void CDTMCoreImpl::OnStateChanged(DtmState previous, DtmState state, const _bstr_t&)
{
    IUIService& uiService = GetDeviceModel().GetUIService();
    if (state == DtmState::Online) return uiService.SetCustomBuilderValue(NoAgeLimit);

    if (state == DtmState::CommunicationSet)
    {
        if (previous == DtmState::Configured) m_wiring = Wiring::UnderWay;
        if (previous == DtmState::Online) m_connectionLosses.Add();
        ForgetDevice();
        uiService.SetCustomBuilderValue(0);  // what was read is no longer current
        GetDeviceModel().GetCommunicationService().ForgetToldFailures();
    }
    else if (previous == DtmState::CommunicationSet)
    {
        // Only a worker that the frame has not prepared for this still runs and holds the parent.
        PushFrontRequest(std::make_unique<CommandRequest>(CommandRequestType::DetachCommunication));
        m_gate.Open(CWorkerGate::CommunicationEnds);
        m_busInformation.SetPdTag(L"Unknown PD Tag");
    }
    SignalFunctionChanged();
}

// On the next connection another device may answer. A refusal stands until somebody asks for a new check.
void CDTMCoreImpl::ForgetDevice()
{
    IdentityState accepted = IdentityState::Accepted;
    m_identity.compare_exchange_strong(accepted, IdentityState::NotChecked);
    GetDeviceModel().GetOnlineConsistencyService().SetInconsistent();
    MarkAllUnread(GetDeviceModel().GetParameters());
}

void CDTMCoreImpl::PrepareOnlineRequest()
{
    CFFDeviceModel& model = GetDeviceModel();
    const CScopedDataSet scope(model.GetParameters(), OnlineDataSet);
    const auto prepare = [&]
    {
        if (!m_provider.IsConnected()) ForgetDevice();  // the frame hears of the end before this object does
        if (m_identity == IdentityState::NotChecked) CheckDeviceIdentity();

        IOnlineConsistencyService& consistency = model.GetOnlineConsistencyService();
        if (m_identity != IdentityState::Accepted || consistency.IsConsistent()) return;

        const IDtmEventsPtr frame = GetDtmEvents();  // else COM builds a proxy for each step of the progress
        const bool isDone = consistency.CreateConsistentOnlineDataSet();
        if (!isDone || m_identity != IdentityState::Accepted) ForgetDevice();
    };
    if (FAILED(Guard("CDTMCoreImpl::PrepareOnlineRequest", prepare, GetInstanceText()))) ForgetDevice();
    EndConsistencyUpload();
}

// A cancel that has met no upload is not meant for the next one.
void CDTMCoreImpl::EndConsistencyUpload()
{
    const CAutoLock lock(m_consistencyUploadSection);
    m_isConsistencyUploadPending = false;
    GetDeviceModel().GetOnlineConsistencyService().ForgetCancel();
}

void CDTMCoreImpl::AllowIdentityCheck()
{
    IdentityState refused = IdentityState::Refused;
    m_identity.compare_exchange_strong(refused, IdentityState::NotChecked);
}

void CDTMCoreImpl::CheckDeviceIdentity()
{
    m_recentReads = {};  // they came over a former connection
    IIdentificationService& identification = GetDeviceModel().GetIdentificationService();
    GetUIManager().NotifyControl(OnlineControlProgId, UINotifyIdentityCheckStarted, L"");
    const bool isExpected = identification.IsExpectedDeviceTypeConnected();
    if (isExpected) AcceptDevice(m_h1Access.GetDeviceId());
    m_identity = isExpected ? IdentityState::Accepted : IdentityState::Refused;
    GetUIManager().NotifyControl(OnlineControlProgId, UINotifyIdentityCheckFinished,
                                 isExpected ? L"1" : L"2");

    // Without a connection the access knows only a former device.
    const bool isConnected = m_provider.IsConnected();
    const _bstr_t tag = m_h1Access.GetPhysicalDeviceTag();
    const auto ifConnected = [&](const _bstr_t& text)
    { return isConnected ? std::optional(text) : std::nullopt; };
    ShowIdentificationItem(Ids::Device::DEVICE_ID, ifConnected(m_h1Access.GetDeviceId()));
    if (isExpected && isConnected) return LinkPDTagWithDeviceModel(tag);

    ShowIdentificationItem(Ids::Device::PD_TAG, ifConnected(tag));  // the project keeps its own
    if (isExpected) return ForgetDevice();

    if (m_gate.IsOpen())  // else the release would wait for the user
        CUserDialog(*this).ShowDialog(MessageStop, GetLanguageText(L"DTMCOREIMPL_DEVICE_IDENTITY_DLG_TITLE"),
                                      identification.GetIdentificationErrorText());
    CloseConnection();
}

// What is still open was entered for the former one, also what the user is being asked about.
void CDTMCoreImpl::AcceptDevice(const _bstr_t& deviceId)
{
    const CAutoLock dataLock(*GetDeviceModel().GetParameters().GetLock());
    CAutoLock lock(m_acceptedDeviceSection);
    const _bstr_t former = std::exchange(m_acceptedDeviceId, deviceId);
    lock.Unlock();
    if (!former.length() || former == deviceId) return;

    ++m_deviceExchanges;
    m_openEdits->DropUnordered();
}

_bstr_t CDTMCoreImpl::GetAcceptedDeviceId() const
{
    const CAutoLock lock(m_acceptedDeviceSection);
    return m_acceptedDeviceId;
}

void CDTMCoreImpl::CloseConnection()
{
    const auto disconnect = [&]
    {
        if (!m_provider.IsConnected()) return;
        const CAutoFFH1AccessRelease access(m_h1Access);
        // A device that is silent would keep the farewell waiting as well.
        m_h1Access.IsSilent() ? m_h1Access.Abort() : m_h1Access.Disconnect();
    };
    const bool hasFailed = FAILED(Guard("CDTMCoreImpl::CloseConnection", disconnect, GetInstanceText()));
    VARIANT_BOOL isDone;
    CancelMethod(nullptr, &isDone);  // those that wait too, as nobody would see their pages after this
    GetUIManager().NotifyAllControls(UINotifyMethodFinished, L"");
    if (hasFailed) m_h1Access.Abort();
}
