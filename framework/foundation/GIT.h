#pragma once

#include "framework/foundation/AutoLock.h"

// The COM global interface table: interfaces of one apartment, usable from any thread by their cookie.
class CGIT
{
public:
    virtual ~CGIT() = default;

    static CGIT& GetInstance();

    DWORD RegisterInterface(IUnknown* object, const IID& interfaceId);  // throws ErrorInterfaceNotRegistered
    IUnknownPtr GetInterface(DWORD cookie, const IID& interfaceId);     // null when it is not to be had
    void RevokeInterface(DWORD cookie);                                 // never fails

    template <class Interface>
    _com_ptr_t<_com_IIID<Interface, &__uuidof(Interface)>> Get(DWORD cookie)
    {
        _com_ptr_t<_com_IIID<Interface, &__uuidof(Interface)>> result;
        result.Attach(static_cast<Interface*>(GetInterface(cookie, __uuidof(Interface)).Detach()));
        return result;
    }

private:
    IGlobalInterfaceTable* GetTable();  // made at its first use

    IGlobalInterfaceTablePtr m_table;
    CCriticalSection m_section;
};
