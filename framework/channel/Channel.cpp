/*
 * A COM channel that checks with its owner's status whether a call is allowed now, then passes it
 * with the channel's cookie to the communication handler given at creation. Most entry points go
 * through Run or its variants in the header, which catch what the work throws and prepare the
 * output. The owner is held weakly and locked only for the length of a call, so helpers that need
 * it rely on running inside Run.
 */
#include "framework/channel/Channel.h"

#include "framework/FF/DTMStatus.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/Path.h"
#include "framework/foundation/ProcessObjects.h"

// The object, and the calls that go to the communication handler.

namespace
{
using Handler = IChannelCommunicationHandler;

// A document without content, the same for each request.
constexpr wchar_t FailSafeData[] = L"<?xml version='1.0'?><FDT xmlns='x-schema:FDTFailSafeDataSchema.xml' "
                                   L"xmlns:fdt='x-schema:FDTDataTypesSchema.xml' />";

// An interface that a channel answers only with one of these flags.
struct OptionalInterface
{
    const IID& id;
    DWORD flags;
};

// One common bit is enough. Flags of 2 give IFdtCommunication and IFdtFunctionBlockData but no
// sub-topology or scan interface; 1 gives all five; 4 alone gives none of them.
constexpr OptionalInterface OptionalInterfaces[] = {
    {__uuidof(IFdtCommunication),       ChannelWithSubTopology | ChannelWithCommunication},
    {__uuidof(IFdtFunctionBlockData),   ChannelWithSubTopology | ChannelWithCommunication},
    {__uuidof(IFdtChannelSubTopology),  ChannelWithSubTopology                           },
    {__uuidof(IFdtChannelSubTopology2), ChannelWithSubTopology                           },
    {__uuidof(IFdtChannelScan),         ChannelWithSubTopology                           },
};
}  // namespace

IFdtChannelPtr CChannel::Create(DWORD flags, std::weak_ptr<IChannelOwner> owner,
                                IChannelCommunicationHandler* communication,
                                IChannelSubTopologyHandler* subTopology, DWORD cookie)
{
    const auto create = [&]
    {
        CChannel* const channel = new CChannel;
        channel->Init(flags, std::move(owner), communication, subTopology, cookie);
        // False means no AddRef: the pointer takes over the reference the new object starts with,
        // and one more would keep the channel alive for good.
        return IFdtChannelPtr(channel, false);
    };
    return GuardResult("CChannel::Create", IFdtChannelPtr(), create);
}

// Loading a template may throw; as the constructor runs inside the guarded part of Create, the
// caller then gets a null pointer.
CChannel::CChannel() : m_parameters(LoadBasicParameterTemplate()), m_protocols(LoadProtocolsTemplate()) {}

void CChannel::Init(DWORD flags, std::weak_ptr<IChannelOwner> owner,
                    IChannelCommunicationHandler* communication, IChannelSubTopologyHandler* subTopology,
                    DWORD cookie)
{
    // Must run before the pointer is handed out, and the flags should stay fixed afterwards: COM
    // expects an object to give the same answer for an interface throughout its life.
    m_flags = flags;
    m_owner = std::move(owner);
    m_communication = communication;
    m_subTopology = subTopology;
    m_cookie = cookie;
}

void* CChannel::FindInterface(REFIID id)
{
    // Only refuses; an interface that is not in the table, or whose flag is set, is left to the
    // base class.
    for (const OptionalInterface& row : OptionalInterfaces)
        if (id == row.id && !(m_flags & row.flags)) return nullptr;
    return CComObject::FindInterface(id);
}

IChannelOwner& CChannel::GetOwner() const
{
    // The shared_ptr made here ends with the statement. The reference stays valid because Run
    // holds another one during the work, and Run has already thrown if the owner is gone.
    return *m_owner.lock();
}

_bstr_t CChannel::GetLogContext() const
{
    // Run asks for the context even when the owner has been released, so unlike GetOwner this must
    // cope with null.
    const std::shared_ptr<IChannelOwner> owner = m_owner.lock();
    return owner ? owner->GetStatus().GetInstanceText() : _bstr_t();
}

void CChannel::VerifyCondition(FdtCondition condition) const
{
    GetOwner().GetStatus().VerifyCondition(condition);
}

IChannelCommunicationHandler& CChannel::GetCommunicationHandler(const CLocation& here) const
{
    // The exception ends in the guard of Run, so a channel without a handler answers S_OK and
    // leaves the flag false.
    if (!m_communication) throw CBaseException(here, ErrorNotInitialized);
    return *m_communication;
}

void CChannel::LogWarning(const CLocation& here, const _bstr_t& message, const _bstr_t& details) const
{
    GetLogger().Log(LOG_LEVEL_WARNING, GetLogContext(), here, message, details);
}

STDMETHODIMP CChannel::GetChannelFlags(long* flags)
{
    // Needs no owner and so skips Run: the flags can still be read after the DTM has been
    // released.
    if (!flags) return E_POINTER;
    *flags = static_cast<long>(m_flags);
    return S_OK;
}

STDMETHODIMP CChannel::GetChannelId(BSTR* id)
{
    return RunWithText("CChannel::GetChannelId", id, [&] { return m_id; });
}

STDMETHODIMP CChannel::GetChannelPath(BSTR* path)
{
    const auto get = [&]
    {
        VerifyCondition(FdtCondition::FdtChannel);
        return CombineUrl(GetOwner().GetStatus().GetSystemTag(), m_id);
    };
    return RunWithText("CChannel::GetChannelPath", path, get);
}

