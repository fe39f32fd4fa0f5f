#include "DeviceModel/commands/CommandSelector.h"

#include <algorithm>

#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"

void CCommandSelector::AddCommandIdentifier(ParameterID id, CCommandIdentifier command, CommandAccess access)
{
    Commands& commands = access == CommandAccess::Read ? m_readCommands : m_writeCommands;
    const auto place = std::ranges::lower_bound(commands, id, {}, &Commands::value_type::first);
    if (place == commands.end() || place->first != id) commands.insert(place, {id, command});
}

bool CCommandSelector::CanBeWritten(const CPrimitiveParameter& parameter) const
{
    const EParameterHandling handling = parameter.GetHandling();
    const bool isWritable =
        handling == ParameterHandlingWrite || handling == ParameterHandlingBoth || parameter.IsLocked();
    return isWritable && HasWriteCommand(parameter.GetId());
}

bool CCommandSelector::IsDerived(ParameterID id) const
{
    return std::ranges::find(m_derived, id) != m_derived.end();
}

CCommandIdentifier CCommandSelector::GetCommandIdentifierForParameter(ParameterID id,
                                                                      CommandAccess access) const
{
    if (const CCommandIdentifier* const command = Find(id, access)) return *command;

    const bool reads = access == CommandAccess::Read;
    const wchar_t* const message =
        reads ? L"No command to read parameter with ID %d" : L"No command to write parameter with ID %d";
    m_commonServices.GetLogger()->Log(SeverityError, FormatText(message, {static_cast<long>(id)}), {});
    throw CBaseException(
        "CCommandSelector::GetCommandIdentifierForParameter",
        GetLanguageText(reads ? L"COMMAND_SELECTOR_NO_COMMAND_READ" : L"COMMAND_SELECTOR_NO_COMMAND_WRITE"),
        {});
}

const CCommandIdentifier* CCommandSelector::Find(ParameterID id, CommandAccess access) const
{
    const Commands& commands = access == CommandAccess::Read ? m_readCommands : m_writeCommands;
    const auto place = std::ranges::lower_bound(commands, id, {}, &Commands::value_type::first);
    return place != commands.end() && place->first == id ? &place->second : nullptr;
}
