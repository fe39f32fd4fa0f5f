#pragma once

#include <map>

#include "platform/com/Com.h"

class IFFCommunication;

// A block of the device, and whether the device's schedule starts it.
class CBlockSchedule
{
public:
    WORD GetProfile() const { return m_profile; }
    void SetProfile(WORD profile) { m_profile = profile; }
    bool IsScheduled() const { return m_isScheduled; }
    void SetScheduled(bool isScheduled) { m_isScheduled = isScheduled; }
    WORD GetBlockIndex() const { return m_blockIndex; }
    void SetBlockIndex(WORD index) { m_blockIndex = index; }

private:
    WORD m_profile = 0;
    bool m_isScheduled = false;
    WORD m_blockIndex = 0;
};

using BlockScheduleMap = std::map<WORD, CBlockSchedule>;  // by block index

// Finds out which blocks the device executes, from the start entries in its management VFD.
class CBlockScheduleReader
{
public:
    // The entries are the "count" objects after "startIndex".
    CBlockScheduleReader(IFFCommunication& communication, WORD startIndex, WORD count);

    // Marks the blocks that an entry starts. Throws when an entry cannot be read.
    void ReadSchedules(BlockScheduleMap& blocks) const;

private:
    IFFCommunication& m_communication;
    const WORD m_startIndex;
    const WORD m_count;
};

// The BlockScheduleList document for the user interfaces.
_bstr_t BuildBlockScheduleList(const BlockScheduleMap& blocks);
