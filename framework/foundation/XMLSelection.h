#pragma once

#include <vector>

#include "platform/com/Com.h"

// The one way to select nodes. Selections are written by us, as literals: a value from outside is never
// pasted in, it is compared in code. Positions count from 0. "@prefix:name" as the last step also works where
// the document declares no such prefix. A null node throws E_POINTER.
IXMLDOMNodePtr SelectNode(IXMLDOMNode* node, const wchar_t* selection);                // the first, or null
std::vector<IXMLDOMNodePtr> SelectNodes(IXMLDOMNode* node, const wchar_t* selection);  // in document order

// The first selected element whose attribute has this value, compared exactly; or null.
IXMLDOMNodePtr SelectNodeByAttribute(IXMLDOMNode* node, const wchar_t* selection, const wchar_t* attribute,
                                     const _bstr_t& value);

// The first attribute whose name, with or without its prefix, is this one; or null.
IXMLDOMNodePtr FindAttribute(IXMLDOMNode* node, const wchar_t* name);

_bstr_t GetNodeName(IXMLDOMNode* node);   // as written, with its prefix
_bstr_t GetNodeValue(IXMLDOMNode* node);  // of an attribute or a text; an element has none and throws
_bstr_t GetText(IXMLDOMNode* node);       // all text in it, without blanks at the ends
_bstr_t GetXml(IXMLDOMNode* node);        // the node as XML text
