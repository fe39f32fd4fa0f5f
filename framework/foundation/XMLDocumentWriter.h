#pragma once

#include "platform/com/Com.h"

// Builds a document element by element. The DOM escapes all values.
class CXMLDocumentWriter
{
public:
    CXMLDocumentWriter();  // a new document
    CXMLDocumentWriter(IXMLDOMDocument2* document, IXMLDOMNode* element)
        : m_document(document), m_element(element)
    {
    }

    void AddElement(const _bstr_t& name);  // below the current element, and becomes the current one
    void AddElementNS(const _bstr_t& name, const _bstr_t& uri);
    void SetAttribute(const _bstr_t& name, const _variant_t& value);
    void SetText(const _bstr_t& text);  // the whole content of the current element
    void EndElement();
    void AddTextElement(const _bstr_t& name, const _bstr_t& text);  // the current element stays

    _bstr_t GetXml() const;  // the document as text
    IXMLDOMDocument2Ptr GetDocument() const { return m_document; }
    IXMLDOMNodePtr GetCurrentElement() const { return m_element; }

private:
    IXMLDOMNodePtr GetParent() const;  // of the next element
    void Append(IXMLDOMNode* element);

    IXMLDOMDocument2Ptr m_document;
    IXMLDOMNodePtr m_element;
};
