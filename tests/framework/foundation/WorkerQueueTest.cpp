/*
 * Drives a worker queue from the test thread while its handler notes the name of each item in a
 * string. The item "." blocks the handler at a gate, so a test can fill, flush, pause or stop the
 * queue while nothing is taken from it, and then calls Open to let it go on. The notes are read
 * once the queue has stopped or paused, since the worker writes them without a lock. A count of
 * living items shows whether each one was deleted.
 */
#include "framework/foundation/WorkerQueue.h"

#include <string>

#include <gtest/gtest.h>

#include "framework/foundation/GIT.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/framework/foundation/Apartment.h"
#include "tests/support/WaitUntil.h"

using Threading::CThreadHandle;

namespace
{
struct CItem
{
    // Atomic because items are made on the test thread and may be deleted on the worker.
    static inline std::atomic<int> alive = 0;

    explicit CItem(char itemName) : name(itemName) { ++alive; }
    CItem(const CItem&) = delete;
    CItem& operator=(const CItem&) = delete;
    ~CItem() { --alive; }

    const char name;
};

struct CSelectName : Threading::CPredicateBase<CItem>
{
    explicit CSelectName(char selected) : name(selected) {}
    bool operator()(CItem* item) const override { return item->name == name; }

    const char name;
};

// Notes what it handles. "!" fails, "o" makes a COM object, "." holds the queue up until Open.
class WorkerQueue : public testing::Test
{
protected:
    using Queue = Threading::CWorkerQueue<WorkerQueue, CItem>;

    // This body runs before the members are destroyed, so the queue still exists: a test must have
    // stopped or emptied it by its end, or the count is not 0.
    ~WorkerQueue() override { EXPECT_EQ(CItem::alive, 0); }

    void Handle(CItem* item)
    {
        m_handled += item->name;
        if (item->name == '!') throw std::runtime_error("the device refused");
        // The object belongs to the worker's apartment. The cookie lets the test thread fetch a
        // pointer that it may use itself.
        if (item->name == 'o')
            m_cookie = GetGIT().RegisterInterface(CContainer::Create([](const _bstr_t&) { return true; }),
                                                  __uuidof(IFdtContainer));
        if (item->name != '.') return;
        m_atGate.Set();
        WaitForHandleWithMessagePump(m_gate.GetHandle(), INFINITE);
    }

    void Start() { m_queue->Start(this, &WorkerQueue::Handle); }
    void StartAtGate()
    {
        Start();
        Push(".");
        // From here on the worker is inside Handle with ".", so what is pushed next stays in the
        // queue until Open.
        WaitForSingleObject(m_atGate.GetHandle(), INFINITE);
    }
    void Open() { m_gate.Set(); }

    void Push(const std::string& names)
    {
        // The queue owns an item once it has accepted it. After a refusal the item still belongs
        // to the caller.
        for (char name : names) EXPECT_TRUE(m_queue->PushBack(new CItem(name)));
    }

