/*
 * Builds the bus information of a simulated positioner and compares the attribute values in the
 * resulting XML with literal text. A test first alters the device, the capabilities or the
 * builder's document, then calls BuildBusInformation, where true reads the device and false must
 * not, and then selects elements by XPath. The device's log of services is the second result:
 * TakeReads empties it, so the moment of that call decides which build its reads belong to. The
 * later tests inject faults and compare the build's reaction with a table.
 */
#include <set>
#include <sstream>

#include "framework/foundation/XMLUtilities.h"
#include "tests/DeviceModel/management/ManagementTest.h"

using testing::Contains;
using testing::IsEmpty;
using testing::Not;

namespace
{
// Values are joined as GetValues joins them, with one blank between two. An empty attribute still
// adds its blank, so "f8380000   " stands for four attributes of which the last three are empty.
struct Section
{
    const wchar_t* selection;
    std::string values;
};

// Since resize also shortens, a text longer than length would lose its end.
std::string Padded(std::string text, size_t length, char filler = '0')
{
    text.resize(length, filler);
    return text;
}

class FFBusInfoWriter : public CManagementTest
{
protected:
    // EXPECT_EQ lets the loop go on, so one run reports all sections that differ, each with its
    // selection.
    void ExpectValues(const std::vector<Section>& sections) const
    {
        for (const Section& section : sections)
            EXPECT_EQ(GetValues(section.selection), section.values) << Text(section.selection);
    }

