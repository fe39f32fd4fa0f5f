#include "framework/foundation/XMLSelection.h"

#include <string>

#include "framework/foundation/StringUtilities.h"

namespace
{
IXMLDOMNode& Check(IXMLDOMNode* node)
{
    if (!node) _com_issue_error(E_POINTER);
    return *node;
}

// A selection that ends with "@prefix:name", taken apart.
struct PrefixedAttribute
{
    explicit PrefixedAttribute(std::wstring_view selection)
    {
        const size_t at = selection.rfind(L'@');
        if (at == selection.npos) return;
        const std::wstring_view lastStep = selection.substr(at + 1);
        if (lastStep.find(L':') == lastStep.npos || lastStep.find_first_of(L"/]|") != lastStep.npos) return;

        name = lastStep;
        elements = selection.substr(0, at);
        if (elements.ends_with(L"//"))
        {
            const std::wstring above = elements.substr(0, at - 2);
            elements += L'*';
            if (!above.empty()) elements = above + L"|" + elements;
        }
        else if (elements.ends_with(L'/'))
            elements.pop_back();
        else
            elements = L".";
    }

    std::wstring elements;
    std::wstring name;  // empty: it is no such selection
};

std::vector<IXMLDOMNodePtr> SelectPrefixedAttributes(IXMLDOMNode* node, const wchar_t* selection,
                                                     bool onlyFirst)
{
    const PrefixedAttribute wanted(selection);
    if (wanted.name.empty()) _com_issue_error(E_FAIL);

    std::vector<IXMLDOMNodePtr> result;
    for (const IXMLDOMNodePtr& element : SelectNodes(node, wanted.elements.c_str()))
    {
        if (IXMLDOMNodePtr attribute = FindAttribute(element, wanted.name.c_str()))
            result.push_back(attribute);
        if (onlyFirst && !result.empty()) break;
    }
    return result;
}
}  // namespace

IXMLDOMNodePtr SelectNode(IXMLDOMNode* node, const wchar_t* selection)
{
    IXMLDOMNodePtr result;
    const HRESULT selected = Check(node).selectSingleNode(_bstr_t(selection), &result);
    if (selected == E_FAIL)
    {
        const std::vector<IXMLDOMNodePtr> attributes = SelectPrefixedAttributes(node, selection, true);
        return attributes.empty() ? nullptr : attributes.front();
    }
    _com_util::CheckError(selected);
    return result;
}

std::vector<IXMLDOMNodePtr> SelectNodes(IXMLDOMNode* node, const wchar_t* selection)
{
    IXMLDOMNodeListPtr list;
    const HRESULT selected = Check(node).selectNodes(_bstr_t(selection), &list);
    if (selected == E_FAIL) return SelectPrefixedAttributes(node, selection, false);
    _com_util::CheckError(selected);

    std::vector<IXMLDOMNodePtr> result;
    IXMLDOMNodePtr next;
    while (list->nextNode(&next) == S_OK && next) result.push_back(next);
    return result;
}

IXMLDOMNodePtr SelectNodeByAttribute(IXMLDOMNode* node, const wchar_t* selection, const wchar_t* attribute,
                                     const _bstr_t& value)
{
    for (const IXMLDOMNodePtr& element : SelectNodes(node, selection))
        if (const IXMLDOMNodePtr found = FindAttribute(element, attribute))
            if (ToView(GetNodeValue(found)) == ToView(value)) return element;
    return nullptr;
}

IXMLDOMNodePtr FindAttribute(IXMLDOMNode* node, const wchar_t* name)
{
    IXMLDOMNamedNodeMapPtr attributes;
    _com_util::CheckError(Check(node).get_attributes(&attributes));

    const std::wstring_view wanted = name;
    IXMLDOMNodePtr attribute;
    while (attributes && attributes->nextNode(&attribute) == S_OK && attribute)
    {
        const _bstr_t nodeName = GetNodeName(attribute);
        const std::wstring_view found = ToView(nodeName);
        if (found == wanted || found.substr(found.find(L':') + 1) == wanted) return attribute;
    }
    return nullptr;
}

_bstr_t GetNodeName(IXMLDOMNode* node)
{
    _bstr_t name;
    _com_util::CheckError(Check(node).get_nodeName(name.GetAddress()));
    return name;
}

_bstr_t GetNodeValue(IXMLDOMNode* node)
{
    _variant_t value;
    _com_util::CheckError(Check(node).get_nodeValue(&value));
    return value;
}

_bstr_t GetText(IXMLDOMNode* node)
{
    _bstr_t text;
    _com_util::CheckError(Check(node).get_text(text.GetAddress()));
    return text;
}

_bstr_t GetXml(IXMLDOMNode* node)
{
    _bstr_t xml;
    _com_util::CheckError(Check(node).get_xml(xml.GetAddress()));
    return xml;
}
