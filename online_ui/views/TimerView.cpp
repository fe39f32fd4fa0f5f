/*
 * Starts and stops timers on the view's window and passes each WM_TIMER to the receiver by its id.
 */
#include "online_ui/views/TimerView.h"

bool CTimerView::SetViewTimer(UINT milliseconds, UINT_PTR timerId)
{
    return GetHwnd() && SetTimer(GetHwnd(), timerId, milliseconds, nullptr);
}

bool CTimerView::KillViewTimer(UINT_PTR timerId)
{
    return GetHwnd() && KillTimer(GetHwnd(), timerId);
}

MessageResult CTimerView::OnMessage(const WindowMessage& message)
{
    if (message.id != WM_TIMER) return CApplicationViewBase::OnMessage(message);

    const Receiver receiver = m_receiver;  // outlives this object
    receiver(message.wParam);
    // The view may be gone by now, so no member may be used here.
    return 0;
}
