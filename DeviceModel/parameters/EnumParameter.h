#pragma once

#include "DeviceModel/parameters/NumberValueWrapper.h"
#include "DeviceModel/parameters/TypedParameter.h"

// What enumerations and bit enumerations share: a number with a list of possible values. The engineering
// value is the number in decimal; whoever shows a text looks up the description.
class CChoiceParameter : public CPrimitiveParameter
{
public:
    CNumberValueWrapper* GetValueWrapper() const override = 0;

    void SetDefaultValue(DWORD value) { ChangeData().defaultValue = value; }
    void ApplyDefaultValue() override;
    bool SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText) override;

    std::span<const CPossibleEnumValue> GetPossibleValues() const { return GetData().choices; }
    size_t GetPossibleValueCount() const { return GetPossibleValues().size(); }
    bool GetPossibleValueAt(size_t index, DWORD& value) const;  // false, and no value, past the end
    void ClearPossibleValues();
    void AddPossibleValue(DWORD value, CLiteral descriptionKey, CLiteral helpKey);

    // Language keys; "UNKNOWN_VALUE" for a value without an entry.
    _bstr_t GetDescriptionForValue(DWORD value) const;
    _bstr_t GetHelpForValue(DWORD value) const;

protected:
    using CPrimitiveParameter::CPrimitiveParameter;

    virtual std::optional<double> GetImplicitDefault() const = 0;
    virtual CLiteral FindRefusal(DWORD value) const = 0;  // a language key, or empty
    const CPossibleEnumValue* FindPossibleValue(DWORD value) const;
    std::vector<CPossibleEnumValue>& ChangePossibleValues();
};

// One of several values.
class CEnumParameter : public CChoiceParameter
{
public:
    bool HasValue(DWORD value) const { return FindPossibleValue(value) != nullptr; }
    _bstr_t GetCurrentDescription() const { return GetDescriptionForValue(GetCurrentValue()); }
    _bstr_t GetCurrentHelp() const { return GetHelpForValue(GetCurrentValue()); }
    size_t GetCurrentIndex() const;  // 0 also for a value without an entry

    long GetControlStyle() const { return GetData().controlStyle; }
    void SetControlStyle(long style) { ChangeData().controlStyle = style; }
    void GetLayout(bool& horizontal, long& itemsPerLine) const;
    void SetLayout(bool horizontal, long itemsPerLine);

protected:
    using CChoiceParameter::CChoiceParameter;

    std::optional<double> GetImplicitDefault() const override;
    CLiteral FindRefusal(DWORD value) const override
    {
        return HasValue(value) ? CLiteral() : L"ENUMPARAMETER_VALUE_NOT_DEFINED";
    }
    void InvalidateRelated(CPrimitiveParameter& related) override;

private:
    DWORD GetCurrentValue() const { return static_cast<DWORD>(GetValueWrapper()->GetValue()); }
};

// Display modes.
constexpr long BitsAsLeds = 1;
constexpr long BitsAsCheckBoxes = 2;

// Any combination of bits, unless its data refuse some.
class CBitEnumParameter : public CChoiceParameter
{
public:
    DWORD GetBitValueAt(size_t index) const;  // throws past the end
    long GetValueCategory(DWORD bit) const;   // 2 for a bit without an entry
    void SetValueCategory(DWORD bit, long category);
    _bstr_t GetAuditValue() const override;
    bool HasIndependentBits() const { return !GetData().getAuditNumber; }  // those of a mode belong together

    long GetDisplayMode() const { return GetData().displayMode; }
    void SetDisplayMode(long mode) { ChangeData().displayMode = mode; }

protected:
    using CChoiceParameter::CChoiceParameter;

    std::optional<double> GetImplicitDefault() const override { return 0; }
    CLiteral FindRefusal(DWORD bits) const override
    {
        return GetData().findRefusal ? GetData().findRefusal(*this, bits) : CLiteral();
    }
};

using CEnum8Parameter = CTypedParameter<CUInt8ValueWrapper, CEnumParameter>;
using CEnum16Parameter = CTypedParameter<CUInt16ValueWrapper, CEnumParameter>;
using CEnum24Parameter = CTypedParameter<CUInt24ValueWrapper, CEnumParameter>;
using CEnum32Parameter = CTypedParameter<CUInt32ValueWrapper, CEnumParameter>;
using CBitEnum8Parameter = CTypedParameter<CUInt8ValueWrapper, CBitEnumParameter>;
using CBitEnum16Parameter = CTypedParameter<CUInt16ValueWrapper, CBitEnumParameter>;
using CBitEnum24Parameter = CTypedParameter<CUInt24ValueWrapper, CBitEnumParameter>;
using CBitEnum32Parameter = CTypedParameter<CUInt32ValueWrapper, CBitEnumParameter>;
