#include "online_ui/common/XmlFunctions.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"

using _com_util::CheckError;

namespace
{
IXMLDOMNode& Check(IXMLDOMNode* node)
{
    if (!node) _com_issue_error(E_POINTER);
    return *node;
}

bool IsElement(IXMLDOMNode& node)
{
    DOMNodeType type = NODE_INVALID;
    CheckError(node.get_nodeType(&type));
    return type == NODE_ELEMENT;
}

enum class Depth
{
    Children,
    Descendants,
};

void Collect(IXMLDOMNode& parent, const wchar_t* name, Depth depth, std::vector<IXMLDOMNodePtr>& elements)
{
    IXMLDOMNodePtr child;
    CheckError(parent.get_firstChild(&child));
    while (child)
    {
        if (IsElement(*child))
        {
            if (!name || ToView(GetNodeName(child)) == name) elements.push_back(child);
            if (depth == Depth::Descendants) Collect(*child, name, depth, elements);
        }
        IXMLDOMNodePtr next;
        CheckError(child->get_nextSibling(&next));
        child = next;
    }
}
}  // namespace

IXMLDOMDocument2Ptr CreateXmlDocument(const _bstr_t& text)
{
    return GuardResult("CreateXmlDocument", IXMLDOMDocument2Ptr(), [&] { return LoadXml(text); });
}

_bstr_t GetXPathValue(IXMLDOMNode* node, const wchar_t* selection, const _bstr_t& otherwise)
{
    const IXMLDOMNodePtr found = SelectNode(node, selection);
    if (!found) return otherwise;
    return IsElement(*found) ? GetText(found) : GetNodeValue(found);
}

std::optional<_bstr_t> ReadAttribute(IXMLDOMNode* element, const wchar_t* name)
{
    const IXMLDOMElementPtr source = &Check(element);
    if (!source) return std::nullopt;

    _variant_t value;
    CheckError(source->getAttribute(_bstr_t(name), &value));
    if (V_VT(&value) != VT_BSTR) return std::nullopt;
    return _bstr_t(V_BSTR(&value) ? V_BSTR(&value) : L"");
}

_bstr_t ReadAttribute(IXMLDOMNode* element, const wchar_t* name, const _bstr_t& otherwise)
{
    return ReadAttribute(element, name).value_or(otherwise);
}

bool IsAttribute(IXMLDOMNode* element, const wchar_t* name, const wchar_t* text)
{
    const std::optional<_bstr_t> value = ReadAttribute(element, name);
    return value && ToView(*value) == text;
}

std::vector<IXMLDOMNodePtr> GetChildElements(IXMLDOMNode* node, const wchar_t* name)
{
    std::vector<IXMLDOMNodePtr> elements;
    Collect(Check(node), name, Depth::Children, elements);
    return elements;
}

std::vector<IXMLDOMNodePtr> GetDescendantElements(IXMLDOMNode* node, const wchar_t* name)
{
    std::vector<IXMLDOMNodePtr> elements;
    Collect(Check(node), name, Depth::Descendants, elements);
    return elements;
}
