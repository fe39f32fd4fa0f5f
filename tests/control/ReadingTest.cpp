// What a page or the header waits for is read, whatever comes in between.

#include "tests/control/Desk.h"

#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
// Each test goes online in the constructor, stops the bus at a chosen read, acts while that read
// and those behind it are unanswered, and then lets the bus resume. What arrives afterwards shows
// whether reads were lost, repeated or wrongly waited for.
class Reading : public CControlTest
{
protected:
    Reading() { GoOnline(); }

    // Until the bus stands still with that read on it, and all others that were asked for wait.
    void BeginVisit(const wchar_t* page)
    {
        HoldAt("FmsRead", [&] { return screen->ShowPage(page); });
    }
    void BeginRefresh(const std::string& read = "FmsRead")
    {
        HoldAt(read, [&] { return screen->Press(ActionRefresh); });
    }
    void HoldAt(const std::string& read, const std::function<bool()>& ask)
    {
        // Empties the record, so that a later TakeServices lists only what this request has led
        // to.
        parent.TakeServices();
        // Set before the request goes out, as the read might otherwise pass before the bus is told
        // to stop.
        parent.HoldAt(read);
        EXPECT_TRUE(ask());
        WaitUntil([&] { return parent.IsHolding(); });
        screen->CatchUp();
    }

    // From the message loop in which the frame waits for the print.
    static void CALLBACK Resume(HWND window, UINT, UINT_PTR parent, DWORD)
    {
        // A Windows timer repeats until it is killed. Its id is the address of the parent, which
        // is how this static callback finds its object.
        KillTimer(window, parent);
        reinterpret_cast<Bench::CParent*>(parent)->Resume();
    }
    void ResumeInPrint()
    {
        frame.On("OnPrint",
                 [&]
                 {
                     // The timer fires only when messages are dispatched, so the bus resumes from
                     // within GetDocumentation, when the print already waits behind the held read.
                     // Resuming before that call would leave nothing to wait for.
                     SetTimer(screen->GetRoot(), reinterpret_cast<UINT_PTR>(&parent), 0, &Resume);
                     printout = frame.GetDocumentation(Bench::OnlineParameterization);
                 });
    }

    size_t CountOpenFields() const
    {
        return std::ranges::count_if(Bench::GetShownWindows(screen->GetPage(), WC_EDITW),
                                     [](HWND field) { return !HasWindowStyle(field, ES_READONLY); });
    }
};

TEST_F(Reading, GoesOnAfterAPrint)
{
    screen->Use(ActionSwitchLevel);
    BeginVisit(ResourceBlock);
    ResumeInPrint();
    screen->Use(ActionPrint);
    EXPECT_THAT(Text(printout), HasSubstr("FV-2107"));

    // Counted before the refresh, because fields whose reads the print had swallowed would be
    // closed here and open only afterwards.
    const size_t openFields = CountOpenFields();
    screen->Use(ActionRefresh);
    EXPECT_EQ(openFields, CountOpenFields());
}

TEST_F(Reading, OfTheHeaderGoesOnWhenThePageChanges)
{
    BeginRefresh("FmsRead 1006");  // the first of the blocks' errors
    EXPECT_TRUE(screen->ShowPage(StickSlip));
    parent.Resume();
    screen->Settle();
    // Both are sent after the held 1006, so the change of page has not thrown away the rest of the
    // header's reads.
    EXPECT_THAT(parent.TakeServices(), IsSupersetOf({"FmsRead 1106", "FmsRead 1506"}));
}

TEST_F(Reading, OfTheHeaderWaitsOnlyOnceWhenThePageIsRefreshedAgain)
{
    screen->Visit(ShutOff);
    BeginRefresh();
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(screen->Press(ActionRefresh));
    // Drops what was recorded up to here, so that Times(1) below shows the two further requests
    // merged into one round of reads.
    parent.TakeServices();
    parent.Resume();
    screen->Settle();
    const std::vector<std::string> services = parent.TakeServices();
    for (const char* const service : {"SmIdentify", "FmsRead 1106", "FmsRead 1530"})
        EXPECT_THAT(services, Contains(service).Times(1));
}

TEST_F(Reading, IsRepeatedForAUserWhoAsksAnewBeforeTheAnswerIsLost)
{
    parent.Inject("CommunicationError FmsRead 1530", 1);
    HoldAt("FmsRead 1530", [&] { return screen->ShowPage(ShutOff); });
    // Pressed while the first read is still out, so the failure of that read must not end this
    // second request.
    EXPECT_TRUE(screen->Press(ActionRefresh));
    parent.Resume();
    screen->Settle();
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
}

