/*
 * Asks a DTM for its documentation and checks the lines of the page and the services on the bus.
 * The page is to show what the device holds at that moment, not the edits a user has open, and the
 * data set has to be left as it was. A print waits for the worker while it lets the messages of
 * its thread through, so other calls can arrive in the middle of it. Many tests use that to edit,
 * cancel, print again or release the DTM during a print, from this thread through CPosted or from
 * inside an event through Once(). Calls that could not be served without blocking each other are
 * answered with an empty text.
 */
#include "DeviceModel/model/DocumentationService.h"
#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/FunctionId.h"
#include "framework/dtm/BlockingWork.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/GIT.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/Thread.h"
#include "tests/framework/core/CoreTest.h"
#include "tests/support/Printout.h"

using namespace testing;
using Ids::AOTB;

namespace
{
// Objects of the positioner.
constexpr unsigned CutoffHigh = 1115, CutoffLow = 1116, Temperature = 1135, FlowCharacteristic = 1147,
                   CurveOutputs = 1151;
constexpr double CustomCharacteristic = 3;

constexpr wchar_t Procedure[] = L"AOTB__METHOD__autosetup_method";  // begins with a question

// Runs its action from the next message loop of this thread, outside any call from the DTM.
class CPosted : public IDecoupledMessages
{
public:
    // The object has to live until a message loop has run, as its window receives the message. The
    // action is declared before the window, so it exists before a message can ask for it.
    explicit CPosted(std::function<void()> action) : m_action(std::move(action))
    {
        EXPECT_TRUE(m_window.Create(this));
        PostMessageW(m_window.GetWindow(), WM_DECOUPLED_MESSAGE, 0, 0);
    }

private:
    // An exception must not leave through the window procedure, so it is turned into a test
    // failure here.
    void OnDecoupledMessage(UINT, WPARAM, LPARAM) override { EXPECT_NO_THROW(m_action()); }
    void AsynchronousReleaseDTM() override {}

    const std::function<void()> m_action;
    CMessageDecoupler m_window;
};

class Print : public CCoreTest
{
protected:
    Print() { Create(); }

    _bstr_t GetText() { return frame.GetDocumentation(FunctionOnlineParameterize); }
    std::vector<std::string> GetLines() { return ReadPrintout(GetText()); }

    void GoOnline()
    {
        Connect();
        Request(EditSessionRequestType::ConsistencyUpload);
        WaitForWorker();
        // Drops the services and calls of the upload, so that a test counts those of its prints.
        parent.TakeServices();
        frame.TakeCalls();
    }

    IVirtualMemory& GetStore() { return *core->GetDeviceModel().GetParameters().Get(OnlineDataSet); }
    CPrimitiveParameter& Get(ParameterID id) { return *GetStore().GetPrimitiveParameter(id); }
    _bstr_t Edit(ParameterID id, const _bstr_t& value)
    {
        // Returns the reason for a refusal, or an empty text if the value was accepted.
        return Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, UIModeOnline, id, value);
    }

    // Matches a line of a printout.
    Matcher<std::string> Shows(ParameterID id, const std::string& value)
    {
        // With an empty value this matches the item whatever its value is, which is how tests ask
        // whether it is on the page at all.
        return HasSubstr("/" + Text(Get(id).GetLabelText()) + " = " + value);
    }

    size_t CountErrors(const wchar_t* key)
    {
        // The calls are not taken, so the count grows over a test: 1 after the first refusal, 2
        // after the second.
        return std::ranges::count(frame.GetCalls("OnErrorMessage"), Text(GetLanguageText(key)),
                                  [](const Bench::Call& call) { return call.arguments.at(0); });
    }

    // All of the online data set that a print could disturb.
    std::string DescribeStore()
    {
        // Labels, visibility and limits depend on other values, so a print that puts device values
        // into the data set could change them without touching the item itself.
        std::string text;
        for (const ParameterID id : GetStore().GetParameterIds())
        {
            const auto* const each = dynamic_cast<CPrimitiveParameter*>(GetStore().GetParameter(id));
            if (!each) continue;
            text += std::to_string(id) + " " + Text(each->GetLabel()) + (each->IsVisible() ? "" : " hidden");
            if (const auto* const number = dynamic_cast<const CNumericParameter*>(each))
                text += " " + Text(number->GetMinimumText() + L" " + number->GetMaximumText());
            text += "\n";
        }
        return text;
    }

