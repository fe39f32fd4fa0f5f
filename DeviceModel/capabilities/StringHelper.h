#pragma once

#include <string_view>

#include "platform/com/Com.h"

// The value of a line "key=value". A line without "=" gives false and leaves the value; a value that is no
// such number, or does not fit, throws a std::exception. Numbers are decimal, and hexadecimal with "0x".
class CStringHelper
{
public:
    static int Compare(std::wstring_view a, std::wstring_view b, bool ignoreCase);  // below 0, 0, above 0
    static bool SplitAt(std::wstring_view text, std::wstring_view separator, std::wstring_view& before,
                        std::wstring_view& after);
    static bool GetBool(std::wstring_view line, bool& value);
    static bool GetUInt8(std::wstring_view line, BYTE& value);
    static bool GetUInt16(std::wstring_view line, WORD& value);
    static bool GetUInt32(std::wstring_view line, DWORD& value);
    static void StripQuotes(std::wstring_view& text);
    static bool GetString(std::wstring_view line, std::wstring_view& value);  // without the quotes around it
};
