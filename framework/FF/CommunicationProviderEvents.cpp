// What the parent's answers and aborts do to the provider. They arrive on its event thread.

#include "framework/FF/CommunicationProvider.h"
#include "framework/FF/FFH1XMLBuilder.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/OwnPrefixes.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
SchemaVersion ReadParentVersion(const _bstr_t& connectInformation)
{
    const IXMLDOMDocument2Ptr document = LoadFdtXml(connectInformation, false);
    const auto read = [&](const wchar_t* name)
    {
        return CConversions::to_ulong(
            CXMLUtilities::GetAttributeValue(document, L"//dtmInfo:FDTVersion", name, false), 10);
    };
    SchemaVersion version;
    version.Set(read(L"major"), read(L"minor"), read(L"release"), read(L"build"));
    return version;
}

_bstr_t ReadValue(const _bstr_t& answer, std::initializer_list<const wchar_t*> selections)
{
    const IXMLDOMDocument2Ptr document = LoadXml(UseOwnPrefixes(answer));
    for (const wchar_t* selection : selections)
    {
        const _bstr_t value = CXMLUtilities::GetNodeValue(document, selection, false);
        if (value.length()) return value;
    }
    return {};
}
}  // namespace

void CCommunicationProvider::OnAbort(BSTR)
{
    const auto handle = [&] { HandleAbort(); };
    Guard("CCommunicationProvider::OnAbort", handle, GetInstanceText());
}

void CCommunicationProvider::OnConnectResponse(BSTR invokeId, BSTR response)
{
    const auto handle = [&] { HandleConnectResponse(invokeId, response); };
    Guard("CCommunicationProvider::OnConnectResponse", handle, GetInstanceText());
}

void CCommunicationProvider::OnConnectResponse2(BSTR invokeId, BSTR connectInformation, BSTR response)
{
    const auto handle = [&] { HandleConnectResponse2(invokeId, connectInformation, response); };
    Guard("CCommunicationProvider::OnConnectResponse2", handle, GetInstanceText());
}

void CCommunicationProvider::OnDisconnectResponse(BSTR invokeId, BSTR response)
{
    const auto handle = [&] { HandleDisconnectResponse(invokeId, response); };
    Guard("CCommunicationProvider::OnDisconnectResponse", handle, GetInstanceText());
}

void CCommunicationProvider::OnTransactionResponse(BSTR invokeId, BSTR response)
{
    const auto handle = [&] { HandleTransactionResponse(invokeId, response); };
    Guard("CCommunicationProvider::OnTransactionResponse", handle, GetInstanceText());
}

void CCommunicationProvider::HandleAbort()
{
    const CAutoLock lock(m_section);
    // A repeated abort must not bring back a communication that the frame has released since the first.
    if (!m_initialized || m_state == ConnectionState::Failed || m_state == ConnectionState::NotConnected)
        return;

    SetStateAborted();
    FailPendingRequests();
}

void CCommunicationProvider::HandleConnectResponse(const _bstr_t& invokeId, const _bstr_t& response)
{
    FinishConnect(invokeId, response, SchemaVersion());  // such a parent does not tell its version
}

void CCommunicationProvider::HandleConnectResponse2(const _bstr_t& invokeId,
                                                    const _bstr_t& connectInformation,
                                                    const _bstr_t& response)
{
    FinishConnect(invokeId, response, ReadParentVersion(connectInformation));
}

void CCommunicationProvider::FinishConnect(const _bstr_t& invokeId, const _bstr_t& response,
                                           const SchemaVersion& version)
{
    const _bstr_t reference = ExtractCommunicationReference(response);
    CAutoLock lock(m_section);
    const std::optional<CPendingRequest> request = TakePendingRequest(invokeId);
    if (!request)
    {
        // Too late: the parent would keep a connection that nobody uses. Unless it has answered twice.
        const bool isUnused = reference.length() && reference != m_communicationReference;
        lock.Unlock();
        if (isUnused) SendAbort(CFFH1XMLBuilder::BuildAbortRequest(reference));
        return;
    }

    {
        const CAutoLock parentLock(m_parentSection);
        m_parentVersion = version;
        m_communicationReference = reference;
    }
    if (reference.length())
        SetStateOnline();
    else
        ClearCommunicationReference(response);
    Complete(*request, response);
}

bool CCommunicationProvider::HandleDisconnectResponse(const _bstr_t& invokeId, const _bstr_t& response)
{
    const bool hasFailed = HasCommunicationError(response);
    const CAutoLock lock(m_section);
    const std::optional<CPendingRequest> request = TakePendingRequest(invokeId);
    if (!request) return false;

    if (!hasFailed)
        SetStateCommunicationSet();
    else if (m_state == ConnectionState::Disconnecting)
        SetStateOnline();
    return Complete(*request, response);
}

bool CCommunicationProvider::HandleTransactionResponse(const _bstr_t& invokeId, const _bstr_t& response)
{
    const CAutoLock lock(m_section);
    const std::optional<CPendingRequest> request = TakePendingRequest(invokeId);
    return request && Complete(*request, response);
}

bool CCommunicationProvider::Complete(CPendingRequest request, const _bstr_t& response)
{
    request.SetResponse(response);
    return m_waiter.Complete(request);
}

// An answer that cannot be read is an error.
bool CCommunicationProvider::HasCommunicationError(const _bstr_t& answer) const
{
    const auto read = [&] { return ReadValue(answer, {L"//@communicationError"}).length() != 0; };
    return GuardResult("CCommunicationProvider::HasCommunicationError", true, read, GetInstanceText());
}

// Empty when the parent has given none.
_bstr_t CCommunicationProvider::ExtractCommunicationReference(const _bstr_t& answer) const
{
    const CLocation here("CCommunicationProvider::ExtractCommunicationReference");
    const auto read = [&] {
        return ReadValue(answer, {L"//@communicationReference", L"//@fftypes:communicationReference"});
    };
    const _bstr_t reference = GuardResult(here, _bstr_t(), read, GetInstanceText());
    return reference == _bstr_t(L"00000000-0000-0000-0000-000000000000") ? _bstr_t() : reference;
}
