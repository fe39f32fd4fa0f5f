/*
 * Moves the limits of related parameters when one value changes, so that ordered values stay at
 * least LimitDistance apart. Update sets the new limits first and then announces them, so that a
 * listener finds them in place. The values themselves are not touched, nor are the limits of the
 * parameter that changed.
 */
#include "DtmSpecific/relations/LimitRelations.h"

#include <algorithm>

#include "DeviceModel/parameters/VirtualMemory.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "DtmSpecific/relations/Limits.h"
#include "framework/foundation/UINotificationId.h"

using namespace Limits;

long CThreshold::Update()
{
    UpdateLimits();
    GetStore()->Notify(UINotifyAttributesChanged, m_parameter == m_row.upper ? m_row.lower : m_row.upper);
    return 0;
}

void CThreshold::UpdateLimits()
{
    const double value = GetValue(*GetStore(), m_parameter);
    // An upper threshold of 80 lets the lower one go up to 79.99, or to lowerMaximum if that is
    // less.
    if (m_parameter == m_row.upper)
        SetMaximum(*GetStore(), m_row.lower, AtMost(value - LimitDistance, m_row.lowerMaximum));
    else
        SetMinimum(*GetStore(), m_row.upper, AtLeast(value + LimitDistance, m_row.upperMinimum));
}

long CCurvePoint::Update()
{
    UpdateLimits();
    for (ParameterID neighbour : GetNeighbours()) GetStore()->Notify(UINotifyAttributesChanged, neighbour);
    return 0;
}

std::vector<ParameterID> CCurvePoint::GetNeighbours() const
{
    std::vector<ParameterID> neighbours;
    if (m_parameter < m_row.lastPoint) neighbours.push_back(m_parameter + 1);
    if (m_parameter > m_row.firstPoint) neighbours.push_back(m_parameter - 1);
    if (m_parameter == Ids::DIAG::FP2)
        std::ranges::reverse(neighbours);  // it alone announces the lower one first
    return neighbours;
}

void CCurvePoint::UpdateLimits()
{
    for (ParameterID neighbour : GetNeighbours())
    {
        // Both sides of the neighbour count: between points at 10 and 30 it may lie from 10.01 to
        // 29.99. The first point gets no new minimum here and the last no new maximum.
        if (neighbour > m_row.firstPoint)
        {
            const double before = GetValue(*GetStore(), neighbour - 1);
            SetMinimum(*GetStore(), neighbour, AtLeast(before + LimitDistance, m_row.minimum));
        }
        if (neighbour < m_row.lastPoint)
        {
            const double after = GetValue(*GetStore(), neighbour + 1);
            SetMaximum(*GetStore(), neighbour, AtMost(after - LimitDistance, m_row.maximum));
        }
    }
}
