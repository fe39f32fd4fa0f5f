/*
 * Drives a DTM through its life in a test frame and checks its writes to the positioner against
 * the ledger. Advance attaches a DTM or takes the first step that it accepts. Its calls to the
 * frame arrive in OnEvent, which sets flags that LetGo and Settle wait for. Settle sends a mark
 * through the DTM's worker and a change to the controls, and looks for lost values only once the
 * mark is back. Closing a control merely marks it; Tidy destroys its window later.
 */
#include "tests/endurance/Place.h"

#include <gtest/gtest.h>

#include "bench/frame/Product.h"
#include "framework/foundation/EditSession.h"
#include "tests/endurance/WatchedDTM.h"
#include "tests/support/ControlFace.h"
#include "tests/support/StrictFrame.h"
#include "tests/support/Text.h"

namespace
{
// Only calls named here reach OnEvent, so whatever it tests for must stand in this list.
constexpr const char* Events[] = {
    "SaveRequest",
    "LockDataSet",
    "UnlockDataSet",
    "OpenActiveXControlRequest",
    "CloseActiveXControlRequest",
    "UserDialog",
    "OnParameterChanged",
    "OnErrorMessage",
    "OnProgress",
    "OnApplicationClosed",
    "OnFunctionChanged",
    "OnPrint",
    "OnOnlineStateChanged",
    "OnPreparedToRelease",
    "OnPreparedToReleaseCommunication",
    "OnInvokedFunctionFinished",
    "OnStateTransition",
    "OnStartTransaction",
    "OnAuditTrailEvent",
    "OnEndTransaction",
};

constexpr char Mark[] = "<Settled number='";

// On a busy machine much takes long. What never comes fails here before the watchdog ends the process.
template <class Condition>
void Await(const char* what, Condition&& condition)
{
    if (!Bench::WaitUntil(condition, std::chrono::minutes(10)))
        ADD_FAILURE() << "Waited in vain for " << what;
}

IStreamPtr MakeStream(const std::string& octets)
{
    IStreamPtr stream;
    _com_util::CheckError(CreateStreamOnHGlobal(nullptr, TRUE, &stream));
    stream->Write(octets.data(), static_cast<ULONG>(octets.size()), nullptr);
    stream->Seek({}, STREAM_SEEK_SET, nullptr);
    return stream;
}
}  // namespace

CPlace::CPlace(const std::string& systemTag) : frame(systemTag), arguments(frame.GetSystemTag())
{
    m_listener->onUpdate = [this](const CRecordingControl::Update& update)
    {
        m_listener->TakeUpdates();
        if (update.text.find("isPrivateDialogEnabled='0'") != update.text.npos) m_awaitsEcho = false;
    };
    arguments.objects = {nullptr, frame.GetContainer(), parent.GetCommunication()};
    for (const char* event : Events)
        frame.On(event, [this](const Bench::Call& call, Bench::Reply& reply) { OnEvent(call, reply); });
}

CPlace::~CPlace()
{
    // Letting go still brings calls and events, and these must not reach the handlers of an owner
    // that is being torn down.
    onEvent = nullptr;
    onCall = nullptr;
    LetGo();
    Tidy();
    frame.Close();
    TakeWrites();
    ExpectNoBreach();
}

void CPlace::OnEvent(const Bench::Call& call, Bench::Reply& reply)
{
    if (call.method == "OnPreparedToRelease") m_hasSaidGoodbye = true;
    if (call.method == "OnPreparedToReleaseCommunication") m_mayDisconnect = true;
    if (m_hasSaidGoodbye || m_mayDisconnect) m_awaitsMark = false;  // the DTM has dropped it
    const bool isToldByControl =
        call.method == "UserDialog" && call.arguments[0].find("messageExclamation") != std::string::npos;
    if (isToldByControl || call.method == "OnErrorMessage") ledger.Excuse();
    if (call.method == "OnApplicationClosed")
        for (const auto& control : m_controls)
            if (Text(control->invokeId) == call.arguments[0]) control->isClosed = true;
    if (call.method == "OnAuditTrailEvent" && call.arguments[0].starts_with(Mark))
    {
        // With the terminating null sizeof Mark is 18, so the digits start at 17, and stoul stops
        // at the quote behind them. A late older mark is noted but does not end the wait for the
        // newest.
        m_returnedMarks = std::stoul(call.arguments[0].substr(sizeof Mark - 1));
        if (m_returnedMarks == m_marks) m_awaitsMark = false;
        return;
    }
    if (m_awaitsMark && call.method == "OnStartTransaction") return;  // refused, it would keep the mark back
    // A copy, so that the handler may replace onEvent while it runs.
    if (const auto action = onEvent) action(call, reply);
    if (call.method == "OnPrint") Print();
    if (call.method == "OnPreparedToRelease" && m_dropsInEvent) Drop();
}

