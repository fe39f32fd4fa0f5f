#include "framework/foundation/XMLDocumentWriter.h"

#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

using _com_util::CheckError;

CXMLDocumentWriter::CXMLDocumentWriter() : m_document(CreateDOMDocument()) {}

void CXMLDocumentWriter::AddElement(const _bstr_t& name)
{
    Append(CXMLUtilities::CreateNode(GetParent(), NODE_ELEMENT, name));
}

void CXMLDocumentWriter::AddElementNS(const _bstr_t& name, const _bstr_t& uri)
{
    IXMLDOMNodePtr element;
    CheckError(m_document->createNode(_variant_t(static_cast<long>(NODE_ELEMENT)), name, uri, &element));
    Append(element);
}

void CXMLDocumentWriter::SetAttribute(const _bstr_t& name, const _variant_t& value)
{
    CXMLUtilities::SetAttribute(m_element, name, value);
}

void CXMLDocumentWriter::SetText(const _bstr_t& text)
{
    CheckError(m_element->put_text(text));
}

void CXMLDocumentWriter::EndElement()
{
    if (!m_element) return;
    IXMLDOMNodePtr parent;
    CheckError(m_element->get_parentNode(&parent));
    m_element = parent;
}

void CXMLDocumentWriter::AddTextElement(const _bstr_t& name, const _bstr_t& text)
{
    AddElement(name);
    SetText(text);
    EndElement();
}

_bstr_t CXMLDocumentWriter::GetXml() const
{
    return ::GetXml(m_document);
}

IXMLDOMNodePtr CXMLDocumentWriter::GetParent() const
{
    return m_element ? m_element : IXMLDOMNodePtr(m_document);
}

void CXMLDocumentWriter::Append(IXMLDOMNode* element)
{
    CheckError(GetParent()->appendChild(element, nullptr));
    m_element = element;
}
