#pragma once

#include <memory>

#include "platform/interfaces/FdtInterfaces.h"

// Takes the parent's answers and aborts. No operation throws.
class _IFdtCommunicationEvents
{
public:
    virtual ~_IFdtCommunicationEvents() = default;
    virtual void OnAbort(BSTR communicationReference) = 0;
    virtual void OnConnectResponse(BSTR invokeId, BSTR response) = 0;
    virtual void OnDisconnectResponse(BSTR invokeId, BSTR response) = 0;
    virtual void OnTransactionResponse(BSTR invokeId, BSTR response) = 0;
};

class _IFdtCommunicationEvents2 : public _IFdtCommunicationEvents
{
public:
    virtual void OnConnectResponse2(BSTR invokeId, BSTR connectInformation, BSTR response) = 0;
};

// The COM object on which the parent calls back, and the thread where it lives: answers arrive whatever the
// thread that waits for them does.
class CCommunicationEvents
{
public:
    CCommunicationEvents() = default;
    CCommunicationEvents(const CCommunicationEvents&) = delete;
    CCommunicationEvents& operator=(const CCommunicationEvents&) = delete;
    ~CCommunicationEvents() { Stop(); }

    bool Start(_IFdtCommunicationEvents2* sink);  // false when it does not get ready in time
    void Stop();                                  // waits for a running event while it dispatches messages
    IFdtCommunicationEventsPtr GetInterface() const;  // for the calling thread; null when it is not to be had

private:
    std::shared_ptr<class CEventConnection> m_connection;  // the thread and the COM object may outlive us
};
