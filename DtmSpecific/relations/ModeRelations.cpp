/*
 * Keeps the choice of target modes in line with what the block permits, and the access to the
 * set-up parameters in line with the mode. One table serves two ways: Offer fills the choice lists
 * from it, and FindTargetModeRefusal looks up ticked bits in it. When the permitted modes change,
 * CPermittedModes refills the lists and then announces them, so that ticks refused earlier can be
 * judged again. CSetUpAccess switches the handling of its parameters and reports that through its
 * return value.
 */
#include "DtmSpecific/relations/ModeRelations.h"

#include <algorithm>
#include <bit>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/UINotificationId.h"

using namespace Ids;

namespace
{
using Form = AnyBlock<0>;

constexpr BYTE OutOfService = 0x01;  // as a target mode; as a permitted one it is 0x80

// A target mode, and the permitted modes that it needs: as bits it consists of the same.
struct TargetMode
{
    CPossibleEnumValue choice;
    BYTE needs;
};
// Both numbers of a row hold the same bits in opposite order: 0x90 is 1001 0000, and its needs,
// 0x09, are 0000 1001. A new row must keep to this, since ticks are matched against the needs.
constexpr TargetMode TargetModes[] = {
    {{0x90, L"mode_remote_output_auto", L"mode_remote_output_help"},   0x01 | 0x08},
    {{0x50, L"mode_remote_cascade_auto", L"mode_remote_cascade_help"}, 0x02 | 0x08},
    {{0x30, L"mode_cascade_auto", L"mode_cascade_help"},               0x04 | 0x08},
    {{0x10, L"mode_automatic", L"mode_automatic_help"},                0x08       },
    {{0x08, L"mode_manual", L"mode_manual"},                           0x10       },
    {{0x01, L"mode_out_of_service", L"mode_out_of_service_help"},      0x80       },
};

// Takes the bits in the order of the permitted modes: 0x0C finds the row of 0x30, and the list
// must then contain 0x30. A mixture such as 0x18 fits no row.
bool IsOffered(const CEnumParameter& target, DWORD bits)
{
    const auto mode = std::ranges::find(TargetModes, bits, &TargetMode::needs);
    return mode != std::end(TargetModes) && target.HasValue(mode->choice.value);
}

// Both ends belong to the span; a single parameter is first and last at once.
struct ParameterSpan
{
    ParameterID first;
    ParameterID last;
};
constexpr ParameterSpan SetUpParameters[] = {
    {AOTB::ACTUATOR_ACTION,       AOTB::ACTUATOR_ACTION      },
    {AOTB::VALVE_ACTION,          AOTB::VALVE_ACTION         },
    {AOTB::POSITIONER_ACTION,     AOTB::POSITIONER_ACTION    },
    {AOTB::ACTUATOR_SIZE,         AOTB::ACTUATOR_SIZE        },
    {AOTB::PACKING_TYPE,          AOTB::PACKING_TYPE         },
    {AOTB::P,                     AOTB::GD                   },
    {AOTB::FINAL_VALUE_CUTOFF_HI, AOTB::FINAL_VALUE_CUTOFF_HI},
    {AOTB::FINAL_VALUE_CUTOFF_LO, AOTB::FINAL_VALUE_CUTOFF_LO},
    {AOTB::FLOW_CHARACTERISTIC,   AOTB::FLOW_CHARACTERISTIC  },
    {AOTB::IN1,                   AOTB::IN16                 },
    {AOTB::OUT1,                  AOTB::OUT16                },
    {AOTB::XD_CAL_DATE,           AOTB::XD_CAL_DATE          },
    {AOTB::SCRATCH_PAD,           AOTB::SCRATCH_PAD          },
};

void Offer(CPrimitiveParameter& target, BYTE permitted)
{
    auto& choices = dynamic_cast<CEnumParameter&>(target);
    choices.ClearPossibleValues();
    for (const TargetMode& mode : TargetModes)
    {
        // All needed bits must be there. A permitted 0x18 offers 0x10 and 0x08, but not 0x30, for
        // which 0x04 is missing.
        if ((permitted & mode.needs) != mode.needs) continue;
        choices.AddPossibleValue(mode.choice.value, mode.choice.descriptionKey, mode.choice.helpKey);
    }
}
}  // namespace

