#include "DeviceModel/parameters/DateTimeFormat.h"

#include <algorithm>
#include <string_view>

#include "framework/foundation/BaseException.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
constexpr int64_t UnitsPerMillisecond = 32;
constexpr int64_t UnitsPerSecond = 1000 * UnitsPerMillisecond;
constexpr int64_t UnitsPerMinute = 60 * UnitsPerSecond;
constexpr int64_t UnitsPerHour = 60 * UnitsPerMinute;
constexpr int64_t UnitsPerDay = 24 * UnitsPerHour;
constexpr int64_t DaysIn400Years = 146097;
}  // namespace

bool IsLeapYear(long year)
{
    return (year % 4 == 0 && year % 100 != 0) || year % 400 == 0;
}

bool DateTimeFields::IsValid() const
{
    return month >= 1 && month <= 12 && day >= 1 && day <= DaysInMonth(month) && hour >= 0 && hour <= 23 &&
           minute >= 0 && minute <= 59 && second >= 0 && second <= 59 && milliseconds >= 0 &&
           milliseconds <= 999;
}

long DateTimeFields::DaysInYear() const
{
    return IsLeapYear(year) ? 366 : 365;
}

long DateTimeFields::DaysInMonth(long ofMonth) const
{
    if (ofMonth == 2) return IsLeapYear(year) ? 29 : 28;
    return ofMonth == 4 || ofMonth == 6 || ofMonth == 9 || ofMonth == 11 ? 30 : 31;
}

long DateTimeFields::DayOfYear() const
{
    long days = day - 1;
    for (long before = 1; before < month; before++) days += DaysInMonth(before);
    return days;
}

int64_t DateTimeFields::DaysSince(long startYear) const
{
    int64_t days = DayOfYear();
    for (DateTimeFields before{startYear}; before.year < year; before.year++) days += before.DaysInYear();
    return days;
}

DateTimeFields CDateTimeFormat::Parse(const _bstr_t& text)
{
    long n[7]{};
    const bool complete = ReadNumbers(text, L"4-2-2 2:2:2.f", n);
    const DateTimeFields fields{n[0], n[1], n[2], n[3], n[4], n[5], static_cast<float>(n[6])};
    if (!complete || !fields.IsValid()) throw CBaseException("CDateTimeFormat::Parse", Description, L"");
    return fields;
}

_bstr_t CDateTimeFormat::Format(const DateTimeFields& fields)
{
    return FormatText(L"%04d-%02d-%02d %02d:%02d:%02d.%03d",
                      {fields.year, fields.month, fields.day, fields.hour, fields.minute, fields.second,
                       static_cast<long>(fields.milliseconds)});
}

int64_t CDateTimeFormat::ToTimeValue(const DateTimeFields& fields)
{
    return fields.DaysSince(FirstYear) * UnitsPerDay + fields.hour * UnitsPerHour +
           fields.minute * UnitsPerMinute + fields.second * UnitsPerSecond +
           static_cast<int64_t>(fields.milliseconds * UnitsPerMillisecond);
}

DateTimeFields CDateTimeFormat::FromTimeValue(int64_t value)
{
    const auto take = [&value](int64_t unit)
    {
        const int64_t count = value / unit;
        value %= unit;
        return count;
    };
    int64_t days = take(UnitsPerDay);
    DateTimeFields fields;
    fields.hour = static_cast<long>(take(UnitsPerHour));
    fields.minute = static_cast<long>(take(UnitsPerMinute));
    fields.second = static_cast<long>(take(UnitsPerSecond));
    fields.milliseconds = static_cast<float>(value) / UnitsPerMillisecond;

    fields.year = FirstYear + static_cast<long>(days / DaysIn400Years) * 400;
    for (days %= DaysIn400Years; days >= fields.DaysInYear(); fields.year++) days -= fields.DaysInYear();
    for (fields.month = 1; days >= fields.DaysInMonth(fields.month); fields.month++)
        days -= fields.DaysInMonth(fields.month);
    fields.day = static_cast<long>(days) + 1;
    return fields;
}

bool CDateTimeFormat::ReadNumbers(const _bstr_t& text, const wchar_t* pattern, std::span<long> numbers)
{
    constexpr std::wstring_view digits = L"0123456789";
    std::wstring_view rest = ToView(text);
    auto number = numbers.begin();
    for (; *pattern; pattern++)
    {
        const bool fraction = *pattern == L'f';
        const size_t width = fraction ? 3 : digits.find(*pattern);
        if (*pattern == L' ') continue;  // the number that follows skips the blanks
        if (width == digits.npos)
        {
            if (!rest.starts_with(*pattern)) return false;
            rest.remove_prefix(1);
            continue;
        }

        if (!fraction) rest.remove_prefix(std::min(rest.find_first_not_of(L" \t"), rest.size()));
        const bool negative = !fraction && rest.starts_with(L'-');
        if (negative) rest.remove_prefix(1);

        const size_t length = std::min({rest.find_first_not_of(digits), rest.size(), width});
        if (!length) return false;
        *number = 0;
        for (const wchar_t digit : rest.substr(0, length)) *number = *number * 10 + (digit - L'0');
        for (size_t i = length; fraction && i < width; i++) *number *= 10;
        if (negative) *number = -*number;
        rest.remove_prefix(length);
        ++number;
    }
    return rest.empty();
}
