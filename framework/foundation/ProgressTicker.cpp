#include "framework/foundation/ProgressTicker.h"

#include <algorithm>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/Handles.h"
#include "framework/foundation/MessagePump.h"
#include "framework/foundation/Thread.h"

namespace
{
class CProgressTickerImpl : public CProgressTicker
{
public:
    ~CProgressTickerImpl() override { Terminate(); }
    bool Initialize(IDTMNotification* sink, IProgressCompletion* completion, bool show) override;
    void Terminate() override;
    bool RunProgress(DWORD interval, short percentStep, const _bstr_t& text) override;
    bool RunProgress(DWORD interval, DWORD duration, const _bstr_t& text) override;
    State StopProgress(bool pumpMessages) override;
    State GetState() const override;

private:
    struct CReceiver
    {
        IDTMNotification* sink = nullptr;
        IProgressCompletion* completion = nullptr;
        bool show = true;
    };

    struct CRun
    {
        State kind;
        DWORD interval;
        short percentStep;
        DWORD duration;
        _bstr_t text;
    };

    bool Start(const CRun& run);

    // The rest is the work of the thread.
    void Work();
    void SetIdle();
    void RunStepped();
    void RunTimed();
    bool Wait(DWORD milliseconds);  // false when the run is to end
    void Report(int percent, bool show);
    CReceiver GetReceiver() const;

    CRun m_run{};  // belongs to the thread while a run is active
    CReceiver m_receiver;
    State m_state = StateNotInitialized;
    mutable CCriticalSection m_section;  // guards the two above

    Threading::CThreadHandle m_thread;
    Threading::CEvent m_start, m_stop, m_end, m_idle;
};

bool CProgressTickerImpl::Initialize(IDTMNotification* sink, IProgressCompletion* completion, bool show)
{
    const CAutoLock lock(m_section);
    m_receiver = {sink, completion, show};
    if (m_state != StateNotInitialized) return true;

    if (!m_start.Create(false, false) || !m_stop.Create(false, false) || !m_end.Create(true, false) ||
        !m_idle.Create(true, true))
        return false;
    Threading::BeginThread(m_thread, [this] { Work(); });
    if (!m_thread.IsValid()) return false;

    m_state = StateIdle;
    return true;
}

void CProgressTickerImpl::Terminate()
{
    if (GetState() == StateNotInitialized) return;

    m_end.Set();
    WaitForHandleWithMessagePump(m_thread.GetHandle(), INFINITE);
    m_thread.Close();

    const CAutoLock lock(m_section);
    m_state = StateNotInitialized;
}

bool CProgressTickerImpl::RunProgress(DWORD interval, short percentStep, const _bstr_t& text)
{
    if (percentStep > 100 && GetState() != StateNotInitialized)
        throw CBaseException("CProgressTickerImpl::RunProgress", ErrorInvalidArgument,
                             L"dwPercentStep=" + CConversions::int_to_bstr(percentStep));
    return Start({StateStepped, interval, percentStep, 0, text});
}

bool CProgressTickerImpl::RunProgress(DWORD interval, DWORD duration, const _bstr_t& text)
{
    return Start({StateTimed, interval, 0, duration, text});
}

bool CProgressTickerImpl::Start(const CRun& run)
{
    const CAutoLock lock(m_section);
    if (m_state == StateNotInitialized)
        throw CBaseException("CProgressTickerImpl::RunProgress", ErrorNotInitialized);
    if (m_state != StateIdle || run.duration == INFINITE) return false;

    m_run = run;
    m_stop.Reset();  // a stop that came while nothing ran
    m_idle.Reset();
    m_state = run.kind;
    m_start.Set();
    return true;
}

CProgressTicker::State CProgressTickerImpl::StopProgress(bool pumpMessages)
{
    if (GetState() == StateNotInitialized) return StateNotInitialized;

    m_stop.Set();
    if (pumpMessages)
        WaitForHandleWithMessagePump(m_idle.GetHandle(), INFINITE);
    else
        WaitForSingleObject(m_idle.GetHandle(), INFINITE);
    return GetState();
}

CProgressTicker::State CProgressTickerImpl::GetState() const
{
    const CAutoLock lock(m_section);
    return m_state;
}

CProgressTickerImpl::CReceiver CProgressTickerImpl::GetReceiver() const
{
    const CAutoLock lock(m_section);
    return m_receiver;
}

void CProgressTickerImpl::Work()
{
    const HANDLE requests[] = {m_end.GetHandle(), m_start.GetHandle()};
    while (WaitWithMessagePump(2, requests, false, INFINITE) == WAIT_OBJECT_0 + 1)
    {
        Report(0, true);
        if (m_run.kind == StateStepped)
            RunStepped();
        else
            RunTimed();
        Report(100, false);
        SetIdle();
    }
    SetIdle();  // a run that had no time to start
}

void CProgressTickerImpl::SetIdle()
{
    const CAutoLock lock(m_section);
    m_state = StateIdle;
    m_idle.Set();
}

void CProgressTickerImpl::RunStepped()
{
    for (int percent = 0; Wait(m_run.interval); percent %= 100)
    {
        percent = std::min(percent + m_run.percentStep, 100);
        Report(percent, true);
    }
}

void CProgressTickerImpl::RunTimed()
{
    const DWORD start = GetTickCount();
    DWORD elapsed = 0;
    while (Wait(std::min(m_run.interval, m_run.duration - elapsed)))
    {
        elapsed = GetTickCount() - start;
        if (elapsed >= m_run.duration)
        {
            if (IProgressCompletion* const completion = GetReceiver().completion)
                Guard("CProgressTickerImpl::RunTimed", [&] { completion->OnCompleted(); });
            return;
        }
        Report(static_cast<int>(100.0 * elapsed / m_run.duration + 0.5), true);
    }
}

bool CProgressTickerImpl::Wait(DWORD milliseconds)
{
    const HANDLE requests[] = {m_end.GetHandle(), m_stop.GetHandle()};
    return WaitWithMessagePump(2, requests, false, milliseconds) == WAIT_TIMEOUT;
}

void CProgressTickerImpl::Report(int percent, bool show)
{
    const CReceiver receiver = GetReceiver();
    Guard("CProgressTickerImpl::Report", [&]
          { receiver.sink->SignalProgress(m_run.text, static_cast<short>(percent), show && receiver.show); });
}
}  // namespace

std::unique_ptr<CProgressTicker> CreateProgressTicker()
{
    return std::make_unique<CProgressTickerImpl>();
}
