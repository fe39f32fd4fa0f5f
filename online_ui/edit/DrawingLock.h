#pragma once

#include "platform/com/Com.h"

// Keeps a window from painting while its content is replaced. The system has one such lock: an inner one
// does not get it, and leaves it to the outer.
class CDrawingLock
{
public:
    explicit CDrawingLock(HWND window) : m_isHeld(window && LockWindowUpdate(window)) {}
    CDrawingLock(const CDrawingLock&) = delete;
    CDrawingLock& operator=(const CDrawingLock&) = delete;
    ~CDrawingLock()
    {
        if (m_isHeld) LockWindowUpdate(nullptr);
    }

private:
    const bool m_isHeld;
};