    // The element is deleted from a separate copy of the document; the builder changes only when
    // Parse takes the text back.
    void RemoveFromDocument(const wchar_t* selection)
    {
        const IXMLDOMDocument2Ptr document = LoadXml(m_builder.WriteToXML());
        CXMLUtilities::RemoveXMLElement(SelectNode(document, selection));
        m_builder.Parse(GetXml(document));
    }
};

TEST_F(FFBusInfoWriter, FillsEverySectionFromThePositioner)
{
    ASSERT_TRUE(m_builder.BuildBusInformation(true));

    // Object 340 has eight elements of 256 digits. In the expected MaxTokenHoldTime the inner
    // Padded therefore fills the first element, the next 0114 opens the second, and the outer call
    // fills up to 8 * 256 = 2048.
    const std::string lastValues = "A700 " + Padded("2020", 32) + " B700 " + Padded("1020", 32) + " A700 " +
                                   Padded("2021", 32) + " C400 " + Padded("10F8", 32);
    // clang-format off
    ExpectValues({
        {L"//SmAgent",                         "f8380000 480000 2880000 1440000"},
        {L"//SyncAndScheduling",               "000031b38c438c00 -115200000 10 000031b38c429200 16 16 32000"},
        {L"//fftypes:DeviceId",                Padded("7E05000500-Q500-0012345", 32, ' ')},
        {L"//fftypes:PdTag",                   Padded("FV-2107", 32, ' ')},
        {L"//fftypes:OperationalPowerup",      "1"},
        {L"//VfdList",                         "2 1 MG_VFD 2 FB_VFD"},
        {L"//FbSchedule",                      "0003 3 0 1200 2 3200 1300 2 6400 1400 2"},
        {L"//StackMgmt",                       "04186000 20 20 255 0105 19 00009000d0309600"},
        {L"//ListControl",                     "0"},
        {L"//ListCharacteristics",             "05 20 1 20 0 1 0 0"},
        {L"//VcrStaticEntry[0]",               "32 8440 0 248 60000 60000 128 1 0000 0 0 0 0 1 0 1 00000C0300000000"},
        {L"//VcrStaticEntry[10]",              "76 8234 5418 32 0 0 32 0 0800 0 0 1000 0 2 0 0 0000000000000000"},
        {L"//VcrDynamicEntry[0]",              "1 0 1 0 0 1 4344 2 2"},
        {L"//VcrDynamicEntry[19]",             "0 0 1 0 0 0 0 2 2"},
        {L"//DlmeBasicCharacteristics",        "01 1 2 20711fef"},
        {L"//DlmeBasicInfo",                   "8 4 10 32 0 12 4 2 1 0"},
        {L"//DlmeBasicStatistics",             "1204518 9377120 14 9 1"},
        {L"//DlmeLinkMasterCapabilities",      "3"},
        {L"//PrimaryLinkMasterFlag",           "false"},
        {L"//LiveListStatusArray",             Padded("000080008000", 128)},
        {L"//MaxTokenHoldTime",                Padded(Padded("0114", 256) + "0114", 2048)},
        {L"//BootOperatFunctionalClass",       "2"},
        {L"//DlmeLinkMasterInfo",              "0 86 276 4096 336 5000 48 6000"},
        {L"//DlmeCurrentLinkSettings",         "8 4 10 48 0 12 184 2 1 0 4"},
        {L"//DlmeConfiguredLinkSettings",      "10 4 12 40 0 14 192 2 1 0 4"},
        {L"//DlmeLinkMasterStatistics",        "2"},
        {L"//LastValues",                      lastValues},
        {L"//LinkScheduleActivation",          "3"},
        {L"//LinkScheduleListCharacteristics", "1 1 03 348 54647199680000"},
        {L"//ListOfScheduleDescriptors",       "1 03 32000 32"},
        {L"//ListOfScheduleDomains",           "1 " + Padded("0003000100007D00002000000C802026000019002027", 64)},
        {L"//PlmeBasic",                       "0100000000000000 0 4900000000000000 0001 1 0 0 0 1 1 1 73 1"},
        {L"//ListOfVcrStatisticsEntries",      ""},
        {L"//ListOfMmeWireStatistics",         ""},
    });
    // clang-format on

    const IXMLDOMDocument2Ptr document = LoadXml(m_builder.WriteToXML());
    // The values above say nothing about namespaces, so the URI of each element is compared as
    // well: the data types schema for names with the prefix fftypes, the DTM schema for the
    // others.
    for (const IXMLDOMNodePtr& element : SelectNodes(document, L"//*"))
    {
        const std::string name = Text(GetNodeName(element));
        _bstr_t uri;
        element->get_namespaceURI(uri.GetAddress());
        EXPECT_EQ(Text(uri), name.starts_with("fftypes:") ? "x-schema:FdtFFDataTypesSchema.xml"
                                                          : "x-schema:DTMParameterSchema.xml")
            << name;
    }
    // The count is an attribute of its own, so it is compared with the number of child elements
    // too.
    for (const wchar_t* list : {L"//ListOfVcrStaticEntries", L"//ListOfVcrDynamicEntries"})
    {
        EXPECT_EQ(Text(CXMLUtilities::GetAttributeValue(document, list, L"fftypes:listCount", true)), "20");
        EXPECT_EQ(SelectNodes(SelectNode(document, list), L"*").size(), 20u);
    }

    // Checking the document asks nothing of the device, so these are the reads of the one build.
    // Elements count separately: "340 1" and "340 2" are different reads, and a repeated one would
    // make the set smaller than the list.
    const std::vector<std::string> reads = TakeReads();
    EXPECT_EQ(std::set(reads.begin(), reads.end()).size(), reads.size()) << "an object was read twice";
    EXPECT_THAT(m_positioner.TakeWrites(), IsEmpty());
    EXPECT_EQ(CProcessLog::Get().Take(), "");
}

TEST_F(FFBusInfoWriter, AddsTheStatisticsOfConnectionsAndWires)
{
    // The device holds flags as 0xFF and the document shows them as 1: the entry 293 0xFF 11 0
    // becomes "293 1 11 0". The number in front of each list is its count of entries.
    AddStatistics();
    ASSERT_TRUE(m_builder.BuildBusInformation(true));
    const _bstr_t first = m_builder.WriteToXML();
    ExpectValues({
        {L"//ListOfVcrDynamicEntries",      "1 1 2 3 4 5 6 7 8 9"                                  },
        {L"//ListOfVcrStatisticsEntries",   "2 293 1 11 0 12 13 14 15 16 293 0 21 1 22 23 24 25 26"},
        {L"//NMIB/ListOfMmeWireStatistics", "2 1 100001 100002 3 4 5 3 300001 300002 6 7 65535"    },
    });

    // The builder still holds the first document, so a build that appended instead of replacing
    // would turn two entries of statistics into four.
    ASSERT_TRUE(m_builder.BuildBusInformation(true));
    EXPECT_EQ(Text(m_builder.WriteToXML()), Text(first)) << "a second build adds nothing";
}

TEST_F(FFBusInfoWriter, NamesAnAttributeAfterItsElementUnlessItHasAType)
{
    AddStatistics();
    ASSERT_TRUE(m_builder.BuildBusInformation(true));

    std::set<std::string> others;
    for (const IXMLDOMNodePtr& element : SelectNodes(LoadXml(m_builder.WriteToXML()), L"//H1NmaVfd//*"))
    {
        // The usual name is the element's name without prefix and with a small first letter:
        // fftypes:VfdRef gives vfdRef. Without a colon, find returns npos, npos + 1 wraps to 0 and
        // nothing is erased.
        std::string usual = Text(GetNodeName(element));
        usual.erase(0, usual.find(':') + 1);
        usual.front() = std::tolower(usual.front());
        for (const IXMLDOMNodePtr& attribute : SelectNodes(element, L"@*"))
            if (const std::string name = Text(GetNodeName(attribute)); name != usual) others.insert(name);
    }
    // The set is sorted and has no duplicates, so this is the complete list of exceptions, in the
    // order of their characters.
    EXPECT_THAT(others, testing::ElementsAre("devID", "fdt:index", "fdt:tag", "fftypes:domain",
                                             "fftypes:fmsFeaturesSupported", "fftypes:listCount",
                                             "fftypes:scheduleActivation", "fftypes:versionNumber",
                                             "macroCycleDuration", "timeValue"));
}

TEST_F(FFBusInfoWriter, ReadsNoEntryOfADeviceWithoutConnections)
{
    // With element 4 of the connection list at zero, the entry at 293 must not be requested, yet
    // both lists stay in the document with a count of 0.
    m_positioner.SetNumber({292, 4}, 0);
    ASSERT_TRUE(m_builder.BuildBusInformation(true));
    EXPECT_THAT(TakeReads(), Not(Contains("293")));
    EXPECT_EQ(GetValues(L"//ListOfVcrStaticEntries | //ListOfVcrDynamicEntries"), "0 0");
}

TEST_F(FFBusInfoWriter, WritesAWireWithoutAReadWhenTheDirectoryIsTooShort)
{
    AddStatistics();
    // The directory ends with the object numbers 202, 203 and 204. Cut to 28 octets it no longer
    // yields 204, so wire 3 gets its element and number without a read, and 202 remains the last
    // request.
    m_device.parent.Inject("ShortAnswer=28 FmsRead 201");
    ASSERT_TRUE(m_builder.BuildBusInformation(true));
    EXPECT_EQ(TakeReads().back(), "202");
    EXPECT_EQ(GetValues(L"//ChannelNumber"), "1 3");
}

TEST_F(FFBusInfoWriter, WritesTheCapabilitiesWithoutTheDevice)
{
    ASSERT_TRUE(m_builder.BuildBusInformation(false));
    // TakeServices covers requests of every kind, not just reads, so the build may not even open a
    // connection.
    EXPECT_THAT(m_device.parent.TakeServices(), IsEmpty());
    ExpectValues({
        {L"//SmAgent",                  "f8380000   "                                               },
        {L"//VfdList",                  "2 1 MG_VFD 2 FB_VFD"                                       },
        {L"//StackMgmt",                "04186000 20 20 255 0105 19 00009000d0309600"               },
        {L"//ListOfVcrStaticEntries",   "0"                                                         },
        {L"//DlmeBasicCharacteristics", "01 1 2 20711fef"                                           },
        {L"//ThisNode",                 "32"                                                        },
        {L"//LinkScheduleActivation",   "0"                                                         },
        {L"//PlmeBasic",                "0000000000000000 0 4900000000000000 0001 1 0 0 0 0 0 0 0 0"},
    });
    // The names are compared here because the values are empty: GetValues would return nothing but
    // two blanks for these three attributes.
    EXPECT_EQ(GetAttributes(L"//FbStartEntry[2]"),
              "StartTimeOffset@startTimeOffset= FbObjectIndex@fdt:index= fftypes:VfdRef@vfdRef=");
    EXPECT_EQ(GetAttributes(L"//ScheduleDescriptor | //ScheduleDomain"),
              "Version@fftypes:versionNumber= fftypes:MacrocycleDuration@macroCycleDuration= "
              "TimeResolution@timeResolution= ScheduleDomain@fftypes:domain=");
}

TEST_F(FFBusInfoWriter, KeepsTheValuesOfTheDeviceThroughAnOfflineBuild)
{
    // These sections must come through an offline build unchanged. The list of wire statistics is
    // not among them; it is emptied.
    constexpr wchar_t Kept[] =
        L"//SmAgent | //SyncAndScheduling | //AddressAssignment | //VcrList | //DlmeBasic | "
        L"//DlmeLinkMaster | //LinkScheduleListCharacteristics | //PlmeBasic";
    AddStatistics();
    ASSERT_TRUE(m_builder.BuildBusInformation(true));
    const std::string read = GetAttributes(Kept);
    // Drops the services of the online build, so that the check after the second build sees only
    // that one.
    m_device.parent.TakeServices();

    ASSERT_TRUE(m_builder.BuildBusInformation(false));
    EXPECT_THAT(m_device.parent.TakeServices(), IsEmpty());
    EXPECT_EQ(GetAttributes(Kept), read);
    EXPECT_EQ(GetValues(L"//ListOfMmeWireStatistics"), "");
}

TEST_F(FFBusInfoWriter, ReadsOnlyWhatTheCapabilitiesPromise)
{
    struct Case
    {
        const char* key;
        const char* value;
        // The object that must no longer be requested under the changed capability; section then
        // shows what the document holds instead. For instance, 0x01 keeps the link master
        // statistics but not the last values at 345, and 0x02 does the reverse with 344. Three
        // VFDs instead of two give a third entry with two empty values.
        const char* unread;
        Section section;
    };
    // clang-format off
    const Case cases[] = {
        {"DynamicsSupportedFlag",              "FALSE", "296", {L"//ListOfVcrDynamicEntries", ""}},
        {"BasicStatisticsSupportedFlag",       "FALSE", "335", {L"//DlmeBasicStatistics", ""}},
        {"DlmeLinkMasterCapabilitiesVariable", "0x01",  "345", {L"//DlmeLinkMasterStatistics | //LastValues", "2"}},
        {"DlmeLinkMasterCapabilitiesVariable", "0x02",  "344", {L"//DlmeLinkMasterStatistics | //FrameControlOctetN", "A700"}},
        {"DlmeLinkMasterOdIndex",              "0",     "338", {L"//DlmeLinkMasterCapabilities", ""}},
        {"LinkScheduleListOdIndex",            "0",     "346", {L"//ListOfScheduleDomains", "0"}},
        {"NumberOfFbScheduleObjects",          "0",     "276", {L"//FbSchedule", "0003 0"}},
        {"NumberOfVfdListObjects",             "3",     "273", {L"//VfdList", "3 1 MG_VFD 2 FB_VFD  "}},
    };
    // clang-format on
    AddStatistics();
    // With dynamics, the connection occupies 293 to 296: a static entry, a dynamic one and two of
    // statistics. Without them the statistics move up to 294 and 295, so 296 drops out and 294 has
    // to serve either layout.
    m_positioner.Define(ManagementVfd, "294 DYNAMIC_OR_STATISTICS ro octets32 00");
    const _bstr_t fresh = m_builder.WriteToXML();
    for (const Case& c : cases)
    {
        SCOPED_TRACE(std::string(c.key) + " " + c.value);
        // Values survive from one build to the next, so each case starts again from the document
        // as it was before the first build.
        m_builder.Parse(fresh);
        SetCapability(c.key, c.value);
        EXPECT_TRUE(m_builder.BuildBusInformation(true));
        EXPECT_THAT(TakeReads(), Not(Contains(c.unread)));
        ExpectValues({c.section});
    }
}

TEST_F(FFBusInfoWriter, FindsTheSchedulesByTheirNumber)
{
    struct Case
    {
        // The number of schedules that the device reports in element 1 of object 347. Zero still
        // leads to one descriptor and one domain.
        int schedules;
        // Decides where the domains begin. In these rows that is 346 plus half the number, rounded
        // up: 6 gives 349, 8 gives 350, 1 gives 347 and 0 gives 346. The descriptors begin at 348
        // in each row.
        const char* objects;
        std::vector<std::string> reads;  // the descriptors, then the domains
    };
    const Case cases[] = {
        {0, "6", {"348", "349"}              },
        {2, "8", {"348", "349", "350", "351"}},
        {1, "1", {"348", "347"}              },
        {1, "0", {"348", "346"}              },
    };
    // Without these sections the build reads nothing but the schedule objects, which allows an
    // exact comparison of the reads, order included.
    RemoveFromDocument(L"//SMIB");
    for (const wchar_t* section : {L"//VcrList", L"//DlmeBasic", L"//DlmeLinkMaster", L"//PlmeBasic"})
        RemoveFromDocument(section);
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.objects);
        m_positioner.SetNumber({347, 1}, c.schedules);
        SetCapability("NumberOfObjectsInDllLinkSchedule", c.objects);
        EXPECT_TRUE(m_builder.BuildBusInformation(true));

