/*
 * Follows the editing control from start to shutdown: what it sets up, how it recovers a tree it
 * could not get, and what it stops or drops at the end. Unlike fixtures that open in their
 * constructor, this one leaves it to the test, so that failures can be scripted before Start.
 */
#include "tests/online_ui/edit/EditModelFixture.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
struct EditLife : testing::Test, CEditBench
{
};
}  // namespace

TEST_F(EditLife, OpensOnTheRootOfTheDeviceLevel)
{
    Start();
    EXPECT_THAT(TakeDecisions(), ElementsAre("item ShowDeviceLevelUI=0", "request 0"));
    EXPECT_EQ(controller.activeViewId, RootViewId);
    EXPECT_EQ(GetUsableParts(), AllParts);
    EXPECT_FALSE(IsEnabled(ActionOk));
    EXPECT_TRUE(controller.checksViewChange);
    EXPECT_NE(controller.customControlFactory, nullptr);
    EXPECT_EQ(controller.identification.view->GetViewId(), IdentificationViewId);
}

TEST_F(EditLife, GetsItsTreeAfterTheUploadWhenItHadNone)
{
    dtm.failing = {"layout"};
    Start();
    // Without a tree the control still connects and can still be cancelled. The successful upload
    // below then makes it request the tree again.
    EXPECT_THAT(TakeDecisions(), Contains("request 0"));
    EXPECT_TRUE(IsEnabled(ActionCancel));

    dtm.failing.clear();
    Notify(UINotifyConsistencyStarted);
    Notify(UINotifyConsistencyFinished, L"success");
    EXPECT_EQ(controller.activeViewId, RootViewId);
    EXPECT_EQ(GetUsableParts(), AllParts);
}

TEST_F(EditLife, MayBeClosedWhenTheDtmFails)
{
    Open();
    // This is the request that drops the edits on closing. Its failure must not hold the window
    // open.
    dtm.failing = {"request 3"};
    EXPECT_TRUE(model.PrepareToClose());
}

TEST_F(EditLife, StopsWhatRunsAlthoughAStepFailsAndThenIsSilent)
{
    Open();
    // Puts a method and an upload under way, so that the shutdown has both to stop.
    Press(0, L"calibrate");
    Notify(UINotifyConsistencyProgress, L"10");
    // The first step of stopping fails, and the later ones must still be carried out.
    dtm.failing = {"cancel method invoke", "cancel reads"};
    TakeCalls();

    model.Shutdown();
    EXPECT_THAT(TakeDecisions(),
                ElementsAre("cancel method invoke", "request 3", "request 1 CancelConsistencyUpload"));
    EXPECT_FALSE(Tick(TimerCyclicRead));
    // KillTimer returns zero for a timer that does not exist, so false means the shutdown has
    // already stopped it.
    EXPECT_FALSE(KillTimer(controller.identification.view->GetHwnd(), CIdentificationView::StatusTimer));

    Notify(UINotifyMethodFinished);
    Press(ActionRefresh);
    EXPECT_THAT(TakeCalls(), IsEmpty());
}

TEST_F(EditLife, CancelsNoUploadThatIsOver)
{
    Open();
    Notify(UINotifyConsistencyStarted);
    Notify(UINotifyConsistencyFinished, L"success");
    model.Shutdown();
    // The blank after the 1 keeps requests such as "request 12" out of the filter.
    EXPECT_THAT(TakeCalls({"request 1 "}), IsEmpty());
}

TEST_F(EditLife, LeavesNoEditsToTheNextControl)
{
    Open();
    View().isModified = true;
    dtm.answers = {AnswerCancel};
    EXPECT_FALSE(model.PrepareToClose());
    TakeCalls();

    // The windows go first, so the drop has to come from the model alone, and without another
    // question.
    controller.LoseWindows();
    model.Shutdown();
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 3"));
}
