/*
 * Puts a DTM and its frame through the ways in which a release can cross other work: inside an
 * event, inside a call of another thread, during a control's update or close request, or with
 * edits unsaved. A typical test creates the DTM, hangs a reaction on a frame event or a control
 * update, causes it and compares the recorded calls with the expected order. Whether the DTM still
 * lives is read from hooks.livingDTMs, which stays readable after the DTM has gone. With a
 * decoupler the frame hears of the finished release through a later message, so those tests wait
 * or pump before they look.
 */
#include "tests/framework/dtm/base/TestDTM.h"

#include <atomic>

#include "bench/positioner/Parent.h"
#include "framework/foundation/GIT.h"
#include "framework/foundation/MessagePump.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/Thread.h"
#include "tests/framework/dtm/OtherApartment.h"
#include "tests/support/RecordingControl.h"
#include "tests/support/WaitUntil.h"

using testing::ElementsAre;
using Update = CRecordingControl::Update;

namespace
{
// A control in an apartment of its own, which lasts until everybody has let go of the control.
class CRemoteControl
{
public:
    // The new thread creates and registers the control while the constructor waits for the cookie.
    // That wait also keeps the local cookie alive until the thread, which captured it by
    // reference, has written it.
    explicit CRemoteControl(const std::function<void()>& onUpdate = [] {})
    {
        std::atomic<DWORD> cookie = 0;
        Threading::BeginThread(m_thread,
                               [&, onUpdate]
                               {
                                   // The control's callback holds a second reference to this
                                   // token. When the last holder lets go of the control, the
                                   // callback goes with it, the count falls from 2 to 1 and the
                                   // thread may end.
                                   const auto life = std::make_shared<int>();
                                   {
                                       const CRecordingControl::CPointer control;
                                       control->onUpdate = [life, onUpdate](const Update&) { onUpdate(); };
                                       // Set before the cookie, because the constructor returns
                                       // once it sees the cookie and the pointer may be used from
                                       // then on. It counts no reference.
                                       m_control = control.operator->();
                                       cookie =
                                           GetGIT().RegisterInterface(control, __uuidof(IDtmActiveXControl));
                                   }
                                   WaitUntil([&] { return life.use_count() == 1; });
                               });
        WaitUntil([&] { return cookie != 0; });
        m_cookie = cookie;
    }

    ~CRemoteControl()
    {
        // The table's reference must go first: the thread outlasts the control, so waiting before
        // revoking would not come to an end.
        GetGIT().RevokeInterface(m_cookie);
        WaitForHandleWithMessagePump(m_thread.GetHandle(), INFINITE);
    }

    IDtmActiveXControlPtr GetProxy() const { return GetGIT().Get<IDtmActiveXControl>(m_cookie); }
    // Goes past the proxy, so the method runs on the caller's thread and not in the control's
    // apartment. The table's reference keeps the pointer good until the destructor.
    CRecordingControl* operator->() const { return m_control; }

private:
    Threading::CThreadHandle m_thread;
    CRecordingControl* m_control = nullptr;
    DWORD m_cookie = 0;
};

// A CBT hook that answers non-zero forbids what is about to happen. HCBT_CREATEWND gives 1, so the
// window is not created; other codes give 0 and go ahead.
LRESULT CALLBACK RefuseWindows(int code, WPARAM, LPARAM)
{
    return code == HCBT_CREATEWND;
}

struct Release : CDTMTest
{
    // Number and text carry the same value, so Notify(2) has to arrive as Update{2, "2"} and a
    // mix-up of two notifications would show.
    void Notify(long number)
    {
        dtm->GetUIManager().NotifyAllControls(number, std::to_wstring(number).c_str());
    }

    // Lets the frame answer the event as usual, then releases the DTM while the call that raised
    // the event is still running. The count taken right afterwards tells who held the DTM: 1 if
    // that call keeps it alive, 0 if it is already deleted.
    void ReleaseInside(const char* event)
    {
        frame.On(event,
                 [=, this]
                 {
                     frame.Accept(event);
                     frame.Release();
                     livingInside = hooks.livingDTMs;
                 });
    }

    // Stays -1 as long as the event has not come, so a missing event cannot pass for a deleted
    // DTM.
    long livingInside = -1;  // after that release
};
using Controls = Release;
}  // namespace

