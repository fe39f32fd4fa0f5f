#include "online_ui/parameters/ParameterDescriptor.h"

#include "framework/foundation/StringUtilities.h"
#include "online_ui/common/XmlFunctions.h"

namespace
{
constexpr bool HasDescriptor(long type)
{
    const bool isLongInteger = (type >= EUInt40 && type <= EUInt64) || (type >= EInt40 && type <= EInt64);
    return !isLongInteger && type != EOctetString && type != ECustomDate;
}

std::optional<EValueType> FindValueType(const _bstr_t& name)
{
    if (CStringUtilities::IsEqual(name, L"EUnknownValueType", true)) return EUnknownValueType;
    for (const auto& [type, word] : ValueTypeNames)
        if (HasDescriptor(type) && CStringUtilities::IsEqual(name, word, true))
            return static_cast<EValueType>(type);
    return std::nullopt;
}
}  // namespace

EValueType StringToValueType(const _bstr_t& name)
{
    if (const auto type = FindValueType(name)) return *type;
    throw std::invalid_argument("Can't convert the passed string to EValueType");
}

EValueType ReadValueType(IXMLDOMNode* controlData)
{
    return FindValueType(ReadAttribute(controlData, L"valueType", L"")).value_or(EUnknownValueType);
}

IXMLDOMNodePtr FindControlData(const _bstr_t& document)
{
    const auto parsed = CreateXmlDocument(document);
    return parsed ? SelectNode(parsed, L"//ControlData") : nullptr;
}

_bstr_t DescribeParameter(IParameterAccessPtr access, long dataSetId, ParameterID id, DescriptionKind* kind)
{
    long answeredKind = DescriptionOther;
    _bstr_t document;
    _com_util::CheckError(
        access->GetParameterDescription(dataSetId, id, &answeredKind, document.GetAddress()));
    if (kind) *kind = static_cast<DescriptionKind>(answeredKind);
    return document;
}

void CParameterDescriptor::Reload(long dataSetId)
{
    LoadFromControlData(DescribeParameter(m_access, dataSetId, m_id));
}

void CParameterDescriptor::LoadFromControlData(const _bstr_t& document)
{
    const IXMLDOMNodePtr controlData = FindControlData(document);
    if (!controlData) return;

    LoadCommonAttributes(controlData);
    LoadKindAttributes(controlData);
}

void CParameterDescriptor::Load(long dataSetId, const _bstr_t& document)
{
    if (document.length())
        LoadFromControlData(document);
    else
        Reload(dataSetId);
}

void CParameterDescriptor::LoadCommonAttributes(IXMLDOMNode* controlData)
{
    m_label = ReadAttribute(controlData, L"label", L"");
    m_unit = ReadAttribute(controlData, L"unit", L"");
    m_name = ReadAttribute(controlData, L"name", L"");
    m_value = ReadAttribute(controlData, L"value", L"");
    m_tooltip = ReadAttribute(controlData, L"tooltip", L"");
    m_isAvailable = !IsAttribute(controlData, L"available", L"0");
    m_valueType = ReadValueType(controlData);
}
