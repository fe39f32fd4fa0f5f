/*
 * Keeps the simulated device's values and lets its valve live by a clock that can be sped up or
 * stopped. Reading and writing values goes through UpToDate, which under the mutex first brings
 * the valve up to the present and then does the work. Live cuts the time into whole valve steps
 * and carries the rest over.
 */
#include "bench/positioner/Positioner.h"

#include <algorithm>
#include <utility>

namespace Bench
{
namespace
{
constexpr const char* StartValues =
#include "bin/bench/positioner/Qerit500.txt"
    ;
constexpr double LongestPause = 600'000;  // milliseconds; nothing happens to the valve after that
constexpr size_t MostWrites = 100'000;    // nobody may ever ask for them
}  // namespace

CPositioner::CPositioner(std::function<Clock::time_point()> getRealTime)
    : m_values(StartValues), m_valve(m_values), m_getRealTime(std::move(getRealTime))
{
}

template <class Work>
auto CPositioner::UpToDate(Work work)
{
    const std::lock_guard lock(m_mutex);
    const Clock::time_point now = m_getRealTime();
    // At speed 10, 500 real milliseconds count as 5000; at speed 0 none do.
    const double passed = std::chrono::duration<double, std::milli>(now - m_seen).count() * m_speed;
    Live(std::min(passed, LongestPause));
    // Moves on even while the clock stands, so that starting it later doesn't make up for the
    // standstill.
    m_seen = now;
    return work();
}

Octets CPositioner::Describe(unsigned vfd, unsigned index) const
{
    const std::lock_guard lock(m_mutex);
    return m_values.Describe(vfd, index);
}

void CPositioner::Define(unsigned vfd, const std::string& text)
{
    UpToDate([&] { m_values.Define(vfd, text); });
}

Octets CPositioner::Get(Item item)
{
    return UpToDate([&] { return m_values.Get(item); });
}

double CPositioner::GetNumber(Item item)
{
    return UpToDate([&] { return m_values.GetNumber(item); });
}

void CPositioner::Set(Item item, const Octets& octets)
{
    UpToDate([&] { m_values.Set(item, octets); });
}

void CPositioner::SetNumber(Item item, double value)
{
    UpToDate([&] { m_values.SetNumber(item, value); });
}

void CPositioner::Write(Item item, const Octets& octets)
{
    const std::string element = item.element ? "." + std::to_string(item.element) : "";
    UpToDate(
        [&]
        {
            // Logged before the valve sees it, so a write that throws is in the list as well.
            if (m_writes.size() == MostWrites) m_writes.clear();
            m_writes.push_back(std::to_string(item.index) + element + " " + ToHex(octets));
            m_valve.Write(item, octets);
        });
}

std::vector<std::string> CPositioner::TakeWrites()
{
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_writes, {});
}

void CPositioner::PassTime(std::chrono::milliseconds time)
{
    const std::lock_guard lock(m_mutex);
    // Added as it is, without the speed or the limit of LongestPause.
    Live(static_cast<double>(time.count()));
}

void CPositioner::RunClock(double speed)
{
    // Through UpToDate, so the time up to now still counts at the old speed.
    UpToDate([&] { m_speed = speed; });
}

void CPositioner::Live(double milliseconds)
{
    constexpr double Step = CValve::Step * 1000;
    // If a step were 100 ms, 250 ms would make the valve live twice and leave 50 owed for the next
    // call.
    for (m_owed += milliseconds; m_owed >= Step; m_owed -= Step) m_valve.Live();
}
}  // namespace Bench
