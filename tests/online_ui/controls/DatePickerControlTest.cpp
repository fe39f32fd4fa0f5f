/*
 * Works a date picker by keys and clicks, and checks which date it shows for a given value and
 * when a changed one is sent. The fixture starts at 7 March 2024. Its helpers step the day or pick
 * from the calendar, and the date is then read back from the picker itself and compared with the
 * events.
 */
#include "online_ui/controls/FdtDatePickerControl.h"
#include "tests/online_ui/controls/FieldFixture.h"

using namespace testing;

class DatePickerControl : public CFieldTest<CFdtDatePickerControl>
{
protected:
    DatePickerControl()
    {
        DateTime_SetFormat(Input(), L"dd.MM.yyyy");  // whatever the locale, the day comes first
        Update(L"value='2024-3-7'");
    }

    void StepToNextDay()
    {
        // The click selects the day field at the left edge, which Up then raises by one.
        Bench::Click(Input(), POINT{8, 10});
        Bench::PressKey(VK_UP);
    }

    void ClickInCalendar()
    {
        Bench::Click(Input(), POINT{GetClientSize(Input()).cx - 5, 10});
        ASSERT_TRUE(Bench::Click(DateTime_GetMonthCal(Input())));  // on a day in the middle of the month
    }

    std::string Date() const
    {
        SYSTEMTIME date = {};
        DateTime_GetSystemtime(Input(), &date);
        return Text(FormatDate(date));
    }
};

TEST_F(DatePickerControl, ShowsAStandInForADateThatIsNone)
{
    const std::pair<std::wstring, const char*> cases[] = {
        {L"2024-02-29 12:00", "2024-02-29"},
        {L"2023-02-29",       "1900-01-01"},
        {L"2024-13-01",       "1900-01-01"},
        {L"1200-01-05",       "1900-01-01"},
    };
    for (const auto& [value, shown] : cases)
    {
        Update(L"value='" + value + L"'");
        EXPECT_EQ(Date(), shown) << value;
    }

    SYSTEMTIME before = {};
    GetSystemTime(&before);
    Update(L"value='20240229'");
    // Today is read before the update, so a change of day in between can only make the date later.
    // Comparing texts works because year, month and day come in that order.
    EXPECT_GE(Date(), Text(FormatDate(before)));
    EXPECT_THAT(Events(), IsEmpty());
}

TEST_F(DatePickerControl, SendsAChangedDateOnce)
{
    EXPECT_FALSE(RepaintsFor(L"value='2024-03-07' label='Calibrated' tooltip='When'"));
    SetFocus(Input());
    Bench::PressKey(VK_RETURN);
    StepToNextDay();
    Update(L"value='2024-03-07'");
    EXPECT_THAT(Events(), IsEmpty());

    // Return sends the 8th, so Leave adds nothing; the second step goes out through Leave alone.
    Bench::PressKey(VK_RETURN);
    Leave();
    StepToNextDay();
    Leave();
    EXPECT_THAT(Events(), ElementsAre("generic 17=2024-03-08", "generic 17=2024-03-09"));

    ClickInCalendar();
    EXPECT_THAT(Events(), ElementsAre("generic 17=" + Date()));
}

TEST_F(DatePickerControl, SendsNoDateThatTheValidatorRefuses)
{
    Update(L"value='2024-03-07'", L"<Validator type='numericRange'/>");
    StepToNextDay();
    Leave();
    EXPECT_THAT(Events(), IsEmpty());
    EXPECT_EQ(IconTip(), "<UI_TEXT_22>");
}

TEST_F(DatePickerControl, KeepsARefusedDate)
{
    RefuseAll();
    Bench::DispatchMessages();
    StepToNextDay();
    Leave();
    // Old data do not displace the refused 8th while the field is writable. Once locked, it takes
    // the 7th again.
    Update(L"value='2024-03-07'");
    EXPECT_EQ(Date(), "2024-03-08");
    EXPECT_EQ(IconTip(), "refused");

    Update(L"value='2024-03-07' enabled='0'");
    EXPECT_EQ(Date(), "2024-03-07");
    EXPECT_EQ(control->GetState(), StateNormal);
}

TEST_F(DatePickerControl, KeepsItsDateWhileLocked)
{
    Update(L"value='2024-03-07' enabled='0'");
    StepToNextDay();
    // The calendar still opens while locked, but the click in it changes nothing.
    ClickInCalendar();
    Leave();
    EXPECT_EQ(Date(), "2024-03-07");
    EXPECT_THAT(Events(), IsEmpty());
}
