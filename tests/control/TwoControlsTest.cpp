// A procedure belongs to the control that has started it, also when another is open on the same DTM.

#include "tests/control/Desk.h"

#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
constexpr char CountCleared[] = "1520 00000000";

// Both are on the page of the procedure, and the one that was opened last has started it.
class TwoControls : public CControlTest
{
protected:
    TwoControls()
    {
        GoOnline().Visit(StickSlip);
        starter = std::make_unique<CScreen>(frame);
        starter->Settle();
        screen->Settle();
        starter->Visit(StickSlip);
        starter->Proceed(ClearCount);
        screen->CatchUp();
    }

    std::unique_ptr<CScreen> starter;
};

TEST_F(TwoControls, TheOtherKeepsItsPageAndSeesTheResult)
{
    EXPECT_EQ(screen->GetMethodPageCount(), 0u);
    EXPECT_FALSE(screen->Press(L"OK"));
    EXPECT_TRUE(screen->Offers(ActionCancel));
    EXPECT_EQ(screen->Read(L"Stick-slip count"), L"3");

    starter->Proceed(L"OK");
    screen->Settle();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountCleared));
    EXPECT_EQ(screen->Read(L"Stick-slip count"), L"0");
}

TEST_F(TwoControls, TheOthersProcedureWaitsForItsTurn)
{
    EXPECT_TRUE(screen->Press(ClearCount));
    EXPECT_TRUE(starter->Press(L"Cancel"));
    WaitUntil([&] { return screen->IsMethodRunning(); });
    screen->CatchUp();
    EXPECT_FALSE(starter->Press(L"OK"));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());

    screen->Proceed(L"OK");
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountCleared));
    EXPECT_TRUE(screen->Offers(ActionCancel));
}

TEST_F(TwoControls, TheOthersProcedureWaitsOnWhenTheStarterCloses)
{
    EXPECT_TRUE(screen->Press(ClearCount));
    starter->window->Destroy();
    EXPECT_TRUE(starter->Close());
    WaitUntil([&] { return screen->IsMethodRunning(); });
    screen->CatchUp();

    screen->Proceed(L"OK");
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountCleared));
}

TEST_F(TwoControls, TheOthersEndCancelsOnlyItsOwnProcedure)
{
    EXPECT_TRUE(screen->Press(ClearCount));
    screen->window->Destroy();
    EXPECT_TRUE(screen->Close());
    starter->CatchUp();

    starter->Proceed(L"OK");
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre(CountCleared));
    EXPECT_FALSE(starter->IsMethodRunning());
}
}  // namespace
