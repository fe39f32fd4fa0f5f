// Levels, languages, procedures, the print, and other controls.

#include "tests/control/Desk.h"

#include <regex>

#include "tests/control/Places.h"
#include "tests/system/ProductCopy.h"

using namespace testing;
using namespace Places;

namespace
{
using Session = CControlTest;

// Whose Latin is "English la".
struct CBilingualProduct : CProductCopy
{
    // The copy has to be changed before MakeDTM is called, so that the DTM finds the second
    // language when it starts.
    CBilingualProduct()
    {
        Change(Languages, "<languages>", "<languages><language lcid='1142' code='la'/>");
        const std::regex english("<locale code=\"en\">([^<]*)</locale>");
        // $& keeps the English entry and $1 repeats its text, so that <locale
        // code="en">Apply</locale> is followed by <locale code='la'>Apply la</locale>. A text that
        // lacks the ending on screen was therefore not translated.
        folder.Write(Languages, std::regex_replace(folder.Read(Languages), english,
                                                   "$&<locale code='la'>$1 la</locale>"));
    }
};

TEST_F(Session, ReturnsToTheLastPageOfEachLevel)
{
    GoOnline().Visit(ShutOff);
    screen->Use(ActionSwitchLevel);
    EXPECT_EQ(screen->GetPath(), BlockOverview);
    // The button names the level to which it leads, not the one that is shown.
    EXPECT_EQ(Bench::ReadText(screen->GetButton(ActionSwitchLevel)), L"Device level");

    screen->Visit(ResourceBlock);
    EXPECT_TRUE(screen->Enter(L"ALERT_KEY", L"200"));
    screen->Use(ActionApply);
    // C8 is 200 in hexadecimal.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1004 C8"));

    screen->Use(ActionSwitchLevel);
    EXPECT_EQ(screen->GetPath(), ShutOff);
    EXPECT_EQ(screen->Read(Limit), L"50000");
    screen->Use(ActionSwitchLevel);
    // The first switch led to the overview, as no page of the block level had been visited; this
    // one returns to the page that was left there.
    EXPECT_EQ(screen->GetPath(), ResourceBlock);
    EXPECT_EQ(screen->Read(L"ALERT_KEY"), L"200");
}

TEST_F(Session, ChangesItsLanguageAndKeepsThePage)
{
    const CBilingualProduct product;
    CDesk desk;  // ends before the copy
    desk.frame.Create(product.MakeDTM());
    EXPECT_TRUE(Ask(desk.frame.GetDtm(), &IDtm::SetLanguage, English));
    desk.Connect();
    CScreen& control = desk.OpenControl();
    control.Settle();
    // Visited before the change of language, so that the visit under its Latin path below shows
    // that a page built in English is translated too.
    control.Visit(StickSlip);  // a page that is kept
    control.Visit(ShutOff);

    desk.frame.Disconnect();  // a DTM that is online keeps its language
    EXPECT_TRUE(Ask(desk.frame.GetDtm(), &IDtm::SetLanguage, Latin));
    control.Settle();
    SavePicture(control.GetRoot(), L"language");
    EXPECT_THAT(control.GetPath(), EndsWith(std::wstring(L"/Shut-off count la")));
    EXPECT_THAT(control.ReadPage(), Contains(L"Shut-off count limit la"));
    EXPECT_EQ(Bench::ReadText(control.GetButton(ActionApply)), L"Apply la");
    EXPECT_THAT(control.ReadStatus(), Contains(L"Disconnected la"));

    // The labels are now Latin, but the edit below must still reach the same object with the same
    // bytes.
    desk.Connect();
    control.Settle();
    EXPECT_EQ(control.Read(L"Transducer target la"), L"Auto la");
    EXPECT_TRUE(control.Enter(L"Shut-off count limit la", L"70000"));
    control.Use(ActionApply);
    EXPECT_THAT(desk.positioner.TakeWrites(), ElementsAre(LimitOf70000));
    control.Visit(L"Valve positioner la/Diagnostics la/Diagnostics setup la/Stick-slip la");
    EXPECT_THAT(control.ReadPage(), Contains(L"Clear count la"));
}

TEST_F(Session, ChangesTheLanguageOfEveryDtmThatTheFrameTells)
{
    const CBilingualProduct product;
    CDesk desks[2];
    for (CDesk& desk : desks)
    {
        desk.frame.Create(product.MakeDTM());
        desk.OpenControl().Settle();
    }
    // Both are told before either is given time to settle, so a change that reaches one DTM alone
    // would leave the other window in English.
    for (CDesk& desk : desks) EXPECT_TRUE(Ask(desk.frame.GetDtm(), &IDtm::SetLanguage, Latin));
    for (CDesk& desk : desks)
    {
        desk.screen->Settle();
        EXPECT_EQ(Bench::ReadText(desk.screen->GetButton(ActionApply)), L"Apply la");
        EXPECT_THAT(desk.screen->ReadStatus(), Contains(L"Disconnected la"));
    }
}

TEST_F(Session, RunsAProcedureThatIsCancelledOrAnswered)
{
    GoOnline().Visit(StickSlip);
    screen->Proceed(ClearCount);
    EXPECT_THAT(screen->ReadPage(),
                Contains(StartsWith(std::wstring(L"OK sets the stick-slip count to 0."))));
    // While the procedure is open, the control refuses another page, a change of mode, a cancel
    // and its own closing. Only the attempt to close brings a dialog, as the single entry below
    // shows.
    EXPECT_FALSE(screen->ShowPage(ShutOff));
    EXPECT_FALSE(screen->Enter(TransducerMode, L"OOS"));
    EXPECT_FALSE(screen->Press(ActionCancel));
    EXPECT_FALSE(screen->Close());
    EXPECT_THAT(GetDialogs(), ElementsAre(HasSubstr("A procedure is still running.")));

    screen->Proceed(L"Cancel");
    // Nothing is written before OK, so a cancel leaves the count at 3.
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_EQ(screen->Read(L"Stick-slip count"), L"3");

    screen->Proceed(ClearCount);
    screen->Proceed(L"OK");
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1520 00000000"));
    EXPECT_EQ(screen->Read(L"Stick-slip count"), L"0");
    EXPECT_TRUE(screen->ShowPage(ShutOff));
}

TEST_F(Session, MovesTheValveToWhatIsChosenAndTypedInAProcedure)
{
    // Searches the page anew at each call, because the steps of the procedure show different
    // fields and a window handle from an earlier step may be gone. If no such field is shown,
    // at(0) throws.
    const auto find = [&](const wchar_t* className)
    { return Bench::GetShownWindows(screen->GetPage(), className).at(0); };
    GoOnline().Visit(StrokeTests);
    frame.Press("buttonOk");
    screen->Enter(TransducerMode, L"OOS");
    screen->Settle();
    positioner.PassTime(std::chrono::seconds(1));

    screen->Proceed(L"Test input signal");
    WaitUntil([&] { return Value(screen->ReadPage(), Contains(StartsWith(std::wstring(L"WARNING")))); });
    screen->Proceed(L"OK");
    // Drops the writes made so far, among them that of the mode, so that the next check sees only
    // the move of the valve.
    positioner.TakeWrites();
    EXPECT_TRUE(Bench::Choose(find(WC_COMBOBOXW), L"100 %"));
    screen->Proceed(L"OK");
    // 42C80000 is 100.0 as a 32-bit floating-point number, and 41CC0000 further down is 25.5.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1113.1 80", "1113.2 42C80000"));

    EXPECT_TRUE(Bench::Choose(find(WC_COMBOBOXW), L"Enter a value"));
    screen->Proceed(L"OK");
    // This could be the beginning of a number such as 2e1, so the field accepts it, but OK is
    // refused until the number is complete.
    EXPECT_TRUE(Bench::Overwrite(find(WC_EDITW), L"2e"));
    EXPECT_FALSE(screen->Press(L"OK"));
    EXPECT_TRUE(Bench::Overwrite(find(WC_EDITW), L"25.5"));
    screen->Proceed(L"OK");
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1113.1 80", "1113.2 41CC0000"));

    screen->Proceed(L"Cancel");
    EXPECT_FALSE(screen->IsMethodRunning());
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(Session, PrintsWhatThePositionerHolds)
{
    GoOnline().Visit(ShutOff);
    // Changed behind the back of the page, which still shows the old limit. Only a print that
    // reads the device anew can contain 77777.
    positioner.SetNumber(LimitObject, 77777);
    screen->Use(ActionPrint);
    EXPECT_THAT(Text(printout), AllOf(HasSubstr("FV-2107"), HasSubstr("77777")));

    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    // Answers in advance the question that the print asks about the open edit.
    frame.Press("buttonYes");
    screen->Use(ActionPrint);
    EXPECT_THAT(Text(printout), HasSubstr("70000")) << "The user has asked to write it first";
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
}

TEST_F(Session, SaysWhyNothingIsPrintedFromInsideTheEndOfAnApply)
{
    GoOnline().Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    frame.On("OnEndTransaction",
             [&]
             {
                 // Gives the frame its plain answer back, so that the handler does not run again
                 // for a later transaction.
                 frame.Accept("OnEndTransaction");
                 printout = frame.GetDocumentation(Bench::OnlineParameterization);
             });
    screen->Use(ActionApply);
    // The apply has not returned at this point, so the print gives up with an empty document and
    // one message instead of waiting for it.
    EXPECT_EQ(Text(printout), "");
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), SizeIs(1));
}

