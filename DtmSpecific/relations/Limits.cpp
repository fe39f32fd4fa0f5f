/*
 * Reads numeric parameters and sets their limits, and keeps values that are not finite out of
 * those limits. AtLeast and AtMost put the bound in their place, and the setters ignore them.
 */
#include "DtmSpecific/relations/Limits.h"

#include <algorithm>
#include <cmath>

#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"

double Limits::GetValue(const IVirtualMemory& store, ParameterID id)
{
    return store.GetNumericParameter(id)->GetValueWrapper()->GetDouble();
}

double Limits::AtLeast(double value, double bound)
{
    // Without the test a NaN would pass: its comparison is false, and std::max then returns the
    // first argument.
    return std::isfinite(value) ? std::max(value, bound) : bound;
}

double Limits::AtMost(double value, double bound)
{
    return std::isfinite(value) ? std::min(value, bound) : bound;
}

void Limits::SetMinimum(const IVirtualMemory& store, ParameterID id, double minimum)
{
    if (std::isfinite(minimum))
        dynamic_cast<CNumericParameter&>(*store.GetNumericParameter(id)).SetMinimum(minimum);
}

void Limits::SetMaximum(const IVirtualMemory& store, ParameterID id, double maximum)
{
    if (std::isfinite(maximum))
        dynamic_cast<CNumericParameter&>(*store.GetNumericParameter(id)).SetMaximum(maximum);
}
