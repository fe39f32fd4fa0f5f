/*
 * Checks how texts become numbers, truth values and octets and how they are written back, then the
 * two classes for binary data and schema versions. Refusals are recognised by the message of the
 * exception, accepted input by its value. The cases sit at the edges: the last value of a type,
 * the first beyond it, and texts that the C library functions would let pass.
 */
#include "framework/foundation/Conversions.h"

#include <gtest/gtest.h>

#include <clocale>
#include <functional>

#include "framework/foundation/BinaryData.h"
#include "framework/foundation/SchemaVersion.h"
#include "tests/support/Text.h"

namespace
{
// Gives the message of the exception, or an empty text if the body ends normally. A conversion
// that wrongly succeeds thus fails the comparison with its expected message.
std::string GetFailure(const std::function<void()>& body)
{
    try
    {
        body();
    }
    catch (const std::exception& error)
    {
        return error.what();
    }
    return "";
}

const char FormatFailure[] = "Input format is not valid";
const char RangeFailure[] = "Value is out of range";
}  // namespace

TEST(Conversions, TextsThatAreNoSuchNumberAreRefused)
{
    struct Case
    {
        const char* name;
        std::function<void()> convert;
        const char* failure;
    };
    using C = CConversions;
    // The range cases lie one beyond the limit: 2147483648 for a 32-bit long, and "100" in base
    // 16, which is 256, for a byte. The C function strtoul takes "-1" and wraps it round to a
    // large number, and strtod takes "nan" and "-inf"; here these are format failures.
    const Case cases[] = {
        {"empty",                        [] { C::to_long(L"", 10); },             "Input is empty"               },
        {"null",                         [] { C::to_double({}); },                "Input is empty"               },
        {"letter behind",                [] { C::to_long(L"12x", 10); },          FormatFailure                  },
        {"blank behind",                 [] { C::to_ulong(L"12 ", 10); },         FormatFailure                  },
        {"only blanks",                  [] { C::to_long(L"  ", 10); },           FormatFailure                  },
        {"minus for unsigned",           [] { C::to_ulong(L"-1", 10); },          FormatFailure                  },
        {"blank and minus for unsigned", [] { C::to_byte(L" -1", 10); },          FormatFailure                  },
        {"above long",                   [] { C::to_long(L"2147483648", 10); },   RangeFailure                   },
        {"above unsigned",               [] { C::to_uint(L"4294967296", 10); },   RangeFailure                   },
        {"above short",                  [] { C::to_short(L"32768", 10); },       RangeFailure                   },
        {"below char",                   [] { C::to_char(L"-129", 10); },         RangeFailure                   },
        {"above ushort",                 [] { C::to_ushort(L"65536", 10); },      RangeFailure                   },
        {"above byte",                   [] { C::bstr_to_byte(L"100", 16); },     RangeFailure                   },
        {"double with comma",            [] { C::to_double(L"1,5"); },            FormatFailure                  },
        {"double not a number",          [] { C::to_double(L"nan"); },            FormatFailure                  },
        {"double infinite",              [] { C::to_double(L"-inf"); },           FormatFailure                  },
        {"double with two signs",        [] { C::to_double(L"+-1"); },            FormatFailure                  },
        {"double too large",             [] { C::to_double(L"1e999"); },          RangeFailure                   },
        {"double of blanks",             [] { C::to_double(L" "); },              FormatFailure                  },
        {"truth in capitals",            [] { C::to_bool(L"TRUE"); },             FormatFailure                  },
        {"octets, odd",                  [] { C::to_byte_array(L"0aF", false); },
         "Invalid argument at CConversions::to_byte_array"                                                       },
        {"octets, no digit",             [] { C::to_byte_array(L"0G", false); },  FormatFailure                  },
        {"octets, sign",                 [] { C::to_byte_array(L"-1", false); },  FormatFailure                  },
        {"octets without data",          [] { C::to_hex_string(nullptr, 1); },    "Input values are inconsistent"},
    };
    for (const Case& c : cases) EXPECT_EQ(GetFailure(c.convert), c.failure) << c.name;
}

TEST(Conversions, ReadsWhatItWrites)
{
    using C = CConversions;
    // LONG_MIN has no positive counterpart, so a conversion that reads the digits first and
    // negates afterwards would overflow.
    EXPECT_EQ(C::to_long(C::long_to_bstr(LONG_MIN), 10), LONG_MIN);
    EXPECT_EQ(C::to_ulong(C::ulong_to_bstr(ULONG_MAX), 10), ULONG_MAX);
    EXPECT_EQ(C::to_char(C::char_to_bstr(-128), 10), -128);
    EXPECT_EQ(C::to_byte(C::byte_to_bstr(255), 10), 255);
    // Base 16 allows the prefix 0x and digits of either case.
    EXPECT_EQ(C::to_ushort(L"0xFfFf", 16), 65535);
    // The comparison is exact, so enough digits have to be written to get the same double back.
    // The values include 0.1, which has no exact binary form, the largest finite double and the
    // smallest denormal one.
    for (double value : {0.1, -1e-300, 1.7976931348623157e308, 5e-324, 0.0})
        EXPECT_EQ(C::to_double(C::double_to_bstr(value)), value);
    // A blank in front, a plus sign and a capital E are accepted, though a blank behind a number
    // is refused.
    EXPECT_EQ(C::to_double(L" +2.5E1"), 25);
    EXPECT_TRUE(C::to_bool(L"true") && C::to_bool(C::bool_to_bstr(true)));
    // An empty text counts as false here, whereas the number conversions refuse it.
    EXPECT_FALSE(C::to_bool(L"false") || C::to_bool({}) || C::to_bool(C::bool_to_bstr(false)));
    EXPECT_EQ(Text(C::variant_bool_to_bstr(1)), "VARIANT_FALSE") << "only -1 is true";

    const std::vector<BYTE> octets = {0x0A, 0xFF};
    // With true, blanks are skipped before the digits are paired, even inside an octet: "0 aF F"
    // is read as 0aFF and gives 0A and FF.
    EXPECT_EQ(C::to_byte_array(L"0 aF F", true), octets);
    EXPECT_EQ(Text(C::to_hex_string(octets.data(), octets.size())), "0AFF");
    EXPECT_TRUE(C::to_byte_array({}, false).empty());
}

