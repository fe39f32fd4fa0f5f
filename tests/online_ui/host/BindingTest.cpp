/*
 * Drives one control through its whole life against a fake DTM: binding in Init, building the
 * pages, moving between frame windows, and release. The usual path is to run Init or Start,
 * provoke something, and compare the journal, into which the DTM and the edit model both note
 * their calls, so the order across the two can be checked. Taking the journal empties it, so a
 * comparison covers what came since the last one. The controller can be used once Initialize has
 * handed it to the model. The last two tests follow texts from the DTM through the provider's
 * cache and its English defaults.
 */
#include "tests/online_ui/host/HostTest.h"

#include "online_ui/common/IconCache.h"
#include "platform/com/CallByName.h"

using namespace testing;

using Binding = CHostTest;

namespace
{
// The fake DTM puts this line together from the program id, the fixture's invoke id 7 and a suffix
// for a requested lock. It is also a key for the journal's actions, by which a test can step in
// before the registration has returned.
constexpr char Registration[] = "Register Qerit_FF_ZODOvovid.UICtrl 7 lock";

// Tool tips are top-level popups, so they are not found among the control's children. The search
// runs over the whole desktop and the thread check drops those of other programs.
size_t CountToolTips()
{
    size_t count = 0;
    for (HWND found = nullptr; (found = FindWindowExW(nullptr, found, TOOLTIPS_CLASSW, nullptr));)
        if (GetWindowThreadProcessId(found, nullptr) == GetCurrentThreadId()) ++count;
    return count;
}
}  // namespace

TEST_F(Binding, RegistersStartsAndLetsGo)
{
    ASSERT_TRUE(Init(dtmReference));
    // The user level from the DTM's information reaches the model before Initialize, so it is
    // known by the time the pages are built. The first page is activated as part of the start.
    EXPECT_THAT(journal.Take(), ElementsAre(Registration, "level maintenance", "Initialize",
                                            "CreateInitialUI", "activated 1"));
    EXPECT_TRUE(GetController().IsRegisteredAtDtm());
    EXPECT_TRUE(GetController().IsPrivateDialogEnabled());
    EXPECT_EQ(Text(GetController().GetUserLevel()), "maintenance");
    EXPECT_EQ(GetFocus(), Find(WC_TREEVIEWW));
    // A second Init on a bound control is refused without a trace: the next journal comparison
    // shows no further registration.
    EXPECT_FALSE(Init(dtmReference));

    EXPECT_TRUE(PrepareToRelease());
    // Releasing twice succeeds twice, yet the calls below appear once. After the release neither
    // the action nor the print message reaches the model.
    EXPECT_TRUE(PrepareToRelease());
    EXPECT_FALSE(Fire(ActionApply));
    SendMessageW(window.GetControlWindow(), WM_PRINT_UI, 0, 0);
    EXPECT_THAT(journal.Take(), ElementsAre("PrepareToClose", "Shutdown", "Unregister 7 unlock"));
    EXPECT_THAT(GetController().GetViewMap(), IsEmpty());
}

TEST_F(Binding, RefusesWhatIsNoCallOfADtm)
{
    EXPECT_FALSE(Init(nullptr));
    EXPECT_FALSE(Init(dtmReference, nullptr));
    // This schema name differs from the accepted one in the fixture just by its lower case, so the
    // comparison must be case-sensitive.
    EXPECT_FALSE(Init(dtmReference, L"<FDT xmlns='x-schema:dtmfunctioncallschema.xml'/>"));
    EXPECT_THAT(journal.Take(), IsEmpty());
    // Refused attempts do not use the control up; a proper call still binds it.
    EXPECT_TRUE(Init(dtmReference));
}

TEST_F(Binding, RefusesADtmWithoutServices)
{
    // This DTM offers texts but neither kind of service interface. Passing false lets the pointer
    // adopt the object's reference instead of adding one.
    EXPECT_FALSE(Init(IUnknownPtr((new CBindingDtm<IAlternateTextSource>(journal))->GetOwnUnknown(), false)));
    EXPECT_THAT(journal.Take(), Not(Contains("CreateInitialUI")));
}

TEST_F(Binding, NeedsItsWindow)
{
    // Deactivating takes the control's window away, and Init then refuses before it has asked the
    // DTM anything.
    control.InPlaceDeactivate();
    EXPECT_FALSE(Init(dtmReference));
    EXPECT_THAT(journal.Take(), IsEmpty());
}

