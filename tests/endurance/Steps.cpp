/*
 * Holds the acts that a random walk can do to a place, as a person at the control, as the frame,
 * or as the bus and the valve. An act returns a short text for the log, often an empty one when
 * nothing came of it. The table Steps gives the acts a name, a weight and a need; PickStep draws
 * from it until a need is met, and its caller takes the act. Many acts on a control start at
 * PickRoot, which draws one of the open controls anew each time. EditTogether draws from a smaller
 * table of its own.
 */
#include "tests/endurance/Steps.h"

#include <algorithm>
#include <commctrl.h>
#include <span>

#include "bench/frame/Container.h"
#include "bench/screen/User.h"
#include "online_ui/common/ControlIds.h"
#include "platform/window/Window.h"
#include "tests/support/ControlFace.h"
#include "tests/support/Text.h"

namespace
{
using Bench::GetShownWindows;

// OpenControl stops at this number, and EditTogether opens controls until it is reached.
constexpr size_t MostControls = 2;

// Cuts before it converts, so the entry of 500 sevens is logged as 40 sevens in quotes. An empty
// text still gives two quotes, which tells it from the empty string of an act that did nothing.
std::string Describe(const std::wstring& text)
{
    constexpr size_t Longest = 40;
    return "'" + Text(_bstr_t(text.substr(0, Longest).c_str())) + "'";
}

// ---- The person at the control ----

const std::wstring Entries[] = {
    L"70000",
    L"0",
    L"1",
    L"-1",
    L"50",
    L"99.5",
    L"100001",
    L"99999999999",
    L"1e5",
    L"12,5",
    L"nan",
    L"0x10",
    L"",
    L"<b>&'\"%s",
    L"\x00E4\x20AC\x03A9 \x4E2D",
    std::wstring(500, L'7'),
};

// Null when there is no control, or nothing of that kind on it.
HWND PickRoot(CPlace& place, CDice& dice)
{
    place.ledger.Touch();
    place.Look();  // the page may go
    CPlace::Controls& controls = place.GetControls();
    if (controls.empty()) return nullptr;
    // The copy of the shared pointer keeps the control alive to the end of this function, even
    // when CloseControl takes it off the list. The list is not empty here, so the index is valid.
    const auto control = *std::next(controls.begin(), dice.Below(controls.size()));
    printf("%s: ", Text(control->invokeId).c_str());
    const HWND root = control->window->GetControlWindow();
    // The null root is still returned afterwards, so for the caller this is the same as having no
    // control.
    if (!root) place.CloseControl(*control);  // its window has been destroyed
    return root;
}

// Without a class name, windows of every class count. The name is tested for null before the
// string view is made from it, which would be undefined for a null pointer. Edits that are
// read-only are dropped, since nothing can be typed there.
std::vector<HWND> GetInputs(HWND root, const wchar_t* className)
{
    std::vector<HWND> windows = GetShownWindows(root, className);
    const bool isEdit = className && std::wstring_view(className) == WC_EDITW;
    std::erase_if(windows, [&](HWND window)
                  { return !Bench::TakesInput(window) || (isEdit && HasWindowStyle(window, ES_READONLY)); });
    return windows;
}

// Rolls for the control first and then for a window in it, so two calls within one step may land
// in different controls. Gives null when nothing fits.
HWND PickWindow(CPlace& place, CDice& dice, const wchar_t* className = nullptr)
{
    const std::vector<HWND> windows = GetInputs(PickRoot(place, dice), className);
    return windows.empty() ? nullptr : dice.Pick(windows);
}

// When no tree is shown, it switches the navigation over and looks once more. Each look picks its
// control anew, so the second one can still give null.
HWND FindTree(CPlace& place, CDice& dice)
{
    const HWND tree = PickWindow(place, dice, WC_TREEVIEWW);
    if (!tree) Bench::ClickToolButton(PickWindow(place, dice, TOOLBARCLASSNAMEW), ActionToggleNavigation);
    return tree ? tree : PickWindow(place, dice, WC_TREEVIEWW);
}

std::string ShowPage(CPlace& place, CDice& dice)
{
    const HWND tree = FindTree(place, dice);
    const std::vector<std::wstring> paths = Bench::GetTreePaths(tree);
    if (paths.empty()) return "";
    const std::wstring path = dice.Pick(paths);
    Bench::ClickTreeEntry(tree, path);
    return Describe(path);
}

// The caption is read before the click, because the click may take the page and its button away.
std::string PressButton(CPlace& place, CDice& dice)
{
    const HWND button = PickWindow(place, dice, WC_BUTTONW);
    // Only about one cancel in ten goes through, so that controls live long enough for the other
    // steps.
    if (GetDlgCtrlID(button) == ActionCancel && dice.Hits(90)) return "";  // it closes the control
    const std::wstring caption = Bench::ReadText(button);
    return Bench::Click(button) ? Describe(caption) : "";
}

// Clicks the first Apply button that accepts it, in a control that is drawn here. With two
// controls open, that need not be the one where the last text was typed.
std::string Apply(CPlace& place, CDice& dice)
{
    for (const HWND button : GetShownWindows(PickRoot(place, dice), WC_BUTTONW))
        if (GetDlgCtrlID(button) == ActionApply && Bench::Click(button)) return "done";
    return "";
}

// The dice come first: in six cases of ten Apply is not called at all, and no control is drawn for
// it. The addition is logged only when a button was really clicked.
std::string MaybeApply(CPlace& place, CDice& dice)
{
    return dice.Hits(40) && !Apply(place, dice).empty() ? ", and applied" : "";
}

std::string PressToolButton(CPlace& place, CDice& dice)
{
    const HWND toolbar = PickWindow(place, dice, TOOLBARCLASSNAMEW);
    // A message to a null window gives 0, so a count of 0 covers both a missing toolbar and an
    // empty one. It is tested before the dice are asked for an index below it.
    const LRESULT count = SendMessageW(toolbar, TB_BUTTONCOUNT, 0, 0);
    TBBUTTON button = {};
    // The toolbar writes the button through this pointer, which works only because the window
    // belongs to this process. The index is needed only here; the click goes by the command ID.
    if (!count || !SendMessageW(toolbar, TB_GETBUTTON, dice.Below(count), reinterpret_cast<LPARAM>(&button)))
        return "";
    return Bench::ClickToolButton(toolbar, button.idCommand) ? std::to_string(button.idCommand) : "";
}

std::string Choose(CPlace& place, CDice& dice)
{
    const HWND box = PickWindow(place, dice, WC_COMBOBOXW);
    const std::vector<std::wstring> entries = Bench::GetEntries(box);
    if (entries.empty()) return "";
    const std::wstring entry = dice.Pick(entries);
    Bench::Choose(box, entry);
    return Describe(entry) + MaybeApply(place, dice);
}

// What stands there with another last digit is mostly valid.
std::wstring PickText(HWND edit, CDice& dice)
{
    // With a digit at the end, 60 percent keep the text but for that digit, so 12.5 may become
    // 12.3, or stay 12.5 when the 5 is drawn again. The other 40 percent are halved between a
    // whole number from 0 to 119 and one of the Entries. Any other text, also an empty one, goes
    // straight to that second choice.
    std::wstring text = Bench::ReadText(edit);
    if (!text.empty() && iswdigit(text.back()) && dice.Hits(60))
    {
        text.back() = static_cast<wchar_t>(L'0' + dice.Below(10));
        return text;
    }
    return dice.Hits(50) ? std::to_wstring(dice.Below(120)) : dice.Pick(Entries);
}

std::string Type(CPlace& place, CDice& dice)
{
    const HWND edit = PickWindow(place, dice, WC_EDITW);
    const std::wstring text = PickText(edit, dice);
    return edit && Bench::Overwrite(edit, text) ? Describe(text) + MaybeApply(place, dice) : "";
}

// A page of the device level, with its values if the DTM can go online.
CControlFace Visit(CPlace& place, CControlFace face, const wchar_t* page)
{
    place.ledger.Touch();  // leaving a field enters its text
    if (place.GetState() == "CommunicationSet")
    {
        // Faults left by an earlier BreakBus would disturb the refresh. EditTogether comes this
        // way too and goes on only if the DTM is Online afterwards.
        place.parent.ClearFaults();
        face.Press(ActionRefresh);
    }
    if (!face.GetTree()) face.Press(ActionToggleNavigation);
    // A page that is not found may belong to the other level. So the level is switched, the DTM is
    // given time to finish, and the page is tried once more; whether that worked is not reported.
    if (!face.ShowPage(page) && face.Press(ActionSwitchLevel))
    {
        place.Settle();
        place.ledger.Touch();
        face.ShowPage(page);
    }
    place.Settle();
    return face;
}

// In which the positioner takes most values and procedures.
std::string TakeOutOfService(CPlace& place, CControlFace face)
{
    place.ledger.Touch();
    if (!face.Enter(L"Transducer target", L"OOS")) return "";
    place.Settle();
    // The change has been carried out by now; the second lets the positioner's own clock move on
    // before values are entered. The text returned ends in a comma, as the callers put more behind
    // it.
    place.positioner.PassTime(std::chrono::seconds(1));
    return "out of service, ";
}

// Shared by EditPage and EditTogether. A path that is not in the tree makes Visit switch the level
// in search of it.
constexpr const wchar_t* EditedPages[] = {
    L"Valve positioner/Device/Tuning",
    L"Valve positioner/Device/Cutoffs and characteristic",
    L"Valve positioner/Diagnostics/Diagnostics setup/Stick-slip",
    L"Valve positioner/Diagnostics/Diagnostics setup/Shut-off count",
};

// What an engineer comes for. Steps that each go their own way would seldom get so far.
std::string EditPage(CPlace& place, CDice& dice)
{
    std::string what;
    if (dice.Hits(60))
    {
        // The known pages get 60 percent of the edits, half of them with the device taken out of
        // service first. The other edits go to whatever page ShowPage draws.
        const CControlFace face = Visit(place, CControlFace(PickRoot(place, dice)), dice.Pick(EditedPages));
        what = Describe(face.GetPath()) + " ";
        if (dice.Hits(50)) what += TakeOutOfService(place, face);
    }
    else
    {
        what = ShowPage(place, dice) + " ";
        place.Settle();
    }
    what += place.GetState() + ", ";
    // One to three entries, each in a control and field drawn anew. Type and Choose may apply by
    // themselves, so the Apply below can come on top of that.
    for (unsigned count = 1 + dice.Below(3); count; --count)
        what += (dice.Hits(60) ? Type(place, dice) : Choose(place, dice)) + ", ";
    if (dice.Hits(50)) what += "applied: " + Apply(place, dice);
    if (dice.Hits(50)) place.Settle();
    return what;
}

// Gives the number of its pages that were answered, mostly in the way that leads on.
unsigned AnswerProcedure(CPlace& place, CControlFace face, CDice& dice)
{
    constexpr std::chrono::seconds Patience(10);  // some pages only tell how long something takes
    // A page asks when its OK button takes input. The tree takes input again when the procedure is
    // over, which tells the end from a page that only shows progress.
    const auto asks = [&]
    { return Bench::TakesInput(Bench::FindShownWindow(face.GetPage(), L"OK", WC_BUTTONW)); };
    const auto isOver = [&] { return Bench::TakesInput(face.GetTree()); };

    // From 0 to 11 pages. When the number is used up first, the procedure is left standing in the
    // middle, and later steps meet it there.
    const unsigned most = dice.Below(12);
    for (unsigned count = 0; count < most; ++count)
    {
        // Stops when ten seconds bring neither a question nor the end, or when the procedure is
        // over. If both conditions hold, the question counts and is answered.
        if (!Bench::WaitUntil([&] { return asks() || isOver(); }, Patience) || !asks()) return count;
        place.positioner.PassTime(std::chrono::seconds(dice.Below(20)));
        if (dice.Hits(50)) dice.Hits(50) ? Choose(place, dice) : Type(place, dice);
        // Any button is pressed in 15 percent of the cases, and also when OK cannot be pressed.
        // The page counts as answered either way.
        if (!dice.Hits(85) || !face.Press(L"OK")) PressButton(place, dice);
    }
    return most;
}

std::string RunProcedure(CPlace& place, CDice& dice)
{
    constexpr const wchar_t* Pages[] = {
        L"Valve positioner/Basic setup/Automatic setup",
        L"Valve positioner/Device/Zero and span calibration",
        L"Valve positioner/Device/Stroke tests",
        L"Valve positioner/Diagnostics/Diagnostics setup/Stick-slip",
        L"Valve positioner/Diagnostics/Diagnostics setup/Travel histogram",
        L"Valve positioner/Diagnostics/Diagnostics setup/Travel speed",
    };
    CControlFace face = Visit(place, CControlFace(PickRoot(place, dice)), dice.Pick(Pages));
    std::string what = dice.Hits(60) ? TakeOutOfService(place, face) : "";

    std::vector<HWND> buttons = GetShownWindows(face.GetPage(), WC_BUTTONW);
    // The log names the button by its caption, so those without one are no candidates. The caption
    // is read again before the click, which may replace the page.
    std::erase_if(buttons, [](HWND button) { return Bench::ReadText(button).empty(); });
    if (buttons.empty()) return what;
    const HWND button = dice.Pick(buttons);
    what += Describe(Bench::ReadText(button));
    place.ledger.Touch();
    if (!Bench::Click(button)) return what + ", not possible";
    return what + ", answered " + std::to_string(AnswerProcedure(place, face, dice));
}

bool PutIntoClipboard(const std::wstring& text)
{
    // CF_UNICODETEXT needs the terminating null, hence the one more: 500 sevens take 501
    // characters of two bytes, 1002 in all.
    const size_t size = (text.size() + 1) * sizeof(wchar_t);
    const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, size);
    memcpy(GlobalLock(memory), text.c_str(), size);
    GlobalUnlock(memory);
    if (!OpenClipboard(nullptr)) return false;
    EmptyClipboard();
    // When this succeeds, the memory belongs to the system and must not be freed or written here
    // any more. It has to be movable memory, and it must be unlocked before.
    SetClipboardData(CF_UNICODETEXT, memory);
    return CloseClipboard();
}

