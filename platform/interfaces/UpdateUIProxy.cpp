#include "platform/interfaces/UpdateUIProxy.h"

#include "platform/interfaces/FdtInterfaces.h"

extern "C" HRESULT GetUpdateUIProxyFactory(const CLSID* classId, IUnknown** result);

using _com_util::CheckError;

namespace
{
constexpr CLSID ProxyClass = {
    0xd3c8674e, 0x17ca, 0x4715, {0xb4, 0x3b, 0x99, 0xff, 0xfe, 0x56, 0x5a, 0x18}
};

bool IsInterfaceRegistered()
{
    HKEY key = nullptr;
    const wchar_t* const name = L"Interface\\{B8464836-297A-4AD8-9862-E5A5B78FBB18}";
    if (RegOpenKeyExW(HKEY_CLASSES_ROOT, name, 0, KEY_READ, &key) != ERROR_SUCCESS) return false;

    RegCloseKey(key);
    return true;
}

// Once COM has been given ours it goes before a registered one, in all apartments of the process.
bool IsOwnProxyInUse()
{
    CLSID proxy = CLSID_NULL;
    return SUCCEEDED(CoGetPSClsid(__uuidof(IUpdateUI), &proxy)) && proxy == ProxyClass;
}

// Made at the first use, and never released: the apartments hold it to their end.
IUnknown* GetFactory()
{
    static IUnknown* const factory = []
    {
        IUnknown* made = nullptr;
        CheckError(GetUpdateUIProxyFactory(&ProxyClass, &made));

        HMODULE module = nullptr;
        GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_PIN,
                           reinterpret_cast<const wchar_t*>(&ProxyClass), &module);
        return made;
    }();
    return factory;
}
}  // namespace

void ProvideUpdateUIProxy()
{
    if (IsInterfaceRegistered() && !IsOwnProxyInUse()) return;

    IUnknownPtr known;  // to this apartment
    if (FAILED(CoGetClassObject(ProxyClass, CLSCTX_INPROC_SERVER, nullptr, IID_IUnknown,
                                reinterpret_cast<void**>(&known))))
    {
        DWORD cookie = 0;
        CheckError(CoRegisterClassObject(ProxyClass, GetFactory(), CLSCTX_INPROC_SERVER, REGCLS_MULTIPLEUSE,
                                         &cookie));
    }
    CheckError(CoRegisterPSClsid(__uuidof(IUpdateUI), ProxyClass));
}
