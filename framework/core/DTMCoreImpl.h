#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string_view>

#include "DeviceModel/capabilities/BrandingManager.h"
#include "DeviceModel/capabilities/CffExtractor.h"
#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/management/FFBusInfoBuilder.h"
#include "DeviceModel/services/SynchroniseService.h"
#include "framework/FF/CommunicationProvider.h"
#include "framework/FF/FFH1AccessSynchron.h"
#include "framework/core/CommandRequest.h"
#include "framework/core/ConnectionLosses.h"
#include "framework/core/MethodCancels.h"
#include "framework/core/ReleaseThread.h"
#include "framework/core/Settings.h"
#include "framework/core/WorkerGate.h"
#include "framework/dtm/StateTracker.h"
#include "framework/dtm/StringObject.h"
#include "framework/dtm/base/DTMBase.h"
#include "framework/foundation/WorkerQueue.h"

class CBlockLevelMenuBuilder;
class CBlockScheduleReader;
class CEditWriter;
class CFFDeviceModel;
class COpenEdits;

// The positioner's DTM: it fills in the hooks of the DTM base, serves the user interfaces, and owns the
// device model and the worker thread that does all work with the device. Each subject has its source file.
class CDTMCoreImpl : public CDTMBase, public IStateObserver, public ISynchronizerCallback
{
public:
    CDTMCoreImpl();
    ~CDTMCoreImpl() override;

    bool Initialize(HMODULE module, IDtm* self) override;
    DTMSettings& GetSettings() { return m_settings; }  // as Initialize has read them; no lock guards them
    CFFDeviceModel& GetDeviceModel() const;            // ErrorNotInitialized until InitNew or Load

    // They call the frame also from threads that the worker waits for.
    void SetState(DtmState state, bool force, const _bstr_t& text) override;
    void SignalProgress(const _bstr_t& text, short percent, bool show) override;

    // The entry methods, on the frame's thread. Their caller holds the COM object.

    // IDtmDocumentation
    HRESULT _GetDocumentation(BSTR functionCall, BSTR* result);

    // IParameterAccess
    HRESULT GetLayoutDescription(BSTR progId, long uiMode, BSTR* result);
    HRESULT GetViewData(BSTR progId, long uiMode, long viewId, BSTR* result);
    HRESULT GetControlsData(long uiMode, BSTR listOfControls, BSTR* result);
    HRESULT GetParameterDescription(long uiMode, long parameterId, long* parameterType, BSTR* result);
    HRESULT SetEngineeringValue(long uiMode, long parameterId, BSTR value, BSTR* errorText);
    HRESULT ReadWriteParameters(long uiMode, BSTR requesterKey, long parameterId, VARIANT_BOOL urgent,
                                VARIANT_BOOL* result);
    HRESULT QueueParameterWrite(long uiMode, BSTR requesterKey, long parameterId, VARIANT_BOOL urgent,
                                VARIANT_BOOL* result);
    HRESULT CancelParameterReads(BSTR requesterKey, VARIANT_BOOL all, VARIANT_BOOL* result);
    HRESULT CancelParameterWrites(BSTR requesterKey, VARIANT_BOOL all, VARIANT_BOOL* result);
    HRESULT _ManageEditSession(long uiMode, long requestType, BSTR data, VARIANT_BOOL* result);
    HRESULT ExecuteFunctionCall(BSTR functionCall, long* uiMode);
    HRESULT GetBlockLevelLayout(BSTR progId, long uiMode, long viewId, BSTR* result);

    // IMethodInteraction
    HRESULT StartMethod(BSTR context, BSTR methodName, VARIANT_BOOL* result);
    HRESULT CancelMethod(BSTR context, VARIANT_BOOL* result);
    HRESULT SetMethodResponse(BSTR response, VARIANT_BOOL* result);

    // IUserInteraction, IObserveUIAccess, IDataAccess
    HRESULT ShowMessage(long messageType, BSTR title, BSTR text);
    HRESULT AskUser(long messageType, BSTR title, BSTR text, long buttons, long defaultButton, long* result);
    HRESULT GetObservedParameters(BSTR* result);
    HRESULT GetCustomerViewData(ULONG viewId, BSTR* result);

private:
    static constexpr DWORD NewNodeAddress = 32;  // until the frame gives the device another

    enum class IdentityState
    {
        NotChecked,
        Accepted,
        Refused,
    };

    // DTMCoreImpl.cpp: life, settings, and what the frame asks about the DTM itself.
    void DeleteDeviceModel();
    void Callback_ConfigureLogging() override;
    void Callback_SetLanguage(const _bstr_t& lcid) override;
    void Callback_GetClassID(CLSID* classId) override { *classId = __uuidof(DTMCore); }
    _bstr_t Callback_GetInstanceText() const override { return m_tag.GetValue(); }
    void Callback_GetInformation(CDTMInformationDocument& document) override;
    bool Callback_IsDeviceTypeSupported(CDeviceType& deviceType) override;
    _bstr_t Callback_GetDeviceIdentificationInformation(CDeviceType& deviceType,
                                                        const _bstr_t& protocolId) override;

