#include <atomic>
#include <thread>

#include <gtest/gtest.h>

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "tests/support/Text.h"
#include "tests/support/RecordingServices.h"

namespace
{
class CommandData : public testing::Test
{
protected:
    CommandData()
    {
        m_parameters.Register(&m_store, OnlineDataSet);
        m_parameters.Select(OnlineDataSet);
    }

    void Create(ParameterID id, const ParameterData& data)
    {
        CParameterFactory(&m_store, nullptr).CreateParameter(id, data);
    }

    std::string GetStored(ParameterID id) const
    {
        CBinaryBuffer octets;
        octets.Assign(m_store.GetPrimitiveParameter(id)->GetRawValue());
        return Text(octets.ToHexString());
    }
    void Store(ParameterID id, const char* octets)
    {
        CBinaryBuffer buffer;
        buffer.FromHexString(octets, false);
        m_store.WriteValue(id, buffer.GetOctets());
    }

    // Carries the same in both directions.
    CCommandIdentifier AddCommand(const std::vector<CTransactionItem>& items)
    {
        CFFCommand command(++m_lastCommand, L"FB_VFD", 1000, CommandAccess::Read);
        command.GetTransaction(0)->GetReadItems() = items;
        command.GetTransaction(0)->GetWriteItems() = items;
        m_assembler.AddCommand(command);
        return command.GetIdentifier();
    }

