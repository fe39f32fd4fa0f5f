#include "framework/FF/FFH1AccessSynchron.h"

#include <concepts>

#include "framework/FF/CommunicationProvider.h"
#include "framework/FF/FFH1XMLBuilder.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"

namespace
{
void ReadReply(const CFFH1XMLExtractor& answer, CSmReplyPhysicalDevice& reply)
{
    reply.SetDevId(answer.GetDevId());
}

template <std::derived_from<CSmReplyVFD> Reply>
void ReadReply(const CFFH1XMLExtractor& answer, Reply& reply)
{
    reply.SetVfdRef(answer.GetVfdRef());
    reply.SetVersionOd(answer.GetVersionOd());
    if constexpr (std::same_as<Reply, CSmReplyFB>) reply.SetIndex(answer.GetIndex());
    reply.GetIndexList() = answer.GetIndexList();
    if (answer.HasMoreVCRL()) reply.SetMoreVCRL(answer.GetMoreVCRL());
}
}  // namespace

void CFFH1AccessSynchron::Trace(const CLocation& here, const wchar_t* message, const wchar_t* details)
{
    if (GetLogger().IsLogged(LOG_LEVEL_TRACE)) GetLogger().Log(LOG_LEVEL_TRACE, {}, here, message, details);
}

void CFFH1AccessSynchron::SetTimeouts(DWORD connect, DWORD transaction, DWORD disconnect)
{
    m_connectTimeout = connect;
    m_transactionTimeout = transaction;
    m_disconnectTimeout = disconnect;
}

void CFFH1AccessSynchron::SetDeviceNodeId(DWORD nodeId)
{
    const CLocation here("CFFH1AccessSynchron::SetDeviceNodeId");
    const _bstr_t number = CConversions::ulong_to_bstr(nodeId);
    if (nodeId < 16 || nodeId > 255)
        throw CBaseException(here, ErrorInvalidArgument, L"Invalid nDeviceNodeId: " + number);

    m_deviceNodeId = static_cast<WORD>(nodeId);
    Trace(here, L"nDeviceNodeId is " + number);
}

void CFFH1AccessSynchron::SetPhysicalDeviceTag(const _bstr_t& tag)
{
    CAutoLock lock(m_identitySection);
    m_physicalDeviceTag = tag;
    lock.Unlock();
    Trace("CFFH1AccessSynchron::SetPhysicalDeviceTag", L"PDTag is " + tag);
}

_bstr_t CFFH1AccessSynchron::GetPhysicalDeviceTag() const
{
    const CAutoLock lock(m_identitySection);
    return m_physicalDeviceTag;
}

_bstr_t CFFH1AccessSynchron::GetDeviceId() const
{
    const CAutoLock lock(m_identitySection);
    return m_deviceId;
}

void CFFH1AccessSynchron::SetVfdKind(const _bstr_t& vfdTag, VfdKind kind)
{
    m_vfdKinds[vfdTag] = kind;
}

VfdKind CFFH1AccessSynchron::GetVfdKind(const _bstr_t& vfdTag) const
{
    const auto found = m_vfdKinds.find(vfdTag);
    return found == m_vfdKinds.end() ? VfdKind::Unknown : found->second;
}

CCommunicationProvider& CFFH1AccessSynchron::GetProvider(const CLocation& here) const
{
    if (!m_provider) throw CBaseException(here, ErrorNotInitialized);
    return *m_provider;
}

_bstr_t CFFH1AccessSynchron::GetCommunicationReference() const
{
    return GetProvider("CFFH1AccessSynchron::GetCommunicationReference").GetCommunicationReference();
}

bool CFFH1AccessSynchron::ObtainOwnership(DWORD milliseconds)
{
    return GetProvider("CFFH1AccessSynchron::ObtainOwnership").ObtainOwnership(milliseconds);
}

void CFFH1AccessSynchron::ReleaseOwnership()
{
    GetProvider("CFFH1AccessSynchron::ReleaseOwnership").ReleaseOwnership();
}