TEST_F(Controls, NotificationsReachAnotherApartmentInOrder)
{
    Create();
    const CRemoteControl control;
    const _bstr_t invokeId = frame.OpenControl(control.GetProxy(), {});

    std::vector<Update> expected;
    for (long number = 1; number <= 50; ++number)
    {
        Notify(number);
        expected.push_back({number, std::to_string(number)});
    }
    // The updates arrive on the control's own thread, so the test must wait for all 50 before it
    // compares them.
    EXPECT_TRUE(control->WaitForUpdates(expected.size()));
    EXPECT_EQ(control->TakeUpdates(), expected);
    frame.CloseControl(invokeId);
}

TEST_F(Controls, ControlHoldsTheDataSetUntilWhatItChangedIsSaved)
{
    Create();
    frame.SaveLate();
    const CRecordingControl::CPointer control;
    control->locksDataSet = true;
    const _bstr_t invokeId = frame.OpenControl(control, {});
    dtm->deviceData.SetValue(L"Changed data");
    dtm->LockPublishUnlockSequence();
    frame.CloseControl(invokeId);
    EXPECT_TRUE(frame.IsLocked());

    frame.Save();
    // One LockDataSet and one UnlockDataSet: the publishing sequence adds no lock of its own while
    // the control has the data set locked. The unlock comes last, after the late save, although
    // the control was closed before it.
    EXPECT_THAT(frame.TakeMethods(),
                ElementsAre("OnFunctionChanged", "LockDataSet", "SaveRequest", "OnApplicationClosed",
                            "OnFunctionChanged", "SaveRequest", "OnParameterChanged", "UnlockDataSet"));
}

TEST_F(Controls, ControlStaysRegisteredWhenItsLockIsRefused)
{
    Create();
    frame.Refuse("LockDataSet");
    const _bstr_t name = L"Control";

    // The refused lock makes the answer false, yet the control counts as open afterwards.
    EXPECT_FALSE(
        Ask(frame.GetDtm(), &IDTMBaseServices::RegisterActiveXControl, name, name, nullptr, VARIANT_TRUE));
    EXPECT_TRUE(dtm->GetUIManager().HasOpenControls());
}

TEST_F(Controls, ControlWithoutALockLeavesThatOfAnotherAlone)
{
    Create();
    const CRecordingControl::CPointer editor, viewer;
    editor->locksDataSet = true;
    viewer->locksDataSet = false;
    const _bstr_t editorId = frame.OpenControl(editor, {});

    // The viewer comes and goes while the editor is open. Had its closing given back a lock, the
    // editor's would be lost here.
    frame.CloseControl(frame.OpenControl(viewer, {}));
    EXPECT_TRUE(frame.IsLocked());
    frame.CloseControl(editorId);
    EXPECT_FALSE(frame.IsLocked());
}

TEST_F(Release, FrameIsToldOnlyAfterItsCallHasReturned)
{
    Create();
    EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToRelease));
    // The lock and the unlock happen within the call, while OnPreparedToRelease is still missing
    // from the records.
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("LockDataSet", "UnlockDataSet"));

    // The frame's references are gone now, but the DTM holds itself until it has told the frame.
    // Hence the count is 1 before the event and 0 after it.
    frame.Drop();
    EXPECT_EQ(hooks.livingDTMs, 1);
    EXPECT_TRUE(frame.WaitFor("OnPreparedToRelease"));
    EXPECT_EQ(hooks.livingDTMs, 0);
}

TEST_F(Release, LocksGoBackBeforeTheFrameIsTold)
{
    Create();
    frame.SaveLate();
    frame.On("UnlockDataSet",
             [&]
             {
                 // Limits the late save to an unlock that comes while the DTM is still Configured;
                 // an unlock further on in the release saves nothing.
                 if (dtm->GetState() == DtmState::Configured) frame.Save();
             });
    dtm->deviceData.SetValue(L"Changed data");
    Ask(frame.GetDtm(), &IDTMBaseServices::LockDataSet);
    Ask(frame.GetDtm(), &IDtm::PrepareToRelease);
    EXPECT_THAT(frame.TakeMethods(),
                ElementsAre("LockDataSet", "SaveRequest", "UnlockDataSet", "OnParameterChanged"));

    // The release is accepted but not yet announced. A lock taken in this gap must be returned
    // before OnPreparedToRelease, or the frame would be left with a locked data set.
    Ask(frame.GetDtm(), &IDTMBaseServices::LockDataSet);
    EXPECT_TRUE(frame.WaitFor("OnPreparedToRelease"));
    EXPECT_THAT(frame.TakeMethods(), ElementsAre("LockDataSet", "UnlockDataSet", "OnPreparedToRelease"));
}

