#include "online_ui/parameters/DateOrTimeDescriptors.h"

#include "framework/foundation/StringUtilities.h"

namespace
{
// Whether the text gives all the numbers.
template <class... Numbers>
bool Scan(const std::wstring& text, const wchar_t* pattern, Numbers&... numbers)
{
    return std::swscanf(text.c_str(), pattern, &numbers...) == sizeof...(numbers);
}

// Fills the fields of that type; after false they are of no use.
bool Split(EValueType type, const std::wstring& text, DateOrTimeFields& fields)
{
    switch (type)
    {
    case EDate:
        return Scan(text, L"%4hu-%2hhu-%2hhu", fields.year, fields.month, fields.day);
    case ETime:
    case EFFDuration:
        return Scan(text, L"%ld-%ld", fields.milliseconds, fields.days);
    case EFFTimeValue:
        fields.timeValue = std::wcstoll(text.c_str(), nullptr, 10);
        return true;
    case EFFDateAndTime:
        return Scan(text, L"%4hu-%2hhu-%2hhu %2ld:%2ld:%2ld.%3ld %1ld %1ld", fields.year, fields.month,
                    fields.day, fields.hour, fields.minute, fields.second, fields.milliseconds,
                    fields.eighthNumber, fields.ninthNumber);
    default:
        return false;
    }
}
}  // namespace

CDateOrTimeParameterDescriptor::CDateOrTimeParameterDescriptor(long dataSetId, ParameterID id,
                                                               IParameterAccess* access,
                                                               const _bstr_t& document)
    : CParameterDescriptor(id, access)
{
    Load(dataSetId, document);
}

void CDateOrTimeParameterDescriptor::LoadKindAttributes(IXMLDOMNode*)
{
    DateOrTimeFields fields = m_fields;
    if (Split(GetValueType(), std::wstring(ToView(GetValue())), fields)) m_fields = fields;
}

std::unique_ptr<CParameterDescriptor>
CreateDateOrTimeDescriptor(long dataSetId, ParameterID id, IParameterAccess* access, const _bstr_t& document)
{
    const IXMLDOMNodePtr controlData = FindControlData(document);
    switch (controlData ? ReadValueType(controlData) : EUnknownValueType)
    {
    case EDate:
        return std::make_unique<CDateParameterDescriptor>(dataSetId, id, access, document);
    case ETime:
        return std::make_unique<CTimeParameterDescriptor>(dataSetId, id, access, document);
    case EFFTimeValue:
        return std::make_unique<CFFTimeValueParameterDescriptor>(dataSetId, id, access, document);
    case EFFDateAndTime:
        return std::make_unique<CFFDateTimeParameterDescriptor>(dataSetId, id, access, document);
    case EFFDuration:
        return std::make_unique<CFFDurationParameterDescriptor>(dataSetId, id, access, document);
    default:
        return nullptr;
    }
}
