#pragma once

#include "DeviceModel/parameters/ParameterTypes.h"

class IOperations;

// The methods of the device that run around an edit or a transfer of a value; 0 is none.
class IParameterAction
{
public:
    virtual ~IParameterAction() = default;
    virtual void SetPreEditAction(ParameterID method, IOperations* runner) = 0;
    virtual ParameterID GetPreEditAction() const = 0;
    virtual void SetPostEditAction(ParameterID method, IOperations* runner) = 0;  // adds to those set before
    virtual ParameterID GetPostEditAction() const = 0;                            // the last one
    virtual void SetPreReadAction(ParameterID method) = 0;
    virtual ParameterID GetPreReadAction() const = 0;
    virtual void SetPreWriteAction(ParameterID method) = 0;
    virtual ParameterID GetPreWriteAction() const = 0;
    virtual void SetPostReadAction(ParameterID method) = 0;
    virtual ParameterID GetPostReadAction() const = 0;
    virtual void SetPostWriteAction(ParameterID method) = 0;
    virtual ParameterID GetPostWriteAction() const = 0;
};
