/*
 * Draws a group heading as bold text followed by an etched line to the edge of its column. The
 * line is a child window of the heading, so its position is measured from the heading's own
 * corner. A new label or a new layout width leads to PlaceLine, which measures the text again and
 * moves the line.
 */
#include "online_ui/controls/FdtCaptionControl.h"

#include <algorithm>

#include "online_ui/common/TextExtent.h"

MessageResult CSeparator::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_PAINT:
        Paint(CPaintDC(GetHandle()));
        return 0;
    case WM_SIZE:  // else its former end stays as a gap in the line
        InvalidateRect(GetHandle(), nullptr, FALSE);
        return {};
    case WM_PRINT:
    case WM_PRINTCLIENT:
        // Both print messages bring their device context in wParam, so no paint context is opened
        // here.
        Paint(reinterpret_cast<HDC>(message.wParam));
        return 0;
    default:
        return {};
    }
}

void CSeparator::Paint(HDC context) const
{
    constexpr int Margin = 2;
    const auto fill = [&](const RECT& area, int colour)
    { FillRect(context, &area, GetSysColorBrush(colour)); };

    const SIZE size = GetClientSize(GetHandle());
    // The dark and the light row together sit in the middle: a height of 20 puts them at y 9 and
    // 10. A width of 100 gives a line of 96, and the maximum above zero keeps a very narrow window
    // from a negative length.
    const int y = (size.cy - 1) / 2;
    const int length = std::max(0L, size.cx - 2 * Margin);
    fill(MakeRect(0, 0, size.cx, size.cy), COLOR_3DFACE);
    fill(MakeRect(Margin, y, length, 1), COLOR_3DSHADOW);
    fill(MakeRect(Margin, y + 1, length, 1), COLOR_3DHILIGHT);
}

void CFdtCaptionControl::CreateWindows()
{
    m_label = AddWindow({.className = WC_STATICW,
                         .style = WS_VISIBLE | WS_CLIPCHILDREN | SS_ENDELLIPSIS | SS_NOTIFY | SS_NOPREFIX,
                         .bounds = MakeRect(0, 0, m_metrics.inputWidth, m_metrics.inputHeight)});
    SendMessageW(m_label, WM_SETFONT, reinterpret_cast<WPARAM>(m_font.get()), TRUE);
    m_separator.Create(m_label, {.className = WC_STATICW});
}

void CFdtCaptionControl::SetLabel(const _bstr_t& label)
{
    CFdtControlBase::SetLabel(label);
    PlaceLine();
}

void CFdtCaptionControl::SetLayoutWidth(int width)
{
    // Kept for PlaceLine, which needs it again when the label changes later.
    m_layoutWidth = width;

    RECT heading = GetWindowBounds(m_label);
    // The heading is widened but not narrowed: one of 400 stays so for a width of 300, while the
    // line still ends at 300.
    heading.right = std::max(heading.right, heading.left + width);
    SetWindowBounds(m_label, heading);
    PlaceLine();
}

void CFdtCaptionControl::PlaceLine()
{
    const _bstr_t text = GetTextOfWindow(m_label);
    // The added space leaves a gap between text and line. Without a text the line starts at the
    // left edge.
    const int left = text.length() ? ::GetTextWidth(m_label, text + L" ", m_font.get()) : 0;
    // A text wider than the layout leaves a line of no width instead of a reversed rectangle.
    SetWindowBounds(m_separator.GetHandle(), {left, 0, std::max(left, m_layoutWidth), m_metrics.inputHeight});
}
