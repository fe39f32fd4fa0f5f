#pragma once

#include "DeviceModel/parameters/ParameterTypes.h"

class IVirtualMemory;

// What the relations that move limits have in common.
namespace Limits
{
constexpr double LimitDistance = 0.01;  // between a value and the limit that it sets

double GetValue(const IVirtualMemory& store, ParameterID id);

// The value, or the bound where the value lies beyond it or is not finite.
double AtLeast(double value, double bound);
double AtMost(double value, double bound);

// A limit that is not finite leaves the old one in place.
void SetMinimum(const IVirtualMemory& store, ParameterID id, double minimum);
void SetMaximum(const IVirtualMemory& store, ParameterID id, double maximum);
}  // namespace Limits
