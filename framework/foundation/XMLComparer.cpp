#include "framework/foundation/XMLComparer.h"

#include <algorithm>
#include <string>
#include <vector>

#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLSelection.h"

namespace
{
// One text for each attribute: where it stands, its name and its value.
void CollectAttributes(IXMLDOMNode* node, const _bstr_t& path, std::vector<std::wstring>& entries)
{
    const _bstr_t place = path + GetNodeName(node) + L"/";
    for (const IXMLDOMNodePtr& attribute : SelectNodes(node, L"@*"))
    {
        const _bstr_t name = GetNodeName(attribute);
        if (CStringUtilities::Contains(name, L"xmlns")) continue;
        entries.emplace_back(ToView(place + name + L":" + GetNodeValue(attribute)));
    }
    for (const IXMLDOMNodePtr& child : SelectNodes(node, L"*"))
        CollectAttributes(child, path + L"/" + GetNodeName(child), entries);
}

std::vector<std::wstring> GetAttributes(IXMLDOMNode* node)
{
    std::vector<std::wstring> entries;
    CollectAttributes(node, L"", entries);
    std::ranges::sort(entries);
    return entries;
}
}  // namespace

bool CXMLComparer::IsEqual(IXMLDOMNode* first, IXMLDOMNode* second) const
{
    return GetAttributes(first) == GetAttributes(second);
}
