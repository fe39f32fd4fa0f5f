/*
 * Hands answers from the thread that receives them to the one that waits. Wait publishes its
 * request through m_waiting and sleeps on two events; Complete fills that request in place and
 * signals, or queues the answer for a later Wait. The section guards this shared state but is not
 * held during the sleep.
 */
#include "framework/FF/ResponseWaiter.h"

#include <algorithm>

#include "framework/foundation/MessagePump.h"

bool CPendingRequest::Matches(const CPendingRequest& filter) const
{
    const bool hasId = filter.m_invokeId.length() != 0;
    const bool hasKind = filter.m_kind != PendingRequestKind::Any;
    // Either criterion is enough: a filter with id 7 and kind Connect takes a Transaction with id
    // 7 and also a Connect with id 9.
    return (!hasId && !hasKind) || (hasId && filter.m_invokeId == m_invokeId) ||
           (hasKind && filter.m_kind == m_kind);
}

void CPendingRequest::SetResponse(const _bstr_t& response)
{
    m_response = response;
    m_failed = false;
    m_done = true;
}

void CPendingRequest::SetFailed()
{
    m_response = _bstr_t();
    m_failed = true;
    m_done = true;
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
        // Comes before the busy check, so a queued answer is taken even while another thread
        // waits. The call enters the section a second time, so the section must be re-entrant.
        if (TakeEarlyResponse(request)) return WaitResult::Answered;
        if (m_waiting) return WaitResult::Busy;

        m_waiting = &request;
        // Reset in the same locked step that sets m_waiting; done later, it could wipe out the
        // signal of a Complete in between.
        m_answered.Reset();
        pumpMessages = m_pumpMessages;
    }
    const HANDLE handles[] = {m_cancel.GetHandle(), m_answered.GetHandle()};
    const DWORD result = pumpMessages ? WaitWithMessagePump(2, handles, false, milliseconds)
                                      : WaitForMultipleObjects(2, handles, FALSE, milliseconds);

    const CAutoLock lock(m_section);
    m_waiting = nullptr;
    if (request.IsDone()) return WaitResult::Answered;  // also when the answer came at the last moment
    // Enable(false) between the time-out and the lock gives Cancelled, and so does a failed wait.
    return result == WAIT_TIMEOUT && m_enabled ? WaitResult::Timeout : WaitResult::Cancelled;
}

bool CResponseWaiter::Complete(const CPendingRequest& request)
{
    const CAutoLock lock(m_section);
    if (!m_enabled) return false;

    // A second match before the waiter wakes is queued and does not overwrite the first. Wait goes
    // by IsDone, so the caller must have set a response or a failure.
    if (m_waiting && !m_waiting->IsDone() && request.Matches(*m_waiting))
    {
        request.CopyTo(*m_waiting);
        m_answered.Set();
    }
    else
        m_earlyResponses.push_back(request);
    return true;
}

bool CResponseWaiter::TakeEarlyResponse(CPendingRequest& request)
{
    const CAutoLock lock(m_section);
    const auto found = std::ranges::find_if(m_earlyResponses,
                                            [&](const auto& response) { return response.Matches(request); });
    if (found == m_earlyResponses.end()) return false;

    found->CopyTo(request);
    m_earlyResponses.erase(found);
    return true;
}

void CResponseWaiter::DiscardEarlyResponse(const _bstr_t& invokeId)
{
    // The kind stays Any, so the id alone decides, and at most one answer is dropped.
    CPendingRequest discarded;
    discarded.SetInvokeId(invokeId);
    TakeEarlyResponse(discarded);
}

void CResponseWaiter::Clear()
{
    const CAutoLock lock(m_section);
    m_earlyResponses.clear();
}