TEST_F(Binding, PrefersTheAlternateServices)
{
    auto* const other =
        new CBindingDtm<IDTMBaseServices, IAlternateDtmServices, IAlternateTextSource>(journal);
    other->texts[L"key"] = L"alternate text";

    ASSERT_TRUE(Init(IUnknownPtr(other->GetOwnUnknown(), false)));
    EXPECT_EQ(Text(GetController().GetTextResource().GetText(L"key")), "alternate text");
    EXPECT_TRUE(PrepareToRelease());
    // One "alternate" comes from registering and one from unregistering. As the alternate call
    // passes through the ordinary one, a second registration line would mean that both interfaces
    // had been used.
    EXPECT_THAT(journal.Take(), AllOf(Contains("alternate").Times(2), Contains(Registration).Times(1)));
}

TEST_F(Binding, OpensWithoutTheLockOrTheInformation)
{
    dtm.givesLock = false;
    // The cut-off XML cannot be read. The start goes on regardless, with private dialogs disabled.
    dtm.information = L"<DTMInfo";
    ASSERT_TRUE(Init(dtmReference));
    EXPECT_FALSE(GetController().IsRegisteredAtDtm());
    EXPECT_FALSE(GetController().IsPrivateDialogEnabled());

    EXPECT_TRUE(PrepareToRelease());
    EXPECT_EQ(journal.Take().back(), "Unregister 7");  // the lock is another's
}

TEST_F(Binding, AFailedStartGivesTheLockBack)
{
    journal.actions["CreateInitialUI"] = Fail;
    EXPECT_FALSE(Init(dtmReference));
    EXPECT_TRUE(PrepareToRelease());
    // The wildcards stand for the level, Initialize and CreateInitialUI. PrepareToClose is missing
    // because a model whose start failed is not asked for consent, but it is still shut down.
    EXPECT_THAT(journal.Take(), ElementsAre(Registration, _, _, _, "Shutdown", "Unregister 7 unlock"));
}

TEST_F(Binding, NoFailureStopsTheRelease)
{
    Start();
    journal.actions = {
        {"PrepareToClose", Fail},
        {"Shutdown",       Fail}
    };
    // An exception from PrepareToClose counts as consent, and one from Shutdown does not keep the
    // lock from being given back.
    EXPECT_TRUE(PrepareToRelease());
    EXPECT_THAT(journal.Take(), ElementsAre("PrepareToClose", "Shutdown", "Unregister 7 unlock"));
}

TEST_F(Binding, ARefusalHoldsAsLongAsThereIsAWindow)
{
    Start();
    control.model.mayClose = false;
    EXPECT_FALSE(PrepareToRelease());
    // After a refusal the control works on as before, so the action still gets to the model.
    EXPECT_TRUE(Fire(ActionApply));
    EXPECT_THAT(journal.Take(), ElementsAre("PrepareToClose", "event 300"));

    // Without a window the model is still asked, but its refusal no longer counts. Notifications
    // are accepted and dropped, which is why "unheard" is not in the journal.
    DestroyWindow(window.GetControlWindow());
    EXPECT_EQ(GetController().GetStatusArea(), nullptr);
    EXPECT_EQ(Tell(L"unheard"), S_OK);
    EXPECT_TRUE(PrepareToRelease());
    EXPECT_THAT(journal.Take(), ElementsAre("PrepareToClose", "Shutdown", "Unregister 7 unlock"));
}

TEST_F(Binding, WaitsAsItIsWhileTheFrameMovesItToAnotherWindow)
{
    Start();
    const HWND root = window.GetControlWindow();
    ASSERT_TRUE(Bench::ClickTreeEntry(Find(WC_TREEVIEWW), L"Two"));
    const HWND page = GetController().GetView(2)->GetHwnd();
    const size_t toolTips = CountToolTips();

    // Deactivating hides the pages and gives up the focus but keeps the windows. They must also
    // survive the destruction of the frame's window, since the same root turns up in the next one.
    control.InPlaceDeactivate();
    EXPECT_FALSE(IsWindowVisible(page));
    EXPECT_FALSE(IsChild(root, GetFocus()));
    EXPECT_EQ(window.GetControlWindow(), nullptr);
    window.Destroy();
    // While it waits, the control still passes notifications to the model, and a refusal still
    // holds, unlike after its window has been destroyed.
    Tell(L"meanwhile");
    control.model.mayClose = false;
    EXPECT_FALSE(PrepareToRelease());
    EXPECT_THAT(journal.Take(), ElementsAre("activated 2", "told meanwhile", "PrepareToClose"));

    Bench::CControlWindow other(window.GetControl(), {500, 400});
    EXPECT_EQ(other.GetControlWindow(), root);
    EXPECT_EQ(GetParent(root), other.GetHandle());
    EXPECT_EQ(GetClientSize(root).cx, 500);
    EXPECT_TRUE(IsWindowVisible(page));
    EXPECT_GE(CountToolTips(), toolTips - 2);  // the tree and the status bar make their own

    // Closing, in contrast to deactivating, destroys the root and every tool tip with it.
    other.Close();
    EXPECT_FALSE(IsWindow(root));
    EXPECT_EQ(CountToolTips(), 0u);
}

