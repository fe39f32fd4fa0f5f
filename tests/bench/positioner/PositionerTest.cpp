/*
 * Drives a simulated valve positioner through its numbered objects and checks what it answers. A
 * test builds a Bench::CPositioner, writes a number with SetNumber or raw octets with Write, lets
 * simulated time go by and reads the result back. Moves, mode changes and commands take effect as
 * time passes, so PassTime stands between cause and expectation. Fresh positioners keep the tests
 * apart; in the drive signal test the cases deliberately share one.
 */
#include "bench/positioner/Positioner.h"

#include <cmath>

#include <gtest/gtest.h>

namespace
{
using namespace std::chrono_literals;
using Bench::Item;
using Bench::Octets;

constexpr double OutOfService = 1;
// An Item is an object index with an optional sub-index: {1117, 2} addresses a part of 1117,
// {1133} names the object alone.
constexpr Item Position = {1117, 2};
constexpr Item CalibrationStatus = {1133};
constexpr Item Status = {1508};
constexpr double FunctionCheck = 0x100;

// Write takes octets, not numbers, so a value is first encoded as a big-endian IEEE float: 50
// becomes 42 48 00 00.
Octets Float(double value)
{
    return Bench::ValueType::Find("float").FromNumber(value);
}

TEST(Positioner, HoldsEveryObject)
{
    const Bench::CPositioner positioner;
    EXPECT_EQ(positioner.GetIndexes(1).size(), 23u + 65u) << "system and network management";
    EXPECT_EQ(positioner.GetIndexes(2).size(), 323u + 27u) << "parameters and views";
}

TEST(Positioner, EncodesEveryType)
{
    struct Case
    {
        unsigned element;
        Octets octets;
    };
    // Octets run from the most significant down. In the row for element 11, CB20 is 52000 ms, thus
    // 52 s of minute 0E; 6B packs weekday 3 into the top three bits and day 11 into the other
    // five. In the row for element 12, 01C51060 is 29692000 ms since midnight and 3C16 is day
    // 15382.
    const Case cases[] = {
        {2,  {0xF4}                                          }, // -12
        {4,  {0xF8, 0xA4, 0x32, 0xEB}                        }, // -123456789
        {7,  {0xB2, 0xD0, 0x5E, 0x00}                        }, // 3000000000
        {8,  {0x40, 0x50, 0x00, 0x00}                        }, // 3.25
        {11, {0xCB, 0x20, 0x0E, 0x08, 0x6B, 0x02, 0x1A}      }, // Wednesday 2026-02-11 08:14:52
        {12, {0x01, 0xC5, 0x10, 0x60, 0x3C, 0x16}            }, // the same, in days since 1984
        {13, {0x00, 0x70, 0xAB, 0xC0, 0x00, 0x01}            }, // a day and 2 hours, 3 minutes, 4 seconds
        {14, {0x80, 0x01}                                    }, // flags 0 and 15
        {15, {0x00, 0x00, 0x31, 0xB3, 0x8C, 0x43, 0x8C, 0x00}}, // since 1972, in 1/32 ms
    };
    Bench::CPositioner positioner;
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.element);
        EXPECT_EQ(positioner.Get({1008, c.element}), c.octets);
    }
    positioner.SetNumber({1008, 14}, 0x8001);
    EXPECT_EQ(positioner.GetNumber({1008, 14}), 0x8001);
    EXPECT_EQ(positioner.GetNumber({1008, 3}), -1234);
}

TEST(Positioner, FollowsItsSetPoint)
{
    Bench::CPositioner positioner;
    positioner.SetNumber({1208, 2}, 80);
    EXPECT_EQ(positioner.GetNumber(Position), 50) << "time stands still";
    // The move has to be under way but unfinished after 200 ms, so a model that jumps straight to
    // the set point fails here.
    positioner.PassTime(200ms);
    EXPECT_GT(positioner.GetNumber(Position), 50);
    EXPECT_LT(positioner.GetNumber(Position), 80);
    positioner.PassTime(5s);
    EXPECT_NEAR(positioner.GetNumber(Position), 80, 0.001);
    EXPECT_NEAR(positioner.GetNumber({1511, 2}), 80, 0.001) << "the diagnostics see it too";

    positioner.SetNumber({1208, 2}, 0.2);  // below the cutoff: shut tight
    positioner.PassTime(5s);
    EXPECT_LT(positioner.GetNumber(Position), 0);
}

TEST(Positioner, ChangesItsModes)
{
    Bench::CPositioner positioner;
    // A block's mode lies five objects after its index: sub-index 1 takes the wanted mode, 2 shows
    // the actual one. For block 1200 these are 1205.1 and 1205.2.
    const auto actual = [&](unsigned block) { return positioner.GetNumber({block + 5, 2}); };

    // Wanted and actual mode may differ: 0x30 is asked for, but without a cascade the block
    // settles at 0x10.
    positioner.SetNumber({1205, 1}, 0x30);  // nobody drives the cascade
    positioner.SetNumber({1105, 1}, OutOfService);
    positioner.PassTime(100ms);
    EXPECT_EQ(actual(1200), 0x10);
    EXPECT_EQ(actual(1100), OutOfService);
    EXPECT_EQ(positioner.GetNumber({1106}), 0x8000);

    positioner.SetNumber({1005, 1}, OutOfService);
    positioner.PassTime(100ms);
    EXPECT_EQ(actual(1200), OutOfService) << "no block works without the resource block";
}

