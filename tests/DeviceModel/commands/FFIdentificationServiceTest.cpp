#include <gmock/gmock.h>

#include "DeviceModel/commands/FFIdentificationService.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/support/Text.h"
#include "tests/support/DeviceConnection.h"

namespace
{
TEST(FFIdentificationService, AcceptsTheExpectedDeviceOnly)
{
    struct Case
    {
        const char* name;
        FFDeviceIdentity expected;
        const char* fault;
        bool accepted;
        const char* text;
    };
    const FFDeviceIdentity positioner = {0x7E0500, 0x0500, 2, 1};
    const Case cases[] = {
        {"the positioner",               positioner, nullptr,                         true,  "The device could not be identified."},
        {"another maker's device",       positioner, "WrongDevice",                   false,
         "This is not the expected device. Check the node address"                                                                },
        {"another device description",
         {0x7E0500, 0x0500, 2, 3},
         nullptr,                                                                     false,
         "This is not the expected device."                                                                                       },
        {"another device revision",
         {0x7E0500, 0x0500, 3, 1},
         nullptr,                                                                     false,
         "This is not the expected device."                                                                                       },
        {"it does not tell its type",    positioner, "ServiceError=603 FmsRead 1011", false,
         "The device could not be identified: it does not tell its type."                                                         },
        {"an answer without octets",     positioner, "ShortAnswer=0 FmsRead 1012",    false,
         "The device could not be identified. The answer was damaged"                                                             },
        {"an answer with half its type", positioner, "ShortAnswer=1 FmsRead 1011",    false,
         "The device could not be identified. The answer was damaged"                                                             },
        {"the parent refuses",           positioner, "Refuse Connect",                false,
         "There is no connection to the device. The communication DTM does not accept"                                            },
    };
    GetLanguageSupport().SetLanguageFromFile(L"NLS\\Language.xml", L"1033", false);
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        CDeviceConnection device;
        CFFIdentificationService identification(device.access, 1000, device.services);
        identification.SetVfdTag(L"FB_VFD");
        identification.SetExpectedIdentity(c.expected);
        if (c.fault) device.parent.Inject(c.fault);

        EXPECT_EQ(identification.IsExpectedDeviceTypeConnected(), c.accepted);
        EXPECT_THAT(Text(identification.GetIdentificationErrorText()), testing::StartsWith(c.text));
    }
}

TEST(FFIdentificationService, FindsTheDeviceAgainAfterItHasLostItsPower)
{
    CDeviceConnection device;
    CFFIdentificationService identification(device.access, 1000, device.services);
    identification.SetVfdTag(L"FB_VFD");
    identification.SetExpectedIdentity({0x7E0500, 0x0500, 2, 1});
    EXPECT_TRUE(identification.IsExpectedDeviceTypeConnected());

    device.parent.Inject("PowerCycle", 1);
    for (const bool isFound : {false, false, true})
        EXPECT_EQ(identification.IsExpectedDeviceTypeConnected(), isFound);
}
}  // namespace
