/*
 * Checks that a view passes its window's timer ticks to a callback, which destroys the view while
 * it is being called.
 */
#include <gtest/gtest.h>

#include "online_ui/views/TimerView.h"
#include "tests/support/RecordingController.h"

TEST(TimerView, HandsOnTheTicksOfItsTimers)
{
    const CRecordingController controller;
    UINT_PTR ticked = 0;
    std::unique_ptr<CTimerView> view = std::make_unique<CTimerView>(
        [&](UINT_PTR timer)
        {
            view.reset();
            ticked = timer;
        });
    EXPECT_FALSE(view->SetViewTimer(1, 10)) << "no window yet";

    view->Create(controller.GetApplicationAreaWindow());
    EXPECT_FALSE(IsWindowVisible(view->GetHwnd()));
    // Timer 11 would tick first, after a millisecond, if killing it had no effect.
    ASSERT_TRUE(view->SetViewTimer(1, 11));
    view->KillViewTimer(11);
    ASSERT_TRUE(view->SetViewTimer(3600000, 10));
    // Setting timer 10 again replaces its interval of an hour; otherwise the loop below would wait
    // that long.
    ASSERT_TRUE(view->SetViewTimer(20, 10));

    for (MSG message; !ticked && GetMessageW(&message, nullptr, 0, 0);) DispatchMessageW(&message);
    EXPECT_EQ(ticked, 10u);
}
