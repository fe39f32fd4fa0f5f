/*
 * Plays an engineer's day on a simulated positioner: go online, edit, apply, run a procedure,
 * print, save, and open the project again. Each test starts actions on a CWorkplace, lets Settle
 * wait until their effects are through, and then compares two sides: what the user saw in the
 * screen, and what the device or its parent recorded. TakeWrites and TakeServices empty their
 * record, so each comparison covers what has happened since the last one. A workplace is local to
 * its test and is gone before the fixture waits for the DLL to become unloadable.
 */
#include "bench/frame/Documents.h"
#include "tests/system/Workplace.h"

using namespace testing;
using namespace Ids;

namespace
{
using WorkingDay = CLibraryTest;

// As a mode, this text reaches the device as the byte 01 of object 1105.1.
constexpr wchar_t OutOfService[] = L"1";
// The attribute that SetNodeAddress replaces, so a test can read back what it has set.
constexpr wchar_t NodeId[] = L"//ThisNode/@thisNode";
constexpr long English = 1033;
constexpr long German = 1031;

// Objects of the positioner.
constexpr Bench::Item NodeAddress = {334, 4};
// This object and the next are among those that an identity check reads, so a changed value makes
// the device a stranger.
constexpr Bench::Item DeviceType = {1011};
constexpr Bench::Item SoftwareRevision = {1042};
constexpr Bench::Item Temperature = {1135};

// Needs a positioner with its initial values and no writes yet. Leaves the control open and
// online, with a high cutoff of 95, which the first test expects to find again after it has
// reopened the project.
void Commission(CWorkplace& place)
{
    // A reference stays good, because OpenControl assigns a new Screen to the same member.
    const CWorkplace::Screen& screen = place.screen;
    place.GoOnline();
    EXPECT_EQ(screen.state, "Online");
    EXPECT_EQ(screen.identity, "accepted");
    EXPECT_EQ(screen.upload, "success");

    // Set before the page is shown, so the first read already finds it.
    place.positioner.SetNumber(Temperature, 47.25);
    place.ShowPage(
        {AOTB::TEMP, AOTB::FINAL_VALUE_CUTOFF_HI, DIAG::STICK_SLIP_COUNT, DIAG::SHUT_OFF_COUNT_THRESHOLD});
    place.Settle();
    // The map sorts by parameter id, so this order is not the one given to ShowPage.
    EXPECT_THAT(screen.values, ElementsAre(Pair(AOTB::FINAL_VALUE_CUTOFF_HI, "99.50"),
                                           Pair(AOTB::TEMP, "47.25"), Pair(DIAG::STICK_SLIP_COUNT, "3"),
                                           Pair(DIAG::SHUT_OFF_COUNT_THRESHOLD, "50000")));

    place.ChooseMode(OutOfService);
    place.Settle();
    EXPECT_EQ(place.Enter(AOTB::FINAL_VALUE_CUTOFF_HI, L"95"), "");
    EXPECT_EQ(place.Enter(DIAG::SHUT_OFF_COUNT_THRESHOLD, L"70000"), "");
    // Only the mode has reached the device. The two values entered above wait in the DTM for
    // Apply.
    EXPECT_THAT(place.positioner.TakeWrites(), ElementsAre("1105.1 01"));
    place.Apply();
    place.Settle();
    // 95 is 42BE0000 as a 32-bit float, and 70000 is 0x11170 as an integer. The order of the two
    // writes is left open.
    EXPECT_THAT(place.positioner.TakeWrites(), UnorderedElementsAre("1115 42BE0000", "1530 00011170"));
    EXPECT_EQ(screen.writtenValues, 2u);
    EXPECT_EQ(screen.values.at(AOTB::FINAL_VALUE_CUTOFF_HI), "95.00");

    place.StartProcedure(ClearStickSlipCount);
    place.Settle();
    // The default button is "ok", so OnMethodPage confirms this question at once and the count is
    // cleared.
    EXPECT_THAT(screen.pages, ElementsAre(StartsWith("OK sets the stick-slip count to 0.")));
    EXPECT_THAT(place.positioner.TakeWrites(), ElementsAre("1520 00000000"));
    // Nobody asked for this value again: the end of the procedure unlocks the screen and refreshes
    // the open page.
    EXPECT_EQ(screen.values.at(DIAG::STICK_SLIP_COUNT), "0");

    place.Print();
    EXPECT_EQ(place.GetPrinted("PD tag"), "FV-2107");
    EXPECT_EQ(place.GetPrinted("High cutoff"), "95.00");
    // Printing may read from the device but must not write to it.
    EXPECT_THAT(place.positioner.TakeWrites(), IsEmpty());
    EXPECT_THAT(screen.messages, IsEmpty());
}

TEST_F(WorkingDay, EndsInAProjectThatFindsTheDeviceAgain)
{
    CWorkplace place;
    Commission(place);
    EXPECT_FALSE(place.SetNodeAddress(L"40")) << "not while it is online";
    place.frame.Disconnect();

    EXPECT_TRUE(place.SetNodeAddress(L"40"));
    // Setting both makes sure that at least one of them is a change, whichever language came
    // first.
    for (const long language : {English, German})  // the process may speak either already
        EXPECT_TRUE(Ask(place.frame.GetDtm(), &IDtm::SetLanguage, language));
    // The control must still be open here, because OnUpdate drops every notification once m_dtm is
    // null.
    WaitUntil([&] { return place.screen.hasNewLanguage; });
    place.frame.Save();
    const std::string parameters = Text(place.GetParameters());
    // Closing drops the workplace's own reference to the DTM, without which the wait below could
    // not end.
    place.CloseControl();
    place.frame.Release();
    // With every object of the DLL gone, what Open finds next can only come from what the frame
    // has saved.
    WaitUntil(CanUnload);

    place.Open();
    EXPECT_THAT(Select(place.GetParameters(), NodeId), ElementsAre("40"));
    EXPECT_EQ(Text(place.GetParameters()), parameters);

    // The device still has its former address.
    place.Connect();
    // Opening asks for an identity check and an upload by itself. Nothing answers at address 40
    // yet, so the check is refused.
    place.OpenControl();
    place.Settle();
    EXPECT_EQ(place.screen.identity, "refused");
    EXPECT_THAT(place.screen.messages, Contains(HasSubstr("There is no connection")));

    place.positioner.SetNumber(NodeAddress, 40);
    // The connection is still set, so opening again is enough for a new check. It also clears the
    // messages, and those tested below belong to this attempt alone.
    place.OpenControl();
    place.Settle();
    place.Print();
    EXPECT_EQ(place.screen.upload, "success");
    EXPECT_EQ(place.GetPrinted("High cutoff"), "95.00");
    EXPECT_THAT(place.screen.messages, IsEmpty());
    EXPECT_THAT(place.positioner.TakeWrites(), IsEmpty());
}

TEST_F(WorkingDay, IsTheSameOnASlowBusAndBelowAnOldParent)
{
    CWorkplace place;
    // The faults must be in place before Commission, which makes the first connection.
    for (const char* const fault : {"SlowBus=5", "LateAnswer=300 FmsWrite", "OldParent"})
        place.parent.Inject(fault);
    Commission(place);
    // A fault that was never met would mean that the day had run on an ordinary bus and proved
    // nothing.
    EXPECT_THAT(place.parent.GetUnusedFaults(), IsEmpty());
}

// The project knows the right device, and the valve is changed behind its back.
TEST_F(WorkingDay, LeavesAnotherDeviceAlone)
{
    struct Case
    {
        // Part of the message that the user must see, and the only one.
        const char* dialog;
        Bench::Item item;
        double value;
    };
    const Case cases[] = {
        {"This is not the expected device.",         DeviceType,       0x0501    },
        {"The positioner has software revision 2.0", SoftwareRevision, 0x000200FF},
    };
    CWorkplace place;
    place.GoOnline();
    // The saved project now holds the identity of the right device, against which both cases are
    // checked.
    place.frame.Save();

    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.dialog);
        // Kept so that the end of the case can bring the right device back. Otherwise the next
        // case would start with two differences.
        const double right = place.positioner.GetNumber(c.item);
        place.CloseControl();
        place.Open();
        // Changed while the new DTM is not connected yet, so its first check already meets the
        // other device.
        place.positioner.SetNumber(c.item, c.value);
        place.Connect();
        place.OpenControl();
        place.Settle();
        EXPECT_EQ(place.screen.identity, "refused");
        EXPECT_THAT(place.screen.messages, ElementsAre(HasSubstr(c.dialog)));
        EXPECT_EQ(place.screen.state, "CommunicationSet");