// An empty result means no objection; otherwise it is the language key of the refusal.
CLiteral FindTargetModeRefusal(const CPrimitiveParameter& modeBits, DWORD chosen)
{
    // Compares with the raw value, so what the device already holds is not refused, even if it
    // fits no row.
    const bool isDevicesOwn = chosen == modeBits.GetRawValue().front();
    if (isDevicesOwn || std::has_single_bit(chosen)) return {};

    // The Form IDs serve as offsets: taking one away gives the start of the block, and adding
    // another reaches its sibling in the same block.
    const ParameterID block = modeBits.GetId() - Form::MODE_BITS_TARGET;
    const IVirtualMemory& store = modeBits.GetValueWrapper()->GetStore();
    const auto& target =
        dynamic_cast<const CEnumParameter&>(*store.GetPrimitiveParameter(block + Form::MODE_BLK_TARGET));
    // Before the device has told what it permits, the list is as empty as where nothing on it is permitted.
    const BYTE permitted =
        store.GetPrimitiveParameter(block + Form::MODE_BITS_PERMITTED)->GetRawValue().front();
    const bool isListKnown = target.GetPossibleValueCount() || permitted;
    // While the list is unknown, any ticks pass. No ticks at all are refused even then, unless 0
    // is the device's own value.
    if (chosen && (!isListKnown || IsOffered(target, chosen))) return {};
    return L"target_mode_not_one";
}

long CPermittedModes::Update()
{
    // A change of pageTrigger lands on permittedBits, the parameter of that page, and not on the
    // trigger itself.
    const ParameterID source = m_parameter == m_row.permitted ? m_row.permitted : m_row.permittedBits;
    const BYTE permitted =
        GetStore()->GetPrimitiveParameter(source)->GetValueWrapper()->GetUInt8() & m_row.offered;

    CPrimitiveParameter& target = *GetStore()->GetPrimitiveParameter(m_row.target);
    // The lists are refilled before the notices below go out, so whoever reacts to one finds the
    // new choices.
    Offer(target, permitted);
    if (m_row.secondTarget) Offer(*GetStore()->GetPrimitiveParameter(m_row.secondTarget), permitted);
    if (m_row.outdatesTarget) target.SetValueValid(false);

    const ParameterID targetBits = m_row.target - Form::MODE_BLK_TARGET + Form::MODE_BITS_TARGET;
    GetStore()->Notify(UINotifyAttributesChanged, targetBits);  // ticks that were refused may be a mode
    GetStore()->Notify(UINotifyAttributesChanged, m_row.target);
    if (m_row.secondTarget) GetStore()->Notify(UINotifyAttributesChanged, m_row.secondTarget);
    return 0;
}

long CSetUpAccess::Update()
{
    const BYTE target = GetStore()->GetNumericParameter(m_parameter)->GetValueWrapper()->GetUInt8();
    // The whole value must equal 0x01; with a further bit set, as in 0x11, the parameters stay
    // read-only.
    const EParameterHandling handling =
        target == OutOfService ? ParameterHandlingBoth : ParameterHandlingRead;
    for (const ParameterSpan& span : SetUpParameters)
    {
        for (ParameterID id = span.first; id <= span.last; ++id)
            GetStore()->GetPrimitiveParameter(id)->SetHandling(handling);
    }
    return AccessChanged;
}

long CUpdater_DiagBlock__MODE_BLK__TARGET::Update()
{
    GetStore()->Notify(UINotifyValueChanged, DIAG::MODE_BLK_TARGET);
    return 0;
}
