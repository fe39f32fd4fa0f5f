/*
 * Plays the frame's side of the FDT interfaces for a DTM and keeps account of how the DTM behaves.
 * The COM methods turn their arguments into a Call and hand it to Serve, which records it, lets
 * Watch check it against the state so far, takes an answer from Propose, offers that to the
 * method's handler and, if it is still a yes, to the frame, and has Book note the effects. Give
 * turns the Reply into out parameter and HRESULT. Breaches collect until TakeBreaches, and after
 * Abandon calls are turned away as disconnected.
 */
#include "bench/frame/Container.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>
#include <string_view>
#include <utility>

#include "bench/frame/Wait.h"
#include "bench/positioner/Document.h"

namespace Bench
{
namespace
{
// clang-format off
constexpr std::string_view Methods[] = {
    "SaveRequest", "LockDataSet", "UnlockDataSet", "GetXMLSchemaPath",
    "OpenActiveXControlRequest", "CloseActiveXControlRequest",
    "UserDialog",
    "GetChildNodes", "CreateChild", "DeleteChild", "GetDtmForSystemTag", "ReleaseDtmForSystemTag",
    "OnParameterChanged", "OnErrorMessage", "OnProgress", "OnUploadFinished", "OnDownloadFinished",
    "OnApplicationClosed", "OnFunctionChanged", "OnPrint", "OnOnlineStateChanged", "OnPreparedToRelease",
    "OnPreparedToReleaseCommunication", "OnInvokedFunctionFinished", "OnScanResponse",
    "OnStateTransition",
    "OnStartTransaction", "OnAuditTrailEvent", "OnEndTransaction",
    "OnFrameScanResponse",
    "OpenViewA", "OpenViewB", "OpenViewC",
};
// clang-format on

constexpr const char* UserMessages = "x-schema:FDTUserMessageSchema.xml";
constexpr const char* SystemTagLists = "x-schema:DTMSystemTagListSchema.xml";

std::string ToText(BSTR text)
{
    return FromBstr(text);
}

// VARIANT_TRUE is -1, so a DTM that passes 1 is recorded with "1" and not with "true".
std::string ToText(VARIANT_BOOL flag)
{
    return flag == VARIANT_TRUE ? "true" : flag == VARIANT_FALSE ? "false" : std::to_string(flag);
}

std::string ToText(const std::string& text)
{
    return text;
}

// For BSTR and short the compiler finds just the overloads declared before the template, so a new
// ToText has to stand above it.
template <class... Arguments>
Call MakeCall(const char* method, const Arguments&... arguments)
{
    return {method, {ToText(arguments)...}};
}

bool IsGranted(const Reply& reply)
{
    return SUCCEEDED(reply.result) && reply.accepted;
}

// A refusal is not an error: the flag becomes VARIANT_FALSE, while the HRESULT stays S_OK unless
// the reply says otherwise.
HRESULT Give(const Reply& reply, VARIANT_BOOL* result)
{
    if (!result) return E_POINTER;
    *result = IsGranted(reply) ? VARIANT_TRUE : VARIANT_FALSE;
    return reply.result;
}

// The caller owns the text and frees it, so it gets a copy that outlives the temporary _bstr_t. A
// refusal gives null.
HRESULT Give(const Reply& reply, BSTR* result)
{
    if (!result) return E_POINTER;
    *result = IsGranted(reply) ? ToBstr(reply.text).copy() : nullptr;
    return reply.result;
}

// Many frames dispatch messages while they show what they were told. This one does when it is given a time.
void DispatchInCall()
{
    static const wchar_t* const time = _wgetenv(L"DISPATCH_IN_CALLS");  // milliseconds
    if (time) (void)WaitUntil([] { return false; }, std::chrono::milliseconds(_wtoi(time)));
}

std::string GetSchemaFolder()
{
    // The folder is found from the module and not from the working directory: C:\Work\tool.exe
    // gives C:\Work\bench\frame\schemas.
    const auto folder = std::filesystem::path(GetModulePath()).parent_path() / L"bench\\frame\\schemas";
    return FromBstr(_bstr_t(folder.c_str()));
}

// Anything that is no user message has none.
std::string FindDefaultButton(const std::string& userMessage)
{
    try
    {
        const Element document = ParseDocument(userMessage);
        return document.GetChild({UserMessages, "FDTUserMessage"}).GetAttribute({"", "messageDefault"});
    }
    catch (const std::runtime_error&)
    {
        return "nobutton";
    }
}
}  // namespace

std::string Call::ToString() const
{
    std::string result = method;
    for (const std::string& argument : arguments)
        result += (&argument == &arguments[0] ? "(" : ", ") + argument;
    return arguments.empty() ? result : result + ")";
}

CContainer::CContainer(const std::string& systemTag, const Handler& frame)
    : m_systemTag(systemTag), m_frame(frame)
{
}

// A misspelt name would otherwise make a handler that no call reaches. So Methods has to hold the
// names that the COM methods pass to MakeCall.
void CContainer::CheckMethod(const std::string& method)
{
    if (std::ranges::count(Methods, method) == 0)
        throw std::runtime_error("The frame has no method " + method);
}

std::string CContainer::WriteDialogAnswer(const std::string& button)
{
    return Write("FDT", {"xmlns", UserMessages}, Write("FDTUserMessage", {"resultMessage", button}));
}

void CContainer::SetHandler(const std::string& method, const Handler& handler)
{
    CheckMethod(method);
    m_handlers[method] = handler;
}

// dtm may be null, as for the children that CreateChild makes; GetDtmForSystemTag then proposes
// E_INVALIDARG.
void CContainer::AddChild(const std::string& systemTag, IUnknown* dtm, const std::string& channelPath)
{
    m_children.push_back({systemTag, dtm, channelPath});
}

// The pointer goes into the vector, so it must not be kept while children are added or removed.
CContainer::Child* CContainer::FindChild(const std::string& systemTag)
{
    const auto child = std::ranges::find(m_children, systemTag, &Child::systemTag);
    return child == m_children.end() ? nullptr : &*child;
}

// std::exchange resets what it reports, so a second settlement does not repeat it. A child that
// was taken three times gives one report.
void CContainer::SettleAccounts()
{
    if (std::exchange(m_isLocked, false)) Report("The data set is left locked");
    if (std::exchange(m_showsProgress, false)) Report("The progress display is left open");
    for (Child& child : m_children)
        if (std::exchange(child.taken, 0)) Report("The child " + child.systemTag + " is not given back");
}

// Serve refuses later calls once m_frame is empty. A call that is being served goes on with its
// own copy of the handler and then finds no frame. The record and the breaches are kept.
void CContainer::Abandon()
{
    m_frame = nullptr;
    m_handlers.clear();
    m_children.clear();
}

// The lock is needed because Serve reports a call from a foreign thread on that thread.
void CContainer::Report(const std::string& breach)
{
    const std::lock_guard lock(m_mutex);
    m_breaches.push_back(breach);
}

std::vector<std::string> CContainer::TakeBreaches()
{
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_breaches, {});
}

