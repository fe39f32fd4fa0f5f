#include "DeviceModel/ui/FFParameterDescriptionBuilder.h"

#include "DeviceModel/parameters/BinaryBuffer.h"
#include "DeviceModel/parameters/FFValueArray.h"
#include "DeviceModel/parameters/StringParameter.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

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
    CXMLUtilities::SetAttributeValue(element, L"", L"stringLength",
                                     CConversions::ulong_to_bstr(parameter.GetMaxLength()));
}

void CFFParameterDescriptionBuilder::AddValueArrayDescription(IXMLDOMNode* element,
                                                              const CFFValueArray& array)
{
    IXMLDOMDocumentPtr document;
    _com_util::CheckError(element->get_ownerDocument(&document));

    const IXMLDOMNodePtr existing = SelectNode(element, L"./FFValueArray");
    CXMLDocumentWriter writer(IXMLDOMDocument2Ptr(document), existing ? existing.GetInterfacePtr() : element);
    if (!existing) writer.AddElement(L"FFValueArray");
    writer.SetAttribute(L"elementType", ParameterTypeToString(array.GetElementKind()));
    writer.SetAttribute(L"valueType", ValueTypeToString(array.GetElementValueType()));
    for (size_t i = 0; i < array.GetElementCount(); i++)
    {
        writer.AddElement(L"ArrayElement");
        writer.SetAttribute(L"index", static_cast<long>(i));
        writer.SetAttribute(L"value", ToHexString(array.GetElementData(i)));
        writer.SetAttribute(L"description", array.GetElementDescription(i));
        writer.EndElement();
    }
}
