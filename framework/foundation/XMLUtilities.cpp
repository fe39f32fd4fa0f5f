#include "framework/foundation/XMLUtilities.h"

#include <algorithm>

#include "framework/foundation/BaseException.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLSelection.h"

using _com_util::CheckError;

namespace
{
void CheckArgument(bool valid, const CLocation& here)
{
    if (!valid) throw CBaseException(here, ErrorInvalidArgument);
}

// An empty selection and "." mean the node itself.
IXMLDOMNodePtr GetTarget(IXMLDOMNode* node, const wchar_t* selection)
{
    const std::wstring_view path = selection;
    return path.empty() || path == L"." ? IXMLDOMNodePtr(node) : SelectNode(node, selection);
}

// Numbers in the "C" locale, and "?" for what XML cannot write: one control character in a device's text
// would make the whole document unreadable.
_variant_t ToXmlText(_variant_t value)
{
    CheckError(VariantChangeTypeEx(&value, &value, LOCALE_INVARIANT, 0, VT_BSTR));
    for (wchar_t* character = V_BSTR(&value); character && *character; ++character)
        if ((*character < L' ' && !wcschr(L"\t\n\r", *character)) || *character >= 0xFFFE) *character = L'?';
    return value;
}

IXMLDOMNodePtr GetParent(IXMLDOMNode* node)
{
    IXMLDOMNodePtr parent;
    if (node) CheckError(node->get_parentNode(&parent));
    return parent;
}

IXMLDOMDocumentPtr GetDocument(const IXMLDOMNodePtr& node)
{
    IXMLDOMDocumentPtr document;
    CheckError(node->get_ownerDocument(&document));
    return document ? document : IXMLDOMDocumentPtr(node);  // a document has no owner
}

_bstr_t GetNamespace(IXMLDOMNode* node)
{
    _bstr_t uri;
    CheckError(node->get_namespaceURI(uri.GetAddress()));
    return uri;
}

IXMLDOMNodePtr Create(const CLocation& here, IXMLDOMNode* place, DOMNodeType type, const _bstr_t& name,
                      const _bstr_t& uri)
{
    IXMLDOMNodePtr node;
    const _variant_t kind(static_cast<long>(type));
    if (FAILED(GetDocument(place)->createNode(kind, name, uri, &node)) || !node)
        throw CBaseException(here, ErrorUnknown, L"Fail to create new XML node.");
    return node;
}

IXMLDOMNodePtr Clone(const IXMLDOMNodePtr& node)
{
    IXMLDOMNodePtr clone;
    CheckError(node->cloneNode(VARIANT_TRUE, &clone));
    return clone;
}

void InsertBefore(const IXMLDOMNodePtr& parent, const IXMLDOMNodePtr& node, const IXMLDOMNodePtr& next)
{
    CheckError(next ? parent->insertBefore(node, _variant_t(static_cast<IDispatch*>(next)), nullptr)
                    : parent->appendChild(node, nullptr));
}

bool HasOwnPrefix(const _bstr_t& name)
{
    return CStringUtilities::Contains(name, L":") && !CStringUtilities::StartsWith(name, L"xmlns:");
}

// The namespace that the prefix of a name stands for at this place.
_bstr_t FindNamespace(IXMLDOMNodePtr place, const _bstr_t& name)
{
    const _bstr_t declaration = L"xmlns:" + CStringUtilities::BeforeFirst(name, L":");
    for (; place; place = GetParent(place))
    {
        // A loaded declaration answers only to getAttribute, one that was set stands among the attributes.
        _variant_t uri;
        const IXMLDOMElementPtr element = place;
        if (element && element->getAttribute(declaration, &uri) == S_OK) return uri;
        if (const IXMLDOMNodePtr attribute = FindAttribute(place, declaration))
            return GetNodeValue(attribute);
    }
    throw CBaseException("CXMLUtilities::CreateNode", ErrorInvalidArgument, name);
}
}  // namespace

_bstr_t CXMLUtilities::GetNodeValue(IXMLDOMNode* node, const wchar_t* selection, bool mustExist)
{
    CheckArgument(node, "CXMLUtilities::GetNodeValue");
    if (const IXMLDOMNodePtr found = SelectNode(node, selection)) return ::GetNodeValue(found);
    if (mustExist) throw CBaseException("CXMLUtilities::GetNodeValue", ErrorInvalidXPath, selection);
    return L"";
}

void CXMLUtilities::SetNodeValue(IXMLDOMNode* node, const wchar_t* selection, const _bstr_t& value)
{
    if (!node) return;
    if (const IXMLDOMNodePtr found = SelectNode(node, selection))
        CheckError(found->put_nodeValue(ToXmlText(value)));
}

_bstr_t CXMLUtilities::GetAttributeValue(IXMLDOMNode* node, const wchar_t* selection, const wchar_t* name,
                                         bool mustExist)
{
    CheckArgument(node, "CXMLUtilities::GetAttributeValue");
    const IXMLDOMNodePtr target = GetTarget(node, selection);
    if (!target && mustExist)
        throw CBaseException("CXMLUtilities::GetAttributeValue", ErrorInvalidXPath, selection);
    if (!target) return L"";

    if (const IXMLDOMNodePtr attribute = FindAttribute(target, name)) return ::GetNodeValue(attribute);
    if (mustExist) throw CBaseException("CXMLUtilities::GetAttributeValue", ErrorMissingAttribute, name);
    return L"";
}

