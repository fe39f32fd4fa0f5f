#include "framework/FF/ResponseWaiter.h"

#include <algorithm>

#include "framework/foundation/MessagePump.h"

CResponseWaiter::CResponseWaiter()
{
    m_cancel.Create(true, false);
    m_answered.Create(true, false);
}

void CResponseWaiter::Enable(bool on)
{
    const CAutoLock lock(m_section);
    m_enabled = on;
    if (on)
        m_cancel.Reset();
    else
        m_cancel.Set();
}

void CResponseWaiter::SetPumpMessages(bool on)
{
    const CAutoLock lock(m_section);
    m_pumpMessages = on;
}

WaitResult CResponseWaiter::Wait(CPendingRequest& request, DWORD milliseconds)
{
    bool pumpMessages;
    {
        const CAutoLock lock(m_section);
        if (TakeEarlyResponse(request)) return WaitResult::Answered;
        if (m_waiting) return WaitResult::Busy;

        m_waiting = &request;
        m_answered.Reset();
        pumpMessages = m_pumpMessages;
    }
    const HANDLE handles[] = {m_cancel.GetHandle(), m_answered.GetHandle()};
    const DWORD result = pumpMessages ? WaitWithMessagePump(2, handles, false, milliseconds)
                                      : WaitForMultipleObjects(2, handles, FALSE, milliseconds);

    const CAutoLock lock(m_section);
    m_waiting = nullptr;
    if (request.IsDone()) return WaitResult::Answered;  // also when the answer came at the last moment
    return result == WAIT_TIMEOUT && m_enabled ? WaitResult::Timeout : WaitResult::Cancelled;
}

bool CResponseWaiter::Complete(const CPendingRequest& request)
{
    const CAutoLock lock(m_section);
    if (!m_enabled) return false;

    if (m_waiting && !m_waiting->IsDone() && m_waiting->GetInvokeId() == request.GetInvokeId())
    {
        *m_waiting = request;
        m_answered.Set();
    }
    else
        m_earlyResponses.push_back(request);
    return true;
}

bool CResponseWaiter::TakeEarlyResponse(CPendingRequest& request)
{
    const CAutoLock lock(m_section);
    const auto found =
        std::ranges::find(m_earlyResponses, request.GetInvokeId(), &CPendingRequest::GetInvokeId);
    if (found == m_earlyResponses.end()) return false;

    request = *found;
    m_earlyResponses.erase(found);
    return true;
}

void CResponseWaiter::Clear()
{
    const CAutoLock lock(m_section);
    m_earlyResponses.clear();
}