    // Runs the action once, inside the next such call to the frame.
    void Once(const std::string& method, const std::function<void()>& action)
    {
        frame.On(method,
                 [action, isDone = std::make_shared<bool>()]
                 {
                     // The flag is set before the action runs, so an event that arrives during the
                     // action does not start it again. It is shared because the handler may be
                     // copied, and the copies have to know of each other.
                     if (!std::exchange(*isDone, true)) action();
                 });
    }
};

TEST_F(Print, ShowsWhatTheDeviceHoldsNowAndReadsNothingTwice)
{
    GoOnline();
    positioner.SetNumber({Temperature}, 47.25);
    positioner.SetNumber({CutoffHigh}, 90);
    positioner.SetNumber({FlowCharacteristic}, CustomCharacteristic);  // brings the curve onto the page

    const std::vector<std::string> lines = GetLines();

    EXPECT_THAT(lines, Contains(Shows(AOTB::TEMP, "47.25")));
    EXPECT_THAT(lines, Contains(AllOf(Shows(AOTB::FINAL_VALUE_CUTOFF_HI, "90.00"),
                                      EndsWith("[-19999.00 to 19999.00]"))));
    EXPECT_THAT(lines, Contains(AllOf(Shows(AOTB::FINAL_VALUE_RANGE_EU_100, ""), EndsWith("100.0 %"))));
    EXPECT_THAT(lines, Contains(Shows(AOTB::IN16, "100.00")));
    EXPECT_THAT(lines,
                Contains(Shows(Ids::DIAG::STICK_SLIP_COUNT_THRESHOLD, "50 [0 to 255]")));  // not padded
    EXPECT_THAT(lines, Contains(HasSubstr("/Set point status = Good")));
    EXPECT_THAT(lines, Each(Not(HasSubstr("##"))));
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), IsEmpty());

    std::vector<std::string> services = parent.TakeServices();
    std::ranges::sort(services);
    // After sorting, equal services stand side by side, so finding no equal neighbours means that
    // no service was sent twice.
    EXPECT_EQ(std::ranges::adjacent_find(services), services.end()) << PrintToString(services);
    EXPECT_THAT(services, Contains("FmsRead 1151"));

    // With another characteristic the curve leaves the page, and then it must not be read either.
    positioner.SetNumber({FlowCharacteristic}, 0);
    EXPECT_THAT(GetLines(), Not(Contains(Shows(AOTB::OUT1, ""))));
    EXPECT_THAT(parent.TakeServices(), Not(Contains("FmsRead 1151")));
}

TEST_F(Print, ReadsWhatAWaitingRequestIsToRead)
{
    GoOnline();
    positioner.SetNumber({Temperature}, 47.25);
    // Asks the optimizer as a waiting request would. The print must not count on that request and
    // has to read the item itself.
    core->GetDeviceModel().GetCommunicationService().GetCommunicationOptimizer().IsReadNeeded(AOTB::TEMP);

    EXPECT_THAT(GetLines(), Contains(Shows(AOTB::TEMP, "47.25")));
}

TEST_F(Print, ReadsTheNodeAddressWhereItIsShown)
{
    constexpr ParameterID Address = Ids::Device::NODE_ID_IN_DEVICE;
    GoOnline();
    Get(Address).SetVisible(true);
    // 0x20 is 32, the address of a new DTM.
    EXPECT_THAT(GetLines(), Contains(Shows(Address, "0x20")));

    // A service error concerns this one item. The address is printed as stored, and the
    // temperature is still read from the device.
    parent.Inject("ServiceError FmsRead 334");
    positioner.SetNumber({Temperature}, 47.25);
    EXPECT_THAT(GetLines(), AllOf(Contains(Shows(Address, "0x20")), Contains(Shows(AOTB::TEMP, "47.25"))));
    EXPECT_EQ(CountErrors(L"ERROR_UPLOAD_PRINT"), 1u);
}