        std::vector<std::string> reads = {"346", "347"};
        reads.insert(reads.end(), c.reads.begin(), c.reads.end());
        EXPECT_EQ(TakeReads(), reads);
    }
}

TEST_F(FFBusInfoWriter, EndsOnlyTheSectionThatLacksAnElement)
{
    AddStatistics();
    // Each element belongs to a different section. What precedes it there is still filled and what
    // follows is not: without T2 the agent keeps 480000, but its last timer stays empty, while the
    // next section gets its LocalTimeDiff.
    for (const wchar_t* element : {L"//T2", L"//DlmeBasicInfo", L"//ListOfVcrStaticEntries",
                                   L"//PlmeBasicInfo", L"//NumOfStatisticsEntries"})
        RemoveFromDocument(element);
    EXPECT_TRUE(m_builder.BuildBusInformation(true));
    ExpectValues({
        {L"//SmAgent",                    "f8380000 480000 "                            },
        {L"//LocalTimeDiff",              "-115200000"                                  },
        {L"//ListOfVcrDynamicEntries",    "1 1 2 3 4 5 6 7 8 9"                         },
        {L"//ListOfVcrStatisticsEntries", ""                                            },
        {L"//DlmeBasic",                  "01 1 2 20711fef"                             },
        {L"//PlmeBasic",                  "0100000000000000 5 4900000000000000 0001 1 0"},
        {L"//ListOfMmeWireStatistics",    ""                                            },
    });
}

