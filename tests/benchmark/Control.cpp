/*
 * Measures how long the registered control takes to show its longest page, to show one changed
 * value and to refresh from the device. Each run opens a fresh control, clicks the page in the
 * tree, waits for the last paint and describes the page's windows; a bare dialog built from that
 * description is the yardstick. The shortest times of the runs are kept and compared. The refresh
 * comes last, first with one control and then with a second one open on the same frame.
 */
#include <vector>

#include "DtmSpecific/ids/ParameterIds.h"
#include "bench/frame/Frame.h"
#include "bench/frame/Product.h"
#include "bench/positioner/Parent.h"
#include "bench/screen/ControlWindow.h"
#include "bench/screen/User.h"
#include "framework/foundation/EditSession.h"
#include "framework/foundation/UINotificationId.h"
#include "online_ui/common/ApplicationView.h"
#include "platform/window/Gdi.h"
#include "tests/benchmark/Benchmark.h"
#include "tests/support/ControlFace.h"

// The registered control on its longest page, beside a bare dialog with the same windows, and beside another.
namespace
{
using Clock = std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

constexpr SIZE WindowSize = {1200, 920};
constexpr wchar_t DialogClass[] = L"#32770";
constexpr int Runs = 5;
constexpr wchar_t ReviewPage[] = L"Valve positioner/Device/Review";

// Dispatches messages until nothing below the window has been painted for a while. Gives the last paint's
// end.
Clock::time_point AwaitLastPaint(HWND window)
{
    // The calm second is waited for but not reported. If the last paint ends after 300 ms, the
    // loop goes on until about 1300 ms and the result is still the moment at 300 ms. If nothing is
    // painted, the result is the time of the call.
    constexpr std::chrono::milliseconds Calm(1000);
    Clock::time_point last = Clock::now();
    while (Clock::now() - last < Calm)
    {
        // Wakes at least every 10 ms, so that the calm is noticed even when no message comes. The
        // flag makes it return also for input that is already in the queue.
        MsgWaitForMultipleObjectsEx(0, nullptr, 10, QS_ALLINPUT, MWMO_INPUTAVAILABLE);
        for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);)
        {
            DispatchMessageW(&message);
            // The clock is read after the dispatch, so the work of the paint itself is included.
            // Paints of the window itself do not count, only those of its descendants.
            if (message.message == WM_PAINT && IsChild(window, message.hwnd)) last = Clock::now();
        }
    }
    return last;
}

// One of the page's windows, as a dialog template would describe it.
struct Item
{
    std::wstring className;
    ChildWindow window;
    std::wstring text;
    std::vector<std::wstring> entries;
    LRESULT icon;
    LRESULT check;
};

std::vector<Item> Describe(HWND page)
{
    std::vector<Item> items;
    // Visits the direct children only; windows nested deeper are not described.
    for (HWND window = GetWindow(page, GW_CHILD); window; window = GetWindow(window, GW_HWNDNEXT))
    {
        wchar_t className[64] = {};
        GetClassNameW(window, className, std::size(className));
        // Windows of such a class are described as plain statics with the same style and bounds,
        // so that the bare dialog is made of system classes.
        const bool isOurs = wcsstr(className, L"Qerit");
        const ChildWindow child = {nullptr, static_cast<DWORD>(GetWindowLongW(window, GWL_STYLE)),
                                   static_cast<DWORD>(GetWindowLongW(window, GWL_EXSTYLE)),
                                   GetWindowBounds(window)};
        // Every window gets both messages, whatever its class. CreateItem takes an answer of 0 to
        // mean that there is nothing to set.
        items.push_back({isOurs ? WC_STATICW : className, child, Bench::ReadText(window),
                         Bench::GetEntries(window), SendMessageW(window, STM_GETICON, 0, 0),
                         SendMessageW(window, BM_GETCHECK, 0, 0)});
    }
    return items;
}

// Takes its own copy of the item and sets the string pointers only here. Pointers set in Describe
// could dangle, since a short string keeps its characters inside the object, which moves with the
// vector.
void CreateItem(HWND dialog, Item item)
{
    item.window.className = item.className.c_str();
    // A static that shows an icon would take its text for the name of an icon resource, so it is
    // created without text and gets the icon by message.
    item.window.text = item.icon ? nullptr : item.text.c_str();
    const HWND window = CreateChildWindow(dialog, item.window);
    SendMessageW(window, WM_SETFONT, reinterpret_cast<WPARAM>(GetDefaultFont()), FALSE);
    if (item.icon) SendMessageW(window, STM_SETICON, item.icon, 0);
    if (item.check) SendMessageW(window, BM_SETCHECK, item.check, 0);
    for (const std::wstring& entry : item.entries)
        SendMessageW(window, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(entry.c_str()));
    // A combo box selects nothing by itself when entries are added, and would be painted empty.
    if (!item.entries.empty()) SendMessageW(window, CB_SETCURSEL, 0, 0);
}

