/*
 * Checks what reaches the bus, the audit trail and the control when edits of an online device are
 * applied together, confirmed as a mode or written one by one. A test types values into the online
 * data set, lets a fault or a hook lie in wait in the simulated bus or frame, sends a request and
 * compares the recorded writes, services, messages and updates. The bus work runs on a worker, so
 * a test waits for it, or for the end of the apply, before it looks. Recordings grow until they
 * are taken, so tests with several rounds clear them in between.
 */
#include "DeviceModel/model/DocumentationService.h"
#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"
#include "tests/framework/core/CoreTest.h"

using namespace Ids;
using namespace testing;

namespace
{
using Type = EditSessionRequestType;
using Texts = std::vector<std::string>;
using Edits = std::vector<std::pair<ParameterID, const wchar_t*>>;

// Modes in the text form in which they are typed. On the bus a mode is one octet: 1 goes out as
// 01, and 16 is 0x10.
constexpr wchar_t OutOfService[] = L"1";
constexpr wchar_t Automatic[] = L"16";

// The histogram of the bench's positioner with other first two elements.
std::string Histogram(const std::string& first, const std::string& second)
{
    // After the object's index come sixteen elements of four octets each, as floats in
    // hexadecimal: 40000000 is 2.0 and 40400000 is 3.0. The device's own second element is 12.5,
    // which is 41480000.
    return "1532 " + first + second +
           "4050000040C000004227000042ED000044139000449680004510680044946800"
           "43D8800042C1000041A60000411000004010000000000000";
}

// A DTM that is online, with an open control and a consistent data set.
class EditWork : public CCoreTest
{
protected:
    // The upload gives the edits a data set to start from. Forget comes last, so that a test finds
    // only what it has caused itself.
    void SetUp() override
    {
        Create();
        Connect();
        Run(Type::ConsistencyUpload);
        OpenControl();  // it is spared the hundreds of notifications of the upload
        Forget();
    }

    // Empties the recordings of updates, frame calls, services and writes. Call it when the worker
    // is idle, or what is left of the old work counts for the next round.
    void Forget()
    {
        TakeUpdates();
        frame.TakeCalls();
        parent.TakeServices();
        positioner.TakeWrites();
    }

    // A request is accepted before its work is done. Without the wait, the next line would look at
    // a data set and recordings that are still changing.
    void Run(Type type, const _bstr_t& data = {}, long uiMode = UIModeOnline)
    {
        EXPECT_TRUE(Request(type, data, uiMode));
        WaitForWorker();
    }
    // Goes through SetMode instead of Run, as do the item writes of a mode further down.
    void ConfirmMode(const wchar_t* mode)
    {
        SetMode([&] { EXPECT_TRUE(Request(Type::ConfirmMode, mode)); });
    }
    // Only queues the read. A test that wants the new value must wait for the worker; one that
    // wants the read to lie ahead of an apply goes straight on.
    void Read(ParameterID id)
    {
        EXPECT_TRUE(Ask(frame.GetDtm(), &IParameterAccess::ReadWriteParameters, long(UIModeOnline),
                        _bstr_t(L"view"), long(id), VARIANT_FALSE));
    }

    // The call answers with a text when it refuses the value, so an empty text means accepted. A
    // refused value is not simply forgotten: it still counts as an edit in the next apply.
    bool Enter(ParameterID id, const _bstr_t& text)
    {
        return !Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, long(UIModeOnline), long(id),
                      text)
                    .length();
    }
    // The order of the edits matters, since a value is checked against the ones typed before it: a
    // mode must be typed ahead of the values that it unlocks.
    void Edit(const Edits& edits)
    {
        for (const auto& [id, text] : edits) EXPECT_TRUE(Enter(id, text)) << std::hex << id;
    }

    // Gives the progress: "1700 2", "1702 1" and so on. "shown" gets the parameters that were announced.
    Texts Apply()
    {
        // Older updates have to go first. A 1701 left over from an earlier apply would end the
        // wait before this one has begun.
        TakeUpdates();
        shown.clear();
        EXPECT_TRUE(Request(Type::Apply));
        Texts progress;
        // Asked again and again until the end has come. Each round takes the updates out of the
        // control, so both lists have to gather across the rounds.
        const auto hasEnded = [&]
        {
            for (const auto& [id, text] : control->TakeUpdates())
            {
                if (id == UINotifyValueChanged) shown.push_back(std::stoul(text));
                // Start, end and progress are the neighbouring numbers 1700, 1701 and 1702, so a
                // range picks out all three. The text is added only where there is one, which
                // leaves the end as a bare 1701.
                if (id >= UINotifyApplyStarted && id <= UINotifyApplyProgress)
                    progress.push_back(std::to_string(id) + (text.empty() ? "" : " " + text));
            }
            return !progress.empty() && progress.back() == "1701";
        };
        WaitUntil(hasEnded);
        return progress;
    }

    // Once, when the apply has taken its edits and has written none.
    void DuringApply(const std::function<void()>& action)
    {
        // The event of the first edit is the signal, because it is raised after the edits were
        // taken and ahead of the first write. The action is captured by value, as the hook
        // outlives this call.
        frame.On("OnAuditTrailEvent", std::function<void()>(
                                          [this, action]
                                          {
                                              // Puts plain acceptance in place of the hook before
                                              // the action runs, so that the events of the
                                              // remaining edits do not run it again.
                                              frame.Accept("OnAuditTrailEvent");
                                              action();
                                          }));
    }

    // The data set that the requests work on, not a copy: what a test changes here, the next
    // request sees.
    IVirtualMemory& Online() { return *core->GetDeviceModel().GetParameters().Get(OnlineDataSet); }
    // The pointer is followed without a check, so the id must exist in the online data set.
    CPrimitiveParameter& Item(ParameterID id) { return *Online().GetPrimitiveParameter(id); }
    std::string Value(ParameterID id) { return Text(Item(id).GetEngineeringValue()); }

