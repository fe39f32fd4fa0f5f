/*
 * Reads management objects of the simulated positioner through CFFMIBCache and checks what its
 * network and system views then return as text. Between two reads the tests change the device or
 * inject a fault, which tells a value that was kept from one that was fetched again. Typed reads
 * throw on failure, whereas ReadRawObject returns an empty text for an object that is not there.
 */
#include <numeric>

#include "tests/DeviceModel/management/ManagementTest.h"
#include "tests/support/Failure.h"

using testing::ElementsAre;

namespace
{
constexpr WORD BasicInfo = 334;
constexpr WORD CurrentSettings = 342;
constexpr WORD ConfiguredSettings = 343;
constexpr WORD TokenHoldTimes = 340;

class FFMIBCache : public CManagementTest
{
protected:
    // Counts elements from 0, while the device counts from 1: element 0 here is the read "340 1".
    // Each has 128 octets, hence 256 digits.
    std::string GetTokenHoldTime(size_t element)
    {
        constexpr size_t Digits = 256;
        return Text(m_network.GetMaxTokenHoldTime().GetMaxTokenHoldTime()).substr(element * Digits, Digits);
    }

    // As a member of the derived class it is destroyed before the base's m_device, whose
    // parameters it refers to.
    const CScopedDataSet m_scope{m_device.parameters, ManagementDataSet};
    CFFNetworkMIB& m_network = m_cache.GetNetworkMIB();
};

TEST_F(FFMIBCache, StartsWithAllItemsAtZero)
{
    // The ids run from 1 to 191 without the eleven from 85 to 95, which leaves 180.
    std::vector<ParameterID> ids(191);
    std::iota(ids.begin(), ids.end(), 1);
    std::erase_if(ids, [](ParameterID id) { return id >= 85 && id <= 95; });

    const IVirtualMemory& store = *m_cache.GetStore();
    EXPECT_THAT(store.GetParameterIds(), testing::UnorderedElementsAreArray(ids));
    // The image has 1729 octets, written with two digits each.
    EXPECT_EQ(Text(store.GetImage(MainImage)->ToHexString()), std::string(2 * 1729, '0'));
    EXPECT_EQ(Text(store.GetName()), "ManagementInformationBaseParameters");
    EXPECT_EQ(Text(m_network.GetDlmeBasicInfo().GetThisNode()), "0");
    EXPECT_EQ(Text(m_network.GetPrimaryLinkMasterFlag().GetPrimaryLinkMasterFlag()), "false");
}

TEST_F(FFMIBCache, AsksTheDeviceEveryTime)
{
    m_cache.ReadDlmeBasicInfo(BasicInfo);
    EXPECT_EQ(Text(m_network.GetDlmeBasicInfo().GetThisNode()), "32");
    // Changed behind the cache's back: a second read that was answered from memory would miss it.
    m_positioner.SetNumber({BasicInfo, 1}, 65535);
    m_cache.ReadDlmeBasicInfo(BasicInfo);
    EXPECT_EQ(Text(m_network.GetDlmeBasicInfo().GetSlotTime()), "65535");
    EXPECT_THAT(m_device.parent.TakeServices(), testing::Contains("FmsInitiate MG_VFD"));
}

TEST_F(FFMIBCache, KeepsTheLastValuesWhenAReadFails)
{
    for (const char* fault : {"ServiceError", "CommunicationError", "ShortAnswer=11", "ShortAnswer=0"})
    {
        SCOPED_TRACE(fault);
        // Both objects fill the same link settings. The slot time is 8 in object 342 and 10 in
        // 343, so an 8 after the failed read shows that nothing of 343 got through.
        m_cache.ReadDlmeLinkSettings(CurrentSettings);  // also the first read after a failure
        m_device.parent.Inject(fault + std::string(" FmsRead 343"), 1);
        EXPECT_EQ(GetFailure([&] { m_cache.ReadDlmeLinkSettings(ConfiguredSettings); }).GetErrorCode(),
                  ErrorReadFailed);
        EXPECT_EQ(Text(m_network.GetDlmeLinkSettings().GetSlotTime()), "8");
        EXPECT_EQ(m_device.communication.GetCommandAssembler().GetCommand(0x1100011), nullptr);
    }
}

TEST_F(FFMIBCache, GivesAWholeObjectAsDigitsOrNothing)
{
    // Hexadecimal 75300 is 480000, the first timer that the bus information shows for the agent.
    EXPECT_EQ(Text(m_cache.ReadRawObject(259)), "00075300");
    EXPECT_EQ(Text(m_cache.ReadRawObject(999)), "");
}

TEST_F(FFMIBCache, FindsTheObjectAfterTheDirectory)
{
    // The directory's description yields 256, so the object after it is 257, and that is the
    // single read.
    EXPECT_EQ(Text(m_cache.ReadObjectAfterDirectory()), Bench::ToHex(m_positioner.Get({257})));
    EXPECT_EQ(m_cache.GetODDescriptionItem35(), 256);
    EXPECT_THAT(TakeReads(), ElementsAre("257"));

    // If the description is refused, there is no number to go by: the call throws before it reads.
    m_device.parent.Inject("ServiceError FmsGetOd");
    EXPECT_THROW(m_cache.ReadObjectAfterDirectory(), CBaseException);
    EXPECT_THAT(TakeReads(), ElementsAre());
}

TEST_F(FFMIBCache, TakesWhatArrivesOfTheTokenHoldTimes)
{
    // Two fillings make the origin of each digit visible: 1 from the complete first read, 2 from
    // the second.
    for (unsigned element = 1; element <= 8; ++element)
        m_positioner.Set({TokenHoldTimes, element}, Bench::Octets(128, 0x11));
    m_cache.ReadMaxTokenHoldTime(TokenHoldTimes);

    for (unsigned element = 1; element <= 8; ++element)
        m_positioner.Set({TokenHoldTimes, element}, Bench::Octets(128, 0x22));
    m_device.parent.Inject("ServiceError FmsRead 340 1");
    m_device.parent.Inject("ShortAnswer=0 FmsRead 340 2");
    m_device.parent.Inject("ShortAnswer=2 FmsRead 340 3");
    m_cache.ReadMaxTokenHoldTime(TokenHoldTimes);

    EXPECT_EQ(GetTokenHoldTime(0), std::string(256, '1'));
    EXPECT_EQ(GetTokenHoldTime(1), std::string(256, '1'));
    // A refused or empty answer keeps the old element, but a short one replaces it whole: two
    // octets arrive and the rest becomes zero instead of staying 1.
    EXPECT_EQ(GetTokenHoldTime(2), "2222" + std::string(252, '0'));
    EXPECT_EQ(GetTokenHoldTime(7), std::string(256, '2'));
    EXPECT_THROW(m_network.GetMaxTokenHoldTime().SetElement(8, Bench::Octets(128)), std::out_of_range);
}

TEST_F(FFMIBCache, WritesTimesAsNumbersWithoutSign)
{
    struct Case
    {
        Bench::Octets time;
        const char* hex;
        const char* decimal;
    };
    // As a signed number, eight octets of 0xFF are -1, and the decimal text is expected without
    // the sign, as 1. The hexadecimal text keeps all 64 bits. In oneBit the second octet from the
    // right is 1, which is 256.
    const Bench::Octets oneBit = {0, 0, 0, 0, 0, 0, 1, 0}, allBits(8, 0xFF);
    const Case cases[] = {
        {oneBit,  "0000000000000100", "256"},
        {allBits, "ffffffffffffffff", "1"  },
    };
    for (const Case& c : cases)
    {
        m_positioner.Set({262}, c.time);
        m_positioner.Set({347, 5}, c.time);
        m_cache.ReadCurrentTime(262);
        m_cache.ReadLinkScheduleListCharacteristics(347);
        EXPECT_EQ(Text(m_cache.GetSystemMIB().GetCurrentTime().GetTimeValue()), c.hex);
        EXPECT_EQ(Text(m_network.GetLinkScheduleListCharacteristics().GetActiveScheduleStartingTime()),
                  c.decimal);
    }
}
}  // namespace
