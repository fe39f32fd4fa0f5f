// The field in which the user types.

#include "online_ui/edit/EditModel.h"

#include "framework/foundation/Guard.h"
#include "online_ui/common/AutoFlag.h"

namespace
{
constexpr UINT FocusCheckPeriod = 100;  // milliseconds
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
    for (const auto& [tag, enter] : std::exchange(m_enterAgain, {})) enter();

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
    if (!field) return false;
    const std::optional<FieldFocus> focus = GetActiveView()->GetFieldFocus();
    return field == m_typedField || SendMessageW(field, EM_GETMODIFY, 0, 0) || (focus && focus->isInUse);
}

bool CEditModel::HoldWhileTyping(UINotificationId id)
{
    if (!CPendingRebuild::IsRebuild(id)) return false;

    // A field that is hidden now gives up its refused text.
    if (m_hasRefusedText && ActiveViewHasInvalidWritableControl()) RefreshActiveViewData(false);
    if (!IsUserTyping()) return false;

    m_lostFocus.reset();  // he stays where he is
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
    UpdateUI(id, L"");
}

void CEditModel::NoteFocus()
{
    const IApplicationView* const view = GetActiveView();
    if (const auto focus = view ? view->GetFieldFocus() : std::nullopt) m_lostFocus = focus;
}

// Whatever is built anew or locked for a while, the user goes on in the same field.
void CEditModel::KeepFocus(const CLocation& here, const std::function<void()>& change)
{
    if (m_isKeepingFocus)
    {
        Guard(here, change);
        return;
    }

    // A field that has gone may come back with the next change.
    if (GetFocus() != m_focusMeanwhile) m_lostFocus.reset();
    NoteFocus();
    {
        const CAutoFlag keeping(m_isKeepingFocus);
        Guard(here, change);
    }
    IApplicationView* const view = GetActiveView();
    if (m_lostFocus && view && view->SetFieldFocus(*m_lostFocus)) m_lostFocus.reset();
    m_focusMeanwhile = GetFocus();
}
