// A block's target mode: which ticks are one, and what the audit trail tells of it.

#include <array>
#include <atomic>

#include "framework/foundation/LanguageSupport.h"
#include "tests/framework/core/OnlineTest.h"

using namespace Ids;
using namespace testing;

namespace
{
// The blocks differ in the highest byte, so a block's number plus the offset of a parameter gives
// its id.
constexpr ParameterID Blocks[] = {0x01000000, 0x02000000, 0x03000000, 0x04000000, 0x05000000, 0x06000000};
constexpr ParameterID TargetBits = AnyBlock<0>::MODE_BITS_TARGET;

class TargetMode : public COnlineTest
{
protected:
    // Returns the error text; an empty one means that the value was taken.
    _bstr_t Enter(ParameterID id, const _bstr_t& text)
    {
        return Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, long(UIModeOnline), long(id),
                     text);
    }
    // The ticks are passed as a decimal number: 0x88 becomes "136".
    _bstr_t Tick(ParameterID id, BYTE modes) { return Enter(id, std::to_string(modes).c_str()); }

    // As the box in the header does it.
    void Choose(const wchar_t* mode)
    {
        EXPECT_FALSE(Enter(DIAG::MODE_BLK_TARGET, mode).length());
        // Queued right after it is entered, so this mode doesn't wait for Apply.
        EXPECT_TRUE(Ask(frame.GetDtm(), &IParameterAccess::QueueParameterWrite, long(UIModeOnline),
                        _bstr_t(OnlineControlProgId), long(DIAG::MODE_BLK_TARGET), VARIANT_FALSE));
    }

    std::vector<std::string> ApplyAndReadAuditTrail()
    {
        EXPECT_TRUE(Request(Type::Apply));
        // The trail is read only after the apply has finished, or its events could still be
        // missing.
        WaitForUpdate(UINotifyApplyFinished);
        return ReadAuditTrail();
    }
};
}  // namespace

TEST_F(TargetMode, TicksAreOneModeThatTheBlockOffers)
{
    EXPECT_FALSE(Tick(PID1::MODE_BITS_TARGET, 0x0C).length()) << "the list of modes is not known yet";
    // Takes the tick back, so that the cases below start from the values of the device.
    Request(Type::Cancel);
    GoOnline();

    // No mode, two modes and all eight bits are refused in each block, and with the same text.
    for (const ParameterID block : Blocks)
        for (const BYTE modes : {0x00, 0x88, 0xFF})
            EXPECT_EQ(Text(Tick(block + TargetBits, modes)), Text(GetLanguageText(L"target_mode_not_one")))
                << std::hex << block << " " << int{modes};
    // Whether a combination counts as one mode depends on the block: 0x0C is taken by AO and
    // refused by RB. The permitted and normal fields may hold several, so 0x88 is fine there.
    const struct
    {
        const char* name;
        ParameterID id;
        BYTE modes;
        bool isTaken;
    } cases[] = {
        {"OOS",                               AOTB::MODE_BITS_TARGET,    0x80, true },
        {"Cas alone, which no list has",      AOTB::MODE_BITS_TARGET,    0x04, true },
        {"Cas and Auto",                      AO::MODE_BITS_TARGET,      0x0C, true },
        {"Cas and Auto where nothing has it", RB::MODE_BITS_TARGET,      0x0C, false},
        {"ROut and Auto",                     PID1::MODE_BITS_TARGET,    0x09, true },
        {"Cas and Man",                       PID1::MODE_BITS_TARGET,    0x14, false},
        {"several that are only permitted",   PID2::MODE_BITS_PERMITTED, 0x88, true },
        {"several that are only normal",      PID2::MODE_BITS_NORMAL,    0x88, true },
    };
    for (const auto& c : cases) EXPECT_EQ(!Tick(c.id, c.modes).length(), c.isTaken) << c.name;

    // Permitting nothing but Man, though not applied yet, already counts for the target.
    constexpr BYTE Man = 0x10;
    EXPECT_FALSE(Tick(AOTB::MODE_BITS_PERMITTED, Man).length());
    EXPECT_TRUE(Tick(AOTB::MODE_BITS_TARGET, 0x88).length()) << "nothing on the list is permitted";
}

