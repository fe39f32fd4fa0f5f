/*
 * Keeps the texts of one language in a map and fills it from XML or from a binary file. Each
 * loader holds m_section for the whole load and calls Clear and SetText, which take it again, so
 * the lock must allow re-entry by its thread. The XML loaders meet in ReadTexts, while the binary
 * one reads its pairs itself. m_file and m_language record what is loaded and let a repeated
 * request return early. The free functions and CTranslator look up their texts in the object that
 * GetLanguageSupport gives.
 */
#include "framework/foundation/LanguageSupport.h"

#include <algorithm>
#include <memory>
#include <span>
#include <vector>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
std::vector<BYTE> ReadWholeFile(const _bstr_t& path)
{
    const CLocation here = "CLanguageSupportImpl::SetLanguage";
    // Share mode 0 keeps others from opening the file until it has been read.
    const HANDLE file =
        CreateFileW(path, GENERIC_READ, 0, nullptr, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr);
    if (file == INVALID_HANDLE_VALUE) throw CBaseException(here, static_cast<WORD>(GetLastError()));
    // Closes the file on every way out, including the exceptions below.
    const std::unique_ptr<void, decltype(&CloseHandle)> owner(file, CloseHandle);

    LARGE_INTEGER size;
    if (!GetFileSizeEx(file, &size)) throw CBaseException(here, static_cast<WORD>(GetLastError()));
    // A high part means 4 GB or more, which does not fit the DWORD count of a single ReadFile.
    if (size.HighPart) throw CBaseException(here, ErrorOutOfMemory);

    std::vector<BYTE> content(size.LowPart);
    DWORD read = 0;
    if (!ReadFile(file, content.data(), size.LowPart, &read, nullptr))
        throw CBaseException(here, static_cast<WORD>(GetLastError()));
    // ReadFile may deliver less than was asked for; only what arrived is kept.
    content.resize(read);
    return content;
}

// Reads a number from the front of the octets; false when they end before that.
bool TakeNumber(std::span<const BYTE>& octets, DWORD& number)
{
    if (octets.size() < sizeof(number)) return false;
    // Copied rather than cast, because the octets need not be aligned for a DWORD.
    memcpy(&number, octets.data(), sizeof(number));
    octets = octets.subspan(sizeof(number));
    return true;
}

// The same for a text: its length, its characters, a zero.
bool TakeText(std::span<const BYTE>& octets, _bstr_t& text)
{
    DWORD length = 0;
    // The comparison with <= leaves room for the closing zero: a length of 3 needs 4 characters,
    // so 6 octets are too few and 8 are enough. Dividing the size, instead of multiplying a length
    // read from the file, cannot overflow. On failure the length may already have been taken from
    // the octets.
    if (!TakeNumber(octets, length) || octets.size() / sizeof(wchar_t) <= length) return false;
    std::wstring characters(length, 0);
    memcpy(characters.data(), octets.data(), length * sizeof(wchar_t));
    // Assigning through c_str ends the text at the first zero among its characters.
    text = characters.c_str();
    octets = octets.subspan((length + size_t(1)) * sizeof(wchar_t));
    return true;
}

IXMLDOMDocument2Ptr LoadLanguageFile(const _bstr_t& path)
{
    CXMLLoaderImpl loader;
    loader.SetResolveExternals(true);
    return loader.LoadFromFile(path, false, CNullNamespaceManager());
}

std::vector<_bstr_t> ListLanguages(IXMLDOMDocument2* document)
{
    std::vector<_bstr_t> languageIds;
    for (const IXMLDOMNodePtr& id : SelectNodes(document, L"//languages/language/@lcid"))
        languageIds.push_back(GetNodeValue(id));
    return languageIds;
}

bool IsKeyInBraces(std::wstring_view text)
{
    // The shortest match is "{}", because one character cannot be both braces. Translate relies on
    // this when it subtracts 2 from the size.
    return text.starts_with(L'{') && text.ends_with(L'}');
}
}  // namespace

bool CLanguageSupportImpl::HasText(const _bstr_t& key) const
{
    const CAutoLock lock(m_section);
    // The map compares with std::less<>, so a view can be looked up without building a
    // std::wstring.
    return m_texts.contains(ToView(key));
}

