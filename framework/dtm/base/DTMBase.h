#pragma once

#include <memory>

#include "framework/channel/Channel.h"
#include "framework/dtm/base/DTMForwarder.h"
#include "framework/foundation/MessageDecoupler.h"

class CDTMBase;

// How the device DTM gives itself channels. On the frame's thread.
class IChannelAdministration
{
public:
    virtual ~IChannelAdministration() = default;
    virtual void AddChannel(const _bstr_t& name, IFdtChannel* channel) = 0;  // the name becomes its id

    // The channel is null when it cannot be made. The handlers may be null; they last as long as the owner.
    virtual void CreateChannel(IFdtChannelPtr& channel, DWORD flags, CDTMBase& owner,
                               IChannelCommunicationHandler* communication,
                               IChannelSubTopologyHandler* subTopology, DWORD cookie) = 0;
    virtual IFdtChannelCollectionPtr GetChannelCollection() = 0;
    virtual void CallChannelDictionaryAdmin() = 0;
};

// The generic DTM. It takes the calls of the frame application and of the user interfaces, checks them
// against the DTM's state and does what every DTM does; a device DTM derives from it and fills in the hooks.
class CDTMBase : public CDTMForwarder,
                 public IDTMBaseCallback,
                 public IChannelAdministration,
                 public IDecoupledMessages,
                 public IDTMBaseCustomization
{
public:
    CDTMBase() = default;
    ~CDTMBase() override;

    // Given its own COM object, the DTM holds it until it has sent OnPreparedToRelease, and sends that only
    // after PrepareToRelease has returned. Neither operation throws.
    virtual bool Initialize(HMODULE module, IDtm* self);
    virtual void Terminate();  // a second one does nothing

    _bstr_t GetInstanceText() const override { return Callback_GetInstanceText(); }
    _bstr_t GetVersionInfo() const override { return Callback_GetVersionInfo(); }
    virtual _bstr_t GetDefaultTagText() const { return {}; }

    void LockPublishUnlockSequence();  // has the frame save what has changed; never throws

    // IChannelAdministration
    void AddChannel(const _bstr_t& name, IFdtChannel* channel) override
    {
        GetImpl()->AddChannel(name, channel);
    }
    void CreateChannel(IFdtChannelPtr& channel, DWORD flags, CDTMBase& owner,
                       IChannelCommunicationHandler* communication, IChannelSubTopologyHandler* subTopology,
                       DWORD cookie) override;
    IFdtChannelCollectionPtr GetChannelCollection() override { return GetImpl()->GetChannelCollection(); }
    void CallChannelDictionaryAdmin() override { GetImpl()->CallChannelDictionaryAdmin(); }

    // The entry methods, each named after the COM method that it serves. Their caller holds the COM object.

    // IDtm
    HRESULT _Environment(BSTR systemTag, IFdtContainer* container, VARIANT_BOOL* result);
    HRESULT _InitNew(BSTR deviceType, VARIANT_BOOL* result);
    HRESULT _Config(BSTR userInformation, VARIANT_BOOL* result);
    HRESULT _SetCommunication(IFdtCommunication* communication, VARIANT_BOOL* result);
    HRESULT _PrepareToRelease(VARIANT_BOOL* result);
    HRESULT _PrepareToReleaseCommunication(VARIANT_BOOL* result);
    HRESULT _ReleaseCommunication(VARIANT_BOOL* result);
    HRESULT _PrepareToDelete(VARIANT_BOOL* result);
    HRESULT _SetLanguage(long languageId, VARIANT_BOOL* result);
    HRESULT _GetFunctions(BSTR operationPhase, BSTR* result);
    HRESULT _InvokeFunctionRequest(BSTR invokeId, BSTR functionCall, VARIANT_BOOL* result);
    HRESULT _PrivateDialogEnabled(VARIANT_BOOL enabled, VARIANT_BOOL* result);

    // IDtmActiveXInformation
    HRESULT _GetActiveXGuid(BSTR functionCall, BSTR* result);
    HRESULT _GetActiveXProgId(BSTR functionCall, BSTR* result);

    // IDTMBaseServices
    HRESULT _CloseRequest(BSTR invokeId);
    HRESULT _GetLanguageText(BSTR key, BSTR* result);
    HRESULT _LockDataSet(VARIANT_BOOL* result);
    HRESULT _UnlockDataSet(VARIANT_BOOL* result);
    HRESULT _GetVersionInfo(BSTR* result);
    HRESULT _GetDTMInfo(BSTR* result);
    HRESULT _GetItem(BSTR name, VARIANT* result);
    HRESULT _SetItem(BSTR name, VARIANT value, VARIANT_BOOL* result);
    HRESULT _RegisterActiveXControl(BSTR progId, BSTR invokeId, IUnknown* control, VARIANT_BOOL lock,
                                    VARIANT_BOOL* result);
    HRESULT _UnregisterActiveXControl(BSTR invokeId, VARIANT_BOOL unlock, VARIANT_BOOL* result);

    // IDtmInformation, IDtmInformation2, IDtmParameter, IDtmChannel
    HRESULT _GetInformation(BSTR* result);
    HRESULT _GetDeviceIdentificationInformation(BSTR deviceType, BSTR protocolId, BSTR* result);
    HRESULT _GetParameters(BSTR parameterPath, BSTR* result);
    HRESULT _SetParameters(BSTR parameterPath, BSTR document, VARIANT_BOOL* result);
    HRESULT _GetChannels(IFdtChannelCollection** result);

    // IFdtEvents
    HRESULT _OnChildParameterChanged(BSTR systemTag);
    HRESULT _OnParameterChanged(BSTR text1, BSTR text2);
    HRESULT _OnLockDataSet(BSTR text1, BSTR text2);
    HRESULT _OnUnlockDataSet(BSTR text1, BSTR text2, VARIANT_BOOL* result);

    // IPersistStreamInit
    HRESULT _GetClassID(CLSID* classId);
    HRESULT _IsDirty();
    HRESULT _Load(IStream* stream);
    HRESULT _Save(IStream* stream, BOOL clearDirty);
    HRESULT _GetSizeMax(ULARGE_INTEGER* size);
    HRESULT _PersistInitNew();

protected:
    virtual bool CreateMessageDecoupler();
    virtual void AddFrameSchemas();
    virtual void OnPrepareToRelease();
    virtual void FinishRelease();  // has OnPreparedToRelease sent; a DTM may leave that to another thread

    IFdtChannelCollectionPtr OnCreateChannelCollection() override;
    void OnDecoupledMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void AsynchronousReleaseDTM() override;

private:
    void Start(HMODULE module, IDtm* self);
    void SetStartLanguage();
    _bstr_t BuildInformationText();
    _bstr_t BuildDTMInfo() const;
    void TakeParameters(const CLocation& here, const _bstr_t& text, bool& locked, VARIANT_BOOL& delivered);

    IDtmPtr m_self;
    std::shared_ptr<IChannelOwner> m_channelOwner;   // until Terminate; the channels only watch it
    std::unique_ptr<CMessageDecoupler> m_decoupler;  // until it has closed: then it deletes itself
};
