#include "bench/frame/Wait.h"

#include <gtest/gtest.h>

namespace
{
int g_ticks = 0;

void CALLBACK TakeLongerThanTheInterval(HWND, UINT, UINT_PTR timer, DWORD)
{
    constexpr int ForEver = 100;
    if (++g_ticks == ForEver) KillTimer(nullptr, timer);
    Sleep(2 * USER_TIMER_MINIMUM);
}
}  // namespace

TEST(Wait, EndsAlthoughATimerIsAlwaysDue)
{
    const UINT_PTR timer = SetTimer(nullptr, 0, USER_TIMER_MINIMUM, TakeLongerThanTheInterval);
    EXPECT_TRUE(Bench::WaitUntil([] { return g_ticks != 0; }));
    EXPECT_LE(g_ticks, 10);
    KillTimer(nullptr, timer);
}
