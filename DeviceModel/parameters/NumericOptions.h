#pragma once

#include "DeviceModel/parameters/PrimitiveParameter.h"

// How a number is shown, scaled and limited.
class CNumericOptions : public CPrimitiveParameter
{
public:
    // printf formats. The display format is in lower case; a number without one has that of its type.
    _bstr_t GetDisplayFormat() const;
    void SetDisplayFormat(CLiteral format) { ChangeData().displayFormat = format; }
    _bstr_t GetEditFormat() const { return GetData().editFormat; }
    void SetEditFormat(CLiteral format) { ChangeData().editFormat = format; }
    _bstr_t FormatValue(double value) const;

    // Shown value = (stored value + offset) * factor.
    double GetScaleFactor() const { return GetData().scaleFactor; }
    void SetScaleFactor(double factor) { ChangeData().scaleFactor = factor; }
    double GetScaleOffset() const { return GetData().scaleOffset; }
    void SetScaleOffset(double offset) { ChangeData().scaleOffset = offset; }
    double ToShownValue(double rawValue) const { return (rawValue + GetScaleOffset()) * GetScaleFactor(); }
    double ToRawValue(double shownValue) const { return shownValue / GetScaleFactor() - GetScaleOffset(); }

    void SetDefaultValue(double shownValue) { ChangeData().defaultValue = shownValue; }

    // Ranges are in stored units. Without any, every value is allowed.
    std::span<const CNumericRange> GetRanges() const;
    size_t CountRanges() const { return GetRanges().size(); }
    void AddRange(const CNumericRange& range) { ChangeData().ranges.push_back(range); }
    void SetRange(const CNumericRange& range) { ChangeData().ranges.assign(1, range); }  // the only one
    bool IsInRange(double value) const;
    bool HasSingleRange(double minimum, double maximum) const;
    bool HasFullTypeRange() const;  // the only range is all that the type can hold

    // A limit is rounded to what the display format shows.
    void SetMinimum(double value, size_t rangeIndex = 0);
    void SetMaximum(double value, size_t rangeIndex = 0);
    _bstr_t GetMinimumText(size_t rangeIndex = 0) const;
    _bstr_t GetMaximumText(size_t rangeIndex = 0) const;

protected:
    using CPrimitiveParameter::CPrimitiveParameter;

    static double Parse(const _bstr_t& formattedValue);
};
