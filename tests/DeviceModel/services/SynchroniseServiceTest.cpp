/*
 * Checks when the user is asked to synchronise the online and offline data sets, and that the
 * callback runs only after a yes. Each case changes one online value, sets the answer and asks for
 * both directions.
 */
#include <gmock/gmock.h>

#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/SynchroniseService.h"
#include "tests/support/PositionerModel.h"

namespace
{
// Keeps the directions as numbers in the order of the calls, so {0, 1} means that the online
// question led to 0 and the offline one to 1.
struct CDirections : ISynchronizerCallback
{
    void OnSynchronize(SyncDirection direction) override
    {
        directions.push_back(static_cast<int>(direction));
    }
    std::vector<int> directions;
};

TEST(Synchronisation, IsOfferedWhereValuesDifferForGood)
{
    constexpr ParameterID Strategy = 0x01103000;
    constexpr ParameterID Temperature = 0x01123000;
    constexpr ParameterID NodeAddress = 0x07000000;
    CPositionerModel model;
    // The first case means something only if this value is a refreshing one.
    ASSERT_TRUE(model.online.GetPrimitiveParameter(Temperature)->IsRefreshing());
    CDirections callback;
    CSynchroniseService& service = model.device.GetSynchroniseService();
    service.SetSynchronisationCallback(&callback);

    struct Case
    {
        const char* name;
        ParameterID changed;
        const wchar_t* answer;
        size_t questions;
        std::vector<int> directions;
    };
    // Model and callback are shared, so differences and recorded directions remain. The cases
    // without questions therefore come before Strategy is changed, and the refusal before the
    // consent.
    const Case cases[] = {
        {"only a measured value", Temperature, L"buttonYes", 0, {}    },
        {"nothing of the device", NodeAddress, L"buttonYes", 0, {}    },
        {"the user refuses",      Strategy,    L"buttonNo",  2, {}    },
        {"the user agrees",       Strategy,    L"buttonYes", 2, {0, 1}},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        const BYTE octets[] = {5, 0, 0, 0};
        model.online.WriteValue(c.changed, octets);
        model.container.Press(c.answer);
        service.AskOnlineSynchronisation();
        service.AskOfflineSynchronisation();
        EXPECT_EQ(model.container.TakeMessages().size(), c.questions);
        EXPECT_EQ(callback.directions, c.directions);
    }
}
}  // namespace
