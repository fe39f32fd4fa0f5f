#pragma once

#include <map>
#include <optional>

#include "framework/FF/DTMStatus.h"
#include "framework/foundation/AutoLock.h"

class IStateObserver
{
public:
    virtual ~IStateObserver() = default;

    // On the thread that has changed the state. By now the DTM may be in yet another one.
    virtual void OnStateChanged(DtmState previous, DtmState state, const _bstr_t& text) = 0;
};

// Tells observers of the DTM's state changes, in the order in which they have registered. It does not own
// them. An observer may change the state, register and unregister.
class CStateTracker
{
public:
    virtual ~CStateTracker() = default;

    DWORD RegisterTransitionObserver(DtmState from, DtmState to, IStateObserver* observer);
    DWORD RegisterStateObserver(DtmState to, IStateObserver* observer);
    void Unregister(DWORD id);  // an unknown id is ignored
    void UnregisterAll();

    void NotifyStateChange(DtmState previous, DtmState state, const _bstr_t& text);  // never throws

private:
    struct StateObserverRegistration
    {
        std::optional<DtmState> from;
        DtmState to;
        IStateObserver* observer;
    };

    DWORD Register(const StateObserverRegistration& registration);
    IStateObserver* FindNext(DWORD& id, DtmState previous, DtmState state) const;

    mutable CCriticalSection m_section;
    std::map<DWORD, StateObserverRegistration> m_registrations;
};