// What a build makes of a read that goes wrong.
enum Outcome
{
    // BuildBusInformation returns false, and the faulty read is the last one.
    Fails,
    // The build returns true and carries on to the wires at the end.
    GoesOn,
    // The build returns true, but requests nothing after the faulty read.
    StopsReading,
};

// One outcome for each fault that the test below injects; toSilence belongs to CommunicationError.
struct Reaction
{
    Outcome toRefusal;
    Outcome toEmptyAnswer;
    Outcome toShortAnswer;
    Outcome toSilence;
};

// Objects that are read as digits have no size that an answer could miss.
Reaction GetReaction(unsigned object)
{
    if (object >= 259 && object <= 261) return {Fails, Fails, GoesOn, StopsReading};  // the timers
    if (object == 263 || object == 269) return {Fails, Fails, GoesOn, Fails};         // other long numbers
    // Refused or incomplete answers from these objects cost the build no more than their values; a
    // broken connection still ends it.
    if (std::set{201u, 272u, 275u, 340u, 349u}.contains(object)) return {GoesOn, GoesOn, GoesOn, Fails};
    return {Fails, Fails, Fails, Fails};
}

TEST_F(FFBusInfoWriter, SurvivesAFaultAtAnyRead)
{
    AddStatistics();
    const _bstr_t fresh = m_builder.WriteToXML();
    ASSERT_TRUE(m_builder.BuildBusInformation(true));
    const std::vector<std::string> reads = TakeReads();
    // The wires have to come last, because the loop takes their channel numbers as the sign that a
    // build ran to its end.
    ASSERT_EQ(reads.back(), "204");

    for (const std::string& read : reads)
    {
        // A read such as "259" names no element. The second extraction then fails at the end of
        // the text and leaves element as initialised here.
        Bench::Item item = {};
        std::istringstream(read) >> item.index >> item.element;
        // One octet less than this is the smallest shortfall. For an item of one octet it equals
        // the empty answer, so both outcomes must agree there.
        const size_t size = m_positioner.Get(item).size();
        const Reaction reaction = GetReaction(item.index);
        const std::pair<std::string, Outcome> faults[] = {
            {"ServiceError",                            reaction.toRefusal    },
            {"ShortAnswer=0",                           reaction.toEmptyAnswer},
            {"ShortAnswer=" + std::to_string(size - 1), reaction.toShortAnswer},
            {"CommunicationError",                      reaction.toSilence    },
        };
        for (const auto& [fault, outcome] : faults)
        {
            SCOPED_TRACE(fault + " at " + read);
            m_builder.Parse(fresh);
            m_device.parent.Inject(fault + " FmsRead " + read, 1);
            EXPECT_EQ(m_builder.BuildBusInformation(true), outcome != Fails);
            EXPECT_TRUE(TakeReads().back() == read || outcome == GoesOn);
            EXPECT_EQ(GetValues(L"//ChannelNumber") == "1 3", outcome == GoesOn);
            // Progress ends with -100 and the online data set is current again, whatever the
            // outcome.
            EXPECT_EQ(m_frame.TakeProgress().back(), -100);
            EXPECT_EQ(m_device.parameters.GetCurrentId(), OnlineDataSet);

            CFFBusInfoBuilder loaded;
            // Zero first, so that the 32 can only come from the document, which must stay loadable
            // even after a failed build.
            loaded.SetThisNode(0);
            loaded.ReadFromXML(m_builder.WriteToXML());
            EXPECT_EQ(loaded.GetThisNode(), 32);
        }
    }
}
}  // namespace
