/*
 * Plays a frame application towards one DTM, from creating or loading it through configuration and
 * communication to its release. Steps go out through Query, Check and Ask, which turn a missing
 * interface, a failed result or a refusal into an exception. The DTM's own calls reach the
 * container, which passes them to React and keeps the flags that Disconnect and Release wait for.
 * The stage tells Close whether it has a release to carry out. Calls from the DTM may come in
 * while a step is still running, so several methods change their state before they call out or
 * look at it again afterwards.
 */
#include "bench/frame/Frame.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "bench/frame/Container.h"
#include "bench/positioner/Document.h"
#include "bench/wine/ApartmentLimit.h"
#include "platform/com/Dispatch.h"

namespace Bench
{
namespace
{
void Check(HRESULT result, const std::string& step)
{
    if (FAILED(result)) throw std::runtime_error(step + " has failed");
}

// Holds the object for the length of a call, in which the frame may let go of it.
template <class Pointer>
Pointer Query(IUnknownPtr object, const std::string& step)
{
    const Pointer result = object;
    // Reached both without any object and with one that lacks the interface. The pointer returned
    // lives to the end of the caller's statement, and so through the call made on it.
    if (!result) throw std::runtime_error("Nobody is there to take " + step);
    return result;
}

// A method that ends with its yes or no.
template <class Pointer, class Method, class... Arguments>
void Ask(const IUnknownPtr& object, const std::string& step, Method method, const Arguments&... arguments)
{
    // Starts as a refusal, so a method that reports success but never writes its answer counts as
    // refused. Only the exact VARIANT_TRUE, which is -1, passes; a plain 1 does not.
    VARIANT_BOOL accepted = VARIANT_FALSE;
    Check((Query<Pointer>(object, step).GetInterfacePtr()->*method)(arguments..., &accepted), step);
    if (accepted != VARIANT_TRUE) throw std::runtime_error(step + " was refused");
}

// As they are registered, for the proxies, and as this program has them, for calls by name.
std::vector<IUnknownPtr> LoadTypeLibraries()
{
    std::vector<IUnknownPtr> libraries;
    for (const IID& id : {__uuidof(IDtmEvents), __uuidof(IUpdateUI)})
    {
        const ITypeInfoPtr own = LoadTypeInfo(id);
        ITypeLibPtr library, registered;
        TLIBATTR* attributes = nullptr;
        UINT index = 0;
        if (!own || FAILED(own->GetContainingTypeLib(&library, &index)) ||
            FAILED(library->GetLibAttr(&attributes)))
            continue;
        // The library's own id and version lead to its registered twin. If none is registered the
        // pointer stays null, and the null entry does no harm, since the list only holds
        // references.
        LoadRegTypeLib(attributes->guid, attributes->wMajorVerNum, 0, LOCALE_NEUTRAL, &registered);
        library->ReleaseTLibAttr(attributes);
        libraries.insert(libraries.end(), {IUnknownPtr(library), IUnknownPtr(registered)});
    }
    return libraries;
}

IStreamPtr MakeStream(const std::string& octets)
{
    IStreamPtr stream;
    Check(CreateStreamOnHGlobal(nullptr, TRUE, &stream), "Making a stream");
    Check(stream->Write(octets.data(), static_cast<ULONG>(octets.size()), nullptr), "Filling a stream");
    // Writing leaves the position at the end, where a DTM that loads from the stream would find
    // nothing to read.
    stream->Seek({}, STREAM_SEEK_SET, nullptr);
    return stream;
}

std::string GetOctets(IStream& stream)
{
    ULARGE_INTEGER size{};
    // The position is wherever the DTM stopped writing. Going to the end gives the size, and going
    // back to the start lets the whole content be read.
    stream.Seek({}, STREAM_SEEK_END, &size);
    stream.Seek({}, STREAM_SEEK_SET, nullptr);
    std::string octets(size.LowPart, '\0');
    Check(stream.Read(octets.data(), size.LowPart, nullptr), "Reading a stream");
    return octets;
}
}  // namespace

_bstr_t WriteUserInformation(const std::string& userLevel)
{
    const std::string user =
        Write("FDTUserInformation", {"projectName", "Bench", "userName", "Engineer", "userLevel", userLevel});
    return ToBstr(Write("FDT", {"xmlns", "x-schema:FDTUserInformationSchema.xml"}, user));
}

_bstr_t WriteFunctionCall(long functionId)
{
    // The prefixes func and ops are declared on the FDT element around this one, so both places
    // must change together. ReadFunctionId finds the id by the namespace behind func.
    const std::string call = Write("FDTFunctionCall", {"func:functionId", std::to_string(functionId),
                                                       "ops:operationPhase", "notSupported"});
    return ToBstr(
        Write("FDT",
              {"xmlns", "x-schema:DTMFunctionCallSchema.xml", "xmlns:func", "x-schema:DTMFunctionsSchema.xml",
               "xmlns:ops", "x-schema:FDTOperationPhaseSchema.xml"},
              call));
}

_bstr_t GetFirstDeviceType(const IUnknownPtr& dtm)
{
    _bstr_t text;
    Check(Query<IDtmInformationPtr>(dtm, "GetInformation")->GetInformation(text.GetAddress()),
          "GetInformation");

    const IXMLDOMDocumentPtr information(__uuidof(DOMDocument30));
    VARIANT_BOOL isLoaded = VARIANT_FALSE;
    IXMLDOMNodePtr type, copy;  // only the text of a copy has the namespace declarations
    information->loadXML(text, &isLoaded);
    information->selectSingleNode(_bstr_t(L"//fdt:DtmDeviceType"), &type);
    // Also catches a text that could not be loaded, because an empty document has no such node
    // either.
    if (!type) throw std::runtime_error("The DTM offers no device type");
    type->cloneNode(VARIANT_TRUE, &copy);
    copy->get_xml(text.GetAddress());
    return text;
}

CFrame::CFrame(const std::string& systemTag, std::shared_ptr<CProject> project)
    : m_libraries(LoadTypeLibraries()), m_project(std::move(project)),
      m_container(new CContainer(systemTag, std::bind_front(&CFrame::React, this)))
{
    LiftApartmentLimit();
}

CFrame::~CFrame()
{
    // The order matters. Close still needs a container that reacts. A DTM may hold the container
    // for longer than the frame lives, and its handler is bound to this object, so it must hear
    // that the frame is gone before the frame gives up its own reference.
    Close();
    m_container->Abandon();
    m_container->Release();
}

_bstr_t CFrame::GetSystemTag() const
{
    return ToBstr(m_container->GetSystemTag());
}

IFdtContainerPtr CFrame::GetContainer() const
{
    return static_cast<IFdtContainer*>(m_container);
}

void CFrame::Attach(IUnknown* dtm)
{
    const IUnknownPtr next = dtm;  // it may be the last one, which nobody else holds
    // The same DTM attached again is not closed, only dropped and taken anew; the local pointer
    // keeps it alive meanwhile.
    if (next != m_dtm) Close();
    Drop();
    m_dtm = next;
    // A goodbye left over from the last DTM would make Release skip PrepareToRelease for this one.
    m_container->Welcome();
}

void CFrame::Create(IUnknown* dtm, const _bstr_t& deviceType)
{
    Attach(dtm);
    // Set before the first call, so that after a refusal half way Close still tries a release but
    // does not report its failure as a breach.
    m_stage = Stage::Starting;
    Check(Query<IPersistStreamInitPtr>(m_dtm, "InitNew")->InitNew(), "IPersistStreamInit::InitNew");
    Ask<IDtmPtr>(m_dtm, "Environment", &IDtm::Environment, GetSystemTag(), GetContainer());
    Ask<IDtmPtr>(m_dtm, "InitNew", &IDtm::InitNew,
                 deviceType.length() ? deviceType : GetFirstDeviceType(m_dtm));
    Configure();
}

void CFrame::Open(IUnknown* dtm)
{
    Attach(dtm);
    m_stage = Stage::Starting;
    // Load takes the place of both InitNew calls in Create, so no device type is needed: the data
    // set stored under the system tag is all the DTM gets.
    const IStreamPtr stream = MakeStream(m_project->Get(m_container->GetSystemTag()));
    Check(Query<IPersistStreamInitPtr>(m_dtm, "Load")->Load(stream), "Load");
    Ask<IDtmPtr>(m_dtm, "Environment", &IDtm::Environment, GetSystemTag(), GetContainer());
    Configure();
}

void CFrame::Configure()
{
    Ask<IDtmPtr>(m_dtm, "Config", &IDtm::Config, m_userInformation);
    // Reached only when Config was accepted; otherwise the stage stays at Starting.
    m_stage = Stage::Configured;
}

void CFrame::Await(const std::string& event, const std::function<bool()>& hasCome) const
{
    if (!IDtmEventsPtr(GetContainer())) return DispatchMessages();  // left out: no event can come
    if (!WaitUntil(hasCome)) throw std::runtime_error(event + " does not come");
}

void CFrame::Connect(IFdtCommunication* communication)
{
    // Must precede SetCommunication: it clears the permission of an earlier connection, which
    // would let the next Disconnect go ahead without asking the DTM.
    m_container->ExpectCommunication();
    Ask<IDtmPtr>(m_dtm, "SetCommunication", &IDtm::SetCommunication, communication);
    m_isConnected = true;
}

// A handler may take the remaining steps from inside the event: here and in Release.
void CFrame::Disconnect()
{
    // The event may have come already, and then the DTM is not asked a second time.
    if (!m_container->MayDisconnect())
        Ask<IDtmPtr>(m_dtm, "PrepareToReleaseCommunication", &IDtm::PrepareToReleaseCommunication);
    Await("OnPreparedToReleaseCommunication", [&] { return m_container->MayDisconnect(); });
    // False by now if a handler of the event has itself disconnected or dropped the DTM;
    // ReleaseCommunication must not follow twice.
    if (!m_isConnected) return;

    Ask<IDtmPtr>(m_dtm, "ReleaseCommunication", &IDtm::ReleaseCommunication);
    m_isConnected = false;
}

void CFrame::Save()
{
    // Saves can nest, because a DTM may send SaveRequest while it is being saved. The outer one
    // gets 1 and the inner one 2; the inner one stores its data and sets the last stored to 2.
    // Back in the outer one 1 < 2 holds, so its older data is thrown away.
    const unsigned number = ++m_lastSaveBegun;
    const IStreamPtr stream = MakeStream("");
    Check(Query<IPersistStreamInitPtr>(m_dtm, "Save")->Save(stream, TRUE), "Save");
    if (number < m_lastSaveStored) return;  // one from inside this one has stored a newer data set

    m_project->Put(m_container->GetSystemTag(), GetOctets(stream));
    m_lastSaveStored = number;
}

void CFrame::Release()
{
    if (m_isConnected) Disconnect();
    // Looks at the DTM again, since a handler may have dropped it during Disconnect.
    if (m_dtm && !m_container->HasSaidGoodbye())
    {
        Ask<IDtmPtr>(m_dtm, "PrepareToRelease", &IDtm::PrepareToRelease);
        Await("OnPreparedToRelease", [&] { return m_container->HasSaidGoodbye(); });
    }
    Drop();
}

void CFrame::Drop()
{
    m_stage = Stage::Attached;
    m_isConnected = false;
    // The member is null before the last reference goes, so a call that arrives during the DTM's
    // end finds no DTM to save. The false takes over the reference without adding one. The
    // controls leave their map in the same way, and as the later local they are released before
    // the DTM.
    const IUnknownPtr dtm(m_dtm.Detach(), false);  // their ends may call the frame
    const auto controls = std::exchange(m_controls, {});
}

void CFrame::Close()
{
    DispatchMessages();  // the caller may have begun the release
    try
    {
        // After a bare Attach the steps belong to the caller, so nothing is released on its
        // behalf.
        if (m_stage != Stage::Attached) Release();
    }
    catch (const std::runtime_error& error)
    {
        if (m_stage != Stage::Starting) m_container->Report(error.what());  // half way, a DTM may refuse
    }
    // Needed when Release was skipped or has thrown; after a complete one it finds nothing left.
    Drop();
    // Lets in the calls that are still waiting, so that what the DTM gives back at the last moment
    // is not counted as left behind.
    DispatchMessages();
    m_container->SettleAccounts();
}

_bstr_t CFrame::GetDocumentation(long functionId)
{
    _bstr_t document;
    Check(Query<IDtmDocumentationPtr>(m_dtm, "GetDocumentation")
              ->GetDocumentation(WriteFunctionCall(functionId), document.GetAddress()),
          "GetDocumentation");
    return document;
}

_bstr_t CFrame::OpenControl(IUnknown* control, const _bstr_t& functionCall)
{
    // The number only goes up, also across DTMs, so a late request for "Control-1" cannot hit a
    // control opened after it.
    const std::string name = "Control-" + std::to_string(++m_openedControls);
    const _bstr_t invokeId = ToBstr(name);
    m_controls[name] = control;  // it may ask to be closed before Init returns
    Ask<IDtmActiveXControlPtr>(control, "The control's Init", &IDtmActiveXControl::Init, invokeId,
                               functionCall, IDtmPtr(m_dtm));
    return invokeId;
}

void CFrame::CloseControl(const _bstr_t& invokeId)
{
    const auto control = m_controls.find(FromBstr(invokeId));
    if (control == m_controls.end()) return;  // closed already, or opened by somebody else

    // The entry stays in the map until OnApplicationClosed removes it in React. That may happen
    // inside this call, and then the pointer copied for the call keeps the control alive.
    Ask<IDtmActiveXControlPtr>(control->second, "Closing the user interface",
                               &IDtmActiveXControl::PrepareToRelease);
}

void CFrame::React(const Call& call, Reply& reply)
{
    try
    {
        // With SaveLate the request is still accepted, but the data set is stored only when the
        // caller runs Save.
        if (call.method == "SaveRequest" && m_dtm && !m_savesLate) Save();
        if (call.method == "CloseActiveXControlRequest") CloseControl(ToBstr(call.arguments[0]));
    }
    catch (const std::runtime_error&)
    {
        // A failed save or closing becomes a refusal for the DTM and does not leave the handler as
        // an exception.
        reply.accepted = false;
    }
    // The entry is out of the map before the control is released, so a call made during its end
    // meets a map in order. An unknown id takes nothing out.
    if (call.method == "OnApplicationClosed") m_controls.extract(call.arguments[0]);
}

void CFrame::AddChild(const std::string& systemTag, IUnknown* dtm, const std::string& channelPath)
{
    m_container->AddChild(systemTag, dtm, channelPath);
}

void CFrame::On(const std::string& method, const Handler& handler)
{
    m_container->SetHandler(method, handler);
}

void CFrame::On(const std::string& method, const std::function<void()>& action)
{
    On(method, [action](const Call&, Reply&) { action(); });
}

void CFrame::Refuse(const std::string& method)
{
    // React is not run for a refused call, so refusing SaveRequest also means that nothing is
    // saved.
    On(method, [](const Call&, Reply& reply) { reply.accepted = false; });
}

void CFrame::Fail(const std::string& method, HRESULT result)
{
    On(method, [result](const Call&, Reply& reply) { reply.result = result; });
}

void CFrame::Answer(const std::string& method, const std::string& text)
{
    // The text is captured by value, because the handler stays in use long after this call has
    // returned.
    On(method, [text](const Call&, Reply& reply) { reply.text = text; });
}

void CFrame::Press(const std::string& button)
{
    Answer("UserDialog", CContainer::WriteDialogAnswer(button));
}

void CFrame::Accept(const std::string& method)
{
    On(method, Handler());
}

void CFrame::SaveLate(bool late)
{
    m_savesLate = late;
}

void CFrame::LeaveOut(const IID& interfaceId)
{
    m_container->LeaveOut(interfaceId);
}

std::vector<std::string> CFrame::TakeCalls()
{
    std::vector<std::string> result;
    // The record is emptied before the loop starts. TakeMethods empties the same record, so a call
    // shows up in only one of the two.
    for (const Call& call : std::exchange(m_container->GetRecord(), {})) result.push_back(call.ToString());
    return result;
}

std::vector<std::string> CFrame::TakeMethods()
{
    std::vector<std::string> result;
    for (const Call& call : std::exchange(m_container->GetRecord(), {})) result.push_back(call.method);
    return result;
}

std::vector<Call> CFrame::GetCalls(const std::string& method) const
{
    // A misspelt name would otherwise look like a method that was never called.
    CContainer::CheckMethod(method);
    std::vector<Call> result;
    for (const Call& call : m_container->GetRecord())
        if (call.method == method) result.push_back(call);
    return result;
}

bool CFrame::WaitFor(const std::string& method, size_t count) const
{
    // Counts without taking, so calls recorded before the wait count too: with one there already,
    // a count of 2 waits for one more.
    return WaitUntil([&] { return GetCalls(method).size() >= count; });
}

bool CFrame::IsLocked() const
{
    return m_container->IsLocked();
}

bool CFrame::ShowsProgress() const
{
    return m_container->ShowsProgress();
}

std::vector<std::string> CFrame::TakeBreaches()
{
    return m_container->TakeBreaches();
}
}  // namespace Bench