    // DTMCoreImplStart.cpp: from a device type to a working DTM.
    void Callback_Initialize(CDeviceType& deviceType) override;
    void InitializeDeviceModel();
    void ConnectDeviceModel();

    // DTMCoreImplFunctions.cpp: the DTM's menu in the frame.
    void RegisterFunctions();
    void Callback_AdjustFunctions(IXMLDOMDocument2* functions, long operationPhase) override;
    bool Callback_ExecuteFunction(long functionId, const _bstr_t& invokeId, _bstr_t& result,
                                  bool& pending) override;

    // DTMCoreImplItems.cpp: the named items.
    void Callback_GetItem(const _bstr_t& name, _variant_t& value) override;
    std::optional<_bstr_t> GetTextItem(std::wstring_view name);
    bool Callback_SetItem(const _bstr_t& name, const _variant_t& value) override;

    // DTMCoreImplParameterDocument.cpp: tag and node address as the frame sets and gets them.
    void Callback_UpdateParameterDocument(CDTMParameterDocument& document) override;
    bool Callback_SetParameterDocument(CDTMParameterDocument& document) override;
    void Callback_OnPersistenceEvent(LibraryNotification event) override;
    void SynchronizeAddress(const CDTMParameterDocument& document);
    bool SynchronizePDTag(const CDTMParameterDocument& document);  // whether it has changed
    void LinkNodeAddressWithDeviceModel(DWORD address);            // never throws
    void LinkPDTagWithDeviceModel(const _bstr_t& tag);             // never throws

    // DTMCoreImplQueue.cpp: the worker thread.
    void StartWorker();  // unless it runs, or the DTM is letting go
    bool PushBackRequest(std::unique_ptr<CommandRequest> request);  // false: it has been dropped
    bool PushFrontRequest(std::unique_ptr<CommandRequest> request);
    bool PushForUser(std::unique_ptr<CommandRequest> request);  // in front, but behind what is to be written
    void NoteDevice(CommandRequest& request) const;
    bool IsForOtherDevice(const CommandRequest& request) const;  // than the one that is connected
    void DispatchRequest(CommandRequest* request);
    void HandOverWrites();                            // to the project
    void BeginSeries(const CommandRequest& request);  // of reads, unless it goes on

    // DTMCoreImplConnection.cpp: going online, and the identity of the device.
    bool Callback_SetCommunication() override;
    void WireCommunication();
    void OnStateChanged(DtmState previous, DtmState state, const _bstr_t& text) override;
    void ForgetDevice();
    void PrepareOnlineRequest();  // on the worker; the device may be used if its identity is Accepted now
    void EndConsistencyUpload();
    void AllowIdentityCheck();  // once more, of a device that has been refused
    void CheckDeviceIdentity();
    void AcceptDevice(const _bstr_t& deviceId);
    _bstr_t GetAcceptedDeviceId() const;  // of the last one; empty before the first
    void CloseConnection();

    // DTMCoreImplRelease.cpp: letting go of the communication, or of everything.
    bool Callback_PrepareToReleaseCommunication(bool& pending) override;
    bool Callback_PrepareToRelease() override;
    void FinishRelease() override;
    void StopWorker(DWORD patience = INFINITE);  // for good, and the provider with it
    void CloseGate(CWorkerGate::Reason reason);  // of the requests that wait only ordered writes stay
    bool StartReleaseThread(const CReleaseThread::Task& work, const CReleaseThread::Task& lastCall);
    void ReleaseCommunicationThread();
    void EndThreads();

    // DTMCoreImplTransfer.cpp: upload and download.
    void OnSynchronize(SyncDirection direction) override;
    void HandleSyncRequest(const CommandRequest& request);
    void UploadParameters();
    void DownloadParameters();

    // DTMCoreImplMethods.cpp: the procedures that the technician starts.
    void HandleMethodRequest(const CommandRequest& request);
    void TellMethodEnd(const _bstr_t& userInterface);
    bool PrepareForMethod(const _bstr_t& userInterface);  // false: it was cancelled, and has heard of the end
    bool DropModesForMethod();                            // true: the user has heard of one

    // DTMCoreImplPrint.cpp: the review page on paper.
    _bstr_t PrintOnWorker(long functionId);
    void DropPrintsForMethod();  // calls nobody
    void HandlePrintRequest(CommandRequest& request);
    _bstr_t PrintReviewPage(const CUserInfo& user);

    // DTMCoreImplViews.cpp: the documents and dialogs of the user interfaces.
    static bool IsOnlineMode(long uiMode);  // the view works with the device
    static DataSetId GetDataSetIdForMode(long uiMode);
    _bstr_t DescribeControls(long uiMode, const _bstr_t& listOfControls) const;

