/*
 * Plays the surroundings of the identification view and checks the texts, icons, timers and calls
 * that result. Parameter data takes one path: Tell stores a description in the DTM and then
 * notifies the view, which fetches it; block schedules and connection states arrive as XML in the
 * notification itself. The outcome is read from the view's child windows, from the calls the DTM
 * recorded, and from the callbacks noted in the fixture. Open comes before any use of the view,
 * and the settings that govern its timers go into the DTM's items before that.
 */
#include <gmock/gmock.h>

#include "bench/screen/Picture.h"
#include "bench/screen/User.h"
#include "online_ui/common/KnownParameters.h"
#include "online_ui/parameters/ParameterDescriptionFactory.h"
#include "online_ui/views/IdentificationView.h"
#include "online_ui/views/PageItems.h"
#include "tests/support/DescribingDTM.h"
#include "tests/support/RecordingController.h"

using namespace KnownParameters;
using enum CIdentificationView::Timer;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace
{
constexpr DWORD Auto = 0x10;
// Zuerst comes first in the list, last in the alphabet and has the higher tag. A mix-up of
// position, sorted order and tag therefore shows up as a wrong text or a wrong value.
constexpr wchar_t Modes[] = L"<ChoiceCollection><Choice caption='Zuerst' tag='16'/>"
                            L"<Choice caption='Aus' tag='1'/></ChoiceCollection>";
constexpr char ScheduleRequest[] = "request 26 RequestBlockScheduleFromIdentification";

// Is itself the view's callback and method runner, so a test can read what the view asked for in
// calls and pretend that a method is running by setting isMethodRunning.
class Header : public testing::Test, public ICallBack, public IMethodRunner
{
protected:
    // May be called again within a test: the new view replaces the former one, while the
    // controller, the DTM and its items stay as they were. The controller and the method runner
    // are set before the window is created and activated, so they are in place when the view
    // starts to work.
    void Open()
    {
        view = std::make_unique<CIdentificationView>(descriptions, &dtm, *this);
        view->SetUIController(&controller);
        view->SetMethodRunner(this);
        view->Create(controller.GetApplicationAreaWindow());
        SetWindowShown(view->GetHwnd(), true);
        view->Activate();
        // Drops what opening itself caused, so tests compare only later callbacks.
        calls.clear();
    }

    // The description must be in place before the notification, because the view asks the DTM for
    // it while handling UpdateUI. The id travels as decimal text.
    void Tell(ParameterID id, long kind, const std::wstring& attributes, const std::wstring& content = {})
    {
        dtm.Describe(id, kind, attributes, content);
        view->UpdateUI(UINotifyValueChanged, std::to_wstring(id).c_str());
    }
    // Sends any number as an enumeration with the two modes, also for status words and errors.
    // Auto, 0x10, becomes value='16' and so matches the tag of Zuerst.
    void Tell(ParameterID id, DWORD value)
    {
        Tell(id, DescriptionEnumeration, L"value='" + std::to_wstring(value) + L"'", Modes);
    }
    // The third block is never scheduled. The condition must still become normal once the first
    // two are, so the view has to leave that one out of its judgement.
    void TellSchedule(bool output, bool diagnostics)
    {
        view->UpdateUI(UINotifyBlockScheduleForIdentification,
                       L"<L><BlockSchedule blockProfile='258' blockIndex='1' IsScheduled='" +
                           _bstr_t(output ? L"1" : L"0") +
                           L"'/><BlockSchedule blockProfile='32771' blockIndex='2' IsScheduled='" +
                           (diagnostics ? L"1" : L"0") +
                           L"'/><BlockSchedule blockProfile='264' blockIndex='3' IsScheduled='0'/></L>");
    }
    void TellState(const _bstr_t& state)
    {
        view->UpdateUI(UINotifyDTMInfo, L"<DTMInfo state='" + state + L"'/>");
    }

    bool Shows(int item, IconId icon) const
    {
        // Compares icon handles. The test for null keeps an item without an icon from matching an
        // icon that could not be loaded.
        const auto shown = reinterpret_cast<HICON>(SendMessageW(view->GetItem(item), STM_GETICON, 0, 0));
        return shown && shown == GetCachedIcon(icon);
    }
    std::wstring Read(int item) const { return Bench::ReadText(view->GetItem(item)); }

    // Windows has no call that merely asks for a timer, but KillTimer succeeds only if the timer
    // existed. Asking therefore stops the timers, and a second call returns nothing unless the
    // view has started them again.
    std::vector<UINT_PTR> TakeRunningTimers() const
    {
        std::vector<UINT_PTR> running;
        for (const UINT_PTR timer : {IdentificationTimer, StatusTimer, ConditionTimer, NodeAddressTimer})
            if (KillTimer(view->GetHwnd(), timer)) running.push_back(timer);
        return running;
    }

    // Builds the expected call log in the order of the ids, written in decimal, with the schedule
    // request last.
    static std::vector<std::string> Reads(std::vector<ParameterID> ids, bool withSchedule = false)
    {
        std::vector<std::string> reads;
        for (const ParameterID id : ids) reads.push_back("read " + std::to_string(id));
        if (withSchedule) reads.push_back(ScheduleRequest);
        return reads;
    }

    void OnControlsDataChanged(bool read) override { calls.push_back(read ? "fill and read" : "fill"); }
    void ShowDeviceLevelUI(DeviceStatus status) override
    {
        calls.push_back("device " + std::to_string(int(status)));
    }
    void ShowBlockLevelUI(DeviceCondition condition) override
    {
        calls.push_back("blocks " + std::to_string(int(condition)));
    }
    bool IsMethodRunning() const override { return isMethodRunning; }

    CRecordingController controller;
    CDescribingDTM dtm;
    CParameterDescriptionFactory descriptions{&dtm};
    // Declared after the controller, the DTM and the descriptions that it is given, and therefore
    // destroyed before them.
    std::unique_ptr<CIdentificationView> view;
    std::vector<std::string> calls;
    bool isMethodRunning = false;
};
}  // namespace

