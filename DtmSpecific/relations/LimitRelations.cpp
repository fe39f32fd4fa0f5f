#include "DtmSpecific/relations/LimitRelations.h"

#include <algorithm>
#include <vector>

#include "DeviceModel/parameters/VirtualMemory.h"
#include "DtmSpecific/relations/Limits.h"

using namespace Limits;

namespace
{
struct ThresholdPair
{
    ParameterID upper;
    ParameterID lower;
    double upperMinimum;
    double lowerMaximum;
};
constexpr ThresholdPair ThresholdPairs[] = {
    {0x02138000, 0x02139000, -99.99, 199.99}, // TEMP_THRESHOLD_HI and _LO
    {0x02151000, 0x02152000, -9.99,  99.99 }, // CYCLE_COUNT_HI and _LO
    {0x02159000, 0x0215A000, -99.99, 199.99}, // DEVIATION_THRESHOLD_P and _M
};

struct Curve
{
    ParameterID firstPoint;
    double minimum;
    double maximum;
};
constexpr Curve Curves[] = {
    {0x01132018, -19999, 19999}, // IN1 to IN16
    {0x01133028, -19999, 19999}, // OUT1 to OUT16
    {0x02148058, -100,   300  }, // FP1 to FP16
};
constexpr ParameterID CurvePoints = 16;
constexpr ParameterID FP2 = 0x02148059;  // the one point that announces its lower neighbour first
}  // namespace

long CThreshold::Update()
{
    const double value = GetValue(*GetStore(), m_parameter);
    for (const ThresholdPair& pair : ThresholdPairs)
    {
        if (m_parameter == pair.upper)
        {
            SetMaximum(*GetStore(), pair.lower, AtMost(value - LimitDistance, pair.lowerMaximum));
            GetStore()->Notify(ParameterAttributesChanged, pair.lower);
        }
        if (m_parameter == pair.lower)
        {
            SetMinimum(*GetStore(), pair.upper, AtLeast(value + LimitDistance, pair.upperMinimum));
            GetStore()->Notify(ParameterAttributesChanged, pair.upper);
        }
    }
    return 0;
}

long CCurvePoint::Update()
{
    const Curve& curve = *std::ranges::find_if(
        Curves, [this](const Curve& each)
        { return m_parameter - each.firstPoint < CurvePoints; });
    const ParameterID lastPoint = curve.firstPoint + CurvePoints - 1;

    std::vector<ParameterID> neighbours;
    if (m_parameter < lastPoint) neighbours.push_back(m_parameter + 1);
    if (m_parameter > curve.firstPoint) neighbours.push_back(m_parameter - 1);
    if (m_parameter == FP2) std::ranges::reverse(neighbours);

    for (ParameterID neighbour : neighbours)
    {
        if (neighbour > curve.firstPoint)
        {
            const double before = GetValue(*GetStore(), neighbour - 1);
            SetMinimum(*GetStore(), neighbour, AtLeast(before + LimitDistance, curve.minimum));
        }
        if (neighbour < lastPoint)
        {
            const double after = GetValue(*GetStore(), neighbour + 1);
            SetMaximum(*GetStore(), neighbour, AtMost(after - LimitDistance, curve.maximum));
        }
    }
    for (ParameterID neighbour : neighbours) GetStore()->Notify(ParameterAttributesChanged, neighbour);
    return 0;
}