    // For use after Apply, which fills "shown". A value that went back is no longer an edit, yet
    // it is not valid either until the device has been read again, and the control must be told of
    // it.
    void ExpectTakenBack(ParameterID id, const std::string& former)
    {
        EXPECT_EQ(Value(id), former);
        EXPECT_TRUE(Item(id).GetValueWrapper()->IsUnchanged());
        EXPECT_FALSE(Item(id).IsValueValid());
        EXPECT_THAT(shown, Contains(id));
    }

    // Matches only the beginning of a message. Without a reason key any reason will do; with one,
    // details of the device's answer may still follow it.
    Matcher<const std::string&> NotWritten(ParameterID id, const wchar_t* reasonKey = L"")
    {
        // The text is built from the language resources and the label of the item, so the tests
        // hold in whatever language is loaded.
        const _bstr_t text =
            FormatText(GetLanguageText(L"ERROR_WRITING_PARAM"), {Item(id).GetFullLabel()}) + L" ";
        return StartsWith(Text(*reasonKey ? text + GetLanguageText(reasonKey) : text));
    }
    // Gives the messages since the frame's calls were last taken, in their order, and leaves them
    // in the recording.
    Texts Errors()
    {
        Texts errors;
        for (const Bench::Call& call : frame.GetCalls("OnErrorMessage"))
            errors.push_back(call.arguments.at(0));
        return errors;
    }

    std::vector<ParameterID> shown;
};

using OnlineApply = EditWork;

// The update by which the control learns that an item has a new value; its text is the id in
// decimal.
CRecordingControl::Update Shows(ParameterID id)
{
    return {UINotifyValueChanged, std::to_string(id)};
}
}  // namespace

// Each case applies its edits to what the cases before it have left in the device, so their order
// is part of the test.
TEST_F(OnlineApply, SendsTheOctetsOfEachKindOfValue)
{
    // The flags show how the cases build on each other. The object begins as FF; clearing 08 gives
    // F7. The next case sets 08 again and clears 01, which gives FE in a single write, although
    // the progress counts two edits.
    const struct
    {
        const char* name;
        Edits edits;
        Texts writes;
    } cases[] = {
        {"nothing",                                  {},                                                   {}                 },
        {"a plain value",                            {{DIAG::TEMP_THRESHOLD_HI, L"90"}},                   {"1514 42B40000"}  },
        {"a member of a record",                     {{DIAG::FP1, L"-1"}},                                 {"1531.1 BF800000"}},
        {"one flag of eight",                        {{DIAG::STICK_SLIP_ENABLED, L"0"}},                   {"1562 F7000000"}  },
        {"two flags travel together",
         {{DIAG::STICK_SLIP_ENABLED, L"1"}, {DIAG::ZERO_TRAVEL_ERROR_ENABLED, L"0"}},
         {"1562 FE000000"}                                                                                                    },
        {"elements of an array that was never read",
         {{DIAG::TRAVEL_HISTOGRAM_1, L"2"}, {DIAG::TRAVEL_HISTOGRAM_2, L"3"}},
         {Histogram("40000000", "40400000")}                                                                                  },
        {"a mode as bits",                           {{DIAG::MODE_BITS_TARGET, L"128"}},                   {"1505.1 01"}      },
        {"the actuator size first, then by id",
         {{AOTB::VALVE_ACTION, L"1"}, {AOTB::MODE_BLK_TARGET, OutOfService}, {AOTB::ACTUATOR_SIZE, L"2"}},
         {"1141 02", "1105.1 01", "1145 01"}                                                                                  },
    };
    // The flags share one object, which has to be known before one of them can be written. Reading
    // it here keeps that read out of the cases.
    Read(DIAG::STICK_SLIP_ENABLED);
    WaitForWorker();
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.name);
        Edit(c.edits);
        // Progress counts edits, not writes: two flags in one write still give 1702 1 and 1702 2.
        Texts progress{"1700 " + std::to_string(c.edits.size())};
        for (size_t i = 1; i <= c.edits.size(); ++i) progress.push_back("1702 " + std::to_string(i));
        progress.push_back("1701");

        EXPECT_EQ(Apply(), progress);
        EXPECT_EQ(positioner.TakeWrites(), c.writes);
        EXPECT_THAT(Online().GetModifiedParameterIds(), IsEmpty());
        EXPECT_THAT(Errors(), IsEmpty());
    }
    // The mode was typed in one item of the record, and its twin has to follow once the write has
    // succeeded.
    EXPECT_EQ(Value(AOTB::MODE_BLK_TARGET2), "1");
}

// The second of three writes fails. Its number is missing from the progress, while the third edit
// is still sent.
TEST_F(OnlineApply, TakesBackAFailedWriteAndGoesOn)
{
    Edit({
        {DIAG::STRATEGY,          L"7"  },
        {DIAG::TEMP_THRESHOLD_HI, L"10" },
        {DIAG::TEMP_THRESHOLD_LO, L"-30"}
    });
    // Without a count the fault stays, so a repeated write would fail as well.
    parent.Inject("ServiceError FmsWrite 1514");

    EXPECT_THAT(Apply(), ElementsAre("1700 3", "1702 1", "1702 3", "1701"));
    ExpectTakenBack(DIAG::TEMP_THRESHOLD_HI, "80.00");
    EXPECT_EQ(positioner.GetNumber({1515}), -30);
    EXPECT_THAT(Errors(), Contains(NotWritten(DIAG::TEMP_THRESHOLD_HI)).Times(1));
    // The events of the edits come first, all of them before the writes. The failed one is then
    // told a second time with its values swapped.
    EXPECT_THAT(ReadAuditTrail(),
                ElementsAre(StartsWith("Diagnostics: Strategy"), "TEMP_THRESHOLD_HI 80.00 > 10.00",
                            "TEMP_THRESHOLD_LO -25.00 > -30.00", "TEMP_THRESHOLD_HI 10.00 > 80.00"));
    // 50 lies below the former 80 but above the 10 that was refused by the device, so it is
    // accepted only if the limit has gone back too.
    EXPECT_TRUE(Enter(DIAG::TEMP_THRESHOLD_LO, L"50")) << "the limit follows the former value again";
}

