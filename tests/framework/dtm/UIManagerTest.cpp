/*
 * Checks how the UI manager keeps its list of open controls, passes notifications to them, has the
 * frame open and close them, and ends while such work is under way. The manager lives in a shared
 * owner, which hands its requests to a strict frame, and delivers from a thread whose handle the
 * fixture keeps, so that a test can wait for its end. A call into a control or the frame is served
 * by the apartment that made the object. A test thread that handles no messages therefore holds
 * such calls back, and many tests use this to fix the order of events.
 */
#include "framework/dtm/UIManager.h"

#include <gmock/gmock.h>
#include <tlhelp32.h>

#include <atomic>
#include <map>
#include <optional>

#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/framework/dtm/FramedDTM.h"
#include "tests/framework/dtm/OtherApartment.h"
#include "tests/support/Failure.h"
#include "tests/support/FakeContainer.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/RecordingControl.h"
#include "tests/support/RecordingNotification.h"
#include "tests/support/WaitUntil.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Threading::CThreadHandle;
using Update = CRecordingControl::Update;

namespace
{
// The threads of this process. While a handle is open, no other thread gets its id.
std::map<DWORD, CThreadHandle> OpenThreads()
{
    std::map<DWORD, CThreadHandle> threads;
    // A thread snapshot covers the whole system, whatever process id is passed, so the loop has to
    // pick out this process's own threads.
    const std::unique_ptr<void, decltype(&CloseHandle)> snapshot(
        CreateToolhelp32Snapshot(TH32CS_SNAPTHREAD, 0), CloseHandle);
    THREADENTRY32 entry{};
    // Thread32First fails if the size is not set.
    entry.dwSize = sizeof(entry);
    for (BOOL more = Thread32First(snapshot.get(), &entry); more; more = Thread32Next(snapshot.get(), &entry))
        if (entry.th32OwnerProcessID == GetCurrentProcessId())
            threads[entry.th32ThreadID].Attach(OpenThread(SYNCHRONIZE, FALSE, entry.th32ThreadID),
                                               entry.th32ThreadID);
    return threads;
}

// Compares the threads before and after the action. The handles in "before" stay open meanwhile,
// so a new thread cannot get the id of one that ended and be erased from the result by mistake. A
// thread that starts and ends within the action is not seen.
std::map<DWORD, CThreadHandle> GetThreadsStartedBy(const std::function<void()>& action)
{
    const std::map<DWORD, CThreadHandle> before = OpenThreads();
    action();
    std::map<DWORD, CThreadHandle> started = OpenThreads();
    for (const auto& [id, thread] : before) started.erase(id);
    return started;
}

// A call that another apartment makes meanwhile stays on its way.
void WaitWithoutServing(const std::function<bool()>& condition)
{
    while (!condition()) Sleep(1);
}

// Expires with the control.
std::weak_ptr<void> Watch(
    const CRecordingControl::CPointer& control, std::function<void()> onUpdate = [] {})
{
    // Once this function returns, the control's onUpdate holds the only strong reference.
    // Replacing onUpdate would therefore also make the pointer expire.
    const auto life = std::make_shared<bool>();
    control->onUpdate = [life, onUpdate](const Update&) { onUpdate(); };
    return life;
}

// Owns the manager and is shared with its close threads, as the DTM's implementation object is.
class COwner : public CFakeContainer
{
public:
    explicit COwner(const CFramedDTM& dtm) : m_dtm(dtm) {}

    bool OpenActiveXControlRequest(const _bstr_t& functionCall) override
    {
        VARIANT_BOOL answer = VARIANT_FALSE;
        // A failed call throws here, while a refusal comes back as false. The manager has to cope
        // with both.
        _com_util::CheckError(
            GetFrame()->OpenActiveXControlRequest(m_dtm.GetSystemTag(), functionCall, &answer));
        return answer == VARIANT_TRUE;
    }

