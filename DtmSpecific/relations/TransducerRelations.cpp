#include "DtmSpecific/relations/TransducerRelations.h"

#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/parameters/ValueWrapper.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DtmSpecific/relations/Limits.h"

using namespace Limits;

namespace
{
constexpr ParameterID EU_100 = 0x0110E010;
constexpr ParameterID EU_0 = 0x0110E011;
constexpr ParameterID CutoffHigh = 0x0110F000;
constexpr ParameterID CutoffLow = 0x01110000;
constexpr ParameterID GE = 0x0112406B;
constexpr ParameterID FirstInputPoint = 0x01132018;
constexpr ParameterID FirstOutputPoint = 0x01133028;

// The final value's range with a tenth more on each side.
struct WidenedRange
{
    explicit WidenedRange(const IVirtualMemory& store)
    {
        const double bottom = GetValue(store, EU_0);
        const double top = GetValue(store, EU_100);
        const double margin = (top - bottom) * 0.1;
        low = bottom - margin;
        high = top + margin;
    }

    double low;
    double high;
};

void NotifyCutoffs(IVirtualMemory& store)
{
    store.Notify(ParameterAttributesChanged, CutoffLow);
    store.Notify(ParameterAttributesChanged, CutoffHigh);
}

// As the user reads it: 0.004 is 0.
bool IsGEUsed(const IVirtualMemory& store)
{
    return store.GetPrimitiveParameter(GE)->GetEngineeringValue() != _bstr_t(L"0.00");
}

void Show(const IVirtualMemory& store, ParameterID first, ParameterID last, bool visible)
{
    for (ParameterID id = first; id <= last; ++id) store.GetPrimitiveParameter(id)->SetVisible(visible);
}
}  // namespace

long CUpdater_AOTB__FINAL_VALUE_RANGE__EU_0::Update()
{
    const IVirtualMemory& store = *GetStore();
    const WidenedRange range(store);
    SetMinimum(store, CutoffLow, range.low);
    SetMaximum(store, CutoffLow, GetValue(store, CutoffHigh) - LimitDistance);
    SetMinimum(store, CutoffHigh, GetValue(store, CutoffLow) + LimitDistance);
    SetMaximum(store, CutoffHigh, range.high);
    NotifyCutoffs(*GetStore());
    return 0;
}

long CUpdater_AOTB__FINAL_VALUE_RANGE__EU_100::Update()
{
    const IVirtualMemory& store = *GetStore();
    const WidenedRange range(store);
    SetMinimum(store, CutoffLow, range.low);
    SetMaximum(store, CutoffLow, AtMost(GetValue(store, CutoffHigh), range.high) - LimitDistance);
    SetMinimum(store, CutoffHigh, AtLeast(GetValue(store, CutoffLow), range.low) + LimitDistance);
    SetMaximum(store, CutoffHigh, range.high);
    NotifyCutoffs(*GetStore());
    return 0;
}

long CCutoff::Update()
{
    GetStore()->GetPrimitiveParameter(EU_100)->RunUpdaters();
    GetStore()->Notify(ParameterAttributesChanged, m_parameter == CutoffHigh ? CutoffLow : CutoffHigh);
    return 0;
}

long CVisibilityUpdater::Report(bool state)
{
    const bool changed = m_state.value_or(state) != state;
    m_state = state;
    return changed ? VisibilityChanged : 0;
}

long CUpdater_actuator_size::Update()
{
    const IVirtualMemory& store = *GetStore();
    const bool customTuning = store.GetPrimitiveParameter(0x01129000)->GetValueWrapper()->GetUInt32() == 0;
    const bool usesGE = IsGEUsed(store);
    store.GetPrimitiveParameter(0x01128000)->SetVisible(!customTuning);  // PACKING_TYPE
    Show(store, 0x01124068, GE, customTuning);                           // P, I, D and GE
    Show(store, 0x0112406C, 0x0112406E, customTuning && usesGE);         // GP, GI and GD
    return Report(customTuning);
}

long CUpdater_GE::Update()
{
    const IVirtualMemory& store = *GetStore();
    Show(store, 0x0112406C, 0x0112406E, IsGEUsed(store));
    return Report(GetValue(store, GE) == 0);
}

long CUpdater_AOTB__FLOW_CHARACTERISTIC::Update()
{
    const IVirtualMemory& store = *GetStore();
    const bool custom = store.GetPrimitiveParameter(0x0112F000)->GetValueWrapper()->GetUInt32() == 3;
    Show(store, FirstInputPoint, FirstInputPoint + 15, custom);
    Show(store, FirstOutputPoint, FirstOutputPoint + 15, custom);
    return Report(custom);
}
