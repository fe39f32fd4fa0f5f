#pragma once

#include "platform/com/Com.h"

#include <string_view>

enum class NumberPattern
{
    Any,
    Unsigned,
    Signed,
    Floating,     // any text with a digit in it, so that "1." and "2e" can be typed
    FixedPoint,   // "-1.5e3", and any part of it that may be left out
    Hexadecimal,  // "1F", "0x1F"
};

// What a number may look like in a field. Its limits are the validator's.
class CNumberFormat
{
public:
    // The later one gives the pattern; one that is not known changes nothing. Before the first, only the
    // empty text is valid.
    void SetValueType(std::wstring_view type);     // "EUInt8"
    void SetEditFormat(std::wstring_view format);  // "%6.2f", "%d", "%#4x"

    bool IsHexadecimal() const { return m_kind == Kind::Hexadecimal; }
    bool IsValid(std::wstring_view text) const;

    // Whether this character may go in at this position, also on the way to a valid text. A separator or a
    // sign always may, and can make the text invalid.
    bool MayInsert(std::wstring_view text, size_t position, wchar_t character) const;

private:
    enum class Kind
    {
        None,
        FixedPoint,
        Decimal,
        Hexadecimal,
    };

    bool Matches(std::wstring_view text) const;

    NumberPattern m_pattern = NumberPattern::Any;

    // Of the value type.
    NumberPattern m_valueClass = NumberPattern::Any;
    size_t m_maximumLength = 0;

    // Of the edit format, in digits; 0 is any number of them.
    Kind m_kind = Kind::None;
    size_t m_integerWidth = 0;
    size_t m_fixedPointWidth = 0;
    size_t m_precision = 0;
};
