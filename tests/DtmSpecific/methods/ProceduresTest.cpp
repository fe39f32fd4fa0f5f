/*
 * Runs the interactive procedures against a simulated positioner, clock and user, and compares the
 * pages shown and the values written with a list. Each procedure has one Road, the pages of a full
 * run with the user's answers and the writes that follow them. Most tests take the start of a
 * road, change or add a page, and hand the result to CRig::Expect, which turns it into a script,
 * runs the method and compares. Time is simulated, so a test can let the device change or a
 * service fail at a chosen moment of a wait. The roads are built from the page constants above
 * them, so their order in the source matters.
 */
#include <algorithm>
#include <map>
#include <optional>
#include <span>

#include <gmock/gmock.h>

#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "tests/support/PositionerModel.h"

namespace
{
using namespace std::chrono_literals;
using namespace Ids;
using namespace User;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr Bench::Item TargetMode = {1105, 1};
constexpr Bench::Item SetPoint = {1113, 2};
constexpr Bench::Item HighCutoff = {1115};
constexpr Bench::Item ShutAngle = {1149};
// Both are values of TargetMode. The procedures that move the valve go on with the first and stop
// with the second.
constexpr double OutOfService = 0x01;
constexpr double Automatic = 0x10;

// The positioner receives "object.element octets". The objects: 1113 FINAL_VALUE, 1115 and 1116 its high and
// low cutoff, 1132 CAL_CMD, 1137 EPM_DUTY, 1148 CAL_OPEN, 1149 CAL_SHUT, 1520 STICK_SLIP_COUNT,
// 1533 TRAVEL_RATE_COUNT, 1538 MAX_TRAVEL_SPEED_CLEAR.
using Writes = std::vector<std::string>;

// A page, what the user does there, and what the positioner receives before the next one.
struct Page
{
    // Key of the page's text. Roads compare it by its characters, so equal literals at different
    // places count as the same page.
    const wchar_t* key;
    // Empty for a page that closes by itself after its time; the script then gets no step for it.
    std::optional<Step> answer;
    // What is sent after the answer, or after the time of the page has run out, in the order of
    // sending.
    Writes writes;
    std::function<void()> meanwhile = {};  // before the answer
};
using Pages = std::vector<Page>;

Page At(const wchar_t* key, Step answer, Writes writes = {})
{
    return {key, std::move(answer), std::move(writes)};
}
Page Timed(const wchar_t* key, Writes writes = {})
{
    return {key, std::nullopt, std::move(writes)};
}
// Lets the action happen while the page is open, so all transfers before that page are untouched
// by it. It replaces an action that the page already has.
Page After(std::function<void()> action, Page page)
{
    page.meanwhile = std::move(action);
    return page;
}
// The left side is a copy, so roads can be extended in a test without being changed themselves.
Pages operator+(Pages pages, const Pages& more)
{
    pages.insert(pages.end(), more.begin(), more.end());
    return pages;
}
Pages operator+(Pages pages, const Page& page)
{
    pages.push_back(page);
    return pages;
}

// One way through a procedure to its end.
struct Road
{
    const wchar_t* method;
    // Key of the page that closes by itself after a failed transfer; the frame is told the same
    // text.
    const wchar_t* failureText;
    // Simulated time that a full run takes, the sum of its timed pages and other waits.
    std::chrono::milliseconds waited;
    Pages pages;