    CRecordingServices m_services;
    CVirtualMemory m_store{nullptr, nullptr, L"OnlineParameters", true};
    CParameters m_parameters;
    CCommandAssembler m_assembler{m_services, m_parameters};
    DWORD m_lastCommand = 0;
};

// What the user types, the octets on the bus, and what the user reads when they come back.
TEST_F(CommandData, HasTheOctetOrderOfTheDevice)
{
    constexpr CPossibleEnumValue Choices[] = {{0x12}, {0x1234}, {0x123456}, {0x12345678}};
    struct Case
    {
        const char* name;
        ParameterData data;
        const char* text;
        const char* octets;
    };
    const Case cases[] = {
        {"unsigned, 8 bits",  {.type = EUInt8},                    "18",                      "12"              },
        {"unsigned, 16 bits", {.type = EUInt16},                   "4660",                    "1234"            },
        {"unsigned, 24 bits", {.type = EUInt24},                   "1193046",                 "123456"          },
        {"unsigned, 32 bits", {.type = EUInt32},                   "305419896",               "12345678"        },
        {"signed, 8 bits",    {.type = EInt8},                     "-2",                      "FE"              },
        {"signed, 16 bits",   {.type = EInt16},                    "-2",                      "FFFE"            },
        {"signed, 24 bits",   {.type = EInt24},                    "-2",                      "FFFFFE"          },
        {"signed, 32 bits",   {.type = EInt32},                    "-2",                      "FFFFFFFE"        },
        {"float",             {.type = EFloat},                    "1.50",                    "3FC00000"        },
        {"double",            {.type = EDouble},                   "1.50",                    "3FF8000000000000"},
        {"choice, 8 bits",    {.type = EEnum8},                    "18",                      "12"              },
        {"choice, 16 bits",   {.type = EEnum16},                   "4660",                    "1234"            },
        {"choice, 24 bits",   {.type = EEnum24},                   "1193046",                 "123456"          },
        {"choice, 32 bits",   {.type = EEnum32},                   "305419896",               "12345678"        },
        {"flags, 8 bits",     {.type = EBitEnum8},                 "18",                      "48"              },
        {"flags, 16 bits",    {.type = EBitEnum16},                "4660",                    "2C48"            },
        {"flags, 24 bits",    {.type = EBitEnum24},                "1193046",                 "6A2C48"          },
        {"flags, 32 bits",    {.type = EBitEnum32},                "305419896",               "1E6A2C48"        },
        {"bit string",        {.type = EBitString, .length = 16},  "0x1234",                  "2C48"            },
        {"packed ASCII",      {.type = EPackedAscii, .length = 4}, "ABCD",                    "0420C4"          },
        {"ASCII",             {.type = EAscii, .length = 4},       "Ab",                      "41620000"        },
        {"visible string",    {.type = EFFVisible, .length = 4},   "Ab ",                     "41622000"        },
        {"octet string",      {.type = EOctetString, .length = 3}, "01AB02",                  "01AB02"          },
        {"time of day",       {.type = ETime, .displayMode = 2},   "3Days-00:00:01.500",      "000005DC0003"    },
        {"time value",        {.type = EFFTimeValue},              "1972-01-02 00:00:00.000", "00000000A4CB8000"},
        {"date and time",     {.type = EFFDateAndTime},            "08-02-29 12:30:15",       "3A981E0C1D0208"  },
        {"duration",          {.type = EFFDuration},               "1:00:00:01",              "000003E80001"    },
        {"truth value",       {.type = EBoolean},                  "255",                     "FF"              },
    };
    ParameterID id = 0x01101000;
    for (Case c : cases)
    {
        SCOPED_TRACE(c.name);
        c.data.choices = Choices;
        Create(++id, c.data);
        const CCommandIdentifier command = AddCommand({{id}});
        CPrimitiveParameter& parameter = *m_store.GetPrimitiveParameter(id);

        _bstr_t error;
        EXPECT_TRUE(parameter.SetFromEngineeringValue(c.text, error)) << Text(error);
        EXPECT_EQ(Text(m_assembler.AssembleRequest(command)), c.octets);

        const std::string text = Text(parameter.GetEngineeringValue());
        m_store.WriteValue(id, std::vector<BYTE>(parameter.GetRawSize()));
        m_assembler.AnalyseHexStringByteArray(c.octets, command);
        EXPECT_EQ(Text(parameter.GetEngineeringValue()), text);
    }
}

TEST_F(CommandData, FollowsTheItems)
{
    // Four flags, a number and two small numbers that share octets.
    for (ParameterID id = 1; id <= 4; ++id) Create(id, {.type = EEnum8});
    Create(5, {.type = EUInt16});
    Create(6, {.type = EUInt8});
    Create(7, {.type = EUInt16});

    struct Case
    {
        const char* name;
        std::vector<CTransactionItem> items;
        const char* data;
        std::vector<const char*> stored;
    };
    const Case cases[] = {
        {"flags share an octet",
         {{1, 0x01}, {2, 0x02}, {3, 0x40}, {4, 0x80}},
         "81",                                                                                                          {"01", "00", "00", "01"}},
        {"flags in the first of four octets", {{1, 0x01000000}, {2, 0x80000000}},                           "80000000", {"00", "01"}            },
        {"the same bit twice",                {{1, 0x01}, {2, 0x01}},                                       "0001",     {"00", "01"}            },
        {"more octets than before",           {{1, 0x01}, {2, 0x0200}},                                     "010200",   {"01", "01"}            },
        {"whole octets between",              {{1, 0x01}, {5}, {2, 0x01}},                                  "01123401", {"01", "01"}            },
        {"wider fields",                      {{7, 0xFFF0}, {6, 0x000F}},                                   "ABCD",     {}                      },
        {"more octets than bits",             {{1, 0x01, 4}, {2, 0x0100}},                                  "00000100", {"00", "01"}            },
        {"a constant between",
         {{1, 0x01}, {.kind = CTransactionItem::Constant, .constant = 0xAB}, {2, 0x02}},
         "01AB02",                                                                                                      {"01", "01"}            },
        {"an element",                        {{.parameterId = 1, .kind = CTransactionItem::Element}, {2}}, "0100",     {"01", "00"}            },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        const CCommandIdentifier command = AddCommand(c.items);
        m_assembler.AnalyseHexStringByteArray(c.data, command);
        for (size_t i = 0; i < c.stored.size(); ++i) EXPECT_EQ(GetStored(i + 1), c.stored[i]);
        EXPECT_EQ(Text(m_assembler.AssembleRequest(command, "00000000")), c.data);
    }
    EXPECT_EQ(GetStored(5), "3412");
    EXPECT_EQ(GetStored(6), "0D");
    EXPECT_EQ(GetStored(7), "BC0A");
}

TEST_F(CommandData, LeavesTheBitsOfNoItemAsTheDeviceHasThem)
{
    for (ParameterID id = 1; id <= 2; ++id) Create(id, {.type = EEnum8});
    Create(3, {.type = EUInt16});
    Store(1, "01");
    Store(3, "3412");
    const CCommandIdentifier command = AddCommand({
        {3          },
        { 1, 0x01000000},
        { 2, 0x80000000}
    });
    for (const auto& [present, request] : {
             std::pair("000000000000", "123401000000"),
             std::pair("FFFFFFFFFFFF", "12347FFFFFFF"),
             std::pair("5555A0A0A0A0", "123421A0A0A0"),
         })
        EXPECT_EQ(Text(m_assembler.AssembleRequest(command, present)), request);
    for (const char* const tooShort : {"", "FF", "FFFFFFFFFF"})
        EXPECT_THROW(m_assembler.AssembleRequest(command, tooShort), std::runtime_error) << tooShort;
}

TEST_F(CommandData, EndsWhereTheAnswerEnds)
{
    Create(1, {.type = EUInt16});
    Create(2, {.type = EFloat});
    Create(3, {.type = EEnum8});
    Store(2, "01020304");

    for (const char* const data : {"1234", "1234AABBCC"})
    {
        Store(1, "0000");
        EXPECT_THROW(m_assembler.AnalyseHexStringByteArray(data, AddCommand({{1}, {2}})), std::runtime_error);
        EXPECT_EQ(GetStored(1), "3412");
        EXPECT_EQ(GetStored(2), "01020304");
    }
    const CTransactionItem secondOctet{3, 0x0100};
    EXPECT_THROW(m_assembler.AnalyseHexStringByteArray("01", AddCommand({secondOctet})), std::runtime_error);
    EXPECT_NO_THROW(m_assembler.AnalyseHexStringByteArray("1234FF", AddCommand({{1}})))
        << "more than was asked for";
}

TEST_F(CommandData, ReachesASecondDataSet)
{
    CVirtualMemory second(nullptr, nullptr, L"OfflineParameters", false);
    m_parameters.Register(&second, OfflineDataSet);
    for (CVirtualMemory* const store : {&m_store, &second})
        CParameterFactory(store, nullptr).CreateParameter(1, ParameterData{.type = EUInt8});

    const CCommandIdentifier command = AddCommand({{1}});
    m_assembler.AnalyseHexStringByteArray("05", command, OfflineDataSet);
    m_assembler.AnalyseHexStringByteArray("07", command);
    EXPECT_EQ(m_store.GetPrimitiveParameter(1)->GetValueWrapper()->GetUInt8(), 7);
    EXPECT_EQ(second.GetPrimitiveParameter(1)->GetValueWrapper()->GetUInt8(), 5);
}

TEST_F(CommandData, SendsNoEditInHalves)
{
    Create(1, {.type = EUInt32});
    Create(2, {.type = EUInt32});
    const CCommandIdentifier command = AddCommand({{1}, {2}});
    m_store.BeginWorkingCopy();

    std::atomic<int> edits = 0;
    std::atomic<bool> isDone = false;
    std::thread user(
        [&]
        {
            for (; !isDone; edits++)
            {
                for (const ParameterID id : {1, 2})
                    m_store.GetPrimitiveParameter(id)->GetValueWrapper()->SetUInt32(edits);
                m_store.CommitWorkingCopy();
            }
        });
    int halves = 0;
    while (edits < 10000)
    {
        const std::string octets = Text(m_assembler.AssembleRequest(command));
        halves += octets.substr(0, 8) != octets.substr(8);
    }
    isDone = true;
    user.join();
    EXPECT_EQ(halves, 0);
}

TEST_F(CommandData, IsEmptyWithoutItems)
{
    Create(1, {.type = EUInt8});
    const CCommandIdentifier command = AddCommand({{1}});
    const CCommandIdentifier unknown(99);
    const CCommandIdentifier unknownTransaction(command.commandId, 1);
    for (const CCommandIdentifier none : {CCommandIdentifier(), unknown, unknownTransaction, AddCommand({})})
    {
        EXPECT_EQ(Text(m_assembler.AssembleRequest(none)), "");
        m_assembler.AnalyseHexStringByteArray("05", none);
        m_assembler.ResetParameterStatus(none);
    }
    EXPECT_EQ(GetStored(1), "00");
    EXPECT_TRUE(m_store.GetPrimitiveParameter(1)->IsValueValid());
    m_assembler.ResetParameterStatus(command);
    EXPECT_FALSE(m_store.GetPrimitiveParameter(1)->IsValueValid());
}

TEST_F(CommandData, ShowsTheValuesOfAnAnswerAllAtOnce)
{
    std::vector<CTransactionItem> items;
    for (ParameterID id = 1; id <= 100; ++id)
    {
        Create(id, {.type = EUInt8});
        items.push_back({id});
    }
    const CCommandIdentifier command = AddCommand(items);
    std::atomic<bool> isDone = false;
    std::thread worker(
        [&]
        {
            for (int round = 0; round < 1000; ++round)
                m_assembler.AnalyseHexStringByteArray(std::wstring(200, L'1' + round % 2).c_str(), command);
            isDone = true;
        });
    int mixed = 0;
    while (!isDone)
    {
        const CAutoLock lock(*m_parameters.GetLock());
        mixed += GetStored(1) != GetStored(100);
    }
    worker.join();
    EXPECT_EQ(mixed, 0);
}
}  // namespace
