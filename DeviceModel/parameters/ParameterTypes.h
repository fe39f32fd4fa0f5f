#pragma once

#include "framework/foundation/ValueType.h"

enum DataSetId : long
{
    NoDataSet = 0,
    OfflineDataSet = 1,
    OnlineDataSet = 2,
    ManagementDataSet = 4,
};

enum EParameterType : long
{
    EUnspecifiedParameterType = 0,
    EPrimitive = 1,
    EReferenceArray = 2,
    EValueStruct = 3,
    EReferenceStruct = 4,
    EImageParameter = 6,
};

// The families of value types.
constexpr bool IsUnsignedType(EValueType type)
{
    return type >= EUInt8 && type <= EUInt64;
}
constexpr bool IsSignedType(EValueType type)
{
    return type >= EInt8 && type <= EInt64;
}
constexpr bool IsRealType(EValueType type)
{
    return type == EFloat || type == EDouble;
}
constexpr bool IsNumberType(EValueType type)  // the three above, and indexes
{
    return type >= EUInt8 && type <= EDouble;
}
constexpr bool IsEnumType(EValueType type)
{
    return type >= EEnum8 && type <= EEnum32;
}
constexpr bool IsBitEnumType(EValueType type)
{
    return type >= EBitEnum8 && type <= EBitEnum32;
}
constexpr bool IsStringType(EValueType type)
{
    return type >= EPackedAscii && type <= EOctetString;
}
constexpr bool IsFieldbusType(EValueType type)  // those that only FOUNDATION Fieldbus has
{
    return type >= EFFVisible;
}

enum EParameterHandling : long
{
    ParameterHandlingRead = 0,
    ParameterHandlingWrite = 1,
    ParameterHandlingBoth = 2,
    ParameterHandlingNone = 3,
};

// The names as the documents for the user interface carry them, such as "EUInt8" and "EPrimitive".
_bstr_t ValueTypeToString(long valueType);
_bstr_t ParameterTypeToString(long parameterType);
