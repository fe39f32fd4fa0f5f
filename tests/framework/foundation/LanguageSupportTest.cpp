/*
 * Loads language texts from XML files, strings and binary files and checks which texts are found
 * afterwards, then how keys in formats and XML attributes are replaced. Most tests use an object
 * of their own; the translator test works on the shared one and clears it. Files are overwritten
 * between calls to show whether a call reads them again.
 */
#include "framework/foundation/LanguageSupport.h"

#include <gmock/gmock.h>

#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "tests/support/Failure.h"
#include "tests/support/TemporaryDirectory.h"
#include "tests/support/Text.h"

namespace
{
// CLOSE has no English text and one entry has no key, so the two languages hold different sets of
// keys.
const char LanguageFile[] =
    R"(<nls><languages><language lcid="1033" code="en"/><language lcid="1031" code="de"/></languages>
<text key="OPEN"><locale code="en">Open {0} of {0}</locale><locale code="de">Auf</locale></text>
<text key="CLOSE"><locale code="de">Zu</locale></text><text><locale code="en">no key</locale></text></nls>)";

std::string Utf16(std::wstring_view text)
{
    return {reinterpret_cast<const char*>(text.data()), text.size() * sizeof(wchar_t)};
}

// A key and its text as a binary file holds them.
std::string Record(std::wstring_view key, std::wstring_view text)
{
    std::string result;
    for (std::wstring_view part : {key, text})
    {
        // Counts characters, not octets, and leaves out the zero that follows each part. The text
        // "c" takes 4 octets of length, 2 of text and 2 of zero.
        const DWORD length = static_cast<DWORD>(part.size());
        result += std::string(reinterpret_cast<const char*>(&length), sizeof(length)) + Utf16(part) +
                  Utf16({L"", 1});
    }
    return result;
}
}  // namespace

TEST(LanguageSupport, ReadsOneLanguageOfAFile)
{
    const CTemporaryDirectory directory;
    const _bstr_t path = directory.Write(L"Language.xml", LanguageFile);
    CLanguageSupportImpl language;
    // A missing text yields its key behind a prefix, "##" unless it is changed.
    EXPECT_EQ(Text(language.GetText(L"OPEN")), "##OPEN");

    language.SetLanguageFromFile(path, L"1031", false);
    EXPECT_EQ(Text(language.GetText(L"OPEN")), "Auf");
    EXPECT_EQ(Text(language.GetLanguage()), "1031");

    // An empty file is no valid XML, so any attempt to read it fails. Asking for the loaded
    // language 1031 succeeds without reading; asking for 1033 does not.
    directory.Write(L"Language.xml", "");
    EXPECT_NO_THROW(language.SetLanguageFromFile(path, L"1031", false)) << "it is loaded already";
    const CBaseException error = GetFailure([&] { language.SetLanguageFromFile(path, L"1033", false); });
    EXPECT_EQ(error.GetErrorCode(), ErrorInvalidXml);
    EXPECT_EQ(Text(error.GetLocation()).find("CLanguageSupportImpl::SetLanguageFromFile"), 0u);
    EXPECT_EQ(Text(language.GetText(L"OPEN")), "Auf") << "a failed load changes nothing";

    directory.Write(L"Language.xml", LanguageFile);
    // With false the old texts are removed first. CLOSE has no English text, so it is missing
    // afterwards.
    language.SetLanguageFromFile(path, L"1033", false);
    EXPECT_EQ(Text(language.GetText(L"OPEN")), "Open {0} of {0}");
    EXPECT_FALSE(language.HasText(L"CLOSE")) << "the other language is gone";
    language.SetMissingTextPrefix(L"");
    EXPECT_EQ(Text(language.GetText(L"CLOSE")), "CLOSE");
}

TEST(LanguageSupport, ChoosesTheFirstLanguageThatTheFileLists)
{
    const CTemporaryDirectory directory;
    const _bstr_t path = directory.Write(L"Language.xml", LanguageFile);
    CLanguageSupportImpl language;
    // The order of the caller decides: 1036 is not in the file, so 1031 is taken, although the
    // file lists 1033 before it.
    EXPECT_TRUE(language.ChooseLanguageFromFile(path, {L"1036", L"1031", L"1033"}));
    EXPECT_EQ(Text(language.GetText(L"OPEN")), "Auf");

    directory.Write(L"Language.xml", "");
    // False means that nothing new was loaded, as 1031 is already in use.
    EXPECT_FALSE(language.ChooseLanguageFromFile(path, {L"7", L"1031"})) << "it is not read again";
    const CBaseException error = GetFailure([&] { language.ChooseLanguageFromFile(path, {L"7"}); });
    // Not ErrorInvalidXml, although the file is empty by now: the refusal of 7 does not come from
    // reading it again.
    EXPECT_EQ(error.GetErrorCode(), ErrorLanguageNotSupported);
}