        // Drops the services of the check itself, so that the list taken below holds just what the
        // user's actions have caused.
        place.parent.TakeServices();
        place.ShowPage({DIAG::SHUT_OFF_COUNT_THRESHOLD});
        place.Settle();
        EXPECT_THAT(place.screen.values, Each(Pair(_, "")));
        // The answer does not matter here. What counts is that neither the entry nor the actions
        // after it lead to any service on the bus.
        place.Enter(DIAG::SHUT_OFF_COUNT_THRESHOLD, L"70000");
        place.Apply();
        place.ChooseMode(OutOfService);
        place.Settle();
        place.StartProcedure(ClearStickSlipCount);
        place.Settle();
        EXPECT_THAT(place.parent.TakeServices(), IsEmpty());

        for (int print = 0; print < 2; ++print)  // each looks whether the right device is back
        {
            place.screen.messages.clear();
            place.Print();
            place.Settle();
            EXPECT_THAT(place.screen.messages, ElementsAre(HasSubstr(c.dialog)));
            // A check may leave out some of these, but a write or a read of any other object
            // fails. Each name can match only once, so a repeated service fails too.
            EXPECT_THAT(
                place.parent.TakeServices(),
                IsSubsetOf({"Connect", "SmIdentify", "FmsInitiate FB_VFD", "FmsRead 1010", "FmsRead 1011",
                            "FmsRead 1012", "FmsRead 1013", "FmsRead 1042", "FmsAbort", "Disconnect"}));
            EXPECT_EQ(place.screen.state, "CommunicationSet");
        }
        // Apply and StartProcedure have both locked the screen. The refusal must still end in a
        // notification that unlocks it, or the control would stay blocked.
        EXPECT_FALSE(place.screen.isLocked);
        EXPECT_THAT(place.screen.pages, IsEmpty());

