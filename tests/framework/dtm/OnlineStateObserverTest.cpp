/*
 * Feeds state changes of a DTM into a tracker and checks what the observer makes of them on two
 * sides: the calls that reach the frame and the state texts that reach the controls. A test starts
 * a change with NotifyStateChange and then takes the records of frame, controls and log, so that
 * the next check sees only what came after. The form for the frame depends on the DTM's version: a
 * flag for 1.2, an XML document with both states for 1.2.1. The controls get the same text in
 * both.
 */
#include "framework/dtm/OnlineStateObserver.h"

#include <gmock/gmock.h>

#include "framework/foundation/CommunicationError.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/framework/dtm/FramedDTM.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/RecordingSink.h"

using enum DtmState;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
std::string Info(const std::string& state)
{
    return "* 1 <DTMInfo state='" + state + "' />";
}

class OnlineStateObserver : public testing::Test
{
protected:
    void SetUp() override
    {
        // The log belongs to the whole process, so entries of earlier tests are thrown away before
        // this one checks it.
        log.Take();
        observer.Initialize(tracker, dtm, dtm, controls);
    }

    // What the frame has heard since the last time: a flag, or "previous>current" and the error's tag.
    std::string TakeReports()
    {
        // Both forms end up in one string. A frame that got both for one change would give
        // "truegoingOnline>online", which matches neither column of the table below.
        std::string reports;
        for (const Bench::Call& call : frame.GetCalls("OnOnlineStateChanged"))
            reports += call.arguments.at(0);
        for (const Bench::Call& call : frame.GetCalls("OnStateTransition"))
        {
            const IXMLDOMNodePtr transition =
                SelectNode(LoadFdtXml(call.arguments.at(0).c_str(), false), L"/FDT/DtmStateTransition");
            const auto get = [&](const wchar_t* selection, bool required)
            { return Text(CXMLUtilities::GetNodeValue(transition, selection, required)); };
            reports += get(L"PreviousState/@fdt:dtmStateMachine", true) + ">" +
                       get(L"CurrentState/@fdt:dtmStateMachine", true) +
                       get(L"fdt:CommunicationError/@tag", false);
        }
        // The record is emptied only after both forms were read, or the next report would repeat
        // these calls.
        frame.TakeCalls();
        return reports;
    }

    CProcessLog& log = CProcessLog::Get();
    CFramedDTM dtm;
    CStrictFrame& frame = dtm.frame;
    CRecordingSink controls;
    CStateTracker tracker;
    // Declared last and so destroyed first, while the tracker, the DTM and the controls it was
    // initialized with still exist.
    COnlineStateObserver observer;
};

TEST_F(OnlineStateObserver, ReportsEachChangeInTheFormOfTheFramesVersion)
{
    // The tag begins with a blank so that it stands apart in the expected "online>communicationSet
    // lost".
    const _bstr_t error = BuildCommunicationErrorXml(1, L" lost", {}, {}, L"x-schema:FDTDataTypesSchema.xml");
    struct Case
    {
        DtmState previous;
        DtmState current;
        _bstr_t text;
        const char* forControls;
        const char* forVersion12;
        const char* forVersion121;
    };
    // Version 1.2 hears only about entering and leaving Online, so GoingOffline back to Online
    // gives no flag. A change to CommunicationSet that carries a text is "Aborted" for the
    // controls, even if the text holds no error, as in the row with "<FDT/>". In the last row
    // Running has no name in the document, which leaves the part before ">" empty.
    const Case cases[] = {
        {Running,          Configured,       L"",       "Configured",       "",      ""                             },
        {Configured,       CommunicationSet, L"",       "CommunicationSet", "",      ""                             },
        {CommunicationSet, GoingOnline,      L"",       "GoingOnline",      "",      "communicationSet>goingOnline" },
        {GoingOnline,      CommunicationSet, L"<FDT/>", "Aborted",          "",      "goingOnline>communicationSet" },
        {GoingOnline,      Online,           L"",       "Online",           "true",  "goingOnline>online"           },
        {Online,           GoingOffline,     L"",       "GoingOffline",     "",      "online>goingOffline"          },
        {GoingOffline,     Online,           L"",       "Online",           "",      "goingOffline>online"          },
        {GoingOffline,     CommunicationSet, L"",       "CommunicationSet", "false", "goingOffline>communicationSet"},
        {Online,           CommunicationSet, error,     "Aborted",          "false", "online>communicationSet lost" },
        {CommunicationSet, Configured,       L"",       "Configured",       "",      ""                             },
        {Running,          Online,           L"",       "Online",           "",      ">online"                      },
    };
    for (const Case& c : cases)
        for (const FdtVersion version : {FdtVersion_1_2, FdtVersion_1_2_1})
        {
            SCOPED_TRACE("row " + std::to_string(&c - cases) + ", version " + std::to_string(version));
            dtm.fdtVersion = version;
            tracker.NotifyStateChange(c.previous, c.current, c.text);
            EXPECT_EQ(TakeReports(), version == FdtVersion_1_2 ? c.forVersion12 : c.forVersion121);
            EXPECT_THAT(controls.Take(), ElementsAre(Info(c.forControls)));
        }
    EXPECT_EQ(log.Take(), "");
}

