/*
 * Checks two ways of taking work out of the current call: a window that passes posted messages to
 * a sink on its own thread, and a function object that runs on another thread. Posted messages
 * wait in the queue until the test pumps, which lets it decide when delivery happens. Failures
 * thrown by the receiver must not stop what follows.
 */
#include "framework/foundation/InvokeDecoupler.h"
#include "framework/foundation/MessageDecoupler.h"

#include <memory>
#include <stdexcept>
#include <vector>

#include <gtest/gtest.h>

#include "framework/foundation/MessagePump.h"
#include "framework/foundation/Thread.h"

namespace
{
// Remembers the thread that made it, so it must be made on the thread that creates the window. The
// value 13 makes it throw and 99 makes it pump inside the handler.
class CSink : public IDecoupledMessages
{
public:
    void OnDecoupledMessage(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        EXPECT_EQ(message, WM_DECOUPLED_MESSAGE);
        EXPECT_EQ(lParam, -1);
        EXPECT_EQ(GetCurrentThreadId(), m_thread);
        received.push_back(wParam);
        if (wParam == 13) throw std::runtime_error("the control is gone");
        // The messages queued behind 99 are handled here, while this call is still on the stack.
        if (wParam == 99) PumpWaitingMessages();  // as a message box does
    }
    void AsynchronousReleaseDTM() override { ++releases; }

    std::vector<WPARAM> received;
    int releases = 0;

private:
    const DWORD m_thread = GetCurrentThreadId();
};

TEST(MessageDecoupler, DeliversOnItsThreadUntilItIsClosed)
{
    CSink sink;
    const auto decoupler = new CMessageDecoupler;
    EXPECT_FALSE(decoupler->PostCloseRequest()) << "there is no window yet";
    ASSERT_TRUE(decoupler->Create(&sink));

    Threading::CThreadHandle sender;
    Threading::BeginThread(sender,
                           [window = decoupler->GetWindow()]
                           {
                               for (WPARAM value : {1, 13, 99})
                                   PostMessageW(window, WM_DECOUPLED_MESSAGE, value, -1);
                           });
    // This wait does not pump, unlike WaitForHandleWithMessagePump, so the three messages are
    // surely queued and still undelivered afterwards.
    WaitForSingleObject(sender.GetHandle(), INFINITE);
    EXPECT_TRUE(sink.received.empty()) << "nothing arrives during a call";

    EXPECT_TRUE(decoupler->PostCloseRequest());
    // A repeated request succeeds too, but the sink is released once. The value 2 is posted after
    // the requests and never reaches the sink.
    EXPECT_TRUE(decoupler->PostCloseRequest());
    PostMessageW(decoupler->GetWindow(), WM_DECOUPLED_MESSAGE, 2, -1);
    PumpWaitingMessages();
    EXPECT_EQ(sink.received, (std::vector<WPARAM>{1, 13, 99}));
    EXPECT_EQ(sink.releases, 1);
}

TEST(MessageDecoupler, IsSilentWhenItsOwnerDeletesIt)
{
    CSink sink;
    auto decoupler = std::make_unique<CMessageDecoupler>();
    ASSERT_TRUE(decoupler->Create(&sink));
    const HWND window = decoupler->GetWindow();
    PostMessageW(window, WM_DECOUPLED_MESSAGE, 1, -1);
    // One message is still waiting. Deleting the object drops it and does not count as a close
    // request, so releases stays 0.
    decoupler.reset();
    PumpWaitingMessages();
    EXPECT_FALSE(IsWindow(window));
    EXPECT_TRUE(sink.received.empty());
    EXPECT_EQ(sink.releases, 0);
}

struct CJob : IDecoupledFunctionObject
{
    CJob(DWORD& threadId, HANDLE deletedEvent) : thread(threadId), deleted(deletedEvent) {}
    // Signalled on deletion and not at the end of Execute, so a successful wait proves both that
    // the job ran and that it was deleted after its exception.
    ~CJob() override { SetEvent(deleted); }
    void Execute() override
    {
        thread = GetCurrentThreadId();
        throw std::runtime_error("the frame application refused");
    }

    DWORD& thread;
    const HANDLE deleted;
};

TEST(InvokeDecoupler, DeletesTheObjectAlsoAfterAFailure)
{
    const Threading::CEvent deleted(false, false);
    DWORD thread = 0;
    // The decoupler is a temporary that is gone after this statement, so the job must not depend
    // on it. The job writes into a local variable, which is read only after the wait.
    EXPECT_TRUE(CInvokeDecoupler().ExecuteAsync(new CJob(thread, deleted.GetHandle())));
    EXPECT_TRUE(CInvokeDecoupler::WaitForHandle(deleted.GetHandle(), 10000));
    EXPECT_NE(thread, 0u);
    EXPECT_NE(thread, GetCurrentThreadId());
    EXPECT_FALSE(CInvokeDecoupler().ExecuteAsync(nullptr));
}
}  // namespace
