#pragma once

#include "platform/com/ClassFactory.h"
#include "platform/com/Registrar.h"

// What the entry points of a DLL with one class answer.
template <class Object>
class CServerModule
{
public:
    explicit constexpr CServerModule(const ServerRegistration& registration) : m_registration(registration) {}

    HRESULT CanUnloadNow() const { return CModuleLock::IsLocked() ? S_FALSE : S_OK; }

    HRESULT GetClassObject(REFCLSID classId, REFIID id, void** factory) const
    {
        if (!factory) return E_POINTER;
        *factory = nullptr;
        if (classId != m_registration.classId) return CLASS_E_CLASSNOTAVAILABLE;
        return GetResultOf([&] { return GetClassFactory<Object>(id, factory); });
    }

    // The system's own error comes through: it tells of missing rights.
    HRESULT Register() const { return Change(RegisterServer); }
    HRESULT Unregister() const { return Change(UnregisterServer); }

private:
    HRESULT Change(void (*change)(const ServerRegistration&)) const
    {
        const auto body = [&]
        {
            change(m_registration);
            return S_OK;
        };
        return GetResultOf(body);
    }

    const ServerRegistration m_registration;
};