// The test itself holds no reference, so that the DTM would end inside the event if its call did not hold it.
TEST_F(Release, FrameMayReleaseTheDTMInsideAnEvent)
{
    struct Case
    {
        const char* event;
        std::function<void()> cause;
    };
    const Bench::CParent parent;
    VARIANT_BOOL accepted;
    // The smart pointer is a temporary that ends with the return, so the raw pointer carries no
    // reference. The two other raw pointers below are obtained the same way.
    const auto uncounted = [&] { return Get<IDtmPtr>().GetInterfacePtr(); };
    const auto setParameters = [&](const _bstr_t& document)
    {
        IDtmParameter* const parameters = Get<IDtmParameterPtr>();
        parameters->SetParameters(nullptr, document, &accepted);
    };
    const auto change = [&] { setParameters(WriteParameters(L"Tag")); };
    const auto setLanguage = [&] { uncounted()->SetLanguage(1031, &accepted); };
    const auto invoke = [&]
    { uncounted()->InvokeFunctionRequest(nullptr, Bench::WriteFunctionCall(CommandFunction), &accepted); };
    const auto prepare = [&]
    {
        // Unsaved data makes the release itself ask for a save and an unlock, the two events
        // tested with this cause.
        dtm->deviceData.SetValue(L"Changed data");
        uncounted()->PrepareToRelease(&accepted);
    };
    const auto disconnect = [&]
    {
        frame.Connect(parent.GetCommunication());
        uncounted()->PrepareToReleaseCommunication(&accepted);
    };
    const auto openAndClose = [&]
    {
        IDTMBaseServices* const services = Get<IDTMBaseServicesPtr>();
        services->RegisterActiveXControl(nullptr, nullptr, nullptr, VARIANT_TRUE, &accepted);
        // When the release came with OnFunctionChanged, the DTM ended as the registration returned
        // and services points to nothing. When it waits for OnApplicationClosed, the DTM is still
        // there and this call raises the event.
        if (hooks.livingDTMs) services->UnregisterActiveXControl(nullptr, VARIANT_TRUE, &accepted);
    };
    // clang-format off
    const Case cases[] = {
        {"OnFunctionChanged",                setLanguage},
        {"OnFunctionChanged",                openAndClose},
        {"OnApplicationClosed",              openAndClose},
        {"OnInvokedFunctionFinished",        invoke},
        {"OnErrorMessage",                   [&] { setParameters(L"<Other/>"); }},
        {"SaveRequest",                      change},
        {"OnParameterChanged",               change},
        {"UnlockDataSet",                    change},
        {"SaveRequest",                      prepare},
        {"UnlockDataSet",                    prepare},
        {"OnPreparedToReleaseCommunication", disconnect},
    };
    // clang-format on
    for (const Case& c : cases)
    {
        // Traces the index, since event names occur more than once in the table.
        SCOPED_TRACE(&c - cases);
        Create();
        Fetch(frame.GetDtm(), &IDtm::GetFunctions, _bstr_t(OperationPhaseDocument));
        ReleaseInside(c.event);
        c.cause();

        // The running call holds the DTM during the event, and it is the last to do so: the DTM is
        // gone as soon as the cause returns, having told the frame exactly once.
        EXPECT_EQ(livingInside, 1);
        EXPECT_EQ(hooks.livingDTMs, 0);
        EXPECT_EQ(frame.GetCalls("OnPreparedToRelease").size(), 1u);
    }
}

// The frame shows a dialog before it gives the lock, and the user closes the project meanwhile.
TEST_F(Release, ParametersAreNotTakenByADTMThatWasReleasedWhileItAskedForTheLock)
{
    for (const bool waitsForTheEnd : {false, true})
    {
        SCOPED_TRACE(waitsForTheEnd);
        Create();
        // Keeps the DTM alive through frame.Release(), so that SetParameters can come back to it
        // after the event.
        const IDtmPtr held = frame.GetDtm();
        frame.On("LockDataSet",
                 [&]
                 {
                     frame.Accept("LockDataSet");
                     EXPECT_TRUE(Ask(held, &IDtm::PrepareToRelease));
                     if (waitsForTheEnd) frame.Release();
                 });

        EXPECT_FALSE(Ask(held, &IDtmParameter::SetParameters, nullptr, WriteParameters(L"Tag")));
        // SetParameterDocument is absent, so the device DTM was not handed the document although
        // the frame gave the lock.
        EXPECT_THAT(hooks.Take(), ElementsAre("PrepareToRelease"));
        frame.Close();
        // The bool compares as 0 or 1: no breach if the DTM could still return the lock, one if
        // the frame had already let it go.
        EXPECT_EQ(frame.TakeBreaches().size(), waitsForTheEnd) << "the lock that it has given to nobody";
    }
}