// Needs a page that is already shown: at(0) throws when there is no visible dialog below the
// tree's parent.
HWND FindPage(HWND tree)
{
    return Bench::GetShownWindows(GetParent(tree), DialogClass).at(0);
}

HWND FindFirstField(HWND page)
{
    return Bench::GetShownWindows(page, WC_EDITW).at(0);
}

// Paints before it returns, without the message queue, so that a stopwatch around it covers the
// paint. Only areas that are already invalid are painted.
void Paint(HWND window)
{
    RedrawWindow(window, nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
}

// The shortest times so far, in milliseconds. They start far above any real time, so that the
// first run replaces them.
struct Times
{
    double page = 1e9;
    double value = 1e9;
};

void MeasureBareDialog(const std::vector<Item>& items, const RECT& bounds, Times& times)
{
    const Bench::CTopWindow top(WindowSize);
    // Lets the empty window finish its own paints, which would otherwise fall into the time of the
    // dialog.
    AwaitLastPaint(top.GetHandle());

    const Clock::time_point start = Clock::now();
    const HWND dialog = CreateChildWindow(top.GetHandle(), {DialogClass, WS_CLIPCHILDREN, 0, bounds});
    for (const Item& item : items) CreateItem(dialog, item);
    ShowWindow(dialog, SW_SHOW);
    times.page = std::min(times.page, Milliseconds(AwaitLastPaint(top.GetHandle()) - start).count());

    const HWND field = FindFirstField(dialog);
    int value = 0;
    const auto set = [&]
    {
        // Every run sets another number, so that there is a new text to paint each time.
        SetWindowTextW(field, std::to_wstring(++value).c_str());
        Paint(dialog);
    };
    times.value = std::min(times.value, MeasureTime(set));
}

// From the notification, which the DTM's delivery thread would bring, to the paint.
double MeasureChangedValue(const Bench::CControlWindow& window, const IParameterAccessPtr& dtm, HWND page)
{
    const IUpdateUIPtr control = window.GetControl();
    const _variant_t id(std::to_wstring(Ids::AOTB::FINAL_VALUE_CUTOFF_HI).c_str());
    int value = 60;
    // Runs as the preparation in MeasureTime, so the DTM's work on the edit is not timed. The
    // value rises with each call, which gives every timed update something new to show.
    const auto change = [&]
    {
        _bstr_t refusal;
        dtm->SetEngineeringValue(UIModeOnline, Ids::AOTB::FINAL_VALUE_CUTOFF_HI,
                                 _bstr_t(std::to_wstring(++value).c_str()), refusal.GetAddress());
    };
    const auto show = [&]
    {
        control->UpdateUI(UINotifyValueChanged, id);
        Paint(page);
    };

    // The first change turns 60 into 61, which the page shows as 61.00; by that text the field is
    // found. The 20 timed runs then go on from 62 to 81.
    change();
    show();
    const HWND field = Bench::FindShownWindow(page, L"61.00");
    if (!field) throw std::runtime_error("The page does not show the value");
    // A field that is scrolled out of sight would not be painted, and the time would leave out
    // what it is meant to measure.
    SendMessageW(page, WM_SCROLL_CHILD_INTO_VIEW, reinterpret_cast<WPARAM>(field), 0);
    return MeasureTime(show, change);
}

// The registered control on that page, in a window of the frame.
class CReview
{
public:
    explicit CReview(Bench::CFrame& frame) : m_frame(frame)
    {
        // The tree is asked for anew at each try, and the page is chosen only once the tree takes
        // input.
        const auto isOpen = [&] { return Bench::TakesInput(m_face.GetTree()); };
        if (!Bench::WaitUntil(isOpen) || !m_face.ShowPage(ReviewPage))
            throw std::runtime_error("There is no review page");
    }
    // Runs before the members are destroyed, so the frame closes the control while its window
    // still exists.
    ~CReview() { m_frame.CloseControl(m_invokeId); }

    // From the click until one of the last values shows that it has changed in the device.
    double Refresh(Bench::CPositioner& positioner)
    {
        constexpr wchar_t Label[] = L"Setup error";
        constexpr Bench::Item Object = {1525};
        // Paints left over from opening the page or from the former refresh must not slow this
        // one.
        AwaitLastPaint(m_window.GetHandle());
        // One more than before, so that the new text differs from the former one and its arrival
        // can be recognized.
        positioner.SetNumber(Object, positioner.GetNumber(Object) + 1);
        HWND field = m_face.FindInput(Label);
        const std::wstring former = Bench::ReadText(field);
        const auto hasCome = [&]
        {
            if (!IsWindow(field)) field = m_face.FindInput(Label);  // the page has been built anew
            const std::wstring text = Bench::ReadText(field);
            // An empty field does not count as an arrival, although it differs from the former
            // text.
            return !text.empty() && text != former;
        };

        const Clock::time_point start = Clock::now();
        if (!m_face.Press(ActionRefresh) || !Bench::WaitUntil(hasCome))
            throw std::runtime_error("The page is not refreshed");
        return Milliseconds(Clock::now() - start).count();
    }

private:
    Bench::CFrame& m_frame;
    // The order of these members matters. The window holds the control that OpenControl is given,
    // and m_face asks for the control's window only after the control has been opened.
    const Bench::CControlWindow m_window{IUnknownPtr(OnlineControlProgId), WindowSize};
    const _bstr_t m_invokeId =
        m_frame.OpenControl(m_window.GetControl(), Bench::WriteFunctionCall(Bench::OnlineParameterization));
    CControlFace m_face{m_window.GetControlWindow()};
};

// Compares the shortest of five refreshes with one control to the shortest of five with two. If
// they take 300 ms and 420 ms, the printed ratio is 1.4.
void MeasureSecondControl(Bench::CFrame& frame, Bench::CPositioner& positioner)
{
    CReview review(frame);
    const auto refresh = [&]
    {
        double shortest = 1e9;
        for (int run = 0; run < Runs; ++run) shortest = std::min(shortest, review.Refresh(positioner));
        return shortest;
    };
    const double alone = refresh();
    // Nothing is asked of it; it only has to stay open on the same page while the first control is
    // refreshed again. It must not be made before the figure for one control is taken.
    const CReview other(frame);
    const double beside = refresh();

    PrintFigure("From a refresh to the last value", alone, "ms");
    PrintFigure("...while a second control shows the same page", beside, "ms");
    PrintFigure("...which makes the refresh as many times as slow", beside / alone, "", "at most 1.5");
}
}  // namespace