    // DTMCoreImplEditSession.cpp: what a view asks for, on the frame's thread.
    bool ServeViewRequest(long uiMode, EditSessionRequestType type, const _bstr_t& data);
    bool QueueViewRequest(long uiMode, EditSessionRequestType type, const _bstr_t& data);
    void CancelEditSession(long uiMode, const _bstr_t& listOfControls);
    bool IsQueueFull() const;                             // for what the user orders
    bool IsWaiting(const CommandRequest& request) const;  // another that asks for the same
    bool QueueEditAction(std::unique_ptr<CommandRequest> request);
    bool QueueOnlineWork(std::unique_ptr<CommandRequest> request, bool urgent);
    bool ClaimRead(const _bstr_t& requesterKey, ParameterID id);
    bool QueueWrite(long uiMode, const _bstr_t& requesterKey, ParameterID id, bool urgent);
    bool CancelRequests(EditSessionRequestType type, const _bstr_t& requesterKey, bool ofAll);
    void CancelConsistencyUpload();
    void CommitOfflineEditSession(long uiMode);
    void HandleApplyDataRequest(const _bstr_t& document);
    void RunPreEditActions(long uiMode, const _bstr_t& listOfControls);  // on the worker, like the next
    void RunPostEditAction(long uiMode, ParameterID id);

    // DTMCoreImplEditWork.cpp: what a view has asked for, on the worker.
    void HandleEditSessionRequest(CommandRequest& request);
    void HandleEditActionRequest(const CommandRequest& request, bool isOnline);
    void ExecuteManageEditSessionFromOnlineView(const CommandRequest& request);
    bool ReachDevice();  // prepares an online request; true: the device is accepted
    void ReadItem(ParameterID id);
    void MarkUnread(ParameterID id);
    void ReadIdentificationItems();
    bool ReadNodeAddressItem();  // never throws; false: the device did not answer, and the item is stale
    // For an item without a read command. False: there is no answer, or an empty one, and the item is stale.
    bool ShowIdentificationItem(ParameterID id, const std::optional<_bstr_t>& answer);

    // DTMCoreImplApply.cpp: edits go to the device.
    void WriteItem(CEditWriter& writer, ParameterID id, const std::function<bool()>& enter = {});
    void WriteMode(CEditWriter& writer, ParameterID id, const _bstr_t& mode);
    void ConfirmMode(CEditWriter& writer, const _bstr_t& mode);
    void AnnounceEnd(const CommandRequest& request);  // whatever has become of it; never throws

    // DTMCoreImplBusQueries.cpp: requests that ask the device directly.
    bool HandleOnlineViewRequest(EditSessionRequestType type, const _bstr_t& data);
    void HandleReadViewRequest(const _bstr_t& name);
    void HandleReadBusInformationRequest();
    void HandleWriteSingleArrayElementRequest(const _bstr_t& request);
    void ExecuteManageEditSessionFromOnlineViewDeviceSpecfic(EditSessionRequestType type,
                                                             const _bstr_t& data);

    // Set before the first thread starts.
    _bstr_t m_moduleDirectory;
    DTMSettings m_settings;
    CBrandingManager m_branding;
    _bstr_t m_information;  // the information document of the branding; empty without one
    _bstr_t m_deviceTypeName;
    CCffExtractor m_capabilities;

    _bstr_t m_toldLanguage;  // the one in which the user interfaces have their texts

    // Stored with the project, like the data sets.
    CStringObject m_tag;
    CFFBusInfoBuilder m_busInformation;

    CCommunicationProvider m_provider;
    CFFH1AccessSynchron m_h1Access;
    std::unique_ptr<CFFDeviceModel> m_deviceModel;
    std::unique_ptr<COpenEdits> m_openEdits;  // as long as there is a device model
    std::unique_ptr<CBlockLevelMenuBuilder> m_blockLevelMenus;
    std::unique_ptr<CBlockScheduleReader> m_scheduleReader;

    Threading::CWorkerQueue<CDTMCoreImpl, CommandRequest> m_queue{true, true};
    CWorkerGate m_gate;
    CReleaseThread m_releaseThread;
    std::atomic<long> m_maxQueuedRequests = 100;
    std::atomic<IdentityState> m_identity = IdentityState::NotChecked;
    mutable CCriticalSection m_acceptedDeviceSection;
    _bstr_t m_acceptedDeviceId;
    std::atomic<unsigned> m_deviceExchanges = 0;
    CConnectionLosses m_connectionLosses;

    // The views hear of new communication before it is wired, and may ask for a connection at once.
    enum class Wiring
    {
        Done,
        UnderWay,
        Awaited,
    };
    std::atomic<Wiring> m_wiring = Wiring::Done;

    std::atomic<bool> m_showsDeviceLevel = true;

    CMethodCancels m_methodCancels;
    CCriticalSection m_waitingMethodSection;
    std::optional<_bstr_t> m_waitingMethodView;  // whose procedure waits while the device is prepared for it
    std::atomic<bool> m_isMethodInHand = false;
    RecentReads m_recentReads;  // the worker's, of the present series

    CCriticalSection m_consistencyUploadSection;
    bool m_isConsistencyUploadPending = false;
};
