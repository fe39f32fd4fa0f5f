#include "framework/foundation/EditSession.h"
#include "online_ui/common/Resources.h"
#include "online_ui/host/UICtrl.h"
#include "platform/com/ServerModule.h"

namespace
{
// clang-format off
constexpr GUID AppId = {0x5d07f493, 0x9667, 0x448e, {0x8f, 0x35, 0xd8, 0x02, 0xdf, 0xac, 0xbf, 0xba}};
constexpr GUID TypeLibrary = {0x586d4623, 0x2126, 0x4cd2, {0xbf, 0x92, 0xf2, 0xeb, 0xff, 0x20, 0x3a, 0x81}};
// clang-format on

// By these a container knows a control.
constexpr RegistryValue ControlValues[] = {
    {L"Control",         nullptr, nullptr       },
    {L"ToolboxBitmap32", nullptr, L"MODULE, 102"},
    {L"MiscStatus",      nullptr, L"0"          },
    {L"MiscStatus\\1",   nullptr, L"131473"     },
    {L"Version",         nullptr, L"1.0"        },
};
static_assert(IDB_TOOLBOX == 102 && CUICtrl::MiscStatus == 131473);

using CQerit_FF_ZODOvovidModule = CServerModule<CUICtrl>;

const CQerit_FF_ZODOvovidModule Module({
    .classId = __uuidof(UICtrl),
    .description = L"Qerit_FF_ZODOvovid.UICtrl Class",
    .progId = OnlineControlProgId,
    .appId = AppId,
    .application = L"Qerit_FF_ZODOvovid",
    .typeLibrary = TypeLibrary,
    .categories = {},
    .more = ControlValues,
});
}  // namespace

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
