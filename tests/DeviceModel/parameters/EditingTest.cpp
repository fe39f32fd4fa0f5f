/*
 * Checks how typed text becomes the stored octets of a parameter and how these are shown again.
 * Tables pair a parameter description with a text and the expected image, display or error. Input
 * takes two paths: SetFromEngineeringValue checks the text and returns false with an error, while
 * SetFromString on the value wrapper stores texts without those checks. A number that its type
 * cannot hold leaves the store alone; one that fits the type but lies outside the range is
 * reported and kept.
 */
#include <cfloat>

#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/DeviceModel/parameters/StoreTest.h"

namespace
{
constexpr CNumericRange Percent{0, 100};
constexpr CPossibleEnumValue Choices[] = {
    {1,  L"one"    },
    {16, L"sixteen"}
};

constexpr ParameterData UInt8{.type = EUInt8};
constexpr ParameterData UInt16{.type = EUInt16};
constexpr ParameterData UInt24{.type = EUInt24};
constexpr ParameterData UInt32{.type = EUInt32};
constexpr ParameterData Int8{.type = EInt8};
constexpr ParameterData Int16{.type = EInt16};
constexpr ParameterData Int24{.type = EInt24};
constexpr ParameterData Int32{.type = EInt32};
constexpr ParameterData Float{.type = EFloat, .range = Percent};
constexpr ParameterData Double{.type = EDouble, .range = Percent};
// The range is all that a float can hold, so 1e39 fails for its size, and %G gives the limits in
// the message as -3.40282E+38 and 3.40282E+38.
constexpr ParameterData AnyFloat{
    .type = EFloat, .range = CNumericRange{-FLT_MAX, FLT_MAX},
         .displayFormat = L"%G"
};
// The offset counts before the factor: a stored 255 is shown as (255 - 40) * 0.1 = 21.5, and
// typing 21.5 stores 21.5 / 0.1 + 40 = 255, which is FF00.
constexpr ParameterData Scaled{
    .type = EUInt16, .displayFormat = L"%.1f", .scaleFactor = 0.1, .scaleOffset = -40};
constexpr ParameterData Hexadecimal{.type = EUInt32, .displayFormat = L"%#X"};
constexpr ParameterData Boolean{.type = EBoolean};

constexpr ParameterData Enum8{.type = EEnum8, .choices = Choices};
constexpr ParameterData Enum16{.type = EEnum16, .choices = Choices};
// A bit enumeration takes bits that no choice describes: 7 is stored though 1 and 16 are listed,
// while Enum8 refuses 5.
constexpr ParameterData BitEnum8{.type = EBitEnum8, .choices = Choices};

// The length counts characters of six bits each, so four need three octets: ABCD is 000001 000010
// 000011 000100, which is 04 20 C4.
constexpr ParameterData PackedAscii{.type = EPackedAscii, .length = 4};
// Eight characters take six octets. Short text is filled up with blanks, code 100000, and shown
// without them; small letters become capitals.
constexpr ParameterData LongPackedAscii{.type = EPackedAscii, .length = 8};
constexpr ParameterData Ascii{.type = EAscii, .length = 4};
constexpr ParameterData Visible{.type = EFFVisible, .length = 4};
constexpr ParameterData Octets{.type = EOctetString, .length = 2};
constexpr ParameterData Bits{.type = EBitString, .length = 16};

// ETime is six octets with the high one first: four for milliseconds and two for days since
// 1984-01-01. The three display modes show this layout as a date, a time of day or a number of
// days with a time. 2000-01-01 12:00:00.5 is 43200500 ms, 02932FF4, on day 5844, 16D4.
constexpr ParameterData Date{.type = ETime};
constexpr ParameterData TimeOfDay{.type = ETime, .displayMode = 1};
constexpr ParameterData DaysAndTime{.type = ETime, .displayMode = 2};
// Eight octets, the low one first, count 1/32 ms from 1972-01-01: 2000-01-01 is day 10227, thus
// 883612800000 ms times 32, or 19B76DAA8000 in hexadecimal.
constexpr ParameterData TimeValue{.type = EFFTimeValue};
// Seven octets: milliseconds within the minute, minute, hour, day, month and a year of two digits.
// 15 seconds are 15000 ms, 3A98.
constexpr ParameterData DateAndTime{.type = EFFDateAndTime};
// Written as days:hours:minutes:seconds. 1:02:03:04 is 7384000 ms, 0070ABC0, followed by the day
// count 1.
constexpr ParameterData Duration{.type = EFFDuration};
}  // namespace