    Threading::CEvent m_atGate{true, false}, m_gate{true, false};
    std::string m_handled;
    DWORD m_cookie = 0;
    // Declared last and so destroyed first: the handler may still use the events and the string
    // above while the queue comes to its end.
    std::unique_ptr<Queue> m_queue = std::make_unique<Queue>(true, true);
};

TEST_F(WorkerQueue, HandlesAllInTheirOrderBeforeItStops)
{
    StartAtGate();
    Push("ab!c");
    EXPECT_TRUE(m_queue->PushFront(new CItem('1')));
    // The four pushed names and "1"; the item at the gate has already left the queue.
    EXPECT_EQ(m_queue->GetCount(), 5u);
    Start();  // runs already
    Open();
    m_queue->Stop(false);
    EXPECT_EQ(m_handled, ".1ab!c");
    EXPECT_FALSE(m_queue->IsRunning());

    Start();
    Push("d");
    m_queue->Stop(true);
    EXPECT_EQ(m_handled, ".1ab!cd");
}

TEST_F(WorkerQueue, TakesNothingUnlessItRuns)
{
    CItem item('a');
    // The item lives on the stack, so a queue that deleted what it refuses would break here.
    EXPECT_FALSE(m_queue->PushBack(&item));
    StartAtGate();
    CThreadHandle stopping;
    Threading::BeginThread(stopping, [&] { m_queue->Stop(false); });
    const auto isRefused = [&]
    {
        auto next = std::make_unique<CItem>('b');
        if (!m_queue->PushBack(next.get())) return true;
        next.release();
        return false;
    };
    WaitUntil(isRefused);
    // The other thread's Stop already makes the queue refuse items, but the worker is still at the
    // gate. A wait of 0 therefore fails, and the queue still counts as running.
    EXPECT_FALSE(m_queue->Stop(true, 0));
    EXPECT_TRUE(m_queue->IsRunning());
    Open();
    EXPECT_TRUE(m_queue->Stop(false));  // waits for the same end
    EXPECT_FALSE(m_queue->IsRunning());
    WaitForSingleObject(stopping.GetHandle(), INFINITE);
    EXPECT_FALSE(m_queue->PushFront(&item));
}

TEST_F(WorkerQueue, FlushesWhatIsSelected)
{
    StartAtGate();
    Push("abcab");
    EXPECT_EQ(m_queue->Flush(CSelectName('a')), 2u);
    EXPECT_EQ(m_queue->Flush(CSelectName('x')), 0u);
    // Three items are left in the queue, "b", "c" and "b", and the fourth is "." in the handler.
    // The two flushed ones are deleted at once, not at the stop.
    EXPECT_EQ(CItem::alive, 4);
    Open();
    m_queue->Stop(false);
    EXPECT_EQ(m_handled, ".bcb");
}

TEST_F(WorkerQueue, PausesBetweenTwoItems)
{
    StartAtGate();
    Push("ab");
    // The handler is busy with ".", so the pause takes effect after that item and before "a".
    m_queue->Pause();
    Open();
    WaitUntil([&] { return m_queue->IsPaused(); });
    EXPECT_EQ(m_handled, ".");

    m_queue->Flush(CSelectName('a'));
    m_queue->Flush(CSelectName('b'));
    Push("c");  // into the empty queue: it goes on
    WaitUntil([&] { return !m_queue->IsPaused(); });

    m_queue->Pause();  // a stop ends this one
    m_queue->Stop(false);
    EXPECT_EQ(m_handled, ".c");
}

TEST_F(WorkerQueue, ServesCallsWhileItWaits)
{
    Start();
    Push("o");
    // Items are handled in order, so once "." has reached the gate "o" is done and m_cookie is
    // set.
    StartAtGate();
    m_queue->Pause();
    Open();
    WaitUntil([&] { return m_queue->IsPaused(); });

    VARIANT_BOOL result = VARIANT_FALSE;
    // The call has to run on the worker's thread and returns only if that thread serves messages
    // while it is paused. The second call checks the same after Resume.
    EXPECT_EQ(GetGIT().Get<IFdtContainer>(m_cookie)->LockDataSet(_bstr_t(L""), &result), S_OK);
    EXPECT_EQ(result, VARIANT_TRUE);
    m_queue->Resume();
    EXPECT_EQ(GetGIT().Get<IFdtContainer>(m_cookie)->LockDataSet(_bstr_t(L""), &result), S_OK);
    GetGIT().RevokeInterface(m_cookie);
    m_queue->Stop(true);
}

TEST_F(WorkerQueue, DropsTheRestAtItsEnd)
{
    StartAtGate();
    Push("ab");
    CThreadHandle opening;
    // The gate opens only when the queue is empty, so reset must drop "a" and "b" before it waits
    // for the handler. The queue is captured by reference because reset clears m_queue before it
    // runs the destructor.
    Threading::BeginThread(opening,
                           [this, &queue = *m_queue]
                           {
                               WaitUntil([&] { return queue.GetCount() == 0; });
                               Open();
                           });
    m_queue.reset();
    WaitForSingleObject(opening.GetHandle(), INFINITE);
    EXPECT_EQ(m_handled, ".");
}
}  // namespace