// 150 is above the device's 80 and passes only because 500 stands in the upper threshold for the
// moment. When 500 goes back, 150 has to go with it.
TEST_F(OnlineApply, NeverSendsARefusedValueNorOneThatOnlyItLetPass)
{
    EXPECT_FALSE(Enter(DIAG::TEMP_THRESHOLD_HI, L"500"));
    Edit({
        {DIAG::TEMP_THRESHOLD_LO, L"150"}
    });
    // A refused entry that is typed again correctly is an ordinary edit: 99 goes out as 42C60000.
    EXPECT_FALSE(Enter(DIAG::CYCLE_COUNT_HI, L"500"));
    Edit({
        {DIAG::CYCLE_COUNT_HI, L"99"}
    });  // corrected

    // All three edits are counted at the start, the refused one included, but only the third
    // reports progress.
    EXPECT_THAT(Apply(), ElementsAre("1700 3", "1702 3", "1701"));
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1540 42C60000"));
    ExpectTakenBack(DIAG::TEMP_THRESHOLD_HI, "80.00");
    ExpectTakenBack(DIAG::TEMP_THRESHOLD_LO, "-25.00");
    EXPECT_THAT(Errors(),
                ElementsAre(NotWritten(DIAG::TEMP_THRESHOLD_HI), NotWritten(DIAG::TEMP_THRESHOLD_LO)));
}

// -30 is refused because the lower threshold is -25. Moving that to -40 would make -30 fit, yet
// the user was told that it was refused, so only -40 goes out, as C2200000.
TEST_F(OnlineApply, ARefusedValueStaysRefusedWhenItsLimitMoves)
{
    EXPECT_FALSE(Enter(DIAG::TEMP_THRESHOLD_HI, L"-30"));
    Edit({
        {DIAG::TEMP_THRESHOLD_LO, L"-40"}
    });
    Apply();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1515 C2200000"));
}

TEST_F(OnlineApply, NoValueIsSentThatNeedsOneWhichHasGoneBack)
{
    // The device has 0, 5 and 10 here, and 20 behind them.
    EXPECT_FALSE(Enter(DIAG::FP4, L"25"));
    // 15 fits only below the refused 25, and 12 only below 15. Once 25 has gone back to 10, 15 is
    // too high and returns to 5, and then 12 is too high as well. One refusal takes the whole
    // chain back.
    EXPECT_TRUE(Enter(DIAG::FP3, L"15"));
    EXPECT_TRUE(Enter(DIAG::FP2, L"12"));
    EXPECT_THAT(Apply(), ElementsAre("1700 3", "1701"));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());

    // The valve would be shut above the set point from which it is fully open.
    ConfirmMode(OutOfService);
    EXPECT_TRUE(Enter(AOTB::FINAL_VALUE_CUTOFF_HI, L"105"));
    EXPECT_TRUE(Enter(AOTB::FINAL_VALUE_CUTOFF_LO, L"102"));
    // The upper cutoff is legal but fails on the bus. The lower one, 102, was accepted only below
    // 105 and must be checked again at its turn, so the device keeps its 0.5.
    parent.Inject("ServiceError FmsWrite 1115");
    EXPECT_THAT(Apply(), ElementsAre("1700 2", "1701"));
    EXPECT_EQ(positioner.GetNumber({1116}), 0.5);
    EXPECT_THAT(Errors(), Contains(NotWritten(AOTB::FINAL_VALUE_CUTOFF_LO, L"ERROR_WRITING_BEYOND_LIMITS")));
}

// The reads are queued ahead of the apply and bring other values than those typed. They may renew
// what lies beneath an edit, but not the edit.
TEST_F(OnlineApply, AReadBeforeItReplacesNoEdit)
{
    EXPECT_TRUE(Enter(DIAG::TEMP_THRESHOLD_HI, L"90"));
    // The text holds a count and then pairs of index and octets: one element, index 0, 2.0. The
    // elements it leaves out come from the device, hence 12.5 in second place.
    EXPECT_TRUE(Enter(DIAG::TRAVEL_HISTOGRAM, L"1;0:40000000;"));
    positioner.SetNumber({1514}, 70);
    Read(DIAG::TEMP_THRESHOLD_HI);
    Read(DIAG::TRAVEL_HISTOGRAM);
    Apply();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1514 42B40000", Histogram("40000000", "41480000")));

    // A cancel shows what was read beneath the edit.
    EXPECT_TRUE(Enter(RB::TEST_RW_VALUE_15, L"2025-03-04 05:06:07.000"));
    Read(RB::TEST_RW_VALUE_15);
    WaitForWorker();
    // The edit still shows after the read. Cancel then uncovers the value that came from the
    // device, not the one from before the read.
    EXPECT_EQ(Value(RB::TEST_RW_VALUE_15), "2025-03-04 05:06:07.000");
    Request(Type::Cancel);
    EXPECT_EQ(Value(RB::TEST_RW_VALUE_15), "2026-02-11 08:14:52.000");
}

// The set-up can be typed because the mode edit unlocks it in the data set. If the mode write
// fails, the device is still at work and the valve action must not follow.
TEST_F(OnlineApply, SetUpValuesStayBehindWhenTheModeDoesNotChange)
{
    Edit({
        {AOTB::MODE_BLK_TARGET, OutOfService},
        {AOTB::VALVE_ACTION,    L"1"        }
    });
    parent.Inject("ServiceError FmsWrite 1105");

    EXPECT_THAT(Apply(), ElementsAre("1700 2", "1701"));
    // The list has a single entry: after the failed mode write, the set-up value costs neither a
    // read nor a write.
    EXPECT_THAT(parent.TakeServices(), ElementsAre(StartsWith("FmsWrite 1105")));
    ExpectTakenBack(AOTB::MODE_BLK_TARGET, "16");
    ExpectTakenBack(AOTB::VALVE_ACTION, "0");
    EXPECT_THAT(Errors(), Contains(NotWritten(AOTB::VALVE_ACTION, L"ERROR_WRITING_LOCKED")));
}

