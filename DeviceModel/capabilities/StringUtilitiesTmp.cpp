#include "DeviceModel/capabilities/StringUtilitiesTmp.h"

#include <algorithm>

#include "DeviceModel/capabilities/StringHelper.h"

bool CStringUtilitiesTmp::IsWhiteSpace(wchar_t character)
{
    return character == L'\t' || character == L'\n' || character == L'\r' || character == L' ';
}

bool CStringUtilitiesTmp::IsEqual(std::wstring_view a, std::wstring_view b, bool ignoreCase)
{
    return a.size() == b.size() && CStringHelper::Compare(a, b, ignoreCase) == 0;
}

std::wstring_view CStringUtilitiesTmp::TrimLeft(std::wstring_view text)
{
    while (!text.empty() && IsWhiteSpace(text.front())) text.remove_prefix(1);
    return text;
}

std::wstring_view CStringUtilitiesTmp::TrimRight(std::wstring_view text)
{
    while (!text.empty() && IsWhiteSpace(text.back())) text.remove_suffix(1);
    return text;
}

std::wstring_view CStringUtilitiesTmp::Trim(std::wstring_view text)
{
    return TrimLeft(TrimRight(text));
}

std::wstring CStringUtilitiesTmp::ToUpper(std::wstring_view text)
{
    std::wstring result(text);
    CharUpperBuffW(result.data(), static_cast<DWORD>(result.size()));
    return result;
}

std::wstring CStringUtilitiesTmp::ToLower(std::wstring_view text)
{
    std::wstring result(text);
    CharLowerBuffW(result.data(), static_cast<DWORD>(result.size()));
    return result;
}

bool CStringUtilitiesTmp::BeginsWith(std::wstring_view text, std::wstring_view prefix)
{
    return text.starts_with(prefix);
}

bool CStringUtilitiesTmp::Contains(std::wstring_view text, std::wstring_view part, bool ignoreCase)
{
    if (ignoreCase) return Contains(ToLower(text), ToLower(part));
    return text.find(part) != text.npos;
}

std::wstring CStringUtilitiesTmp::ReplaceFirst(std::wstring_view text, std::wstring_view what,
                                               std::wstring_view with)
{
    std::wstring result(text);
    const size_t position = result.find(what);
    if (position != result.npos) result.replace(position, what.size(), with);
    return result;
}

std::wstring_view CStringUtilitiesTmp::Substring(std::wstring_view text, size_t start, size_t count)
{
    if (start > text.size() || count > text.size() - start) return {};
    return text.substr(start, count);
}

std::vector<std::wstring_view> CStringUtilitiesTmp::Split(std::wstring_view text,
                                                          std::wstring_view delimiters)
{
    std::vector<std::wstring_view> result;
    for (size_t start = 0; (start = text.find_first_not_of(delimiters, start)) != text.npos;)
    {
        const size_t end = std::min(text.find_first_of(delimiters, start), text.size());
        result.push_back(text.substr(start, end - start));
        start = end;
    }
    return result;
}
