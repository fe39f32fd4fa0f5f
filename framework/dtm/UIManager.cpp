#include "framework/dtm/UIManager.h"

#include <algorithm>
#include <utility>

#include "framework/dtm/ContainerServices.h"
#include "framework/dtm/NotificationQueue.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/GIT.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/MessagePump.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/Thread.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "platform/interfaces/UpdateUIProxy.h"

using Threading::CThreadHandle;

namespace
{
constexpr DWORD ClosingPatience = 100;  // ms
constexpr DWORD ThreadPatience = 1000;  // ms
constexpr long NoFunction = -1;
constexpr wchar_t FunctionIdMark[] = L"=FunctionId";

// The prefix "ops" is not used; frame applications have always got it in this spelling.
constexpr wchar_t FunctionCallTemplate[] =
    L"<?xml version='1.0'?><FDT xmlns='x-schema:DTMFunctionCallSchema.xml' "
    L"xmlns:func='x-schema:DTMFunctionsSchema.xml' xmlns:appId='x-schema:FDTApplicationIdSchema.xml' "
    L"xmlns:ops='xschema:FDTOperationPhaseSchema.xml' ><FDTFunctionCall func:functionId='0' /></FDT>";

bool HasEnded(const CThreadHandle& thread)
{
    return WaitForSingleObject(thread.GetHandle(), 0) == WAIT_OBJECT_0;
}
}  // namespace

// An open user interface. It holds the control in the global interface table, so it never ends under a lock.
class _RegisteredUserControl
{
public:
    _RegisteredUserControl() = default;
    _RegisteredUserControl(const _RegisteredUserControl&) = delete;
    _RegisteredUserControl& operator=(const _RegisteredUserControl&) = delete;
    ~_RegisteredUserControl() { CGIT::GetInstance().RevokeInterface(m_cookie); }

    void Initialize(const _bstr_t& name, const _bstr_t& invokeId, IUnknown* control)
    {
        m_name = name;
        m_invokeId = invokeId;
        if (!control) return;

        const CLocation here = "_RegisteredUserControl::Initialize";
        Guard(here, ProvideUpdateUIProxy);
        m_cookie =
            Convert(here, [&]
                    { return CGIT::GetInstance().RegisterInterface(control, __uuidof(IDtmActiveXControl)); });
    }

    bool Matches(const _bstr_t& name, long functionId) const
    {
        if (!CStringUtilities::EndsWith(m_name, FunctionIdMark)) return ToView(m_name) == ToView(name);
        return m_name == name + L"." + CConversions::long_to_bstr(functionId) + FunctionIdMark;
    }

    const _bstr_t& GetInvokeId() const { return m_invokeId; }
    DWORD GetCookie() const { return m_cookie; }  // 0: registered without an object

private:
    _bstr_t m_name;
    _bstr_t m_invokeId;
    DWORD m_cookie = 0;
};

CUIManager::CUIManager() = default;

CUIManager::~CUIManager()
{
    Terminate();
    Guard("CUIManager::~CUIManager", [&] { WaitForThreads(); });
}

void CUIManager::Initialize(std::weak_ptr<IContainerServices> containerServices,
                            IDTMNotification& notification)
{
    m_containerServices = std::move(containerServices);
    m_notification = &notification;
}

// ---- The list ----

void CUIManager::RegisterControl(const _bstr_t& name, const _bstr_t& invokeId, IUnknown* control)
{
    Control entry = std::make_unique<_RegisteredUserControl>();
    entry->Initialize(name, invokeId, control);
    {
        const CAutoLock lock(m_section);
        if (!m_queue && !m_closing) StartDelivery();
        m_controls.push_back(std::move(entry));
        ++m_openControls;
        m_allClosed.Reset();
    }
    m_notification->SignalFunctionChanged();
}

void CUIManager::UnregisterControl(const _bstr_t& invokeId)
{
    CAutoLock lock(m_section);
    const auto found =
        std::ranges::find_if(m_controls, [&](const Control& control)
                             { return CStringUtilities::IsEqual(control->GetInvokeId(), invokeId, true); });
    if (found == m_controls.end()) return;

    Control control = std::move(*found);
    m_controls.erase(found);
    const std::shared_ptr<CNotificationQueue> queue = m_queue;
    lock.Unlock();

    if (queue && control->GetCookie()) queue->RemoveNotifications(control->GetCookie());
    DestroyControl(std::move(control));
    if (!IsClosing()) m_notification->SignalFunctionChanged();
}

void CUIManager::DestroyControl(Control control)
{
    const _bstr_t invokeId = control->GetInvokeId();
    control.reset();
    {
        const CAutoLock lock(m_section);
        CountClosed(1);
    }
    m_notification->SingalApplicationClosed(invokeId);
    GetLogger().Log(LOG_LEVEL_LIBRARY_TRACE, {}, "CUIManager::DestroyControl", L"ActiveX is released", {});
}

void CUIManager::CountClosed(size_t count)
{
    m_openControls -= count;
    if (!m_openControls) m_allClosed.Set();
}

bool CUIManager::IsControlRegistered(const _bstr_t& name, long functionId) const
{
    const CAutoLock lock(m_section);
    return FindControl(name, functionId) != nullptr;
}

