#pragma once

#include <array>

#include "DeviceModel/parameters/DayTimeValueWrapper.h"
#include "DeviceModel/parameters/TypedParameter.h"

class CFFTimeValueValueWrapper : public CValueWrapper
{
public:
    CFFTimeValueValueWrapper(const ParameterData&, ParameterID id, IVirtualMemory& store)
        : CValueWrapper(EFFTimeValue, 8, id, store)
    {
    }

    int64_t GetInt64() const override;
    void SetInt64(int64_t value) override;
    void SetRawBytes(std::span<const BYTE> octets) override;
    _bstr_t ToString() const override;  // the count with its sign
    void SetFromString(const _bstr_t& text) override;
};

// A count of 1/32 ms since 1972-01-01. The image keeps it in the machine's order; as a raw value it stands in
// the device's order.
class CFFTimeValueParameter : public CParameterWith<CFFTimeValueValueWrapper>
{
public:
    using CParameterWith::CParameterWith;

    std::span<const BYTE> GetRawValue() const override;
    _bstr_t GetEngineeringValue() const override;
    bool SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText) override;

private:
    mutable std::array<BYTE, 8> m_rawValue{};
};

class CFFDateAndTimeValueWrapper : public CValueWrapper
{
public:
    CFFDateAndTimeValueWrapper(const ParameterData&, ParameterID id, IVirtualMemory& store)
        : CValueWrapper(EFFDateAndTime, 7, id, store)
    {
    }
    _bstr_t ToString() const override;
    void SetFromString(const _bstr_t& text) override;  // unchecked; what is missing is 0
};

// A date and time in the seven octets of the device, shown as "yy-mm-dd hh:mm:ss".
class CFFDateAndTimeParameter : public CParameterWith<CFFDateAndTimeValueWrapper>
{
public:
    using CParameterWith::CParameterWith;
    bool SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText) override;
};

class CFFDurationValueWrapper : public CDayTimeValueWrapper
{
public:
    CFFDurationValueWrapper(const ParameterData&, ParameterID id, IVirtualMemory& store)
        : CDayTimeValueWrapper(EFFDuration, id, store)
    {
    }
    _bstr_t ToString() const override;
    void SetFromString(const _bstr_t& text) override;  // unchecked; what is missing is 0
};

// Milliseconds and days, shown as "d:hh:mm:ss".
class CFFDurationParameter : public CParameterWith<CFFDurationValueWrapper>
{
public:
    using CParameterWith::CParameterWith;
    bool SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText) override;
};
