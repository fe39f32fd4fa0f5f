#pragma once

#include "platform/com/Com.h"

using ParameterID = DWORD;  // block (8 bits), parameter number (12), member (12)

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

enum EValueType : long
{
    EUnknownValueType = 0,
    EUInt8 = 10,
    EUInt16 = 11,
    EUInt24 = 12,
    EUInt32 = 13,
    EUInt40 = 14,
    EUInt48 = 15,
    EUInt56 = 16,
    EUInt64 = 17,
    EInt8 = 18,
    EInt16 = 19,
    EInt24 = 20,
    EInt32 = 21,
    EInt40 = 22,
    EInt48 = 23,
    EInt56 = 24,
    EInt64 = 25,
    EIndex8 = 40,
    EIndex16 = 41,
    EIndex24 = 42,
    EIndex32 = 43,
    EFloat = 50,
    EDouble = 51,
    EEnum8 = 60,
    EEnum16 = 61,
    EEnum24 = 62,
    EEnum32 = 63,
    EBitEnum8 = 70,
    EBitEnum16 = 71,
    EBitEnum24 = 72,
    EBitEnum32 = 73,
    EPackedAscii = 80,
    EAscii = 81,
    EBitString = 82,
    EOctetString = 83,
    EDate = 90,
    ETime = 91,
    ECustomDate = 92,
    EFFVisible = 100,
    EFFTimeValue = 101,
    EFFDateAndTime = 102,
    EFFDuration = 103,
    EFFValueArray = 104,
    EBoolean = 110,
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
