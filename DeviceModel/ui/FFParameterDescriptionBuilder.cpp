#include "DeviceModel/ui/FFParameterDescriptionBuilder.h"

#include "DeviceModel/parameters/BinaryBuffer.h"
#include "DeviceModel/parameters/FFValueArray.h"
#include "DeviceModel/parameters/StringParameter.h"
#include "DeviceModel/ui/UIElement.h"

DescriptionKind CFFParameterDescriptionBuilder::GetDescriptionKind(const CPrimitiveParameter& parameter) const
{
    switch (parameter.GetValueType())
    {
    case EFFVisible:
        return DescriptionString;
    case EFFTimeValue:
    case EFFDateAndTime:
    case EFFDuration:
        return DescriptionTime;
    case EFFValueArray:
        return DescriptionValueArray;
    default:
        return DescriptionOther;
    }
}

void CFFParameterDescriptionBuilder::AddCustomAttributes(IXMLDOMNode* element,
                                                         const CPrimitiveParameter& parameter) const
{
    if (parameter.GetValueType() == EFFVisible)
        AddStringLength(element, dynamic_cast<const CStringParameter&>(parameter));
    if (parameter.GetValueType() == EFFValueArray)
        AddValueArrayDescription(element, dynamic_cast<const CFFValueArray&>(parameter));
}

void CFFParameterDescriptionBuilder::AddStringLength(IXMLDOMNode* element, const CStringParameter& parameter)
{
    CUIElement(element).SetNumber(L"stringLength", parameter.GetFieldLength());
}

void CFFParameterDescriptionBuilder::AddValueArrayDescription(IXMLDOMNode* element,
                                                              const CFFValueArray& array)
{
    const CUIElement description = CUIElement(element).FindOrAppend(L"FFValueArray");
    description.Set(L"elementType", ParameterTypeToString(array.GetElementKind()));
    description.Set(L"valueType", ValueTypeToString(array.GetElementValueType()));
    for (size_t i = 0; i < array.GetElementCount(); i++)
    {
        const CUIElement member = description.Append(L"ArrayElement");
        member.SetNumber(L"index", i);
        member.Set(L"value", ToHexString(array.GetElementData(i)));
        member.SetTranslated(L"description", array.GetElementDescription(i));
    }
}
