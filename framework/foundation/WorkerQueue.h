#pragma once

#include <algorithm>
#include <atomic>
#include <functional>
#include <list>
#include <memory>
#include <stdexcept>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/Handles.h"
#include "framework/foundation/MessagePump.h"
#include "framework/foundation/Thread.h"

namespace Threading
{
// Selects queued items.
template <class Item>
class CPredicateBase
{
public:
    virtual ~CPredicateBase() = default;
    virtual bool operator()(Item*) const { return false; }
};

// One thread that handles items one after the other. Every operation may be called from any thread; none
// holds a lock while an item is handled or deleted.
template <class Owner, class Item>
class CWorkerQueue
{
public:
    CWorkerQueue(bool ownsItems, bool withCom) : m_ownsItems(ownsItems), m_withCom(withCom) {}
    CWorkerQueue(const CWorkerQueue&) = delete;
    CWorkerQueue& operator=(const CWorkerQueue&) = delete;
    virtual ~CWorkerQueue();  // drops what is queued and waits for the item in hand

    template <class Result>
    void Start(Owner* owner, Result (Owner::*handler)(Item*));
    // Takes no more items and waits until the queued ones are handled. False: the time was too short.
    bool Stop(bool pumpMessages, DWORD milliseconds = INFINITE);
    bool IsRunning() const;

    bool PushBack(Item* item) { return Push(item, All); }  // false: the item stays with the caller
    bool PushFront(Item* item) { return Push(item, None); }
    void PushBack(std::unique_ptr<Item>& item) { PushBehind(item, All); }  // the same; null once it is queued
    void PushFront(std::unique_ptr<Item>& item) { PushBehind(item, None); }
    // Behind the last that is selected, or in front of all.
    void PushBehind(std::unique_ptr<Item>& item, const std::function<bool(const Item*)>& selects)
    {
        if (Push(item.get(), selects)) (void)item.release();
    }
    unsigned GetCount() const;
    void Visit(const std::function<void(Item*)>& visitor) const;  // all that wait; it must call nobody
    unsigned Flush(const CPredicateBase<Item>& predicate);        // the number of items taken out
    virtual Item* Pop();                                          // for the queue's own thread

    void Pause();  // after the item in hand; a push into an empty queue ends it
    void Resume();
    bool IsPaused() const { return m_paused; }

private:
    static bool All(const Item*) { return true; }
    static bool None(const Item*) { return false; }
    bool Push(Item* item, const std::function<bool(const Item*)>& selects);
    void Run(const std::function<void(Item*)>& handler);
    void Delete(Item* item) const;

    const bool m_ownsItems;
    const bool m_withCom;

    std::list<Item*> m_items;
    mutable CCriticalSection m_listSection;

    std::shared_ptr<CThreadHandle> m_thread;  // null when stopped; everybody in Stop waits with it
    bool m_accepting = false;
    mutable CCriticalSection m_stateSection;  // taken before the list's