bool CFFH1AccessSynchron::IsConnected() const
{
    return GetProvider("CFFH1AccessSynchron::IsConnected").IsConnected();
}

void CFFH1AccessSynchron::Connect(const SchemaVersion&)
{
    const CLocation here("CFFH1AccessSynchron::Connect");
    const auto run = [&]
    {
        CCommunicationProvider& provider = GetProvider(here);
        provider.ClearPendingRequests();
        const _bstr_t answer =
            SendRequest(PendingRequestKind::Connect, CFFH1XMLBuilder::BuildConnectRequest());
        const bool isConnected = provider.GetCommunicationReference().length() &&
                                 provider.GetConnectionState() == ConnectionState::Connected;
        if (isConnected) ForgetDevice();
        ValidateResponseXML(answer);
        if (!isConnected)
            throw CBaseException(here, ErrorNoConnection, L"CommunicationProvider is not connected.");
    };
    Convert(here, run);
}

// What belonged to the former connection: perhaps another device answers now.
void CFFH1AccessSynchron::ForgetDevice()
{
    RemoveAllFmsConnections(false);
    const CAutoLock lock(m_identitySection);
    m_physicalDeviceTag = _bstr_t();
    m_deviceId = _bstr_t();
}

void CFFH1AccessSynchron::Disconnect()
{
    const CLocation here("CFFH1AccessSynchron::Disconnect");
    const auto run = [&]
    {
        GetProvider(here);
        RemoveAllFmsConnections(true);
        ValidateResponseXML(
            SendRequest(PendingRequestKind::Disconnect,
                        CFFH1XMLBuilder::BuildDisconnectRequest(GetCommunicationReference())));
    };
    Convert(here, run);
}

void CFFH1AccessSynchron::Abort()
{
    const CLocation here("CFFH1AccessSynchron::Abort");
    const auto run = [&]
    {
        GetProvider(here).Abort(CFFH1XMLBuilder::BuildAbortRequest(GetCommunicationReference()));
        RemoveAllFmsConnections(false);
    };
    Guard(here, run);
}

void CFFH1AccessSynchron::CountFailures(DWORD count)
{
    constexpr DWORD MostFailures = 2;
    m_failures += count;
    if (m_failures < MostFailures) return;
    Abort();
    m_failures -= MostFailures;
}

_bstr_t CFFH1AccessSynchron::SendRequest(PendingRequestKind kind, const _bstr_t& document,
                                         CFmsServiceError* write)
{
    const CLocation here("CFFH1AccessSynchron::SendRequest");
    CCommunicationProvider& provider = GetProvider(here);
    const _bstr_t invokeId = m_idGenerator.GetUuid();
    DWORD timeout = m_transactionTimeout;
    switch (kind)
    {
    case PendingRequestKind::Connect:
        timeout = m_connectTimeout;
        provider.ConnectRequest(invokeId, L"036D1691-387B-11D4-86E1-00E0987270B9", document);
        break;
    case PendingRequestKind::Disconnect:
        timeout = m_disconnectTimeout;
        provider.DisconnectRequest(invokeId, document);
        break;
    default:
        provider.TransactionRequest(invokeId, document);
    }
    if (write) write->SetSent();

    CPendingRequest answer;
    const WaitResult result = provider.WaitForResponse(invokeId, answer, timeout);
    m_isSilent = result != WaitResult::Answered || answer.IsFailed();
    if (m_isSilent)
        throw CBaseException(here, ErrorNoResponse, CConversions::long_to_bstr(static_cast<long>(result)));
    return answer.GetResponse();
}

void CFFH1AccessSynchron::ValidateResponseXML(const _bstr_t& answer)
{
    const CLocation here("CFFH1AccessSynchron::ValidateResponseXML");
    const auto run = [&]
    {
        m_answer.LoadXML(answer);
        m_isSilent = m_answer.Contains(L"//fdt:CommunicationError");
        if (m_isSilent) throw CBaseException(here, ErrorFdtCommunication, answer);
    };
    Convert(here, run);
}