TEST_F(TargetMode, WhatTheDeviceHasIsNoError)
{
    constexpr Bench::Item Target = {1105, 1};
    // 0x11 is 00010001; reversed it is 10001000, the ticks 0x88 or 136. These are two modes, which
    // a user could not enter.
    positioner.SetNumber(Target, 0x11);  // on the bus the lowest bit comes first
    GoOnline();
    EXPECT_FALSE(Tick(AOTB::MODE_BITS_TARGET, 0x80).length());
    // Going back to the device's own value is allowed although it is not one mode, and it leaves
    // no parameter modified.
    EXPECT_FALSE(Tick(AOTB::MODE_BITS_TARGET, 0x88).length());
    EXPECT_THAT(core->GetDeviceModel().GetParameters().Get(OnlineDataSet)->GetModifiedParameterIds(),
                IsEmpty());
    const std::string list =
        "<ListOfControls><Control tag=\"" + std::to_string(AOTB::MODE_BITS_TARGET) + "\"/></ListOfControls>";
    const _bstr_t description =
        Fetch(frame.GetDtm(), &IParameterAccess::GetControlsData, long(UIModeOnline), _bstr_t(list.c_str()));
    EXPECT_THAT(Text(description), AllOf(HasSubstr("value=\"136\""), Not(HasSubstr("semanticError"))));
}

// Events of the audit trail.
constexpr char Off[] = "Diagnostics: Target mode 16 > 1";
// The events give the device's numbers: 16 is the tick 0x08 in reverse, and 1 is the tick 0x80.
constexpr char On[] = "Diagnostics: Target mode 1 > 16";

TEST_F(TargetMode, IsAuditedOnce)
{
    GoOnline();
    // The first two cases end with 16 chosen, where the next one's events begin. The third ends
    // with 1, so it has to stay last.
    const struct
    {
        const char* name;
        bool isFirstRefused;  // by the device
        BYTE ticked;          // on the block's page, and not applied
        std::vector<const wchar_t*> chosen;
        std::vector<std::string> events;
    } cases[] = {
        {"there and back during a read", false, 0,    {L"1", L"16"}, {Off, On}},
        {"the first is refused",         true,  0,    {L"1", L"16"}, {Off, On}},
        {"an edit on the page",          false, 0x80, {L"1"},        {Off}    },
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.name);
        // The error strikes once: the first write is refused and the second goes through. The
        // trail must hold both changes all the same.
        if (c.isFirstRefused) parent.Inject("ServiceError FmsWrite 1505", 1);
        // Drops the events of the case before, which would otherwise be counted again.
        frame.TakeCalls();
        WhileWorkerWaits(
            [&]
            {
                // Zero means no edit: the && then skips Tick, which would refuse zero as no mode.
                EXPECT_FALSE(c.ticked && Tick(DIAG::MODE_BITS_TARGET, c.ticked).length());
                // With the worker held, all choices are queued before the first is written.
                for (const wchar_t* const mode : c.chosen) Choose(mode);
            });
        EXPECT_EQ(ApplyAndReadAuditTrail(), c.events);
    }
}

