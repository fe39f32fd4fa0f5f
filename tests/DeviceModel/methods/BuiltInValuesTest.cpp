/*
 * Runs the value built-ins one at a time against a small parameter store and compares the return
 * code, the output argument and the stored value with what is expected. The numeric put and get
 * built-ins and the status text answer with Success or Refused, while the string and assignment
 * built-ins answer with Done or NotDone. Table-driven tests create a new parameter for each row,
 * so a value stored by one row cannot make another pass. The fixture's Value helper reads the
 * store directly and so checks a built-in without help from another.
 */
#include "DeviceModel/methods/BuiltInValues.h"

#include <cmath>

#include <gmock/gmock.h>

#include "DeviceModel/methods/BuiltInAssignments.h"
#include "DeviceModel/methods/MethodVariableVM.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/StringParameter.h"
#include "framework/foundation/LanguageSupport.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/RecordingServices.h"

namespace
{
// Create counts ids up from 1 and one test adds 100 by hand, so 999 stays free to stand for a
// parameter that does not exist.
constexpr ParameterID Unknown = 999;
constexpr BuiltInResult Done = BuiltInResult::Done;
constexpr BuiltInResult NotDone = BuiltInResult::NotDone;

// Takes an rvalue so that a built-in can be constructed within the call. The return code is
// fetched before the temporary ends with the full expression.
BuiltInResult Execute(CBuiltInBasicBase&& builtIn)
{
    builtIn.Execute();
    return builtIn.GetReturnCode();
}

class ValueBuiltIns : public testing::Test
{
protected:
    // Returns the id of a new parameter, the first being 1. Types that are neither enumeration nor
    // number end in the last branch as strings of length 8. The named values 5 and 0x100 are the
    // ones the status text test looks up.
    ParameterID Create(EValueType type)
    {
        const ParameterID id = ++m_lastId;
        if (IsEnumType(type))
            m_factory.CreateEnumParameter(id, L"Choice", type)->AddPossibleValue(5, L"five", L"");
        else if (IsBitEnumType(type))
            m_factory.CreateBitEnumParameter(id, L"Bits", type)->AddPossibleValue(0x100, L"ninth", L"");
        else if (IsNumberType(type))
            m_factory.CreateNumericParameter(id, L"Number", type);
        else
            m_factory.CreateFFStringParameter(id, L"Text", type, 8);
        return id;
    }

    // The id must exist in the store, because the pointer is dereferenced without a check.
    CValueWrapper& Value(ParameterID id) const
    {
        return *m_store.GetPrimitiveParameter(id)->GetValueWrapper();
    }

