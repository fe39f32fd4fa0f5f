// What the technician can do while a procedure asks him nothing, and what he hears when it fails.

#include "tests/control/Desk.h"

#include <thread>

#include "framework/foundation/UINotificationId.h"

#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
constexpr wchar_t AutomaticSetup[] = L"Valve positioner/Basic setup/Automatic setup";
constexpr wchar_t Calibration[] = L"Valve positioner/Device/Zero and span calibration";
// Subindex 1 of the object, written 1105.1 in the log.
constexpr Bench::Item TransducerTargetObject = {1105, 1};
constexpr double OutOfService = 1;
constexpr double Automatic = 16;
constexpr char SetupPrepared[] = "1132.1 00";  // this order moves nothing
constexpr char SetupStarted[] = "1132.1 6E";
constexpr char ZeroOrdered[] = "1132.1 02";

// Starts with the transducer out of service, set before going online so that the first upload
// already finds it so. The helpers wait for the control instead of assuming that a page is there,
// as procedures go on while the test runs.
class Procedure : public CControlTest
{
protected:
    Procedure()
    {
        positioner.SetNumber(TransducerTargetObject, OutOfService);
        GoOnline();
    }

    HWND AwaitButton(const wchar_t* caption) const
    {
        HWND button = nullptr;
        // The assignment is meant: the handle found is both the condition and the result, and null
        // keeps the wait going.
        WaitUntil([&] { return button = Bench::FindShownWindow(screen->GetPage(), caption, WC_BUTTONW); });
        return button;
    }
    void AwaitAndPress(const wchar_t* caption)
    {
        // Pressing is repeated until the button accepts it, so this also covers one that is not
        // there yet.
        WaitUntil([&] { return screen->Press(caption); });
    }
    // A tick shows itself as one more method page. The count is taken on entry, so call this only
    // while a countdown is running.
    void AwaitTick()  // of a countdown
    {
        const unsigned seen = screen->GetMethodPageCount();
        WaitUntil([&] { return screen->GetMethodPageCount() > seen; });
        screen->CatchUp();
    }
    void AwaitEnd()
    {
        WaitUntil([&] { return !screen->IsMethodRunning(); });
        screen->Settle();
    }
};

TEST_F(Procedure, ThatWaitsForItsTurnDoesNotBeginOnAnotherDevice)
{
    screen->Visit(StickSlip);
    // Keeps the procedure in the queue, so that the connection can break before its first page.
    OccupyBus();
    EXPECT_TRUE(screen->Press(ClearCount));
    parent.Inject("WrongDevice SmIdentify");  // of the same type
    BreakConnection(*screen);
    AwaitEnd();
    EXPECT_EQ(screen->GetMethodPageCount(), 0u);
    EXPECT_THAT(GetErrors(), Contains(HasSubstr("The procedure was not started")).Times(1));
}

// Whoever presses a key twice means one page.
TEST_F(Procedure, IsAnsweredOnlyByWhoCanHaveReadThePage)
{
    screen->Visit(Calibration);
    screen->Proceed(L"Adjust zero and span");
    for (const UINT key : {VK_SPACE, VK_RETURN})
    {
        SetFocus(AwaitButton(L"OK"));
        const unsigned seen = screen->GetMethodPageCount();
        Bench::PressKey(key);
        // Stretches the double-click time so that the second key surely falls within it. That key
        // must not answer the new page, whose OK therefore has to be there still. The setting
        // holds for the whole system and is put back in each round.
        SetDoubleClickTime(5000);
        WaitUntil([&] { return screen->GetMethodPageCount() > seen; });
        screen->CatchUp();
        Bench::PressKey(key);
        EXPECT_TRUE(Bench::TakesInput(AwaitButton(L"OK"))) << key;
        SetDoubleClickTime(Bench::Pace);
    }
    // Only two of the questions have been answered, one for each key; the order to the valve comes
    // after the third.
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    screen->Proceed(L"Cancel");
}