void* CContainer::FindInterface(REFIID id)
{
    if (std::ranges::count(m_leftOut, id)) return nullptr;
    // CContainer has an OnScanResponse of its own with the same parameters, so this interface
    // lives in a separate object, where its calls can be told apart.
    if (id == __uuidof(IFrameScanEvents)) return static_cast<IFrameScanEvents*>(&m_scanEvents);
    return CComObject::FindInterface(id);
}

// A wrong tag is a breach but does not stop the call.
Reply CContainer::Serve(BSTR systemTag, const Call& call)
{
    const std::string tag = FromBstr(systemTag);
    if (tag != m_systemTag) Report(call.method + " comes with the system tag \"" + tag + "\"");
    return Serve(call);
}

Reply CContainer::Serve(const Call& call)
{
    // The mutex guards the breaches but not the record, so such a call is turned away before it
    // touches the record or the handlers.
    if (GetCurrentThreadId() != m_thread)
    {
        Report(call.method + " comes from another thread without a proxy");
        return {RPC_E_WRONG_THREAD, false, ""};
    }
    if (!m_frame) return {RPC_E_DISCONNECTED, false, ""};

    const IUnknownPtr self = GetOuter();  // a handler may let go of everything
    try
    {
        // Recording and watching come first, so that a call counts even when it is refused or its
        // handler throws.
        m_record.push_back(call);
        Watch(call);
        Reply reply = Propose(call);
        // This is a copy, because the handler may replace itself through SetHandler or clear the
        // map through Abandon while it runs.
        if (const Handler handler = m_handlers[call.method]) handler(call, reply);
        DispatchInCall();
        // m_frame is read again here, since the handler or a dispatched message may have called
        // Abandon. The frame can still refuse, hence the second look at the reply before Book.
        if (const Handler frame = m_frame; frame && IsGranted(reply)) frame(call, reply);
        if (IsGranted(reply)) Book(call, reply);
        return reply;
    }
    catch (const std::exception& error)
    {
        // An exception must not leave a COM method, so it becomes a breach and the DTM gets
        // E_FAIL.
        Report("Inside " + call.method + ": " + error.what());
    }
    catch (...)
    {
        Report("Inside " + call.method + ": an exception");
    }
    return {E_FAIL, false, ""};
}

