/*
 * Compares the delivered info and capabilities files with the tables of the DTM and with the
 * positioner of the bench, so that a change to one of them alone shows up as a mismatch. The
 * fixture loads the info file first, since it names the capabilities file that the extractor then
 * reads. The tests compare the contents with the view and command tables, the expected identity
 * and the device. The log must still be empty when a test ends.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "DeviceModel/capabilities/BrandingManager.h"
#include "DeviceModel/capabilities/CffExtractor.h"
#include "DtmSpecific/blocks/DeviceIdentity.h"
#include "DtmSpecific/commands/CommandTable.h"
#include "DtmSpecific/menus/ViewTable.h"
#include "bench/positioner/Positioner.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Path.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/support/Text.h"
#include "tests/support/ProcessLog.h"

// The files that are delivered with the DTM say the same as its tables and as the device.
namespace
{
constexpr const wchar_t* Name = L"Qerit500";

class PositionerFiles : public testing::Test
{
protected:
    PositionerFiles()
    {
        CProcessLog::Get().Take();
        // The path is relative, so the tests depend on the working directory. A fatal assertion
        // cannot be used in a constructor, so after a failed load the test body still runs.
        EXPECT_TRUE(m_branding.Initialize(L".\\XML\\DTMInfo.xml"));
        EXPECT_TRUE(m_capabilities.Extract(m_branding.GetCFFFilePath(Name)));
    }
    // Whatever was logged since the constructor emptied the log fails the test, even where no
    // other expectation has noticed it.
    ~PositionerFiles() override { EXPECT_EQ(CProcessLog::Get().Take(), ""); }

    CBrandingManager m_branding;
    CCffExtractor m_capabilities;
    Bench::CPositioner m_device;
};

TEST_F(PositionerFiles, AreUnderstoodToTheLastLine)
{
    // Extract can succeed although single lines were refused; here they would show.
    EXPECT_EQ(m_capabilities.GetRejectedLines(), L"");
    for (const _bstr_t& path :
         {m_branding.GetCompanyLogoPath(), m_branding.GetAboutFilePath(), m_branding.GetDeviceIconPath(Name),
          m_branding.GetDevicePicturePath(Name), m_branding.GetLargeDevicePicturePath(L"")})
        EXPECT_TRUE(FileExists(path)) << Text(path);
}

TEST_F(PositionerFiles, DescribeTheBlocks)
{
    struct Member  // of the block's first object
    {
        unsigned element;
        const wchar_t* key;
    };
    constexpr Member Members[] = {
        {3,  L"DD_Item"         },
        {5,  L"Profile"         },
        {6,  L"Profile_Revision"},
        {7,  L"Execution_Time"  },
        {9,  L"Num_Of_Parms"    },
        {11, L"Views_Index"     },
        {12, L"Number_View_3"   },
        {13, L"Number_View_4"   },
    };
    const std::vector<CServingCommand> commands = CreateCommands(L"");
    const CFBAP::Blocks& blocks = m_capabilities.GetFBAP().GetBlocks();
    // Together with the lookup in the loop this also finds a block in the file that the table does
    // not have.
    EXPECT_EQ(blocks.size(), GetViewTable().size());

    for (const FFBlockRow& row : GetViewTable())
    {
        SCOPED_TRACE(row.blockIndex);
        // Ends the test here, as at() below would throw for a missing index.
        ASSERT_TRUE(blocks.contains(row.blockIndex));
        const CPermanentBlock& block = blocks.at(row.blockIndex);

        EXPECT_EQ(block.GetNumber(L"Views_Index"), row.viewsIndex);
        // Counts how often the first member occurs in the list, which is taken as the number of
        // objects the view is spread over: A, B, A, C has two. The list must not be empty.
        const auto countObjects = [](const FFViewRow& view)
        { return std::ranges::count(view.members, view.members.front()); };
        // The array counts from 0, so views[2] is view 3.
        EXPECT_EQ(block.GetNumber(L"Number_View_3"), countObjects(row.views[2]));
        EXPECT_EQ(block.GetNumber(L"Number_View_4"), countObjects(row.views[3]));

        for (const Member& member : Members)
            EXPECT_EQ(block.GetNumber(member.key), m_device.GetNumber({row.blockIndex, member.element}))
                << member.key;

        // One past the last parameter: a block at 400 with 30 parameters ends at 430, so 429 must
        // be read by some command and 430 by none. This ties the count in the file to the command
        // table.
        const unsigned end = row.blockIndex + block.GetNumber(L"Num_Of_Parms");
        const auto reads = [&](unsigned index)
        {
            return std::ranges::any_of(commands, [&](const CServingCommand& row)
                                       { return row.command.GetObjectIndex() == index; });
        };
        EXPECT_TRUE(reads(end - 1) && !reads(end)) << "the last parameter of the block";
    }
}

TEST_F(PositionerFiles, IdentifyTheDevice)
{
    const CVfdResourceBlockDefaults& defaults = m_capabilities.GetFBAP().GetResourceBlockDefaults().at(2);
    EXPECT_EQ(defaults.GetNumber(L"MANUFAC_ID"), ExpectedIdentity.manufacturerId);
    EXPECT_EQ(defaults.GetNumber(L"DEV_TYPE"), ExpectedIdentity.deviceType);
    EXPECT_EQ(defaults.GetNumber(L"DEV_REV"), ExpectedIdentity.deviceRevision);
    EXPECT_EQ(defaults.GetNumber(L"DD_REV"), ExpectedIdentity.ddRevision);
    EXPECT_EQ(defaults.GetNumber(L"ITK_VER"), m_device.GetNumber({1041}));

    // Manufacturer and type are checked in both elements, the revisions in the second and the name
    // in the first, so the indexes below depend on this order.
    const IXMLDOMNodePtr elements[] = {
        SelectNode(m_branding.GetDTMInformation(), L"./DtmInfo/DtmDeviceTypes/fdt:DtmDeviceType"),
        SelectNode(m_branding.GetDeviceIdentInformation(Name, L"036d1691-387b-11d4-86e1-00e0987270b9"),
                   L"./DeviceIdentification"),
    };
    for (const IXMLDOMNodePtr& element : elements)
    {
        // Attributes are compared as texts, so the file has to write a number as ulong_to_bstr
        // does.
        EXPECT_EQ(CXMLUtilities::GetAttributeValue(element, L"", L"manufacturerId", true),
                  CConversions::ulong_to_bstr(ExpectedIdentity.manufacturerId));
        EXPECT_EQ(CXMLUtilities::GetAttributeValue(element, L"", L"deviceTypeId", true),
                  CConversions::ulong_to_bstr(ExpectedIdentity.deviceType));
    }
    EXPECT_EQ(CXMLUtilities::GetAttributeValue(elements[1], L"", L"deviceRevision", true),
              CConversions::ulong_to_bstr(ExpectedIdentity.deviceRevision));
    EXPECT_EQ(CXMLUtilities::GetAttributeValue(elements[1], L"", L"ddRevision", true),
              CConversions::ulong_to_bstr(ExpectedIdentity.ddRevision));
    EXPECT_EQ(CXMLUtilities::GetAttributeValue(elements[0], L"./fdt:VersionInformation", L"name", true),
              _bstr_t(Name))
        << "the frame's device type is found by this name";
}

TEST_F(PositionerFiles, FindTheManagement)
{
    const CSystemManagement& system = m_capabilities.GetSystemManagement();
    EXPECT_EQ(system.GetSmVfds().size(), system.GetSmOdDirectory().GetNumberOfVfdListObjects());
    // The tag is the link: the reference in the file must be the one the device has for the VFD of
    // that name.
    for (const auto& [number, vfd] : system.GetSmVfds())
        EXPECT_EQ(vfd.GetVfdRef(), m_device.FindVfd(Text(vfd.GetVfdTag())));

    struct Group
    {
        const wchar_t* start;
        const wchar_t* count;
    };
    const auto expectSameInDevice =
        [&](const CCffSection& directory, unsigned object, std::initializer_list<Group> groups)
    {
        // Each group uses two elements, its start and then its count, so the groups must be listed
        // in the order of the device: the first has 6 and 7, the second 8 and 9.
        unsigned element = 6;  // after the numbers about the directory itself
        // Where the next group has to begin. It is set to the start of the first group, which has
        // none before it.
        ULONGLONG next = directory.GetNumber(groups.begin()->start);
        for (const Group& group : groups)
        {
            SCOPED_TRACE(group.start);
            const ULONGLONG start = directory.GetNumber(group.start);
            const ULONGLONG count = directory.GetNumber(group.count);
            EXPECT_EQ(start, m_device.GetNumber({object, element++}));
            EXPECT_EQ(count, m_device.GetNumber({object, element++}));
            // An empty group takes up no indexes, so its start is compared with the device but not
            // with the group before, and next stays as it is.
            if (count == 0) continue;

            EXPECT_EQ(start, next) << "one behind the other";
            // Counts in the outer variable, which is left one behind the group: a start of 258
            // with 4 objects leaves 262 for the next one.
            for (next = start; next < start + count; next++)
                EXPECT_NO_THROW(m_device.Require(1, static_cast<unsigned>(next)));
        }
    };
    expectSameInDevice(system.GetSmOdDirectory(), 256,
                       {
                           {L"SmAgentStartingOdIndex",           L"NumberOfSmAgentObjects"          },
                           {L"SyncAndSchedulingStartingOdIndex", L"NumberOfSyncAndSchedulingObjects"},
                           {L"AddressAssignmentStartingOdIndex", L"NumberOfAddressAssignmentObjects"},
                           {L"VfdListStartingOdIndex",           L"NumberOfVfdListObjects"          },
                           {L"FbScheduleStartingOdIndex",        L"NumberOfFbScheduleObjects"       }
    });
    // Seven groups here, and so the elements 6 to 19.
    expectSameInDevice(m_capabilities.GetNetworkManagement().GetNmOdDirectory(), 257,
                       {
                           {L"StackMgtOdIndex",         L"NumberOfObjectsInStackManagement"},
                           {L"VcrListOdIndex",          L"NumberOfObjectsInVcrList"        },
                           {L"DlmeBasicOdIndex",        L"NumberOfObjectsInDllBasic"       },
                           {L"DlmeLinkMasterOdIndex",   L"NumberOfObjectsInDllLme"         },
                           {L"LinkScheduleListOdIndex", L"NumberOfObjectsInDllLinkSchedule"},
                           {L"DlmeBridgeOdIndex",       L"NumberOfObjectsInDllBridge"      },
                           {L"PlmeBasicOdIndex",        L"NumberOfObjectsInPhyLme"         }
    });
}
}  // namespace
