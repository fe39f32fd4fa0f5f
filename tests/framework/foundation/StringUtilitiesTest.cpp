/*
 * Checks the text helpers, the printf-like formatter and the path functions with fixed input and
 * expected results. Text turns each result into a narrow string, so that plain literals can be
 * compared. The stream tests write a record, rewind and read it back, then feed in damaged
 * records, which must end in an exception. The formatter is tested first by the rules of printf,
 * then with format texts and arguments that do not fit together.
 */
#include "framework/foundation/StringUtilities.h"

#include <gtest/gtest.h>

#include "framework/foundation/Path.h"
#include "framework/foundation/TextFormatter.h"
#include "tests/support/TemporaryDirectory.h"
#include "tests/support/Text.h"

using S = CStringUtilities;

TEST(StringUtilities, CutsTexts)
{
    EXPECT_EQ(Text(S::TrimRight(L"   ")), "");
    EXPECT_EQ(Text(S::TrimLeft(L"\tx ")), "x ");
    EXPECT_EQ(Text(S::Trim(L" \r\n a b \t")), "a b");
    EXPECT_EQ(Text(S::Trim(L"\x00A0")), "\xA0") << "a non-breaking space stays";
    EXPECT_EQ(Text(S::Trim({})), "");
    EXPECT_EQ(Text(S::AfterLast(L"a::b::c", L"::")), "c");
    EXPECT_EQ(Text(S::AfterLast(L"abc", L".")), "abc");
    EXPECT_EQ(Text(S::BeforeFirst(L"a.b.c", L".")), "a");
    EXPECT_EQ(Text(S::BeforeFirst(L"abc", L".")), "abc");
    // The start counts from 0, so 3 and 2 take "45". One character more would end behind the text
    // and gives nothing, not a shortened piece. With size_t(-1) the sum of start and count wraps
    // to 2, which a plain comparison of that sum with the length would let pass.
    EXPECT_EQ(Text(S::Mid(L"12345", 3, 2)), "45");
    EXPECT_EQ(Text(S::Mid(L"12345", 3, 3)), "");
    EXPECT_EQ(Text(S::Mid(L"12345", 3, size_t(-1))), "");
    EXPECT_EQ(Text(S::Replace(L"{0} and {0}", L"{0}", L"x")), "x and {0}");
    EXPECT_EQ(Text(S::Replace(L"abc", L"x", L"y")), "abc");
    EXPECT_EQ(Text(S::ToLower(L"\x00C4 Z1")), "\xE4 z1");
}

TEST(StringUtilities, ComparesTexts)
{
    EXPECT_TRUE(S::IsEqual({}, L"", false) && S::IsEqual(L"", {}, true)) << "null is empty";
    EXPECT_TRUE(S::IsEqual(L"Abc", L"aBC", true));
    EXPECT_FALSE(S::IsEqual(L"Abc", L"aBC", false) || S::IsEqual(L"ab", L"abc", true));
    EXPECT_TRUE(S::EndsWith(L"aaa", L"aa") && S::EndsWith(L"a", {}) && S::StartsWith(L"abc", L"ab"));
    EXPECT_FALSE(S::EndsWith(L"a", L"aa") || S::StartsWith(L"abc", L"b") || S::Contains(L"abc", L"ac"));
    EXPECT_TRUE(S::Contains({}, {}));
}

