#pragma once

#include <atomic>
#include <optional>
#include <vector>

#include "framework/FF/CommunicationEvents.h"
#include "framework/FF/DTMStatus.h"
#include "framework/FF/FdtInterfaceAccess.h"
#include "framework/FF/ResponseWaiter.h"
#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/Location.h"
#include "framework/foundation/SchemaVersion.h"

enum class ConnectionState : long
{
    Failed = 0,  // refused or aborted by the parent
    Connected = 1,
    NotConnected = 2,
    Connecting = 3,
    Disconnecting = 4,
};

// Keeps what a thread uses again and again.
class IOptimizable
{
public:
    virtual ~IOptimizable() = default;
    virtual void BeginOptimizedAccess() = 0;
    virtual void EndOptimizedAccess() = 0;
};

// The DTM's client of its parent communication DTM. Requests return as soon as the parent has accepted them;
// WaitForResponse waits for the answer. All requests throw.
class CCommunicationProvider : public _IFdtCommunicationEvents2, public IOptimizable
{
public:
    CCommunicationProvider();
    CCommunicationProvider(const CCommunicationProvider&) = delete;
    CCommunicationProvider& operator=(const CCommunicationProvider&) = delete;
    ~CCommunicationProvider() override;

    // Without an access the status object has to offer one.
    void Initialize(IDTMStatus* status, IFdtInterfaceAccess* access);
    void Terminate();                           // aborts an open connection
    void EndEventThread() { m_events.Stop(); }  // after Terminate, and not from inside one of its events
    bool IsInitialized() const;

    // These and IsInitialized never wait for a change of state: the frame may ask from inside its event.
    bool IsConnected() const;
    ConnectionState GetConnectionState() const;
    _bstr_t GetCommunicationReference() const;
    SchemaVersion GetParentVersion() const;
    CResponseWaiter& GetResponseWaiter() { return m_waiter; }

    bool ObtainOwnership(DWORD milliseconds);
    void ReleaseOwnership();  // nothing on a thread that is not the owner

    void Abort(const _bstr_t& request);
    void ConnectRequest(const _bstr_t& invokeId, const _bstr_t& protocolId, const _bstr_t& request);
    void DisconnectRequest(const _bstr_t& invokeId, const _bstr_t& request);
    void TransactionRequest(const _bstr_t& invokeId, const _bstr_t& request);
    _bstr_t GetSupportedProtocols();
    void SequenceBegin(const _bstr_t& request);
    void SequenceStart(const _bstr_t& request);
    void SequenceEnd(const _bstr_t& request);

    WaitResult WaitForResponse(const _bstr_t& invokeId, CPendingRequest& answer, DWORD milliseconds);
    void ClearPendingRequests();

    void BeginOptimizedAccess() override;  // keeps the parent's interface for the calling thread
    void EndOptimizedAccess() override;

    // The parent's events. What a handler throws ends in the log.
    void OnAbort(BSTR communicationReference) override;
    void OnConnectResponse(BSTR invokeId, BSTR response) override;
    void OnDisconnectResponse(BSTR invokeId, BSTR response) override;
    void OnTransactionResponse(BSTR invokeId, BSTR response) override;
    void OnConnectResponse2(BSTR invokeId, BSTR connectInformation, BSTR response) override;

    // What the events do. The result is false when nobody wants the answer any more.
    void HandleAbort();
    void HandleConnectResponse(const _bstr_t& invokeId, const _bstr_t& response);
    void HandleConnectResponse2(const _bstr_t& invokeId, const _bstr_t& connectInformation,
                                const _bstr_t& response);
    bool HandleDisconnectResponse(const _bstr_t& invokeId, const _bstr_t& response);
    bool HandleTransactionResponse(const _bstr_t& invokeId, const _bstr_t& response);

private:
    IFdtCommunicationPtr GetParentCommunication() const;  // for the calling thread; null when there is none
    _bstr_t GetInstanceText() const;

    void CheckRequest(const CLocation& here, FdtCondition condition, IFdtCommunication* parent) const;
    template <class Call>
    void SendRequest(const CLocation& here, FdtCondition condition, const CPendingRequest& request,
                     Call&& call);
    template <class Operation>
    void SendSequence(const CLocation& here, FdtCondition condition, Operation operation,
                      const _bstr_t& request);
    void AbortConnection();
    void SendAbort(const _bstr_t& request) const;

    void SetState(DtmState state, const _bstr_t& text = {});
    void SetStateGoingOnline();
    void SetStateGoingOffline();
    void SetStateOnline();
    void SetStateCommunicationSet();
    void SetStateAborted();
    void ClearCommunicationReference(const _bstr_t& text);
    void EndConnection(ConnectionState state, const _bstr_t& text);
    _bstr_t DescribeError(FdtCommunicationError error) const;

    std::optional<CPendingRequest> TakePendingRequest(const _bstr_t& invokeId);
    void CancelPendingRequest(const _bstr_t& invokeId);
    void FailPendingRequests();

    void FinishConnect(const _bstr_t& invokeId, const _bstr_t& response, const SchemaVersion& version);
    bool Complete(CPendingRequest request, const _bstr_t& response);
    bool HasCommunicationError(const _bstr_t& answer) const;
    _bstr_t ExtractCommunicationReference(const _bstr_t& answer) const;

    // Held for every change of the fields down to the waiter, and while the DTM's state changes, which calls
    // the frame; but never during a call to the parent or a wait.
    mutable CCriticalSection m_section;
    std::atomic<IDTMStatus*> m_status = nullptr;
    IFdtInterfaceAccess* m_access = nullptr;
    std::atomic<bool> m_initialized = false;
    std::atomic<ConnectionState> m_state = ConnectionState::NotConnected;
    mutable CCriticalSection m_parentSection;  // for the getters of the next two; a change holds both locks
    _bstr_t m_communicationReference;
    SchemaVersion m_parentVersion;
    std::vector<CPendingRequest> m_pendingRequests;
    IFdtCommunicationPtr m_keptParent;   // of BeginOptimizedAccess
    Threading::CThreadHandle m_keptFor;  // the thread that may use and release it

    CResponseWaiter m_waiter;
    Threading::CMutex m_ownership;
    CCommunicationEvents m_events;
};
