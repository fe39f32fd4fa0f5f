/*
 * Makes one bus service at a time go wrong and checks what the user then sees, in plain words, and
 * that the same step succeeds once the fault is gone. The table of steps is crossed with the table
 * of faults: Prepare brings a workplace to the point before the step and injects the fault, the
 * step begins, ExpectFailure checks the result and ExpectRecovery repeats it. The BusRefusal and
 * LostAnswer tests cover single values, lasting faults and writes of uncertain outcome. SilentBus
 * takes the steps through the same phases together, because each of them has to wait for a
 * time-out.
 */
#include "tests/system/Workplace.h"

using namespace testing;
using namespace Ids;

namespace
{
// Objects of the positioner.
constexpr Bench::Item Temperature = {1135};
constexpr Bench::Item ShutOffLimit = {1530};

// Something that the user does, and the service of it that goes wrong.
struct Step
{
    const char* name;
    // The service as the parent names it, with the object for reads and writes. Prepare puts the
    // name of the fault before it, as in "Refuse FmsRead 1010".
    const char* service;
    void (*prepare)(CWorkplace&);  // null for the steps of going online, which begin without a connection
    // May return before the work is done, so the caller settles the workplace before it looks at a
    // result.
    std::function<void(CWorkplace&)> begin;
    std::string (*getResult)(const CWorkplace&);  // as the user sees it
    const char* success;
    // What getResult gives after the fault. In ReadsBefore, where getResult is null, it is a part
    // of the one message instead.
    const char* failure;
    // Each is the object and its octets in hexadecimal: 70000 is 0x11170, so the limit goes out as
    // "1530 00011170". Left empty, it means that the step must not write at all.
    std::vector<std::string> writes = {};  // all that a success sends