void CXMLUtilities::SetAttributeValue(IXMLDOMNode* node, const wchar_t* selection, const wchar_t* name,
                                      const _bstr_t& value)
{
    CheckArgument(node, "CXMLUtilities::SetAttributeValue");
    if (const IXMLDOMNodePtr target = GetTarget(node, selection)) SetAttribute(target, name, value);
}

void CXMLUtilities::SetAttribute(IXMLDOMNode* element, const _bstr_t& name, const _variant_t& value)
{
    const IXMLDOMElementPtr target = element;
    const _variant_t text = ToXmlText(value);
    if (!HasOwnPrefix(name))
    {
        CheckError(target->setAttribute(name, text));
        return;
    }
    if (const IXMLDOMNodePtr existing = FindAttribute(target, name))
    {
        CheckError(existing->put_nodeValue(text));
        return;
    }

    const IXMLDOMNodePtr attribute = CreateNode(target, NODE_ATTRIBUTE, name);
    CheckError(attribute->put_nodeValue(text));
    IXMLDOMNamedNodeMapPtr attributes;
    CheckError(target->get_attributes(&attributes));
    CheckError(attributes->setNamedItem(attribute, nullptr));
}

void CXMLUtilities::RemoveXMLAttribute(IXMLDOMNode* node, const wchar_t* name)
{
    const IXMLDOMElementPtr element = node;
    CheckArgument(element && SUCCEEDED(element->removeAttribute(_bstr_t(name))),
                  "CXMLUtilities::RemoveXMLAttribute");
}

void CXMLUtilities::RemoveXMLElement(IXMLDOMNode* node)
{
    const IXMLDOMNodePtr parent = GetParent(node);
    IXMLDOMNodePtr removed;
    CheckArgument(parent && SUCCEEDED(parent->removeChild(node, &removed)) && removed,
                  "CXMLUtilities::RemoveXMLElement");
}

void CXMLUtilities::ReplaceXMLElement(IXMLDOMNode* oldNode, IXMLDOMNode* newNode)
{
    const IXMLDOMNodePtr parent = GetParent(oldNode);
    IXMLDOMNodePtr replaced;
    CheckArgument(newNode && parent && SUCCEEDED(parent->replaceChild(newNode, oldNode, &replaced)) &&
                      replaced,
                  "CXMLUtilities::ReplaceXMLElement");
}

bool CXMLUtilities::NodeExists(IXMLDOMNode* node, const wchar_t* selection)
{
    return node && SelectNode(node, selection);
}

void CXMLUtilities::InsertChild(IXMLDOMNode* parent, IXMLDOMNode* node, bool clone, bool atFront)
{
    const IXMLDOMNodePtr target = parent;
    IXMLDOMNodePtr next;
    if (atFront) CheckError(target->get_firstChild(&next));
    InsertBefore(target, clone ? Clone(node) : IXMLDOMNodePtr(node), next);
}

void CXMLUtilities::InsertNodeAt(IXMLDOMNode* node, const wchar_t* selection, IXMLDOMNode* newNode,
                                 bool clone, bool atFront)
{
    InsertChild(SelectNode(node, selection), newNode, clone, atFront);
}

void CXMLUtilities::InsertChildInOrder(IXMLDOMNode* parent, IXMLDOMNode* newChild,
                                       const std::vector<_bstr_t>& precedingNames)
{
    const auto precedes = [&](const _bstr_t& name)
    {
        return std::ranges::any_of(precedingNames,
                                   [&](const _bstr_t& row) { return ToView(row) == ToView(name); });
    };

    const IXMLDOMNodePtr target = parent;
    IXMLDOMNodePtr next;
    CheckError(target->get_firstChild(&next));
    while (next)
    {
        const _bstr_t name = GetNodeName(next);
        if (ToView(name) != L"#comment" && !precedes(name) &&
            !precedes(CStringUtilities::AfterLast(name, L":")))
            break;
        IXMLDOMNodePtr following;
        CheckError(next->get_nextSibling(&following));
        next = following;
    }
    InsertBefore(target, newChild, next);
}

IXMLDOMNodePtr CXMLUtilities::CreateNode(IXMLDOMNode* place, DOMNodeType type, const _bstr_t& name)
{
    return Create("CXMLUtilities::CreateNode", place, type, name,
                  HasOwnPrefix(name) ? FindNamespace(place, name) : _bstr_t(L""));
}

IXMLDOMNodePtr CXMLUtilities::CreateElementNS(IXMLDOMNode* place, const _bstr_t& name, const _bstr_t& uri)
{
    return Create("CXMLUtilities::CreateElementNS", place, NODE_ELEMENT, name, uri);
}

IXMLDOMNodePtr CXMLUtilities::CloneNode(IXMLDOMNode* source, const _bstr_t& newName)
{
    CheckArgument(source, "CXMLUtilities::CloneNode");
    if (!newName.length()) return Clone(source);

    const IXMLDOMNodePtr result =
        Create("CXMLUtilities::CloneNode", source, NODE_ELEMENT, newName, GetNamespace(source));
    for (const IXMLDOMNodePtr& attribute : SelectNodes(source, L"@*"))
    {
        const _bstr_t name = GetNodeName(attribute);
        const _bstr_t declaration = L"xmlns:" + CStringUtilities::BeforeFirst(name, L":");
        if (HasOwnPrefix(name)) SetAttribute(result, declaration, GetNamespace(attribute));
        SetAttribute(result, name, ::GetNodeValue(attribute));
    }
    for (const IXMLDOMNodePtr& child : SelectNodes(source, L"node()"))
        InsertChild(result, child, true, false);
    return result;
}
