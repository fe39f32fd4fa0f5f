/*
 * Checks the queries that windows send past the edits: identification, status, searches by tag,
 * object descriptions, views, bus data, single array elements and the block schedule. A test opens
 * both connections first, then sends a request through Run, which leaves the services it cost and
 * the answers to the control. Comparing both shows that a query asks the device no more than it
 * needs and that the asker gets the right notification, an empty error or nothing. Faults in the
 * simulated bus stand for wrong devices, refusals and short answers.
 */
#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/framework/core/CoreTest.h"

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;
using Type = EditSessionRequestType;

namespace
{
class BusQueries : public CCoreTest
{
protected:
    void SetUp() override
    {
        Create();
        // The schedule is read only when this setting is on, so its tests would otherwise see no
        // services.
        core->GetSettings().showBlockExecution = true;
        Connect();
        OpenControl();
    }

    // Opens both virtual field devices ahead of time. The services that this costs then do not mix
    // with those of the query under test.
    void GoOnline()
    {
        Run(Type::FMSStatus, L"FB_VFD");
        Run(Type::FMSStatus, L"MG_VFD");
    }

    // Leaves what the bus has carried in "services", and the answers that the control got in "answers".
    void Run(Type type, const _bstr_t& data = {})
    {
        // Only the services are cleared up front. Updates that came before the call join the
        // answers, which is one more reason to begin with GoOnline.
        parent.TakeServices();
        EXPECT_TRUE(Request(type, data));
        WaitForWorker();
        services = parent.TakeServices();
        answers = TakeUpdates();
        // Keeps the notifications from UINotifyFFError upwards. Value changes and other updates
        // have lower numbers and would upset an exact comparison.
        std::erase_if(answers, [](const auto& update) { return update.id < UINotifyFFError; });
    }

    std::vector<std::string> services;
    std::vector<CRecordingControl::Update> answers;
};

// Compares the id exactly but the text only in part, since the XML of an answer holds more than a
// test wants to fix.
auto IsAnswer(long id, const std::string& part)
{
    return testing::FieldsAre(id, HasSubstr(part));
}

// The index counts from 0, whereas the sub-index on the bus counts from 1.
_bstr_t WriteElementRequest(ParameterID array, unsigned index)
{
    return L"<WriteSingleArrayElement arrayID='" + _bstr_t(std::to_wstring(array).c_str()) +
           L"' elementIndex='" + std::to_wstring(index).c_str() + L"'/>";
}
}  // namespace

// Each query costs exactly one service and gives exactly one answer. Where a request asks for a
// tag in a virtual field device and for a physical device, one search goes out and the physical
// device answers.
TEST_F(BusQueries, HandTheAnswerOfTheDeviceToTheControls)
{
    struct Case
    {
        Type type;
        const wchar_t* data;
        const char* service;
        long notification;
        const char* answer;
    };
    // clang-format off
    const Case cases[] = {
        {Type::SMIdentify,  L"",       "SmIdentify",  UINotifySMIdentify,  "7E05000500-Q500-0012345"},
        {Type::FMSStatus,   L"FB_VFD", "FmsStatus",   UINotifyFMSStatus,   "FmsStatusResponse"},
        {Type::FMSIdentify, L"MG_VFD", "FmsIdentify", UINotifyFMSIdentify, "FmsIdentifyResponse"},
        {Type::FMSGetOd,  L"<FmsGetOdRequest vfdTag='MG_VFD' allAttribute='true' index='271'/>",
                          "FmsGetOd 271", UINotifyFMSGetOd, "numberOfObjectDescriptions=\"1\""},
        {Type::SMFindTag, L"<Q><SmQueryVFD tag='FV-2107' vfdtag='FB_VFD'/><SmQueryPhysicalDevice tag='FV-2107'/></Q>",
                          "SmFindTagQuery", UINotifySMFindTag, "SmReplyPhysicalDevice"},
        {Type::SMFindTag, L"<SmQueryVFD tag='FV-2107' vfdtag='MG_VFD'/>",
                          "SmFindTagQuery MG_VFD", UINotifySMFindTag, "vfdRef=\"1\""},
        {Type::SMFindTag, L"<SmQueryFB tag='FV-2107/AO'/>",
                          "SmFindTagQuery", UINotifySMFindTag, "index=\"1200\""},
        {Type::SMFindTag, L"<SmQueryFB tag='FV-2107/AO' elementID='3'/>",
                          "SmFindTagQuery 3", UINotifySMFindTag, "index=\"1200\""},
    };
    // clang-format on
    GoOnline();
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(c.data));
        Run(c.type, c.data);
        EXPECT_THAT(services, ElementsAre(c.service));
        EXPECT_THAT(answers, ElementsAre(IsAnswer(c.notification, c.answer)));
    }
}