TEST(Conversions, KeepTheirDecimalPointWhateverTheFrameSets)
{
    // Copied into a string because a later setlocale may overwrite the text that the pointer
    // refers to.
    const std::string before = setlocale(LC_ALL, nullptr);
    // Null, and so false, if the locale is not installed. The process then keeps its old decimal
    // point and the next two checks prove nothing, so the test has to fail at its end.
    const bool changed = setlocale(LC_ALL, "German_Germany.1252");
    EXPECT_EQ(Text(CConversions::double_to_bstr(1.5)), "1.5");
    EXPECT_EQ(CConversions::to_double(L"1.5"), 1.5);
    // Restored before the last check, since the locale applies to the whole process.
    setlocale(LC_ALL, before.c_str());
    EXPECT_TRUE(changed) << "this machine has no such locale";
}

TEST(BinaryData, ReadsWordsInTheirByteOrder)
{
    CBinaryData data;
    // At first the octet at the lowest index is the lowest in value: 12 34 reads as 0x3412. The
    // double word lacks its fourth octet, which counts as zero at the top.
    data.SetFromHexString(L"12 34 56", true);
    EXPECT_EQ(data.ReadWord(0), 0x3412);
    EXPECT_EQ(data.ReadDWord(0), 0x563412u);
    // The order affects reading only. The stored octets stay, as the unchanged hex text below
    // shows.
    data.SetByteOrder(1);
    EXPECT_EQ(data.ReadWord(0), 0x1234);
    EXPECT_EQ(data.ReadWord(2), 0x5600) << "the missing octet is zero";
    // Index 3 equals the size. A read has to start at an existing octet, even though it may run
    // past the end.
    EXPECT_EQ(GetFailure([&] { data.ReadWord(3); }), "Invalid index at CBinaryData::Read");
    EXPECT_EQ(Text(data.ToHexString()), "123456");

    BYTE octets[4] = {};
    // The count is cut to what is left, 3 - 1 = 2, so four octets of room suffice. Index plus
    // count would wrap to 0 in 32 bits and must not serve as the end.
    EXPECT_EQ(data.Read(octets, 0xFFFFFFFF, 1), 2u);
    EXPECT_EQ(octets[1], 0x56);
    // A null pointer leaves the object empty, whatever length comes with it.
    data.SetData(nullptr, 5);
    EXPECT_EQ(data.GetData(), nullptr);
    EXPECT_EQ(Text(data.ToHexString()), "");
}

TEST(SchemaVersion, ParsesDigitByDigit)
{
    struct Case
    {
        const wchar_t* text;
        long numbers[4];
    };
    // The part before the first point is a whole number, and behind it each character is a number
    // of its own. "12.3x45" gives 12, 3, 0 for the x and 4, and the 5 is dropped. Without a point,
    // or without a leading number, nothing changes.
    const Case cases[] = {
        {L"1.2",     {1, 2, 8, 9} },
        {L"1.21",    {1, 2, 1, 9} },
        {L"12.3x45", {12, 3, 0, 4}},
        {L"2",       {6, 7, 8, 9} },
        {L"",        {6, 7, 8, 9} },
        {L"x.5",     {6, 7, 8, 9} },
    };
    for (const Case& c : cases)
    {
        SchemaVersion version, expected;
        // Four distinct values show which numbers Parse left alone: "1.2" keeps the 8 and the 9.
        version.Set(6, 7, 8, 9);
        version.Parse(c.text);
        expected.Set(c.numbers[0], c.numbers[1], c.numbers[2], c.numbers[3]);
        EXPECT_EQ(version.Compare(expected), 0) << Text(c.text);
    }

    SchemaVersion old, recent;
    old.Set(1, 2, 9, 9);
    recent.Set(1, 5, 0, 0);
    // The result is the difference at the first number that differs, 2 - 5. The later 9 and 0 do
    // not count.
    EXPECT_EQ(old.Compare(recent), -3);
    EXPECT_EQ(recent.Compare(old), 3);
    old.Parse(L"-2147483648.0");
    EXPECT_LT(old.Compare(recent), 0) << "the difference does not wrap around";
}
