#pragma once

#include "platform/com/Com.h"

#include <commctrl.h>

#include <optional>

struct WindowMessage
{
    UINT id;
    WPARAM wParam;
    LPARAM lParam;
};

// What a handler answers. Without a value the message goes on.
using MessageResult = std::optional<LRESULT>;

// How a child window is made: {.className = WC_EDIT, .style = WS_VISIBLE | WS_TABSTOP}.
struct ChildWindow
{
    const wchar_t* className;
    DWORD style = WS_VISIBLE;  // WS_CHILD is added
    DWORD extendedStyle = 0;
    RECT bounds = {};
    const wchar_t* text = nullptr;
    int id = 0;
};

// A themed window that needs no procedure of ours, such as a label. It ends with its parent. Throws a
// _com_error when it cannot be made.
HWND CreateChildWindow(HWND parent, const ChildWindow& child);
HWND CreateToolTipWindow(HWND owner, DWORD style);
HWND CheckCreated(HWND window);  // throws the system's last error for null

// A window whose messages an object sees first. Timers are WM_TIMER. A handler may throw, and it may destroy
// the window or the object.
class CWindow
{
public:
    CWindow() = default;
    CWindow(const CWindow&) = delete;
    CWindow& operator=(const CWindow&) = delete;
    virtual ~CWindow() { Destroy(); }  // a class whose handlers use its members calls Destroy itself

    // The object sees the messages from the end of this call on: there is no WM_CREATE.
    void Create(HWND parent, const ChildWindow& child);
    void Subclass(HWND window);  // somebody else's, such as an item of a dialog; null is ignored
    void Destroy();              // the object hears nothing of it; a subclassed window is only let go

    HWND GetHandle() const { return m_handle; }  // null once the window is gone
    LRESULT Send(UINT id, WPARAM wParam = 0, LPARAM lParam = 0) const;

protected:
    // What it passes on goes to the child that has sent it, if any, and then to the window's own procedure.
    virtual MessageResult OnMessage(const WindowMessage&) { return {}; }

    // What this window has sent to its parent: WM_COMMAND, WM_NOTIFY, WM_CTLCOLOR…, WM_DRAWITEM, WM_…SCROLL.
    virtual MessageResult OnReflected(const WindowMessage&) { return {}; }

    // Inside OnMessage: runs the window's own procedure now.
    LRESULT CallDefault(const WindowMessage& message) const;

    void Adopt(HWND window);  // just made; it ends with this object

private:
    static LRESULT CALLBACK Procedure(HWND window, UINT id, WPARAM wParam, LPARAM lParam, UINT_PTR,
                                      DWORD_PTR object);
    HWND Detach();

    HWND m_handle = nullptr;
    bool m_isOwned = false;
};

// A window class of our own, whose windows get their behaviour from a CWindow. It is a static object, and so
// is unregistered when the library unloads.
class CWindowClass
{
public:
    CWindowClass(const wchar_t* name, UINT style = 0, int backgroundColour = -1);  // a COLOR_…, or none
    CWindowClass(const CWindowClass&) = delete;
    CWindowClass& operator=(const CWindowClass&) = delete;
    ~CWindowClass();

    const wchar_t* GetName() const { return m_name; }

private:
    const wchar_t* const m_name;
};

// For any window; one that does not exist has no text and no size. The setters leave a window alone that is
// as it should be, so that a refresh does not flicker.
_bstr_t GetTextOfWindow(HWND window);
void SetTextOfWindow(HWND window, const _bstr_t& text);
void SetWindowShown(HWND window, bool shown);
bool HasWindowStyle(HWND window, DWORD style);
void AddWindowStyle(HWND window, DWORD style);
RECT GetWindowBounds(HWND window);  // in the client area of its parent
SIZE GetClientSize(HWND window);
void SetWindowBounds(HWND window, const RECT& bounds);

constexpr RECT MakeRect(long x, long y, long width, long height)
{
    return {x, y, x + width, y + height};
}

constexpr SIZE SizeOf(const RECT& rectangle)
{
    return {rectangle.right - rectangle.left, rectangle.bottom - rectangle.top};
}
