/*
 * Asks whether the connected device is the expected one, and checks both the answer and the text
 * that explains it. Each case gets a device and a service of its own, because faults and broken
 * connections would otherwise carry over. The tag and the expected identity are set before the
 * question, and the text is fetched after it.
 */
#include <gmock/gmock.h>

#include "DeviceModel/commands/FFIdentificationService.h"
#include "Product.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/support/Text.h"
#include "tests/support/DeviceConnection.h"

namespace
{
// The first case accepts the simulated device with this identity, so it serves as the base for the
// deviating ones.
constexpr FFDeviceIdentity Positioner = DEVICE_IDENTITY;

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
    // Each copy differs by one in a single field, which shows that either field alone is enough
    // for a refusal.
    FFDeviceIdentity otherDescription = Positioner, otherRevision = Positioner;
    otherDescription.ddRevision++;
    otherRevision.deviceRevision++;
    // The texts are beginnings, long enough to tell the causes apart. An accepted device leaves
    // the general sentence without a cause.
    const Case cases[] = {
        {"the positioner",               Positioner,       nullptr,                         true,  "The device could not be identified."},
        {"another maker's device",       Positioner,       "WrongDevice",                   false,
         "This is not the expected device. Check the node address"                                                                      },
        {"another device description",   otherDescription, nullptr,                         false, "This is not the expected device."   },
        {"another device revision",      otherRevision,    nullptr,                         false, "This is not the expected device."   },
        {"it does not tell its type",    Positioner,       "ServiceError=603 FmsRead 1011", false,
         "The device could not be identified: it does not tell its type."                                                               },
        {"an answer without octets",     Positioner,       "ShortAnswer=0 FmsRead 1012",    false,
         "The device could not be identified. The answer was damaged"                                                                   },
        {"an answer with half its type", Positioner,       "ShortAnswer=1 FmsRead 1011",    false,
         "The device could not be identified. The answer was damaged"                                                                   },
        {"the parent refuses",           Positioner,       "Refuse Connect",                false,
         "There is no connection to the device. The communication DTM does not accept"                                                  },
    };
    GetLanguageSupport().SetLanguageFromFile(L"NLS\\Language.xml", L"1033", false);
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        CDeviceConnection device;
        CFFIdentificationService identification(device.access, 1000, device.services);
        identification.SetVfdTag(L"FB_VFD");
        identification.SetExpectedIdentity(c.expected);
        // Null stands for a device without a fault. The faults have no count, so a repeated
        // attempt would not get past them.
        if (c.fault) device.parent.Inject(c.fault);

        EXPECT_EQ(identification.IsExpectedDeviceTypeConnected(), c.accepted);
        // Has to follow the question, which is what determines the cause.
        EXPECT_THAT(Text(identification.GetIdentificationErrorText()), testing::StartsWith(c.text));
    }
}

TEST(FFIdentificationService, FindsTheDeviceAgainAfterItHasLostItsPower)
{
    CDeviceConnection device;
    CFFIdentificationService identification(device.access, 1000, device.services);
    identification.SetVfdTag(L"FB_VFD");
    identification.SetExpectedIdentity(Positioner);
    // Makes the connection that the power cycle then breaks.
    EXPECT_TRUE(identification.IsExpectedDeviceTypeConnected());

    device.parent.Inject("PowerCycle", 1);
    // Two questions fail on the old connection before it is given up. The third connects again and
    // recognises the device, with no call in between to reset anything.
    for (const bool isFound : {false, false, true})
        EXPECT_EQ(identification.IsExpectedDeviceTypeConnected(), isFound);
}
}  // namespace
