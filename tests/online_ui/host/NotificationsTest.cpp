/*
 * Checks when a notification from the DTM reaches the model. An idle control passes it on at once;
 * during an event, another notification or the question before closing it is queued, and replayed
 * in order through a deferred window message. The tests make the control busy by means of a
 * journal action and dispatch messages inside it, which must not deliver anything early. The
 * remaining tests cover unreadable notifications and changes to the DTM's information.
 */
#include "tests/online_ui/host/HostTest.h"

using namespace testing;

class Notifications : public CHostTest
{
protected:
    void SetUp() override { Start(); }
};

TEST_F(Notifications, WaitForTheEndOfTheOutermostEventAndKeepTheirOrder)
{
    journal.actions["event 1"] = [&]
    {
        Tell(L"a");
        // A nested event runs at once, but its end must not release the queue, since event 1 is
        // still going on.
        Fire(2);
        Tell(L"b");
        Bench::DispatchMessages();  // as a question to the user does
        journal.Note("answered");
    };
    Fire(1);
    // Event 1 is over, but "a" and "b" are still waiting, so "c" has to line up behind them.
    Tell(L"c");
    EXPECT_THAT(journal.Take(), ElementsAre("event 1", "event 2", "answered"));

    // One deferred message replays one notification; the others need further messages. Once the
    // queue is empty, "d" is told directly, without any dispatching.
    SendMessageW(window.GetControlWindow(), WM_UPDATEUI_DEFERRED, 0, 0);
    EXPECT_THAT(journal.Take(), ElementsAre("told a"));
    Bench::DispatchMessages();
    Tell(L"d");
    EXPECT_THAT(journal.Take(), ElementsAre("told b", "told c", "told d"));
}

TEST_F(Notifications, AreReplayedAlsoWhenNothingFollowsAndTheEventFails)
{
    journal.actions["event 1"] = [&]
    {
        Tell(L"a");
        Tell(L"b");
        // Uses up the deferred messages while the control is busy. The replay must be started anew
        // when the event ends, even though the event fails and no other call comes.
        Bench::DispatchMessages();
        Fail();
    };
    // A failure while "a" is told must not hold up "b".
    journal.actions["told a"] = Fail;

    EXPECT_FALSE(Fire(1));
    EXPECT_FALSE(GetController().IsBusy());
    Bench::DispatchMessages();
    EXPECT_THAT(journal.Take(), ElementsAre("event 1", "told a", "told b"));
}

TEST_F(Notifications, DoNotOvertakeOneThatIsInHand)
{
    journal.actions["told a"] = [&]
    {
        // Telling "a" makes the control busy as well, so "b" waits although it arrives inside the
        // handling of "a".
        Tell(L"b");
        Bench::DispatchMessages();
        journal.Note("a is done");
    };
    Tell(L"a");
    Bench::DispatchMessages();
    EXPECT_THAT(journal.Take(), ElementsAre("told a", "a is done", "told b"));
}

TEST_F(Notifications, WaitForTheAnswerBeforeTheEnd)
{
    control.model.mayClose = false;
    journal.actions["PrepareToClose"] = [&]
    {
        Tell(L"a");
        Bench::DispatchMessages();
        journal.Note("refused");
    };
    // The question before closing holds notifications back like an event. After the refusal the
    // control lives on and has to deliver them.
    EXPECT_FALSE(PrepareToRelease());
    Bench::DispatchMessages();
    EXPECT_THAT(journal.Take(), ElementsAre("PrepareToClose", "refused", "told a"));
}

TEST_F(Notifications, ThatCannotBeReadFailAndReachNobody)
{
    // A null variant has no text form. Broken DTM information is likewise rejected before the
    // model hears of it.
    _variant_t nothing;
    nothing.vt = VT_NULL;
    EXPECT_EQ(control.UpdateUI(UINotifyValueChanged, nothing), E_FAIL);
    EXPECT_EQ(Tell(L"<DTMInfo", UINotifyDTMInfo), E_FAIL);
    EXPECT_THAT(journal.Take(), IsEmpty());
}

TEST_F(Notifications, OfTheDtmChangeOnlyWhatTheyName)
{
    struct Case
    {
        const wchar_t* information;
        bool isPrivateDialogEnabled;
        const char* userLevel;
    };
    // The cases build on each other, so their order matters: the third still sees the false of the
    // second. Empty attributes change nothing and leave the values from the start.
    const Case cases[] = {
        {L"<DTMInfo isPrivateDialogEnabled='' userLevel=''/>", true,  "maintenance"},
        {L"<DTMInfo isPrivateDialogEnabled='0'/>",             false, "maintenance"},
        {L"<DTMInfo userLevel='observer'/>",                   false, "observer"   },
        {L"<DTMInfo isPrivateDialogEnabled='1'/>",             true,  "observer"   },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(c.information));
        EXPECT_EQ(Tell(c.information, UINotifyDTMInfo), S_OK);
        EXPECT_EQ(GetController().IsPrivateDialogEnabled(), c.isPrivateDialogEnabled);
        EXPECT_EQ(Text(GetController().GetUserLevel()), c.userLevel);
    }
}
