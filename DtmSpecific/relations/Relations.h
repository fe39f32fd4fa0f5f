#pragma once

#include <memory>

#include "DeviceModel/parameters/ParameterTypes.h"

class CUpdaterBase;
class IOperations;
class IVirtualMemory;

// The relation that runs when the value of this parameter changes; null for most parameters.
std::unique_ptr<CUpdaterBase> CreateRelation(ParameterID trigger, IVirtualMemory* store,
                                             IOperations* operations);