std::string Paste(CPlace& place, CDice& dice)
{
    const HWND edit = PickWindow(place, dice, WC_EDITW);
    const std::wstring text = dice.Pick(Entries);
    // The clipboard is filled before the click, and the click puts the caret into the field, where
    // the paste inserts the text.
    if (!edit || !PutIntoClipboard(text) || !Bench::Click(edit)) return "";
    // Posted, so that it takes the way through the message loop; the dispatching below handles it
    // before the step ends.
    PostMessageW(edit, WM_PASTE, 0, 0);
    Bench::DispatchMessages();
    return Describe(text);
}

std::string PressKeys(CPlace& place, CDice& dice)
{
    // The tab key stands there three times among sixteen, so it comes more often and the focus
    // travels through the fields.
    constexpr UINT Keys[] = {VK_TAB,  VK_TAB,   VK_TAB,  VK_RETURN, VK_ESCAPE, VK_SPACE, VK_UP,     VK_DOWN,
                             VK_LEFT, VK_RIGHT, VK_HOME, VK_END,    VK_PRIOR,  VK_NEXT,  VK_DELETE, VK_BACK};
    const HWND root = PickRoot(place, dice);
    // If the focus is already somewhere inside this control, it stays there, and the keys go on
    // where an earlier step left off.
    if (!IsChild(root, GetFocus())) SetFocus(root);  // it may be in another place
    std::string keys;
    for (unsigned count = 1 + dice.Below(5); count; --count)
    {
        const UINT key = dice.Pick(Keys);
        Bench::PressKey(key, dice.Hits(20) ? VK_SHIFT : 0);
        keys += " " + std::to_string(key);
    }
    return keys;
}

