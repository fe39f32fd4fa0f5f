#pragma once

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Handles.h"

// The id that COM gives to a chain of calls, whatever threads it crosses.
GUID GetCurrentLogicalThreadId();
bool HasLogicalThreadIds();  // false: this COM has none, and the library must not be loaded

namespace Threading
{
class ILockable
{
public:
    virtual ~ILockable() = default;
    virtual void Lock() = 0;
    virtual void Unlock() = 0;
};

// A lock that the same chain of COM calls may take again, also on another thread. Newcomers queue behind the
// waiting.
class CLogicalThreadLock : public ILockable
{
public:
    void Lock() override;
    void Unlock() override;
    bool TryLock();  // waits for nobody; false also for the chain that has the lock

private:
    void Acquire(const GUID& caller);

    CCriticalSection m_section;
    CEvent m_event{false, false};
    GUID m_owner = {};
    long m_waiting = 0;
    long m_recursion = 0;  // 0: free
};

class CScopedLock
{
public:
    explicit CScopedLock(ILockable* lockable) : m_lockable(lockable)
    {
        if (m_lockable) m_lockable->Lock();
    }
    CScopedLock(const CScopedLock&) = delete;
    CScopedLock& operator=(const CScopedLock&) = delete;
    virtual ~CScopedLock()
    {
        if (m_lockable) m_lockable->Unlock();
    }

private:
    ILockable* m_lockable;
};
}  // namespace Threading
