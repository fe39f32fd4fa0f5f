#pragma once

#include <deque>
#include <optional>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Handles.h"

struct IUpdateUI;

// What waits for one control.
struct _Notification
{
    DWORD cookie;  // the control's, in the global interface table
    long id;
    _bstr_t text;

    void Execute(IUpdateUI* control) const;  // null when the control is gone or takes no notifications
};

// The notifications on their way to the controls. Unlike a worker queue it knows no owner and waits for no
// thread: the one that delivers shares it, and can finish its call when the DTM object has gone.
class CNotificationQueue
{
public:
    void Push(const _Notification& notification);

    // Drops what waits for this control. If it is just being told something, dispatches messages until it has
    // been, but only for a moment: the caller may be inside that very call.
    void RemoveNotifications(DWORD cookie);

    void Stop();     // drops all that waits
    void Deliver();  // the body of the thread; returns after Stop

private:
    std::optional<_Notification> WaitForNext();  // and lets all that wait for the same control follow it
    std::optional<_Notification> TakeNextFor(DWORD cookie);  // if it is the first that waits

    CCriticalSection m_section;
    std::deque<_Notification> m_waiting;
    DWORD m_cookieInHand = 0;
    bool m_stopped = false;
    Threading::CEvent m_changed{false, false};
    Threading::CEvent m_delivered{true, false};
};