void MeasureControl()
{
    Bench::CParent parent;
    Bench::CFrame frame;
    frame.Create(Bench::CreateProduct());
    frame.Connect(parent.GetCommunication());
    frame.Press("buttonNo");  // keep no edits

    Times control, bare;
    size_t windows = 0;
    for (int run = 0; run < Runs; ++run)  // a new control each time, as it keeps the pages that it has shown
    {
        Bench::CControlWindow window(IUnknownPtr(OnlineControlProgId), WindowSize);
        const _bstr_t invokeId =
            frame.OpenControl(window.GetControl(), Bench::WriteFunctionCall(Bench::OnlineParameterization));
        const HWND tree = Bench::GetShownWindows(window.GetHandle(), WC_TREEVIEWW).at(0);
        // Waits for at least one calm second, and for another as long as the tree does not take
        // input. Work left from opening the control would otherwise be counted with the click.
        do AwaitLastPaint(window.GetHandle());
        while (!Bench::TakesInput(tree));

        const Clock::time_point start = Clock::now();
        if (!Bench::ClickTreeEntry(tree, ReviewPage)) throw std::runtime_error("There is no review page");
        control.page = std::min(control.page, Milliseconds(AwaitLastPaint(GetParent(tree)) - start).count());

        const HWND page = FindPage(tree);
        // The description is taken before MeasureChangedValue edits and scrolls the page.
        const std::vector<Item> items = Describe(page);
        windows = items.size();
        control.value = std::min(control.value, MeasureChangedValue(window, frame.GetDtm(), page));
        MeasureBareDialog(items, GetWindowBounds(page), bare);
        // The window is destroyed at the end of this round, so the control has to be closed first.
        frame.CloseControl(invokeId);
    }

    PrintSubject("The control's longest page, from a device that answers at once");
    PrintFigure("Windows on the page", windows, "");
    PrintFigure("From the click to the last value's paint", control.page, "ms");
    PrintFigure("...a bare dialog creates and paints the same windows in", bare.page, "ms");
    PrintFigure("...which makes the page as many times as slow", control.page / bare.page, "", "at most 3");
    PrintFigure("From a changed value to its paint", control.value, "ms");
    PrintFigure("...a bare dialog sets and paints the field in", bare.value, "ms");
    PrintFigure("...which makes the value as many times as slow", control.value / bare.value, "",
                "at most 3");
    MeasureSecondControl(frame, parent.GetPositioner());
}
