/*
 * Keeps the limits of the two cutoffs in step with the final value's range, and shows or hides
 * parameters that depend on a selected value. Each Update reads the present values from the store
 * and sets limits or visibility from them. The cutoff relation does no arithmetic of its own but
 * goes through the parameter for the top of the range. The visibility updaters also remember their
 * last state, so that their result can tell the caller about a change.
 */
#include "DtmSpecific/relations/TransducerRelations.h"

#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/parameters/ValueWrapper.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "DtmSpecific/relations/Limits.h"
#include "framework/foundation/UINotificationId.h"

using namespace Ids;
using namespace Limits;

namespace
{
constexpr ParameterID CutoffHigh = AOTB::FINAL_VALUE_CUTOFF_HI;
constexpr ParameterID CutoffLow = AOTB::FINAL_VALUE_CUTOFF_LO;
constexpr DWORD CustomActuatorSize = 0;
constexpr DWORD CustomCharacteristic = 3;

// The final value's range with a tenth more on each side.
struct WidenedRange
{
    // A range from 0 to 100 has a margin of 10 and becomes -10 to 110.
    explicit WidenedRange(const IVirtualMemory& store)
    {
        const double bottom = GetValue(store, AOTB::FINAL_VALUE_RANGE_EU_0);
        const double top = GetValue(store, AOTB::FINAL_VALUE_RANGE_EU_100);
        const double margin = (top - bottom) * 0.1;
        low = bottom - margin;
        high = top + margin;
    }

    double low;
    double high;
};

// Both cutoffs take their limits from the range, so a change of the range concerns both displays.
void NotifyCutoffs(IVirtualMemory& store)
{
    store.Notify(UINotifyAttributesChanged, CutoffLow);
    store.Notify(UINotifyAttributesChanged, CutoffHigh);
}

// As the user reads it: 0.004 is 0.
bool IsGEUsed(const IVirtualMemory& store)
{
    // The texts are compared, not the numbers, so the result depends on the two decimals of the
    // engineering value.
    return store.GetPrimitiveParameter(AOTB::GE)->GetEngineeringValue() != _bstr_t(L"0.00");
}

// Includes last, and relies on the identifiers from first to last being consecutive parameters.
void Show(const IVirtualMemory& store, ParameterID first, ParameterID last, bool visible)
{
    for (ParameterID id = first; id <= last; ++id) store.GetPrimitiveParameter(id)->SetVisible(visible);
}
}  // namespace

long CUpdater_AOTB__FINAL_VALUE_RANGE__EU_0::Update()
{
    UpdateLimits();
    NotifyCutoffs(*GetStore());
    return 0;
}

// With a range from 0 to 100 and cutoffs at 5 and 95, the low one may go from -10 to 95 less
// LimitDistance, the high one from 5 plus LimitDistance to 110.
void CUpdater_AOTB__FINAL_VALUE_RANGE__EU_0::UpdateLimits()
{
    const IVirtualMemory& store = *GetStore();
    const WidenedRange range(store);
    SetMinimum(store, CutoffLow, range.low);
    SetMaximum(store, CutoffLow, GetValue(store, CutoffHigh) - LimitDistance);
    SetMinimum(store, CutoffHigh, GetValue(store, CutoffLow) + LimitDistance);
    SetMaximum(store, CutoffHigh, range.high);
}

long CUpdater_AOTB__FINAL_VALUE_RANGE__EU_100::Update()
{
    UpdateLimits();
    NotifyCutoffs(*GetStore());
    return 0;
}

void CUpdater_AOTB__FINAL_VALUE_RANGE__EU_100::UpdateLimits()
{
    const IVirtualMemory& store = *GetStore();
    const WidenedRange range(store);
    SetMinimum(store, CutoffLow, range.low);
    // A high cutoff of 120 in a range from 0 to 100 counts as 110 here, so the low one cannot
    // follow it out of the widened range.
    SetMaximum(store, CutoffLow, AtMost(GetValue(store, CutoffHigh), range.high) - LimitDistance);
    SetMinimum(store, CutoffHigh, AtLeast(GetValue(store, CutoffLow), range.low) + LimitDistance);
    SetMaximum(store, CutoffHigh, range.high);
}

long CCutoff::Update()
{
    GetStore()->GetPrimitiveParameter(AOTB::FINAL_VALUE_RANGE_EU_100)->RunUpdaters();
    // The other cutoff is named because its limit depends on the value that has just changed: a
    // new high cutoff moves the maximum of the low one.
    GetStore()->Notify(UINotifyAttributesChanged, m_parameter == CutoffHigh ? CutoffLow : CutoffHigh);
    return 0;
}

void CCutoff::UpdateLimits()
{
    GetStore()->GetPrimitiveParameter(AOTB::FINAL_VALUE_RANGE_EU_100)->UpdateLimits();
}

long CVisibilityUpdater::Report(bool state)
{
    // The first run has no earlier state and is compared with itself, so it reports no change.
    // Runs with true, true and false return 0, 0 and VisibilityChanged.
    const bool changed = m_state.value_or(state) != state;
    m_state = state;
    return changed ? VisibilityChanged : 0;
}

long CUpdater_actuator_size::Update()
{
    const IVirtualMemory& store = *GetStore();
    const bool customTuning =
        store.GetPrimitiveParameter(AOTB::ACTUATOR_SIZE)->GetValueWrapper()->GetUInt32() ==
        CustomActuatorSize;
    const bool usesGE = IsGEUsed(store);
    store.GetPrimitiveParameter(AOTB::PACKING_TYPE)->SetVisible(!customTuning);
    Show(store, AOTB::P, AOTB::GE, customTuning);
    // These need both conditions: custom tuning and a GE that does not read as 0.00.
    Show(store, AOTB::GP, AOTB::GD, customTuning && usesGE);
    return Report(customTuning);
}

long CUpdater_GE::Update()
{
    const IVirtualMemory& store = *GetStore();
    Show(store, AOTB::GP, AOTB::GD, IsGEUsed(store));
    return Report(GetValue(store, AOTB::GE) == 0);
}

long CUpdater_AOTB__FLOW_CHARACTERISTIC::Update()
{
    const IVirtualMemory& store = *GetStore();
    const bool custom =
        store.GetPrimitiveParameter(AOTB::FLOW_CHARACTERISTIC)->GetValueWrapper()->GetUInt32() ==
        CustomCharacteristic;
    Show(store, AOTB::IN1, AOTB::IN16, custom);
    Show(store, AOTB::OUT1, AOTB::OUT16, custom);
    return Report(custom);
}