TEST_F(Header, ShowsTagAddressAndModes)
{
    Open();
    // The DTM's label, the write permission and the semantic error are all to be disregarded: the
    // label is the view's own, the field stays read-only and no error icon appears.
    Tell(PDTag, DescriptionString, L"value='FV-101' label='Other' enabled='1' semanticError='Too long'");
    Tell(NodeAddress, DescriptionNumeric, L"value='0XF7' valueType='EUInt8' editFormat='%#2X'");
    Tell(HeaderTransducerMode, Auto);
    Tell(Transducer.actualMode, ModeOutOfService);
    Tell(Diagnostics.targetMode, ModeOutOfService);
    // Here the news is the availability, not the value, so it goes out with the other notification
    // instead of through Tell.
    dtm.Describe(Diagnostics.actualMode, DescriptionEnumeration, L"value='16' available='0'", Modes);
    view->UpdateUI(UINotifyAttributesChanged, std::to_wstring(Diagnostics.actualMode).c_str());

    EXPECT_EQ(Read(IDC_PD_TAG_LABEL), L"<PDTagParameter_Label>");
    EXPECT_EQ(Read(IDC_PD_TAG), L"FV-101");
    EXPECT_TRUE(Shows(IDC_PD_TAG_ICON, IconEmpty)) << "the tag is never called invalid";
    EXPECT_EQ(Read(IDC_NODE_ADDRESS_LABEL), L"<NodeAddressParameter_Label>");
    EXPECT_THAT(Read(IDC_NODE_ADDRESS), testing::EndsWith(L"F7"));
    EXPECT_EQ(Read(IDC_TRANSDUCER_TARGET), L"Zuerst");
    EXPECT_EQ(Read(IDC_TRANSDUCER_ACTUAL), L"Aus");
    EXPECT_EQ(Read(IDC_DIAGNOSTICS_TARGET), L"Aus");
    EXPECT_TRUE(Shows(IDC_DIAGNOSTICS_ACTUAL_ICON, IconNotAvailable));
    view->UpdateEditState();
    for (const int item : {IDC_PD_TAG, IDC_NODE_ADDRESS, IDC_TRANSDUCER_ACTUAL, IDC_DIAGNOSTICS_ACTUAL})
        EXPECT_TRUE(HasWindowStyle(view->GetItem(item), ES_READONLY)) << item;

    EXPECT_EQ(view->GetViewState(), StateNotAvailable) << "also read-only controls count";
    // Filling the boxes with values must not be taken for a choice by the user.
    EXPECT_THAT(controller.TakeEvents(), IsEmpty());

    // Without the foreign text the label would read correctly even if the language change did
    // nothing.
    SetTextOfWindow(view->GetItem(IDC_PD_TAG_LABEL), L"in the former language");
    view->UpdateUI(UINotifyDTMInfo, L"<DTMInfo languageChanged='1'/>");
    EXPECT_EQ(Read(IDC_PD_TAG_LABEL), L"<PDTagParameter_Label>");
}

