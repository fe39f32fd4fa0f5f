/*
 * Receives the parent's callbacks on a thread of its own and hands them to the owner's sink. Start
 * makes the shared connection and the thread; there ServeEvents registers the proxy in the
 * interface table, reports ready and pumps messages until it is told to stop. Callbacks pass
 * through Forward, which counts those running, so that Stop can cut off the sink and wait until
 * the count is zero. Owner, thread and proxy share the connection, so a late callback finds a null
 * sink and not a freed object.
 */
#include "framework/FF/CommunicationEvents.h"

#include <atomic>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/GIT.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/MessagePump.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/Thread.h"
#include "platform/com/Object.h"

// What the owner, the thread and the COM object share.
class CEventConnection
{
public:
    explicit CEventConnection(_IFdtCommunicationEvents2* sink) : m_sink(sink) {}

    // Once the sink is gone the parent still gets its S_OK.
    template <class Event>
    HRESULT Forward(Event&& event)
    {
        _IFdtCommunicationEvents2* sink;
        {
            const CAutoLock lock(m_section);
            if (!m_sink) return S_OK;
            sink = m_sink;
            m_running++;  // an event that calls out can meet the next one
            m_idle.Reset();
        }
        // Runs without the lock, so that Disconnect can clear the sink meanwhile. The copied
        // pointer stays good because Disconnect does not return before the count is back at zero.
        Guard("CCommunicationEvents::Forward", [&] { event(*sink); });

        const CAutoLock lock(m_section);
        // With one event inside another the count goes 1, 2, 1, 0, and only the last step reports
        // idle.
        if (!--m_running) m_idle.Set();
        return S_OK;
    }

    void Disconnect()
    {
        {
            const CAutoLock lock(m_section);
            // Cleared before the wait: new events now turn back, so the count can only fall.
            m_sink = nullptr;
        }
        WaitForHandleWithMessagePump(m_idle.GetHandle(), INFINITE);
        m_stop.Set();
    }

    Threading::CEvent m_ready{true, false};
    Threading::CEvent m_stop{true, false};
    Threading::CEvent m_released{true, false};  // by the parent and the interface table
    // Written by the thread before it sets m_ready, which Start awaits before the owner uses it.
    std::atomic<DWORD> m_cookie = 0;

private:
    CCriticalSection m_section;
    _IFdtCommunicationEvents2* m_sink;
    long m_running = 0;
    Threading::CEvent m_idle{true, true};
};

namespace
{
class CCommunicationEventsProxy : public CComObject<IFdtCommunicationEvents, IFdtCommunicationEvents2>
{
public:
    explicit CCommunicationEventsProxy(std::shared_ptr<CEventConnection> connection)
        : m_connection(std::move(connection))
    {
    }
    // Runs when the last reference is gone, and so ends the wait at the close of ServeEvents.
    ~CCommunicationEventsProxy() override { m_connection->m_released.Set(); }

    STDMETHODIMP OnAbort(BSTR reference) override
    {
        return m_connection->Forward([&](auto& sink) { sink.OnAbort(reference); });
    }
    STDMETHODIMP OnConnectResponse(BSTR invokeId, BSTR response) override
    {
        return m_connection->Forward([&](auto& sink) { sink.OnConnectResponse(invokeId, response); });
    }
    STDMETHODIMP OnDisconnectResponse(BSTR invokeId, BSTR response) override
    {
        return m_connection->Forward([&](auto& sink) { sink.OnDisconnectResponse(invokeId, response); });
    }
    STDMETHODIMP OnTransactionResponse(BSTR invokeId, BSTR response) override
    {
        return m_connection->Forward([&](auto& sink) { sink.OnTransactionResponse(invokeId, response); });
    }
    STDMETHODIMP OnConnectResponse2(BSTR invokeId, BSTR connectInformation, BSTR response) override
    {
        return m_connection->Forward([&](auto& sink)
                                     { sink.OnConnectResponse2(invokeId, connectInformation, response); });
    }

private:
    const std::shared_ptr<CEventConnection> m_connection;
};

void ServeEvents(const std::shared_ptr<CEventConnection>& connection)
{
    // The false takes over the new object's reference without adding another.
    IFdtCommunicationEventsPtr proxy(new CCommunicationEventsProxy(connection), false);
    if (WaitForSingleObject(connection->m_stop.GetHandle(), 0) == WAIT_OBJECT_0) return;  // ready too late

    connection->m_cookie = GetGIT().RegisterInterface(proxy, __uuidof(IFdtCommunicationEvents));
    // From here the table alone keeps the proxy alive; a reference kept here would hold back
    // m_released.
    proxy = nullptr;
    connection->m_ready.Set();
    WaitForHandleWithMessagePump(connection->m_stop.GetHandle(), INFINITE);

    // The parent lets go in its own time.
    GetGIT().RevokeInterface(connection->m_cookie);
    // Messages are pumped because the parent's release may arrive as one. After ten seconds the
    // thread ends anyway.
    WaitForHandleWithMessagePump(connection->m_released.GetHandle(), 10000);
}
}  // namespace

bool CCommunicationEvents::Start(_IFdtCommunicationEvents2* sink)
{
    // A second call keeps the first sink.
    if (m_connection) return true;

    m_connection = std::make_shared<CEventConnection>(sink);
    Threading::CThreadHandle thread;
    Threading::BeginThread(thread, [connection = m_connection] { ServeEvents(connection); });

    // The thread's handle is there so that a thread that ends early is noticed at once: index 0
    // means ready, index 1 ended.
    const HANDLE readyOrEnded[] = {m_connection->m_ready.GetHandle(), thread.GetHandle()};
    if (thread.IsValid() && WaitWithMessagePump(2, readyOrEnded, false, 10000) == WAIT_OBJECT_0) return true;

    // Sets m_stop too, so that a thread that gets ready late leaves without registering.
    Stop();
    return false;
}

void CCommunicationEvents::Stop()
{
    if (m_connection) m_connection->Disconnect();
    // The thread is not waited for; it holds its own share of the connection.
    m_connection = nullptr;
}

IFdtCommunicationEventsPtr CCommunicationEvents::GetInterface() const
{
    return m_connection ? GetGIT().Get<IFdtCommunicationEvents>(m_connection->m_cookie) : nullptr;
}
