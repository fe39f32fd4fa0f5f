/*
 * Turns the lines of a section into stored values. ParseLine first tests for the section's header,
 * then finds the key that the line begins with and lets that key's reader fill the value in the
 * same position. The getters later look values up by key name.
 */
#include "DeviceModel/capabilities/CffSection.h"

#include <algorithm>

#include "DeviceModel/capabilities/CffKeywords.h"
#include "DeviceModel/capabilities/StringUtilitiesTmp.h"
#include "framework/foundation/StringUtilities.h"

bool ReadText(std::wstring_view line, CffValue& value)
{
    std::wstring_view text;
    if (!CStringHelper::GetString(line, text)) return false;
    value.text = ToBstr(text);
    return true;
}

bool ReadRawText(std::wstring_view line, CffValue& value)
{
    std::wstring_view key, text;
    if (!CStringHelper::SplitAt(line, L"=", key, text)) return false;
    value.text = ToBstr(text);
    return true;
}

// "K=READ+WRITE,STATUS" gives 0x00300000 and 0x40000000; without a comma the second number is 0.
bool ReadFmsFeatures(std::wstring_view line, CffValue& value)
{
    std::wstring_view key, text;
    if (!CStringHelper::SplitAt(line, L"=", key, text)) return false;

    const auto read = [](std::wstring_view part, DWORD& number)
    {
        // The getter expects a whole "key=value" line, hence the equals sign put in front.
        if (!AddKeywords(part, FmsFeaturesFromString, false, number))
            CStringHelper::GetUInt32(L"=" + std::wstring(part), number);
    };
    const size_t comma = text.find(L',');
    value = {};
    read(text.substr(0, comma), value.number);
    if (comma != text.npos) read(text.substr(comma + 1), value.secondNumber);
    return true;
}

bool AddKeywords(std::wstring_view text, KeywordConverter convert, bool skipsUnknown, DWORD& sum)
{
    for (const std::wstring_view keyword : CStringUtilitiesTmp::Split(text, L"+"))
    {
        const std::optional<DWORD> number = convert(CStringUtilitiesTmp::Trim(keyword));
        if (!number && !skipsUnknown) return false;
        sum += number.value_or(0);
    }
    return true;
}

CCffSection::CCffSection(std::wstring_view header, std::span<const CffKey> keys, BadValues badValues)
    : m_header(header), m_keys(keys), m_badValues(badValues), m_values(keys.size())
{
}

bool CCffSection::ParseLine(std::wstring_view line)
{
    if (CStringUtilitiesTmp::BeginsWith(line, m_header)) return ParseHeader(line);

    // Only the beginning is compared, so where one key is the start of another, the longer one
    // must come first in the table.
    const auto key = std::ranges::find_if(
        m_keys, [&](const CffKey& row)
        { return CStringUtilitiesTmp::IsEqual(line.substr(0, row.name.size()), row.name, true); });
    if (key == m_keys.end()) return false;
    try
    {
        return key->read(line, m_values[key - m_keys.begin()]);
    }
    catch (const std::exception&)
    {
        // Rethrowing ends the reading of the file; otherwise the line merely counts as not taken.
        if (m_badValues == BadValues::EndReading) throw;
        return false;
    }
}

const CffValue& CCffSection::GetValue(std::wstring_view key) const
{
    // A key missing from the table gives an index past the end, for which at() throws.
    return m_values.at(std::ranges::find(m_keys, key, &CffKey::name) - m_keys.begin());
}

std::optional<BYTE> CffHeader::FindNumber(std::wstring_view line) const
{
    std::wstring_view before, rest, number, after;
    // Both words must occur, the closing one after the opening one.
    if (!CStringHelper::SplitAt(line, opening, before, rest) ||
        !CStringHelper::SplitAt(rest, closing, number, after))
        return std::nullopt;

    BYTE result = 0;
    CStringHelper::GetUInt8(L"=" + std::wstring(CStringUtilitiesTmp::Trim(number)), result);
    return result;
}
