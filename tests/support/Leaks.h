#pragma once

#include <windows.h>

#include <psapi.h>  // after windows.h

// Whether the process keeps more than a kilobyte for each call.
template <class Call>
bool Leaks(Call&& call)
{
    constexpr size_t Calls = 1000;
    const auto getMemoryAfterCalls = [&]
    {
        for (size_t i = 0; i < Calls; i++) call();
        PROCESS_MEMORY_COUNTERS counters{};
        GetProcessMemoryInfo(GetCurrentProcess(), &counters, sizeof counters);
        return counters.WorkingSetSize;
    };
    const size_t settled = getMemoryAfterCalls();
    return getMemoryAfterCalls() > settled + Calls * 1024;
}
