#include "tests/online_ui/edit/EditModelFixture.h"
#include "tests/support/Parsed.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
constexpr wchar_t List[] = L"<ListOfControls><Control tag='1' showInstanceDatasetIcon='1'/><Control tag='2'/>"
                           L"<Control tag='12ab' showInstanceDatasetIcon='1'/><Control tag='12ab'/><Control/>"
                           L"<Control tag='3' showInstanceDatasetIcon='0'/></ListOfControls>";

struct EditViewData : testing::Test, CEditBench
{
    void SetUp() override { Open(); }
};
}  // namespace

TEST(EditViewDataTable, WhatIsAboutToBeReadIsLockedUnlessItWasKnown)
{
    struct Case
    {
        _bstr_t element;
        _bstr_t before;
        _bstr_t after;
    };
    const Case cases[] = {
        {L"parameterID='2' handling='ParameterHandlingNone'",  L"enabled='1'",   L"enabled='0' available='1'"},
        {L"parameterID='2' handling='ParameterHandlingWrite'", L"available='0'",
         L"enabled='1' available='1'"                                                                        },
        {L"parameterID='2' handling='ParameterHandlingBoth'",  L"enabled='1'",   L"enabled='0' available='0'"},
        {L"parameterID='2' handling='ParameterHandlingRead'",  L"",              L"available='0'"            },
        {L"parameterID='1' handling='ParameterHandlingBoth'",  L"enabled='1'",   L"enabled='1'"              },
        {L"parameterID='4' handling='ParameterHandlingBoth'",  L"enabled='1'",   L"enabled='1' available='0'"},
        {L"parameterID='4' available='0'",                     L"enabled='1'",   L"enabled='0'"              },
        {L"parameterID='x'",                                   L"enabled='1'",   L"enabled='1'"              },
    };
    const std::set<ParameterID> ofProject = CEditModel::CollectInstanceIconParameters(List);
    EXPECT_THAT(ofProject, ElementsAre(1));

    _bstr_t before = L"<ViewData>";
    _bstr_t after = L"<ViewData>";
    for (const Case& c : cases)
    {
        before += L"<ControlData " + c.element + L" " + c.before + L"/>";
        after += L"<ControlData " + c.element + L" " + c.after + L"/>";
    }
    EXPECT_EQ(Parsed(CEditModel::AdjustControlData(before + L"</ViewData>", ofProject, {4})),
              Parsed(after + L"</ViewData>"));
}

TEST_F(EditViewData, ARefreshReadsTheDevicesValuesAndPassesOverFailures)
{
    View().list = List;
    dtm.failing = {"read 2"};
    Notify(UINotifyRefreshViewData);
    EXPECT_THAT(TakeCalls({"read"}), ElementsAre("read 2", "read 3"));
}

TEST_F(EditViewData, TheCyclicReadLeavesOutWhatTheUserHasChanged)
{
    dtm.viewData = L"<ViewData><ControlData parameterID='1' refreshing='1' modified='1'/>"
                   L"<ControlData parameterID='2' refreshing='1' modified='0'/><ControlData parameterID='x' "
                   L"refreshing='1'/>"
                   L"<ControlData parameterID='3' refreshing='0'/><ControlData parameterID='4' "
                   L"refreshing='1'/></ViewData>";
    Notify(UINotifyRefreshViewData);
    TakeCalls();
    View().data.clear();

    dtm.failing = {"read 2"};
    ASSERT_TRUE(Tick(TimerCyclicRead));
    dtm.failing.clear();
    ASSERT_TRUE(Tick(TimerCyclicRead));
    EXPECT_THAT(TakeCalls(), ElementsAre("read 2", "read 2", "read 4"));
    EXPECT_THAT(View().data, IsEmpty());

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
        EXPECT_FALSE(Tick(id));
    }
}

TEST_F(EditViewData, AReloadedPageIsNewButKeepsItsPlace)
{
    View().offset = {0, 120};
    View().isModified = true;
    model.RefreshApplyState(PageId);

    model.ReloadActiveView();
    EXPECT_THAT(TakeCalls({"layout"}), ElementsAre("layout 5"));
    EXPECT_EQ(View().offset.y, 120);
    EXPECT_FALSE(IsEnabled(ActionApply));
}

TEST_F(EditViewData, AReloadThatFailsLetsWindowsPaintAgain)
{
    dtm.failing = {"layout 5"};
    model.ReloadActiveView();
    EXPECT_TRUE(LockWindowUpdate(controller.window.GetHandle()));
    LockWindowUpdate(nullptr);
}

TEST_F(EditViewData, TheControlsOwnPagesAreNotReloaded)
{
    for (const long id : {BlockRootMenuViewId, BlockSwitchViewId})
    {
        controller.views[id] = std::make_unique<CFakeView>(id, controller.window.GetHandle());
        controller.activeViewId = id;
        model.ReloadActiveView();
        EXPECT_THAT(TakeCalls(), IsEmpty());
        EXPECT_TRUE(controller.GetView(id));
    }
}

TEST_F(EditViewData, WaitingReadsAreKeptWhileTheHeaderLacksAValue)
{
    controller.identification.view->UpdateControls(
        L"<ControlData tag='17846391' available='0' enabled='1'/>");
    controller.tree.SelectView(OtherPageId);
    EXPECT_THAT(TakeCalls({"cancel reads"}), IsEmpty());

    controller.identification.view->UpdateControls(
        L"<ControlData tag='17846391' available='1' enabled='1'/>");
    controller.tree.SelectView(PageId);
    EXPECT_THAT(TakeCalls({"cancel reads"}), testing::Not(IsEmpty()));
}