TEST_F(Print, AFailedReadIsReportedAndTheRestPrintedAsStored)
{
    GoOnline();
    // A complete print as the measure: the one with the failure must have as many lines.
    const size_t count = GetLines().size();
    positioner.SetNumber({CutoffHigh}, 90);
    positioner.SetNumber({CutoffLow}, 10);
    positioner.SetNumber({Temperature}, 47.25);
    // Unlike a service error, this ends the reading. The upper cutoff was read before it and shows
    // 90.00; the lower one and the temperature keep their stored values, although the device has
    // others.
    parent.Inject("CommunicationError FmsRead 1116");

    const std::vector<std::string> lines = GetLines();

    EXPECT_EQ(lines.size(), count);
    EXPECT_THAT(lines, Contains(Shows(AOTB::FINAL_VALUE_CUTOFF_HI, "90.00")));
    EXPECT_THAT(lines, Contains(Shows(AOTB::FINAL_VALUE_CUTOFF_LO, "0.50")));
    EXPECT_THAT(lines, Contains(Shows(AOTB::TEMP, "31.50")));
    EXPECT_THAT(parent.TakeServices(), Contains("FmsRead 1135").Times(1));  // by the first print
    EXPECT_EQ(CountErrors(L"ERROR_UPLOAD_PRINT"), 1u);
}

TEST_F(Print, TheFirstOneChecksTheDeviceAndReadsNothingOfAWrongOne)
{
    Connect();
    parent.Inject("WrongDevice");

    // Any value will do for the line; what counts is that 1135 was not read from the wrong device.
    EXPECT_THAT(GetLines(), Contains(Shows(AOTB::TEMP, "")));
    EXPECT_EQ(frame.GetCalls("UserDialog").size(), 1u);
    EXPECT_THAT(parent.TakeServices(), Not(Contains("FmsRead 1135")));
}

TEST_F(Print, TellsNothingAgainThatTheUserHearsWhileItWaits)
{
    Connect();
    parent.Inject("WrongDevice");
    parent.HoldAt("SmIdentify");
    Request(EditSessionRequestType::ConsistencyUpload);
    WaitUntil([&] { return parent.IsHolding(); });
    // The print waits for the check that the parent is holding, and this thread is the one that
    // has to let it go on. Posted, the Resume runs from the message loop inside the print; without
    // it neither would end.
    const CPosted resume([&] { parent.Resume(); });

    EXPECT_THAT(GetLines(), Not(IsEmpty()));
    EXPECT_EQ(frame.GetCalls("UserDialog").size(), 1u);
}

TEST_F(Print, OfflineShowsTheStoredValues)
{
    GoOnline();
    // Stores the values of the device. The edit of 80 comes after it, so the offline page has to
    // show the stored 99.50 while the edit stays open.
    GetText();
    Edit(AOTB::FINAL_VALUE_CUTOFF_HI, L"80");
    frame.Disconnect();

    EXPECT_THAT(GetLines(),
                IsSupersetOf({Shows(AOTB::TEMP, "31.50"), Shows(AOTB::FINAL_VALUE_CUTOFF_HI, "99.50")}));
    EXPECT_EQ(Text(Get(AOTB::FINAL_VALUE_CUTOFF_HI).GetEngineeringValue()), "80.00");
    GetText();
    EXPECT_EQ(frame.GetCalls("UserDialog").size(), 1u) << "that there is no connection, only once";
}

TEST_F(Print, SaysBelowItsTitleWhereItMayShowStartValues)
{
    const auto getNote = [&]
    {
        const std::string line = GetLines().at(0);
        // The note stands before the first slash of the first line, and this part is empty if
        // there is none.
        return line.substr(0, line.find('/'));
    };
    const std::string note = Text(GetLanguageText(L"printingStoredValues"));
    EXPECT_EQ(getNote(), note);
    GoOnline();
    EXPECT_EQ(getNote(), "");
    // One failed read is enough for the note, because the page then holds values that did not come
    // from the device just now.
    parent.Inject("CommunicationError FmsRead 1116", 1);
    EXPECT_EQ(getNote(), note);
    frame.Disconnect();
    EXPECT_EQ(getNote(), note);
}

