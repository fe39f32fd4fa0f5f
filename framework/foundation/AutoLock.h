#pragma once

#include "platform/com/Com.h"

// A critical section that looks after itself. One thread may take it several times.
class CCriticalSection
{
public:
    CCriticalSection() { InitializeCriticalSection(&m_section); }
    CCriticalSection(const CCriticalSection&) = delete;
    CCriticalSection& operator=(const CCriticalSection&) = delete;
    ~CCriticalSection() { DeleteCriticalSection(&m_section); }

    void Enter() { EnterCriticalSection(&m_section); }
    void Leave() { LeaveCriticalSection(&m_section); }

private:
    CRITICAL_SECTION m_section;
};

// Holds a critical section to the end of its scope, or to Unlock.
class CAutoLock
{
public:
    explicit CAutoLock(CCriticalSection& section) : m_section(&section) { section.Enter(); }
    CAutoLock(const CAutoLock&) = delete;
    CAutoLock& operator=(const CAutoLock&) = delete;
    virtual ~CAutoLock() { Unlock(); }

    void Unlock()
    {
        if (m_section) m_section->Leave();
        m_section = nullptr;
    }

private:
    CCriticalSection* m_section;
};