// The device DTM is deleted while the thread is still inside its call.
TEST_F(Release, FrameMayReleaseTheDTMInsideACallOfAnotherThread)
{
    struct Case
    {
        const char* event;
        DtmState state;
        std::function<void()> cause;
    };
    // Raises the lock, the save request and the unlock in one call, so three cases can share it.
    const auto save = [&]
    {
        dtm->deviceData.SetValue(L"Changed data");
        dtm->LockPublishUnlockSequence();
    };
    using enum DtmState;
    // clang-format off
    const Case cases[] = {
        {"OnOnlineStateChanged",             Online,           [&] { dtm->SetState(CommunicationSet, false, {}); }},
        {"OnPreparedToReleaseCommunication", CommunicationSet, [&] { dtm->SignalPreparedToReleaseCommunication(); }},
        {"OnProgress",                       CommunicationSet, [&] { dtm->SignalProgress({}, 100, false); }},
        {"UserDialog",                       CommunicationSet, [&] { dtm->UserDialog(L"<Question/>"); }},
        {"LockDataSet",                      CommunicationSet, save},
        {"SaveRequest",                      CommunicationSet, save},
        {"UnlockDataSet",                    CommunicationSet, save},
    };
    // clang-format on
    const Bench::CParent parent;
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.event);
        Create();
        frame.Connect(parent.GetCommunication());
        // Done before ReleaseInside, so that reaching the starting state cannot set off the
        // release. The first case starts Online because its event comes from leaving that state.
        dtm->SetState(c.state, true, {});
        dtm->RegisterLibraryNotification(LibraryStateChanged, CDTMBaseImpl::LibraryNotificationOn);
        ReleaseInside(c.event);
        COtherApartment(c.cause).Join();

        // Unlike in the test with events on the frame's own thread, the call does not keep the
        // device DTM: it is deleted while the other thread is still inside.
        EXPECT_EQ(livingInside, 0);
        EXPECT_EQ(frame.TakeMethods().back(), "OnPreparedToRelease");
        EXPECT_EQ(TakeLog(), "");
        frame.Close();
        // A lock granted after the end has nobody to return it, which makes one breach; the other
        // events leave none. The string_view makes this a comparison of texts and not of
        // addresses.
        EXPECT_EQ(frame.TakeBreaches().size(), std::string_view(c.event) == "LockDataSet");
    }
}

// It may close a control from there, which would ask about its open edits.
TEST_F(Release, FrameIsAskedNothingInsideTheLastEvent)
{
    Create();
    const auto ask = [&]
    {
        dtm->UserDialog(L"<Question/>");
        dtm->SignalError(L"Too late");
    };
    // Both calls are made while the last event is running. If either got through, it would stand
    // behind OnPreparedToRelease in the records.
    frame.On("OnPreparedToRelease", ask);
    frame.Release();
    EXPECT_EQ(frame.TakeMethods().back(), "OnPreparedToRelease");
}

TEST_F(Release, ThreadThatComesTooLateSendsNothing)
{
    Create();
    // This reference outlives the DTM. The signal before End() proves that the path works, so the
    // later silence is due to the end alone.
    std::shared_ptr<IDTMNotification> notification = dtm->ShareNotification();
    notification->SignalFunctionChanged();
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("OnFunctionChanged"));
    End();

    // The exchange moves the reference into a temporary, so it is also given up on the other
    // thread.
    COtherApartment([&] { std::exchange(notification, {})->SignalPreparedToReleaseCommunication(); }).Join();
    EXPECT_THAT(frame.TakeCalls(), testing::IsEmpty());
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Release, DTMWhoseDecouplerHasNoWindowTellsTheFrameAtOnce)
{
    const HHOOK noWindows = SetWindowsHookExW(WH_CBT, RefuseWindows, nullptr, GetCurrentThreadId());
    ASSERT_TRUE(noWindows);
    const HRESULT result = Make();
    // Removed before the result is checked, as a failing ASSERT would leave the test with the hook
    // still in place.
    UnhookWindowsHookEx(noWindows);
    ASSERT_EQ(result, S_OK);
    // Repeats by hand what Create() does after Make(), because Create() would make a new DTM with
    // a window.
    frame.Create(frame.GetDtm());
    frame.Save();
    frame.TakeCalls();

    EXPECT_TRUE(dtm->CloseActiveXRequest(L"Control", true));
    EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToRelease));
    // No message is pumped, so OnPreparedToRelease must have come from inside PrepareToRelease.
    EXPECT_THAT(frame.TakeMethods(), ElementsAre("CloseActiveXControlRequest", "LockDataSet", "UnlockDataSet",
                                                 "OnPreparedToRelease"));
    frame.Drop();
    EXPECT_EQ(hooks.livingDTMs, 0);
}