// Values of the set-up may go out only while the block is out of service, so the apply asks the
// device for its mode ahead of the first of them. The answer serves the rest of that apply, and
// plain values need no question.
TEST_F(OnlineApply, ReadsTheModeOnceAndOnlyForSetUpValues)
{
    constexpr ParameterID CurvePoint = AOTB::IN1 + 15;  // free upwards
    // The last two cases depend on their order: the first puts the block to work, so its valve
    // action stays behind, and the second takes it out of service again. The mode is then read
    // back after its write and before the valve action.
    const struct
    {
        const char* name;
        Edits edits;
        Texts services;
    } cases[] = {
        {"others",               {{DIAG::TEMP_THRESHOLD_HI, L"90"}},     {"FmsWrite 1514"}},
        {"the tuning",
         {{AOTB::ACTUATOR_SIZE, L"0"}, {AOTB::P, L"3"}},
         {"FmsRead 1105", "FmsWrite 1141", "FmsWrite 1136 1"}                             },
        {"cutoff and curve",
         {{AOTB::FINAL_VALUE_CUTOFF_HI, L"90"}, {CurvePoint, L"101"}},
         {"FmsRead 1105", "FmsWrite 1115", "FmsWrite 1150 16"}                            },
        {"after Auto, too late",
         {{AOTB::MODE_BITS_TARGET, L"8"}, {AOTB::VALVE_ACTION, L"1"}},
         {"FmsWrite 1105 1"}                                                              },
        {"after OOS",
         {{AOTB::MODE_BITS_TARGET, L"128"}, {AOTB::VALVE_ACTION, L"1"}},
         {"FmsWrite 1105 1", "FmsRead 1105", "FmsWrite 1145"}                             },
    };
    // Done ahead of the table. The services of this apply are dropped at the start of the first
    // round.
    ConfirmMode(OutOfService);
    Edit({
        {AOTB::FLOW_CHARACTERISTIC, L"3"}
    });
    Apply();
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.name);
        parent.TakeServices();
        Edit(c.edits);
        Apply();
        EXPECT_EQ(parent.TakeServices(), c.services);
    }
}

// A second question would be answered, and the valve would get half a set-up.
TEST_F(OnlineApply, WithoutTheModeNothingOfTheSetUpGoesOut)
{
    // The set-up values can be typed only out of service, and since nothing of the faulty rounds
    // changes the mode, once is enough for all of them.
    ConfirmMode(OutOfService);
    for (const char* const fault : {"ServiceError", "CommunicationError", "ShortAnswer", "ParentAborts"})
    {
        SCOPED_TRACE(fault);
        Forget();
        // The strategy does not depend on the mode. It has to go out even though the two values
        // before it are held back.
        Edit({
            {AOTB::FINAL_VALUE_CUTOFF_HI, L"90"},
            {AOTB::VALVE_ACTION,          L"1" },
            {DIAG::STRATEGY,              L"7" }
        });
        // The fault strikes once. A repeated question would succeed and let the second set-up
        // value through, which the expected writes would show.
        parent.Inject(fault + std::string(" FmsRead 1105"), 1);
        EXPECT_THAT(Apply(), ElementsAre("1700 3", "1702 3", "1701"));
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1503 0007"));
        EXPECT_THAT(Errors(), ElementsAre(NotWritten(AOTB::FINAL_VALUE_CUTOFF_HI, L"ERROR_WRITING_UNREAD"),
                                          NotWritten(AOTB::VALVE_ACTION, L"ERROR_WRITING_UNREAD")));
        // Moves the strategy away from 7, so that typing 7 in the next round is a real change and
        // gives a write again.
        Edit({
            {DIAG::STRATEGY, L"8"}
        });
        Apply();
    }
}

// The last size hides the value that was typed under the first one. The user can no longer see it,
// so it is dropped before the edits are counted, and no error is told.
TEST_F(OnlineApply, AHiddenValueGoesBackWithoutAnError)
{
    ConfirmMode(OutOfService);
    const std::string gain = Value(AOTB::P);
    Edit({
        {AOTB::ACTUATOR_SIZE, L"0"},
        {AOTB::P,             L"3"},
        {AOTB::ACTUATOR_SIZE, L"3"}
    });
    EXPECT_THAT(Apply(), ElementsAre("1700 0", "1701"));
    ExpectTakenBack(AOTB::P, gain);

    // Hidden only by its turn.
    Edit({
        {AOTB::ACTUATOR_SIZE, L"0"},
        {AOTB::P,             L"3"}
    });
    // Here the value is still visible at the start and is counted. It becomes hidden only when the
    // size fails and goes back, which the apply must notice when it comes to the value.
    parent.Inject("ServiceError FmsWrite 1141");
    EXPECT_THAT(Apply(), ElementsAre("1700 2", "1701"));
    ExpectTakenBack(AOTB::P, gain);
    EXPECT_THAT(parent.TakeServices(), Not(Contains(StartsWith("FmsWrite 1136"))));
    EXPECT_THAT(Errors(), Not(Contains(NotWritten(AOTB::P))));
}

// The flag is one bit of an object that the data set has not read yet. Writing without the other
// bits would clear them in the device.
TEST_F(OnlineApply, ASharedObjectIsReadFirstAndNotWrittenWithoutThat)
{
    positioner.Set({1562}, {0x0D, 0, 0, 0});
    Edit({
        {DIAG::CYCLE_COUNT_ENABLED, L"1"}
    });
    // The read fails once. Going on with a guess would be the worse error, so the edit goes back
    // with the reason that the object was not read.
    parent.Inject("ServiceError FmsRead 1562", 1);
    EXPECT_THAT(Apply(), ElementsAre("1700 1", "1701"));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    ExpectTakenBack(DIAG::CYCLE_COUNT_ENABLED, "0");
    EXPECT_THAT(Errors(), ElementsAre(AllOf(NotWritten(DIAG::CYCLE_COUNT_ENABLED, L"ERROR_WRITING_UNREAD"),
                                            HasSubstr("error class 6, code 3"))));

    Edit({
        {DIAG::CYCLE_COUNT_ENABLED, L"1"}
    });
    parent.TakeServices();
    Apply();
    // With the read answered, 20 is added to the 0D of the device, giving 2D, and a single read is
    // enough.
    EXPECT_THAT(parent.TakeServices(), Contains("FmsRead 1562").Times(1));
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1562 2D000000"));
}