    // The store is given the address of the services and the factory that of the store, so the
    // order of these members matters for construction and destruction.
    CRecordingServices m_services;
    CVirtualMemory m_store{nullptr, &m_services, L"Store", false};
    CFFParameterFactory m_factory{&m_store, nullptr};
    CMethodVariableVM m_variables{nullptr, m_services, L"Variables", false};
    ParameterID m_lastId = 0;
};

TEST_F(ValueBuiltIns, MoveNumbersOfTheirOwnFamilyOnly)
{
    enum Family
    {
        Float,
        Signed,
        Unsigned,
        None,
    };
    // Enumerations and bit enumerations go with the unsigned numbers. EDouble is a number too, yet
    // all three pairs of built-ins refuse it, just like a string.
    const std::pair<EValueType, Family> cases[] = {
        {EFloat,     Float   },
        {EDouble,    None    },
        {EInt8,      Signed  },
        {EInt32,     Signed  },
        {EUInt8,     Unsigned},
        {EUInt32,    Unsigned},
        {EEnum8,     Unsigned},
        {EBitEnum16, Unsigned},
        {EFFVisible, None    },
    };
    CFloatParameter& real = m_variables.DeclareFloat(L"real");
    CInt32Parameter& integer = m_variables.DeclareInteger(L"integer");
    CUInt32Parameter& natural = m_variables.DeclareUnsigned(L"natural");
    for (const auto& [type, family] : cases)
    {
        SCOPED_TRACE(Text(ValueTypeToString(type)));
        const ParameterID id = Create(type);
        // For EInt8, resultFor(Signed) is Success and the other two are Refused. With None no call
        // can match, so each of them must be refused.
        const auto resultFor = [family = family](Family own)
        { return own == family ? BuiltInResult::Success : BuiltInResult::Refused; };

        integer = -7;
        EXPECT_EQ(Execute(CBuiltInPutFloatValue(m_store, id, 1.5f)), resultFor(Float));
        EXPECT_EQ(Execute(CBuiltInPutSignedValue(m_store, id, integer)), resultFor(Signed));
        EXPECT_EQ(Execute(CBuiltInPutUnsignedValue(m_store, id, 200)), resultFor(Unsigned));

        // The 1 differs from the stored 1.5, -7 and 200. It shows both that a successful get
        // writes its argument and that a refused one leaves it alone.
        real = 1;
        integer = 1;
        natural = 1;
        EXPECT_EQ(Execute(CBuiltInGetFloatValue(m_store, id, real)), resultFor(Float));
        EXPECT_EQ(Execute(CBuiltInGetSignedValue(m_store, id, integer)), resultFor(Signed));
        EXPECT_EQ(Execute(CBuiltInGetUnsignedValue(m_store, id, natural)), resultFor(Unsigned));
        EXPECT_EQ(real, family == Float ? 1.5f : 1);
        EXPECT_EQ(integer, family == Signed ? -7 : 1);
        EXPECT_EQ(natural, family == Unsigned ? 200u : 1u);
    }
}

TEST_F(ValueBuiltIns, LogAFailureAndShowItInTheResult)
{
    // The log belongs to the whole process, so it is emptied first; the text found below then
    // comes from this call.
    CProcessLog::Get().Take();
    EXPECT_EQ(Execute(CBuiltInGetSignedValue(m_store, Unknown, m_variables.DeclareInteger(L"integer"))),
              BuiltInResult::Refused);
    EXPECT_THAT(CProcessLog::Get().Take(), testing::HasSubstr("Parameter is unknown"));
    // 256 is one more than 8 bits can hold. It is refused here, whereas the assignment of a number
    // further down wraps such a value.
    EXPECT_EQ(Execute(CBuiltInPutUnsignedValue(m_store, Create(EUInt8), 256)), BuiltInResult::Refused);
}

TEST_F(ValueBuiltIns, StringsReachAsFarAsThePresentText)
{
    const ParameterID id = Create(EFFVisible);
    // The eight characters present set the limit for the calls below: nine are too many to put,
    // and a buffer of seven is too short to get.
    Value(id).SetFromString(L"ABCDEFGH");
    const BYTE text[] = "abcdefghi";
    EXPECT_EQ(Execute(CBuiltInPutStringValue(m_store, id, text, 9)), NotDone);
    EXPECT_EQ(Execute(CBuiltInPutStringValue(m_store, id, text, -1)), NotDone);
    EXPECT_EQ(Execute(CBuiltInPutStringValue(m_store, Create(EFloat), text, 1)), NotDone);
    EXPECT_EQ(Execute(CBuiltInPutStringValue(m_store, Unknown, text, 1)), NotDone);

    BYTE buffer[10] = {};
    for (const LONG tooShort : {7, -1})
    {
        // The length goes in as the size of the buffer and comes out as the number of characters.
        // On failure it must keep its value.
        LONG length = tooShort;
        EXPECT_EQ(Execute(CBuiltInGetStringValue(m_store, id, buffer, length)), NotDone);
        EXPECT_EQ(length, tooShort);
    }
    LONG length = sizeof(buffer);
    EXPECT_EQ(Execute(CBuiltInGetStringValue(m_store, id, buffer, length)), Done);
    EXPECT_EQ(std::string(buffer, buffer + length), "ABCDEFGH");

    // A shorter text clears the rest: three characters put over eight leave five zeros behind
    // them.
    EXPECT_EQ(Execute(CBuiltInPutStringValue(m_store, id, text, 3)), Done);
    EXPECT_THAT(std::vector(Value(id).GetDataPointer(), Value(id).GetDataPointer() + 8),
                testing::ElementsAre('a', 'b', 'c', 0, 0, 0, 0, 0));
}

TEST_F(ValueBuiltIns, BitAndOctetStringsReachAllTheirOctetsAndNoMore)
{
    // The size of a bit string counts bits, so 24 there and 3 for the octet string both mean three
    // octets.
    const std::pair<EValueType, DWORD> threeOctets[] = {
        {EOctetString, 3 },
        {EBitString,   24},
    };
    for (const auto& [type, size] : threeOctets)
    {
        SCOPED_TRACE(Text(ValueTypeToString(type)));
        const ParameterID id = ++m_lastId;
        m_factory.CreateFFStringParameter(id, L"Octets", type, size);  // its text is longer than its value
        // The leading zero octet shows that the length is not found by looking for a terminator.
        const BYTE octets[] = {0x00, 0x80, 0xFF, 0x01};
        EXPECT_EQ(Execute(CBuiltInPutStringValue(m_store, id, octets, 4)), NotDone);
        EXPECT_EQ(Execute(CBuiltInPutStringValue(m_store, id, octets, 3)), Done);
        // Two octets put over three clear the third, so the 0xFF from the line before reads back
        // as 0x00 while the length stays 3.
        EXPECT_EQ(Execute(CBuiltInPutStringValue(m_store, id, octets, 2)), Done);

        // The sevens mark untouched memory: the fourth must survive, although the buffer has room
        // for it.
        BYTE buffer[] = {7, 7, 7, 7};
        LONG length = sizeof(buffer);
        EXPECT_EQ(Execute(CBuiltInGetStringValue(m_store, id, buffer, length)), Done);
        EXPECT_EQ(length, 3);
        EXPECT_THAT(buffer, testing::ElementsAre(0x00, 0x80, 0x00, 7));
    }
}

TEST_F(ValueBuiltIns, AssignANumberWhereItCanBeConverted)
{
    struct Case
    {
        EValueType type;
        double value;
        std::optional<double> stored;
    };
    // Fractions are cut towards zero, and a small type keeps its low bits: 300.7 becomes 300, and
    // 300 - 256 = 44. Refused are NaN, numbers beyond 32 bits, 0x1000000 as the first that needs
    // more than 24 bits, a double too large for a float, and bit enumerations altogether.
    const Case cases[] = {
        {EUInt8,    300.7,        44          },
        {EInt16,    -1.5,         -1          },
        {EEnum16,   2.9,          2           },
        {EUInt32,   4294967295.0, 4294967295.0},
        {EFloat,    0.1,          0.1f        },
        {EDouble,   1e300,        1e300       },
        {EUInt8,    NAN,          {}          },
        {EInt32,    3e9,          {}          },
        {EUInt32,   1e30,         {}          },
        {EUInt24,   0x1000000,    {}          },
        {EFloat,    1e300,        {}          },
        {EBitEnum8, 1,            {}          },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(ValueTypeToString(c.type)) + " " + std::to_string(c.value));
        const ParameterID id = Create(c.type);
        EXPECT_EQ(Execute(CBuiltInValueAssign(m_store, id, c.value)), c.stored ? Done : NotDone);
        // A refused assignment must leave the new parameter at its initial 0.
        EXPECT_EQ(Value(id).GetDouble(), c.stored.value_or(0));
    }
    EXPECT_EQ(Execute(CBuiltInValueAssign(m_store, Create(EFFVisible), 1)), NotDone);
    EXPECT_EQ(Execute(CBuiltInValueAssign(m_store, Unknown, 1)), NotDone);
}

