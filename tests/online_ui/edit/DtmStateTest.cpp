/*
 * Reports connection states of the DTM and checks which session requests, timers and messages
 * follow. In the calls, "request 0" asks for a new session, "request 2" applies the edits and
 * "request 3" drops them. ReportState sets the state of the fake before it notifies, so a model
 * that asks back gets the same answer. The items and the view data have to be set before Start()
 * or Open(), because they are read on the way.
 */
#include "tests/online_ui/edit/EditModelFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
struct EditState : testing::Test, CEditBench
{
    // Whether the control asks for a new one.
    bool LoseConnection()
    {
        // Builds up a connection first, so that CommunicationSet means its loss; the calls made on
        // the way are dropped.
        ReportState(L"GoingOnline");
        ReportState(L"Online");
        TakeCalls();
        ReportState(L"CommunicationSet");
        return !TakeCalls({"request 0"}).empty();
    }
};
}  // namespace

TEST(EditStateTable, TheChecksRunUnlessTheDtmDeclinesBoth)
{
    struct Case
    {
        _variant_t identity;
        _variant_t upload;
        bool runs;
    };
    // Text and Boolean values both count as a refusal, but a missing value does not: in the last
    // row the empty identity item alone makes the checks run.
    const Case cases[] = {
        {L"0",         L"false", false},
        {false,        false,    false},
        {true,         false,    true },
        {L"0",         L"1",     true },
        {_variant_t(), L"0",     true },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(&c - cases);
        // A new bench for each row, since the items take effect at the start.
        CEditBench bench;
        bench.dtm.items = {
            {"IsIdentityCheckNeeded",     c.identity},
            {"IsConsistencyUploadNeeded", c.upload  }
        };
        bench.Start();
        EXPECT_EQ(bench.controller.isToolbarHidden, c.runs);
        EXPECT_EQ(bench.controller.status.text == "<ONLINE_CONSISTENCY_LOADING>", c.runs);
    }
}

TEST(EditStateTable, ThePageIsReadPeriodicallyUnlessThePeriodIsZero)
{
    // Just the number 0 turns the reading off. Text that is no number and an empty value leave it
    // running.
    for (const auto& [period, runs] : {
             std::pair{_variant_t(60000UL), true },
             {L"soon",             true },
             {_variant_t(),        true },
             {0UL,                 false}
    })
    {
        CEditBench bench;
        bench.dtm.items["CyclicTimeInterval"] = period;
        bench.dtm.viewData = L"<ViewData><ControlData parameterID='7' refreshing='1'/></ViewData>";
        bench.Open();
        EXPECT_EQ(bench.Tick(TimerCyclicRead), runs) << period.vt;
    }
}

TEST_F(EditState, TheBrandingIsTheDtms)
{
    dtm.items["CompanyLogoPath"] = L"logo.bmp";
    dtm.items["CompanyHomePageURL"] = L"www.example.org";
    Start();
    EXPECT_EQ(controller.identification.logo, "logo.bmp");
    EXPECT_EQ(controller.identification.homePage, "www.example.org");
}

TEST_F(EditState, TheSessionStartsOnceWhateverTheState)
{
    dtm.state = L"Configured";
    // Without items GetItem answers E_INVALIDARG, which does not count as declining the checks;
    // the session is still requested exactly once.
    dtm.items.clear();
    Start();
    EXPECT_THAT(TakeCalls({"request 0"}), ElementsAre("request 0"));

    ReportState(L"Configured");
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 3"));
    ReportState(L"Online");
    EXPECT_THAT(TakeDecisions(), IsEmpty());
}

TEST_F(EditState, TheEndOfAConnectionDropsTheEditsAndStopsReading)
{
    dtm.viewData = L"<ViewData><ControlData parameterID='7' refreshing='1'/></ViewData>";
    Open();
    ReportState(L"CommunicationSet");
    // The edits of the old session are dropped before the new one is requested.
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 3", "request 0"));
    EXPECT_FALSE(Tick(TimerCyclicRead));
    EXPECT_FALSE(model.CanModifyParameters());
}

