#pragma once

#include "DeviceModel/parameters/ParameterTypes.h"
#include "DeviceModel/parameters/Updater.h"

// A kind of relation that serves several parameters. Each has a row of a constant table, which says what it
// moves.
template <class Row>
class CParameterUpdater : public CUpdaterBase
{
public:
    CParameterUpdater(IVirtualMemory* store, IOperations* operations, const Row& row, ParameterID parameter)
        : CUpdaterBase(store, operations), m_row(row), m_parameter(parameter)
    {
    }

protected:
    const Row& m_row;
    const ParameterID m_parameter;  // the one that has changed
};

// The row of a kind that needs to know no more.
struct Trigger
{
    ParameterID parameter;

    constexpr bool IsTriggeredBy(ParameterID id) const { return id == parameter; }
};