// Both flags travel in one write: 05 with 08 and 20 gives 2D. When its answer is lost, the second
// flag may be in the device as well as the first, and neither may be reported as certainly not
// written.
TEST_F(OnlineApply, AValueMayHaveArrivedWithAnotherWhoseAnswerWasLost)
{
    positioner.Set({1562}, {0x05, 0, 0, 0});
    Read(DIAG::STICK_SLIP_ENABLED);
    WaitForWorker();
    Edit({
        {DIAG::STICK_SLIP_ENABLED,  L"1"},
        {DIAG::CYCLE_COUNT_ENABLED, L"1"}
    });
    // Runs at the first error message. It gives the device what the lost write carried, then makes
    // the next read fail, so that the apply cannot find out what has arrived.
    const auto arriveAndRefuseTheNextRead = [&]
    {
        frame.Accept("OnErrorMessage");
        positioner.Set({1562}, {0x2D, 0, 0, 0});
        parent.Inject("ServiceError FmsRead 1562", 1);
    };
    frame.On("OnErrorMessage", std::function<void()>(arriveAndRefuseTheNextRead));
    parent.Inject("CommunicationError FmsWrite 1562", 1);
    Apply();
    EXPECT_THAT(Errors(), AllOf(SizeIs(2), Each(HasSubstr("may not have been written"))));
    // The recording holds no write, since the device was changed directly. This also shows that
    // the apply does not send the flags again on a guess.
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(ReadAuditTrail(), Contains(HasSubstr("may not have been written")).Times(2));
}

// The elements share one write. When it fails, the first goes back and the second is tried again,
// now with the former 0 beside it instead of the 2 that was refused.
TEST_F(OnlineApply, AnElementThatWasTakenBackIsNotCarriedAlong)
{
    Edit({
        {DIAG::TRAVEL_HISTOGRAM_1, L"2"},
        {DIAG::TRAVEL_HISTOGRAM_2, L"3"}
    });
    parent.Inject("ServiceError FmsWrite 1532", 1);
    EXPECT_THAT(Apply(), ElementsAre("1700 2", "1702 2", "1701"));
    EXPECT_EQ(positioner.TakeWrites().back(), Histogram("00000000", "40400000"));
    EXPECT_EQ(Value(DIAG::TRAVEL_HISTOGRAM_1), "0.00");

    Edit({
        {DIAG::TRAVEL_HISTOGRAM_1, L"2"}
    });
    // This time the fault stays. The element and the array as a whole have to show the same former
    // values afterwards, or a later write would carry the 2 after all.
    parent.Inject("ServiceError FmsWrite 1532");
    Apply();
    ExpectTakenBack(DIAG::TRAVEL_HISTOGRAM_1, "0.00");
    EXPECT_EQ("1532 " + Value(DIAG::TRAVEL_HISTOGRAM), Histogram("00000000", "40400000"));
}

// The text names only index 0. The second element must be the device's 12.5 and not a zero, though
// the array had not been read by the test.
TEST_F(OnlineApply, AnArrayEditedAsAWholeKeepsTheDevicesOtherElements)
{
    Edit({
        {DIAG::TRAVEL_HISTOGRAM, L"1;0:40000000;"}
    });
    Apply();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(Histogram("40000000", "41480000")));
}

// The apply works on the edits as they were when it began. What is typed while it runs must
// neither slip into its writes nor be lost when a failed write goes back.
TEST_F(OnlineApply, EditsTypedMeanwhileStayOpenAndAreNotSent)
{
    positioner.Set({1562}, {0x00, 0, 0, 0});
    Edit({
        {DIAG::TEMP_THRESHOLD_HI,  L"90" },
        {DIAG::TEMP_THRESHOLD_LO,  L"-30"},
        {DIAG::STICK_SLIP_ENABLED, L"1"  }
    });
    parent.Inject("ServiceError FmsWrite 1515", 1);
    // Changes the three values under way and adds two new ones, one of them a flag in the same
    // object as a flag that is being sent.
    DuringApply(
        [&]
        {
            Edit({
                {DIAG::TEMP_THRESHOLD_HI,   L"95" },
                {DIAG::TEMP_THRESHOLD_LO,   L"-35"},
                {DIAG::STICK_SLIP_ENABLED,  L"0"  },
                {DIAG::TRAVEL_HISTOGRAM_1,  L"2"  },
                {DIAG::CYCLE_COUNT_ENABLED, L"1"  }
            });
        });
    Apply();
    // The flag object goes out as 08: the old edit is in it, the new flag with 20 is not. The
    // trail has the three edits and the one that went back.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1514 42B40000", "1562 08000000"));
    EXPECT_THAT(ReadAuditTrail(), SizeIs(4));

    frame.TakeCalls();
    Apply();
    // Now the later values go out: 95, -35, the array and 20, in which the first flag is cleared
    // and the new one set.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1514 42BE0000", "1515 C20C0000",
                                                     Histogram("40000000", "41480000"), "1562 20000000"));
    EXPECT_THAT(ReadAuditTrail(), SizeIs(5));
}

// A cancel clears edits that are open. Those the apply has already taken are no longer open, so
// the write goes on and its value stays.
TEST_F(OnlineApply, ACancelMeanwhileDoesNotReachIt)
{
    Edit({
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    });
    DuringApply([&] { Request(Type::Cancel); });
    Apply();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1514 42B40000"));
    EXPECT_EQ(Value(DIAG::TEMP_THRESHOLD_HI), "90.00");
}

// Both edits lie in one record. The read that follows the mode write brings the whole record,
// including the old normal mode, and must leave the open edit of that member in place.
TEST_F(OnlineApply, TheResourceModeIsReadBackWithoutLosingTheOtherEditsOfItsRecord)
{
    Item(RB::MODE_BLK_TARGET).SetWriteDelay(1);
    Item(RB::MODE_BLK_PERMITTED).RunUpdaters();  // offers all permitted modes
    Edit({
        {RB::MODE_BLK_TARGET, OutOfService},
        {RB::MODE_BLK_NORMAL, OutOfService}
    });
    Apply();
    EXPECT_THAT(parent.TakeServices(), ElementsAre("FmsWrite 1005 1", "FmsRead 1005", "FmsWrite 1005 4"));
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1005.1 01", "1005.4 01"));
}

