/*
 * Drives a plain and a custom combo box with clicks, keys and window messages, and checks what
 * they show and which events reach the controller. The fixture loads four choices and the value 1,
 * so a test starts at OOS. Behaviour that both kinds share runs as typed tests, once for either
 * class. The tests after them pin down differences: the plain box sends at a key step and keeps
 * its entries when data bring no choices, while the custom one waits for Return or the loss of
 * focus and empties its list.
 */
#include "online_ui/controls/FdtComboBoxControl.h"
#include "online_ui/common/TextExtent.h"
#include "tests/online_ui/controls/FieldFixture.h"

using namespace testing;

// Man and Twin share the tag 8, so a look-up by value has two candidates and the order of the
// entries decides.
constexpr wchar_t Modes[] =
    L"<ChoiceCollection><Choice caption='OOS' tag='1'/><Choice caption='Man' tag='8'/>"
    L"<Choice caption='Auto' tag='16'/><Choice caption='Twin' tag='8'/></ChoiceCollection>";

template <class Control>
class CComboBoxTest : public CFieldTest<Control>
{
protected:
    CComboBoxTest() { this->Update(L"value='1'", Modes); }

    // Opens the list, and moves the mouse over its third entry.
    void PointAtAuto()
    {
        Bench::Click(this->Input());
        COMBOBOXINFO box = {};
        box.cbSize = sizeof box;
        GetComboBoxInfo(this->Input(), &box);
        RECT line = {};
        SendMessageW(box.hwndList, LB_GETITEMRECT, 2, reinterpret_cast<LPARAM>(&line));
        // The point lies two pixels inside the entry, in the list's client coordinates. Moving
        // there selects index 2, counted from zero, without a click.
        SendMessageW(box.hwndList, WM_MOUSEMOVE, 0, MAKELPARAM(line.left + 2, line.top + 2));
        ASSERT_EQ(SendMessageW(this->Input(), CB_GETCURSEL, 0, 0), 2);
    }
};

template <class Control>
using ComboBoxes = CComboBoxTest<Control>;
using BothBoxes = Types<CFdtComboBoxControl, CFdtCustomComboBoxControl>;

TYPED_TEST_SUITE(ComboBoxes, BothBoxes);
using ComboBoxPlain = CComboBoxTest<CFdtComboBoxControl>;
using ComboBoxCustom = CComboBoxTest<CFdtCustomComboBoxControl>;

TYPED_TEST(ComboBoxes, ShowsTheFirstChoiceWithTheValueOrNone)
{
    // 8 fits Man and Twin, and the first one wins. 2 fits none, so the box goes blank instead of
    // keeping the entry from the row before. An unavailable value is still shown.
    const std::pair<const wchar_t*, const char*> cases[] = {
        {L"value='8'",                "Man" },
        {L"value='2'",                ""    },
        {L"value='16' available='0'", "Auto"},
        {L"",                         ""    },
    };
    for (const auto& [data, shown] : cases)
    {
        this->Update(data, Modes);
        EXPECT_EQ(this->Shown(), shown) << data;
    }
    EXPECT_THAT(Bench::GetEntries(this->Input()), ElementsAre(L"OOS", L"Man", L"Auto", L"Twin"));
    EXPECT_THAT(this->Events(), IsEmpty());
}

TYPED_TEST(ComboBoxes, KeepsAnEntryWithoutCaptionEmpty)
{
    const CTextChurn churn(this->Input());
    this->Update(L"value='1'", L"<ChoiceCollection><Choice caption='' tag='1'/></ChoiceCollection>");
    EXPECT_THAT(Bench::GetEntries(this->Input()), ElementsAre(L""));
}

TYPED_TEST(ComboBoxes, SendsAClickedEntryOnce)
{
    ASSERT_TRUE(Bench::Choose(this->Input(), L"Auto"));
    this->Leave();
    EXPECT_THAT(this->Events(), ElementsAre("combo 17=16"));
}