std::string ClickAnywhere(CPlace& place, CDice& dice)
{
    const HWND window = PickWindow(place, dice);
    const SIZE size = GetClientSize(window);
    // The added one keeps the range from being empty when the window has no width or height. It
    // also allows the point just beyond the right or lower edge. The dice are rolled before the
    // window is tested for null.
    const POINT at = {static_cast<LONG>(dice.Below(size.cx + 1)), static_cast<LONG>(dice.Below(size.cy + 1))};
    if (!window || !Bench::Click(window, at)) return "";
    return std::to_string(at.x) + "," + std::to_string(at.y);
}

// ---- The frame ----

std::string Advance(CPlace& place, CDice& dice)
{
    return place.Advance(dice);
}

std::string OpenControl(CPlace& place, CDice&)
{
    if (place.GetControls().size() >= MostControls) return "";
    return place.OpenControl() ? "done" : "refused";
}

std::string CloseControl(CPlace& place, CDice& dice)
{
    // Relies on Needs::Control: with an empty list there would be no element to take. The copied
    // pointer keeps the control alive while it is being closed.
    const auto control = *std::next(place.GetControls().begin(), dice.Below(place.GetControls().size()));
    return place.CloseControl(*control) ? "done" : "refused";
}

std::string DestroyControlWindow(CPlace& place, CDice& dice)
{
    // Only the window goes, and the frame is not told. PickRoot closes the control when it later
    // finds it without a window.
    const HWND window = PickRoot(place, dice);
    return window && DestroyWindow(window) ? "done" : "";
}

