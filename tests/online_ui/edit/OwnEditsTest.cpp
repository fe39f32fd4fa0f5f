// The DTM has one working copy for all its controls, so each names its edits when it ends them.

#include "tests/online_ui/edit/EditModelFixture.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace
{
struct OwnEdits : testing::Test, CEditBench
{
    // Describes a control as the DTM does while a value is open in its working copy. The edit
    // attribute names that edit; the same tag with another name is a different edit.
    _bstr_t GetEdited(const wchar_t* id, const wchar_t* name = L"01")
    {
        return L"<ControlData tag='" + _bstr_t(id) + L"' parameterID='" + id + L"' modified='1' edit='" +
               name + L"'/>";
    }
    // Gives the page the same kind of mark in its own list. The page's list and dtm.descriptions
    // are set separately, so a test can let the two disagree.
    void ShowEdited(const wchar_t* id, const wchar_t* name)
    {
        View().list = L"<ListOfControls><Control tag='" + _bstr_t(id) + L"' modified='1' edit='" + name +
                      L"'/></ListOfControls>";
        View().isModified = true;
    }
    std::string Enter(const wchar_t* tag)  // the edit that its field names from then on
    {
        // The event brings the name back. An empty string means that the DTM was asked and has no
        // open edit, while no value at all means that it was not asked and the field keeps the
        // name it had.
        CTextDataSetEventImpl event({.viewId = PageId, .tag = tag}, L"1", true);
        controller.FireEvent(event);
        return Text(event.GetOpenEdit().value_or(L"the former one"));
    }
    std::string GetListed() const { return Text(dtm.listedEdits); }
};
}  // namespace

TEST_F(OwnEdits, AreWrittenWithThoseOfThePageUntilTheyHaveEnded)
{
    dtm.hasUserInteraction = false;  // so that the page is left without a question
    dtm.descriptions[17] = GetEdited(L"17");
    Open();
    // The DTM describes 17 as edited, so it becomes one of the control's own edits. Nothing of the
    // kind is described for 18, so that one is not listed later.
    Enter(L"17");
    Enter(L"18");  // the value that the device has
    View().isModified = true;
    controller.tree.SelectView(OtherPageId);
    ASSERT_EQ(controller.activeViewId, OtherPageId);

    // Only 23 is marked as modified on the new page. The view data below also has 24 as edited,
    // which must not be enough to claim it.
    View().list = L"<ListOfControls><Control tag='23' modified='1' edit='01'/><Control tag='24'/>"
                  L"</ListOfControls>";
    dtm.viewData = L"<ViewData>" + GetEdited(L"23") + GetEdited(L"24") + L"</ViewData>";  // 24 is another's
    Press(ActionApply);
    // 17 belongs to the page that was left, 23 to the one now shown, and a single order names
    // both.
    EXPECT_THAT(GetListed(),
                AllOf(HasSubstr("invokeId=\"invoke\""), HasSubstr("tag=\"17\""), HasSubstr("tag=\"23\""),
                      Not(HasSubstr("tag=\"18\"")), Not(HasSubstr("tag=\"24\""))));

    // The view data still holds 23 as edited after the apply, so that edit goes on, while 17 is
    // missing there and has ended. The first refresh names 23 and thereby ends it; the second
    // sends a list without controls.
    Notify(UINotifyApplyStarted, L"2");
    Notify(UINotifyApplyFinished);  // 23 could not be written
    Press(ActionRefresh);
    EXPECT_THAT(GetListed(), AllOf(HasSubstr("tag=\"23\""), Not(HasSubstr("tag=\"17\""))));
    Press(ActionRefresh);
    EXPECT_THAT(GetListed(), AllOf(HasSubstr("<ListOfControls"), Not(HasSubstr("tag="))));
}

TEST_F(OwnEdits, EndAlsoWithTheApplyOfAnotherThatHasWrittenThem)
{
    for (const wchar_t* id : {L"17", L"18"}) dtm.descriptions[std::stol(id)] = GetEdited(id);
    Open();
    dtm.descriptions[18] = GetEdited(L"18");
    Enter(L"17");
    Enter(L"18");
    // After the other's apply just 18 is still open in the view data. 17 has been written along
    // with the other's values and must no longer be named.
    dtm.viewData = L"<ViewData>" + GetEdited(L"18") + L"</ViewData>";
    Notify(UINotifyApplyFinished, L"another");
    Press(ActionRefresh);
    EXPECT_THAT(GetListed(), AllOf(HasSubstr("tag=\"18\""), Not(HasSubstr("tag=\"17\""))));
}

