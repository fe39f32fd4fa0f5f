/*
 * Checks what a page is given to show and which parameters are read from the device for it. List,
 * set as the page's own list, decides what a refresh reads, while dtm.viewData supplies the
 * attributes that steer the cyclic read. The tests let the model refresh, reload or leave the page
 * and then look at the recorded calls, the reads still waiting and the data the page got. Several
 * of them make a layout, read or request fail, since the old page must then go on working with its
 * values.
 */
#include "online_ui/common/KnownParameters.h"
#include "tests/online_ui/edit/EditModelFixture.h"
#include "tests/support/Parsed.h"

using testing::_;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;

namespace
{
// Covers the forms a tag can take: 1 is marked as instance data and is not read from the device, 2
// has no mark, and the 0 at 3 counts as none. "12ab" and the missing tag are no parameter numbers
// and are passed over, so 2 and 3 remain to be read.
constexpr wchar_t List[] = L"<ListOfControls><Control tag='1' showInstanceDatasetIcon='1'/><Control tag='2'/>"
                           L"<Control tag='12ab' showInstanceDatasetIcon='1'/><Control tag='12ab'/><Control/>"
                           L"<Control tag='3' showInstanceDatasetIcon='0'/></ListOfControls>";

struct EditViewData : testing::Test, CEditBench
{
    void SetUp() override { Open(); }
};
}  // namespace

TEST(EditViewDataTable, WhatIsAboutToBeReadIsNotAvailable)
{
    struct Case
    {
        // The attributes that stay the same, followed by those before and after the adjustment.
        // Handling decides: with Both, a value that is about to be read gets available='0',
        // whereas Write turns '0' into '1'. Rows without handling keep what they have.
        _bstr_t element;
        _bstr_t before;
        _bstr_t after;
    };
    const Case cases[] = {
        {L"parameterID='2' handling='ParameterHandlingNone'",  L"enabled='1'",   L"enabled='0' available='1'"},
        {L"parameterID='2' handling='ParameterHandlingWrite'", L"available='0'",
         L"enabled='1' available='1'"                                                                        },
        {L"parameterID='2' handling='ParameterHandlingBoth'",  L"enabled='1'",   L"enabled='1' available='0'"},
        {L"parameterID='2' handling='ParameterHandlingRead'",  L"",              L"available='0'"            },
        {L"parameterID='1' handling='ParameterHandlingBoth'",  L"enabled='1'",   L"enabled='1'"              },
        {L"parameterID='4' available='0'",                     L"enabled='0'",   L"enabled='0'"              },
        {L"parameterID='x'",                                   L"enabled='1'",   L"enabled='1'"              },
    };
    // The instance data found in the list is just parameter 1. This is why its row stays
    // unchanged, while 2 with the same handling becomes unavailable.
    const std::set<ParameterID> ofProject = CEditModel::CollectInstanceIconParameters(List);
    EXPECT_THAT(ofProject, ElementsAre(1));

    _bstr_t before = L"<ViewData>";
    _bstr_t after = L"<ViewData>";
    for (const Case& c : cases)
    {
        // The rows are joined into one document, so a single call has to treat each control by its
        // own attributes.
        before += L"<ControlData " + c.element + L" " + c.before + L"/>";
        after += L"<ControlData " + c.element + L" " + c.after + L"/>";
    }
    EXPECT_EQ(Parsed(CEditModel::AdjustControlData(before + L"</ViewData>", ofProject)),
              Parsed(after + L"</ViewData>"));
}

TEST_F(EditViewData, ARefreshReadsTheDevicesValuesAndPassesOverFailures)
{
    View().list = List;
    dtm.failing = {"read 2"};
    Notify(UINotifyRefreshViewData);
    // The failed read of 2 must not keep 3 from being read.
    EXPECT_THAT(TakeCalls({"read"}), ElementsAre("read 2", "read 3"));
}

TEST_F(EditViewData, TheCyclicReadLeavesOutWhatTheUserHasChanged)
{
    // Of these, 2 and 4 qualify: 1 has been modified by the user, x is no number and 3 is not
    // marked for refreshing.
    dtm.viewData = L"<ViewData><ControlData parameterID='1' refreshing='1' modified='1'/>"
                   L"<ControlData parameterID='2' refreshing='1' modified='0'/><ControlData parameterID='x' "
                   L"refreshing='1'/>"
                   L"<ControlData parameterID='3' refreshing='0'/><ControlData parameterID='4' "
                   L"refreshing='1'/></ViewData>";
    Notify(UINotifyRefreshViewData);
    TakeCalls();
    View().data.clear();

    dtm.failing = {"read 2"};
    // The read of 2 fails and ends this round, so 4 is not tried. The next tick begins with 2
    // again and gets to 4, which makes the order 2, 2, 4.
    ASSERT_TRUE(Tick(TimerCyclicRead));
    dtm.failing.clear();
    ASSERT_TRUE(Tick(TimerCyclicRead));
    EXPECT_THAT(TakeCalls(), ElementsAre("read 2", "read 2", "read 4"));
    EXPECT_THAT(View().data, IsEmpty());

    // The timer goes on during the identity check, as the tick still succeeds, but it reads
    // nothing.
    Notify(UINotifyIdentityCheckStarted);
    ASSERT_TRUE(Tick(TimerCyclicRead));
    EXPECT_THAT(TakeCalls(), IsEmpty());
}

