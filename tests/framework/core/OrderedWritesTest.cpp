// What has been ordered when the frame releases the communication, with a read still on the bus.

#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"
#include "tests/framework/core/OnlineTest.h"

using namespace Ids;
using namespace testing;

namespace
{
constexpr wchar_t OutOfService[] = L"1";
constexpr char Released[] = "OnPreparedToReleaseCommunication";

class OrderedWrites : public COnlineTest
{
protected:
    // Replaces the base SetUp instead of calling it, since Begin() is what connects here, at the
    // start and again after a lost connection. The report texts follow the order in which
    // OrderAndPrepare() has the values written, with STRATEGY first; WaitForASilentDeviceOnlyOnce
    // relies on that when it exchanges reports.front().
    void SetUp() override
    {
        Create();
        core->GetSettings().transactionTimeout = 3000;
        for (const ParameterID id : {DIAG::STRATEGY, DIAG::TEMP_THRESHOLD_HI, AOTB::MODE_BLK_TARGET2})
            reports.push_back(Text(FormatText(GetLanguageText(L"ERROR_WRITING_PARAM"),
                                              {Item(OnlineDataSet, id).GetFullLabel()})));
        OpenControl();
        Begin();
    }

    void Begin()
    {
        // A fault left from an earlier round would hit the upload, so faults go before Connect().
        // What the upload itself called and wrote is then dropped, so that a test sees its own
        // traffic.
        parent.ClearFaults();
        Connect();
        GoOnline();
        frame.TakeCalls();
        positioner.TakeWrites();
    }

    void Read(ParameterID id)
    {
        EXPECT_TRUE(Ask(frame.GetDtm(), &IParameterAccess::ReadWriteParameters, long(UIModeOnline),
                        _bstr_t(L"view"), long(id), VARIANT_FALSE));
    }
    void Enter(ParameterID id, const wchar_t* text)
    {
        // An empty answer means that the value was accepted; a refusal would come back as text.
        EXPECT_EQ(Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, long(UIModeOnline), long(id),
                        _bstr_t(text))
                      .length(),
                  0u);
    }

    // Two values and a mode, behind one read and before another.
    void OrderAndPrepare()
    {
        parent.TakeServices();
        // The read has to be on the bus before anything is entered. While the parent holds it the
        // worker is busy, and all that follows stays in the queue.
        parent.HoldAt("FmsRead 1504");
        Read(DIAG::ALERT_KEY);
        WaitUntil([&] { return parent.IsHolding(); });

        Enter(DIAG::STRATEGY, L"7");
        Enter(DIAG::TEMP_THRESHOLD_HI, L"90");
        EXPECT_TRUE(Request(Type::Apply));
        EXPECT_TRUE(Request(Type::ConfirmMode, OutOfService));
        // This read is queued behind the writes and is expected to be given up: no test finds its
        // service on the bus.
        Read(DIAG::TAG_DESC);
        // Answers while the parent still holds the read, so the call itself does not wait for the
        // queue to empty.
        EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToReleaseCommunication));
    }

    void ExpectReportsInPlaceOfWrites()
    {
        std::vector<std::string> errors;
        for (const Bench::Call& call : frame.GetCalls("OnErrorMessage"))
            errors.push_back(call.arguments.at(0));
        // StartsWith, because a message may go on after the report. One report for each order, and
        // nothing at the positioner.
        for (const std::string& report : reports) EXPECT_THAT(errors, Contains(StartsWith(report)).Times(1));
        EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    }
    void ExpectFormerValues()
    {
        // The value entered was 90. After the failure the data set shows 80.00 again, and no edit
        // is left open.
        EXPECT_EQ(Text(Item(OnlineDataSet, DIAG::TEMP_THRESHOLD_HI).GetEngineeringValue()), "80.00");
        EXPECT_THAT(core->GetDeviceModel().GetParameters().Get(OnlineDataSet)->GetModifiedParameterIds(),
                    IsEmpty());
    }

    std::vector<std::string> reports;  // of the three
};

TEST_F(OrderedWrites, GoOutBeforeTheConnectionEnds)
{
    OrderAndPrepare();
    parent.Resume();
    frame.Disconnect();
    // 7 goes out as the 16 bits 0007 and 90 as the float 42B40000, which is 1.40625 * 64. The mode
    // comes last, as it was ordered.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1503 0007", "1514 42B40000", "1105.1 01"));
    EXPECT_THAT(parent.TakeServices(), ElementsAre("FmsRead 1504", "FmsWrite 1503", "FmsWrite 1514",
                                                   "FmsWrite 1105 1", "FmsAbort", "Disconnect"));
    EXPECT_EQ(frame.GetCalls(Released).size(), 1u);
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), IsEmpty());
}

