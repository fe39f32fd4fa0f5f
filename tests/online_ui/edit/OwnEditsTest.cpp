// The DTM has one working copy for all its controls, so each names its edits when it ends them.

#include "tests/online_ui/edit/EditModelFixture.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace
{
struct OwnEdits : testing::Test, CEditBench
{
    _bstr_t GetEdited(const wchar_t* id)
    {
        return L"<ControlData tag='" + _bstr_t(id) + L"' parameterID='" + id + L"' modified='1'/>";
    }
    void Enter(const wchar_t* tag)
    {
        CTextDataSetEventImpl event({.viewId = PageId, .tag = tag}, L"1", true);
        controller.FireEvent(event);
    }
    std::string GetListed() const { return Text(dtm.listedEdits); }
};
}  // namespace

TEST_F(OwnEdits, AreWrittenWithThoseOfThePageUntilTheyHaveEnded)
{
    dtm.hasUserInteraction = false;  // so that the page is left without a question
    dtm.descriptions[17] = GetEdited(L"17");
    Open();
    Enter(L"17");
    Enter(L"18");  // the value that the device has
    View().isModified = true;
    controller.tree.SelectView(OtherPageId);
    ASSERT_EQ(controller.activeViewId, OtherPageId);

    View().list = L"<ListOfControls><Control tag='23' modified='1'/><Control tag='24'/></ListOfControls>";
    dtm.viewData = L"<ViewData>" + GetEdited(L"23") + GetEdited(L"24") + L"</ViewData>";  // 24 is another's
    Press(ActionApply);
    EXPECT_THAT(GetListed(),
                AllOf(HasSubstr("invokeId=\"invoke\""), HasSubstr("tag=\"17\""), HasSubstr("tag=\"23\""),
                      Not(HasSubstr("tag=\"18\"")), Not(HasSubstr("tag=\"24\""))));

    Notify(UINotifyApplyStarted, L"2");
    Notify(UINotifyApplyFinished);  // 23 could not be written
    Press(ActionRefresh);
    EXPECT_THAT(GetListed(), AllOf(HasSubstr("tag=\"23\""), Not(HasSubstr("tag=\"17\""))));
    Press(ActionRefresh);
    EXPECT_THAT(GetListed(), AllOf(HasSubstr("<ListOfControls"), Not(HasSubstr("tag="))));
}

TEST_F(OwnEdits, DoNotEndWithTheApplyOfAnother)
{
    dtm.descriptions[17] = GetEdited(L"17");
    Open();
    Enter(L"17");
    dtm.viewData = L"<ViewData/>";  // a print has set them aside, and will put them back
    Notify(UINotifyApplyFinished, L"another");
    Press(ActionRefresh);
    EXPECT_THAT(GetListed(), HasSubstr("tag=\"17\""));
}