std::string ResizeWindow(CPlace& place, CDice& dice)
{
    // Uses front without a test, so it must be drawn only under Needs::Control. Sizes start at 0,
    // so a window without any area occurs as well.
    place.GetControls().front()->window->Resize(
        {static_cast<LONG>(dice.Below(1300)), static_cast<LONG>(dice.Below(1000))});
    return "done";
}

std::string CallDtm(CPlace& place, CDice& dice)
{
    // The call may wait for the positioner. If HoldBus had stopped the bus, this thread would
    // block and could never get to the step that resumes it.
    place.FreeBus();
    place.ledger.Touch();
    return CallAnything(place.GetDtm(), place.arguments, dice);
}

std::string CallControl(CPlace& place, CDice& dice)
{
    return CallAnything(place.GetControls().front()->object, place.arguments, dice);
}

std::string Disconnect(CPlace& place, CDice&)
{
    return place.PrepareToReleaseCommunication() ? "accepted" : "refused";
}

std::string ReleaseCommunication(CPlace& place, CDice&)
{
    return place.ReleaseCommunication() ? "accepted" : "refused";
}

std::string Release(CPlace& place, CDice&)
{
    return place.PrepareToRelease() ? "accepted" : "refused";
}

std::string Save(CPlace& place, CDice&)
{
    // Only a runtime error counts as a refusal; any other exception leaves the step.
    try
    {
        place.frame.Save();
        return "done";
    }
    catch (const std::runtime_error&)
    {
        return "refused";
    }
}

