/*
 * Carries the DTM's requests to the frame application and turns its answers into plain values. A
 * request first checks that the DTM's state allows the call, then asks the container for the
 * interface it needs. Failures leave in different ways: most requests run under a guard with a
 * default answer, taking and releasing a child DTM swallow exceptions, and the methods that work
 * by channel name throw. A child taken with GetDTMForSystemTag is counted until
 * ReleaseDTMForSystemTag succeeds.
 */
#include "framework/dtm/base/DTMBaseImpl.h"

#include "framework/dtm/BlockingWork.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/MessageDecoupler.h"
#include "framework/foundation/OwnPrefixes.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"

namespace
{
// Calls a method whose last argument takes its yes or no.
template <class Interface, class Method, class... Arguments>
bool Ask(const Interface& frame, Method method, const Arguments&... arguments)
{
    // Lives until the return expression is done, so the whole call to the frame lies within its
    // lifetime.
    const CStandingCall call;
    VARIANT_BOOL answer = VARIANT_FALSE;
    // Yes needs an interface, a success code and exactly VARIANT_TRUE, which is -1; an answer of 1
    // counts as no. The order matters, as a null interface must not be dereferenced.
    return frame && SUCCEEDED(((*frame).*method)(arguments..., &answer)) && answer == VARIANT_TRUE;
}

// For the two operations that keep their failures to themselves.
template <class Result, class Body>
Result Silently(Result otherwise, Body&& body)
{
    try
    {
        // This covers the state check in GetFrameInterface too: when it throws, GetDTMForSystemTag
        // gives null and ReleaseDTMForSystemTag gives false.
        return body();
    }
    catch (...)
    {
        return otherwise;
    }
}

// The copy belongs to whoever gets the message: CDTMBase::OnDecoupledMessage.
bool PostInvokeId(HWND window, const _bstr_t& invokeId)
{
    // Owned here until the message is in the queue, so a failed post frees the copy.
    auto copy = std::make_unique<_bstr_t>(invokeId);
    // After a successful post the receiver may already have deleted the copy, so from then on only
    // the pointer is dropped and the string is not touched.
    if (!PostMessageW(window, WM_DECOUPLED_MESSAGE, reinterpret_cast<WPARAM>(copy.get()), 0)) return false;

    (void)copy.release();
    return true;
}

// Adds to the vector and leaves earlier entries in place. The query finds the tags at any depth of
// the document.
void AppendSystemTags(IXMLDOMDocument2* children, std::vector<_bstr_t>& systemTags)
{
    for (const IXMLDOMNodePtr& tag : SelectNodes(children, L"//DtmSystemTag/@systemTag"))
        systemTags.push_back(GetNodeValue(tag));
}

// The result may also be a success code, when the frame took the call but refused or gave an empty
// answer.
[[noreturn]] void ThrowTopologyFailure(const CLocation& here, const wchar_t* method, HRESULT result)
{
    throw CBaseException(here, ErrorFrameCall,
                         L"IFdtTopology::" + _bstr_t(method) + L" hr=" + CConversions::long_to_bstr(result));
}
}  // namespace

// Null where the frame does not offer it. Throws when the DTM's state does not allow the call.
template <class Pointer>
Pointer CDTMBaseImpl::GetFrameInterface(FdtOutgoingCall call) const
{
    // Checked before the container is fetched, so a forbidden call never gets to the frame. The
    // return then queries the container for the wanted interface.
    VerifyOutgoingCondition(call);
    return GetContainer();
}

bool CDTMBaseImpl::OpenActiveXControlRequest(const _bstr_t& functionCall)
{
    // The interface is fetched inside the lambda, so that an exception from the state check also
    // meets the guard.
    const auto open = [&]
    {
        return Ask(GetFrameInterface<IFdtActiveXPtr>(FdtOutgoingCall::FdtActiveX),
                   &IFdtActiveX::OpenActiveXControlRequest, GetSystemTag(), functionCall);
    };
    return GuardResult("CDTMBaseImpl::OpenActiveXControlRequest", false, open, GetInstanceText());
}