TEST(LanguageSupport, KeepsItsTextsWhenTheLanguageIsUnknown)
{
    CLanguageSupportImpl language;
    language.SetLanguageFromString(LanguageFile, L"1031", false);
    // Placed unchecked into an XPath comparison, the quotes would make the condition true for
    // every language. The whole text has to count as one unknown id.
    const CBaseException error =
        GetFailure([&] { language.SetLanguageFromString(LanguageFile, L"1036' or '1", false); });
    EXPECT_EQ(error.GetErrorCode(), ErrorLanguageNotSupported);
    EXPECT_EQ(Text(error.GetAdditionalText()), "1036' or '1");
    EXPECT_EQ(Text(language.GetText(L"CLOSE")), "Zu");

    // With true the new texts are laid over the old ones, so keys without an English text keep
    // their German one.
    language.SetLanguageFromString(LanguageFile, L"1033", true);
    EXPECT_EQ(Text(language.GetText(L"CLOSE")), "Zu") << "kept";
    EXPECT_EQ(Text(language.GetText(L"OPEN")), "Open {0} of {0}") << "replaced";
}

TEST(LanguageSupport, TranslatorsFindEveryErrorInTheFile)
{
    CLanguageSupportImpl english;
    // The path is relative, so the test depends on the working directory.
    english.SetLanguageFromFile(L"NLS\\Language.xml", L"1033", false);
    // Starts behind ErrorNotSpecified, which has no text of its own. A code missing in the file
    // yields "##" and its key, which does not end in a full stop, so the gap is reported.
    for (WORD code = ErrorNotSpecified + 1; code <= ErrorUserLevel; ++code)
        EXPECT_THAT(Text(english.GetText(english.GetErrorTextKey(code))), testing::EndsWith("."))
            << "a sentence for the user";
    EXPECT_TRUE(english.HasText(english.GetErrorTextKey(ErrorReadFailed)));  // has no other text
}

TEST(LanguageSupport, ReadsABinaryFileAsFarAsItIsWhole)
{
    const CTemporaryDirectory directory;
    // The language id 1033 is 0x0409, stored with the lowest octet first. The explicit length
    // keeps the two zero octets, at which the text would otherwise end.
    const std::string id("\x09\x04\0\0", 4);
    // B has an empty text, which still counts as present.
    const std::string two = id + Record(L"A", L"\x00E4") + Record(L"B", L"");
    const std::string last = Record(L"C", L"c");
    // Only the last octet of the closing zero is missing, yet the record does not count as whole.
    const std::string cutText(last, 0, last.size() - 1);
    const std::string cutLength(last, 0, 2);
    struct Case
    {
        const char* name;
        std::string content;
        const char* language;
        const char* c;
    };
    // A damaged record ends the reading without an exception, and the records before it stay.
    // Doubling the length 0xFFFFFFFF to get octets would wrap in 32 bits, so it has to be checked
    // against the rest of the file. With no whole record, the language stays empty too.
    const Case cases[] = {
        {"whole",                    two + last,                      "1033", "c"  },
        {"without its last octet",   two + cutText,                   "1033", "##C"},
        {"cut in a length",          two + cutLength,                 "1033", "##C"},
        {"a length beyond the file", two + "\xFF\xFF\xFF\xFF" + last, "1033", "##C"},
        {"only an id",               id,                              "",     "##C"},
        {"empty",                    "",                              "",     "##C"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        CLanguageSupportImpl language;
        language.SetLanguageFromBinaryFile(directory.Write(L"texts.bin", c.content), false);
        EXPECT_EQ(Text(language.GetLanguage()), c.language);
        EXPECT_EQ(Text(language.GetText(L"C")), c.c);
        EXPECT_EQ(Text(language.GetText(L"A")), *c.language ? "\xE4" : "##A");
        EXPECT_EQ(language.HasText(L"B"), *c.language != 0);
    }
    // Unlike a damaged file, a missing one is a failure, reported with the system's own error
    // code.
    EXPECT_EQ(
        GetFailure([&] { CLanguageSupportImpl().SetLanguageFromBinaryFile(directory.GetPath(L"x"), false); })
            .GetErrorCode(),
        ERROR_FILE_NOT_FOUND);
}

TEST(Translator, ReplacesKeysInBraces)
{
    GetLanguageSupport().SetText(L"OPEN", L"Open {0} of {0} & more");
    // One argument fills only the first {0}; the second stays.
    EXPECT_EQ(Text(FormatLanguageText(L"OPEN", L"5")), "Open 5 of {0} & more");

    // Only a complete pair of braces is replaced: "{OPEN", "OPEN}" and "{" stay. The pair "{}"
    // holds an empty key and becomes the bare prefix.
    const IXMLDOMDocument2Ptr document = LoadXml(
        L"<a xmlns:p='urn:p' x='{OPEN}'><b p:x='{OPEN}' y='{OPEN' z='OPEN}' e='{}' s='{' m='{CLOSE}'/></a>");
    // Given b, the call also translates the attribute of its parent a, as the first of the
    // expected values shows. A null node is ignored.
    CTranslator::TranslateAttributeValues(SelectNode(document, L"/a/b"));
    CTranslator::TranslateAttributeValues(nullptr);
    GetLanguageSupport().Clear();

    std::string values;
    for (const IXMLDOMNodePtr& attribute : SelectNodes(document, L"//@*"))
        values += Text(GetNodeValue(attribute)) + "|";
    EXPECT_EQ(values, "Open {0} of {0} & more|Open {0} of {0} & more|{OPEN|OPEN}|##|{|##CLOSE|");
}
