/*
 * Provides the COM entry points of a DLL that serves one class, CDTMCore. The exported functions
 * forward to one constant Module object, built with the class's identifiers, its ProgID and its
 * categories. DllMain takes no part in this and only decides whether the library may load.
 */
#include "framework/core/DTMCore.h"
#include "framework/foundation/LogicalThreadLock.h"
#include "platform/com/ServerModule.h"

namespace
{
// clang-format off
constexpr GUID AppId = {0xc198f822, 0x619b, 0x44ce, {0x89, 0xbf, 0x28, 0x8c, 0x95, 0x0c, 0xf3, 0xdf}};
constexpr GUID TypeLibrary = {0x0f71fcee, 0xc0f0, 0x450b, {0x99, 0x9b, 0xb1, 0xab, 0xd1, 0xb7, 0xa5, 0x0a}};

// By these a frame application finds the DTMs on its machine.
constexpr GUID FdtCategories[] = {
    {0x036d1490, 0x387b, 0x11d4, {0x86, 0xe1, 0x00, 0xe0, 0x98, 0x72, 0x70, 0xb9}},
    {0x036d1491, 0x387b, 0x11d4, {0x86, 0xe1, 0x00, 0xe0, 0x98, 0x72, 0x70, 0xb9}},
};
// clang-format on

using CQerit_FF_DTMModule = CServerModule<CDTMCore>;

const CQerit_FF_DTMModule Module({
    .classId = __uuidof(DTMCore),
    .description = L"DTMCore Class",
    .progId = L"Merolin500Qerit.DTMCore",
    .appId = AppId,
    .application = L"Merolin500Qerit",
    .typeLibrary = TypeLibrary,
    .categories = FdtCategories,
    .more = {},
});
}  // namespace

extern "C" BOOL WINAPI DllMain(HINSTANCE, DWORD reason, void*)
{
    // Only a process attach is tested, where FALSE makes the load fail. For the other reasons the
    // short circuit gives TRUE without calling HasLogicalThreadIds.
    return reason != DLL_PROCESS_ATTACH || HasLogicalThreadIds();
}

STDAPI DllCanUnloadNow()
{
    return Module.CanUnloadNow();
}

STDAPI DllGetClassObject(REFCLSID classId, REFIID id, void** factory)
{
    return Module.GetClassObject(classId, id, factory);
}

STDAPI DllRegisterServer()
{
    return Module.Register();
}

STDAPI DllUnregisterServer()
{
    return Module.Unregister();
}
