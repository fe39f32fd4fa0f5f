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
        if (onError) onError();
    }
    void SignalProgress(const _bstr_t&, short percent, bool show) override
    {
        m_progress.push_back(show ? percent : -percent);
        if (onProgress) onProgress(percent);
    }
    void SignalPrint(long functionId, bool) override { m_prints.push_back(functionId); }
    bool SignalAuditTrailTransaction(bool start) override
    {
        if (acceptsAuditTrail) m_auditTrail.push_back(start ? "start" : "end");
        return acceptsAuditTrail;
    }
    void SignalAuditTrailEvent(const _bstr_t& event) override { m_auditTrail.push_back(Text(event)); }

    std::vector<std::string> TakeErrors() { return std::exchange(m_errors, {}); }
    std::vector<int> TakeProgress() { return std::exchange(m_progress, {}); }  // negative: no longer shown
    std::vector<long> TakePrints() { return std::exchange(m_prints, {}); }
    std::vector<std::string> TakeAuditTrail() { return std::exchange(m_auditTrail, {}); }

    bool acceptsAuditTrail = true;
    std::function<void()> onError;
    std::function<void(short)> onProgress;

private:
    std::vector<std::string> m_errors;
    std::vector<int> m_progress;
    std::vector<long> m_prints;
    std::vector<std::string> m_auditTrail;
};
