/*
 * Checks the simulated user, which types, chooses and clicks in real Windows controls, and the
 * pictures taken of them. The fixture gives a test its own top window; Make puts a visible control
 * into it, and the helpers' effects are read back from that control.
 */
#include "bench/screen/User.h"

#include <gmock/gmock.h>

#include "bench/screen/TopWindow.h"
#include "tests/support/Picture.h"

namespace
{
class User : public testing::Test
{
protected:
    HWND Make(const wchar_t* className, DWORD style = 0)
    {
        return CreateChildWindow(top.GetHandle(),
                                 {className, style | WS_VISIBLE, 0, MakeRect(10, 10, 200, 120)});
    }

    Bench::CTopWindow top{
        {300, 200}
    };
};
}  // namespace

TEST_F(User, TypesOnlyIntoAFieldThatTakesInput)
{
    const HWND edit = Make(WC_EDITW);
    EXPECT_TRUE(Bench::Overwrite(edit, L"old"));
    EXPECT_TRUE(Bench::Overwrite(edit, L"0.55"));
    // PressKey names no window, so Overwrite must leave the focus in the field and the caret
    // behind the last character.
    Bench::PressKey(VK_BACK);
    EXPECT_EQ(Bench::ReadText(edit), L"0.5");

    // Disabling the parent leaves the edit's own style untouched, yet input is blocked, so
    // Overwrite has to heed the parent as well.
    EnableWindow(top.GetHandle(), FALSE);
    EXPECT_FALSE(Bench::Overwrite(edit, L"7"));
    EXPECT_EQ(Bench::ReadText(edit), L"0.5");
}

TEST_F(User, ChoosesFromALongList)
{
    const HWND box = Make(WC_COMBOBOXW, CBS_DROPDOWNLIST | WS_VSCROLL);
    for (int i = 0; i < 100; ++i)
        SendMessageW(box, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(std::to_wstring(i).c_str()));

    EXPECT_TRUE(Bench::Choose(box, L"77"));
    EXPECT_EQ(Bench::ReadText(box), L"77");
    // Choosing must also close the list again.
    EXPECT_FALSE(SendMessageW(box, CB_GETDROPPEDSTATE, 0, 0));
    EXPECT_FALSE(Bench::Choose(box, L"100"));
}

TEST_F(User, ClicksAnEntryThatIsFoldedAway)
{
    const HWND tree = Make(WC_TREEVIEWW, TVS_HASBUTTONS);
    TVINSERTSTRUCTW entry = {};
    entry.item.mask = TVIF_TEXT;
    for (std::wstring label : {L"Setup", L"Limits"})
    {
        entry.item.pszText = label.data();
        // The new entry becomes the next one's parent, which nests Limits under Setup; the first
        // parent is null, the root.
        entry.hParent = TreeView_InsertItem(tree, &entry);
    }

    EXPECT_THAT(Bench::GetTreePaths(tree), testing::ElementsAre(L"Setup", L"Setup/Limits"));
    // Setup starts folded, so it must be opened before Limits can be hit.
    EXPECT_TRUE(Bench::ClickTreeEntry(tree, L"Setup/Limits"));
    EXPECT_EQ(Bench::GetSelectedPath(tree), L"Setup/Limits");
    SavePicture(top.GetHandle(), L"tree");
}

TEST_F(User, SeesTheChildrenInAPicture)
{
    Make(WC_STATICW, SS_BLACKRECT);
    const HWND edit =
        CreateChildWindow(top.GetHandle(), {.className = WC_EDITW, .bounds = MakeRect(220, 0, 50, 50)});

    // Coordinates count from the pictured window's own corner; in the top window (25, 40) would
    // lie in the black rectangle.
    EXPECT_EQ(Bench::CPicture(edit).GetColour(25, 40), GetSysColor(COLOR_WINDOW));
    EXPECT_EQ(Bench::CPicture(top.GetHandle()).GetColour(100, 100), GetSysColor(COLOR_3DDKSHADOW));
}
