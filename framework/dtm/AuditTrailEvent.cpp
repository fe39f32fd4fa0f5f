/*
 * Builds one audit trail entry as an FDT XML document. Init loads a skeleton with empty attributes
 * for one of two event kinds, the two fill methods call it and then write their texts into it by
 * XPath, and GetXML serialises and validates the result. They share m_document, so an Init must
 * have succeeded before the document is read.
 */
#include "framework/dtm/AuditTrailEvent.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

void CAuditTrailEvent::Init(AuditTrailEventKind kind)
{
    // Only Function is compared, so any other value gets the variable form.
    const wchar_t* const content =
        kind == AuditTrailEventKind::Function
            ? L"<AuditTrailFunctionEvent fdt:display=''/>"
            : L"<AuditTrailVariableEvent fdt:name=''>"
              L"<ChangedFrom><AuditTrailVariable fdt:display=''/></ChangedFrom>"
              L"<ChangedTo><AuditTrailVariable fdt:display=''/></ChangedTo></AuditTrailVariableEvent>";
    // Dropped before loading, so that a failed load leaves null, which GetDocument reports, and
    // not the previous entry.
    m_document = nullptr;
    Guard("CAuditTrailEvent::Init",
          [&]
          {
              m_document =
                  LoadXml(_bstr_t(L"<?xml version='1.0'?><FDT xmlns='x-schema:DTMAuditTrailSchema.xml' "
                                  L"xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><AuditTrailEvent>") +
                          content + L"</AuditTrailEvent></FDT>");
          });
}

void CAuditTrailEvent::InitFunctionEvent(const _bstr_t& display)
{
    Init(AuditTrailEventKind::Function);
    IXMLDOMDocument2* const document = GetDocument("CAuditTrailEvent::InitFunctionEvent");
    CXMLUtilities::SetAttributeValue(document, L"//AuditTrailFunctionEvent", L"fdt:display", display);
}

void CAuditTrailEvent::InitVariableEvent(const _bstr_t& name, const _bstr_t& from, const _bstr_t& to)
{
    Init(AuditTrailEventKind::Variable);
    IXMLDOMDocument2* const document = GetDocument("CAuditTrailEvent::InitVariableEvent");
    CXMLUtilities::SetAttributeValue(document, L"//AuditTrailVariableEvent", L"fdt:name", name);
    // Both values sit in an AuditTrailVariable element; the parent in the path tells the old from
    // the new.
    CXMLUtilities::SetAttributeValue(document, L"//ChangedFrom/AuditTrailVariable", L"fdt:display", from);
    CXMLUtilities::SetAttributeValue(document, L"//ChangedTo/AuditTrailVariable", L"fdt:display", to);
}

_bstr_t CAuditTrailEvent::GetXML() const
{
    const _bstr_t text = GetXml(GetDocument("CAuditTrailEvent::GetXML"));
    GetXMLLoader().Validate(L"CAuditTrailEvent::GetXML", text, true);
    return text;
}

IXMLDOMDocument2* CAuditTrailEvent::GetDocument(const CLocation& here) const
{
    if (!m_document) throw CBaseException(here, ErrorNotInitialized);
    return m_document;
}
