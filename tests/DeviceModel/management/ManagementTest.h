/*
 * Prepares the simulated positioner, its capabilities and a connected builder, and turns results
 * into text that tests can compare. SetCapability and AddStatistics change what a later build
 * finds, so they have to run before it. GetAttributes writes and loads the builder's document anew
 * at each call, whereas TakeReads uses up the device's log. The members depend on m_device, which
 * must therefore stay the first of them.
 */
#pragma once

#include <gmock/gmock.h>

#include "DeviceModel/capabilities/CffExtractor.h"
#include "DeviceModel/management/FFBusInfoBuilder.h"
#include "DeviceModel/management/FFMIBCache.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "tests/support/DeviceConnection.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/TemporaryDirectory.h"

// The management information of the simulated positioner, and a builder that is set up as the DTM does it.
class CManagementTest : public testing::Test
{
protected:
    static constexpr unsigned ManagementVfd = 1;

    CManagementTest()
    {
        GetLanguageSupport().SetLanguageFromFile(L"NLS\\Language.xml", L"1033", false);
        m_device.parameters.Register(m_cache.GetStore(), ManagementDataSet);
        // The ASSERT macros return from their function and cannot be used in a constructor, so a
        // failed extraction is reported and the set-up goes on.
        EXPECT_TRUE(m_capabilities.Extract(L"XML\\Qerit500.cff"));
        SetUpBuilder(m_builder);
        // Discards what the set-up has logged, so that a test can expect an empty log of its own.
        CProcessLog::Get().Take();
    }

    void SetUpBuilder(CFFBusInfoBuilder& builder)
    {
        builder.SetDeviceModel(&m_device.parameters, &m_cache);
        builder.SetCffExtractor(&m_capabilities);
        builder.SetDTMCore(&m_frame);
        builder.SetUIManager(&m_userInterfaces);
    }

    // The positioner's capabilities file with another value for one key.
    void SetCapability(const std::string& key, const std::string& value)
    {
        // Each call starts from the original file, so changes do not add up: after AddStatistics,
        // a further call brings back the file's own ChannelStatisticsSupported.
        std::ifstream file("XML\\Qerit500.cff");
        std::string text;
        // The blank after the key keeps a longer key with the same beginning from matching. A key
        // that is not in the file changes nothing and is not reported.
        for (std::string line; std::getline(file, line);)
            text += (line.starts_with(key + " ") ? key + " = " + value : line) + "\n";
        // Has to live until Extract has read the file inside it.
        const CTemporaryDirectory directory;
        ASSERT_TRUE(m_capabilities.Extract(directory.Write(L"Other.cff", text)));
    }

    // One configured connection with two entries of statistics, and statistics for the wires 1 and 3.
    void AddStatistics()
    {
        // Binary 101, one bit for each wire: the first and the third.
        SetCapability("ChannelStatisticsSupported", "5");
        // The directory 201 ends in 00CA 00CB 00CC, which are the objects 202, 203 and 204 for the
        // wires 1 to 3; 203 is left undefined because wire 2 has no statistics. The numbers differ
        // from field to field so that swapped fields show up.
        m_positioner.Define(ManagementVfd, R"(
            record VcrCounts  VCR:u16 CLEAR:u8 ABORTS:u16 LOCALLY:u8 REASON:u16 SENT:u16 RECEIVED:u16 LATE:u16 FULL:u16
            record WireCounts CHANNEL:u8 SENT:u32 RECEIVED:u32 JABBER:u16 INTERNAL:u16 CUT_OFF:u16
            200 SM_DIRECTORY    ro u16        0
            201 NM_DIRECTORY    ro octets32   "000000000000000000000000000000000000000000000000CA00CB00CC"
            202 WIRE_STATISTICS ro WireCounts 1 100001 100002 3 4 5
            204 WIRE_STATISTICS ro WireCounts 3 300001 300002 6 7 65535
            292 VCR_LIST        ro VcrList    5 20 1 1 1 0xFF "01" 2
            294 VCR_DYNAMIC     ro VcrDynamic 1 2 3 4 5 6 7 8 9
            295 VCR_STATISTICS  ro VcrCounts  293 0xFF 11 0 12 13 14 15 16
            296 VCR_STATISTICS  ro VcrCounts  293 0 21 0xFF 22 23 24 25 26)");
    }

    // What the positioner was asked to read since the last call: "259", "340 1" and so on.
    std::vector<std::string> TakeReads()
    {
        constexpr std::string_view Read = "FmsRead ";
        std::vector<std::string> reads;
        // Services of other kinds are taken from the log and dropped as well.
        for (const std::string& service : m_device.parent.TakeServices())
            if (service.starts_with(Read)) reads.push_back(service.substr(Read.size()));
        return reads;
    }

    // The attributes in and below the selected elements of the builder's text, one blank between two:
    // "Element@attribute=value", or only the values.
    std::string GetAttributes(const wchar_t* selection, bool withNames = true) const
    {
        std::string text;
        for (const IXMLDOMNodePtr& element : SelectNodes(LoadXml(m_builder.WriteBusInformation()), selection))
            AddAttributes(element, withNames, text);
        // Each attribute brings a blank in front, and the first is cut off here. On an empty text
        // substr(1) would throw.
        return text.empty() ? text : text.substr(1);
    }
    std::string GetValues(const wchar_t* selection) const { return GetAttributes(selection, false); }

    // Initialised before m_positioner and m_cache, which are made from it.
    CDeviceConnection m_device;
    Bench::CPositioner& m_positioner = m_device.parent.GetPositioner();
    CFFMIBCache m_cache{m_device.services, m_device.communication};
    CCffExtractor m_capabilities;
    CRecordingNotification m_frame;
    CRecordingSink m_userInterfaces;
    CFFBusInfoBuilder m_builder;

private:
    // Goes depth first, with an element's own attributes before those of its children. A selection
    // that matches both an element and its descendant therefore lists the descendant twice.
    static void AddAttributes(IXMLDOMNode* element, bool withNames, std::string& text)
    {
        for (const IXMLDOMNodePtr& attribute : SelectNodes(element, L"@*"))
        {
            const std::string name = Text(GetNodeName(attribute));
            // Namespace declarations can show up among the attributes but are no values.
            if (name.starts_with("xmlns")) continue;
            text += withNames ? " " + Text(GetNodeName(element)) + "@" + name + "=" : " ";
            text += Text(GetNodeValue(attribute));
        }
        for (const IXMLDOMNodePtr& child : SelectNodes(element, L"*")) AddAttributes(child, withNames, text);
    }
};