TEST_F(Procedure, ThatWaitsForItsTurnCanBeCancelled)
{
    screen->Visit(StickSlip);
    // Opens an edit, which has to outlive the cancelled procedure.
    EXPECT_TRUE(screen->Enter(L"Stick-slip limit", L"2"));
    OccupyBus();
    EXPECT_TRUE(screen->Press(ClearCount));
    SetDoubleClickTime(5000);
    EXPECT_TRUE(screen->Press(ActionCancel));
    // From here on the same button would close the control, which is why the second press must
    // come to nothing. Had it counted, the frame would have got CloseActiveXControlRequest.
    WaitUntil([&] { return screen->Offers(ActionCancel); });
    EXPECT_EQ(Bench::ReadText(GetFocus()), ClearCount);
    EXPECT_TRUE(screen->Press(ActionCancel));  // the second half of a double click
    SetDoubleClickTime(Bench::Pace);

    parent.Resume();
    screen->Settle();
    EXPECT_EQ(screen->GetMethodPageCount(), 0u);
    EXPECT_THAT(frame.GetCalls("CloseActiveXControlRequest"), IsEmpty());
    EXPECT_TRUE(screen->Offers(ActionApply)) << "The edit is still open";
    screen->Proceed(ClearCount);
    EXPECT_FALSE(screen->Offers(ActionCancel));  // the page has one
    screen->Proceed(L"Cancel");
}

TEST_F(Procedure, ThatWaitsForItsTurnCanBeCancelledWithTheKeyboard)
{
    screen->Visit(StickSlip);
    OccupyBus();
    SetFocus(AwaitButton(ClearCount));
    Bench::PressKey(VK_SPACE);
    // The first two keys come right after the start and must neither cancel it nor move the focus;
    // the tabs then lead to Cancel.
    for (const UINT key : {VK_SPACE, VK_RETURN, VK_TAB, VK_TAB}) Bench::PressKey(key);  // past the help
    EXPECT_EQ(GetFocus(), screen->GetButton(ActionCancel));
    Bench::PressKey(VK_SPACE);
    WaitUntil([&] { return screen->Offers(ActionCancel); });
    parent.Resume();
    screen->Settle();
    EXPECT_EQ(screen->GetMethodPageCount(), 0u);
}

// The connection has broken meanwhile, and everything is read anew.
TEST_F(Procedure, ThatWaitsForAnUploadCanBeCancelled)
{
    screen->Visit(StickSlip);
    OccupyBus();
    EXPECT_TRUE(screen->Press(ClearCount));
    BreakConnection(*screen);
    parent.HoldAt("FmsRead 1115");
    WaitUntil([&] { return parent.IsHolding(); });
    EXPECT_TRUE(screen->Press(ActionCancel));
    WaitUntil([&] { return screen->Offers(ActionCancel); });
    // The cancelling took effect while the read was still held, so it does not wait for the
    // device.
    EXPECT_TRUE(parent.IsHolding());
    EXPECT_TRUE(screen->Press(ClearCount));  // this one waits too, and has an end of its own

    parent.Resume();
    AwaitButton(L"OK");
    screen->Proceed(L"Cancel");
    // One page, that of the second start; the cancelled first one never showed any.
    EXPECT_EQ(screen->GetMethodPageCount(), 1u);
}

// It sends a click without input, and the time of the last input is older than the page.
TEST_F(Procedure, IsAnsweredByAScreenReader)
{
    constexpr UINT TimeToRead = 200;  // milliseconds
    screen->Visit(StickSlip);
    screen->Proceed(ClearCount);
    const HWND ok = AwaitButton(L"OK");
    SetDoubleClickTime(TimeToRead);
    // Lets the page grow older than the double-click time, as only then may a click without input
    // answer it.
    Sleep(TimeToRead);
    // The click must come from another thread. SendNotifyMessageW does not wait there for the
    // receiver; SendMessageW would, while this thread waits in join, and both would hang.
    std::thread([&] { SendNotifyMessageW(ok, BM_CLICK, 0, 0); }).join();
    AwaitEnd();
    SetDoubleClickTime(Bench::Pace);
    EXPECT_THAT(positioner.TakeWrites(), SizeIs(1));
}