// Without a device, or with one that is not accepted, the apply still has to tell its end, since
// the control waits for it. There is no 1700, as no edit has been taken.
TEST_F(OnlineApply, WithoutAnAcceptedDeviceItEndsAndTheEditsWaitForTheNextOne)
{
    Edit({
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    });
    frame.Disconnect();
    EXPECT_THAT(Apply(), ElementsAre("1701"));

    parent.Inject("WrongDevice");
    Connect();
    EXPECT_THAT(Apply(), ElementsAre("1701"));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());

    frame.Disconnect();
    parent.ClearFaults();
    // The edit must outlast this read as well: the device says 70, and 90 is what goes out.
    positioner.SetNumber({1514}, 70);  // the new connection reads this
    Connect();
    EXPECT_THAT(Apply(), ElementsAre("1700 1", "1702 1", "1701"));
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1514 42B40000"));
}

// The connection breaks at the first write. In the first round the same device comes back and the
// apply goes on with the second value; in the other round a different device answers and must get
// nothing.
TEST_F(OnlineApply, AfterALostConnectionItWritesOnlyToADeviceThatIsAcceptedAgain)
{
    for (const bool isReplaced : {false, true})
    {
        SCOPED_TRACE(isReplaced);
        Edit({
            {DIAG::STRATEGY,          isReplaced ? L"8" : L"7"  },
            {DIAG::TEMP_THRESHOLD_HI, isReplaced ? L"95" : L"90"}
        });
        parent.Inject("ParentAborts FmsWrite 1503", 1);
        if (isReplaced) parent.Inject("WrongDevice");
        Apply();
        // The second round leans on the first: 90 was written there and has to stand when 95 is
        // held back.
        EXPECT_EQ(positioner.GetNumber({1514}), 90);
        EXPECT_EQ(Value(DIAG::TEMP_THRESHOLD_HI), "90.00");
    }
    EXPECT_THAT(Errors(), Contains(NotWritten(DIAG::TEMP_THRESHOLD_HI)).Times(1));
}

// The revision takes part in deciding whether a device is accepted, so what the user has typed
// there must not count. 196608 is 0x00030000, while the device now answers 0x00010000.
TEST_F(OnlineApply, ATypedRevisionDoesNotLetAnOldDevicePass)
{
    Edit({
        {DIAG::STRATEGY,          L"7"     },
        {DIAG::TEMP_THRESHOLD_HI, L"95"    },
        {RB::SOFTWARE_REV,        L"196608"}
    });
    positioner.SetNumber({1042}, 0x00010000);
    parent.Inject("ParentAborts FmsWrite 1503", 1);
    Apply();
    EXPECT_NE(positioner.GetNumber({1514}), 95);
}

// The confirmation goes out at once and by itself. The open threshold stays an edit for a later
// apply, which is why the data set still counts as modified.
TEST_F(EditWork, AConfirmedModeIsWrittenAloneAndUnlocksTheSetUp)
{
    Edit({
        {DIAG::TEMP_THRESHOLD_HI, L"90"}
    });
    ConfirmMode(OutOfService);

    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1105.1 01"));
    EXPECT_THAT(ReadAuditTrail(), ElementsAre("AO transducer: Target mode 16 > 1"));
    EXPECT_EQ(Item(AOTB::VALVE_ACTION).GetHandling(), ParameterHandlingBoth);
    EXPECT_THAT(Online().GetModifiedParameterIds(), ElementsAre(DIAG::TEMP_THRESHOLD_HI));
    EXPECT_THAT(TakeUpdates(), Contains(Shows(AOTB::MODE_BLK_TARGET2)));
    EXPECT_EQ(core->GetDataSetState(), DataSetValidModified);
}

// The control already shows the mode that the user picked. It must be told the valid one again
// whenever the choice fails, even if the value in the data set has not changed.
TEST_F(EditWork, AModeThatIsRefusedOrDoesNotArriveIsNotShown)
{
    // This mode is refused by the data set itself, so nothing goes over the bus.
    Run(Type::ConfirmMode, L"8");
    EXPECT_THAT(Errors(), ElementsAre(Text(GetLanguageText(L"ENUMPARAMETER_VALUE_NOT_DEFINED"))));
    EXPECT_THAT(parent.TakeServices(), IsEmpty());

    parent.Inject("ServiceError FmsWrite 1105");
    TakeUpdates();
    ConfirmMode(OutOfService);
    EXPECT_EQ(Value(AOTB::MODE_BLK_TARGET2), Text(Automatic));
    EXPECT_EQ(Item(AOTB::VALVE_ACTION).GetHandling(), ParameterHandlingRead);
    EXPECT_THAT(TakeUpdates(), Contains(Shows(AOTB::MODE_BLK_TARGET2)));

    EXPECT_THAT(ReadAuditTrail(),
                ElementsAre("AO transducer: Target mode 16 > 1", "AO transducer: Target mode 1 > 16"));
    // The failed mode must not be left behind as an edit that the next apply would send.
    EXPECT_THAT(Apply(), ElementsAre("1700 0", "1701"));
    EXPECT_THAT(ReadAuditTrail(), SizeIs(2)) << "each event once";

    frame.Disconnect();
    TakeUpdates();
    // Without a connection the mode cannot be written, but the control still has to be told what
    // to show.
    Run(Type::ConfirmMode, OutOfService);
    EXPECT_THAT(TakeUpdates(), Contains(Shows(AOTB::MODE_BLK_TARGET2)));
}

