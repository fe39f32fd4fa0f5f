/*
 * Checks how numeric parameters turn stored values into text and text into values, and how they
 * judge ranges. Most tests walk a table of cases and create a fresh parameter in the fixture's
 * store for each row, or type successive texts into one parameter. Later tests cover the typed
 * access through the value wrapper, the operators of the typed parameter classes, and scaling that
 * is set after creation.
 */
#include "DeviceModel/parameters/NumericParameter.h"

#include <cfloat>

#include "framework/foundation/LanguageSupport.h"
#include "tests/DeviceModel/parameters/StoreTest.h"

class NumericParameter : public CStoreTest
{
protected:
    CNumericParameter& CreateNumber(const ParameterData& data)
    {
        // The cast to a reference throws std::bad_cast if the data describes a parameter that is
        // not numeric.
        return dynamic_cast<CNumericParameter&>(Create(m_nextId++, data));
    }

    // Counts up so that the parameters of one test get different ids. Tests that also choose ids
    // themselves start at 100 or 200 to stay clear of it.
    ParameterID m_nextId = 1;
};

TEST_F(NumericParameter, ShowsNumbersInTheirFormat)
{
    struct Case
    {
        EValueType type;
        CLiteral format;
        double value;
        const char* shown;
    };
    // Without a format two decimals are shown. A float keeps the sign of a value rounded to zero,
    // a double drops it. A double changes to exponent form somewhere between 1e9 and 1.5e9.
    // Integer formats cut decimals off, so -2.9 gives -2, and %u shows an Int8 of -1 as 32 bits,
    // which is 4294967295.
    const Case cases[] = {
        {EFloat,  {},      -0.004,    "-0.00"        },
        {EDouble, {},      -0.004,    "0.00"         },
        {EDouble, {},      1e9,       "1000000000.00"},
        {EDouble, {},      1.5e9,     "1.5E+09"      },
        {EDouble, {},      NAN,       "-/-"          },
        {EFloat,  {},      HUGE_VAL,  ">>>"          },
        {EFloat,  {},      -HUGE_VAL, "<<<"          },
        {EFloat,  L"%.3F", 1.5,       "1.500"        },
        {EFloat,  L"%d",   -2.9,      "-2"           },
        {EInt8,   L"%u",   -1,        "4294967295"   },
        {EInt8,   L"%i",   -1,        "-1"           },
        {EUInt8,  L"%#2X", 128,       "0x80"         },
        {EUInt8,  L"%3u",  7,         "  7"          },
        {EUInt16, L"%.1f", 7,         "7.0"          },
    };
    for (const Case& c : cases)
    {
        CNumericParameter& parameter = CreateNumber({.type = c.type, .displayFormat = c.format});
        parameter.GetValueWrapper()->SetValue(c.value);
        EXPECT_EQ(Text(parameter.GetEngineeringValue()), c.shown);
    }
}

TEST_F(NumericParameter, JudgesValuesFromTheDevice)
{
    // A limit of FLT_MAX counts as no limit at all, so even infinity passes this range.
    const CNumericRange any{-FLT_MAX, FLT_MAX};
    const CNumericRange percent{0, 100};
    struct Case
    {
        const char* name;
        EValueType type;
        std::optional<CNumericRange> range;
        double value;
        bool valid;
    };
    // For a float, NaN means that there is no value and is valid even with a range; for a double
    // it is not. Infinity fails against 0 to 100 but passes without a range.
    const Case cases[] = {
        {"in the range",            EFloat,  percent, 50,        true },
        {"past it",                 EFloat,  percent, 101,       false},
        {"no value",                EFloat,  percent, NAN,       true },
        {"beyond a limit",          EFloat,  percent, HUGE_VAL,  false},
        {"beyond, without a limit", EFloat,  any,     HUGE_VAL,  true },
        {"beyond, without a range", EFloat,  {},      -HUGE_VAL, true },
        {"double without a value",  EDouble, {},      NAN,       false},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        CNumericParameter& parameter = CreateNumber({.type = c.type, .range = c.range});
        parameter.GetValueWrapper()->SetValue(c.value);
        _bstr_t errorText;
        EXPECT_EQ(parameter.CheckValidity(errorText), c.valid);
        // The error text must be empty exactly when the value is valid.
        EXPECT_EQ(errorText.length() == 0, c.valid);
    }
}

