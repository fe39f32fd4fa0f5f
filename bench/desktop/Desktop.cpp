/*
 * Hosts the DTM's user interface in a window, above a list of messages and the bar of the
 * simulated valve. The constructor registers handlers for the DTM's calls; those that only report
 * write to the list at once, while opening, closing and printing are handed to Do as steps, like
 * the menu commands. TakeSteps runs the steps one after another, turns their errors into messages
 * and then refills the menus. Steps that replace the DTM close the control first, which may be
 * refused, then release it and start a new one through Restart.
 */
#include "bench/desktop/Desktop.h"

#include <algorithm>
#include <stdexcept>

#include "bench/desktop/MessageBox.h"
#include "bench/desktop/TextPane.h"
#include "bench/frame/Container.h"
#include "bench/frame/Product.h"
#include "bench/positioner/Document.h"
#include "bench/positioner/Faults.h"

namespace Bench
{
namespace
{
constexpr SIZE LargestSize = {1180, 900};
constexpr int MessagesHeight = 110;

enum Menu  // their places in the bar
{
    ProjectMenu,
    DeviceMenu,
    UserMenu,
    FaultMenu,
};
// In the order of Menu, because FillMenus finds each popup by that number.
constexpr const wchar_t* MenuNames[] = {L"&Project", L"&Device", L"&User level", L"&Faults"};

// The name for the DTM's user information, then the menu text. The letter after the ampersand
// selects the entry, so it differs in each row.
constexpr std::pair<const char*, const char*> UserLevels[] = {
    {"observer",         "&Observer"         },
    {"operator",         "O&perator"         },
    {"maintenance",      "&Maintenance"      },
    {"planningEngineer", "Planning &engineer"},
};

// The DTM's name of a state and the words for it. ShowState prints a name that is not here
// unchanged.
constexpr std::pair<const char*, const char*> States[] = {
    {"communicationSet", "offline"      },
    {"goingOnline",      "going online" },
    {"online",           "online"       },
    {"goingOffline",     "going offline"},
};

// What fits on the screen, without the window's own borders.
SIZE GetInitialSize()
{
    RECT screen = {};
    SystemParametersInfoW(SPI_GETWORKAREA, 0, &screen, 0);
    const SIZE room = SizeOf(screen);
    // A work area of 1024 by 728 gives 1014 by 668; on a large screen LargestSize applies.
    return {std::min(LargestSize.cx, room.cx - 10), std::min(LargestSize.cy, room.cy - 60)};
}

std::string GetClock()
{
    SYSTEMTIME time;
    GetLocalTime(&time);
    char text[16];
    snprintf(text, sizeof text, "%02d:%02d:%02d", time.wHour, time.wMinute, time.wSecond);
    return text;
}
}  // namespace

const CDesktop::Kind CDesktop::Frame = {"Frame", Grey};
const CDesktop::Kind CDesktop::State = {"State", Grey};
const CDesktop::Kind CDesktop::Change = {"Change", Green};
// Without a colour the text keeps the default one, to which Tell returns after each kind.
const CDesktop::Kind CDesktop::Dialog = {"Dialog", ""};
const CDesktop::Kind CDesktop::Error = {"Error", Red};

CDesktop::CDesktop(std::filesystem::path projectFile)
    : CTopWindow(GetInitialSize(), L"Bench: a frame application with the DTM of the valve positioner"),
      m_projectFile(std::move(projectFile)), m_userLevel("planningEngineer"),
      m_pane(
          CreateChildWindow(GetHandle(), {.className = WC_STATICW,
                                          .style = WS_VISIBLE | WS_CLIPCHILDREN | SS_CENTER | SS_CENTERIMAGE,
                                          .text = L"Loading the DTM"})),
      m_messages(CreateTextPane(GetHandle())), m_valve(GetHandle(), GetPositioner()),
      m_status(CreateChildWindow(GetHandle(), {.className = STATUSCLASSNAMEW}))
{
    const HMENU bar = CreateMenu();
    // The popups start empty; FillMenus fills them after the first steps.
    for (const wchar_t* name : MenuNames)
        AppendMenuW(bar, MF_POPUP, reinterpret_cast<UINT_PTR>(CreatePopupMenu()), name);
    SetMenu(GetHandle(), bar);

    SendMessageW(m_pane, WM_SETFONT, reinterpret_cast<WPARAM>(GetDefaultFont()), FALSE);
    Arrange();
    ListenToDtm();
    GetPositioner().RunClock(1);
    // Loading is a step like others, so an error in it becomes a message in the finished window.
    Do([this] { Start(); });
}

CDesktop::~CDesktop()
{
    // The control lives in a pane of this window, so it goes first, then the frame, and the window
    // last.
    m_control.reset();
    m_frame.Close();
    Destroy();
}

MessageResult CDesktop::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_SIZE:
        Arrange();
        return 0;
    case WM_CLOSE:
        // The default handling would destroy the window at once. End closes the control first, and
        // when that is refused the window stays open.
        Do([this] { End(); });
        return 0;
    case WM_COMMAND:
        // A menu sends no window handle in lParam, unlike a control. Identifiers start at 1, so
        // command 3 is m_commands[2]; 0 and numbers beyond the list are ignored.
        if (const size_t id = LOWORD(message.wParam); !message.lParam && id && id <= m_commands.size())
            Do(m_commands[id - 1]);
        return {};
    default:
        return {};
    }
}

