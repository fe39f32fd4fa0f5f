/*
 * Sends signals through CFrameNotification to a recording frame and checks which calls arrive, in
 * which order and with what in the log. The Signals table pairs each signal with the call it must
 * cause, and several tests run through it whole, from the test's own thread, from another
 * apartment, or with a failing or incomplete frame. The remaining tests deal with the frame's
 * answers, publishing after a transfer, and documents that are checked or replaced before sending.
 */
#include "framework/dtm/FrameNotification.h"

#include <gmock/gmock.h>

#include "framework/dtm/Persistence.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "tests/framework/dtm/FramedDTM.h"
#include "tests/framework/dtm/OtherApartment.h"
#include "tests/support/Failure.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/RecordingSink.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
constexpr long PrintableFunction = 3;
constexpr char TopologyScan[] =
    "<TopologyScan xmlns='x-schema:DTMTopologyScanSchema.xml'><Node/></TopologyScan>";

// Used as a StrictMock, so a call without an expectation fails the test. That is how the tests
// notice a publication after an unsuccessful transfer.
class CMockPublisher : public IDataSetPublisher
{
public:
    MOCK_METHOD(void, SetDirty, (), (override));
    MOCK_METHOD(void, SetChanged, (), (override));
    MOCK_METHOD(void, Publish, (bool requestSave, bool force), (override));
};

// Passed to the notification as the source of print documents. A checked request for any function
// but 3 throws, whereas an unchecked one always gives a text: 200 becomes "call 200" without the
// check and an exception with it.
_bstr_t GetPrintCall(long functionId, bool checkPrintable)
{
    if (checkPrintable && functionId != PrintableFunction)
        throw CBaseException("GetPrintCall", ErrorFrameCall, L"not printable");
    return L"call " + CConversions::long_to_bstr(functionId);
}

struct Signal
{
    // A plain function pointer suffices because the lambdas in the table capture nothing.
    void (*send)(IDTMNotification&);
    // The call as the frame records it, arguments included.
    std::string call;
    // False where a failure of the frame's method leaves no trace in the log.
    bool logsFailure = true;
};

// clang-format off
const Signal Signals[] = {
    {[](auto& n) { n.SignalParameterChanged(); },               "OnParameterChanged()"},
    {[](auto& n) { n.SignalSaveRequest(); },                    "SaveRequest"},
    {[](auto& n) { n.SignalFunctionChanged(); },                "OnFunctionChanged"},
    {[](auto& n) { n.SignalFunctionFinished(L"id", true); },    "OnInvokedFunctionFinished(id, true)"},
    {[](auto& n) { n.SingalApplicationClosed(L"id"); },         "OnApplicationClosed(id)"},
    {[](auto& n) { n.SignalError(L"Stuck"); },                  "OnErrorMessage(Stuck)"},
    {[](auto& n) { n.SignalOnlineStateChanged(true); },         "OnOnlineStateChanged(true)"},
    {[](auto& n) { n.SignalPreparedToReleaseCommunication(); }, "OnPreparedToReleaseCommunication"},
    {[](auto& n) { n.SignalProgress(L"Reading", 40, true); },   "OnProgress(Reading, 40, true)"},
    {[](auto& n) { n.SignalProgress(L"Reading", 100, false); }, "OnProgress(Reading, 100, false)"},
    {[](auto& n) { n.SignalUploadFinished(L"id", false); },     "OnUploadFinished(id, false)"},
    {[](auto& n) { n.SignalDownloadFinished(L"id", false); },   "OnDownloadFinished(id, false)"},
    {[](auto& n) { n.SignalPrint(PrintableFunction, true); },   "OnPrint(call 3)"},
    {[](auto& n) { n.SignalPrint(200, false); },                "OnPrint(call 200)"},
    {[](auto& n) { n.SignalScanResponse(L"id", TopologyScan); },
                                                  "OnScanResponse(id, " + std::string(TopologyScan) + ")"},
    {[](auto& n) { n.SignalAuditTrailTransaction(true); },      "OnStartTransaction"},
    {[](auto& n) { n.SignalAuditTrailEvent(L"<FDT/>"); },       "OnAuditTrailEvent(<FDT/>)", false},
    {[](auto& n) { n.SignalAuditTrailTransaction(false); },     "OnEndTransaction"},
    {[](auto& n) { n.OpenExplorerViewA(L"a", L"b"); },          "OpenViewA(a, b)", false},
    {[](auto& n) { n.OpenExplorerViewB(L"a", L"b"); },          "OpenViewB(a, b)", false},
    {[](auto& n) { n.OpenExplorerViewC(L"a", L"b"); },          "OpenViewC(a, b)", false},
    {[](auto& n) { n.SignalPreparedToRelease(); },              "OnPreparedToRelease"},
};
// clang-format on

