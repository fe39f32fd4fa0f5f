#pragma once

#include "platform/com/Com.h"

// What the parts of the DTM tell the frame application. The DTM base implements it; calls come from any
// thread.
class IDTMNotification
{
public:
    virtual ~IDTMNotification() = default;
    virtual void SignalError(const _bstr_t& text) = 0;
    virtual void SignalProgress(const _bstr_t& text, short percent, bool show) = 0;
    virtual void SignalPrint(long functionId, bool checkPrintable) = 0;
    virtual bool SignalAuditTrailTransaction(bool start) = 0;  // whether the frame application has accepted
    virtual void SignalAuditTrailEvent(const _bstr_t& event) = 0;
};
