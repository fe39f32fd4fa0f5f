/*
 * Paints a heading over a colour gradient. CFdtStaticControl creates the band window and keeps its
 * handle as its label. The band handles WM_PAINT itself and asks for a new painting after those
 * messages whose default handling draws a plain label.
 */
#include "online_ui/controls/FdtStaticControl.h"

namespace
{
void FillWithGradient(HDC context, SIZE size, COLORREF start, COLORREF end)
{
    constexpr int Bands = 255;
    for (int band = 0; band < Bands; band++)
    {
        // Multiplies before it divides, or the integer quotient would be 0 for each band. From 32
        // to 140 the last band gets 32 + 108 * 254 / 255 = 139.
        const auto mix = [&](int from, int to) { return from + (to - from) * band / Bands; };
        SetDCBrushColor(context,
                        RGB(mix(GetRValue(start), GetRValue(end)), mix(GetGValue(start), GetGValue(end)),
                            mix(GetBValue(start), GetBValue(end))));
        // Both edges come from one formula, so the bands leave no gap: at a width of 510 they run
        // from 0 to 2, 2 to 4 and so on. Below 255 some are empty.
        const RECT area = {size.cx * band / Bands, 0, size.cx * (band + 1) / Bands, size.cy};
        FillRect(context, &area, static_cast<HBRUSH>(GetStockObject(DC_BRUSH)));
    }
}
}  // namespace

MessageResult CGradientStatic::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_PAINT:
        Paint(CPaintDC(GetHandle()));
        return 0;
    case WM_SETTEXT:
    case WM_ENABLE:
    {
        const LRESULT result = CallDefault(message);  // paints a plain label, without WM_PAINT
        // Needs no erasing, as the gradient covers the whole client area.
        InvalidateRect(GetHandle(), nullptr, FALSE);
        return result;
    }
    default:
        return {};
    }
}

void CGradientStatic::Paint(HDC context) const
{
    constexpr int Margin = 10;
    const SIZE size = GetClientSize(GetHandle());
    FillWithGradient(context, size, m_start, m_end);

    const CSelection font(context, m_font.get());
    SetTextColor(context, GetSysColor(COLOR_CAPTIONTEXT));
    // Otherwise the text would stand on a box in the background colour.
    SetBkMode(context, TRANSPARENT);
    RECT area = {Margin, 0, size.cx, size.cy};
    DrawTextW(context, GetTextOfWindow(GetHandle()), -1, &area, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
}

void CFdtStaticControl::CreateWindows()
{
    AddWindow(
        m_band,
        {.className = WC_STATICW, .style = WS_VISIBLE | WS_CLIPCHILDREN, .bounds = MakeRect(0, 0, 400, 20)});
    m_label = m_band.GetHandle();
}

void CFdtStaticControl::UpdateEditState()
{
    EnableControlWindow(m_label, m_controller.CanModifyParameters());
}