// What counts whatever the answer will be.
void CContainer::Watch(const Call& call)
{
    const std::string& method = call.method;
    // The flag is set at the end of Watch, so a first OnPreparedToRelease passes here and a second
    // one is reported.
    if (m_hasSaidGoodbye) Report(method + " comes after OnPreparedToRelease");

    if (method == "LockDataSet" && m_isLocked) Report("The data set is locked twice");
    // The lock ends here and not in Book, because it counts as given back even if the answer is
    // no.
    if (method == "UnlockDataSet" && !std::exchange(m_isLocked, false))
        Report("The data set is unlocked without a lock");
    // The last argument is the show flag. A "1" counts as shown, as it is not "false".
    if (method == "OnProgress") m_showsProgress = call.arguments.back() != ToText(VARIANT_FALSE);
    if (method == "ReleaseDtmForSystemTag")
    {
        if (Child* child = FindChild(call.arguments[0]); child && child->taken)
            child->taken--;
        else
            Report("The child " + call.arguments[0] + " is given back without having been taken");
    }
    if (method == "OnPreparedToReleaseCommunication") m_mayDisconnect = true;
    if (method == "OnPreparedToRelease")
    {
        SettleAccounts();
        m_hasSaidGoodbye = true;
    }
}

// Gives the answer that stands when no handler changes it: yes with S_OK, unless a case below
// differs. Children and lock stay as they are, since the call may still be refused.
Reply CContainer::Propose(const Call& call)
{
    const std::string& method = call.method;
    Reply reply;
    if (method == "GetXMLSchemaPath") reply.text = GetSchemaFolder();
    if (method == "UserDialog") reply.text = WriteDialogAnswer(FindDefaultButton(call.arguments[0]));
    // The number is used up even if the child is then refused, so a later proposal has another
    // tag.
    if (method == "CreateChild") reply.text = "Child-" + std::to_string(++m_createdChildren);
    if (method == "DeleteChild") reply.accepted = FindChild(call.arguments[0]);
    if (method == "GetDtmForSystemTag")
    {
        const Child* child = FindChild(call.arguments[0]);
        if (!child || !child->dtm) reply.result = E_INVALIDARG;
    }
    if (method == "GetChildNodes")
    {
        std::string tags;
        // With no child on this channel the list is written empty, and the answer is still a yes.
        for (const Child& child : m_children)
            if (child.channelPath == call.arguments[0])
                tags += Write("DtmSystemTag", {"systemTag", child.systemTag});
        reply.text = Write("FDT", {"xmlns", SystemTagLists}, Write("DtmSystemTagList", {}, tags));
    }
    return reply;
}

