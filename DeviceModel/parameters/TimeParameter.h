#pragma once

#include "DeviceModel/parameters/DayTimeValueWrapper.h"
#include "DeviceModel/parameters/TypedParameter.h"

struct DateTimeFields;

class CTimeValueWrapper : public CDayTimeValueWrapper
{
public:
    CTimeValueWrapper(const ParameterData&, ParameterID id, IVirtualMemory& store)
        : CDayTimeValueWrapper(ETime, id, store)
    {
    }
    _bstr_t ToString() const override;  // milliseconds and days
};

// Milliseconds of the day and days since 1984-01-01. Dates are local time.
class CTimeParameter : public CParameterWith<CTimeValueWrapper>
{
public:
    using CParameterWith::CParameterWith;

    _bstr_t GetEngineeringValue() const override;
    bool SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText) override;
    void ApplyDefaultValue() override { GetValueWrapper()->SetTime(0, 0); }

private:
    bool Parse(const _bstr_t& text);
    static bool ValidateDateTime(const DateTimeFields& fields);
};
