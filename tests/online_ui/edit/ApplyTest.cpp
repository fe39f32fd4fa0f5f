/*
 * Follows an apply from the button to the end of writing and checks what is locked, shown, read
 * and asked on the way. Pressing a button makes a request to the DTM, here a bench that records
 * it: request 2 applies the edits and request 3 drops them. The notifications of start, progress
 * and end then come from the test, in orders that include a lost connection and an apply that
 * never starts. Closing is a separate step: a timer follows a successful OK, and PrepareToClose
 * makes the final decision.
 */
#include "tests/online_ui/edit/EditModelFixture.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
struct EditApply : testing::Test, CEditBench
{
    EditApply()
    {
        Open();
        dtm.viewData = L"<ViewData><ControlData tag='17' parameterID='17'/></ViewData>";
        View().list = L"<ListOfControls><Control tag='17'/></ListOfControls>";
        View().isModified = true;
        // The buttons follow the modified flag after this call, so it comes once the flag is set.
        model.RefreshApplyState(PageId);
    }

    void ExpectUsable(bool isUsable)
    {
        EXPECT_EQ(GetUsableParts(), isUsable ? AllParts : "");
        EXPECT_EQ(model.CanModifyParameters(), isUsable);
    }
};
}  // namespace

TEST_F(EditApply, LocksEverythingUntilTheDtmHasWritten)
{
    Press(ActionApply);
    ExpectUsable(false);
    EXPECT_FALSE(IsEnabled(ActionApply));
    EXPECT_EQ(controller.status.text, "<applyModifiedParameters_label>");
    EXPECT_THAT(View().data.back(), HasSubstr("available=\"0\""));

    // While the apply is running, none of these three presses may reach the DTM; the single
    // request below is the one from the first press.
    Press(ActionCancel);
    Press(ActionApply);
    Press(0, L"calibrate");
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 2"));

    Notify(UINotifyApplyStarted, L"10");
    Notify(UINotifyApplyProgress, L"4");
    // A second start during the same apply is ignored: the end stays 10 and the progress 4.
    Notify(UINotifyApplyStarted, L"70000");
    EXPECT_TRUE(controller.status.showsProgress);
    EXPECT_EQ(controller.status.progressEnd, 10);
    EXPECT_EQ(controller.status.progress, 4);

    // The edits count as written before the end is reported, so Apply stays disabled although the
    // page can be used again.
    View().isModified = false;
    Notify(UINotifyApplyFinished);
    ExpectUsable(true);
    EXPECT_FALSE(IsEnabled(ActionApply));
    EXPECT_FALSE(controller.status.showsProgress);
    EXPECT_EQ(controller.status.text, "");
    EXPECT_THAT(TakeCalls({"read"}), ElementsAre("read 17"));
    // Apply leaves the page open; the timer for closing belongs to OK.
    EXPECT_FALSE(Tick(TimerCloseAfterApply));
}

TEST_F(EditApply, ClosesAfterOkOnlyWhenTheEditsHaveBeenWritten)
{
    Press(ActionOk);
    Notify(UINotifyObservedParameters);
    // An end without a start means that nothing was written, so the page stays open and OK can be
    // pressed again.
    Notify(UINotifyApplyFinished);  // the DTM has not reached the device
    EXPECT_FALSE(Tick(TimerCloseAfterApply));
    ASSERT_TRUE(IsEnabled(ActionOk));

    Press(ActionOk);
    Notify(UINotifyApplyStarted, L"1");
    Notify(UINotifyApplyFinished);
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 2", "request 2"));
    // This time the apply had started, so the timer runs and leads to closing without a question.
    EXPECT_TRUE(Tick(TimerCloseAfterApply));
    EXPECT_TRUE(model.PrepareToClose());
    EXPECT_THAT(TakeDecisions(), ElementsAre("close"));
}

// The timer comes after the keys that wait.
TEST_F(EditApply, AsksAboutWhatIsEnteredBetweenOkAndTheRequestToClose)
{
    Press(ActionOk);
    Notify(UINotifyApplyStarted, L"1");
    Notify(UINotifyApplyFinished);
    CTextDataSetEventImpl event({.viewId = PageId, .tag = L"17"}, L"1", true);
    // A new edit comes in after the end of the apply, while the timer is still waiting.
    controller.FireEvent(event);
    // The timer still asks to close, but the decision falls in PrepareToClose, which finds the new
    // edit. The answer Cancel keeps the control open.
    EXPECT_TRUE(Tick(TimerCloseAfterApply));
    TakeDecisions();

    dtm.answers = {AnswerCancel};
    EXPECT_FALSE(model.PrepareToClose());
    EXPECT_THAT(TakeDecisions(), ElementsAre("ask <ONLINEUI_VIEW_CHANGE_MESSAGE>"));
}

