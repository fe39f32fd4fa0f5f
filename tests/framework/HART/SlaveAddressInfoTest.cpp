/*
 * Checks CSlaveAddressInfo, which reads a slave address and its access rights from XML and writes
 * them back. There are two ways in: Parse takes over what it finds, even a missing address, and
 * leaves the object dirty, whereas ReadFromXML refuses an address that is no number and clears the
 * dirty flag on success. Document wraps a fragment in the surrounding elements, and Address builds
 * an object through Parse.
 */
#include "framework/HART/SlaveAddressInfo.h"

#include <gmock/gmock.h>

#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/support/Failure.h"
#include "tests/support/Text.h"

namespace
{
_bstr_t Document(const _bstr_t& content)
{
    return L"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
           L"<DtmDevice><BusInformation>" +
           content + L"</BusInformation></DtmDevice></FDT>";
}

CSlaveAddressInfo Address(const _bstr_t& attributes)
{
    CSlaveAddressInfo result;
    result.Parse(Document(L"<SlaveAddress " + attributes + L"/>"));
    return result;
}

TEST(SlaveAddressInfo, WritesWhatItHasRead)
{
    // The address stays text, so 007 keeps its zeros. Attributes come out in a fixed order, and
    // access rights that were absent are not written; without a SlaveAddress element the address
    // is written empty.
    const struct
    {
        const wchar_t* read;
        const char* written;
    } cases[] = {
        {L"<SlaveAddress slaveAddress='007'/>",                   "slaveAddress='007' "                  },
        {L"<SlaveAddress fdt:writeAccess='0' slaveAddress='1'/>", "slaveAddress='1' fdt:writeAccess='0' "},
        {L"<SlaveAddress slaveAddress='1' fdt:readAccess='1'/>",  "slaveAddress='1' fdt:readAccess='1' " },
        {L"<MasterSlaveBus busAddress='5'/>",                     "slaveAddress='' "                     },
    };
    CSlaveAddressInfo info;  // nothing may stay from the case before
    for (const auto& c : cases)
    {
        info.Parse(Document(c.read));
        EXPECT_EQ(Text(info.WriteToXML()), "<BusInformation xmlns='x-schema:DTMParameterSchema.xml' "
                                           "xmlns:fdt='x-schema:FDTDataTypesSchema.xml' >\n<SlaveAddress " +
                                               std::string(c.written) + "/>\n</BusInformation>");
    }
}

TEST(SlaveAddressInfo, KeepsAnyTextThroughStorageCloneAndNode)
{
    CSlaveAddressInfo loaded;
    // The apostrophe would end the single-quoted attribute that WriteToXML produces unless it is
    // escaped there.
    loaded.ReadFromXML(Address(L"slaveAddress='12' fdt:readAccess=\"[it's] $ &lt;&amp;\"").WriteToXML());
    const IXMLDOMNodePtr node = loaded.Clone()->GetClonedNode();

    EXPECT_EQ(Text(GetNodeName(node)), "BusInformation");
    EXPECT_EQ(Text(CXMLUtilities::GetNodeValue(node, L"SlaveAddress/@fdt:readAccess", true)), "[it's] $ <&");
    IXMLDOMNodePtr parent;
    // The node must stand alone, detached from the document it was found in.
    node->get_parentNode(&parent);
    EXPECT_FALSE(parent);
}

TEST(SlaveAddressInfo, IsDirtyUntilItIsLoadedOrReset)
{
    CSlaveAddressInfo info;
    EXPECT_TRUE(info.IsDirty());
    // An empty BusInformation loads without an error, unlike a SlaveAddress element that lacks its
    // attribute.
    info.ReadFromXML(Document(L""));
    EXPECT_FALSE(info.IsDirty());
    // A clone starts dirty even when its source is not.
    EXPECT_TRUE(info.Clone()->IsDirty());
    info.Parse(Document(L""));
    EXPECT_TRUE(info.IsDirty());
    info.ResetDirty();
    EXPECT_FALSE(info.IsDirty());
}

TEST(SlaveAddressInfo, RefusesWhatIsNoAddress)
{
    // The first row never closes its element, so the XML parser itself fails. 4294967296 is one
    // above the largest 32-bit number.
    const struct
    {
        const wchar_t* element;
        ErrorCode code;
        const char* details;
    } cases[] = {
        {L"<SlaveAddress",                             ErrorInvalidXml,        "Error #"                   },
        {L"<SlaveAddress/>",                           ErrorInvalidXPath,      "SlaveAddress/@slaveAddress"},
        {L"<SlaveAddress slaveAddress=''/>",           ErrorStandardException, "Input is empty"            },
        {L"<SlaveAddress slaveAddress='-1'/>",         ErrorStandardException, "Input format is not valid" },
        {L"<SlaveAddress slaveAddress='4294967296'/>", ErrorStandardException, "Value is out of range"     },
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.details);
        CSlaveAddressInfo info;
        const CBaseException failure = GetFailure([&] { info.ReadFromXML(Document(c.element)); });
        EXPECT_EQ(failure.GetErrorCode(), c.code);
        EXPECT_THAT(Text(failure.GetAdditionalText()), testing::HasSubstr(c.details));
        EXPECT_THAT(Text(failure.GetLocation()), testing::StartsWith("CBusInformation::ReadFromXML"));
        // A failed load must not clear the flag.
        EXPECT_TRUE(info.IsDirty());
    }
}

TEST(SlaveAddressInfo, ComparesOnlyTheAddressAsItIsWritten)
{
    const CSlaveAddressInfo seven = Address(L"slaveAddress='7'");
    EXPECT_TRUE(seven.IsEqual(Address(L"slaveAddress='7' fdt:readAccess='0'")));
    // Compared as text: 7 and 007 are the same number but not equal here.
    EXPECT_FALSE(seven.IsEqual(Address(L"slaveAddress='007'")));
}
}  // namespace
