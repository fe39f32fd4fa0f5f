#include "framework/dtm/StateTracker.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/IdGenerator.h"

DWORD CStateTracker::RegisterTransitionObserver(DtmState from, DtmState to, IStateObserver* observer)
{
    return Register({from, to, observer});
}

DWORD CStateTracker::RegisterStateObserver(DtmState to, IStateObserver* observer)
{
    return Register({std::nullopt, to, observer});
}

DWORD CStateTracker::Register(const StateObserverRegistration& registration)
{
    const DWORD id = CIdGenerator().GetId();
    const CAutoLock lock(m_section);
    m_registrations.emplace(id, registration);
    return id;
}

void CStateTracker::Unregister(DWORD id)
{
    const CAutoLock lock(m_section);
    m_registrations.erase(id);
}

void CStateTracker::UnregisterAll()
{
    const CAutoLock lock(m_section);
    m_registrations.clear();
}

void CStateTracker::NotifyStateChange(DtmState previous, DtmState state, const _bstr_t& text)
{
    // One at a time and unlocked: an observer calls the frame, which may release the DTM meanwhile.
    for (DWORD id = 0; IStateObserver* observer = FindNext(id, previous, state); ++id)
        Guard("", [&] { observer->OnStateChanged(previous, state, text); });
}

// The first observer of this change from "id" on, which becomes its id.
IStateObserver* CStateTracker::FindNext(DWORD& id, DtmState previous, DtmState state) const
{
    const CAutoLock lock(m_section);
    for (auto entry = m_registrations.lower_bound(id); entry != m_registrations.end(); ++entry)
    {
        const auto& [from, to, observer] = entry->second;
        if (!observer || to != state || from.value_or(previous) != previous) continue;
        id = entry->first;
        return observer;
    }
    return nullptr;
}
