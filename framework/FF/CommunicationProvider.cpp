/*
 * Carries a DTM's requests to its parent and keeps the connection's state. A request is checked
 * and listed under m_section, sent without that lock, and taken off the list again if the parent
 * refuses it. WaitForResponse then waits in m_waiter for the answer with the same invoke id, and
 * cancels the request when none comes. Initialize has to come before any request; Terminate aborts
 * an open connection, empties the list and drops the pointers to status and access. m_state and
 * the state of the DTM are moved together by the SetState functions.
 */
#include "framework/FF/CommunicationProvider.h"

#include <algorithm>
#include <utility>

#include "framework/FF/FFH1XMLBuilder.h"
#include "framework/foundation/CommunicationError.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"

namespace
{
// The parent takes a request when its call succeeds and says so.
void CheckAccepted(const CLocation& here, HRESULT result, VARIANT_BOOL accepted)
{
    if (FAILED(result)) throw CBaseException(here, ErrorCom, CConversions::long_to_bstr(result));
    // A call can succeed and still be a refusal: S_OK with VARIANT_FALSE ends here as
    // ErrorRequestDenied.
    if (accepted != VARIANT_TRUE) throw CBaseException(here, ErrorRequestDenied);
}
}  // namespace

CCommunicationProvider::CCommunicationProvider()
{
    m_ownership.Create(false);
}

CCommunicationProvider::~CCommunicationProvider()
{
    // Comes first, so that no event is running or can still arrive while the members are
    // destroyed.
    m_events.Stop();
    EndOptimizedAccess();
}

void CCommunicationProvider::Initialize(IDTMStatus* status, IFdtInterfaceAccess* access)
{
    const CLocation here("CCommunicationProvider::Initialize");
    const auto run = [&]
    {
        if (!status) throw CBaseException(here, ErrorInvalidArgument, L"poDTMStatus == NULL");
        // The status object may offer the access itself, so the caller can leave it out.
        if (!access) access = dynamic_cast<IFdtInterfaceAccess*>(status);
        if (!access) throw CBaseException(here, ErrorInvalidArgument);

        // Started without the lock, because the wait for the thread dispatches messages. Terminate
        // leaves the thread running, so after it a new Initialize finds it ready.
        if (!m_events.Start(this)) throw CBaseException(here, ErrorCreateThread);
        m_waiter.Enable(true);
        const CAutoLock lock(m_section);
        m_status = status;
        m_access = access;
        // Set last, as IsInitialized reads it without the lock: once it is true, both pointers are
        // in place.
        m_initialized = true;
    };
    Convert(here, run);
}

void CCommunicationProvider::Terminate()
{
    {
        const CAutoLock lock(m_section);
        // The exchange lets one caller through; a second one returns at once. From here on
        // CheckRequest turns new requests away.
        if (!m_initialized.exchange(false)) return;
    }
    // Needs m_status and m_access, so these are cleared only afterwards.
    const auto abort = [&] { AbortConnection(); };
    Guard("CCommunicationProvider::Terminate", abort, GetInstanceText());
    m_waiter.Enable(false);
    ClearPendingRequests();
    {
        const CAutoLock lock(m_section);
        m_status = nullptr;
        m_access = nullptr;
    }
    EndOptimizedAccess();
}

void CCommunicationProvider::AbortConnection()
{
    _bstr_t reference;
    {
        const CAutoLock lock(m_section);
        reference = m_communicationReference;
        // Whoever waits gets a failed answer. Without a reference, as during a connect, the
        // requests are just dropped by the next line.
        if (reference.length()) FailPendingRequests();
        m_pendingRequests.clear();  // the answer to a running connect would open the connection again
    }
    // Sent without the lock, since the parent may call back before it returns.
    if (reference.length())
        SendAbort(FillRequestForm(L"<?xml version='1.0' ?><FDT>\t<Abort communicationReference='$' /></FDT>",
                                  {reference}));

    // Only from this state can the frame take its communication back, so a running connect ends here too.
    const CAutoLock lock(m_section);
    if (reference.length() || m_state == ConnectionState::Connecting) SetStateCommunicationSet();
}

