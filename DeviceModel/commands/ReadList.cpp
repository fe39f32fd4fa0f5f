#include "DeviceModel/commands/ReadList.h"

#include <algorithm>

#include "DeviceModel/commands/CommunicationService.h"

namespace
{
thread_local CReadList* t_innermost = nullptr;
}  // namespace

CReadList::CReadList(CCommunicationService& communication, const std::vector<ParameterID>& ids,
                     UnitHandling units)
    : m_communication(communication), m_units(units), m_outer(t_innermost)
{
    Add(ids);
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
    for (const ParameterID id : ids)
    {
        if (!m_communication.GetCommandSelector().HasReadCommand(id)) continue;
        if (IsDeviceStatusItem(id))
        {
            m_reads.push_back(id);
            continue;
        }
        const auto [command, isNew] =
            m_commands.try_emplace(m_communication.GetReadCommandIdentifier(id).commandId);
        command->second.ids.push_back(id);
        if (isNew && optimizer.IsReadNeeded(id)) m_reads.push_back(id);
    }
}

void CReadList::Read(ParameterID id)
{
    m_refusal = Refusal::None;
    if (IsDeviceStatusItem(id)) return m_communication.ReadParameter(id);

    const Command* const command = FindCommand(id);
    if (!command || command->hasRun) return;
    const auto canRead = [this](ParameterID each) { return m_communication.CanRead(each); };
    const auto first = std::ranges::find_if(command->ids, canRead);
    if (first != command->ids.end()) m_communication.ReadParameter(*first);
}

CReadList* CReadList::Find(const CCommunicationService& communication)
{
    CReadList* list = t_innermost;
    while (list && &list->m_communication != &communication) list = list->m_outer;
    return list;
}

const CReadList::Command* CReadList::FindCommand(ParameterID id) const
{
    if (!m_communication.GetCommandSelector().HasReadCommand(id)) return nullptr;
    const auto command = m_commands.find(m_communication.GetReadCommandIdentifier(id).commandId);
    return command != m_commands.end() ? &command->second : nullptr;
}

bool CReadList::HasRun(ParameterID id) const
{
    const Command* const command = FindCommand(id);
    return command && command->hasRun;
}