    // The count must not exceed the number of pages.
    Pages First(size_t count) const { return {pages.begin(), pages.begin() + count}; }
    // Ends ahead of the first page with this key. When a key occurs repeatedly the later places
    // cannot be reached with it, and a key that does not occur gives the whole road.
    Pages Before(std::wstring_view key) const
    {
        const auto shows = [key](const Page& page) { return page.key == key; };
        return {pages.begin(), std::ranges::find_if(pages, shows)};
    }
    std::vector<size_t> GetQuestions() const  // each page that waits for the user, where it first comes
    {
        std::vector<size_t> places;
        // In AngleAdjustment angle_adjust_method_4 stands at 1, 2 and further on, but only 1 is
        // taken: Before gives one page for this key, which equals the index only there.
        for (size_t i = 0; i < pages.size(); ++i)
            if (pages[i].answer && Before(pages[i].key).size() == i) places.push_back(i);
        return places;
    }
};

constexpr wchar_t StartScreen[] = L"start_screen";  // the help and a note: the rig makes a text of them
// The pages that several places share must be defined ahead of the roads, which copy them while
// they are initialized.
const Page ModeCheck = Timed(L"checkingDeviceMode");
const Page Poll = Timed(L"autosetup_method_11");
const Page Working = Timed(L"autosetup_method_1");

// clang-format off
const Road AutomaticSetup = {
    .method = L"AOTB__METHOD__autosetup_method",
    .failureText = L"autosetup_method_2",
    .waited = 3s + 5s + 3 * 20s,
    .pages = {ModeCheck,
              At(L"autosetup_method_4", Press(1)),
              At(L"autosetup_method_7", Press(1), {"1132.1 00"}),
              Timed(L"autosetup_method_10", {"1132.1 6E"}),
              Poll, Poll, Poll,
              At(L"autosetup_method_17", Ok())},
};

// Goes through both halves, shut angle and open angle, in the same order: set point to 0, cutoff
// off, angle in steps, cutoff on again. The octets are single precision numbers, so BF800000 is -1
// and 3F000000 is 0.5. A low cutoff of 0 or a high one of 100 is not off yet and leads back to the
// page before the entry; -1 and 101 are accepted. A choice that does not exist sends the angle
// unchanged.
const Road AngleAdjustment = {
    .method = L"AOTB__METHOD__angle_adjust_method",
    .failureText = L"angle_adjust_method_aborted",
    .waited = 3s + 500ms,
    .pages = {ModeCheck,
              At(L"angle_adjust_method_4", Choose(3)),  // no such option
              At(L"angle_adjust_method_4", Choose(0)),
              At(L"angle_adjust_method_6", Ok(), {"1113.1 80", "1113.2 00000000"}),
              At(L"angle_adjust_method_8", Ok()),
              At(L"angle_adjust_method_9", Enter("0"), {"1116 00000000"}),  // not off yet
              At(L"angle_adjust_method_8", Ok()),
              At(L"angle_adjust_method_9", Enter("-1"), {"1116 BF800000"}),
              At(L"angle_adjust_method_12", Choose(1), {"1149 C19FF3B6"}),  // from -20 to -19.994
              At(L"angle_adjust_method_12", Choose(3), {"1149 C19FB645"}),  // -19.964
              At(L"angle_adjust_method_12", Choose(5), {"1149 C19D4FDF"}),  // -19.664
              At(L"angle_adjust_method_12", Choose(7), {"1149 C1854FDF"}),  // -16.664
              At(L"angle_adjust_method_12", Choose(9), {"1149 C1854FDF"}),  // no such option
              At(L"angle_adjust_method_12", Choose(0), {"1149 C1854FDF"}),
              At(L"angle_adjust_method_16", Ok()),
              At(L"angle_adjust_method_17", Enter("0.5"), {"1116 3F000000"}),
              At(L"angle_adjust_method_4", Choose(1)),
              At(L"angle_adjust_method_19", Ok(), {"1113.1 80", "1113.2 00000000"}),
              At(L"angle_adjust_method_21", Ok()),
              At(L"angle_adjust_method_22", Enter("100"), {"1115 42C80000"}),  // not off yet
              At(L"angle_adjust_method_21", Ok()),
              At(L"angle_adjust_method_22", Enter("101"), {"1115 42CA0000"}),
              At(L"angle_adjust_method_25", Choose(2), {"1148 419FF3B6"}),  // from 20 to 19.994
              At(L"angle_adjust_method_25", Choose(4), {"1148 419FB645"}),  // 19.964
              At(L"angle_adjust_method_25", Choose(6), {"1148 419D4FDF"}),  // 19.664
              At(L"angle_adjust_method_25", Choose(8), {"1148 41854FDF"}),  // 16.664
              At(L"angle_adjust_method_25", Choose(0), {"1148 41854FDF"}),
              At(L"angle_adjust_method_29", Ok()),
              At(L"angle_adjust_method_30", Enter("99.5"), {"1115 42C70000"}),
              At(L"angle_adjust_method_4", Choose(2)),
              At(L"exitAngelAdjust", Ok())},
};

// Both strokes have the same form: an order to 1132.1, 02 for zero and 01 for span, and then polls
// of one second each until the result is there, two in this run.
const Road ManualAdjustment = {
    .method = L"AOTB__METHOD__manual_adjust_method",
    .failureText = L"manual_adjust_method_aborted",
    .waited = 3s + 2s + 2s,
    .pages = {ModeCheck,
              At(L"manual_adjust_method_3", Choose(3)),  // no such option
              At(L"manual_adjust_method_3", Choose(0)),
              At(L"manual_adjust_method_5", Ok()),
              At(L"manual_adjust_method_7", Ok(), {"1132.1 02"}),
              Working,
              Working,
              At(L"zeroAdjustmenetCompleted", Ok()),
              At(L"manual_adjust_method_3", Choose(1)),
              At(L"manual_adjust_method_13", Ok()),
              At(L"manual_adjust_method_15", Ok(), {"1132.1 01"}),
              Working,
              Working,
              At(L"manual_adjust_method_20", Ok()),
              At(L"manual_adjust_method_3", Choose(2)),
              At(L"exitManualAdjust", Ok())},
};

// The list comes back after each value until Exit is chosen. An entry that is refused and a choice
// that does not exist both send the value that was valid before, here 37.25 or 42150000.
const Road DriveSignalTest = {
    .method = L"AOTB__METHOD__dmy_drive_sig_method",
    .failureText = L"dmy_drive_sig_aborted",
    .waited = 3s,
    .pages = {ModeCheck,
              At(L"dmy_drive_sig_method_4", Ok()),
              At(L"dmy_drive_sig_method_7", Choose(0), {"1137 00000000"}),
              At(L"dmy_drive_sig_method_7", Choose(1), {"1137 42480000"}),
              At(L"dmy_drive_sig_method_7", Choose(2), {"1137 42C80000"}),
              At(L"dmy_drive_sig_method_7", Choose(3)),
              At(L"dmy_drive_sig_method_8", Enter("37.25"), {"1137 42150000"}),
              At(L"dmy_drive_sig_method_7", Choose(3)),
              At(L"dmy_drive_sig_method_8", Enter("150"), {"1137 42150000"}),  // refused: the old value goes out
              At(L"dmy_drive_sig_method_7", Choose(6), {"1137 42150000"}),     // no such option
              At(L"dmy_drive_sig_method_7", Choose(4), {"1137 C47A0000"}),     // -1000
              At(L"dmy_drive_sig_method_7", Choose(5)),
              At(L"dmy_drive_sig_method_exit", Ok())},
};

// Each value goes out as two writes, first element 1 with 80 and then the number in element 2, so
// a refusal can strike between them.
const Road InputSignalTest = {
    .method = L"AOTB__METHOD__dmy_input_sig_method",
    .failureText = L"dmy_input_sig_aborted",
    .waited = 3s,
    .pages = {ModeCheck,
              At(L"dmy_input_sig_method_4", Ok()),
              At(L"dmy_input_sig_method_7", Choose(0), {"1113.1 80", "1113.2 00000000"}),
              At(L"dmy_input_sig_method_7", Choose(1), {"1113.1 80", "1113.2 42480000"}),
              At(L"dmy_input_sig_method_7", Choose(2), {"1113.1 80", "1113.2 42C80000"}),
              At(L"dmy_input_sig_method_7", Choose(3)),
              At(L"dmy_input_sig_method_8", Enter("12.5"), {"1113.1 80", "1113.2 41480000"}),
              At(L"dmy_input_sig_method_7", Choose(3)),
              At(L"dmy_input_sig_method_8", Enter("half"), {"1113.1 80", "1113.2 41480000"}),  // refused
              At(L"dmy_input_sig_method_7", Choose(5), {"1113.1 80", "1113.2 41480000"}),  // no such option
              At(L"dmy_input_sig_method_7", Choose(4)),
              At(L"dmy_input_sig_exit", Ok())},
};

// The three procedures that clear data have no mode check and no wait, so they run in any mode and
// take no simulated time.
const Road ClearStickSlipCount = {
    .method = L"DiagBlock__METHOD__clear_stick_slip_count_method",
    .failureText = L"clear_stick_slip_count_aborted",
    .waited = 0s,
    .pages = {At(L"dp_clear_stick_slip_count_method_3", Ok(), {"1520 00000000"})},
};

const Road ClearTravelSpeeds = {
    .method = L"DiagBlock__METHOD__clear_max_travel_speed_data",
    .failureText = L"clear_max_travel_speed_aborted",
    .waited = 0s,
    .pages = {At(StartScreen, Ok()),
              At(L"dp_max_travel_data_clear_method_3", Ok(), {"1538 FF"})},
};

// The writes for the first segments, numbered from 1. A full run has 16; a smaller count describes
// a run that was broken off.
Writes ClearedCounts(int count)
{
    Writes writes;
    for (int segment = 1; segment <= count; ++segment)
        writes.push_back("1533." + std::to_string(segment) + " 00000000");
    return writes;
}

const Road ClearTravelHistogram = {
    .method = L"DiagBlock__METHOD__clear_travel_rate_count_method",
    .failureText = L"clear_travel_rate_count_aborted",
    .waited = 0s,
    .pages = {At(StartScreen, Ok()),
              At(L"clear_travel_rate_count_method_1", Ok(), ClearedCounts(16))},
};
// clang-format on

const Road* const Roads[] = {&AutomaticSetup,    &AngleAdjustment,     &ManualAdjustment,
                             &DriveSignalTest,   &InputSignalTest,     &ClearStickSlipCount,
                             &ClearTravelSpeeds, &ClearTravelHistogram};
// The first five roads are those that begin with the mode check, so a new one of this kind must go
// in front of the clearing ones and the 5 must grow.
const std::span<const Road* const> RoadsThatMoveTheValve(Roads, 5);

// The positioner, out of service, and all its methods.
class CRig : public CPositionerModel
{
public:
    // Without this mode the first five procedures would end right after their mode check.
    CRig() { positioner.SetNumber(TargetMode, OutOfService); }

