/*
 * Fits the parameter descriptions of the base class to FOUNDATION Fieldbus by overriding two
 * hooks, one for custom attributes and one for the description kind; the static helpers write into
 * the XML element they are given.
 */
#pragma once

#include "DeviceModel/ui/ParameterDescriptionBuilder.h"

class CFFValueArray;
class CStringParameter;

// Knows the value types of FOUNDATION Fieldbus.
class CFFParameterDescriptionBuilder : public CParameterDescriptionBuilder
{
public:
    using CParameterDescriptionBuilder::CParameterDescriptionBuilder;

protected:
    void AddCustomAttributes(IXMLDOMNode* element, const CPrimitiveParameter& parameter) const override;
    DescriptionKind GetDescriptionKind(const CPrimitiveParameter& parameter) const override;

private:
    static void AddStringLength(IXMLDOMNode* element, const CStringParameter& parameter);
    static void AddValueArrayDescription(IXMLDOMNode* element, const CFFValueArray& array);
};