// The technician is asked for the last time. Five seconds after "Start" the valve moves.
class Countdown : public Procedure
{
protected:
    Countdown()
    {
        screen->Visit(AutomaticSetup);
        screen->Proceed(L"Run automatic setup");
        AwaitAndPress(L"Continue");
        AwaitButton(L"Start");
    }

    // Holds when the start order 1132.1 6E was never sent and the control is back on the page of
    // the setup, with its own Cancel.
    void ExpectCancelled()
    {
        AwaitEnd();
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(SetupPrepared));
        EXPECT_EQ(screen->GetPath(), AutomaticSetup);
        EXPECT_TRUE(screen->Offers(ActionCancel));
    }
};

TEST_F(Countdown, OneClickOnCancelKeepsTheValveWhereItIs)
{
    EXPECT_TRUE(screen->Press(L"Start"));
    AwaitAndPress(L"Cancel");
    ExpectCancelled();
}

TEST_F(Countdown, ATickSwallowsNoClick)
{
    constexpr LPARAM Inside = MAKELPARAM(9, 9);
    EXPECT_TRUE(screen->Press(L"Start"));
    const HWND cancel = AwaitButton(L"Cancel");
    // Button down and up lie on either side of a tick. The click counts only if the tick leaves
    // the button's window in place; a new window would get the release without the press.
    SendMessageW(cancel, WM_LBUTTONDOWN, MK_LBUTTON, Inside);
    AwaitTick();
    SendMessageW(cancel, WM_LBUTTONUP, 0, Inside);
    ExpectCancelled();
}

TEST_F(Countdown, OnlyWhoGoesToCancelPressesIt)
{
    SetFocus(AwaitButton(L"Start"));
    Bench::PressKey(VK_SPACE);
    const HWND cancel = AwaitButton(L"Cancel");
    // Keys that follow the start at once must not cancel. The tick awaited next proves that the
    // countdown still runs.
    for (const UINT key : {VK_SPACE, VK_RETURN, VK_ESCAPE}) Bench::PressKey(key);
    AwaitTick();

    Bench::PressKey(VK_TAB);
    // Compared with the handle from before the tick, so the button must also be the same window.
    EXPECT_EQ(GetFocus(), cancel);
    Bench::PressKey(VK_SPACE);
    ExpectCancelled();
}

TEST_F(Countdown, TellsWhenCancelComesTooLate)
{
    EXPECT_TRUE(screen->Press(L"Start"));
    AwaitButton(L"Cancel");
    // SetupPrepared has been written already, so this hold catches the start order. Cancel is then
    // pressed with the order on its way, and it can no longer be taken back.
    parent.HoldAt("FmsWrite 1132");
    WaitUntil([&] { return parent.IsHolding(); });
    AwaitAndPress(L"Cancel");
    parent.Resume();
    AwaitEnd();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(SetupPrepared, SetupStarted));
    EXPECT_THAT(GetErrors(), ElementsAre(HasSubstr("setup may still be")));
}

TEST_F(Procedure, CanBeCancelledBetweenTwoCountdowns)
{
    screen->Visit(Calibration);
    screen->Proceed(L"Adjust zero and span");
    parent.HoldAt("FmsRead 1133");  // the result, for which it asks after each
    // The third answer leads to the countdown and the order for zero; the hold then stops the
    // reading of its result.
    for (int question = 0; question < 3; ++question) AwaitAndPress(L"OK");
    WaitUntil([&] { return parent.IsHolding(); });

    AwaitAndPress(L"Cancel");
    EXPECT_FALSE(screen->Press(L"Cancel"));  // locked, as its end is sure
    parent.Resume();
    AwaitEnd();
    // The order for zero was out before Cancel; nothing for the span may follow it.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(ZeroOrdered));
}