void CCommunicationProvider::SendAbort(const _bstr_t& request) const
{
    // Without a parent nothing is sent and nothing reported; the parent's result is not looked at
    // either.
    if (const IFdtCommunicationPtr parent = GetParentCommunication()) parent->Abort(request);
}

bool CCommunicationProvider::IsInitialized() const
{
    return m_initialized;
}

bool CCommunicationProvider::IsConnected() const
{
    // Copied once, because Terminate may clear the field between the test and the call.
    const IDTMStatus* const status = m_status;
    return m_initialized && status && status->GetState() == DtmState::Online;
}

ConnectionState CCommunicationProvider::GetConnectionState() const
{
    return m_state;
}

_bstr_t CCommunicationProvider::GetCommunicationReference() const
{
    // EndConnection clears the reference under m_section and this lock together. This one is not
    // held while the DTM's state changes, so a reader here need not wait for the frame.
    const CAutoLock lock(m_parentSection);
    return m_communicationReference;
}

SchemaVersion CCommunicationProvider::GetParentVersion() const
{
    const CAutoLock lock(m_parentSection);
    return m_parentVersion;
}

_bstr_t CCommunicationProvider::GetInstanceText() const
{
    const IDTMStatus* const status = m_status;
    return status ? status->GetInstanceText() : _bstr_t();
}

bool CCommunicationProvider::ObtainOwnership(DWORD milliseconds)
{
    return m_ownership.Wait(milliseconds);
}

void CCommunicationProvider::ReleaseOwnership()
{
    m_ownership.Release();
}

void CCommunicationProvider::BeginOptimizedAccess()
{
    // Gives up what this thread kept before, or what an ended thread left behind.
    EndOptimizedAccess();

    // Fetched before the lock, for it may call the parent's thread.
    const IFdtCommunicationPtr parent = GetParentCommunication();
    const CAutoLock lock(m_section);
    if (m_keptParent || !parent) return;  // another thread still uses its own, or there is none

    m_keptParent = parent;
    // The handle is opened for waiting only, which is enough for EndOptimizedAccess to ask whether
    // the thread has ended.
    m_keptFor.Attach(OpenThread(SYNCHRONIZE, FALSE, GetCurrentThreadId()), GetCurrentThreadId());
}

void CCommunicationProvider::EndOptimizedAccess()
{
    IFdtCommunicationPtr parent;  // released after the lock
    const CAutoLock lock(m_section);
    if (!m_keptParent) return;
    const bool isOurs = m_keptFor.GetId() == GetCurrentThreadId();
    // Another thread's interface is released only once that thread has ended; a waiting time of 0
    // asks without blocking.
    if (!isOurs && WaitForSingleObject(m_keptFor.GetHandle(), 0) != WAIT_OBJECT_0)
        return;  // its thread still runs

    // Moves the reference out of the field without counting, so the release itself happens when
    // the local pointer goes.
    parent.Attach(m_keptParent.Detach());
    m_keptFor.Close();
}

IFdtCommunicationPtr CCommunicationProvider::GetParentCommunication() const
{
    IFdtInterfaceAccess* access;
    {
        const CAutoLock lock(m_section);
        // An interface pointer belongs to the apartment that fetched it, so other threads do not
        // get the kept one and ask the access for their own.
        if (m_keptParent && m_keptFor.GetId() == GetCurrentThreadId()) return m_keptParent;
        access = m_access;
    }
    return access ? access->GetCommunication() : nullptr;
}

