#pragma once

#include <vector>

#include "online_ui/parameters/ParameterDescriptor.h"

struct ArrayElementEntry
{
    _bstr_t index;
    _bstr_t value;
    _bstr_t description;
};

class CFFValueArrayParameterDescriptor : public CParameterDescriptor
{
public:
    CFFValueArrayParameterDescriptor(long dataSetId, ParameterID id, IParameterAccess* access,
                                     const _bstr_t& document);

    const _bstr_t& GetElementType() const { return m_elementType; }
    const _bstr_t& GetArrayValueType() const { return m_arrayValueType; }
    const std::vector<ArrayElementEntry>& GetElements() const { return m_elements; }  // in the DTM's order

private:
    void LoadKindAttributes(IXMLDOMNode* controlData) override;

    _bstr_t m_elementType;
    _bstr_t m_arrayValueType;
    std::vector<ArrayElementEntry> m_elements;
};