TEST_F(Procedure, ShowsWhatTheDeviceHasAndNotWhatIsTypedInAnotherWindow)
{
    CScreen other(frame);
    SettleWith(other);
    other.Use(ActionSwitchLevel);
    other.Visit(L"Block Level UI/POSITIONER (AOTB)");
    // Typed but not applied, so the device keeps its 50.0. The procedure must show that, and the
    // other window must keep its 80.
    EXPECT_TRUE(other.Enter(L"EPM_DUTY", L"80"));

    screen->Visit(StrokeTests);
    screen->Proceed(L"Test drive signal");
    AwaitButton(L"OK");
    screen->Proceed(L"OK");
    EXPECT_THAT(screen->ReadPage(), Contains(HasSubstr(L"The drive signal is 50.0")));
    screen->Proceed(L"Cancel");
    EXPECT_EQ(other.Read(L"EPM_DUTY"), L"80.00");
}

TEST_F(Procedure, LeavesNoOlderModeInTheHeaderThanTheOneThatHasEndedIt)
{
    screen->Visit(StrokeTests);
    screen->Proceed(L"Test input signal");
    AwaitButton(L"OK");
    // Changes the mode in the device behind the control's back, while the page is open. The
    // procedure notices it at a later step, and the header must then agree with the reason it
    // gives.
    positioner.SetNumber(TransducerTargetObject, Automatic);
    for (int page = 0; page < 2; ++page) screen->Proceed(L"OK");
    EXPECT_THAT(screen->ReadPage(), Contains(HasSubstr(L"no longer out of service")));
    EXPECT_EQ(screen->Read(TransducerMode), L"Auto");
    screen->Proceed(L"OK");
}

// Once more the space bar starts the same, and never its neighbour.
TEST_F(Procedure, GivesTheFocusBackToItsButton)
{
    const std::wstring caption = L"Adjust zero and span";
    screen->Visit(Calibration);
    // The second round has the interface rebuilt while the procedure runs. The focus is compared
    // by caption, as this holds even if the button has become a new window.
    for (const UINotificationId change : {UINotifyNothing, UINotifyRebuildUserInterface})
    {
        SetFocus(AwaitButton(caption.c_str()));
        Bench::PressKey(VK_SPACE);
        AwaitButton(L"Cancel");
        IUpdateUIPtr(screen->window->GetControl())->UpdateUI(change, _variant_t(L""));
        AwaitAndPress(L"Cancel");
        AwaitEnd();
        EXPECT_EQ(Bench::ReadText(GetFocus()), caption) << change;
    }
}

// There the next blank belongs to a text, and must not press a button.
TEST_F(Procedure, TakesNoFocusFromAnotherWindow)
{
    Bench::CTopWindow other({300, 100});
    const HWND field = CreateChildWindow(other.GetHandle(), {.className = WC_EDITW});
    screen->Visit(StickSlip);
    EXPECT_TRUE(screen->Press(ClearCount));
    // Moved away before the first page appears, and again below before the procedure ends, as
    // these are the two moments at which it could draw the focus to itself.
    SetFocus(field);
    AwaitButton(L"OK");
    screen->CatchUp();
    EXPECT_EQ(GetFocus(), field);

    EXPECT_TRUE(screen->Press(L"OK"));
    SetFocus(field);
    AwaitEnd();
    EXPECT_EQ(GetFocus(), field);
}

TEST_F(Procedure, LeavesItsFailureWithTheFrame)
{
    screen->Visit(StickSlip);
    screen->Proceed(ClearCount);
    // Fails one write only. Two messages must reach the frame, in this order: the failed write as
    // the cause, then what it means for the procedure.
    parent.Inject("ServiceError FmsWrite 1520", 1);
    EXPECT_TRUE(screen->Press(L"OK"));
    AwaitEnd();

    EXPECT_THAT(GetErrors(), ElementsAre(HasSubstr("Stick-slip count could not be written"),
                                         HasSubstr("The stick-slip count could not be cleared")));
}
}  // namespace
