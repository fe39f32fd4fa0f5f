#include "tests/control/Desk.h"

using namespace testing;

using Opening = CControlTest;

TEST_F(Opening, ShowsTheDeviceAndWritesNothing)
{
    GoOnline();
    SavePicture(screen->GetRoot(), L"opened");

    EXPECT_NE(Bench::FindShownWindow(screen->GetHeader(), L"FV-2107"), nullptr);
    EXPECT_THAT(Bench::GetTreePaths(screen->GetTree()), Not(IsEmpty()));
    EXPECT_TRUE(Bench::TakesInput(screen->GetTree()));
    EXPECT_FALSE(screen->Offers(ActionApply));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), IsEmpty());
}
