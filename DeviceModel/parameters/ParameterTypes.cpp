/*
 * Translates the numbers of value types and parameter types into their names by searching a table,
 * with the name of the unknown or unspecified type for numbers without an entry.
 */
#include "DeviceModel/parameters/ParameterTypes.h"

#include "framework/foundation/WordTable.h"

namespace
{
constexpr CWord<> ParameterTypeNames[] = {
    {EPrimitive,       L"EPrimitive"      },
    {EReferenceArray,  L"EReferenceArray" },
    {EValueStruct,     L"EValueStruct"    },
    {EReferenceStruct, L"EReferenceStruct"},
    {EImageParameter,  L"EImageParameter" },
};
}  // namespace

_bstr_t ValueTypeToString(long valueType)
{
    return FindWord(ValueTypeNames, valueType, L"EUnknownValueType");
}

_bstr_t ParameterTypeToString(long parameterType)
{
    return FindWord(ParameterTypeNames, parameterType, L"EUnspecifiedParameterType");
}