    // In the order in which the thread obeys them.
    CEvent m_pause{false, false}, m_work{true, false}, m_stop{true, false};
    CEvent m_resume{false, false};
    std::atomic<bool> m_paused = false;
};

template <class Owner, class Item>
CWorkerQueue<Owner, Item>::~CWorkerQueue()
{
    struct : CPredicateBase<Item>
    {
        bool operator()(Item*) const override { return true; }
    } everything;
    Flush(everything);
    Stop(true);
}

template <class Owner, class Item>
template <class Result>
void CWorkerQueue<Owner, Item>::Start(Owner* owner, Result (Owner::*handler)(Item*))
{
    const CAutoLock lock(m_stateSection);
    if (m_thread) return;

    m_stop.Reset();
    auto thread = std::make_shared<CThreadHandle>();
    BeginThread(
        *thread, [=, this] { Run([=](Item* item) { (owner->*handler)(item); }); }, m_withCom);
    if (!thread->IsValid()) throw std::runtime_error("CWorkerQueue: Thread creation failed!");

    m_thread = thread;
    m_accepting = true;
}

template <class Owner, class Item>
bool CWorkerQueue<Owner, Item>::Stop(bool pumpMessages, DWORD milliseconds)
{
    std::shared_ptr<CThreadHandle> thread;
    {
        const CAutoLock lock(m_stateSection);
        if (!m_thread) return true;
        thread = m_thread;
        m_accepting = false;
        m_stop.Set();  // still locked: later it could end the thread of the next Start
    }
    const bool hasEnded = pumpMessages
                              ? WaitForHandleWithMessagePump(thread->GetHandle(), milliseconds)
                              : WaitForSingleObject(thread->GetHandle(), milliseconds) == WAIT_OBJECT_0;
    if (!hasEnded) return false;

    const CAutoLock lock(m_stateSection);
    if (m_thread == thread) m_thread.reset();  // another Stop may have been here, and a new Start
    return true;
}

template <class Owner, class Item>
bool CWorkerQueue<Owner, Item>::IsRunning() const
{
    const CAutoLock lock(m_stateSection);
    return m_thread != nullptr;
}

template <class Owner, class Item>
bool CWorkerQueue<Owner, Item>::Push(Item* item, const std::function<bool(const Item*)>& selects)
{
    const CAutoLock lock(m_stateSection);
    if (!m_accepting) return false;

    const CAutoLock listLock(m_listSection);
    m_items.insert(std::find_if(m_items.rbegin(), m_items.rend(), selects).base(), item);
    if (m_items.size() == 1)
    {
        Resume();
        m_work.Set();
    }
    return true;
}

template <class Owner, class Item>
unsigned CWorkerQueue<Owner, Item>::GetCount() const
{
    const CAutoLock lock(m_listSection);
    return static_cast<unsigned>(m_items.size());
}

template <class Owner, class Item>
void CWorkerQueue<Owner, Item>::Visit(const std::function<void(Item*)>& visitor) const
{
    const CAutoLock lock(m_listSection);
    std::ranges::for_each(m_items, visitor);
}

template <class Owner, class Item>
unsigned CWorkerQueue<Owner, Item>::Flush(const CPredicateBase<Item>& predicate)
{
    std::list<Item*> flushed;
    {
        const CAutoLock lock(m_listSection);
        const auto matching = std::stable_partition(m_items.begin(), m_items.end(),
                                                    [&](Item* item) { return !predicate(item); });
        flushed.splice(flushed.end(), m_items, matching, m_items.end());
    }
    for (Item* item : flushed) Delete(item);
    return static_cast<unsigned>(flushed.size());
}

template <class Owner, class Item>
Item* CWorkerQueue<Owner, Item>::Pop()
{
    const CAutoLock lock(m_listSection);
    Item* item = nullptr;
    if (!m_items.empty())
    {
        item = m_items.front();
        m_items.pop_front();
    }
    if (m_items.empty()) m_work.Reset();
    return item;
}

template <class Owner, class Item>
void CWorkerQueue<Owner, Item>::Pause()
{
    m_resume.Reset();
    m_pause.Set();
}

template <class Owner, class Item>
void CWorkerQueue<Owner, Item>::Resume()
{
    m_pause.Reset();
    m_resume.Set();
}

template <class Owner, class Item>
void CWorkerQueue<Owner, Item>::Run(const std::function<void(Item*)>& handler)
{
    // Work goes before a stop, so that nothing accepted is left undone.
    const HANDLE requests[] = {m_pause.GetHandle(), m_work.GetHandle(), m_stop.GetHandle()};
    const HANDLE endOfPause[] = {m_resume.GetHandle(), m_stop.GetHandle()};
    for (;;)
    {
        switch (WaitWithMessagePump(3, requests, false, INFINITE))
        {
        case WAIT_OBJECT_0:
            m_paused = true;
            WaitWithMessagePump(2, endOfPause, false, INFINITE);
            m_paused = false;
            break;
        case WAIT_OBJECT_0 + 1:
            if (Item* item = Pop())
            {
                Guard("CWorkerQueue::Run", [&] { handler(item); });
                Delete(item);
            }
            break;
        default:
            return;
        }
    }
}

template <class Owner, class Item>
void CWorkerQueue<Owner, Item>::Delete(Item* item) const
{
    if (m_ownsItems) delete item;
}
}  // namespace Threading