        place.positioner.SetNumber(c.item, right);
        // No new connection is needed: opening the control asks for another check, and this one
        // finds the right device.
        place.OpenControl();
        place.Settle();
        EXPECT_EQ(place.screen.upload, "success");
        // Covers the whole case, including the time with the wrong device.
        EXPECT_THAT(place.positioner.TakeWrites(), IsEmpty());
    }
}

TEST_F(WorkingDay, PrintsTheValuesOfADeviceThatIsBack)
{
    // The first fault stops the connection, the second one a read within the identity check.
    for (const char* const fault : {"Refuse Connect", "CommunicationError FmsRead 1011"})
    {
        SCOPED_TRACE(fault);
        CWorkplace place;
        place.Create();
        place.Connect();
        // Asks the frame directly, as no control is open. The result goes to the screen because
        // GetPrinted searches there.
        const auto print = [&]
        {
            place.screen.printout = place.frame.GetDocumentation(Bench::OnlineParameterization);
            return place.GetPrinted("High cutoff");
        };
        // The fault strikes once, so the first printout meets it and the second finds the device
        // back.
        place.parent.Inject(fault, 1);
        EXPECT_NE(print(), "99.50");
        EXPECT_THAT(place.screen.messages, ElementsAre(HasSubstr("Device identity check")));
        EXPECT_EQ(print(), "99.50");
        // Messages are not cleared in between, so a size of 1 shows that the second printout added
        // none.
        EXPECT_THAT(place.screen.messages, SizeIs(1));
    }
}

// The project is the only record of the former one, and keeps its limits.
TEST_F(WorkingDay, SaysOnPaperThatStoredValuesMayBeThoseOfAFormerPositioner)
{
    constexpr Bench::Item DeviceId = {270};
    // The object behind SHUT_OFF_COUNT_THRESHOLD, which is printed as the shut-off count limit.
    constexpr Bench::Item ShutOffLimit = {1530};
    CWorkplace place;
    place.GoOnline();
    place.Print();
    const std::string limit = place.GetPrinted("Shut-off count limit");
    const std::string deviceId = place.GetPrinted("Device ID");
    EXPECT_THAT(Text(place.screen.printout), Not(HasSubstr("former positioner")));
    place.frame.Save();
    place.CloseControl();
    place.frame.Release();

    Bench::Octets id = place.positioner.Get(DeviceId);
    // One changed octet is enough to make it another positioner. Type and revision stay the same,
    // unlike in the test of another device above.
    ++id.front();
    place.positioner.Set(DeviceId, id);
    // Differs from the stored limit, so the printout shows which of the two it has used.
    place.positioner.SetNumber(ShutOffLimit, 777);
    place.Open();
    place.Connect();
    place.OpenControl();
    place.Settle();
    place.ShowPage({DIAG::TEMP_THRESHOLD_HI});
    place.Settle();
    place.Enter(DIAG::TEMP_THRESHOLD_HI, L"90");
    place.Apply();
    place.Settle();
    // Offline, the printout has to use stored values.
    place.frame.Disconnect();
    place.Print();
    // The paper now mixes two devices: the ID is the new one's, the limit still the former one's.
    // That is why it needs the remark tested last.
    EXPECT_NE(place.GetPrinted("Device ID"), deviceId);
    EXPECT_EQ(place.GetPrinted("Shut-off count limit"), limit);
    EXPECT_THAT(Text(place.screen.printout), HasSubstr("former positioner"));
}

