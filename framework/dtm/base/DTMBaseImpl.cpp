/*
 * Wires the parts of a DTM together and keeps what the frame application hands over. Initialize
 * gives the parts references to this one object in its several roles, and Terminate cuts the ties
 * to outside objects in a fixed order. Frame interfaces are held as cookies of the global
 * interface table, stored by Keep and fetched again by GetContainer and GetCommunication. A
 * process-wide count decides when shared schemas and language texts are dropped.
 */
#include "framework/dtm/base/DTMBaseImpl.h"

#include <utility>

#include "framework/dtm/base/ChannelCollection.h"
#include "framework/foundation/GIT.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/MessageDecoupler.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLLoader.h"

namespace
{
// The DTM objects between Initialize and Terminate. They share schemas and language texts, in any apartment.
CCriticalSection processSection;
// Read and changed only under processSection.
long initializedObjects = 0;

void EnterProcess()
{
    const CAutoLock lock(processSection);
    ++initializedObjects;
}

template <class Interface>
void Keep(std::atomic<DWORD>& cookie, Interface* object)
{
    // The cookie is taken out in one atomic step, so two threads cannot revoke the same one. With
    // a null object it stays 0.
    GetGIT().RevokeInterface(cookie.exchange(0));
    if (object) cookie = GetGIT().RegisterInterface(object, __uuidof(Interface));
}
}  // namespace

// The base gets references to members that are constructed only after it, so its constructor may
// store them but must not use them.
CDTMBaseImpl::CDTMBaseImpl()
    : CFrameNotification(*this, *this, m_persistenceManager, m_uiManager,
                         std::bind_front(&CDTMBaseImpl::BuildPrintCall, this))
{
}

CDTMBaseImpl::~CDTMBaseImpl()
{
    Log(LOG_LEVEL_LIBRARY_TRACE, "CDTMBaseImpl::~CDTMBaseImpl");
}

void CDTMBaseImpl::Initialize(IDTMBaseCallback& callback, IDTMBaseCustomization& customization,
                              HMODULE module, const CMessageDecoupler* decoupler)
{
    // Counted before anything can throw, so that Terminate after a failed Initialize finds an
    // entry to take back.
    EnterProcess();
    m_callback = &callback;
    m_decouplerWindow = decoupler ? decoupler->GetWindow() : nullptr;

    m_linkedDTMs.SetOwner(this);
    // Comes before OnCreateChannelCollection, so a customization that takes its collection from
    // the satellite library can find it registered.
    SelfRegistration(module);
    m_channelDictionary = customization.OnCreateChannelCollection();

    m_persistenceAdapter.InitAdapter(*this, m_deviceType);
    m_persistenceManager.Initialize(*this, *this, *this, callback, m_persistenceAdapter);
    m_parameterDocument.Init(this, {});
    m_functionManager.Initialize(*this, *this, m_uiManager, &callback);
    // Needs an object already owned by a shared_ptr, otherwise the weak pointer is empty. A shared
    // pointer kept in this member would hold the DTM alive through itself.
    m_uiManager.Initialize(weak_from_this(), *this);
    m_onlineStateObserver.Initialize(m_stateMachine.GetStateTracker(), *this, *this, m_uiManager);
    m_versionExtender = std::make_unique<CFdtVersionExtender_1_2>(*this);
}

// Without the satellite library the DTM works too.
void CDTMBaseImpl::SelfRegistration(HMODULE module) const
{
    // A collection that can be created shows that the library is registered already.
    if (!module || CreateSatelliteChannelCollection()) return;

    const CLocation here("CDTMBaseImpl::SelfRegistration");
    const auto registerLibrary = [&] { return RegisterSatelliteLibrary(module); };
    if (!GuardResult(here, false, registerLibrary, GetInstanceText()))
        Log(LOG_LEVEL_LIBRARY_TRACE, here, L"The satellite library is not available");
}

