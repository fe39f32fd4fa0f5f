/*
 * Turns numbers into text by a printf format and keeps the ranges that limit them. A limit passes
 * through FormatValue and Parse when it is set, so it is kept as the format shows it. Ranges come
 * from the shared data until a first change makes a copy that belongs to the parameter; from then
 * on only the copy's list counts, even when it is empty.
 */
#include "DeviceModel/parameters/NumericOptions.h"

#include <algorithm>
#include <cfloat>
#include <cmath>

#include "DeviceModel/parameters/NumberValueWrapper.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
_bstr_t FormatReal(double value)
{
    // Large numbers stay short: 2.5e9 becomes "2.5E+09". A small negative such as -0.004 rounds to
    // "-0.00" and then loses its sign.
    const _bstr_t text = FormatText(std::abs(value) > 1e9 ? L"%G" : L"%.2f", {value});
    return ToView(text) == L"-0.00" ? _bstr_t(L"0.00") : text;
}
}  // namespace

_bstr_t CNumericOptions::GetDisplayFormat() const
{
    // FormatValue looks for lower-case letters only, so "%G" must reach it as "%g".
    if (!GetData().displayFormat.IsEmpty()) return CStringUtilities::ToLower(GetData().displayFormat);
    switch (GetValueType())
    {
    case EDouble:
        return L"";
    case EFloat:
        return L"%.2f";
    default:
        return IsUnsignedType(GetValueType()) ? L"%u" : L"%d";
    }
}

_bstr_t CNumericOptions::FormatValue(double value) const
{
    const _bstr_t format = GetDisplayFormat();
    const auto has = [&format](wchar_t letter)
    { return ToView(format).find(letter, 1) != std::wstring_view::npos; };

    const bool real = IsRealType(GetValueType());
    // The letter decides as what the value is passed on: a float with "%d" is cut, 3.7 to 3, while
    // an integer type with "%f" goes as a double.
    const bool whole = has(L'd') || has(L'u') || has(L'x');
    if (real && (format.length() == 0 || has(L'g'))) return FormatReal(value);
    if (has(L'f') || (real && !whole)) return FormatText(format, {value});

    const auto number = static_cast<int64_t>(value);
    if (has(L'd') || !whole) return FormatText(format, {number});
    return FormatText(format, {static_cast<uint32_t>(number)});  // a negative number as its 32 bits
}

double CNumericOptions::Parse(const _bstr_t& formattedValue)
{
    if (!CStringUtilities::Contains(formattedValue, L"0x")) return CConversions::to_double(formattedValue);
    return CConversions::to_ulong(CStringUtilities::Replace(formattedValue, L"0x", L""), 16);
}

std::span<const CNumericRange> CNumericOptions::GetRanges() const
{
    if (GetOwnData()) return GetOwnData()->ranges;
    const std::optional<CNumericRange>& range = GetData().range;
    return range ? std::span(&*range, 1) : std::span<const CNumericRange>();
}

bool CNumericOptions::IsInRange(double value) const
{
    const std::span<const CNumericRange> ranges = GetRanges();
    return ranges.empty() ||
           std::ranges::any_of(ranges, [value](const CNumericRange& range) { return range.Contains(value); });
}

bool CNumericOptions::HasSingleRange(double minimum, double maximum) const
{
    const std::span<const CNumericRange> ranges = GetRanges();
    return ranges.size() == 1 && ranges[0].minimum == minimum && ranges[0].maximum == maximum;
}

bool CNumericOptions::HasFullTypeRange() const
{
    const NumberType& type = GetNumberType(GetValueType());
    return HasSingleRange(type.minimum, type.maximum);
}

void CNumericOptions::SetMinimum(double value, size_t rangeIndex)
{
    // With "%.2f", 1.236 is kept as 1.24. Where there is no range, one with an open upper end,
    // marked by DBL_MAX, is added to take the limit. An index that is still missing then makes
    // at() throw.
    const double shown = Parse(FormatValue(value));
    if (GetRanges().empty()) AddRange({shown, DBL_MAX});
    ChangeData().ranges.at(rangeIndex).minimum = shown;
}

void CNumericOptions::SetMaximum(double value, size_t rangeIndex)
{
    // Adds no range, so at() throws where there is none; SetMinimum has to come first.
    ChangeData().ranges.at(rangeIndex).maximum = Parse(FormatValue(value));
}

_bstr_t CNumericOptions::GetMinimumText(size_t rangeIndex) const
{
    const std::span<const CNumericRange> ranges = GetRanges();
    // A missing or open limit is given as that of the type, neither scaled nor in the display
    // format. Others are scaled first: a minimum of 10 with factor 0.1 and offset 0 reads "1.00"
    // in "%.2f".
    if (rangeIndex >= ranges.size() || ranges[rangeIndex].minimum == -DBL_MAX)
        return CConversions::double_to_bstr(GetNumberType(GetValueType()).minimum);
    return FormatValue(ToShownValue(ranges[rangeIndex].minimum));
}

_bstr_t CNumericOptions::GetMaximumText(size_t rangeIndex) const
{
    const std::span<const CNumericRange> ranges = GetRanges();
    if (rangeIndex >= ranges.size() || ranges[rangeIndex].maximum == DBL_MAX)
        return CConversions::double_to_bstr(GetNumberType(GetValueType()).maximum);
    return FormatValue(ToShownValue(ranges[rangeIndex].maximum));
}
