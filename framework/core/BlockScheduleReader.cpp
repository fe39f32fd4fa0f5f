/*
 * Turns the start entries of a device into scheduled flags on a block map, and such a map into an
 * XML list. ReadSchedules fetches the entries one by one through ReadStartEntry, which decodes an
 * entry or throws; flags set by earlier entries then stay set. BuildBlockScheduleList shows the
 * flags as they stand, so ReadSchedules has to run before it.
 */
#include "framework/core/BlockScheduleReader.h"

#include "DeviceModel/commands/FFCommunicationService.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/BinaryData.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
// FB_START_ENTRY of the system management.
struct StartEntry
{
    // The packed length, 4 + 2 + 4 octets. sizeof would give 12, as the compiler aligns vfdRef.
    static constexpr DWORD Size = 10;  // octets
    static constexpr DWORD Never = 0xFFFFFFFF;

    DWORD startTimeOffset;
    WORD blockIndex;
    DWORD vfdRef;
};

StartEntry ReadStartEntry(IFFCommunication& communication, WORD index)
{
    _bstr_t octets;
    CFmsServiceError error;
    CBinaryData data;
    if (communication.FMSReadFromMIB(index, octets, error)) data.SetFromHexString(octets, false);
    // Catches a failed read, which leaves the data empty, as well as a short answer: the last
    // ReadDWord below needs octets 6 to 9.
    if (data.GetSize() < StartEntry::Size)
    {
        throw CBaseException("ReadStartEntry", ErrorReadFailed,
                             FormatText(L"The device gave no start entry at index %u.", {index}));
    }
    data.SetByteOrder(1);  // big-endian
    return {data.ReadDWord(0), data.ReadWord(4), data.ReadDWord(6)};
}
}  // namespace

CBlockScheduleReader::CBlockScheduleReader(IFFCommunication& communication, WORD startIndex, WORD count)
    : m_communication(communication), m_startIndex(startIndex), m_count(count)
{
}

void CBlockScheduleReader::ReadSchedules(BlockScheduleMap& blocks) const
{
    for (unsigned i = 1; i <= m_count; i++)
    {
        // Counting starts at 1 because the object at m_startIndex is not an entry: start index 300
        // and count 2 read 301 and 302.
        const StartEntry entry = ReadStartEntry(m_communication, static_cast<WORD>(m_startIndex + i));
        GetLogger().Log(
            LOG_LEVEL_TRACE, {}, "CBlockScheduleReader::ReadSchedules",
            L"Read Function Block schedule object from device.",
            FormatText(L"FB_START_ENTRY: Block Index: %u, Start Time Offset: 0x%08X, VFD Ref: %u.\n",
                       {entry.blockIndex, entry.startTimeOffset, entry.vfdRef}));

        const auto block = blocks.find(entry.blockIndex);
        // Entries for blocks outside the map are passed over. No flag is ever cleared here, so a
        // mark from an earlier call survives.
        if (block != blocks.end() && entry.startTimeOffset != StartEntry::Never)
            block->second.SetScheduled(true);
    }
}

_bstr_t BuildBlockScheduleList(const BlockScheduleMap& blocks)
{
    _bstr_t list = L"<BlockScheduleList>";
    for (const auto& [index, block] : blocks)
    {
        list += FormatText(L"<BlockSchedule blockProfile='%d'  IsScheduled='%d'  blockIndex='%d'/>",
                           {block.GetProfile(), block.IsScheduled(), block.GetBlockIndex()});
    }
    return list + L"</BlockScheduleList>";
}