// The control waits for an answer even if its request cannot be read. It gets an error with an
// empty text, and the bus is left alone.
TEST_F(BusQueries, AFailedSearchOrDescriptionEndsWithAnEmptyError)
{
    // Among these are an element id that is no number, an attribute that is neither true nor
    // false, and the index 70000, which exceeds 65535, the highest that fits 16 bits.
    const std::pair<Type, const wchar_t*> badRequests[] = {
        {Type::SMFindTag, L"no XML"                                                            },
        {Type::SMFindTag, L"<SmQueryFB tag='FV-2107/AO' elementID='three'/>"                   },
        {Type::FMSGetOd,  L"<FmsGetOdRequest vfdTag='FB_VFD' allAttribute='yes' index='1000'/>"},
        {Type::FMSGetOd,  L"<FmsGetOdRequest vfdTag='FB_VFD' index='70000'/>"                  },
        {Type::FMSGetOd,  L"<Other/>"                                                          },
    };
    const CRecordingControl::Update emptyError = {UINotifyFFError, ""};
    GoOnline();
    for (const auto& [type, data] : badRequests)
    {
        SCOPED_TRACE(Text(data));
        Run(type, data);
        EXPECT_THAT(services, IsEmpty());
        EXPECT_THAT(answers, ElementsAre(emptyError));
    }

    // This request is sound and reaches the bus, where it is refused. The asker gets the same
    // empty error.
    parent.Inject("Refuse", 1);
    Run(Type::SMFindTag, L"<SmQueryFB tag='FV-2107/AO'/>");
    EXPECT_THAT(answers, ElementsAre(emptyError));
}

// The device is found wrong while going online. After that no query may reach it, and the control
// hears nothing.
TEST_F(BusQueries, AWrongDeviceIsAskedNothing)
{
    parent.Inject("WrongDevice");
    GoOnline();
    for (const Type type : {Type::SMIdentify, Type::ReadBusInformation, Type::BlockSchedule})
    {
        Run(type, L"RequestBlockScheduleFromViews");
        EXPECT_THAT(services, IsEmpty());
        EXPECT_THAT(answers, IsEmpty());
    }
}

// One read of the view object has to fill the single items. 4711 is set in the item's own object
// and arrives by way of the view, without a read of 1101.
TEST_F(BusQueries, AViewIsReadIntoTheOnlineDataSet)
{
    GoOnline();
    Run(Type::ReadView, L"no such view");
    EXPECT_THAT(services, IsEmpty());

    positioner.SetNumber({1101}, 4711);
    Run(Type::ReadView, L"qerit_ao_xd_view_1");
    EXPECT_THAT(services, ElementsAre("FmsRead 6101"));
    const IVirtualMemory& online = *core->GetDeviceModel().GetParameters().Get(OnlineDataSet);
    EXPECT_EQ(Text(online.GetPrimitiveParameter(Ids::AOTB::ST_REV)->GetEngineeringValue()), "4711");
}

