#pragma once

#include "platform/com/Com.h"

// Owners of Windows handles.
namespace Threading
{
class CEvent
{
public:
    CEvent() = default;
    CEvent(bool manualReset, bool signalled) { Create(manualReset, signalled); }
    CEvent(const CEvent&) = delete;
    CEvent& operator=(const CEvent&) = delete;
    ~CEvent() { Close(); }

    bool Create(bool manualReset, bool signalled, const wchar_t* name = nullptr);
    bool Set() { return SetEvent(m_handle); }
    bool Reset() { return ResetEvent(m_handle); }
    void Close();
    HANDLE GetHandle() const { return m_handle; }

private:
    HANDLE m_handle = nullptr;
};

// One thread may take it several times; each release undoes one.
class CMutex
{
public:
    CMutex() = default;
    CMutex(const CMutex&) = delete;
    CMutex& operator=(const CMutex&) = delete;
    ~CMutex();

    bool Create(bool initialOwner, const wchar_t* name = nullptr);
    bool Wait(DWORD milliseconds);  // an abandoned mutex counts as taken
    bool Release() { return ReleaseMutex(m_handle); }

private:
    HANDLE m_handle = nullptr;
};

class CThreadHandle
{
public:
    CThreadHandle() = default;
    CThreadHandle(const CThreadHandle&) = delete;
    CThreadHandle(CThreadHandle&& other) noexcept { *this = static_cast<CThreadHandle&&>(other); }
    CThreadHandle& operator=(const CThreadHandle&) = delete;
    CThreadHandle& operator=(CThreadHandle&& other) noexcept;
    ~CThreadHandle() { Close(); }

    bool IsValid() const { return m_handle && m_handle != INVALID_HANDLE_VALUE; }
    void Attach(HANDLE handle, DWORD id);
    bool Close();  // false when there was nothing to close; the thread goes on
    HANDLE GetHandle() const { return m_handle; }
    DWORD GetId() const { return m_id; }

private:
    HANDLE m_handle = INVALID_HANDLE_VALUE;
    DWORD m_id = 0;
};
}  // namespace Threading
