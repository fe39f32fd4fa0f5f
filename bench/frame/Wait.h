#pragma once

#include <chrono>

#include "platform/com/Com.h"

// Without a source file: every test program waits with these, also one that has no frame.

namespace Bench
{
// Those that wait for this thread, COM calls among them. Timers come last, and on a slow machine a quick one
// is due again each time: it must not keep us here.
inline void DispatchMessages()
{
    int timers = 10;
    for (MSG message; timers && PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);)
    {
        if (message.message == WM_QUIT) return PostQuitMessage(static_cast<int>(message.wParam));
        if (message.message == WM_TIMER) --timers;
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
}

// Dispatches messages until the condition holds; false when the patience ends first.
template <class Condition>
[[nodiscard]] bool WaitUntil(Condition&& condition,
                             std::chrono::milliseconds patience = std::chrono::minutes(3))
{
    constexpr DWORD LookAgain = 2;  // milliseconds: another thread can fulfil the condition without a message
    const auto end = std::chrono::steady_clock::now() + patience;
    while (!condition())
    {
        if (std::chrono::steady_clock::now() > end) return false;
        MsgWaitForMultipleObjectsEx(0, nullptr, LookAgain, QS_ALLINPUT, MWMO_INPUTAVAILABLE);
        DispatchMessages();
    }
    return true;
}
}  // namespace Bench
