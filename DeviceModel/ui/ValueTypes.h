#pragma once

#include "DeviceModel/parameters/ParameterTypes.h"

// The families of value types that share a control, beyond those that the parameters know.

constexpr bool IsEditableNumberType(EValueType type)  // no control takes an integer of more than 32 bits
{
    return (type >= EUInt8 && type <= EUInt32) || (type >= EInt8 && type <= EInt32) || IsRealType(type);
}

constexpr bool IsIndexType(EValueType type)
{
    return type >= EIndex8 && type <= EIndex32;
}

constexpr bool IsDateType(EValueType type)
{
    return type == EDate || type == ECustomDate;
}
