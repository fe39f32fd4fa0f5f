/*
 * Builds the menus of the positioner as XML and checks them with XPath selections. The fixture is
 * itself the model of the positioner, so its data sets, its communication and uiService are at
 * hand, and m_blocks builds the block menus on top of that service. A test usually reads the
 * device or makes the parameters visible, asks for a tree, takes the page ids from it, and then
 * asks for each page and for the data of its controls. Errors gather in the services and the
 * process log until ExpectNoErrors takes them. The last test asks for the same things from two
 * threads while the device is being read.
 */
#include <atomic>
#include <map>
#include <set>

#include <gmock/gmock.h>

#include "DeviceModel/capabilities/BrandingManager.h"
#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/ui/MenuBuilder.h"
#include "DtmSpecific/ids/MethodIds.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "DtmSpecific/menus/BlockLevelMenuBuilder.h"
#include "DtmSpecific/menus/MenuInitializer.h"
#include "DtmSpecific/menus/MenuTable.h"
#include "framework/foundation/Thread.h"
#include "tests/support/FakeUser.h"
#include "tests/support/PositionerModel.h"
#include "tests/support/ProcessLog.h"

namespace
{
using namespace Ids;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// The highest of the levels 0 to 3 that the tests go through, and the one that may edit the block
// pages.
constexpr long PlanningEngineer = 3;
// The ids of seven digits belong to the device and print menus. The small ones further down belong
// to the block menus, which are a tree of their own.
constexpr long ProcessValuesPage = 1005003;
constexpr long ReviewPage = 1005013;
constexpr long CharacteristicPage = 1005017;
constexpr long PrintPage = 1005035;
constexpr long ResourcePage = 2;
constexpr long TransducerPage = 3;
constexpr long OutputPage = 5;

constexpr wchar_t Captions[] = L"//FdtCaptionControl";
constexpr wchar_t Buttons[] = L"//FdtLabelButtonControl";
constexpr wchar_t Controls[] = L"//GenericView/*[@showInstanceDatasetIcon]";  // those of parameters

// Gives the texts in document order, and an empty vector if nothing matches. The selection should
// end in an attribute, as the text is taken from the node itself.
std::vector<std::string> Values(const _bstr_t& xml, const wchar_t* selection)
{
    std::vector<std::string> values;
    for (const IXMLDOMNodePtr& attribute : SelectNodes(LoadXml(xml), selection))
        values.push_back(Text(GetNodeValue(attribute)));
    return values;
}

size_t Count(const _bstr_t& xml, const wchar_t* selection)
{
    return SelectNodes(LoadXml(xml), selection).size();
}

// Document order puts a page before its subpages and these before the next page beside it. An id
// that is not a number makes stol throw and fails the test.
std::vector<long> GetPageIds(const _bstr_t& tree)
{
    std::vector<long> ids;
    for (const std::string& id : Values(tree, L"//Entry/@assignedApplicationViewId"))
        ids.push_back(std::stol(id));
    return ids;
}

// Tags are the parameter ids in decimal: 0x01000001 appears as 16777217. The selection must leave
// out controls with an empty tag, since stoul throws on them.
std::vector<ParameterID> GetTags(const _bstr_t& layout, const wchar_t* selection = Controls)
{
    std::vector<ParameterID> ids;
    for (const std::string& tag : Values(layout, selection + _bstr_t(L"/@tag")))
        ids.push_back(std::stoul(tag));
    return ids;
}

std::vector<ParameterID> GetEditableTags(const _bstr_t& layout)
{
    // The condition is put as a negation because a control without the attribute counts as
    // enabled. Testing for enabled='1' would miss it.
    return GetTags(layout, L"//GenericView/*[@showInstanceDatasetIcon and not(@enabled='0')]");
}

// What the control sends to get the values of a page.
_bstr_t ListControls(const _bstr_t& layout)
{
    std::string list = "<ListOfControls>";
    // Controls with an empty tag are sent as well. ExpectComplete relies on the answer leaving
    // them out.
    for (const std::string& tag : Values(layout, L"//GenericView/*/@tag"))
        list += "<Control tag='" + tag + "'/>";
    return (list + "</ListOfControls>").c_str();
}

// All menus of the positioner, on its parameters and methods.
class Menus : public testing::Test, public CPositionerModel
{
protected:
    Menus()
    {
        // Drops what earlier tests left in the process-wide log, so that ExpectNoErrors reports
        // the errors of this test alone.
        CProcessLog::Get().Take();
        // The path is relative, so the tests must be started from the directory that holds the XML
        // folder.
        EXPECT_TRUE(m_branding.Initialize(L".\\XML\\DTMInfo.xml"));
        uiService.SetBrandingManager(&m_branding);
        // Keeps the age of a value from changing the menus. The test of the age limit sets its
        // own.
        uiService.SetCustomBuilderValue(NoAgeLimit);
    }

