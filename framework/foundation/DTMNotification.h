#pragma once

#include "platform/com/Com.h"

// What the parts of the DTM tell the frame application. The DTM base implements it; calls come from any
// thread. The frame application may call back from inside each of them, and may release the DTM there.
class IDTMNotification
{
public:
    virtual ~IDTMNotification() = default;
    virtual void SignalParameterChanged() = 0;
    virtual bool SignalSaveRequest() = 0;  // whether the frame application has accepted; it may save later
    virtual void SignalFunctionChanged() = 0;
    virtual void SignalFunctionFinished(const _bstr_t& invokeId, bool success) = 0;
    virtual void SingalApplicationClosed(const _bstr_t& invokeId) = 0;  // a user interface is gone
    virtual void SignalPreparedToRelease() = 0;
    virtual void SignalScanResponse(const _bstr_t& invokeId, const _bstr_t& response) = 0;
    virtual void SignalError(const _bstr_t& text) = 0;
    virtual void SignalOnlineStateChanged(bool online) = 0;
    virtual void SignalPreparedToReleaseCommunication() = 0;
    virtual void SignalProgress(const _bstr_t& text, short percent, bool show) = 0;

    // After a success these two publish the data set first. That failure alone reaches a caller.
    virtual void SignalUploadFinished(const _bstr_t& invokeId, bool success) = 0;
    virtual void SignalDownloadFinished(const _bstr_t& invokeId, bool success) = 0;

    virtual void SignalPrint(long functionId, bool checkPrintable) = 0;
    virtual bool SignalAuditTrailTransaction(bool start) = 0;  // whether the frame application has accepted
    virtual void SignalAuditTrailEvent(const _bstr_t& event) = 0;

    // The views of a frame application's explorer. The explorer's user interface is told the second text.
    virtual void OpenExplorerViewC(const _bstr_t& first, const _bstr_t& second) = 0;
    virtual void OpenExplorerViewB(const _bstr_t& first, const _bstr_t& second) = 0;
    virtual void OpenExplorerViewA(const _bstr_t& first, const _bstr_t& second) = 0;
};