TEST_F(ValueBuiltIns, AssignAParameterOfTheSameTypeThroughItsText)
{
    const ParameterID source = Create(EFloat);
    const ParameterID destination = Create(EFloat);
    constexpr ParameterID Narrow = 100;
    m_factory.CreateNumericParameterWithRange(Narrow, L"Narrow", EFloat, 0, 1);
    Value(source).SetFloat(1.236f);

    EXPECT_EQ(Execute(CBuiltInVarAssign(m_store, destination, source)), Done);
    // The value travels as text with two decimals, so 1.236 arrives as 1.24.
    EXPECT_EQ(Value(destination).GetFloat(), 1.24f);
    // Narrow ends at 1 and cannot take 1.24, the second differs in type, and the third does not
    // exist.
    for (const ParameterID refusing : {Narrow, Create(EDouble), Unknown})
        EXPECT_EQ(Execute(CBuiltInVarAssign(m_store, refusing, source)), NotDone);
    EXPECT_EQ(Value(Narrow).GetFloat(), 0);
}

TEST_F(ValueBuiltIns, NameAStatusInTheLanguageOfTheUser)
{
    GetLanguageSupport().SetText(L"five", L"\u4E94 \u03A9");  // in no single code page
    GetLanguageSupport().SetText(L"ninth", L"Ninth bit");
    GetLanguageSupport().SetText(L"UNKNOWN_VALUE", L"Unknown");
    struct Case
    {
        EValueType type;
        DWORD status;
        const wchar_t* text;
    };
    // An 8-bit enumeration looks at the low byte alone, so 0x105 finds the value 5. With 16 bits
    // the whole 0x105 counts and matches no value, which still succeeds with the text for unknown
    // values. A float has no status texts and is refused.
    const Case cases[] = {
        {EEnum8,     0x105, L"\u4E94 \u03A9"},
        {EEnum16,    0x105, L"Unknown"      },
        {EBitEnum16, 0x100, L"Ninth bit"    },
        {EFloat,     5,     L""             },
    };
    for (const Case& c : cases)
    {
        CBuiltInGetStatusString builtIn(m_store, Create(c.type), c.status);
        builtIn.Execute();
        EXPECT_EQ(builtIn.GetReturnCode(), *c.text ? BuiltInResult::Success : BuiltInResult::Refused);
        EXPECT_STREQ(builtIn.GetStatusText(), c.text);
    }
    // Unlike the other built-ins here, this one throws for an unknown parameter instead of
    // returning a code.
    EXPECT_THROW(CBuiltInGetStatusString(m_store, Unknown, 0).Execute(), std::runtime_error);
}
}  // namespace
