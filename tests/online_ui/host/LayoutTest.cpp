/*
 * Checks how the control shares its area among five stacked bands, and where the bar between tree
 * and page starts. GetHeights reads the real window bounds and checks on each call that the bands
 * are stacked without gaps, so the tests need to compare just the heights. Wishes for the bar are
 * set in an action on CreateInitialUI, which runs before the layout is built.
 */
#include "tests/online_ui/host/HostTest.h"

#include <numeric>

using namespace testing;

namespace
{
class Layout : public CHostTest
{
protected:
    enum Band
    {
        Identification,
        Toolbar,
        Splitter,
        Actions,
        Status,
    };

    // They follow each other without a gap, and fill the control.
    std::vector<long> GetHeights() const
    {
        Bench::DispatchMessages();
        const IUIController& controller = GetController();
        // The order must match Band, whose values index the returned heights.
        const HWND bands[] = {controller.GetIdentificationArea()->GetHwnd(),
                              static_cast<CToolbarArea*>(controller.GetToolbarArea())->GetHandle(),
                              controller.GetApplicationAreaWindow(),
                              static_cast<CActionArea*>(controller.GetActionArea())->GetHandle(),
                              static_cast<CStatusArea*>(controller.GetStatusArea())->GetHandle()};
        const SIZE size = GetClientSize(window.GetControlWindow());
        std::vector<long> heights;
        for (HWND band : bands)
        {
            const RECT bounds = GetWindowBounds(band);
            // The top of a band must equal the sum of the heights above it: after bands of 30 and
            // 25 the third starts at 55. A band of height 0 fits this rule too.
            EXPECT_EQ(bounds.top, std::accumulate(heights.begin(), heights.end(), 0));
            EXPECT_EQ(SizeOf(bounds).cx, size.cx);
            heights.push_back(SizeOf(bounds).cy);
        }
        EXPECT_EQ(std::accumulate(heights.begin(), heights.end(), 0), size.cy);
        return heights;
    }
    // The right edge serves as the width because the tree begins at the left edge.
    long GetTreeWidth() const { return GetWindowBounds(Find(WC_TREEVIEWW)).right; }
};
}  // namespace

TEST_F(Layout, AHiddenAreaLeavesItsHeightToThePage)
{
    Start();
    const std::vector<long> all = GetHeights();
    // Each band needs a real height, or hiding it would prove nothing below.
    EXPECT_THAT(all, Each(Gt(15)));

    const std::pair<Band, void (IUIController::*)(bool)> cases[] = {
        {Identification, &IUIController::HideIdentificationArea},
        {Toolbar,        &IUIController::HideToolbarArea       },
        {Actions,        &IUIController::HideActionArea        },
        {Status,         &IUIController::HideStatusArea        },
    };
    for (const auto& [band, hide] : cases)
    {
        SCOPED_TRACE(band);
        (GetController().*hide)(true);
        // The page gains exactly the height of the hidden band, and showing the band again
        // restores all five heights.
        EXPECT_EQ(GetHeights()[Splitter], all[Splitter] + all[band]);
        (GetController().*hide)(false);
        EXPECT_EQ(GetHeights(), all);
    }
}

TEST_F(Layout, InALowWindowTheStatusBarAndTheButtonsComeFirst)
{
    Start();
    const std::vector<long> all = GetHeights();
    // The status bar and the toolbar get their full height first and the remaining 9 pixels go to
    // the buttons. With 9 pixels in all, the status bar takes everything.
    window.Resize({640, all[Status] + all[Toolbar] + 9});
    EXPECT_THAT(GetHeights(), ElementsAre(0, all[Toolbar], 0, 9, all[Status]));
    window.Resize({640, 9});
    EXPECT_THAT(GetHeights(), ElementsAre(0, 0, 0, 0, 9));
    // The tree keeps the focus although its band has shrunk to nothing.
    EXPECT_EQ(GetFocus(), Find(WC_TREEVIEWW));
}

TEST_F(Layout, TheBarStartsInTheMiddle)
{
    Start();
    EXPECT_EQ(GetTreeWidth(), GetClientSize(GetController().GetApplicationAreaWindow()).cx / 2);
}

TEST_F(Layout, TheBarStartsAtTheWantedWidth)
{
    journal.actions["CreateInitialUI"] = [&] { GetController().SetNavigationAreaWidth(123); };
    Start();
    EXPECT_EQ(GetTreeWidth(), 123);
}

TEST_F(Layout, TheBarStartsAtTheWantedRatio)
{
    journal.actions["CreateInitialUI"] = [&] { GetController().SetNavigationAreaWidthRatio(0.25); };
    Start();
    // A quarter of the fixture's 800 pixels.
    EXPECT_EQ(GetTreeWidth(), 200);
}

TEST_F(Layout, TheRatioHoldsForAControlThatGetsItsSizeLater)
{
    const RECT empty = {};
    // Leaves the control without a size during the start. The ratio has to be remembered and
    // applied on the later resize: 0.25 of 1000 is 250, give or take rounding and borders.
    control.SetObjectRects(&empty, &empty);
    journal.actions["CreateInitialUI"] = [&] { GetController().SetNavigationAreaWidthRatio(0.25); };
    Start();
    window.Resize({1000, 600});
    EXPECT_NEAR(GetTreeWidth(), 250, 2);
}