void CDesktop::Arrange()
{
    SendMessageW(m_status, WM_SIZE, 0, 0);  // it finds its place itself
    const SIZE size = GetClientSize(GetHandle());
    // Right edges of the parts: in a width of 1180 the state ends at 295, and -1 lets the progress
    // take the rest.
    const int parts[] = {size.cx / 4, -1};
    SendMessageW(m_status, SB_SETPARTS, std::size(parts), reinterpret_cast<LPARAM>(parts));

    // Stacked from the bottom up, which needs the status bar to have its new height already. With
    // the valve bar at 750, the messages start at 640 and the pane gets everything above.
    const int valve = size.cy - GetClientSize(m_status).cy - CValveBar::Height;
    const int messages = valve - MessagesHeight;
    SetWindowBounds(m_pane, MakeRect(0, 0, size.cx, messages));
    SetWindowBounds(m_messages, MakeRect(0, messages, size.cx, MessagesHeight));
    SetWindowBounds(m_valve.GetHandle(), MakeRect(0, valve, size.cx, CValveBar::Height));
    if (m_control) m_control->Fit();
    RedrawWindow(GetHandle(), nullptr, nullptr,
                 RDW_ERASE | RDW_INVALIDATE | RDW_ALLCHILDREN);  // they overlapped
}

// ---- What the DTM tells and asks ----

void CDesktop::ListenToDtm()
{
    m_frame.On("OnErrorMessage", [this](const Call& call, Reply&) { Tell(Error, call.arguments[0]); });
    m_frame.On("OnAuditTrailEvent",
               [this](const Call& call, Reply&) { Note(ReadAuditEvent(call.arguments[0])); });
    m_frame.On("OnEndTransaction", [this] { ShowChanges(); });
    m_frame.On("OnStateTransition",
               [this](const Call& call, Reply&) { ShowState(ReadStateTransition(call.arguments[0])); });
    // Uses names from States, so the user reads "online" or "offline" here too.
    m_frame.On("OnOnlineStateChanged", [this](const Call& call, Reply&)
               { ShowState(call.arguments[0] == "true" ? "online" : "communicationSet"); });
    m_frame.On("OnProgress", [this](const Call& call, Reply&) { ShowProgress(call); });
    // This one cannot be put off as a step: the DTM needs the answer when the call returns.
    m_frame.On("UserDialog", [this](const Call& call, Reply& reply)
               { reply.text = CContainer::WriteDialogAnswer(Ask(call.arguments[0])); });

    // TakeSteps returns early when there are no steps, so it takes one, even an empty one, to get
    // new menus.
    m_frame.On("OnFunctionChanged", [this] { Do([] {}); });  // the menus are filled after each step
    // The step takes the identifier with it, because it runs after this call has ended.
    m_frame.On("OnPrint", [this](const Call& call, Reply&)
               { Do([this, id = ReadFunctionId(call.arguments[0])] { Print(id); }); });
    m_frame.On("OpenActiveXControlRequest", [this](const Call& call, Reply&)
               { Do([this, id = ReadFunctionId(call.arguments[0])] { OpenControl(id); }); });
    m_frame.On("OnApplicationClosed",
               [this](const Call& call, Reply&)
               {
                   Do(
                       [this, id = call.arguments[0]]
                       {
                           // Compared only when the step runs: if another control has been opened
                           // by then, m_invokeId differs and that control stays. The DTM has
                           // closed the application itself, so CloseControl is not needed.
                           if (id == FromBstr(m_invokeId)) m_control.reset();
                       });
               });
}

