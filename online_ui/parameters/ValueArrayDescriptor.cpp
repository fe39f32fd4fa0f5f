#include "online_ui/parameters/ValueArrayDescriptor.h"

#include "online_ui/common/XmlFunctions.h"

CFFValueArrayParameterDescriptor::CFFValueArrayParameterDescriptor(long dataSetId, ParameterID id,
                                                                   IParameterAccess* access,
                                                                   const _bstr_t& document)
    : CParameterDescriptor(id, access)
{
    Load(dataSetId, document);
}

void CFFValueArrayParameterDescriptor::LoadKindAttributes(IXMLDOMNode* controlData)
{
    m_elements.clear();
    const IXMLDOMNodePtr array = SelectNode(controlData, L"//FFValueArray");
    if (!array) return;

    m_elementType = ReadAttribute(array, L"elementType", L"");
    m_arrayValueType = ReadAttribute(array, L"valueType", L"");
    for (const IXMLDOMNodePtr& element : SelectNodes(array, L"ArrayElement"))
        m_elements.push_back({ReadAttribute(element, L"index", L""), ReadAttribute(element, L"value", L""),
                              ReadAttribute(element, L"description", L"")});
}