void CDTMBaseImpl::Terminate()
{
    Log(LOG_LEVEL_LIBRARY_TRACE, "CDTMBaseImpl::Terminate");
    // Set first, because LockDataSet looks at it after the frame has answered.
    m_isTerminated = true;
    m_decouplerWindow = nullptr;
    {
        // The name is saved while the callback is still set, and both change under one lock, so a
        // holder of m_section sees either the callback or the saved text.
        const CAutoLock lock(m_section);
        m_lastInstanceText = GetInstanceText();
        m_callback = nullptr;
    }

    m_onlineStateObserver.Terminate();
    SetContainer(nullptr);
    SetCommunication(nullptr);
    m_stateMachine.GetStateTracker().UnregisterAll();
    m_uiManager.Terminate();  // a control that the frame has left open holds the DTM
    LeaveProcess();
    m_linkedDTMs.Clear();
    m_channelDictionary = nullptr;
}

// With two initialized objects, the first call takes the count from 2 to 1 and keeps the shared
// data; the second reaches 0 and clears it. A count already at 0 is reported and not lowered
// further.
void CDTMBaseImpl::LeaveProcess() const
{
    const CLocation here("CDTMBaseImpl::Terminate");
    {
        const CAutoLock lock(processSection);
        if (!initializedObjects)
            Log(LOG_LEVEL_WARNING, here, L"Imbalance between Initialize and Terminate detected!");
        else if (!--initializedObjects)
        {
            // Still under processSection, so a new object waits in EnterProcess until the clearing
            // is done.
            GetXMLLoader().Reset();
            GetLanguageSupport().Clear();
        }
    }
    // The count spans all DTM objects, so the warning may concern a child that another DTM still
    // holds.
    if (m_takenChildren)
        Log(LOG_LEVEL_WARNING, here,
            L"Imbalance between GetDTMForSystemTag and ReleaseDTMForSystemTag detected!");
}

void CDTMBaseImpl::Log(LogLevel level, const CLocation& here, const _bstr_t& message,
                       const _bstr_t& details) const
{
    if (GetLogger().IsLogged(level)) GetLogger().Log(level, GetInstanceText(), here, message, details);
}

IDTMBaseCallback& CDTMBaseImpl::GetCallback(const CLocation& here) const
{
    // Read once into a local, since Terminate may null the member between the test and the use.
    IDTMBaseCallback* const callback = m_callback;
    if (!callback) throw CBaseException(here, ErrorNotInitialized);
    return *callback;
}

void CDTMBaseImpl::UpdateParameterDocument(CDTMParameterDocument& document)
{
    GetCallback("CDTMBaseImpl::UpdateParameterDocument").Callback_UpdateParameterDocument(document);
}

_bstr_t CDTMBaseImpl::BuildPrintCall(long functionId, bool checkPrintable) const
{
    return m_functionManager.BuildPrintFunctionCall(functionId, checkPrintable, PhaseNotSupported,
                                                    NoApplicationId);
}

void CDTMBaseImpl::SetContainer(IFdtContainer* container)
{
    Keep(m_containerCookie, container);
    _bstr_t path;
    // The former path stays when the container is null or gives none.
    if (container && SUCCEEDED(container->GetXMLSchemaPath(path.GetAddress()))) m_schemaPath = path;
}

void CDTMBaseImpl::SetCommunication(IFdtCommunication* communication)
{
    Keep(m_communicationCookie, communication);
}

void CDTMBaseImpl::SignalError(const _bstr_t& text)
{
    // An error in state Up with a device type set is kept; with an empty device type it goes
    // straight on.
    const bool isLoading = GetState() == DtmState::Up && !m_deviceType.IsEmpty();
    if (isLoading)
        m_loadErrors.push_back(text);
    else
        CFrameNotification::SignalError(text);
}

void CDTMBaseImpl::SignalLoadErrors()
{
    // The list is emptied before the first text goes out, so an error signalled meanwhile cannot
    // disturb the loop.
    for (const _bstr_t& text : std::exchange(m_loadErrors, {})) CFrameNotification::SignalError(text);
}