    void ReadDevice()
    {
        CReadList list(communication, online.GetReadableParameterIds());
        for (const ParameterID id : list.GetReads()) list.Read(id);
    }

    // No state of the device shows them all: the packing type gives way to a custom tuning.
    void ShowAllParameters()
    {
        for (const CVirtualMemory* dataSet : {&offline, &online})
            for (const ParameterID id : dataSet->GetParameterIds())
                if (auto* const parameter = dynamic_cast<CPrimitiveParameter*>(dataSet->GetParameter(id)))
                    parameter->SetVisible(true);
    }

    _bstr_t GetTree(const wchar_t* menu = DeviceMenuName)
    {
        return uiService.GetLayoutDescription(m_user, menu, OnlineDataSet);
    }
    // The id must belong to the menu named: the print page, for instance, is asked for with
    // PrintMenuName.
    _bstr_t GetPage(long id, const wchar_t* menu = DeviceMenuName)
    {
        return uiService.GetDefaultLayoutDescription(m_user, menu, OnlineDataSet, id);
    }

    // Every control of the page gets its data, and no text is missing.
    void ExpectComplete(const _bstr_t& layout, DataSetId dataSet, bool isBlockPage)
    {
        // Asks for the data exactly as the control would, with the tags taken from the layout
        // under test.
        const _bstr_t data = uiService.GetViewData(dataSet, ListControls(layout), isBlockPage);
        // Compares the tags in order, so a control that is missing, doubled or moved in the answer
        // fails.
        EXPECT_EQ(Values(data, L"/ViewData/ControlData/@tag"),
                  Values(layout, L"//GenericView/*[@tag!='']/@tag"));
        EXPECT_EQ(Count(data, L"/ViewData/ControlData[@label='']"), 0u);
        const std::string text = Text(layout + data);
        // Both are signs of a text that was not filled in: a double hash, or an attribute that
        // begins with a brace. The failure quotes up to 80 characters from there, enough to find
        // the control.
        for (const char* key : {"##", "=\"{"})
            if (const size_t place = text.find(key); place != text.npos)
                ADD_FAILURE() << text.substr(place, 80);
    }

    void ExpectNoErrors()
    {
        // Taking the errors also clears them, so a second call reports just what came in between.
        EXPECT_THAT(services.TakeErrors(), IsEmpty());
        EXPECT_EQ(CProcessLog::Get().Take(), "");
    }

