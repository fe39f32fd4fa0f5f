#pragma once

#include <functional>

#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/Location.h"

class IDataSetPublisher;
class IDTMStatus;
class IFdtInterfaceAccess;
class INotificationSink;

// Carries the DTM's notifications to the frame application. Each fetches the interface it needs for the
// calling thread; where there is none, nothing is sent. Failures end in the log.
class CFrameNotification : public IDTMNotification
{
public:
    // The function-call document of a function that is to be printed. Throws for one that cannot be.
    using PrintCallSource = std::function<_bstr_t(long functionId, bool checkPrintable)>;

    // Only keeps what it is given: that may still be under construction.
    CFrameNotification(IDTMStatus& status, IFdtInterfaceAccess& frame, IDataSetPublisher& publisher,
                       INotificationSink& userInterfaces, PrintCallSource getPrintCall);

    void SignalParameterChanged() override;
    bool SignalSaveRequest() override;
    void SignalFunctionChanged() override;
    void SignalFunctionFinished(const _bstr_t& invokeId, bool success) override;
    void SingalApplicationClosed(const _bstr_t& invokeId) override;
    void SignalPreparedToRelease() override;
    void SignalScanResponse(const _bstr_t& invokeId, const _bstr_t& response) override;
    void SignalError(const _bstr_t& text) override;
    void SignalOnlineStateChanged(bool online) override;
    void SignalPreparedToReleaseCommunication() override;
    void SignalProgress(const _bstr_t& text, short percent, bool show) override;
    void SignalUploadFinished(const _bstr_t& invokeId, bool success) override;
    void SignalDownloadFinished(const _bstr_t& invokeId, bool success) override;
    void SignalPrint(long functionId, bool checkPrintable) override;
    bool SignalAuditTrailTransaction(bool start) override;
    void SignalAuditTrailEvent(const _bstr_t& event) override;
    void OpenExplorerViewC(const _bstr_t& first, const _bstr_t& second) override;
    void OpenExplorerViewB(const _bstr_t& first, const _bstr_t& second) override;
    void OpenExplorerViewA(const _bstr_t& first, const _bstr_t& second) override;

private:
    virtual void LeaveFrame() {}  // just before the last event: inside it, the frame expects no other call

    void SendEvent(const CLocation& here, const wchar_t* method,
                   std::initializer_list<_variant_t> arguments) const;
    void PublishTransferredData();
    template <class Method>
    void OpenExplorerView(const CLocation& here, Method open, const _bstr_t& first, const _bstr_t& second);

    IDTMStatus& m_status;
    IFdtInterfaceAccess& m_frame;
    IDataSetPublisher& m_publisher;
    INotificationSink& m_userInterfaces;
    const PrintCallSource m_getPrintCall;
};
