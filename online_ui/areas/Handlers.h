#pragma once

#include "online_ui/common/UIController.h"
#include "platform/window/Window.h"

// What the areas' handlers share.

// Of WM_COMMAND: the button or static window that has been clicked, or null.
inline HWND GetClickedWindow(const WindowMessage& command)
{
    return HIWORD(command.wParam) == BN_CLICKED ? reinterpret_cast<HWND>(command.lParam) : nullptr;
}

// Of WM_SETCURSOR, which a child passes to its parent first.
inline MessageResult ShowHandOver(HWND child, const WindowMessage& request)
{
    if (reinterpret_cast<HWND>(request.wParam) != child) return {};

    SetCursor(LoadCursorW(nullptr, IDC_HAND));
    return TRUE;
}

// Of WM_ERASEBKGND.
inline LRESULT EraseBackground(const WindowMessage& request, HBRUSH brush)
{
    const HDC context = reinterpret_cast<HDC>(request.wParam);
    RECT exposed = {};
    GetClipBox(context, &exposed);
    FillRect(context, &exposed, brush);
    return TRUE;
}

// Asks for the help of the active view; while there is none, for that of the context given.
inline void ShowHelpOfActiveView(IUIController& controller, DWORD otherContextId)
{
    const IApplicationView* const view = controller.GetView(controller.GetActiveViewId());
    if (view && view->GetHwnd())
        controller.ShowHelp(view->GetViewId(), GetWindowContextHelpId(view->GetHwnd()));
    else
        controller.ShowHelp(0, otherContextId);
}

// Of WM_HELP.
inline LRESULT OnHelpRequest(IUIController& controller, const WindowMessage& request)
{
    ShowHelpOfActiveView(controller, reinterpret_cast<const HELPINFO*>(request.lParam)->dwContextId);
    return TRUE;
}