std::string Print(CPlace& place, CDice&)
{
    place.Print();
    return "done";
}

std::string CompareProject(CPlace& place, CDice&)
{
    return place.CompareProject();
}

std::string LetGo(CPlace& place, CDice&)
{
    place.LetGo();
    return "done";
}

std::string Settle(CPlace& place, CDice&)
{
    place.Settle();
    return place.GetState();
}

// ---- The bus and the valve ----

std::string BreakBus(CPlace& place, CDice& dice)
{
    constexpr const char* Faults[] = {
        "Refuse",       "Fail",        "LateAnswer=200", "SlowBus=20", "ParentAborts", "CommunicationError",
        "ServiceError", "ShortAnswer", "WrongAnswer",    "PowerCycle", "WrongDevice",  "NoReference",
        "OldParent",
    };
    // The services bring their own leading space, so the empty one leaves the fault alone, while
    // others give texts such as "LateAnswer=200 FmsRead".
    constexpr const char* Services[] = {"",    " FmsRead", " FmsWrite",   " FmsInitiate",
                                        " Sm", " Connect", " Disconnect", " FmsRead 1105"};
    const std::string fault = std::string(dice.Pick(Faults)) + dice.Pick(Services);
    place.parent.Inject(fault, 1 + dice.Below(5));
    return fault;
}

std::string MendBus(CPlace& place, CDice&)
{
    place.parent.ClearFaults();
    return "done";
}

std::string HoldBus(CPlace& place, CDice& dice)
{
    const std::string service =
        dice.Pick(std::initializer_list<const char*>{"FmsRead", "FmsWrite", "FmsInitiate"});
    // The hold outlasts this step: it stays until something such as ResumeBus or FreeBus ends it.
    place.parent.HoldAt(service);
    return service;
}

std::string ResumeBus(CPlace& place, CDice&)
{
    place.parent.Resume();
    return "done";
}

std::string EndConnections(CPlace& place, CDice&)
{
    place.parent.EndConnections();
    return "done";
}

std::string PassTime(CPlace& place, CDice& dice)
{
    place.positioner.PassTime(std::chrono::seconds(dice.Below(100)));
    return "done";
}

