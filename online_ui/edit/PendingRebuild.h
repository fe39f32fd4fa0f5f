#pragma once

#include "framework/foundation/UINotificationId.h"

#include <utility>

// A reload of the view or a rebuild of everything that has to wait. The second includes the first.
class CPendingRebuild
{
public:
    static bool IsRebuild(UINotificationId id)
    {
        return id == UINotifyReloadView || id == UINotifyRebuildUserInterface;
    }

    // False for any other notification.
    bool Hold(UINotificationId id)
    {
        if (!IsRebuild(id)) return false;
        if (m_held != UINotifyRebuildUserInterface) m_held = id;
        return true;
    }

    UINotificationId Take() { return std::exchange(m_held, UINotifyNothing); }

private:
    UINotificationId m_held = UINotifyNothing;
};
