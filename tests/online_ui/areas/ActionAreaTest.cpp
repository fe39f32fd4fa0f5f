#include "online_ui/areas/ActionArea.h"

#include "tests/online_ui/areas/AreaTest.h"
#include "tests/support/WaitUntil.h"

namespace
{
constexpr long Ok = 100, Cancel = 200, Switch = 14;

class ActionArea : public CAreaTest<CActionArea>
{
protected:
    ActionArea()
    {
        area->AddButton(Ok, L"OK", ButtonGroup::Right);
        area->AddButton(Cancel, L"Cancel", ButtonGroup::Right);
        area->AddButton(Switch, L"Blocks", ButtonGroup::Left);
    }

    long GetLeft(long id) const { return GetWindowBounds(area->GetButton(id)).left; }
};

TEST_F(ActionArea, FillsFromBothEdges)
{
    EXPECT_FALSE(area->AddButton(Ok, L"Twice", ButtonGroup::Left));
    EXPECT_EQ(Bench::GetShownWindows(GetWindow()).size(), 3u);
    EXPECT_EQ((std::vector{GetLeft(Switch), GetLeft(Cancel), GetLeft(Ok)}), (std::vector{10L, 580L, 690L}));

    area->ShowHelpButton(true);
    SavePicture(GetWindow(), L"actions");
    EXPECT_EQ(GetLeft(Ok), 648);
    EXPECT_TRUE(area->RemoveButton(Ok));
    EXPECT_FALSE(area->RemoveButton(Ok));
    EXPECT_EQ(GetLeft(Cancel), 648);
}

TEST_F(ActionArea, HidesALeftButtonThatComesTooClose)
{
    SetWidth(350);
    EXPECT_FALSE(IsWindowVisible(area->GetButton(Switch)));
    SetWidth(351);
    EXPECT_TRUE(IsWindowVisible(area->GetButton(Switch)));
}

TEST_F(ActionArea, FiresForEnabledButtonsByMouseAndKeyboard)
{
    area->EnableAllButtons(false);
    area->EnableButton(Cancel, true);
    Bench::Click(area->GetButton(Ok));
    Bench::Click(area->GetButton(Cancel));
    Bench::PressKey(VK_RETURN);
    Bench::PressKey(VK_SPACE);
    EXPECT_EQ(controller.TakeEvents(), Events(3, "action 200"));
}

TEST_F(ActionArea, MayEndWithAClick)
{
    controller.onEvent = [&](CUIEventBase&) { area->RemoveButton(Switch); };
    Bench::Click(area->GetButton(Switch));
    controller.onEvent = [&](CUIEventBase&) { Remove(area); };
    Bench::Click(area->GetButton(Ok));
    EXPECT_EQ(controller.TakeEvents(), (Events{"action 14", "action 100"}));
    EXPECT_EQ(Bench::GetShownWindows(controller.window.GetHandle()).size(), 0u);
}

TEST_F(ActionArea, StartsEmptyInANewWindow)
{
    DestroyWindow(GetWindow());
    EXPECT_FALSE(area->SetButtonText(L"Yes", Ok));

    area->Create(controller.window.GetHandle());
    EXPECT_TRUE(area->AddButton(Ok, L"OK", ButtonGroup::Right));
    EXPECT_TRUE(area->SetButtonText(L"Yes", Ok));
    EXPECT_EQ(Bench::ReadText(area->GetButton(Ok)), L"Yes");
}

TEST_F(ActionArea, AsksForHelp)
{
    area->ShowHelpButton(true);
    const HWND icon = Bench::GetShownWindows(GetWindow(), WC_STATICW).at(0);
    EXPECT_TRUE(ShowsHand(icon));
    EXPECT_FALSE(ShowsHand(area->GetButton(Ok)));
    AskForHelp(7);

    SetWindowContextHelpId(AddView(3).GetHwnd(), 30);
    controller.activeViewId = 3;
    Bench::Click(icon);
    EXPECT_EQ(controller.TakeEvents(), (Events{"help 0 7", "help 3 30"}));
}

TEST_F(ActionArea, KeepsOneToolTipForEachButton)
{
    area->SetButtonToolTip(L"To the blocks", Switch);
    area->SetButtonToolTip(L"To the device", Switch);
    const HWND toolTip = FindWindowW(TOOLTIPS_CLASSW, nullptr);
    wchar_t text[80] = {};
    TTTOOLINFOW tool = {};
    tool.cbSize = TTTOOLINFOW_V2_SIZE;
    tool.lpszText = text;
    SendMessageW(toolTip, TTM_ENUMTOOLSW, 0, reinterpret_cast<LPARAM>(&tool));
    EXPECT_STREQ(text, L"To the device");
    EXPECT_EQ(reinterpret_cast<HWND>(tool.uId), area->GetButton(Switch));

    area->RemoveAllButtons();
    EXPECT_EQ(SendMessageW(toolTip, TTM_GETTOOLCOUNT, 0, 0), 0);
}

TEST_F(ActionArea, ShowsTheToolTipUnderTheMouse)
{
    area->SetButtonToolTip(L"To the blocks", Switch);
    const HWND toolTip = FindWindowW(TOOLTIPS_CLASSW, nullptr);
    SendMessageW(toolTip, TTM_SETDELAYTIME, TTDT_INITIAL, 1);
    POINT at = {5, 5};
    ClientToScreen(area->GetButton(Switch), &at);
    const auto isShown = [&]
    {
        if (IsWindowVisible(toolTip)) return true;
        SetCursorPos(at.x, at.y);  // again and again: the programs of other tests have the same mouse
        PostMessageW(area->GetButton(Switch), WM_MOUSEMOVE, 0, MAKELPARAM(5, 5));
        return false;
    };
    WaitUntil(isShown);
    SavePicture(toolTip, L"tip");
}

TEST_F(ActionArea, MakesRoomForItsLogo)
{
    const CTemporaryDirectory directory;
    const long height = area->GetHeight() - 20;
    ASSERT_TRUE(area->SetLogoImage(WriteBitmap(directory, {120, 2 * height})));
    EXPECT_FALSE(area->SetLogoImage(directory.GetPath(L"missing.bmp")));
    EXPECT_EQ(GetLeft(Switch), 60 + 23);
    const Bench::CPicture picture(GetWindow());
    EXPECT_EQ(picture.GetColour(69, 12), GetSysColor(COLOR_BTNFACE));
    EXPECT_EQ(picture.GetColour(69, 9 + height), Red);

    area->SetLogoImage(WriteBitmap(directory, {120, 8}));
    EXPECT_EQ(GetLeft(Switch), 120 + 23);

    area->SetLogoText(L"Tarvex", {}, Red);
    const long afterShortText = GetLeft(Switch);
    area->SetLogoText(L"Tarvex Valves", {}, Red);
    SavePicture(GetWindow(), L"actions_logo");
    EXPECT_GT(GetLeft(Switch), afterShortText);
    area->SetLogoText(L"", {}, Red);
    EXPECT_EQ(GetLeft(Switch), 10);
}
}  // namespace
