#pragma once

#include <memory>

#include "online_ui/parameters/ParameterDescriptor.h"

// The parts of a value. Each value type fills its own; a text that does not fit changes none.
struct DateOrTimeFields
{
    BYTE day = 1;
    BYTE month = 1;
    WORD year = 0;
    long milliseconds = 0;
    long days = 0;
    LONGLONG timeValue = 0;
    long hour = 0;
    long minute = 0;
    long second = 0;
    long eighthNumber = 0;  // of a fieldbus date and time, as the DTM writes them
    long ninthNumber = 0;

    bool operator==(const DateOrTimeFields&) const = default;
};

class CDateOrTimeParameterDescriptor : public CParameterDescriptor
{
public:
    CDateOrTimeParameterDescriptor(long dataSetId, ParameterID id, IParameterAccess* access,
                                   const _bstr_t& document);

    const DateOrTimeFields& GetFields() const { return m_fields; }

private:
    void LoadKindAttributes(IXMLDOMNode* controlData) override;

    DateOrTimeFields m_fields;
};

class CDateParameterDescriptor : public CDateOrTimeParameterDescriptor
{
    using CDateOrTimeParameterDescriptor::CDateOrTimeParameterDescriptor;
};

class CTimeParameterDescriptor : public CDateOrTimeParameterDescriptor
{
    using CDateOrTimeParameterDescriptor::CDateOrTimeParameterDescriptor;
};

class CFFTimeValueParameterDescriptor : public CDateOrTimeParameterDescriptor
{
    using CDateOrTimeParameterDescriptor::CDateOrTimeParameterDescriptor;
};

class CFFDateTimeParameterDescriptor : public CDateOrTimeParameterDescriptor
{
    using CDateOrTimeParameterDescriptor::CDateOrTimeParameterDescriptor;
};

class CFFDurationParameterDescriptor : public CDateOrTimeParameterDescriptor
{
    using CDateOrTimeParameterDescriptor::CDateOrTimeParameterDescriptor;
};

// The one of these that the document's value type asks for, or null.
std::unique_ptr<CParameterDescriptor>
CreateDateOrTimeDescriptor(long dataSetId, ParameterID id, IParameterAccess* access, const _bstr_t& document);