TEST(Positioner, RunsItsCommands)
{
    struct Case
    {
        const char* name;
        double mode;
        BYTE command;
        double after1s;
        double after1min;
    };
    // A command that is accepted shows 0 while it runs and its own number once done, so span goes
    // from 0 to 1. When the block works, the refusal, 12 or 111, is there within the first second
    // and stays.
    const Case cases[] = {
        {"span",                                  OutOfService, 1,   0,   1  },
        {"zero",                                  OutOfService, 2,   0,   2  },
        {"zero while the block works",            0x10,         2,   12,  12 },
        {"automatic setup",                       OutOfService, 110, 0,   110},
        {"automatic setup while the block works", 0x10,         110, 111, 111},
        {"nothing",                               OutOfService, 0,   0,   0  },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        Bench::CPositioner positioner;
        positioner.SetNumber({1105, 1}, c.mode);
        // 255 is a marker: a 0 read later must have been put there by the device and cannot be
        // left over from the start.
        positioner.SetNumber(CalibrationStatus, 255);
        positioner.Write({1132, 1}, {c.command});
        positioner.PassTime(1s);
        EXPECT_EQ(positioner.GetNumber(CalibrationStatus), c.after1s);
        positioner.PassTime(1min);
        EXPECT_EQ(positioner.GetNumber(CalibrationStatus), c.after1min);
        positioner.Write({1132, 2}, {0, 0, 0, 0});
        EXPECT_EQ(positioner.GetNumber(CalibrationStatus), c.after1min) << "a value alone starts nothing";
    }
}

TEST(Positioner, GivesUpACalibration)
{
    Bench::CPositioner positioner;
    positioner.SetNumber({1105, 1}, OutOfService);
    // Ten seconds fall in the middle of the setup, which is still running after 1 s and finished
    // after a minute. That leaves room to break it off, first by the mode, then by command 0.
    positioner.Write({1132, 1}, {110});
    positioner.PassTime(10s);
    EXPECT_EQ(positioner.GetNumber(Status), FunctionCheck);
    positioner.SetNumber({1105, 1}, 0x10);
    positioner.PassTime(100ms);
    EXPECT_EQ(positioner.GetNumber(CalibrationStatus), 111) << "the block works again";
    EXPECT_EQ(positioner.GetNumber(Status), 0);

    positioner.SetNumber({1105, 1}, OutOfService);
    positioner.Write({1132, 1}, {110});
    positioner.PassTime(10s);
    positioner.Write({1132, 1}, {0});
    // An uninterrupted setup would show 110 after this minute; a 0 proves that it was dropped and
    // did not finish in the background.
    positioner.PassTime(1min);
    EXPECT_EQ(positioner.GetNumber(CalibrationStatus), 0) << "called off";

    // The block is still out of service here. The five seconds let the valve reach 0 before span
    // is asked for; the failed span then leaves 1148 at 20.
    positioner.SetNumber({1113, 2}, 0);
    positioner.PassTime(5s);
    positioner.Write({1132, 1}, {1});
    positioner.PassTime(2s);
    EXPECT_EQ(positioner.GetNumber(CalibrationStatus), 11) << "a shut valve is not at 100 %";
    EXPECT_EQ(positioner.GetNumber({1148}), 20);
}

TEST(Positioner, CarriesOutOrders)
{
    Bench::CPositioner positioner;
    // Reads back the object it has just written. The device replaces the order with a resting
    // value, 1 or 0, so the result differs from what was sent.
    const auto order = [&](unsigned object, BYTE value)
    {
        positioner.Write({object}, {value});
        positioner.PassTime(100ms);
        return positioner.GetNumber({object});
    };
    EXPECT_EQ(order(1016, 4), 1) << "restarted and running";
    EXPECT_EQ(order(1029, 2), 1);
    EXPECT_EQ(positioner.GetNumber({1028}), 2) << "the fault state is set";
    EXPECT_EQ(order(1030, 2), 1);
    EXPECT_EQ(positioner.GetNumber({1028}), 1) << "and cleared";
    EXPECT_EQ(order(1538, 255), 0);
    EXPECT_EQ(positioner.GetNumber({1534}), 0) << "the fastest move is forgotten";
}