// It tells of the former value only where the device is known to have it.
TEST_F(EditWork, TheAuditTrailTellsWhatIsKnownOfAWriteThatFailed)
{
    // Three ways lead to a write: the apply, the confirmation of a mode and the write of one item.
    // Each is tried with each fault, and the trail has to read the same.
    struct Order
    {
        ParameterID id;
        std::string object;
        std::string name;
        std::array<const char*, 2> values;
    };
    const Order orders[] = {
        {DIAG::TEMP_THRESHOLD_HI, "1514", "TEMP_THRESHOLD_HI",          {"80.00", "90.00"}},
        {AOTB::MODE_BLK_TARGET2,  "1105", "AO transducer: Target mode", {"16", "1"}       },
        {DIAG::MODE_BLK_TARGET,   "1505", "Diagnostics: Target mode",   {"16", "1"}       },
    };
    // After a refusal the device is known to have its former value. After a lost answer or
    // connection the write may have arrived, so naming the former value would be a false record.
    const std::pair<std::string, bool> faults[] = {
        {"ServiceError",       true },
        {"Refuse",             true },
        {"CommunicationError", false},
        {"ParentAborts",       false},
    };
    for (const auto& [id, object, name, values] : orders)
        for (const auto& [fault, isKnown] : faults)
        {
            SCOPED_TRACE(name + " " + fault);
            const std::string from = values[0], to = values[1];
            Forget();
            // Each fault strikes once and keeps the write from the device, so the next round
            // starts from the same former value.
            parent.Inject(fault + " FmsWrite " + object, 1);
            if (id == AOTB::MODE_BLK_TARGET2)
                ConfirmMode(std::wstring(to.begin(), to.end()).c_str());
            else
                EXPECT_TRUE(Enter(id, to.c_str()));
            if (id == DIAG::TEMP_THRESHOLD_HI) Apply();
            if (id == DIAG::MODE_BLK_TARGET)
                SetMode([&] { EXPECT_TRUE(Request(Type::WriteItem, std::to_string(id).c_str())); });

            Texts trail{name + " " + from + " > " + to};
            trail.push_back(isKnown ? name + " " + to + " > " + from
                                    : "  > " + name + " may not have been written to the device.");
            EXPECT_EQ(ReadAuditTrail(), trail);
        }
}

// Writing an item sends what the device is known to have. Only a mode takes its open edit along,
// because the user has confirmed that one.
TEST_F(EditWork, AnItemWriteSendsAnOpenEditOnlyOfAMode)
{
    positioner.Set({1562}, {0x05, 0, 0, 0});
    Edit({
        {DIAG::MODE_BLK_TARGET,    OutOfService},
        {DIAG::STICK_SLIP_ENABLED, L"1"        }
    });
    EXPECT_FALSE(Enter(DIAG::TEMP_THRESHOLD_HI, L"500"));
    const _bstr_t mode = std::to_string(DIAG::MODE_BLK_TARGET).c_str();
    SetMode([&] { EXPECT_TRUE(Request(Type::WriteItem, mode)); });
    for (const ParameterID id : {DIAG::TEMP_THRESHOLD_HI, DIAG::STICK_SLIP_ENABLED})
        Run(Type::WriteItem, std::to_string(id).c_str());

    // 42A00000 is 80, the value beneath the refused 500, and 05 lacks the 08 of the open flag.
    // Both edits stay open afterwards.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1505.1 01", "1514 42A00000", "1562 05000000"));
    EXPECT_THAT(Online().GetModifiedParameterIds(),
                ElementsAre(DIAG::TEMP_THRESHOLD_HI, DIAG::STICK_SLIP_ENABLED));
}

// The data set still believes the block to be out of service. Only a fresh read of the mode can
// show that the valve is back at work.
TEST_F(EditWork, AnItemWriteOfTheSetUpStaysFromAValveThatAnotherToolHasPutBackToWork)
{
    ConfirmMode(OutOfService);
    positioner.SetNumber({1105, 1}, 0x10);
    // Drops the write of the confirmed mode, so that an empty list means that the cutoff was not
    // sent.
    positioner.TakeWrites();
    Run(Type::WriteItem, std::to_string(AOTB::FINAL_VALUE_CUTOFF_HI).c_str());
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(Errors(), ElementsAre(NotWritten(AOTB::FINAL_VALUE_CUTOFF_HI, L"ERROR_WRITING_LOCKED")));
}

// The write is queued while the worker is held, and the cancel comes before it can run. The
// confirmed mode has to travel with the request instead of being looked up later.
TEST_F(EditWork, ACancelDoesNotTakeAModeFromTheWriteThatWaits)
{
    const auto setAndCancel = [&]
    {
        EXPECT_TRUE(Enter(DIAG::MODE_BLK_TARGET, OutOfService));
        EXPECT_TRUE(Request(Type::WriteItem, std::to_string(DIAG::MODE_BLK_TARGET).c_str()));
        Request(Type::Cancel);
    };
    SetMode([&] { WhileWorkerWaits(setAndCancel); });
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1505.1 01"));
    EXPECT_THAT(ReadAuditTrail(), ElementsAre("Diagnostics: Target mode 16 > 1"));
    EXPECT_EQ(Value(DIAG::MODE_BLK_TARGET), Text(OutOfService));
    EXPECT_THAT(Online().GetModifiedParameterIds(), IsEmpty());
}

// The three items are derived from one object. A single read has to announce all of them together
// with the raw status, or the views would show states of different age.
TEST_F(EditWork, OneStatusReadRenewsAllThreeItems)
{
    Read(Device::STATUS_FUNCTION_CHECK);
    WaitForWorker();
    EXPECT_THAT(parent.TakeServices(), ElementsAre("FmsRead 1508"));
    auto updates = TakeUpdates();
    std::erase_if(updates, [](const auto& update) { return update.id != UINotifyValueChanged; });
    EXPECT_THAT(updates,
                ElementsAre(Shows(DIAG::MEASUREMENT_STATUS), Shows(Device::STATUS_FAILURES),
                            Shows(Device::STATUS_FUNCTION_CHECK), Shows(Device::STATUS_OUT_OF_SPEC)));
}

