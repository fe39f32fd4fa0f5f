/*
 * Runs the read and write commands of the device model against a simulated positioner and compares
 * what the two sides hold. The fixture owns one model per test and keeps references to its
 * communication service and its simulated device. Values come from the device into the online data
 * set through Read and go back through Set, which fills the data set first and then sends. The
 * tests look at the requests made, the octets and texts that arrive, the order on the block pages,
 * and whether a write disturbs neighbouring bits.
 */
#include <algorithm>
#include <bit>
#include <set>

#include <gmock/gmock.h>

#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DtmSpecific/commands/CommandTable.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "DtmSpecific/menus/MenuTable.h"
#include "framework/foundation/Conversions.h"
#include "tests/support/Text.h"
#include "tests/support/PositionerModel.h"

using Ids::AOTB;
using Ids::DIAG;

namespace
{
class Positioner : public testing::Test
{
protected:
    Positioner()
    {
        // Ended again in the destructor, so the body of each test runs inside one access.
        m_model.provider.BeginOptimizedAccess();
        for (const ParameterID id : m_model.online.GetParameterIds())
            Get(id).SetVisible(true);  // whatever the default values hide
    }
    ~Positioner() override { m_model.provider.EndOptimizedAccess(); }

    // The pointer is used unchecked: the id must be that of a primitive parameter in the online
    // data set.
    CPrimitiveParameter& Get(ParameterID id) { return *m_model.online.GetPrimitiveParameter(id); }

    std::vector<ParameterID> GetReadableIds()
    {
        std::vector<ParameterID> ids = m_model.online.GetParameterIds();
        std::erase_if(ids, [this](ParameterID id) { return !m_communication.CanRead(id); });
        return ids;
    }

    void Read(const std::vector<ParameterID>& ids)
    {
        CReadList list(m_communication, ids);
        // The list decides which reads are made, so the loop runs over its reads and not over the
        // ids passed in.
        for (const ParameterID id : list.GetReads()) list.Read(id);
    }

    // Returns a copy, since the tests write to the parameter again while they still need the
    // earlier value.
    Bench::Octets GetValue(ParameterID id)
    {
        const std::span<const BYTE> octets = Get(id).GetRawValue();
        return {octets.begin(), octets.end()};
    }
    void Set(ParameterID id, const Bench::Octets& value)
    {
        // WriteParameter is given no value, only the id, so the data set must hold the new one
        // before it is called.
        m_model.online.WriteValue(id, value);
        Get(id).SetVisible(true);  // whatever others hide
        m_communication.WriteParameter(id, false);
    }

    // All parameters of the device, one after the other, but for the counters of changes. Views repeat them.
    Bench::Octets GetDeviceOctets() const
    {
        Bench::Octets octets;
        for (const unsigned index : m_device.GetIndexes(2))
        {
            // Leaves out 1201 or 1501, for example, but keeps 1200 and 1562. Without this, a
            // single write would show up as more than the one bit that was changed.
            if (index % 100 == 1 || index >= 6000) continue;
            const Bench::Octets object = m_device.Get({index});
            octets.insert(octets.end(), object.begin(), object.end());
        }
        return octets;
    }

