#include "framework/foundation/Conversions.h"

#include <cerrno>
#include <charconv>
#include <cwchar>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>

#include "framework/foundation/StringUtilities.h"

namespace
{
[[noreturn]] void ThrowEmpty()
{
    throw std::invalid_argument("Input is empty");
}
[[noreturn]] void ThrowFormat()
{
    throw std::runtime_error("Input format is not valid");
}
[[noreturn]] void ThrowRange()
{
    throw std::runtime_error("Value is out of range");
}

template <class... Format>
_bstr_t ToText(Format... valueAndFormat)
{
    char text[32];
    *std::to_chars(text, std::end(text) - 1, valueAndFormat...).ptr = 0;
    return text;
}

template <class Number>
Number ToInteger(const _bstr_t& text, int radix)
{
    constexpr bool IsUnsigned = std::is_unsigned_v<Number>;
    const std::wstring_view characters = ToView(text);
    if (characters.empty()) ThrowEmpty();
    if (IsUnsigned && characters.find(L'-') != characters.npos)
        ThrowFormat();  // wcstoul would wrap it around

    errno = 0;
    wchar_t* end = nullptr;
    const auto value = [&]
    {
        if constexpr (IsUnsigned)
            return wcstoul(characters.data(), &end, radix);
        else
            return wcstol(characters.data(), &end, radix);
    }();
    if (*end) ThrowFormat();
    if (errno == ERANGE || !std::in_range<Number>(value)) ThrowRange();
    return static_cast<Number>(value);
}

BYTE ToNibble(wchar_t digit)
{
    if (digit >= L'0' && digit <= L'9') return static_cast<BYTE>(digit - L'0');
    if (digit >= L'A' && digit <= L'F') return static_cast<BYTE>(digit - L'A' + 10);
    if (digit >= L'a' && digit <= L'f') return static_cast<BYTE>(digit - L'a' + 10);
    ThrowFormat();
}
}  // namespace

_bstr_t CConversions::bool_to_bstr(bool value)
{
    return value ? L"1" : L"0";
}
_bstr_t CConversions::variant_bool_to_bstr(VARIANT_BOOL value)
{
    return variant_bool_to_bool(value) ? L"VARIANT_TRUE" : L"VARIANT_FALSE";
}
_bstr_t CConversions::long_to_bstr(long value)
{
    return ToText(value);
}
_bstr_t CConversions::ulong_to_bstr(unsigned long value)
{
    return ToText(value);
}
_bstr_t CConversions::int_to_bstr(int value)
{
    return ToText(value);
}
_bstr_t CConversions::uint_to_bstr(unsigned value)
{
    return ToText(value);
}
_bstr_t CConversions::double_to_bstr(double value)
{
    return ToText(value, std::chars_format::general, 18);
}
_bstr_t CConversions::char_to_bstr(signed char value)
{
    return ToText(static_cast<int>(value));
}
_bstr_t CConversions::byte_to_bstr(BYTE value)
{
    return ToText(static_cast<int>(value));
}

_bstr_t CConversions::to_hex_string(const BYTE* data, size_t length)
{
    if (!data != !length) throw std::invalid_argument("Input values are inconsistent");

    std::wstring result;
    result.reserve(2 * length);
    for (size_t i = 0; i < length; i++)
    {
        constexpr wchar_t Digits[] = L"0123456789ABCDEF";
        result += Digits[data[i] >> 4];
        result += Digits[data[i] & 15];
    }
    return ToBstr(result);
}

long CConversions::to_long(const _bstr_t& text, int radix)
{
    return ToInteger<long>(text, radix);
}
int CConversions::to_int(const _bstr_t& text, int radix)
{
    return ToInteger<int>(text, radix);
}
short CConversions::to_short(const _bstr_t& text, int radix)
{
    return ToInteger<short>(text, radix);
}
signed char CConversions::to_char(const _bstr_t& text, int radix)
{
    return ToInteger<signed char>(text, radix);
}
unsigned long CConversions::to_ulong(const _bstr_t& text, int radix)
{
    return ToInteger<unsigned long>(text, radix);
}
unsigned CConversions::to_uint(const _bstr_t& text, int radix)
{
    return ToInteger<unsigned>(text, radix);
}
unsigned short CConversions::to_ushort(const _bstr_t& text, int radix)
{
    return ToInteger<unsigned short>(text, radix);
}
BYTE CConversions::to_byte(const _bstr_t& text, int radix)
{
    return ToInteger<BYTE>(text, radix);
}

double CConversions::to_double(const _bstr_t& text)
{
    if (ToView(text).empty()) ThrowEmpty();

    const _bstr_t trimmed = CStringUtilities::TrimLeft(text);
    std::string digits;
    for (wchar_t character : ToView(trimmed))
    {
        if (!wcschr(L"0123456789+-.eE", character)) ThrowFormat();  // also "nan" and "inf"
        digits += static_cast<char>(character);
    }
    if (digits.starts_with('+') && !digits.starts_with("+-")) digits.erase(0, 1);  // from_chars takes no "+"

    double value = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (end != digits.data() + digits.size() || error == std::errc::invalid_argument) ThrowFormat();
    if (error == std::errc::result_out_of_range) ThrowRange();
    return value;
}

bool CConversions::to_bool(const _bstr_t& text)
{
    const std::wstring_view characters = ToView(text);
    if (characters == L"1" || characters == L"true") return true;
    if (characters.empty() || characters == L"0" || characters == L"false") return false;
    ThrowFormat();
}

std::vector<BYTE> CConversions::to_byte_array(const _bstr_t& text, bool ignoreBlanks)
{
    const _bstr_t source = ignoreBlanks ? RemoveBlanks(text) : text;
    const std::wstring_view digits = ToView(source);
    if (digits.size() % 2) throw std::invalid_argument("Invalid argument at CConversions::to_byte_array");

    std::vector<BYTE> result(digits.size() / 2);
    for (size_t i = 0; i < result.size(); i++)
        result[i] = static_cast<BYTE>(ToNibble(digits[2 * i]) << 4 | ToNibble(digits[2 * i + 1]));
    return result;
}

_bstr_t CConversions::RemoveBlanks(const _bstr_t& text)
{
    std::wstring result(ToView(text));
    std::erase(result, L' ');
    return ToBstr(result);
}
