#pragma once

#include <string>
#include <string_view>
#include <vector>

// The text handling of the capabilities file. Nothing is copied that need not be: most results are parts of
// the text that was passed in.
class CStringUtilitiesTmp
{
public:
    static bool IsWhiteSpace(wchar_t character);  // tab, line feed, carriage return and blank
    static bool IsEqual(std::wstring_view a, std::wstring_view b, bool ignoreCase);
    static std::wstring_view TrimLeft(std::wstring_view text);
    static std::wstring_view TrimRight(std::wstring_view text);
    static std::wstring_view Trim(std::wstring_view text);
    static std::wstring ToUpper(std::wstring_view text);
    static std::wstring ToLower(std::wstring_view text);
    static bool BeginsWith(std::wstring_view text, std::wstring_view prefix);
    static bool Contains(std::wstring_view text, std::wstring_view part, bool ignoreCase = false);
    static std::wstring ReplaceFirst(std::wstring_view text, std::wstring_view what, std::wstring_view with);
    static std::wstring_view Substring(std::wstring_view text, size_t start,
                                       size_t count);  // all of them or none
    static std::vector<std::wstring_view> Split(std::wstring_view text,
                                                std::wstring_view delimiters);  // no empty ones
};