template <class Interface, class... Parameters, class... Arguments>
bool CPlace::Ask(HRESULT (STDMETHODCALLTYPE Interface::*method)(Parameters...), const Arguments&... arguments)
{
    // Null if there is no DTM or it lacks the interface, and the result is then false. The pointer
    // also holds the DTM through the call, should an event inside it drop the DTM.
    const _com_ptr_t<_com_IIID<Interface, &__uuidof(Interface)>> dtm = GetDtm();
    VARIANT_BOOL answer = VARIANT_FALSE;
    return dtm && SUCCEEDED((dtm.GetInterfacePtr()->*method)(arguments..., &answer)) &&
           answer == VARIANT_TRUE;
}

bool CPlace::Begin(CDice& dice)
{
    if (GetDtm()) return false;
    m_dropsInEvent = dice.Hits(30);
    m_hasSaidGoodbye = m_mayDisconnect = false;
    m_returnedMarks = m_marks;
    ledger = CLedger();
    auto* const dtm = new CWatchedDTM(*this);
    dtm->onCall = [this](const std::string& method)
    {
        if (onCall) onCall(method);
    };
    // Takes over the existing reference without another AddRef. onCall is set by then, so calls
    // made while attaching are seen too.
    frame.Attach(IUnknownPtr(dtm->GetOwnUnknown(), false));
    return true;
}

// Tries the steps in a fixed order and stops at the first that succeeds. A refused step falls
// through to the next, so the DTM itself decides which one is taken.
std::string CPlace::Advance(CDice& dice)
{
    if (Begin(dice)) return "a new DTM";
    const IPersistStreamInitPtr storage = GetDtm();
    const std::string tag = Text(frame.GetSystemTag());
    if (frame.GetProject().Has(tag) && dice.Hits(50) &&
        SUCCEEDED(storage->Load(MakeStream(frame.GetProject().Get(tag)))))
        return "Load";
    if (SUCCEEDED(storage->InitNew())) return "InitNew of the storage";
    if (Ask(&IDtm::Environment, frame.GetSystemTag(), frame.GetContainer())) return "Environment";
    if (Ask(&IDtm::InitNew, Bench::GetFirstDeviceType(GetDtm()))) return "InitNew";
    const char* const level =
        dice.Hits(85) ? "planningEngineer"
                      : dice.Pick(std::initializer_list<const char*>{"observer", "operator", "maintenance"});
    if (Ask(&IDtm::Config, Bench::WriteUserInformation(level))) return std::string("Config for ") + level;
    if (Ask(&IDtm::SetCommunication, parent.GetCommunication()))
    {
        // The earlier event belonged to the old connection; LetGo must wait for a new one before
        // it releases this one.
        m_mayDisconnect = false;
        return "SetCommunication";
    }
    return m_controls.empty() && OpenControl() ? "a control" : "no step";
}

bool CPlace::PrepareToRelease()
{
    return Ask(&IDtm::PrepareToRelease);
}

bool CPlace::PrepareToReleaseCommunication()
{
    return Ask(&IDtm::PrepareToReleaseCommunication);
}

bool CPlace::ReleaseCommunication()
{
    return Ask(&IDtm::ReleaseCommunication);
}

// From whatever state the DTM is in.
void CPlace::LetGo()
{
    // One attempt, repeated until it gives true. A DTM that refuses to be released is first asked
    // to give up its communication; if that does not succeed either, it is taken forward through
    // InitNew, Environment and Config, and the next round asks again.
    const auto end = [&]
    {
        if (!GetDtm() || m_hasSaidGoodbye || PrepareToRelease()) return true;
        if (PrepareToReleaseCommunication())
            Await("OnPreparedToReleaseCommunication", [&] { return m_mayDisconnect; });
        if (ReleaseCommunication() || !GetDtm()) return false;
        IPersistStreamInitPtr(GetDtm())->InitNew();
        Ask(&IDtm::Environment, frame.GetSystemTag(), frame.GetContainer());
        Ask(&IDtm::Config, Bench::WriteUserInformation());
        return false;
    };
    FreeBus();
    Await("a state in which the DTM lets go", end);
    Await("OnPreparedToRelease", [&] { return m_hasSaidGoodbye || !GetDtm(); });
    Drop();
}