// The address has to appear in both places of the FDT parameters: the description of the node
// itself and the node id of the connection. If only one changed, the two would contradict each
// other.
TEST_F(BusQueries, TheAddressThatTheDeviceReportsBecomesTheNodeId)
{
    GoOnline();
    positioner.SetNumber({334, 4}, 40);  // ThisNode
    Run(Type::ReadBusInformation);
    EXPECT_THAT(answers, Contains(IsAnswer(UINotifyBusInformationProgress, "100")));

    const IXMLDOMDocument2Ptr parameters =
        LoadXml(Fetch(frame.GetDtm(), &IDtmParameter::GetParameters, _bstr_t(L"FDT")));
    EXPECT_EQ(Text(CXMLUtilities::GetNodeValue(parameters, L"//ThisNode/@thisNode", true)), "40");
    EXPECT_EQ(Text(CXMLUtilities::GetNodeValue(parameters, L"//H1NmaVfd/@fftypes:nodeId", true)), "40");
}

TEST_F(BusQueries, OneElementOfAnArrayIsWrittenAlone)
{
    constexpr ParameterID Histogram = Ids::DIAG::TRAVEL_HISTOGRAM;
    GoOnline();
    // Two elements are typed: 1.0 at index 0 and 50.0 at index 15. The rest of the array keeps its
    // values.
    Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, UIModeOnline, static_cast<long>(Histogram),
          _bstr_t(L"2;0:3F800000;15:42480000;"));
    // Index 15 is the last of sixteen and goes out as sub-index 16. Index 16 lies beyond the end,
    // and 256 would turn into 0 if it were cut to eight bits. An element's own id or an unknown
    // one is not taken for an array.
    const struct
    {
        ParameterID id;
        unsigned index;
        std::vector<std::string> writes;
    } cases[] = {
        {Histogram,                     0,   {"1532.1 3F800000"} },
        {Histogram,                     15,  {"1532.16 42480000"}},
        {Histogram,                     16,  {}                  },
        {Histogram,                     256, {}                  },
        {Ids::DIAG::TRAVEL_HISTOGRAM_1, 0,   {}                  },
        {Ids::DIAG::FLOW_FORCE_XY,      0,   {}                  },
        {4711,                          0,   {}                  },
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(Text(WriteElementRequest(c.id, c.index)));
        Run(Type::WriteArrayElement, WriteElementRequest(c.id, c.index));
        EXPECT_EQ(positioner.TakeWrites(), c.writes);
    }
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), IsEmpty());

    // What was written now belongs to the device's values, so a cancel must not take it back.
    Request(Type::Cancel);
    const IVirtualMemory& online = *core->GetDeviceModel().GetParameters().Get(OnlineDataSet);
    EXPECT_THAT(Text(online.GetPrimitiveParameter(Histogram)->GetEngineeringValue()),
                AllOf(StartsWith("3F800000"), EndsWith("42480000")));
}

// The second device passes as the right type but identifies itself differently. The value in the
// data set was meant for the first, so it is held back and the user is told why.
TEST_F(BusQueries, AnElementThatIsMeantForOneDeviceIsNotWrittenToAnother)
{
    GoOnline();
    frame.Disconnect();
    parent.Inject("WrongDevice SmIdentify");  // of the same type
    Connect();
    Run(Type::WriteArrayElement, WriteElementRequest(Ids::DIAG::TRAVEL_HISTOGRAM, 0));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(frame.TakeCalls(), Contains(HasSubstr(Text(GetLanguageText(L"ERROR_WRITING_OTHER_DEVICE")))));
}

TEST_F(BusQueries, TheScheduleMarksTheBlocksThatTheDeviceStarts)
{
    positioner.SetNumber({277, 1}, 0xFFFFFFFF);  // the first PID block never starts
    positioner.SetNumber({278, 2}, 1700);        // there is no such block
    // Only the block at 1200 is marked: one start entry means never, and another names a block
    // that does not exist. The text is compared as a whole, blanks included.
    const std::string list = "<BlockScheduleList>"
                             "<BlockSchedule blockProfile='267'  IsScheduled='0'  blockIndex='1000'/>"
                             "<BlockSchedule blockProfile='33025'  IsScheduled='0'  blockIndex='1100'/>"
                             "<BlockSchedule blockProfile='258'  IsScheduled='1'  blockIndex='1200'/>"
                             "<BlockSchedule blockProfile='264'  IsScheduled='0'  blockIndex='1300'/>"
                             "<BlockSchedule blockProfile='264'  IsScheduled='0'  blockIndex='1400'/>"
                             "<BlockSchedule blockProfile='32771'  IsScheduled='0'  blockIndex='1500'/>"
                             "</BlockScheduleList>";
    GoOnline();
    Run(Type::BlockSchedule, L"RequestBlockScheduleFromViews");
    EXPECT_THAT(services, ElementsAre("FmsRead 276", "FmsRead 277", "FmsRead 278"));
    EXPECT_THAT(answers, ElementsAre(testing::FieldsAre(UINotifyBlockScheduleForViews, list)));

    // The asker's text decides which notification carries the same list. An asker that is not
    // known gets none.
    Run(Type::BlockSchedule, L"RequestBlockScheduleFromIdentification");
    EXPECT_THAT(answers, ElementsAre(testing::FieldsAre(UINotifyBlockScheduleForIdentification, list)));

    Run(Type::BlockSchedule, L"somebody else");
    EXPECT_THAT(answers, IsEmpty());
}

