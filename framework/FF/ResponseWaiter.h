#pragma once

#include <list>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Handles.h"

enum class PendingRequestKind : long
{
    Connect = 0,
    Disconnect = 1,
    Transaction = 2,
    Any = 3,
};

enum class WaitResult : long
{
    Timeout = 0,
    Cancelled = 1,
    Busy = 2,      // another thread is waiting
    Answered = 3,  // or aborted, see CPendingRequest::IsFailed
};

// One request to the parent, and later its answer.
class CPendingRequest
{
public:
    CPendingRequest() = default;
    CPendingRequest(PendingRequestKind kind, const _bstr_t& invokeId, const _bstr_t& request)
        : m_kind(kind), m_invokeId(invokeId), m_request(request)
    {
    }

    // The filter's invoke id or its kind is that of this request; one with neither takes all.
    bool Matches(const CPendingRequest& filter) const;
    void CopyTo(CPendingRequest& target) const { target = *this; }

    void SetKind(PendingRequestKind kind) { m_kind = kind; }
    void SetInvokeId(const _bstr_t& invokeId) { m_invokeId = invokeId; }
    void SetResponse(const _bstr_t& response);
    void SetFailed();

    PendingRequestKind GetKind() const { return m_kind; }
    _bstr_t GetInvokeId() const { return m_invokeId; }
    _bstr_t GetRequest() const { return m_request; }
    _bstr_t GetResponse() const { return m_response; }
    bool IsDone() const { return m_done; }
    bool IsFailed() const { return m_failed; }  // done without an answer: the connection was aborted

private:
    PendingRequestKind m_kind = PendingRequestKind::Any;
    _bstr_t m_invokeId;
    _bstr_t m_request;
    _bstr_t m_response;
    bool m_done = false;
    bool m_failed = false;
};

// Where the thread that asks meets the thread on which the answers arrive. One thread may wait at a time.
class CResponseWaiter
{
public:
    void Enable(bool on);  // off: every wait ends, also the running one
    void SetPumpMessages(bool on);

    WaitResult Wait(CPendingRequest& request, DWORD milliseconds);  // fills the request with its answer
    bool Complete(const CPendingRequest& request);                  // false when disabled

    // Answers that came before somebody waited for them.
    bool TakeEarlyResponse(CPendingRequest& request);
    void DiscardEarlyResponse(const _bstr_t& invokeId);
    void Clear();

private:
    Threading::CEvent m_cancel{true, false};
    Threading::CEvent m_answered{true, false};
    CCriticalSection m_section;
    std::list<CPendingRequest> m_earlyResponses;
    CPendingRequest* m_waiting = nullptr;  // the waiting thread's
    bool m_enabled = true;
    bool m_pumpMessages = false;
};
