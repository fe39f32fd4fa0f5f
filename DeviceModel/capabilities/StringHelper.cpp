#include "DeviceModel/capabilities/StringHelper.h"

#include "DeviceModel/capabilities/StringUtilitiesTmp.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/StringUtilities.h"

namespace
{
template <class Number>
bool GetNumber(std::wstring_view line, Number (*convert)(const _bstr_t& text, int radix), Number& value)
{
    std::wstring_view key, text;
    if (!CStringHelper::SplitAt(line, L"=", key, text)) return false;
    value = convert(ToBstr(text), CStringUtilitiesTmp::Contains(text, L"0x", true) ? 16 : 10);
    return true;
}
}  // namespace

int CStringHelper::Compare(std::wstring_view a, std::wstring_view b, bool ignoreCase)
{
    if (a.empty() || b.empty()) return b.empty() - a.empty();
    return CompareStringOrdinal(a.data(), static_cast<int>(a.size()), b.data(), static_cast<int>(b.size()),
                                ignoreCase) -
           CSTR_EQUAL;
}

bool CStringHelper::SplitAt(std::wstring_view text, std::wstring_view separator, std::wstring_view& before,
                            std::wstring_view& after)
{
    const size_t position = text.find(separator);
    if (position == text.npos) return false;
    before = text.substr(0, position);
    after = text.substr(position + separator.size());
    return true;
}

bool CStringHelper::GetBool(std::wstring_view line, bool& value)
{
    std::wstring_view key, text;
    if (!SplitAt(line, L"=", key, text)) return false;

    const std::wstring word = CStringUtilitiesTmp::ToLower(text);
    value = word == L"0xff" || word == L"255" || (word != L"0x00" && CConversions::to_bool(ToBstr(word)));
    return true;
}

bool CStringHelper::GetUInt8(std::wstring_view line, BYTE& value)
{
    return GetNumber(line, CConversions::to_byte, value);
}

bool CStringHelper::GetUInt16(std::wstring_view line, WORD& value)
{
    return GetNumber(line, CConversions::to_ushort, value);
}

bool CStringHelper::GetUInt32(std::wstring_view line, DWORD& value)
{
    return GetNumber(line, CConversions::to_ulong, value);
}

void CStringHelper::StripQuotes(std::wstring_view& text)
{
    if (text.starts_with(L'"')) text.remove_prefix(1);
    if (text.ends_with(L'"')) text.remove_suffix(1);
}

bool CStringHelper::GetString(std::wstring_view line, std::wstring_view& value)
{
    std::wstring_view key;
    if (!SplitAt(line, L"=", key, value)) return false;
    StripQuotes(value);
    return true;
}