// The ticks hold it with its bits in reverse.
TEST_F(TargetMode, IsAuditedAsTheDeviceHasItWhicheverFieldItWasEnteredIn)
{
    GoOnline();
    // Examples of the reversal: 128 (10000000) becomes 1, 8 (00001000) becomes 16, and 152
    // (10011000) becomes 25 (00011001). MODE_BLK_TARGET holds the device's own order, so its 8
    // stays 8.
    const struct
    {
        ParameterID id;
        const wchar_t* number;
        const char* event;
    } cases[] = {
        {AOTB::MODE_BITS_TARGET,  L"128", "AO transducer: Target mode 16 > 1"      },
        {DIAG::MODE_BITS_TARGET,  L"128", Off                                      },
        {RB::MODE_BITS_TARGET,    L"128", "Resource: Target mode 16 > 1"           },
        {PID1::MODE_BITS_TARGET,  L"8",   "PID 1: Target mode 8 > 16"              },
        {PID2::MODE_BITS_TARGET,  L"8",   "PID 2: Target mode 8 > 16"              },
        {AO::MODE_BITS_TARGET,    L"16",  "Analog output: Target mode 16 > 8"      },
        {AO::MODE_BLK_TARGET,     L"8",   "Analog output: Target mode 16 > 8"      },
        {AO::MODE_BITS_NORMAL,    L"16",  "Analog output: Normal mode 16 > 8"      },
        {AO::MODE_BITS_PERMITTED, L"152", "Analog output: Permitted modes 121 > 25"},
    };
    for (const auto& [id, number, event] : cases)
    {
        frame.TakeCalls();
        EXPECT_FALSE(Enter(id, number).length());
        EXPECT_THAT(ApplyAndReadAuditTrail(), ElementsAre(event));
    }

    frame.TakeCalls();
    // The tick 0x08 means 16, so the trail shows 1 > 16; the device refuses the write, and 16 > 1
    // follows.
    parent.Inject("ServiceError FmsWrite 1505", 1);
    EXPECT_FALSE(Tick(DIAG::MODE_BITS_TARGET, 0x08).length());
    EXPECT_THAT(ApplyAndReadAuditTrail(), ElementsAre(On, Off)) << "and taken back";
}

// The blocks' overview has the same mode, and there it waits for Apply.
TEST_F(TargetMode, IsAuditedOnceAlsoWhenAnotherIsEnteredDuringItsWrite)
{
    GoOnline();
    frame.TakeCalls();
    parent.HoldAt("FmsWrite 1505");
    Choose(L"1");
    // The second mode must be entered while the first is being written, so the test waits until
    // the write is really held.
    WaitUntil([&] { return parent.IsHolding(); });
    // Entered but not queued, so it reaches the device with the Apply below, after the held write
    // has gone on.
    EXPECT_FALSE(Enter(DIAG::MODE_BLK_TARGET, L"16").length());
    parent.Resume();
    EXPECT_THAT(ApplyAndReadAuditTrail(), ElementsAre(Off, On));
}

// Another view may close at any moment, and the mode waits for no apply.
TEST_F(TargetMode, IsWrittenAsConfirmedWhateverIsCancelledMeanwhile)
{
    GoOnline();
    // Atomic, because three other threads read it while this one sets it.
    std::atomic isOver = false;
    const auto cancel = [&]
    {
        // Reverts the working copy without a pause, so that some reverts fall between confirming a
        // mode and writing it.
        IVirtualMemory& online = *core->GetDeviceModel().GetParameters().Get(OnlineDataSet);
        while (!isOver) online.GetBufferAdministration()->RevertWorkingCopy();
    };
    std::array<Threading::CThreadHandle, 3> others;
    for (Threading::CThreadHandle& other : others) Threading::BeginThread(other, cancel);

    std::vector<std::string> writes;
    // Taking empties the record, so the writes that end the wait are kept for the comparison.
    const auto takeWrites = [&] { return !(writes = positioner.TakeWrites()).empty(); };
    for (int i = 0; i < 20 && !HasFailure(); ++i)
    {
        // Even rounds choose 1 and odd ones 16, so each asks for a change and must give exactly
        // one write.
        const bool isAuto = i % 2;
        EXPECT_TRUE(Request(Type::ConfirmMode, isAuto ? L"16" : L"1"));
        WaitUntil(takeWrites);
        EXPECT_THAT(writes, ElementsAre(isAuto ? "1105.1 10" : "1105.1 01"));
    }
    // Without this the threads would never end. They use variables of this test by reference, so
    // it must not return before all of them have finished.
    isOver = true;
    for (Threading::CThreadHandle& other : others) WaitForHandleWithMessagePump(other.GetHandle(), INFINITE);
}
