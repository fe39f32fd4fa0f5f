#include "tests/control/Desk.h"

#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/EditSession.h"
#include "framework/foundation/UINotificationId.h"
#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
// On the tuning page, with custom tuning. GP is there only while GE is not 0.
class Typing : public CControlTest
{
protected:
    Typing()
    {
        GoOnline();
        frame.Press("buttonOk");
        screen->Enter(TransducerMode, L"OOS");
        screen->Settle();
        positioner.PassTime(std::chrono::seconds(1));
        screen->Visit(Tuning);
        EXPECT_TRUE(screen->Enter(L"Actuator size", L"Custom tuning"));
        screen->Use(ActionApply);
        positioner.TakeWrites();
    }

    void Notify(UINotificationId id)
    {
        EXPECT_EQ(IUpdateUIPtr(screen->window->GetControl())->UpdateUI(id, _variant_t(L"")), S_OK);
        screen->CatchUp();
    }

    void ChangeElsewhere(ParameterID id, const wchar_t* value)
    {
        Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, static_cast<long>(UIModeOnline), id,
              _bstr_t(value));
        screen->Settle();
    }
};

constexpr UINotificationId Changes[] = {UINotifyReloadView, UINotifyRefreshViewData, UINotifyReloadLayout,
                                        UINotifyRebuildUserInterface};

// Where the keyboard is, as a person sees it.
struct Place
{
    HWND focus = GetFocus();
    RECT bounds = GetWindowBounds(focus);
    std::wstring text = Bench::ReadText(focus);
    LRESULT selection = SendMessageW(focus, EM_GETSEL, 0, 0);

    bool operator==(const Place& other) const
    {
        return EqualRect(&bounds, &other.bounds) && text == other.text && selection == other.selection;
    }
};

HWND FindLastTabStop(HWND page, const wchar_t* className)  // null without one
{
    std::vector<HWND> windows = Bench::GetShownWindows(page, className);
    std::erase_if(windows, [](HWND window)
                  { return !Bench::TakesInput(window) || !HasWindowStyle(window, WS_TABSTOP); });
    return windows.empty() ? nullptr : windows.back();
}
}  // namespace

TEST_F(Typing, TheFieldAfterTabGetsItsDigitsAlthoughThePageIsBuiltAnew)
{
    struct Case
    {
        bool isHeldBack;
        const wchar_t* ge;
        const wchar_t* gp;
        std::vector<std::string> writes;
    };
    const Case cases[] = {
        {true,  L"0.5",  L"30", {"1136.4 3F000000", "1136.5 41F00000"}},
        {false, L"0.75", L"31", {"1136.4 3F400000", "1136.5 41F80000"}},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.isHeldBack);
        const HWND former = screen->FindInput(L"GP");
        EXPECT_TRUE(screen->Enter(L"GE", c.ge));
        if (c.isHeldBack) screen->CatchUp();
        parent.HoldAt("FmsRead");  // on a slow bus the page is still being read
        Bench::PressKey(VK_TAB);
        WaitUntil([&] { return !IsWindow(former); });
        Bench::Type(c.gp);
        parent.Resume();
        screen->Settle();
        EXPECT_EQ(screen->Read(L"GP"), c.gp);
        screen->Use(ActionApply);
        EXPECT_EQ(positioner.TakeWrites(), c.writes);
    }
}

TEST_F(Typing, TheNextFieldTakesItsDigitsWhileThePageIsReadAnew)
{
    EXPECT_TRUE(screen->Enter(L"GE", L"0.5"));
    screen->Use(ActionApply);
    positioner.TakeWrites();
    SetFocus(screen->FindInput(L"GE"));
    parent.HoldAt("FmsRead");
    Notify(UINotifyRefreshViewData);
    Bench::PressKey(VK_TAB);
    Bench::Type(L"3");
    parent.Resume();
    screen->Settle();
    Bench::Type(L"0");
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1136.5 41F00000"));
}

// The DTM holds no edit for it.
TEST_F(Typing, ARefusedTextStaysBetweenTwoKeysAlthoughThePageIsReadAnew)
{
    screen->Visit(Information);
    EXPECT_TRUE(screen->Enter(L"Notes", L"\u00DCberho"));
    parent.HoldAt("FmsRead");
    Notify(UINotifyRefreshViewData);
    Bench::Type(L"l");
    parent.Resume();
    screen->Settle();
    Bench::Type(L"t");
    EXPECT_EQ(screen->Read(L"Notes"), L"\u00DCberholt");
    EXPECT_FALSE(screen->Offers(ActionApply));
}

TEST_F(Typing, ARefusedTextStaysWhateverElseIsDone)
{
    constexpr wchar_t CountLimit[] = L"Stick-slip count limit";
    screen->Visit(StickSlip);
    const std::wstring text = screen->Read(CountLimit) + L",5";
    EXPECT_TRUE(screen->Enter(CountLimit, text));
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"another entry", [&] { EXPECT_TRUE(screen->Enter(L"Stick-slip limit", L"2")); }},
        {"a read",        [&] { Notify(UINotifyRefreshViewData); }                      },
        {"a procedure",   [&] { screen->Proceed(ClearCount), screen->Proceed(L"OK"); }  },
    };
    for (const auto& [name, work] : cases)
    {
        SCOPED_TRACE(name);
        work();
        screen->Settle();
        EXPECT_EQ(screen->Read(CountLimit), text);
        EXPECT_FALSE(screen->Offers(ActionApply));
    }
    screen->Use(ActionRefresh);
    EXPECT_EQ(screen->Read(CountLimit) + L",5", text);
}