    // Must stay the first member: the two references below are bound to parts of it, and members
    // are initialised in the order of their declaration.
    CPositionerModel m_model;
    CFFCommunicationService& m_communication = m_model.communication;
    Bench::CPositioner& m_device = m_model.parent.GetPositioner();
};

int CountDifferentBits(const Bench::Octets& left, const Bench::Octets& right)
{
    // Reads as many octets from the right as the left has, so the right must not be shorter. The
    // exclusive or of 0x05 and 0x04 is 0x01 and counts as one bit. The cast is needed because the
    // operator yields an int, which popcount does not accept.
    return std::transform_reduce(left.begin(), left.end(), right.begin(), 0, std::plus(),
                                 [](BYTE a, BYTE b) { return std::popcount(static_cast<BYTE>(a ^ b)); });
}

TEST_F(Positioner, IsReadWithOneRequestForEachObject)
{
    Read(GetReadableIds());

    // The multiset keeps repeated requests, and the set made from it below drops them, so the two
    // sizes show how many objects were asked for more than once.
    std::multiset<std::string> reads;
    for (const std::string& service : m_model.parent.TakeServices())
        if (service.starts_with("FmsRead")) reads.insert(service);
    const std::set<std::string> objects(reads.begin(), reads.end());
    EXPECT_EQ(objects.size(), 323u);
    EXPECT_EQ(reads.count("FmsRead 1508"), 4u) << "once for itself, and for three device status parameters";
    // Three of the four reads of 1508 are accounted for above. With 323 objects, the limit of 330
    // leaves room for seven more repetitions.
    EXPECT_LE(reads.size() - 3, 330u)
        << "the modes and the alarm flags are read as two or three sets of parameters";
    EXPECT_THAT(m_model.services.TakeErrors(), testing::IsEmpty());
    EXPECT_THAT(m_model.notification.TakeErrors(), testing::IsEmpty());
}

TEST_F(Positioner, IsMirroredToTheLastOctet)
{
    const std::vector<ParameterID> ids = GetReadableIds();
    Read(ids);
    const CCommandAssembler& assembler = m_communication.GetCommandAssembler();
    const CFFCommandDataAssembler dataAssembler(m_model.parameters);
    for (const ParameterID id : ids)
    {
        const CFFCommand& command =
            *assembler.GetCommand(m_communication.GetReadCommandIdentifier(id).commandId);
        if (command.GetItems().front().mask) continue;  // only some of its octets are read
        const Bench::Octets octets = m_device.Get({command.GetObjectIndex()});
        CBinaryBuffer data;
        // The way back: the values in the data set are packed again by the layout of the read
        // command. An octet that was lost or misplaced while reading makes the result differ from
        // the object in the device.
        dataAssembler.AssembleData(command.GetItems(), data);
        EXPECT_EQ(Text(data.ToHexString()), Text(CConversions::to_hex_string(octets.data(), octets.size())))
            << command.GetObjectIndex();
    }
}

TEST_F(Positioner, HasTheSameNamesForItsObjects)
{
    size_t compared = 0;
    for (const CServingCommand& each : CreateCommands(L"FB_VFD"))
    {
        const CTransaction::Items& items = each.command.GetItems();
        if (items.size() != 1 || each.command.GetSubIndex()) continue;  // a record, or one of its members
        EXPECT_EQ(Text(m_model.online.GetParameter(items.front().parameterId)->GetName()),
                  m_device.GetName(each.command.GetObjectIndex()));
        ++compared;
    }
    // Keeps the test from passing when the loop has skipped nearly everything.
    EXPECT_GT(compared, 300u);
}

// A block's page lists the block from its first object to the last, so what was confused stands out of line.
TEST_F(Positioner, HasItsParametersInTheOrderOfTheirPage)
{
    for (const MenuTables::BlockPage& page : MenuTables::GetBlockPages())
    {
        // Starts with zeros, so the first row passes with any object index above zero. Tuples
        // compare from left to right: object 1105, member 0 comes after object 1104, member 7.
        std::tuple<WORD, ptrdiff_t, ParameterID> last;  // object, member and element
        for (const MenuTables::Row& row : page.rows)
        {
            if (!row.parameter) continue;
            const DWORD id = m_communication.GetReadCommandIdentifier(row.parameter).commandId;
            const CFFCommand& command = *m_communication.GetCommandAssembler().GetCommand(id);
            // A parameter that is not among the items gets the position after the last one. If two
            // such rows share an object, their ids decide the order.
            const auto item =
                std::ranges::find(command.GetItems(), row.parameter, &CTransactionItem::parameterId);
            const std::tuple place(command.GetObjectIndex(), item - command.GetItems().begin(),
                                   row.parameter);
            EXPECT_GT(place, last) << Text(Get(row.parameter).GetName());
            last = place;
        }
    }
}

TEST_F(Positioner, ShowsWhatItHolds)
{
    struct Case
    {
        ParameterID id;
        const char* value;
        const char* unit;
    };
    // The two modes are one octet read from either end: 16 is 00010000, and reversed it is
    // 00001000, which is 8. The value 3000000000 does not fit a signed 32-bit number, so it shows
    // that the parameter is taken as unsigned. 640000 units of 1/32 ms are 20000 ms.
    const Case cases[] = {
        {0x01000001, "POSITIONER                      ", ""       },
        {0x01105070, "16",                               ""       },
        {0x01105074, "8",                                ""       }, // the same mode, its bits counted from the other end
        {0x0110D00F, "50.0",                             "%"      },
        {0x0111E000, "26-02-10 14:30:00",                ""       },
        {0x01109003, "9",                                ""       },
        {0x02149003, "12.50",                            ""       },
        {0x02167000, "255",                              ""       },
        {0x021CD000, "1",                                ""       },
        {0x03169085, "-12",                              ""       },
        {0x03169087, "-123456789",                       ""       },
        {0x0316908A, "3000000000",                       ""       },
        {0x03169090, "1:02:03:04",                       ""       },
        {0x03172000, "46",                               ""       },
        {0x03182000, "640000",                           "1/32 ms"},
        {0x03189000, "0x020105",                         ""       },
        {0x0418B00F, "21.60",                            "m\xB3/h"},
        {0x0618B00F, "6.20",                             "bar"    },
    };
    Read(GetReadableIds());
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(Get(c.id).GetName()));
        EXPECT_EQ(Text(Get(c.id).GetEngineeringValue()), c.value);
        EXPECT_EQ(Text(Get(c.id).GetUnitText()), c.unit);
    }
}

