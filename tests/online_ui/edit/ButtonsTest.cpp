/*
 * Sets flags on the fake views and the tree, presses buttons and sends notifications, then checks
 * what the action area, toolbar and status bar show. Every test starts from Open(), with page 5
 * active and no calls on record. A changed flag announces nothing by itself, so the tests call
 * RefreshApplyState to make the model evaluate it.
 */
#include "tests/online_ui/edit/EditModelFixture.h"

using testing::ElementsAre;

namespace
{
struct EditButtons : testing::Test, CEditBench
{
    void SetUp() override { Open(); }

    // Both refer into the controller of the CEditBench base, which is constructed before these
    // members.
    std::map<long, FakeButton>& actions = controller.actions.buttons;
    std::map<long, FakeButton>& tools = controller.toolbar.buttons;
};
}  // namespace

TEST_F(EditButtons, ARebuildLeavesOneOfEachInTheLanguageAndLevelOfTheMoment)
{
    EXPECT_FALSE(IsEnabled(ActionOk));
    EXPECT_FALSE(IsEnabled(ActionApply));
    EXPECT_TRUE(IsEnabled(ActionCancel));
    EXPECT_EQ(actions.at(ActionSwitchLevel).text, "<BUTTON_UI_SWITCH_TO_BLOCK>");
    EXPECT_EQ(tools.at(ActionSwitchLevel).toolTip, "<TOOLBAR_SWITCH_TO_BLOCK_LEVEL>");
    EXPECT_EQ(tools.at(ActionToggleNavigation).kind, ToolbarButtonKind::TogglePressed);

    Press(ActionSwitchLevel);
    Press(ActionToggleNavigation);
    controller.texts.texts["BUTTON_LABEL_CANCEL"] = L"Abbrechen";
    Notify(UINotifyDTMInfo, L"<DTMInfo languageChanged='1'/>");

    // The order is compared as a whole because a button added twice without removal would appear
    // twice here, while the map of buttons would hide it.
    EXPECT_THAT(controller.toolbar.order,
                ElementsAre(ActionToggleNavigation, ActionPrint, ActionRefresh, ActionSwitchLevel));
    EXPECT_EQ(actions.at(ActionCancel).text, "Abbrechen");
    EXPECT_EQ(actions.at(ActionSwitchLevel).text, "<BUTTON_UI_SWITCH_TO_DEVICE>");
    EXPECT_EQ(actions.at(ActionSwitchLevel).toolTip, "<TOOLTIP_SWITCH_TO_DEVICE_LEVEL_UI>");
    EXPECT_EQ(tools.at(ActionSwitchLevel).toolTip, "<TOOLBAR_SWITCH_TO_DEVICE_LEVEL>");
    EXPECT_EQ(tools.at(ActionToggleNavigation).kind, ToolbarButtonKind::ToggleReleased);
}

TEST_F(EditButtons, ApplyAndOkNeedAChangeAndNothingInvalid)
{
    struct Case
    {
        bool isModified;
        bool isInvalid;
        const wchar_t* level;
        bool isEnabled;
    };
    // Rows 2 and 3 differ in the level alone: an invalid input blocks the operator but not the
    // observer.
    const Case cases[] = {
        {true,  false, L"operator",    true },
        {true,  true,  L"operator",    false},
        {true,  true,  L"observer",    true },
        {false, false, L"operator",    false},
        {true,  false, L"maintenance", true },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(&c - cases);
        View().isModified = c.isModified;
        View().isInvalid = c.isInvalid;
        model.SetUserLevel(c.level);
        model.RefreshApplyState(PageId);
        EXPECT_EQ(IsEnabled(ActionApply), c.isEnabled);
        EXPECT_EQ(IsEnabled(ActionOk), c.isEnabled);
    }

    // The last row left Apply enabled, so the false below is due to the missing view.
    controller.RemoveView(PageId);
    model.RefreshApplyState(PageId);
    EXPECT_FALSE(IsEnabled(ActionApply));
}

TEST_F(EditButtons, ApplyStaysOffDuringAnApply)
{
    View().isModified = true;
    Press(ActionApply);
    // The fake session never reports an end, so the apply is still running. The page still counts
    // as modified, which would otherwise enable the button.
    model.RefreshApplyState(PageId);
    EXPECT_FALSE(IsEnabled(ActionApply));
}

TEST_F(EditButtons, AnInvalidInputTurnsOffTheOkOfAMethodsPage)
{
    Press(4711, L"calibrate");
    Notify(UINotifyMethodPage, L"<MethodPage><GenericView viewId='1'/><Response clicked=''/></MethodPage>");
    View().isModified = true;
    for (const bool isInvalid : {true, false})
    {
        View().isInvalid = isInvalid;
        model.RefreshApplyState(MethodViewId);
        // The OK of a method's page is part of the data sent to the view, so its state is read
        // from the last update; the OK of the action area stays off throughout.
        EXPECT_THAT(View().data.back(), testing::HasSubstr(isInvalid ? "enabled='0'" : "enabled='1'"));
        EXPECT_FALSE(IsEnabled(ActionOk));
    }
}

TEST_F(EditButtons, TheStatusBarShowsTheGravestStateOfTheTree)
{
    for (const auto& [state, shown] : {
             std::pair{StateNotAvailable, ModificationState::Insecure},
             {StateInvalid,      ModificationState::Invalid },
             {StateModified,     ModificationState::Modified},
             {StateDataSetValue, ModificationState::None    }
    })
    {
        controller.tree.overallState = state;
        model.RefreshApplyState(PageId);
        EXPECT_EQ(controller.status.modification, shown) << state;
    }
}

TEST_F(EditButtons, HelpOpensAtTheNearestTopic)
{
    // The topic comes from the argument if it is not 0 (55), else from the help id of the view's
    // window (127), else it is 1.
    model.ShowHelp(PageId, 0);
    SetWindowContextHelpId(View().GetHwnd(), 127);
    model.ShowHelp(PageId, 0);
    model.ShowHelp(PageId, 55);
    EXPECT_THAT(TakeCalls(), ElementsAre("item ShowHelp=1", "item ShowHelp=127", "item ShowHelp=55"));
}