TEST_F(OnlineStateObserver, ReportsAChangeWhoseTextIsNoDocument)
{
    // The text serves only to find the error's tag. If it cannot be parsed, the change is still
    // reported without a tag, and the controls still see an abort because the text is not empty.
    dtm.fdtVersion = FdtVersion_1_2_1;
    tracker.NotifyStateChange(Online, CommunicationSet, L"no XML");
    EXPECT_EQ(TakeReports(), "online>communicationSet");
    EXPECT_THAT(controls.Take(), ElementsAre(Info("Aborted")));
    EXPECT_THAT(log.Take(), HasSubstr("Invalid XML format"));
}

TEST_F(OnlineStateObserver, TellsTheControlsWhenTheFrameDoesNotListen)
{
    // With both event interfaces gone, the report fails in either version. The failure must end in
    // the log and not keep the state from the controls.
    frame.LeaveOut(__uuidof(IDtmEvents));
    frame.LeaveOut(__uuidof(IDtmEvents2));
    for (const FdtVersion version : {FdtVersion_1_2, FdtVersion_1_2_1})
    {
        dtm.fdtVersion = version;
        tracker.NotifyStateChange(GoingOnline, Online, {});
        EXPECT_THAT(log.Take(), AllOf(HasSubstr("Failed!"), HasSubstr("-2147467259")));
        EXPECT_THAT(controls.Take(), ElementsAre(Info("Online")));
    }
}

TEST_F(OnlineStateObserver, LeavesTheControlsInTheLastStateWhenTheFrameChangesItFromInside)
{
    // The inner change runs while the outer one is still being reported. The controls must hear of
    // CommunicationSet first, or they would end in a state that the DTM has already left. The
    // inner change sends no flag in version 1.2, so this reaction does not call itself.
    frame.On("OnOnlineStateChanged", [&] { tracker.NotifyStateChange(CommunicationSet, Configured, {}); });
    tracker.NotifyStateChange(GoingOffline, CommunicationSet, {});
    EXPECT_THAT(controls.Take(), ElementsAre(Info("CommunicationSet"), Info("Configured")));
}

TEST_F(OnlineStateObserver, WatchesNoOtherStateAndNoneAfterItsEnd)
{
    tracker.NotifyStateChange(Configured, Zombie, {});
    observer.Terminate();
    // These are all the states that gave a report in the table, so silence here comes from
    // Terminate and not from the choice of state.
    for (const DtmState state : {Online, CommunicationSet, GoingOffline, GoingOnline, Configured})
        tracker.NotifyStateChange(GoingOnline, state, {});
    EXPECT_THAT(controls.Take(), IsEmpty());
    EXPECT_THAT(frame.TakeCalls(), IsEmpty());
}
}  // namespace