    bool CloseActiveXRequest(const _bstr_t& invokeId, bool decoupled) override
    {
        // The manager calls from a close thread of its own, so it has no need to ask for a further
        // decoupling.
        EXPECT_FALSE(decoupled);
        VARIANT_BOOL answer = VARIANT_FALSE;
        // Only the result of the call counts; the frame's answer is ignored.
        return SUCCEEDED(GetFrame()->CloseActiveXControlRequest(invokeId, &answer));
    }

    // A member, so it is destroyed with the last share of the owner, on whichever thread lets go
    // of that share.
    CUIManager manager;

private:
    IFdtActiveXPtr GetFrame() const { return m_dtm.GetContainer(); }

    const CFramedDTM& m_dtm;
};

class UIManager : public testing::Test
{
protected:
    // The delivery thread starts with the first registration and not with Initialize, even if
    // there is no control object. One registration is made and taken back here to get hold of its
    // handle; then the events are dropped, so each test begins with an empty list and no events.
    void SetUp() override
    {
        log.Take();
        ASSERT_THAT(GetThreadsStartedBy([&] { manager.Initialize(owner, notification); }), IsEmpty());
        m_delivery = GetThreadsStartedBy([&] { manager.RegisterControl(L"First", L"first", nullptr); });
        ASSERT_EQ(m_delivery.size(), 1u);
        manager.UnregisterControl(L"first");
        notification.TakeEvents();
    }

    void TearDown() override
    {
        // The owner has to go first, because the delivery thread may run for as long as the
        // manager is in use.
        owner.reset();
        EXPECT_TRUE(WaitForEndOfDelivery());
    }

    bool WaitForEndOfDelivery() const
    {
        // Empty if SetUp stopped early. The wait handles messages, since the delivery thread may
        // itself be waiting for a control that lives on this thread.
        return m_delivery.empty() ||
               WaitForHandleWithMessagePump(m_delivery.begin()->second.GetHandle(), 30000);
    }

    // As a frame and a control do it together.
    void CloseOnRequest()
    {
        // Takes the control off the list from inside the frame's call, with the invoke id that the
        // request carries.
        frame.On("CloseActiveXControlRequest", [&](const Bench::Call& call, Bench::Reply&)
                 { manager.UnregisterControl(call.arguments[0].c_str()); });
    }

