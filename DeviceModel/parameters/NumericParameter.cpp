/*
 * Takes a typed number through ToRawValue and Store into the image and judges it there; the shown
 * text is made from the image again. CheckValidity takes a float with an edit format as it is, and
 * other finite numbers as the display format shows them.
 */
#include "DeviceModel/parameters/NumericParameter.h"

#include <cfloat>
#include <charconv>
#include <cmath>
#include <stdexcept>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
// As many as tell it from all other numbers.
_bstr_t FormatAllDecimals(float value)
{
    // Filled with zeros and its last place held back, since to_chars writes no terminator.
    char text[64] = {};
    std::to_chars(text, std::end(text) - 1, value, std::chars_format::fixed);
    return text;
}
}  // namespace

_bstr_t CNumericParameter::GetDisplayText() const
{
    const double value = ToDisplayValue();
    if (std::isnan(value)) return L"-/-";
    if (std::isinf(value)) return value > 0 ? L">>>" : L"<<<";

    const _bstr_t text = FormatValue(value);
    if (!IsTakenAsTyped() || GetValueWrapper()->IsUnchanged()) return text;
    const auto typed = static_cast<float>(value);
    // Compared as floats, because a stored 1.234 is not the double 1.234. With "%.2f" and no
    // scaling, a typed 1.5 stays "1.50", but 1.234 does not survive as "1.23" and shows as
    // "1.234".
    return static_cast<float>(Parse(text)) == typed ? text : FormatAllDecimals(typed);
}

bool CNumericParameter::SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText)
{
    double value = 0;
    try
    {
        value = ToRawValue(CConversions::to_double(text));
    }
    catch (const std::exception&)
    {
        errorText = GetNumberFormatErrorText();
        return false;
    }

    if (Store(value))
    {
        // Both checks read the image, so they must follow the writing. Where Store wrote nothing,
        // the verdict on the earlier number stands.
        m_isRefused = GetValueType() == EFloat ? !CheckValidity(errorText) : !IsValueInRange();
        if (!m_isRefused) return true;
    }
    errorText = GetRangeErrorText();
    return false;
}

void CNumericParameter::ApplyDefaultValue()
{
    // The default is in shown units: with offset -40 and factor 1, a default of 0 stores 40.
    Store(ToRawValue(GetData().defaultValue.value_or(0)));
}

bool CNumericParameter::Store(double value)
{
    const EValueType type = GetValueType();
    // Must come before Fits and SetValue, which would refuse or cut a fraction: 255.4 becomes 255
    // and fits an EUInt8, 255.5 becomes 256 and does not.
    if (!IsRealType(type)) value = std::round(value);

    if (type == EUInt24 || type == EInt24)
    {
        // Throws when it does not fit.
        GetValueWrapper()->SetNumber(type == EInt24 ? AsInt32 : AsUInt32, value);
        return true;
    }
    if (!GetValueWrapper()->Fits(value)) return false;
    GetValueWrapper()->SetValue(value);
    return true;
}

bool CNumericParameter::CheckValidity(_bstr_t& errorText) const
{
    const double value = ToDisplayValue();
    const std::span<const CNumericRange> ranges = GetRanges();
    bool valid = false;
    // With "%.2f", no scaling and one range up to 10, a value of 10.004 counts as 10.00 and is in
    // range; with an edit format it is not.
    if (std::isfinite(value))
        valid = IsInRange(ToRawValue(IsTakenAsTyped() ? value : Parse(FormatValue(value))));
    else if (GetValueType() == EFloat)  // the device sends these for "no value" and "beyond the limit"
        valid = std::isnan(value) || ranges.empty() ||
                std::abs(value > 0 ? ranges[0].maximum : ranges[0].minimum) >= FLT_MAX;
    else
        valid = !std::isnan(value) && ranges.empty();

    if (valid) return CheckSemantics(errorText);
    errorText = GetRangeErrorText();
    return false;
}

_bstr_t CNumericParameter::GetRangeErrorText() const
{
    return FormatText(
        GetLanguageText(L"EDMERROR_ENGINEERING_VALUE_OUT_OF_RANGE"),
        {CStringUtilities::TrimLeft(GetMinimumText()), CStringUtilities::TrimLeft(GetMaximumText())});
}

_bstr_t CNumericParameter::GetNumberFormatErrorText() const
{
    return GetLanguageText(L"EDMERROR_INVALID_NUMBER_FORMAT");
}