TEST_F(Binding, ANewWindowDoesNotBringARefusalBack)
{
    Start();
    control.model.mayClose = false;
    // Closing destroys the pages for which the model could refuse. A later window must not make
    // the unchanged mayClose count again.
    control.Close(OLECLOSE_NOSAVE);
    const Bench::CControlWindow other(window.GetControl());
    EXPECT_TRUE(PrepareToRelease());
}

TEST_F(Binding, AWindowThatIsDestroyedTwiceLeavesTheIconsToOtherControls)
{
    // The test holds the icons as another control would. The WM_DESTROY sent by hand is followed
    // by a real one on closing; if the control let go of the icons both times, it would give up
    // the test's share too.
    LoadCachedIcons();
    SendMessageW(window.GetControlWindow(), WM_DESTROY, 0, 0);
    control.Close(OLECLOSE_NOSAVE);
    EXPECT_TRUE(GetCachedIcon(IconHelp));
    ReleaseCachedIcons();
}

TEST_F(Binding, AReleaseDuringTheRegistrationGivesTheLockBack)
{
    // The release arrives while Init is still waiting for the DTM's answer. Init has to notice
    // this on return, stop before Initialize and leave no lock behind.
    journal.actions[Registration] = [&] { EXPECT_TRUE(PrepareToRelease()); };
    EXPECT_FALSE(Init(dtmReference));
    EXPECT_THAT(journal.calls, Not(Contains("Initialize")));
    EXPECT_EQ(journal.calls.back(), "Unregister 7 unlock");
}

TEST_F(Binding, NotificationsWaitForTheEndOfTheStart)
{
    // The first notification comes before the model is initialized and the second while messages
    // are dispatched inside CreateInitialUI. Both are held until the first page is active, then
    // told in order.
    journal.actions[Registration] = [&] { Tell(L"a"); };
    journal.actions["CreateInitialUI"] = [&]
    {
        Tell(L"b");
        Bench::DispatchMessages();
    };
    ASSERT_TRUE(Init(dtmReference));
    Bench::DispatchMessages();
    EXPECT_THAT(journal.Take(), ElementsAre(Registration, _, _, _, "activated 1", "told a", "told b"));
}

TEST(Closing, TheControlOutlivesTheCallInWhichTheFrameLetsGoOfIt)
{
    // Each case uses up a whole control, so each gets a fixture of its own. The empty TestBody is
    // needed because testing::Test is abstract.
    struct Bound : CHostTest
    {
        void TestBody() override {}

        std::vector<std::string> CloseDuring(const std::string& call)
        {
            Start();
            journal.actions[call] = [&]
            {
                // The window's reference is the last one, so closing it here would delete the
                // control under the running call. "deleted" after "closed" proves that the control
                // holds itself until the call returns.
                EXPECT_TRUE(PrepareToRelease());
                window.Close();
                journal.Note("closed");
            };
            if (call == "event 100") Fire(ActionOk);
            // The layout has no view 3, so showing it becomes a request to the model.
            if (call == "request 3") GetController().ShowView(3);
            if (call == "activated 2") Bench::ClickTreeEntry(Find(WC_TREEVIEWW), L"Two");
            if (call == "told 5") Tell(L"5");
            if (call == "PrintRequest") SendMessageW(window.GetControlWindow(), WM_PRINT_UI, 0, 0);
            if (call == "PrepareToClose") PrepareToRelease();
            return journal.Take();
        }
    };
    // In the last case PrepareToClose appears twice: the release made from inside the first
    // question asks again. It does not recurse further, because an action is removed before it
    // runs.
    for (const char* call :
         {"event 100", "request 3", "activated 2", "told 5", "PrintRequest", "PrepareToClose"})
        EXPECT_THAT(Bound().CloseDuring(call), ElementsAre(call, "PrepareToClose", "Shutdown",
                                                           "Unregister 7 unlock", "closed", "deleted"));
}

