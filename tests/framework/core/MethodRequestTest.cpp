/*
 * Runs a procedure of the device model from its start to its end, and disturbs it on the way with
 * cancels, lost connections, exchanged devices and mode changes. StartProcedure hands it to the
 * worker, which checks the device and sends a page; PressFirstButton answers that page, and Cancel
 * ends the procedure. What happened is read from the updates to the user interface, the writes
 * that reached the positioner and the error messages of the frame. Taking any of these records
 * empties it, so the order of the takes matters.
 */
#include "DeviceModel/methods/MethodBase.h"
#include "DeviceModel/parameters/Operations.h"
#include "DtmSpecific/ids/MethodIds.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/framework/core/OnlineTest.h"

using namespace testing;

namespace
{
constexpr wchar_t OutOfService[] = L"1";
// In the positioner's record of writes this is hexadecimal: 16 appears as 10, and OutOfService as
// 01.
constexpr wchar_t Automatic[] = L"16";

class MethodRequest : public COnlineTest
{
protected:
    // Without a name the cancel isn't limited to the procedures of one user interface.
    void Cancel() { EXPECT_TRUE(Ask(frame.GetDtm(), &IMethodInteraction::CancelMethod, _bstr_t())); }
    void PressFirstButton(const std::string& text)
    {
        const IXMLDOMDocument2Ptr page = LoadXml(text.c_str());
        // The answer is the page itself, with the tag of its first button entered as the one
        // clicked.
        CXMLUtilities::SetNodeValue(page, L"//Response/@clicked",
                                    CXMLUtilities::GetNodeValue(page, L"//FdtButtonControl/@tag", true));
        EXPECT_TRUE(Ask(frame.GetDtm(), &IMethodInteraction::SetMethodResponse, GetXml(page)));
    }
    // Pages and ends share one list, so a page that nobody expects breaks a comparison with the
    // lone "5001" of an end.
    std::vector<std::string> TakePagesAndEnds()
    {
        return TakeUpdatesOf({UINotifyMethodPage, UINotifyMethodFinished});
    }
};

TEST_F(MethodRequest, ChecksTheDeviceAndRunsWithTheAnswersOfTheUser)
{
    ASSERT_TRUE(StartProcedure());
    const std::string page = WaitForUpdate(UINotifyMethodPage);
    // Nobody asked for an upload here; the start itself led to the check of the device. Up to the
    // answer nothing may be written.
    EXPECT_TRUE(IsConsistent());
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());

    PressFirstButton(page);
    WaitUntil([&] { return !positioner.TakeWrites().empty(); });
    Cancel();
    WaitForUpdate(UINotifyMethodFinished);
}

TEST_F(MethodRequest, GoesOnAfterALostConnectionOnlyWithTheSameDevice)
{
    for (const bool isExchanged : {false, true})
    {
        SCOPED_TRACE(isExchanged);
        ASSERT_TRUE(StartProcedure());
        const std::string page = WaitForUpdate(UINotifyMethodPage);
        LoseIdleConnection();
        if (isExchanged) ExchangeDevice();

        // Registered before the button is pressed, since the connection comes back while the
        // worker handles the answer.
        Once("OnOnlineStateChanged", [&] { Cancel(); });  // it takes effect after the write
        PressFirstButton(page);
        WaitForWorker();
        // With the same device the write arrives, with another one there is none.
        EXPECT_EQ(positioner.TakeWrites().empty(), isExchanged);
        // Otherwise the next round could take a page of this one for its own.
        TakeUpdates();
    }
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), Not(IsEmpty()));
}

