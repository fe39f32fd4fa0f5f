/*
 * Decides which texts a number field accepts, from the value type and a printf-like edit format.
 * Both setters choose a pattern; Match takes the text apart with a CScanner and counts its digits,
 * and Matches compares these counts, or the length of the text, with the limits. IsValid judges a
 * finished text, while MayInsert judges one keystroke and is more lenient, so that a text can pass
 * through invalid stages. A setter that is given something unknown leaves the format as it was.
 */
#include "online_ui/controls/NumberFormat.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <optional>
#include <string>

namespace
{
constexpr std::wstring_view DecimalDigits = L"0123456789";
constexpr std::wstring_view HexadecimalDigits = L"0123456789ABCDEFabcdef";
constexpr std::wstring_view Marks = L",.-";
constexpr size_t MaximumExponentDigits = 3;

struct ValueTypeRow
{
    std::wstring_view name;
    NumberPattern pattern;
    // In characters, with the sign: "-128" needs 4. It limits the length and not the value, so
    // "999" passes for EUInt8.
    size_t maximumLength;
};

constexpr ValueTypeRow ValueTypes[] = {
    {L"EUInt8",  NumberPattern::Unsigned, 3  },
    {L"EUInt16", NumberPattern::Unsigned, 5  },
    {L"EUInt24", NumberPattern::Unsigned, 8  },
    {L"EUInt32", NumberPattern::Unsigned, 10 },
    {L"EInt8",   NumberPattern::Signed,   4  },
    {L"EInt16",  NumberPattern::Signed,   6  },
    {L"EInt24",  NumberPattern::Signed,   8  },
    {L"EInt32",  NumberPattern::Signed,   11 },
    {L"EFloat",  NumberPattern::Floating, 40 },
    {L"EDouble", NumberPattern::Floating, 310},
};

// Takes a text apart from its front.
class CScanner
{
public:
    // Scanners are passed by value, so a function can try a pattern without using up its caller's
    // text.
    explicit CScanner(std::wstring_view text) : m_rest(text) {}

    bool IsAtEnd() const { return m_rest.empty(); }

    bool TakeOneOf(std::wstring_view characters)
    {
        if (IsAtEnd() || characters.find(m_rest.front()) == characters.npos) return false;
        m_rest.remove_prefix(1);
        return true;
    }

    std::wstring_view TakeDigits(std::wstring_view digits = DecimalDigits)
    {
        // When only digits are left, the search gives npos and substr takes the whole rest.
        const std::wstring_view taken = m_rest.substr(0, m_rest.find_first_not_of(digits));
        m_rest.remove_prefix(taken.size());
        return taken;
    }

private:
    std::wstring_view m_rest;
};

struct DigitCount
{
    size_t whole = 0;
    size_t fraction = 0;
};

DigitCount TakeMantissa(CScanner& scanner)
{
    const size_t whole = scanner.TakeDigits().size();
    // The whole digits must be taken first. "1." gives 1 and 0, ".5" gives 0 and 1.
    return {whole, scanner.TakeOneOf(L".") ? scanner.TakeDigits().size() : 0};
}

std::optional<DigitCount> MatchInteger(CScanner scanner, std::wstring_view digits = DecimalDigits)
{
    const size_t count = scanner.TakeDigits(digits).size();
    if (!count || !scanner.IsAtEnd()) return {};
    return DigitCount{count};
}

std::optional<DigitCount> MatchSigned(CScanner scanner)
{
    scanner.TakeOneOf(L"-");
    return MatchInteger(scanner);
}

std::optional<DigitCount> MatchFloating(std::wstring_view text)
{
    // Whatever stands before the first digit is skipped, also a sign, and what follows the
    // mantissa is not looked at.
    const size_t first = text.find_first_of(DecimalDigits);
    if (first == text.npos) return {};
    CScanner scanner(text.substr(first));
    return TakeMantissa(scanner);
}

std::optional<DigitCount> MatchFixedPoint(CScanner scanner)
{
    scanner.TakeOneOf(L"-");
    const DigitCount mantissa = TakeMantissa(scanner);
    // Even an empty text or a lone "-" gets through here, with no digits; IsValid turns them down
    // later.
    if (scanner.IsAtEnd()) return mantissa;

    const std::optional<DigitCount> exponent = scanner.TakeOneOf(L"eE") ? MatchSigned(scanner) : std::nullopt;
    // "1.5e-12" passes; "1e" has no digit in its exponent and "1e1000" has too many.
    if (!exponent || exponent->whole > MaximumExponentDigits) return {};
    return mantissa;
}

std::optional<DigitCount> MatchHexadecimal(CScanner scanner)
{
    scanner.TakeOneOf(L"#");
    CScanner afterPrefix = scanner;
    afterPrefix.TakeDigits();
    // With "0x1F" the copy takes "0" and "x", and the two digits after them are counted. With "1F"
    // it finds no x, so the untouched scanner is used and the leading 1 is not lost.
    return MatchInteger(afterPrefix.TakeOneOf(L"xX") ? afterPrefix : scanner, HexadecimalDigits);
}

std::optional<DigitCount> Match(NumberPattern pattern, std::wstring_view text)
{
    switch (pattern)
    {
    case NumberPattern::Unsigned:
        return MatchInteger(CScanner(text));
    case NumberPattern::Signed:
        return MatchSigned(CScanner(text));
    case NumberPattern::Floating:
        return MatchFloating(text);
    case NumberPattern::FixedPoint:
        return MatchFixedPoint(CScanner(text));
    case NumberPattern::Hexadecimal:
        return MatchHexadecimal(CScanner(text));
    default:
        // Before a type or format is set, the length limit of 0 leaves only the empty text.
        return DigitCount{};
    }
}

bool Fits(size_t digits, size_t width)
{
    return !width || digits <= width;
}

void ReadWidth(std::wstring_view digits, size_t& width)
{
    // A format without a width, such as "%d", keeps the width that was there.
    if (!digits.empty()) width = CConversions::to_uint(ToBstr(digits), 10);
}

// What stands there between two marks.
std::wstring_view GetPieceAt(std::wstring_view text, size_t position)
{
    // The character at the position must not itself be a mark. Without a mark before it, npos + 1
    // wraps to 0; without one after it, substr stops at the end. In "1,25" position 3 gives "25".
    const size_t start = text.find_last_of(Marks, position) + 1;
    return text.substr(start, text.find_first_of(Marks, position) - start);
}

// NAN for a text that is no number.
double GetMagnitude(std::wstring_view text)
{
    if (text.empty()) return NAN;
    return GuardResult<double>("GetMagnitude", NAN,
                               [&] { return std::abs(CConversions::to_double(ToBstr(text))); });
}
}  // namespace