TEST_F(Header, SendsTheModeThatWasChosenWhateverItsPlaceInTheAlphabet)
{
    Open();
    Tell(HeaderTransducerMode, Auto);
    Tell(Diagnostics.targetMode, ModeOutOfService);
    ASSERT_TRUE(Bench::Choose(view->GetItem(IDC_TRANSDUCER_TARGET), L"Aus"));
    ASSERT_TRUE(Bench::Choose(view->GetItem(IDC_DIAGNOSTICS_TARGET), L"Zuerst"));
    // The ids appear in decimal: 17846391 is 0x01105077 and 34623599 is 0x0210506F. Aus must go
    // out as its tag 1 and Zuerst as 16.
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("combo 17846391=1", "combo 34623599=16"));

    // The permission changes in the controller alone; the notification is what makes the view
    // apply it to its boxes.
    controller.canModifyParameters = false;
    view->UpdateUI(UINotifyDTMInfo, L"<DTMInfo userLevel='observer'/>");
    EXPECT_FALSE(Bench::TakesInput(view->GetItem(IDC_TRANSDUCER_TARGET)));
}

// Sends the timer messages by hand, so nothing depends on real time. Timer ids and most parameter
// ids are written as numbers, so a changed constant fails here. The item set first is needed for
// the device's address to be read at all, and 1004, which is none of the view's timers, must read
// nothing.
TEST_F(Header, ReadsItsParametersByTheClock)
{
    dtm.items["IsUseDeviceAddressAsNodeAddress"] = true;
    Open();
    // clang-format off
    const std::pair<UINT_PTR, std::vector<std::string>> ticks[] = {
        {1000, Reads({0x07000001, 0x01105077, 0x01105070, 0x0210506F, 0x02105070})},
        {1001, Reads({0x02122000, 0x0215B000})},
        {1002, Reads({0x03105070, 0x03106000, 0x01106000, 0x01105070, 0x02105070, 0x02106000}, true)},
        {1003, Reads({0x07000006})},
        {1004, Reads({})},
    };
    // clang-format on
    dtm.onCall = [&] { EXPECT_TRUE(controller.IsBusy()) << "notifications wait"; };
    for (const auto& [timer, reads] : ticks)
    {
        view->Send(WM_TIMER, timer);
        EXPECT_EQ(dtm.TakeCalls(), reads);
    }
    dtm.onCall = nullptr;

    view->RequestIdentificationData();
    // The lists of all timers joined, the address first, without repetition: 1 + 5 + 2 + 6 ids
    // make 14, but 0x01105070 and 0x02105070 occur in two lists and are read once, which leaves
    // 12. The schedule follows at the end.
    EXPECT_EQ(dtm.TakeCalls(), Reads({0x07000006, 0x07000001, 0x01105077, 0x01105070, 0x0210506F, 0x02105070,
                                      0x02122000, 0x0215B000, 0x03105070, 0x03106000, 0x01106000, 0x02106000},
                                     true));

    // The tick still arrives during a method but must not turn into any reading.
    isMethodRunning = true;
    view->Send(WM_TIMER, StatusTimer);
    EXPECT_THAT(dtm.TakeCalls(), IsEmpty());
}

