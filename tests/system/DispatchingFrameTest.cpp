#include "tests/system/Workplace.h"

namespace
{
using DispatchingFrame = CLibraryTest;

TEST_F(DispatchingFrame, TakesAnOpenControlOnlineWhenItConnects)
{
    CWorkplace place;
    place.Create();
    place.OpenControl();
    place.Settle();

    // The control asks for the connection while the frame still hears of the communication.
    place.frame.On("OnFunctionChanged",
                   [&] { WaitUntil([&] { return place.screen.state == "CommunicationSet"; }); });
    place.Connect();
    place.frame.Accept("OnFunctionChanged");
    place.Settle();
    EXPECT_EQ(place.screen.state, "Online");
    EXPECT_EQ(place.screen.upload, "success");
}
}  // namespace
