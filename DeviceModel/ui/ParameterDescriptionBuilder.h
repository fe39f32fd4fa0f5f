#pragma once

#include "DeviceModel/parameters/PrimitiveParameter.h"

// How a control shows a parameter.
enum DescriptionKind : long
{
    DescriptionNumeric = 0,
    DescriptionString = 1,
    DescriptionEnumeration = 2,
    DescriptionBitEnumeration = 3,
    DescriptionOther = 4,
    DescriptionNotPrimitive = 5,
    DescriptionTime = 6,
    DescriptionValueArray = 7,
};

// Describes the parameters of a store for the user interface, each in a ControlData element.
class CParameterDescriptionBuilder
{
public:
    explicit CParameterDescriptionBuilder(IVirtualMemory* store) : m_store(store) {}
    CParameterDescriptionBuilder(const CParameterDescriptionBuilder&) = delete;
    CParameterDescriptionBuilder& operator=(const CParameterDescriptionBuilder&) = delete;
    virtual ~CParameterDescriptionBuilder() = default;

protected:
    // For the value types that are particular to a fieldbus.
    virtual void AddCustomAttributes(IXMLDOMNode*, const CPrimitiveParameter&) const {}
    virtual DescriptionKind GetDescriptionKind(const CPrimitiveParameter&) const { return DescriptionOther; }

    IVirtualMemory* GetStore() const { return m_store; }

private:
    IVirtualMemory* const m_store;
};
