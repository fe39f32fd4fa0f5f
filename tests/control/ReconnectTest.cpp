#include "tests/control/Desk.h"

#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
using Reconnecting = CControlTest;

// The header's and the page's reads, which wait behind the upload, must not each connect anew.
TEST_F(Reconnecting, AfterAFailedUploadIsTriedOnceAndThenOnlyWhenTheUserAsks)
{
    parent.Inject("ServiceError FmsRead 1105");
    GoOnline();
    EXPECT_THAT(parent.TakeServices(), Contains("Connect").Times(2));
    EXPECT_THAT(GetDialogs(), SizeIs(2));

    screen->Visit(ShutOff);
    EXPECT_THAT(parent.TakeServices(), Contains("Connect").Times(1));
    EXPECT_THAT(GetDialogs(), SizeIs(3));

    parent.ClearFaults();
    screen->Use(ActionRefresh);
    EXPECT_EQ(screen->Read(Limit), L"50000");
}
}  // namespace
