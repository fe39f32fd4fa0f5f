/*
 * Places a dialog that belongs to the controller on a page, forwarding attachment, activation and
 * geometry to the dialog found by its id. The constructor attaches it to the view, Create
 * activates and shows it, and Destroy hands its window back to the application area. In between,
 * OnMoved records the unscrolled position and ShowHosted restores it.
 */
#include "online_ui/controls/FdtCustomDialogControl.h"

#include "online_ui/common/HostedDialog.h"
#include "platform/window/Window.h"

CFdtCustomDialogControl::CFdtCustomDialogControl(long dialogId, IApplicationView& view,
                                                 IUIController& controller)
    : m_dialogId(dialogId), m_view(view), m_controller(controller)
{
    // Within a constructor this reaches the AttachHost of this class, not an override further
    // down. It looks the dialog up, so the id and the controller must be set by then.
    AttachHost(view);
}

HWND CFdtCustomDialogControl::GetDialogWindow() const
{
    const IHostedDialog* dialog = FindDialog();
    return dialog ? dialog->GetWindow() : nullptr;
}

void CFdtCustomDialogControl::Create()
{
    OnViewActivated();
    SetWindowShown(GetDialogWindow(), true);
}

void CFdtCustomDialogControl::Destroy()
{
    // Also leaves when the dialog is gone, since IsChild is false for a null window.
    if (!IsChild(m_view.GetHwnd(), GetDialogWindow())) return;  // another page shows it

    OnViewDeactivated();
    DetachHost(m_controller.GetApplicationAreaWindow());  // its window would end with the page's
}

POINT CFdtCustomDialogControl::GetScrollOffset() const
{
    POINT offset = {};
    m_view.GetScrollOffset(offset);
    return offset;
}

void CFdtCustomDialogControl::OnMoved()
{
    const POINT position = GetPosition();
    const POINT offset = GetScrollOffset();
    // Adding the scroll offset makes the position independent of scrolling. A dialog at y 100 on a
    // page scrolled by 40 gets home 140; if the page is scrolled by 90 later, ShowHosted puts it
    // at 50.
    m_home = {position.x + offset.x, position.y + offset.y};
}

void CFdtCustomDialogControl::ShowHosted()
{
    const POINT offset = GetScrollOffset();
    MoveTo(m_home.x - offset.x, m_home.y - offset.y);
}

void CFdtCustomDialogControl::AttachHost(IApplicationView& view)
{
    if (IHostedDialog* dialog = FindDialog()) dialog->AttachToView(view);
}

void CFdtCustomDialogControl::DetachHost(HWND newParent)
{
    if (IHostedDialog* dialog = FindDialog()) dialog->DetachToWindow(newParent);
}

void CFdtCustomDialogControl::OnViewActivated()
{
    if (IHostedDialog* dialog = FindDialog()) dialog->OnViewActivated();
}

void CFdtCustomDialogControl::OnViewDeactivated()
{
    if (IHostedDialog* dialog = FindDialog()) dialog->OnViewDeactivated();
}

SIZE CFdtCustomDialogControl::GetSize() const
{
    return SizeOf(GetWindowBounds(GetDialogWindow()));
}

POINT CFdtCustomDialogControl::GetPosition() const
{
    const RECT bounds = GetWindowBounds(GetDialogWindow());
    return {bounds.left, bounds.top};
}

void CFdtCustomDialogControl::MoveTo(int x, int y)
{
    const SIZE size = GetSize();
    SetWindowBounds(GetDialogWindow(), MakeRect(x, y, size.cx, size.cy));
}