TEST_F(OrderedWrites, AreTriedAlsoAfterAnEarlierAnswerWasLost)
{
    // The fault is meant for one occurrence and is used up by the read, so the write behind it
    // gets its answer and must still be tried.
    parent.Inject("NoAnswer FmsRead 1504", 1);
    Read(DIAG::ALERT_KEY);
    WhileWorkerWaits(
        [&]
        {
            Enter(DIAG::STRATEGY, L"7");
            EXPECT_TRUE(Request(Type::Apply));
            EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToReleaseCommunication));
        });
    frame.Disconnect();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1503 0007"));
}

TEST_F(OrderedWrites, AreNotForgottenWithAnEarlierApply)
{
    Enter(DIAG::STRATEGY, L"7");
    parent.HoldAt("FmsWrite 1503");
    EXPECT_TRUE(Request(Type::Apply));
    WaitUntil([&] { return parent.IsHolding(); });

    bool isCancelled = false;
    // The flag turns true when Request() returns false for the Cancel, and the WaitUntil below
    // depends on that.
    const auto cancel = [&] { isCancelled = !Request(Type::Cancel); };  // by another user interface
    Once("OnStartTransaction", cancel);
    EXPECT_TRUE(Request(Type::AuditEvent));
    // Entered and applied while the write of 1503 is still held, so two applies are pending when
    // the Cancel arrives. Both values must reach the device.
    Enter(DIAG::TEMP_THRESHOLD_HI, L"90");
    EXPECT_TRUE(Request(Type::Apply));
    parent.Resume();
    WaitUntil([&] { return isCancelled; });
    frame.Disconnect();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1503 0007", "1514 42B40000"));
}

TEST_F(OrderedWrites, OpenNoConnectionAndHoldNoFrameThatDoesNotWait)
{
    OrderAndPrepare();
    // The frame releases the communication from inside the event that reports the loss, without
    // waiting for OnPreparedToReleaseCommunication. The reports must come all the same, and no new
    // connection may be opened for the writes.
    Once("OnOnlineStateChanged", [&] { EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::ReleaseCommunication)); });
    parent.EndConnections();
    EXPECT_TRUE(frame.WaitFor(Released));
    ExpectReportsInPlaceOfWrites();
    ExpectFormerValues();
    EXPECT_THAT(parent.TakeServices(), Not(Contains("Connect")));

    EXPECT_EQ(core->GetState(), DtmState::Configured);
    Begin();
    EXPECT_TRUE(IsConsistent());
}

TEST_F(OrderedWrites, AreReportedAlsoWhenTheDTMIsReleasedAtOnce)
{
    OrderAndPrepare();
    const auto release = [&]
    {
        EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::ReleaseCommunication));
        EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToRelease));
        // The frame gives up its reference while the DTM is still inside the event, so the reports
        // have to be sent by a DTM that is already on its way out.
        frame.Drop();
    };
    Once("OnOnlineStateChanged", release);
    parent.EndConnections();
    EXPECT_TRUE(frame.WaitFor("OnPreparedToRelease"));
    ExpectReportsInPlaceOfWrites();
    EXPECT_THAT(frame.GetCalls(Released), IsEmpty());
    EXPECT_EQ(frame.TakeMethods().back(), "OnPreparedToRelease");

    frame.Open(MakeDTM());
    EXPECT_NE(Text(Item(OnlineDataSet, DIAG::TEMP_THRESHOLD_HI).GetEngineeringValue()), "90.00");
}

TEST_F(OrderedWrites, WaitForASilentDeviceOnlyOnce)
{
    for (const char* const service : {"FmsRead 1504", "FmsWrite"})
    {
        SCOPED_TRACE(service);
        // Given without a count, the fault stays until Begin() clears it at the end of the round.
        parent.Inject(std::string("NoAnswer ") + service);
        if (service == std::string("FmsWrite"))  // the first has left
            reports.front() = Text(FormatText(GetLanguageText(L"ERROR_WRITING_UNCONFIRMED"),
                                              {Item(OnlineDataSet, DIAG::STRATEGY).GetFullLabel()}));
        OrderAndPrepare();
        parent.Resume();
        frame.Disconnect();
        ExpectReportsInPlaceOfWrites();
        ExpectFormerValues();
        const std::vector<std::string> services = parent.TakeServices();
        // The silent service is followed by the abort alone. In the first round no write is tried
        // after the read, in the second no other write after the first, so the timeout is spent
        // once and not once per order.
        EXPECT_THAT(services[services.size() - 2], StartsWith(service));
        EXPECT_EQ(services.back(), "Abort");
        EXPECT_EQ(frame.GetCalls(Released).size(), 1u);
        Begin();
    }
}
}  // namespace
