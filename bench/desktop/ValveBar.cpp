/*
 * Shows the positioner's set point and travel in a row of controls, and writes the set point back
 * when the slider is moved. The timer and the slider's WM_HSCROLL both end in Refresh, which reads
 * the values anew, so the bar shows what the positioner holds and not what was asked for.
 */
#include "bench/desktop/ValveBar.h"

#include <algorithm>
#include <cmath>

#include "platform/window/Gdi.h"

namespace Bench
{
namespace
{
constexpr UINT RefreshTime = 100;  // milliseconds
constexpr int Full = 1000;         // the bars count tenths of a percent

constexpr Item SetPoint = {1208, 2};
constexpr Item Travel = {1117, 2};
constexpr Item TransducerMode = {1105, 2};
constexpr Item CalibrationCommand = {1132, 1};
constexpr Item MeasurementStatus = {1134};
constexpr double OutOfService = 1;
constexpr double AutomaticSetup = 110;
constexpr unsigned FunctionCheck = 0x100;  // a calibration or a test moves the valve

// The function check goes first, so a calibration that runs while the transducer is out of service
// is shown as a calibration.
const wchar_t* Describe(CPositioner& positioner)
{
    if (static_cast<unsigned>(positioner.GetNumber(MeasurementStatus)) & FunctionCheck)
        return positioner.GetNumber(CalibrationCommand) == AutomaticSetup
                   ? L"The automatic setup is running"
                   : L"A calibration or test is running";
    if (positioner.GetNumber(TransducerMode) == OutOfService)
        return L"Out of service: it does not follow the set point";
    return L"";
}

// 54.32 % gives 543. Values outside 0 to 100 stop at the ends of the bar, while ShowPercent still
// writes 103.2 as it is.
int ToBar(double percent)
{
    return static_cast<int>(std::lround(std::clamp(percent, 0.0, 100.0) * Full / 100));
}

void ShowPercent(HWND label, double percent)
{
    wchar_t text[32];
    swprintf(text, std::size(text), L"%.1f %%", std::clamp(percent, -1e3, 1e4));
    SetTextOfWindow(label, text);
}
}  // namespace

CValveBar::CValveBar(HWND parent, CPositioner& positioner) : m_positioner(positioner)
{
    Create(parent, {.className = WC_STATICW});
    Add(WC_STATICW, L"Set point", 0, 60);
    m_setPoint = Add(TRACKBAR_CLASSW, L"Set point", WS_TABSTOP | TBS_HORZ | TBS_NOTICKS, 220);
    m_setPointText = Add(WC_STATICW, nullptr, 0, 70);
    Add(WC_STATICW, L"Travel", 0, 44);
    m_travel = Add(PROGRESS_CLASSW, nullptr, PBS_SMOOTH, 200);
    m_travelText = Add(WC_STATICW, nullptr, 0, 70);
    m_state = Add(WC_STATICW, nullptr, 0, 320);

    SendMessageW(m_setPoint, TBM_SETRANGE, FALSE, MAKELPARAM(0, Full));
    SendMessageW(m_setPoint, TBM_SETPAGESIZE, 0, Full / 10);
    SendMessageW(m_setPoint, TBM_SETLINESIZE, 0, Full / 100);
    SendMessageW(m_travel, PBM_SETRANGE32, 0, Full);
    SetTimer(GetHandle(), 1, RefreshTime, nullptr);
    Refresh();
}

// Items stand from left to right in the order of the calls: the first begins at 6 and is 60 wide,
// so with a gap of 6 the next begins at 72.
HWND CValveBar::Add(const wchar_t* className, const wchar_t* text, DWORD style, int width)
{
    const int margin = std::wstring_view(className) == WC_STATICW ? 8 : 5;
    const HWND item =
        CreateChildWindow(GetHandle(), {.className = className,
                                        .style = style | WS_VISIBLE,
                                        .bounds = MakeRect(m_end, margin, width, Height - 2 * margin),
                                        .text = text});
    SendMessageW(item, WM_SETFONT, reinterpret_cast<WPARAM>(GetDefaultFont()), FALSE);
    m_end += width + 6;
    return item;
}

void CValveBar::Refresh()
{
    const double setPoint = m_positioner.GetNumber(SetPoint);
    const double travel = m_positioner.GetNumber(Travel);
    // The slider has the mouse capture while the user drags it, and a refresh would then pull it
    // from under the pointer.
    if (GetCapture() != m_setPoint) SendMessageW(m_setPoint, TBM_SETPOS, TRUE, ToBar(setPoint));
    SendMessageW(m_travel, PBM_SETPOS, ToBar(travel), 0);
    ShowPercent(m_setPointText, setPoint);
    ShowPercent(m_travelText, travel);
    SetTextOfWindow(m_state, Describe(m_positioner));
}

MessageResult CValveBar::OnMessage(const WindowMessage& message)
{
    // TBM_SETPOS in Refresh sends no WM_HSCROLL, so the bar does not answer itself. Position 543
    // becomes 54.3 %.
    if (message.id == WM_HSCROLL)
        m_positioner.SetNumber(SetPoint, SendMessageW(m_setPoint, TBM_GETPOS, 0, 0) * 100.0 / Full);
    if (message.id != WM_TIMER && message.id != WM_HSCROLL) return {};

    Refresh();
    return 0;
}
}  // namespace Bench
