/*
 * Follows a method from its start to its end while it has the control to itself. A press starts
 * it, its pages arrive as notifications, and the buttons on a page send that page back with the
 * entered values or cancel the method. Meanwhile the other parts are locked and the user level is
 * lowered; the end notification restores the former page and level. The tests also cover late,
 * repeated and foreign notifications, and presses that come too early.
 */
#include "tests/online_ui/edit/EditModelFixture.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
// Used as the double-click time, which is how long a new page ignores its buttons. This is long
// enough that a press straight after the page counts as too early.
constexpr UINT NoTimeToRead = 5000;  // milliseconds

// A page with one value, 0 until something is entered, so an untouched answer reads "ok 0". The
// apostrophe in the tag tests that the value is found by a name that needs careful quoting. The
// label makes two pages differ without changing their layout.
_bstr_t MakePage(const _bstr_t& label = L"")
{
    return L"<MethodPage><UILayoutDescription><GenericView viewId='1'/></UILayoutDescription><ControlData "
           L"label='" +
           label + L"'/><Response clicked='ok'><Value tag=\"it's\" value='0'/></Response></MethodPage>";
}

// Its Response is empty, so there is nothing to answer; cancelling such a page goes to the method
// itself.
constexpr wchar_t Countdown[] = L"<MethodPage><UILayoutDescription><GenericView viewId='1'/>"
                                L"</UILayoutDescription><ControlData/><Response/></MethodPage>";

struct MethodProxy : testing::Test, CEditBench
{
    MethodProxy() { Open(); }

    void StartMethod() { Press(0, L"calibrate"); }
    // Ends with an empty record, so that a test sees only what follows the first page.
    void OpenPage()
    {
        StartMethod();
        Notify(UINotifyMethodPage, MakePage());
        TakeCalls();
    }

    // Each as "ok 1.5".
    Calls TakeAnswers()
    {
        Calls answers = TakeCalls({"respond "});
        for (std::string& answer : answers)
        {
            // Cuts off everything before the XML, then joins the clicked button and the value:
            // clicked='cancel' with value='0' gives "cancel 0".
            const IXMLDOMDocument2Ptr page = LoadXml(answer.substr(answer.find('<')).c_str());
            answer = Text(GetXPathValue(page, L"//@clicked") + L" " + GetXPathValue(page, L"//Value/@value"));
        }
        return answers;
    }

    // Parts, page and user level are all changed by a method, so all three have to be back after
    // it.
    void ExpectRestored()
    {
        EXPECT_EQ(GetUsableParts(), AllParts);
        EXPECT_EQ(controller.activeViewId, PageId);
        EXPECT_EQ(Text(controller.userLevel), "planningEngineer");
    }
};
}  // namespace

TEST_F(MethodProxy, TakesOverTheControlUntilTheMethodEnds)
{
    // The help id of the page that was left has to turn up on the method's page.
    SetWindowContextHelpId(View().GetHwnd(), 42);
    StartMethod();
    // A second press while the method is starting is ignored; the record has one start.
    StartMethod();
    EXPECT_THAT(TakeDecisions(), ElementsAre("start calibrate"));
    EXPECT_EQ(GetUsableParts(), "cancel");
    EXPECT_EQ(controller.status.text, "<methodIsAboutToBeStarted>");
    // A changed value must not start the timer that clears the method's status text while its
    // first page is still awaited.
    Notify(UINotifyValueChanged, L"17");
    EXPECT_FALSE(Tick(TimerClearMethodStatus)) << "before the first page";

    Notify(UINotifyMethodPage, MakePage());
    ASSERT_EQ(controller.activeViewId, MethodViewId);
    EXPECT_EQ(GetUsableParts(), "");
    EXPECT_EQ(GetWindowContextHelpId(View().GetHwnd()), 42u);
    EXPECT_TRUE(Tick(TimerClearMethodStatus));

    Press(ActionOk);
    // The end of an edit action does not end an invoked method. The locks stay, and closing is
    // turned down with a message.
    Notify(UINotifyEditActionFinished);
    EXPECT_FALSE(model.PrepareToClose());
    EXPECT_THAT(TakeDecisions(), ElementsAre("message <ONLINEUI_CANNOT_CLOSE_UI>"));
    EXPECT_EQ(GetUsableParts(), "");

    Notify(UINotifyMethodFinished);
    // A repeated end and a page that arrives after it must not lock the control again.
    Notify(UINotifyMethodFinished);
    Notify(UINotifyMethodPage, MakePage());
    ExpectRestored();
}

TEST_F(MethodProxy, LeavesAllAsItIsWhenTheMethodDoesNotStart)
{
    for (std::set<std::string>* const trouble : {&dtm.refused, &dtm.failing})
    {
        *trouble = {"start calibrate"};
        StartMethod();
        ExpectRestored();
    }
}

