// What the parent's answers and aborts do to the provider. They arrive on its event thread.

#include "framework/FF/CommunicationProvider.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
SchemaVersion ReadParentVersion(const _bstr_t& connectInformation)
{
    CNamespaceManager namespaces;
    namespaces.AddNamespace(L"dtmInfo", L"x-schema:DTMInformationSchema.xml");
    const IXMLDOMDocument2Ptr document = GetXMLLoader().LoadFromString(connectInformation, false, namespaces);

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
    const IXMLDOMDocument2Ptr document =
        GetXMLLoader().LoadFromString(answer, false, GetNullNamespaceManager());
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
    const auto handle = [&]
    {
        const CAutoLock lock(m_section);
        if (!m_initialized) return;

        ClearCommunicationReference(DescribeError(CommunicationErrorAbort));
        FailPendingRequests();
    };
    Guard("CCommunicationProvider::OnAbort", handle, GetInstanceText());
}

void CCommunicationProvider::OnConnectResponse(BSTR invokeId, BSTR response)
{
    const auto handle = [&] { HandleConnectResponse(invokeId, response, SchemaVersion()); };
    Guard("CCommunicationProvider::OnConnectResponse", handle, GetInstanceText());
}

void CCommunicationProvider::OnConnectResponse2(BSTR invokeId, BSTR connectInformation, BSTR response)
{
    const auto handle = [&]
    { HandleConnectResponse(invokeId, response, ReadParentVersion(connectInformation)); };
    Guard("CCommunicationProvider::OnConnectResponse2", handle, GetInstanceText());
}

void CCommunicationProvider::OnDisconnectResponse(BSTR invokeId, BSTR response)
{
    const auto handle = [&]
    {
        const bool failed = HasCommunicationError(response);
        const CAutoLock lock(m_section);
        const std::optional<CPendingRequest> request = TakePendingRequest(invokeId);
        if (!request) return;

        if (!failed)
            ChangeState(DtmState::CommunicationSet, ConnectionState::NotConnected);
        else if (m_state == ConnectionState::Disconnecting)
            ChangeState(DtmState::Online, ConnectionState::Connected);
        Complete(*request, response);
    };
    Guard("CCommunicationProvider::OnDisconnectResponse", handle, GetInstanceText());
}

void CCommunicationProvider::OnTransactionResponse(BSTR invokeId, BSTR response)
{
    const auto handle = [&]
    {
        const CAutoLock lock(m_section);
        if (const std::optional<CPendingRequest> request = TakePendingRequest(invokeId))
            Complete(*request, response);
    };
    Guard("CCommunicationProvider::OnTransactionResponse", handle, GetInstanceText());
}

void CCommunicationProvider::HandleConnectResponse(const _bstr_t& invokeId, const _bstr_t& response,
                                                   const SchemaVersion& version)
{
    const _bstr_t reference = ExtractCommunicationReference(response);
    const CAutoLock lock(m_section);
    const std::optional<CPendingRequest> request = TakePendingRequest(invokeId);
    if (!request) return;

    m_parentVersion = version;
    m_communicationReference = reference;
    if (reference.length())
        ChangeState(DtmState::Online, ConnectionState::Connected);
    else
        ClearCommunicationReference(response);
    Complete(*request, response);
}

void CCommunicationProvider::Complete(CPendingRequest request, const _bstr_t& response)
{
    request.SetResponse(response);
    m_waiter.Complete(request);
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
