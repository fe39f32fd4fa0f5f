/*
 * Implements owners that hold one Windows handle each and close it before taking another and at
 * destruction. After Close or a failed Create an object is empty and can be used again.
 */
#include "framework/foundation/Handles.h"

#include <utility>

namespace Threading
{
bool CEvent::Create(bool manualReset, bool signalled, const wchar_t* name)
{
    // The old handle goes first, so calling Create twice leaks nothing.
    Close();
    m_handle = CreateEventW(nullptr, manualReset, signalled, name);
    return m_handle != nullptr;
}

void CEvent::Close()
{
    if (m_handle) CloseHandle(m_handle);
    m_handle = nullptr;
}

CMutex::~CMutex()
{
    if (m_handle) CloseHandle(m_handle);
}

bool CMutex::Create(bool initialOwner, const wchar_t* name)
{
    if (m_handle) CloseHandle(m_handle);
    m_handle = CreateMutexW(nullptr, initialOwner, name);
    return m_handle != nullptr;
}

bool CMutex::Wait(DWORD milliseconds)
{
    const DWORD result = WaitForSingleObject(m_handle, milliseconds);
    // After WAIT_ABANDONED the caller owns the mutex just as after WAIT_OBJECT_0 and has to
    // release it. A timeout gives false.
    return result == WAIT_OBJECT_0 || result == WAIT_ABANDONED;
}

CThreadHandle& CThreadHandle::operator=(CThreadHandle&& other) noexcept
{
    // Without this test a self-move would close the handle and then keep it.
    if (this == &other) return *this;

    Close();
    m_handle = std::exchange(other.m_handle, INVALID_HANDLE_VALUE);
    m_id = std::exchange(other.m_id, 0);
    return *this;
}

void CThreadHandle::Attach(HANDLE handle, DWORD id)
{
    Close();
    m_handle = handle;
    m_id = id;
}

bool CThreadHandle::Close()
{
    // Both null and INVALID_HANDLE_VALUE count as empty, and neither reaches CloseHandle.
    const bool closed = IsValid() && CloseHandle(m_handle);
    m_handle = INVALID_HANDLE_VALUE;
    m_id = 0;
    return closed;
}
}  // namespace Threading