class Editing : public CStoreTest
{
protected:
    Editing()
    {
        _putenv_s("TZ", "UTC0");  // some of the dates lie in summer
        // Makes the runtime take over the changed TZ, for the whole process; in a zone with summer
        // time the expected dates could be off by an hour.
        _tzset();
        // These three texts have places for limits, so the tables can check the numbers filled in.
        GetLanguageSupport().SetText(L"EDMERROR_ENGINEERING_VALUE_OUT_OF_RANGE", L"%s to %s");
        GetLanguageSupport().SetText(L"EDMERROR_ENGINEERING_VALUE_STRING_LENGTH_EXCEEDED", L"%u long");
        GetLanguageSupport().SetText(L"EDMERROR_ENGINEERING_VALUE_BITSTRING_LENGTH_ERROR", L"%u, %u digits");
    }
    // The texts belong to the process and not to the fixture, so they are cleared for the tests
    // that follow.
    ~Editing() override { GetLanguageSupport().Clear(); }
};

TEST_F(Editing, StoresWhatTheUserTypes)
{
    struct Case
    {
        const ParameterData& data;
        const wchar_t* typed;
        const char* image;
        const char* shown;
    };
    // Whole numbers are rounded to the nearest, halves away from zero: 2.5 gives 3, -2.5 gives -3
    // and 2.4999 gives 2. Float 100.004 passes the limit of 100 and shows as 100.00, whereas
    // 100.006 does not pass further down. 2163-06-06 is day FFFF, the last that fits 16 bits.
    const Case cases[] = {
        {UInt8,           L"200",                     "C8",               "200"                    },
        {UInt16,          L"4660",                    "3412",             "4660"                   },
        {UInt24,          L"4660",                    "341200",           "4660"                   },
        {UInt32,          L"4294967295",              "FFFFFFFF",         "4294967295"             },
        {Int8,            L"-5",                      "FB",               "-5"                     },
        {Int16,           L"2.5",                     "0300",             "3"                      },
        {Int16,           L"2.4999",                  "0200",             "2"                      },
        {Int16,           L"-2.5",                    "FDFF",             "-3"                     },
        {Int24,           L"-2",                      "FEFFFF",           "-2"                     },
        {Int32,           L"-2147483648",             "00000080",         "-2147483648"            },
        {Float,           L"1.5",                     "0000C03F",         "1.50"                   },
        {Float,           L"100.004",                 "0C02C842",         "100.00"                 },
        {Double,          L"1.5",                     "000000000000F83F", "1.50"                   },
        {Scaled,          L"21.5",                    "FF00",             "21.5"                   },
        {Hexadecimal,     L"4294967295",              "FFFFFFFF",         "0xffffffff"             },
        {Boolean,         L"255",                     "FF",               "true"                   },

        {Enum16,          L"16",                      "1000",             "16"                     },
        {BitEnum8,        L"7",                       "07",               "7"                      },

        {PackedAscii,     L"ABCD",                    "0420C4",           "ABCD"                   },
        {LongPackedAscii, L"ab",                      "042820820820",     "AB"                     },
        {Ascii,           L"A\u00FC ",                "41FC2000",         "A\xFC"                  },
        {Visible,         L"a b ",                    "61206220",         "a b "                   },
        {Octets,          L"ab12",                    "AB12",             "AB12"                   },
        {Bits,            L"0x8001",                  "0180",             "0x8001"                 },
        {Bits,            L"80ab",                    "AB80",             "0x80AB"                 },

        {Date,            L"2000-01-01 12:00:00.5",   "02932FF416D4",     "2000-01-01 12:00:00.500"},
        {Date,            L"2163-06-06 00:00:00.0",   "00000000FFFF",     "2163-06-06 00:00:00.000"},
        {TimeOfDay,       L"23:59:59.999",            "05265BFF0000",     "23:59:59.999"           },
        {DaysAndTime,     L"3Days-01:02:03.4",        "0038D0880003",     "3Days-01:02:03.400"     },
        {TimeValue,       L"2000-01-01 00:00:00.0",   "0080AA6DB7190000", "2000-01-01 00:00:00.000"},
        {TimeValue,       L"1972-02-29 12:34:56.789", "A0124C5126000000", "1972-02-29 12:34:56.789"},
        {DateAndTime,     L"08-02-29 12:30:15",       "3A981E0C1D0208",   "08-02-29 12:30:15"      },
        {DateAndTime,     L"0099-02-03 04:05:06",     "17700504030263",   "99-02-03 04:05:06"      },
        {DateAndTime,     L" 8-02-29  12:30:15",      "3A981E0C1D0208",   "08-02-29 12:30:15"      },
        {Duration,        L"1:02:03:4",               "0070ABC00001",     "1:02:03:04"             },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(ValueTypeToString(c.data.type) + L" " + c.typed));
        CPrimitiveParameter& parameter = CreateNext(c.data);
        _bstr_t errorText;
        EXPECT_TRUE(parameter.SetFromEngineeringValue(c.typed, errorText)) << Text(errorText);
        EXPECT_EQ(GetStored(parameter), c.image);
        EXPECT_EQ(Text(parameter.GetEngineeringValue()), c.shown);
    }
}