std::string CDesktop::Ask(const std::string& userMessage)
{
    UserMessage message = ReadUserMessage(userMessage);
    if (m_page) ShowWindow(m_page->GetHandle(), SW_SHOWMINNOACTIVE);  // Wine would leave the box empty
    const std::string button = ShowMessageBox(GetHandle(), message);
    // Only after the box has shown the lines, since the list gets them as one.
    std::ranges::replace(message.text, '\n', ' ');
    // The names of buttons start with "button", which is cut off here; a shorter name would make
    // substr throw.
    Tell(Dialog, message.text + " - " + button.substr(strlen("button")));
    return button;
}

// The DTM audits each keystroke that it has accepted. A person wants to know what came out of them.
void CDesktop::Note(const AuditEvent& event)
{
    // Parameters of different blocks can have the same name.
    const bool goesOn = !event.name.empty() && !m_changes.empty() && m_changes.back().name == event.name &&
                        m_changes.back().to == event.from;
    // Steps from 1 to 12 and from 12 to 123 become one change from 1 to 123. An event without a
    // name, or one that does not start where the last ended, gets its own entry.
    if (goesOn)
        m_changes.back().to = event.to;
    else
        m_changes.push_back(event);
}

void CDesktop::ShowChanges()
{
    // Taking the list out leaves an empty one for the next transaction.
    for (const AuditEvent& change : std::exchange(m_changes, {}))
    {
        // Such an event has nothing to compare, only a text in its new value.
        if (change.name.empty())
            Tell(Change, change.to);
        else if (change.from != change.to)  // else the device has refused it
            Tell(Change, change.name + ": from " + change.from + " to " + change.to);
    }
}

void CDesktop::ShowProgress(const Call& call)
{
    const std::string text =
        call.arguments[2] == "true" ? call.arguments[0] + " " + call.arguments[1] + " %" : "";
    // The temporary text lives until SendMessageW has returned, which is long enough for the
    // status bar to take it over.
    SendMessageW(m_status, SB_SETTEXTW, 1, reinterpret_cast<LPARAM>(ToBstr(text).GetBSTR()));
}

void CDesktop::ShowState(const std::string& state)
{
    const auto words =
        std::ranges::find(States, state, [](const auto& row) { return std::string(row.first); });
    const std::string text = words == std::end(States) ? state : words->second;
    Tell(State, "The DTM is " + text);
    SendMessageW(m_status, SB_SETTEXTW, 0, reinterpret_cast<LPARAM>(ToBstr("DTM " + text).GetBSTR()));
}

void CDesktop::Tell(const Kind& kind, const std::string& text)
{
    // The negative first indent makes longer texts continue below their own column, not below the
    // clock. Escape is needed because a backslash or brace in the text would otherwise be read as
    // RTF.
    AppendText(m_messages, "\\pard\\li1700\\fi-1700\\tx900\\tx1700 " + GetClock() + "\\tab " + kind.colour +
                               kind.name + "\\cf0\\tab " + Escape(text) + "\\par");
    SendMessageW(m_messages, WM_VSCROLL, SB_BOTTOM, 0);
}

// ---- Steps ----

void CDesktop::TakeSteps()
{
    m_frame.TakeCalls();  // nobody asks for them here, and the record would grow for ever
    if (m_steps.empty()) return;

    // A step may add others, which run in the same loop. Once End has cleared m_isOpen, the
    // remaining ones are left alone.
    while (m_isOpen && !m_steps.empty())
    {
        // Taken out before it runs, as the step may change the queue; this way a step that throws
        // is not repeated either.
        const Step step = std::move(m_steps.front());
        m_steps.pop_front();
        try
        {
            step();
        }
        catch (const std::runtime_error& error)
        {
            // The failure ends only this step, and the next one still runs.
            Tell(Frame, error.what());
        }
        catch (const _com_error& error)
        {
            Tell(Frame, "A call has failed: " + FromBstr(_bstr_t(error.ErrorMessage())));
        }
    }
    // After End there is no DTM left to ask for its functions.
    if (m_isOpen) FillMenus();
}

void CDesktop::Start()
{
    m_frame.Create(CreateProduct());
    Connect();
    // Reached only when connecting has worked. Otherwise the menus still offer to connect and to
    // open the user interface.
    OpenControl(OnlineParameterization);
}