TEST_F(NumericParameter, TakesDecimalsThatItsDisplayLeavesOut)
{
    struct Case
    {
        const wchar_t* typed;
        const char* open;
        const char* committed;
        bool valid;
    };
    // While an edit is open the typed decimals stay visible, with at least two shown: 0.6 reads
    // 0.60 and 0.625 stays whole. After the commit the usual two decimals return. The range is
    // checked on the typed value, not on its display, so 100.004 is invalid although it would read
    // 100.00.
    const Case cases[] = {
        {L"0.625",   "0.625",    "0.62",     true },
        {L"0.6",     "0.60",     "0.60",     true },
        {L"12345.1", "12345.10", "12345.10", false},
        {L"1e-5",    "0.00001",  "0.00",     true },
        {L"100.004", "100.004",  "100.00",   false},
        {L"-0.004",  "-0.004",   "-0.00",    false},
    };
    CNumericParameter& parameter = CreateNumber({
        .type = EFloat, .range = CNumericRange{0, 100},
             .editFormat = L"%f"
    });
    // The open and the committed text can differ only while a working copy holds the edit.
    m_store.BeginWorkingCopy();
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.open);
        _bstr_t errorText;
        // A false result does not discard the input: 12345.1 is outside the range but is still
        // shown and can be committed.
        EXPECT_EQ(parameter.SetFromEngineeringValue(c.typed, errorText), c.valid);
        EXPECT_EQ(Text(parameter.GetEngineeringValue()), c.open);
        parameter.GetValueWrapper()->CommitValue();
        EXPECT_EQ(Text(parameter.GetEngineeringValue()), c.committed);
    }
}

TEST_F(NumericParameter, KeepsLimitsAsTheyAreShown)
{
    // Both parameters are created from the address of this one record, so changing the limits of
    // one must not write through to the other.
    static constexpr ParameterData Point{
        .type = EFloat, .range = CNumericRange{1, 1}
    };
    CNumericParameter& changed = dynamic_cast<CNumericParameter&>(*m_factory.CreateParameter(100, &Point));
    CNumericParameter& twin = dynamic_cast<CNumericParameter&>(*m_factory.CreateParameter(101, &Point));
    // Limits read as rounded to the display format: 0.126 becomes 0.13 and 9.994 becomes 9.99.
    changed.SetMinimum(0.126);
    changed.SetMaximum(9.994);
    EXPECT_EQ(Text(changed.GetMinimumText()), "0.13");
    EXPECT_EQ(Text(changed.GetMaximumText()), "9.99");
    EXPECT_EQ(Text(twin.GetMinimumText()), "1.00") << "it shares the table's record";

    // Without a range the limits of the type apply. Setting only the minimum leaves the maximum at
    // 65535.
    CNumericParameter& free = CreateNumber({.type = EUInt16});
    EXPECT_EQ(Text(free.GetMaximumText()), "65535");
    free.SetMinimum(5.4);
    EXPECT_EQ(Text(free.GetMinimumText()), "5");
    EXPECT_EQ(Text(free.GetMaximumText()), "65535");
}

TEST_F(NumericParameter, KnowsSeveralRanges)
{
    CNumericParameter& parameter = CreateNumber({
        .type = EInt8, .range = CNumericRange{-128, 127}
    });
    EXPECT_TRUE(parameter.HasFullTypeRange());
    // SetRange replaces the full range, while AddRange puts a second one beside it. The value 15
    // lies in the gap and is refused.
    parameter.SetRange({0, 10});
    parameter.AddRange({20, 30});
    EXPECT_FALSE(parameter.HasFullTypeRange());
    EXPECT_FALSE(parameter.IsInRange(15));
    EXPECT_TRUE(parameter.IsInRange(25));
    // The comparison allows for a small rounding error: 0.000009 above the limit still passes,
    // 0.0001 does not.
    EXPECT_TRUE(parameter.IsInRange(30.000009));
    EXPECT_FALSE(parameter.IsInRange(30.0001));
    // The text comes from the first range, not from the highest limit of both.
    EXPECT_EQ(Text(parameter.GetMaximumText()), "10");
}