_bstr_t CLanguageSupportImpl::GetText(const _bstr_t& key) const
{
    const CAutoLock lock(m_section);
    const auto found = m_texts.find(ToView(key));
    // With the default prefix, a missing key "TITLE" gives "##TITLE". The lookup adds nothing to
    // the map.
    return found == m_texts.end() ? m_missingTextPrefix + key : found->second;
}

_bstr_t CLanguageSupportImpl::GetErrorTextKey(WORD code) const
{
    // Code 5 gives the key "ERROR_TEXT_5".
    return L"ERROR_TEXT_" + CConversions::uint_to_bstr(code);
}

_bstr_t CLanguageSupportImpl::GetLanguage() const
{
    const CAutoLock lock(m_section);
    return m_language;
}

void CLanguageSupportImpl::Clear()
{
    const CAutoLock lock(m_section);
    m_texts.clear();
    // File and language are reset with the texts because the loaders compare them to decide
    // whether a load can be skipped. The prefix and the listed languages stay.
    m_file = L"";
    m_language = L"";
}

void CLanguageSupportImpl::SetMissingTextPrefix(const _bstr_t& prefix)
{
    const CAutoLock lock(m_section);
    m_missingTextPrefix = prefix;
}

void CLanguageSupportImpl::SetText(const _bstr_t& key, const _bstr_t& text)
{
    const CAutoLock lock(m_section);
    m_texts.insert_or_assign(std::wstring(ToView(key)), text);
}

void CLanguageSupportImpl::SetLanguageFromFile(const _bstr_t& path, const _bstr_t& languageId, bool keepTexts)
{
    const auto load = [&]
    {
        const CAutoLock lock(m_section);
        // Path and language must both match, since one XML file holds several languages. On a
        // match the texts stay as they are, whatever keepTexts says.
        if (ToView(path) == ToView(m_file) && ToView(languageId) == ToView(m_language)) return;

        ReadTexts(LoadLanguageFile(path), "CLanguageSupportImpl::SetLanguage", languageId, keepTexts);
        // Set after ReadTexts, whose call of Clear would wipe it. If loading throws, the new path
        // is not recorded.
        m_file = path;
    };
    Convert("CLanguageSupportImpl::SetLanguageFromFile", load);
}

bool CLanguageSupportImpl::ChooseLanguageFromFile(const _bstr_t& path,
                                                  const std::vector<_bstr_t>& languageIds)
{
    const CLocation here = "CLanguageSupportImpl::ChooseLanguageFromFile";
    const auto choose = [&]
    {
        const CAutoLock lock(m_section);
        const bool isInUse = ToView(path) == ToView(m_file);
        // For the file in use the list remembered from the last read is enough, so no document is
        // loaded yet.
        const IXMLDOMDocument2Ptr document = isInUse ? IXMLDOMDocument2Ptr() : LoadLanguageFile(path);
        // The order of languageIds decides, not that of the file: wanted 1031, 1033 and listed
        // 1033, 1036 gives 1033. The iterator points into languageIds and so outlives the
        // temporary list.
        const auto chosen =
            std::ranges::find_first_of(languageIds, isInUse ? m_listedLanguages : ListLanguages(document));
        // Thrown before anything is changed, so the present language stays in use.
        if (chosen == languageIds.end()) throw CBaseException(here, ErrorLanguageNotSupported);

        // Must be worked out before ReadTexts, which overwrites m_language.
        const bool changes = ToView(*chosen) != ToView(m_language);
        // Another file is read even if the language stays the same, because its texts may differ;
        // the result is then false.
        if (changes || !isInUse) ReadTexts(isInUse ? LoadLanguageFile(path) : document, here, *chosen, true);
        m_file = path;
        return changes;
    };
    return Convert(here, choose);
}

void CLanguageSupportImpl::SetLanguageFromString(const _bstr_t& xml, const _bstr_t& languageId,
                                                 bool keepTexts)
{
    const auto load = [&]
    {
        const CAutoLock lock(m_section);
        ReadTexts(CXMLLoaderImpl().LoadFromString(xml, false, CNullNamespaceManager()),
                  "CLanguageSupportImpl::SetLanguageFromString", languageId, keepTexts);
        // The texts no longer stem from the file loaded before, so its path must not stay
        // recorded.
        m_file = L"";
    };
    Convert("CLanguageSupportImpl::SetLanguageFromString", load);
}

