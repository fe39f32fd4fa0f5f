/*
 * On Wine, puts a function of its own into the import table of combase.dll in place of
 * RpcServerUseProtseqEpW. That function reports success without opening anything when the caller
 * is neither the main thread nor in the multi-threaded apartment, and otherwise calls the kept
 * original. The change is made once, and the thread that makes it is taken as the main thread.
 */
#include "bench/wine/ApartmentLimit.h"

#include <cstring>
#include <mutex>

#include "platform/com/Com.h"

namespace
{
using UseProtocol = RPC_STATUS(RPC_ENTRY*)(RPC_WSTR, unsigned, RPC_WSTR, void*);

UseProtocol g_openPipe = nullptr;
DWORD g_mainThread = 0;

bool IsMultiThreaded()
{
    APTTYPE type = APTTYPE_STA;
    APTTYPEQUALIFIER qualifier;
    // When COM can name no apartment, the thread counts as not multi-threaded.
    return SUCCEEDED(CoGetApartmentType(&type, &qualifier)) && type == APTTYPE_MTA;
}

RPC_STATUS RPC_ENTRY OpenPipeIfNeeded(RPC_WSTR protocol, unsigned calls, RPC_WSTR endpoint, void* security)
{
    if (GetCurrentThreadId() != g_mainThread && !IsMultiThreaded()) return RPC_S_OK;
    return g_openPipe(protocol, calls, endpoint, security);
}

// The place in a module's import table through which it calls this function; or null.
ULONG_PTR* FindImport(HMODULE module, const char* function)
{
    BYTE* const base = reinterpret_cast<BYTE*>(module);
    const auto* headers =
        reinterpret_cast<IMAGE_NT_HEADERS*>(base + reinterpret_cast<IMAGE_DOS_HEADER*>(base)->e_lfanew);
    const DWORD imports = headers->OptionalHeader.DataDirectory[IMAGE_DIRECTORY_ENTRY_IMPORT].VirtualAddress;
    for (auto* library = reinterpret_cast<IMAGE_IMPORT_DESCRIPTOR*>(base + imports); library->Name; ++library)
    {
        // The two tables run in parallel: one keeps the names, the other holds the addresses that
        // the loader filled in. The index of a name is thus the index of its address.
        auto* const names = reinterpret_cast<ULONG_PTR*>(base + library->OriginalFirstThunk);
        auto* const addresses = reinterpret_cast<ULONG_PTR*>(base + library->FirstThunk);
        for (size_t i = 0; names[i]; ++i)
        {
            // An import by number has no name to compare.
            if (IMAGE_SNAP_BY_ORDINAL(names[i])) continue;
            const auto* import = reinterpret_cast<IMAGE_IMPORT_BY_NAME*>(base + names[i]);
            if (std::strcmp(reinterpret_cast<const char*>(import->Name), function) == 0) return &addresses[i];
        }
    }
    return nullptr;
}

void ReplaceImport()
{
    // Only Wine's ntdll.dll exports this function.
    if (!GetProcAddress(GetModuleHandleW(L"ntdll.dll"), "wine_get_version")) return;
    const HMODULE com = LoadLibraryW(L"combase.dll");  // stays for the life of the process
    ULONG_PTR* const import = com ? FindImport(com, "RpcServerUseProtseqEpW") : nullptr;
    DWORD protection = 0;
    if (!import || !VirtualProtect(import, sizeof(*import), PAGE_READWRITE, &protection)) return;

    g_mainThread = GetCurrentThreadId();
    // The thread and the original must be stored before the swap, since another thread may call
    // through the table right after it.
    g_openPipe = reinterpret_cast<UseProtocol>(*import);
    *import = reinterpret_cast<ULONG_PTR>(&OpenPipeIfNeeded);
    VirtualProtect(import, sizeof(*import), protection, &protection);
}
}  // namespace

void Bench::LiftApartmentLimit()
{
    static std::once_flag once;
    std::call_once(once, ReplaceImport);
}
