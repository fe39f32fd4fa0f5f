/*
 * Checks the table that tells which command reads or writes which parameter. The first two tests
 * create the commands for "FB_VFD" and look at their totals and numbers, and then at the command
 * chosen for selected parameters. The last one lets the initialiser fail part of the way and
 * checks that the commands registered before stay usable. A serving command joins a command with
 * the ids it serves, and one id can be served by several.
 */
#include <map>
#include <set>
#include <stdexcept>

#include <gtest/gtest.h>

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/commands/CommandSelector.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DtmSpecific/commands/CommandTable.h"
#include "DtmSpecific/commands/FFCommandInitializer.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/RecordingServices.h"

namespace
{
TEST(CommandTable, HasAllCommandsOfTheDevice)
{
    // Index 0 stands for reading and 1 for writing; the bool below serves as the index.
    size_t registrations[2] = {};
    size_t items[2] = {};
    std::set<ParameterID> servedIds[2];
    std::set<DWORD> numbers;
    std::set<WORD> objects;
    const std::vector<CServingCommand> commands = CreateCommands(L"FB_VFD");
    for (const CServingCommand& each : commands)
    {
        const bool writes = each.command.GetAccess() == CommandAccess::Write;
        registrations[writes] += each.servedIds.size();
        // Counted by the direction of the items and not by the access of the command, so both sums
        // run over all commands.
        items[0] += each.command.GetTransaction(0)->GetReadItemCount();
        items[1] += each.command.GetTransaction(0)->GetWriteItemCount();
        servedIds[writes].insert(each.servedIds.begin(), each.servedIds.end());
        // insert reports false for a number already present, so two commands with one number are
        // noticed here and not just as a wrong total.
        EXPECT_TRUE(numbers.insert(each.command.GetCommandId()).second) << each.command.GetCommandId();
        objects.insert(each.command.GetObjectIndex());
    }
    const auto writes = std::ranges::count(
        commands, CommandAccess::Write, [](const CServingCommand& each) { return each.command.GetAccess(); });
    EXPECT_EQ(writes, 493);
    EXPECT_EQ(commands.size() - writes, 734u);
    EXPECT_EQ(items[0], 1117u);
    EXPECT_EQ(items[1], 799u);
    // Registrations count an id once per command that serves it, the set counts it once. The 1246
    // read registrations for 838 ids mean that some ids have more than one reading command.
    EXPECT_EQ(registrations[0], 1246u);
    EXPECT_EQ(servedIds[0].size(), 838u);
    EXPECT_EQ(registrations[1], 516u);
    EXPECT_EQ(servedIds[1].size(), 510u);
    EXPECT_EQ(objects.size(), 323u);

    // Closes the gap so that the rest can be checked by position. If 212 were in use already, the
    // size would stay at 1227 and the next check would fail.
    numbers.insert(212);  // the only gap
    EXPECT_EQ(numbers.size(), 1228u);
    // The set is sorted and its numbers are distinct and not negative, so 1226 at position 1226
    // proves that 0 to 1226 are all there. With 1228 numbers, one is left over: 1601.
    EXPECT_EQ(*std::next(numbers.begin(), 1226), 1226u);
    EXPECT_EQ(*numbers.rbegin(), 1601u);
}

// "788: object 1208.0, 2 items"
std::string Describe(const CFFCommand* command)
{
    // Lets the table below state "none" for a parameter without a command in that direction.
    if (!command) return "none";
    return std::to_string(command->GetCommandId()) + ": object " + std::to_string(command->GetObjectIndex()) +
           "." + std::to_string(command->GetSubIndex()) + ", " + std::to_string(command->GetItems().size()) +
           " items";
}

TEST(CommandTable, ServesEachParameterAsTheDeviceWantsIt)
{
    struct Case
    {
        const char* name;
        ParameterID id;
        const char* read;
        const char* write;
    };
    // Reading and writing often differ in scope. 0x0518C00F is read with the whole object 1208.0,
    // two items, but written alone through 1208.2; the whole record 0x0518C000 is written with
    // both items at once.
    const Case cases[] = {
        {"a simple parameter",                  0x01102000, "2: object 1102.0, 1 items",    "3: object 1102.0, 1 items"   },
        {"one that is only read",               0x01101000, "1: object 1101.0, 1 items",    "none"                        },
        {"the whole block header",              0x03000000, "373: object 1000.0, 13 items", "none"                        },
        {"its tag",                             0x03000001, "373: object 1000.0, 13 items", "1167: object 1000.1, 1 items"},
        {"another member of it",                0x03000002, "373: object 1000.0, 13 items", "none"                        },
        {"a member of a record",                0x0518C00F, "788: object 1208.0, 2 items",  "792: object 1208.2, 1 items" },
        {"the whole record",                    0x0518C000, "788: object 1208.0, 2 items",  "789: object 1208.0, 2 items" },
        {"a member that is only read",          0x0418B00F, "519: object 1307.0, 2 items",  "none"                        },
        {"the last of many members",            0x01132027, "124: object 1150.0, 16 items",
         "156: object 1150.16, 1 items"                                                                                   },
        {"the mode of a block",                 0x0110506F, "8: object 1105.0, 4 items",    "10: object 1105.1, 1 items"  },
        {"the mode as bits",                    0x01105073, "1190: object 1105.0, 4 items", "1192: object 1105.1, 1 items"},
        {"the mode with other choices",         0x01105077, "1226: object 1105.0, 4 items",
         "1164: object 1105.1, 1 items"                                                                                   },
        {"a mode whose bits come first",        0x05105000, "1172: object 1205.0, 4 items",
         "1173: object 1205.0, 4 items"                                                                                   },
        {"an element of an array",              0x02149006, "293: object 1532.0, 1 items",  "294: object 1532.0, 1 items" },
        {"the template of an array",            0x02149001, "none",                         "none"                        },
        {"a member that takes the other along", 0x0210D00E, "215: object 1510.0, 2 items",
         "216: object 1510.0, 2 items"                                                                                    },
        {"the drive signal",                    0x01125000, "101: object 1137.0, 1 items",  "1161: object 1137.0, 1 items"},
        {"the final value",                     0x0110D00F, "36: object 1113.0, 2 items",   "1162: object 1113.2, 1 items"},
        {"a flag among others",                 0x021CD000, "371: object 1562.0, 8 items",  "372: object 1562.0, 8 items" },
        {"all these flags at once",             0x02167000, "1159: object 1562.0, 1 items",
         "1160: object 1562.0, 1 items"                                                                                   },
        {"the device status",                   0x07000004, "1601: object 1508.0, 1 items", "none"                        },
        {"the second PID block",                0x0618C00F, "916: object 1408.0, 2 items",  "920: object 1408.2, 1 items" },
        {"its mode as bits",                    0x06105073, "1217: object 1405.0, 4 items", "1219: object 1405.1, 1 items"},
        {"its tag",                             0x06000001, "894: object 1400.0, 13 items", "1170: object 1400.1, 1 items"},
    };

    // The pointers lead into the vector below, which must not grow or be reordered while they are
    // in use.
    std::map<ParameterID, const CFFCommand*> reading, writing;
    const std::vector<CServingCommand> commands = CreateCommands(L"FB_VFD");
    for (const CServingCommand& each : commands)
        for (const ParameterID id : each.servedIds)
            (each.command.GetAccess() == CommandAccess::Read ? reading : writing).emplace(id, &each.command);

    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        // Indexing a map with an unknown id inserts a null pointer, which Describe turns into
        // "none".
        EXPECT_EQ(Describe(reading[c.id]), c.read);
        EXPECT_EQ(Describe(writing[c.id]), c.write);
    }
}

