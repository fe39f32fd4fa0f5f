/*
 * Sends real TAB keys through a top window and reads where the focus lands. Each control registers
 * its areas under slots, with a pointer as the key that tells one control from another; TAB goes
 * through the fields of one area and then on to the next slot. Each field holds one letter, so a
 * walk reads as a word. The fixture creates its windows in another order than the slots, so a walk
 * that followed the window order would give a different word.
 */
#include "online_ui/host/TabNavigation.h"

#include <gmock/gmock.h>

#include "bench/frame/Wait.h"
#include "bench/screen/TopWindow.h"
#include "bench/screen/User.h"
#include "online_ui/common/ApplicationView.h"

namespace
{
class CPanel : public CWindow
{
public:
    CPanel(HWND parent, std::initializer_list<const wchar_t*> fields)
    {
        // The panel must be a control parent for the dialog navigation to enter it.
        Create(parent, {.className = WC_STATICW, .extendedStyle = WS_EX_CONTROLPARENT});
        for (const wchar_t* text : fields)
        {
            // A label without a tab stop stands before each field, and a walk has to skip it.
            CreateChildWindow(GetHandle(), {.className = WC_STATICW});
            CreateChildWindow(
                GetHandle(),
                {.className = WC_EDITW, .style = WS_VISIBLE | WS_TABSTOP | ES_AUTOHSCROLL, .text = text});
        }
    }

    // The last field that the navigation asked this panel to scroll to.
    HWND scrolledTo = nullptr;

private:
    MessageResult OnMessage(const WindowMessage& message) override
    {
        if (message.id == WM_SCROLL_CHILD_INTO_VIEW) scrolledTo = reinterpret_cast<HWND>(message.wParam);
        return {};
    }
};

class TabNavigation : public testing::Test
{
protected:
    TabNavigation()
    {
        RegisterTabWindow(this, TabSlotNavigation, tree);
        RegisterTabWindow(this, TabSlotView, view.GetHandle());
        RegisterTabWindow(this, TabSlotActions, actions.GetHandle());
        RegisterTabWindow(this, TabSlotIdentification, header.GetHandle());
        SetFocus(tree);
    }
    ~TabNavigation() override
    {
        // Also covers slots that a test has already given up, so the calls must tolerate an empty
        // slot.
        for (unsigned slot = 0; slot < TabSlotCount; ++slot) UnregisterTabWindow(this, TabSlot(slot));
    }

    // The windows that TAB reaches, each by its letter.
    static std::wstring Walk(int steps, UINT heldKey = 0)
    {
        std::wstring way;
        while (steps--)
        {
            Bench::PressKey(VK_TAB, heldKey);
            way += Bench::ReadText(GetFocus());
        }
        return way;
    }
    HWND Find(const wchar_t* letter) const { return Bench::FindShownWindow(top.GetHandle(), letter); }

    // Declared first because the other windows need its handle as their parent.
    const Bench::CTopWindow top{
        {300, 200}
    };
    CPanel header{
        top.GetHandle(), {L"h", L"i"}
    };
    const HWND tree = CreateChildWindow(
        top.GetHandle(), {.className = WC_TREEVIEWW, .style = WS_VISIBLE | WS_TABSTOP, .text = L"T"});
    CPanel actions{top.GetHandle(), {L"o"}};
    CPanel view{
        top.GetHandle(), {L"a", L"b", L"c"}
    };
};
}  // namespace

TEST_F(TabNavigation, GoesRoundInBothDirections)
{
    // Three fields, one button area, two header fields and the tree make seven stops, so the
    // seventh step is back at the start.
    EXPECT_EQ(Walk(7), L"abcohiT");
    EXPECT_EQ(Walk(7, VK_SHIFT), L"ihocbaT");
}

TEST_F(TabNavigation, PassesOverWhatCannotBeUsed)
{
    // Three different reasons to be skipped: a disabled field, enabled fields in a disabled panel,
    // and a hidden panel.
    EnableWindow(Find(L"c"), FALSE);
    EnableWindow(header.GetHandle(), FALSE);
    SetWindowShown(actions.GetHandle(), false);
    EXPECT_EQ(Walk(3), L"abT");

    // The destroyed view is still registered. With the tree as the last usable stop, TAB comes
    // back to it.
    view.Destroy();
    EXPECT_EQ(Walk(2), L"TT");
}

TEST_F(TabNavigation, AsksThePageToShowEachField)
{
    for (const wchar_t* letter : {L"a", L"b"})
    {
        Walk(1);
        EXPECT_EQ(view.scrolledTo, Find(letter));
    }
}

TEST_F(TabNavigation, StaysInTheAreaWithControlHeld)
{
    // From the last field a plain TAB would leave for the buttons.
    SetFocus(Find(L"c"));
    Walk(1, VK_CONTROL);
    EXPECT_TRUE(IsChild(view.GetHandle(), GetFocus()));
}

TEST_F(TabNavigation, LetsEachTypedCharacterThroughOnce)
{
    Walk(1);
    // TAB has selected the old text, so typing replaces it. A character handled twice would leave
    // more than "12".
    Bench::Type(L"12");
    EXPECT_EQ(Bench::ReadText(GetFocus()), L"12");
}

TEST_F(TabNavigation, AHiddenFieldThatHasKeptTheFocusGetsNoKeys)
{
    const HWND field = Find(L"a");
    SetFocus(field);
    // Windows leaves the focus on a field whose parent gets hidden, so a posted character would
    // still change it if the navigation did not swallow it.
    SetWindowShown(view.GetHandle(), false);
    PostMessageW(field, WM_CHAR, L'1', 0);
    Bench::DispatchMessages();
    EXPECT_EQ(Bench::ReadText(field), L"a");
}

TEST_F(TabNavigation, KeepsControlsApartAndEndsWithTheirLastSlot)
{
    const CPanel other(top.GetHandle(), {L"x", L"y"});
    // TabSlotCount is the number of slots and not a slot itself, so it is refused.
    EXPECT_FALSE(RegisterTabWindow(&other, TabSlotCount, other.GetHandle()));
    EXPECT_TRUE(RegisterTabWindow(&other, TabSlotView, other.GetHandle()));
    SetFocus(Find(L"x"));
    EXPECT_EQ(Walk(3), L"yxy");

    // With its last slot gone the other control has no navigation left, and TAB leaves the focus
    // where it is. The first control goes on without its button area: from "c" straight to "h".
    UnregisterTabWindow(&other, TabSlotView);
    UnregisterTabWindow(this, TabSlotActions);
    const HWND last = GetFocus();
    Walk(1);
    EXPECT_EQ(GetFocus(), last);
    SetFocus(tree);
    EXPECT_EQ(Walk(4), L"abch");
}
