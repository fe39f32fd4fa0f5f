/*
 * Plays the state machine of a DTM's connection in memory. SetState checks a transition, records
 * it and then tells onStateChanged, while VerifyCondition judges a call by the state of that
 * moment. One critical section guards the state together with the list of changes, and the
 * separate flags are atomic, so worker threads can use the object while the test reads it. The
 * parent's interface is fetched anew at each GetCommunication, which lets every thread receive its
 * own.
 */
#pragma once

#include <atomic>
#include <functional>
#include <utility>
#include <vector>

#include "framework/FF/DTMStatus.h"
#include "framework/FF/FdtInterfaceAccess.h"
#include "framework/foundation/AutoLock.h"
#include "framework/foundation/BaseException.h"

// Stands for the DTM base: a DTM whose frame has set the communication. It knows the states of a
// connection and keeps what it is told.
class CFakeDTM : public IDTMStatus, public IFdtInterfaceAccess
{
public:
    struct Change
    {
        DtmState state;
        _bstr_t text;
    };

    // The function gives the parent's interface for the calling thread.
    explicit CFakeDTM(std::function<IFdtCommunicationPtr()> getParent) : m_getParent(std::move(getParent)) {}

    IFdtCommunicationPtr GetCommunication() const override { return m_getParent(); }
    IFdtContainerPtr GetContainer() const override { return nullptr; }
    IDtmEventsPtr GetDtmEvents() const override { return nullptr; }
    IDtmEvents2Ptr GetDtmEvents2() const override { return nullptr; }
    IFrameScanEventsPtr GetScanEvents() const override { return nullptr; }
    IDtmAuditTrailEventsPtr GetAuditTrailEvents() const override { return nullptr; }

    void SetState(DtmState state, bool force, const _bstr_t& text) override
    {
        // Held over comparison, check and record, so that two threads cannot both leave the same
        // old state and the list keeps the true order.
        CAutoLock lock(m_section);
        // A repeated state leaves no record and causes no callback, even with force.
        if (state == m_state) return;
        // Force skips the table. Without it, Online to GoingOnline throws, and both the state and
        // the list stay as they were.
        if (!force && !IsAllowed(m_state, state))
            throw CBaseException("CFakeDTM::SetState", ErrorInvalidStateTransition);
        m_state = state;
        m_changes.push_back({state, text});
        // The callback runs without the lock, so it may wait for another thread that asks for the
        // state. That thread may also have moved the state on by then, which is why the callback
        // gets the state of this change as its argument.
        lock.Unlock();
        if (onStateChanged) onStateChanged(state);
    }
    DtmState GetState() const override
    {
        const CAutoLock lock(m_section);
        return m_state;
    }
    std::vector<Change> TakeChanges()
    {
        const CAutoLock lock(m_section);
        return std::exchange(m_changes, {});
    }

    void VerifyCondition(FdtCondition condition) const override
    {
        const DtmState state = GetState();
        // Configured passes for the question about supported protocols alone; the four states from
        // CommunicationSet onwards pass for every condition.
        const bool isAllowed =
            state == DtmState::CommunicationSet || state == DtmState::GoingOnline ||
            state == DtmState::Online || state == DtmState::GoingOffline ||
            (state == DtmState::Configured && condition == FdtCondition::GetSupportedProtocols);
        if (!isAllowed) throw CBaseException("CFakeDTM::VerifyCondition", ErrorRejectedByStateMachine);
    }
    void VerifyOutgoingCondition(FdtOutgoingCall) const override {}

    void SetDataSetState(long state) override { m_dataSetState = state; }
    long GetDataSetState() const override { return m_dataSetState; }
    void SetIsModifiedInDevice(bool modified) override { m_isModifiedInDevice = modified; }
    bool IsModifiedInDevice() const override { return m_isModifiedInDevice; }
    void SetIsCommunicating(bool) override {}
    bool IsBusy() const override { return m_isBusy; }
    void SetBusy(bool busy) override { m_isBusy = busy; }
    bool IsPrivateDialogEnabled() const override { return true; }
    void CanOpenPrivateDialog(bool) override {}
    long GetFdtVersion() const override { return 0; }
    _bstr_t GetInstanceText() const override { return L"FV-2107"; }
    _bstr_t GetSystemTag() const override { return L"system tag"; }
    _bstr_t GetVersionInfo() const override { return {}; }
    _bstr_t GetSystemGuiLabel() const override { return {}; }
    void SetSystemGuiLabel(const _bstr_t&) override {}
    _bstr_t GetLanguage() const override { return L"1033"; }

    std::function<void(DtmState)> onStateChanged;  // where the frame would hear of it

private:
    // SetState has already returned for equal states, so a state's absence from its own row does
    // not matter. CommunicationSet cannot reach Online directly: the way leads through
    // GoingOnline.
    static bool IsAllowed(DtmState from, DtmState to)
    {
        switch (from)
        {
        case DtmState::CommunicationSet:
            return to == DtmState::GoingOnline || to == DtmState::Configured;
        case DtmState::GoingOnline:
        // Both transitional states share one row: either may end in Online or fall back to
        // CommunicationSet, so an attempt to go offline can also be given up.
        case DtmState::GoingOffline:
            return to == DtmState::Online || to == DtmState::CommunicationSet;
        case DtmState::Online:
            return to == DtmState::GoingOffline || to == DtmState::CommunicationSet;
        // Configured lands here, and can only return to CommunicationSet.
        default:
            return to == DtmState::CommunicationSet;
        }
    }

    const std::function<IFdtCommunicationPtr()> m_getParent;
    // Mutable because the const GetState has to lock it.
    mutable CCriticalSection m_section;
    DtmState m_state = DtmState::CommunicationSet;
    std::vector<Change> m_changes;
    std::atomic<long> m_dataSetState = 0;
    std::atomic<bool> m_isModifiedInDevice = false;
    std::atomic<bool> m_isBusy = false;
};