// Called with the lock held. The parent's interface was fetched before: that may call the parent's thread.
void CCommunicationProvider::CheckRequest(const CLocation& here, FdtCondition condition,
                                          IFdtCommunication* parent) const
{
    if (!m_initialized) throw CBaseException(here, ErrorNotInitialized);
    // Not null here: Initialize sets the pointer before m_initialized, and Terminate takes
    // m_initialized back before it clears the pointer, each under this lock.
    m_status.load()->VerifyCondition(condition);

    const bool isConnected = m_communicationReference.length() != 0;
    // Abort and the question for protocols go with or without a connection, a connect needs that
    // there is none, and the rest need an open one.
    switch (condition)
    {
    case FdtCondition::Abort:
    case FdtCondition::GetSupportedProtocols:
        break;
    case FdtCondition::ConnectRequest:
        if (isConnected) throw CBaseException(here, ErrorAlreadyConnected);
        break;
    default:
        if (!isConnected) throw CBaseException(here, ErrorInvalidCommunicationReference);
    }
    // Tested last, so a transaction with neither connection nor parent reports the missing
    // connection.
    if (!parent) throw CBaseException(here, ErrorInvalidCommunicationPointer);
}

void CCommunicationProvider::Abort(const _bstr_t& request)
{
    const IFdtCommunicationPtr parent = GetParentCommunication();
    {
        const CAutoLock lock(m_section);
        CheckRequest("CCommunicationProvider::Abort", FdtCondition::Abort, parent);
        // Ends the waits before the parent is called, so nobody waits for answers that an aborted
        // connection will not bring.
        FailPendingRequests();
    }
    parent->Abort(request);  // whatever it says, the connection is over

    const CAutoLock lock(m_section);
    SetStateCommunicationSet();
}

void CCommunicationProvider::ConnectRequest(const _bstr_t& invokeId, const _bstr_t& protocolId,
                                            const _bstr_t& request)
{
    const CLocation here("CCommunicationProvider::ConnectRequest");
    SendRequest(here, FdtCondition::ConnectRequest,
                CPendingRequest(PendingRequestKind::Connect, invokeId, request),
                [&](IFdtCommunication& parent, VARIANT_BOOL* accepted)
                {
                    // Fetched on the calling thread, for which the interface table gives a fitting
                    // pointer. If there is none, the exception passes through SendRequest, which
                    // takes the request back.
                    const IFdtCommunicationEventsPtr events = m_events.GetInterface();
                    if (!events) throw CBaseException(here, ErrorCreateThread);
                    return parent.ConnectRequest(events, invokeId, protocolId, request, accepted);
                });
}

void CCommunicationProvider::DisconnectRequest(const _bstr_t& invokeId, const _bstr_t& request)
{
    SendRequest("CCommunicationProvider::DisconnectRequest", FdtCondition::DisconnectRequest,
                CPendingRequest(PendingRequestKind::Disconnect, invokeId, request),
                [&](IFdtCommunication& parent, VARIANT_BOOL* accepted)
                { return parent.DisconnectRequest(invokeId, request, accepted); });
}

void CCommunicationProvider::TransactionRequest(const _bstr_t& invokeId, const _bstr_t& request)
{
    SendRequest("CCommunicationProvider::TransactionRequest", FdtCondition::TransactionRequest,
                CPendingRequest(PendingRequestKind::Transaction, invokeId, request),
                [&](IFdtCommunication& parent, VARIANT_BOOL* accepted)
                { return parent.TransactionRequest(invokeId, request, accepted); });
}

// The common path of connect, disconnect and transaction. The call gets the parent and the flag
// for its consent; whether it throws, fails or is denied, the request is undone in the same way
// and the exception goes on to the caller.
template <class Call>
void CCommunicationProvider::SendRequest(const CLocation& here, FdtCondition condition,
                                         const CPendingRequest& request, Call&& call)
{
    const IFdtCommunicationPtr parent = GetParentCommunication();
    {
        const CAutoLock lock(m_section);
        CheckRequest(here, condition, parent);
        // Stands outside the try block: if the DTM objects to the change with an exception, the
        // request is not yet listed and m_state is still the old one.
        if (request.GetKind() == PendingRequestKind::Connect) SetStateGoingOnline();
        if (request.GetKind() == PendingRequestKind::Disconnect) SetStateGoingOffline();
        // Listed before it is sent, as the answer may arrive on the event thread before the
        // parent's call returns.
        m_pendingRequests.push_back(request);
    }
    try
    {
        VARIANT_BOOL accepted = VARIANT_FALSE;
        const HRESULT result = call(*parent, &accepted);
        CheckAccepted(here, result, accepted);
    }
    catch (...)
    {
        const CAutoLock lock(m_section);
        // Usually puts the state back by itself. For a refused connect m_state goes from
        // Connecting to NotConnected, and the next line makes it Failed with a text for the
        // observers. For a refused disconnect it is already Connected again, so the last test
        // changes nothing.
        CancelPendingRequest(request.GetInvokeId());
        if (request.GetKind() == PendingRequestKind::Connect) ClearCommunicationReference({});
        if (request.GetKind() == PendingRequestKind::Disconnect && m_state == ConnectionState::Disconnecting)
            SetStateOnline();
        throw;
    }
}

