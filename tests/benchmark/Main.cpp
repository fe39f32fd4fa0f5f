#include <malloc.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <new>

#include "bench/wine/ApartmentLimit.h"
#include "platform/com/Com.h"
#include "tests/benchmark/Benchmark.h"

namespace
{
std::atomic<size_t> g_usedMemory;
constexpr size_t BlockHeader = 16;  // what the heap itself needs for each block
}  // namespace

void* operator new(size_t size)
{
    void* const block = malloc(size);
    if (!block) throw std::bad_alloc();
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

void PrintFigure(const char* what, double value, const char* unit)
{
    printf("%-60s %10.3f %s\n", what, value, unit);
}

int main()
{
    Bench::LiftApartmentLimit();
    CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
    MeasureDTM();
    MeasureFF();
    MeasureBlocks();
    MeasureCommands();
    MeasureUI();
    MeasureControl();
    CoUninitialize();
}