void CDesktop::Connect()
{
    if (m_isConnected) return;
    m_frame.Connect(m_parent.GetCommunication());
    // Set only after success, so a failed attempt leaves the menu entry for connecting enabled.
    m_isConnected = true;
}

void CDesktop::Disconnect()
{
    if (!m_isConnected) return;
    m_frame.Disconnect();
    m_isConnected = false;
}

void CDesktop::SaveProject()
{
    m_frame.Save();
    const std::string tag = FromBstr(m_frame.GetSystemTag());
    // The frame's project holds the data in memory; this copies the entry of this DTM to the file
    // under the same tag.
    CProject(m_projectFile).Put(tag, m_frame.GetProject().Get(tag));
    Tell(Frame, "The project is saved");
}

void CDesktop::OpenProject()
{
    const std::string tag = FromBstr(m_frame.GetSystemTag());
    // Read before anything is closed, so an error here leaves the running DTM as it is.
    const std::string dataSet = CProject(m_projectFile).Get(tag);
    CloseControl();
    m_frame.Release();
    // The data must be in the frame's project before Restart opens the new DTM from it.
    m_frame.GetProject().Put(tag, dataSet);
    Restart();
    Tell(Frame, "The project is open as it was saved");
}

void CDesktop::SetUserLevel(const std::string& level)
{
    if (level == m_userLevel) return;
    CloseControl();
    // The new DTM starts from the saved data, so the present values survive the change of level.
    m_frame.Save();
    m_frame.Release();
    m_frame.SetUserInformation(WriteUserInformation(level));
    // Changed only now: if the control refuses to close, the menu keeps its mark at the old level.
    m_userLevel = level;
    Restart();
}

void CDesktop::Restart()
{
    m_frame.Open(CreateProduct());
    // The flag still tells whether the released DTM was connected. It must be cleared before
    // Connect, which would otherwise return at once, and it stays false if connecting fails.
    if (std::exchange(m_isConnected, false)) Connect();
    OpenControl(OnlineParameterization);
}

void CDesktop::OpenControl(long functionId)
{
    const _bstr_t call = WriteFunctionCall(functionId);
    _bstr_t progId;
    IUnknownPtr control;
    const IDtmActiveXInformationPtr information = m_frame.GetDtm();
    if (!information || FAILED(information->GetActiveXProgId(call, progId.GetAddress())))
        throw std::runtime_error("The DTM has no user interface for this function");
    if (FAILED(control.CreateInstance(progId.GetBSTR(), nullptr, CLSCTX_INPROC_SERVER)))
        throw std::runtime_error("The control " + FromBstr(progId) + " is not installed");

    // Only now, when the new control exists: a function without a user interface or a missing
    // control leaves the open one in place.
    CloseControl();
    VARIANT_BOOL isTaken = VARIANT_FALSE;
    IDtmPtr(m_frame.GetDtm())->PrivateDialogEnabled(VARIANT_TRUE, &isTaken);  // such as its help
    m_control = std::make_unique<CHostedControl>(control, m_pane);
    // The control covers this text, which appears once the control is gone.
    SetTextOfWindow(m_pane, L"The user interface is closed. The menu \"Device\" opens it again.");
    try
    {
        m_invokeId = m_frame.OpenControl(control, call);
    }
    catch (...)
    {
        // The host must not stay behind without a running application; the error goes on to
        // TakeSteps.
        m_control.reset();
        throw;
    }
}

void CDesktop::CloseControl()
{
    if (!m_control) return;
    // A refusal leaves m_control in place and ends the calling step, so End, OpenProject and
    // SetUserLevel do not go on to release the DTM.
    m_frame.CloseControl(m_invokeId);  // throws when the control refuses
    m_control.reset();
}

void CDesktop::Print(long functionId)
{
    // There is one page at a time; a new one replaces the last, but only after the DTM has
    // delivered its document.
    m_page = std::make_unique<CPage>(ReadDocumentation(FromBstr(m_frame.GetDocumentation(functionId))));
}

void CDesktop::End()
{
    CloseControl();
    // From here on TakeSteps starts no further step and leaves the menus as they are.
    m_isOpen = false;
    SetWindowShown(GetHandle(), false);
    if (!m_faults.empty())  // the DTM may be waiting for an answer that never comes
    {
        m_parent.ClearFaults();
        m_parent.EndConnections();
    }
    m_frame.Release();
}

// ---- Menus ----