// Another program takes the block back into service.
TEST_F(Typing, ARefusedTextLeavesNothingInAFieldThatIsLocked)
{
    constexpr wchar_t HighCutoff[] = L"High cutoff";
    const auto setMode = [&](const wchar_t* mode)
    {
        Ask(frame.GetDtm(), &IParameterAccess::ManageEditSession, long{UIModeOnline},
            static_cast<long>(EditSessionRequestType::ConfirmMode), _bstr_t(mode));
        screen->Settle();
    };
    screen->Visit(Cutoffs);
    const std::wstring cutoff = screen->Read(HighCutoff);
    for (const wchar_t* const refused : {L"95,5", L"150"})
    {
        SCOPED_TRACE(PrintToString(refused));
        EXPECT_TRUE(screen->Enter(HighCutoff, refused));
        setMode(L"16");
        EXPECT_EQ(screen->Read(HighCutoff), cutoff);
        EXPECT_FALSE(screen->Offers(ActionApply));
        setMode(L"1");
        Bench::PressKey(VK_TAB);
        WaitUntil([&] { return !HasWindowStyle(screen->FindInput(HighCutoff), ES_READONLY); });
        EXPECT_EQ(screen->Read(HighCutoff), cutoff);
        EXPECT_FALSE(screen->Offers(ActionApply));
    }
}

TEST_F(Typing, AFieldThatIsLockedForItsFirstReadTakesANumberAsAWholeOrNotAtAll)
{
    parent.HoldAt("FmsRead");
    EXPECT_TRUE(screen->ShowPage(ShutOff));
    screen->CatchUp();
    const HWND field = screen->FindInput(Limit);
    EXPECT_TRUE(Bench::Overwrite(field, L"1"));
    parent.Resume();
    screen->Settle();
    Bench::Type(L"5");
    EXPECT_EQ(Bench::ReadText(field), L"50000");

    EXPECT_TRUE(Bench::Overwrite(field, L"15"));
    EXPECT_EQ(Bench::ReadText(field), L"15");
}

TEST_F(Typing, GoesOnInTheSameFieldWhateverChangesThePage)
{
    const auto check = [this](const wchar_t* page, const wchar_t* kind)
    {
        if (screen->GetPath() != page) screen->Visit(page);
        for (const UINotificationId change : Changes)
        {
            SCOPED_TRACE(PrintToString(page) + " " + std::to_string(change));
            const HWND field = FindLastTabStop(screen->GetPage(), kind);
            SetFocus(field);
            SendMessageW(field, EM_SETSEL, 1, 2);
            const Place before;
            ASSERT_EQ(before.focus, field);

            parent.HoldAt("FmsRead");
            Notify(change);
            EXPECT_EQ(Place(), before);
            parent.Resume();
            screen->Settle();
            EXPECT_EQ(Place(), before);
        }
    };
    check(Tuning, WC_EDITW);
    check(Tuning, WC_COMBOBOXW);
    check(ShutOff, WC_BUTTONW);    // a check box
    check(StickSlip, WC_BUTTONW);  // starts a procedure
    screen->Use(ActionSwitchLevel);
    check(BlockOverview, WC_COMBOBOXW);
}

TEST_F(Typing, ReturnsToAFieldThatWasAwayForAWhile)
{
    SetFocus(screen->FindInput(L"GP"));
    ChangeElsewhere(Ids::AOTB::GE, L"0");
    EXPECT_EQ(screen->FindInput(L"GP"), nullptr);

    ChangeElsewhere(Ids::AOTB::GE, L"0.5");
    ASSERT_NE(screen->FindInput(L"GP"), nullptr);
    EXPECT_EQ(GetFocus(), screen->FindInput(L"GP"));
}

TEST_F(Typing, AnUnfinishedChoiceOutlivesARebuild)
{
    const HWND box = screen->FindInput(L"Actuator size");
    SetFocus(box);
    Bench::PressKey(VK_DOWN);
    Notify(UINotifyReloadView);
    EXPECT_EQ(screen->Read(L"Actuator size"), L"Size 1");

    Bench::PressKey(VK_TAB);
    WaitUntil([&] { return !IsWindow(box); });
    EXPECT_EQ(screen->Read(L"Actuator size"), L"Size 1");
}

TEST_F(Typing, TakesTheFocusFromNobodyElse)
{
    const Bench::CTopWindow neighbour;
    const HWND foreign = CreateChildWindow(neighbour.GetHandle(), {.className = WC_EDITW});
    for (HWND window : {screen->FindInput(TransducerMode), screen->GetButton(ActionCancel), foreign})
        for (const UINotificationId change : Changes)
        {
            SetFocus(window);
            Notify(change);
            EXPECT_EQ(GetFocus(), window) << change;
        }
}
