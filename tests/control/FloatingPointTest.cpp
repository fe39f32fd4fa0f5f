/*
 * Types a number with a stray letter while floating-point errors are reported, as a frame may have
 * set it. The x must do no harm: 98.5 is written, 42C50000, beside the earlier write of the mode.
 */
#include "tests/control/Desk.h"
#include "tests/control/Places.h"
#include "tests/support/FloatingPointState.h"

using namespace testing;
using namespace Places;

namespace
{
using FloatingPoint = CControlTest;

TEST_F(FloatingPoint, OfTheFrameLetsTheUserMistype)
{
    GoOnline();
    frame.Press("buttonOk");
    screen->Enter(TransducerMode, L"OOS");
    screen->Settle();
    screen->Visit(Cutoffs);
    {
        const CScopedFloatingPointState scope(ReportsErrors);
        EXPECT_TRUE(screen->Enter(L"High cutoff", L"x98.5"));
        screen->Settle();
    }
    screen->Use(ActionApply);
    EXPECT_THAT(positioner.TakeWrites(), Contains("1115 42C50000"));
}
}  // namespace