// Another window has gone on typing in the same field.
TEST_F(OwnEdits, AreOrderedAsTheirPageShowsThem)
{
    Open();
    dtm.descriptions[17] = GetEdited(L"17", L"70");
    EXPECT_EQ(Enter(L"17"), "70");
    ShowEdited(L"17", L"70");
    // From here on the DTM's open edit is 06, but the page still shows 70. Orders have to carry
    // the name that the page shows, so that the DTM can tell the two apart.
    dtm.descriptions[17] = GetEdited(L"17", L"06");
    dtm.viewData = L"<ViewData>" + GetEdited(L"17", L"06") + L"</ViewData>";
    Notify(UINotifyValueChanged, L"17");

    controller.tree.SelectView(OtherPageId);  // the user stays
    EXPECT_THAT(Text(dtm.heldEdits), HasSubstr("tag=\"17\" edit=\"70\"/>"));
    // The end of another's apply must not replace the 70 with the 06 found in the view data.
    Notify(UINotifyApplyFinished, L"another");
    Press(ActionApply);
    EXPECT_THAT(GetListed(), HasSubstr("tag=\"17\" edit=\"70\"/>"));

    // After the own apply 17 is still described as edited, but as 06. Judged by its tag alone it
    // would be taken for the own edit that could not be written.
    Notify(UINotifyApplyFinished);
    Press(ActionRefresh);
    EXPECT_THAT(GetListed(), Not(HasSubstr("tag="))) << "What is open now is the other's";
}

// The DTM takes no order while too many wait.
TEST_F(OwnEdits, AreToldFromThoseOfAnotherHoweverOftenTheyAreOrdered)
{
    Open();
    // The page shows the edit although nothing was entered through this control, hence isOthers.
    ShowEdited(L"17", L"07");
    dtm.refused = {"request 2"};
    // Ordered twice, since a refused order must not turn the other's edit into an own one for the
    // next order.
    for (int order = 0; order < 2; ++order)
    {
        Press(ActionApply);
        EXPECT_THAT(GetListed(), HasSubstr("tag=\"17\" edit=\"07\" isOthers=\"1\""));
    }

    // The order has ended before the call returns, and the user types there.
    const auto typeOn = [&](const std::string& call)
    {
        if (call != "request 2") return;
        // The hook removes itself, so the second apply below is no longer answered this way. Its
        // list shows whether the 07 typed inside the first one survived as an own edit, although
        // that order was refused on its return.
        dtm.onCall = nullptr;
        Notify(UINotifyApplyFinished);
        dtm.descriptions[17] = GetEdited(L"17", L"07");
        EXPECT_EQ(Enter(L"17"), "07");
    };
    dtm.onCall = typeOn;
    Press(ActionApply);
    Press(ActionApply);
    EXPECT_THAT(GetListed(), AllOf(HasSubstr("tag=\"17\" edit=\"07\""), Not(HasSubstr("isOthers"))));
}

TEST_F(OwnEdits, AreThoseThatTheDtmHas)
{
    Open();
    dtm.refusal = L"At most 100";
    // The DTM refuses the number and describes no edit, so there is nothing to name or to list.
    EXPECT_EQ(Enter(L"17"), "");
    dtm.descriptions[18] = GetEdited(L"18", L"FF");  // a refused number may stand there all the same
    EXPECT_EQ(Enter(L"18"), "FF");
    Press(ActionRefresh);
    EXPECT_THAT(GetListed(), AllOf(HasSubstr("tag=\"18\" edit=\"FF\""), Not(HasSubstr("tag=\"17\""))));

    // The refresh has ended the edit, so it is entered again before the apply. While that apply
    // waits, the last input is turned away without a call, and the field keeps FF.
    Enter(L"18");
    ShowEdited(L"18", L"FF");
    Press(ActionApply);
    EXPECT_EQ(Enter(L"18"), "the former one") << "The DTM has not been asked";
}

