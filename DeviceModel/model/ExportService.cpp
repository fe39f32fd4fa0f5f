#include "DeviceModel/model/ExportService.h"

#include <algorithm>
#include <cfloat>
#include <cmath>

#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/services/AuditService.h"
#include "framework/documents/DTMParameterDocument.h"
#include "framework/dtm/AuditTrailEvent.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
// Passed by value: the caller's writer stays at its element.
using Writer = CXMLDocumentWriter;

Writer AddChild(Writer parent, const wchar_t* name)
{
    parent.AddElement(name);
    return parent;
}

void WriteEntry(Writer parent, const _bstr_t& index, const _bstr_t& name)
{
    parent.AddElement(L"fdt:EnumeratorEntry");
    parent.SetAttribute(L"index", index);
    parent.SetAttribute(L"name", name);
}

void WriteUnit(Writer variable, const _bstr_t& unit)
{
    if (!unit.length()) return;
    for (const wchar_t* name : {L"fdt:Unit", L"fdt:EnumeratorVariable", L"fdt:Variable"})
        variable.AddElement(name);
    WriteEntry(variable, L"1", unit);
}

void WriteNumber(Writer parent, const _bstr_t& number)
{
    AddChild(parent, L"fdt:NumberData").SetAttribute(L"number", number);
}

bool IsRestricting(const CNumericRange& range)
{
    return range.minimum != -DBL_MAX || range.maximum != DBL_MAX;
}

void WriteRanges(Writer variable, const CNumericParameter& number)
{
    const std::span<const CNumericRange> ranges = number.GetRanges();
    if (std::ranges::none_of(ranges, IsRestricting)) return;

    variable.AddElement(L"fdt:Ranges");
    for (size_t i = 0; i < ranges.size(); ++i)
    {
        if (!IsRestricting(ranges[i])) continue;
        const Writer range = AddChild(variable, L"fdt:Range");
        WriteNumber(AddChild(range, L"fdt:LowerRange"), number.GetMinimumText(i));
        WriteNumber(AddChild(range, L"fdt:UpperRange"), number.GetMaximumText(i));
    }
}

void WriteNumberData(Writer variable, Writer variant, const CPrimitiveParameter& parameter)
{
    const auto& number = dynamic_cast<const CNumericParameter&>(parameter);
    _bstr_t reason;
    const bool isValid = number.CheckValidity(reason) && std::isfinite(number.ToDisplayValue());
    if (!isValid) variable.SetAttribute(L"statusFlag", L"invalid");
    WriteNumber(variant, isValid ? number.GetEngineeringValue() : _bstr_t(L"0"));
    WriteRanges(variable, number);
}

void WriteChoices(Writer parent, const wchar_t* currentElement, const CPrimitiveParameter& parameter)
{
    const auto& choices = dynamic_cast<const CChoiceParameter&>(parameter);
    const auto write = [&](Writer list, DWORD value)
    { WriteEntry(list, CConversions::ulong_to_bstr(value), choices.GetDescriptionForValue(value)); };

    write(AddChild(parent, currentElement), choices.GetValueWrapper()->GetUInt32());
    parent.AddElement(L"fdt:EnumeratorEntries");
    for (const CPossibleEnumValue& choice : choices.GetPossibleValues()) write(parent, choice.value);
}

void WriteEnumeratorVariable(Writer, Writer variant, const CPrimitiveParameter& parameter)
{
    WriteChoices(AddChild(variant, L"fdt:EnumeratorVariable"), L"fdt:Variable", parameter);
}

void WriteBitEnumeratorVariable(Writer, Writer variant, const CPrimitiveParameter& parameter)
{
    WriteChoices(AddChild(variant, L"fdt:BitEnumeratorVariable"), L"fdt:BitVariable", parameter);
}

void WriteStringData(Writer, Writer variant, const CPrimitiveParameter& parameter)
{
    AddChild(variant, L"fdt:StringData").SetAttribute(L"string", parameter.GetEngineeringValue());
}

void WriteTimeData(Writer, Writer variant, const CPrimitiveParameter& parameter)
{
    AddChild(variant, L"fdt:TimeData").SetAttribute(L"time", parameter.GetEngineeringValue());
}

// How a value stands in a variable.
struct ValueForm
{
    void (*write)(Writer variable, Writer variant, const CPrimitiveParameter& parameter);
    const wchar_t* selection;
    const wchar_t* attribute;
    const wchar_t* refusal;  // for the log
};

