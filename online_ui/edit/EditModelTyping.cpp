// The field in which the user types.

#include "online_ui/edit/EditModel.h"

namespace
{
constexpr UINT FocusCheckPeriod = 100;  // milliseconds

void FocusChildAt(HWND view, const RECT& bounds)
{
    for (HWND child = GetWindow(view, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
    {
        const RECT own = GetWindowBounds(child);
        if (own.left == bounds.left && own.top == bounds.top && HasWindowStyle(child, WS_TABSTOP))
            SetFocus(child);
    }
}
}  // namespace

HWND CEditModel::GetFocusedField() const
{
    const IApplicationView* const view = GetActiveView();
    const HWND focus = GetFocus();
    if (!view || !focus || !IsChild(view->GetHwnd(), focus)) return nullptr;
    return SendMessageW(focus, WM_GETDLGCODE, 0, 0) & (DLGC_HASSETSEL | DLGC_WANTARROWS) ? focus : nullptr;
}

// A field sends its text when a key is released, but one that was pasted with the mouse only as it loses the
// focus. So does a box with the entry that the keys have chosen.
void CEditModel::HandOverFocusedText()
{
    const HWND field = GetFocusedField();
    if (!field) return;

    SetFocus(nullptr);
    if (IsWindow(field)) SetFocus(field);
}

// Also while a refused text waits to be corrected: a new field would show an earlier keystroke as a valid
// edit.
bool CEditModel::IsUserTyping() const
{
    if (m_hasRefusedText && ActiveViewHasInvalidWritableControl()) return true;

    const HWND field = GetFocusedField();
    return field && (field == m_typedField || SendMessageW(field, EM_GETMODIFY, 0, 0));
}

bool CEditModel::HoldWhileTyping(UINotificationId id)
{
    if (!CPendingRebuild::IsRebuild(id) || !IsUserTyping()) return false;

    m_heldRebuild.Hold(id);
    m_typedViewId = GetController().GetActiveViewId();
    StartTimer(TimerHeldRebuild, FocusCheckPeriod);
    return true;
}

void CEditModel::OnHeldRebuildTimer()
{
    // A rebuild would swallow the click that has taken the focus from the field, and a method comes back to
    // the text that it has left there.
    if (IsUserTyping() || GetCapture() || m_isInUsersEvent || IsMethodRunning())
        return StartTimer(TimerHeldRebuild, FocusCheckPeriod);

    IUIController& controller = GetController();
    const UINotificationId id = m_heldRebuild.Take();
    if (id == UINotifyReloadView && m_typedViewId != controller.GetActiveViewId())
        return controller.RemoveView(m_typedViewId);

    // The user has moved on to the next field, or to a button, and goes on there.
    const HWND focus = GetFocus();
    const RECT bounds = GetWindowBounds(focus);
    UpdateUI(id, L"");
    if (IsWindow(focus))
        SetFocus(focus);
    else if (const IApplicationView* const view = GetActiveView(); view && focus)
        FocusChildAt(view->GetHwnd(), bounds);
}
