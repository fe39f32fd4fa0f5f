#include "DtmSpecific/relations/ModeRelations.h"

#include <algorithm>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"

namespace
{
constexpr BYTE OutOfService = 0x01;  // as a target mode; as a permitted one it is 0x80

// A target mode and the permitted modes that it needs.
struct TargetMode
{
    CPossibleEnumValue choice;
    BYTE needs;
};
constexpr TargetMode TargetModes[] = {
    {{0x90, L"mode_remote_output_auto", L"mode_remote_output_help"},   0x01 | 0x08},
    {{0x50, L"mode_remote_cascade_auto", L"mode_remote_cascade_help"}, 0x02 | 0x08},
    {{0x30, L"mode_cascade_auto", L"mode_cascade_help"},               0x04 | 0x08},
    {{0x10, L"mode_automatic", L"mode_automatic_help"},                0x08       },
    {{0x08, L"mode_manual", L"mode_manual"},                           0x10       },
    {{0x01, L"mode_out_of_service", L"mode_out_of_service_help"},      0x80       },
};

struct BlockModes
{
    ParameterID block;
    BYTE offered;  // the permitted modes that the block knows
    bool outdatesTarget;
    ParameterID secondTarget;  // 0: none
};
constexpr BlockModes Blocks[] = {
    {1, 0x88, false, 0x01105077},
    {2, 0x88, false, 0         },
    {3, 0x88, true,  0         },
    {4, 0x9F, true,  0         },
    {5, 0x9E, true,  0         },
    {6, 0x9F, true,  0         },
};

struct ParameterSpan
{
    ParameterID first;
    ParameterID last;
};
constexpr ParameterSpan SetUpParameters[] = {
    {0x0112B000, 0x0112B000}, // ACTUATOR_ACTION
    {0x0112D000, 0x0112D000}, // VALVE_ACTION
    {0x0112A000, 0x0112A000}, // POSITIONER_ACTION
    {0x01129000, 0x01129000}, // ACTUATOR_SIZE
    {0x01128000, 0x01128000}, // PACKING_TYPE
    {0x01124068, 0x0112406E}, // P, I, D, GE, GP, GI and GD
    {0x0110F000, 0x0110F000}, // FINAL_VALUE_CUTOFF_HI
    {0x01110000, 0x01110000}, // FINAL_VALUE_CUTOFF_LO
    {0x0112F000, 0x0112F000}, // FLOW_CHARACTERISTIC
    {0x01132018, 0x01132027}, // IN1 to IN16
    {0x01133028, 0x01133037}, // OUT1 to OUT16
    {0x0111E000, 0x0111E000}, // XD_CAL_DATE
    {0x01127000, 0x01127000}, // SCRATCH_PAD
};

void Offer(CPrimitiveParameter& target, BYTE permitted)
{
    auto& choices = dynamic_cast<CEnumParameter&>(target);
    choices.ClearPossibleValues();
    for (const TargetMode& mode : TargetModes)
    {
        if ((permitted & mode.needs) != mode.needs) continue;
        choices.AddPossibleValue(mode.choice.value, mode.choice.descriptionKey, mode.choice.helpKey);
    }
}
}  // namespace

long CPermittedModes::Update()
{
    const BlockModes& block = *std::ranges::find(Blocks, m_parameter >> 24, &BlockModes::block);
    const BYTE permitted = GetStore()->GetPrimitiveParameter(m_parameter)->GetValueWrapper()->GetUInt8() & block.offered;
    const ParameterID targetId = block.block << 24 | 0x10506F;

    CPrimitiveParameter& target = *GetStore()->GetPrimitiveParameter(targetId);
    Offer(target, permitted);
    if (block.secondTarget) Offer(*GetStore()->GetPrimitiveParameter(block.secondTarget), permitted);
    if (block.outdatesTarget) target.SetValueValid(false);

    GetStore()->Notify(ParameterAttributesChanged, targetId);
    if (block.secondTarget) GetStore()->Notify(ParameterAttributesChanged, block.secondTarget);
    return 0;
}

long CSetUpAccess::Update()
{
    const BYTE target = GetStore()->GetNumericParameter(m_parameter)->GetValueWrapper()->GetUInt8();
    const EParameterHandling handling = target == OutOfService ? ParameterHandlingBoth : ParameterHandlingRead;
    for (const ParameterSpan& span : SetUpParameters)
    {
        for (ParameterID id = span.first; id <= span.last; ++id) GetStore()->GetPrimitiveParameter(id)->SetHandling(handling);
    }
    return AccessChanged;
}

long CUpdater_DiagBlock__MODE_BLK__TARGET::Update()
{
    GetStore()->Notify(ParameterValueChanged, 0x0210506F);
    return 0;
}
