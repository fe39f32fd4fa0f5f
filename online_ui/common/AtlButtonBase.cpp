/*
 * Lets Return press the push button that has the focus, when the key is released. The key-down,
 * seen directly or through the dialog manager's question, sets m_isReturnDown; the key-up uses it
 * up and sends the parent the same WM_COMMAND as a click. A change of focus clears it, so both
 * halves of the keystroke must fall on the same button.
 */
#include "online_ui/common/AtlButtonBase.h"

#include <utility>

#include "platform/window/Gdi.h"

namespace
{
// It may have gone down elsewhere.
bool IsHeldKey(LPARAM flags)
{
    // KF_REPEAT tells that the key was already down before this message.
    return HIWORD(flags) & KF_REPEAT;
}

bool IsReturnGoingDown(UINT id, WPARAM key, LPARAM flags)
{
    return id == WM_KEYDOWN && key == VK_RETURN && !IsHeldKey(flags);
}
}  // namespace

void CAtlButtonBase::CreateButton(HWND parent, const RECT& bounds, const _bstr_t& text)
{
    Create(parent, {.className = WC_BUTTONW,
                    .style = WS_VISIBLE | WS_CLIPSIBLINGS | WS_TABSTOP,
                    .bounds = bounds,
                    .text = text});
    Send(WM_SETFONT, reinterpret_cast<WPARAM>(GetDefaultFont()), TRUE);
}

MessageResult CAtlButtonBase::OnMessage(const WindowMessage& message)
{
    const HWND button = GetHandle();
    switch (message.id)
    {
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        m_isReturnDown = false;
        ShowAsDefault(message.id == WM_SETFOCUS);
        return {};
    case WM_KEYDOWN:
        if (IsReturnGoingDown(message.id, message.wParam, message.lParam)) m_isReturnDown = true;
        // Repeats of a held Space are dropped, so one held since another window had the focus
        // cannot press this button.
        if (message.wParam == VK_SPACE && IsHeldKey(message.lParam)) return 0;
        return {};
    case WM_GETDLGCODE:
        // The dialog manager keeps the key-down of Return to itself, and only asks about it.
        if (const auto* key = reinterpret_cast<const MSG*>(message.lParam))
            if (IsReturnGoingDown(key->message, key->wParam, key->lParam)) m_isReturnDown = true;
        return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;  // it would press a "default" one a second time
    case WM_KEYUP:
        // The key is tested first, so the release of another key leaves the flag alone. The
        // release of Return clears it even when the button is disabled.
        if (message.wParam != VK_RETURN || !std::exchange(m_isReturnDown, false) || !IsWindowEnabled(button))
            return {};
        SendMessageW(GetParent(button), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(button), BN_CLICKED),
                     reinterpret_cast<LPARAM>(button));
        return 0;
    default:
        return {};
    }
}

void CAtlButtonBase::ShowAsDefault(bool isDefault)
{
    // BM_SETSTYLE takes just the low word, where the button styles are.
    const WORD style = LOWORD(GetWindowLongW(GetHandle(), GWL_STYLE));
    Send(BM_SETSTYLE, isDefault ? style | BS_DEFPUSHBUTTON : style & ~BS_DEFPUSHBUTTON, TRUE);
}
