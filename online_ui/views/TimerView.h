#pragma once

#include <functional>

#include "online_ui/common/Resources.h"
#include "online_ui/views/ApplicationViewBase.h"

// Is never shown: it lends its window to the timers of the edit model, which has none.
class CTimerView : public CApplicationViewBase
{
public:
    using Receiver = std::function<void(UINT_PTR timerId)>;  // may delete the view

    explicit CTimerView(Receiver receiver)
        : CApplicationViewBase(IDD_TIMER_VIEW), m_receiver(std::move(receiver))
    {
    }

    // A timer that runs starts anew. Without a window there are no timers.
    bool SetViewTimer(UINT milliseconds, UINT_PTR timerId);
    bool KillViewTimer(UINT_PTR timerId);  // false: it does not run

private:
    MessageResult OnMessage(const WindowMessage& message) override;

    const Receiver m_receiver;
};
