/*
 * Lets one read command serve all parameters that want it, and chains the lists of a thread
 * through t_innermost. The constructors put a list on top and the destructor takes it off, so
 * lists must end on their own thread and in reverse order. Read goes through RunCommand to the
 * communication service, and Find walks the chain for the innermost list of a given service.
 */
#include "DeviceModel/commands/ReadList.h"

#include <algorithm>

#include "DeviceModel/commands/CommunicationService.h"
#include "framework/foundation/BaseException.h"

namespace
{
thread_local CReadList* t_innermost = nullptr;

std::tuple<_bstr_t, WORD, BYTE> GetObject(const CFFCommand& command)
{
    return {command.GetVfdTag(), command.GetObjectIndex(), command.GetSubIndex()};
}
}  // namespace

CReadList::CReadList(CCommunicationService& communication, const std::vector<ParameterID>& ids,
                     UnitHandling units)
    : m_communication(communication), m_units(units), m_outer(t_innermost)
{
    // Comes before the list enters the chain: if this throws, no destructor runs to take the list
    // out again.
    Add(ids);
    t_innermost = this;
}

CReadList::CReadList(CCommunicationService& communication, RecentReads& recent)
    : m_communication(communication), m_units(WithUnits), m_recent(recent), m_outer(t_innermost)
{
    t_innermost = this;
}

CReadList::~CReadList()
{
    t_innermost = m_outer;
    for (const ParameterID id : m_reads)  // others may still want what was not read here
        if (!HasRun(id)) m_communication.GetCommunicationOptimizer().ForgetCommandParameters(id);
}

void CReadList::Add(const std::vector<ParameterID>& ids)
{
    ICommunicationOptimizer& optimizer = m_communication.GetCommunicationOptimizer();
    const CCommandSelector& selector = m_communication.GetCommandSelector();
    for (const ParameterID id : ids)
    {
        if (!selector.HasReadCommand(id)) continue;
        if (selector.IsDerived(id))
        {
            m_reads.push_back(id);
            continue;
        }
        const auto [command, isNew] =
            m_wanted.try_emplace(m_communication.GetReadCommandIdentifier(id).commandId);
        command->second.push_back(id);
        // Of parameters 1 and 2 of one command, both go into m_wanted but only 1 into m_reads, and
        // not even that when the optimizer needs no read.
        if (isNew && optimizer.IsReadNeeded(id)) m_reads.push_back(id);
    }
}

bool CReadList::Read(ParameterID id)
{
    m_hasRefusal = m_isFailureTold = false;
    try
    {
        RunCommand(id);
    }
    catch (const CBaseException&)
    {
        // Only a refusal flagged during this read ends here; any other failure goes on to the
        // caller.
        if (!m_hasRefusal) throw;
    }
    return !m_hasRefusal;
}

void CReadList::RunCommand(ParameterID id)
{
    const CCommandSelector& selector = m_communication.GetCommandSelector();
    if (selector.IsDerived(id)) return m_communication.ReadParameter(id);
    if (!selector.HasReadCommand(id) || HasRun(id)) return;

    // For a command of which no parameter was added, this makes an empty list, and nothing is
    // read.
    const std::vector<ParameterID>& ids = m_wanted[m_communication.GetReadCommandIdentifier(id).commandId];
    const auto canRead = [this](ParameterID each) { return m_communication.CanRead(each); };
    const auto first = std::ranges::find_if(ids, canRead);
    if (first != ids.end()) m_communication.ReadParameter(*first);
}

CReadList* CReadList::Find(const CCommunicationService& communication)
{
    CReadList* list = t_innermost;
    while (list && &list->m_communication != &communication) list = list->m_outer;
    return list;
}

bool CReadList::HasRun(ParameterID id) const
{
    return m_communication.GetCommandSelector().HasReadCommand(id) &&
           m_recent.commands.contains(m_communication.GetReadCommandIdentifier(id).commandId);
}

_bstr_t CReadList::FindAnswer(const CFFCommand& command) const
{
    const RecentReads::Answer& last = m_recent.last;
    // A command that has already taken this answer gets none, so its next read has to ask the
    // device.
    const bool serves = last.object == GetObject(command) && !last.takers.contains(command.GetCommandId());
    return serves ? last.octets : _bstr_t();
}

void CReadList::KeepAnswer(const CFFCommand& command, const _bstr_t& octets)
{
    m_recent.last.object = GetObject(command);
    m_recent.last.octets = octets;
    m_recent.last.takers.insert(command.GetCommandId());
}

void CReadList::ForgetAnswers()
{
    // The commands stay marked as run, so HasRun does not change.
    for (CReadList* list = t_innermost; list; list = list->m_outer) list->m_recent.last = {};
}