// An interval of 0 switches a timer off, whereas a text or an empty value is no number and leaves
// the default in force. The timer for the node address is absent because the item that calls for
// the device's address is not set.
TEST_F(Header, RunsOnlyTheTimersThatItNeeds)
{
    dtm.items["CyclicTimeIntervalForDeviceStatusIcon"] = 0L;
    dtm.items["CyclicTimeIntervalForIdentification"] = L"soon";
    dtm.items["CyclicTimeIntervalForDeviceConditionIcon"] = _variant_t();
    Open();
    EXPECT_THAT(TakeRunningTimers(), ElementsAre(IdentificationTimer, ConditionTimer));

    view->RequestIdentificationData();
    EXPECT_EQ(dtm.TakeCalls().at(0), Reads({PDTag})[0]) << "the device's address is not asked for";
}

TEST_F(Header, TakesItsPeriodsFromTheDTM)
{
    dtm.items["CyclicTimeIntervalForIdentification"] = 3'600'000L;
    dtm.items["CyclicTimeIntervalForDeviceConditionIcon"] = 1L;  // by default the last of all
    Open();
    MSG tick;
    // Waits for the first real tick of this window. With an hour for identification and the
    // shortest period for the condition, the condition's timer has to win, though it would
    // otherwise come last.
    GetMessageW(&tick, view->GetHwnd(), WM_TIMER, WM_TIMER);
    EXPECT_EQ(tick.wParam, ConditionTimer);
}

TEST_F(Header, IsSilentAndNeutralWhileOffline)
{
    Open();
    Tell(MeasurementStatus, 1);
    Tell(Resource.error, 1);
    // This notice alone must not clear the icons; only the change of state further down does.
    view->UpdateUI(UINotifyDTMInfo, L"<DTMInfo isCommunicating='0'/>");
    ASSERT_TRUE(Shows(IDC_DEVICE_STATUS, IconFailure));
    // Empties the log, so that the check for no calls covers only the time after going offline.
    dtm.TakeCalls();

    TellState(L"GoingOffline");
    EXPECT_THAT(TakeRunningTimers(), IsEmpty());
    // A tick may already be queued when the timers are stopped, so the view has to ignore it too.
    // Neither a request nor a changed value may reach the DTM any more, not even to fetch a
    // description.
    view->Send(WM_TIMER, StatusTimer);
    view->RequestIdentificationData();
    Tell(MeasurementStatus, 1);
    Tell(Resource.error, 1);
    EXPECT_THAT(dtm.TakeCalls(), IsEmpty());
    EXPECT_TRUE(Shows(IDC_DEVICE_STATUS, IconEmpty));
    EXPECT_TRUE(Shows(IDC_DEVICE_CONDITION, IconEmpty));

    TellState(L"Online");
    // Resource.error was 1 before the break. If it had been kept, one good value from the
    // transducer could not make the condition normal.
    Tell(Transducer.error, 0);
    EXPECT_EQ(view->GetCondition(), DeviceCondition::Normal) << "the last connection's error is forgotten";
    EXPECT_THAT(TakeRunningTimers(), ElementsAre(IdentificationTimer, StatusTimer, ConditionTimer));
    EXPECT_THAT(calls, ElementsAre("fill", "fill and read"));
}