    const CFakeUser m_user{PlanningEngineer};
    CBrandingManager m_branding;
    // The service belongs to the base class and so exists before this member is built. Settings
    // made on it later still reach the block menus, as the test of the age limit shows.
    CBlockLevelMenuBuilder m_blocks{uiService};
};

TEST_F(Menus, OfTheDeviceAreATreeOfFourLevels)
{
    const _bstr_t tree = GetTree();
    const auto under = [&](const wchar_t* id)
    {
        const IXMLDOMNodePtr entry =
            SelectNodeByAttribute(LoadXml(tree), L"//Entry", L"assignedApplicationViewId", id);
        std::string ids;
        // The relative path finds direct children only. With a leading double slash, grandchildren
        // would be mixed in and the levels could not be told apart.
        for (const IXMLDOMNodePtr& child : SelectNodes(entry, L"Entry/@assignedApplicationViewId"))
            ids += (ids.empty() ? "" : " ") + Text(GetNodeValue(child));
        return ids;
    };
    EXPECT_THAT(Values(tree, L"//NavigationArea/Entry/@assignedApplicationViewId"), ElementsAre("1005002"));
    EXPECT_EQ(under(L"1005002"), "1005003 1005006 1005004 1005005");
    EXPECT_EQ(under(L"1005006"), "1005034");
    EXPECT_EQ(under(L"1005004"), "1005014 1005015 1005016 1005017 1005009 1005029 1005011 1005013");
    EXPECT_EQ(under(L"1005005"), "1005030 1005031 1005008");
    EXPECT_EQ(under(L"1005031"), "1005032 1005033");
    // The fourth level: 1005002 leads to 1005005, then to 1005008, then to these. Together with
    // the entries above they make the 28 pages counted in the next test.
    EXPECT_EQ(under(L"1005008"), "1005019 1005020 1005021 1005022 1005023 1005024 1005025 1005026 1005027");
}

TEST_F(Menus, OfTheDeviceGiveEveryUserEveryPage)
{
    ReadDevice();
    // Needed for fixed totals, since the state of the device otherwise decides which parameters a
    // page shows.
    ShowAllParameters();
    for (long level = 0; level <= PlanningEngineer; ++level)
        for (const DataSetId dataSet : {OfflineDataSet, OnlineDataSet})
        {
            SCOPED_TRACE(testing::Message() << "level " << level << ", data set " << dataSet);
            const CFakeUser user(level);
            const _bstr_t tree = uiService.GetLayoutDescription(user, DeviceMenuName, dataSet);
            EXPECT_THAT(Text(tree), Not(HasSubstr("##")));

            // A map sorts its keys, which is why the expected pairs below stand in alphabetical
            // order.
            std::map<std::string, size_t> totals;
            for (const long id : GetPageIds(tree))
            {
                SCOPED_TRACE(id);
                const _bstr_t layout =
                    uiService.GetDefaultLayoutDescription(user, DeviceMenuName, dataSet, id);
                ExpectComplete(layout, dataSet, false);
                ++totals["pages"];
                totals["captions"] += Count(layout, Captions);
                totals["parameters"] += Count(layout, Controls);
                totals["buttons"] += Count(layout, Buttons);
                totals["pictures"] += Count(layout, L"//FdtImageControl[@imagePath!='']");
            }
            // The same totals hold for each of the eight combinations of level and data set.
            EXPECT_THAT(totals, ElementsAre(testing::Pair("buttons", 8), testing::Pair("captions", 69),
                                            testing::Pair("pages", 28), testing::Pair("parameters", 266),
                                            testing::Pair("pictures", 6)));
        }
    ExpectNoErrors();
}

// A message has no captions around it.
TEST_F(Menus, HaveNoTwoValuesThatAMessageCallsTheSame)
{
    // The first group is no page of the menus: it puts the modes of two blocks together, whose
    // names would be alike without the block.
    std::vector<std::vector<ParameterID>> pages = {
        {AOTB::MODE_BLK_TARGET2, AOTB::MODE_BLK_ACTUAL, DIAG::MODE_BLK_TARGET, DIAG::MODE_BLK_ACTUAL}
    };
    // Generic, because it serves the device pages and the block pages and needs nothing but their
    // rows. Rows without a parameter are left out.
    const auto add = [&](const auto& page)
    {
        std::vector<ParameterID>& ids = pages.emplace_back();
        for (const MenuTables::Row& row : page.rows)
            if (row.parameter && row.parameter != Device::NODE_ID) ids.push_back(row.parameter);
    };
    std::ranges::for_each(MenuTables::GetDevicePages(), add);
    std::ranges::for_each(MenuTables::GetBlockPages(), add);

    for (const std::vector<ParameterID>& page : pages)
    {
        std::set<std::string> labels;
        for (const ParameterID id : page)
        {
            const CPrimitiveParameter& parameter = *online.GetPrimitiveParameter(id);
            const std::string label = Text(parameter.GetFullLabel());
            // insert reports false for a label that is already there, so the second of two equal
            // labels is the one named in the failure.
            EXPECT_TRUE(labels.insert(label).second) << label;
            EXPECT_THAT(label, Not(HasSubstr("##")));
            EXPECT_NE(label, Text(parameter.GetName())) << "says nothing outside its record";
        }
    }
}

TEST_F(Menus, StartEachProcedureFromItsPage)
{
    std::vector<std::pair<long, DWORD>> buttons;
    // The pairs follow the tree first and the page second. That is why 1005029 comes before
    // 1005011 in the expected list, as it does under 1005004.
    for (const long id : GetPageIds(GetTree()))
        for (const std::string& action : Values(GetPage(id), L"//FdtLabelButtonControl/@actionId"))
            buttons.emplace_back(id, std::stoul(action));

    const std::vector<std::pair<long, DWORD>> expected = {
        {1005034, MethodIds::AutomaticSetup      },
        {1005029, MethodIds::AngleAdjustment     },
        {1005029, MethodIds::ManualAdjustment    },
        {1005011, MethodIds::InputSignalTest     },
        {1005011, MethodIds::DriveSignalTest     },
        {1005019, MethodIds::ClearStickSlipCount },
        {1005022, MethodIds::ClearTravelHistogram},
        {1005025, MethodIds::ClearTravelSpeeds   },
    };
    EXPECT_EQ(buttons, expected);
}

TEST_F(Menus, KeepTheSetPointAndTheDriveSignalFromBeingEdited)
{
    // The list is complete, so another control that becomes editable on this page fails the test,
    // whichever it is.
    EXPECT_THAT(GetEditableTags(GetPage(ProcessValuesPage)),
                ElementsAre(AOTB::FINAL_POSITION_VALUE_STATUS, AOTB::FINAL_POSITION_VALUE_VALUE, AOTB::TEMP));
}

TEST_F(Menus, ShowTheOutputsOfTheCurveBesideItsInputs)
{
    ShowAllParameters();
    // Columns are counted from zero, so this selects the right-hand one. The points must be made
    // visible first, because they depend on the characteristic that is set.
    const std::vector<ParameterID> second =
        GetTags(GetPage(CharacteristicPage), L"//*[Location/@column='1']");
    ASSERT_EQ(second.size(), 16u);
    EXPECT_EQ(second.front(), AOTB::OUT1);
    EXPECT_EQ(second.back(), AOTB::OUT16);
}

TEST_F(Menus, PrintTheReviewPage)
{
    ShowAllParameters();
    EXPECT_THAT(GetPageIds(GetTree(PrintMenuName)), ElementsAre(PrintPage));
    const _bstr_t review = GetPage(ReviewPage);
    const _bstr_t print = GetPage(PrintPage, PrintMenuName);

    EXPECT_EQ(Count(print, Controls), 115u);
    // Same parameters in the same order. What differs is one more caption, no help texts, and
    // which controls are enabled.
    EXPECT_EQ(GetTags(print), GetTags(review));
    EXPECT_EQ(Count(review, Captions), 20u);
    EXPECT_EQ(Count(print, Captions), 21u);
    EXPECT_EQ(Count(review, L"//FdtCaptionControl[@help!='']"), 2u);
    EXPECT_EQ(Count(print, L"//FdtCaptionControl[@help!='']"), 0u);

    std::vector<ParameterID> editable = GetEditableTags(review);
    // These five are enabled on the printed page but not on the review page. They can be appended
    // because they come after the other editable controls in the document.
    editable.insert(editable.end(), {AOTB::ACTUATOR_ACTION, AOTB::VALVE_ACTION, AOTB::POSITIONER_ACTION,
                                     AOTB::FINAL_POSITION_VALUE_STATUS, AOTB::FINAL_POSITION_VALUE_VALUE});
    EXPECT_EQ(GetEditableTags(print), editable);
}

TEST_F(Menus, HaveAnEmptyPageForAUserInterfaceWithoutAName)
{
    ASSERT_THAT(GetPageIds(GetTree(L"")), ElementsAre(1000001));
    EXPECT_THAT(Values(GetPage(1000001, L""), L"//FdtCaptionControl/@label"), ElementsAre(""));
}

TEST_F(Menus, OfTheBlocksAreEditableOnlyForThePlanningEngineer)
{
    struct Block
    {
        long id;
        const char* helpContext;
        DWORD blockByte;
        size_t parameters;
        size_t captions;
    };
    // In the order of the tree, which puts page 4 last. The numbers of parameters and captions
    // hold for every level, since a lower level loses the right to edit but not the view.
    const Block blocks[] = {
        {2, "133", 3, 77,  13},
        {3, "129", 1, 109, 20},
        {5, "128", 5, 61,  20},
        {6, "131", 4, 131, 38},
        {7, "132", 6, 131, 38},
        {4, "130", 2, 115, 14},
    };
    ReadDevice();
    ShowAllParameters();
    for (long level = 0; level <= PlanningEngineer; ++level)
    {
        CFakeUser user(level);
        user.isAdministrator = user.isOEMService = true;  // neither gives a right here
        // Page 1 is the root above the six block pages.
        EXPECT_THAT(GetPageIds(m_blocks.BuildBlockLevelMenus(user)), ElementsAre(1, 2, 3, 5, 6, 7, 4));
        for (const Block& block : blocks)
        {
            SCOPED_TRACE(testing::Message() << "level " << level << ", page " << block.id);
            const _bstr_t layout = m_blocks.GetLayoutDescription(user, block.id);
            ExpectComplete(layout, OnlineDataSet, true);
            EXPECT_THAT(Values(layout, L"//GenericView/@helpContextId"), ElementsAre(block.helpContext));
            EXPECT_EQ(Count(layout, Captions), block.captions);
            EXPECT_EQ(Count(layout, Controls), block.parameters);
            // All or nothing: the highest level may edit each parameter of the page, and a lower
            // one none.
            EXPECT_EQ(GetEditableTags(layout).size(), level == PlanningEngineer ? block.parameters : 0);
            // The top octet of an id names its block: 0x0316908A shifted by 24 bits is 3, the
            // value listed for page 2. A parameter placed on the page of another block is found
            // this way.
            for (const ParameterID id : GetTags(layout)) EXPECT_EQ(id >> 24, block.blockByte);
        }
    }
    ExpectNoErrors();
}

TEST_F(Menus, OfTheBlocksCarryTheTagsThatWereLastRead)
{
    const auto getLabels = [this]
    { return Values(m_blocks.BuildBlockLevelMenus(m_user), L"//Entry/@label"); };
    // Nothing has been read yet, so the tags are empty and the labels consist of the space and the
    // name in parentheses.
    EXPECT_THAT(getLabels(),
                ElementsAre("Block Level UI", " (RB)", " (AOTB)", " (AO)", " (PID1)", " (PID2)", " (DIAG)"));

    // The ampersand has to be escaped in XML, and the braces must come through as plain text.
    Bench::Octets tag = {'{', 'F', 'V', '&', '1', '}'};
    // Filled up to the 32 octets of a tag. The label expected below shows that the trailing spaces
    // are cut off.
    tag.resize(32, ' ');
    positioner.Set({1200, 1}, tag);
    communication.ReadParameter(AO::BLOCK_TAG);
    communication.ReadParameter(DIAG::BLOCK_TAG);
    // Just the two tags that were read have changed. The other labels stay without one until their
    // blocks are read.
    EXPECT_THAT(getLabels(), ElementsAre("Block Level UI", " (RB)", " (AOTB)", "{FV&1} (AO)", " (PID1)",
                                         " (PID2)", "DIAGNOSTICS (DIAG)"));
}

TEST_F(Menus, StayReadableWhateverOctetsATagHolds)
{
    for (unsigned first = 0; first < 0x100; first += 32)
    {
        SCOPED_TRACE(first);
        Bench::Octets tag;
        // Runs from first + 31 down to first, so the eight rounds cover all 256 octets. Counting
        // down puts the zero of the first round at the end, where it cannot cut off the octets
        // before it.
        for (unsigned octet = first + 32; octet-- > first;) tag.push_back(static_cast<BYTE>(octet));
        positioner.Set({1200, 1}, tag);
        communication.ReadParameter(AO::BLOCK_TAG);
        // Parsing the tree is the real check: a control character or a bare markup sign in a label
        // would make it unreadable.
        EXPECT_EQ(GetPageIds(m_blocks.BuildBlockLevelMenus(m_user)).size(), 7u);
        ExpectComplete(m_blocks.GetLayoutDescription(m_user, OutputPage), OnlineDataSet, true);
    }
}

TEST_F(Menus, OfTheBlocksGiveAPageBeforeTheTreeWasAskedFor)
{
    // The layout must not depend on something that building the tree leaves behind. The 77
    // parameters are those listed for this page in the test of the block pages.
    EXPECT_EQ(Count(m_blocks.GetLayoutDescription(m_user, ResourcePage), Controls), 77u);
}

TEST_F(Menus, OfTheBlocksDoWithoutAMissingTag)
{
    // Registered by address, so both data sets are declared before dataSets and outlive it.
    CVirtualMemory emptyOffline(nullptr, nullptr, L"OfflineParameters", false);
    CVirtualMemory emptyOnline(nullptr, nullptr, L"OnlineParameters", true);
    CParameters dataSets;
    dataSets.Register(&emptyOffline, OfflineDataSet);
    dataSets.Register(&emptyOnline, OnlineDataSet);
    const CMenuBuilder deviceMenus({&dataSets, &services, nullptr, nullptr, nullptr});
    // The data sets hold no parameters at all, so the lookup of the tag finds nothing, and the
    // label is the same as for an empty tag.
    EXPECT_THAT(Values(CBlockLevelMenuBuilder(deviceMenus).BuildBlockLevelMenus(m_user), L"//Entry/@label"),
                testing::Contains(" (RB)"));
}

TEST_F(Menus, OfTheBlocksKeepToTheAgeLimitOfTheDevice)
{
    ReadDevice();
    // Makes this one parameter older than the rest, which were read just now.
    online.GetPrimitiveParameter(RB::RS_STATE)->SetTimeStamp(CParameterBase::GetCurrentTime() - 3'600'000);
    const auto getState = [this]
    {
        return Values(m_blocks.BuildBlockLevelMenus(m_user),
                      L"//Entry[@assignedApplicationViewId='2']/@dataStatus");
    };

    EXPECT_THAT(getState(), ElementsAre(Not("5")));
    // Nothing is read again in between, so the change of the status comes from the limit alone.
    uiService.SetCustomBuilderValue(1800);
    EXPECT_THAT(getState(), ElementsAre("5")) << "not available";
}

TEST_F(Menus, GiveTwoThreadsWhatEachGetsAloneWhileAThirdReadsTheDevice)
{
    // The device changes between two characteristics; the custom one brings the 32 points of its curve.
    const auto readCharacteristic = [this](bool custom)
    {
        // Changes the device first and then reads, so the online data set follows the new
        // characteristic.
        positioner.SetNumber({1147}, custom ? 3 : 0);
        for (const ParameterID id : {AOTB::FLOW_CHARACTERISTIC, AOTB::IN1, AOTB::OUT1})
            communication.ReadParameter(id);
    };
    // The custom curve must be in place before the controls are listed, or its points would be
    // missing from the list.
    readCharacteristic(true);
    const _bstr_t controls = ListControls(GetPage(CharacteristicPage));

    struct Request
    {
        std::function<_bstr_t()> ask;
        // Holds one answer if the characteristic does not matter to the request, and two if it
        // does.
        std::set<std::string> answersAlone = {};
    };
    std::vector<Request> ofControl;
    ofControl.push_back({[&] { return m_blocks.BuildBlockLevelMenus(CFakeUser(0)); }});
    ofControl.push_back({[&] { return m_blocks.GetLayoutDescription(CFakeUser(0), TransducerPage); }});
    ofControl.push_back({[&] { return uiService.GetViewData(OnlineDataSet, controls, true); }});
    ofControl.push_back({[&] { return GetPage(CharacteristicPage); }});
    std::vector<Request> ofPrint;
    ofPrint.push_back({[&] { return GetTree(PrintMenuName); }});
    ofPrint.push_back({[&] { return GetPage(PrintPage, PrintMenuName); }});
    ofPrint.push_back({[&] { return uiService.GetViewData(OfflineDataSet, controls, false); }});

    // Asks for everything in both states before a thread is started. An answer mixed from the two
    // states would be in neither set.
    for (const bool custom : {false, true})
    {
        readCharacteristic(custom);
        for (std::vector<Request>* requests : {&ofControl, &ofPrint})
            for (Request& request : *requests) request.answersAlone.insert(Text(request.ask()));
    }
    // The characteristic page has to differ between the two states, or the test could not notice a
    // mixture.
    ASSERT_EQ(ofControl.back().answersAlone.size(), 2u);

    std::atomic<int> reads = 0;
    std::atomic<int> builders = 2;
    const auto keepAsking = [&](const std::vector<Request>& requests)
    {
        const auto ask = [&]
        {
            // Goes on for at least ten rounds and until ten reads have been made, so that asking
            // and reading really overlap.
            for (int round = 0; round < 10 || reads < 10; ++round)
                for (const Request& request : requests)
                    EXPECT_TRUE(request.answersAlone.contains(Text(request.ask())))
                        << "request " << &request - requests.data();
        };
        // Catches an exception inside the thread, where it would otherwise end the process. The
        // counter below is then still lowered, without which the reading loop would not stop.
        EXPECT_NO_THROW(ask());
        --builders;
    };
    Threading::CThreadHandle control;
    Threading::CThreadHandle print;
    Threading::BeginThread(control, [&] { keepAsking(ofControl); });
    Threading::BeginThread(print, [&] { keepAsking(ofPrint); });
    // Alternates between the two states until both threads are done. The threads in turn wait for
    // ten reads, so this loop must not end before them.
    for (; builders > 0; ++reads) EXPECT_NO_THROW(readCharacteristic(reads % 2));

    const HANDLE threads[] = {control.GetHandle(), print.GetHandle()};
    // The counter reaches zero shortly before the threads end. They use local variables by
    // reference, so the function has to wait for them before it returns.
    WaitForMultipleObjects(2, threads, TRUE, INFINITE);
    ExpectNoErrors();
}
}  // namespace