void CPlace::Drop()
{
    // A copy of the list, because closing runs code of the control, and a nested Tidy may move
    // entries out of m_controls meanwhile.
    for (const auto& control : Controls(m_controls)) CloseControl(*control);
    VARIANT_BOOL answer = VARIANT_FALSE;
    m_listener->PrepareToRelease(&answer);
    frame.Drop();
}

void CPlace::FreeBus()
{
    parent.HoldAt("");
    parent.Resume();
}

void CPlace::Print()
{
    FreeBus();
    const IDtmDocumentationPtr dtm = GetDtm();
    _bstr_t document;
    if (dtm)
        dtm->GetDocumentation(Bench::WriteFunctionCall(Bench::OnlineParameterization), document.GetAddress());
}

bool CPlace::OpenControl()
{
    const auto control = std::make_shared<Control>();
    if (FAILED(control->object.CreateInstance(OnlineControlProgId, nullptr, CLSCTX_INPROC_SERVER)))
        throw std::runtime_error("The control cannot be created");
    control->window = std::make_unique<Bench::CControlWindow>(control->object);
    // In the list before it is opened, so that Tidy can find the control and destroy its window
    // when the frame fails to open it.
    m_controls.push_back(control);
    try
    {
        control->invokeId =
            frame.OpenControl(control->object, Bench::WriteFunctionCall(Bench::OnlineParameterization));
    }
    catch (const std::runtime_error&)
    {
        CloseControl(*control);
        return false;
    }
    return true;
}

bool CPlace::CloseControl(Control& control)
{
    VARIANT_BOOL answer = VARIANT_FALSE;
    const IDtmActiveXControlPtr object = control.object;
    // The only way to a refusal: the control answers, does not agree, and there is still a DTM. A
    // missing object, a failed call or a DTM already gone count as closed.
    if (object && SUCCEEDED(object->PrepareToRelease(&answer)) && answer != VARIANT_TRUE && GetDtm())
        return false;
    control.isClosed = true;
    return true;
}

void CPlace::Locate(ParameterID id, const std::wstring& label, const _bstr_t& entered)
{
    const HWND field = GetFocus();
    for (const auto& control : m_controls)
    {
        const CControlFace face(control->window->GetControlWindow());
        if (!field || label.empty() || !IsChild(face.GetPage(), field)) continue;
        // The focused field must be the one that this page shows under the label; only then is the
        // label kept for Look.
        if (face.FindInput(label) != field) continue;
        m_labels[id] = label;
        // Not a number: while another window enters it, this field may show its first digit.
        if (Bench::IsOfClass(field, WC_COMBOBOXW))
            ledger.Translate(id, Bench::ReadText(field).c_str(), entered);
    }
}

void CPlace::Look()
{
    for (const auto& control : m_controls)
    {
        const CControlFace face(control->window->GetControlWindow());
        for (const auto& [id, label] : m_labels)  // several pages may show it
            if (const HWND input = face.FindInput(label))
                ledger.Show(control->invokeId, id, Bench::ReadText(input).c_str());
    }
}

std::string CPlace::GetState() const
{
    _bstr_t information;
    const IDTMBaseServicesPtr dtm = GetDtm();
    if (dtm) dtm->GetDTMInfo(information.GetAddress());
    const std::string text = Text(information);
    const size_t start = text.find(" state=\"");
    // The 8 is the length of the searched text. If that is found at 10 with Online behind it, the
    // value runs from 18 to the quote at 24: 24 - 10 - 8 = 6 characters.
    return start == text.npos ? "" : text.substr(start + 8, text.find('"', start + 8) - start - 8);
}

void CPlace::Settle()
{
    constexpr const char* States[] = {"Configured", "CommunicationSet", "Online", "GoingOnline",
                                      "GoingOffline"};
    FreeBus();
    Bench::DispatchMessages();
    if (!std::ranges::count(States, GetState())) return;  // the DTM tells the frame nothing yet

    // Before the waits: an order that comes during them sets the flag again, and then FindLost
    // reports nothing and Settle keeps the orders.
    ledger.BeginSettling();
    AwaitWorker();
    AwaitControls();
    Bench::DispatchMessages();
    // The mark was not sent, the DTM is being released or a procedure may still run, so there is
    // no telling yet what is lost.
    if (m_returnedMarks != m_marks) return;

    // Explains must mark the orders as written before FindLost looks at them.
    TakeWrites();
    std::vector<std::string> lost;
    const auto isNoneLost = [&] { return (lost = ledger.FindLost(positioner)).empty(); };
    if (!Bench::WaitUntil(isNoneLost))  // a control may tell its user in the next message
        for (const std::string& value : lost) ADD_FAILURE() << "The valve never got " << value;
    ledger.Settle();
    // If one procedure was seen and a second began during the waits, 1 stays, and the next
    // AwaitWorker notices the 2. Once the ledger has settled, this falls to 0 with the count, or
    // the next procedure would pass for the one already seen.
    m_seenProcedures = std::min(m_seenProcedures, ledger.GetProcedureCount());  // not one begun meanwhile
}

