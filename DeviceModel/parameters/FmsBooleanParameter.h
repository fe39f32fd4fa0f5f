#pragma once

#include "DeviceModel/parameters/NumberValueWrapper.h"
#include "DeviceModel/parameters/TypedParameter.h"

// Shown as "true" or "false", typed as a number.
class CFmsBooleanParameter : public CParameterWith<CUInt8ValueWrapper>
{
public:
    using CParameterWith::CParameterWith;

    _bstr_t GetEngineeringValue() const override;
    bool SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText) override;
    void ApplyDefaultValue() override { GetValueWrapper()->SetUInt8(0); }
};