TEST_F(EditViewData, AStatusMessageIsClearedOnce)
{
    for (const UITimerId id : {TimerClearStatus, TimerClearMethodStatus})
    {
        controller.status.text = "Done";
        model.StartTimer(id, 5000);
        EXPECT_TRUE(Tick(id));
        EXPECT_EQ(controller.status.text, "");
        // The first tick has stopped the timer, so a message shown later is not wiped by an old
        // one.
        EXPECT_FALSE(Tick(id));
    }
}

TEST_F(EditViewData, AReloadedPageIsNewButKeepsItsPlace)
{
    View().offset = {0, 120};
    View().isModified = true;
    // Brings the Apply button in line with the modified page, so the last check shows that the
    // reload has reset it.
    model.RefreshApplyState(PageId);

    model.ReloadActiveView();
    EXPECT_THAT(TakeCalls({"layout"}), ElementsAre("layout 5"));
    // View() is the new page by now; the scroll position of 120 has been carried over to it.
    EXPECT_EQ(View().offset.y, 120);
    EXPECT_FALSE(IsEnabled(ActionApply));
}

TEST_F(EditViewData, APageStaysInUseUntilThereIsANewOne)
{
    View().list = List;
    const IApplicationView* const page = &View();
    // The layout can fail in two ways, and both have to leave the same view object in place, with
    // fresh data and with the reads of 2 and 3 ordered again.
    for (std::set<std::string>* const trouble : {&dtm.failing, &dtm.refused})
    {
        View().data.clear();
        *trouble = {"layout 5"};
        model.ReloadActiveView();
        EXPECT_EQ(controller.GetView(PageId), page);
        EXPECT_THAT(View().data, SizeIs(1));  // also what the user has dropped is gone from it
        EXPECT_THAT(TakeCalls({"read"}), ElementsAre("read 2", "read 3"));
        trouble->clear();
    }
    model.ReloadActiveView();
    EXPECT_NE(controller.GetView(PageId), page);
}

TEST_F(EditViewData, AReloadThatFailsLetsWindowsPaintAgain)
{
    dtm.failing = {"layout 5"};
    model.ReloadActiveView();
    // Windows lets one window be locked at a time, so this call succeeds only if the failed reload
    // has released its own lock. The next line releases the one taken here for the test.
    EXPECT_TRUE(LockWindowUpdate(controller.window.GetHandle()));
    LockWindowUpdate(nullptr);
}

TEST_F(EditViewData, TheControlsOwnPagesAreNotReloaded)
{
    for (const long id : {BlockRootMenuViewId, BlockSwitchViewId})
    {
        // Put in place directly, without a layout call, because the reload must neither ask the
        // DTM for such a page nor discard it.
        controller.views[id] = std::make_unique<CFakeView>(id, controller.window.GetHandle());
        controller.activeViewId = id;
        model.ReloadActiveView();
        EXPECT_THAT(TakeCalls(), IsEmpty());
        EXPECT_TRUE(controller.GetView(id));
    }
}

TEST_F(EditViewData, AChangeOfThePageDropsItsWaitingReadsButNotTheHeaders)
{
    View().list = List;
    Notify(UINotifyRefreshViewData);
    // One order is the page's and the other the header's. Changing the page drops the first; the
    // second stays until the shutdown.
    EXPECT_THAT(dtm.waitingReads, SizeIs(2));

    controller.tree.SelectView(OtherPageId);
    EXPECT_THAT(dtm.waitingReads, ElementsAre(Pair(_, Contains(KnownParameters::HeaderTransducerMode))));
    model.Shutdown();
    EXPECT_THAT(dtm.waitingReads, IsEmpty());
}

TEST_F(EditViewData, APageThatStaysGetsItsValues)
{
    View().list = List;
    // The page change fails once because the new page cannot be laid out, and once because the
    // edits cannot be written after a Yes.
    for (const auto& [trouble, isModified] : {std::pair("layout 6", false), std::pair("request 2", true)})
    {
        SCOPED_TRACE(trouble);
        View().isModified = isModified;
        Notify(UINotifyRefreshViewData);
        dtm.failing = {trouble};
        dtm.answers = {AnswerYes};
        controller.tree.SelectView(OtherPageId);
        EXPECT_EQ(controller.activeViewId, PageId);
        // The old page stays active, so its values 2 and 3 must still be on their way; otherwise
        // its fields would wait for reads that were dropped.
        EXPECT_THAT(dtm.waitingReads, Contains(Pair(_, ElementsAre(2, 3))));
    }
}
