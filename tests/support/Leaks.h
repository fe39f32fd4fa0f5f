#pragma once

#include <windows.h>

#include <psapi.h>  // after windows.h

// Whether the process keeps more than so many bytes for each call.
template <class Call>
bool Leaks(Call&& call, size_t calls = 1000, size_t allowed = 1024)
{
    const auto getMemoryAfterCalls = [&]
    {
        for (size_t i = 0; i < calls; i++) call();
        PROCESS_MEMORY_COUNTERS counters{};
        GetProcessMemoryInfo(GetCurrentProcess(), &counters, sizeof counters);
        return counters.WorkingSetSize;
    };
    const size_t settled = getMemoryAfterCalls();
    return getMemoryAfterCalls() > settled + calls * allowed;
}