bool CDTMBaseImpl::CloseActiveXRequest(const _bstr_t& invokeId, bool decoupled)
{
    const CLocation here("CDTMBaseImpl::CloseActiveXRequest");
    const auto close = [&]
    {
        VerifyOutgoingCondition(FdtOutgoingCall::FdtActiveX);
        // True here means only that the message was posted; the frame's own answer is not known
        // yet. A failed post gives false and does not fall back to the direct call. After
        // Terminate the window is null, and even a decoupled request takes the direct way.
        if (const HWND window = m_decouplerWindow; window && decoupled) return PostInvokeId(window, invokeId);

        const IFdtActiveXPtr frame = GetContainer();
        if (!frame) return false;

        VARIANT_BOOL answer = VARIANT_FALSE;
        const HRESULT result = frame->CloseActiveXControlRequest(invokeId, &answer);
        if (SUCCEEDED(result) && answer == VARIANT_TRUE) return true;

        // Reached by a failed call and by a plain refusal alike; the logged code tells them apart.
        Log(LOG_LEVEL_WARNING, here, L"IFdtActiveX::CloseActiveXControlRequest failed!",
            CConversions::long_to_bstr(result));
        return false;
    };
    return GuardResult(here, false, close, GetInstanceText());
}

template <class Method>
bool CDTMBaseImpl::AskContainer(const CLocation& here, FdtOutgoingCall call, Method method) const
{
    // The method has to take the system tag and then the address of the answer, since Ask appends
    // that address as the last argument.
    const auto ask = [&] { return Ask(GetFrameInterface<IFdtContainerPtr>(call), method, GetSystemTag()); };
    return GuardResult(here, false, ask, GetInstanceText());
}

bool CDTMBaseImpl::LockDataSet()
{
    const CLocation here("CDTMBaseImpl::LockDataSet");
    // COM may let other calls in while this one waits for the frame, so Terminate can run before
    // it returns. That is why IsTerminated is read afterwards and not before.
    const bool granted = AskContainer(here, FdtOutgoingCall::LockDataSet, &IFdtContainer::LockDataSet);
    const bool locked = granted && !IsTerminated();  // released meanwhile: the stored objects may be gone
    if (locked)
        Log(LOG_LEVEL_LIBRARY_TRACE, here, L"DataSet was successfully locked", GetSystemTag());
    else
        Log(LOG_LEVEL_WARNING, here, L"Cannot lock DTM dataset");
    return locked;
}

bool CDTMBaseImpl::UnlockDataSet()
{
    const CLocation here("CDTMBaseImpl::UnlockDataSet");
    // Unlike in LockDataSet, the frame's answer is passed on as it is, whether or not the DTM has
    // terminated.
    const bool unlocked = AskContainer(here, FdtOutgoingCall::UnlockDataSet, &IFdtContainer::UnlockDataSet);
    if (unlocked)
        Log(LOG_LEVEL_LIBRARY_TRACE, here, L"DataSet was successfully unlocked", GetSystemTag());
    else
        Log(LOG_LEVEL_WARNING, here, L"UnlockDataSet failed!");
    return unlocked;
}

_bstr_t CDTMBaseImpl::UserDialog(const _bstr_t& message)
{
    const CLocation here("CDTMBaseImpl::UserDialog");
    const auto show = [&]
    {
        const auto frame = GetFrameInterface<IFdtDialogPtr>(FdtOutgoingCall::FdtDialog);
        const CStandingCall call;
        _bstr_t answer;
        // A missing interface, a failed call and an empty reply all give an empty string; only the
        // log tells them apart.
        if (frame && SUCCEEDED(frame->UserDialog(GetSystemTag(), message, answer.GetAddress())))
            return answer;

        Log(LOG_LEVEL_WARNING, here, L"UserDialog failed!");
        return _bstr_t();
    };
    return GuardResult(here, _bstr_t(), show, GetInstanceText());
}

