/*
 * Finds the relation that belongs to a changed parameter and creates the updater that carries it
 * out. Kinds that serve several parameters have constant tables with a row for each case, while
 * the remaining relations share one table that pairs a parameter with a factory function.
 * CreateRelation goes through the tables in a fixed order and the first match wins, so a change
 * starts at most one relation from here. CParameterUpdater keeps a reference to its row, which
 * holds because the tables last as long as the program.
 */
#include "DtmSpecific/relations/Relations.h"

#include "DtmSpecific/ids/ParameterIds.h"
#include "DtmSpecific/relations/LimitRelations.h"
#include "DtmSpecific/relations/ModeRelations.h"
#include "DtmSpecific/relations/TransducerRelations.h"

using namespace Ids;

namespace
{
constexpr ThresholdPair Thresholds[] = {
    {DIAG::TEMP_THRESHOLD_HI,     DIAG::TEMP_THRESHOLD_LO,     -99.99, 199.99},
    {DIAG::CYCLE_COUNT_HI,        DIAG::CYCLE_COUNT_LO,        -9.99,  99.99 },
    {DIAG::DEVIATION_THRESHOLD_P, DIAG::DEVIATION_THRESHOLD_M, -99.99, 199.99},
};

constexpr Curve Curves[] = {
    {AOTB::IN1,  AOTB::IN16,  -19999, 19999},
    {AOTB::OUT1, AOTB::OUT16, -19999, 19999},
    {DIAG::FP1,  DIAG::FP16,  -100,   300  },
};

// On their own pages the resource and PID blocks look at the permitted modes when the target mode changes.
// clang-format off
constexpr BlockModes Modes[] = {
    {AOTB::MODE_BLK_PERMITTED, AOTB::MODE_BITS_PERMITTED, AOTB::MODE_BITS_PERMITTED, AOTB::MODE_BLK_TARGET, AOTB::MODE_BLK_TARGET2, 0x88, false},
    {DIAG::MODE_BLK_PERMITTED, DIAG::MODE_BITS_PERMITTED, DIAG::MODE_BITS_PERMITTED, DIAG::MODE_BLK_TARGET, 0,                      0x88, false},
    {RB::MODE_BLK_PERMITTED,   RB::MODE_BITS_PERMITTED,   RB::MODE_BITS_TARGET,      RB::MODE_BLK_TARGET,   0,                      0x88, true },
    {PID1::MODE_BLK_PERMITTED, PID1::MODE_BITS_PERMITTED, PID1::MODE_BITS_TARGET,    PID1::MODE_BLK_TARGET, 0,                      0x9F, true },
    {AO::MODE_BLK_PERMITTED,   AO::MODE_BITS_PERMITTED,   AO::MODE_BITS_PERMITTED,   AO::MODE_BLK_TARGET,   0,                      0x9E, true },
    {PID2::MODE_BLK_PERMITTED, PID2::MODE_BITS_PERMITTED, PID2::MODE_BITS_TARGET,    PID2::MODE_BLK_TARGET, 0,                      0x9F, true },
};
// clang-format on

constexpr Trigger SetUpModes[] = {{AOTB::MODE_BLK_TARGET}, {AOTB::MODE_BLK_TARGET2}};
// Two rows for one relation: CCutoff tells the two cutoffs apart by the parameter it is given, not
// by its row.
constexpr Trigger Cutoffs[] = {{AOTB::FINAL_VALUE_CUTOFF_HI}, {AOTB::FINAL_VALUE_CUTOFF_LO}};

// Gives each updater class a plain function of one common type, so that Singles can hold them side
// by side as constants.
template <class Updater>
std::unique_ptr<CUpdaterBase> Create(IVirtualMemory* store, IOperations* operations)
{
    return std::make_unique<Updater>(store, operations);
}

// The relations that are the only one of their kind.
constexpr struct
{
    ParameterID trigger;
    std::unique_ptr<CUpdaterBase> (*create)(IVirtualMemory*, IOperations*);
} Singles[] = {
    {AOTB::FINAL_VALUE_RANGE_EU_100, Create<CUpdater_AOTB__FINAL_VALUE_RANGE__EU_100>},
    {AOTB::FINAL_VALUE_RANGE_EU_0,   Create<CUpdater_AOTB__FINAL_VALUE_RANGE__EU_0>  },
    {AOTB::GE,                       Create<CUpdater_GE>                             },
    {AOTB::ACTUATOR_SIZE,            Create<CUpdater_actuator_size>                  },
    {AOTB::FLOW_CHARACTERISTIC,      Create<CUpdater_AOTB__FLOW_CHARACTERISTIC>      },
    {DIAG::MODE_BLK_TARGET,          Create<CUpdater_DiagBlock__MODE_BLK__TARGET>    },
};

// Kind has to be named by the caller; the type of the table follows from the argument.
template <class Kind>
std::unique_ptr<CUpdaterBase> CreateFrom(const auto& rows, ParameterID trigger, IVirtualMemory* store,
                                         IOperations* operations)
{
    // The row must stay a reference into the table. The updater may keep it, and a copy made for
    // the loop would be gone after the return.
    for (const auto& row : rows)
        if (row.IsTriggeredBy(trigger)) return std::make_unique<Kind>(store, operations, row, trigger);
    // Null tells CreateRelation to go on to its next table.
    return nullptr;
}
}  // namespace

// AOTB::FINAL_VALUE_CUTOFF_LO, for example, matches the second row of Cutoffs and yields a CCutoff
// whose m_parameter is that low cutoff.
std::unique_ptr<CUpdaterBase> CreateRelation(ParameterID trigger, IVirtualMemory* store,
                                             IOperations* operations)
{
    if (auto relation = CreateFrom<CThreshold>(Thresholds, trigger, store, operations)) return relation;
    if (auto relation = CreateFrom<CCurvePoint>(Curves, trigger, store, operations)) return relation;
    if (auto relation = CreateFrom<CPermittedModes>(Modes, trigger, store, operations)) return relation;
    if (auto relation = CreateFrom<CSetUpAccess>(SetUpModes, trigger, store, operations)) return relation;
    if (auto relation = CreateFrom<CCutoff>(Cutoffs, trigger, store, operations)) return relation;
    // These updaters get no row and no trigger, since each serves one parameter and names it in
    // its own code.
    for (const auto& single : Singles)
        if (single.trigger == trigger) return single.create(store, operations);
    return nullptr;
}