IFdtContainerPtr CDTMBaseImpl::GetContainer() const
{
    // Fetched anew on each call, because the table gives a pointer that fits the calling
    // apartment.
    return GetGIT().Get<IFdtContainer>(m_containerCookie);
}

IFdtCommunicationPtr CDTMBaseImpl::GetCommunication() const
{
    return GetGIT().Get<IFdtCommunication>(m_communicationCookie);
}

void CDTMBaseImpl::SetUserInfo(const _bstr_t& document)
{
    Convert("CDTMBaseImpl::SetUserInfo", [&] { m_userInfo.LoadFromXML(document); });
}

void CDTMBaseImpl::SetDeviceType(const CDeviceType& deviceType)
{
    Log(LOG_LEVEL_LIBRARY_TRACE, "CDTMBaseImpl::SetDeviceType");
    deviceType.Clone(m_deviceType);
}

void CDTMBaseImpl::SetFdtVersion(long version)
{
    // The same version keeps the extender and the pointers handed out by GetFdtVersionExtender; a
    // change destroys the former one.
    if (m_versionExtender && m_versionExtender->GetVersionId() == version) return;

    const CLocation here("CDTMBaseImpl::SetFdtVersion");
    if (version == FdtVersion_1_2_1)
        m_versionExtender = std::make_unique<CFdtVersionExtender_1_2_1>(*this);
    else
    {
        if (version != FdtVersion_1_2) Log(LOG_LEVEL_WARNING, here, L"Unknown Fdt Version, fall back to 1.2");
        m_versionExtender = std::make_unique<CFdtVersionExtender_1_2>(*this);
    }
    Log(LOG_LEVEL_LIBRARY_TRACE, here, L"Running in " + FdtVersionToString(GetFdtVersion()));
}

void CDTMBaseImpl::RegisterLibraryNotification(LibraryNotification notification, BYTE flag)
{
    Convert("CDTMBaseImpl::RegisterLibraryNotification",
            [&] { m_libraryNotifications.at(notification) = flag; });
}

BYTE CDTMBaseImpl::IsLibraryNotificationRegistered(LibraryNotification notification) const
{
    // LibrarySystemGuiLabelChanged is the highest valid index; beyond it, at throws
    // std::out_of_range.
    return m_libraryNotifications.at(notification);
}

BYTE CDTMBaseImpl::NotifyLibrary(LibraryNotification notification)
{
    const BYTE flag = IsLibraryNotificationRegistered(notification);
    IDTMBaseCallback* const callback = m_callback;
    // Only the exact value 1 reaches the device DTM. A flag of 2 is returned to the caller without
    // a callback.
    if (callback && flag == LibraryNotificationOn) callback->Callback_OnPersistenceEvent(notification);
    return flag;
}

void CDTMBaseImpl::AddChannel(const _bstr_t& name, IFdtChannel* channel)
{
    const IChannelDictionaryAdminPtr administration = m_channelDictionary;
    if (!administration) return;

    // The channel gets its id before it joins the collection. One without IChannelConfiguration is
    // added all the same.
    if (const IChannelConfigurationPtr configuration = channel) configuration->SetChannelId(name);
    _com_util::CheckError(administration->Add(name, channel));
}

void CDTMBaseImpl::CallChannelDictionaryAdmin()
{
    if (const IChannelDictionaryAdminPtr administration = m_channelDictionary) administration->Reserved8();
}

IFdtChannelPtr CDTMBaseImpl::FindChannelByName(const _bstr_t& name) const
{
    IFdtChannelPtr item;
    // Needs the collection, which Terminate lets go.
    const HRESULT result = m_channelDictionary->Item(_variant_t(name), &item);
    const IFdtChannelPtr channel = IUnknownPtr(item);  // the satellite's collection may give any interface
    if (FAILED(result) || !channel)
        throw CBaseException("CDTMBaseImpl::FindChannelByName", ErrorChannelNotFound, name);
    return channel;
}