// Each pointer that is not null obliges the caller to one ReleaseDTMForSystemTag with the same
// tag. A null result must not be released, as it was never counted.
IUnknownPtr CDTMBaseImpl::GetDTMForSystemTag(const _bstr_t& systemTag)
{
    const CLocation here("CDTMBaseImpl::GetDTMForSystemTag");
    Log(LOG_LEVEL_LIBRARY_TRACE, here);
    const auto take = [&]
    {
        const auto topology = GetFrameInterface<IFdtTopologyPtr>(FdtOutgoingCall::FdtTopology);
        if (!topology) return IUnknownPtr();

        IUnknownPtr child;
        // A success code without an object counts as not found.
        if (FAILED(topology->GetDtmForSystemTag(systemTag, &child)) || !child)
        {
            Log(LOG_LEVEL_WARNING, here, L"SystemTag not found!");
            return IUnknownPtr();
        }
        // Two children taken and one given back leave 1, which LeaveProcess reports as an
        // imbalance.
        ++m_takenChildren;
        return child;
    };
    return Silently(IUnknownPtr(), take);
}

bool CDTMBaseImpl::ReleaseDTMForSystemTag(const _bstr_t& systemTag)
{
    const CLocation here("CDTMBaseImpl::ReleaseDTMForSystemTag");
    Log(LOG_LEVEL_LIBRARY_TRACE, here);
    const auto giveBack = [&]
    {
        return Ask(GetFrameInterface<IFdtTopologyPtr>(FdtOutgoingCall::FdtTopology),
                   &IFdtTopology::ReleaseDtmForSystemTag, systemTag);
    };
    // The count goes down only when the frame confirms. After a refusal or an exception the child
    // still counts as taken.
    const bool released = Silently(false, giveBack);
    if (released)
        --m_takenChildren;
    else
        Log(LOG_LEVEL_WARNING, here, L"ReleaseDTMForSystemTag failed!");
    return released;
}

bool CDTMBaseImpl::IsProtocolRequired(const _bstr_t& childSystemTag, const _bstr_t& protocolId)
{
    const CLocation here("CDTMBaseImpl::IsProtocolRequired");
    IUnknownPtr child = GetDTMForSystemTag(childSystemTag);
    if (!child) return false;

    const auto ask = [&] { return RequiresProtocol(here, child, protocolId); };
    // The guard keeps an exception from skipping the release below.
    const bool required = GuardResult(here, false, ask, GetInstanceText());
    // Our reference has to go first, because the frame may end the child as soon as it is
    // released.
    child = nullptr;
    ReleaseDTMForSystemTag(childSystemTag);
    return required;
}

bool CDTMBaseImpl::RequiresProtocol(const CLocation& here, const IDtmParameterPtr& child,
                                    const _bstr_t& protocolId) const
{
    _bstr_t parameters;
    // The pointer is null when the child does not offer IDtmParameter; the conversion happens in
    // the caller's argument.
    if (!child || FAILED(child->GetParameters(_bstr_t(L"FDT"), parameters.GetAddress()))) return false;

    const _bstr_t text = CDeviceType(parameters, this).ExtractRequiredProtocols();
    const IXMLDOMDocument2Ptr protocols = LoadFdtXml(text, true);
    // Logged before the comparison, so the trace shows the list behind a no as well.
    Log(LOG_LEVEL_LIBRARY_TRACE, here, L"Required protocols of the child DTM", text);
    // The first match decides, and an empty list gives false.
    for (const IXMLDOMNodePtr& protocol : SelectNodes(protocols, L"//fdt:BusCategory/@busCategory"))
        if (CStringUtilities::IsEqual(GetNodeValue(protocol), protocolId, true)) return true;
    return false;
}