TEST_F(Binding, TakesNotificationsByNameAndPrintsOnRequest)
{
    Start();
    const IDispatchPtr dispatch = window.GetControl();
    EXPECT_EQ(dispatch.GetInterfacePtr(), IUpdateUIPtr(window.GetControl()).GetInterfacePtr());
    // The second argument is a number and reaches the model as the text "42".
    EXPECT_EQ(CallByName(*dispatch, L"UpdateUI", {100L, 42L}), S_OK);
    EXPECT_EQ(SendMessageW(window.GetControlWindow(), WM_PRINT_UI, 0, 0), 1);
    EXPECT_THAT(journal.Take(), ElementsAre("told 42", "PrintRequest"));

    // Extended error information is offered for IUICtrl but not for IUpdateUI.
    EXPECT_EQ(ISupportErrorInfoPtr(dispatch)->InterfaceSupportsErrorInfo(__uuidof(IUICtrl)), S_OK);
    EXPECT_EQ(ISupportErrorInfoPtr(dispatch)->InterfaceSupportsErrorInfo(__uuidof(IUpdateUI)), S_FALSE);
}

TEST_F(Binding, TextsAreTheDtmsElseEnglishElseMarked)
{
    // A provider without a DTM knows the English texts by id; a free key comes back marked with
    // "##".
    const CTextProvider alone;
    EXPECT_EQ(Text(alone.GetTextById(UITextOk)), "OK");
    EXPECT_EQ(Text(alone.GetText(L"title")), "##title");

    dtm.texts = {
        {L"UI_TEXT_0", L"Verbunden"},
        {L"UI_TEXT_1", L""         },
        {L"title",     L"Titel"    }
    };
    Start();
    const ITextResource& texts = GetController().GetTextResource();
    EXPECT_EQ(Text(texts.GetTextById(UITextConnected)), "Verbunden");
    // An empty text from the DTM is a valid answer and does not give way to the English one.
    EXPECT_EQ(Text(texts.GetTextById(UITextDisconnected)), "");
    // The fake answers an unknown key with "##" and the key, which the provider takes as "no text"
    // and replaces with English. Id 2 has no English text either, so its mark stays.
    EXPECT_EQ(Text(texts.GetTextById(UITextOemService)), "OEM Service");
    EXPECT_EQ(Text(texts.GetTextById(static_cast<UITextId>(2))), "##UI_TEXT_2");
    EXPECT_EQ(Text(texts.GetText(L"title")), "Titel");
    EXPECT_EQ(Text(texts.GetText(L"failing")), "##failing");

    const auto& provider = dynamic_cast<const CTextProvider&>(texts);
    EXPECT_EQ(Text(provider.GetLabelText(L"title")), "Titel");
    // A label may be a key or plain text, so one without a translation is shown unmarked.
    EXPECT_EQ(Text(provider.GetLabelText(L"Qerit500")), "Qerit500");
}

TEST_F(Binding, AsksTheDtmForATextOnceInEachLanguage)
{
    dtm.texts = {
        {L"title",      L"Title"},
        {L"UI_TEXT_50", L""     }
    };
    Start();
    const ITextResource& texts = GetController().GetTextResource();
    const auto changeLanguage = [&]
    {
        dtm.texts[L"title"] += L"!";
        Tell(L"<DTMInfo languageChanged='1'/>", UINotifyDTMInfo);
    };

    std::vector<std::string> asked;
    dtm.onGetText = [&](const std::string& key) { asked.push_back(key); };
    for (int i = 0; i < 2; ++i)
    {
        EXPECT_EQ(Text(texts.GetText(L"title")), "Title");
        EXPECT_EQ(Text(texts.GetTextById(UITextOemService)), "");
        texts.GetText(L"failing");
        texts.GetText(L"missing");
    }
    // Found texts are asked for once, even the empty one. Failed and unknown keys are not kept, so
    // the second round asks for them again.
    EXPECT_THAT(asked, ElementsAre("title", "UI_TEXT_50", "failing", "missing", "failing", "missing"));

    changeLanguage();
    // The language changes after the fake has filled in "Title!" but before the provider gets it.
    // That answer may be returned but not cached, or the next call would miss "Title!!". Clearing
    // the handler first keeps the change from repeating.
    dtm.onGetText = [&](const std::string&)
    {
        dtm.onGetText = nullptr;
        changeLanguage();
    };
    EXPECT_EQ(Text(texts.GetText(L"title")), "Title!");
    EXPECT_EQ(Text(texts.GetText(L"title")), "Title!!");

    // Another DTM has changed the language of the process while this one was online.
    dtm.texts[L"title"] = L"Titel";
    // Nothing here says that the language changed, yet this state also has to empty the cache.
    Tell(L"<DTMInfo state='CommunicationSet'/>", UINotifyDTMInfo);
    EXPECT_EQ(Text(texts.GetText(L"title")), "Titel");
}
