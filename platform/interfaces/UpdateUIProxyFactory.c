// The marshalling code that widl writes for IUpdateUI, and its factory. It makes no entry in the registry.

#define USE_STUBLESS_PROXY
#define PROXY_DELEGATION  // to the system's proxy of IDispatch
#include <objbase.h>
#include <rpcproxy.h>
#include <initguid.h>

// The toolchain's headers leave these out.
HRESULT WINAPI IUnknown_QueryInterface_Proxy(IUnknown* self, REFIID id, void** object);
ULONG WINAPI IUnknown_AddRef_Proxy(IUnknown* self);
ULONG WINAPI IUnknown_Release_Proxy(IUnknown* self);

#include "platform/interfaces/UpdateUI_p.c"  // made from UpdateUI.idl

static CStdPSFactoryBuffer factory;
CSTDSTUBBUFFERRELEASE(&factory)
CSTDSTUBBUFFER2RELEASE(&factory)

HRESULT GetUpdateUIProxyFactory(const CLSID* classId, IUnknown** result)
{
    static const ProxyFileInfo* files[] = {&UpdateUI_ProxyFileInfo, NULL};
    return NdrDllGetClassObject(classId, &IID_IPSFactoryBuffer, (void**)result, files, classId, &factory);
}
