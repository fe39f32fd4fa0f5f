#include "DeviceModel/parameters/FFTimeParameter.h"

#include <algorithm>
#include <cstring>
#include <cwchar>

#include "DeviceModel/parameters/DateTimeFormat.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
constexpr DWORD MillisecondsPerSecond = 1000;
constexpr DWORD MillisecondsPerMinute = 60 * MillisecondsPerSecond;
constexpr DWORD MillisecondsPerHour = 60 * MillisecondsPerMinute;

// What each number of a date and time may be, and the key of the text that says so.
struct FieldLimits
{
    long minimum;
    long maximum;
    const wchar_t* errorKey;
};
constexpr FieldLimits DateAndTimeLimits[] = {
    {0, 99, L"FF_DATETIME_PARAMETER_INVALID_FORMAT_YEAR"   },
    {1, 12, L"DATETIME_PARAMETER_INVALID_FORMAT_MONTH"     },
    {1, 31, L"DATETIME_PARAMETER_INVALID_FORMAT_DAYOFMONTH"},
    {0, 23, L"DATETIME_PARAMETER_INVALID_FORMAT_HOUR"      },
    {0, 59, L"DATETIME_PARAMETER_INVALID_FORMAT_MINUTE"    },
    {0, 59, L"FF_DATETIME_PARAMETER_INVALID_FORMAT_SECOND" },
};

// "yy-mm-dd hh:mm:ss"; four digits are read so that the check of the year can name them.
constexpr wchar_t DateAndTimePattern[] = L"4-2-2 2:2:2";
constexpr wchar_t DurationPattern[] = L"9:2:2:2";  // days, hours, minutes, seconds
}  // namespace

std::span<const BYTE> CFFTimeValueParameter::GetRawValue() const
{
    const BYTE* const octets = GetValueData();
    std::reverse_copy(octets, octets + m_rawValue.size(), m_rawValue.begin());
    return m_rawValue;
}

_bstr_t CFFTimeValueParameter::GetEngineeringValue() const
{
    const int64_t value = GetValueWrapper()->GetInt64();
    return value < 0 ? _bstr_t(L"-/-") : CDateTimeFormat::Format(CDateTimeFormat::FromTimeValue(value));
}

bool CFFTimeValueParameter::SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText)
{
    try
    {
        const DateTimeFields fields = CDateTimeFormat::Parse(text);
        if (fields.year >= CDateTimeFormat::FirstYear)
        {
            GetValueWrapper()->SetInt64(CDateTimeFormat::ToTimeValue(fields));
            return true;
        }
    }
    catch (const CBaseException&)  // the reason follows
    {
    }
    errorText = FormatLanguageText(L"PARAMETER_INVALID_INPUT_FORMAT", CDateTimeFormat::Description);
    return false;
}

int64_t CFFTimeValueValueWrapper::GetInt64() const
{
    int64_t value = 0;
    std::memcpy(&value, GetOctets(CurrentImage).data(), sizeof(value));
    return value;
}

void CFFTimeValueValueWrapper::SetInt64(int64_t value)
{
    if (value == GetInt64()) return;
    Write(0, {reinterpret_cast<const BYTE*>(&value), sizeof(value)});
    Announce();
}

void CFFTimeValueValueWrapper::SetRawBytes(std::span<const BYTE> octets)
{
    CheckLength(octets);
    const std::vector<BYTE> reversed(octets.rend() - GetSize(), octets.rend());
    CValueWrapper::SetRawBytes(reversed);
}

_bstr_t CFFTimeValueValueWrapper::ToString() const
{
    return FormatText(L"%+d", {GetInt64()});
}

void CFFTimeValueValueWrapper::SetFromString(const _bstr_t& text)
{
    SetInt64(text.length() ? std::wcstoll(text, nullptr, 10) : 0);
}

bool CFFDateAndTimeParameter::SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText)
{
    long n[std::size(DateAndTimeLimits)]{};
    const wchar_t* errorKey = nullptr;
    if (!CDateTimeFormat::ReadNumbers(text, DateAndTimePattern, n))
        errorKey = L"DATETIME_PARAMETER_INVALID_FORMAT";
    for (size_t i = 0; i < std::size(n) && !errorKey; i++)
        if (n[i] < DateAndTimeLimits[i].minimum || n[i] > DateAndTimeLimits[i].maximum)
            errorKey = DateAndTimeLimits[i].errorKey;
    if (!errorKey && !DateTimeFields{n[0], n[1], n[2], n[3], n[4], n[5]}.IsValid())
        errorKey = L"DATETIME_PARAMETER_INVALID_FORMAT_DAYOFMONTH";

    if (errorKey)
    {
        errorText = GetLanguageText(errorKey);
        return false;
    }
    GetValueWrapper()->SetFromString(text);
    return true;
}

_bstr_t CFFDateAndTimeValueWrapper::ToString() const
{
    const std::span<const BYTE> octets = GetOctets(CurrentImage);
    const DWORD milliseconds = octets[0] << 8 | octets[1];
    return FormatText(L"%02d-%02d-%02d %02d:%02d:%02d",
                      {octets[6] & 0x7F, octets[5] & 0x3F, octets[4] & 0x1F, octets[3] & 0x1F,
                       octets[2] & 0x3F, milliseconds / MillisecondsPerSecond});
}

void CFFDateAndTimeValueWrapper::SetFromString(const _bstr_t& text)
{
    if (text == ToString()) return;  // keeps the day of the week and the summer time

    long n[std::size(DateAndTimeLimits)]{};
    CDateTimeFormat::ReadNumbers(text, DateAndTimePattern, n);
    const DWORD milliseconds = n[5] * MillisecondsPerSecond;
    const BYTE octets[] = {static_cast<BYTE>(milliseconds >> 8),
                           static_cast<BYTE>(milliseconds),
                           static_cast<BYTE>(n[4]),
                           static_cast<BYTE>(n[3]),
                           static_cast<BYTE>(n[2]),
                           static_cast<BYTE>(n[1]),
                           static_cast<BYTE>(n[0])};
    Write(0, octets);
    Announce();
}

bool CFFDurationParameter::SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText)
{
    long n[4]{};
    if (!CDateTimeFormat::ReadNumbers(text, DurationPattern, n) || std::ranges::min(n) < 0 || n[0] > 0xFFFF ||
        n[1] > 23 || n[2] > 59 || n[3] > 59)
    {
        errorText = GetLanguageText(L"PARAMETER_INVALID_VALUE");
        return false;
    }
    GetValueWrapper()->SetFromString(text);
    return true;
}

_bstr_t CFFDurationValueWrapper::ToString() const
{
    const DWORD milliseconds = GetMilliseconds();
    return FormatText(L"%d:%02d:%02d:%02d", {static_cast<int>(GetDays()), milliseconds / MillisecondsPerHour,
                                             milliseconds % MillisecondsPerHour / MillisecondsPerMinute,
                                             milliseconds % MillisecondsPerMinute / MillisecondsPerSecond});
}

void CFFDurationValueWrapper::SetFromString(const _bstr_t& text)
{
    if (text == ToString()) return;  // keeps the fraction of the second

    long n[4]{};
    CDateTimeFormat::ReadNumbers(text, DurationPattern, n);
    SetTime(n[1] * MillisecondsPerHour + n[2] * MillisecondsPerMinute + n[3] * MillisecondsPerSecond,
            static_cast<WORD>(n[0]));
}
