#pragma once

#include "DeviceModel/parameters/ParameterTypes.h"
#include "DeviceModel/parameters/Updater.h"

// A relation that serves several parameters and looks up in its table what the given one moves.
class CParameterUpdater : public CUpdaterBase
{
protected:
    CParameterUpdater(IVirtualMemory* store, IOperations* operations, ParameterID parameter)
        : CUpdaterBase(store, operations), m_parameter(parameter)
    {
    }

    const ParameterID m_parameter;
};

template <class Rule, ParameterID Parameter>
class CUpdaterOf : public Rule
{
public:
    CUpdaterOf(IVirtualMemory* store, IOperations* operations)
        : Rule(store, operations, Parameter) {}
};
