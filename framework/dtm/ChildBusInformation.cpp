/*
 * Keeps the two access attributes between reading an element and writing it back as text or node.
 */
#include "framework/dtm/ChildBusInformation.h"

#include "framework/FF/FFH1XMLBuilder.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

void CChildBusInformation::ReadAccess(IXMLDOMNode* element)
{
    m_readAccess = CXMLUtilities::GetAttributeValue(element, L".", L"fdt:readAccess", false);
    m_writeAccess = CXMLUtilities::GetAttributeValue(element, L".", L"fdt:writeAccess", false);
}

// The element must come in still open and end in white space: the access attributes and the
// closing slash are appended directly.
_bstr_t CChildBusInformation::Complete(const _bstr_t& beginOfElement) const
{
    const auto ifSet = [](const _bstr_t& text) { return text.length() ? std::optional(text) : std::nullopt; };
    return L"<BusInformation xmlns='x-schema:DTMParameterSchema.xml' "
           L"xmlns:fdt='x-schema:FDTDataTypesSchema.xml' >\n" +
           beginOfElement +
           FillRequestForm(L"[fdt:readAccess='$' ][fdt:writeAccess='$' ]/>\n</BusInformation>",
                           {ifSet(m_readAccess), ifSet(m_writeAccess)});
}

IXMLDOMNodePtr CChildBusInformation::MakeNode() const
{
    // Made by parsing the text form, so node and text cannot differ.
    return CXMLUtilities::CloneNode(SelectNode(LoadXml(WriteBusInformation()), L"//BusInformation"), {});
}
