/*
 * Builds a documentation document step by step around two positions in its tree: the current
 * variable list and the variable added last. InitDocument loads the template and sets the first;
 * pushing a list descends into a new nested one, popping goes back up. A new variable goes into
 * the current list, and units and ranges are attached to it, so they must follow it before the
 * list changes.
 */
#include "framework/dtm/Documentation.h"

#include "framework/foundation/BaseException.h"
#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
constexpr wchar_t Namespace[] = L"x-schema:DTMDocumentationSchema.xml";

constexpr wchar_t Template[] =
    L"<?xml version='1.0'?>"
    L"<FDT xmlns='x-schema:DTMDocumentationSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'"
    L" xmlns:dtmInfo='x-schema:DTMInformationSchema.xml' title=''>"
    L"<fdt:VersionInformation name='' vendor='' version='' date=''/>"
    L"<DocumentVariables fdt:name=''/>"
    L"</FDT>";

// The writer comes by value, so the caller's stays at the range element and the second limit does
// not end up inside the first.
void AddLimit(CXMLDocumentWriter range, const wchar_t* name, const _bstr_t& number)
{
    range.AddElement(name);
    range.AddElement(L"fdt:NumberData");
    range.SetAttribute(L"number", number);
}
}  // namespace

void CDocumentation::InitDocument(const _bstr_t& title, const _bstr_t& name, const _bstr_t& vendor,
                                  const _bstr_t& version, const _bstr_t& date, const _bstr_t& listName)
{
    m_document = LoadXml(Template);
    m_list = SelectNode(m_document, L"/FDT/DocumentVariables");
    // Forgets the variable of an earlier document, so that a unit or range cannot be added to it.
    m_variable = nullptr;

    CXMLUtilities::SetAttributeValue(m_document, L"/FDT", L"title", title);
    const IXMLDOMNodePtr information = SelectNode(m_document, L"/FDT/fdt:VersionInformation");
    CXMLUtilities::SetAttribute(information, L"name", name);
    CXMLUtilities::SetAttribute(information, L"vendor", vendor);
    CXMLUtilities::SetAttribute(information, L"version", version);
    CXMLUtilities::SetAttribute(information, L"date", date);
    CXMLUtilities::SetAttribute(m_list, L"fdt:name", listName);
}

void CDocumentation::PushVariableList(const _bstr_t& name)
{
    if (!m_list) throw CBaseException("CDocumentation::PushVariableList", ErrorNotInitialized);

    const IXMLDOMNodePtr list = CXMLUtilities::CreateElementNS(m_list, L"DocumentVariables", Namespace);
    CXMLUtilities::InsertChildInOrder(m_list, list, {L"DocumentVariables"});
    CXMLUtilities::SetAttribute(list, L"fdt:name", name);
    m_list = list;
    m_variable = nullptr;
}

void CDocumentation::PopVariableList()
{
    m_variable = nullptr;
    if (!m_list) return;

    const IXMLDOMNodePtr parent = SelectNode(m_list, L"..");
    // The outermost list has FDT as its parent, so one pop too many leaves the position where it
    // is.
    if (GetNodeName(parent) == _bstr_t(L"DocumentVariables")) m_list = parent;
}

void CDocumentation::AddDocumentVariable(const _bstr_t& name, const _bstr_t& display, StatusFlag statusFlag)
{
    if (!m_list) throw CBaseException("CDocumentation::AddDocumentVariable", ErrorNotInitialized);

    CXMLDocumentWriter writer(m_document, m_list);
    writer.AddElementNS(L"DocumentVariable", Namespace);
    m_variable = writer.GetCurrentElement();
    writer.SetAttribute(L"fdt:name", name);
    writer.SetAttribute(L"fdt:display", display);
    // Without a status the attribute is left out altogether.
    if (statusFlag != StatusFlagNone) writer.SetAttribute(L"fdt:statusFlag", StatusFlagToString(statusFlag));
}

void CDocumentation::AddUnit(const _bstr_t& unit)
{
    if (!m_variable) throw CBaseException("CDocumentation::AddUnit", ErrorNotInitialized);
    // Tested after the variable, so even an empty unit throws when there is none.
    if (!unit.length()) return;

    const IXMLDOMNodePtr element = CXMLUtilities::CreateNode(m_variable, NODE_ELEMENT, L"fdt:Unit");
    CXMLUtilities::InsertChildInOrder(m_variable, element, {});

    CXMLDocumentWriter writer(m_document, element);
    // The unit is written as an enumeration with a single entry: "mbar" becomes the entry with
    // index 1 and name "mbar".
    writer.AddElement(L"fdt:EnumeratorVariable");
    writer.AddElement(L"fdt:Variable");
    writer.AddElement(L"fdt:EnumeratorEntry");
    writer.SetAttribute(L"index", L"1");
    writer.SetAttribute(L"name", unit);
}

void CDocumentation::AddRange(const _bstr_t& lower, const _bstr_t& upper)
{
    if (!m_variable) throw CBaseException("CDocumentation::AddRange", ErrorNotInitialized);
    // One limit is enough for a range; only if both are empty is nothing added.
    if (!lower.length() && !upper.length()) return;

    const IXMLDOMNodePtr element = CXMLUtilities::CreateNode(m_variable, NODE_ELEMENT, L"fdt:Ranges");
    CXMLUtilities::InsertChildInOrder(m_variable, element, {L"fdt:Unit"});

    CXMLDocumentWriter writer(m_document, element);
    writer.AddElement(L"fdt:Range");
    AddLimit(writer, L"fdt:LowerRange", lower);
    AddLimit(writer, L"fdt:UpperRange", upper);
}

_bstr_t CDocumentation::GetXML() const
{
    // Before InitDocument this gives an empty text, where the methods that add content throw.
    return m_document ? GetXml(m_document) : _bstr_t(L"");
}