std::vector<std::string> ReadChanges(CWorkplace& place)
{
    std::vector<std::string> changes;
    for (const Bench::Call& call : place.frame.GetCalls("OnAuditTrailEvent"))
    {
        // Settle sends audit events of its own as marks, and these must not count as changes.
        if (call.arguments[0].find("AuditTrailVariableEvent") == std::string::npos) continue;
        const Bench::AuditEvent change = Bench::ReadAuditEvent(call.arguments[0]);
        changes.push_back(change.name + ": from " + change.from + " to " + change.to);
    }
    return changes;
}

TEST_F(WorkingDay, AuditsAModeAlikeFromTicksAndFromAList)
{
    CWorkplace place;
    place.GoOnline();
    // The order matters: the second change starts from the 16 that the first one has written.
    for (const ParameterID field : {PID1::MODE_BITS_TARGET, PID1::MODE_BLK_TARGET})
    {
        place.ShowPage({field});
        place.Settle();
        EXPECT_EQ(place.Enter(field, L"8"), "");  // Auto as ticks, Man on the list
        place.Apply();
        place.Settle();
    }
    // The same entry 8 is written as 0x10 from the ticks and as 0x08 from the list. The audit
    // names the written values, so both fields can be compared in it.
    EXPECT_THAT(place.positioner.TakeWrites(), ElementsAre("1305.1 10", "1305.1 08"));
    EXPECT_THAT(ReadChanges(place),
                ElementsAre("PID 1: Target mode: from 8 to 16", "PID 1: Target mode: from 16 to 8"));
}

// One object holds many ticks, and each can turn the valve's direction.
TEST_F(WorkingDay, LeavesTheTicksThatAnotherToolHasChanged)
{
    constexpr Bench::Item Options = {1214};
    // The edit must survive both with and without a new read between entry and apply.
    for (const bool isRefreshed : {false, true})
    {
        SCOPED_TRACE(isRefreshed);
        CWorkplace place;
        place.GoOnline();
        place.ShowPage({AO::IO_OPTS});
        place.Settle();
        EXPECT_EQ(place.screen.values.at(AO::IO_OPTS), "514");  // 0x202

        EXPECT_EQ(place.Enter(AO::IO_OPTS, L"576"), "");  // 0x240
        // Comes after the entry, so the edit was made on a value that is now out of date.
        place.positioner.SetNumber(Options, 0x622);
        if (isRefreshed) place.ReadPage();
        place.Settle();
        place.Apply();
        place.Settle();
        // From 0x202 to 0x240 the user has cleared 0x002 and set 0x040. Applied to the other
        // tool's 0x622, this gives 0x620 and then 0x660, which is 1632. Writing the plain 0x240
        // would have undone the bits 0x420.
        EXPECT_EQ(place.positioner.GetNumber(Options), 0x660);
        EXPECT_EQ(place.screen.values.at(AO::IO_OPTS), "1632");
        // The audit must name the merged value, not the 576 that was entered.
        EXPECT_THAT(ReadChanges(place), Contains(EndsWith("to 1632")));
        EXPECT_THAT(place.screen.messages, IsEmpty());
    }
}

TEST_F(WorkingDay, AuditsNoEditThatAProcedureHasReplaced)
{
    CWorkplace place;
    place.GoOnline();
    // Never applied: the procedure sets the same object to 0 while this edit is waiting.
    EXPECT_EQ(place.Enter(DIAG::STICK_SLIP_COUNT, L"5"), "");
    place.StartProcedure(ClearStickSlipCount);
    place.Settle();
    EXPECT_EQ(place.Enter(DIAG::SHUT_OFF_COUNT_THRESHOLD, L"70000"), "");
    place.Apply();
    place.Settle();
    // The 0 comes from the procedure, the 70000 from Apply. A write of 5 to object 1520 would mean
    // that the old edit had survived.
    EXPECT_THAT(place.positioner.TakeWrites(), ElementsAre("1520 00000000", "1530 00011170"));
    EXPECT_THAT(ReadChanges(place), ElementsAre(StartsWith("SHUT_OFF_COUNT_THRESHOLD: ")));
}
}  // namespace