class FrameNotification : public testing::Test
{
protected:
    // Runs after the members are built, so entries written during their construction do not count
    // either.
    void SetUp() override { log.Take(); }

    void SendAll()
    {
        for (const Signal& signal : Signals) signal.send(notification);
    }

    static std::vector<std::string> GetAllCalls()
    {
        std::vector<std::string> calls;
        for (const Signal& signal : Signals) calls.push_back(signal.call);
        return calls;
    }

    CProcessLog& log = CProcessLog::Get();
    CFramedDTM dtm;
    CStrictFrame& frame = dtm.frame;
    testing::StrictMock<CMockPublisher> publisher;
    CRecordingSink controls;
    // Stands last because it is given the DTM, the publisher and the sink; it is built after them
    // and destroyed before them.
    CFrameNotification notification{dtm, dtm, publisher, controls, GetPrintCall};
};

// The three explorer views also reach the controls, each with the same text. The empty log shows
// that a successful signal is not logged.
TEST_F(FrameNotification, ReachesTheFrameFromItsOwnThread)
{
    SendAll();
    EXPECT_EQ(frame.TakeCalls(), GetAllCalls());
    EXPECT_THAT(controls.Take(), AllOf(testing::SizeIs(3), testing::Each("TopologyPane.ExplorerView 3 b")));
    EXPECT_EQ(log.Take(), "");
}

// Interface pointers belong to one apartment, so the calls arrive only if the container is fetched
// on the sending thread. Join comes before the checks, which must not run while signals are still
// being sent.
TEST_F(FrameNotification, ReachesTheFrameFromAnotherApartment)
{
    COtherApartment([&] { SendAll(); }).Join();
    EXPECT_EQ(frame.TakeCalls(), GetAllCalls());
    EXPECT_EQ(log.Take(), "");
}

TEST_F(FrameNotification, LogsTheFramesOwnFailureAndDoesNotRepeat)
{
    for (const Signal& signal : Signals)
    {
        SCOPED_TRACE(signal.call);
        // Cuts off the arguments: "OnProgress(Reading, 40, true)" gives "OnProgress". Without a
        // parenthesis find returns npos and the whole text is the name, as with "SaveRequest".
        const std::string method = signal.call.substr(0, signal.call.find('('));
        frame.Fail(method, E_ACCESSDENIED);
        signal.send(notification);

        // Exactly one call must be recorded: the failed one is neither repeated nor replaced by
        // another method.
        EXPECT_THAT(frame.TakeCalls(), ElementsAre(signal.call));
        // The number is E_ACCESSDENIED, 0x80070005, written as a signed 32-bit value.
        if (signal.logsFailure)
            EXPECT_THAT(log.Take(), AllOf(HasSubstr(method + " failed!"), HasSubstr("-2147024891"),
                                          HasSubstr("FV-2107")));
        else
            EXPECT_EQ(log.Take(), "");
    }
}

TEST_F(FrameNotification, IsSilentWhereTheFrameLacksAnInterface)
{
    for (const IID& id : {__uuidof(IDtmEvents), __uuidof(IDtmAuditTrailEvents), __uuidof(IFrameExplorerView)})
        frame.LeaveOut(id);
    SendAll();
    EXPECT_FALSE(notification.SignalAuditTrailTransaction(true));
    // SaveRequest survives because it needs none of the interfaces left out.
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("SaveRequest"));

    // From here on the DTM has no container at all, so even SaveRequest finds no receiver and must
    // answer false.
    dtm.LeaveFrame();
    SendAll();
    EXPECT_FALSE(notification.SignalSaveRequest());
    EXPECT_THAT(frame.TakeCalls(), IsEmpty());
    // Covers both rounds, since nothing was taken after the first: without the explorer interface
    // the controls hear nothing either.
    EXPECT_THAT(controls.Take(), IsEmpty());
    EXPECT_EQ(log.Take(), "");
}

