/*
 * Replaces real waiting with a virtual clock: Wait advances the simulated positioner at once and
 * runs the events set with At when their time comes.
 */
#pragma once

#include <algorithm>
#include <chrono>
#include <functional>
#include <map>
#include <utility>

#include "DeviceModel/methods/MethodClock.h"
#include "bench/positioner/Positioner.h"

// The time that a method waits passes for the simulated valve, and takes none.
class CPositionerClock : public IMethodClock
{
public:
    using Time = std::chrono::milliseconds;

    explicit CPositionerClock(Bench::CPositioner& positioner) : m_positioner(positioner) {}

    Time GetTime() const { return m_now; }  // all that was waited
    void At(Time time, std::function<void()> event) { m_events.emplace(time, std::move(event)); }

    void Wait(DWORD milliseconds, HANDLE cancelEvent) override
    {
        const Time end = m_now + Time(milliseconds);
        while (!m_events.empty() && m_events.begin()->first <= end)
        {
            // Taken out before it runs, so an event may schedule others; those due by the end
            // still run in this wait.
            const auto event = m_events.extract(m_events.begin());
            // An overdue event runs now, since time must not go back: one set for 100 ms runs at
            // 250 if that is the present.
            PassTo(std::max(event.key(), m_now));
            event.mapped()();
            if (WaitForSingleObject(cancelEvent, 0) == WAIT_OBJECT_0) return;
        }
        PassTo(end);
    }

private:
    void PassTo(Time time) { m_positioner.PassTime(time - std::exchange(m_now, time)); }

    Bench::CPositioner& m_positioner;
    Time m_now{0};
    std::multimap<Time, std::function<void()>> m_events;
};