constexpr ValueForm NumberForm = {WriteNumberData, L".//fdt:NumberData", L"number",
                                  L"Error setting numeric parameter"};
constexpr ValueForm EnumForm = {
    WriteEnumeratorVariable,
    L".//fdt:Value/fdt:Variant/fdt:EnumeratorVariable/fdt:Variable/fdt:EnumeratorEntry", L"index",
    L"Error setting enum parameter"};
constexpr ValueForm BitEnumForm = {
    WriteBitEnumeratorVariable,
    L".//fdt:Value/fdt:Variant/fdt:BitEnumeratorVariable/fdt:BitVariable/fdt:EnumeratorEntry", L"index",
    L"Error setting bit enum parameter"};
constexpr ValueForm StringForm = {WriteStringData, L".//fdt:Value/fdt:Variant/fdt:StringData", L"string",
                                  L"Error setting string parameter"};
constexpr ValueForm DateForm = {WriteTimeData, L".//fdt:Value/fdt:Variant/fdt:TimeData", L"time",
                                L"Error setting date parameter"};

struct ExportedType
{
    EValueType type;
    std::optional<FdtDataType> dataType;  // none: it is only read
    const ValueForm* form;
};

constexpr ExportedType ExportedTypes[] = {
    {EUInt8,       DataTypeInt,           &NumberForm },
    {EUInt16,      DataTypeInt,           &NumberForm },
    {EUInt24,      DataTypeInt,           &NumberForm },
    {EUInt32,      DataTypeInt,           &NumberForm },
    {EInt8,        DataTypeInt,           &NumberForm },
    {EInt16,       DataTypeInt,           &NumberForm },
    {EInt24,       DataTypeInt,           &NumberForm },
    {EInt32,       DataTypeInt,           &NumberForm },
    {EFloat,       DataTypeFloat,         &NumberForm },
    {EDouble,      DataTypeDouble,        &NumberForm },
    {EEnum8,       DataTypeEnumerator,    &EnumForm   },
    {EBitEnum8,    DataTypeBitEnumerator, &BitEnumForm},
    {EBitEnum16,   std::nullopt,          &BitEnumForm},
    {EBitEnum32,   DataTypeBitEnumerator, &BitEnumForm},
    {EPackedAscii, DataTypePackedAscii,   &StringForm },
    {EAscii,       DataTypeAscii,         &StringForm },
    {EDate,        DataTypeDate,          &DateForm   },
};

const ExportedType* FindExportedType(const CPrimitiveParameter& parameter)
{
    const auto found = std::ranges::find(ExportedTypes, parameter.GetValueType(), &ExportedType::type);
    return found != std::end(ExportedTypes) ? found : nullptr;
}

void FillVariable(Writer variable, const CPrimitiveParameter& parameter, const ExportedType& type)
{
    variable.SetAttribute(L"name", parameter.GetName());
    Writer variant = AddChild(AddChild(variable, L"fdt:Value"), L"fdt:Variant");
    variant.SetAttribute(L"dataType", DataTypeToString(*type.dataType));
    if (const size_t size = parameter.GetRawSize())
        variant.SetAttribute(L"byteLength", static_cast<long>(size));
    WriteUnit(variable, parameter.GetUnitText());
    type.form->write(variable, variant, parameter);

    Writer status = AddChild(variable, L"fdt:StatusInformation");
    status.SetAttribute(L"readAccess", L"1");
    status.SetAttribute(L"writeAccess", L"0");
    WriteEntry(status, L"0", L"");
}

void WriteDtmVariable(Writer list, const CParameterBase* item)
{
    const auto* const parameter = dynamic_cast<const CPrimitiveParameter*>(item);
    const ExportedType* const type = parameter ? FindExportedType(*parameter) : nullptr;
    if (!type || !type->dataType) return;

    const Writer variable = AddChild(list, L"fdt:DtmVariable");
    try
    {
        FillVariable(variable, *parameter, *type);
    }
    catch (...)
    {
        CXMLUtilities::RemoveXMLElement(variable.GetCurrentElement());  // half a variable spoils the document
        throw;
    }
}

bool IsWritable(const CPrimitiveParameter& parameter)
{
    return parameter.GetHandling() == ParameterHandlingWrite ||
           parameter.GetHandling() == ParameterHandlingBoth;
}

_bstr_t GetSettingErrorText(const _bstr_t& culprit)
{
    return GetLanguageText(L"EXPORT_SERVICE_ERROR_SETTING_PARAM") + L" " + culprit;
}
}  // namespace

