#pragma once

#include "DeviceModel/parameters/ValueWrapper.h"

struct ParameterData;

// What the images know of a number type.
struct NumberType
{
    EValueType type;
    BYTE size;
    double minimum;
    double maximum;
    WORD readAs;  // NumberAccess
    WORD writtenAs;
};

const NumberType& GetNumberType(EValueType type);  // of an integer, a float or a double

// A number in the image, in the machine's byte order.
class CNumberValueWrapper : public CValueWrapper
{
public:
    double GetValue() const;
    void SetValue(double value);  // must fit the type; an integer is cut to it
    bool Fits(double value) const;

    _bstr_t ToString() const override;
    double GetNumber(NumberAccess access) const override;
    void SetNumber(NumberAccess access, double value) override;

protected:
    CNumberValueWrapper(EValueType type, ParameterID parameterId, IVirtualMemory& store)
        : CValueWrapper(type, GetNumberType(type).size, parameterId, store)
    {
    }
};

template <EValueType Type, class NumberOfType, NumberAccess Access>
class CTypedNumberWrapper : public CNumberValueWrapper
{
public:
    using Number = NumberOfType;

    CTypedNumberWrapper(const ParameterData&, ParameterID parameterId, IVirtualMemory& store)
        : CNumberValueWrapper(Type, parameterId, store)
    {
    }

    Number Get() const { return static_cast<Number>(GetNumber(Access)); }
    void Set(Number value) { SetNumber(Access, value); }
};

// The unsigned ones also hold enumerations, bits and truth values.
using CUInt8ValueWrapper = CTypedNumberWrapper<EUInt8, uint8_t, AsUInt8>;
using CUInt16ValueWrapper = CTypedNumberWrapper<EUInt16, uint16_t, AsUInt16>;
using CUInt24ValueWrapper = CTypedNumberWrapper<EUInt24, uint32_t, AsUInt32>;
using CUInt32ValueWrapper = CTypedNumberWrapper<EUInt32, uint32_t, AsUInt32>;
using CInt8ValueWrapper = CTypedNumberWrapper<EInt8, int8_t, AsInt8>;
using CInt16ValueWrapper = CTypedNumberWrapper<EInt16, int16_t, AsInt16>;
using CInt24ValueWrapper = CTypedNumberWrapper<EInt24, int32_t, AsInt32>;
using CInt32ValueWrapper = CTypedNumberWrapper<EInt32, int32_t, AsInt32>;
using CFloatValueWrapper = CTypedNumberWrapper<EFloat, float, AsFloat>;
using CDoubleValueWrapper = CTypedNumberWrapper<EDouble, double, AsDouble>;
