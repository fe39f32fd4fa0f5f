/*
 * Checks how a DTM gives back its communication and then itself, also at awkward moments: while
 * its worker waits, inside its own events and dialogs, and when no thread can be started. A test
 * plays the frame, which asks the DTM to prepare, waits for the event and then releases; some
 * tests leave out the waiting or the preparing on purpose. The fixture's TearDown closes what is
 * still open and waits until the DTM's destructor has run and no watched thread is left, so a test
 * covers the end of the DTM besides its own expectations.
 */
#include "tests/framework/core/OnlineTest.h"
#include "tests/framework/core/ThreadWatch.h"

using namespace testing;

namespace
{
// Each test ends with the DTM destroyed and all its threads gone.
class Release : public COnlineTest
{
protected:
    // Tells its destruction through a flag in the fixture, because the object itself can no longer
    // be asked then.
    class CWatchedCore : public COpenCore
    {
    public:
        // The assignment yields the fixture's flag, so one expression both sets it to true and
        // binds the reference to it.
        explicit CWatchedCore(bool& isAlive) : m_isAlive(isAlive = true) {}
        ~CWatchedCore() override { m_isAlive = false; }

    private:
        bool& m_isAlive;
    };

    void SetUp() override
    {
        CWatchedCore* const object = new CWatchedCore(m_isAlive);
        // Takes over the reference without adding one. When SetUp returns, this pointer no longer
        // keeps the DTM alive.
        const IUnknownPtr own(object->GetOwnUnknown(), false);
        ASSERT_EQ(object->FinalConstruct(), S_OK);
        // Points into the DTM without holding it, so core must not be used once the DTM is
        // destroyed.
        core = &object->GetCore();
        frame.Create(IDtmPtr(own));
    }

    void TearDown() override
    {
        if (control->IsOpen()) Ask(control, &IDtmActiveXControl::PrepareToRelease);
        frame.Close();
        // Both conditions are needed: a thread can still be on its way out when the object is
        // gone, and the object can outlive its threads.
        WaitUntil([&] { return !m_isAlive && !threads.CountRunning(); });
    }

    // Checks only that the DTM agrees. That it is ready comes as an event, for which
    // WaitForPrepared waits.
    void PrepareDisconnect() { EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToReleaseCommunication)); }
    void WaitForPrepared() { EXPECT_TRUE(frame.WaitFor("OnPreparedToReleaseCommunication")); }

    // As a frame that waits for no event.
    void ReleaseAndDrop()
    {
        // A DTM that is only configured has no communication to give back, so the short circuit
        // leaves out the call.
        EXPECT_TRUE(core->GetState() == DtmState::Configured ||
                    Ask(frame.GetDtm(), &IDtm::ReleaseCommunication));
        EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToRelease));
        frame.Drop();
        Bench::DispatchMessages();
    }
    void ExpectGoodbye()
    {
        EXPECT_TRUE(frame.WaitFor("OnPreparedToRelease"));
        // Waits for the threads before reading the record, so that a late call from one of them
        // would stand behind OnPreparedToRelease and fail the check.
        WaitUntil([&] { return !threads.CountRunning(); });
        EXPECT_EQ(frame.TakeMethods().back(), "OnPreparedToRelease");
    }

    CThreadWatch threads;

private:
    bool m_isAlive = false;
};

TEST_F(Release, LeavesAConfiguredDTMWithoutAThread)
{
    EXPECT_EQ(threads.CountStarted(), 0u);
    for (int round = 0; round < 2; ++round)
    {
        Connect();
        GoOnline();
        EXPECT_TRUE(IsConsistent());
        EXPECT_GT(threads.CountRunning(), 0u);
        frame.TakeCalls();
        parent.TakeServices();

        PrepareDisconnect();
        WaitForPrepared();
        const std::vector<std::string> calls = frame.TakeCalls();
        // Ends the test before the index below can wrap around: size() is unsigned, and
        // subtracting 2 from 0 or 1 gives a huge number.
        ASSERT_GE(calls.size(), 3u);
        EXPECT_THAT(calls, Contains("OnOnlineStateChanged(false)"));
        EXPECT_EQ(calls[calls.size() - 2], "OnProgress(Disconnecting from the device, 100, false)");
        EXPECT_THAT(parent.TakeServices(), AllOf(Contains("Disconnect"), Not(Contains("Abort"))));

        frame.Disconnect();
        WaitUntil([&] { return !threads.CountRunning(); });
    }
}

TEST_F(Release, DropsWhatWaitsAndTakesNoMoreUntilTheCommunicationIsGone)
{
    OpenControl();
    Connect();
    // The first upload is accepted and still queued when the release is asked for, so it has to be
    // dropped; the same request afterwards is refused.
    WhileWorkerWaits(
        [&]
        {
            EXPECT_TRUE(Request(Type::ConsistencyUpload));
            PrepareDisconnect();
            PrepareDisconnect();
            EXPECT_FALSE(Request(Type::ConsistencyUpload));
        });
    WaitForPrepared();
    const size_t started = threads.CountStarted();
    EXPECT_FALSE(Request(Type::ConsistencyUpload));
    // Two requests made before the end share one event.
    EXPECT_EQ(frame.GetCalls("OnPreparedToReleaseCommunication").size(), 1u);
    PrepareDisconnect();
    EXPECT_EQ(frame.GetCalls("OnPreparedToReleaseCommunication").size(), 2u) << "who asks again waits again";
    EXPECT_EQ(threads.CountStarted(), started);
    EXPECT_THAT(parent.TakeServices(), IsEmpty());

    frame.Disconnect();
    EXPECT_TRUE(Request(Type::AuditEvent));
}

