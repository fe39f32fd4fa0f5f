/*
 * Plays the notifications of an identity check and a consistency upload and checks which parts
 * take a click, what the status bar shows and which rebuilds are held back until the end. The
 * usual order is check started, check finished, upload started, progress, upload finished; the
 * tests also leave out steps, let them fail or start in the middle. The patience timer ends the
 * wait for a step that does not begin.
 */
#include "tests/online_ui/edit/EditModelFixture.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
struct ConsistencyUploader : testing::Test, CEditBench
{
    void OpenOnUnknownDevice()
    {
        // Must be set before Open(), since the model decides at its start whether to wait for the
        // checks.
        dtm.items["IsIdentityCheckNeeded"] = L"1";
        Open();
    }

    // Also: nothing is held back any more.
    void ExpectIdle()
    {
        EXPECT_EQ(GetUsableParts(), AllParts);
        EXPECT_FALSE(controller.status.showsProgress);
        // Drops what the end itself caused, so that the layout expected below can only come from
        // this reload.
        TakeCalls();
        Notify(UINotifyReloadView);
        EXPECT_THAT(TakeCalls({"layout"}), ElementsAre("layout 5"));
    }
};
}  // namespace

TEST_F(ConsistencyUploader, ShowsBothStepsAndReturnsToTheUsersPage)
{
    OpenOnUnknownDevice();
    EXPECT_EQ(GetUsableParts(), "tree header cancel");
    EXPECT_EQ(controller.status.text, "<ONLINE_CONSISTENCY_LOADING>");

    Notify(UINotifyIdentityCheckStarted);
    EXPECT_EQ(GetUsableParts(), "header cancel");
    EXPECT_EQ(controller.status.text, "<ONLINE_CHECKING_IDENTITY_START>");
    Notify(UINotifyIdentityCheckFinished, L"1");
    Notify(UINotifyConsistencyStarted);
    Notify(UINotifyConsistencyProgress, L"57");
    // The patience timer covers the wait for a step, not the step itself, so it no longer runs
    // here.
    EXPECT_FALSE(Tick(TimerUploadPatience));
    EXPECT_EQ(GetUsableParts(), "header cancel");
    EXPECT_TRUE(controller.status.showsProgress);
    EXPECT_EQ(controller.status.progress, 57);

    Notify(UINotifyConsistencyFinished, L"success");
    EXPECT_THAT(TakeCalls(), Contains("layout"));
    EXPECT_EQ(controller.status.text, "<ONLINE_CONSISTENCY_SUCCESS>");
    EXPECT_TRUE(Tick(TimerClearStatus));
    ExpectIdle();
}

TEST_F(ConsistencyUploader, TakesOnlyTheFirstAnnouncement)
{
    Open();
    Notify(UINotifyUploadDueAtAnyLevel);
    Notify(UINotifyUploadDue);
    Notify(UINotifyReloadView);
    EXPECT_EQ(GetUsableParts(), AllParts);
    EXPECT_EQ(controller.status.text, "<ONLINE_CONSISTENCY_LOADING>");
    // The reload is held back although every part still takes a click.
    EXPECT_THAT(TakeCalls(), IsEmpty());

    EXPECT_TRUE(Tick(TimerUploadPatience));
    ExpectIdle();
}

TEST_F(ConsistencyUploader, ReplaysOnlyTheStrongestRebuild)
{
    Open();
    Notify(UINotifyConsistencyProgress, L"3");  // it began before the control opened
    Notify(UINotifyRebuildUserInterface);
    Notify(UINotifyReloadView);
    EXPECT_THAT(TakeCalls(), IsEmpty());

    Notify(UINotifyConsistencyFinished, L"canceled");
    EXPECT_THAT(controller.views, ElementsAre(testing::Key(PageId)));  // all others have been removed
    // A canceled upload leads to no message and no request, unlike one that ends with "error".
    EXPECT_THAT(TakeDecisions(), IsEmpty());
    ExpectIdle();
}

TEST_F(ConsistencyUploader, LetsThePageReadItsValuesOnceAtTheEnd)
{
    Open();
    Notify(UINotifyConsistencyStarted);
    View().list = L"<ListOfControls><Control tag='17'/></ListOfControls>";
    for (int i = 0; i < 2; ++i) Notify(UINotifyRefreshViewData);
    EXPECT_THAT(TakeCalls({"read"}), IsEmpty());

    // A new CFakeView would have an empty list of controls, and the read of 17 could not be seen.
    dtm.failing = {"layout"};  // the page stays
    Notify(UINotifyConsistencyFinished, L"success");
    EXPECT_THAT(TakeCalls(), Contains("read 17").Times(1));
}

TEST_F(ConsistencyUploader, ReportsAFailureAndEndsAlsoWhenThatFails)
{
    const std::string message = "message <ERROR_CREATING_ONLINE_CONSISTENCY>";
    Open();
    Notify(UINotifyConsistencyStarted);
    Notify(UINotifyConsistencyFinished, L"error");
    EXPECT_THAT(TakeDecisions(), ElementsAre(message, "request 11 <ERROR_CREATING_ONLINE_CONSISTENCY>"));
    ExpectIdle();

    // Failures match the whole text of a call: "layout" fails here, but the "layout 5" that
    // ExpectIdle waits for still succeeds.
    dtm.failing = {message, "layout"};
    Notify(UINotifyConsistencyStarted);
    Notify(UINotifyConsistencyFinished, L"error");
    ExpectIdle();
}

TEST_F(ConsistencyUploader, EndsWithARefusedDevice)
{
    OpenOnUnknownDevice();
    Notify(UINotifyIdentityCheckStarted);
    // The result "2" ends everything at once, whereas after "1" the control goes on waiting for
    // the upload.
    Notify(UINotifyIdentityCheckFinished, L"2");
    ExpectIdle();
}

TEST_F(ConsistencyUploader, DoesNotWaitForEverForAStepThatIsLeftOut)
{
    OpenOnUnknownDevice();
    EXPECT_TRUE(Tick(TimerUploadPatience));
    ExpectIdle();

    // A check that starts after the patience ran out is still followed, and the wait after it gets
    // a patience timer of its own.
    Notify(UINotifyIdentityCheckStarted);
    Notify(UINotifyIdentityCheckFinished, L"1");
    EXPECT_TRUE(Tick(TimerUploadPatience));
    ExpectIdle();
}