// The DTM waits for the return of its notification. A control that closes meanwhile gets no more ticks.
TEST(EditStateTable, LostEditsAreToldAfterTheNotification)
{
    for (const bool closes : {false, true})
    {
        SCOPED_TRACE(closes);
        CEditBench bench;
        bench.Open();
        CTextDataSetEventImpl event({.viewId = CEditBench::PageId, .tag = L"17"}, L"1", true);
        bench.controller.FireEvent(event);
        bench.View().isModified = true;
        bench.ReportState(L"GoingOffline");
        bench.ReportState(L"CommunicationSet");
        // A message box here would keep the DTM waiting inside its own notification, so the
        // message is left to a timer.
        EXPECT_THAT(bench.TakeCalls({"message"}), IsEmpty());

        // PrepareToClose runs only in the closing case, because the condition stops at !closes
        // otherwise.
        EXPECT_TRUE(!closes || bench.model.PrepareToClose());
        // When the control stays open, the timer runs and brings the message. When it closes, the
        // timer is gone and PrepareToClose has already shown it, so both cases end with one
        // message.
        EXPECT_NE(bench.Tick(TimerEditsLost), closes);
        EXPECT_THAT(bench.TakeCalls({"message"}), ElementsAre("message <ONLINEUI_EDITS_LOST>"));
    }
}

TEST_F(EditState, ItReconnectsOfItsOwnAccordOnceAMinute)
{
    Open();
    EXPECT_TRUE(LoseConnection());
    EXPECT_FALSE(LoseConnection());

    ASSERT_TRUE(Tick(TimerReconnectPause));
    // The end of the pause requests nothing by itself and the timer does not run again; it merely
    // allows the next loss to reconnect.
    EXPECT_THAT(TakeDecisions(), IsEmpty());
    EXPECT_FALSE(Tick(TimerReconnectPause));
    EXPECT_TRUE(LoseConnection());
}

TEST_F(EditState, AnAbortDoesNotLiftThePause)
{
    Open();
    ASSERT_TRUE(LoseConnection());
    ReportState(L"Aborted");
    ReportState(L"CommunicationSet");
    // The edits may be dropped again, but a "request 0" would mean that the abort had ended the
    // pause.
    EXPECT_THAT(TakeDecisions(), testing::Each("request 3"));
}

TEST_F(EditState, TheUserAndTheFrameConnectAlsoDuringThePause)
{
    Open();
    LoseConnection();
    // Makes sure that the pause is on, since otherwise the requests below would prove nothing.
    ASSERT_FALSE(LoseConnection());

    controller.tree.SelectView(OtherPageId);
    EXPECT_THAT(TakeCalls({"request 0"}), ElementsAre("request 0"));
    Press(ActionRefresh);
    EXPECT_THAT(TakeCalls({"request 0"}), ElementsAre("request 0"));
    Notify(UINotifyRebuildUserInterface);
    Notify(UINotifyConsistencyFinished, L"canceled");
    // A rebuild that the DTM asks for is no wish of the user and does not reconnect during the
    // pause.
    EXPECT_THAT(TakeCalls({"request 0"}), IsEmpty());

    // Passing through Configured lifts the pause, which Aborted does not.
    ReportState(L"Configured");
    ReportState(L"CommunicationSet");
    EXPECT_THAT(TakeCalls({"request 0"}), ElementsAre("request 0"));
}

TEST_F(EditState, NothingDropsTheEditsOfAnApplyButTheEndOfTheConnection)
{
    Open();
    View().isModified = true;
    Press(ActionApply);
    Press(ActionRefresh);
    // The refresh adds no "request 3" while the apply is running.
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 2"));

    ReportState(L"GoingOffline");
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 3"));
    // The lost connection has also ended the apply, so the tree and the parameters are usable
    // again.
    ReportState(L"Online");
    EXPECT_TRUE(model.CanModifyParameters());
    EXPECT_TRUE(controller.tree.isEnabled);
}

TEST_F(EditState, WhoMayModifyParameters)
{
    Open();
    EXPECT_TRUE(model.CanModifyParameters());

    controller.isRegistered = false;
    EXPECT_FALSE(model.CanModifyParameters());
    controller.isRegistered = true;

    controller.userLevel = L"observer";
    EXPECT_FALSE(model.CanModifyParameters());
    controller.userLevel = L"operator";

    ReportState(L"GoingOnline");
    EXPECT_FALSE(model.CanModifyParameters());
    // The state is still GoingOnline; the method started here is what permits the change.
    Press(4711, L"calibrate");
    EXPECT_TRUE(model.CanModifyParameters());
}