bool CFFH1AccessSynchron::IsSmStandardResponse(CSmStandardResponse& error) const
{
    if (!m_answer.Contains(L"//SmStandardResponse")) return false;

    error.SetCommunicationReference(m_answer.GetCommunicationReference());
    error.SetResult(m_answer.GetReasonCode());
    error.SetServiceId(m_answer.GetSmServiceId());
    return true;
}

bool CFFH1AccessSynchron::RunSmService(const _bstr_t& request, CSmStandardResponse& error)
{
    ValidateResponseXML(SendRequest(PendingRequestKind::Transaction, request));
    return !IsSmStandardResponse(error);
}

_bstr_t CFFH1AccessSynchron::RequestRaw(const CLocation& here, const std::function<_bstr_t()>& buildRequest)
{
    return GuardResult(here, _bstr_t(),
                       [&] { return SendRequest(PendingRequestKind::Transaction, buildRequest()); });
}

_bstr_t CFFH1AccessSynchron::BuildIdentifyRequest() const
{
    return CFFH1XMLBuilder::BuildSmIdentifyRequest(GetCommunicationReference(), GetDataLinkAddress());
}

template <class Query>
_bstr_t CFFH1AccessSynchron::BuildFindTagQuery(const Query& query) const
{
    return CFFH1XMLBuilder::BuildSmFindTagQuery(GetCommunicationReference(), GetDataLinkAddress(), query);
}

bool CFFH1AccessSynchron::SMIdentify(CSmIdentifyResponse& response, CSmStandardResponse& error)
{
    const auto run = [&]
    {
        if (!RunSmService(BuildIdentifyRequest(), error)) return false;
        response.SetCommunicationReference(m_answer.GetCommunicationReference());
        response.GetEntries() = m_answer.GetSmIdentifyResponseEntries();
        return true;
    };
    return Convert("CFFH1AccessSynchron::SMIdentify", run);
}

bool CFFH1AccessSynchron::SMFindTag(const CSmQueryPhysicalDevice& query, CSmReplyPhysicalDevice& reply,
                                    CSmStandardResponse& error)
{
    return FindTag(query, reply, error);
}

bool CFFH1AccessSynchron::SMFindTag(const CSmQueryVFD& query, CSmReplyVFD& reply, CSmStandardResponse& error)
{
    return FindTag(query, reply, error);
}

bool CFFH1AccessSynchron::SMFindTag(const CSmQueryFB& query, CSmReplyFB& reply, CSmStandardResponse& error)
{
    return FindTag(query, reply, error);
}

template <class Query, class Reply>
bool CFFH1AccessSynchron::FindTag(const Query& query, Reply& reply, CSmStandardResponse& error)
{
    const auto run = [&]
    {
        if (!RunSmService(BuildFindTagQuery(query), error)) return false;
        ReadReply(m_answer, reply);
        return true;
    };
    return Convert("CFFH1AccessSynchron::SMFindTag", run);
}

_bstr_t CFFH1AccessSynchron::SMIdentifyRaw()
{
    return RequestRaw("CFFH1AccessSynchron::SMIdentifyRaw", [&] { return BuildIdentifyRequest(); });
}

_bstr_t CFFH1AccessSynchron::SMFindTagRaw(const CSmQueryPhysicalDevice& query)
{
    return RequestRaw("CFFH1AccessSynchron::SMFindTagRaw", [&] { return BuildFindTagQuery(query); });
}

_bstr_t CFFH1AccessSynchron::SMFindTagRaw(const CSmQueryVFD& query)
{
    return RequestRaw("CFFH1AccessSynchron::SMFindTagRaw", [&] { return BuildFindTagQuery(query); });
}

_bstr_t CFFH1AccessSynchron::SMFindTagRaw(const CSmQueryFB& query)
{
    return RequestRaw("CFFH1AccessSynchron::SMFindTagRaw", [&] { return BuildFindTagQuery(query); });
}
