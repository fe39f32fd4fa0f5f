// Letting go, of the communication or of everything. The frame may ask for that from inside any event, also
// one of a thread that is to end. So it is the release thread that waits for the others.

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/Operations.h"
#include "DeviceModel/services/OnlineConsistencyService.h"
#include "framework/core/DTMCoreImpl.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProgressTicker.h"

namespace
{
// Milliseconds.
constexpr DWORD ProgressInterval = 500;
constexpr DWORD CancelInterval = 20;
constexpr DWORD PrepareToReleasePatience = 1000;

constexpr short ProgressStep = 10;  // percent
}  // namespace

bool CDTMCoreImpl::Callback_PrepareToReleaseCommunication(bool& pending)
{
    pending = false;
    if (!GetDeviceModel().GetOperations().CanCloseWithoutAbortMethods())
    {
        SignalError(GetLanguageText(L"METHOD_CANNOT_CANCEL"));
        return false;
    }

    const auto signal = [frame = ShareNotification()] { frame->SignalPreparedToReleaseCommunication(); };
    const bool isRepeated = m_gate.IsClosedFor(CWorkerGate::CommunicationEnds);
    CloseGate(CWorkerGate::CommunicationEnds);
    pending = m_releaseThread.ReplaceLastCall(signal);
    if (pending || isRepeated) return true;

    pending = StartReleaseThread([this] { ReleaseCommunicationThread(); }, signal);
    if (!pending) m_gate.Open(CWorkerGate::CommunicationEnds);
    return pending;
}

bool CDTMCoreImpl::Callback_PrepareToRelease()
{
    StopWorker(PrepareToReleasePatience);
    return true;
}

// A thread that has not ended yet may be waiting for the frame to return from an event. The frame hears of
// the end after that, so the DTM stays alive for the thread.
void CDTMCoreImpl::FinishRelease()
{
    if (!m_releaseThread.ReplaceLastCall([this] { CDTMBase::FinishRelease(); })) CDTMBase::FinishRelease();
}

void CDTMCoreImpl::StopWorker(DWORD patience)
{
    CloseGate(CWorkerGate::DTMEnds);

    // A frame that has not waited for OnPreparedToReleaseCommunication no longer expects it.
    const bool isUnderWay = m_releaseThread.ReplaceLastCall(nullptr);
    if (!isUnderWay && (m_queue.IsRunning() || m_provider.IsInitialized()))
    {
        const auto work = [this] { EndThreads(); };
        if (!StartReleaseThread(work, nullptr)) work();
    }
    m_releaseThread.WaitForWork(patience);
}

// Behind a gate that is closed already, only ordered writes and the requests of the release itself wait.
void CDTMCoreImpl::CloseGate(CWorkerGate::Reason reason)
{
    const bool wasOpen = m_gate.IsOpen();
    if (wasOpen) m_h1Access.ForgetSilence();  // an answer lost earlier keeps no write from being tried
    m_gate.Close(reason);
    if (wasOpen) m_queue.Flush(CFlushPredicate());
}

bool CDTMCoreImpl::StartReleaseThread(const CReleaseThread::Task& work, const CReleaseThread::Task& lastCall)
{
    const CLocation here("CDTMCoreImpl::StartReleaseThread");
    const auto workAndOpen = [=, this]
    {
        Guard(here, work, GetInstanceText());
        m_gate.Open(CWorkerGate::ReleaseThreadWorks);
    };
    const auto start = [&]
    {
        if (!m_releaseThread.Start(workAndOpen, lastCall)) throw CBaseException(here, ErrorCreateThread);
    };
    m_gate.Close(CWorkerGate::ReleaseThreadWorks);
    if (SUCCEEDED(Guard(here, start, GetInstanceText()))) return true;

    m_gate.Open(CWorkerGate::ReleaseThreadWorks);
    return false;
}

void CDTMCoreImpl::ReleaseCommunicationThread()
{
    const std::unique_ptr<CProgressTicker> ticker = CreateProgressTicker();
    if (ticker->Initialize(this, nullptr, true))
        ticker->RunProgress(ProgressInterval, ProgressStep, GetLanguageText(L"DTMCOREIMPL_SHUTDOWN_THREAD"));

    auto close = std::make_unique<CommandRequest>(CommandRequestType::CloseConnection);
    m_queue.PushBack(close);
    EndThreads();
    ticker->StopProgress(true);
}

// The request in hand is finished, unless it waits for the user or only reads for the views. So are the
// ordered writes behind it.
void CDTMCoreImpl::EndThreads()
{
    auto detach = std::make_unique<CommandRequest>(CommandRequestType::DetachCommunication);
    m_queue.PushBack(detach);

    CFFDeviceModel& model = GetDeviceModel();
    do  // again and again: the request may not have got so far yet
    {
        model.GetOnlineConsistencyService().Cancel();
        if (model.GetOperations().IsMethodRunning()) model.GetOperations().CancelMethod();
    } while (!m_queue.Stop(true, CancelInterval));

    if (!m_provider.IsInitialized()) return;
    m_provider.Terminate();
    m_provider.EndEventThread();
}
