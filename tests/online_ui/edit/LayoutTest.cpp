/*
 * Drives the editing model through a scripted DTM and checks which page, tree and texts the user
 * is left with. A test scripts layouts, failures and answers on dtm, acts through buttons,
 * notifications, icons or the tree, then reads the shown page and the recorded calls. The fixture
 * opens the bench first, so tests start on PageId at the device level. Because calls accumulate in
 * a record, some steps take them out before the action whose calls are being checked.
 */
#include "tests/online_ui/edit/EditModelFixture.h"

#include "online_ui/views/BlockRootMenu.h"
#include "online_ui/views/BlockSwitchUI.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
struct EditLayout : testing::Test, CEditBench
{
    EditLayout()
    {
        // Swaps the scripted layout as soon as a level is set, so the next request for the tree
        // gets that level's entries: views 0, 5, 6, 1005030 and 1005033 for the device, 1 and 20
        // for the block. It is installed before Open, so that opening already meets it.
        dtm.onCall = [&](const std::string& call)
        {
            if (call == "item ShowDeviceLevelUI=0")
                dtm.layout = L"<Layout><Entry view='0' tag='RootItem'/><Entry view='5'/><Entry view='6'/>"
                             L"<Entry view='1005030'/><Entry view='1005033'/></Layout>";
            if (call == "item ShowBlockLevelUI=0")
                dtm.layout = L"<Layout><Entry view='1' tag='RootItem'/><Entry view='20'/></Layout>";
        };
        Open();
    }

    // The active id, the existence of a view and the tree's selection have to agree. A tree with
    // nothing selected counts as NoViewId, so it fails the comparison instead of dereferencing
    // null.
    void ExpectShown(long viewId)
    {
        EXPECT_EQ(controller.activeViewId, viewId);
        EXPECT_NE(model.GetActiveView(), nullptr);
        EXPECT_EQ(controller.tree.selected ? controller.tree.selected->viewId : NoViewId, viewId);
    }
};
}  // namespace

TEST_F(EditLayout, ARebuildKeepsThePlaceOrGoesToTheRoot)
{
    // Scroll offset, edit flag and hidden navigation are set so that the rebuild shows which of
    // them survive: the offset and the navigation do, the edit flag does not, and no question is
    // asked about it.
    View().offset = {0, 120};
    View().isModified = true;
    Press(ActionToggleNavigation);
    Notify(UINotifyRebuildUserInterface);
    ExpectShown(PageId);
    EXPECT_FALSE(View().isModified);  // a new one
    EXPECT_EQ(View().offset.y, 120);
    EXPECT_TRUE(controller.isNavigationHidden);
    EXPECT_THAT(TakeDecisions(), IsEmpty());

    // Page 5 is no longer in this layout, so the rebuild falls back to the root. The RootItem tag
    // decides that, not the position: view 7 comes second and is still the one shown.
    dtm.layout = L"<Layout><Entry view='6'/><Entry view='7' tag='RootItem'/></Layout>";
    Notify(UINotifyRebuildUserInterface);
    ExpectShown(7);
}

TEST_F(EditLayout, AFailedRebuildLeavesTheQuestionsInForce)
{
    dtm.failing = {"layout"};
    Notify(UINotifyRebuildUserInterface);
    EXPECT_EQ(GetUsableParts(), AllParts);

    // The edited page holds out against a selection in the tree, which shows that view changes are
    // still checked after the failed rebuild. The tree's selection has to return to the page as
    // well.
    controller.tree.SelectView(OtherPageId);
    View().isModified = true;
    controller.tree.SelectView(PageId);
    ExpectShown(OtherPageId);
}

TEST_F(EditLayout, EachLevelRemembersItsPage)
{
    Press(ActionSwitchLevel);
    ExpectShown(BlockRootMenuViewId);
    EXPECT_NE(dynamic_cast<CBlockRootMenu*>(model.GetActiveView()), nullptr);
    EXPECT_EQ(controller.actions.buttons.at(ActionSwitchLevel).text, "<BUTTON_UI_SWITCH_TO_DEVICE>");
    // Leaves the root of the block level, so that the return at the end can tell a remembered page
    // (20) from the default one.
    controller.tree.SelectView(20);

    Press(ActionSwitchLevel);
    ExpectShown(PageId);
    Press(ActionSwitchLevel);
    ExpectShown(20);
}

TEST_F(EditLayout, ALevelWithoutATreeIsNotEntered)
{
    // A request for the tree can fail or be refused; both have to end alike.
    for (std::set<std::string>* const trouble : {&dtm.failing, &dtm.refused})
    {
        *trouble = {"layout"};
        // The button and the icon both try to enter. Each attempt sets the block level, gets no
        // tree and sets the device level back, which makes four item calls per pass.
        Press(ActionSwitchLevel);
        model.ShowBlockLevelUI(DeviceCondition::Failed);
        const std::string back = "item ShowDeviceLevelUI=0";
        EXPECT_THAT(TakeCalls({"item"}),
                    ElementsAre("item ShowBlockLevelUI=0", back, "item ShowBlockLevelUI=0", back));
        ExpectShown(PageId);
        EXPECT_EQ(GetUsableParts(), AllParts);
        trouble->clear();
    }
    // With the trouble cleared the level opens on its root, so the failed attempts have left
    // nothing behind that blocks it.
    Press(ActionSwitchLevel);
    ExpectShown(BlockRootMenuViewId);
}

