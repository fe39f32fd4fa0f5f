/*
 * Checks that a half-typed or refused text in a field survives whatever would rebuild its page or
 * write its values. The fixture opens a page with a focused child window, and Type fires the input
 * event as that field would. Requests for a rebuild arrive as notifications and are held until
 * ticks of TimerHeldRebuild find the field left, the mouse released, the text valid and no
 * question open. Other tests let an action take the focus away first, so that a bad text shows up
 * before anything is written. A "layout" call in the DTM's record is the sign that a rebuild has
 * taken place.
 */
#include "tests/online_ui/edit/EditModelFixture.h"

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace
{
// Holds a text that it has not sent, and that turns out invalid.
struct CFieldWithBadText : CWindow
{
    // While this is null, losing the focus has no effect. Tests that set it make the page invalid
    // at the moment the focus goes, like a field that checks its text on leaving.
    CFakeView* view = nullptr;

    MessageResult OnMessage(const WindowMessage& message) override
    {
        if (message.id == WM_KILLFOCUS && view) view->isInvalid = true;
        return {};
    }
};

struct EditTyping : testing::Test, CEditBench
{
    EditTyping()
    {
        // The page has to be open first, as its window is the field's parent. The field then gets
        // the focus, so moving it elsewhere counts as leaving the field.
        Open();
        field.Create(View().GetHwnd(), {.className = WC_EDIT, .style = WS_VISIBLE | WS_TABSTOP});
        SetFocus(field.GetHandle());
    }

    void Type(const _bstr_t& text, bool isValid = true)
    {
        // Fires the event alone; neither the field's window nor the page's isInvalid changes, so a
        // test for a refused text sets that flag itself.
        CTextDataSetEventImpl event({.viewId = PageId, .tag = L"17"}, text, isValid);
        controller.FireEvent(event);
    }

    CFieldWithBadText field;
};
}  // namespace

TEST_F(EditTyping, HoldsARebuildBackUntilTheFieldIsLeftAndTheClickIsOver)
{
    Type(L"0");
    Notify(UINotifyRebuildUserInterface);
    Notify(UINotifyReloadView);
    Tick(TimerHeldRebuild);
    Type(L"0.5");

    SetFocus(controller.window.GetHandle());
    // The focus has already gone, but the capture stands for a mouse button still held down. A
    // rebuild now would destroy the control under the click, so this tick must do nothing.
    SetCapture(controller.window.GetHandle());
    Tick(TimerHeldRebuild);
    ReleaseCapture();
    EXPECT_THAT(TakeCalls({"layout"}), IsEmpty());

    Tick(TimerHeldRebuild);
    // The rebuild of the whole interface is recorded as plain "layout" and a reload of the page as
    // "layout 5". Two requests were held, but the full rebuild runs once.
    EXPECT_THAT(TakeCalls({"layout"}), testing::Contains("layout").Times(1));
    // The timer has stopped, as nothing is held any more.
    EXPECT_FALSE(Tick(TimerHeldRebuild));
}

TEST_F(EditTyping, HoldsARebuildBackUntilARefusedTextIsCorrected)
{
    Type(L"0");
    Notify(UINotifyReloadView);
    Type(L"0,5", false);
    View().isInvalid = true;
    // Leaving the field is not enough here, since a new page would lose the text that is still to
    // be corrected.
    SetFocus(controller.window.GetHandle());
    Tick(TimerHeldRebuild);
    EXPECT_THAT(TakeCalls({"layout"}), IsEmpty());

    View().isInvalid = false;
    Tick(TimerHeldRebuild);
    EXPECT_THAT(TakeCalls({"layout"}), ElementsAre("layout 5"));
}

TEST_F(EditTyping, FindsARefusedTextAgainAfterAProcedureWhateverIsToBeRebuilt)
{
    Type(L"0,5", false);
    View().isInvalid = true;
    SetFocus(controller.window.GetHandle());
    Notify(UINotifyReloadView);
    Press(0, L"calibrate");
    Tick(TimerHeldRebuild);
    Notify(UINotifyRebuildUserInterface);
    Notify(UINotifyMethodFinished);
    Tick(TimerHeldRebuild);
    EXPECT_EQ(controller.activeViewId, PageId);
    // The flag was set on this view object, so finding it again shows that neither the procedure
    // nor the two held requests have replaced the page.
    EXPECT_TRUE(View().isInvalid);

    TakeCalls();
    View().isInvalid = false;
    Tick(TimerHeldRebuild);
    EXPECT_THAT(TakeCalls({"layout"}), testing::Contains("layout"));
}

