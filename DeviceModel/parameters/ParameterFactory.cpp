/*
 * Turns the description of a parameter into an object of the class for its value type, hands it to
 * the store and gives it its first value. The functions for one kind of parameter fill in a
 * ParameterData on the spot and pass it through Create and CreateParameter to Add, the one place
 * where parameters enter the store. Data from a table come to Add the same way but without a copy.
 * The store owns the object, so callers get a plain pointer that they must not delete.
 */
#include "DeviceModel/parameters/ParameterFactory.h"

#include <algorithm>

#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/FFTimeParameter.h"
#include "DeviceModel/parameters/FFValueArray.h"
#include "DeviceModel/parameters/FmsBooleanParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/StringParameter.h"
#include "DeviceModel/parameters/TimeParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"

namespace
{
using ParameterPtr = std::unique_ptr<CPrimitiveParameter>;

// Gives the constructors of different classes one common signature, so that their addresses fit
// into the table below. The result is converted to a pointer to the base class.
template <class Parameter>
ParameterPtr Construct(const ParameterData& data, ParameterID id, IVirtualMemory& store)
{
    return std::make_unique<Parameter>(data, id, store);
}

struct ParameterClass
{
    EValueType type;
    ParameterPtr (*construct)(const ParameterData& data, ParameterID id, IVirtualMemory& store);
};
// The value type alone decides on the class. A type without an entry gives null, even where a
// family function accepts it: EUInt64 counts as an unsigned type, yet nothing is constructed for
// it. A new parameter class needs a line here.
constexpr ParameterClass ParameterClasses[] = {
    {EUInt8,         Construct<CUInt8Parameter>            },
    {EUInt16,        Construct<CUInt16Parameter>           },
    {EUInt24,        Construct<CUInt24Parameter>           },
    {EUInt32,        Construct<CUInt32Parameter>           },
    {EInt8,          Construct<CInt8Parameter>             },
    {EInt16,         Construct<CInt16Parameter>            },
    {EInt24,         Construct<CInt24Parameter>            },
    {EInt32,         Construct<CInt32Parameter>            },
    {EFloat,         Construct<CFloatParameter>            },
    {EDouble,        Construct<CDoubleParameter>           },
    {EEnum8,         Construct<CEnum8Parameter>            },
    {EEnum16,        Construct<CEnum16Parameter>           },
    {EEnum24,        Construct<CEnum24Parameter>           },
    {EEnum32,        Construct<CEnum32Parameter>           },
    {EBitEnum8,      Construct<CBitEnum8Parameter>         },
    {EBitEnum16,     Construct<CBitEnum16Parameter>        },
    {EBitEnum24,     Construct<CBitEnum24Parameter>        },
    {EBitEnum32,     Construct<CBitEnum32Parameter>        },
    {EPackedAscii,   Construct<CStringPackedAsciiParameter>},
    {EAscii,         Construct<CStringAsciiParameter>      },
    {EBitString,     Construct<CStringBitStringParameter>  },
    {EOctetString,   Construct<COctetStringParameter>      },
    {ETime,          Construct<CTimeParameter>             },
    {EFFVisible,     Construct<CStringFFVisibleParameter>  },
    {EFFTimeValue,   Construct<CFFTimeValueParameter>      },
    {EFFDateAndTime, Construct<CFFDateAndTimeParameter>    },
    {EFFDuration,    Construct<CFFDurationParameter>       },
    {EFFValueArray,  Construct<CFFValueArray>              },
    {EBoolean,       Construct<CFmsBooleanParameter>       },
};

// Compares only the type member of the entries, one after the other, so the first match would win
// if a type stood there twice. Null means that no class fits; nothing has been added to the store
// by then.
ParameterPtr ConstructByType(const ParameterData& data, ParameterID id, IVirtualMemory& store)
{
    const ParameterClass* const found = std::ranges::find(ParameterClasses, data.type, &ParameterClass::type);
    return found == std::end(ParameterClasses) ? nullptr : found->construct(data, id, store);
}
}  // namespace

// The pointer is dereferenced at once and must not be null. ChangeData is not called here, which
// is what keeps the parameter on the shared record.
CPrimitiveParameter* CParameterFactory::CreateParameter(ParameterID id, const ParameterData* tableData)
{
    return Add(ConstructByType(*tableData, id, m_store));
}

// The functions below pass a temporary that ends when they return, so a parameter that went on
// referring to it would read freed memory.
CPrimitiveParameter* CParameterFactory::CreateParameter(ParameterID id, const ParameterData& data)
{
    ParameterPtr parameter = ConstructByType(data, id, m_store);
    if (parameter) parameter->ChangeData();  // the data can end with this call
    return Add(std::move(parameter));
}

// Null from the construction passes straight through, so an unsupported type takes no place in the
// store.
CPrimitiveParameter* CParameterFactory::Add(ParameterPtr parameter)
{
    if (!parameter) return nullptr;

    // The plain pointer has to be taken before the move, which leaves the unique pointer empty.
    CPrimitiveParameter* const added = parameter.get();
    m_store.AddParameter(std::move(parameter));
    // From here on the parameter's own data are read, no longer those of the caller. The default
    // follows only after the parameter has joined the store. Numbers get one in any case, strings
    // only with a default text, and enumerations only when startsWithDefault is set.
    const ParameterData& data = added->GetData();
    if (IsNumberType(data.type) || data.startsWithDefault || !data.defaultText.IsEmpty())
        added->ApplyDefaultValue();

    // Fieldbus types, octet strings and parameters without a name stay out of the name lookup, and
    // so does everything when the factory was made without common services.
    const bool named = !IsFieldbusType(data.type) && data.type != EOctetString && !data.name.IsEmpty();
    if (named && m_commonServices) m_commonServices->GetNameLookup()->AddName(added->GetId(), data.name);
    return added;
}