// When the interface is missing or the call fails, the vector stays as it was. The caller cannot
// tell this from a channel without children, except by the log.
void CDTMBaseImpl::GetLinkedDTMs(const _bstr_t& systemTag, const _bstr_t& channelPath,
                                 std::vector<_bstr_t>& childSystemTags)
{
    const CLocation here("CDTMBaseImpl::GetLinkedDTMs");
    const auto list = [&]
    {
        const auto topology = GetFrameInterface<IFdtTopologyPtr>(FdtOutgoingCall::FdtTopology);
        if (!topology)
            return Log(LOG_LEVEL_WARNING, here, L"Container application does not suppoert IFdtTopology");

        _bstr_t children;
        const HRESULT result = topology->GetChildNodes(systemTag, channelPath, children.GetAddress());
        if (FAILED(result))
            return Log(LOG_LEVEL_WARNING, here, L"IFdtContainer::GetChildNodes failed!",
                       CConversions::long_to_bstr(result));
        AppendSystemTags(LoadFdtXml(UseOwnPrefixes(children), true), childSystemTags);
    };
    Guard(here, list, GetInstanceText());
}

// Returns only with a usable topology and a path that was read successfully; a missing interface,
// an unknown channel name or a failed path query throws. The callers therefore use both parts
// without a test, and run under Convert.
CDTMBaseImpl::ChannelInTopology CDTMBaseImpl::FindChannelInTopology(const CLocation& here,
                                                                    const _bstr_t& channelName) const
{
    ChannelInTopology channel;
    channel.topology = GetFrameInterface<IFdtTopologyPtr>(FdtOutgoingCall::FdtTopology);
    if (!channel.topology) throw CBaseException(here, ErrorInterfaceNotSupported, L"IFdtTopology");

    _com_util::CheckError(FindChannelByName(channelName)->GetChannelPath(channel.path.GetAddress()));
    return channel;
}

void CDTMBaseImpl::GetChildren(const _bstr_t& channelName, std::vector<_bstr_t>& childSystemTags)
{
    const CLocation here("CDTMBaseImpl::GetChildren");
    Convert(here,
            [&]
            {
                const auto [topology, path] = FindChannelInTopology(here, channelName);
                _bstr_t children;
                // The parent is this DTM itself, whereas GetLinkedDTMs asks for any system tag it
                // is given.
                const HRESULT result = topology->GetChildNodes(GetSystemTag(), path, children.GetAddress());
                if (FAILED(result)) ThrowTopologyFailure(here, L"GetChildren", result);
                AppendSystemTags(LoadXml(UseOwnPrefixes(children)), childSystemTags);
            });
}

void CDTMBaseImpl::DeleteChild(const _bstr_t& channelName, const _bstr_t& childSystemTag)
{
    const CLocation here("CDTMBaseImpl::DeleteChild");
    Convert(here,
            [&]
            {
                const auto [topology, path] = FindChannelInTopology(here, channelName);
                VARIANT_BOOL answer = VARIANT_FALSE;
                const HRESULT result = topology->DeleteChild(childSystemTag, path, &answer);
                // A refusal throws even with a success code, so a normal return means that the
                // frame agreed. Any answer other than VARIANT_FALSE passes, which is wider than
                // the test in Ask.
                if (FAILED(result) || answer == VARIANT_FALSE)
                    ThrowTopologyFailure(here, L"DeleteChild", result);
            });
}

_bstr_t CDTMBaseImpl::CreateChild(const _bstr_t& channelName, const _bstr_t& description)
{
    const CLocation here("CDTMBaseImpl::CreateChild");
    return Convert(here,
                   [&]
                   {
                       const auto [topology, path] = FindChannelInTopology(here, channelName);
                       _bstr_t answer;
                       const HRESULT result = topology->CreateChild(description, path, answer.GetAddress());
                       // An empty answer is a failure even if the call succeeded, so the caller
                       // never gets an empty string back as a result.
                       if (FAILED(result) || !answer.length())
                           ThrowTopologyFailure(here, L"CreateChild", result);
                       return answer;
                   });
}
