/*
 * Finds the index that a step stands for, which can be the current value of another parameter, and
 * looks up parameters by id.
 */
#include "DeviceModel/parameters/ParameterReference.h"

#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/parameters/ValueWrapper.h"
#include "DeviceModel/parameters/VirtualMemory.h"

long GetReferenceIndexValue(const IVirtualMemory& store, const CMemberReference& step)
{
    // An index of -1 is passed on without asking the store. Otherwise the cast cuts off fractions:
    // 2.9 gives 2.
    if (!step.isReference || step.value == -1) return step.value;
    return static_cast<long>(store.GetPrimitiveParameter(step.value)->GetValueWrapper()->GetDouble());
}

CParameterBase* ResolveParameterReference(const IVirtualMemory& store, ParameterID id, const MemberPath&)
{
    return store.GetParameter(id);
}
