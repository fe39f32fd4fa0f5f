/*
 * Checks how a mode chosen in a header combo box turns into a request, a question or nothing, and
 * what the box shows afterwards. CHeaderBench keeps the mode data in dtm.descriptions and works
 * the box with window messages, so a choice runs through the view and its event into the model.
 * The calls that reach the test DTM are then compared with the expected ones, and the box's text
 * with the mode that should count. The bench has to be opened before the page's flags or the boxes
 * are used. The last test covers the diagnostics mode, which is set and written directly instead
 * of being requested.
 */
#include "online_ui/common/KnownParameters.h"
#include "online_ui/views/PageItems.h"
#include "tests/online_ui/edit/EditModelFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
constexpr wchar_t OutOfService[] = L"1";
constexpr wchar_t Manual[] = L"8";
constexpr wchar_t Automatic[] = L"16";

// The header's own combo boxes raise the events.
struct CHeaderBench : CEditBench
{
    static constexpr int TransducerBox = IDC_TRANSDUCER_TARGET;

    // Changes what the DTM will say about the mode, not what a box shows; for that the view has to
    // be told, as OpenInAuto does with UpdateControls. The choice tags are the values of the three
    // constants above, and a mode request ends with such a tag: choosing Man gives "request 17 8".
    void SetMode(ParameterID id, const _bstr_t& mode)
    {
        dtm.descriptions[id] = L"<ControlData tag='" + CConversions::ulong_to_bstr(id) + L"' value='" + mode +
                               L"' valueType='EEnum8'><ChoiceCollection><Choice caption='OOS' tag='1'/>"
                               L"<Choice caption='Man' tag='8'/><Choice caption='Auto' tag='16'/>"
                               L"</ChoiceCollection></ControlData>";
    }

    // Open comes first because the header's view is needed for the update. Both mode boxes get
    // Automatic, so a test starts from "Auto" and choosing Auto again is no change.
    void OpenInAuto()
    {
        Open();
        for (const ParameterID id :
             {KnownParameters::HeaderTransducerMode, KnownParameters::Diagnostics.targetMode})
        {
            SetMode(id, Automatic);
            controller.identification.view->UpdateControls(dtm.descriptions[id]);
        }
    }

    HWND Box(int id) const { return GetDlgItem(controller.identification.view->GetHwnd(), id); }
    std::string Shown(int id) const { return Text(GetTextOfWindow(Box(id))); }

    void Choose(int id, const wchar_t* caption)
    {
        // CB_SELECTSTRING moves the selection without a CBN_SELCHANGE, so the notification that a
        // user's click would cause is sent by hand to the box's parent. The box shows the new
        // caption before the model hears of it; an old caption found later was therefore put back.
        // SendMessageW returns after the handler has run, so results can be checked at once.
        SendMessageW(Box(id), CB_SELECTSTRING, -1, reinterpret_cast<LPARAM>(caption));
        SendMessageW(GetParent(Box(id)), WM_COMMAND, MAKEWPARAM(id, CBN_SELCHANGE),
                     reinterpret_cast<LPARAM>(Box(id)));
    }
};

struct EditModes : testing::Test, CHeaderBench
{
};
}  // namespace

TEST(EditModesTable, TheBoxShowsTheChosenModeOnlyWhenThatHasBeenSent)
{
    // The values are bits, so that one row can ask for both: Modified | Invalid is 3, and masking
    // it with 1 and with 2 sets both flags of the page.
    enum Page
    {
        Clean = 0,
        Modified = 1,
        Invalid = 2,
    };
    struct Case
    {
        const char* name;
        const wchar_t* choice;
        int page;
        // Used up in the order of the questions: {AnswerNo, AnswerCancel} says No to saving the
        // edits and then Cancel to the mode, which leaves the edits dropped but the mode at Auto.
        std::deque<UserMessageAnswer> answers;
        CEditBench::Calls calls;
        const char* shown;
    };
    const char* const confirm = "ask <MODE_SETTING_CONFIRMATION>";
    const char* const save = "ask <ONLINEUI_VIEW_CHANGE_MESSAGE>";
    // Expected where the page has modified and invalid values at once; the next text is for a page
    // that is only invalid.
    const char* const dropAll = "ask <ONLINEUI_VIEW_CHANGE_WITH_INVALID_PARAMETER_MESSAGE>";
    const char* const dropOne = "ask <ONLINEUI_VIEW_CHANGE_WITH_INVALID_PARAMETER_MESSAGE_ONLY>";
    // clang-format off
    const Case cases[] = {
        {"the same mode",      L"Auto", Modified,           {},                       {},                                      "Auto"},
        {"another mode",       L"Man",  Clean,              {},                       {"request 17 8"},                        "Man" },
        {"OOS confirmed",      L"OOS",  Clean,              {AnswerOk},               {confirm, "request 17 1"},               "OOS" },
        {"OOS cancelled",      L"OOS",  Clean,              {AnswerCancel},           {confirm},                               "Auto"},
        {"OOS unanswered",     L"OOS",  Clean,              {AnswerNone},             {confirm},                               "Auto"},
        {"edits written",      L"Man",  Modified,           {AnswerYes},              {save, "request 2", "request 17 8"},     "Man" },
        {"edits dropped",      L"Man",  Modified,           {AnswerNo},               {save, "request 3", "request 17 8"},     "Man" },
        {"edits kept",         L"Man",  Modified,           {AnswerCancel},           {save},                                  "Auto"},
        {"invalid dropped",    L"Man",  Invalid,            {AnswerOk},               {dropOne, "request 3", "request 17 8"},  "Man" },
        {"both kept",          L"Man",  Modified | Invalid, {AnswerCancel},           {dropAll},                               "Auto"},
        {"dropped, no to OOS", L"OOS",  Modified,           {AnswerNo, AnswerCancel}, {save, "request 3", confirm},            "Auto"},
    };
    // clang-format on
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        // A bench of its own for each row keeps the mode, the flags and unused answers of one row
        // out of the next.
        CHeaderBench bench;
        bench.OpenInAuto();
        bench.View().isModified = c.page & Modified;
        bench.View().isInvalid = c.page & Invalid;
        bench.dtm.answers = c.answers;

        bench.Choose(CHeaderBench::TransducerBox, c.choice);
        // The whole list is compared, so a needless question fails as well: choosing Auto again on
        // a modified page must not ask about the edits.
        EXPECT_EQ(bench.TakeDecisions(), c.calls);
        EXPECT_EQ(bench.Shown(CHeaderBench::TransducerBox), c.shown);
    }
}

