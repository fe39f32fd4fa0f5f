#include <gtest/gtest.h>

#include "tests/support/H1Connection.h"

// The main function of every test program lifts the limit. Each connection has an apartment for its events.
TEST(ApartmentLimit, LetsAProcessConnectMoreThan63Times)
{
    for (int i = 0; i < 70; ++i)
    {
        CH1Connection h1;
        h1.access.Connect();
        ASSERT_TRUE(h1.access.IsConnected()) << i;
    }
}
