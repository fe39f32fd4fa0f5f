#include "framework/foundation/TextFormatter.h"

#include <algorithm>
#include <cfloat>
#include <charconv>
#include <climits>
#include <string>

#include "framework/foundation/StringUtilities.h"

namespace
{
constexpr int MaximumSize = 200;  // of width and precision, whatever a text asks for

template <class... Format>
std::wstring Print(Format... valueAndFormat)
{
    char text[DBL_MAX_10_EXP + MaximumSize + 10];
    return {std::begin(text), std::to_chars(std::begin(text), std::end(text), valueAndFormat...).ptr};
}

class CPlaceholder
{
public:
    explicit CPlaceholder(std::wstring_view text)  // begins with the "%"
    {
        const size_t kind = text.find_first_not_of(L"-+#0123456789.hlI", 1);
        if (kind == text.npos || std::wstring_view(L"sdiuxXfeEgG").find(text[kind]) == text.npos) return;

        const size_t width = std::min(text.find_first_not_of(L"-+#0", 1), kind);
        m_flags = text.substr(1, width - 1);
        size_t next = width;
        m_width = ReadNumber(text, next);
        if (text[next] == L'.') m_precision = ReadNumber(text, ++next);
        const std::wstring_view size = text.substr(next, kind - next);
        if (size != L"" && size != L"h" && size != L"l" && size != L"ll" && size != L"I64") return;

        m_kind = text[kind];
        m_length = kind + 1;
    }

    size_t GetLength() const { return m_length; }  // 0: the text only looked like a placeholder

    std::wstring Fill(const CTextArgument& argument) const
    {
        return std::visit([this](const auto& value) { return Format(value); }, argument.Get());
    }

private:
    static int ReadNumber(std::wstring_view text, size_t& position)
    {
        int number = 0;
        for (; text[position] >= L'0' && text[position] <= L'9'; position++)
            number = std::min(number * 10 + text[position] - L'0', MaximumSize);
        return number;
    }

    bool Has(wchar_t flag) const { return m_flags.find(flag) != m_flags.npos; }
    bool IsOneOf(std::wstring_view kinds) const { return kinds.find(m_kind) != kinds.npos; }
    bool IsHexadecimal() const { return IsOneOf(L"xX"); }

    std::wstring Format(const _bstr_t& text) const
    {
        const bool cut = m_kind == L's' && m_precision >= 0;
        return Pad({}, std::wstring(ToView(text).substr(0, cut ? m_precision : std::wstring_view::npos)),
                   L' ');
    }

    std::wstring Format(long long value) const
    {
        if (!IsHexadecimal()) return FormatInteger(Print(value));
        return Format(value >= INT_MIN && value < 0 ? static_cast<unsigned>(value)
                                                    : static_cast<unsigned long long>(value));
    }

    std::wstring Format(unsigned long long value) const
    {
        return FormatInteger(IsHexadecimal() ? Print(value, 16) : Print(value));
    }

    std::wstring Format(double value) const
    {
        if (!IsOneOf(L"feEgG")) return FormatNumber(Print(value), false);

        const auto notation = m_kind == L'f'   ? std::chars_format::fixed
                              : IsOneOf(L"eE") ? std::chars_format::scientific
                                               : std::chars_format::general;
        return FormatNumber(Print(value, notation, m_precision < 0 ? 6 : m_precision), Has(L'0'));
    }

    std::wstring FormatInteger(std::wstring digits) const
    {
        if (!IsOneOf(L"diuxX")) return FormatNumber(digits, false);

        const size_t sign = digits.starts_with(L'-');
        const size_t count = digits.size() - sign;
        const size_t wanted = std::max(m_precision, 0);
        if (count < wanted) digits.insert(sign, wanted - count, L'0');
        return FormatNumber(digits, Has(L'0') && m_precision < 0);
    }

    std::wstring FormatNumber(std::wstring digits, bool zeros) const
    {
        std::wstring front;
        if (digits.starts_with(L'-'))
        {
            front += L'-';
            digits.erase(0, 1);
        }
        else if (Has(L'+'))
            front += L'+';
        const bool isZero = digits.find_first_not_of(L'0') == digits.npos;
        if (IsHexadecimal() && Has(L'#') && !isZero) front += {L'0', m_kind};
        if (IsOneOf(L"XEG"))
            std::ranges::transform(digits, digits.begin(),
                                   [](wchar_t c) { return c >= L'a' ? c - L'a' + L'A' : c; });
        return Pad(front, digits, zeros ? L'0' : L' ');
    }

    std::wstring Pad(const std::wstring& front, const std::wstring& text, wchar_t filler) const
    {
        const size_t length = front.size() + text.size();
        const std::wstring padding(std::max<size_t>(m_width, length) - length, filler);
        if (Has(L'-')) return front + text + std::wstring(padding.size(), L' ');
        return filler == L'0' ? front + padding + text : padding + front + text;
    }

    std::wstring_view m_flags;
    int m_width = 0;
    int m_precision = -1;
    wchar_t m_kind = 0;
    size_t m_length = 0;
};
}  // namespace

_bstr_t FormatText(const _bstr_t& pattern, std::initializer_list<CTextArgument> arguments)
{
    std::wstring result;
    auto argument = arguments.begin();
    std::wstring_view rest = ToView(pattern);
    while (!rest.empty())
    {
        size_t length = std::min(rest.find(L'%'), rest.size());
        result += rest.substr(0, length);
        rest.remove_prefix(length);
        if (rest.empty()) break;

        const CPlaceholder placeholder(rest);
        length = placeholder.GetLength();
        if (rest.starts_with(L"%%"))
        {
            result += L'%';
            length = 2;
        }
        else if (length && argument != arguments.end())
            result += placeholder.Fill(*argument++);
        else
        {
            result += L'%';  // the rest of it follows as text
            length = 1;
        }
        rest.remove_prefix(length);
    }
    return ToBstr(result);
}
