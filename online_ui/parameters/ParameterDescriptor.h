#pragma once

#include "online_ui/parameters/ParameterDescription.h"
#include "platform/interfaces/FdtInterfaces.h"

// Any case of letters. Throws for a name that is unknown, or of a type that no descriptor takes.
EValueType StringToValueType(const _bstr_t& name);
EValueType ReadValueType(IXMLDOMNode* controlData);  // EUnknownValueType instead of a failure

IXMLDOMNodePtr FindControlData(const _bstr_t& document);  // the first; null also when the text is no XML

// The DTM's ControlData document for a parameter. Throws a _com_error, also without a DTM.
_bstr_t DescribeParameter(IParameterAccessPtr access, long dataSetId, ParameterID id,
                          DescriptionKind* kind = nullptr);

// What every ControlData element says. Each kind of descriptor is made from such a document, and asks the
// DTM when that is empty; only for this and for Reload does it need the DTM.
class CParameterDescriptor : public IParameterDescription
{
public:
    const _bstr_t& GetLabel() const override { return m_label; }
    const _bstr_t& GetTooltip() const override { return m_tooltip; }
    const _bstr_t& GetValue() const override { return m_value; }
    const _bstr_t& GetUnit() const override { return m_unit; }
    const _bstr_t& GetName() const override { return m_name; }
    EValueType GetValueType() const override { return m_valueType; }
    bool IsAvailable() const override { return m_isAvailable; }
    void Reload(long dataSetId) override;

    void LoadFromControlData(const _bstr_t& document);  // one without a ControlData element changes nothing

protected:
    CParameterDescriptor(ParameterID id, IParameterAccess* access) : m_access(access), m_id(id) {}

    void Load(long dataSetId, const _bstr_t& document);  // for the constructor of each kind
    virtual void LoadKindAttributes(IXMLDOMNode* controlData) = 0;

private:
    void LoadCommonAttributes(IXMLDOMNode* controlData);

    const IParameterAccessPtr m_access;
    const ParameterID m_id;
    _bstr_t m_label;
    _bstr_t m_tooltip;
    _bstr_t m_value;
    _bstr_t m_unit;
    _bstr_t m_name;
    EValueType m_valueType = EUnknownValueType;
    bool m_isAvailable = false;
};