    CProcessLog& log = CProcessLog::Get();
    // Declared before the owner, which keeps a reference to it.
    CFramedDTM dtm;
    CStrictFrame& frame = dtm.frame;
    CRecordingNotification notification;
    std::shared_ptr<COwner> owner = std::make_shared<COwner>(dtm);
    CUIManager& manager = owner->manager;
    // Brings its own control, made on the test's thread, so updates arrive only while this thread
    // handles messages.
    const CRecordingControl::CPointer control;
    const CRecordingControl::CPointer other;

private:
    std::map<DWORD, CThreadHandle> m_delivery;
};

// ---- The list ----

TEST_F(UIManager, TellsTheFrameOfControlsThatComeAndGo)
{
    EXPECT_FALSE(manager.HasOpenControls());
    manager.RegisterControl(L"View", L"Id-1", control);
    // An unknown id changes nothing and raises no event: the one event below comes from the
    // registration.
    manager.UnregisterControl(L"Id-2");
    EXPECT_TRUE(manager.HasOpenControls());
    EXPECT_THAT(notification.TakeEvents(), ElementsAre("FunctionChanged"));

    // The control must be off the list before the notification hears of it, for both events.
    notification.onEvent = [&](const std::string&) { EXPECT_FALSE(manager.HasOpenControls()); };
    // Ids are compared without regard to case, but the event carries the spelling used at the
    // registration.
    manager.UnregisterControl(L"ID-1");
    EXPECT_THAT(notification.TakeEvents(), ElementsAre("ApplicationClosed Id-1", "FunctionChanged"));
    EXPECT_FALSE(manager.IsControlRegistered(L"View", 3));
}

TEST_F(UIManager, FindsAControlByItsExactNameOrForItsFunction)
{
    manager.RegisterControl(L"View", L"1", nullptr);
    // A name of this form stands for function 7 of "Trend". It is found by that name and number,
    // but not by its own full text, whereas "View" is found with any number, such as 3 here.
    manager.RegisterControl(L"Trend.7=FunctionId", L"2", nullptr);
    EXPECT_TRUE(manager.IsControlRegistered(L"View", 3));
    EXPECT_FALSE(manager.IsControlRegistered(L"view", 3));
    EXPECT_TRUE(manager.IsControlRegistered(L"Trend", 7));
    EXPECT_FALSE(manager.IsControlRegistered(L"Trend", 8));
    EXPECT_FALSE(manager.IsControlRegistered(L"Trend.7=FunctionId", 7));
}

TEST_F(UIManager, RefusesAnObjectThatIsNoControl)
{
    const CBaseException failure =
        GetFailure([&] { manager.RegisterControl(L"View", L"1", frame.GetContainer()); });
    // The refusal leaves neither an entry in the list nor an event.
    EXPECT_EQ(failure.GetErrorCode(), ErrorInterfaceNotRegistered);
    EXPECT_FALSE(manager.HasOpenControls());
    EXPECT_THAT(notification.TakeEvents(), IsEmpty());
}

// ---- Notifications ----

TEST_F(UIManager, NotifiesThoseOfANameOrAll)
{
    // The same control is registered under two names, so a notification to all reaches it twice.
    // With the one for "View" that makes three updates, against two for the other control.
    manager.RegisterControl(L"Trend.7=FunctionId", L"0", other);
    manager.RegisterControl(L"View", L"1", control);
    manager.RegisterControl(L"View", L"2", other);
    manager.NotifyControl(L"View", 1, L"<One/>");
    // Reaches nobody: the name without its function suffix is not enough here.
    manager.NotifyControl(L"Trend", 2, L"<Nobody/>");
    manager.NotifyAllControls(3, {});

    ASSERT_TRUE(control->WaitForUpdates(2) && other->WaitForUpdates(3));
    EXPECT_THAT(control->TakeUpdates(), ElementsAre(Update{1, "<One/>"}, Update{3, ""}));
    EXPECT_THAT(other->TakeUpdates(), ElementsAre(Update{1, "<One/>"}, Update{3, ""}, Update{3, ""}));
}

TEST_F(UIManager, KeepsTheOrderForASenderThatDoesNotWait)
{
    manager.RegisterControl(L"View", L"1", control);
    std::vector<Update> sent;
    std::atomic<bool> isSent = false;
    const COtherApartment worker(
        [&]
        {
            for (long id = 0; id < 50; ++id)
            {
                sent.push_back({id, "text"});
                manager.NotifyAllControls(id, L"text");
            }
            // Set after the last push, so the test thread may read the list once it has seen true.
            isSent = true;
        });
    WaitWithoutServing([&] { return isSent.load(); });  // the control's thread has taken none yet

    ASSERT_TRUE(control->WaitForUpdates(sent.size()));
    EXPECT_EQ(control->TakeUpdates(), sent);
}

TEST_F(UIManager, DropsOnlyWhatWaitsForTheControlThatLeaves)
{
    manager.RegisterControl(L"Stays", L"1", control);
    manager.RegisterControl(L"Leaves", L"2", other);
    manager.RegisterControl(L"NoObject", L"3", nullptr);
    // The calls return without waiting for the controls. This thread has handled no messages
    // since, so the removals below find updates that are not yet delivered.
    for (long id : {1, 2}) manager.NotifyAllControls(id, {});
    manager.UnregisterControl(L"3");
    manager.UnregisterControl(L"2");
    manager.NotifyAllControls(3, {});

    ASSERT_TRUE(control->WaitForUpdates(3));
    EXPECT_THAT(control->TakeUpdates(), ElementsAre(Update{1, ""}, Update{2, ""}, Update{3, ""}));
    // Updates 1 and 2 were meant for this control too, but went with its entry. The control that
    // stays gets them, and the entry without an object leaves no trace in the log.
    EXPECT_THAT(other->TakeUpdates(), IsEmpty());
    EXPECT_EQ(log.Take(), "");
}

TEST_F(UIManager, HoldsNoLockWhileItWaitsForAControlThatLeaves)
{
    // A posted message arrives in the wait: the delivery cannot end while the control leaves from inside it.
    static std::function<void()> duringTheWait;
    bool hasNotified = false;
    // Runs inside UnregisterControl. If the manager held its lock during the wait, the worker
    // could not get through NotifyAllControls, and this test would hang. It takes another thread
    // to show this, because a lock that its own thread may enter again would let a call from here
    // pass.
    duringTheWait = [&]
    {
        std::atomic<bool> isSent = false;
        const COtherApartment worker(
            [&]
            {
                manager.NotifyAllControls(2, {});
                isSent = true;
            });
        WaitWithoutServing([&] { return isSent.load(); });
        hasNotified = true;
    };
    control->onUpdate = [&](const Update&)
    {
        const HWND window =
            CreateWindowW(L"Static", nullptr, 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr, nullptr, nullptr);
        // A window procedure cannot capture anything, which is why the function it calls is
        // static.
        const WNDPROC procedure = [](HWND, UINT message, WPARAM, LPARAM) CALLBACK -> LRESULT
        {
            if (message == WM_APP) duringTheWait();
            return 0;
        };
        // Set only after the window exists: the procedure answers 0 to each message, and that
        // answer to WM_NCCREATE would make the creation fail.
        SetWindowLongPtrW(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(procedure));
        // Posted and not sent, so it waits in the queue until UnregisterControl handles messages.
        PostMessageW(window, WM_APP, 0, 0);
        manager.UnregisterControl(L"1");
        DestroyWindow(window);
    };
    manager.RegisterControl(L"Leaves", L"1", control);
    manager.RegisterControl(L"Stays", L"2", other);
    manager.NotifyControl(L"Leaves", 1, {});

    ASSERT_TRUE(control->WaitForUpdates(1));
    ASSERT_TRUE(hasNotified);
    // Update 2, sent during the wait, still reaches the control that stays, while the leaving one
    // has seen only update 1.
    EXPECT_TRUE(other->WaitForUpdates(1));
    EXPECT_THAT(control->TakeUpdates(), ElementsAre(Update{1, ""}));
}

TEST_F(UIManager, GoesOnWhenTheApartmentOfAControlHasEnded)
{
    // The apartment is gone when the notification goes out, but its control is still on the list.
    // The failing entry comes first, so the update for the second control shows that delivery goes
    // on after it.
    COtherApartment([&] { manager.RegisterControl(L"Gone", L"1", CRecordingControl::CPointer()); }).Join();
    manager.RegisterControl(L"View", L"2", control);
    manager.NotifyAllControls(1, {});
    EXPECT_TRUE(control->WaitForUpdates(1));

    CloseOnRequest();
    // The entry whose apartment has ended must not keep the shutdown from closing the others.
    manager.Shutdown();
    EXPECT_FALSE(manager.HasOpenControls());
}

// ---- Opening and closing ----

TEST_F(UIManager, AsksTheFrameToOpenAFunction)
{
    EXPECT_TRUE(manager.OpenActiveXControlRequest(200));
    const IXMLDOMDocument2Ptr call =
        LoadFdtXml(frame.GetCalls("OpenActiveXControlRequest").at(0).arguments.at(0).c_str(), false);
    EXPECT_EQ(Text(CXMLUtilities::GetNodeValue(call, L"/FDT/FDTFunctionCall/@func:functionId", true)), "200");

    // A refusal and a failed call both come back as false.
    frame.Refuse("OpenActiveXControlRequest");
    EXPECT_FALSE(manager.OpenActiveXControlRequest(3));
    frame.Fail("OpenActiveXControlRequest");
    EXPECT_FALSE(manager.OpenActiveXControlRequest(3));
    EXPECT_THAT(log.Take(), HasSubstr("CUIManager::OpenActiveXControlRequest"));
}

TEST_F(UIManager, AsksTheFrameToCloseAControlAfterThatOnesCallHasReturned)
{
    EXPECT_TRUE(manager.CloseRequest(L"1"));
    // The request returns true before the frame has been asked. The frame belongs to this thread,
    // so the call from the close thread gets through only in the wait below.
    EXPECT_THAT(frame.TakeCalls(), IsEmpty());
    ASSERT_TRUE(frame.WaitFor("CloseActiveXControlRequest"));
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("CloseActiveXControlRequest(1)"));
    // The close thread holds a share of the owner until it is done. Waiting for the count of 1
    // makes the test's share the last one.
    WaitUntil([&] { return owner.use_count() == 1; });

