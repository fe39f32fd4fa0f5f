/*
 * Checks the helper functions for numbers, strings, XML, text measurement and the registry, mostly
 * with tables of inputs and expected results. Results are turned into narrow strings before they
 * are compared, and a thrown exception is compared by its message in the same way. The registry
 * test writes to the current user's hive and removes its key at the end.
 */
#include <gtest/gtest.h>

#include "online_ui/common/Conversions.h"
#include "online_ui/common/Registry.h"
#include "online_ui/common/StringFunctions.h"
#include "online_ui/common/TextExtent.h"
#include "online_ui/common/XmlFunctions.h"
#include "platform/window/Gdi.h"
#include "tests/support/Text.h"

namespace
{
constexpr char Empty[] = "Input is empty";
constexpr char Format[] = "Input format is not valid";

// Gives either the result as text or the message of the exception, so that one table column can
// hold both kinds of outcome.
template <class Call>
std::string GetOutcome(Call call)
{
    try
    {
        return Text(call());
    }
    catch (const std::exception& failure)
    {
        return failure.what();
    }
}

std::string ListIds(const std::vector<IXMLDOMNodePtr>& elements)
{
    std::string ids;
    // The ids run together without a separator, so they must be single characters to stay
    // readable; an element without an id shows up as a question mark.
    for (const IXMLDOMNodePtr& element : elements) ids += Text(ReadAttribute(element, L"id", L"?"));
    return ids;
}
}  // namespace

TEST(Conversions, ReadTheLeadingNumberAndKeepTheTopBit)
{
    // Reading stops at the first character that is no digit, and text without a leading number
    // gives 0. Values from 2147483648 to 4294967295 keep their 32 bits and turn negative; anything
    // larger ends with all bits set, which is -1.
    const std::pair<const wchar_t*, long> cases[] = {
        {nullptr,        0       },
        {L"",            0       },
        {L"x1",          0       },
        {L" 12ab",       12      },
        {L"-1",          -1      },
        {L"2147483648",  LONG_MIN},
        {L"4294967295",  -1      },
        {L"99999999999", -1      },
    };
    for (const auto& [text, number] : cases) EXPECT_EQ(BstrToLong(text), number) << Text(text);
}

TEST(Conversions, TakeAllOf64BitsAndNoMore)
{
    struct Case
    {
        const wchar_t* text;
        const char* asSigned;
        const char* asUnsigned;
    };
    // The limits are tested on both sides: 9223372036854775808 is one too many for the signed type
    // but fits the unsigned one. The unsigned reader refuses a minus sign even before zero, while
    // blanks around the number are accepted by the signed one.
    const Case cases[] = {
        {L" \t-42\r\n",           "-42",                  Format                },
        {L"+7",                   "7",                    "7"                   },
        {L"-0",                   "0",                    Format                },
        {L"-9223372036854775808", "-9223372036854775808", Format                },
        {L"9223372036854775808",  Format,                 "9223372036854775808" },
        {L"18446744073709551615", Format,                 "18446744073709551615"},
        {L"18446744073709551616", Format,                 Format                },
        {L"   ",                  Empty,                  Empty                 },
        {L"+-1",                  Format,                 Format                },
        {L"4 2",                  Format,                 Format                },
        {L"0x10",                 Format,                 Format                },
        {L"\x0131",               Format,                 Format                }, // its low octet is a digit
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(c.text));
        EXPECT_EQ(GetOutcome([&] { return Int64ToString(StringToInt64(c.text)); }), c.asSigned);
        EXPECT_EQ(GetOutcome([&] { return UInt64ToString(StringToUInt64(c.text)); }), c.asUnsigned);
    }
}

TEST(StringFunctions, JoinWithOneSeparator)
{
    // All four combinations of a separator present or absent on either side must give the same
    // path, with neither a doubled nor a missing backslash.
    for (const wchar_t* folder : {L"C:\\a", L"C:\\a\\"})
        for (const wchar_t* name : {L"b", L"\\b"})
            EXPECT_EQ(Text(JoinWithSeparator(folder, name, L"\\")), "C:\\a\\b");
    EXPECT_EQ(Text(JoinWithSeparator(L"a", L"b", {})), "ab");
}

TEST(StringFunctions, SplitKeepsEmptyPieces)
{
    // Three separators make four pieces, even when most of them are empty. A null text still gives
    // one empty piece, not an empty list.
    const std::pair<const wchar_t*, const char*> cases[] = {
        {L"1.2:3", "[1][2][3]"},
        {L".1..",  "[][1][][]"},
        {nullptr,  "[]"       },
    };
    for (const auto& [text, expected] : cases)
    {
        std::string pieces;
        for (const _bstr_t& piece : Split(text, L".:")) pieces += "[" + Text(piece) + "]";
        EXPECT_EQ(pieces, expected);
    }
}

