#include "platform/window/Splitter.h"

#include <windowsx.h>

#include <algorithm>
#include <cmath>

void CSplitterWindow::Create(HWND parent)
{
    static const CWindowClass Class(L"Splitter", 0, COLOR_BTNFACE);
    m_left = m_right = nullptr;
    CWindow::Create(parent, {.className = Class.GetName(),
                             .style = WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | WS_TABSTOP,
                             .extendedStyle = WS_EX_CONTROLPARENT | WS_EX_CLIENTEDGE});
}

void CSplitterWindow::SetLeftPane(HWND window)
{
    m_left = window;
    Layout();
}

void CSplitterWindow::SetRightPane(HWND window)
{
    m_right = window;
    Layout();
}

void CSplitterWindow::HideLeftPane(bool hide)
{
    m_isLeftHidden = hide;
    Layout();
    if (m_left) SetWindowShown(m_left, !hide);  // last: the focus may move, and others act on that
}

int CSplitterWindow::GetPosition() const
{
    return KeepInside(std::lround(m_share * GetClientSize(GetHandle()).cx));
}

void CSplitterWindow::SetPosition(int position)
{
    if (const long width = GetClientSize(GetHandle()).cx) SetShare(double(KeepInside(position)) / width);
}

void CSplitterWindow::SetShare(double share)
{
    m_share = share;
    Layout();
}

MessageResult CSplitterWindow::OnMessage(const WindowMessage& message)
{
    const int x = GET_X_LPARAM(message.lParam);
    switch (message.id)
    {
    case WM_SIZE:
        Layout();
        return 0;
    case WM_SETFOCUS:
        if (const HWND pane = m_isLeftHidden ? m_right : m_left; IsWindowVisible(pane)) SetFocus(pane);
        return 0;
    case WM_SETCURSOR:
        if (reinterpret_cast<HWND>(message.wParam) == GetHandle() && ShowDragCursor()) return TRUE;
        return {};
    case WM_LBUTTONDOWN:
        if (IsOnBar(x)) BeginDrag(x);
        return 0;
    case WM_MOUSEMOVE:
        if (m_drag) SetWindowBounds(m_drag->ghost.get(), GetBarAt(KeepInside(x - m_drag->grip)));
        return 0;
    case WM_LBUTTONUP:
        if (m_drag) EndDrag(x);
        return 0;
    case WM_CAPTURECHANGED:
    case WM_DESTROY:
        m_drag.reset();
        return {};
    default:
        return {};
    }
}

void CSplitterWindow::Layout()
{
    const SIZE size = GetClientSize(GetHandle());
    const RECT bar = m_isLeftHidden ? RECT{} : GetBarAt(GetPosition());
    if (m_left && !m_isLeftHidden) SetWindowBounds(m_left, {0, 0, bar.left, size.cy});
    if (m_right) SetWindowBounds(m_right, {bar.right, 0, std::max(size.cx, bar.right), size.cy});
}

int CSplitterWindow::KeepInside(int position) const
{
    return std::max(0, std::min<int>(position, GetClientSize(GetHandle()).cx - BarWidth));
}

bool CSplitterWindow::IsOnBar(int x) const
{
    return !m_isLeftHidden && x >= GetPosition() && x < GetPosition() + BarWidth;
}

RECT CSplitterWindow::GetBarAt(int position) const
{
    return MakeRect(position, 0, BarWidth, GetClientSize(GetHandle()).cy);
}

bool CSplitterWindow::ShowDragCursor() const
{
    POINT mouse = {};
    GetCursorPos(&mouse);
    ScreenToClient(GetHandle(), &mouse);
    if (!IsOnBar(mouse.x)) return false;

    SetCursor(LoadCursorW(nullptr, IDC_SIZEWE));
    return true;
}

void CSplitterWindow::BeginDrag(int x)
{
    SetCapture(GetHandle());
    COwnedWindow ghost(CreateChildWindow(
        GetHandle(),
        {.className = WC_STATIC, .style = WS_VISIBLE | SS_GRAYRECT, .bounds = GetBarAt(GetPosition())}));
    SetWindowPos(ghost.get(), HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    m_drag.emplace(x - GetPosition(), std::move(ghost));
}

void CSplitterWindow::EndDrag(int x)
{
    const int position = x - m_drag->grip;
    m_drag.reset();
    ReleaseCapture();
    SetPosition(position);
    RedrawWindow(GetHandle(), nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}