    // A manager that was not initialized has no owner to ask and says so at once.
    EXPECT_FALSE(CUIManager().CloseRequest(L"1"));
}

// ---- The end ----

TEST_F(UIManager, ClosesAllControlsAtTheShutdownAndThenSaysNoMore)
{
    manager.RegisterControl(L"View", L"1", control);
    manager.RegisterControl(L"View", L"2", other);
    notification.TakeEvents();
    CloseOnRequest();
    manager.Shutdown();
    EXPECT_THAT(frame.TakeCalls(),
                ElementsAre("CloseActiveXControlRequest(1)", "CloseActiveXControlRequest(2)"));
    // During the shutdown the closed controls are still reported one by one, but FunctionChanged
    // no longer follows.
    EXPECT_THAT(notification.TakeEvents(), ElementsAre("ApplicationClosed 1", "ApplicationClosed 2"));

    // After the shutdown the manager accepts these calls without effect, and only the close
    // request tells so by its answer.
    manager.RegisterControl(L"View", L"3", control);
    manager.NotifyAllControls(1, {});
    manager.Shutdown();
    EXPECT_FALSE(manager.CloseRequest(L"3"));
    // The delivery thread ends with the shutdown, although the owner still exists.
    ASSERT_TRUE(WaitForEndOfDelivery());
    EXPECT_THAT(frame.TakeCalls(), IsEmpty());
    EXPECT_THAT(control->TakeUpdates(), IsEmpty());
}

