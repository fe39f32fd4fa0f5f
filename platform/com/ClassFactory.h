#pragma once

#include "platform/com/FloatingPoint.h"
#include "platform/com/Object.h"

// What the body answers; for a failure that it throws, the COM error's own code or else E_FAIL.
template <class Body>
HRESULT GetResultOf(Body&& body)
{
    const CUsualFloatingPoint floatingPoint;
    try
    {
        return body();
    }
    catch (const _com_error& error)
    {
        return error.Error();
    }
    catch (...)
    {
        return E_FAIL;
    }
}

// Makes objects of one class, also as parts of others. A constructor that fails throws.
template <class Object>
class CClassFactory : public CComObject<IClassFactory>
{
public:
    STDMETHODIMP CreateInstance(IUnknown* outer, REFIID id, void** object) override
    {
        if (!object) return E_POINTER;
        *object = nullptr;
        if (outer && id != __uuidof(IUnknown)) return CLASS_E_NOAGGREGATION;

        const auto create = [&]
        {
            Object* const made = new Object;
            const IUnknownPtr own(made->GetOwnUnknown(), false);
            if (outer) made->SetOuter(outer);
            const HRESULT result = made->FinalConstruct();
            return FAILED(result) ? result : own->QueryInterface(id, object);
        };
        return GetResultOf(create);
    }

    STDMETHODIMP LockServer(BOOL lock) override
    {
        lock ? CModuleLock::Lock() : CModuleLock::Unlock();
        return S_OK;
    }
};

// What DllGetClassObject answers for the class.
template <class Object>
HRESULT GetClassFactory(REFIID id, void** factory)
{
    const IClassFactoryPtr made(new CClassFactory<Object>, false);
    return made->QueryInterface(id, factory);
}
