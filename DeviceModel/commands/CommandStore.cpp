/*
 * Keeps shared commands in a vector sorted by id, so that Find reaches them by binary search and
 * an insertion at the place it returns keeps the order. Adding and removing also update the common
 * name lookup, under the same lock, so the two change together.
 */
#include "DeviceModel/commands/CommandStore.h"

#include <algorithm>

#include "DeviceModel/parameters/CommonServices.h"

namespace
{
DWORD GetId(const std::shared_ptr<const CFFCommand>& command)
{
    return command->GetCommandId();
}

// Apart from the ids of methods and parameters.
constexpr DWORD NameOffset = 30000;
// Moves small ids up by 30000: 5 becomes 30005, while 40000 stays.
DWORD GetNameId(DWORD commandId)
{
    return commandId < NameOffset - 1 ? commandId + NameOffset : commandId;
}
}  // namespace

void CCommandStore::AddCommand(std::shared_ptr<const CFFCommand> command)
{
    // Id and name are taken first, as the insertion moves the pointer away.
    const DWORD commandId = command->GetCommandId();
    const _bstr_t name = command->GetName();
    const CAutoLock lock(m_section);
    const auto place = Find(commandId);
    if (place != m_commands.end() && GetId(*place) == commandId) return;
    m_commands.insert(place, std::move(command));

    INameLookup& names = *m_commonServices.GetNameLookup();
    if (!names.HasName(name)) names.AddName(GetNameId(commandId), name);
}

const CFFCommand* CCommandStore::GetCommand(DWORD commandId) const
{
    const CAutoLock lock(m_section);
    const auto place = Find(commandId);
    return place != m_commands.end() && GetId(*place) == commandId ? place->get() : nullptr;
}

void CCommandStore::RemoveCommand(DWORD commandId)
{
    const CAutoLock lock(m_section);
    const auto place = Find(commandId);
    if (place == m_commands.end() || GetId(*place) != commandId) return;
    // Taken before the erase, which may destroy the command.
    const _bstr_t name = (*place)->GetName();
    m_commands.erase(place);
    m_commonServices.GetNameLookup()->RemoveName(name);
}

CCommandStore::Commands::const_iterator CCommandStore::Find(DWORD commandId) const
{
    return std::ranges::lower_bound(m_commands, commandId, {}, GetId);
}
