#pragma once

#include "DeviceModel/parameters/NumberValueWrapper.h"
#include "DeviceModel/parameters/NumericOptions.h"
#include "DeviceModel/parameters/TypedParameter.h"

// An integer, a float or a double.
class CNumericParameter : public CNumericOptions
{
public:
    CNumberValueWrapper* GetValueWrapper() const override = 0;
    CNumericOptions& GetOptions() { return *this; }

    _bstr_t GetEngineeringValue() const override { return GetDisplayText(); }
    _bstr_t GetDisplayText() const;  // an open edit with all decimals that could be typed
    double ToDisplayValue() const { return ToShownValue(GetValueWrapper()->GetValue()); }
    // A number outside the ranges is refused but stays written. One that does not fit the type is not
    // written.
    bool SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText) override;
    void ApplyDefaultValue() override;

    bool IsValueInRange() const { return IsInRange(GetValueWrapper()->GetValue()); }
    bool CheckValidity(_bstr_t& errorText) const override;
    bool HoldsRefusedValue() const override { return m_isRefused && !GetValueWrapper()->IsUnchanged(); }
    _bstr_t GetRangeErrorText() const;
    _bstr_t GetNumberFormatErrorText() const;

protected:
    using CNumericOptions::CNumericOptions;

private:
    bool IsTakenAsTyped() const { return GetValueType() == EFloat && GetEditFormat().length(); }
    bool Store(double value);  // false, and nothing written, when it does not fit the type

    bool m_isRefused = false;  // the last number that was typed and written
};

using CUInt8Parameter = CTypedParameter<CUInt8ValueWrapper, CNumericParameter>;
using CUInt16Parameter = CTypedParameter<CUInt16ValueWrapper, CNumericParameter>;
using CUInt24Parameter = CTypedParameter<CUInt24ValueWrapper, CNumericParameter>;
using CUInt32Parameter = CTypedParameter<CUInt32ValueWrapper, CNumericParameter>;
using CInt8Parameter = CTypedParameter<CInt8ValueWrapper, CNumericParameter>;
using CInt16Parameter = CTypedParameter<CInt16ValueWrapper, CNumericParameter>;
using CInt24Parameter = CTypedParameter<CInt24ValueWrapper, CNumericParameter>;
using CInt32Parameter = CTypedParameter<CInt32ValueWrapper, CNumericParameter>;
using CFloatParameter = CTypedParameter<CFloatValueWrapper, CNumericParameter>;
using CDoubleParameter = CTypedParameter<CDoubleValueWrapper, CNumericParameter>;