// ---- All at once ----

const Step& Draw(std::span<const Step> steps, CDice& dice)
{
    // With weights 5, 5 and 1, a draw of 7 passes the first step, leaves 2 and stops at the
    // second; a draw of 10 reaches the third. The draw is below the sum, so the loop ends inside
    // the table, and a weight of 0 is never chosen. The sum must not be 0. The result refers into
    // the table, which must outlive it.
    unsigned sum = 0;
    for (const Step& step : steps) sum += step.weight;
    unsigned rest = dice.Below(sum);
    const Step* step = steps.data();
    for (; rest >= step->weight; ++step) rest -= step->weight;
    return *step;
}

std::string Reload(CPlace& place, CDice& dice)
{
    return CControlFace(PickRoot(place, dice)).Press(ActionRefresh) ? "done" : "";
}

// Where they show the same page, into the same field.
std::string TypeInEach(CPlace& place, CDice& dice)
{
    // Drawn once for all windows: with 23 and seven fields in each, both get the field with index
    // 2.
    const unsigned field = dice.Below(100);
    std::string what;
    // Walks over a copy, because typing can lead to calls in which the walk closes a control, and
    // the list would change under the loop. The copy also keeps such a control alive.
    for (const auto& control : CPlace::Controls(place.GetControls()))
    {
        const std::vector<HWND> edits = GetInputs(control->window->GetControlWindow(), WC_EDITW);
        if (edits.empty()) continue;
        place.ledger.Touch();
        const HWND edit = edits[field % edits.size()];
        const std::wstring text = PickText(edit, dice);
        if (Bench::Overwrite(edit, text)) what += Text(control->invokeId) + ": " + Describe(text) + " ";
    }
    return what;
}

// Both windows show the same fields, and nobody waits for the other.
std::string EditTogether(CPlace& place, CDice& dice)
{
    // The needs are not tested when these are drawn. EditTogether itself requires a quiet DTM, and
    // the acts on a control cope with an empty list. An act that takes front or begin without a
    // test, such as ResizeWindow, does not belong here.
    constexpr Step Acts[] = {
        {"type",       4, Needs::Control,  Type          },
        {"type",       4, Needs::Control,  TypeInEach    },
        {"choose",     2, Needs::Control,  Choose        },
        {"apply",      4, Needs::Control,  Apply         },
        {"wait",       4, Needs::QuietDtm, Settle        },
        {"reload",     1, Needs::Control,  Reload        },
        {"print",      1, Needs::QuietDtm, Print         },
        {"go to",      1, Needs::Control,  ShowPage      },
        {"hold",       1, Needs::QuietDtm, HoldBus       },
        {"resume",     1, Needs::Nothing,  ResumeBus     },
        {"disconnect", 1, Needs::Nothing,  EndConnections},
    };
    // At most ten steps of the DTM's life, fewer when it has none left to take.
    for (unsigned most = 10; most && place.Advance(dice) != "no step"; --most) continue;
    while (place.GetControls().size() < MostControls)
        if (!place.OpenControl()) return "";
    const wchar_t* const page = dice.Pick(EditedPages);
    for (const auto& control : CPlace::Controls(place.GetControls()))
        Visit(place, CControlFace(control->window->GetControlWindow()), page);
    if (const std::string state = place.GetState(); state != "Online") return "not possible in " + state;
    if (dice.Hits(50)) TakeOutOfService(place, CControlFace(PickRoot(place, dice)));

    printf("%s ", Describe(page).c_str());
    // From 2 to 16 acts, each logged on a line of its own. As the log is written here, the text
    // returned at the end is empty.
    for (unsigned count = 2 + dice.Below(15); count; --count)
    {
        const Step& act = Draw(Acts, dice);
        printf("\n  %s ", act.name);
        printf("%s", act.take(place, dice).c_str());
    }
    return "";
}

