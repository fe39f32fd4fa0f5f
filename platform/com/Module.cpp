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

#ifdef __i386__
// Our start code registers the data for exceptions with the shared runtime of another component where one is
// loaded. Our own runtime would find none at the first exception, and end the process.
extern "C" void __register_frame(const void* unwindData);
extern "C" void __deregister_frame(const void* unwindData);

extern "C" const char InUnwindData[] asm("InUnwindData");
asm(".section .eh_frame, \"dr\"\nInUnwindData:\n.text");  // a label, since the section's name varies

namespace
{
const void* GetUnwindData()
{
    const auto module = reinterpret_cast<const char*>(GetModule());
    const auto header = reinterpret_cast<const IMAGE_DOS_HEADER*>(module);
    const IMAGE_SECTION_HEADER* section =
        IMAGE_FIRST_SECTION(reinterpret_cast<const IMAGE_NT_HEADERS*>(module + header->e_lfanew));
    while (module + section->VirtualAddress + section->Misc.VirtualSize <= InUnwindData) ++section;
    return module + section->VirtualAddress;
}

class CUnwindData
{
public:
    CUnwindData()
    {
        if (m_data) __register_frame(m_data);
    }
    ~CUnwindData()
    {
        if (m_data) __deregister_frame(m_data);
    }

private:
    const void* const m_data = GetModuleHandleW(L"libgcc_s_dw2-1.dll") ? GetUnwindData() : nullptr;
};
__attribute__((init_priority(101))) const CUnwindData g_unwindData;  // around all objects that may throw
}  // namespace
#endif