// What follows from a yes.
void CContainer::Book(const Call& call, const Reply& reply)
{
    const std::string& method = call.method;
    if (method == "LockDataSet") m_isLocked = true;
    // The tag comes from the reply, because a handler may have replaced the proposed one.
    if (method == "CreateChild") AddChild(reply.text, nullptr, call.arguments[1]);
    if (method == "DeleteChild")
        std::erase_if(m_children, [&](const Child& child) { return child.systemTag == call.arguments[0]; });
}

STDMETHODIMP CContainer::GetDtmForSystemTag(BSTR systemTag, IUnknown** result)
{
    if (!result) return E_POINTER;
    *result = nullptr;
    const Reply reply = Serve(MakeCall("GetDtmForSystemTag", systemTag));
    // The child is looked up after the call, since handlers may change the list. Detach hands the
    // reference to the caller, and taken counts it until ReleaseDtmForSystemTag.
    if (Child* child = IsGranted(reply) ? FindChild(FromBstr(systemTag)) : nullptr)
    {
        child->taken++;
        *result = IUnknownPtr(child->dtm).Detach();
    }
    return reply.result;
}

// Methods that get the DTM's own tag pass it to Serve for the check. An invoke id or a child's tag
// goes among the arguments instead.
STDMETHODIMP CContainer::SaveRequest(BSTR systemTag, VARIANT_BOOL* result)
{
    return Give(Serve(systemTag, MakeCall("SaveRequest")), result);
}

STDMETHODIMP CContainer::LockDataSet(BSTR systemTag, VARIANT_BOOL* result)
{
    return Give(Serve(systemTag, MakeCall("LockDataSet")), result);
}

STDMETHODIMP CContainer::UnlockDataSet(BSTR systemTag, VARIANT_BOOL* result)
{
    return Give(Serve(systemTag, MakeCall("UnlockDataSet")), result);
}

STDMETHODIMP CContainer::GetXMLSchemaPath(BSTR* result)
{
    return Give(Serve(MakeCall("GetXMLSchemaPath")), result);
}

STDMETHODIMP CContainer::OpenActiveXControlRequest(BSTR systemTag, BSTR functionCall, VARIANT_BOOL* result)
{
    return Give(Serve(systemTag, MakeCall("OpenActiveXControlRequest", functionCall)), result);
}

STDMETHODIMP CContainer::CloseActiveXControlRequest(BSTR invokeId, VARIANT_BOOL* result)
{
    return Give(Serve(MakeCall("CloseActiveXControlRequest", invokeId)), result);
}

STDMETHODIMP CContainer::UserDialog(BSTR systemTag, BSTR userMessage, BSTR* result)
{
    return Give(Serve(systemTag, MakeCall("UserDialog", userMessage)), result);
}

STDMETHODIMP CContainer::GetChildNodes(BSTR systemTag, BSTR channelPath, BSTR* result)
{
    return Give(Serve(systemTag, MakeCall("GetChildNodes", channelPath)), result);
}

// Book takes the channel path from the second argument, so the order has to stay.
STDMETHODIMP CContainer::CreateChild(BSTR childDescription, BSTR channelPath, BSTR* result)
{
    return Give(Serve(MakeCall("CreateChild", childDescription, channelPath)), result);
}

STDMETHODIMP CContainer::DeleteChild(BSTR systemTag, BSTR channelPath, VARIANT_BOOL* result)
{
    return Give(Serve(MakeCall("DeleteChild", systemTag, channelPath)), result);
}

STDMETHODIMP CContainer::ReleaseDtmForSystemTag(BSTR systemTag, VARIANT_BOOL* result)
{
    return Give(Serve(MakeCall("ReleaseDtmForSystemTag", systemTag)), result);
}

STDMETHODIMP CContainer::OnParameterChanged(BSTR systemTag, BSTR text)
{
    return Serve(systemTag, MakeCall("OnParameterChanged", text)).result;
}

STDMETHODIMP CContainer::OnErrorMessage(BSTR systemTag, BSTR message)
{
    return Serve(systemTag, MakeCall("OnErrorMessage", message)).result;
}

