/*
 * Hands notifications from other threads to their controls on one delivering thread. Push and
 * RemoveNotifications change the deque under m_section; Deliver waits for an entry, fetches the
 * control's proxy from the global interface table and passes on the entries grouped for it. While
 * that goes on, m_cookieInHand names the control, so that RemoveNotifications can wait for
 * m_delivered. The controls are called without the section held and may push again from inside a
 * call.
 */
#include "framework/dtm/NotificationQueue.h"

#include <algorithm>

#include "framework/foundation/GIT.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/MessagePump.h"
#include "platform/interfaces/FdtInterfaces.h"
#include "platform/interfaces/UpdateUIProxy.h"

namespace
{
constexpr DWORD DeliveryPatience = 100;  // ms
}

void _Notification::Execute(IUpdateUI* control) const
{
    if (!control) return;

    const _variant_t data(text.length() ? text : _bstr_t(L""));  // never a null text
    _com_util::CheckError(control->UpdateUI(id, data));
}

void CNotificationQueue::Push(const _Notification& notification)
{
    const CAutoLock lock(m_section);
    m_waiting.push_back(notification);
    m_changed.Set();
}

void CNotificationQueue::RemoveNotifications(DWORD cookie)
{
    {
        const CAutoLock lock(m_section);
        std::erase_if(m_waiting, [&](const _Notification& waiting) { return waiting.cookie == cookie; });
        if (m_cookieInHand != cookie) return;
        // Reset under the same lock under which Deliver clears the cookie and sets the event, so
        // the signal cannot get lost between this check and the wait.
        m_delivered.Reset();
    }
    WaitForHandleWithMessagePump(m_delivered.GetHandle(), DeliveryPatience);
}

void CNotificationQueue::Stop()
{
    const CAutoLock lock(m_section);
    // A call already under way is not interrupted; after it, TakeNextFor and WaitForNext both see
    // the flag and Deliver returns.
    m_stopped = true;
    m_waiting.clear();
    m_changed.Set();
}

void CNotificationQueue::Deliver()
{
    const CLocation here = "CNotificationQueue::Deliver";
    Guard(here, ProvideUpdateUIProxy);
    while (std::optional<_Notification> next = WaitForNext())
    {
        // One proxy for all that follow each other: building it costs far more than a call.
        const auto deliver = [&]
        {
            const IUpdateUIPtr control = CGIT::GetInstance().Get<IDtmActiveXControl>(next->cookie);
            // Each notification has a guard of its own, so one that fails does not keep the next
            // from the control.
            for (; next; next = TakeNextFor(next->cookie)) Guard(here, [&] { next->Execute(control); });
        };
        Guard(here, deliver);

        const CAutoLock lock(m_section);
        m_cookieInHand = 0;
        m_delivered.Set();
    }
}

std::optional<_Notification> CNotificationQueue::TakeNextFor(DWORD cookie)
{
    const CAutoLock lock(m_section);
    if (m_stopped || m_waiting.empty() || m_waiting.front().cookie != cookie) return std::nullopt;

    const _Notification next = m_waiting.front();
    m_waiting.pop_front();
    return next;
}

std::optional<_Notification> CNotificationQueue::WaitForNext()
{
    for (;;)
    {
        CAutoLock lock(m_section);
        if (m_stopped) return std::nullopt;
        if (!m_waiting.empty())
        {
            // Waiting A1 B1 A2 becomes A1 A2 B1. An A3 pushed during the delivery stands behind
            // B1, where TakeNextFor ends the group.
            m_cookieInHand = m_waiting.front().cookie;
            // What comes meanwhile has its turn after the others', else one control could keep them waiting.
            std::ranges::stable_partition(m_waiting, [&](const _Notification& waiting)
                                          { return waiting.cookie == m_cookieInHand; });
            return TakeNextFor(m_cookieInHand);
        }
        lock.Unlock();
        WaitForHandleWithMessagePump(m_changed.GetHandle(), INFINITE);
    }
}
