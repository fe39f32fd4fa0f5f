#pragma once

#include <map>

#include "platform/com/Com.h"

// The profiles of the blocks that the device's schedule can run.
enum BlockProfile : WORD
{
    ProfileAnalogOutput = 0x0102,
    ProfilePid = 0x0108,
    ProfileDiagnostics = 0x8003,
};

// The DTM has a class of this name too.
namespace OnlineUI
{
class CBlockSchedule
{
public:
    CBlockSchedule(WORD profile, WORD index, bool isScheduled)
        : m_profile(profile), m_index(index), m_isScheduled(isScheduled)
    {
    }

    WORD GetBlockProfile() const { return m_profile; }
    WORD GetBlockIndex() const { return m_index; }
    bool IsScheduled() const { return m_isScheduled; }

private:
    WORD m_profile;
    WORD m_index;
    bool m_isScheduled;
};
}  // namespace OnlineUI

// Reads the DTM's BlockScheduleList document.
class CBlockScheduleHelper
{
public:
    using Schedules = std::map<WORD, OnlineUI::CBlockSchedule>;  // by block index

    void Parse(const _bstr_t& document);  // throws when it, or a value in it, cannot be read
    const Schedules& GetSchedules() const { return m_schedules; }

private:
    Schedules m_schedules;
};