TEST_F(Editing, RefusesWhatCannotBeStored)
{
    struct Case
    {
        const ParameterData& data;
        const wchar_t* typed;
        const char* error;  // the text, or its key
    };
    // The width of an enumeration counts before its choices: 272 is 0x110 and would become the
    // listed 16 if cut to one octet. 1983-12-31 and 2163-06-07 lie one day outside the 16-bit day
    // count, and 70000 days go beyond its 65535. A date needs its fraction, but four digits are
    // too many.
    const Case cases[] = {
        {UInt8,       L"abc",                      "EDMERROR_INVALID_NUMBER_FORMAT"              },
        {UInt8,       L"",                         "EDMERROR_INVALID_NUMBER_FORMAT"              },
        {UInt8,       L"300",                      "0 to 255"                                    },
        {UInt8,       L"-1",                       "0 to 255"                                    },
        {AnyFloat,    L"1e39",                     "-3.40282E+38 to 3.40282E+38"                 },
        {Boolean,     L"true",                     "EDMERROR_INVALID_NUMBER_FORMAT"              },

        {Enum8,       L"5",                        "ENUMPARAMETER_VALUE_NOT_DEFINED"             },
        {Enum8,       L"272",                      "ENUMPARAMETER_INVALID_VALUE"                 },
        {Enum8,       L"one",                      "ENUMPARAMETER_INVALID_VALUE"                 },
        {Enum8,       L"",                         "ENUMPARAMETER_EMPTY_STRING"                  },
        {BitEnum8,    L"256",                      "ENUMPARAMETER_INVALID_VALUE"                 },

        {PackedAscii, L"a{",                       "EDMERROR_INVALID_PACKED_ASCII_STRING"        },
        {PackedAscii, L"ABCDE",                    "4 long"                                      },
        {Ascii,       L"\u0141",                   "EDMERROR_INVALID_ASCII_STRING"               },
        {Ascii,       L"ABCDE",                    "4 long"                                      },
        {Visible,     L"\u0141",                   "FF_VISIBLE_STRING_PARAMETER_INVALID_FORMAT"  },
        {Octets,      L"ab1",                      "2 long"                                      },
        {Octets,      L"AB1G",                     "FF_OCTET_PARAMETER_INVALID_FORMAT"           },
        {Bits,        L"0x180AB",                  "2, 4 digits"                                 },
        {Bits,        L"0x80AX",                   "EDMERROR_INVALID_BIT_STRING_FORMAT"          },

        {Date,        L"2000-01-01 12:00:00",      "TIMEPARAMETER_INVALID_TIME_FORMAT"           },
        {Date,        L"2000-01-01 12:00:00.5000", "TIMEPARAMETER_INVALID_TIME_FORMAT"           },
        {Date,        L"1983-12-31 00:00:00.0",    "TIMEPARAMETER_INVALID_TIME_FORMAT"           },
        {Date,        L"2163-06-07 00:00:00.0",    "TIMEPARAMETER_INVALID_TIME_FORMAT"           },
        {Date,        L"2001-02-29 00:00:00.0",    "TIMEPARAMETER_INVALID_TIME_FORMAT"           },
        {TimeOfDay,   L"25:00:00.0",               "TIMEPARAMETER_INVALID_TIME_FORMAT"           },
        {DaysAndTime, L"70000Days-00:00:00.0",     "TIMEPARAMETER_INVALID_TIME_FORMAT"           },
        {DaysAndTime, L"-1Days-00:00:00.0",        "TIMEPARAMETER_INVALID_TIME_FORMAT"           },
        {TimeValue,   L"1971-12-31 23:59:59.999",  "PARAMETER_INVALID_INPUT_FORMAT"              },
        {TimeValue,   L"2000-01-01 00:00:00",      "PARAMETER_INVALID_INPUT_FORMAT"              },
        {DateAndTime, L"08-02-30 12:30:15",        "DATETIME_PARAMETER_INVALID_FORMAT_DAYOFMONTH"},
        {DateAndTime, L"2008-01-01 00:00:00",      "FF_DATETIME_PARAMETER_INVALID_FORMAT_YEAR"   },
        {DateAndTime, L"08-01-01",                 "DATETIME_PARAMETER_INVALID_FORMAT"           },
        {DateAndTime, L"08-01-01 -1:00:00",        "DATETIME_PARAMETER_INVALID_FORMAT_HOUR"      },
        {DateAndTime, L"08-01-01 12:30:155",       "DATETIME_PARAMETER_INVALID_FORMAT"           },
        {Duration,    L"-1:00:00:00",              "PARAMETER_INVALID_VALUE"                     },
        {Duration,    L"0:24:00:00",               "PARAMETER_INVALID_VALUE"                     },
        {Duration,    L"1:02:03:045",              "PARAMETER_INVALID_VALUE"                     },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(ValueTypeToString(c.data.type) + L" " + c.typed));
        CPrimitiveParameter& parameter = CreateNext(c.data);
        // Refused text must leave the octets as they were, so the image from before is compared at
        // the end.
        const std::string before = GetStored(parameter);
        _bstr_t errorText;
        EXPECT_FALSE(parameter.SetFromEngineeringValue(c.typed, errorText));
        // An error is either the text set in the fixture or, where none was set, its key with ##
        // in front.
        EXPECT_THAT(Text(errorText), testing::AnyOf(c.error, std::string("##") + c.error));
        EXPECT_EQ(GetStored(parameter), before);
    }
}

