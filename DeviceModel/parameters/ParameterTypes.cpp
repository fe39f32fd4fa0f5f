#include "DeviceModel/parameters/ParameterTypes.h"

#include "framework/foundation/WordTable.h"

namespace
{
constexpr CWord<> ValueTypeNames[] = {
    {EUInt8,         L"EUInt8"        },
    {EUInt16,        L"EUInt16"       },
    {EUInt24,        L"EUInt24"       },
    {EUInt32,        L"EUInt32"       },
    {EUInt40,        L"EUInt40"       },
    {EUInt48,        L"EUInt48"       },
    {EUInt56,        L"EUInt56"       },
    {EUInt64,        L"EUInt64"       },
    {EInt8,          L"EInt8"         },
    {EInt16,         L"EInt16"        },
    {EInt24,         L"EInt24"        },
    {EInt32,         L"EInt32"        },
    {EInt40,         L"EInt40"        },
    {EInt48,         L"EInt48"        },
    {EInt56,         L"EInt56"        },
    {EInt64,         L"EInt64"        },
    {EIndex8,        L"EIndex8"       },
    {EIndex16,       L"EIndex16"      },
    {EIndex24,       L"EIndex24"      },
    {EIndex32,       L"EIndex32"      },
    {EFloat,         L"EFloat"        },
    {EDouble,        L"EDouble"       },
    {EEnum8,         L"EEnum8"        },
    {EEnum16,        L"EEnum16"       },
    {EEnum24,        L"EEnum24"       },
    {EEnum32,        L"EEnum32"       },
    {EBitEnum8,      L"EBitEnum8"     },
    {EBitEnum16,     L"EBitEnum16"    },
    {EBitEnum24,     L"EBitEnum24"    },
    {EBitEnum32,     L"EBitEnum32"    },
    {EPackedAscii,   L"EPackedAscii"  },
    {EAscii,         L"EAscii"        },
    {EBitString,     L"EBitString"    },
    {EOctetString,   L"EOctetString"  },
    {EDate,          L"EDate"         },
    {ETime,          L"ETime"         },
    {ECustomDate,    L"ECustomDate"   },
    {EFFVisible,     L"EFFVisible"    },
    {EFFTimeValue,   L"EFFTimeValue"  },
    {EFFDateAndTime, L"EFFDateAndTime"},
    {EFFDuration,    L"EFFDuration"   },
    {EFFValueArray,  L"EFFValueArray" },
    {EBoolean,       L"EBoolean"      },
};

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
