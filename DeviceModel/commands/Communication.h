#pragma once

#include <memory>

#include "DeviceModel/commands/CommunicationOptimizer.h"
#include "DeviceModel/commands/FFCommand.h"
#include "DeviceModel/commands/CommunicationEvent.h"

class CCommandAssembler;
class CCommandSelector;

// Reads and writes parameters of the device. The values go into and come from the data set that is current
// for the calling thread. A failure is logged, shown by the frame application, and thrown.
class ICommunication
{
public:
    virtual ~ICommunication() = default;
    virtual void ReadParameter(ParameterID id) = 0;  // nothing happens while it is hidden or cannot be read
    virtual void WriteParameter(ParameterID id, bool readRelated) = 0;  // then reads what has changed with it
    virtual void HandleCommunicationRequest(const CCommunicationEvent& request) = 0;
    virtual ICommunicationOptimizer& GetCommunicationOptimizer() = 0;
    // There is always one: never null.
    virtual void SetCommunicationOptimizer(std::unique_ptr<ICommunicationOptimizer> optimizer) = 0;
};

// The same by commands.
class ICommandBasedCommunication
{
public:
    virtual ~ICommandBasedCommunication() = default;
    virtual CCommandAssembler& GetCommandAssembler() = 0;
    virtual CCommandSelector& GetCommandSelector() = 0;
    // A command of the other direction does nothing.
    virtual void ExecuteReadCommand(CCommandIdentifier command) = 0;
    virtual void ExecuteWriteCommand(CCommandIdentifier command) = 0;
    // Both throw when there is none.
    virtual CCommandIdentifier GetReadCommandIdentifier(ParameterID id) const = 0;
    virtual CCommandIdentifier GetWriteCommandIdentifier(ParameterID id) const = 0;
};
