/*
 * Records the signals a DTM sends to its frame and lets a test react to them. Errors, progress,
 * prints and the audit trail have lists of their own; the other signals go as text through Keep
 * into one list, which preserves their order among themselves but not against the four others.
 * Each Take call returns its list and leaves it empty. The handlers run inside the signal, after
 * the entry is made, so a handler can already take it.
 */
#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "framework/foundation/DTMNotification.h"
#include "tests/support/Text.h"

// Stands for the frame application: keeps what it would show.
class CRecordingNotification : public IDTMNotification
{
public:
    void SignalError(const _bstr_t& text) override
    {
        m_errors.push_back(Text(text));
        // The handler is called in place, not from a copy, so it must not replace or clear onError
        // while it runs. The same holds for onProgress and onEvent.
        if (onError) onError();
    }
    void SignalProgress(const _bstr_t&, short percent, bool show) override
    {
        // The sign carries the show flag: 40 shown is kept as 40 and 40 hidden as -40, while 0
        // looks the same either way. onProgress gets the percentage without that sign.
        m_progress.push_back(show ? percent : -percent);
        if (onProgress) onProgress(percent);
    }
    void SignalPrint(long functionId, bool) override { m_prints.push_back(functionId); }
    bool SignalAuditTrailTransaction(bool start) override
    {
        // A refused start or end leaves no entry. The events between them are kept whatever
        // acceptsAuditTrail says.
        if (acceptsAuditTrail) m_auditTrail.push_back(start ? "start" : "end");
        return acceptsAuditTrail;
    }
    void SignalAuditTrailEvent(const _bstr_t& event) override { m_auditTrail.push_back(Text(event)); }

    void SignalParameterChanged() override { Keep("ParameterChanged"); }
    bool SignalSaveRequest() override
    {
        Keep("SaveRequest");
        // Reports success for every save request; a test sees the request just as an entry.
        return true;
    }
    void SignalFunctionChanged() override { Keep("FunctionChanged"); }
    void SignalFunctionFinished(const _bstr_t& invokeId, bool success) override
    {
        KeepEnd("FunctionFinished ", invokeId, success);
    }
    void SingalApplicationClosed(const _bstr_t& invokeId) override
    {
        Keep("ApplicationClosed " + Text(invokeId));
    }
    void SignalPreparedToRelease() override { Keep("PreparedToRelease"); }
    void SignalScanResponse(const _bstr_t& invokeId, const _bstr_t& response) override
    {
        Keep("ScanResponse " + Text(invokeId) + " " + Text(response));
    }
    void SignalOnlineStateChanged(bool online) override { Keep(online ? "Online" : "Offline"); }
    void SignalPreparedToReleaseCommunication() override { Keep("PreparedToReleaseCommunication"); }
    void SignalUploadFinished(const _bstr_t& invokeId, bool success) override
    {
        KeepEnd("UploadFinished ", invokeId, success);
    }
    void SignalDownloadFinished(const _bstr_t& invokeId, bool success) override
    {
        KeepEnd("DownloadFinished ", invokeId, success);
    }
    void OpenExplorerViewC(const _bstr_t&, const _bstr_t&) override { Keep("ExplorerViewC"); }
    void OpenExplorerViewB(const _bstr_t&, const _bstr_t&) override { Keep("ExplorerViewB"); }
    void OpenExplorerViewA(const _bstr_t&, const _bstr_t&) override { Keep("ExplorerViewA"); }

    std::vector<std::string> TakeErrors() { return std::exchange(m_errors, {}); }
    std::vector<int> TakeProgress() { return std::exchange(m_progress, {}); }  // negative: no longer shown
    std::vector<long> TakePrints() { return std::exchange(m_prints, {}); }
    std::vector<std::string> TakeAuditTrail() { return std::exchange(m_auditTrail, {}); }
    std::vector<std::string> TakeEvents() { return std::exchange(m_events, {}); }  // all others

    bool acceptsAuditTrail = true;
    std::function<void()> onError;
    std::function<void(short)> onProgress;
    std::function<void(const std::string&)> onEvent;

private:
    void Keep(const std::string& event)
    {
        m_events.push_back(event);
        if (onEvent) onEvent(event);
    }
    // Adds the outcome as a digit: for the invoke ID "7", a successful upload is kept as
    // "UploadFinished 7 1" and a failed one as "UploadFinished 7 0".
    void KeepEnd(const char* name, const _bstr_t& invokeId, bool success)
    {
        Keep(name + Text(invokeId) + (success ? " 1" : " 0"));
    }

    std::vector<std::string> m_errors;
    std::vector<int> m_progress;
    std::vector<long> m_prints;
    std::vector<std::string> m_auditTrail;
    std::vector<std::string> m_events;
};