TYPED_TEST(ComboBoxes, ShowsARefusalUntilTheValueIsBack)
{
    this->RefuseAll();
    Bench::Choose(this->Input(), L"Auto");
    EXPECT_EQ(this->Shown(), "Auto");
    EXPECT_EQ(this->IconTip(), "refused");
    EXPECT_TRUE(this->control->BlocksApply());

    // The data repeat the value from before the refused choice. They still have to replace Auto
    // and clear the refusal.
    this->Update(L"value='1'", Modes);
    EXPECT_EQ(this->Shown(), "OOS");
    EXPECT_EQ(this->control->GetState(), StateNormal);
}

TYPED_TEST(ComboBoxes, GoesBackWhenTheEditModelSaysSo)
{
    // The new data arrive while the box is still sending its choice, so this update is nested in
    // the event and must win over the entry just clicked.
    this->controller.onEvent = [&](CUIEventBase&) { this->Update(L"value='1'", Modes); };
    Bench::Choose(this->Input(), L"Auto");
    EXPECT_EQ(this->Shown(), "OOS");
    EXPECT_THAT(this->Events(), SizeIs(1));
}

TYPED_TEST(ComboBoxes, LeavesAnOpenListAloneAtARefresh)
{
    EXPECT_FALSE(this->RepaintsFor(L"value='1' label='Mode' tooltip='Target' unit='%'", Modes));

    // Pointing has moved the selection to Auto, but that is no change yet: the refresh with the
    // old value 1 neither closes the list nor pulls the selection back, and Return then sends 16.
    this->PointAtAuto();
    this->Update(L"value='1'", Modes);
    EXPECT_TRUE(SendMessageW(this->Input(), CB_GETDROPPEDSTATE, 0, 0));
    EXPECT_FALSE(this->control->IsModified());

    Bench::PressKey(VK_RETURN);
    EXPECT_THAT(this->Events(), ElementsAre("combo 17=16"));
}

TYPED_TEST(ComboBoxes, SendsNothingThatTheMouseHasOnlyPassedOver)
{
    this->PointAtAuto();
    Bench::PressKey(VK_ESCAPE);
    EXPECT_EQ(this->Shown(), "OOS");

    this->PointAtAuto();
    this->Leave();
    EXPECT_EQ(this->Shown(), "OOS");

    this->PointAtAuto();
    this->Update(L"value='1' enabled='0'", Modes);
    EXPECT_FALSE(SendMessageW(this->Input(), CB_GETDROPPEDSTATE, 0, 0));
    EXPECT_EQ(this->Shown(), "OOS");
    EXPECT_THAT(this->Events(), IsEmpty());
}

TYPED_TEST(ComboBoxes, SendsNothingThatTheKeysHaveOnlyPassedOverInTheOpenList)
{
    // Both rounds go from OOS by way of Man to Auto. Escape returns to OOS, so the second round
    // starts where the first did, and only its Return sends: one event for two rounds.
    for (const UINT lastKey : {VK_ESCAPE, VK_RETURN})
    {
        Bench::Click(this->Input());
        Bench::PressKey(VK_DOWN);
        Bench::PressKey(VK_DOWN);
        Bench::PressKey(lastKey);
        EXPECT_EQ(this->Shown(), lastKey == VK_ESCAPE ? "OOS" : "Auto");
    }
    EXPECT_THAT(this->Events(), ElementsAre("combo 17=16"));
}

TYPED_TEST(ComboBoxes, LeavesTheWheelToThePage)
{
    struct CPage : CWindow
    {
        int turns = 0;
        MessageResult OnMessage(const WindowMessage& message) override
        {
            turns += message.id == WM_MOUSEWHEEL;
            return {};
        }
    } page;
    page.Create(this->view.GetHwnd(), {.className = WC_STATICW});
    // The box becomes a child of the counting page, because a wheel message that a window does not
    // use goes on to its parent.
    SetParent(this->Input(), page.GetHandle());

    SetFocus(this->Input());
    SendMessageW(this->Input(), WM_MOUSEWHEEL, MAKEWPARAM(0, -WHEEL_DELTA), 0);
    EXPECT_EQ(this->Shown(), "OOS");
    EXPECT_EQ(page.turns, 1);
    EXPECT_THAT(this->Events(), IsEmpty());
}