// Where several bits are set, the gravest decides. 0x001201 holds 0x1000, 0x200 and 0x1; the first
// alone is a function check, but 0x1 makes the whole a failure. Bits without a meaning for the
// icon, such as 0x000008, leave it at good.
TEST_F(Header, ShowsTheGravestStatus)
{
    struct Case
    {
        DWORD measurement;
        DWORD valve;
        IconId icon;
    };
    const Case cases[] = {
        {0x000080, 0x0001, IconFailure            },
        {0x001201, 0x0000, IconFailure            },
        {0x001000, 0x0000, IconFunctionCheck      },
        {0x400200, 0x0000, IconFunctionCheck      },
        {0x000200, 0x0001, IconOutOfSpecification },
        {0x008000, 0x0000, IconOutOfSpecification },
        {0x000000, 0x0800, IconMaintenanceRequired},
        {0x000000, 0x1000, IconGood               },
        {0x000008, 0x0000, IconGood               },
    };
    Open();
    for (const Case& c : cases)
    {
        Tell(ValveDiagnosisStatus, c.valve);
        Tell(MeasurementStatus, c.measurement);
        EXPECT_TRUE(Shows(IDC_DEVICE_STATUS, c.icon)) << std::hex << c.measurement << " " << c.valve;
    }

    // The measurement still holds 0x000008 from the last row, and while any of its bits is set the
    // valve's alarm does not count. Only with the measurement at 0 does the same valve value ask
    // for maintenance.
    Tell(ValveDiagnosisStatus, 1);
    EXPECT_EQ(view->GetStatus(), DeviceStatus::Good) << "not while the measurement has a bit set";
    Tell(ValveDiagnosisStatus, 0);
    Tell(MeasurementStatus, 0);
    Tell(ValveDiagnosisStatus, 1);
    EXPECT_EQ(view->GetStatus(), DeviceStatus::MaintenanceRequired);
}

TEST_F(Header, NeverSaysGoodOfWhatItDoesNotKnow)
{
    Open();
    Tell(MeasurementStatus, 0);
    EXPECT_EQ(view->GetStatus(), DeviceStatus::Unknown) << "the valve's alarms are not read yet";

    const std::pair<long, const wchar_t*> unknowns[] = {
        {DescriptionBitEnumeration, L"value='0' available='0'"},
        {DescriptionBitEnumeration, L"value=''"               },
    };
    for (const ParameterID id : {MeasurementStatus, ValveDiagnosisStatus})
        for (const auto& [kind, attributes] : unknowns)
        {
            // Starts each round from a confirmed good, so an empty icon can only come from the
            // unknown value sent next, whichever of the two parameters it hits.
            Tell(MeasurementStatus, 0);
            Tell(ValveDiagnosisStatus, 0);
            ASSERT_TRUE(Shows(IDC_DEVICE_STATUS, IconGood));
            Tell(id, kind, attributes);
            EXPECT_TRUE(Shows(IDC_DEVICE_STATUS, IconEmpty)) << attributes;
        }

    // For the condition, an unusable value is passed over. 1 would otherwise count as an error in
    // the first case and as out of service in the second.
    Tell(Resource.error, DescriptionOther, L"value='1'");
    Tell(Resource.actualMode, DescriptionEnumeration, L"value='1' available='0'");
    EXPECT_EQ(view->GetCondition(), DeviceCondition::Normal);
}

// A tick judges the time since the one before: good survives only if both the measurement and the
// valve have answered in between. One missing answer turns it into unknown.
TEST_F(Header, StopsSayingGoodWhenAReadingIsMissed)
{
    Open();
    const auto tick = [&]
    {
        view->Send(WM_TIMER, StatusTimer);
        return view->GetStatus();
    };
    tick();
    Tell(MeasurementStatus, 0);
    Tell(ValveDiagnosisStatus, 0);
    EXPECT_EQ(tick(), DeviceStatus::Good);
    Tell(MeasurementStatus, 0);
    EXPECT_EQ(tick(), DeviceStatus::Unknown) << "the valve's alarms have not come";

    Tell(MeasurementStatus, 0);
    Tell(ValveDiagnosisStatus, 0);
    isMethodRunning = true;
    // Both answers came before this tick, so it still says good. The method keeps new ones from
    // being read, and the next tick finds none.
    EXPECT_EQ(tick(), DeviceStatus::Good);
    EXPECT_EQ(tick(), DeviceStatus::Unknown) << "nothing is read during a method";

    Tell(MeasurementStatus, 1);
    tick();
    // Only good expires for want of an answer; a failure stays through any number of ticks without
    // news.
    EXPECT_EQ(tick(), DeviceStatus::Failure) << "trouble stands until it is revoked";
}