TEST_F(NumericParameter, OffersOnlyTheTypesThatHoldItsValue)
{
    CValueWrapper& word = *CreateNumber({.type = EUInt16, .defaultValue = 7}).GetValueWrapper();
    // This byte lies directly behind the word in the image and would show a write that runs too
    // far.
    CreateNumber({.type = EUInt8, .defaultValue = 9});
    // Reading works through types that hold the whole range of a UInt16. Int16 does not, so it
    // throws even though the value 7 would fit.
    EXPECT_EQ(word.GetUInt32(), 7u);
    EXPECT_THROW(word.GetInt16(), std::exception);
    EXPECT_THROW(word.SetFloat(1), std::exception);
    EXPECT_THROW(word.SetUInt32(65536), std::range_error);
    // Unlike SetUInt32(65536), which throws, a negative number is ignored here without an error.
    word.SetInt8(-1);
    EXPECT_EQ(GetImage(MainImage), "070009") << "a value that does not fit changes nothing";
    word.SetInt8(5);
    EXPECT_EQ(GetImage(MainImage), "050009");

    CValueWrapper& small = *CreateNumber({.type = EInt8}).GetValueWrapper();
    // Both values are one step outside -128 to 127 and are ignored, so the value stays 0.
    small.SetInt32(128);
    small.SetInt32(-129);
    EXPECT_EQ(small.GetInt16(), 0);
    small.SetInt32(-5);
    EXPECT_EQ(small.GetInt32(), -5);
    // The largest signed 24-bit number is 8388607; one more throws.
    EXPECT_THROW(CreateNumber({.type = EInt24}).GetValueWrapper()->SetInt32(8388608), std::range_error);
}

TEST_F(NumericParameter, IsUsedLikeAVariable)
{
    m_factory.CreateNumericParameter(200, L"position", EFloat);
    auto& position = dynamic_cast<CFloatParameter&>(*m_store.GetParameter(200));
    position = 2.5f;
    EXPECT_EQ(position + 1, 3.5f);
    EXPECT_EQ(Text(position.GetEngineeringValue()), "2.50");

    auto& tries = dynamic_cast<CInt32Parameter&>(*m_factory.CreateNumericParameter(201, L"tries", EInt32));
    EXPECT_EQ(--tries, -1);

    auto& count = dynamic_cast<CUInt24Parameter&>(*m_factory.CreateNumericParameter(202, L"count", EUInt24));
    count = 0xFFFFFF;
    // The failed assignment leaves the previous value in place.
    EXPECT_THROW(count = 0x1000000, std::range_error);
    EXPECT_EQ(count, 0xFFFFFFu);
}

TEST_F(NumericParameter, TakesOptionsAfterItsCreation)
{
    CNumericParameter& level = *m_factory.CreateNumericParameterWithRange(1, L"level", EUInt16, 0, 1000);
    CNumericOptions& options = level.GetOptions();
    // The offset is added before the factor is applied: shown = (raw - 40) * 0.1. The default 6 is
    // given as shown and is stored as 6 / 0.1 + 40 = 100, or 64 00 with the low byte first. The
    // raw maximum 1000 reads (1000 - 40) * 0.1 = 96.0.
    options.SetScaleFactor(0.1);
    options.SetScaleOffset(-40);
    options.SetDisplayFormat(L"%.1F");
    options.SetDefaultValue(6);
    level.ApplyDefaultValue();
    EXPECT_EQ(GetImage(MainImage), "6400");
    EXPECT_EQ(Text(level.GetEngineeringValue()), "6.0");
    EXPECT_EQ(Text(level.GetMaximumText()), "96.0") << "limits are shown as values are";

    _bstr_t errorText;
    EXPECT_TRUE(level.SetFromEngineeringValue(L"96", errorText));
    // 96.1 would be the raw value 1001, one above the maximum.
    EXPECT_FALSE(level.SetFromEngineeringValue(L"96.1", errorText));
}
