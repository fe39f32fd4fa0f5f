/*
 * Drives a real toolbar window through clicks and toolbar messages and compares the events that
 * reach the controller. Buttons get their picture from a cached icon, a resource or a bitmap file.
 * The controller's onEvent runs while the click is still being handled, which lets a test rebuild
 * the toolbar from inside its own button's event.
 */
#include "online_ui/areas/ToolbarArea.h"

#include "online_ui/common/Resources.h"
#include "tests/online_ui/areas/AreaTest.h"

namespace
{
using enum ToolbarButtonKind;

class ToolbarArea : public CAreaTest<CToolbarArea>
{
protected:
    void Add(long id, ToolbarButtonKind kind, const _bstr_t& toolTip = L"", IconId icon = IconRefresh)
    {
        area->AddButtonFromIcon(id, GetCachedIcon(icon), kind, toolTip);
    }

    // As the tooltip window gets it.
    std::string ReadToolTip(long id) const
    {
        wchar_t text[400] = {};
        TTTOOLINFOW tool = {};
        // The structure size without the lpReserved member is accepted by version 5 of the common
        // controls too.
        tool.cbSize = TTTOOLINFOW_V2_SIZE;
        tool.hwnd = GetWindow();
        tool.uId = id;
        tool.lpszText = text;
        SendMessageW(reinterpret_cast<HWND>(area->Send(TB_GETTOOLTIPS)), TTM_GETTEXTW, std::size(text),
                     reinterpret_cast<LPARAM>(&tool));
        return Text(text);
    }
};

TEST_F(ToolbarArea, TellsWhatAButtonIsAfterTheClick)
{
    std::vector<ButtonState> states;
    controller.onEvent = [&](CUIEventBase& event)
    { states.push_back(static_cast<CActionEvent&>(event).GetState()); };
    Add(10, TogglePressed, L"", IconNavigationTree);
    Add(11, ToggleReleased);
    area->AddSeparator();
    Add(12, Push);
    Add(13, PushDisabled);
    SavePicture(GetWindow(), L"toolbar");

    for (const long id : {10, 10, 11, 12, 13}) Bench::ClickToolButton(GetWindow(), id);
    EXPECT_EQ(controller.TakeEvents(), (Events{"action 10", "action 10", "action 11", "action 12"}));
    // Button 10 starts pressed, so its two clicks give released, then pressed; 11 goes from
    // released to pressed; 12 has no toggle state. The disabled 13 sends nothing.
    EXPECT_EQ(states, (std::vector{ButtonReleased, ButtonPressed, ButtonPressed, ButtonPlain}));
    EXPECT_EQ(GetWindowBounds(GetWindow()).top, 100);
}

TEST_F(ToolbarArea, ExplainsItsButtons)
{
    Add(10, Push, L"Print");
    area->EnableButton(10, false);
    EXPECT_EQ(ReadToolTip(10), "<UI_TEXT_27>");
    area->EnableButton(10, true);
    EXPECT_EQ(ReadToolTip(10), "Print");

    Add(11, Push, std::wstring(300, L'x').c_str());
    NMTTDISPINFOW request = {};
    request.hdr = {nullptr, 11, TTN_GETDISPINFOW};
    area->Send(WM_NOTIFY, 11, reinterpret_cast<LPARAM>(&request));
    // Of 300 characters 255 stay and three dots follow. These 258 don't fit the 80 of
    // request.szText, so lpszText has to point to another buffer.
    EXPECT_EQ(Text(request.lpszText), std::string(255, 'x') + "...");
}

TEST_F(ToolbarArea, HasNoButtonWithoutAPicture)
{
    const CTemporaryDirectory directory;
    area->AddButtonFromIcon(1, nullptr, Push, L"");
    area->AddButtonFromResource(2, 999, Push, L"");
    area->AddButtonFromFile(3, directory.GetPath(L"missing.bmp"), Push, L"");
    EXPECT_EQ(area->Send(TB_BUTTONCOUNT), 0);

    area->AddButtonFromResource(2, IDB_TOOLBOX, Push, L"");
    area->AddButtonFromFile(3, WriteBitmap(directory, {64, 30}), Push, L"");
    EXPECT_EQ(area->Send(TB_BUTTONCOUNT), 2);
    // The refused attempts took up no image index: button 3 has the second picture.
    EXPECT_EQ(area->Send(TB_GETBITMAP, 3), 1);
}

TEST_F(ToolbarArea, IsRebuiltByItsOwnButtonAndKeepsNoOldPictures)
{
    Add(14, Push, L"To the blocks");
    Add(10, Push, L"Tree");
    controller.onEvent = [&](CUIEventBase&)
    {
        // There is no button 12; removing it must leave the others as they are.
        area->RemoveButton(12);
        area->RemoveButton(14);
        Add(14, Push, L"To the device");
    };
    Bench::ClickToolButton(GetWindow(), 14);

    EXPECT_EQ(ImageList_GetImageCount(reinterpret_cast<HIMAGELIST>(area->Send(TB_GETIMAGELIST))), 2);
    // With the old picture of 14 gone, that of 10 moves from index 1 to 0, and the new 14 gets
    // index 1.
    EXPECT_EQ(area->Send(TB_GETBITMAP, 10), 0);
    EXPECT_EQ(area->Send(TB_GETBITMAP, 14), 1);
    EXPECT_EQ(ReadToolTip(14), "To the device");
}
}  // namespace
