#pragma once

#include <atomic>

#include "framework/dtm/StateSet.h"
#include "framework/dtm/StateTracker.h"

// The DTM's state, and which changes and calls it allows. Any thread may use it.
class CDTMStateMachine
{
public:
    virtual ~CDTMStateMachine() = default;

    DtmState GetState() const { return m_state; }

    // Throws ErrorInvalidStateTransition unless forced. The observers get the text.
    void SetState(DtmState state, bool force, const _bstr_t& text);

    bool IsConditionAllowed(FdtCondition condition) const;
    bool IsTransitionAllowed(DtmState state) const;
    bool IsCommunicationSet() const { return IsCommunicationState(m_state); }

    CStateTracker& GetStateTracker() { return m_tracker; }

    static _bstr_t GetConditionName(FdtCondition condition);
    static _bstr_t GetStateName(DtmState state);

private:
    std::atomic<DtmState> m_state = DtmState::Up;
    CCriticalSection m_section;  // check and change are one step
    CStateTracker m_tracker;
};