_bstr_t CCommunicationProvider::GetSupportedProtocols()
{
    const CLocation here("CCommunicationProvider::GetSupportedProtocols");
    const IFdtCommunicationPtr parent = GetParentCommunication();
    {
        const CAutoLock lock(m_section);
        CheckRequest(here, FdtCondition::GetSupportedProtocols, parent);
    }
    _bstr_t protocols;
    const HRESULT result = parent->GetSupportedProtocols(protocols.GetAddress());
    // This operation has no flag for consent, so only its result counts.
    CheckAccepted(here, result, VARIANT_TRUE);
    return protocols;
}

void CCommunicationProvider::SequenceBegin(const _bstr_t& request)
{
    SendSequence("CCommunicationProvider::SequenceBegin", FdtCondition::SequenceBegin,
                 &IFdtCommunication::SequenceBegin, request);
}

void CCommunicationProvider::SequenceStart(const _bstr_t& request)
{
    SendSequence("CCommunicationProvider::SequenceStart", FdtCondition::SequenceStart,
                 &IFdtCommunication::SequenceStart, request);
}

void CCommunicationProvider::SequenceEnd(const _bstr_t& request)
{
    SendSequence("CCommunicationProvider::SequenceEnd", FdtCondition::SequenceEnd,
                 &IFdtCommunication::SequenceEnd, request);
}

// Begin, start and end differ only in the method called on the parent. No request is listed for
// them, so their outcome is the result and the flag of the call itself.
template <class Operation>
void CCommunicationProvider::SendSequence(const CLocation& here, FdtCondition condition, Operation operation,
                                          const _bstr_t& request)
{
    const IFdtCommunicationPtr parent = GetParentCommunication();
    {
        const CAutoLock lock(m_section);
        CheckRequest(here, condition, parent);
    }
    VARIANT_BOOL accepted = VARIANT_FALSE;
    const HRESULT result = (parent->*operation)(request, &accepted);
    CheckAccepted(here, result, accepted);
}

WaitResult CCommunicationProvider::WaitForResponse(const _bstr_t& invokeId, CPendingRequest& answer,
                                                   DWORD milliseconds)
{
    answer = CPendingRequest();
    answer.SetInvokeId(invokeId);
    const WaitResult result = m_waiter.Wait(answer, milliseconds);
    // Without an invoke id there is no single request that could be cancelled.
    if (result == WaitResult::Answered || !invokeId.length()) return result;

    const CAutoLock lock(m_section);  // no answer is being handled now
    // An answer that came after the wait ran out but before the lock was taken still counts; the
    // cancelling below would drop it.
    if (m_waiter.TakeEarlyResponse(answer)) return WaitResult::Answered;

    // Also sets the state back: after a connect without an answer to communication set, after a
    // disconnect to online.
    CancelPendingRequest(invokeId);
    return result;
}

void CCommunicationProvider::ClearPendingRequests()
{
    const CAutoLock lock(m_section);
    // List and waiter are emptied under one lock, so FailPendingRequests cannot move a request
    // from one to the other in between.
    m_pendingRequests.clear();
    m_waiter.Clear();
}

// The operations below are called with the lock held.

