#pragma once

#include "framework/foundation/ValueType.h"

// What the user interface knows of a parameter without a control that shows it.
class IParameterDescription
{
public:
    virtual ~IParameterDescription() = default;

    virtual const _bstr_t& GetLabel() const = 0;
    virtual const _bstr_t& GetTooltip() const = 0;
    virtual const _bstr_t& GetValue() const = 0;
    virtual const _bstr_t& GetUnit() const = 0;
    virtual const _bstr_t& GetName() const = 0;
    virtual EValueType GetValueType() const = 0;
    virtual bool IsAvailable() const = 0;  // else the value is not read yet, or too old

    virtual void Reload(long dataSetId) = 0;  // asks the DTM again
};

class IDirectParameterAccess
{
public:
    virtual ~IDirectParameterAccess() = default;

    // As the DTM has it now; it lives as long as this object. Null for a parameter without a description.
    virtual IParameterDescription* GetParameterDescription(long dataSetId, ParameterID id) = 0;
};