bool CExportServiceBase::AddExportedParameter(ParameterID id)
{
    if (std::ranges::count(m_exported, id)) return false;
    m_exported.push_back(id);
    return true;
}

void CExportServiceBase::ExportVariables(CDTMParameterDocument& document)
{
    if (!document.GetDocument()) return;
    try
    {
        document.RemoveExportedVariables();
        if (m_exported.empty()) return;

        const Writer list(document.GetDocument(), document.OpenExportedVariables());
        const IVirtualMemory& offline = *m_parameters.Get(OfflineDataSet);
        const CAutoLock lock(*m_parameters.GetLock());
        for (const ParameterID id : m_exported) WriteDtmVariable(list, offline.GetParameter(id));
    }
    catch (...)
    {
        m_commonServices.GetLogger()->Log(SeverityError,
                                          L"Error during export variables in parameter document.",
                                          CCurrentFailure("CExportServiceBase::ExportVariables").details);
    }
}

void CExportServiceBase::ReadExportedParameters(CDTMParameterDocument& document)
{
    const CLocation here = "CExportServiceBase::ReadExportedParameters";
    try
    {
        const IXMLDOMDocument2Ptr content = document.GetDocument();
        if (!CXMLUtilities::NodeExists(content, L"//ExportedVariables")) return;
        for (const IXMLDOMNodePtr& variable : SelectNodes(content, L"//fdt:DtmVariable"))
            ReadExportedVariable(variable);
    }
    catch (...)
    {
        LogCurrentFailure(here);
        RethrowCurrentFailure(here);
    }
}

void CExportServiceBase::ReadExportedVariable(IXMLDOMNode* variable)
{
    _bstr_t errorText;
    try
    {
        if (SetParameterFromVariable(variable, errorText)) return;
    }
    catch (const CBaseException& failure)
    {
        errorText = GetSettingErrorText(failure.GetAdditionalText());
    }
    catch (...)
    {
        errorText = GetLanguageText(L"EXPORT_SERVICE_ERROR_SETTING_PARAM_UNKNOWN_REASON");
    }
    throw CBaseException("CExportServiceBase::ReadExportedVariable", errorText, {});
}

bool CExportServiceBase::SetParameterFromVariable(IXMLDOMNode* variable, _bstr_t& errorText)
{
    // Where a variable states its access, that holds over the handling of the parameter.
    const IXMLDOMNodePtr writeAccess = SelectNode(variable, L"./fdt:StatusInformation/@writeAccess");
    if (writeAccess && !CConversions::to_bool(GetNodeValue(writeAccess))) return true;

    const _bstr_t name = CXMLUtilities::GetAttributeValue(variable, L".", L"name", true);
    const INameLookup& names = *m_commonServices.GetNameLookup();
    if (!names.HasName(name))
    {
        errorText = GetLanguageText(L"EXPORT_SERVICE_UNKNOWN_PARAM") + L" " + name;
        return false;
    }

    CPrimitiveParameter& parameter = *m_parameters.GetPrimitiveParameter(names.GetIDForName(name));
    const ExportedType* const type = FindExportedType(parameter);
    if (!type || !(writeAccess || IsWritable(parameter)))
    {
        errorText = GetSettingErrorText(name);
        return false;
    }

    const ValueForm& form = *type->form;
    const bool mustExist = &form != &NumberForm;  // the parameter says that an empty text is no number
    const _bstr_t text =
        CXMLUtilities::GetAttributeValue(variable, form.selection, form.attribute, mustExist);
    if (SetParameterValue(parameter, text, errorText)) return true;
    m_commonServices.GetLogger()->Log(SeverityError, form.refusal, errorText);
    return false;
}

bool CExportServiceBase::SetParameterValue(CPrimitiveParameter& parameter, const _bstr_t& text,
                                           _bstr_t& errorText)
{
    CAutoLock lock(*m_parameters.GetLock());
    const _bstr_t before = parameter.GetEngineeringValue();
    if (!parameter.SetFromEngineeringValue(text, errorText)) return false;
    lock.Unlock();

    CAuditTrailEvent event;
    event.InitVariableEvent(parameter.GetAuditName(), before, text);
    if (m_audit && m_audit->StartAuditTransaction())
    {
        m_audit->LogAuditEvent(event.GetXML(), false);
        m_audit->StopAuditTransaction();
    }
    return true;
}