bool CUIManager::HasOpenControls() const
{
    const CAutoLock lock(m_section);
    return m_openControls != 0;
}

size_t CUIManager::CountControls() const
{
    const CAutoLock lock(m_section);
    return m_controls.size();
}

const _RegisteredUserControl* CUIManager::FindControl(const _bstr_t& name, long functionId) const
{
    for (const Control& control : m_controls)
        if (control->Matches(name, functionId) || control->GetInvokeId() == name) return control.get();
    return nullptr;
}

// ---- Notifications ----

void CUIManager::StartDelivery()
{
    const auto queue = std::make_shared<CNotificationQueue>();
    if (!StartThread([queue] { queue->Deliver(); }))
        throw CBaseException("CUIManager::StartDelivery", ErrorCreateThread);
    m_queue = queue;
}

// Two controls may have one name. The pages of a method are for one of them, which gives its invoke id.
void CUIManager::NotifyControl(const _bstr_t& name, long id, const _bstr_t& text)
{
    const CAutoLock lock(m_section);
    for (const Control& control : m_controls)
        if (control->Matches(name, NoFunction) || control->GetInvokeId() == name) Queue(*control, id, text);
}

void CUIManager::NotifyAllControls(long id, const _bstr_t& text)
{
    const CAutoLock lock(m_section);
    for (const Control& control : m_controls) Queue(*control, id, text);
}

void CUIManager::Queue(const _RegisteredUserControl& control, long id, const _bstr_t& text)
{
    if (!m_closing && control.GetCookie()) m_queue->Push({control.GetCookie(), id, text});
}

// ---- Opening and closing ----

bool CUIManager::OpenActiveXControlRequest(long functionId)
{
    const auto request = [&]
    {
        const IXMLDOMDocument2Ptr call = LoadFdtXml(FunctionCallTemplate, false);
        CXMLUtilities::SetNodeValue(call, L"//@func:functionId", CConversions::long_to_bstr(functionId));
        const std::shared_ptr<IContainerServices> services = m_containerServices.lock();
        return services && services->OpenActiveXControlRequest(GetXml(call));
    };
    return GuardResult("CUIManager::OpenActiveXControlRequest", false, request);
}

// On a thread of its own, because the control that asks cannot be destroyed inside its own call.
bool CUIManager::CloseRequest(const _bstr_t& invokeId)
{
    const CAutoLock lock(m_section);
    if (m_closing) return false;  // Shutdown has asked for all; this call could come after the release
    if (m_containerServices.expired()) return false;

    return StartThread(
        [containerServices = m_containerServices, invokeId]
        {
            if (const std::shared_ptr<IContainerServices> services = containerServices.lock())
                services->CloseActiveXRequest(invokeId, false);
        });
}

void CUIManager::CloseAll()
{
    if (!HasOpenControls())
    {
        GetLogger().Log(LOG_LEVEL_LIBRARY_TRACE, {}, "CUIManager::CloseAll",
                        L"No ActiveX control is left open!", {});
        return;
    }

    std::vector<_bstr_t> invokeIds;
    {
        const CAutoLock lock(m_section);
        for (const Control& control : m_controls) invokeIds.push_back(control->GetInvokeId());
    }
    if (const std::shared_ptr<IContainerServices> services = m_containerServices.lock())
        for (const _bstr_t& invokeId : invokeIds) services->CloseActiveXRequest(invokeId, false);
    WaitForHandleWithMessagePump(m_allClosed.GetHandle(), ClosingPatience);
}

// ---- The end ----

void CUIManager::Shutdown()
{
    if (!BeginClosing()) return;

    CloseAll();
    WaitForThreads();
}

void CUIManager::Terminate()
{
    BeginClosing();

    std::vector<Control> leftOpen;  // they end after the lock
    const CAutoLock lock(m_section);
    leftOpen.swap(m_controls);
    CountClosed(leftOpen.size());
}

// False when that has happened before.
bool CUIManager::BeginClosing()
{
    const CAutoLock lock(m_section);
    if (m_queue) m_queue->Stop();
    return !std::exchange(m_closing, true);
}

bool CUIManager::IsClosing() const
{
    const CAutoLock lock(m_section);
    return m_closing;
}

bool CUIManager::StartThread(std::function<void()> body)
{
    const auto thread = std::make_shared<CThreadHandle>();
    std::erase_if(m_threads, [](const Thread& earlier) { return HasEnded(*earlier); });
    Threading::BeginThread(*thread, std::move(body));
    if (thread->IsValid()) m_threads.push_back(thread);
    return thread->IsValid();
}

void CUIManager::WaitForThreads()
{
    CAutoLock lock(m_section);
    const std::vector<Thread> threads = m_threads;
    lock.Unlock();

    const CQuitKeeper keeper;
    const DWORD start = GetTickCount();
    for (const Thread& thread : threads)
    {
        if (thread->GetId() == GetCurrentThreadId()) continue;  // a close thread that was the last owner

        const DWORD waited = std::min(GetTickCount() - start, ThreadPatience);
        WaitForHandleWithMessagePump(thread->GetHandle(), ThreadPatience - waited);
    }
}