TEST_F(Session, IsNotDisturbedByTheControlOfAnotherDTM)
{
    GoOnline().Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    {
        CDesk other;
        other.GoOnline().Visit(ShutOff);
        EXPECT_EQ(other.screen->Read(Limit), L"50000");
        EXPECT_TRUE(other.screen->Enter(Count, L"7"));
        other.screen->Use(ActionApply);
        other.screen->Visit(StickSlip);
        // This procedure is left open on purpose while the first control applies and switches its
        // level: a procedure blocks only its own DTM.
        other.screen->Proceed(ClearCount);

        screen->Use(ActionApply);
        screen->Use(ActionSwitchLevel);
        other.screen->Proceed(L"Cancel");
        other.screen->Visit(ProcessValues);
        EXPECT_NE(other.screen->FindInput(L"Temperature"), nullptr);
        EXPECT_THAT(other.positioner.TakeWrites(), ElementsAre(CountOf7));
    }
    // The other desk and its control are gone by now. Its 7 went to its own positioner, and this
    // one has received the limit alone.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));

    // The hook for TAB, which the two have shared, still serves this one.
    screen->Use(ActionSwitchLevel);
    EXPECT_TRUE(Bench::Click(screen->FindInput(Count)));
    Bench::PressKey(VK_TAB);
    EXPECT_EQ(GetFocus(), screen->FindInput(Limit));
}

