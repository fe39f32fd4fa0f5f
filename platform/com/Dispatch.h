#pragma once

#include "platform/com/Com.h"

// The type information of an interface, from the type libraries in this module's resources: what the frame
// application has registered stays untouched. Null when there is none.
ITypeInfoPtr LoadTypeInfo(const IID& interfaceId);

// A dual interface that also takes calls by name.
template <class Interface>
class CDualInterface : public Interface
{
public:
    STDMETHODIMP GetTypeInfoCount(UINT* count) override
    {
        if (!count) return E_POINTER;
        *count = 1;
        return S_OK;
    }

    STDMETHODIMP GetTypeInfo(UINT index, LCID, ITypeInfo** info) override
    {
        if (!info) return E_POINTER;
        *info = index ? nullptr : LoadTypeInfo(__uuidof(Interface)).Detach();
        return *info ? S_OK : DISP_E_BADINDEX;
    }

    STDMETHODIMP GetIDsOfNames(REFIID, LPOLESTR* names, UINT count, LCID, DISPID* ids) override
    {
        const ITypeInfoPtr info = LoadTypeInfo(__uuidof(Interface));
        return info ? info->GetIDsOfNames(names, count, ids) : TYPE_E_CANTLOADLIBRARY;
    }

    STDMETHODIMP Invoke(DISPID id, REFIID, LCID, WORD flags, DISPPARAMS* arguments, VARIANT* result,
                        EXCEPINFO* exception, UINT* wrongArgument) override
    {
        const ITypeInfoPtr info = LoadTypeInfo(__uuidof(Interface));
        return info ? info->Invoke(static_cast<Interface*>(this), id, flags, arguments, result, exception,
                                   wrongArgument)
                    : TYPE_E_CANTLOADLIBRARY;
    }
};