TEST_F(UIManager, LetsGoOfAControlThatTheFrameHasLeftOpen)
{
    std::optional<CRecordingControl::CPointer> leftOpen(std::in_place);
    const std::weak_ptr<void> life = Watch(*leftOpen);
    manager.RegisterControl(L"View", L"1", *leftOpen);
    // Gives up the test's own reference, so that only the manager keeps the control alive.
    leftOpen.reset();
    notification.TakeEvents();

    // No handler takes the control off the list this time, so the shutdown has to return with the
    // control still open. Terminate then releases it without an event.
    manager.Shutdown();
    EXPECT_TRUE(manager.HasOpenControls());
    EXPECT_FALSE(life.expired());

    manager.Terminate();
    EXPECT_FALSE(manager.HasOpenControls());
    EXPECT_TRUE(life.expired());
    EXPECT_THAT(notification.TakeEvents(), IsEmpty());
}

TEST_F(UIManager, EndsWhileANotificationIsOnItsWay)
{
    std::optional<CRecordingControl::CPointer> view(std::in_place);
    int updates = 0;
    const std::weak_ptr<void> life = Watch(*view, [&] { ++updates; });
    manager.RegisterControl(L"View", L"1", *view);
    view.reset();
    // Empties the queue first, so that a posted message found below can only be a new one.
    Bench::DispatchMessages();
    for (long id : {1, 2, 3}) manager.NotifyAllControls(id, {});
    // COM brings a call from another apartment as a posted message, and the high word of the queue
    // status tells what is in the queue now.
    WaitWithoutServing(
        [] { return HIWORD(GetQueueStatus(QS_POSTMESSAGE)); });  // the first call waits for this thread

    CloseOnRequest();
    manager.Shutdown();
    owner.reset();
    ASSERT_TRUE(WaitForEndOfDelivery());
    // The call already on its way may run or be dropped, so 0 and 1 are both right. Updates 2 and
    // 3 must not follow.
    EXPECT_LE(updates, 1);
    EXPECT_TRUE(life.expired());
}