// A refusal by the device concerns one object, so the other reads go on. Two failures of the
// communication in a row end the connection, and the third read is then dropped without a message
// of its own.
TEST_F(EditWork, AFailedReadTakesTheWaitingOnesWithItOnlyWhenTheConnectionEnds)
{
    const std::tuple<const char*, unsigned, Texts> cases[] = {
        {"ServiceError FmsRead 1503",  1, {"FmsRead 1503", "FmsRead 1504", "FmsRead 1502"}},
        {"CommunicationError FmsRead", 2, {"FmsRead 1503", "FmsRead 1504", "Abort"}       },
    };
    for (const auto& [fault, times, services] : cases)
    {
        SCOPED_TRACE(fault);
        frame.TakeCalls();
        parent.Inject(fault, times);
        // The reads have to be queued together, or there would be none waiting when the first one
        // fails.
        WhileWorkerWaits(
            [&]
            {
                for (const ParameterID id : {DIAG::STRATEGY, DIAG::ALERT_KEY, DIAG::TAG_DESC}) Read(id);
            });
        WaitForWorker();
        EXPECT_EQ(parent.TakeServices(), services);
        EXPECT_THAT(Errors(), SizeIs(1));
    }

    // The dropped read is not barred for good: asked again, it reaches the device.
    Run(Type::ReadItem, std::to_string(DIAG::TAG_DESC).c_str());
    EXPECT_THAT(parent.TakeServices(), Contains("FmsRead 1502"));
}

// The status is read in cycles, so a lasting refusal would flood the user with messages. It is
// still asked each time, but told once, and a new connection may tell it again.
TEST_F(EditWork, ARefusedReadLeavesItsValueStaleAndIsToldOnceForEachConnection)
{
    parent.Inject("ServiceError FmsRead 1508");
    for (int connection = 0; connection < 2; ++connection)
    {
        for (int cycle = 0; cycle < 3; ++cycle)
        {
            Read(Device::STATUS_FAILURES);
            WaitForWorker();
        }
        for (const ParameterID id :
             {DIAG::MEASUREMENT_STATUS, Device::STATUS_FAILURES, Device::STATUS_OUT_OF_SPEC})
            EXPECT_FALSE(Item(id).IsValueValid()) << std::hex << id;
        EXPECT_THAT(Errors(), SizeIs(1));
        EXPECT_THAT(parent.TakeServices(), Contains("FmsRead 1508").Times(3));

        frame.Disconnect();
        Connect();
        Run(Type::ConsistencyUpload);
        Forget();
    }
}

// These items come from other services than plain reads of the block, and a failure must leave the
// last value in sight but marked as not valid.
TEST_F(EditWork, IdentificationItemsAreCurrentOnlyWhenTheDeviceHasAnswered)
{
    // The expected texts are taken here, before the loop overwrites the items.
    const struct
    {
        ParameterID id;
        const char* fault;
        std::string value;
    } cases[] = {
        {Device::PD_TAG,            "ServiceError SmIdentify",       Value(Device::PD_TAG)   },
        {Device::DEVICE_ID,         "CommunicationError SmIdentify", Value(Device::DEVICE_ID)},
        {Device::NODE_ID_IN_DEVICE, "ServiceError FmsRead",          "0x20"                  },
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.fault);
        // Question marks stand in for the value, so that the first read proves that it was really
        // renewed.
        Item(c.id).GetValueWrapper()->SetRawBytes(std::vector<BYTE>(32, '?'));
        for (const bool fails : {false, true})
        {
            if (fails) parent.Inject(c.fault, 1);
            Read(c.id);
            WaitForWorker();
            EXPECT_EQ(Item(c.id).IsValueValid(), !fails);
            EXPECT_EQ(Value(c.id), c.value);
            EXPECT_THAT(TakeUpdates(), Contains(Shows(c.id)));
        }
    }
    EXPECT_THAT(Online().GetModifiedParameterIds(), IsEmpty());
}

// The control waits for the end of an edit action. It must come exactly once, also offline or
// without a connection, where the action cannot do its work.
TEST_F(EditWork, AnEditActionEndsAlsoWhereItCannotRun)
{
    const CRecordingControl::Update end{UINotifyEditActionFinished, ""};
    for (const DataSetId dataSet : {OnlineDataSet, OfflineDataSet})
        core->GetDeviceModel()
            .GetParameters()
            .Get(dataSet)
            ->GetPrimitiveParameter(DIAG::STRATEGY)
            ->SetPostEditAction(1, nullptr);
    const _bstr_t id = std::to_string(DIAG::STRATEGY).c_str();

    for (const long uiMode : {UIModeOnline, UIModeOffline})
    {
        Run(Type::PostEditAction, id, uiMode);
        EXPECT_THAT(TakeUpdates(), Contains(end).Times(1)) << uiMode;
    }
    frame.Disconnect();
    Run(Type::PostEditAction, id);
    EXPECT_THAT(TakeUpdates(), Contains(end).Times(1));
}

// None of this touches the bus, so it must work while disconnected.
TEST_F(EditWork, AuditEventsAndUserDocumentationNeedNoDevice)
{
    frame.Disconnect();
    parent.TakeServices();
    // A text that is XML is handed on as it is; plain text is wrapped into an event first.
    const std::pair<const wchar_t*, const char*> events[] = {
        {L"<Event/>",           "OnAuditTrailEvent(<Event/>)"                                  },
        {L"The upload failed.", "<AuditTrailFunctionEvent fdt:display=\"The upload failed.\"/>"},
    };
    for (const auto& [text, event] : events)
    {
        EXPECT_TRUE(Request(Type::AuditEvent, text));
        ASSERT_TRUE(frame.WaitFor("OnEndTransaction"));
        EXPECT_THAT(frame.TakeCalls(), Contains(HasSubstr(event)));
    }

    Run(Type::RegisterUserDocumentation,
        L"<UserDocumentation functionId='10'><DocumentationData title='Mine'/></UserDocumentation>",
        UIModeOffline);
    EXPECT_THAT(Text(core->GetDeviceModel().GetDocumentationService().GetDocumentation(10, false)),
                HasSubstr("Mine"));
    // The upload does need a device: it ends here without a single service.
    Run(Type::ConsistencyUpload);
    EXPECT_THAT(parent.TakeServices(), IsEmpty());
}
