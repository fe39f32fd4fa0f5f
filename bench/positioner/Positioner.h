#pragma once

#include <chrono>
#include <functional>
#include <mutex>

#include "bench/positioner/ObjectDictionary.h"
#include "bench/positioner/Valve.h"

namespace Bench
{
// The simulated positioner: its values and its clock, for any number of threads.
// The clock stands still until somebody passes time or lets it run, so that what was written is there to be
// read.
class CPositioner
{
public:
    using Clock = std::chrono::steady_clock;

    explicit CPositioner(std::function<Clock::time_point()> getRealTime = Clock::now);

    const std::string& GetSetting(const std::string& name) const { return m_values.GetSetting(name); }
    unsigned FindVfd(const std::string& tag) const { return m_values.FindVfd(tag); }
    void Require(unsigned vfd, unsigned index) const { m_values.Require(vfd, index); }
    std::vector<unsigned> GetIndexes(unsigned vfd) const { return m_values.GetIndexes(vfd); }
    const std::string& GetName(unsigned index) const { return m_values.GetName(index); }
    Octets Describe(unsigned vfd, unsigned index) const;

    // Makes it another device: lines as in Qerit500.txt. Only while no request is under way.
    void Define(unsigned vfd, const std::string& text);

    Octets Get(Item item);
    double GetNumber(Item item);
    void Set(Item item, const Octets& octets);
    void SetNumber(Item item, double value);
    void Write(Item item, const Octets& octets);  // as the bus may

    // What came from the bus since the last call, refused or not: "1113.2 42480000", "1137 C47A0000".
    std::vector<std::string> TakeWrites();

    void PassTime(std::chrono::milliseconds time);
    void RunClock(double speed);  // 1 is real time, 0 stops it

private:
    template <class Work>
    auto UpToDate(Work work);  // under the lock, after the valve has lived up to now
    void Live(double milliseconds);

    mutable std::mutex m_mutex;
    CObjectDictionary m_values;
    CValve m_valve;
    std::vector<std::string> m_writes;
    const std::function<Clock::time_point()> m_getRealTime;
    double m_speed = 0;
    double m_owed = 0;                           // milliseconds that the valve has not lived yet
    Clock::time_point m_seen = m_getRealTime();  // up to here
};
}  // namespace Bench