TEST_F(Session, SharesItsEditsWithASecondControl)
{
    GoOnline().Visit(ShutOff);
    CScreen second(frame);
    SettleWith(second);
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    second.Visit(ShutOff);
    // The second control has typed nothing; it shows the edit because both work on the same copy
    // of the values.
    EXPECT_EQ(second.Read(Limit), L"70000");
    second.Use(ActionApply);
    SettleWith(second);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
    EXPECT_FALSE(screen->Offers(ActionApply));

    // A refused number stands in the working copy, where the other control's apply meets it.
    EXPECT_TRUE(second.Enter(Limit, L"100001"));
    screen->Visit(StickSlip);
    frame.Press("buttonOk");
    EXPECT_TRUE(screen->Enter(L"Stick-slip count limit", L"9"));
    screen->Use(ActionApply);
    // The apply of the first must leave out the refused limit of the second, whose object is 1530.
    EXPECT_THAT(positioner.TakeWrites(), Each(Not(StartsWith("1530"))));
    // Drops the refused number, which would otherwise stay open during the procedure below.
    second.Use(ActionRefresh);

    second.Visit(StickSlip);
    second.Proceed(ClearCount);
    second.Proceed(L"OK");
    SettleWith(second);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1520 00000000"));
    EXPECT_EQ(screen->Read(L"Stick-slip count"), L"0");

    second.Use(ActionSwitchLevel);
    screen->Visit(ProcessValues);  // which the block level does not have
    EXPECT_NE(screen->FindInput(L"Temperature"), nullptr);

    EXPECT_TRUE(second.Close());
    // The lock belongs to the DTM as long as one control is open, so the closing of the second
    // must not release it.
    EXPECT_TRUE(frame.IsLocked());
    screen->Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Count, L"7"));
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountOf7));
}
}  // namespace
