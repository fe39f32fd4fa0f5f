#include "DeviceModel/model/DocumentationWriter.h"

#include <cfloat>

#include "DeviceModel/model/DocumentationSections.h"
#include "DeviceModel/model/PrintedPages.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DeviceModel/ui/ValueTypes.h"
#include "framework/dtm/Documentation.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
_bstr_t BuildBitEnumText(const CBitEnumParameter& parameter)
{
    const DWORD value = CConversions::to_ulong(parameter.GetEngineeringValue(), 10);
    _bstr_t text = L"";
    for (size_t i = 0; i < parameter.GetPossibleValueCount(); ++i)
    {
        const DWORD bit = parameter.GetBitValueAt(i);
        if (!(value & bit)) continue;
        if (text.length()) text += L" | ";
        text += GetLanguageText(parameter.GetDescriptionForValue(bit));
    }
    return text;
}

_bstr_t GetValueText(const CPrimitiveParameter& parameter)
{
    if (const auto* const choice = dynamic_cast<const CEnumParameter*>(&parameter))
        return GetLanguageText(choice->GetCurrentDescription());
    if (const auto* const bits = dynamic_cast<const CBitEnumParameter*>(&parameter))
        return BuildBitEnumText(*bits);
    return CStringUtilities::Trim(parameter.GetEngineeringValue());  // formats and the device pad it
}

void AddRange(CDocumentation& document, const _bstr_t& lower, const _bstr_t& upper)
{
    document.AddRange(CStringUtilities::Trim(lower), CStringUtilities::Trim(upper));
}
}  // namespace

void CDocumentationWriter::WritePages(const std::vector<PrintedPage>& pages)
{
    for (const PrintedPage& page : pages)
    {
        m_document.PushVariableList(page.label);
        WriteVariables(page.parameters);
        WritePages(page.children);
        m_document.PopVariableList();
    }
}

void CDocumentationWriter::WriteSections(const CDMDocumentation& documentation)
{
    const std::vector<CDocumentSection>& sections = documentation.GetSections();
    if (sections.size() == 1)
    {
        CXMLUtilities::SetAttributeValue(m_document.GetDocument(), L"/FDT/DocumentVariables", L"fdt:name",
                                         sections.front().GetLabel());
        return WriteVariables(sections.front().GetParameters());
    }

    for (const CDocumentSection& section : sections)
    {
        const bool isGeneral =
            section.GetId() == CDMDocumentation::DefaultSectionId && !section.GetLabel().length();
        m_document.PushVariableList(isGeneral ? _bstr_t(L"General") : section.GetLabel());
        WriteVariables(section.GetParameters());
        m_document.PopVariableList();
    }
}

void CDocumentationWriter::WriteVariables(const std::vector<ParameterID>& ids)
{
    for (const ParameterID id : ids)
    {
        const auto* const parameter =
            dynamic_cast<const CPrimitiveParameter*>(m_dataSet.GetParameterUnchecked(id));
        if (!parameter || !parameter->IsVisible()) continue;
        Guard(
            "CDocumentationService::InsertDocumentVariable", [&] { InsertDocumentVariable(*parameter); },
            L"CDocumentationService::InsertDocumentVariable - failed to create <DocumentVariable> for "
            L"Parameter");
    }
}

void CDocumentationWriter::InsertDocumentVariable(const CPrimitiveParameter& parameter)
{
    m_document.AddDocumentVariable(GetLabel(parameter), GetValueText(parameter), StatusFlagNone);
    m_document.AddUnit(parameter.GetUnitText());
    const auto* const number = dynamic_cast<const CNumericParameter*>(&parameter);
    if (number && !IsIndexType(number->GetValueType())) InsertRanges(*number);
}

void CDocumentationWriter::InsertRanges(const CNumericParameter& parameter)
{
    for (const PrintedRange& printed : m_options.ranges)
    {
        if (parameter.GetId() < printed.firstId || parameter.GetId() > printed.lastId) continue;
        const NumberType& type = GetNumberType(parameter.GetValueType());
        if (printed.minimum != type.minimum || printed.maximum != type.maximum)
            AddRange(m_document, parameter.FormatValue(printed.minimum),
                     parameter.FormatValue(printed.maximum));
        return;
    }

    if (parameter.HasFullTypeRange()) return;
    const std::span<const CNumericRange> ranges = parameter.GetRanges();
    for (size_t i = 0; i < ranges.size(); ++i)
        if (ranges[i].minimum != -DBL_MAX || ranges[i].maximum != DBL_MAX)
            AddRange(m_document, parameter.GetMinimumText(i), parameter.GetMaximumText(i));
}

_bstr_t CDocumentationWriter::GetLabel(const CPrimitiveParameter& parameter) const
{
    for (const PrintedLabel& printed : m_options.labels)
        if (printed.id == parameter.GetId()) return GetLanguageText(printed.key);
    return parameter.GetLabelText();
}
