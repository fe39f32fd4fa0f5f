/*
 * Checks a lock that belongs to a chain of COM calls instead of a single thread. Two tests put an
 * object into another apartment and pass it over by a cookie of the global interface table; a
 * caller that holds the lock calls the object, whose function takes the same lock on its own side.
 * The other two let plain threads compete, to see when the lock comes free and that it keeps them
 * apart.
 */
#include "framework/foundation/LogicalThreadLock.h"

#include <vector>

#include <gtest/gtest.h>

#include "framework/foundation/GIT.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/framework/foundation/Apartment.h"

using Threading::CLogicalThreadLock;
using Threading::CScopedLock;
using Threading::CThreadHandle;

namespace
{
// Serves messages while it waits, so that work sent to this thread cannot hold up the thread it
// waits for.
void Join(CThreadHandle& thread)
{
    WaitForHandleWithMessagePump(thread.GetHandle(), INFINITE);
}

TEST(LogicalThreadLock, LetsTheSameChainOfCallsInOnAnotherThread)
{
    CLogicalThreadLock lock;
    DWORD cookie = 0;
    // The cookie is used right after this, so the function must have run by the time the
    // constructor returns.
    const CApartment other(
        [&]
        {
            const IFdtContainerPtr object = CContainer::Create(
                [&](const _bstr_t&)
                {
                    // The test holds the lock until the call returns. A lock bound to threads
                    // would wait here for its own caller, and neither would go on.
                    const CScopedLock again(&lock);
                    return true;
                });
            cookie = GetGIT().RegisterInterface(object, __uuidof(IFdtContainer));
        });

    const CScopedLock held(&lock);
    VARIANT_BOOL result = VARIANT_FALSE;
    EXPECT_EQ(GetGIT().Get<IFdtContainer>(cookie)->LockDataSet(_bstr_t(L""), &result), S_OK);
    EXPECT_EQ(result, VARIANT_TRUE);
    GetGIT().RevokeInterface(cookie);
}

// Calls pile up in the other apartment; the holder's must get past those that wait there for the lock.
TEST(LogicalThreadLock, LetsItsHolderPassTheWaiting)
{
    CLogicalThreadLock lock;
    long calls = 0;
    DWORD cookie = 0;
    const CApartment other(
        [&]
        {
            const IFdtContainerPtr object = CContainer::Create(
                [&](const _bstr_t&)
                {
                    const CScopedLock taken(&lock);
                    // Needs no atomic, since the lock is held; the test reads the sum after
                    // joining the threads: 6 threads with 20 calls each make 120.
                    ++calls;
                    return true;
                });
            cookie = GetGIT().RegisterInterface(object, __uuidof(IFdtContainer));
        });

    std::vector<CThreadHandle> threads(6);
    for (CThreadHandle& thread : threads)
        Threading::BeginThread(thread,
                               [&]
                               {
                                   for (int i = 0; i < 20; ++i)
                                   {
                                       // Odd rounds call with the lock held, even ones without it.
                                       // The even calls then wait for the lock inside the
                                       // apartment, where a holder's call must still get through.
                                       const CScopedLock held(i % 2 ? &lock : nullptr);
                                       VARIANT_BOOL result = VARIANT_FALSE;
                                       GetGIT().Get<IFdtContainer>(cookie)->LockDataSet(_bstr_t(L""),
                                                                                        &result);
                                   }
                               });
    for (CThreadHandle& thread : threads) Join(thread);
    EXPECT_EQ(calls, 120);
    GetGIT().RevokeInterface(cookie);
}

TEST(LogicalThreadLock, IsFreeAfterTheLastUnlock)
{
    CLogicalThreadLock lock;
    lock.Lock();
    lock.Lock();
    bool last = false;
    bool lastWhenTaken = false;
    CThreadHandle other;
    Threading::BeginThread(other,
                           [&]
                           {
                               const CScopedLock taken(&lock);
                               // Read under the lock. If the first of the two unlocks let this
                               // thread in, it could still find false here.
                               lastWhenTaken = last;
                           });
    lock.Unlock();
    SwitchToThread();
    last = true;
    lock.Unlock();
    Join(other);
    EXPECT_TRUE(lastWhenTaken);
}

TEST(LogicalThreadLock, WakesEveryWaitingThreadInTurn)
{
    CLogicalThreadLock lock;
    long sum = 0;
    std::vector<CThreadHandle> threads(6);
    for (CThreadHandle& thread : threads)
        Threading::BeginThread(thread,
                               [&]
                               {
                                   for (int i = 0; i < 500; ++i)
                                   {
                                       const CScopedLock outer(&lock);
                                       const CScopedLock inner(&lock);
                                       // Reading and writing are kept apart, at times by a thread
                                       // switch, so two threads inside at once would lose a count
                                       // and miss 6 * 500 = 3000.
                                       const long before = sum;
                                       if (i % 50 == 0) SwitchToThread();
                                       sum = before + 1;
                                   }
                               });
    for (CThreadHandle& thread : threads) Join(thread);
    EXPECT_EQ(sum, 3000);
}
}  // namespace
