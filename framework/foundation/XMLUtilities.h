#pragma once

#include <vector>

#include "platform/com/Com.h"

// Reading and editing documents. A null node or a missing value that must exist throws.
class CXMLUtilities
{
public:
    static _bstr_t GetNodeValue(IXMLDOMNode* node, const wchar_t* selection, bool mustExist);
    static void SetNodeValue(IXMLDOMNode* node, const wchar_t* selection, const _bstr_t& value);

    // An empty selection or "." means the node itself. A prefix in the name must be declared where the
    // attribute stands.
    static _bstr_t GetAttributeValue(IXMLDOMNode* node, const wchar_t* selection, const wchar_t* name,
                                     bool mustExist);
    static void SetAttributeValue(IXMLDOMNode* node, const wchar_t* selection, const wchar_t* name,
                                  const _bstr_t& value);
    static void SetAttribute(IXMLDOMNode* element, const _bstr_t& name, const _variant_t& value);
    static void RemoveXMLAttribute(IXMLDOMNode* node, const wchar_t* name);

    static void RemoveXMLElement(IXMLDOMNode* node);
    static bool NodeExists(IXMLDOMNode* node, const wchar_t* selection);

    // Clone a node that comes from another document: moved, its prefixes stay behind and end with that one.
    static void ReplaceXMLElement(IXMLDOMNode* oldNode, IXMLDOMNode* newNode);
    static void InsertChild(IXMLDOMNode* parent, IXMLDOMNode* node, bool clone, bool atFront);
    static void InsertNodeAt(IXMLDOMNode* node, const wchar_t* selection, IXMLDOMNode* newNode, bool clone,
                             bool atFront);
    static void InsertChildInOrder(IXMLDOMNode* parent, IXMLDOMNode* newChild,
                                   const std::vector<_bstr_t>& precedingNames);

    // The new node is not inserted yet. A prefix in the name must be declared at the place.
    static IXMLDOMNodePtr CreateNode(IXMLDOMNode* place, DOMNodeType type, const _bstr_t& name);
    static IXMLDOMNodePtr CreateElementNS(IXMLDOMNode* place, const _bstr_t& name, const _bstr_t& uri);
    static IXMLDOMNodePtr CloneNode(IXMLDOMNode* source, const _bstr_t& newName);
};
