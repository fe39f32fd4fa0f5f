#pragma once

#include <cstdint>
#include <span>

#include "platform/com/Com.h"

// A calendar of its own: no time zone and no summer time.
struct DateTimeFields
{
    long year = 0;
    long month = 0;
    long day = 0;
    long hour = 0;
    long minute = 0;
    long second = 0;
    float milliseconds = 0;

    bool IsValid() const;
    long DaysInYear() const;
    long DaysInMonth(long month) const;
    long DayOfYear() const;  // from 0
    int64_t DaysSince(long startYear) const;
};

bool IsLeapYear(long year);

// FF time values, counts of 1/32 ms since 1972-01-01, and their text.
class CDateTimeFormat
{
public:
    static constexpr wchar_t Description[] = L"yyyy-mm-dd hh:mm:ss.mmm";
    static constexpr long FirstYear = 1972;

    static DateTimeFields Parse(const _bstr_t& text);  // one to three digits after the point; throws
    static _bstr_t Format(const DateTimeFields& fields);
    static int64_t ToTimeValue(const DateTimeFields& fields);
    static DateTimeFields FromTimeValue(int64_t value);

    // The numbers of a text that looks like the pattern; after a failure those before it. In the pattern a
    // digit stands for a number of at most so many digits, "f" for one to three digits of a second, which are
    // given as milliseconds, and anything else for itself. Blanks and a minus may stand before a number.
    static bool ReadNumbers(const _bstr_t& text, const wchar_t* pattern, std::span<long> numbers);
};