    // PrintToStringParamName makes the name of the test from this, so the names of the steps must
    // differ and hold only letters, digits and underscores.
    friend void PrintTo(const Step& step, std::ostream* out) { *out << step.name; }
};

// A pointer to a member, which std::function calls on the workplace that it is given. So it can
// stand in the tables beside the free functions.
constexpr auto OpenControl = &CWorkplace::OpenControl;

std::string GetStart(const CWorkplace& place)
{
    // A refused device leaves the upload empty, which is why the expected "refused " ends with a
    // blank.
    return place.screen.identity + " " + place.screen.upload;
}

void Nothing(CWorkplace&) {}

void WarmUp(CWorkplace& place)
{
    place.positioner.SetNumber(Temperature, 47.25);
}

void ShowTemperature(CWorkplace& place)
{
    place.ShowPage({AOTB::TEMP});
}

std::string GetTemperature(const CWorkplace& place)
{
    // A value that could not be read is there with an empty text. One that is not on the page
    // makes at() throw.
    return place.screen.values.at(AOTB::TEMP);
}

void EnterLimit(CWorkplace& place)
{
    place.Enter(DIAG::SHUT_OFF_COUNT_THRESHOLD, L"70000");
}

// The device may have it since the last time.
void EditLimit(CWorkplace& place)
{
    // After a write whose answer was lost the device may hold 70000 already. With 50000 put back,
    // the entry of 70000 is a change again.
    place.positioner.SetNumber(ShutOffLimit, 50000);
    place.ShowPage({DIAG::SHUT_OFF_COUNT_THRESHOLD});
    // The page must have read the 50000 before the entry is made.
    place.Settle();
    EnterLimit(place);
}

std::string GetWritten(const CWorkplace& place)
{
    return std::to_string(place.screen.writtenValues) + " written";
}

void EnableCycleCount(CWorkplace& place)
{
    place.Enter(DIAG::CYCLE_COUNT_ENABLED, L"1");
}

void ShowSetPointLimit(CWorkplace& place)
{
    place.ShowPage({AO::SP_HI_LIM});
}

void ClearCount(CWorkplace& place)
{
    place.StartProcedure(ClearStickSlipCount);
}

std::string GetLastPage(const CWorkplace& place)
{
    const std::vector<std::string>& pages = place.screen.pages;
    // The first sentence of the last page, without its full stop. A page without a full stop is
    // taken whole, as find then gives npos.
    return pages.empty() ? "" : pages.back().substr(0, pages.back().find('.'));
}

void ChangeLimit(CWorkplace& place)
{
    // Set in the device alone, so a printout with 777 must have read it there and not taken the
    // stored value.
    place.positioner.SetNumber(ShutOffLimit, 777);
}

std::string GetPrintedLimit(const CWorkplace& place)
{
    // Value only asks whether the matcher fits and fails no test. The warning decides first,
    // whatever the printout holds for the limit.
    const bool isWarned = Value(place.screen.messages, Contains(HasSubstr("printout shows stored values")));
    return isWarned ? "stored" : place.GetPrinted("Shut-off count limit");
}

// clang-format off
const Step Steps[] = {
    {"Connect",   "Connect",       nullptr,     OpenControl,        GetStart,        "accepted success", "refused "},
    {"Find",      "SmIdentify",    nullptr,     OpenControl,        GetStart,        "accepted success", "refused "},
    {"Initiate",  "FmsInitiate",   nullptr,     OpenControl,        GetStart,        "accepted success", "refused "},
    {"Identity",  "FmsRead 1010",  nullptr,     OpenControl,        GetStart,        "accepted success", "refused "},
    {"Software",  "FmsRead 1042",  nullptr,     OpenControl,        GetStart,        "accepted success", "refused "},
    {"Upload",    "FmsRead 1105",  nullptr,     OpenControl,        GetStart,        "accepted success", "accepted error"},
    {"Read",      "FmsRead 1135",  WarmUp,      ShowTemperature,    GetTemperature,  "47.25",            ""},
    {"Apply",     "FmsWrite 1530", EditLimit,   &CWorkplace::Apply, GetWritten,      "1 written",        "0 written",
     {"1530 00011170"}},
    {"Procedure", "FmsWrite 1520", Nothing,     ClearCount,         GetLastPage,
     "OK sets the stick-slip count to 0", "The stick-slip count could not be cleared, or the device has\nnot confirmed it",
     {"1520 00000000"}},
    {"Print",     "FmsRead 1530",  ChangeLimit, &CWorkplace::Print, GetPrintedLimit, "777",              "stored"},
};

// What is read first for something else. The last texts tell what was not done for the user.
const Step ReadsBefore[] = {
    {"Software", "FmsRead 1042", nullptr,          OpenControl,        nullptr, "", "The positioner was not accepted"       },
    {"Apply",    "FmsRead 1562", EnableCycleCount, &CWorkplace::Apply, nullptr, "", "could not be written"                  },
    {"Unit",     "FmsRead 1211", Nothing,          ShowSetPointLimit,  nullptr, "", "Set point high limit could not be read"},
};
// clang-format on

struct Fault
{
    const char* name;
    std::vector<std::string> befalls;  // how the services begin
    std::vector<std::string> words;    // one of them tells it from the others
};

constexpr char Silent[] = "The device does not answer";
constexpr char Unreached[] = "The communication DTM does not reach";
constexpr char NotSetUp[] = "could not be set up";
constexpr char Damaged[] = "damaged or incomplete";

// clang-format off
const Fault Faults[] = {
    {"Refuse",             {""},                         {"The communication DTM does not accept"}},
    {"Fail",               {"Connect", "FmsWrite 1530"}, {"communication DTM, has failed"}},
    {"NoReference",        {"Connect"},                  {NotSetUp}},
    {"ParentAborts",       {"Sm", "Fms"},                {"The connection was lost"}},
    {"CommunicationError", {"Sm", "Fms"},                {Unreached, NotSetUp}},
    {"ServiceError",       {"Sm", "Fms"},                {"error class 6, code 3", "does not tell its", Silent, NotSetUp}},
    {"WrongAnswer",        {"Sm", "Fms"},                {Damaged, Silent, Unreached}},
    {"WrongAnswer=0",      {"Sm", "FmsWrite 1530"},      {Damaged, Silent}},
    {"PowerCycle",         {"FmsRead", "FmsWrite"},      {Unreached}},
    {"ShortAnswer",        {"FmsRead"},                  {Damaged}},
    {"WrongDevice",        {"FmsRead 1010"},             {"This is not the expected device"}},
};
// clang-format on

// What helps nobody at a valve.
const char* const Jargon[] = {"exception", "Exception", "::", "synchronizer", "Invalid ", "Internal error"};

void Prepare(CWorkplace& place, const Step& step, const std::string& fault)
{
    place.Create();
    place.Connect();
    if (step.prepare)
    {
        // A step with a preparation starts from a control that is already online. The others leave
        // the control closed, as opening it is their step.
        place.OpenControl();
        place.Settle();
        step.prepare(place);
    }
    // Comes last, so that going online and the preparation do not meet the fault, but only what
    // begin sets off.
    place.parent.Inject(fault + " " + step.service);
}

void ExpectPlainWords(const std::vector<std::string>& messages, const std::vector<std::string>& words)
{
    // All messages in one text, so the word may stand in any of them, while the jargon must stand
    // in none.
    const std::string all = PrintToString(messages);
    EXPECT_TRUE(std::ranges::any_of(words, [&](auto& word) { return all.find(word) != all.npos; })) << all;
    for (const char* const word : Jargon) EXPECT_THAT(all, Not(HasSubstr(word)));
    // Several values may fail for one reason, but the user is told so at most once.
    EXPECT_THAT(messages, Contains(HasSubstr("could not be written")).Times(Le(1)));
}

void ExpectFailure(CWorkplace& place, const Step& step, const std::vector<std::string>& words)
{
    place.Settle();
    // A fault left over means that the step never came to the service, and the checks below would
    // prove nothing.
    EXPECT_THAT(place.parent.GetUnusedFaults(), IsEmpty());
    EXPECT_EQ(step.getResult(place), step.failure);
    ExpectPlainWords(place.screen.messages, words);
    EXPECT_FALSE(place.screen.isLocked);
    // For a step without writes AnyOfArray has nothing to match, so a single write fails the
    // check.
    EXPECT_THAT(place.positioner.TakeWrites(), Each(AnyOfArray(step.writes)));  // only the answer may be lost
}

// The user opens the control anew and does it again.
void Repeat(CWorkplace& place, const Step& step)
{
    place.parent.ClearFaults();
    // Steps without a preparation open the control in begin, so it is not opened here for them.
    if (step.prepare)
    {
        place.OpenControl();
        place.Settle();
        step.prepare(place);
    }
    step.begin(place);
    place.Settle();
}

void ExpectRecovery(CWorkplace& place, const Step& step)
{
    // Drops what earlier attempts have sent, so that the comparison below sees the writes of this
    // repetition alone.
    place.positioner.TakeWrites();
    Repeat(place, step);
    EXPECT_EQ(step.getResult(place), step.success);
    // Nothing in these helpers clears the messages of the failure, so this also checks that they
    // do not outlast the repetition.
    EXPECT_THAT(place.screen.messages, IsEmpty());
    EXPECT_EQ(place.positioner.TakeWrites(), step.writes);
}

using BusRefusal = CLibraryTest;
using LostAnswer = CLibraryTest;

class BusFault : public CLibraryTest, public WithParamInterface<Step>
{
};

TEST_P(BusFault, IsToldAndOvercome)
{
    const Step& step = GetParam();
    for (const Fault& fault : Faults)
    {
        const auto isMeant = [&](const std::string& start)
        { return std::string_view(step.service).starts_with(start); };
        // The empty start of "Refuse" fits every service, so each step meets that fault. "Sm" fits
        // SmIdentify alone, and "FmsWrite 1530" the apply but not the procedure, which writes
        // 1520.
        if (std::ranges::none_of(fault.befalls, isMeant)) continue;

        SCOPED_TRACE(fault.name);
        // New for each fault, so that a connection lost to one does not change the start of the
        // next.
        CWorkplace place;
        Prepare(place, step, fault.name);
        step.begin(place);
        ExpectFailure(place, step, fault.words);
        // It takes a second failure until the DTM gives up the connection that the device has forgotten.
        if (fault.name == std::string("PowerCycle") && place.screen.state == "Online") Repeat(place, step);
        ExpectRecovery(place, step);
    }
}

TEST_F(BusRefusal, OfWhatIsReadFirstGivesOneMessage)
{
    for (const Step& step : ReadsBefore)
    {
        SCOPED_TRACE(step.name);
        CWorkplace place;
        Prepare(place, step, "ServiceError");
        step.begin(place);
        place.Settle();
        // One message has to hold both what was not done and the cause. Two messages with one half
        // each would fail here.
        EXPECT_THAT(place.screen.messages,
                    ElementsAre(AllOf(HasSubstr(step.failure), HasSubstr("error class 6, code 3"))));
    }
}

TEST_F(BusRefusal, NamesAValueSoThatItIsKnownFromItsNeighbours)
{
    struct Case
    {
        const char* fault;
        ParameterID id;
        const char* message;
    };
    const Case cases[] = {
        {"ServiceError FmsRead 1113", AOTB::FINAL_VALUE_STATUS,          "Set point: Status could not be read"         },
        {"ServiceError FmsRead 1117", AOTB::FINAL_POSITION_VALUE_STATUS, "Travel: Status could not be read"            },
        {"ServiceError FmsRead 1505", DIAG::MODE_BLK_ACTUAL,             "Diagnostics: Actual mode could not be read"  },
        {"ServiceError FmsRead 1311", PID1::OUT_VALUE,                   "PID 1: Output (OUT): Value could not be read"},
        {"ServiceError FmsRead 1532", DIAG::TRAVEL_HISTOGRAM_3,          "Travel histogram: [3] could not be read"     },
    };
    CWorkplace place;
    place.GoOnline();
    for (const Case& c : cases)
    {
        place.parent.Inject(c.fault);
        // The temperature, which reads well, is shown with each id and so breaks the row between
        // two cases.
        place.ShowPage({AOTB::TEMP, c.id});  // of failures in a row only the first is told
        place.Settle();
        EXPECT_THAT(place.screen.messages, ElementsAre(StartsWith(c.message)));
        // The cases share one workplace, and each expects its own message alone.
        place.screen.messages.clear();
    }
}

TEST_F(BusRefusal, OfAConvertedValueLeavesTheOthers)
{
    constexpr wchar_t Metres[] = L"1010";
    CWorkplace place;
    place.GoOnline();
    EXPECT_EQ(place.Enter(AO::PV_SCALE_UNITS_INDEX, Metres), "");
    // Forgets the services of going online, among them the Connect that must not come again below.
    place.parent.TakeServices();
    place.parent.Inject("ServiceError FmsRead 1220");
    place.Apply();
    place.Settle();
    // The read of 1221 shows that the refusal of 1220 has not ended the others. Further services
    // are allowed, but not a new connection.
    EXPECT_THAT(place.parent.TakeServices(),
                AllOf(IsSupersetOf({"FmsRead 1220", "FmsRead 1221"}), Not(Contains("Connect"))));
}

TEST_F(BusRefusal, CostsAPrintOneValueAndNotTheConnection)
{
    for (const std::string fault : {"ServiceError", "ShortAnswer"})
    {
        SCOPED_TRACE(fault);
        CWorkplace place;
        place.GoOnline();
        ChangeLimit(place);
        place.parent.TakeServices();
        place.parent.Inject(fault + " FmsRead 1529");  // read before the limit
        place.Print();
        place.Settle();
        // The 777 is in the device only, so the print has gone on reading over the same connection
        // after 1529 failed.
        EXPECT_EQ(place.GetPrinted("Shut-off count limit"), "777");
        EXPECT_THAT(place.screen.messages, ElementsAre(HasSubstr("Shut-off count could not be read"),
                                                       HasSubstr("printout shows stored values")));
        EXPECT_THAT(place.parent.TakeServices(), Not(Contains("Connect")));
    }
}

TEST_F(BusRefusal, OfOneObjectForEverCostsNeitherTheConnectionNorAnEdit)
{
    constexpr int Cycles = 4;
    for (const char* const fault : {"ShortAnswer FmsRead 1135", "CommunicationError FmsRead 1135"})
    {
        SCOPED_TRACE(fault);
        CWorkplace place;
        place.GoOnline();
        const auto readAgain = [&]
        {
            place.ReadPage();
            place.Settle();
            return GetTemperature(place);
        };
        WarmUp(place);
        place.ShowPage({AOTB::TEMP, DIAG::STICK_SLIP_COUNT, DIAG::SHUT_OFF_COUNT_THRESHOLD});
        EXPECT_EQ(readAgain(), "47.25");
        // Entered but not applied. This edit has to outlast all the failures that follow.
        EnterLimit(place);
        place.parent.TakeServices();
        // The second round shows that one good read is enough for the next failure to be told
        // again.
        for (const char* const time : {"the first time", "after it has come"})
        {
            SCOPED_TRACE(time);
            // Stays until ClearFaults, so each of the four reads below meets it.
            place.parent.Inject(fault);
            for (int i = 0; i < Cycles; ++i) EXPECT_EQ(readAgain(), "");
            // Four failed reads in a row give one message.
            EXPECT_THAT(place.screen.messages, ElementsAre(HasSubstr("could not be read")));
            place.parent.ClearFaults();
            EXPECT_EQ(readAgain(), "47.25");
            place.screen.messages.clear();
        }
        // Covers both rounds, so eight failed reads of one object have neither ended the
        // connection nor built a new one.
        EXPECT_THAT(place.parent.TakeServices(), AllOf(Not(Contains("Connect")), Not(Contains("Abort"))));
        place.Apply();
        place.Settle();
        // The edit made before the first failure goes out once and unchanged.
        EXPECT_THAT(place.positioner.TakeWrites(), ElementsAre("1530 00011170"));
    }
}

// Each of these decides on limits or choices elsewhere, so it is read before any page.
TEST_F(BusRefusal, AtTheStartCostsOneObjectAndNoPage)
{
    struct Case
    {
        const char* fault;
        ParameterID id;
        const char* message;
    };
    const Case cases[] = {
        {"ServiceError FmsRead 1115",  AOTB::FINAL_VALUE_CUTOFF_HI, "High cutoff could not be read"        },
        {"ShortAnswer=0 FmsRead 1147", AOTB::FLOW_CHARACTERISTIC,   "Flow characteristic could not be read"},
        {"ShortAnswer FmsRead 1531",   DIAG::FP2,                   "Limit of segment 1 could not be read" },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.fault);
        CWorkplace place;
        // Injected before going online, as these objects are read then and not first with the
        // page.
        place.parent.Inject(c.fault);
        place.GoOnline();
        place.ShowPage({c.id, DIAG::SHUT_OFF_COUNT_THRESHOLD});
        place.Settle();
        // The value that failed stays empty on the page, and its neighbour shows what the device
        // holds.
        EXPECT_THAT(place.screen.values,
                    UnorderedElementsAre(Pair(c.id, ""), Pair(DIAG::SHUT_OFF_COUNT_THRESHOLD, "50000")));
        EnterLimit(place);
        place.Apply();
        place.Settle();
        EXPECT_THAT(place.positioner.TakeWrites(), ElementsAre("1530 00011170"));
        // The page shows the same value again, but its failure has been told at the start and must
        // not be told twice.
        EXPECT_THAT(place.screen.messages, ElementsAre(StartsWith(c.message)));
    }
}