// The user interface waits for an end, so each case must send exactly one: an unknown name and a
// wrong device are accepted and end in the worker, while a start without a connection is refused
// at once.
TEST_F(MethodRequest, EndsWithoutAPageWhereItCannotRun)
{
    EXPECT_TRUE(StartProcedure(L"no_such_method"));
    WaitForWorker();
    EXPECT_THAT(TakePagesAndEnds(), ElementsAre("5001"));

    frame.Disconnect();
    TakeUpdates();
    EXPECT_FALSE(StartProcedure());
    EXPECT_THAT(TakePagesAndEnds(), ElementsAre("5001"));

    Connect();
    parent.Inject("WrongDevice");
    GoOnline();
    TakeUpdates();
    EXPECT_TRUE(StartProcedure());
    WaitForWorker();
    EXPECT_THAT(TakePagesAndEnds(), ElementsAre("5001"));
}

TEST_F(MethodRequest, IsNotLeftBehindWhenTheConnectionIsClosedBeforeIt)
{
    parent.Inject("WrongDevice");
    Once("UserDialog",  // the right device is back, and another user interface opens
         [&]
         {
             EXPECT_TRUE(StartProcedure());
             parent.ClearFaults();
             _variant_t isNeeded;
             // The call alone matters here; its answer isn't looked at.
             IDTMBaseServicesPtr(frame.GetDtm())->GetItem(_bstr_t(L"IsIdentityCheckNeeded"), &isNeeded);
         });
    Request(Type::ConsistencyUpload);
    WaitForWorker();
    // Each also holds for an empty list, so the number of ends is left open and only a page is an
    // error.
    EXPECT_THAT(TakePagesAndEnds(), Each("5001")) << "nobody would see a page";
}

TEST_F(MethodRequest, IsCancelledInTheQueue)
{
    WhileWorkerWaits(
        [&]
        {
            EXPECT_TRUE(StartProcedure());
            Cancel();
            // The end comes while the worker is still held, so it is the cancel that sends it.
            // Later the worker must neither send a second one nor ask the device for anything.
            EXPECT_THAT(TakePagesAndEnds(), ElementsAre("5001"));
        });
    WaitForWorker();
    EXPECT_THAT(TakePagesAndEnds(), IsEmpty());
    EXPECT_THAT(parent.TakeServices(), IsEmpty());
}

TEST_F(MethodRequest, IsCancelledWhileTheDeviceIsChecked)
{
    Once("OnProgress", [&] { Cancel(); });
    EXPECT_TRUE(StartProcedure());
    WaitForWorker();
    EXPECT_THAT(TakePagesAndEnds(), ElementsAre("5001"));
}

TEST_F(MethodRequest, MissesNoCancel)
{
    GoOnline();
    // Round 0 cancels at once and round 39 after 39 yields, so the cancel hits the worker at ever
    // later points of the start. Waiting for the worker keeps the rounds apart.
    for (int round = 0; round < 40 && !HasFailure(); ++round)
    {
        EXPECT_TRUE(StartProcedure());
        for (int turn = 0; turn < round; ++turn)
            SwitchToThread();  // the worker gets a little further each time
        Cancel();
        WaitForWorker();
        // A page may have come before the cancel or not, but there is one end, neither lost nor
        // doubled.
        EXPECT_THAT(TakePagesAndEnds(), Contains("5001").Times(1));
    }
}

TEST_F(MethodRequest, LetsNoModeWaitForItsEnd)
{
    constexpr long Mode = Ids::AOTB::MODE_BLK_TARGET2;
    // Changes the online data set only; the request that follows is what would write it.
    const auto enter = [&]
    {
        Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, long{UIModeOnline}, Mode,
              _bstr_t(OutOfService));
    };
    const auto confirm = [&] { return Request(Type::ConfirmMode, OutOfService); };
    const auto write = [&]
    {
        enter();
        return Request(Type::WriteItem, std::to_string(Mode).c_str());
    };
    const auto queueWrite = [&]
    {
        enter();
        return Ask(frame.GetDtm(), &IParameterAccess::QueueParameterWrite, long{UIModeOnline},
                   _bstr_t(L"another"), Mode, VARIANT_FALSE);
    };
    GoOnline();
    ASSERT_TRUE(StartProcedure());
    WaitForUpdate(UINotifyMethodPage);
    // Three ways to choose a mode: confirmed at once, written as an item, and queued by another
    // user interface. While the procedure runs, each is refused with one message.
    for (const std::function<bool()>& choose : {std::function<bool()>(confirm), {write}, {queueWrite}})
    {
        frame.TakeCalls();
        EXPECT_FALSE(choose());
        EXPECT_THAT(frame.GetCalls("OnErrorMessage"), SizeIs(1));
        // The entered mode must be gone again, or the user would see one that the device never
        // got.
        EXPECT_EQ(Text(Item(OnlineDataSet, Mode).GetEngineeringValue()), Text(Automatic));
    }
    Cancel();
    WaitForWorker();
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