// The cast gives null for an object of another class, but by then the store already holds that
// object. This is why the functions below check the value type before they call this one, or use a
// fixed type.
template <class Parameter>
Parameter* CParameterFactory::Create(ParameterID id, const ParameterData& data)
{
    return dynamic_cast<Parameter*>(CreateParameter(id, data));
}

// The range stays empty here, so no limits are set, and the number starts with 0.
CNumericParameter* CParameterFactory::CreateNumericParameter(ParameterID id, CLiteral name, EValueType type)
{
    return IsNumberType(type) ? Create<CNumericParameter>(id, {.name = name, .type = type}) : nullptr;
}

// With a factor of 1 and no offset, the shown value equals the stored one.
CNumericParameter* CParameterFactory::CreateNumericParameterWithRange(ParameterID id, CLiteral name,
                                                                      EValueType type, double minimum,
                                                                      double maximum)
{
    return CreateScaledNumericParameter(id, name, type, minimum, maximum, 1);
}

// The limits are stored values, not shown ones: with 0 to 1000 and a factor of 0.1, a stored 250
// is shown as 25 and the largest shown value is 100. The default is 0 whatever the limits are; a
// caller that needs another start uses the next function.
CNumericParameter* CParameterFactory::CreateScaledNumericParameter(ParameterID id, CLiteral name,
                                                                   EValueType type, double minimum,
                                                                   double maximum, double scaleFactor)
{
    return CreateNumericParameterWithDefault(id, name, type, minimum, maximum, scaleFactor, 0);
}

CNumericParameter* CParameterFactory::CreateNumericParameterWithDefault(ParameterID id, CLiteral name,
                                                                        EValueType type, double minimum,
                                                                        double maximum, double scaleFactor,
                                                                        double defaultValue)
{
    if (!IsNumberType(type)) return nullptr;
    // Designated initializers must follow the order in which ParameterData declares its fields, or
    // this does not compile.
    return Create<CNumericParameter>(id, {
                                             .name = name,
                                             .type = type,
                                             .range = CNumericRange{minimum, maximum},
                                             .scaleFactor = scaleFactor,
                                             .defaultValue = defaultValue
    });
}

// The parameter starts without choices, and as startsWithDefault stays false, Add applies no
// default to it.
CEnumParameter* CParameterFactory::CreateEnumParameter(ParameterID id, CLiteral name, EValueType type)
{
    if (!IsEnumType(type)) return nullptr;
    return Create<CEnumParameter>(id, {.name = name, .type = type});
}

CBitEnumParameter* CParameterFactory::CreateBitEnumParameter(ParameterID id, CLiteral name, EValueType type)
{
    if (!IsBitEnumType(type)) return nullptr;
    return Create<CBitEnumParameter>(id, {.name = name, .type = type});
}

CStringParameter* CParameterFactory::CreateStringParameter(ParameterID id, CLiteral name, EValueType type,
                                                           DWORD length)
{
    if (!IsStringType(type)) return nullptr;
    return Create<CStringParameter>(id, {.name = name, .type = type, .length = length});
}

// The type is fixed, so there is nothing to check; the table maps ETime to the class that Create
// casts to.
CTimeParameter* CParameterFactory::CreateTimeParameter(ParameterID id, CLiteral name, long displayMode)
{
    return Create<CTimeParameter>(id, {.name = name, .type = ETime, .displayMode = displayMode});
}

// The table maps the fixed type to the class named here, so the cast fits. The next three
// functions rely on the same pairing.
CFmsBooleanParameter* CFFParameterFactory::CreateFmsBooleanParameter(ParameterID id, CLiteral name)
{
    return Create<CFmsBooleanParameter>(id, {.name = name, .type = EBoolean});
}

CFFDurationParameter* CFFParameterFactory::CreateFFDurationParameter(ParameterID id, CLiteral name)
{
    return Create<CFFDurationParameter>(id, {.name = name, .type = EFFDuration});
}

CFFDateAndTimeParameter* CFFParameterFactory::CreateFFDateAndTimeParameter(ParameterID id, CLiteral name)
{
    return Create<CFFDateAndTimeParameter>(id, {.name = name, .type = EFFDateAndTime});
}

CFFTimeValueParameter* CFFParameterFactory::CreateFFTimeValueParameter(ParameterID id, CLiteral name)
{
    return Create<CFFTimeValueParameter>(id, {.name = name, .type = EFFTimeValue});
}

// The element count travels in the length field. As a WORD it is at most 65535, and widening it to
// a DWORD loses nothing.
CFFValueArray* CFFParameterFactory::CreateFFValueArray(ParameterID id, CLiteral name,
                                                       ParameterID elementTypeId, WORD elementCount)
{
    return Create<CFFValueArray>(
        id, {.name = name, .type = EFFValueArray, .length = elementCount, .elementTypeId = elementTypeId});
}

// EFFVisible is created directly, because CreateStringParameter lets only the types from
// EPackedAscii to EOctetString through. Other types go there and get its check.
CStringParameter* CFFParameterFactory::CreateFFStringParameter(ParameterID id, CLiteral name, EValueType type,
                                                               DWORD length)
{
    if (type != EFFVisible) return CreateStringParameter(id, name, type, length);
    return Create<CStringParameter>(id, {.name = name, .type = type, .length = length});
}