// A mark goes through its queue. While a procedure waits for the user, it would not come back.
void CPlace::AwaitWorker()
{
    const std::string mark = Mark + std::to_string(++m_marks) + "'/>";  // it may come back within the call
    // Left over from an earlier release of the bus, it would make OnEvent end the wait at any
    // event.
    m_mayDisconnect = false;
    m_awaitsMark = true;
    const bool isSent = Ask(&IParameterAccess::ManageEditSession, long{UIModeOnline},
                            static_cast<long>(EditSessionRequestType::AuditEvent), _bstr_t(mark.c_str()));
    if (!isSent)
    {
        m_awaitsMark = false;
        return;
    }

    // A changed count means that a procedure has begun since the last look, and this mark is the
    // first behind it. Say it is mark 5: until 5 is back, nobody waits, as the procedure may need
    // the user; after that, mark 6 is awaited as usual.
    if (std::exchange(m_seenProcedures, ledger.GetProcedureCount()) != ledger.GetProcedureCount())
        m_markBehindProcedures = m_marks;
    const bool mayProcedureRun = m_seenProcedures && m_returnedMarks < m_markBehindProcedures;

    // A procedure that is started inside an event goes ahead of the mark.
    const auto isOvertaken = [&] { return ledger.GetProcedureCount() != m_seenProcedures; };
    if (!mayProcedureRun)
        Await("the DTM's worker", [&] { return !m_awaitsMark || !GetDtm() || isOvertaken(); });
    // Also after a wait given up, since OnEvent holds back OnStartTransaction as long as this is
    // set.
    m_awaitsMark = false;
}

// They hear of each change in turn, so the second one tells that all have heard of the first.
void CPlace::AwaitControls()
{
    if (!GetDtm() || m_hasSaidGoodbye) return;
    try
    {
        const _bstr_t call = Bench::WriteFunctionCall(Bench::OnlineParameterization);
        if (!m_listener->IsOpen()) frame.OpenControl(m_listener, call);
    }
    catch (const std::runtime_error&)
    {
        return;
    }
    // Set before the calls, as the echo may come inside them. Switching on first gives the
    // switching off something to change.
    m_awaitsEcho = true;
    Ask(&IDtm::PrivateDialogEnabled, VARIANT_TRUE);
    if (Ask(&IDtm::PrivateDialogEnabled, VARIANT_FALSE))
        Await("the controls", [&] { return !m_awaitsEcho || !m_listener->IsOpen() || !GetDtm(); });
}

void CPlace::Tidy()
{
    for (auto control = m_controls.begin(); control != m_controls.end();)
    {
        // Taken before splice, which moves the node into the other list and the iterator with it.
        const auto next = std::next(control);
        if ((*control)->isClosed) m_closedControls.splice(m_closedControls.end(), m_controls, control);
        control = next;
    }
    // Emptied before the windows close, so that a Tidy called meanwhile does not close them twice.
    for (const auto& control : std::exchange(m_closedControls, {}))
    {
        control->window->Close();
        control->window.reset();
    }
    if (m_hasSaidGoodbye && GetDtm()) Drop();
    frame.TakeCalls();
}

void CPlace::TakeWrites()
{
    for (const std::string& write : positioner.TakeWrites())
    {
        printf("\n  The valve gets %s", write.c_str());
        if (!ledger.Explains(write)) ADD_FAILURE() << "Nobody has asked for the write " << write;
    }
}

void CPlace::ExpectNoBreach()
{
    for (const std::string& breach : frame.TakeBreaches()) ADD_FAILURE() << "The frame complains: " << breach;
}

std::string CPlace::CompareProject()
{
    try
    {
        frame.Save();
    }
    catch (const std::runtime_error&)
    {
        return "not in this state";
    }
    const std::string tag = Text(frame.GetSystemTag());
    const std::string saved = frame.GetProject().Get(tag);
    // A project of its own, so that saving from the second frame leaves the data of the first as
    // they are.
    const auto project = std::make_shared<Bench::CProject>();
    project->Put(tag, saved);

    CStrictFrame other(tag, project);
    other.Open(Bench::CreateProduct());
    other.Save();
    // Compared beforehand, so that a failure prints a bool and not the whole project.
    EXPECT_EQ(project->Get(tag) == saved, true) << "The project has changed";
    return std::to_string(saved.size()) + " octets";
}
