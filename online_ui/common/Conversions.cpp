/*
 * Converts between decimal text and whole numbers. ToNumber is strict and throws unless the whole
 * trimmed text is a number that fits, while BstrToLong takes what it can read and does not throw.
 */
#include "online_ui/common/Conversions.h"

#include <charconv>
#include <cwchar>
#include <stdexcept>
#include <string>

#include "framework/foundation/StringUtilities.h"

namespace
{
template <class Number>
Number ToNumber(const _bstr_t& text)
{
    const _bstr_t trimmed = CStringUtilities::Trim(text);
    if (ToView(trimmed).empty()) throw std::invalid_argument("Input is empty");

    std::string digits;
    // Characters beyond ASCII become a question mark, which fails below. Merely cut to a byte,
    // U+0131 would pass as the digit 1.
    for (wchar_t character : ToView(trimmed)) digits += character < 0x80 ? static_cast<char>(character) : '?';
    // "+-5" keeps its plus and so fails, instead of being read as -5.
    if (digits.starts_with('+') && !digits.starts_with("+-")) digits.erase(0, 1);  // from_chars takes no "+"

    Number value = 0;
    const char* const last = digits.data() + digits.size();
    const auto [end, error] = std::from_chars(digits.data(), last, value);
    // Stopping early is a failure too, as with "12a"; so is "-1" for an unsigned number.
    if (end != last || error != std::errc()) throw std::runtime_error("Input format is not valid");
    return value;
}
}  // namespace

long BstrToLong(const _bstr_t& text)
{
    // "12 V" gives 12, and "4294967295" gives -1, with all bits set.
    return text.length() ? static_cast<long>(wcstoul(text, nullptr, 10)) : 0;
}

long long StringToInt64(const _bstr_t& text)
{
    return ToNumber<long long>(text);
}

unsigned long long StringToUInt64(const _bstr_t& text)
{
    return ToNumber<unsigned long long>(text);
}

_bstr_t Int64ToString(long long value)
{
    return ToBstr(std::to_wstring(value));
}

_bstr_t UInt64ToString(unsigned long long value)
{
    return ToBstr(std::to_wstring(value));
}