TEST_F(EditLayout, TheOverviewStaysUntilThereIsAnotherPage)
{
    Press(ActionSwitchLevel);
    // Neither the root nor the remembered page of the device level can be laid out, so there is
    // nothing to put in place of the block level's page. Some view must remain active all the
    // same.
    dtm.failing = {"layout 0", "layout 5"};
    Press(ActionSwitchLevel);
    EXPECT_NE(model.GetActiveView(), nullptr);
}

TEST_F(EditLayout, TheHeadersIconsLeadToWhatExplainsThem)
{
    // A normal condition has nothing to explain, so the click leads nowhere and makes no call.
    model.ShowBlockLevelUI(DeviceCondition::Normal);
    EXPECT_THAT(TakeCalls(), IsEmpty());

    model.ShowBlockLevelUI(DeviceCondition::Restricted);
    // Moves off the root, so that the next click has to bring it back although the block level is
    // already active. The level is not set again for that: the list below has one item call for
    // each level.
    controller.tree.SelectView(20);
    model.ShowBlockLevelUI(DeviceCondition::Failed);
    ExpectShown(BlockRootMenuViewId);
    model.ShowDeviceLevelUI(DeviceStatus::MaintenanceRequired);
    ExpectShown(ValveDiagnosisViewId);
    model.ShowDeviceLevelUI(DeviceStatus::OutOfSpecification);
    ExpectShown(DeviceStatusViewId);
    EXPECT_THAT(TakeCalls({"item"}), ElementsAre("item ShowBlockLevelUI=0", "item ShowDeviceLevelUI=0"));

    // Dropping the edits discards the very page that the click asks for, so it has to be built
    // again.
    View().isModified = true;
    dtm.answers = {AnswerNo};
    model.ShowDeviceLevelUI(DeviceStatus::Failure);
    ExpectShown(DeviceStatusViewId);  // although it was removed, and was selected already
}

TEST_F(EditLayout, APageStaysWithoutItsDroppedEditsUntilTheNextOneIsThere)
{
    const auto clickStatus = [&] { model.ShowDeviceLevelUI(DeviceStatus::Failure); };
    const auto clickCondition = [&] { model.ShowBlockLevelUI(DeviceCondition::Failed); };
    // Each case pairs the layout request that fails with the way out that needs it. The cases
    // share one bench, which works because each ends on PageId again.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"layout 1005030", clickStatus                      },
        {"layout",         clickCondition                   },
        {"layout",         [&] { Press(ActionSwitchLevel); }},
    };
    for (const auto& [call, leave] : cases)
    {
        SCOPED_TRACE(call);
        View().isModified = true;
        // The user gives up the edits, but the next page then fails. The page stays, and its edit
        // flag is cleared because the edits are gone.
        dtm.answers = {AnswerNo};
        dtm.failing = {call};
        leave();
        ExpectShown(PageId);
        EXPECT_FALSE(View().isModified);
    }
}

TEST_F(EditLayout, OnlyTheBlockLevelReloadsItsTree)
{
    Notify(UINotifyReloadLayout);
    EXPECT_THAT(TakeCalls(), IsEmpty());

    Press(ActionSwitchLevel);
    // Switching the level requests the tree too. Without emptying the record here, the last check
    // would pass even if the notification did nothing.
    TakeCalls();
    Notify(UINotifyReloadLayout);
    EXPECT_THAT(TakeCalls(), Contains("layout"));
}

TEST_F(EditLayout, ANewLanguageReachesButtonsAndTheViewsThatWereKept)
{
    controller.texts.texts["BUTTON_LABEL_APPLY"] = L"Anwenden";
    // The text has changed already, but a DTMInfo without languageChanged must not trigger any
    // call.
    Notify(UINotifyDTMInfo, L"<DTMInfo isCommunicating='1'/>");
    EXPECT_THAT(TakeCalls(), IsEmpty());

    Notify(UINotifyDTMInfo, L"<DTMInfo languageChanged='1'/>");
    EXPECT_EQ(controller.actions.buttons.at(ActionApply).text, "Anwenden");
    // Views kept from before would still carry the old texts, so only the active page is left.
    EXPECT_THAT(controller.views, ElementsAre(testing::Key(PageId)));
}

TEST_F(EditLayout, RefreshesThePageAfterATransfer)
{
    // Control 17 is on the page and marked as refreshing in the view data, so each transfer leads
    // to one request for the data and one read of 17.
    View().list = L"<ListOfControls><Control tag='17'/></ListOfControls>";
    dtm.viewData = L"<ViewData><ControlData tag='17' parameterID='17' refreshing='1'/></ViewData>";
    for (const UINotificationId id :
         {UINotifyRefreshViewData, UINotifyDownloadFinished, UINotifyUploadFinished})
    {
        // The timer is stopped first, so that a successful Tick below proves that the notification
        // started it again.
        model.StopTimer(TimerCyclicRead);
        Notify(id);
        EXPECT_THAT(TakeCalls(), ElementsAre("request 12", "read 17")) << id;
        EXPECT_TRUE(Tick(TimerCyclicRead));
        TakeCalls();
    }
}

TEST_F(EditLayout, MakesThePageOfTheSwitchItself)
{
    // This page is built in code, so showing it must not request a layout.
    controller.ShowView(BlockSwitchViewId);
    EXPECT_NE(dynamic_cast<CBlockSwitchUI*>(model.GetActiveView()), nullptr);
    EXPECT_THAT(TakeCalls({"layout"}), IsEmpty());
}
