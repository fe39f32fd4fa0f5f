/*
 * Checks the function manager: how it lists functions for the frame, decides on their
 * availability, runs them and builds calls. The fixture plays the device DTM, and its two
 * callbacks forward to onAdjust and onExecute, which a test replaces as needed. GetXML produces
 * the list and also records what the frame was told; later availability checks for non-printing
 * use rely on that record, so many tests call GetFunctions first. Results are observed through the
 * returned XML, the events in notification and the ids in executed.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <future>
#include <thread>

#include "framework/documents/FunctionManager.h"
#include "framework/dtm/DTMBaseCallback.h"
#include "framework/dtm/UIManager.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/framework/documents/Fixtures.h"
#include "tests/support/FakeContainer.h"
#include "tests/support/RecordingNotification.h"
#include "tests/support/TemporaryDirectory.h"

using namespace testing;
using enum FunctionAvailability;

namespace
{
_bstr_t Phase(const std::string& word)
{
    return Document("FDTOperationPhaseSchema", "", "operationPhase='" + word + "'");
}

// The content goes inside the FDTFunctionCall element, which is where an application id belongs.
_bstr_t Call(const std::string& id, const std::string& phase = "engineering", const std::string& content = "")
{
    return Document(
        "DTMFunctionCallSchema",
        "<FDTFunctionCall func:functionId='" + id + "' ops:operationPhase='" + phase + "'>" + content +
            "</FDTFunctionCall>",
        "xmlns:func='x-schema:DTMFunctionsSchema.xml' xmlns:ops='x-schema:FDTOperationPhaseSchema.xml'");
}

// The default label is the one expected when no template has been loaded.
_bstr_t Functions(const std::string& content, const std::string& label = "---")
{
    return Document("DTMFunctionsSchema",
                    "<Functions label='" + label + "' fdt:name='' help=''>" + content + "</Functions>");
}

std::string Status(const std::string& enabled)
{
    return "<Status toggle='0' checked='0' hidden='0' enabled='" + enabled + "' separator='0'/>";
}

// Written as it would stand in a template. The manager knows it only from the list, so executing
// it goes to the callback.
const std::string LedTest = "<Function functionId='201' printable='0'><Status enabled='1'/></Function>";

// Agrees to open any control, so a function that opens its user interface can report success.
class COpeningContainer : public CFakeContainer
{
    bool OpenActiveXControlRequest(const _bstr_t&) override { return true; }
};

class FunctionManager : public Test, public IDTMBaseCallback
{
protected:
    // The UI manager is initialized before it is handed to the function manager. The state
    // Configured has no communication, so functions of mode Offline start enabled and those of
    // mode Online disabled.
    FunctionManager()
    {
        status.SetState(DtmState::Configured, true, {});
        uiManager.Initialize(container, notification);
        manager.Initialize(status, notification, uiManager, this);
    }

    void Callback_AdjustFunctions(IXMLDOMDocument2* functions, long phase) override
    {
        if (onAdjust) onAdjust(functions, phase);
    }
    bool Callback_ExecuteFunction(long id, const _bstr_t& invokeId, _bstr_t&, bool& pending) override
    {
        // Recorded before the hook runs, so a call whose hook throws is still seen.
        executed.push_back(std::to_string(id) + " " + Text(invokeId));
        return onExecute(pending);
    }

    _bstr_t GetFunctions() { return manager.GetXML(Phase("engineering")); }

    // One digit per Status element in document order: 01 means that the first function is disabled
    // and the second enabled.
    std::string GetEnabledFlags()
    {
        std::string flags;
        for (const IXMLDOMNodePtr& flag : SelectNodes(LoadXml(GetFunctions()), L"//Status/@enabled"))
            flags += Text(GetNodeValue(flag));
        return flags;
    }

    // An error of whatever kind counts as not available; tests that care about the code call
    // CheckFunctionAvailable directly.
    bool IsAvailable(long id, bool forPrinting) const
    {
        return !GetFailure([&] { manager.CheckFunctionAvailable(id, forPrinting); }).HasError();
    }

    std::function<void(IXMLDOMDocument2*, long)> onAdjust;
    std::function<bool(bool&)> onExecute = [](bool&) { return true; };
    std::vector<std::string> executed;

    // Members are destroyed in reverse order, so the manager goes first, while the objects it was
    // initialized with still exist.
    CTestStatus status;
    CRecordingNotification notification;
    const std::shared_ptr<IContainerServices> container = std::make_shared<COpeningContainer>();
    CUIManager uiManager;
    CFunctionManagerImpl manager;
};

// The functions are registered before their texts are set, and the text changes between two
// requests. Labels must therefore be looked up when the list is built, not when a function is
// added.
TEST_F(FunctionManager, ListsItsFunctionsInTheLanguageOfTheMoment)
{
    manager.AddStandardFunction(3, ApplicationOnlineParameterize, L"Valve.Control", Online, true)
        .SetName(L"FUNCTION_NAME");
    manager.AddActiveXFunction(10, L"FUNCTION_LABEL", L"About.Control", Always, false);
    // A key without a text appears as the label itself. A function without a name uses its id
    // instead, here 4.
    manager.AddCommandFunction(4, L"key without a text", Offline, true);
    for (const std::string word : {"About", "Info"})
    {
        GetLanguageSupport().SetText(L"FUNCTION_NAME", L"Set up & tune");
        GetLanguageSupport().SetText(L"FUNCTION_LABEL", word.c_str());
        const std::string standard =
            "<StandardFunction fdt:name='Set up &amp; tune' help='' printableStandardFunction='1' "
            "functionId='3'>" +
            Status("0") + "<appId:ApplicationId applicationId='fdtOnlineParameterize'/></StandardFunction>";
        // The text About or Info must appear in the matching round, which would fail if the first
        // list were kept.
        const std::string control = "<Function fdt:name='10' help='' printable='0' label='" + word +
                                    "' hasGUI='1' resizable='1' functionId='10'>" + Status("1") +
                                    "</Function>";
        const std::string command = "<Function fdt:name='4' help='' printable='1' label='key without a text' "
                                    "hasGUI='0' functionId='4'>" +
                                    Status("1") + "</Function>";
        EXPECT_EQ(Parsed(GetFunctions()), Parsed(Functions(standard + control + command)));
    }
}

// Online needs communication, Offline needs its absence, and both Always and an unknown mode are
// enabled in all states.
TEST_F(FunctionManager, AvailabilityFollowsTheCommunication)
{
    // The mode also serves as the id, and the order here fixes the digits: 1011 means that only
    // the second function, Offline, is disabled.
    for (FunctionAvailability mode : {Online, Offline, Always, FunctionAvailability{9}})
        manager.AddCommandFunction(static_cast<long>(mode), L"", mode, false);
    for (long number = 0; number <= static_cast<long>(DtmState::Zombie); number++)
    {
        const DtmState state{number};
        status.SetState(state, true, {});
        const bool hasCommunication = state == DtmState::CommunicationSet || state == DtmState::GoingOnline ||
                                      state == DtmState::Online || state == DtmState::GoingOffline;
        EXPECT_EQ(GetEnabledFlags(), hasCommunication ? "1011" : "0111") << "state " << number;
    }
}

TEST_F(FunctionManager, AnOpenControlIsNotOfferedAgain)
{
    manager.AddActiveXFunction(10, L"", L"About.Control", Always, false);
    manager.AddActiveXFunction(11, L"", L"Other.Control", Always, false);
    // Registering the control marks it as open. Only the function with the same control name is
    // disabled, and unregistering by the view id enables it again.
    uiManager.RegisterControl(L"About.Control", L"view", nullptr);
    EXPECT_EQ(GetEnabledFlags(), "01");
    uiManager.UnregisterControl(L"view");
    EXPECT_EQ(GetEnabledFlags(), "11");
}

// There are two rules. For printing, only the printable mark of the function counts, whatever the
// state; otherwise the last list given to the frame decides.
TEST_F(FunctionManager, AvailableIsWhatTheFrameWasToldLast)
{
    manager.AddCommandFunction(1, L"", Offline, false);
    manager.AddCommandFunction(2, L"", Online, true);
    manager.AddStandardFunction(3, ApplicationObserve, L"", Online, true);
    EXPECT_FALSE(IsAvailable(1, false)) << "nothing was told yet";
    EXPECT_FALSE(IsAvailable(1, true));
    // This function needs communication, which is missing here, yet it can be printed.
    EXPECT_TRUE(IsAvailable(2, true));
    EXPECT_TRUE(IsAvailable(3, true));

    GetFunctions();
    // The new state would swap the two functions, but no new list has been requested, so the old
    // answers still hold.
    status.SetState(DtmState::Online, true, {});
    EXPECT_TRUE(IsAvailable(1, false));
    EXPECT_FALSE(IsAvailable(2, false));

    const CBaseException unknown = GetFailure([&] { manager.CheckFunctionAvailable(99, true); });
    EXPECT_EQ(unknown.GetErrorCode(), ErrorFunctionNotFound);
    EXPECT_EQ(Text(unknown.GetAdditionalText()), "99");
}

TEST_F(FunctionManager, TheDeviceDTMAdjustsTheListForGood)
{
    manager.AddCommandFunction(200, L"", Always, true);
    std::vector<long> phases;
    // The hook edits the list before it is returned. It tolerates a missing entry, so it can run
    // on repeated requests.
    onAdjust = [&](IXMLDOMDocument2* functions, long phase)
    {
        phases.push_back(phase);
        if (const IXMLDOMNodePtr entry = SelectNode(functions, L"//Function[@functionId='200']"))
            CXMLUtilities::RemoveXMLElement(entry);
    };
    // The phase word is case-sensitive: Engineering with a capital letter reaches the hook as
    // PhaseNotSupported, and the request still succeeds.
    for (const char* word : {"service", "Engineering", "runtime"})
        EXPECT_EQ(Parsed(manager.GetXML(Phase(word))), Parsed(Functions("")));
    EXPECT_THAT(phases, ElementsAre(PhaseService, PhaseNotSupported, PhaseRuntime));
    // The function is printable, but the hook removed it from the list, and that overrides the
    // mark.
    EXPECT_FALSE(IsAvailable(200, true));
}

TEST_F(FunctionManager, FunctionsJoinTheOutermostListOfATemplate)
{
    GetLanguageSupport().SetText(L"TESTS_LABEL", L"Tests");
    const std::string inner = "<Functions label='inner'>" + LedTest + "</Functions>";
    const CTemporaryDirectory directory;
    // The label in braces is replaced by the text of that key, so {TESTS_LABEL} becomes Tests.
    manager.LoadTemplateFromFile(directory.Write(L"Functions.xml", Text(Functions(inner, "{TESTS_LABEL}"))));
    // A broken template is refused, and the one loaded before stays in use, as the lists below
    // show.
    EXPECT_EQ(GetErrorCode([&] { manager.LoadTemplate(L"<FDT"); }), ErrorInvalidXml);

    manager.AddCommandFunction(4, L"label", Always, false).SetName(L"name");
    const std::string added =
        "<Function fdt:name='name' help='' printable='0' label='label' hasGUI='0' functionId='4'>" +
        Status("1") + "</Function>";
    // The second request must give the same list; adding to the template itself would list the
    // function twice.
    for (int request = 0; request < 2; request++)
        EXPECT_EQ(Parsed(GetFunctions()), Parsed(Functions(inner + added, "Tests")));
}

// The function is added outside the measured call, so only the request itself is observed.
TEST_F(FunctionManager, RequestsLeaveNothingBehind)
{
    manager.AddCommandFunction(4, L"label", Always, false);
    EXPECT_FALSE(Leaks([&] { GetFunctions(); }));
}

TEST_F(FunctionManager, RefusesWhatItCannotRead)
{
    // This manager was never initialized, unlike the one of the fixture.
    EXPECT_EQ(GetErrorCode([] { CFunctionManagerImpl().GetXML(Phase("service")); }), ErrorNotInitialized);
    EXPECT_EQ(GetErrorCode([&] { manager.GetXML({}); }), ErrorInvalidXml);
    // Well-formed, but without the namespace of the schema, so it is refused like an empty text.
    EXPECT_EQ(GetErrorCode([&] { manager.GetXML(L"<FDT operationPhase='service'/>"); }), ErrorInvalidXml);
    EXPECT_EQ(GetErrorCode([&] { manager.ExecuteFunction(L"", Phase("service")); }), ErrorInvalidXml);
    // Here the document can be loaded, but the id is not a number. In the next case the
    // FDTFunctionCall element is absent. Both surface as COM errors, not as invalid XML.
    EXPECT_EQ(GetErrorCode([&] { manager.ExecuteFunction(L"", Call("three")); }), ErrorCom);
    EXPECT_EQ(GetErrorCode([&] { manager.ExecuteFunction(L"", Document("DTMFunctionCallSchema", "")); }),
              ErrorCom);

    // A duplicate id is refused, and the function added first stays registered.
    const IFunction& first = manager.AddCommandFunction(4, L"", Always, false);
    EXPECT_EQ(GetErrorCode([&] { manager.AddCommandFunction(4, L"", Always, false); }), ErrorInvalidKey);
    EXPECT_EQ(manager.FindFunction(4), &first);
}

// Normally the manager reports the end of a call itself. When the hook sets pending it stays
// silent, leaving the report for later.
TEST_F(FunctionManager, TheFrameLearnsTheEndOfACallUnlessItIsPending)
{
    struct Case
    {
        const char* name;
        std::function<bool(bool&)> hook;
        std::vector<std::string> events;
        WORD error;
    };
    // An exception has two effects: the frame is told that the call failed, and the caller still
    // receives an error.
    const auto fail = [](bool&) -> bool { throw std::runtime_error("no LED"); };
    // The assignment also supplies the return value, so this hook reports success and pending
    // together.
    const auto defer = [](bool& pending) { return pending = true; };
    const auto succeed = [](bool&) { return true; };
    const auto refuse = [](bool&) { return false; };
    const Case cases[] = {
        {"success",   succeed, {"FunctionFinished call 1"}, 0                     },
        {"refusal",   refuse,  {"FunctionFinished call 0"}, 0                     },
        {"exception", fail,    {"FunctionFinished call 0"}, ErrorStandardException},
        {"pending",   defer,   {},                          0                     },
    };
    manager.LoadTemplate(Functions(LedTest));
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        onExecute = c.hook;
        EXPECT_EQ(GetErrorCode([&] { manager.ExecuteFunction(L"call", Call("201")); }), c.error);
        EXPECT_EQ(notification.TakeEvents(), c.events);
        // The exchange empties the record, so the next case starts afresh.
        EXPECT_THAT(std::exchange(executed, {}), ElementsAre("201 call"));
    }
}

// The id 201 is both in the template and registered as a command object. The object takes
// precedence, so the callback is not asked.
TEST_F(FunctionManager, ACommandRunsByItself)
{
    struct CCommand : CFunctionBase, IFunctionCommand
    {
        using CFunctionBase::CFunctionBase;
        void Execute(const _bstr_t& invokeId, IDTMNotification* sink) override
        {
            // The command reports its own end, and exactly one event is expected, so the manager
            // must not add another.
            sink->SignalFunctionFinished(invokeId, true);
        }
    };
    manager.LoadTemplate(Functions(LedTest));
    manager.RegisterFunction(std::make_unique<CCommand>(201));
    manager.ExecuteFunction(L"call", Call("201"));
    EXPECT_THAT(notification.TakeEvents(), ElementsAre("FunctionFinished call 1"));
    EXPECT_THAT(executed, IsEmpty());
}

TEST_F(FunctionManager, AUserInterfaceIsOpenedNotExecuted)
{
    CFunctionBase& function =
        manager.AddStandardFunction(3, ApplicationObserve, L"Valve.Control", Always, true);
    // Executing such a function is refused both times, but the additional text depends on whether
    // the list has been requested.
    const auto getRefusal = [&]
    {
        const CBaseException failure = GetFailure([&] { manager.ExecuteFunction(L"call", Call("3")); });
        EXPECT_EQ(failure.GetErrorCode(), ErrorFunctionNotFound);
        return Text(failure.GetAdditionalText());
    };
    EXPECT_EQ(getRefusal(), "3");
    GetFunctions();
    EXPECT_EQ(getRefusal(), "3 (is user interface!)");

    // The function object can still open its control when called directly. The cast goes sideways
    // from one base to another and throws if the object is no command.
    dynamic_cast<IFunctionCommand&>(function).Execute(L"open", &notification);
    EXPECT_THAT(notification.TakeEvents(), ElementsAre("FunctionFinished open 1"));
}

// Looking up the program id returns the stored name even if nothing is installed under it. Looking
// up the class id has to resolve that name and fails for an unknown one.
TEST_F(FunctionManager, NamesTheControlOfAFunction)
{
    manager.AddActiveXFunction(1, L"", L"Msxml2.DOMDocument.3.0", Online, false);
    manager.AddActiveXFunction(2, L"", L"{E6213558-D9E0-4d61-BCB7-2F81576AD2FD}", Online, false);
    manager.AddActiveXFunction(3, L"", L"Not.Installed", Online, false);
    manager.AddCommandFunction(4, L"", Always, false);

    EXPECT_EQ(Text(manager.FindActiveXProgId(Call("3"))), "Not.Installed");
    // Resolved through the registration on the machine, so MSXML 3.0 must be present.
    EXPECT_EQ(Text(manager.FindActiveXClassId(Call("1"))), "F5078F32-C551-11D3-89B9-0000F81FE221");
    // A class id given in braces comes back without them and in upper case, so 4d61 becomes 4D61.
    EXPECT_EQ(Text(manager.FindActiveXClassId(Call("2"))), "E6213558-D9E0-4D61-BCB7-2F81576AD2FD");
    EXPECT_EQ(GetErrorCode([&] { manager.FindActiveXClassId(Call("3")); }), ErrorInvalidProgId);
    // Function 4 has no control and function 5 does not exist; both give the same error.
    for (const char* id : {"4", "5"})
        EXPECT_EQ(GetErrorCode([&] { manager.FindActiveXProgId(Call(id)); }), ErrorFunctionNotFound);
}

TEST_F(FunctionManager, BuildsCallsThatItReadsItself)
{
    // With false no availability check is made: function 7 is not even registered yet.
    const _bstr_t call = manager.BuildFunctionCall(7, false, PhaseCommissioning, NoApplicationId);
    EXPECT_EQ(Parsed(call), Parsed(Call("7", "commissioning")));
    EXPECT_EQ(manager.GetFunctionId(call), 7);

    manager.AddCommandFunction(7, L"", Online, true);
    // With true the check is made, and it passes for printing because the function is printable.
    // The plain call below fails for the same function, since no list has been requested.
    EXPECT_EQ(
        Parsed(manager.BuildPrintFunctionCall(7, true, PhaseNotSupported, ApplicationOnlineParameterize)),
        Parsed(Call("7", "notSupported", "<appId:ApplicationId applicationId='fdtOnlineParameterize'/>")));
    EXPECT_EQ(GetErrorCode([&] { manager.BuildFunctionCall(7, true, PhaseService, NoApplicationId); }),
              ErrorFunctionNotFound);
    EXPECT_EQ(GetErrorCode([&] { manager.BuildPrintFunctionCall(8, true, PhaseService, NoApplicationId); }),
              ErrorFunctionNotFound);
}

TEST_F(FunctionManager, AnotherThreadNeitherWaitsForTheHookNorSeesItsHalfDoneWork)
{
    manager.AddCommandFunction(3, L"", Always, true);
    // Declared outside the hook because the future of std::async waits for its task when
    // destroyed, which inside the hook would block before the hook had returned.
    std::future<bool> printable;
    onAdjust = [&](IXMLDOMDocument2* functions, long)
    {
        // The entry is already gone from the list being edited, but the other thread must still
        // get its answer from the finished state.
        CXMLUtilities::RemoveXMLElement(SelectNode(functions, L"//Function"));
        printable = std::async(std::launch::async, [&] { return IsAvailable(3, true); });
        // If the manager held its lock during the hook, the other thread would wait for it and
        // this would fail after a minute instead of hanging forever.
        EXPECT_EQ(printable.wait_for(std::chrono::seconds(60)), std::future_status::ready);
    };
    GetFunctions();
    EXPECT_TRUE(printable.get());
}

TEST_F(FunctionManager, AnotherThreadAsksWhileTheListIsRefreshed)
{
    manager.AddCommandFunction(3, L"", Always, true);
    // Without this first list the function would rightly be refused, and the count below would
    // mean nothing.
    GetFunctions();
    std::atomic<int> refusals = 0;
    std::jthread printer(
        [&](std::stop_token stop)
        {
            while (!stop.stop_requested()) refusals += !IsAvailable(3, false);
        });
    for (int request = 0; request < 100; request++) GetFunctions();
    // Assigning an empty thread asks the running one to stop and joins it, so the count is final
    // when it is compared.
    printer = {};
    EXPECT_EQ(refusals, 0);
}

// An empty file name is treated like a missing file: the result is a null window, not an
// exception.
TEST(HtmlHelp, AMissingFileOpensNoWindow)
{
    EXPECT_EQ(ShowHtmlHelpContext(L"missing.chm", 1), nullptr);
    EXPECT_EQ(ShowHtmlHelpContext({}, 1), nullptr);
}
}  // namespace