TYPED_TEST(ComboBoxes, GrowsForItsLongestCaption)
{
    const std::wstring caption(16, L'W');
    this->Update(L"", L"<ChoiceCollection><Choice caption='" + caption + L"'/></ChoiceCollection>");
    const RECT box = GetWindowBounds(this->Input());
    const int needed = GetTextWidth(this->Input(), caption.c_str(), GetDefaultFont());
    EXPECT_THAT(SizeOf(box).cx, AllOf(Gt(needed + GetSystemMetrics(SM_CXVSCROLL)), Lt(2 * needed)));
    EXPECT_EQ(GetWindowBounds(this->control->GetUnitWindow()).left, box.right + 10);
    // The short captions loaded by the fixture fit without a new layout, so the count of 1 belongs
    // to the long one.
    EXPECT_EQ(this->view.layouts, 1);
}

TYPED_TEST(ComboBoxes, MayEndInsideItsEvent)
{
    // The control goes away while its own event is still being sent. After that the test reads
    // just the controller and the page.
    this->controller.onEvent = [&](CUIEventBase&) { Remove(this->control); };
    Bench::Choose(this->Input(), L"Auto");
    EXPECT_THAT(this->Events(), ElementsAre("combo 17=16"));
    EXPECT_EQ(GetWindow(this->view.GetHwnd(), GW_CHILD), nullptr);
}

TEST_F(ComboBoxPlain, SendsEveryStepOfTheKeysAndKeepsItsList)
{
    // These data bring no choices, yet the keys below still find Man and Auto.
    Update(L"value='1'");
    SetFocus(Input());
    Bench::PressKey(VK_DOWN);
    Bench::PressKey(VK_DOWN);
    EXPECT_THAT(Events(), ElementsAre("combo 17=8", "combo 17=16"));

    Update(L"value='1' enabled='0'");
    EXPECT_FALSE(Bench::TakesInput(Input()));
    EXPECT_EQ(GetFocus(), view.GetHwnd());
}

TEST_F(ComboBoxCustom, SendsWhatTheKeysChoseAtReturnOrWithTheFocus)
{
    SetFocus(Input());
    Bench::PressKey(VK_DOWN);
    EXPECT_EQ(control->GetState(), StateModified);
    // A refresh with the old value must not displace Man, which is chosen but not sent yet.
    Update(L"value='1'", Modes);
    EXPECT_EQ(Shown(), "Man");
    EXPECT_THAT(Events(), IsEmpty());

    Bench::PressKey(VK_RETURN);
    Bench::PressKey(VK_DOWN);
    Leave();
    EXPECT_THAT(Events(), ElementsAre("combo 17=8", "combo 17=16"));

    Update(L"value='1'");
    EXPECT_THAT(Bench::GetEntries(Input()), IsEmpty());
}

TEST_F(ComboBoxCustom, CanBeReadOnDarkColours)
{
    constexpr int Elements[] = {COLOR_WINDOW, COLOR_WINDOWTEXT, COLOR_BTNFACE, COLOR_BTNTEXT};
    constexpr COLORREF White = RGB(255, 255, 255);
    constexpr COLORREF Dark[] = {0, White, 0, White};
    COLORREF former[std::size(Elements)];
    // System colours belong to the whole desktop, so the former ones are kept here and put back at
    // the end. Dark matches Elements by index: black grounds, white texts.
    std::ranges::transform(Elements, former, GetSysColor);
    SetSysColors(std::size(Elements), Elements, Dark);

    for (const bool isLocked : {false, true})
    {
        control->SetReadOnly(isLocked);
        const Bench::CPicture picture(Input());
        int ink = 0;
        // Looks for white text pixels along the middle row, from x 4 to 29.
        for (int x = 4; x < 30; ++x)
            ink += picture.GetColour(x, SizeOf(GetWindowBounds(Input())).cy / 2) == White;
        EXPECT_GT(ink, 0) << isLocked;
    }
    SetSysColors(std::size(Elements), Elements, former);
}

TEST_F(ComboBoxCustom, CanBeReadButNotChangedWhileLocked)
{
    control->SetReadOnly(true);
    EXPECT_TRUE(Bench::Choose(Input(), L"Auto"));
    Bench::PressKey(VK_DOWN);
    Bench::Type(L"M");
    EXPECT_EQ(Shown(), "OOS");
    Leave();
    EXPECT_THAT(Events(), IsEmpty());
}
