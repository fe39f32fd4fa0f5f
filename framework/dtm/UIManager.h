#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Handles.h"
#include "framework/foundation/NotificationSink.h"

class CNotificationQueue;
class IContainerServices;
class IDTMNotification;
class _RegisteredUserControl;

// The user interfaces that are open on one DTM object: it tells each what happens, in order and from a thread
// of its own, and has the frame application open and close them. Any thread may notify.
class CUIManager : public INotificationSink
{
public:
    CUIManager();
    ~CUIManager() override;  // waits as Shutdown does, but closes nothing

    // A close thread keeps the services alive during its call, which may outlast the DTM object.
    void Initialize(std::weak_ptr<IContainerServices> containerServices, IDTMNotification& notification);

    // In the control's apartment. The name is its ProgID, or "ProgID.7=FunctionId" for function 7 alone.
    void RegisterControl(const _bstr_t& name, const _bstr_t& invokeId, IUnknown* control);
    void UnregisterControl(const _bstr_t& invokeId);                       // dispatches messages
    bool IsControlRegistered(const _bstr_t& name, long functionId) const;  // or its invoke id
    bool HasOpenControls() const;
    size_t CountControls() const;

    // Each control of this name, or the one with this invoke id.
    void NotifyControl(const _bstr_t& name, long id, const _bstr_t& text) override;
    void NotifyAllControls(long id, const _bstr_t& text) override;

    bool OpenActiveXControlRequest(long functionId);  // the frame application's answer; never throws
    bool CloseRequest(const _bstr_t& invokeId);       // whether a thread has started to ask for it
    void CloseAll();

    // Ends the notifications and has all controls closed. Then it dispatches messages until its threads have
    // ended, for a second at most: it may have been called from inside one of their calls.
    void Shutdown();

    // Lets go of the controls that the frame application has left open: each holds the DTM. Tells nobody.
    void Terminate();

private:
    using Control = std::unique_ptr<_RegisteredUserControl>;
    using Thread = std::shared_ptr<Threading::CThreadHandle>;

    void DestroyControl(Control control);

    // Under the lock.
    const _RegisteredUserControl* FindControl(const _bstr_t& name, long functionId) const;
    void StartDelivery();
    void Queue(const _RegisteredUserControl& control, long id, const _bstr_t& text);
    bool StartThread(std::function<void()> body);
    void CountClosed(size_t count);

    bool BeginClosing();
    bool IsClosing() const;
    void WaitForThreads();

    std::weak_ptr<IContainerServices> m_containerServices;
    IDTMNotification* m_notification = nullptr;

    mutable CCriticalSection m_section;  // held for memory work only
    std::vector<Control> m_controls;
    size_t m_openControls = 0;  // with those that are just being unregistered
    Threading::CEvent m_allClosed{true, true};
    bool m_closing = false;
    std::shared_ptr<CNotificationQueue> m_queue;  // from the first control on; its thread shares it
    std::vector<Thread> m_threads;                // that one and those of the close requests
};
