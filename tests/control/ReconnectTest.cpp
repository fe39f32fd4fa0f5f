/*
 * Checks how often a failed connection is tried again and which windows profit when it succeeds.
 * Each test injects a fault before it goes online, counts the connects or dialogs that follow,
 * then clears the faults and lets a refresh or a print bring the values. TakeServices empties the
 * record, so each count covers only the steps since the last one.
 */
#include "tests/control/Desk.h"

#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
using Reconnecting = CControlTest;

// The header's and the page's reads, which wait behind the upload, must not each connect anew.
TEST_F(Reconnecting, AfterAFailedUploadIsTriedOnceAndThenOnlyWhenTheUserAsks)
{
    parent.Inject("ServiceError FmsRead 1105");
    GoOnline();
    EXPECT_THAT(parent.TakeServices(), Contains("Connect").Times(2));
    EXPECT_THAT(GetDialogs(), SizeIs(2));

    screen->Visit(ShutOff);
    EXPECT_THAT(parent.TakeServices(), Contains("Connect").Times(1));
    EXPECT_THAT(GetDialogs(), SizeIs(3));

    parent.ClearFaults();
    screen->Use(ActionRefresh);
    EXPECT_EQ(screen->Read(Limit), L"50000");
}

TEST_F(Reconnecting, ByAPrintOpensThePagesOfAllWindows)
{
    parent.Inject("Refuse Connect");
    GoOnline();
    CScreen other(frame);
    SettleWith(other);
    for (CScreen* const control : {&other, screen.get()}) control->Visit(ShutOff);

    const size_t dialogs = GetDialogs().size();
    screen->Use(ActionPrint);
    EXPECT_THAT(Text(printout), HasSubstr("stored values"));
    EXPECT_THAT(GetDialogs(), SizeIs(dialogs + 1));

    parent.ClearFaults();
    screen->Use(ActionPrint);
    SettleWith(other);
    EXPECT_THAT(Text(printout), AllOf(HasSubstr("display=\"50000\""), Not(HasSubstr("stored values"))));
    EXPECT_THAT(GetDialogs(), SizeIs(dialogs + 1));
    // Neither page was refreshed by its own window; the connection made for the print has filled
    // both.
    for (const CScreen* const control : {&other, screen.get()})
    {
        EXPECT_EQ(control->Read(Limit), L"50000");
        EXPECT_EQ(control->Read(TransducerMode), L"Auto");
    }
}
}  // namespace
