#include "framework/foundation/LogicalThreadLock.h"

#include <stdexcept>

namespace
{
// Finds COM's function. COM is loaded already, so nothing is loaded here.
struct LogicalThreadIdLoader
{
    using CFunction = HRESULT(WINAPI*)(GUID*);

    const CFunction function = reinterpret_cast<CFunction>(reinterpret_cast<void*>(
        GetProcAddress(GetModuleHandleW(L"ole32.dll"), "CoGetCurrentLogicalThreadId")));
};

LogicalThreadIdLoader::CFunction GetFunction()
{
    static const LogicalThreadIdLoader loader;
    return loader.function;
}
}  // namespace

bool HasLogicalThreadIds()
{
    return GetFunction() != nullptr;
}

GUID GetCurrentLogicalThreadId()
{
    const auto function = GetFunction();
    if (!function)
        throw std::runtime_error("Failed getting procedure address of CoGetCurrentLogicalThreadId!");

    GUID id;
    if (function(&id) != S_OK) throw std::runtime_error("::CoGetCurrentLogicalThreadId failed!");
    return id;
}

namespace Threading
{
void CLogicalThreadLock::Lock()
{
    const GUID caller = GetCurrentLogicalThreadId();
    {
        const CAutoLock lock(m_section);
        ++m_waiting;
        const bool isFree = !m_recursion && m_waiting == 1;  // whoever waits already goes first
        const bool isOwner = m_recursion && m_owner == caller;
        if (isFree || isOwner) return Acquire(caller);
    }

    // COM's wait looks for calls when a new message comes. One that arrived before would stay unserved, and
    // it may be the holder's.
    PostThreadMessageW(GetCurrentThreadId(), WM_NULL, 0, 0);
    HANDLE event = m_event.GetHandle();
    DWORD index = 0;
    const HRESULT result = CoWaitForMultipleHandles(0, INFINITE, 1, &event, &index);

    const CAutoLock lock(m_section);
    if (result == S_OK) return Acquire(caller);

    if (!--m_waiting) m_event.Reset();  // the signal was for this caller alone
    throw std::runtime_error("::WaitForEvent failed!");
}

bool CLogicalThreadLock::TryLock()
{
    const GUID caller = GetCurrentLogicalThreadId();
    const CAutoLock lock(m_section);
    if (m_recursion || m_waiting) return false;
    ++m_waiting;
    Acquire(caller);
    return true;
}

void CLogicalThreadLock::Acquire(const GUID& caller)
{
    if (!m_recursion) m_owner = caller;
    --m_waiting;
    ++m_recursion;
}

void CLogicalThreadLock::Unlock()
{
    const CAutoLock lock(m_section);
    if (--m_recursion || !m_waiting) return;

    m_owner = {};
    m_event.Set();
}
}  // namespace Threading