    // The user sees these pages and no others, and the positioner receives their writes and no others.
    void Expect(const Road& road, const Pages& pages)
    {
        // The start screen has no fixed text of its own: it is put together from the help of the
        // method and a note. It must be set before the run, and anew for each road, for the key to
        // match the page.
        GetLanguageSupport().SetText(StartScreen,
                                     GetLanguageText(operations.GetMethodByName(road.method)->GetHelp()) +
                                         L"\n\n" + GetLanguageText(L"METHOD_START_SCREEN_NOTE"));
        Script script;
        std::vector<const wchar_t*> keys;
        Writes writes;
        for (const Page& page : pages)
        {
            // The action precedes the answer in the script and so runs while the page is still
            // open.
            if (page.meanwhile) script.push_back(Meanwhile(page.meanwhile));
            if (page.answer) script.push_back(*page.answer);
            // Pages without an answer are expected too, though the script has no step for them.
            keys.push_back(page.key);
            writes.insert(writes.end(), page.writes.begin(), page.writes.end());
        }
        Run(road.method, script);
        EXPECT_TRUE(user.HasSeen(keys));
        // Taking the writes also empties the list, so several runs can follow each other on one
        // rig.
        EXPECT_EQ(positioner.TakeWrites(), writes);
    }

    // Its page has gone by itself.
    void ExpectFailureToldToFrame(const Road& road)
    {
        // The frame hears of two things in this order: the failed transfer itself and then the end
        // of the procedure.
        EXPECT_THAT(notification.TakeErrors(),
                    ElementsAre(HasSubstr("The device "), Text(GetLanguageText(road.failureText))));
    }

