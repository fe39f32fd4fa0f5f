#pragma once

#include "framework/dtm/base/DTMBase.h"
#include "platform/com/Object.h"

// The COM object of a DTM. It holds the device DTM, a class derived from CDTMBase, and forwards to it the
// interfaces that every DTM has. A class derived from this one forwards those that it names in addition.
template <std::derived_from<CDTMBase> DeviceDTM, class... MoreInterfaces>
class CDTMObject : public CComObject<IDtm, IDtmActiveXInformation, IDTMBaseServices, IDtmInformation,
                                     IDtmParameter, IFdtEvents, IPersistStreamInit, IDtmChannel,
                                     IFdtCommunicationEvents, IDtmInformation2, MoreInterfaces...>
{
public:
    HRESULT FinalConstruct() override { return m_dtm.Initialize(GetModule(), this) ? S_OK : E_FAIL; }
    void FinalRelease() override { m_dtm.Terminate(); }

    // IDtm
    STDMETHODIMP Environment(BSTR systemTag, IFdtContainer* container, VARIANT_BOOL* result) override
    {
        return Hold()->_Environment(systemTag, container, result);
    }
    STDMETHODIMP InitNew(BSTR deviceType, VARIANT_BOOL* result) override
    {
        return Hold()->_InitNew(deviceType, result);
    }
    STDMETHODIMP Config(BSTR userInformation, VARIANT_BOOL* result) override
    {
        return Hold()->_Config(userInformation, result);
    }
    STDMETHODIMP SetCommunication(IFdtCommunication* communication, VARIANT_BOOL* result) override
    {
        return Hold()->_SetCommunication(communication, result);
    }
    STDMETHODIMP PrepareToRelease(VARIANT_BOOL* result) override { return Hold()->_PrepareToRelease(result); }
    STDMETHODIMP PrepareToReleaseCommunication(VARIANT_BOOL* result) override
    {
        return Hold()->_PrepareToReleaseCommunication(result);
    }
    STDMETHODIMP ReleaseCommunication(VARIANT_BOOL* result) override
    {
        return Hold()->_ReleaseCommunication(result);
    }
    STDMETHODIMP PrepareToDelete(VARIANT_BOOL* result) override { return Hold()->_PrepareToDelete(result); }
    STDMETHODIMP SetLanguage(long languageId, VARIANT_BOOL* result) override
    {
        return Hold()->_SetLanguage(languageId, result);
    }
    STDMETHODIMP GetFunctions(BSTR operationPhase, BSTR* result) override
    {
        return Hold()->_GetFunctions(operationPhase, result);
    }
    STDMETHODIMP InvokeFunctionRequest(BSTR invokeId, BSTR functionCall, VARIANT_BOOL* result) override
    {
        return Hold()->_InvokeFunctionRequest(invokeId, functionCall, result);
    }
    STDMETHODIMP PrivateDialogEnabled(VARIANT_BOOL enabled, VARIANT_BOOL* result) override
    {
        return Hold()->_PrivateDialogEnabled(enabled, result);
    }

    // IDtmActiveXInformation
    STDMETHODIMP GetActiveXGuid(BSTR functionCall, BSTR* result) override
    {
        return Hold()->_GetActiveXGuid(functionCall, result);
    }
    STDMETHODIMP GetActiveXProgId(BSTR functionCall, BSTR* result) override
    {
        return Hold()->_GetActiveXProgId(functionCall, result);
    }

    // IDTMBaseServices
    STDMETHODIMP CloseRequest(BSTR invokeId) override { return Hold()->_CloseRequest(invokeId); }
    STDMETHODIMP GetText(BSTR key, BSTR* result) override { return Hold()->_GetLanguageText(key, result); }
    STDMETHODIMP LockDataSet(VARIANT_BOOL* result) override { return Hold()->_LockDataSet(result); }
    STDMETHODIMP UnlockDataSet(VARIANT_BOOL* result) override { return Hold()->_UnlockDataSet(result); }
    STDMETHODIMP GetVersionInfo(BSTR* result) override { return Hold()->_GetVersionInfo(result); }
    STDMETHODIMP GetDTMInfo(BSTR* result) override { return Hold()->_GetDTMInfo(result); }
    STDMETHODIMP GetItem(BSTR name, VARIANT* result) override { return Hold()->_GetItem(name, result); }
    STDMETHODIMP SetItem(BSTR name, VARIANT value, VARIANT_BOOL* result) override
    {
        return Hold()->_SetItem(name, value, result);
    }
    STDMETHODIMP RegisterActiveXControl(BSTR progId, BSTR invokeId, IUnknown* control, VARIANT_BOOL lock,
                                        VARIANT_BOOL* result) override
    {
        return Hold()->_RegisterActiveXControl(progId, invokeId, control, lock, result);
    }
    STDMETHODIMP UnregisterActiveXControl(BSTR invokeId, VARIANT_BOOL unlock, VARIANT_BOOL* result) override
    {
        return Hold()->_UnregisterActiveXControl(invokeId, unlock, result);
    }

    // IDtmInformation, IDtmInformation2, IDtmParameter, IDtmChannel
    STDMETHODIMP GetInformation(BSTR* result) override { return Hold()->_GetInformation(result); }
    STDMETHODIMP GetDeviceIdentificationInformation(BSTR deviceType, BSTR protocolId, BSTR* result) override
    {
        return Hold()->_GetDeviceIdentificationInformation(deviceType, protocolId, result);
    }
    STDMETHODIMP GetParameters(BSTR parameterPath, BSTR* result) override
    {
        return Hold()->_GetParameters(parameterPath, result);
    }
    STDMETHODIMP SetParameters(BSTR parameterPath, BSTR document, VARIANT_BOOL* result) override
    {
        return Hold()->_SetParameters(parameterPath, document, result);
    }
    STDMETHODIMP GetChannels(IFdtChannelCollection** result) override { return Hold()->_GetChannels(result); }

    // IFdtEvents
    STDMETHODIMP OnChildParameterChanged(BSTR systemTag) override
    {
        return Hold()->_OnChildParameterChanged(systemTag);
    }
    STDMETHODIMP OnParameterChanged(BSTR text1, BSTR text2) override
    {
        return Hold()->_OnParameterChanged(text1, text2);
    }
    STDMETHODIMP OnLockDataSet(BSTR text1, BSTR text2) override
    {
        return Hold()->_OnLockDataSet(text1, text2);
    }
    STDMETHODIMP OnUnlockDataSet(BSTR text1, BSTR text2, VARIANT_BOOL* result) override
    {
        return Hold()->_OnUnlockDataSet(text1, text2, result);
    }

    // IPersistStreamInit
    STDMETHODIMP GetClassID(CLSID* classId) override { return Hold()->_GetClassID(classId); }
    STDMETHODIMP IsDirty() override { return Hold()->_IsDirty(); }
    STDMETHODIMP Load(IStream* stream) override { return Hold()->_Load(stream); }
    STDMETHODIMP Save(IStream* stream, BOOL clearDirty) override { return Hold()->_Save(stream, clearDirty); }
    STDMETHODIMP GetSizeMax(ULARGE_INTEGER* size) override { return Hold()->_GetSizeMax(size); }
    STDMETHODIMP InitNew() override { return Hold()->_PersistInitNew(); }

    // IFdtCommunicationEvents: the parent's answers go to the communication provider's own object.
    STDMETHODIMP OnAbort(BSTR) override { return S_OK; }
    STDMETHODIMP OnConnectResponse(BSTR, BSTR) override { return S_OK; }
    STDMETHODIMP OnDisconnectResponse(BSTR, BSTR) override { return S_OK; }
    STDMETHODIMP OnTransactionResponse(BSTR, BSTR) override { return S_OK; }

protected:
    struct HeldDTM
    {
        IDtmPtr object;
        DeviceDTM& dtm;

        DeviceDTM* operator->() const { return &dtm; }
    };

    // The device DTM for one call, which the object survives even if the frame releases it from inside.
    HeldDTM Hold() { return {static_cast<IDtm*>(this), m_dtm}; }

    DeviceDTM m_dtm;
};
