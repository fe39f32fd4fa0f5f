#pragma once

#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"

class CParameterBase;
class IVirtualMemory;

// One step from a record or an array to a member: its index, or the parameter whose value is the index.
struct CMemberReference
{
    long value = 0;
    bool isReference = false;
};
using MemberPath = std::vector<CMemberReference>;

long GetReferenceIndexValue(const IVirtualMemory& store, const CMemberReference& step);

// All parameters of this device are primitive, so that a path leads no further. Null for an unknown id.
CParameterBase* ResolveParameterReference(const IVirtualMemory& store, ParameterID id,
                                          const MemberPath& path);