TEST_F(UIManager, EndsFromInsideANotification)
{
    CloseOnRequest();
    // The delivery thread is waiting for this very update to return. Neither the shutdown nor the
    // end of the manager may wait for that thread here, or both would wait for ever.
    control->onUpdate = [&](const Update&)
    {
        manager.Shutdown();
        // Destroys the manager, so nothing may use the reference to it from here on.
        owner.reset();
    };
    manager.RegisterControl(L"View", L"1", control);
    for (long id : {1, 2}) manager.NotifyAllControls(id, {});

    ASSERT_TRUE(WaitForEndOfDelivery());
    EXPECT_FALSE(owner);
    // Update 2 was still waiting and is dropped by the shutdown.
    EXPECT_THAT(control->TakeUpdates(), ElementsAre(Update{1, ""}));
    EXPECT_THAT(notification.TakeEvents(), ElementsAre("FunctionChanged", "ApplicationClosed 1"));
    EXPECT_EQ(log.Take(), "");
}

TEST_F(UIManager, EndsFromInsideACloseRequest)
{
    const std::weak_ptr<COwner> life = owner;
    frame.On("CloseActiveXControlRequest",
             [&]
             {
                 manager.UnregisterControl(L"1");
                 manager.Shutdown();
                 manager.Terminate();
                 // Gives up the test's share, but the close thread that made this call has its
                 // own. The owner can go only after the call has returned to that thread.
                 owner.reset();
                 EXPECT_FALSE(life.expired()) << "the close thread is still inside it";
             });
    manager.RegisterControl(L"View", L"1", control);
    ASSERT_TRUE(manager.CloseRequest(L"1"));

    WaitUntil([&] { return life.expired(); });
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("CloseActiveXControlRequest(1)"));
}

TEST_F(UIManager, ServesItsThreadAndGivesUpWhenAControlDoesNotAnswer)
{
    std::atomic<bool> isInside = false;
    std::atomic<bool> mayReturn = false;
    const COtherApartment apartment(
        [&]
        {
            std::optional<CRecordingControl::CPointer> view(std::in_place);
            const auto hang = [&]
            {
                // Tells the test that the control is inside its update, then keeps it there
                // without handling messages until the test allows it to return.
                isInside = true;
                WaitWithoutServing([&] { return mayReturn.load(); });
            };
            const std::weak_ptr<void> life = Watch(*view, hang);
            manager.RegisterControl(L"View", L"1", *view);
            manager.NotifyAllControls(1, {});
            view.reset();
            // Keeps the apartment alive until the delivery has let go of the control, whose
            // release has to be served here.
            WaitUntil([&] { return life.expired(); });
        });
    WaitWithoutServing([&] { return isInside.load(); });
    Bench::DispatchMessages();

    // A message for the thread and not for a window. If the manager handles messages while it
    // waits for its end, this one is taken from the queue and the check below finds nothing.
    PostThreadMessageW(GetCurrentThreadId(), WM_APP, 0, 0);
    // Has to return although the control is still held in its update, since mayReturn is set only
    // afterwards.
    owner.reset();
    MSG message;
    EXPECT_FALSE(PeekMessageW(&message, nullptr, WM_APP, WM_APP, PM_REMOVE));
    mayReturn = true;
}
}  // namespace
