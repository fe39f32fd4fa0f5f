/*
 * Checks waits that go on serving the window messages of their thread. CWindow is a message-only
 * window that hands what it receives to a function of the test, and this function sets the event,
 * posts again or stops the timer, and so steers when the wait can end. The tests look at which
 * messages get through, whether a steady supply of them can hold up a wait, and what becomes of
 * WM_QUIT.
 */
#include "framework/foundation/MessagePump.h"

#include <functional>
#include <vector>

#include <gtest/gtest.h>

#include "framework/foundation/Handles.h"

namespace
{
// A window that hands its posted messages and its timers to a function.
class CWindow
{
public:
    explicit CWindow(const std::function<void(HWND, UINT)>& onMessage) : m_onMessage(onMessage)
    {
        // The pointer goes in before the procedure that reads it. The window itself exists
        // already, since m_handle is initialized ahead of the constructor's body.
        SetWindowLongPtrW(m_handle, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
        SetWindowLongPtrW(m_handle, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(Procedure));
    }
    // The window keeps the address of this object, and a copy would destroy the same window again.
    CWindow(const CWindow&) = delete;
    CWindow& operator=(const CWindow&) = delete;
    ~CWindow() { DestroyWindow(m_handle); }

    void Post(UINT message) { PostMessageW(m_handle, message, 0, 0); }
    void StartTimer() { SetTimer(m_handle, 1, USER_TIMER_MINIMUM, nullptr); }

private:
    static LRESULT CALLBACK Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
    {
        const auto self = reinterpret_cast<CWindow*>(GetWindowLongPtrW(window, GWLP_USERDATA));
        // Keys and mouse messages count as ours so that a pump that lets them through shows up in
        // the test's record.
        const bool isOurs =
            message >= WM_APP || message == WM_TIMER || (message >= WM_KEYFIRST && message <= WM_MOUSELAST);
        if (isOurs) self->m_onMessage(window, message);
        return isOurs ? 0 : DefWindowProcW(window, message, wParam, lParam);
    }

    const std::function<void(HWND, UINT)> m_onMessage;
    const HWND m_handle =
        CreateWindowExW(0, L"STATIC", nullptr, 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr, nullptr, nullptr);
};

class MessagePump : public testing::Test
{
protected:
    // Manual reset and not set at first: once set, it stays so for later waits. The handle below
    // is taken from it and must be declared after it.
    Threading::CEvent m_event{true, false};
    const HANDLE m_handle = m_event.GetHandle();
};

TEST_F(MessagePump, DispatchesWhatComesButDropsKeysAndMouse)
{
    std::vector<UINT> messages;
    CWindow window(
        [&](HWND, UINT message)
        {
            messages.push_back(message);
            if (message == WM_APP + 2) m_event.Set();
        });
    for (UINT message : {WM_APP + 1, WM_KEYDOWN, WM_CHAR, WM_SYSKEYUP, WM_MOUSEMOVE, WM_LBUTTONDOWN,
                         WM_XBUTTONDBLCLK, WM_APP + 2})
        window.Post(message);

    EXPECT_TRUE(WaitForHandleWithMessagePump(m_handle, INFINITE));
    EXPECT_EQ(messages, (std::vector<UINT>{WM_APP + 1, WM_APP + 2}));
}

TEST_F(MessagePump, EndsAlthoughMessagesKeepComing)
{
    // Counting down from -1 does not meet 0, so the first two waits can end by their time limit
    // alone. With 100 the hundredth message sets the event.
    int left = -1;
    CWindow window(
        [&](HWND handle, UINT message)
        {
            if (--left == 0) m_event.Set();
            PostMessageW(handle, message, 0, 0);
        });
    window.Post(WM_APP);
    EXPECT_EQ(WaitWithMessagePump(1, &m_handle, false, 0), DWORD(WAIT_TIMEOUT));
    EXPECT_EQ(WaitWithMessagePump(1, &m_handle, false, 20), DWORD(WAIT_TIMEOUT));
    left = 100;
    EXPECT_EQ(WaitWithMessagePump(1, &m_handle, false, INFINITE), DWORD(WAIT_OBJECT_0));
}

TEST_F(MessagePump, EndsAlthoughATimerIsAlwaysDue)
{
    int left = 100;
    CWindow window(
        [&](HWND handle, UINT)
        {
            if (--left == 0)
                KillTimer(handle, 1);
            else
                MsgWaitForMultipleObjects(0, nullptr, FALSE, INFINITE, QS_TIMER);  // until it is due again
        });
    window.StartTimer();
    MsgWaitForMultipleObjects(0, nullptr, FALSE, INFINITE, QS_TIMER);
    PumpWaitingMessages();
    EXPECT_GT(left, 0);
}

TEST_F(MessagePump, WaitsForAllHandlesAndStillServesMessages)
{
    // Resets itself once a wait has taken it, whereas m_event stays set. The second wait therefore
    // lacks this one and runs into its limit.
    const Threading::CEvent second(false, true);
    CWindow window([&](HWND, UINT) { m_event.Set(); });
    window.Post(WM_APP);
    const HANDLE handles[] = {m_handle, second.GetHandle()};
    EXPECT_EQ(WaitWithMessagePump(2, handles, true, INFINITE), DWORD(WAIT_OBJECT_0));
    EXPECT_EQ(WaitWithMessagePump(2, handles, true, 15), DWORD(WAIT_TIMEOUT)) << "the second one was used up";
}

TEST_F(MessagePump, KeepsTheEndOfTheProgramForTheCaller)
{
    MSG message;
    {
        // Holds WM_QUIT back while it lives. After its scope the message must be there once, with
        // the exit code 7.
        const CQuitKeeper wholeWait;
        PostQuitMessage(7);
        PumpWaitingMessages();
        EXPECT_EQ(WaitWithMessagePump(1, &m_handle, false, 1), DWORD(WAIT_TIMEOUT));
        EXPECT_FALSE(PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE)) << "too early";
    }
    ASSERT_TRUE(PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE));
    EXPECT_EQ(message.message, UINT(WM_QUIT));
    EXPECT_EQ(message.wParam, 7u);
    EXPECT_FALSE(PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE)) << "a second time";
}
}  // namespace