// Each row makes one parameter bad and then good again, so the rows do not add up. The diagnostics
// block and the schedule count only when the item for block execution is set; without it the
// condition stays normal whatever they say.
TEST_F(Header, ShowsWhetherTheBlocksWork)
{
    using enum DeviceCondition;
    struct Case
    {
        ParameterID id;
        DWORD bad;
        DWORD good;
        DeviceCondition plain;
        DeviceCondition withExecution;
    };
    const Case cases[] = {
        {Resource.actualMode,    ModeOutOfService, Auto, Failed,     Failed    },
        {Resource.error,         0x8000,           0,    Failed,     Failed    },
        {Transducer.error,       2,                0,    Failed,     Failed    },
        {Transducer.actualMode,  ModeOutOfService, Auto, Restricted, Restricted},
        {Diagnostics.actualMode, ModeOutOfService, Auto, Normal,     Restricted},
        {Diagnostics.error,      2,                0,    Normal,     Restricted},
    };
    for (const bool withExecution : {false, true})
    {
        dtm.items["IsShowingBlockExecution"] = withExecution;
        Open();
        for (const Case& c : cases)
        {
            SCOPED_TRACE(c.id);
            Tell(c.id, c.bad);
            EXPECT_EQ(view->GetCondition(), withExecution ? c.withExecution : c.plain);
            Tell(c.id, c.good);
            EXPECT_EQ(view->GetCondition(), Normal);
        }
        // With execution shown, no scheduled block means failed, the output alone means
        // restricted, and both together are normal.
        TellSchedule(false, false);
        EXPECT_EQ(view->GetCondition(), withExecution ? Failed : Normal);
        TellSchedule(true, false);
        EXPECT_EQ(view->GetCondition(), withExecution ? Restricted : Normal);
        TellSchedule(true, true);
        EXPECT_EQ(view->GetCondition(), Normal);
    }
}

TEST_F(Header, LeadsFromAnIconToItsExplanationOnlyWhenThereIsTrouble)
{
    Open();
    const auto clickBoth = [&]
    {
        Bench::Click(view->GetItem(IDC_DEVICE_STATUS));
        Bench::Click(view->GetItem(IDC_DEVICE_CONDITION));
    };
    // Clicks once while nothing is known and once when the status is good; neither may call back.
    // The numbers expected later are the enumeration values: 3 for maintenance required, 1 for
    // restricted.
    clickBoth();
    Tell(MeasurementStatus, 0);
    Tell(ValveDiagnosisStatus, 0);
    clickBoth();
    EXPECT_THAT(calls, IsEmpty());

    Tell(ValveDiagnosisStatus, 1);
    Tell(Transducer.actualMode, ModeOutOfService);
    clickBoth();
    EXPECT_THAT(calls, ElementsAre("device 3", "blocks 1"));

    const HWND icon = view->GetItem(IDC_DEVICE_STATUS);
    // Windows sends this message when the mouse moves over a window; sending it directly spares
    // moving the real pointer. System cursors are shared, so comparing handles is enough.
    SendMessageW(icon, WM_SETCURSOR, reinterpret_cast<WPARAM>(icon), HTCLIENT);
    EXPECT_EQ(GetCursor(), LoadCursorW(nullptr, IDC_HAND));
}

// Looks at the pixels because the control may already have given up its icon while the old one is
// still painted. One pixel that is not white is enough to fail.
TEST_F(Header, WipesAnIconThatNoLongerHolds)
{
    const auto isBlank = [&]
    {
        const Bench::CPicture picture(view->GetHwnd());
        const RECT icon = GetWindowBounds(view->GetItem(IDC_DEVICE_STATUS));
        for (int y = icon.top; y < icon.bottom; ++y)
            for (int x = icon.left; x < icon.right; ++x)
                if (picture.GetColour(x, y) != RGB(255, 255, 255)) return false;
        return true;
    };
    Open();
    Tell(MeasurementStatus, 1);
    EXPECT_FALSE(isBlank());
    TellState(L"Aborted");
    EXPECT_TRUE(isBlank());
}

