#include "framework/foundation/DeclaredAddress.h"

#include <algorithm>

#include "framework/foundation/StringUtilities.h"

namespace
{
// What begins and ends the parts in which markup means nothing.
struct Marks
{
    std::wstring_view begin;
    std::wstring_view end;
};
constexpr Marks Quotations[] = {
    {L"!--",      L"-->"},
    {L"![CDATA[", L"]]>"},
    {L"?",        L"?>" },
};

// Takes the text up to this end away, or all of it.
std::wstring_view TakeUpTo(std::wstring_view& text, std::wstring_view end)
{
    const size_t length = std::min(text.find(end), text.size());
    const std::wstring_view taken = text.substr(0, length);
    text.remove_prefix(std::min(length + end.size(), text.size()));
    return taken;
}

std::wstring_view GetAttributeName(std::wstring_view beforeValue)
{
    beforeValue = beforeValue.substr(0, beforeValue.find_last_not_of(L" \t\r\n=") + 1);
    return beforeValue.substr(beforeValue.find_last_of(L" \t\r\n") + 1);
}

bool IsAddress(const _bstr_t& uri)
{
    constexpr std::wstring_view Schema = L"x-schema:";
    const _bstr_t lower = CStringUtilities::ToLower(uri);
    const std::wstring_view text = ToView(lower);
    const size_t schema = text.find(Schema);
    return text.find(L'&') != text.npos ||  // could stand for any character
           (schema != text.npos && text.find_first_of(L"/\\:", schema + Schema.size()) != text.npos);
}

// Goes on to the end of the tag.
bool TagDeclaresAddress(std::wstring_view& text)
{
    for (size_t next; (next = text.find_first_of(L"'\">")) != text.npos && text[next] != L'>';)
    {
        const std::wstring_view quote = text.substr(next, 1);
        const std::wstring_view name = GetAttributeName(TakeUpTo(text, quote));
        const std::wstring_view value = TakeUpTo(text, quote);
        if ((name == L"xmlns" || name.starts_with(L"xmlns:")) && IsAddress(ToBstr(value))) return true;
    }
    return false;
}
}  // namespace

bool DeclaresAddress(std::wstring_view document)
{
    while (TakeUpTo(document, L"<"), !document.empty())
    {
        if (document.starts_with(L"!DOCTYPE")) return true;

        const auto quotation = std::ranges::find_if(Quotations, [&](const Marks& marks)
                                                    { return document.starts_with(marks.begin); });
        if (quotation != std::end(Quotations))
        {
            document.remove_prefix(quotation->begin.size());
            TakeUpTo(document, quotation->end);
        }
        else if (TagDeclaresAddress(document))
            return true;
    }
    return false;
}
