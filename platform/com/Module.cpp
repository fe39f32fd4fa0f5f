#include "platform/com/Module.h"

#include <atomic>

namespace
{
std::atomic<long> g_locks;
}

HMODULE GetModule()
{
    HMODULE module = nullptr;
    GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT,
                       reinterpret_cast<const wchar_t*>(&g_locks), &module);
    return module;
}

std::wstring GetModulePath(HMODULE module)
{
    std::wstring path(32767, L'\0');  // the longest there is
    path.resize(GetModuleFileNameW(module, path.data(), static_cast<DWORD>(path.size())));
    return path;
}

void CModuleLock::Lock()
{
    ++g_locks;
}

void CModuleLock::Unlock()
{
    --g_locks;
}

bool CModuleLock::IsLocked()
{
    return g_locks != 0;
}
