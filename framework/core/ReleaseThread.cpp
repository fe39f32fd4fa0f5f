/*
 * Start gives the thread and the object a shared Run, which outlives whichever lets go first. The
 * thread does the work, then sets the event and takes the last call in one step under the lock.
 * Until that step the last call can be replaced; after it, waits return at once, though the call
 * may still be running.
 */
#include "framework/core/ReleaseThread.h"

#include <utility>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/MessagePump.h"
#include "framework/foundation/Thread.h"

// What the thread and its owner share.
struct CReleaseThread::Run
{
    Task EndWork()
    {
        const CAutoLock lock(section);
        done.Set();
        return std::exchange(lastCall, nullptr);
    }

    CCriticalSection section;
    Threading::CEvent done{true, false};
    Task lastCall;
};

bool CReleaseThread::Start(Task work, Task lastCall)
{
    const auto run = std::make_shared<Run>();
    if (!run->done.GetHandle()) return false;
    run->lastCall = std::move(lastCall);

    const auto body = [run, work = std::move(work)]
    {
        Guard("CReleaseThread::Start", work);
        if (const Task call = run->EndWork()) call();
    };
    Threading::CThreadHandle thread;
    Threading::BeginThread(thread, body);
    if (thread.IsValid()) m_run = run;
    return thread.IsValid();
}

bool CReleaseThread::ReplaceLastCall(Task lastCall)
{
    if (!m_run) return false;

    const CAutoLock lock(m_run->section);
    // Asked under the lock that EndWork takes: if the work still goes on here, the thread has yet
    // to fetch its call and will get the new one.
    if (!IsWorking()) return false;
    m_run->lastCall = std::move(lastCall);
    return true;
}

bool CReleaseThread::IsWorking() const
{
    return m_run && WaitForSingleObject(m_run->done.GetHandle(), 0) != WAIT_OBJECT_0;
}

bool CReleaseThread::WaitForWork(DWORD milliseconds) const
{
    if (!IsWorking()) return true;

    const std::shared_ptr<Run> run = m_run;  // a message may start the next one
    return WaitForHandleWithMessagePump(run->done.GetHandle(), milliseconds);
}
