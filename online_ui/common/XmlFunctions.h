#pragma once

#include <optional>
#include <vector>

#include "framework/foundation/XMLSelection.h"

IXMLDOMDocument2Ptr CreateXmlDocument(const _bstr_t& text);  // null for a text that is no XML

// A selection is slow beside the functions that follow, and a page asks a thousand times at each refresh: it
// is for paths, such as "//@state". Here and below a null node throws E_POINTER.
_bstr_t GetXPathValue(IXMLDOMNode* node, const wchar_t* selection, const _bstr_t& otherwise = L"");

// An empty attribute is present. A node that is no element has none.
std::optional<_bstr_t> ReadAttribute(IXMLDOMNode* element, const wchar_t* name);
_bstr_t ReadAttribute(IXMLDOMNode* element, const wchar_t* name, const _bstr_t& otherwise);
bool IsAttribute(IXMLDOMNode* element, const wchar_t* name,
                 const wchar_t* text);  // present, and exactly this

// The elements below a node in document order: those of this name, or all.
std::vector<IXMLDOMNodePtr> GetChildElements(IXMLDOMNode* node, const wchar_t* name = nullptr);
std::vector<IXMLDOMNodePtr> GetDescendantElements(IXMLDOMNode* node, const wchar_t* name);  // at any depth