// Its frame dispatches keys and clicks while the DTM answers.
TEST_F(OwnEdits, AndThePageFollowWhatTheUserDoesInsideAnAnswer)
{
    // Four ways to make the model fetch descriptions. Inside each of them the hook below lets the
    // user act before the answer has been dealt with.
    const std::pair<const char*, std::function<void()>> answers[] = {
        {"to a keystroke", [&] { Enter(L"17"); }                       },
        {"to a value",     [&] { Notify(UINotifyValueChanged, L"17"); }},
        {"to a refresh",   [&] { Notify(UINotifyRefreshViewData); }    },
        {"after an apply", [&] { Notify(UINotifyApplyFinished); }      },
    };
    // Changes the single description and the view data together, as the model may get the
    // control's state from either.
    const auto hold = [&](const _bstr_t& description)
    {
        dtm.descriptions[17] = description;
        dtm.viewData = L"<ViewData>" + description + L"</ViewData>";
    };
    Open();
    for (const auto& [name, ask] : answers)
    {
        SCOPED_TRACE(name);
        hold(GetEdited(L"17", L"06"));
        Enter(L"17");
        // The outer answer may still carry 06 when the inner input has already made it 70. What
        // the page gets last has to be the newer one, and neither the 70 nor the new edit of 18
        // may be lost from the list.
        dtm.onDescribed = [&]
        {
            hold(GetEdited(L"17", L"70"));
            Enter(L"17");
            Enter(L"18");
        };
        dtm.descriptions[18] = GetEdited(L"18");
        ask();
        EXPECT_THAT(View().data.back(), testing::ContainsRegex("edit=.70"));
        Press(ActionRefresh);
        EXPECT_THAT(GetListed(), AllOf(HasSubstr("tag=\"17\" edit=\"70\""), HasSubstr("tag=\"18\"")));

        hold(GetEdited(L"17", L"06"));
        Enter(L"17");
        // The same with a cancel inside: the outer answer must not bring the dropped edit back
        // onto the page.
        dtm.onDescribed = [&]
        {
            hold(L"<ControlData tag='17'/>");
            Press(ActionCancel);
        };
        ask();
        EXPECT_THAT(View().data.back(), Not(HasSubstr("edit=")));
    }
}

// The device has got the same value from another tool.
TEST_F(OwnEdits, EndWhenTheirPageIsLeftWithoutThem)
{
    dtm.descriptions[17] = GetEdited(L"17");
    Open();
    Enter(L"17");
    // The page no longer marks 17 as modified, although the DTM's description still has the edit.
    // Leaving the page in this state ends it, so the later apply names 23 alone.
    View().list = L"<ListOfControls><Control tag='17'/></ListOfControls>";
    controller.tree.SelectView(OtherPageId);
    ASSERT_EQ(controller.activeViewId, OtherPageId);

    ShowEdited(L"23", L"05");
    Press(ActionApply);
    EXPECT_THAT(GetListed(), AllOf(HasSubstr("tag=\"23\""), Not(HasSubstr("tag=\"17\""))));
}

TEST_F(OwnEdits, ThatAreDroppedLeaveEveryPageThatHasThem)
{
    const _bstr_t notice = L"<ControlData tag='17' dropped='07 70'/>";
    const std::string told = "<ControlData tag=\"17\" parameterID=\"17\" dropped=\"07 70\"/>";
    dtm.descriptions[17] = GetEdited(L"17", L"70");
    Open();
    Enter(L"17");
    // Kept because View() stands for the active page, which is the method's page further down,
    // while the notice has to reach this one.
    const CFakeView& page = View();
    Press(0, L"calibrate");
    Notify(UINotifyMethodPage, L"<MethodPage viewId='0'/>");
    ASSERT_EQ(controller.activeViewId, MethodViewId);
    View().data.clear();

    // By now the DTM has no edit for 17. The page gets this fresh description with the dropped
    // names from the notice added to it.
    dtm.descriptions[17] = L"<ControlData tag='17' parameterID='17'/>";
    Notify(UINotifyEditDropped, notice);
    EXPECT_THAT(page.data.back(), testing::StartsWith(told));
    EXPECT_THAT(View().data, IsEmpty()) << "It may ask for a value of the same parameter";
    Notify(UINotifyMethodFinished);
    Press(ActionRefresh);
    EXPECT_THAT(GetListed(), Not(HasSubstr("tag=")));

    ShowEdited(L"23", L"05");
    // With an apply waiting, the same notice still reaches the page, but the control comes with
    // available="0".
    Press(ActionApply);
    Notify(UINotifyEditDropped, notice);
    EXPECT_THAT(View().data.back(), AllOf(HasSubstr("dropped=\"07 70\""), HasSubstr("available=\"0\"")));
}
