/*
 * Measures what it costs to register the FF commands, in time and in heap, and how well the reads
 * of all readable parameters are bundled. The first part builds further command layers beside one
 * that already exists. The second part works on a model of the positioner: it collects the
 * readable ids, counts the different commands behind them and compares that with the reads that
 * the parent has recorded.
 */
#include <set>
#include <vector>

#include "DeviceModel/commands/ReadList.h"
#include "DtmSpecific/commands/FFCommandInitializer.h"
#include "tests/benchmark/Benchmark.h"
#include "tests/support/PositionerModel.h"

namespace
{
// As a device model holds them.
struct CommandLayer
{
    CommandLayer()
    {
        CFFCommandInitializerCustom(communication.GetCommandAssembler(), communication.GetCommandSelector(),
                                    L"FB_VFD")
            .Initialize();
    }

    // Both come before communication, which is handed them when it is built; members are built in
    // the order of their declaration.
    CParameters parameters;
    CRecordingServices services;
    CFFCommunicationService communication{parameters, nullptr, services, nullptr};
};

void MeasureTable()
{
    PrintSubject("Reading from the device");
    // Lives through both measurements, so that the figures are those of one more layer beside an
    // existing one.
    const CommandLayer first;
    PrintFigure("All commands of one more DTM object are registered in", MeasureTime([] { CommandLayer(); }),
                "ms");

    const size_t before = GetUsedMemory();
    const CommandLayer second;
    PrintFigure("All commands of one more DTM object take",
                static_cast<double>(GetUsedMemory() - before) / 1024, "KB");
}

void ReadAllParameters()
{
    CPositionerModel model;
    model.provider.BeginOptimizedAccess();  // as the DTM's worker thread does
    std::vector<ParameterID> ids;
    for (const ParameterID id : model.online.GetParameterIds())
        if (model.communication.CanRead(id)) ids.push_back(id);

    std::set<DWORD> commands;
    for (const ParameterID id : ids)
        commands.insert(model.communication.GetReadCommandIdentifier(id).commandId);

    const auto readAll = [&]
    {
        CReadList list(model.communication, ids);
        for (const ParameterID id : list.GetReads()) list.Read(id);
    };
    // The first pass is a rehearsal, and what the parent recorded of it is thrown away; only the
    // reads of the second pass are counted.
    readAll();
    model.parent.TakeServices();
    readAll();
    const double reads = static_cast<double>(model.parent.TakeServices().size());
    PrintFigure("All readable parameters", static_cast<double>(ids.size()), "");
    PrintFigure("...are read by as many commands", static_cast<double>(commands.size()), "", "at most 331");
    PrintFigure("...in as many reads, three of them for the device status", reads, "",
                "one for each command");
    PrintFigure("...each of which takes, from a parent that answers at once", MeasureTime(readAll) / reads,
                "ms");
    model.provider.EndOptimizedAccess();
}
}  // namespace

void MeasureCommands()
{
    MeasureTable();
    ReadAllParameters();
}