TEST(StringUtilities, StreamRecordIsReadAsWritten)
{
    const std::wstring longText(100'000, L'\x20AC');  // more than one piece
    for (const _bstr_t& text : {_bstr_t(L"abc"), _bstr_t(L""), _bstr_t(), ToBstr(longText)})
    {
        IStreamPtr stream;
        ASSERT_EQ(CreateStreamOnHGlobal(nullptr, TRUE, &stream), S_OK);
        S::WriteToStream(text, stream);
        STATSTG status;
        ASSERT_EQ(stream->Stat(&status, STATFLAG_NONAME), S_OK);
        // Four bytes for the length, then two for each character and no terminator: "abc" takes 10
        // bytes, an empty or null text 4, the long one 200,004.
        EXPECT_EQ(status.cbSize.QuadPart, 4 + 2 * text.length());

        stream->Seek({}, STREAM_SEEK_SET, nullptr);
        EXPECT_TRUE(ToView(S::ReadFromStream(stream)) == ToView(text));
        EXPECT_THROW(S::ReadFromStream(stream), std::runtime_error) << "nothing is left";
    }
    EXPECT_THROW(S::WriteToStream(L"", nullptr), std::invalid_argument);
    EXPECT_THROW(S::ReadFromStream(nullptr), std::invalid_argument);
}

TEST(StringUtilities, CutStreamRecordIsAnError)
{
    // Sizes are passed because the zero bytes would otherwise end the strings. The first record
    // breaks off within its length, the second announces 4 with 3 bytes left, the third 0xFFFFFFFE
    // with 2 bytes left. Its literal is split because "a" directly behind \xFF would be read as
    // part of the escape.
    const std::string records[] = {std::string("\x04\0\0", 3), std::string("\x04\0\0\0a\0b", 7),
                                   std::string("\xFE\xFF\xFF\xFF"
                                               "a\0",
                                               6)};
    for (const std::string& record : records)
    {
        IStreamPtr stream;
        ASSERT_EQ(CreateStreamOnHGlobal(nullptr, TRUE, &stream), S_OK);
        stream->Write(record.data(), static_cast<ULONG>(record.size()), nullptr);
        stream->Seek({}, STREAM_SEEK_SET, nullptr);
        EXPECT_THROW(S::ReadFromStream(stream), std::runtime_error);
    }
}

TEST(TextFormatter, FillsPlaceholdersLikePrintf)
{
    struct Case
    {
        _bstr_t result;
        const char* expected;
    };
    // Less obvious results: 99.95 rounds to 100.0 and just fills its width of 5, # puts no 0x
    // before a zero, %6.2s cuts to "xy" before it pads, and 0.5 rounds to the even 0.
    const Case cases[] = {
        {FormatText(L"%s: %d of %lu, %5.1f%%", {L"Block", -3, 7ul, 99.95}),            "Block: -3 of 7, 100.0%"        },
        {FormatText(L"[%5d|%-5d|%05d|%+d]",    {42, 42, -42, 42}),                     "[   42|42   |-0042|+42]"       },
        {FormatText(L"%x %08X %#x %#04x %X",   {255, 0xABCu, 16, 0, -1}),              "ff 00000ABC 0x10 0000 FFFFFFFF"},
        {FormatText(L"%.3s|%6.2s|%.4d",        {L"abcdef", L"xyz", 7}),                "abc|    xy|0007"               },
        {FormatText(L"%g %g %e %.0f %G",       {0.0001, 1e20, 12345.678, 0.5, 1e-10}),
         "0.0001 1e+20 1.234568e+04 0 1E-10"                                                                           },
        {FormatText(L"%I64d %hu %llu",         {LLONG_MIN, 5, ULLONG_MAX}),
         "-9223372036854775808 5 18446744073709551615"                                                                 },
    };
    for (const Case& c : cases) EXPECT_EQ(Text(c.result), c.expected);
}

TEST(TextFormatter, SurvivesTheMistakesOfATranslator)
{
    struct Case
    {
        const char* name;
        _bstr_t result;
        const char* expected;
    };
    // A placeholder without an argument stays as written, and an argument of another kind is shown
    // in its own way: %5.1f keeps its width for "bcd" but does not cut it to one character. To
    // printf, "% o" and "% d" are conversions with a blank flag; here they are plain text and use
    // up no argument.
    const Case cases[] = {
        {"too few arguments",     FormatText(L"%s %s %d",     {L"a"}),         "a %s %d"    },
        {"too many arguments",    FormatText(L"%s",           {L"a", 5}),      "a"          },
        {"number for a text",     FormatText(L"%s %s",        {5, 1.5}),       "5 1.5"      },
        {"text for a number",     FormatText(L"%d %5.1f",     {L"a", L"bcd"}), "a   bcd"    },
        {"whole for a fraction",  FormatText(L"%.2f %.3s",    {5, 7}),         "5 7"        },
        {"unknown placeholder",   FormatText(L"%n %y %*d %",  {5}),            "%n %y %*d %"},
        {"unit behind a number",  FormatText(L"100% of %s",   {L"x"}),         "100% of x"  },
        {"the same with a blank", FormatText(L"100 % des %s", {L"x"}),         "100 % des x"},
        {"null text",             FormatText(L"<%s>",         {_bstr_t()}),    "<>"         },
    };
    for (const Case& c : cases) EXPECT_EQ(Text(c.result), c.expected) << c.name;
    EXPECT_LT(FormatText(L"%999999999d%.999999999f", {1, 1.0}).length(), 1000u)
        << "no text decides an allocation";
}

TEST(Path, CombinesNamesAndFindsFiles)
{
    EXPECT_EQ(Text(CombinePath(L"", L"a.xml")), ".\\a.xml");
    EXPECT_EQ(Text(CombinePath(L"C:\\x", L"a.xml")), "C:\\x\\a.xml");
    EXPECT_EQ(Text(CombinePath(L"C:\\x\\", L"a.xml")), "C:\\x\\a.xml");
    EXPECT_EQ(Text(CombineUrl(L"http://x", L"a")), "http://x/a");
    EXPECT_EQ(Text(CombineUrl(L"http://x/", L"a")), "http://x/a");
    EXPECT_EQ(Text(CombineUrl({}, L"a")), "/a");

    const CTemporaryDirectory directory;
    // An existing directory counts as well, not just a file.
    EXPECT_TRUE(FileExists(directory.GetPath(L"")));
    EXPECT_FALSE(FileExists(directory.GetPath(L"a")));
    // The name is appended without a separator, so the directory must end with one. The test also
    // relies on the program being built under this name.
    EXPECT_TRUE(FileExists(GetModuleDirectory(nullptr) + L"framework_foundation_test.exe"));
}