TEST_F(MethodProxy, SendsWhatWasEnteredLastAndTheButton)
{
    const EventSource source{.viewId = MethodViewId, .tag = L"it's"};
    // Each answer uses up its page, so a new one is delivered before the entry and the press.
    const auto answer = [&](CUIEventBase&& event, const wchar_t* button)
    {
        Notify(UINotifyMethodPage, MakePage());
        controller.FireEvent(event);
        Press(0, button);
    };
    OpenPage();
    // The sign in the value would break the XML if it were inserted unescaped.
    answer(CTextDataSetEventImpl(source, L"1<5", true), L"ok");
    // The false flag keeps the text out of the answer, which still has the 0 of the page. The
    // event after it names another control and is ignored in the same way.
    answer(CTextDataSetEventImpl(source, L"x", false), L"cancel");
    answer(CTextDataSetEventImpl({.tag = L"17"}, L"1", true), L"ok");
    // All 32 bits set must arrive as 4294967295, not as -1.
    answer(CBitEnumSetEventImpl(source, 0xFFFFFFFF, true), L"ok");
    answer(CComboBoxSetEventImpl(source, {L"Open", L"2"}, 1), L"ok");
    answer(CGenericSetEventImpl(source, L"7", true), L"ok");

    // Entering values makes no calls of its own. This is checked before TakeAnswers takes the
    // record.
    EXPECT_THAT(dtm.calls, testing::Each(testing::StartsWith("respond")));
    EXPECT_THAT(TakeAnswers(), ElementsAre("ok 1<5", "cancel 0", "ok 0", "ok 4294967295", "ok 2", "ok 7"));
}

TEST_F(MethodProxy, AnswersAPageOnceUnlessTheAnswerIsLost)
{
    OpenPage();
    // Makes the answer fail at the moment it is sent, so the page remains open for another try.
    dtm.onCall = [&](const std::string& call) { dtm.failing = {call}; };
    Press(0, L"ok");
    EXPECT_TRUE(model.CanModifyParameters());

    dtm.onCall = [&](const std::string&) { dtm.failing = {}; };
    Press(0, L"ok");
    EXPECT_FALSE(model.CanModifyParameters());
    // The second answer got through, so this press is ignored and only two answers are on record.
    Press(0, L"cancel");
    EXPECT_THAT(TakeAnswers(), ElementsAre("ok 0", "ok 0"));
}

TEST_F(MethodProxy, NobodyAnswersAPageBeforeItCanBeRead)
{
    StartMethod();
    // The wait applies to the first page after the start and again to the page that follows an
    // answer.
    for (const char* const before : {"the start", "an answer"})
    {
        SCOPED_TRACE(before);
        SetDoubleClickTime(NoTimeToRead);
        Notify(UINotifyMethodPage, MakePage());
        Press(0, L"ok");
        EXPECT_THAT(TakeAnswers(), IsEmpty());

        SetDoubleClickTime(Bench::Pace);
        Press(0, L"ok");
        EXPECT_THAT(TakeAnswers(), ElementsAre("ok 0"));
    }

    SetDoubleClickTime(NoTimeToRead);
    Notify(UINotifyMethodPage, Countdown);
    // Cancelling a countdown does not have to wait, unlike answering a page.
    Press(0, L"cancel");
    EXPECT_THAT(TakeCalls(), Contains("cancel method invoke"));

    Notify(UINotifyMethodFinished);
    // These presses come right after the method's end and may have been meant for its page, so
    // they neither close the window nor start the method again.
    Press(ActionCancel);
    StartMethod();
    EXPECT_THAT(TakeDecisions(), IsEmpty()) << "the window stays, and the method ended";
    // The double-click time is a setting of Windows that outlasts the test, so it is put back.
    SetDoubleClickTime(Bench::Pace);
}

TEST_F(MethodProxy, IsCancelledWhileItWaitsForItsFirstPage)
{
    StartMethod();
    Press(ActionCancel);
    // One cancel is enough; after it even the cancel button is locked until the method ends.
    EXPECT_EQ(GetUsableParts(), "");
    Notify(UINotifyMethodPage, MakePage());  // was on its way already
    Notify(UINotifyMethodFinished);
    ExpectRestored();
    EXPECT_THAT(TakeDecisions(), ElementsAre("start calibrate", "cancel method invoke"));
}

TEST_F(MethodProxy, AnInvalidPageCanOnlyBeCancelled)
{
    OpenPage();
    View().isInvalid = true;
    model.RefreshApplyState(MethodViewId);
    // The last data sent to the page disables its ok button.
    EXPECT_EQ(View().data.back(), "<ControlData tag='ok' enabled='0'/>");

    Press(0, L"ok");
    Press(0, L"cancel");
    EXPECT_THAT(TakeAnswers(), ElementsAre("cancel 0"));
}

