/*
 * Checks CMasterSlaveBusInfo, which holds a bus address together with the master configuration
 * part. The two Bus helpers build objects through Parse, which lets an address out of range
 * through; the error shows only when GetBusAddress is called. The address is written and compared
 * as a number, the configuration part as text.
 */
#include "framework/Profibus/MasterSlaveBusInfo.h"

#include <gmock/gmock.h>

#include "framework/foundation/XMLUtilities.h"
#include "tests/support/Failure.h"
#include "tests/support/Text.h"

namespace
{
using testing::HasSubstr;

CMasterSlaveBusInfo Bus(const _bstr_t& attributes)
{
    CMasterSlaveBusInfo result;
    result.Parse(L"<FDT xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><BusInformation><MasterSlaveBus " +
                 attributes + L"/></BusInformation></FDT>");
    return result;
}

CMasterSlaveBusInfo Bus(const _bstr_t& address, const _bstr_t& part, const _bstr_t& more = L"")
{
    return Bus(L"busAddress='" + address + L"' busMasterConfigurationPart='" + part + L"' " + more);
}

TEST(MasterSlaveBusInfo, WritesTheAddressAsAPlainNumber)
{
    CMasterSlaveBusInfo info;
    // The sign and the zeros of +007 are lost because the number 7 is written. The apostrophe must
    // be escaped, as the attribute is enclosed in apostrophes, and the access rights change into a
    // fixed order.
    info.ReadFromXML(Bus(L"+007", L"a&apos;b", L"fdt:writeAccess='0' fdt:readAccess='1'").WriteToXML());
    EXPECT_EQ(info.GetBusAddress(), 7);
    EXPECT_THAT(Text(info.WriteBusInformation()),
                HasSubstr(" >\n<MasterSlaveBus busAddress='7' busMasterConfigurationPart='a&#39;b' "
                          "fdt:readAccess='1' fdt:writeAccess='0' />\n</BusInformation>"));

    const std::unique_ptr<CBusInformation> copy = info.Clone();
    EXPECT_TRUE(copy->IsDirty());
    EXPECT_EQ(Text(CXMLUtilities::GetNodeValue(copy->GetClonedNode(),
                                               L"MasterSlaveBus/@busMasterConfigurationPart", true)),
              "a'b");

    // Parsing a document without a bus clears the old values instead of keeping them.
    info.Parse(L"<FDT/>");
    EXPECT_TRUE(info.IsDirty());
    EXPECT_THAT(Text(info.WriteBusInformation()),
                HasSubstr("busAddress='' busMasterConfigurationPart='' />"));
}

TEST(MasterSlaveBusInfo, RefusesWhatIsNoAddress)
{
    // The address is judged before the configuration part: the third row has a bad address and no
    // configuration, and the address is reported. 256 is one above an octet.
    const struct
    {
        const wchar_t* attributes;
        ErrorCode code;
        const char* details;
    } cases[] = {
        {L"slaveAddress='5'",                               ErrorInvalidXPath,      "@busAddress"                },
        {L"busAddress='5'",                                 ErrorInvalidXPath,      "@busMasterConfigurationPart"},
        {L"busAddress='-1'",                                ErrorStandardException, "Input format is not valid"  },
        {L"busAddress='256' busMasterConfigurationPart=''", ErrorStandardException, "Value is out of range"      },
    };
    for (const auto& c : cases)
    {
        const CBaseException failure = GetFailure([&] { Bus(c.attributes).GetBusAddress(); });
        EXPECT_EQ(failure.GetErrorCode(), c.code) << c.details;
        EXPECT_THAT(Text(failure.GetAdditionalText()), HasSubstr(c.details));
    }
}

TEST(MasterSlaveBusInfo, ComparesAddressAndConfiguration)
{
    const CMasterSlaveBusInfo five = Bus(L"5", L"AB");
    // 05 and 5 are the same number, and the access rights do not count.
    EXPECT_TRUE(five.IsEqual(Bus(L"05", L"AB", L"fdt:readAccess='0'")));
    EXPECT_FALSE(five.IsEqual(Bus(L"6", L"AB")));
    EXPECT_FALSE(five.IsEqual(Bus(L"5", L"ab")));
    // Objects without a usable address are not equal even when their contents match.
    EXPECT_FALSE(Bus(L"300", L"").IsEqual(Bus(L"300", L"")));
    EXPECT_FALSE(CMasterSlaveBusInfo().IsEqual(CMasterSlaveBusInfo()));
}
}  // namespace