TEST_F(Print, IsTheSameWhateverIsEditedMeanwhile)
{
    // Each edit would change the page in its own way if the print looked at it. The second is
    // refused because 85 lies above the 80 just entered, yet it counts among the modified
    // parameters, so four are expected.
    const struct
    {
        ParameterID id;
        const wchar_t* value;
    } edits[] = {
        {AOTB::FINAL_VALUE_CUTOFF_HI, L"80"}, // moves a limit
        {AOTB::FINAL_VALUE_CUTOFF_LO, L"85"}, // is refused, and stays
        {AOTB::FLOW_CHARACTERISTIC,   L"0" }, // hides the curve
        {AOTB::ACTUATOR_SIZE,         L"0" }, // shows the tuning
    };
    const auto edit = [&]
    {
        for (const auto& [id, value] : edits) Edit(id, value);
    };
    positioner.SetNumber({FlowCharacteristic}, CustomCharacteristic);
    GoOnline();
    GetText();
    const std::vector<std::string> services = parent.TakeServices();

    double point = 0;
    // The edits are made before the print, at its first service and at its last. The services come
    // from the unedited print above, so the moments follow the real order of reading.
    for (const std::string& moment : {std::string(), services.front(), services.back()})
    {
        SCOPED_TRACE(moment);
        // Gives the device a new curve value in each round, 1, 2 and 3, so that a page left from
        // an earlier round would be noticed.
        positioner.SetNumber({CurveOutputs, 1}, ++point);
        const auto editMeanwhile = [&]
        {
            // The edits may start only when the chosen service is held, otherwise they could fall
            // before or after the intended moment.
            WaitUntil([&] { return parent.IsHolding(); });
            edit();
            parent.Resume();
        };
        if (moment.empty())
            edit();
        else
        {
            parent.HoldAt(moment);
            Once("OnProgress", editMeanwhile);
        }
        const std::vector<std::string> edited = GetLines();
        EXPECT_EQ(parent.TakeServices(), services);
        EXPECT_EQ(GetStore().GetModifiedParameterIds().size(), std::size(edits));
        // Discards the edits, so that the next print is the undisturbed one to compare with.
        Request(EditSessionRequestType::Cancel);
        EXPECT_THAT(edited, ElementsAreArray(GetLines()));
        parent.TakeServices();
    }
}

TEST_F(Print, LeavesLabelsRangesAndOpenEditsAsTheyWere)
{
    GoOnline();
    GetText();
    ASSERT_EQ(Text(Edit(AOTB::FINAL_VALUE_CUTOFF_HI, L"80")), "");
    ASSERT_EQ(Text(Edit(AOTB::FLOW_CHARACTERISTIC, L"3")), "");
    // Must be refused and still be kept: the refused text is also something a print could lose.
    ASSERT_NE(Text(Edit(AOTB::FINAL_VALUE_CUTOFF_LO, L"85")), "");
    const std::string before = DescribeStore();
    const std::vector<ParameterID> edited = GetStore().GetModifiedParameterIds();
    positioner.SetNumber({CutoffHigh}, 90);

    for (const bool fails : {false, true})
    {
        SCOPED_TRACE(fails);
        // The second pass breaks off in the middle of the reading, and the edits have to be put
        // back on that way too.
        if (fails) parent.Inject("CommunicationError FmsRead 1135");
        const std::vector<std::string> lines = GetLines();

        EXPECT_THAT(lines,
                    Contains(Shows(AOTB::FINAL_VALUE_CUTOFF_HI, "90.00")));  // the device's, not the edit
        EXPECT_THAT(lines, Not(Contains(Shows(AOTB::IN1, ""))));
        EXPECT_EQ(DescribeStore(), before);
        EXPECT_EQ(GetStore().GetModifiedParameterIds(), edited);
        EXPECT_EQ(Text(Get(AOTB::FINAL_VALUE_CUTOFF_HI).GetEngineeringValue()), "80.00");
        EXPECT_TRUE(Get(AOTB::FINAL_VALUE_CUTOFF_LO).HoldsRefusedValue());
    }
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(Print, DoesNotBringBackEditsThatAreDiscardedMeanwhile)
{
    GoOnline();
    for (const long uiMode : {UIModeOffline, UIModeOnline})
    {
        SCOPED_TRACE(uiMode);
        ASSERT_EQ(Text(Edit(AOTB::FINAL_VALUE_CUTOFF_HI, L"80")), "");
        // Cancelling offline leaves the online edit alone, so it must still be there after the
        // print. Cancelling online discards it, and the print must not restore what it had put
        // aside before.
        Once("OnProgress", [&] { Request(EditSessionRequestType::Cancel, {}, uiMode); });
        GetText();
        EXPECT_EQ(Get(AOTB::FINAL_VALUE_CUTOFF_HI).GetValueWrapper()->IsUnchanged(), uiMode == UIModeOnline);
    }
}

TEST_F(Print, AnswersNothingToWhatCannotBePrinted)
{
    frame.TakeCalls();
    for (const _bstr_t& call :
         {Bench::WriteFunctionCall(FunctionAbout), Bench::WriteFunctionCall(77),
          Bench::WriteFunctionCall(FunctionUnlistedOnlineUI), _bstr_t(L"<no"), _bstr_t()})
        EXPECT_EQ(Text(Fetch(frame.GetDtm(), &IDtmDocumentation::GetDocumentation, call)), "") << Text(call);
    EXPECT_THAT(frame.TakeCalls(), IsEmpty());

    // Keeps the object alive, so that a DTM which has already been released can still be asked.
    const IUnknownPtr released = frame.GetDtm();
    frame.Release();
    EXPECT_EQ(Text(Fetch(released, &IDtmDocumentation::GetDocumentation, Bench::WriteFunctionCall(3))), "");
}

TEST_F(Print, IsRefusedWhileAProcedureRunsOrIsAboutTo)
{
    Connect();
    OpenControl();
    const auto start = [&]
    { Ask(frame.GetDtm(), &IMethodInteraction::StartMethod, control->progId, _bstr_t(Procedure)); };

    start();
    WaitUntil([&] { return !parent.TakeServices().empty(); });  // its identity check has begun
    // The procedure has not put its question yet, but its start already forbids printing.
    EXPECT_EQ(Text(GetText()), "");
    EXPECT_EQ(CountErrors(L"NO_PRINTING_METHOD_RUNNING"), 1u);

    EXPECT_EQ(Text(GetText()), "");
    EXPECT_EQ(CountErrors(L"NO_PRINTING_METHOD_RUNNING"), 2u);

    Ask(frame.GetDtm(), &IMethodInteraction::CancelMethod, _bstr_t());
    WaitForWorker();
    EXPECT_THAT(GetLines(), Not(IsEmpty()));
}

TEST_F(Print, ReturnsWhenTheQueueRefusesOrFlushesIt)
{
    GoOnline();
    Ask(frame.GetDtm(), &IDTMBaseServices::SetItem, _bstr_t(L"MaxNumberOfWorkerQueueItems"), _variant_t(1L));
    // Holding the lock of the data set keeps the worker in the read that is requested next, so the
    // queue behind it stays under the control of the test.
    CAutoLock holdsUpTheWorker(*GetStore().GetLock());
    ASSERT_TRUE(Request(EditSessionRequestType::ReadItem, CConversions::ulong_to_bstr(AOTB::TEMP)));
    // The queue takes one item. The audit event is accepted once the worker has taken the read
    // out, and from then on it fills the queue itself.
    WaitUntil([&] { return Request(EditSessionRequestType::AuditEvent); });  // the read has left the queue

    const CPosted release([&] { EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToReleaseCommunication)); });
    EXPECT_EQ(Text(GetText()), "");  // flushed
    EXPECT_EQ(Text(GetText()), "");  // refused
    // Has to come before the wait, as the worker needs the lock to finish its read and the
    // release.
    holdsUpTheWorker.Unlock();
    ASSERT_TRUE(frame.WaitFor("OnPreparedToReleaseCommunication"));
}

