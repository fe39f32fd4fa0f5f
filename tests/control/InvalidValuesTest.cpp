// Values of the positioner beyond their limits, which nobody has typed.

#include "tests/control/Desk.h"
#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
using InvalidValues = CControlTest;

// As a new positioner has them: from 1 to 255, and from 1 on.
TEST_F(InvalidValues, OfTheDeviceBlockNothingUntilTheyAreEdited)
{
    // The index of ALERT_KEY in each of the six blocks. STRATEGY lies one below it, for example
    // 1003 beside 1004.
    constexpr unsigned AlertKeys[] = {1004, 1104, 1204, 1304, 1404, 1504};
    constexpr Bench::Item Channel = {1222};
    for (const unsigned index : AlertKeys) positioner.SetNumber({index}, 0);
    positioner.SetNumber(Channel, 0);
    GoOnline();
    screen->Use(ActionSwitchLevel);

    const std::vector<std::wstring> pages = Bench::GetTreePaths(screen->GetTree());
    // The overview and one page for each block, seven in all. The loop leaves out the overview.
    ASSERT_THAT(pages, SizeIs(1 + std::size(AlertKeys)));
    for (size_t i = 1; i < pages.size(); ++i)
    {
        SCOPED_TRACE(PrintToString(pages[i]));
        screen->Visit(pages[i]);
        EXPECT_TRUE(screen->Enter(L"STRATEGY", L"7"));
        screen->Use(ActionApply);
        // The zero in ALERT_KEY neither holds up the apply nor is sent along with STRATEGY.
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(EndsWith("03 0007")));
    }

    EXPECT_TRUE(screen->Enter(L"ALERT_KEY", L"5"));
    EXPECT_TRUE(screen->Offers(ActionApply));
    EXPECT_TRUE(screen->Enter(L"ALERT_KEY", L"300"));
    EXPECT_FALSE(screen->Offers(ActionApply));
    // 0 is below the range just as 300 is above it, but it is what the positioner has, so typing
    // it ends the edit.
    EXPECT_TRUE(screen->Enter(L"ALERT_KEY", L"0"));
    screen->Visit(ResourceBlock);
    EXPECT_THAT(GetDialogs(), IsEmpty()) << "The positioner's own value is no edit";

    EXPECT_TRUE(screen->Enter(L"ALERT_KEY", L"300"));
    screen->Visit(DiagnosticsBlock);
    EXPECT_THAT(GetDialogs(), ElementsAre(HasSubstr("is invalid")));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(InvalidValues, LeaveACounterPastItsEndToBeClearedOrKept)
{
    // One past the end. The first apply must go through without sending the count, and the second
    // must accept 7 in its place.
    positioner.SetNumber({1529}, 100001);
    GoOnline().Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    screen->Use(ActionApply);
    EXPECT_TRUE(screen->Enter(Count, L"7"));
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000, CountOf7));
}
}  // namespace