TEST(CommandTable, KeepsWhatCameBeforeAFailure)
{
    struct CFailingServices : CRecordingServices
    {
        INameLookup* GetNameLookup() const override
        {
            // The first ten calls succeed, and the eleventh and those after it throw. The member
            // function is const, so the counter has to be mutable.
            if (++calls > 10) throw std::runtime_error("no more names");
            return CRecordingServices::GetNameLookup();
        }
        mutable int calls = 0;
    } services;
    CParameters parameters;
    CCommandAssembler assembler(services, parameters);
    CCommandSelector selector(services);
    CProcessLog::Get().Take();

    // Has to deal with the exception itself; one that got out would fail the test before the
    // checks.
    CFFCommandInitializerCustom(assembler, selector, L"FB_VFD").Initialize();
    // Command 5 and the write command for 0x01103000 come before the failure and have to remain,
    // while command 100 would come after it and must not exist.
    EXPECT_NE(assembler.GetCommand(5), nullptr);
    EXPECT_TRUE(selector.HasWriteCommand(0x01103000));
    EXPECT_EQ(assembler.GetCommand(100), nullptr);
    const std::string log = CProcessLog::Get().Take();
    EXPECT_NE(log.find("no more names"), log.npos);
    // The same position from both ends means a single entry. The check before is needed, since
    // both searches give npos for a log without the text. Later lookups would throw as well, so a
    // second entry would show that the work had gone on.
    EXPECT_EQ(log.find("no more names"), log.rfind("no more names")) << "once";
}
}  // namespace