void CNumberFormat::SetValueType(std::wstring_view type)
{
    const auto row = std::ranges::find(ValueTypes, type, &ValueTypeRow::name);
    if (row == std::end(ValueTypes)) return;

    // The value class outlasts a later edit format: MayInsert needs it to decide about an
    // exponent.
    m_pattern = m_valueClass = row->pattern;
    m_maximumLength = row->maximumLength;
}

void CNumberFormat::SetEditFormat(std::wstring_view format)
{
    CScanner scanner(format);
    if (!scanner.TakeOneOf(L"%")) return;
    const bool hasPrefix = scanner.TakeOneOf(L"#");
    const std::wstring_view width = scanner.TakeDigits();
    const bool hasPoint = scanner.TakeOneOf(L".");
    const std::wstring_view precision = scanner.TakeDigits();
    // The whole format is checked before a member changes. "%5.f" is refused, since its point has
    // no precision.
    if (!scanner.TakeOneOf(L"fdxX") || !scanner.IsAtEnd() || (hasPoint && precision.empty())) return;

    const wchar_t letter = format.back();
    if (letter == L'f' && !hasPrefix)
    {
        // The width counts the digits before the point, unlike that of printf: "%6.2f" accepts
        // "123456.78".
        ReadWidth(width, m_fixedPointWidth);
        ReadWidth(precision, m_precision);
        m_kind = Kind::FixedPoint;
        m_pattern = NumberPattern::FixedPoint;
    }
    else if (letter == L'd' && !hasPrefix && !hasPoint)
    {
        ReadWidth(width, m_integerWidth);
        m_kind = Kind::Decimal;
        m_pattern = NumberPattern::Signed;
    }
    else if ((letter == L'x' || letter == L'X') && !hasPoint)
    {
        ReadWidth(width, m_integerWidth);
        m_kind = Kind::Hexadecimal;
        m_pattern = NumberPattern::Hexadecimal;
    }
}

bool CNumberFormat::IsValid(std::wstring_view text) const
{
    // A comparison with NAN is false, so an empty text or a lone sign is invalid in a fixed-point
    // field. "1e39" matches the pattern but exceeds FLT_MAX.
    return Matches(text) && (m_kind != Kind::FixedPoint || GetMagnitude(text) <= FLT_MAX);
}

bool CNumberFormat::MayInsert(std::wstring_view text, size_t position, wchar_t character) const
{
    if (Marks.find(character) != Marks.npos) return true;  // without it, "2,5" would be 25
    const bool isFloating = m_valueClass == NumberPattern::Floating;
    if ((character == L'e' || character == L'E') && isFloating && text.find_first_of(L"eE") == text.npos)
        return true;

    std::wstring result(text);
    result.insert(position, 1, character);
    // A text that does not convert gives NAN and is not too large; the pattern decides about it.
    const bool isTooLarge =
        !IsHexadecimal() && GetMagnitude(result) > FLT_MAX;  // "1E99" has no exponent there
    if (isTooLarge) return false;

    const bool isSpoilt = !Match(m_pattern, text);  // the digits beside a mark are still shown
    // Once a mark has spoilt the text, only the piece around the new digit has to match: in an
    // integer field "2,5" may become "2,50". A text that is merely too long is not spoilt, so it
    // takes no further digit.
    return Matches(result) || (isSpoilt && Matches(GetPieceAt(result, position)));
}

bool CNumberFormat::Matches(std::wstring_view text) const
{
    const std::optional<DigitCount> digits = Match(m_pattern, text);
    if (!digits) return false;
    if (m_kind == Kind::None) return text.size() <= m_maximumLength;
    // Here only digits count: "%3d" accepts "-123".
    if (m_kind != Kind::FixedPoint) return Fits(digits->whole, m_integerWidth);
    return Fits(digits->whole, m_fixedPointWidth) && Fits(digits->fraction, m_precision);
}