// Another tool has put the valve back to work since the mode was read, and the DTM does not get to know.
TEST_F(BusRefusal, OfTheModeKeepsTheSetUpFromAValveAtWork)
{
    constexpr Bench::Item Target = {1105, 1};
    // The entry L"16" of chooseAutomatic is the same 0x10.
    constexpr unsigned OutOfService = 0x01, Automatic = 0x10;
    const auto refresh = [](CWorkplace& place)
    {
        place.ReadPage();
        place.Settle();
    };
    // The apply begins with the mode.
    const auto chooseAutomatic = [](CWorkplace& place) { place.Enter(AOTB::MODE_BLK_TARGET2, L"16"); };
    const auto tickAutomatic = [](CWorkplace& place) { place.Enter(AOTB::MODE_BITS_TARGET, L"8"); };
    const struct
    {
        const char* fault;
        // What comes between the change in the device and the apply: a new read of the page, an
        // entry of the mode whose write will fail, or nothing.
        std::function<void(CWorkplace&)> loseMode;
        ParameterID form;
    } cases[] = {
        {"ServiceError FmsRead 1105",        refresh,         AOTB::MODE_BLK_TARGET2},
        {"CommunicationError FmsRead 1105",  refresh,         AOTB::MODE_BLK_TARGET2},
        {"CommunicationError FmsWrite 1105", chooseAutomatic, AOTB::MODE_BLK_TARGET2},
        {"CommunicationError FmsWrite 1105", tickAutomatic,   AOTB::MODE_BITS_TARGET},
        {"",                                 refresh,         AOTB::MODE_BITS_TARGET}, // in this form alone
        {"",                                 Nothing,         AOTB::MODE_BLK_TARGET2}, // nobody has read it
        {"",                                 Nothing,         AOTB::MODE_BITS_TARGET},
    };
    for (const auto& [fault, loseMode, form] : cases)
    {
        SCOPED_TRACE(fault);
        CWorkplace place;
        // The DTM first reads a mode in which the set-up may be changed. Otherwise the test would
        // not show that it relies on an outdated one.
        place.positioner.SetNumber(Target, OutOfService);
        place.GoOnline();
        place.ShowPage({form, AOTB::FINAL_VALUE_CUTOFF_HI});
        place.Settle();

        place.positioner.SetNumber(Target, Automatic);
        // The cases without a fault show that the outdated mode alone must not let the write
        // through.
        if (*fault) place.parent.Inject(fault);
        loseMode(place);
        // The entry itself is still accepted. It is the apply that has to hold the value back.
        EXPECT_EQ(place.Enter(AOTB::FINAL_VALUE_CUTOFF_HI, L"90"), "");
        place.Apply();
        place.Settle();
        // Neither the 90 nor a mode entered by loseMode may have reached the device.
        EXPECT_THAT(place.positioner.TakeWrites(), IsEmpty());
        EXPECT_THAT(place.screen.messages, Contains(StartsWith("High cutoff could not be written")));
    }
}

