#include "DeviceModel/ui/UIElement.h"

#include <string>

#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

using _com_util::CheckError;

CUIElement::CUIElement(IXMLDOMNode* element) : m_element(element)
{
    CheckError(m_element->get_ownerDocument(&m_document));
}

CUIElement CUIElement::CreateDocument(const wchar_t* rootName)
{
    const IXMLDOMDocumentPtr document = CreateDOMDocument();
    IXMLDOMElementPtr root;
    CheckError(document->createElement(_bstr_t(rootName), &root));
    CheckError(document->appendChild(root, nullptr));
    return {document, root};
}

CUIElement CUIElement::Append(const wchar_t* name) const
{
    IXMLDOMElementPtr child;
    CheckError(m_document->createElement(_bstr_t(name), &child));
    CheckError(m_element->appendChild(child, nullptr));
    return {m_document, child};
}

CUIElement CUIElement::FindOrAppend(const wchar_t* name) const
{
    const IXMLDOMNodePtr child = SelectNode(m_element, name);
    return child ? CUIElement(m_document, child) : Append(name);
}

_bstr_t CUIElement::Get(const wchar_t* attribute) const
{
    _variant_t value;
    CheckError(m_element->getAttribute(_bstr_t(attribute), &value));
    return V_VT(&value) == VT_BSTR ? _bstr_t(value) : _bstr_t(L"");
}

void CUIElement::Set(const wchar_t* attribute, const _bstr_t& value) const
{
    CXMLUtilities::SetAttribute(m_element, attribute, value.length() ? value : L"");
}

void CUIElement::SetTranslated(const wchar_t* attribute, const _bstr_t& textOrKeyInBraces) const
{
    Set(attribute, CTranslator::Translate(textOrKeyInBraces));
}

void CUIElement::SetFlag(const wchar_t* attribute, bool value) const
{
    Set(attribute, value ? L"1" : L"0");
}

void CUIElement::SetNumber(const wchar_t* attribute, long long value) const
{
    Set(attribute, std::to_wstring(value).c_str());
}

_bstr_t CUIElement::GetXml() const
{
    return ::GetXml(m_element);
}

_bstr_t GetTextOfKey(const _bstr_t& key)
{
    return key.length() ? GetLanguageText(key) : key;
}
