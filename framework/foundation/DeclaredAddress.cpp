#include "framework/foundation/DeclaredAddress.h"

#include <algorithm>
#include <string>
#include <vector>

#include "framework/foundation/StringUtilities.h"

namespace
{
constexpr std::wstring_view Schema = L"x-schema:";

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
    const _bstr_t lower = CStringUtilities::ToLower(uri);
    const std::wstring_view text = ToView(lower);
    const size_t schema = text.find(Schema);
    return text.find(L'&') != text.npos ||  // could stand for any character
           (schema != text.npos && text.find_first_of(L"/\\:", schema + Schema.size()) != text.npos);
}

// Goes on to the end of the tag.
void FindInTag(std::wstring_view& text, std::vector<std::wstring_view>& addresses)
{
    for (size_t next; (next = text.find_first_of(L"'\">")) != text.npos && text[next] != L'>';)
    {
        const std::wstring_view quote = text.substr(next, 1);
        const std::wstring_view name = GetAttributeName(TakeUpTo(text, quote));
        const std::wstring_view value = TakeUpTo(text, quote);
        if ((name == L"xmlns" || name.starts_with(L"xmlns:")) && IsAddress(ToBstr(value)))
            addresses.push_back(value);
    }
}

// The namespaces that are more than a schema's name, and what begins a document type.
std::vector<std::wstring_view> FindAddresses(std::wstring_view document)
{
    constexpr std::wstring_view DocumentType = L"!DOCTYPE";
    std::vector<std::wstring_view> addresses;
    while (TakeUpTo(document, L"<"), !document.empty())
    {
        if (document.starts_with(DocumentType)) addresses.push_back(document.substr(0, DocumentType.size()));

        const auto quotation = std::ranges::find_if(Quotations, [&](const Marks& marks)
                                                    { return document.starts_with(marks.begin); });
        if (quotation != std::end(Quotations))
        {
            document.remove_prefix(quotation->begin.size());
            TakeUpTo(document, quotation->end);
        }
        else
            FindInTag(document, addresses);
    }
    return addresses;
}
}  // namespace

bool DeclaresAddress(std::wstring_view document)
{
    return !FindAddresses(document).empty();
}

_bstr_t CutDeclaredAddresses(const _bstr_t& document)
{
    std::wstring result;
    std::wstring_view rest = ToView(document);
    for (const std::wstring_view address : FindAddresses(rest))
    {
        result.append(rest.data(), address.data()).append(Schema);
        result += address.substr(address.find_last_of(L"/\\:&;") + 1);
        rest.remove_prefix(address.data() + address.size() - rest.data());
    }
    return ToBstr(result += rest);
}