// A procedure of the device relies on it.
TEST_F(Editing, KeepsNumbersOutsideTheirRange)
{
    struct Case
    {
        ParameterData data;
        const wchar_t* typed;
        const char* error;
        const char* shown;
    };
    // The call returns false, yet the number is stored and shown. A double is held to the limit
    // more strictly than a float: 100.004 is refused here although it shows as 100.00.
    const Case cases[] = {
        {{.type = EUInt8, .range = Percent, .displayFormat = L"%5u"}, L"150",     "0 to 100",       "  150" },
        {Float,                                                       L"100.006", "0.00 to 100.00", "100.01"},
        {Double,                                                      L"100.004", "0.00 to 100.00", "100.00"},
    };
    for (const Case& c : cases)
    {
        CPrimitiveParameter& parameter = CreateNext(c.data);
        _bstr_t errorText;
        EXPECT_FALSE(parameter.SetFromEngineeringValue(c.typed, errorText));
        EXPECT_EQ(Text(errorText), c.error);
        EXPECT_EQ(Text(parameter.GetEngineeringValue()), c.shown);
    }
}

// The methods of the device set texts in this way.
TEST_F(Editing, StoresTextsOfMethodsAsTheyAre)
{
    struct Case
    {
        const ParameterData& data;
        const wchar_t* text;
        const char* image;
    };
    // Fields are not checked on this path: month 13 is stored as 0D, and missing parts are zero.
    // 99 hours are not carried into days but stay 356400000 ms, 153E3B80, beside 2 days. A time
    // value is taken as a plain count, so 256 gives 0001 with the low octet first.
    const Case cases[] = {
        {TimeValue,   L"+256",              "0001000000000000"},
        {TimeValue,   L"",                  "0000000000000000"},
        {DateAndTime, L"08-02-29 12:30:15", "3A981E0C1D0208"  },
        {DateAndTime, L"08-13",             "00000000000D08"  },
        {Duration,    L"1:02:03:04",        "0070ABC00001"    },
        {Duration,    L"2:99",              "153E3B800002"    },
        {Bits,        L"80AB",              "AB80"            },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(ValueTypeToString(c.data.type) + L" " + c.text));
        CPrimitiveParameter& parameter = CreateNext(c.data);
        parameter.GetValueWrapper()->SetFromString(c.text);
        EXPECT_EQ(GetStored(parameter), c.image);
    }
    // Three digits do not make whole octets, and the wrapper reports this by throwing, as it has
    // no error text to fill.
    for (const ParameterData* const data : {&Octets, &Bits})
        EXPECT_THROW(CreateNext(*data).GetValueWrapper()->SetFromString(L"ABC"), std::runtime_error);
}

TEST_F(Editing, ChangesPartsOfATime)
{
    CValueWrapper& time = *Create(1, Date).GetValueWrapper();
    // Each setter changes its own part: the image holds the milliseconds in the first four octets
    // and the days in the last two. The 4294967295 milliseconds go far beyond the 86400000 of a
    // day.
    time.SetDays(0x1234);
    time.SetMilliseconds(0xFFFFFFFF);
    EXPECT_EQ(GetImage(MainImage), "FFFFFFFF1234");
    EXPECT_EQ(time.GetDays(), 0x1234);
    EXPECT_EQ(time.GetMilliseconds(), 0xFFFFFFFF);
    EXPECT_THROW(time.GetYear(), std::exception) << "it is no date";

    _bstr_t errorText;
    EXPECT_FALSE(Create(2, {.type = ETime, .displayMode = 3}).SetFromEngineeringValue(L"", errorText));
    EXPECT_EQ(Text(errorText), "") << "an unknown display mode has no form to ask for";
}