// The header of each window asks every minute, also while a procedure waits for its user.
TEST_F(BusQueries, AScheduleThatWaitsServesAllWhoAskAlike)
{
    constexpr wchar_t FromViews[] = L"RequestBlockScheduleFromViews";
    GoOnline();
    // Stops the worker in the middle of the first schedule, so that the requests that follow have
    // to wait behind it.
    parent.HoldAt("FmsRead 277");
    EXPECT_TRUE(Request(Type::BlockSchedule, FromViews));
    WaitUntil([&] { return parent.IsHolding(); });
    EXPECT_TRUE(Request(Type::BlockSchedule, FromViews, UIModeOffline));  // gets no answer
    // Four requests are waiting now, two from each asker, and one more reading of the schedule
    // should serve them all.
    for (int minute = 0; minute < 2; ++minute)
        for (const wchar_t* const who : {FromViews, L"RequestBlockScheduleFromIdentification"})
            EXPECT_TRUE(Request(Type::BlockSchedule, who));
    parent.Resume();
    WaitForWorker();

    std::vector<long> schedules;
    for (const auto& update : TakeUpdates())
        if (update.text.starts_with("<BlockScheduleList>")) schedules.push_back(update.id);
    // The first entry answers the request that was held. The other two come from the waiting ones:
    // each asker is answered once, although it has asked twice.
    EXPECT_THAT(schedules, ElementsAre(UINotifyBlockScheduleForViews, UINotifyBlockScheduleForViews,
                                       UINotifyBlockScheduleForIdentification));
}

// A list made from half the entries would show blocks as not scheduled that are. The reading stops
// at the failed object, 278 is not asked for, and the control keeps what it has.
TEST_F(BusQueries, AScheduleThatWasNotReadWholeIsNotSent)
{
    GoOnline();
    for (const char* const fault :
         {"ShortAnswer=9 FmsRead 277", "ServiceError FmsRead 277", "CommunicationError FmsRead 277"})
    {
        SCOPED_TRACE(fault);
        parent.Inject(fault, 1);
        Run(Type::BlockSchedule, L"RequestBlockScheduleFromViews");
        EXPECT_THAT(services, ElementsAre("FmsRead 276", "FmsRead 277"));
        EXPECT_THAT(answers, IsEmpty());
    }
}

// The windows ask again every minute, so a lasting refusal must not bring a new message each time.
TEST_F(BusQueries, ARefusedScheduleIsToldOnce)
{
    GoOnline();
    parent.Inject("ServiceError FmsRead 277");
    for (int minute = 0; minute < 2; ++minute)
        Run(Type::BlockSchedule, L"RequestBlockScheduleFromIdentification");
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), testing::SizeIs(1));
}

// The setting is turned off after the connection was made, so it has to be looked at for each
// request and not once at the start.
TEST_F(BusQueries, TheScheduleIsReadOnlyWhenTheSettingAsksForIt)
{
    GoOnline();
    core->GetSettings().showBlockExecution = false;
    Run(Type::BlockSchedule, L"RequestBlockScheduleFromViews");
    EXPECT_THAT(services, IsEmpty());
    EXPECT_THAT(answers, IsEmpty());
}