    // Gives back a function that plants the fault when it is called, so a test chooses the moment:
    // at once, at a clock time or while a page is open. The function refers to this rig and must
    // not outlive it.
    std::function<void()> FailOnce(const std::string& service)
    {
        return [this, service] { parent.Inject("ServiceError " + service, 1); };
    }
    std::string GetValue(ParameterID id) const
    {
        return Text(online.GetPrimitiveParameter(id)->GetEngineeringValue());
    }
    // Leaves a value in the image that differs from the device, to show which of the two a
    // procedure goes by.
    void Edit(ParameterID id, const wchar_t* value)  // and not applied
    {
        _bstr_t error;
        EXPECT_TRUE(online.GetPrimitiveParameter(id)->SetFromEngineeringValue(value, error)) << Text(error);
    }
};

// "1113.2 42480000" comes by "FmsWrite 1113 2".
std::string GetService(const std::string& write)
{
    // Objects without an element have no dot, so "1149 C19FF3B6" gives "FmsWrite 1149".
    std::string item = write.substr(0, write.find(' '));
    std::ranges::replace(item, '.', ' ');
    return "FmsWrite " + item;
}

TEST(Procedures, RunToTheirEnds)
{
    for (const Road* road : Roads)
    {
        SCOPED_TRACE(Text(road->method));
        // A new rig for each road starts the clock at 0 and gives the device its initial values,
        // on which the times and octets of the roads depend.
        CRig rig;
        rig.Expect(*road, road->pages);
        EXPECT_EQ(rig.clock.GetTime(), road->waited);
        EXPECT_THAT(rig.services.TakeErrors(), IsEmpty());
        EXPECT_THAT(rig.notification.TakeErrors(), IsEmpty());

        const _bstr_t button = GetLanguageText(rig.operations.GetMethodByName(road->method)->GetButtonText());
        // Each page carries the method's button text as its title.
        for (const ShownPage& page : rig.user.GetPages()) EXPECT_EQ(page.title, Text(button));
    }
}

TEST(Procedures, SendNothingMoreAfterACancelAtAnyPage)
{
    for (const Road* road : Roads)
        for (const size_t i : road->GetQuestions())
        {
            SCOPED_TRACE(Text(road->method) + ", page " + std::to_string(i));
            // The page is closed in place of its answer and has no writes, so the run must end
            // there without a further page or write.
            CRig().Expect(*road, road->First(i) + At(road->pages[i].key, Close()));
        }
}

TEST(Procedures, EndAtAnyWriteThatTheDeviceRefuses)
{
    for (const Road* road : Roads)
        for (const size_t i : road->GetQuestions())
            for (size_t j = 0; j < road->pages[i].writes.size(); ++j)
            {
                // Refuses the writes of a page one after the other. With j = 1 at
                // angle_adjust_method_6 the service is "FmsWrite 1113 2", and only "1113.1 80"
                // still arrives.
                Page page = road->pages[i];
                const std::string service = GetService(page.writes[j]);
                SCOPED_TRACE(Text(road->method) + ", page " + std::to_string(i) + ", " + service);
                page.writes.resize(j);
                // A refused shut angle has a page of its own that the user confirms. It does not
                // count as a failure of the procedure, so the frame is not asked in that case.
                const Page last = service == "FmsWrite 1149" ? At(L"angle_adjust_method_14", Ok())
                                                             : Timed(road->failureText);
                CRig rig;
                // The fault is planted while the page is open, because earlier pages may write to
                // the same object and must succeed.
                rig.Expect(*road, road->First(i) + After(rig.FailOnce(service), page) + last);
                if (!last.answer) rig.ExpectFailureToldToFrame(*road);
            }
}

TEST(Procedures, EndAtAReadThatFails)
{
    struct Case
    {
        const Road& road;
        size_t page;  // after which it fails
        const char* service;
    };
    // The numbers are indices into the pages of the road, counted from 0. Page 3 of
    // AngleAdjustment is angle_adjust_method_6: its two writes still go out, then reading the low
    // cutoff fails. A page added to or removed from a road shifts them.
    const Case cases[] = {
        {AngleAdjustment,  3,  "FmsRead 1116"},
        {AngleAdjustment,  5,  "FmsRead 1116"},
        {AngleAdjustment,  7,  "FmsRead 1149"},
        {AngleAdjustment,  13, "FmsRead 1116"},
        {AngleAdjustment,  17, "FmsRead 1115"},
        {AngleAdjustment,  21, "FmsRead 1148"},
        {AngleAdjustment,  26, "FmsRead 1115"},
        {ManualAdjustment, 3,  "FmsRead 1117"},
        {DriveSignalTest,  1,  "FmsRead 1137"},
        {DriveSignalTest,  2,  "FmsRead 1137"},
        {InputSignalTest,  2,  "FmsRead 1113"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(c.road.method) + ", page " + std::to_string(c.page));
        CRig rig;
        rig.Expect(c.road, c.road.First(c.page) + After(rig.FailOnce(c.service), c.road.pages[c.page]) +
                               Timed(c.road.failureText));
        rig.ExpectFailureToldToFrame(c.road);
    }
}

TEST(Procedures, MoveTheValveOnlyWhenTheDeviceSaysThatItIsOutOfService)
{
    for (const Road* road : RoadsThatMoveTheValve)
    {
        SCOPED_TRACE(Text(road->method));
        CRig rig;
        rig.positioner.SetNumber(TargetMode, Automatic);
        rig.communication.ReadParameter(AOTB::MODE_BLK_TARGET2);
        // The edit claims out of service while the device says automatic. The procedure has to ask
        // the device and stop.
        rig.Edit(AOTB::MODE_BLK_TARGET2, L"1");
        rig.Expect(*road, {ModeCheck, At(L"autosetup_method_3", Ok())});

        rig.positioner.SetNumber(TargetMode, OutOfService);
        // Now the image says out of service as well, so a procedure that fell back on it after a
        // failed read would wrongly go on.
        rig.communication.ReadParameter(AOTB::MODE_BLK_TARGET2);
        for (const char* fault : {"ServiceError", "CommunicationError", "ShortAnswer=0"})
        {
            SCOPED_TRACE(fault);
            rig.parent.Inject(fault + std::string(" FmsRead 1105"), 1);
            rig.Expect(*road, {ModeCheck, Timed(road->failureText)});
        }
    }
}

TEST(Procedures, MoveTheValveNoMoreWhenTheControlSystemHasTakenItBack)
{
    struct Case
    {
        const Road& road;
        const wchar_t* page;  // that stood open meanwhile
    };
    const Case cases[] = {
        {AutomaticSetup,   L"autosetup_method_7"    },
        {AngleAdjustment,  L"angle_adjust_method_6" },
        {AngleAdjustment,  L"angle_adjust_method_19"},
        {ManualAdjustment, L"manual_adjust_method_7"},
        {DriveSignalTest,  L"dmy_drive_sig_method_7"},
        {InputSignalTest,  L"dmy_input_sig_method_7"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(c.page));
        const Pages before = c.road.Before(c.page);
        CRig rig;
        Page page = c.road.pages[before.size()];
        // The user's answer is still given, but nothing of what it would have sent may go out any
        // more.
        page.writes.clear();
        const auto takeBack = [&] { rig.positioner.SetNumber(TargetMode, Automatic); };
        rig.Expect(c.road, before + After(takeBack, page) + At(L"deviceModeChanged", Ok()));
    }
}

// A cancel would come too late, or a cutoff stay off.
TEST(Procedures, DoNotLookAtTheModeBetweenCountdownAndOrderNorBeforeCutoffsAndAngles)
{
    CRig setup;
    // Five seconds lie within the countdown, which runs from 3 s to 8 s. The order is still sent,
    // and the changed mode shows itself as a failed setup after the first poll.
    setup.clock.At(5s, [&] { setup.positioner.SetNumber(TargetMode, Automatic); });
    setup.Expect(AutomaticSetup, AutomaticSetup.Before(Poll.key) + Poll + At(L"autosetup_method_18", Ok()));

    CRig angle;
    Pages pages = AngleAdjustment.Before(L"angle_adjust_method_19");
    // The last page before the open angle is the list, where the road chooses that angle. Choosing
    // 2 leaves the procedure instead.
    pages.back() = At(pages.back().key, Choose(2));
    const size_t afterSetPoint = AngleAdjustment.Before(L"angle_adjust_method_8").size();
    // The mode changes on the first page after the set point was written. All cutoffs and angles
    // from there on must still be sent, including the one that puts the low cutoff back.
    pages[afterSetPoint].meanwhile = [&] { angle.positioner.SetNumber(TargetMode, Automatic); };
    angle.Expect(AngleAdjustment, pages + At(L"exitAngelAdjust", Ok()));
}

TEST(Procedures, OfferTheOptionsThatTheyKnowByPosition)
{
    const std::string steps = Text(L"Done|+0.006°|-0.006°|+0.03°|-0.03°|+0.3°|-0.3°|+3°|-3°|");
    // The roads answer by position, Press counting from 1 and Choose from 0. Press(2) on
    // autosetup_method_4 is therefore Stop, and Choose(2) on angle_adjust_method_4 is Exit. A
    // changed order of options would give these answers another meaning.
    const std::map<std::string, std::string> expected = {
        {"autosetup_method_4",     "Continue|Stop|"                                       },
        {"autosetup_method_7",     "Start|Do not start|"                                  },
        {"angle_adjust_method_4",  "Shut angle|Open angle|Exit|"                          },
        {"angle_adjust_method_12", steps                                                  },
        {"angle_adjust_method_25", steps                                                  },
        {"manual_adjust_method_3", "Zero (0 %)|Span (100 %)|Exit|"                        },
        {"dmy_drive_sig_method_7", "0 %|50 %|100 %|Enter a value|-1000 (see manual)|Exit|"},
        {"dmy_input_sig_method_7", "0 %|50 %|100 %|Enter a value|Exit|"                   },
    };
    std::map<std::string, std::string> offered;
    for (const Road* road : RoadsThatMoveTheValve)
    {
        CRig rig;
        rig.Expect(*road, road->pages);
        // A list that comes up repeatedly is recorded once, at its first showing. A page without
        // options leaves no entry and makes the comparison fail.
        for (const ShownPage& page : rig.user.GetPages())
            for (const auto& [key, options] : expected)
                if (page.Shows(_bstr_t(key.c_str())) && !offered.contains(key))
                    for (const std::string& option : page.options) offered[key] += option + "|";
    }
    EXPECT_EQ(offered, expected);
}

TEST(AutomaticSetup, DoesNotStartUnlessTheUserAgreesTwice)
{
    CRig rig;
    rig.Expect(AutomaticSetup,
               {ModeCheck, At(L"autosetup_method_4", Press(2)), Timed(L"autosetup_method_6")});
    // Neither refusal sends anything: the first write belongs to the Start answer on
    // autosetup_method_7.
    rig.Expect(AutomaticSetup, AutomaticSetup.Before(L"autosetup_method_7") +
                                   At(L"autosetup_method_7", Press(2)) + Timed(L"autosetup_method_9"));
}

TEST(AutomaticSetup, DoesNotStartAfterACancelOrAFailureInItsCountdown)
{
    // The countdown page is listed without its write, so 1132.1 gets the 00 from the page before
    // but not the starting 6E.
    const Pages countdown = AutomaticSetup.Before(L"autosetup_method_10") + Timed(L"autosetup_method_10");
    CRig cancelled;
    // The countdown ends at 8 s, so this is its last tenth of a second.
    cancelled.clock.At(7900ms, [&] { cancelled.operations.CancelMethod(); });
    cancelled.Expect(AutomaticSetup, countdown);

    CRig failing;
    // Planted this late, the fault spares the write of 00 and meets the starting order.
    failing.clock.At(7900ms, failing.FailOnce("FmsWrite 1132"));
    failing.Expect(AutomaticSetup, countdown + Timed(AutomaticSetup.failureText));
}

TEST(AutomaticSetup, GoesOnInTheDeviceAfterACancelWhichTheFrameIsTold)
{
    const Pages start = AutomaticSetup.Before(Poll.key);
    const Page told = Timed(L"autosetup_method_16");
    const std::string text = Text(GetLanguageText(told.key));

    CRig waiting;
    // The polls begin at 8 s and last 20 s each, so 30 s falls into the second. The wait ends at
    // once and the message stands for 3 s, hence 33 s.
    waiting.clock.At(30s, [&] { waiting.operations.CancelMethod(); });
    waiting.Expect(AutomaticSetup, start + Pages(2, Poll) + told);
    EXPECT_EQ(waiting.clock.GetTime(), 33s);
    EXPECT_THAT(waiting.notification.TakeErrors(), ElementsAre(text));

    CRig asking;
    // The failed read is itself reported to the frame, so two messages arrive there, while the
    // cancel above brings one.
    asking.clock.At(10s, asking.FailOnce("FmsRead 1133"));
    asking.Expect(AutomaticSetup, start + Poll + At(L"newAutoSetupMessage_1", Close()) + told);
    EXPECT_THAT(asking.notification.TakeErrors(), ElementsAre(HasSubstr("The device "), text));

    CRig finished;
    finished.Expect(AutomaticSetup,
                    AutomaticSetup.Before(L"autosetup_method_17") + At(L"autosetup_method_17", Close()));
    EXPECT_THAT(finished.notification.TakeErrors(), IsEmpty());
}

TEST(AutomaticSetup, TellsOfASetupThatFailed)
{
    CRig rig;
    // The change falls into the second poll, so the failure is noticed when that poll ends.
    rig.clock.At(30s, [&] { rig.positioner.SetNumber(TargetMode, Automatic); });
    rig.Expect(AutomaticSetup,
               AutomaticSetup.Before(Poll.key) + Pages(2, Poll) + At(L"autosetup_method_18", Ok()));
}

TEST(AutomaticSetup, AsksFromTimeToTimeWhetherToGoOnWaiting)
{
    const auto forgetSetup = [](CRig& rig)
    {
        // Overwrites the running order, so that neither success nor failure is ever reported. The
        // writes are taken here, including this one, and therefore the pages in front of the polls
        // are expected without theirs.
        rig.positioner.Write({1132, 1}, {0});
        EXPECT_THAT(rig.positioner.TakeWrites(), ElementsAre("1132.1 00", "1132.1 6E", "1132.1 00"));
    };
    Pages start = AutomaticSetup.Before(Poll.key);
    for (Page& page : start) page.writes.clear();

    CRig silent;
    silent.clock.At(10s, [&] { forgetSetup(silent); });
    // The first question comes after 16 polls, or 320 s. Going on buys four more polls before it
    // is asked again.
    silent.Expect(AutomaticSetup, start + Pages(16, Poll) + At(L"autosetup_method_13", Press(1)) +
                                      Timed(L"autosetup_method_15") + Pages(4, Poll) +
                                      At(L"autosetup_method_13", Press(2)) +
                                      At(L"autosetup_method_16", Ok()));
    // The last page tells that the setup goes on unattended, so the question is the one before it.
    EXPECT_THAT(silent.user.GetPages().end()[-2].options, ElementsAre("Go on waiting", "Stop waiting"));

    CRig failing;
    failing.clock.At(10s, [&] { forgetSetup(failing); });
    failing.clock.At(10s, failing.FailOnce("FmsRead 1133"));
    // A failed read asks at once and does not end the procedure. Going on after it gives four
    // polls up to the next question, not the rest of the first 16, and a later failure asks again.
    failing.Expect(AutomaticSetup,
                   start + Poll + At(L"newAutoSetupMessage_1", Press(1)) + Pages(4, Poll) +
                       After(failing.FailOnce("FmsRead 1133"), At(L"autosetup_method_13", Press(1))) +
                       Timed(L"autosetup_method_15") + Poll + At(L"newAutoSetupMessage_1", Press(2)) +
                       At(L"newAutoSetupMessage_2", Ok()));
}

TEST(AngleAdjustment, StartsFromWhatTheDeviceHoldsAndRoundsNothing)
{
    CRig rig;
    // This is the number next to -20, which is C1A00000. Had the procedure rounded it to the three
    // decimals of its steps, other octets would go back.
    rig.positioner.Set(ShutAngle, {0xC1, 0x9F, 0xFF, 0xFF});
    // With the cutoff below 0 the pages that switch it off are left out, and the angle follows
    // directly on the set point.
    rig.positioner.SetNumber({1116}, -5);  // the cutoff is off already
    rig.Edit(AOTB::CAL_SHUT, L"-3");
    rig.Edit(AOTB::FINAL_VALUE_VALUE, L"80");
    rig.Expect(AngleAdjustment, AngleAdjustment.Before(L"angle_adjust_method_8") +
                                    At(L"angle_adjust_method_12", Choose(0), {"1149 C19FFFFF"}) +
                                    At(L"angle_adjust_method_16", Cancel()));
}

TEST(AngleAdjustment, TakesACutoffWithinTheLimitsThatTheDeviceHas)
{
    CRig rig;
    rig.communication.ReadParameter(AOTB::FINAL_VALUE_CUTOFF_HI);
    rig.communication.ReadParameter(AOTB::FINAL_VALUE_CUTOFF_LO);
    // The edited limit of 1 would forbid the entry of 2 below; the device still holds its old
    // limit, so 2 is sent. It is not off, hence the same question again.
    rig.Edit(AOTB::FINAL_VALUE_CUTOFF_HI, L"1");
    rig.Expect(AngleAdjustment, AngleAdjustment.Before(L"angle_adjust_method_9") +
                                    At(L"angle_adjust_method_9", Enter("2"), {"1116 40000000"}) +
                                    At(L"angle_adjust_method_8", Cancel()));
}

TEST(AngleAdjustment, AsksAgainForACutoffThatWasRefused)
{
    CRig().Expect(AngleAdjustment, AngleAdjustment.Before(L"angle_adjust_method_9") +
                                       At(L"angle_adjust_method_9", Enter("-20000"), {"1116 3F000000"}) +
                                       At(L"angle_adjust_method_8", Cancel()));
}

TEST(AngleAdjustment, TakesTheHighCutoffAsSentWhenItCannotBeReadBack)
{
    CRig rig;
    Pages pages = AngleAdjustment.pages;
    // Index of the page just before the open angle, where 101 is entered. The value sent already
    // counts as off, so the failed read back changes nothing in the road.
    const size_t switchOff = AngleAdjustment.Before(L"angle_adjust_method_25").size() - 1;
    pages[switchOff].meanwhile = rig.FailOnce("FmsRead 1115");
    rig.Expect(AngleAdjustment, pages);
    // Makes sure that the read was tried and failed; otherwise the test would pass without
    // touching this case.
    EXPECT_THAT(rig.parent.GetUnusedFaults(), IsEmpty());
}

TEST(AngleAdjustment, DoesNotOfferACutoffThatIsOnAgain)
{
    CRig rig;
    // After the angle the high cutoff is read again. At 100 it is no longer off, so the pages that
    // would put it back are skipped and the list returns.
    rig.Expect(AngleAdjustment, AngleAdjustment.Before(L"angle_adjust_method_25") +
                                    After([&] { rig.positioner.SetNumber(HighCutoff, 100); },
                                          At(L"angle_adjust_method_25", Choose(0), {"1148 41A00000"})) +
                                    At(L"angle_adjust_method_4", Cancel()));
}

TEST(ManualAdjustment, ShowsThePositionAndTellsOfAStrokeThatIsRefused)
{
    CRig rig;
    // The zero stroke is refused at 90 % and the span stroke below at 10 %. The order is sent in
    // both cases, and the refusal comes as the result of the polls. Page 4 is the one that asks
    // for the stroke and shows the position.
    rig.positioner.SetNumber(SetPoint, 90);
    rig.Expect(ManualAdjustment, ManualAdjustment.Before(L"zeroAdjustmenetCompleted") +
                                     At(L"zeroAdjustmenetFailed", Ok()) +
                                     At(L"manual_adjust_method_3", Cancel()));
    EXPECT_THAT(rig.user.GetPages().at(4).text, HasSubstr("travel of 90.0 %"));

    rig.positioner.SetNumber(SetPoint, 10);
    rig.Expect(ManualAdjustment,
               {ModeCheck, At(L"manual_adjust_method_3", Choose(1)), At(L"manual_adjust_method_13", Ok()),
                At(L"manual_adjust_method_15", Ok(), {"1132.1 01"}), Working, Working,
                At(L"spanAdjustmenetFailed", Ok()), At(L"manual_adjust_method_3", Cancel())});
    EXPECT_THAT(rig.user.GetPages().at(3).text, HasSubstr("travel of 10.0 %"));
}

TEST(ManualAdjustment, GivesUpAfterFourPollsWithoutItsOwnResult)
{
    constexpr double SpanAdjusted = 1;
    CRig rig;
    // Puts the result of the other stroke into the device shortly before the second poll ends.
    // Since a zero stroke is running, it must not pass for success, and the polls go on to the
    // fourth.
    rig.clock.At(4900ms, [&] { rig.positioner.SetNumber({1133}, SpanAdjusted); });
    rig.Expect(ManualAdjustment, ManualAdjustment.Before(Working.key) + Pages(4, Working) +
                                     At(L"zeroAdjustmenetFailed", Ok()) +
                                     At(L"manual_adjust_method_3", Cancel()));
}

TEST(ManualAdjustment, EndsWhenItsResultCannotBeRead)
{
    CRig rig;
    // Can be planted before the run, because the result is first read after the first poll.
    rig.FailOnce("FmsRead 1133")();
    rig.Expect(ManualAdjustment,
               ManualAdjustment.Before(Working.key) + Working + Timed(ManualAdjustment.failureText));
}

TEST(SignalTests, ShowTheValueThatTheDeviceHolds)
{
    for (const Road* road : {&DriveSignalTest, &InputSignalTest})
    {
        CRig rig;
        for (const ParameterID signal : {AOTB::EPM_DUTY, AOTB::FINAL_VALUE_VALUE})
        {
            // Both signals are read and then edited to 80, so a page that took its number from the
            // edit would show 80. Page 2 shows the 50 of the device and page 3 the 0 just sent.
            rig.communication.ReadParameter(signal);
            rig.Edit(signal, L"80");
        }
        rig.Expect(*road, road->pages);
        EXPECT_THAT(rig.user.GetPages().at(2).text, HasSubstr(" is 50.0"));
        EXPECT_THAT(rig.user.GetPages().at(3).text, HasSubstr(" is 0.0"));
    }
}

TEST(SignalTests, SendNoEntryThatIsNotANumber)
{
    CRig rig;
    const Pages entry = {ModeCheck, At(L"dmy_input_sig_method_4", Ok()),
                         At(L"dmy_input_sig_method_7", Choose(3))};
    // Each refused entry sends this value again, 42480000, so the device still holds 50 for the
    // next text.
    rig.positioner.SetNumber(SetPoint, 50);
    // A text must be a number from start to end: "12,5", "7 5" and "0x10" begin like one but do
    // not count. "1e39" is a number but exceeds the range of single precision.
    for (const char* text : {"", " ", "-", "nan", "inf", "1e39", "12,5", "7 5", "0x10"})
    {
        SCOPED_TRACE(text);
        rig.Expect(InputSignalTest,
                   entry + At(L"dmy_input_sig_method_8", Enter(text), {"1113.1 80", "1113.2 42480000"}) +
                       At(L"dmy_input_sig_method_7", Cancel()));
    }
}

TEST(SignalTests, TellWhatStaysWhenOnlyTheListCannotReadItsValue)
{
    // Lets the read fail that follows the first one which it hears of.
    struct CSpoiler : INotificationFilter
    {
        bool Accept(ParameterID id, const _bstr_t&) override
        {
            // Emptied before it is called, so the fault is planted once, between the first read of
            // the value and the one for the list.
            if (id == AOTB::EPM_DUTY && spoil) std::exchange(spoil, nullptr)();
            return true;
        }
        std::function<void()> spoil;
    } spoiler;
    // Comes after the filter so that it is destroyed first; the image never holds a pointer to a
    // dead filter.
    CRig rig;
    spoiler.spoil = rig.FailOnce("FmsRead 1137");
    rig.online.SetNotificationFilter(&spoiler);
    rig.Expect(DriveSignalTest, DriveSignalTest.First(2) + Timed(DriveSignalTest.failureText));
    rig.ExpectFailureToldToFrame(DriveSignalTest);
}

TEST(TravelHistogram, LosesItsRatiosOnlyWhenAllCountsAreCleared)
{
    CRig rig;
    rig.communication.ReadParameter(DIAG::FP1);
    const std::string ratio = rig.GetValue(DIAG::RATIO9);
    // A ratio that was 0 from the start would prove nothing below.
    ASSERT_NE(ratio, "0.00");

    rig.FailOnce("FmsWrite 1533 5")();
    // The fifth count is refused after four were cleared. The ratios stay as they were, and the
    // image keeps the old 204 for the count that the device did not accept.
    rig.Expect(ClearTravelHistogram,
               {At(StartScreen, Ok()), At(L"clear_travel_rate_count_method_1", Ok(), ClearedCounts(4)),
                Timed(ClearTravelHistogram.failureText)});
    EXPECT_EQ(rig.GetValue(DIAG::RATIO9), ratio);
    EXPECT_EQ(rig.online.GetPrimitiveParameter(DIAG::COUNT5)->GetValueWrapper()->GetFloat(), 204);

    rig.Expect(ClearTravelHistogram, ClearTravelHistogram.pages);
    for (ParameterID id = DIAG::RATIO1; id <= DIAG::RATIO16; ++id) EXPECT_EQ(rig.GetValue(id), "0.00");
    EXPECT_FALSE(rig.online.IsWorkingCopyModified());
}
}  // namespace
