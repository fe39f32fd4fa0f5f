#pragma once

#include <optional>
#include <span>
#include <stdexcept>
#include <string_view>
#include <vector>

#include "DeviceModel/capabilities/StringHelper.h"

// What a line of a capabilities file sets.
struct CffValue
{
    DWORD number = 0;
    DWORD secondNumber = 0;
    _bstr_t text;
};

// A key of a section, and how the value is taken from its line "key=value". A line matches the first key with
// which it begins. Reading answers false where there is no value, and throws a std::exception for one that is
// no such value.
struct CffKey
{
    std::wstring_view name;
    bool (*read)(std::wstring_view line, CffValue& value);
};

template <class Number, bool (*get)(std::wstring_view, Number&)>
bool ReadNumber(std::wstring_view line, CffValue& value)
{
    Number number = 0;
    const bool isThere = get(line, number);
    if (isThere) value.number = number;
    return isThere;
}

constexpr auto ReadUInt8 = ReadNumber<BYTE, CStringHelper::GetUInt8>;
constexpr auto ReadUInt16 = ReadNumber<WORD, CStringHelper::GetUInt16>;
constexpr auto ReadUInt32 = ReadNumber<DWORD, CStringHelper::GetUInt32>;
constexpr auto ReadFlag = ReadNumber<bool, CStringHelper::GetBool>;

bool ReadText(std::wstring_view line, CffValue& value);         // without the quotes around it
bool ReadRawText(std::wstring_view line, CffValue& value);      // as it is written
bool ReadFmsFeatures(std::wstring_view line, CffValue& value);  // both numbers

using KeywordConverter = std::optional<DWORD> (*)(std::wstring_view keyword);

// Adds up the keywords of "A+B". An unknown one counts as 0, or ends it with false.
bool AddKeywords(std::wstring_view text, KeywordConverter convert, bool skipsUnknown, DWORD& sum);

template <KeywordConverter convert, class Number = BYTE>
bool ReadKeywords(std::wstring_view line, CffValue& value)
{
    std::wstring_view key, text;
    if (!CStringHelper::SplitAt(line, L"=", key, text)) return false;
    AddKeywords(text, convert, true, value.number);
    value.number = static_cast<Number>(value.number);
    return true;
}

// Keywords, or the number itself.
template <KeywordConverter convert, class Number = BYTE,
          bool (*get)(std::wstring_view, Number&) = CStringHelper::GetUInt8>
bool ReadKeywordsOrNumber(std::wstring_view line, CffValue& value)
{
    std::wstring_view key, text;
    if (!CStringHelper::SplitAt(line, L"=", key, text)) return false;
    const bool areKnown = AddKeywords(text, convert, false, value.number);
    value.number = static_cast<Number>(value.number);
    return areKnown || ReadNumber<Number, get>(line, value);
}

// The lines under a header. Each kind of section derives from it and brings its header and its keys.
class CCffSection
{
public:
    bool ParseLine(std::wstring_view line);  // false: the section does not take this line

    // What the file says under a key of this section; 0 or an empty text where it says nothing.
    DWORD GetNumber(std::wstring_view key) const { return GetValue(key).number; }
    DWORD GetSecondNumber(std::wstring_view key) const { return GetValue(key).secondNumber; }
    _bstr_t GetText(std::wstring_view key) const { return GetValue(key).text; }

protected:
    enum class BadValues
    {
        EndReading,
        AreSkipped,
    };

    CCffSection(std::wstring_view header, std::span<const CffKey> keys,
                BadValues badValues = BadValues::EndReading);

    virtual bool ParseHeader(std::wstring_view) { return true; }

private:
    const CffValue& GetValue(std::wstring_view key) const;

    std::wstring_view m_header;  // its beginning
    std::span<const CffKey> m_keys;
    BadValues m_badValues;
    std::vector<CffValue> m_values;  // in the order of the keys
};

// The words around the number in a header such as "[SM VFD 1]".
struct CffHeader
{
    std::wstring_view opening;
    std::wstring_view closing;

    std::optional<BYTE> FindNumber(std::wstring_view line) const;  // nothing where the line is no such header
};

// A section of which a file can have several.
template <const CffHeader& Header>
class CNumberedCffSection : public CCffSection
{
public:
    static std::optional<BYTE> FindId(std::wstring_view line) { return Header.FindNumber(line); }
    WORD GetKey() const { return m_number; }  // under which it is found among its kind

protected:
    explicit CNumberedCffSection(std::span<const CffKey> keys, BadValues badValues = BadValues::EndReading)
        : CCffSection(Header.opening, keys, badValues)
    {
    }

    bool ParseHeader(std::wstring_view line) override
    {
        const std::optional<BYTE> number = FindId(line);
        if (!number) throw std::runtime_error("The header is not complete.");
        m_number = *number;
        return true;
    }

private:
    BYTE m_number = 0;
};
