#include "platform/window/ScrollingPage.h"

#include <algorithm>

namespace
{
constexpr long LineSize = 16;

SCROLLINFO ReadScrollBar(HWND window, int bar)
{
    SCROLLINFO state = {};
    state.cbSize = sizeof state;
    state.fMask = SIF_ALL;
    GetScrollInfo(window, bar, &state);
    return state;
}

// The bar shows while the content is larger than what is visible.
void SetScrollBar(HWND window, int bar, long content, long visible)
{
    const bool isNeeded = content > visible;
    SCROLLINFO state = {};
    state.cbSize = sizeof state;
    state.fMask = SIF_RANGE | SIF_PAGE;
    state.nMax = isNeeded ? content - 1 : 0;
    state.nPage = isNeeded ? visible : 0;
    SetScrollInfo(window, bar, &state, TRUE);
}

long KeepInRange(long offset, long content, long visible)
{
    return std::clamp(offset, 0L, std::max(content - visible, 0L));
}
}  // namespace

void CScrollingPage::SetContentSize(SIZE size)
{
    m_content = size;
    FitScrollBars();
}

void CScrollingPage::ScrollTo(POINT offset)
{
    const SIZE visible = GetClientSize(GetHandle());
    const POINT former = m_offset;
    m_offset = {KeepInRange(offset.x, m_content.cx, visible.cx),
                KeepInRange(offset.y, m_content.cy, visible.cy)};
    if (m_offset.x == former.x && m_offset.y == former.y) return;

    SetScrollPos(GetHandle(), SB_HORZ, m_offset.x, TRUE);
    SetScrollPos(GetHandle(), SB_VERT, m_offset.y, TRUE);
    ScrollWindowEx(GetHandle(), former.x - m_offset.x, former.y - m_offset.y, nullptr, nullptr, nullptr,
                   nullptr, SW_SCROLLCHILDREN | SW_INVALIDATE | SW_ERASE);
}

void CScrollingPage::ScrollIntoView(HWND child)
{
    RECT bounds = {};
    if (!GetWindowRect(child, &bounds)) return;
    MapWindowPoints(nullptr, GetHandle(), reinterpret_cast<POINT*>(&bounds), 2);

    const SIZE visible = GetClientSize(GetHandle());
    POINT offset = m_offset;
    if (bounds.left < 0 || bounds.right > visible.cx) offset.x += bounds.right - visible.cx;
    if (bounds.top < 0 || bounds.bottom > visible.cy) offset.y += bounds.bottom - visible.cy;
    ScrollTo(offset);
}

MessageResult CScrollingPage::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_SIZE:
        FitScrollBars();
        return {};
    case WM_HSCROLL:
    case WM_VSCROLL:
        if (message.lParam) return {};  // of a child
        OnScrollBar(message.id == WM_HSCROLL ? SB_HORZ : SB_VERT, LOWORD(message.wParam));
        return 0;
    case WM_MOUSEWHEEL:
        return OnWheel(HasWindowStyle(GetHandle(), WS_VSCROLL) ? SB_VERT : SB_HORZ,
                       -GET_WHEEL_DELTA_WPARAM(message.wParam));
    case WM_MOUSEHWHEEL:
        return OnWheel(SB_HORZ, GET_WHEEL_DELTA_WPARAM(message.wParam));
    default:
        return {};
    }
}

// A bar that comes or goes sends WM_SIZE, which leads here again. Both calls reckon with the room that there
// is without bars, and so come to the same result.
void CScrollingPage::FitScrollBars()
{
    const HWND window = GetHandle();
    const SIZE bar = {GetSystemMetrics(SM_CXVSCROLL), GetSystemMetrics(SM_CYHSCROLL)};
    SIZE room = GetClientSize(window);
    if (HasWindowStyle(window, WS_VSCROLL)) room.cx += bar.cx;
    if (HasWindowStyle(window, WS_HSCROLL)) room.cy += bar.cy;

    // Either bar takes room, and may so call for the other.
    const bool isTooHigh = m_content.cy > room.cy - (m_content.cx > room.cx ? bar.cy : 0);
    if (isTooHigh) room.cx -= bar.cx;
    if (m_content.cx > room.cx) room.cy -= bar.cy;

    SetScrollBar(window, SB_HORZ, m_content.cx, std::max(room.cx, 0L));
    SetScrollBar(window, SB_VERT, m_content.cy, std::max(room.cy, 0L));
    ScrollTo(m_offset);
}

void CScrollingPage::ScrollAlong(int bar, long position)
{
    ScrollTo(bar == SB_HORZ ? POINT{position, m_offset.y} : POINT{m_offset.x, position});
}

void CScrollingPage::OnScrollBar(int bar, int request)
{
    const SCROLLINFO state = ReadScrollBar(GetHandle(), bar);
    const long page = state.nPage;
    switch (request)
    {
    case SB_LINEUP:
        return ScrollAlong(bar, state.nPos - LineSize);
    case SB_LINEDOWN:
        return ScrollAlong(bar, state.nPos + LineSize);
    case SB_PAGEUP:
        return ScrollAlong(bar, state.nPos - page);
    case SB_PAGEDOWN:
        return ScrollAlong(bar, state.nPos + page);
    case SB_THUMBTRACK:
        return ScrollAlong(bar, state.nTrackPos);
    case SB_TOP:
        return ScrollAlong(bar, 0);
    case SB_BOTTOM:
        return ScrollAlong(bar, state.nMax);
    }
}

MessageResult CScrollingPage::OnWheel(int bar, int turn)
{
    if (!HasWindowStyle(GetHandle(), bar == SB_HORZ ? WS_HSCROLL : WS_VSCROLL)) return {};

    UINT lines = 3;
    SystemParametersInfoW(SPI_GETWHEELSCROLLLINES, 0, &lines, 0);
    const SCROLLINFO state = ReadScrollBar(GetHandle(), bar);
    const long notch = lines == WHEEL_PAGESCROLL ? state.nPage : lines * LineSize;
    ScrollAlong(bar, state.nPos + MulDiv(turn, notch, WHEEL_DELTA));
    return 0;
}
