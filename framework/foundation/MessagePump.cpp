#include "framework/foundation/MessagePump.h"

#include <algorithm>
#include <optional>

namespace
{
// The state of CQuitKeeper. Plain numbers: an object with a destructor would keep the module loaded.
thread_local long t_keepers;
thread_local bool t_quit;
thread_local int t_exitCode;

bool IsUserInput(UINT message)
{
    return (message >= WM_KEYFIRST && message < WM_UNICHAR) ||
           (message >= WM_MOUSEFIRST && message <= WM_XBUTTONDBLCLK);
}

// Gives its number, or nothing when no message was waiting.
std::optional<UINT> PumpMessage()
{
    MSG message;
    if (!PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) return {};

    if (message.message == WM_QUIT)
    {
        t_quit = true;
        t_exitCode = static_cast<int>(message.wParam);
    }
    else if (!IsUserInput(message.message))
        DispatchMessageW(&message);
    return message.message;
}

// Gives WAIT_OBJECT_0 + count when there may be a message.
DWORD WaitForMessage(DWORD count, const HANDLE* handles, DWORD milliseconds)
{
    return MsgWaitForMultipleObjectsEx(count, handles, milliseconds, QS_ALLINPUT, MWMO_INPUTAVAILABLE);
}

// The system's own wait for all handles would wait for a message as well, so this one looks every 10 ms.
DWORD WaitForAllOrMessage(DWORD count, const HANDLE* handles, DWORD milliseconds)
{
    const DWORD result = WaitForMultipleObjects(count, handles, TRUE, 0);
    if (result != WAIT_TIMEOUT || !milliseconds) return result;

    WaitForMessage(0, nullptr, std::min<DWORD>(milliseconds, 10));
    return WAIT_OBJECT_0 + count;
}
}  // namespace

CQuitKeeper::CQuitKeeper()
{
    ++t_keepers;
}

CQuitKeeper::~CQuitKeeper()
{
    if (--t_keepers || !t_quit) return;

    t_quit = false;
    PostQuitMessage(t_exitCode);
}

void PumpWaitingMessages()
{
    const CQuitKeeper keeper;
    int timers = 10;  // they come last, and a quick one can be due again each time
    while (timers)
    {
        const std::optional<UINT> message = PumpMessage();
        if (!message) return;
        if (*message == WM_TIMER) --timers;
    }
}

DWORD WaitWithMessagePump(DWORD count, const HANDLE* handles, bool waitForAll, DWORD milliseconds)
{
    const CQuitKeeper keeper;
    const DWORD start = GetTickCount();
    for (;;)
    {
        const DWORD elapsed = GetTickCount() - start;
        const DWORD left =
            milliseconds == INFINITE ? INFINITE : milliseconds - std::min(elapsed, milliseconds);
        const DWORD result =
            waitForAll ? WaitForAllOrMessage(count, handles, left) : WaitForMessage(count, handles, left);
        if (result != WAIT_OBJECT_0 + count) return result;

        PumpMessage();  // one at a time: a window that never stops posting must not keep us from the handles
        if (!left) return WAIT_TIMEOUT;
    }
}

bool WaitForHandleWithMessagePump(HANDLE handle, DWORD milliseconds)
{
    return WaitWithMessagePump(1, &handle, false, milliseconds) == WAIT_OBJECT_0;
}