TEST_F(EditModes, TheQuestionOffersCancelFirst)
{
    OpenInAuto();
    Choose(TransducerBox, L"OOS");
    EXPECT_EQ(dtm.lastButtons, (std::pair<long, long>(ButtonsOkCancel, DefaultCancel)));
}

TEST_F(EditModes, WithoutAWayToAskNoModeIsSent)
{
    // Man needs no confirmation on a clean page, yet it must not be sent either when the DTM
    // offers no user interaction.
    dtm.hasUserInteraction = false;
    OpenInAuto();
    Choose(TransducerBox, L"Man");
    EXPECT_THAT(TakeDecisions(), IsEmpty());
    EXPECT_EQ(Shown(TransducerBox), "Auto");
}

TEST_F(EditModes, ARequestThatFailsShowsTheOldModeAgain)
{
    OpenInAuto();
    // Names the call that is to fail by its full text, the one that choosing Man makes.
    dtm.failing = {"request 17 8"};
    Choose(TransducerBox, L"Man");
    EXPECT_EQ(Shown(TransducerBox), "Auto");
}

TEST_F(EditModes, AModeThatAMethodHasChangedCanBeChangedBack)
{
    OpenInAuto();
    const _bstr_t id = CConversions::ulong_to_bstr(KnownParameters::HeaderTransducerMode);
    Notify(UINotifyValueChanged, id);

    Press(4711, L"calibrate");
    // The mode changes from 16 to 1 while the method runs. Choosing Auto afterwards must be
    // measured against this 1; compared with the 16 from the start it would count as the same mode
    // and nothing would be sent.
    SetMode(KnownParameters::HeaderTransducerMode, OutOfService);
    Notify(UINotifyValueChanged, id);
    controller.identification.view->UpdateUI(UINotifyValueChanged, id);
    Notify(UINotifyMethodFinished);
    TakeCalls();

    Choose(TransducerBox, L"Auto");
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 17 16"));
}

TEST_F(EditModes, AModeCanBeTakenBackWhileItsWriteWaits)
{
    OpenInAuto();
    Choose(TransducerBox, L"Man");
    // The description still says 16 here, as nothing has been written. Comparing the choice with
    // it alone would swallow this second request and leave Man to be written.
    Choose(TransducerBox, L"Auto");
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 17 8", "request 17 16"));
}

TEST_F(EditModes, TheModeThatWasChosenLastCountsAlsoInsideTheFirstChoice)
{
    OpenInAuto();
    // The second choice arrives while the model is still working on the first. The outer one has
    // to notice on its return that it is outdated, so "request 17 8" must not appear at all.
    dtm.onDescribed = [&] { Choose(TransducerBox, L"Auto"); };
    Choose(TransducerBox, L"Man");
    EXPECT_THAT(TakeDecisions(), ElementsAre("request 17 16"));
    EXPECT_EQ(Shown(TransducerBox), "Auto");
}

TEST_F(EditModes, ABoxThatGetsItsValueDuringAnApplyTakesInputAfterIt)
{
    OpenInAuto();
    View().isModified = true;
    Press(ActionApply);
    // The value comes between the order to apply and its end. The box must not be left disabled by
    // this update once the apply has finished.
    controller.identification.view->UpdateControls(dtm.descriptions[KnownParameters::HeaderTransducerMode]);
    Notify(UINotifyApplyFinished);
    EXPECT_TRUE(IsWindowEnabled(Box(TransducerBox)));
}

TEST_F(EditModes, TheDiagnosticsModeIsWrittenAtOnceOrRejected)
{
    OpenInAuto();
    // Stands for the DTM's state after the set: the value is an open edit named 08 in the working
    // copy. The write has to end it, or the next list of edits would still name it.
    dtm.descriptions[KnownParameters::Diagnostics.targetMode] =
        L"<ControlData tag='34623599' modified='1' edit='08'/>";
    const auto choose = [&]
    {
        CComboBoxSetEventImpl event({.viewId = IdentificationViewId, .tag = L"34623599"}, {L"Man", Manual},
                                    1);
        controller.FireEvent(event);
        return Text(event.GetErrorText());
    };
    EXPECT_EQ(choose(), "");
    EXPECT_THAT(TakeCalls(), ElementsAre("set 34623599=8", "write 34623599"));

    Press(ActionRefresh);
    EXPECT_THAT(Text(dtm.listedEdits), Not(testing::HasSubstr("tag="))) << "An apply would write it again";
    TakeCalls();

    dtm.refusal = L"Not permitted";
    EXPECT_EQ(choose(), "Not permitted");
    // A refused set ends the matter: no write may follow it.
    EXPECT_THAT(TakeCalls(), ElementsAre("set 34623599=8"));

    dtm.refusal = L"";
    // Here the set succeeds and the write does not, so the error is the control's own text and not
    // one from the DTM.
    dtm.refused = {"write 34623599"};
    EXPECT_EQ(choose(), "<ONLINEUI_MODE_NOT_WRITTEN>");
}
