/*
 * Passes audit events to the frame application, directly or by way of a cache that holds them
 * back. Both ways end in Send, which needs a started service and at least one transaction counted
 * by SwitchTransaction; without them the event ends up in the error log. Cached events carry the
 * parameter they tell of, so that commit and discard can pick some and leave the others waiting.
 * Exceptions raised while signalling are caught here and logged, since auditing must not stop the
 * caller's work. The lock guards the cache alone and is not held while the frame is called.
 */
#include "DeviceModel/services/AuditService.h"

#include <algorithm>
#include <utility>

#include "DeviceModel/parameters/CommonServices.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"

namespace
{
constexpr wchar_t CommitFailure[] =
    L"Fail to commit cached audit trail event: service not started yet. They are discarded.";
}

bool CAuditService::StartAuditTransaction()
{
    return SwitchTransaction(true, L"Fail to start audit transaction.");
}

bool CAuditService::StopAuditTransaction()
{
    return SwitchTransaction(false, L"Fail to stop audit transaction.");
}

// Counts up only once the frame has accepted the start. A refused or throwing start leaves the
// count as it was, so without another open transaction later events are logged as failures.
bool CAuditService::SwitchTransaction(bool start, const wchar_t* failure)
{
    if (!m_isStarted) return false;
    // Transactions can overlap: after two starts the count is 2, one stop leaves 1 and events
    // still get through. The test for zero keeps a surplus stop from making the count negative,
    // which would pass for an open transaction.
    if (!start && m_transactions) --m_transactions;  // over for its owner, even if the frame refuses
    try
    {
        if (!m_dtmBase.SignalAuditTrailTransaction(start)) return false;
        if (start) ++m_transactions;
        return true;
    }
    catch (...)
    {
        LogCurrentFailure(failure);
        return false;
    }
}

// Caching works whether or not the service is started, as its state matters only at commit. The
// parameter is kept for cached events alone; an event sent at once drops it.
void CAuditService::LogAuditEvent(const _bstr_t& event, bool cache, ParameterID edited)
{
    if (!cache) return Log(event, L"Fail to log audit event.");
    const CAutoLock lock(m_section);
    m_cachedEvents.push_back({event, edited});
}

void CAuditService::LogStandardAuditEvent(const _bstr_t& event)
{
    Log(event, L"Fail to log standard audit event.");
}

void CAuditService::Log(const _bstr_t& event, const wchar_t* failure)
{
    if (m_isStarted)
        Send({{event}}, failure);
    else
        LogError(L"Fail to log audit trail event: service not started yet.", event);
}

// The events leave the cache before the state of the service is looked at. They are therefore gone
// even if the service is stopped or the frame fails, and a second commit does not send them again.
void CAuditService::CommitCachedEventsExcept(const std::set<ParameterID>& left)
{
    const Events events = TakeCachedEvents(left);
    if (m_isStarted)
        Send(events, CommitFailure);
    else
        LogError(CommitFailure, {});
}

void CAuditService::DiscardCachedEventsExcept(const std::set<ParameterID>& left)
{
    TakeCachedEvents(left);
}

// Drops every cached event of this parameter. Events cached without a parameter carry 0 and stay,
// unless 0 is asked for.
void CAuditService::DiscardCachedEvents(ParameterID edited)
{
    const CAutoLock lock(m_section);
    std::erase_if(m_cachedEvents, [edited](const Event& event) { return event.edited == edited; });
}

// Moves the events to keep to the front and cuts off the rest, both in their old order. With
// cached edits of 5, 7, 5, 9 and 7 to be left, the cache becomes 7, 5, 5, 9; the last three are
// returned and 7 remains. An empty set takes everything.
CAuditService::Events CAuditService::TakeCachedEvents(const std::set<ParameterID>& left)
{
    const CAutoLock lock(m_section);
    const auto taken = std::ranges::stable_partition(m_cachedEvents, [&](const Event& event)
                                                     { return left.contains(event.edited); });
    // Copy before erasing: the range points into the cache itself.
    const Events events(taken.begin(), taken.end());
    m_cachedEvents.erase(taken.begin(), taken.end());
    return events;
}

void CAuditService::Send(const Events& events, const wchar_t* failure)
{
    try
    {
        // Inside the try, so that a missing transaction is logged like a failure of the frame. The
        // first event that throws ends the loop, and those after it are not sent.
        EnsureAuditTransactionStarted();
        for (const Event& event : events) m_dtmBase.SignalAuditTrailEvent(event.text);
    }
    catch (...)
    {
        LogCurrentFailure(failure);
    }
}

void CAuditService::EnsureAuditTransactionStarted() const
{
    if (!m_transactions)
        throw CBaseException("CAuditService::EnsureAuditTransactionStarted", ErrorNotSpecified,
                             GetLanguageText(L"AUDIT_TRAIL_NOT_STARTED"));
}

void CAuditService::EnsureAuditTransactionStopped() const
{
    if (m_transactions)
        throw CBaseException("CAuditService::EnsureAuditTransactionStopped", ErrorNotSpecified,
                             GetLanguageText(L"AUDIT_TRAIL_NOT_STOPPED"));
}

// To be called from a catch block, as both callers do: the exception is not passed in but taken as
// the one being handled.
void CAuditService::LogCurrentFailure(const wchar_t* message) const
{
    LogError(message, CCurrentFailure("CAuditService").exception.Format(L"%s %m %d"));
}

void CAuditService::LogError(const _bstr_t& message, const _bstr_t& details) const
{
    m_commonServices.GetLogger()->Log(SeverityError, message, details);
}
