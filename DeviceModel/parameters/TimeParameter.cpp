#include "DeviceModel/parameters/TimeParameter.h"

#include <ctime>
#include <utility>

#include "DeviceModel/parameters/DateTimeFormat.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
constexpr long DateAndTime = 0;  // display modes
constexpr long TimeOnly = 1;
constexpr long DaysAndTime = 2;

constexpr long FirstYear = 1984;
constexpr long SecondsPerDay = 24 * 60 * 60;

__time64_t ToLocalTime(const DateTimeFields& fields)
{
    tm time{};
    time.tm_year = fields.year - 1900;
    time.tm_mon = fields.month - 1;
    time.tm_mday = fields.day;
    time.tm_hour = fields.hour;
    time.tm_min = fields.minute;
    time.tm_sec = fields.second;
    time.tm_isdst = -1;  // as the system has it for that date
    return _mktime64(&time);
}
}  // namespace

_bstr_t CTimeParameter::GetEngineeringValue() const
{
    const DWORD milliseconds = GetValueWrapper()->GetMilliseconds();
    const DWORD seconds = milliseconds / 1000;
    const int days = GetValueWrapper()->GetDays();
    const _bstr_t timeOfDay = FormatText(
        L"%02d:%02d:%02d.%03d", {seconds / 3600, seconds / 60 % 60, seconds % 60, milliseconds % 1000});
    switch (GetData().displayMode)
    {
    case DateAndTime:
    {
        const __time64_t instant =
            ToLocalTime({FirstYear, 1, 1}) + static_cast<__time64_t>(days) * SecondsPerDay + seconds;
        tm time{};
        _localtime64_s(&time, &instant);
        return CDateTimeFormat::Format({time.tm_year + 1900, time.tm_mon + 1, time.tm_mday, time.tm_hour,
                                        time.tm_min, time.tm_sec, static_cast<float>(milliseconds % 1000)});
    }
    case TimeOnly:
        return timeOfDay;
    case DaysAndTime:
        return FormatText(L"%dDays-%s", {days, timeOfDay});
    default:
        return L"";
    }
}

bool CTimeParameter::SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText)
{
    if (GetData().displayMode < DateAndTime || GetData().displayMode > DaysAndTime) return false;
    if (Parse(text)) return true;
    errorText = GetLanguageText(L"TIMEPARAMETER_INVALID_TIME_FORMAT");
    return false;
}

bool CTimeParameter::Parse(const _bstr_t& text)
{
    long numbers[] = {FirstYear, 1, 1, 0, 0, 0, 0};  // year, month, day, hour, minute, second, milliseconds
    const std::span<long> all = numbers;
    long days = 0;
    switch (GetData().displayMode)
    {
    case DateAndTime:
        if (!CDateTimeFormat::ReadNumbers(text, L"4-2-2 2:2:2.f", all)) return false;
        break;
    case TimeOnly:
        if (!CDateTimeFormat::ReadNumbers(text, L"2:2:2.f", all.subspan(3))) return false;
        break;
    case DaysAndTime:
        if (!CDateTimeFormat::ReadNumbers(text, L"9Days-2:2:2.f", all.subspan(2))) return false;
        days = std::exchange(numbers[2], 1);
        break;
    }

    const DateTimeFields fields{numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]};
    if (!ValidateDateTime(fields)) return false;

    __time64_t seconds = ToLocalTime(fields) - ToLocalTime({FirstYear, 1, 1});
    if (GetData().displayMode == DateAndTime) days = static_cast<long>(seconds / SecondsPerDay);
    if (days < 0 || days > 0xFFFF) return false;  // as far as the two octets reach: 2163-06-06
    seconds %= SecondsPerDay;
    GetValueWrapper()->SetTime(static_cast<DWORD>(seconds * 1000 + numbers[6]), static_cast<WORD>(days));
    return true;
}

bool CTimeParameter::ValidateDateTime(const DateTimeFields& fields)
{
    return fields.year >= FirstYear && fields.year <= 2168 && fields.IsValid();
}

_bstr_t CTimeValueWrapper::ToString() const
{
    return FormatText(L"%d-%d", {GetMilliseconds(), static_cast<int>(GetDays())});
}