TEST(XmlFunctions, TellAnEmptyAttributeFromAMissingOne)
{
    const IXMLDOMDocument2Ptr document =
        CreateXmlDocument(L"<A empty='' unit=' &lt;\x03A9 '><B>text</B></A>");
    const IXMLDOMNodePtr element = GetChildElements(document).at(0);

    EXPECT_EQ(ToView(ReadAttribute(element, L"unit", L"")), L" <\x03A9 ");
    EXPECT_EQ(Text(ReadAttribute(element, L"empty", L"default")), "");
    EXPECT_EQ(Text(ReadAttribute(element, L"missing", L"default")), "default");
    EXPECT_TRUE(IsAttribute(element, L"empty", L""));
    // A missing attribute doesn't count as equal to the empty text, although both would read as ""
    // with an empty default.
    EXPECT_FALSE(IsAttribute(element, L"missing", L""));
    // A document node has no attributes, and without a default the result is a null string.
    EXPECT_FALSE(ReadAttribute(document, L"unit"));
    EXPECT_THROW(ReadAttribute(nullptr, L"unit"), _com_error);

    EXPECT_EQ(ToView(GetXPathValue(document, L"//@unit")), L" <\x03A9 ");
    EXPECT_EQ(Text(GetXPathValue(element, L"B")), "text");
    // The default stands in for a node that isn't found, not for one whose value is empty.
    EXPECT_EQ(Text(GetXPathValue(element, L"./@empty", L"default")), "");
    EXPECT_EQ(Text(GetXPathValue(element, L"./@missing", L"default")), "default");

    // Malformed XML gives a null document instead of an exception.
    EXPECT_FALSE(CreateXmlDocument(L"<A>"));
}

TEST(XmlFunctions, FindElementsInDocumentOrder)
{
    const IXMLDOMDocument2Ptr document = CreateXmlDocument(
        L"<B id='0'><!-- x --><B id='1'><B id='2'/></B>text<C id='3'><B id='4'/></C><B id='5'/></B>");
    const IXMLDOMNodePtr root = GetChildElements(document).at(0);

    // Comments and text nodes are skipped, and the nested 2 and 4 are no direct children.
    EXPECT_EQ(ListIds(GetChildElements(root)), "135");
    EXPECT_EQ(ListIds(GetChildElements(root, L"B")), "15");
    // Element 4 is found although its parent is a C; the root 0 isn't its own descendant.
    EXPECT_EQ(ListIds(GetDescendantElements(root, L"B")), "1245");
}

TEST(TextExtent, MeasuresInTheGivenFont)
{
    // A negative height asks for the character height, without the internal leading.
    const CFont large(CreateFontW(-40, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, L"Tahoma"));
    EXPECT_GT(GetTextWidth(nullptr, L"Valve", large.get()),
              2 * GetTextWidth(nullptr, L"Valve", GetDefaultFont()));
    EXPECT_GT(GetTextHeight(nullptr, L"(", large.get()), GetTextHeight(nullptr, L"("));
    EXPECT_EQ(GetTextWidth(nullptr, {}), 0);
}

TEST(Registry, GivesOnlyWholeTexts)
{
    constexpr wchar_t Key[] = L"Software\\QeritRegistryTest";
    const auto readBack = [&](DWORD type, const std::wstring& text, size_t characters)
    {
        // Creates the key if needed. The length is given by the caller, so a text can be stored
        // with or without its closing zero.
        RegSetKeyValueW(HKEY_CURRENT_USER, Key, L"Value", type, text.c_str(), characters * sizeof(wchar_t));
        return Text(ReadRegistryString(HKEY_CURRENT_USER, Key, L"Value"));
    };
    EXPECT_EQ(readBack(REG_SZ, L"9.11", 5), "9.11");
    EXPECT_EQ(readBack(REG_SZ, L"9.11", 3), "9.1");  // stored without its zero
    // 255 characters and the zero are the longest text that is read; the next case has 256
    // characters and no zero, and gives nothing rather than a shortened text.
    EXPECT_EQ(readBack(REG_SZ, std::wstring(255, L'x'), 256), std::string(255, 'x'));
    EXPECT_EQ(readBack(REG_SZ, std::wstring(256, L'x'), 256), "");
    // Two wide characters are four bytes, the right size for a DWORD, so it is the type that rules
    // the value out.
    EXPECT_EQ(readBack(REG_DWORD, L"ab", 2), "");

    RegDeleteKeyW(HKEY_CURRENT_USER, Key);
    EXPECT_EQ(Text(ReadRegistryString(HKEY_CURRENT_USER, Key, L"Value")), "");
}