TEST_F(Reading, ForTwoControlsGoesOnWhenOneOfThemLeaves)
{
    CScreen other(frame);
    SettleWith(other);
    for (CScreen* const leaving : {screen.get(), &other})
    {
        SCOPED_TRACE(leaving == &other ? "the second that has asked" : "the first");
        // The value differs in each round, so that the one shown at the end must come from this
        // round's read and not from the round before.
        const int value = leaving == &other ? 60000 : 40000;
        positioner.SetNumber(LimitObject, value);
        BeginVisit(ShutOff);
        EXPECT_TRUE(other.ShowPage(ShutOff));
        EXPECT_TRUE(leaving->ShowPage(StickSlip));
        parent.Resume();
        SettleWith(other);
        const CScreen& staying = leaving == &other ? *screen : other;
        EXPECT_EQ(staying.Read(Limit), std::to_wstring(value));
        screen->Visit(StickSlip);
        other.Visit(StickSlip);
    }
}

TEST_F(Reading, OfAPageDoesNotHoldUpAnApply)
{
    screen->Visit(ShutOff);
    BeginRefresh();
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    EXPECT_TRUE(screen->Press(ActionApply));
    parent.Resume();
    screen->Settle();
    // The apply neither drops the reads of the refresh nor has them sent a second time.
    EXPECT_THAT(parent.TakeServices(), Contains("FmsRead 1562").Times(1));
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
}

TEST_F(Reading, WaitsForWhatTheUserHasOrderedToWrite)
{
    screen->Visit(ShutOff);
    BeginRefresh();
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
    frame.Press("buttonYes");
    ResumeInPrint();
    screen->Use(ActionPrint);
    EXPECT_THAT(Text(printout), HasSubstr("display=\"70000\""));
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(LimitOf70000));
}

TEST_F(Reading, WaitsInAProcedureForTheModeThatWasChosenBefore)
{
    screen->Visit(StickSlip);
    OccupyBus();
    frame.Press("buttonOk");
    EXPECT_TRUE(screen->Enter(TransducerMode, L"OOS"));
    EXPECT_TRUE(screen->Press(ClearCount));
    parent.Resume();
    WaitUntil([&] { return screen->IsMethodRunning(); });
    // The mode was ordered before the procedure, so its write must be out by the time the
    // procedure runs.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1105.1 01"));
    screen->CatchUp();
    screen->Proceed(L"Cancel");
}

TEST_F(Reading, OfAPrintTakesNothingFromAnApplyThatIsOrderedMeanwhile)
{
    CScreen other(frame);
    SettleWith(other);
    for (CScreen* const control : {&other, screen.get()}) control->Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Count, L"7"));
    // Now the device differs from both pages, so the print brings in a new limit while edits are
    // open.
    positioner.SetNumber(LimitObject, 60000);
    frame.On("OnProgress",
             [&]
             {
                 // Puts the plain answer back in place of this handler, so that the steps run once
                 // even if progress is reported again.
                 frame.Accept("OnProgress");
                 EXPECT_TRUE(screen->Enter(Limit, L"70000"));
                 EXPECT_TRUE(screen->Press(ActionApply));
                 EXPECT_TRUE(other.Press(ActionCancel));
                 parent.Resume();
             });
    parent.HoldAt("FmsRead");
    EXPECT_NE(Text(frame.GetDocumentation(Bench::OnlineParameterization)), "");
    screen->Settle();
    EXPECT_THAT(positioner.TakeWrites(), UnorderedElementsAre(CountOf7, LimitOf70000));
}

TEST_F(Reading, OfAPrintShowsNoEditOnPaperAndLeavesAllToTheirPage)
{
    screen->Visit(ShutOff);
    EXPECT_TRUE(screen->Enter(Count, L"7"));
    const auto typeOn = [&]
    {
        frame.Accept("OnProgress");
        WaitUntil([&] { return parent.IsHolding(); });
        EXPECT_TRUE(screen->Enter(Limit, L"60000"));
        screen->CatchUp();
        EXPECT_EQ(screen->Read(Count), L"7");
        EXPECT_TRUE(screen->Offers(ActionApply));
        parent.Resume();
    };
    frame.On("OnProgress", typeOn);
    parent.HoldAt("FmsRead 1530");
    // The paper has the 112 and 50000 of the device, although 7 and 60000 stand in the fields by
    // then.
    EXPECT_THAT(Text(frame.GetDocumentation(Bench::OnlineParameterization)),
                AllOf(HasSubstr("\"Shut-off count\" fdt:display=\"112\""),
                      HasSubstr("\"Shut-off count limit\" fdt:display=\"50000\"")));

    screen->Use(ActionApply);
    // EA60 is 60000 in hexadecimal, the limit typed during the print; the 7 was typed before it.
    // Neither edit was lost.
    EXPECT_THAT(positioner.TakeWrites(), UnorderedElementsAre(CountOf7, "1530 0000EA60"));
}
}  // namespace
