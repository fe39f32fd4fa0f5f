/*
 * Draws a number as a progress bar with its value and limits written around it. CreateWindows lays
 * the parts out in one of two ways, so the orientation must be set before. Each batch of control
 * data goes through the three Figures, which keep both the text shown and the parsed number, and
 * UpdateBar turns the numbers into a percentage. The same numbers decide in FindValueError whether
 * the value is valid.
 */
#include "online_ui/controls/FdtFloatBarControl.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"

namespace
{
constexpr int Gap = 5;
constexpr int Left = ControlMetrics::IconSize + Gap;  // of the label and the bar
constexpr int LimitHeight = 32;
constexpr int Full = 100;

// A negative lfHeight is the character height in pixels, hence the sign: -12 at 96 pixels per inch
// gives 12 * 72 / 96 = 9 points.
int GetDefaultFontPoints()
{
    LOGFONTW font = {};
    GetObjectW(GetDefaultFont(), sizeof(font), &font);
    return -font.lfHeight * 72 / GetDeviceCaps(CClientDC(nullptr), LOGPIXELSY);
}

// A value of 15 between 10 and 30 gives 5 * 100 / 20 = 25. Fractions are cut off, so the bar is
// full only from the maximum on. The two tests also keep equal limits away from the division: with
// both at 5, a value of 4 gives 0 and 5 gives 100.
int GetPercentage(long double value, long double minimum, long double maximum)
{
    if (value < minimum) return 0;
    if (value >= maximum) return Full;
    return static_cast<int>((value - minimum) * Full / (maximum - minimum));
}
}  // namespace

void CFdtFloatBarControl::CreateWindows()
{
    CreateStatusIcon();
    SetWindowBounds(m_icon, MakeRect(0, 0, ControlMetrics::IconSize, ControlMetrics::IconSize));
    m_label = AddText(MakeRect(Left, 0, m_metrics.labelWidth, m_metrics.labelHeight), SS_LEFT);

    if (m_isVertical)
        CreateVerticalBar();
    else
        CreateHorizontalBar();
    // Has to wait until one of the two layouts has created the window of the value.
    SendMessageW(m_value.window, WM_SETFONT, reinterpret_cast<WPARAM>(m_valueFont.get()), TRUE);
}

HWND CFdtFloatBarControl::AddText(const RECT& bounds, DWORD alignment)
{
    return AddWindow({.className = WC_STATICW,
                      .style = WS_VISIBLE | WS_CLIPCHILDREN | SS_NOTIFY | SS_NOPREFIX | alignment,
                      .bounds = bounds});
}

// The value stands above its right end, the limits below its ends.
void CFdtFloatBarControl::CreateHorizontalBar()
{
    const int width = m_metrics.labelWidth;
    const int line = m_metrics.labelHeight;
    // The bar is as wide as the label, a gap and the value together, so the value, set back by one
    // label width from the right end, starts a gap after the label.
    const RECT bar = MakeRect(Left, line + Gap, 2 * width + Gap, line);

    m_value.window = AddText(MakeRect(bar.right - width, 0, width, line), SS_RIGHT);
    CreateInput({.className = PROGRESS_CLASSW, .style = WS_VISIBLE | PBS_SMOOTH, .bounds = bar});
    m_minimum.window = AddText(MakeRect(bar.left, bar.bottom + Gap, width / 2, LimitHeight), SS_LEFT);
    m_maximum.window =
        AddText(MakeRect(bar.right - width / 2, bar.bottom + Gap, width / 2, LimitHeight), SS_RIGHT);
}

// The value stands above it, the limits beside its ends.
void CFdtFloatBarControl::CreateVerticalBar()
{
    const int width = m_metrics.labelWidth;
    const int line = m_metrics.labelHeight;
    // Two rows lie above the bar, the label and the value. With a label height of 24 it starts at
    // 2 * (24 + 5) = 58.
    const RECT bar = MakeRect(Left, 2 * (line + Gap), line, width * 3 / 2);

    m_value.window = AddText(MakeRect(Left, line + Gap, width, line), SS_LEFT);
    CreateInput(
        {.className = PROGRESS_CLASSW, .style = WS_VISIBLE | PBS_SMOOTH | PBS_VERTICAL, .bounds = bar});
    // Starts above the lower end of the bar by twice the point size of the font, taken as pixels:
    // 18 for a font of 9 points.
    m_minimum.window = AddText(
        MakeRect(bar.right + Gap, bar.bottom - 2 * GetDefaultFontPoints(), width / 2, LimitHeight), SS_LEFT);
    m_maximum.window = AddText(MakeRect(bar.right + Gap, bar.top, width / 2, LimitHeight), SS_LEFT);
}

void CFdtFloatBarControl::ApplyControlData(IXMLDOMNode* data)
{
    const _bstr_t unit = ReadAttribute(data, L"unit", L"");
    m_value.Show(ReadAttribute(data, L"value"), unit);
    m_minimum.Show(ReadAttribute(data, L"min"), unit);
    m_maximum.Show(ReadAttribute(data, L"max"), unit);
    // Comes after all three figures, since a change of a limit moves the bar just as a change of
    // the value does.
    UpdateBar();

    ReadAvailableAttribute(data);
    ReadSemanticErrorAttribute(data);
    ReadLabelAttribute(data);
    ReadTooltipAttribute(data, m_label);
    ReadRefreshingAttribute(data);
    ReadEnabledAttribute(data);
    ReadVisibleAttribute(data);
}

void CFdtFloatBarControl::Figure::Show(const std::optional<_bstr_t>& text, const _bstr_t& unit)
{
    if (!text) return;

    // The unit is added only to the text on show; the number comes from the bare text. A text that
    // does not convert is still shown but clears the number, which stops the bar where it is and
    // makes FindValueError report an error.
    SetTextOfWindow(window, *text + unit);
    number = GuardResult("CFdtFloatBarControl::Figure::Show", std::optional<double>(),
                         [&] { return CConversions::to_double(*text); });
}

void CFdtFloatBarControl::UpdateBar()
{
    if (!HasNumbers()) return;

    const int position = GetPercentage(*m_value.number, *m_minimum.number, *m_maximum.number);
    // The percentage can be sent as it is because a progress bar ranges from 0 to 100 by default.
    // An unchanged position is not sent again.
    if (Send(PBM_GETPOS) != position) Send(PBM_SETPOS, position);
}

bool CFdtFloatBarControl::IsInRange() const
{
    return HasNumbers() && *m_minimum.number <= *m_value.number && *m_value.number <= *m_maximum.number;
}

std::optional<_bstr_t> CFdtFloatBarControl::FindValueError() const
{
    // Both limits belong to the range. A missing number counts as out of range, so the error also
    // stands until value, minimum and maximum have all arrived.
    if (IsInRange()) return {};
    return m_controller.GetTextResource().GetText(L"FdtFloatBarControl_Value_Out_Of_Range");
}