TEST_F(EditTyping, TakesTheChoiceOfABoxBeforeItWrites)
{
    field.Create(View().GetHwnd(), {.className = WC_COMBOBOX, .style = WS_VISIBLE | CBS_DROPDOWNLIST});
    SetFocus(field.GetHandle());
    field.view = &View();
    View().isModified = true;
    // The apply has to move the focus out of the box first. That makes the page invalid, and so
    // nothing is written.
    Press(ActionApply);
    EXPECT_THAT(TakeDecisions(), IsEmpty());
}

TEST_F(EditTyping, HoldsNothingBackForAFieldThatOnlyHasTheFocus)
{
    // Nothing has been typed since the page was opened, so the reload runs at once and without a
    // tick.
    Notify(UINotifyReloadView);
    EXPECT_THAT(TakeCalls({"layout"}), ElementsAre("layout 5"));
}

TEST_F(EditTyping, ReloadsThePageOfTheFieldNotTheNextOne)
{
    Type(L"0");
    Notify(UINotifyReloadView);
    View().isModified = true;
    dtm.answers = {AnswerYes};
    // Ticks at each recorded call, thus in the middle of the page change. The held reload was
    // meant for page 5 and must not be carried out then, nor be passed on to page 6.
    dtm.onCall = [&](const std::string&) { Tick(TimerHeldRebuild); };  // also while the question is open
    SetFocus(controller.window.GetHandle());
    controller.tree.SelectView(OtherPageId);
    dtm.onCall = nullptr;
    EXPECT_THAT(TakeCalls({"layout"}), ElementsAre("layout 6"));

    Tick(TimerHeldRebuild);
    EXPECT_EQ(controller.GetView(PageId), nullptr);
    EXPECT_THAT(TakeCalls({"layout"}), IsEmpty());
}

TEST_F(EditTyping, RebuildsNothingWhileAQuestionAboutTheEditsIsOpen)
{
    const std::function<void()> questions[] = {
        [&] { model.ShowDeviceLevelUI(DeviceStatus::Failure); },
        [&] { model.ShowBlockLevelUI(DeviceCondition::Failed); },
        [&] { model.PrintRequest(); },
        [&] { model.PrepareToClose(); },
    };
    Type(L"0");
    Notify(UINotifyRebuildUserInterface);
    View().isModified = true;
    SetFocus(controller.window.GetHandle());
    dtm.onCall = [&](const std::string&) { Tick(TimerHeldRebuild); };
    // Each of the four asks about the edits, and the hook ticks while the question is open.
    // Exactly four calls, all questions, mean that no rebuild slipped in between.
    for (const auto& ask : questions) ask();
    EXPECT_THAT(TakeCalls({"ask", "layout"}), testing::AllOf(testing::SizeIs(4), Each(StartsWith("ask"))));

    dtm.onCall = nullptr;
    Tick(TimerHeldRebuild);
    EXPECT_THAT(TakeCalls({"layout"}), testing::Contains("layout"));
}

TEST_F(EditTyping, TakesTheFieldsTextBeforeItWritesOrAsks)
{
    field.view = &View();
    View().isModified = true;
    for (const UIActionId action : {ActionOk, ActionApply, ActionSwitchLevel})
    {
        // Leaving the field in the round before has set the flag, so it is reset. The focus must
        // also be back in the field, or the next action would cause no WM_KILLFOCUS.
        View().isInvalid = false;
        Press(action);
        EXPECT_EQ(GetFocus(), field.GetHandle());  // to correct it
    }
    // OK and Apply stop silently at the invalid text; switching the level is what asks.
    EXPECT_THAT(TakeDecisions(), ElementsAre("ask <ONLINEUI_VIEW_CHANGE_WITH_INVALID_PARAMETER_MESSAGE>"));
}