void CDesktop::AddCommand(HMENU menu, const std::string& text, UINT flags, Step step)
{
    // Stored first, so that the size is the identifier: the first command gets 1, and OnMessage
    // subtracts it again.
    m_commands.push_back(std::move(step));
    AppendMenuW(menu, flags, m_commands.size(), ToBstr(text));
}

void CDesktop::AddFunctions(HMENU menu, const std::vector<Function>& functions)
{
    for (const Function& function : functions)
    {
        // A function without functions below it becomes a command, any other a submenu that is
        // filled by the same method.
        if (function.functions.empty())
        {
            AddCommand(menu, function.label,
                       (function.isAvailable ? 0 : MF_GRAYED) | (function.isChecked ? MF_CHECKED : 0),
                       [this, id = function.id] { OpenControl(id); });
            continue;
        }
        const HMENU submenu = CreatePopupMenu();
        AppendMenuW(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(submenu), ToBstr(function.label));
        AddFunctions(submenu, function.functions);
    }
}

void CDesktop::FillMenus()
{
    const auto empty = [&](Menu menu)
    {
        const HMENU popup = GetSubMenu(GetMenu(GetHandle()), menu);
        // The entries move up after each deletion, so place 0 is deleted until there is none.
        // Submenus go with their entries.
        while (DeleteMenu(popup, 0, MF_BYPOSITION))
        {
        }
        return popup;
    };
    const auto separate = [](HMENU menu) { AppendMenuW(menu, MF_SEPARATOR, 0, nullptr); };
    // Identifiers start again at 1, so all menus have to be refilled together with this list.
    m_commands.clear();

    const HMENU project = empty(ProjectMenu);
    AddCommand(project, "&Save", 0, [this] { SaveProject(); });
    AddCommand(project, "&Open as saved", std::filesystem::exists(m_projectFile) ? 0 : MF_GRAYED,
               [this] { OpenProject(); });
    separate(project);
    AddCommand(project, "E&xit", 0, [this] { End(); });

    const HMENU device = empty(DeviceMenu);
    AddCommand(device, "&Connect", m_isConnected ? MF_GRAYED : 0, [this] { Connect(); });
    AddCommand(device, "&Disconnect", m_isConnected ? 0 : MF_GRAYED, [this] { Disconnect(); });
    separate(device);
    _bstr_t functions;
    if (const IDtmPtr dtm = m_frame.GetDtm())
        dtm->GetFunctions(ToBstr(Write("FDT", {"xmlns", "x-schema:FDTOperationPhaseSchema.xml",
                                               "operationPhase", "notSupported"})),
                          functions.GetAddress());
    // Without a DTM, or without an answer from it, the text is empty and the menu has only its
    // fixed entries.
    if (functions.length()) AddFunctions(device, ReadFunctions(FromBstr(functions)));

    const HMENU users = empty(UserMenu);
    for (const auto& [level, name] : UserLevels)
        AddCommand(users, name, level == m_userLevel ? MF_CHECKED : 0,
                   [this, level = level] { SetUserLevel(level); });

    std::set<std::string> others = m_faults;  // that were typed, with another value or for one service
    const HMENU faults = empty(FaultMenu);
    const auto addFault = [&](const std::string& text, const std::string& order)
    {
        // The step keeps its own copy of the order, as the reference ends with this loop.
        AddCommand(faults, text, m_faults.contains(order) ? MF_CHECKED : 0,
                   [this, order] { SwitchFault(order); });
    };
    for (const FaultKind& kind : CFaultList::GetKinds())
    {
        others.erase(kind.order);
        // Text after the tab stands in a column of its own in the menu.
        std::string text = kind.effect + "\t" + kind.order;
        text[0] = static_cast<char>(std::toupper(text[0]));
        addFault(text, kind.order);
    }
    // What is left matches no kind's own order, but needs an entry to be switched off again.
    for (const std::string& order : others) addFault(order, order);
}

void CDesktop::SwitchFault(const std::string& order)
{
    // Nothing erased means that the fault was off and is to be switched on.
    if (!m_faults.erase(order))
    {
        // Before the insertion, so an order that is refused by an exception is not listed as on.
        m_parent.Inject(order);
        m_faults.insert(order);
        return Tell(Frame, "The fault " + order + " is on");
    }
    // All faults are cleared to remove one, and the others, without the order erased above, are
    // put back.
    m_parent.ClearFaults();
    for (const std::string& other : m_faults) m_parent.Inject(other);
    Tell(Frame, "The fault " + order + " is off");
}
}  // namespace Bench