// "Stick-slip alarm" switches on what the device calls "Stick-slip".
TEST_F(Positioner, SwitchesTheAlarmThatTheFlagIsNamedAfter)
{
    for (ParameterID id = DIAG::STICK_SLIP_ENABLED; id <= DIAG::TOTAL_STROKE_ENABLED; id += 0x1000)
    {
        // With the object cleared, the flag set below is the one bit that the alarm parameter can
        // show.
        m_device.SetNumber({1562}, 0);
        // Brings the cleared object into the data set, so that no flag from the previous round is
        // sent along.
        m_communication.ReadParameter(id);
        Set(id, {1, 0, 0, 0});
        m_communication.ReadParameter(DIAG::VALVE_DIAG_ALARM_ENABLE);
        const _bstr_t flag = Get(DIAG::VALVE_DIAG_ALARM_ENABLE).GetEngineeringValue();
        // The number of the flag is part of the text key: a flag shown as 16 leads to
        // VALVE_DIAG_ALARM_ENABLE_16_BitEnumDescr.
        const std::string alarm =
            Text(GetLanguageText(L"VALVE_DIAG_ALARM_ENABLE_" + flag + L"_BitEnumDescr"));
        // Compares the first word alone, as the rest of the two texts may differ. A text without a
        // space is compared whole.
        EXPECT_THAT(Text(Get(id).GetLabelText()), testing::StartsWith(alarm.substr(0, alarm.find(' '))));
    }
}

TEST_F(Positioner, GetsNoAlarmFlagWhileTheOtherBitsOfItsObjectAreUnknown)
{
    for (const char* const fault : {"ServiceError", "CommunicationError", "ShortAnswer=3", "ShortAnswer=0"})
    {
        SCOPED_TRACE(fault);
        m_model.parent.Inject(fault + std::string(" FmsRead 1562"), 1);
        // Nothing has been read in this test, so the write has to fetch object 1562 for its other
        // bits first. If that fails or brings fewer than its four octets, nothing may be sent, or
        // the other alarms would be overwritten with made-up bits.
        EXPECT_THROW(m_communication.WriteParameter(DIAG::STICK_SLIP_ENABLED, false), CBaseException);
        EXPECT_THAT(m_device.TakeWrites(), testing::IsEmpty());
    }
}

// Changes one bit of each parameter in turn: in the device, this bit changes and no other.
TEST_F(Positioner, TakesEachValueAndNothingElse)
{
    Set(0x0110506F, {1});                            // out of service, so that it can be set up
    m_device.Set({1562}, {0xFF, 0xFF, 0xFF, 0xFF});  // most of these bits belong to no alarm
    Read(GetReadableIds());
    // Taken after both preparations, so that they belong to the state that each round is compared
    // with and returns to.
    const Bench::Octets before = GetDeviceOctets();

    size_t written = 0;
    std::vector<ParameterID> locked;  // for the user, though the device takes them
    for (const ParameterID id : m_model.online.GetParameterIds())
    {
        const EParameterHandling handling = Get(id).GetHandling();
        const bool isWritable = handling == ParameterHandlingWrite || handling == ParameterHandlingBoth;
        // Parameters without a write command are passed over before the handling is looked at, so
        // the locked list holds just those that could be sent but are not writable.
        if (!m_communication.GetCommandSelector().HasWriteCommand(id)) continue;
        if (!isWritable)
        {
            locked.push_back(id);
            continue;
        }
        SCOPED_TRACE(testing::Message() << std::hex << id << ' ' << Text(Get(id).GetName()));

        const Bench::Octets old = GetValue(id);
        Bench::Octets changed = old;
        changed.front() ^= 1;
        Set(id, changed);
        EXPECT_EQ(CountDifferentBits(before, GetDeviceOctets()), 1);

        // Puts the old value back into the data set alone. The comparison after the read can then
        // hold only if the changed value really came from the device.
        m_model.online.WriteValue(id, old);
        Get(id).SetVisible(true);
        m_communication.ReadParameter(id);
        EXPECT_EQ(GetValue(id), changed);
        // Restores the device as well, otherwise the next round would count this bit too.
        Set(id, old);
        ++written;
    }
    EXPECT_GT(written, 400u);
    // The order is that in which the online data set lists its ids.
    EXPECT_THAT(locked,
                testing::ElementsAre(AOTB::FINAL_VALUE_RANGE_EU_100, AOTB::FINAL_VALUE_RANGE_EU_0,
                                     AOTB::FINAL_VALUE_RANGE_UNITS_INDEX, AOTB::FINAL_VALUE_RANGE_DECIMAL,
                                     DIAG::FINAL_VALUE_STATUS, DIAG::FINAL_VALUE_VALUE));
    // Shows that the last round was undone too and that no write left a trace.
    EXPECT_EQ(GetDeviceOctets(), before);
}
}  // namespace
