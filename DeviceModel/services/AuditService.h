#pragma once

#include <atomic>
#include <set>
#include <vector>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/ValueType.h"

class ICommonServices;
class IDTMNotification;

// The way to the frame application's audit trail. Events are the documents of CAuditTrailEvent and belong
// into a transaction. No operation throws: what is audited goes on whatever happens here.
class IAuditService
{
public:
    virtual ~IAuditService() = default;
    virtual void StartService() = 0;
    virtual void StopService() = 0;
    virtual bool IsServiceStarted() const = 0;
    virtual bool StartAuditTransaction() = 0;  // false: the frame application does not want to know
    virtual bool StopAuditTransaction() = 0;
    virtual void LogAuditEvent(const _bstr_t& event, bool cache, ParameterID edited = 0) = 0;
    virtual void LogStandardAuditEvent(const _bstr_t& event) = 0;

    // Cached events are edits that the user has not applied yet.
    virtual void CommitCachedEventsExcept(const std::set<ParameterID>& left) = 0;
    virtual void DiscardCachedEventsExcept(const std::set<ParameterID>& left) = 0;
    virtual void DiscardCachedEvents(ParameterID edited) = 0;  // of this parameter alone
    void CommitCachedEvents() { CommitCachedEventsExcept({}); }
    void DiscardCachedEvents() { DiscardCachedEventsExcept({}); }
};

class CAuditService : public IAuditService
{
public:
    CAuditService(ICommonServices& commonServices, IDTMNotification& dtmBase)
        : m_commonServices(commonServices), m_dtmBase(dtmBase)
    {
    }
    CAuditService(const CAuditService&) = delete;
    CAuditService& operator=(const CAuditService&) = delete;

    void StartService() override { m_isStarted = true; }
    void StopService() override { m_isStarted = false; }
    bool IsServiceStarted() const override { return m_isStarted; }
    bool StartAuditTransaction() override;
    bool StopAuditTransaction() override;
    void LogAuditEvent(const _bstr_t& event, bool cache, ParameterID edited = 0) override;
    void LogStandardAuditEvent(const _bstr_t& event) override;
    using IAuditService::DiscardCachedEvents;
    void CommitCachedEventsExcept(const std::set<ParameterID>& left) override;
    void DiscardCachedEventsExcept(const std::set<ParameterID>& left) override;
    void DiscardCachedEvents(ParameterID edited) override;

    // These throw when it is not so.
    void EnsureAuditTransactionStarted() const;
    void EnsureAuditTransactionStopped() const;

private:
    struct Event
    {
        _bstr_t text;
        ParameterID edited = 0;
    };
    using Events = std::vector<Event>;

    bool SwitchTransaction(bool start, const wchar_t* failure);
    void Log(const _bstr_t& event, const wchar_t* failure);
    void Send(const Events& events, const wchar_t* failure);
    Events TakeCachedEvents(const std::set<ParameterID>& left);
    void LogError(const _bstr_t& message, const _bstr_t& details) const;
    void LogCurrentFailure(const wchar_t* message) const;

    ICommonServices& m_commonServices;
    IDTMNotification& m_dtmBase;
    std::atomic<bool> m_isStarted = false;
    std::atomic<int> m_transactions = 0;  // an edit can be applied during a transfer
    Events m_cachedEvents;
    CCriticalSection m_section;  // of the cache
};