TEST_F(EditApply, StaysUsableWhenTheRequestIsRefusedOrFails)
{
    // A refused request and a failing one must have the same outcome, so the test runs once for
    // each.
    for (std::set<std::string>* const trouble : {&dtm.refused, &dtm.failing})
    {
        *trouble = {"request 2"};
        TakeCalls();
        Press(ActionOk);
        // Reading gave way to the apply and has to be resumed when the request comes to nothing.
        EXPECT_THAT(TakeCalls({"read"}), ElementsAre("read 17")) << "They were dropped for the apply";
        ExpectUsable(true);
        EXPECT_TRUE(IsEnabled(ActionOk));
        trouble->clear();
    }

    // That of another user interface.
    Notify(UINotifyApplyStarted, L"1");
    Notify(UINotifyApplyFinished);
    // No apply of this control is waiting after the failed requests, so the end reported here must
    // not close it.
    EXPECT_FALSE(Tick(TimerCloseAfterApply));
}

TEST_F(EditApply, EndsWithTheConnection)
{
    Press(ActionOk);
    Notify(UINotifyApplyStarted, L"2");
    ReportState(L"CommunicationSet");
    // The change of state ends the apply at once, without waiting for its end to be reported.
    EXPECT_EQ(GetUsableParts(), AllParts);

    Notify(UINotifyApplyFinished);
    // The late end no longer belongs to the OK, so nothing closes.
    EXPECT_FALSE(Tick(TimerCloseAfterApply));
}

TEST(EditApplyTable, TheUserHearsOfAnApplyThatNeverHadItsTurn)
{
    struct Case
    {
        const char* name;
        bool leavesPage;
        bool begins;
        bool losesConnection;
        CEditBench::Calls calls;
    };
    const char* const message = "message <ONLINEUI_APPLY_MISSED>";
    // The message depends on whether the apply ever began: one that is broken off after its start
    // drops the edits silently. Request 3 comes when the connection is lost or the page was left;
    // with the page still shown the edits stay, and the user gets just the message.
    const Case cases[] = {
        {"written",               true,  true,  false, {}                    },
        {"broken off",            true,  true,  true,  {"request 3"}         },
        {"connection lost first", true,  false, true,  {"request 3", message}},
        {"dropped, page left",    true,  false, false, {"request 3", message}},
        {"dropped, page shown",   false, false, false, {message}             },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        CEditBench bench;
        bench.Open();
        bench.View().isModified = true;
        bench.dtm.answers = {AnswerYes};
        if (c.leavesPage)
            bench.controller.tree.SelectView(CEditBench::OtherPageId);
        else
            bench.Press(ActionApply);
        ASSERT_THAT(bench.TakeCalls({"request 2"}), ElementsAre("request 2"));

        if (c.begins) bench.Notify(UINotifyApplyStarted, L"1");
        if (c.losesConnection) bench.ReportState(L"GoingOffline");
        bench.Notify(UINotifyApplyFinished);
        // The message about a missed apply waits for this timer, so the calls are compared after
        // it.
        bench.Tick(TimerApplyMissed);
        EXPECT_EQ(bench.TakeDecisions(), c.calls);
    }
}

TEST_F(EditApply, ThatIsMissedIsToldAlsoByAControlThatClosesAtOnce)
{
    Press(ActionApply);
    ReportState(L"GoingOffline");
    // Nothing is left to ask about, so the control may close at once.
    View().isModified = false;
    EXPECT_TRUE(model.PrepareToClose());
    // PrepareToClose has already given the message. The timer must not remain, or the user would
    // be told twice.
    EXPECT_FALSE(Tick(TimerApplyMissed));
    EXPECT_THAT(TakeCalls({"message"}), ElementsAre("message <ONLINEUI_APPLY_MISSED>"));
}

TEST_F(EditApply, StaysLockedOverAnUploadAndARebuild)
{
    Press(ActionApply);
    // Neither the upload nor the rebuild may unlock the page, even though the upload ends with
    // success; the lock lasts until the end of the apply.
    Notify(UINotifyConsistencyStarted);
    Notify(UINotifyConsistencyFinished, L"success");
    Notify(UINotifyRebuildUserInterface);
    ExpectUsable(false);

    Notify(UINotifyApplyFinished);
    ExpectUsable(true);
}

TEST_F(EditApply, CancelDropsTheEditsAndClosesWithoutAQuestion)
{
    Press(ActionCancel);
    EXPECT_FALSE(IsEnabled(ActionCancel));
    EXPECT_TRUE(model.PrepareToClose());
    // The edits are dropped before closing, and no question stands between the two.
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 3", "close"));
}

TEST_F(EditApply, RefreshDropsTheEditsAndReadsThePageAnew)
{
    Press(ActionRefresh);
    // The order matters: a layout read before the edits are dropped could still contain them.
    EXPECT_THAT(TakeCalls({"request 3", "layout"}), ElementsAre("request 3", "layout 5"));
    EXPECT_FALSE(IsEnabled(ActionApply));
}