TEST_F(MethodProxy, CountsDownOnTheSamePage)
{
    OpenPage();
    Notify(UINotifyMethodPage, MakePage(L"9 s"));
    // Two entries in the same view's data show that the second page updated it instead of building
    // a new one.
    EXPECT_THAT(View().data, ElementsAre(testing::_, testing::HasSubstr("9 s")));
}

TEST_F(MethodProxy, CancelsACountdownWhereItsPagesComeFrom)
{
    StartMethod();
    Notify(UINotifyMethodPage, Countdown);
    Press(0, L"cancel");
    // The late page neither lifts the lowered user level nor causes a second cancel.
    Notify(UINotifyMethodPage, Countdown);  // was on its way already
    EXPECT_EQ(Text(controller.userLevel), "observer");
    Notify(UINotifyMethodFinished);
    ExpectRestored();
    EXPECT_THAT(TakeDecisions(), ElementsAre("start calibrate", "cancel method invoke"));

    // A refresh now starts an edit action whose pages look the same. Cancel then has to name the
    // control's own method instead of "invoke".
    dtm.runsEditActions = true;
    Notify(UINotifyRefreshViewData);
    Notify(UINotifyMethodPage, Countdown);
    Press(0, L"cancel");
    EXPECT_THAT(TakeDecisions(), Contains("cancel method " + Text(controller.GetControlProgId())));
}

TEST_F(MethodProxy, KeepsTheDataSetsValuesOffThePage)
{
    OpenPage();
    View().data.clear();
    // Tag 17 belongs to the data set, and the method's page must not receive its values or
    // attributes.
    for (const UINotificationId id : {UINotifyValueChanged, UINotifyAttributesChanged}) Notify(id, L"17");
    EXPECT_THAT(View().data, IsEmpty());
}

TEST_F(MethodProxy, CancelsAMethodWhosePageCannotBeShown)
{
    StartMethod();
    // The element is never closed, so the page cannot be read. As nobody could answer it, the
    // method is cancelled.
    Notify(UINotifyMethodPage, L"<MethodPage>");
    EXPECT_THAT(TakeCalls(), Contains("cancel method invoke"));
}

TEST_F(MethodProxy, KeepsItsPageAndItsLocksWhateverElseHappens)
{
    OpenPage();
    // Each of these notifications would otherwise change the locks, the page or the tree.
    Notify(UINotifyIdentityCheckStarted);
    Notify(UINotifyIdentityCheckFinished, L"1");
    Notify(UINotifyConsistencyStarted);
    Notify(UINotifyReloadView);
    Notify(UINotifyConsistencyFinished, L"success");
    Notify(UINotifyDTMInfo, L"<DTMInfo languageChanged='1'/>");
    ReportState(L"CommunicationSet");
    EXPECT_EQ(controller.activeViewId, MethodViewId);
    EXPECT_EQ(GetUsableParts(), "");
    EXPECT_THAT(TakeCalls({"layout"}), IsEmpty());

    Notify(UINotifyMethodFinished);
    // The tree is requested once after the method, however many notifications called for it
    // meanwhile.
    EXPECT_THAT(TakeCalls(), Contains("layout").Times(1));
    ExpectRestored();
}

TEST_F(MethodProxy, ReloadsTheFormerViewNotThePage)
{
    OpenPage();
    Notify(UINotifyReloadView);
    Notify(UINotifyMethodFinished);
    // The reload waits for the end of the method and then applies to page 5, not to the method's
    // page.
    EXPECT_THAT(TakeCalls({"layout"}), ElementsAre("layout 5"));
}

TEST_F(MethodProxy, RunsAnEditActionOnce)
{
    dtm.runsEditActions = true;
    Notify(UINotifyRefreshViewData);
    Notify(UINotifyEditActionStarted, MakePage());
    // Ends an invoked method only; an edit action goes on until its own end notification.
    Notify(UINotifyMethodFinished);
    EXPECT_EQ(controller.activeViewId, MethodViewId);
    EXPECT_EQ(GetUsableParts(), "");

    Notify(UINotifyEditActionFinished);
    ExpectRestored();
}

TEST_F(MethodProxy, ClosesOverAMethodOnlyAfterAYes)
{
    const std::string question = "ask <ONLINEUI_CANNOT_CLOSE_UI>";
    OpenPage();
    // The first press is answered with no and changes nothing; the second closes. PrepareToClose
    // then succeeds without a third question, and the edits are dropped before the close.
    dtm.answers = {AnswerNo, AnswerYes};
    Press(ActionCancel);
    Press(ActionCancel);
    EXPECT_TRUE(model.PrepareToClose());
    EXPECT_THAT(TakeDecisions(), ElementsAre(question, question, "request 3", "close"));
}