TEST_F(Header, MarksANodeAddressThatIsNotTheProjects)
{
    struct Case
    {
        const wchar_t* attributes;
        _variant_t inProject;
        IconId icon;
    };
    // The device's value is hexadecimal and the project's decimal: 0XF7 equals 247, but 0X20 is 32
    // and not 20, although the digits look alike. With no address in the project there is nothing
    // to compare, and a value that is not available shows that instead of a mismatch.
    const Case cases[] = {
        {L"value='0XF7'",               L"247",       IconEmpty       },
        {L"value='0X20'",               L"20",        IconInvalid     },
        {L"value='0X20'",               _variant_t(), IconEmpty       },
        {L"value='0X20' available='0'", L"247",       IconNotAvailable},
    };
    dtm.items["IsUseDeviceAddressAsNodeAddress"] = true;
    Open();
    EXPECT_EQ(Read(IDC_NODE_ADDRESS_LABEL), L"<NodeAddressParameter2_Label>");
    for (const Case& c : cases)
    {
        // Changes after the view was opened, so the view has to fetch the project's address afresh
        // with each notification.
        dtm.items["DTMNodeAddress"] = c.inProject;
        Tell(NodeAddressInDevice, DescriptionNumeric,
             L"valueType='EUInt8' editFormat='%#2X' " + std::wstring(c.attributes));
        EXPECT_TRUE(Shows(IDC_NODE_ADDRESS_ICON, c.icon)) << c.attributes;
    }
}

TEST_F(Header, ShrinksAPictureThatIsTooHigh)
{
    Open();
    const auto show = [&](const wchar_t* file)
    {
        view->SetDeviceImage(file);
        BITMAP bitmap = {};
        const LRESULT picture =
            SendMessageW(view->GetItem(IDC_DEVICE_PICTURE), STM_GETIMAGE, IMAGE_BITMAP, 0);
        GetObjectW(reinterpret_cast<HBITMAP>(picture), sizeof bitmap, &bitmap);
        return std::pair(bitmap.bmWidth, bitmap.bmHeight);
    };
    const long height = GetClientSize(view->GetHwnd()).cy;
    EXPECT_EQ(show(L"XML/Qerit500.bmp"), std::pair(60L, 72L));
    // A picture higher than the view is reduced to its height with the ratio of 300 to 360 kept: a
    // view 120 high would give a width of 100. The smaller picture keeps its 60 by 72.
    EXPECT_EQ(show(L"XML/Qerit500Large.bmp"), std::pair(height * 300 / 360, height));
    const RECT icon = GetWindowBounds(view->GetItem(IDC_DEVICE_STATUS));
    EXPECT_EQ(ChildWindowFromPoint(view->GetHwnd(), {icon.left, icon.top}), view->GetItem(IDC_DEVICE_STATUS))
        << "the picture covers no icon";
    // Without a bitmap GetObjectW fills in nothing, and the zeros from the initialisation remain.
    EXPECT_EQ(show(L"XML/Missing.bmp"), std::pair(0L, 0L));
}

// The view may be destroyed while it waits for the DTM, here from within the first call it makes.
// After that it may still fetch descriptions but must not order any reading.
TEST_F(Header, OrdersNothingOnceItHasEndedDuringACallToTheDTM)
{
    const std::function<void()> actions[] = {
        [&] { view->Send(WM_TIMER, ConditionTimer); },
        [&] { Tell(Transducer.actualMode, Auto); },
        [&] { Tell(NodeAddressInDevice, 7); },
    };
    dtm.items["IsUseDeviceAddressAsNodeAddress"] = true;
    for (const auto& action : actions)
    {
        Open();
        dtm.onCall = [&]
        {
            dtm.onCall = nullptr;
            view->StopCyclicTimers();
            Remove(view);
            // Forgets the calls up to this point, so the log afterwards holds only what came after
            // the end of the view.
            dtm.TakeCalls();
        };
        const CCallScope call;
        action();
        // Proves that the action called the DTM and the view really was removed; otherwise the
        // next check could pass without having tested anything.
        EXPECT_EQ(view, nullptr);
        EXPECT_THAT(dtm.TakeCalls(), Each(StartsWith("describe")));
    }
}
