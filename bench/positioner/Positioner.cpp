#include "bench/positioner/Positioner.h"

#include <algorithm>

namespace Bench
{
namespace
{
constexpr const char* StartValues =
#include "bench/positioner/Qerit500.txt"
    ;
constexpr double LongestPause = 600'000;  // milliseconds; nothing happens to the valve after that
}  // namespace

CPositioner::CPositioner() : m_values(StartValues), m_valve(m_values) {}

template <class Work>
auto CPositioner::UpToDate(Work work)
{
    const std::lock_guard lock(m_mutex);
    const Clock::time_point now = Clock::now();
    const double passed = std::chrono::duration<double, std::milli>(now - m_seen).count() * m_speed;
    Live(std::min(passed, LongestPause));
    m_seen = now;
    return work();
}

Octets CPositioner::Describe(unsigned vfd, unsigned index) const
{
    const std::lock_guard lock(m_mutex);
    return m_values.Describe(vfd, index);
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
    UpToDate([&] { m_valve.Write(item, octets); });
}

void CPositioner::PassTime(std::chrono::milliseconds time)
{
    const std::lock_guard lock(m_mutex);
    Live(static_cast<double>(time.count()));
}

void CPositioner::RunClock(double speed)
{
    UpToDate([&] { m_speed = speed; });
}

void CPositioner::Live(double milliseconds)
{
    constexpr double Step = CValve::Step * 1000;
    for (m_owed += milliseconds; m_owed >= Step; m_owed -= Step) m_valve.Live();
}
}  // namespace Bench
