/*
 * Times how long a parameter store takes to be created and filled, then reads the heap counter
 * before and after creating another. That one is held in a local variable until its figure is
 * printed, so its blocks still count.
 */
#include <memory>

#include "DeviceModel/parameters/VirtualMemory.h"
#include "DtmSpecific/blocks/ParameterInitializer.h"
#include "tests/benchmark/Benchmark.h"

namespace
{
std::unique_ptr<CVirtualMemory> CreateDataSet()
{
    auto store = std::make_unique<CVirtualMemory>(nullptr, nullptr, L"OnlineParameters", true);
    CParameterInitializerCustom(store.get(), nullptr, nullptr).Initialize();
    return store;
}
}  // namespace

void MeasureBlocks()
{
    PrintSubject("A data set");
    PrintFigure("All parameters of the device are created in", MeasureTime(CreateDataSet), "ms", "under 1");

    const size_t before = GetUsedMemory();
    const std::unique_ptr<CVirtualMemory> store = CreateDataSet();
    PrintFigure("All parameters of the device take", static_cast<double>(GetUsedMemory() - before) / 1024,
                "KB", "under 300");
}