void CCommunicationProvider::SetState(DtmState state, const _bstr_t& text)
{
    // Null before Initialize and after Terminate; then there is no DTM to tell.
    if (IDTMStatus* const status = m_status) status->SetState(state, false, text);
}

void CCommunicationProvider::SetStateGoingOnline()
{
    // The DTM goes first here: if it throws, m_state keeps its value.
    SetState(DtmState::GoingOnline);
    m_state = ConnectionState::Connecting;
}

void CCommunicationProvider::SetStateGoingOffline()
{
    SetState(DtmState::GoingOffline);
    m_state = ConnectionState::Disconnecting;
}

// From here on our own fields go first: the DTM's change calls the frame, and the next event may come in the
// middle of it.
void CCommunicationProvider::SetStateOnline()
{
    m_state = ConnectionState::Connected;
    SetState(DtmState::Online);
}

void CCommunicationProvider::SetStateCommunicationSet()
{
    EndConnection(ConnectionState::NotConnected, {});
}

void CCommunicationProvider::SetStateAborted()
{
    // Ends in ConnectionState::Failed like other failures; only the text names the abort.
    ClearCommunicationReference(DescribeError(CommunicationErrorAbort));
}

// The connection has failed; the text tells the DTM's observers why.
void CCommunicationProvider::ClearCommunicationReference(const _bstr_t& text)
{
    // An empty text, as SendRequest passes it, becomes the general error for a missing connection.
    EndConnection(ConnectionState::Failed,
                  text.length() ? text : DescribeError(CommunicationErrorNoConnection));
}

void CCommunicationProvider::EndConnection(ConnectionState state, const _bstr_t& text)
{
    m_state = state;
    {
        // Held just for this assignment and released before SetState calls out, so readers of the
        // reference are not kept waiting.
        const CAutoLock lock(m_parentSection);
        m_communicationReference = _bstr_t();
    }
    // The frame may have taken its communication back already, from inside the event of an earlier change.
    const IDTMStatus* const status = m_status;
    if (status && status->GetState() != DtmState::Configured) SetState(DtmState::CommunicationSet, text);
}

_bstr_t CCommunicationProvider::DescribeError(FdtCommunicationError error) const
{
    return BuildCommunicationErrorXml(error, GetInstanceText(), {}, {}, L"x-schema:FDTDataTypesSchema.xml");
}

std::optional<CPendingRequest> CCommunicationProvider::TakePendingRequest(const _bstr_t& invokeId)
{
    // Gives the first request with this id, or nothing when it was already taken.
    const auto found = std::ranges::find(m_pendingRequests, invokeId, &CPendingRequest::GetInvokeId);
    if (found == m_pendingRequests.end()) return {};

    // Copied first, because erasing makes the iterator invalid.
    const CPendingRequest request = *found;
    m_pendingRequests.erase(found);
    return request;
}

// The answer, should it have come or still come, is dropped.
void CCommunicationProvider::CancelPendingRequest(const _bstr_t& invokeId)
{
    m_waiter.DiscardEarlyResponse(invokeId);
    const std::optional<CPendingRequest> request = TakePendingRequest(invokeId);
    // Already answered or failed: the state then belongs to whoever took the request, and is left
    // alone.
    if (!request || !m_status) return;

    // The state is put back only if the DTM is still on the way that this request began. A
    // cancelled transaction changes no state.
    const DtmState state = m_status.load()->GetState();
    if (request->GetKind() == PendingRequestKind::Connect && state == DtmState::GoingOnline)
        SetStateCommunicationSet();
    if (request->GetKind() == PendingRequestKind::Disconnect && state == DtmState::GoingOffline)
        SetStateOnline();
}

void CCommunicationProvider::FailPendingRequests()
{
    // The member is emptied before the first request is completed, so nothing that this sets off
    // can find the requests again or disturb the loop.
    for (CPendingRequest& request : std::exchange(m_pendingRequests, {}))
    {
        request.SetFailed();
        // Hands the failed request over as an answer, so that its waiter need not run out its
        // time.
        m_waiter.Complete(request);
    }
}
