#include "tests/benchmark/Process.h"

#include <cmath>
#include <set>
#include <utility>

#include "platform/com/Com.h"
#include "tests/benchmark/Benchmark.h"

#include <psapi.h>  // these two after windows.h
#include <tlhelp32.h>

namespace
{
constexpr double Kilobyte = 1024;

// A heap can have millions of blocks, and few of these.
bool IsLandmark(const PROCESS_HEAP_ENTRY& entry)
{
    constexpr DWORD LargeBlock = 0x40000;
    return entry.wFlags & (PROCESS_HEAP_REGION | PROCESS_HEAP_UNCOMMITTED_RANGE) ||
           entry.cbData >= LargeBlock;
}

// The libraries and the XML parser do not use the operator new of this program. NAN: it is not known, as
// Wine's walk has gone round in a circle.
double GetHeapSize()
{
    HANDLE heaps[32];
    const DWORD count = std::min<DWORD>(GetProcessHeaps(std::size(heaps), heaps), std::size(heaps));
    double size = 0;
    for (DWORD i = 0; i < count; i++)
    {
        std::set<std::pair<void*, WORD>> seen;
        HeapLock(heaps[i]);
        for (PROCESS_HEAP_ENTRY entry{}; !std::isnan(size) && HeapWalk(heaps[i], &entry);)
        {
            if (IsLandmark(entry) && !seen.emplace(entry.lpData, entry.wFlags).second) size = NAN;
            if (entry.wFlags & PROCESS_HEAP_ENTRY_BUSY) size += entry.cbData + entry.cbOverhead;
        }
        HeapUnlock(heaps[i]);
    }
    return size / Kilobyte;
}

double GetWorkingSet()
{
    PROCESS_MEMORY_COUNTERS counters{};
    GetProcessMemoryInfo(GetCurrentProcess(), &counters, sizeof counters);
    return static_cast<double>(counters.WorkingSetSize) / Kilobyte;
}

// Also what is only reserved, such as the stacks of threads. A frame of 32 bits has 2 GB. Wine takes 2 MB for
// each thread, whatever that asks for.
double GetAddressSpace()
{
    double size = 0;
    MEMORY_BASIC_INFORMATION region{};
    for (const char* address = nullptr; VirtualQuery(address, &region, sizeof region);
         address = static_cast<const char*>(region.BaseAddress) + region.RegionSize)
        if (region.State != MEM_FREE) size += static_cast<double>(region.RegionSize);
    return size / Kilobyte;
}

double CountThreads()
{
    const HANDLE snapshot = CreateToolhelp32Snapshot(TH32CS_SNAPTHREAD, 0);
    THREADENTRY32 entry{};
    entry.dwSize = sizeof entry;
    int count = 0;
    for (BOOL found = Thread32First(snapshot, &entry); found; found = Thread32Next(snapshot, &entry))
        count += entry.th32OwnerProcessID == GetCurrentProcessId();
    CloseHandle(snapshot);
    return count;
}

// Wine's GetProcessHandleCount always says 0.
double CountHandles()
{
    constexpr ULONG_PTR Step = 4;
    constexpr ULONG_PTR MostHandles = 50000;
    int count = 0;
    for (ULONG_PTR handle = Step; handle < MostHandles * Step; handle += Step)
    {
        DWORD flags = 0;
        count += GetHandleInformation(reinterpret_cast<HANDLE>(handle), &flags) != FALSE;
    }
    return count;
}

BOOL CALLBACK CountOwnWindow(HWND window, LPARAM count)
{
    DWORD process = 0;
    GetWindowThreadProcessId(window, &process);
    *reinterpret_cast<int*>(count) += process == GetCurrentProcessId();
    return TRUE;
}

double CountWindows()
{
    int count = 0;
    EnumChildWindows(GetDesktopWindow(), CountOwnWindow, reinterpret_cast<LPARAM>(&count));
    // Those that only get messages, such as an apartment's.
    for (HWND window = nullptr; (window = FindWindowExW(HWND_MESSAGE, window, nullptr, nullptr));)
        CountOwnWindow(window, reinterpret_cast<LPARAM>(&count));
    return count;
}

// Fonts, brushes and bitmaps; an icon has two. Wine's GetGuiResources always says 0.
double CountDrawingObjects()
{
    constexpr ULONG_PTR MostObjects = 0x4000;
    int count = 0;
    for (ULONG_PTR index = 1; index < MostObjects; index++)
        count += GetObjectType(reinterpret_cast<HGDIOBJ>(index)) != 0;
    return count;
}

struct Kind
{
    const char* name;
    const char* unit;
    double (*measure)();
};

constexpr Kind Kinds[] = {
    {"...memory on the heap", "KB", GetHeapSize        },
    {"...memory in use",      "KB", GetWorkingSet      },
    {"...address space",      "KB", GetAddressSpace    },
    {"...threads",            "",   CountThreads       },
    {"...handles",            "",   CountHandles       },
    {"...windows",            "",   CountWindows       },
    {"...drawing objects",    "",   CountDrawingObjects},
};
}  // namespace

CHoldings::CHoldings()
{
    for (const Kind& kind : Kinds) m_values.push_back(kind.measure());
}

void CHoldings::PrintGrowthSince(const CHoldings& before, double objects, const std::string& heapGoal,
                                 const std::string& otherGoal) const
{
    for (size_t i = 0; i < m_values.size(); i++)
        PrintFigure(Kinds[i].name, (m_values[i] - before.m_values[i]) / objects, Kinds[i].unit,
                    i == 0 ? heapGoal : otherGoal);
}
