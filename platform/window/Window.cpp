#include "platform/window/Window.h"

#include "platform/com/CallScope.h"
#include "platform/com/Module.h"
#include "platform/window/Callback.h"
#include "platform/window/Theme.h"

#include <string>
#include <utility>

namespace
{
// The child that a message to its parent comes from, or null.
HWND GetSender(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_COMMAND:
    case WM_HSCROLL:
    case WM_VSCROLL:
    case WM_CTLCOLORBTN:
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORSTATIC:
        return reinterpret_cast<HWND>(message.lParam);
    case WM_NOTIFY:
        return reinterpret_cast<const NMHDR*>(message.lParam)->hwndFrom;
    case WM_DRAWITEM:
        return reinterpret_cast<const DRAWITEMSTRUCT*>(message.lParam)->hwndItem;
    default:
        return nullptr;
    }
}

struct Reflection
{
    WindowMessage message;
    MessageResult result;
};

// Carries a Reflection. Windows that are not ours pass it over.
UINT GetReflectionMessage()
{
    static const UINT id = RegisterWindowMessageW(L"Qerit.Reflection");
    return id;
}

MessageResult Reflect(const WindowMessage& message)
{
    Reflection reflection = {message, {}};
    if (const HWND sender = GetSender(message))
        SendMessageW(sender, GetReflectionMessage(), 0, reinterpret_cast<LPARAM>(&reflection));
    return reflection.result;
}
}  // namespace

HWND CheckCreated(HWND window)
{
    if (!window) _com_issue_error(GetLastError() ? HRESULT_FROM_WIN32(GetLastError()) : E_FAIL);
    return window;
}

HWND CreateChildWindow(HWND parent, const ChildWindow& child)
{
    const CThemeScope theme;
    const SIZE size = SizeOf(child.bounds);
    const DWORD extendedStyle =
        child.extendedStyle | WS_EX_NOPARENTNOTIFY;  // as the items of a dialog have it
    return CheckCreated(CreateWindowExW(extendedStyle, child.className, child.text, child.style | WS_CHILD,
                                        child.bounds.left, child.bounds.top, size.cx, size.cy, parent,
                                        reinterpret_cast<HMENU>(static_cast<INT_PTR>(child.id)), GetModule(),
                                        nullptr));
}

HWND CreateToolTipWindow(HWND owner, DWORD style)
{
    const CThemeScope theme;
    return CheckCreated(CreateWindowExW(WS_EX_TOPMOST, TOOLTIPS_CLASSW, nullptr, style | WS_POPUP,
                                        CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, owner,
                                        nullptr, GetModule(), nullptr));
}

void CWindow::Create(HWND parent, const ChildWindow& child)
{
    Adopt(CreateChildWindow(parent, child));
}

void CWindow::Adopt(HWND window)
{
    Subclass(window);
    m_isOwned = true;
}

void CWindow::Subclass(HWND window)
{
    Destroy();
    if (!window) return;
    if (!SetWindowSubclass(window, Procedure, 0, reinterpret_cast<DWORD_PTR>(this))) _com_issue_error(E_FAIL);
    m_handle = window;
}

void CWindow::Destroy()
{
    const bool isOwned = m_isOwned;
    const HWND window = Detach();
    if (isOwned) DestroyWindow(window);
}

HWND CWindow::Detach()
{
    if (m_handle) RemoveWindowSubclass(m_handle, Procedure, 0);
    m_isOwned = false;
    return std::exchange(m_handle, nullptr);
}

LRESULT CWindow::Send(UINT id, WPARAM wParam, LPARAM lParam) const
{
    return m_handle ? SendMessageW(m_handle, id, wParam, lParam) : 0;
}

LRESULT CWindow::CallDefault(const WindowMessage& message) const
{
    return m_handle ? DefSubclassProc(m_handle, message.id, message.wParam, message.lParam) : 0;
}

LRESULT CALLBACK CWindow::Procedure(HWND window, UINT id, WPARAM wParam, LPARAM lParam, UINT_PTR,
                                    DWORD_PTR object)
{
    const CCallScope call;
    CWindow& self = *reinterpret_cast<CWindow*>(object);
    if (id == GetReflectionMessage())
    {
        Reflection& reflection = *reinterpret_cast<Reflection*>(lParam);
        RunCallback([&] { reflection.result = self.OnReflected(reflection.message); });
        return 0;
    }

    const WindowMessage message = {id, wParam, lParam};
    MessageResult result;
    const auto handle = [&]
    {
        result = self.OnMessage(message);
        if (!result) result = Reflect(message);  // "self" may be gone
    };

    if (id == WM_NCDESTROY)
        self.Detach();
    else
        RunCallback(handle);

    if (result) return *result;
    return IsWindow(window) ? DefSubclassProc(window, id, wParam, lParam) : 0;
}

CWindowClass::CWindowClass(const wchar_t* name, UINT style, int backgroundColour) : m_name(name)
{
    WNDCLASSW description = {};
    description.style = style;
    description.lpfnWndProc = DefWindowProcW;
    description.hInstance = GetModule();
    description.hCursor = LoadCursorW(nullptr, IDC_ARROW);
    description.hbrBackground = reinterpret_cast<HBRUSH>(static_cast<INT_PTR>(backgroundColour + 1));
    description.lpszClassName = name;
    RegisterClassW(&description);  // a failure shows when a window is made
}

CWindowClass::~CWindowClass()
{
    UnregisterClassW(m_name, GetModule());
}

_bstr_t GetTextOfWindow(HWND window)
{
    // One message is enough for nearly all texts, and fields are read at every refresh.
    constexpr int Room = 128;
    wchar_t beginning[Room] = {};
    if (GetWindowTextW(window, beginning, Room) < Room - 1) return beginning;

    std::wstring text(GetWindowTextLengthW(window) + 1, L'\0');
    GetWindowTextW(window, text.data(), static_cast<int>(text.size()));
    return text.c_str();
}

void SetTextOfWindow(HWND window, const _bstr_t& text)
{
    const _bstr_t wanted = text.length() ? text : L"";
    if (window && wcscmp(GetTextOfWindow(window), wanted)) SetWindowTextW(window, wanted);
}

void SetWindowShown(HWND window, bool shown)
{
    if (window && HasWindowStyle(window, WS_VISIBLE) != shown)
        ShowWindow(window, shown ? SW_SHOWNA : SW_HIDE);
}

bool HasWindowStyle(HWND window, DWORD style)
{
    return (GetWindowLongW(window, GWL_STYLE) & style) == style;
}

void AddWindowStyle(HWND window, DWORD style)
{
    if (window) SetWindowLongW(window, GWL_STYLE, GetWindowLongW(window, GWL_STYLE) | style);
}

RECT GetWindowBounds(HWND window)
{
    RECT bounds = {};
    if (GetWindowRect(window, &bounds))
        MapWindowPoints(nullptr, GetParent(window), reinterpret_cast<POINT*>(&bounds), 2);
    return bounds;
}

SIZE GetClientSize(HWND window)
{
    RECT client = {};
    GetClientRect(window, &client);
    return SizeOf(client);
}

void SetWindowBounds(HWND window, const RECT& bounds)
{
    const RECT present = GetWindowBounds(window);
    if (!window || EqualRect(&present, &bounds)) return;

    const SIZE size = SizeOf(bounds);
    SetWindowPos(window, nullptr, bounds.left, bounds.top, size.cx, size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
}
