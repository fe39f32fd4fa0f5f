#include "online_ui/common/StringFunctions.h"

#include <string>

_bstr_t JoinWithSeparator(const _bstr_t& first, const _bstr_t& second, const _bstr_t& separator)
{
    const std::wstring_view middle = ToView(separator);
    std::wstring_view left = ToView(first);
    std::wstring_view right = ToView(second);
    if (left.ends_with(middle)) left.remove_suffix(middle.size());
    if (right.starts_with(middle)) right.remove_prefix(middle.size());
    return ToBstr(std::wstring(left).append(middle).append(right));
}

std::vector<_bstr_t> Split(const _bstr_t& text, std::wstring_view delimiters)
{
    std::vector<_bstr_t> pieces;
    std::wstring_view rest = ToView(text);
    for (;;)
    {
        const size_t end = rest.find_first_of(delimiters);
        pieces.push_back(ToBstr(rest.substr(0, end)));
        if (end == rest.npos) return pieces;
        rest.remove_prefix(end + 1);
    }
}
