#pragma once

#include <set>
#include <string>

#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "tests/support/Text.h"

namespace Outline
{
inline std::string NameOf(IXMLDOMNode* node)
{
    _bstr_t uri;
    _com_util::CheckError(node->get_namespaceURI(uri.GetAddress()));
    return Text(GetNodeName(node)) + (uri.length() ? "{" + Text(uri) + "}" : "");
}

inline std::string Of(IXMLDOMNode* node, const std::string& indent)
{
    DOMNodeType type;
    _com_util::CheckError(node->get_nodeType(&type));
    if (type != NODE_ELEMENT)
        return GetText(node).length() ? indent + Text(GetNodeName(node) + L" " + GetText(node)) + "\n" : "";

    std::set<std::string> attributes;
    for (const IXMLDOMNodePtr& attribute : SelectNodes(node, L"@*"))
        if (const std::string name = NameOf(attribute); !name.starts_with("xmlns"))
            attributes.insert(" " + name + "='" + Text(GetNodeValue(attribute)) + "'");

    std::string lines = indent + NameOf(node);
    for (const std::string& attribute : attributes) lines += attribute;
    lines += "\n";
    for (const IXMLDOMNodePtr& child : SelectNodes(node, L"node()")) lines += Of(child, indent + "  ");
    return lines;
}
}  // namespace Outline

// What a document says, a line for each node: EXPECT_EQ(Parsed(a), Parsed(b)). Names, namespaces, values and
// the order of elements count; quotes, layout, the order of attributes and the place of declarations do not.
inline std::string Parsed(const _bstr_t& xml)
{
    return Outline::Of(SelectNode(LoadXml(xml), L"/*"), "");
}