TEST_F(Print, ASecondOneThatComesThroughTheMessagePumpGetsItsOwnText)
{
    GoOnline();
    std::vector<std::string> inner;
    // Runs from the message loop of the first print, so the second begins and ends while the first
    // is still waiting. Both must return the full page.
    const CPosted second([&] { inner = GetLines(); });

    const std::vector<std::string> outer = GetLines();
    EXPECT_THAT(outer, Not(IsEmpty()));
    EXPECT_EQ(inner, outer);
}

TEST_F(Print, FromInsideAnEventOfAnotherThreadIsRefusedWithAMessage)
{
    GoOnline();
    std::vector<std::string> inner;
    const auto print = [&] { inner.push_back(Text(GetText())); };

    // The first of three threads that call the frame. Each of them is waiting for its event to
    // return, so a print from inside it could not be served.
    WhileWorkerWaits(print);

    Once("OnProgress", print);  // the ticker
    EXPECT_THAT(GetLines(), Not(IsEmpty()));

    Once("OnOnlineStateChanged", print);  // the thread of the parent's answers
    // Breaks the connection at the read requested next, which brings the state event from the
    // third thread.
    parent.Inject("ParentAborts FmsRead 1135", 1);
    Request(EditSessionRequestType::ReadItem, CConversions::ulong_to_bstr(AOTB::TEMP));
    WaitUntil([&] { return inner.size() == 3; });
    EXPECT_THAT(inner, Each(""));
    EXPECT_EQ(CountErrors(L"NO_PRINTING_BUSY"), 3u);
}

