#pragma once

#include <memory>

#include "framework/dtm/base/DTMBaseImpl.h"
#include "framework/foundation/BaseException.h"

// The share of CDTMBase that its implementation object does. Before Initialize and after Terminate each of
// these operations throws ErrorNotInitialized.
class CDTMForwarder : public IDTMNotification,
                      public IContainerServices,
                      public IDTMStatus,
                      public IFdtInterfaceAccess
{
public:
    bool IsInitialized() const { return m_impl && !m_impl->IsTerminated(); }

    // What these give lives as long as this object, so that the device DTM's members may keep it.
    CUIManager& GetUIManager() const { return GetImpl()->GetUIManager(); }
    CFunctionManager& GetFunctionManager() const { return GetImpl()->GetFunctionManager(); }
    CDTMParameterDocument& GetParameterDocument() const { return GetImpl()->GetParameterDocument(); }
    CPersistenceManager& GetPersistenceManager() const { return GetImpl()->GetPersistenceManager(); }
    CDTMStateMachine& GetStateMachine() const { return GetImpl()->GetStateMachine(); }
    CDeviceType& GetDeviceType() const { return GetImpl()->GetDeviceType(); }
    const CUserInfo& GetUserInfo() const { return GetImpl()->GetUserInfo(); }
    CLinkedDTMList& GetLinkedDTMList() const { return GetImpl()->GetLinkedDTMList(); }

    // For a thread whose last call nobody waits for. It outlives the DTM, and then sends nothing.
    std::shared_ptr<IDTMNotification> ShareNotification() const { return GetImpl(); }

    virtual void SetFdtVersion(long version) { GetImpl()->SetFdtVersion(version); }
    void RegisterLibraryNotification(LibraryNotification notification, BYTE flag)
    {
        GetImpl()->RegisterLibraryNotification(notification, flag);
    }

    // IDTMNotification
    void SignalParameterChanged() override { GetImpl()->SignalParameterChanged(); }
    bool SignalSaveRequest() override { return GetImpl()->SignalSaveRequest(); }
    void SignalFunctionChanged() override { GetImpl()->SignalFunctionChanged(); }
    void SignalFunctionFinished(const _bstr_t& invokeId, bool success) override
    {
        GetImpl()->SignalFunctionFinished(invokeId, success);
    }
    void SingalApplicationClosed(const _bstr_t& invokeId) override
    {
        GetImpl()->SingalApplicationClosed(invokeId);
    }
    void SignalPreparedToRelease() override { GetImpl()->SignalPreparedToRelease(); }
    void SignalScanResponse(const _bstr_t& invokeId, const _bstr_t& response) override
    {
        GetImpl()->SignalScanResponse(invokeId, response);
    }
    void SignalError(const _bstr_t& text) override { GetImpl()->SignalError(text); }
    void SignalOnlineStateChanged(bool online) override { GetImpl()->SignalOnlineStateChanged(online); }
    void SignalPreparedToReleaseCommunication() override
    {
        GetImpl()->SignalPreparedToReleaseCommunication();
    }
    void SignalProgress(const _bstr_t& text, short percent, bool show) override
    {
        GetImpl()->SignalProgress(text, percent, show);
    }
    void SignalUploadFinished(const _bstr_t& invokeId, bool success) override
    {
        GetImpl()->SignalUploadFinished(invokeId, success);
    }
    void SignalDownloadFinished(const _bstr_t& invokeId, bool success) override
    {
        GetImpl()->SignalDownloadFinished(invokeId, success);
    }
    void SignalPrint(long functionId, bool checkPrintable) override
    {
        GetImpl()->SignalPrint(functionId, checkPrintable);
    }
    bool SignalAuditTrailTransaction(bool start) override
    {
        return GetImpl()->SignalAuditTrailTransaction(start);
    }
    void SignalAuditTrailEvent(const _bstr_t& event) override { GetImpl()->SignalAuditTrailEvent(event); }
    void OpenExplorerViewC(const _bstr_t& first, const _bstr_t& second) override
    {
        GetImpl()->OpenExplorerViewC(first, second);
    }
    void OpenExplorerViewB(const _bstr_t& first, const _bstr_t& second) override
    {
        GetImpl()->OpenExplorerViewB(first, second);
    }
    void OpenExplorerViewA(const _bstr_t& first, const _bstr_t& second) override
    {
        GetImpl()->OpenExplorerViewA(first, second);
    }

    // IContainerServices
    bool OpenActiveXControlRequest(const _bstr_t& functionCall) override
    {
        return GetImpl()->OpenActiveXControlRequest(functionCall);
    }
    bool CloseActiveXRequest(const _bstr_t& invokeId, bool decoupled) override
    {
        return GetImpl()->CloseActiveXRequest(invokeId, decoupled);
    }
    bool LockDataSet() override { return GetImpl()->LockDataSet(); }
    bool UnlockDataSet() override { return GetImpl()->UnlockDataSet(); }
    IUnknownPtr GetDTMForSystemTag(const _bstr_t& systemTag) override
    {
        return GetImpl()->GetDTMForSystemTag(systemTag);
    }
    bool ReleaseDTMForSystemTag(const _bstr_t& systemTag) override
    {
        return GetImpl()->ReleaseDTMForSystemTag(systemTag);
    }
    bool IsProtocolRequired(const _bstr_t& childSystemTag, const _bstr_t& protocolId) override
    {
        return GetImpl()->IsProtocolRequired(childSystemTag, protocolId);
    }
    void GetLinkedDTMs(const _bstr_t& systemTag, const _bstr_t& channelPath,
                       std::vector<_bstr_t>& childSystemTags) override
    {
        GetImpl()->GetLinkedDTMs(systemTag, channelPath, childSystemTags);
    }
    _bstr_t UserDialog(const _bstr_t& message) override { return GetImpl()->UserDialog(message); }
    IFdtContainerPtr GetContainer() const override { return GetImpl()->GetContainer(); }
    void GetChildren(const _bstr_t& channelName, std::vector<_bstr_t>& childSystemTags) override
    {
        GetImpl()->GetChildren(channelName, childSystemTags);
    }
    void DeleteChild(const _bstr_t& channelName, const _bstr_t& childSystemTag) override
    {
        GetImpl()->DeleteChild(channelName, childSystemTag);
    }
    _bstr_t CreateChild(const _bstr_t& channelName, const _bstr_t& description) override
    {
        return GetImpl()->CreateChild(channelName, description);
    }

    // IDTMStatus
    void SetState(DtmState state, bool force, const _bstr_t& text) override
    {
        GetImpl()->SetState(state, force, text);
    }
    void SetDataSetState(long state) override { GetImpl()->SetDataSetState(state); }
    void SetIsCommunicating(bool communicating) override { GetImpl()->SetIsCommunicating(communicating); }
    DtmState GetState() const override { return GetImpl()->GetState(); }
    long GetDataSetState() const override { return GetImpl()->GetDataSetState(); }
    void VerifyOutgoingCondition(FdtOutgoingCall call) const override
    {
        GetImpl()->VerifyOutgoingCondition(call);
    }
    void VerifyCondition(FdtCondition condition) const override { GetImpl()->VerifyCondition(condition); }
    bool IsBusy() const override { return GetImpl()->IsBusy(); }
    void SetBusy(bool busy) override { GetImpl()->SetBusy(busy); }
    bool IsPrivateDialogEnabled() const override { return GetImpl()->IsPrivateDialogEnabled(); }
    void CanOpenPrivateDialog(bool enabled) override { GetImpl()->CanOpenPrivateDialog(enabled); }
    long GetFdtVersion() const override { return GetImpl()->GetFdtVersion(); }
    _bstr_t GetSystemGuiLabel() const override { return GetImpl()->GetSystemGuiLabel(); }
    void SetSystemGuiLabel(const _bstr_t& label) override { GetImpl()->SetSystemGuiLabel(label); }
    void SetIsModifiedInDevice(bool modified) override { GetImpl()->SetIsModifiedInDevice(modified); }
    bool IsModifiedInDevice() const override { return GetImpl()->IsModifiedInDevice(); }
    _bstr_t GetLanguage() const override { return GetImpl()->GetLanguage(); }
    _bstr_t GetSystemTag() const override { return IsInitialized() ? m_impl->GetSystemTag() : _bstr_t(); }

    // IFdtInterfaceAccess
    IFdtCommunicationPtr GetCommunication() const override { return GetImpl()->GetCommunication(); }
    IDtmEventsPtr GetDtmEvents() const override { return GetImpl()->GetDtmEvents(); }
    IDtmEvents2Ptr GetDtmEvents2() const override { return GetImpl()->GetDtmEvents2(); }
    IFrameScanEventsPtr GetScanEvents() const override { return GetImpl()->GetScanEvents(); }
    IDtmAuditTrailEventsPtr GetAuditTrailEvents() const override { return GetImpl()->GetAuditTrailEvents(); }

protected:
    void CheckInitialized() const
    {
        if (!IsInitialized()) throw CBaseException("CDTMBase::CheckInitialized", ErrorNotInitialized);
    }

private:
    friend class CDTMBase;
    friend class CEntry;

    // Shared with the caller: the frame may release the DTM before the call returns.
    std::shared_ptr<CDTMBaseImpl> GetImpl() const
    {
        CheckInitialized();
        return m_impl;
    }

    std::shared_ptr<CDTMBaseImpl> m_impl;  // set once, before any other thread runs
};
