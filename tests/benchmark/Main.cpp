/*
 * Runs the benchmarks in one process and supplies what they share: the heap counter and the
 * printing of figures. The replaced operators new and delete keep the counter up to date for all
 * blocks that this program allocates through them.
 */
#include <malloc.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <new>
#include <string_view>

#include "bench/wine/ApartmentLimit.h"
#include "platform/com/Com.h"
#include "tests/benchmark/Benchmark.h"

namespace
{
// Atomic, as several threads may allocate at the same time.
std::atomic<size_t> g_usedMemory;
constexpr size_t BlockHeader = 16;  // what the heap itself needs for each block
}  // namespace

void* operator new(size_t size)
{
    void* const block = malloc(size);
    if (!block) throw std::bad_alloc();
    // Asks the heap for the size of the block, so that delete can subtract the same amount without
    // being told it. A block of 100 octets adds 116 and later takes 116 away.
    g_usedMemory += _msize(block) + BlockHeader;
    return block;
}

void operator delete(void* block) noexcept
{
    if (block) g_usedMemory -= _msize(block) + BlockHeader;
    free(block);
}

void operator delete(void* block, size_t) noexcept
{
    operator delete(block);
}

size_t GetUsedMemory()
{
    return g_usedMemory;
}

void PrintSubject(const std::string& subject)
{
    printf("\n%s\n", subject.c_str());
}

void PrintFigure(const std::string& what, double value, const std::string& unit, const std::string& goal)
{
    const std::string remark = goal.empty() ? "" : "goal: " + goal;
    printf("  %-66s %9.2f %-5s  %s\n", what.c_str(), value, unit.c_str(), remark.c_str());
    fflush(stdout);
}

namespace
{
struct Part
{
    const char* name;
    void (*measure)();
};

// The parts run in this order, whatever the order of the names on the command line. DTM stands
// first because it times the first object of the process.
constexpr Part Parts[] = {
    {"DTM",       MeasureDTM      },
    {"FF",        MeasureFF       },
    {"blocks",    MeasureBlocks   },
    {"commands",  MeasureCommands },
    {"UI",        MeasureUI       },
    {"control",   MeasureControl  },
    {"leftovers", MeasureLeftovers},
    {"plant",     MeasurePlant    },
};
}  // namespace

// All parts, or those that are named.
int main(int count, char* names[])
{
    // Comes before this thread enters its own apartment, and before any part makes more.
    Bench::LiftApartmentLimit();
    CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
    for (const Part& part : Parts)
        if (count < 2 || std::find(names + 1, names + count, std::string_view(part.name)) != names + count)
            part.measure();
    CoUninitialize();
}
