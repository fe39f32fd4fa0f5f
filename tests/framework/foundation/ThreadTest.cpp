/*
 * Runs short functions on threads started by BeginThread and checks what they leave behind in
 * captured variables. The results are read after Join, when the thread no longer writes them.
 * Covered are the COM apartment, an escaping exception, the size of the stack and a mutex whose
 * owner has ended.
 */
#include "framework/foundation/Thread.h"

#include <memory>
#include <stdexcept>

#include <gtest/gtest.h>

#include "framework/foundation/MessagePump.h"

using Threading::CThreadHandle;

namespace
{
void Join(CThreadHandle& thread)
{
    WaitForHandleWithMessagePump(thread.GetHandle(), INFINITE);
}

bool HasApartment()
{
    APTTYPE type;
    APTTYPEQUALIFIER qualifier;
    // The main STA reports APTTYPE_MAINSTA instead, so it would not count here.
    return CoGetApartmentType(&type, &qualifier) == S_OK && type == APTTYPE_STA;
}

TEST(Thread, HasItsApartmentFromFirstToLast)
{
    bool atWork = false;
    bool atEnd = false;
    DWORD id = 0;
    CThreadHandle thread;
    // A shared_ptr runs its deleter even for a null pointer. The function owns the last reference
    // after the move, so the deleter shows in which state the thread destroys its function.
    std::shared_ptr<void> held(nullptr, [&](void*) { atEnd = HasApartment(); });
    Threading::BeginThread(thread,
                           [&, held = std::move(held)]
                           {
                               atWork = HasApartment();
                               id = thread.GetId();
                           });
    Join(thread);
    EXPECT_TRUE(atWork);
    EXPECT_TRUE(atEnd) << "what the thread holds may be COM objects";
    EXPECT_NE(id, 0u) << "the thread finds its own handle";
    EXPECT_TRUE(thread.Close());
    EXPECT_FALSE(thread.Close());
}

TEST(Thread, EndsWithItsFailureAndNotTheProcess)
{
    CThreadHandle thread;
    Threading::BeginThread(
        thread, [] { throw std::runtime_error("the device is gone"); }, false);
    Join(thread);
    DWORD exitCode = 1;
    EXPECT_TRUE(GetExitCodeThread(thread.GetHandle(), &exitCode));
    EXPECT_EQ(exitCode, 0u);
}

TEST(Thread, TakesLittleOfTheAddressSpace)
{
    size_t reserved = 0;
    const auto measure = [&]
    {
        MEMORY_BASIC_INFORMATION stack{};
        VirtualQuery(&stack, &stack, sizeof(stack));
        // AllocationBase is the lowest address of the whole reservation, and the region around a
        // local variable reaches up to its top, so the difference is the reserved size, not the
        // committed one.
        reserved = static_cast<BYTE*>(stack.BaseAddress) + stack.RegionSize -
                   static_cast<BYTE*>(stack.AllocationBase);
    };
    CThreadHandle thread;
    Threading::BeginThread(thread, measure);
    Join(thread);
    EXPECT_LE(reserved, 1u << 20) << "Wine gives no less; the program's own threads have twice as much";
}

TEST(Mutex, OfAnEndedThreadCanBeTaken)
{
    Threading::CMutex mutex;
    ASSERT_TRUE(mutex.Create(false));
    CThreadHandle thread;
    // The thread ends without a Release. Windows then reports the mutex as abandoned to the next
    // one who waits, which has to count as taken.
    Threading::BeginThread(thread, [&] { mutex.Wait(INFINITE); });
    Join(thread);
    EXPECT_TRUE(mutex.Wait(0));

    bool taken = true;
    Threading::BeginThread(thread, [&] { taken = mutex.Wait(0); });
    Join(thread);
    EXPECT_FALSE(taken);
    EXPECT_TRUE(mutex.Release());
}
}  // namespace