TEST(Positioner, SimulatesItsReadBack)
{
    Bench::CPositioner positioner;
    positioner.SetNumber({1210, 2}, 30);
    // Two switches must agree: this one in the block and 1043 for the device. With only the first
    // set, 1216.2 keeps showing the real 50.
    positioner.SetNumber({1210, 5}, 2);
    positioner.PassTime(100ms);
    EXPECT_EQ(positioner.GetNumber({1216, 2}), 50) << "the device's switch is off";
    positioner.SetNumber({1043}, 1);
    positioner.PassTime(100ms);
    EXPECT_EQ(positioner.GetNumber({1216, 2}), 30);
}

TEST(Positioner, CountsWhereTheValveStands)
{
    Bench::CPositioner positioner;
    // The valve rests at 50 from the start, so this counter is cleared first; one second then adds
    // 10, a count for every 100 ms.
    positioner.SetNumber({1533, 9}, 0);
    positioner.PassTime(1s);
    EXPECT_EQ(positioner.GetNumber({1533, 9}), 10) << "50 to 55 %";
}

TEST(Positioner, TakesADriveSignal)
{
    struct Case  // one after the other
    {
        const char* name;
        double signal;
        double shown;
        double positionAfter1s;
        double status;
    };
    // Each row starts where the one before ended, so their order matters. The rows fit a speed of
    // signal minus 50 in percent per second: 100 moves the valve from 50 to 100, 40 takes it from
    // 100 to 90. With -1000 the signal ends, and the function check goes although the block stays
    // out of service.
    const Case cases[] = {
        {"opens",                 100,   100, 100, FunctionCheck},
        {"stands still",          50,    50,  100, FunctionCheck},
        {"shuts slowly",          40,    40,  90,  FunctionCheck},
        {"back to the set point", -1000, 50,  50,  0            },
    };
    Bench::CPositioner positioner;
    positioner.SetNumber({1105, 1}, OutOfService);
    positioner.PassTime(100ms);
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        positioner.Write({1137}, Float(c.signal));
        EXPECT_EQ(positioner.GetNumber({1137}), c.shown);
        positioner.PassTime(1s);
        EXPECT_NEAR(positioner.GetNumber(Position), c.positionAfter1s, 0.001);
        EXPECT_EQ(positioner.GetNumber(Status), c.status);
    }
    EXPECT_NEAR(positioner.GetNumber({1534}), 50, 0.001) << "the fastest move";
}

TEST(Positioner, RefusesAnglesThatLeaveNoStroke)
{
    constexpr unsigned Open = 1148;
    constexpr unsigned Shut = 1149;
    struct Case
    {
        const char* name;
        unsigned object;
        double angle;
        bool isTaken;
    };
    // The stroke is open minus shut and must be at least 10. With open at 20, shut at 10 just
    // fits, while 10.1 leaves 9.9. NAN needs a row of its own because it compares false with any
    // limit.
    const Case cases[] = {
        {"a little more open", Open, 20.3, true },
        {"the least stroke",   Shut, 10,   true },
        {"less than that",     Shut, 10.1, false},
        {"open below shut",    Open, -23,  false},
        {"no number",          Open, NAN,  false},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        Bench::CPositioner positioner;
        const Octets before = positioner.Get({c.object});
        const Octets angle = Float(c.angle);
        if (c.isTaken)
            positioner.Write({c.object}, angle);
        else
            EXPECT_THROW(positioner.Write({c.object}, angle), Bench::CFmsError);
        EXPECT_EQ(positioner.Get({c.object}), c.isTaken ? angle : before);
    }
}

TEST(Positioner, KeepsWhatTheBusHasWritten)
{
    Bench::CPositioner positioner;
    positioner.Write({1113, 2}, Float(50));
    positioner.SetNumber({1137}, 0);
    EXPECT_THROW(positioner.Write({1148}, Float(-1000)), Bench::CFmsError);

    // Only Write is recorded, not SetNumber, and a refused write is listed too. Taking the list
    // empties it.
    EXPECT_EQ(positioner.TakeWrites(), (std::vector<std::string>{"1113.2 42480000", "1148 C47A0000"}));
    EXPECT_TRUE(positioner.TakeWrites().empty());
}

TEST(Positioner, LivesByARunningClock)
{
    Bench::CPositioner::Clock::time_point now;
    // The clock reads now by reference, so now must outlive the positioner, and adding to it is
    // what lets time pass.
    Bench::CPositioner positioner([&] { return now; });
    positioner.RunClock(1000);
    positioner.SetNumber({1208, 2}, 80);
    now += std::chrono::seconds(1);
    // The second before this call still counts: the valve reaches 80 although nothing was read
    // meanwhile. The new set point, 20, then waits until the clock runs again.
    positioner.RunClock(0);
    positioner.SetNumber({1208, 2}, 20);
    now += std::chrono::seconds(1);  // a running clock would move the valve
    EXPECT_NEAR(positioner.GetNumber(Position), 80, 0.1);

    positioner.RunClock(1e9);
    now += std::chrono::seconds(1);
    EXPECT_NEAR(positioner.GetNumber(Position), 20, 0.1) << "two months take no time";
}
}  // namespace