// While the procedure only waits for its turn, it can still be cancelled.
TEST_F(MethodRequest, DropsOnlyTheModeThatWasChosenSinceItsStart)
{
    GoOnline();
    for (const bool begins : {false, true})
    {
        SCOPED_TRACE(begins);
        frame.TakeCalls();
        // The worker finds a mode, the procedure and a second mode in this order. If the procedure
        // begins, it drops the mode behind it; if it is cancelled in the queue, both are written.
        const auto order = [&]
        {
            EXPECT_TRUE(Request(Type::ConfirmMode, OutOfService));
            EXPECT_TRUE(StartProcedure());
            EXPECT_TRUE(Request(Type::ConfirmMode, Automatic));
            if (!begins) Cancel();
        };
        WhileWorkerWaits(order);
        if (begins)
        {
            WaitForUpdate(UINotifyMethodPage);
            Cancel();
        }
        std::vector<std::string> writes = {"1105.1 01"};
        if (!begins) writes.push_back("1105.1 10");
        // One transaction ends for each write: one if the procedure begins, two if not.
        EXPECT_TRUE(frame.WaitFor("OnEndTransaction", writes.size()));
        WaitForWorker();
        EXPECT_EQ(positioner.TakeWrites(), writes);
        // The bool serves as the count: one message for the dropped mode, none if nothing was
        // dropped.
        EXPECT_THAT(frame.GetCalls("OnErrorMessage"), SizeIs(begins));
    }
}

TEST_F(MethodRequest, DoesNotBeginWhenTheFrameLetsGoInsideTheMessageBefore)
{
    GoOnline();
    TakeUpdates();
    // The mode queued behind the procedure causes a message before it begins, and the frame
    // releases the communication from inside that call.
    Once("OnErrorMessage", [&] { EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToReleaseCommunication)); });
    WhileWorkerWaits(
        [&]
        {
            EXPECT_TRUE(StartProcedure());
            EXPECT_TRUE(Request(Type::ConfirmMode, OutOfService));
        });
    EXPECT_TRUE(frame.WaitFor("OnPreparedToReleaseCommunication"));
    EXPECT_THAT(TakePagesAndEnds(), Each("5001"));
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), SizeIs(1)) << "nothing was broken off";
}

TEST_F(MethodRequest, KeepsTheCommunicationWhileItHasSomethingToPutBack)
{
    ASSERT_TRUE(StartProcedure());
    WaitForUpdate(UINotifyMethodPage);
    IOperations& operations = core->GetDeviceModel().GetOperations();
    IMethod& action = *operations.GetMethod(MethodIds::DiagnosticsTagWritten);
    // With an abort method the procedure has work left for its end, so the connection can't be
    // given up yet. The cast throws if the procedure is no CMethodBase.
    dynamic_cast<CMethodBase&>(*operations.GetMethodByName(Procedure)).AddAbortMethod(action);

    EXPECT_FALSE(Ask(frame.GetDtm(), &IDtm::PrepareToReleaseCommunication));
    // An assertion, because the next line reads the first element.
    ASSERT_EQ(frame.GetCalls("OnErrorMessage").size(), 1u);
    EXPECT_THAT(frame.GetCalls("OnErrorMessage")[0].ToString(), HasSubstr("A procedure is running"));
    Cancel();
    WaitForWorker();
}
}  // namespace