TEST_F(FrameNotification, GivesTheFramesAnswer)
{
    EXPECT_TRUE(notification.SignalSaveRequest());
    EXPECT_TRUE(notification.SignalAuditTrailTransaction(true));

    // A refusal is not a failed call: the method answers no, the signal returns false, and the log
    // still names the method.
    frame.Refuse("SaveRequest");
    frame.Refuse("OnEndTransaction");
    EXPECT_FALSE(notification.SignalSaveRequest());
    EXPECT_FALSE(notification.SignalAuditTrailTransaction(false));
    EXPECT_THAT(log.Take(),
                AllOf(HasSubstr("SaveRequest was not accepted!"), HasSubstr("OnEndTransaction failed!")));
}

// After a successful transfer the state is updated first, then published, and the frame is told
// last. An unsuccessful one changes no state and publishes nothing, though the frame still hears
// of it.
TEST_F(FrameNotification, PublishesATransferBeforeTheFrameHearsOfIt)
{
    for (const auto finish :
         {&IDTMNotification::SignalUploadFinished, &IDTMNotification::SignalDownloadFinished})
    {
        dtm.SetIsModifiedInDevice(true);
        dtm.SetDataSetState(DataSetDefault);
        (notification.*finish)(L"id", false);
        EXPECT_TRUE(dtm.IsModifiedInDevice());
        EXPECT_EQ(dtm.GetDataSetState(), DataSetDefault);
        // Drops the report of the unsuccessful transfer, so that the check inside Publish finds no
        // call.
        frame.TakeCalls();

        // Runs inside Publish and so sees the moment between the change of state and the call to
        // the frame.
        const auto look = [&]
        {
            EXPECT_FALSE(dtm.IsModifiedInDevice());
            EXPECT_EQ(dtm.GetDataSetState(), DataSetAllDataLoaded);
            EXPECT_THAT(frame.TakeCalls(), IsEmpty());
        };
        // The first publication looks around; the second throws, which must reach the caller and
        // keep the frame from hearing of a finished transfer.
        EXPECT_CALL(publisher, Publish(true, false))
            .WillOnce(look)
            .WillOnce(testing::Throw(CBaseException("", ErrorStream)));
        (notification.*finish)(L"id", true);
        // The common ending fits both OnUploadFinished and OnDownloadFinished.
        EXPECT_THAT(frame.TakeCalls(), ElementsAre(testing::EndsWith("loadFinished(id, true)")));

        EXPECT_TRUE(GetFailure([&] { (notification.*finish)(L"id", true); }).HasError());
        EXPECT_THAT(frame.TakeCalls(), IsEmpty());
        // Settles the expectations of this round, so a missing publication is reported for the
        // transfer that caused it.
        testing::Mock::VerifyAndClearExpectations(&publisher);
    }
}

// A document that cannot be made or loaded is logged and not sent, and the exception stays inside
// the signal. For the audit trail event this differs from a failure of the frame, which is not
// logged.
TEST_F(FrameNotification, SendsNoDocumentThatItCouldNotCheck)
{
    notification.SignalPrint(200, true);
    EXPECT_THAT(log.Take(), HasSubstr("not printable"));
    notification.SignalAuditTrailEvent(L"<FDT>");
    EXPECT_THAT(log.Take(), HasSubstr("CDTMBaseImpl::SignalAuditTrailEvent"));
    EXPECT_THAT(frame.TakeCalls(), IsEmpty());
}

// A text other than a topology scan goes unchanged to IFrameScanEvents. Without that interface the
// frame gets an empty TopologyScan instead, so it still learns that the scan has ended, and with
// version 1.2.1 it gets nothing.
TEST_F(FrameNotification, SendsAnotherScanResponseInAFormThatTheFrameReads)
{
    notification.SignalScanResponse(L"id", L"<Scan/>");
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("OnFrameScanResponse(id, <Scan/>)"));

    frame.LeaveOut(__uuidof(IFrameScanEvents));
    notification.SignalScanResponse(L"id", L"no XML");
    const std::vector<Bench::Call> calls = frame.GetCalls("OnScanResponse");
    ASSERT_EQ(calls.size(), 1u);
    // Argument 0 is the id, argument 1 the document. Loading it shows that the text "no XML" was
    // not passed on.
    const IXMLDOMDocument2Ptr scan = LoadXml(calls[0].arguments.at(1).c_str());
    EXPECT_TRUE(SelectNode(scan, L"/TopologyScan"));
    EXPECT_FALSE(SelectNode(scan, L"/TopologyScan/*"));
    frame.TakeCalls();

    dtm.fdtVersion = FdtVersion_1_2_1;
    notification.SignalScanResponse(L"id", L"no XML");
    EXPECT_THAT(frame.TakeCalls(), IsEmpty());
    EXPECT_EQ(log.Take(), "");
}
}  // namespace