TEST_F(Print, ThatAThirdPartyAsksForDuringACallToTheFrameIsEmpty)
{
    Connect();
    parent.Inject("WrongDevice");
    // An interface pointer belongs to the apartment it was obtained in, so the third party gets
    // its own through the global interface table. The cookie is revoked at the end, because the
    // table holds a reference to the DTM.
    const DWORD cookie = GetGIT().RegisterInterface(frame.GetDtm(), __uuidof(IUnknown));
    std::vector<std::string> inner;
    const auto print = [&]
    {
        inner.push_back(Text(Fetch(GetGIT().Get<IUnknown>(cookie), &IDtmDocumentation::GetDocumentation,
                                   Bench::WriteFunctionCall(FunctionOnlineParameterize))));
    };
    const auto letThirdPartyPrint = [&]
    {
        Threading::CThreadHandle thirdParty;
        Threading::BeginThread(thirdParty, print);
        // Lets messages through while it waits, since the call of the third party may need this
        // thread to get on.
        WaitForHandleWithMessagePump(thirdParty.GetHandle(), INFINITE);
    };
    Once("OnOnlineStateChanged", letThirdPartyPrint);  // the thread of the parent's answers
    Once("UserDialog", letThirdPartyPrint);            // the worker

    EXPECT_THAT(GetLines(), Not(IsEmpty()));
    EXPECT_THAT(inner, ElementsAre("", ""));
    GetGIT().RevokeInterface(cookie);
}

TEST_F(Print, IsNotRefusedForAnEventThatOnlyWaitsForItsTurn)
{
    GoOnline();
    Threading::CEvent called{true, false}, served{true, false};
    Threading::CThreadHandle caller;
    Threading::BeginThread(caller,
                           [&]
                           {
                               // Stands for a thread that is calling the frame and waits for its
                               // turn. Both objects end with this function, in reverse order, once
                               // the event has been served.
                               const CBlockingWork work(*core);
                               const CStandingCall call;
                               called.Set();
                               WaitForSingleObject(served.GetHandle(), INFINITE);
                           });
    WaitForSingleObject(called.GetHandle(), INFINITE);
    // Serves the call from the message loop of the print and waits until its thread has ended. The
    // print therefore has to wait and let messages through, and a refusal at first sight of a
    // standing call would be wrong.
    const CPosted event(
        [&]
        {
            served.Set();
            WaitForSingleObject(caller.GetHandle(), INFINITE);
        });

    EXPECT_NE(Text(GetText()), "");
    WaitForHandleWithMessagePump(caller.GetHandle(), INFINITE);
}

TEST_F(Print, SurvivesTheReleaseOfTheDTMInTheMiddle)
{
    GoOnline();
    // Slows the bus so that the release falls into the reading and not behind it.
    parent.Inject("SlowBus=10");
    IDtmDocumentation* const notHeld = IDtmDocumentationPtr(frame.GetDtm());
    const auto release = [&]
    {
        WaitUntil([&] { return !parent.TakeServices().empty(); });
        frame.Release();
    };
    // Declared out here so that the posted action outlives the progress event that creates it.
    std::optional<CPosted> posted;
    Once("OnProgress", [&] { posted.emplace(release); });  // the worker has the print in hand

    _bstr_t text;
    // The pointer holds no reference, so the DTM has to keep itself alive until the call is over.
    // It still returns a page, and notHeld must not be used again.
    EXPECT_EQ(notHeld->GetDocumentation(Bench::WriteFunctionCall(3), text.GetAddress()), S_OK);
    EXPECT_EQ(frame.GetCalls("OnPreparedToRelease").size(), 1u);
    EXPECT_THAT(ReadPrintout(text), Not(IsEmpty()));
}

TEST_F(Print, AViewsRequestReachesTheFrameWhereItCanFetchThePage)
{
    GoOnline();
    std::vector<std::string> lines;
    // The page is fetched inside the event itself. For the events above that is refused, so this
    // one has to reach the frame on a thread where printing is possible.
    frame.On("OnPrint", [&] { lines = GetLines(); });

    EXPECT_TRUE(Request(EditSessionRequestType::Print, L"3"));
    EXPECT_THAT(lines, Contains(Shows(AOTB::TEMP, "31.50")));

    Request(EditSessionRequestType::Print, L"10");  // not printable
    EXPECT_EQ(frame.GetCalls("OnPrint").size(), 1u);
}
}  // namespace