TEST_F(Release, CancelsAConsistencyUploadButNotTheNextOne)
{
    OpenControl();
    Connect();
    Once("OnProgress",
         [&]
         {
             // Slows the reads so that the upload is still under way when it is canceled.
             parent.Inject("SlowBus=500 FmsRead");
             PrepareDisconnect();
         });
    Request(Type::ConsistencyUpload);
    WaitForPrepared();
    frame.Disconnect();
    EXPECT_THAT(TakeUpdatesOf({UINotifyConsistencyFinished}), ElementsAre("142 canceled"));

    parent.ClearFaults();
    Connect();
    GoOnline();
    // The cancellation must not stick: the next upload has to run to its end.
    EXPECT_THAT(TakeUpdatesOf({UINotifyConsistencyFinished}), ElementsAre("142 success"));
}

TEST_F(Release, CancelsAMethodThatWaitsOrIsAboutToStart)
{
    OpenControl();
    // Each round disconnects at another moment: round 0 when the method waits at its page, round 1
    // right after the start, round 2 after giving up the processor once.
    for (int round = 0; round < 3 && !HasFailure(); ++round)
    {
        Connect();
        GoOnline();
        EXPECT_TRUE(StartProcedure());
        if (!round) WaitForUpdate(UINotifyMethodPage);
        for (int turn = 1; turn < round; ++turn) SwitchToThread();
        frame.Disconnect();
        EXPECT_THAT(TakeUpdatesOf({UINotifyMethodFinished}), SizeIs(2)) << "of the method and the connection";
    }
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(Release, CancelsAMethodAlsoWhenTheFrameHasNotPreparedIt)
{
    OpenControl();
    Connect();
    EXPECT_TRUE(StartProcedure());
    WaitForUpdate(UINotifyMethodPage);

    LoseIdleConnection();  // the frame can take its communication back at once then
    // Nothing has been prepared here, so ReleaseCommunication itself meets the waiting method.
    ReleaseAndDrop();
    ExpectGoodbye();
}

TEST_F(Release, ShowsNoDialogAnyMore)
{
    Connect();
    parent.Inject("WrongDevice");
    Once("OnOnlineStateChanged", [&] { PrepareDisconnect(); });
    Request(Type::ConsistencyUpload);
    WaitForPrepared();
    EXPECT_THAT(frame.GetCalls("UserDialog"), IsEmpty());
}

TEST_F(Release, MayBeFinishedInsideItsOwnEvent)
{
    Connect();
    GoOnline();
    Once("OnPreparedToReleaseCommunication",
         [&]
         {
             frame.Release();
             // The goodbye must already have come when Release returns, although the outer event
             // has not returned yet.
             EXPECT_EQ(frame.GetCalls("OnPreparedToRelease").size(), 1u);
         });
    PrepareDisconnect();
    ExpectGoodbye();
}

TEST_F(Release, MayBeAskedForInsideTheDialogOfTheWorker)
{
    Connect();
    parent.Inject("Refuse Connect");
    Once("UserDialog",
         [&]
         {
             PrepareDisconnect();
             ReleaseAndDrop();
             EXPECT_THAT(frame.GetCalls("OnPreparedToRelease"), IsEmpty())
                 << "the worker still needs the DTM";
         });
    Request(Type::ConsistencyUpload);
    ExpectGoodbye();
}

TEST_F(Release, MayBeAskedForInsideTheDialogOfAPrint)
{
    Once("UserDialog", [&] { ReleaseAndDrop(); });  // there is no device
    Fetch(frame.GetDtm(), &IDtmDocumentation::GetDocumentation, Bench::WriteFunctionCall(3));
    ExpectGoodbye();
}

TEST_F(Release, MayBeAskedForWhileTheProviderHoldsItsLock)
{
    Connect();
    GoOnline();
    Once("OnOnlineStateChanged", [&] { ReleaseAndDrop(); });
    parent.Inject("ParentAborts", 1);
    Request(Type::FMSStatus, L"FB_VFD");
    ExpectGoodbye();
}

TEST_F(Release, MayBeAskedForBeforeTheCommunicationIsSetUp)
{
    // Set before Connect, so that the request can come while the connection is still being made.
    Once("OnFunctionChanged", [&] { PrepareDisconnect(); });
    Connect();
    WaitForPrepared();
    frame.Disconnect();
    WaitUntil([&] { return !threads.CountRunning(); });
}

TEST_F(Release, EndsBeforeTheNextCommunicationBegins)
{
    for (int round = 0; round < 3; ++round)
    {
        Connect();
        PrepareDisconnect();
        // Does not wait for the event, so the next Connect can meet the former communication
        // before it has ended.
        EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::ReleaseCommunication));
    }
    Connect();
    GoOnline();
    EXPECT_TRUE(IsConsistent());

    WaitUntil([&] { return frame.GetCalls("OnPreparedToReleaseCommunication").size() == 3; });
    PrepareDisconnect();
    // The events of the three rounds are still in the record, so this one is the fourth.
    EXPECT_TRUE(frame.WaitFor("OnPreparedToReleaseCommunication", 4));
}

TEST_F(Release, IsRefusedWithoutAThreadAndCanBeAskedForAgain)
{
    Connect();
    threads.refuses = true;
    // The preparation needs a thread. Without one it is refused at once, and the communication
    // stays usable, as the steps below show.
    EXPECT_FALSE(Ask(frame.GetDtm(), &IDtm::PrepareToReleaseCommunication));
    threads.refuses = false;
    GoOnline();
    EXPECT_TRUE(IsConsistent());
    frame.Disconnect();

    WaitForWorker();  // starts it again
    threads.refuses = true;
    // Threads stay refused until the test ends, so TearDown checks that the DTM is destroyed even
    // then.
    frame.Release();
}
}  // namespace
