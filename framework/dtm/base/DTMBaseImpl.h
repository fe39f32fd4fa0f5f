#pragma once

#include <array>
#include <atomic>
#include <memory>

#include "framework/FF/FdtInterfaceAccess.h"
#include "framework/channel/LinkedDTMListImpl.h"
#include "framework/documents/DTMParameterDocument.h"
#include "framework/documents/FdtVersionExtender.h"
#include "framework/documents/FunctionManager.h"
#include "framework/dtm/ContainerServices.h"
#include "framework/dtm/DTMBaseCallback.h"
#include "framework/dtm/DTMStateMachine.h"
#include "framework/dtm/FrameNotification.h"
#include "framework/dtm/OnlineStateObserver.h"
#include "framework/dtm/PersistenceManager.h"
#include "framework/dtm/UIManager.h"
#include "framework/dtm/UserInfo.h"
#include "framework/dtm/base/PersistenceAdapter.h"

class CMessageDecoupler;

// What a DTM may make in its own way.
class IDTMBaseCustomization
{
public:
    virtual ~IDTMBaseCustomization() = default;
    virtual IFdtChannelCollectionPtr OnCreateChannelCollection() = 0;
};

// The parts of the generic DTM, wired together, and its way to the frame application. The four interfaces
// are for any thread, the rest is for the frame's. A thread that is inside a call to the frame shares the
// object, which may therefore outlive the DTM and end on that thread.
class CDTMBaseImpl final : public IContainerServices,
                           public IFdtInterfaceAccess,
                           public IDTMStatus,
                           public CFrameNotification,
                           private IParameterDocumentOwner,
                           public std::enable_shared_from_this<CDTMBaseImpl>
{
public:
    CDTMBaseImpl();
    ~CDTMBaseImpl() override;

    void Initialize(IDTMBaseCallback& callback, IDTMBaseCustomization& customization, HMODULE module,
                    const CMessageDecoupler* decoupler);
    void Terminate();  // once, also after a failed Initialize: lets go of all that is not its own
    bool IsTerminated() const { return m_isTerminated; }

    CUIManager& GetUIManager() { return m_uiManager; }
    CFunctionManager& GetFunctionManager() { return m_functionManager; }
    CDTMParameterDocument& GetParameterDocument() { return m_parameterDocument; }
    CDTMStateMachine& GetStateMachine() { return m_stateMachine; }
    CPersistenceManager& GetPersistenceManager() { return m_persistenceManager; }
    CDeviceType& GetDeviceType() override { return m_deviceType; }
    const CUserInfo& GetUserInfo() const { return m_userInfo; }
    CLinkedDTMList& GetLinkedDTMList() { return m_linkedDTMs; }
    const CFdtVersionExtenderBase* GetFdtVersionExtender() const { return m_versionExtender.get(); }

    // What the frame application hands over. A null interface ends the former one.
    void SetSystemTag(const _bstr_t& systemTag);
    void SetContainer(IFdtContainer* container);
    void SetCommunication(IFdtCommunication* communication);
    void SetUserInfo(const _bstr_t& document);
    void SetDeviceType(const CDeviceType& deviceType);
    void SetFdtVersion(long version);  // before any other thread runs
    void SetLanguage(const _bstr_t& language);
    _bstr_t GetXMLSchemaPath() const { return m_schemaPath; }

    // The device DTM hears of a notification whose flag is LibraryNotificationOn.
    static constexpr BYTE LibraryNotificationOn = 1;
    void RegisterLibraryNotification(LibraryNotification notification, BYTE flag);
    BYTE IsLibraryNotificationRegistered(LibraryNotification notification) const;
    BYTE NotifyLibrary(LibraryNotification notification);  // gives the flag

    IFdtChannelCollectionPtr GetChannelCollection() override { return m_channelDictionary; }
    void AddChannel(const _bstr_t& name, IFdtChannel* channel);
    void CallChannelDictionaryAdmin();
    IFdtChannelPtr FindChannelByName(const _bstr_t& name) const;  // throws ErrorChannelNotFound

    // The frame application hands itself over only after Load. Errors of that time are kept until it has.
    void SignalError(const _bstr_t& text) override;
    void SignalLoadErrors();

    // IFdtInterfaceAccess
    IFdtCommunicationPtr GetCommunication() const override;
    IFdtContainerPtr GetContainer() const override;
    IDtmEventsPtr GetDtmEvents() const override { return GetContainer(); }
    IDtmEvents2Ptr GetDtmEvents2() const override { return GetContainer(); }
    IFrameScanEventsPtr GetScanEvents() const override { return GetContainer(); }
    IDtmAuditTrailEventsPtr GetAuditTrailEvents() const override { return GetContainer(); }

    // IContainerServices
    bool OpenActiveXControlRequest(const _bstr_t& functionCall) override;
    bool CloseActiveXRequest(const _bstr_t& invokeId, bool decoupled) override;
    bool LockDataSet() override;
    bool UnlockDataSet() override;
    IUnknownPtr GetDTMForSystemTag(const _bstr_t& systemTag) override;
    bool ReleaseDTMForSystemTag(const _bstr_t& systemTag) override;
    bool IsProtocolRequired(const _bstr_t& childSystemTag, const _bstr_t& protocolId) override;
    void GetLinkedDTMs(const _bstr_t& systemTag, const _bstr_t& channelPath,
                       std::vector<_bstr_t>& childSystemTags) override;
    _bstr_t UserDialog(const _bstr_t& message) override;
    void GetChildren(const _bstr_t& channelName, std::vector<_bstr_t>& childSystemTags) override;
    void DeleteChild(const _bstr_t& channelName, const _bstr_t& childSystemTag) override;
    _bstr_t CreateChild(const _bstr_t& channelName, const _bstr_t& description) override;

    // IDTMStatus
    void SetState(DtmState state, bool force, const _bstr_t& text) override;
    void SetDataSetState(long state) override;
    void SetIsCommunicating(bool communicating) override;
    DtmState GetState() const override { return m_stateMachine.GetState(); }
    long GetDataSetState() const override { return m_dataSetState; }
    void VerifyOutgoingCondition(FdtOutgoingCall call) const override;
    void VerifyCondition(FdtCondition condition) const override;
    bool IsBusy() const override { return m_isBusy; }
    void SetBusy(bool busy) override { m_isBusy = busy; }
    _bstr_t GetInstanceText() const override;
    _bstr_t GetSystemTag() const override;
    _bstr_t GetVersionInfo() const override;
    bool IsPrivateDialogEnabled() const override { return m_isPrivateDialogEnabled; }
    void CanOpenPrivateDialog(bool enabled) override;
    long GetFdtVersion() const override;
    _bstr_t GetSystemGuiLabel() const override;
    void SetSystemGuiLabel(const _bstr_t& label) override;
    void SetIsModifiedInDevice(bool modified) override;
    bool IsModifiedInDevice() const override { return m_isModifiedInDevice; }
    _bstr_t GetLanguage() const override;

    void Log(LogLevel level, const CLocation& here, const _bstr_t& message = {},
             const _bstr_t& details = {}) const;  // under the DTM's name

private:
    // A place below one of the DTM's channels.
    struct ChannelInTopology
    {
        IFdtTopologyPtr topology;
        _bstr_t path;
    };

    // IParameterDocumentOwner
    IDTMStatus& GetStatus() override { return *this; }
    bool IsDataSetDirty() override { return m_persistenceManager.HasUnsavedChanges(); }
    void UpdateParameterDocument(CDTMParameterDocument& document) override;

    void LeaveFrame() override { SetContainer(nullptr); }

    void SelfRegistration(HMODULE module) const;
    void LeaveProcess() const;
    IDTMBaseCallback& GetCallback(const CLocation& here) const;
    _bstr_t BuildPrintCall(long functionId, bool checkPrintable) const;
    void NotifyDTMInfo(const wchar_t* attribute, const _bstr_t& value);
    [[noreturn]] void Refuse(const CLocation& here, const _bstr_t& call) const;

    template <class Pointer>
    Pointer GetFrameInterface(FdtOutgoingCall call) const;
    template <class Method>
    bool AskContainer(const CLocation& here, FdtOutgoingCall call, Method method) const;
    bool RequiresProtocol(const CLocation& here, const IDtmParameterPtr& child,
                          const _bstr_t& protocolId) const;
    ChannelInTopology FindChannelInTopology(const CLocation& here, const _bstr_t& channelName) const;

    static inline std::atomic<long> m_takenChildren = 0;  // of all DTM objects, and not given back

    // The status comes first: the parts may read it while they end.
    std::atomic<bool> m_isTerminated = false;
    std::atomic<long> m_dataSetState = DataSetDefault;
    std::atomic<bool> m_isModifiedInDevice = false;
    std::atomic<bool> m_isCommunicating = false;
    std::atomic<bool> m_isPrivateDialogEnabled = false;
    std::atomic<bool> m_isBusy = false;
    std::array<std::atomic<BYTE>, LibrarySystemGuiLabelChanged + 1> m_libraryNotifications{};

    mutable CCriticalSection m_section;  // for the texts, and that the callback is not asked while it leaves
    _bstr_t m_systemTag;
    _bstr_t m_systemGuiLabel;
    _bstr_t m_language;
    _bstr_t m_lastInstanceText;  // after the callback has left
    std::atomic<IDTMBaseCallback*> m_callback = nullptr;

    std::atomic<DWORD> m_containerCookie = 0;  // of the global interface table
    std::atomic<DWORD> m_communicationCookie = 0;
    std::atomic<HWND> m_decouplerWindow = nullptr;
    _bstr_t m_schemaPath;
    std::vector<_bstr_t> m_loadErrors;

    CDTMStateMachine m_stateMachine;
    std::unique_ptr<CFdtVersionExtenderBase> m_versionExtender;
    CDeviceType m_deviceType;
    CInternalPersistenceAdapter m_persistenceAdapter;
    CPersistenceManager m_persistenceManager;
    CDTMParameterDocumentImpl m_parameterDocument;
    CUIManager m_uiManager;
    CFunctionManagerImpl m_functionManager;
    CUserInfo m_userInfo;
    IFdtChannelCollectionPtr m_channelDictionary;
    CLinkedDTMListImpl m_linkedDTMs;
    COnlineStateObserver m_onlineStateObserver;
};