// percent is made a text first: VARIANT_BOOL is a short as well, and ToText would write 0 percent
// as "false".
STDMETHODIMP CContainer::OnProgress(BSTR systemTag, BSTR title, short percent, VARIANT_BOOL show)
{
    return Serve(systemTag, MakeCall("OnProgress", title, std::to_string(percent), show)).result;
}

STDMETHODIMP CContainer::OnUploadFinished(BSTR invokeId, VARIANT_BOOL success)
{
    return Serve(MakeCall("OnUploadFinished", invokeId, success)).result;
}

STDMETHODIMP CContainer::OnDownloadFinished(BSTR invokeId, VARIANT_BOOL success)
{
    return Serve(MakeCall("OnDownloadFinished", invokeId, success)).result;
}

STDMETHODIMP CContainer::OnApplicationClosed(BSTR invokeId)
{
    return Serve(MakeCall("OnApplicationClosed", invokeId)).result;
}

STDMETHODIMP CContainer::OnFunctionChanged(BSTR systemTag)
{
    return Serve(systemTag, MakeCall("OnFunctionChanged")).result;
}

STDMETHODIMP CContainer::OnPrint(BSTR systemTag, BSTR functionCall)
{
    return Serve(systemTag, MakeCall("OnPrint", functionCall)).result;
}

STDMETHODIMP CContainer::OnOnlineStateChanged(BSTR systemTag, VARIANT_BOOL online)
{
    return Serve(systemTag, MakeCall("OnOnlineStateChanged", online)).result;
}

STDMETHODIMP CContainer::OnPreparedToRelease(BSTR systemTag)
{
    return Serve(systemTag, MakeCall("OnPreparedToRelease")).result;
}

STDMETHODIMP CContainer::OnPreparedToReleaseCommunication(BSTR systemTag)
{
    return Serve(systemTag, MakeCall("OnPreparedToReleaseCommunication")).result;
}

STDMETHODIMP CContainer::OnInvokedFunctionFinished(BSTR invokeId, VARIANT_BOOL success)
{
    return Serve(MakeCall("OnInvokedFunctionFinished", invokeId, success)).result;
}

STDMETHODIMP CContainer::OnScanResponse(BSTR invokeId, BSTR response)
{
    return Serve(MakeCall("OnScanResponse", invokeId, response)).result;
}

STDMETHODIMP CContainer::OnStateTransition(BSTR systemTag, BSTR transition)
{
    return Serve(systemTag, MakeCall("OnStateTransition", transition)).result;
}

STDMETHODIMP CContainer::OnStartTransaction(BSTR systemTag, VARIANT_BOOL* result)
{
    return Give(Serve(systemTag, MakeCall("OnStartTransaction")), result);
}

STDMETHODIMP CContainer::OnAuditTrailEvent(BSTR systemTag, BSTR event)
{
    return Serve(systemTag, MakeCall("OnAuditTrailEvent", event)).result;
}

STDMETHODIMP CContainer::OnEndTransaction(BSTR systemTag, VARIANT_BOOL* result)
{
    return Give(Serve(systemTag, MakeCall("OnEndTransaction")), result);
}

STDMETHODIMP CContainer::OpenViewA(BSTR text1, BSTR text2)
{
    return Serve(MakeCall("OpenViewA", text1, text2)).result;
}

STDMETHODIMP CContainer::OpenViewB(BSTR text1, BSTR text2)
{
    return Serve(MakeCall("OpenViewB", text1, text2)).result;
}

STDMETHODIMP CContainer::OpenViewC(BSTR text1, BSTR text2)
{
    return Serve(MakeCall("OpenViewC", text1, text2)).result;
}

// With the container as the outer unknown, both objects count as one COM object, whose
// QueryInterface has to give the same identity from either.
CContainer::CScanEvents::CScanEvents(CContainer& container) : m_container(container)
{
    SetOuter(container.GetOwnUnknown());
}

STDMETHODIMP CContainer::CScanEvents::OnScanResponse(BSTR invokeId, BSTR response)
{
    return m_container.Serve(MakeCall("OnFrameScanResponse", invokeId, response)).result;
}
}  // namespace Bench