// Works in two steps. The language element with the wanted lcid gives a code, then each locale
// element with that code gives its text to the key on its parent. If lcid 1033 has the code "en",
// a locale with code "en" below an entry with key "OK" sets the text of "OK".
void CLanguageSupportImpl::ReadTexts(IXMLDOMDocument2* document, const CLocation& here,
                                     const _bstr_t& languageId, bool keepTexts)
{
    const IXMLDOMNodePtr language =
        SelectNodeByAttribute(document, L"//languages/language", L"lcid", languageId);
    const IXMLDOMNodePtr code = language ? FindAttribute(language, L"code") : IXMLDOMNodePtr();
    // Checked before Clear, so an unknown language leaves the existing texts alone.
    if (!code) throw CBaseException(here, ErrorLanguageNotSupported, languageId);
    const _bstr_t languageCode = GetNodeValue(code);

    if (!keepTexts) Clear();
    for (const IXMLDOMNodePtr& locale : SelectNodes(document, L"//locale"))
    {
        if (ToView(CXMLUtilities::GetAttributeValue(locale, L"", L"code", false)) != ToView(languageCode))
            continue;
        IXMLDOMNodePtr entry;
        _com_util::CheckError(locale->get_parentNode(&entry));
        const IXMLDOMNodePtr key = FindAttribute(entry, L"key");
        if (!key) continue;
        // Replaces a text already there, so the last of several entries with one key wins, and
        // with keepTexts only keys missing from this document keep their old text. The leading ::
        // avoids the member GetText.
        SetText(GetNodeValue(key), ::GetText(locale));
    }
    // Has to follow Clear, which resets it, and is reached only once all texts are in.
    m_language = languageId;
    m_listedLanguages = ListLanguages(document);
}

// The file holds a language number, then keys and texts in turn, each with its length in front and
// a zero behind. It has a single language, so the path alone tells whether it is loaded.
void CLanguageSupportImpl::SetLanguageFromBinaryFile(const _bstr_t& path, bool keepTexts)
{
    const auto load = [&]
    {
        const CAutoLock lock(m_section);
        if (ToView(path) == ToView(m_file)) return;

        // Read before Clear, so a file that cannot be read costs no texts.
        const std::vector<BYTE> content = ReadWholeFile(path);
        if (!keepTexts) Clear();

        std::span<const BYTE> rest = content;
        DWORD language = 0;
        // The number becomes decimal text, 0x409 for example "1033". A file that ends right after
        // the number leaves m_language as it is.
        if (TakeNumber(rest, language) && !rest.empty()) m_language = CConversions::ulong_to_bstr(language);
        // The loop ends quietly at the first incomplete pair; a key without its text is dropped.
        _bstr_t key, text;
        while (TakeText(rest, key) && TakeText(rest, text)) SetText(key, text);
        m_file = path;
    };
    Convert("CLanguageSupportImpl::SetLanguageFromBinaryFile", load);
}

_bstr_t GetLanguageText(const _bstr_t& key)
{
    return GetLanguageSupport().GetText(key);
}

_bstr_t FormatLanguageText(const _bstr_t& key, const _bstr_t& argument)
{
    return CStringUtilities::Replace(GetLanguageText(key), L"{0}", argument);
}

void CTranslator::TranslateAttributeValues(IXMLDOMNode* node)
{
    if (!node) return;
    // The path starts at the root, so the node only tells which document is meant, not which part
    // of it.
    for (const IXMLDOMNodePtr& attribute : SelectNodes(node, L"//@*"))
    {
        const _bstr_t value = GetNodeValue(attribute);
        if (IsKeyInBraces(ToView(value)))
            _com_util::CheckError(attribute->put_nodeValue(_variant_t(Translate(value))));
    }
}

_bstr_t CTranslator::Translate(const _bstr_t& value)
{
    const std::wstring_view text = ToView(value);
    // "{OK}" has 4 characters, and the 2 from position 1 on give the key "OK". If that has no
    // text, the result is the prefixed key without braces.
    return IsKeyInBraces(text) ? GetLanguageText(ToBstr(text.substr(1, text.size() - 2))) : value;
}