// The device may have the value, whatever the parent says.
TEST_F(LostAnswer, OfAWriteIsNotReportedAsAWriteThatHasFailed)
{
    // A service error is a negative answer to the write, so it has failed for certain. The other
    // two leave open whether the value has arrived, and the message must leave it open too.
    const std::pair<std::string, const char*> cases[] = {
        {"ServiceError",       "Shut-off count limit could not be written"     },
        {"CommunicationError", "Shut-off count limit may not have been written"},
        {"ParentAborts",       "Shut-off count limit may not have been written"},
    };
    for (const auto& [fault, message] : cases)
    {
        SCOPED_TRACE(fault);
        CWorkplace place;
        place.GoOnline();
        EditLimit(place);
        place.parent.Inject(fault + " FmsWrite 1530", 1);
        place.Apply();
        place.Settle();
        EXPECT_THAT(place.screen.messages, Contains(StartsWith(message)));
    }
}

INSTANTIATE_TEST_SUITE_P(Steps, BusFault, ValuesIn(Steps), PrintToStringParamName());

// Each waits for the time-out of the shipped settings, so all do that together. The print, last, blocks.
using SilentBus = CLibraryTest;
TEST_F(SilentBus, IsToldAndOvercome)
{
    std::vector<std::pair<const Step*, const char*>> cases = {
        {&Steps[0], "NoBuild"}
    };
    // With the ten steps this makes eleven cases. The pointers stay valid, as Steps lives as long
    // as the program.
    for (const Step& step : Steps) cases.emplace_back(&step, "NoAnswer");
    std::vector<CWorkplace> places(cases.size());
    // Takes all places through one phase before the next begins. Running each case to its end
    // would add up eleven time-outs.
    const auto forEach = [&](auto action)
    {
        for (size_t i = 0; i < cases.size(); ++i)
        {
            SCOPED_TRACE(std::string(cases[i].second) + " " + cases[i].first->name);
            action(places[i], *cases[i].first, cases[i].second);
        }
    };
    forEach(Prepare);
    // Only begins, without settling in between, so that the time-outs run side by side.
    forEach([](CWorkplace& place, const Step& step, const char*) { step.begin(place); });
    forEach([](CWorkplace& place, const Step& step, const char*) { ExpectFailure(place, step, {Silent}); });
    forEach([](CWorkplace& place, const Step& step, const char*) { ExpectRecovery(place, step); });
}
}  // namespace