TEST_F(Release, DTMWithoutADecouplerTellsTheFrameOnceThoughAskedAgainFromInside)
{
    CDTMBase base;
    ASSERT_TRUE(base.Initialize(nullptr, nullptr));
    VARIANT_BOOL accepted;
    base._PersistInitNew();
    base._Environment(frame.GetSystemTag(), frame.GetContainer(), &accepted);
    // The open control is what makes the release send CloseActiveXControlRequest, and so gives the
    // frame its chance to ask again from inside.
    base._RegisterActiveXControl(nullptr, nullptr, nullptr, VARIANT_FALSE, &accepted);
    frame.On("CloseActiveXControlRequest", [&] { base._PrepareToRelease(&accepted); });

    base._PrepareToRelease(&accepted);
    EXPECT_EQ(frame.GetCalls("OnPreparedToRelease").size(), 1u);
    base.Terminate();
}

TEST_F(Release, EndLetsGoOfACommunicationThatWasNotTakenBack)
{
    const Bench::CParent parent;
    Create();
    // Holding the implementation lets the test look into it after End() has removed the DTM around
    // it.
    const auto impl = std::dynamic_pointer_cast<CDTMBaseImpl>(dtm->ShareNotification());
    EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::SetCommunication, parent.GetCommunication()));

    End();
    EXPECT_FALSE(impl->GetCommunication());
}

TEST_F(Release, ReturnsWhileAControlIsInTheMiddleOfANotification)
{
    Create();
    // Declared before the control, whose destructor waits for a thread that may still be reading
    // this flag.
    std::atomic<bool> released = false;
    const CRemoteControl control([&] { WaitUntil([&] { return released.load(); }); });
    frame.OpenControl(control.GetProxy(), {});
    Notify(1);
    Notify(2);
    // Makes sure that the control is blocked in update 1, with update 2 still to come, before the
    // release starts.
    EXPECT_TRUE(control->WaitForUpdates(1));

    frame.Release();
    WaitUntil([&] { return !hooks.livingDTMs; });
    // Set after the DTM has gone, which proves that the release does not wait for the control.
    // Update 2 is dropped.
    released = true;
    EXPECT_THAT(control->TakeUpdates(), ElementsAre(Update{1, "1"}));
}

TEST_F(Release, ReturnsFromInsideANotification)
{
    Create();
    const CRecordingControl::CPointer control;
    control->locksDataSet = true;
    // The release starts within update 1, so update 2 must not reach the control, which has to be
    // closed all the same.
    control->onUpdate = [&](const Update&) { frame.Release(); };
    frame.OpenControl(control, {});
    Notify(1);
    Notify(2);

    WaitUntil([&] { return !hooks.livingDTMs; });
    EXPECT_THAT(control->TakeUpdates(), ElementsAre(Update{1, "1"}));
    EXPECT_FALSE(control->IsOpen());
}

TEST_F(Release, ReturnsFromInsideAControlsCloseRequest)
{
    Create();
    const _bstr_t invokeId = frame.OpenControl(CRecordingControl::CPointer(), {});
    ReleaseInside("CloseActiveXControlRequest");

    // The call still answers S_OK though the DTM is released within it, and the closing is
    // reported once.
    EXPECT_EQ(Get<IDTMBaseServicesPtr>()->CloseRequest(invokeId), S_OK);
    WaitUntil([&] { return !hooks.livingDTMs; });
    EXPECT_EQ(frame.GetCalls("OnApplicationClosed").size(), 1u);
}

TEST_F(Release, ControlThatTheFrameLeavesOpenDoesNotKeepTheDTMForEver)
{
    Create();
    // The frame declines to close the control, so the release must finish with it still open.
    frame.Refuse("CloseActiveXControlRequest");
    frame.OpenControl(CRecordingControl::CPointer(), {});

    frame.Release();
    EXPECT_EQ(hooks.livingDTMs, 0);
}
