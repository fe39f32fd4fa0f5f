#pragma once

#include <utility>

#include "platform/com/Com.h"

// An element of a document for the user interface. Language keys are resolved as they are set: a finished
// document needs no second pass, and what a device or a user has said is never taken for a key.
class CUIElement
{
public:
    explicit CUIElement(IXMLDOMNode* element);  // null throws E_POINTER
    static CUIElement CreateDocument(const wchar_t* rootName);

    CUIElement Append(const wchar_t* name) const;        // a new last child
    CUIElement FindOrAppend(const wchar_t* name) const;  // the first child of this name

    _bstr_t Get(const wchar_t* attribute) const;  // a missing one is empty

    // A new attribute stands last, an existing one keeps its place.
    void Set(const wchar_t* attribute, const _bstr_t& value) const;
    void SetTranslated(const wchar_t* attribute, const _bstr_t& textOrKeyInBraces) const;
    void SetFlag(const wchar_t* attribute, bool value) const;
    void SetNumber(const wchar_t* attribute, long long value) const;

    IXMLDOMNode* GetNode() const { return m_element; }
    _bstr_t GetXml() const;  // of this element and all below it

private:
    CUIElement(IXMLDOMDocumentPtr document, IXMLDOMElementPtr element)
        : m_document(std::move(document)), m_element(std::move(element))
    {
    }

    IXMLDOMDocumentPtr m_document;
    IXMLDOMElementPtr m_element;
};

_bstr_t GetTextOfKey(const _bstr_t& key);  // its language text; no key is no text
