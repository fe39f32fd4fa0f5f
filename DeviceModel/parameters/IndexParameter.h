#pragma once

#include <vector>

#include "DeviceModel/parameters/PrimitiveParameter.h"

// One of the things between which an index chooses.
struct ArrayElement
{
    DWORD index = 0;
    _bstr_t labelKey;
};

// A list of such things. The positioner has none.
class CHARTIndexArray : public CParameterBase
{
public:
    EParameterType GetParameterKind() const override { return IndexArrayKind; }
    virtual std::vector<ArrayElement> GetArrayElements() const = 0;

protected:
    using CParameterBase::CParameterBase;

private:
    static constexpr auto IndexArrayKind = static_cast<EParameterType>(5);  // documents have no name for it
};

// An unsigned number that chooses an element of an index array in the same store.
class CIndexParameter : public CPrimitiveParameter
{
public:
    virtual ParameterID GetIndexArrayId() const = 0;

protected:
    using CPrimitiveParameter::CPrimitiveParameter;
};