// Advance must stay first, since PickStep takes it by its index. The weights add up to 283, so two
// edit a page in about one draw of seven. At least one entry must need nothing, or PickStep could
// search forever in a place without a DTM.
constexpr Step Steps[] = {
    {"The frame goes on with",            5,  Needs::Nothing,  Advance             },
    {"The frame opens a control",         5,  Needs::Dtm,      OpenControl         },
    {"The frame closes a control",        1,  Needs::Control,  CloseControl        },
    {"The control's window is destroyed", 1,  Needs::Control,  DestroyControlWindow},
    {"The frame resizes the window",      1,  Needs::Control,  ResizeWindow        },
    {"The frame calls the DTM:",          25, Needs::Dtm,      CallDtm             },
    {"The frame calls the control:",      1,  Needs::Control,  CallControl         },
    {"The frame disconnects",             1,  Needs::Dtm,      Disconnect          },
    {"The frame takes the connection",    1,  Needs::Dtm,      ReleaseCommunication},
    {"The frame releases",                1,  Needs::Dtm,      Release             },
    {"The frame prints",                  2,  Needs::QuietDtm, Print               },
    {"The frame saves",                   3,  Needs::Dtm,      Save                },
    {"The project is opened elsewhere:",  2,  Needs::QuietDtm, CompareProject      },
    {"The frame lets go",                 1,  Needs::QuietDtm, LetGo               },
    {"All wait",                          15, Needs::QuietDtm, Settle              },
    {"A page is chosen:",                 15, Needs::Control,  ShowPage            },
    {"A button is pressed:",              25, Needs::Control,  PressButton         },
    {"A page is edited:",                 25, Needs::QuietDtm, EditPage            },
    {"Two edit a page:",                  40, Needs::QuietDtm, EditTogether        },
    {"A procedure is run:",               10, Needs::QuietDtm, RunProcedure        },
    {"The edits are applied",             15, Needs::Control,  Apply               },
    {"A tool button is pressed:",         5,  Needs::Control,  PressToolButton     },
    {"An entry is chosen:",               15, Needs::Control,  Choose              },
    {"A text is typed:",                  20, Needs::Control,  Type                },
    {"A text is pasted:",                 5,  Needs::Control,  Paste               },
    {"Keys are pressed:",                 10, Needs::Control,  PressKeys           },
    {"The mouse clicks at",               8,  Needs::Control,  ClickAnywhere       },
    {"The bus breaks:",                   4,  Needs::Nothing,  BreakBus            },
    {"The bus is mended",                 6,  Needs::Nothing,  MendBus             },
    {"The bus stands still at",           3,  Needs::QuietDtm, HoldBus             },
    {"The bus goes on",                   6,  Needs::Nothing,  ResumeBus           },
    {"The parent ends the connections",   1,  Needs::Nothing,  EndConnections      },
    {"Time passes",                       5,  Needs::Nothing,  PassTime            },
};

// Steps that wait are ruled out inside an event, as what they wait for may depend on that event
// returning.
bool IsPossible(const Step& step, CPlace& place, bool isInEvent)
{
    switch (step.needs)
    {
    case Needs::Dtm:
        return place.GetDtm();
    case Needs::Control:
        return !place.GetControls().empty();
    case Needs::QuietDtm:
        return place.GetDtm() && !isInEvent;
    default:
        return true;
    }
}
}  // namespace

// What is not there yet comes soon.
const Step& PickStep(CPlace& place, CDice& dice, bool isInEvent)
{
    constexpr unsigned Haste = 50;  // percent
    const bool isIdle = place.GetControls().empty() || place.GetState() == "Configured";
    // Advance needs nothing, so it can be returned without a test, inside an event too.
    if (isIdle && dice.Hits(Haste)) return Steps[0];

    // Draws again until a step is possible, so the weights keep their proportions among the
    // possible ones.
    for (;;)
        if (const Step& step = Draw(Steps, dice); IsPossible(step, place, isInEvent)) return step;
}

// Mostly yes, so that something happens.
std::string AnswerDialog(const std::string& question, CDice& dice)
{
    constexpr const char* Buttons[] = {"buttonOk", "buttonCancel", "buttonYes", "buttonNo", "nobutton"};
    // Consent is the button that the question offers for it. It comes in 60 percent directly and
    // in a fifth of the other 40, so 68 percent in all; each other answer gets 8, even one that
    // the dialog does not offer.
    const char* const consent = question.find("buttonsYesNo") == question.npos ? "buttonOk" : "buttonYes";
    return Bench::CContainer::WriteDialogAnswer(dice.Hits(60) ? consent : dice.Pick(Buttons));
}