STDMETHODIMP CChannel::Abort(BSTR communicationReference)
{
    const CLocation here = "CChannel::Abort";
    const auto abort = [&]
    {
        // There is no flag to return, so the caller cannot tell from the result that an abort was
        // refused.
        VerifyCondition(FdtCondition::Abort);
        GetCommunicationHandler(here).Abort(communicationReference, m_cookie);
    };
    return Run(here, abort);
}

STDMETHODIMP CChannel::ConnectRequest(IFdtCommunicationEvents* events, BSTR invokeId, BSTR protocolId,
                                      BSTR document, VARIANT_BOOL* accepted)
{
    const CLocation here = "CChannel::ConnectRequest";
    const auto connect = [&]
    {
        // Written out instead of using Forward because of the protocol check in the middle. The
        // order decides which error is logged: without a handler it is ErrorNotInitialized,
        // whatever the protocol.
        VerifyCondition(FdtCondition::ConnectRequest);
        Handler& handler = GetCommunicationHandler(here);
        if (!IsProtocolSupported(protocolId))
            throw CBaseException(here, ErrorProtocolNotSupported, protocolId);
        handler.ConnectRequest(events, invokeId, protocolId, document, accepted, m_cookie);
    };
    return RunWithFlag(here, accepted, connect);
}

STDMETHODIMP CChannel::DisconnectRequest(BSTR invokeId, BSTR document, VARIANT_BOOL* accepted)
{
    // Forward appends the flag and the cookie, so the handler receives invokeId, document,
    // accepted, m_cookie in this order. A new operation must have a matching signature.
    return Forward("CChannel::DisconnectRequest", FdtCondition::DisconnectRequest, accepted,
                   &Handler::DisconnectRequest, invokeId, document);
}

STDMETHODIMP CChannel::TransactionRequest(BSTR invokeId, BSTR document, VARIANT_BOOL* accepted)
{
    return Forward("CChannel::TransactionRequest", FdtCondition::TransactionRequest, accepted,
                   &Handler::TransactionRequest, invokeId, document);
}

STDMETHODIMP CChannel::GetSupportedProtocols(BSTR* protocols)
{
    const auto get = [&]
    {
        VerifyCondition(FdtCondition::GetSupportedProtocols);
        // GetAddress lets the _bstr_t own the string that the call allocates; RunWithText then
        // gives the caller a copy.
        _bstr_t text;
        GetSupportedProtocolsXML(text.GetAddress());
        return text;
    };
    return RunWithText("CChannel::GetSupportedProtocols", protocols, get);
}

STDMETHODIMP CChannel::SequenceBegin(BSTR document, VARIANT_BOOL* accepted)
{
    // The channel itself keeps no record of the sequence. Whether this step may come now is up to
    // the condition and the handler.
    return Forward("CChannel::SequenceBegin", FdtCondition::SequenceBegin, accepted, &Handler::SequenceBegin,
                   document);
}

STDMETHODIMP CChannel::SequenceStart(BSTR document, VARIANT_BOOL* accepted)
{
    return Forward("CChannel::SequenceStart", FdtCondition::SequenceStart, accepted, &Handler::SequenceStart,
                   document);
}

STDMETHODIMP CChannel::SequenceEnd(BSTR document, VARIANT_BOOL* accepted)
{
    return Forward("CChannel::SequenceEnd", FdtCondition::SequenceEnd, accepted, &Handler::SequenceEnd,
                   document);
}

STDMETHODIMP CChannel::FunctionBlockDataRequest(BSTR, VARIANT_BOOL* accepted)
{
    // No handler is called: the condition is checked, and the flag keeps the false that
    // RunWithFlag gave it.
    return RunWithFlag("", accepted, [&] { VerifyCondition(FdtCondition::FdtFunctionBlockData); });
}

STDMETHODIMP CChannel::GetFailSafeData(BSTR, BSTR* document)
{
    if (!document) return E_POINTER;
    *document = nullptr;
    // Uses Run and not RunWithText, so after a refusal the result is a null BSTR, which COM treats
    // as an empty text. Otherwise the caller owns the copy and must free it.
    const auto get = [&]
    {
        VerifyCondition(FdtCondition::FdtFunctionBlockData);
        *document = _bstr_t(FailSafeData).copy();
    };
    return Run("", get);
}

STDMETHODIMP CChannel::ScanRequest(BSTR input, VARIANT_BOOL* accepted)
{
    // The overload with one input serves the sub-topology interface, the one with two serves
    // IFdtChannelScan. Each has its own condition and handler operation, so they must not be
    // merged.
    return Forward("CChannel::ScanRequest", FdtCondition::SubTopologyScanRequest, accepted,
                   &Handler::SubTopologyScanRequest, input);
}

STDMETHODIMP CChannel::ScanRequest(BSTR input1, BSTR input2, VARIANT_BOOL* accepted)
{
    return Forward("CChannel::ScanRequest", FdtCondition::ChannelScanRequest, accepted,
                   &Handler::ChannelScanRequest, input1, input2);
}

STDMETHODIMP CChannel::CancelAction(BSTR input, VARIANT_BOOL* accepted)
{
    // Tells the handler which action to cancel through the input alone; the channel does not
    // remember running scans.
    return Forward("CChannel::CancelAction", FdtCondition::ChannelScanCancelAction, accepted,
                   &Handler::CancelAction, input);
}
