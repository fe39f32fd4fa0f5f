#pragma once

#include <memory>
#include <vector>

#include "DeviceModel/commands/FFCommand.h"
#include "framework/foundation/AutoLock.h"

class ICommonServices;

// The commands of a device model, for any number of threads. Their names are their ids as decimal text.
class CCommandStore
{
public:
    explicit CCommandStore(ICommonServices& commonServices) : m_commonServices(commonServices) {}
    CCommandStore(const CCommandStore&) = delete;
    CCommandStore& operator=(const CCommandStore&) = delete;

    // The first command with an id stays. Device models can share commands.
    void AddCommand(std::shared_ptr<const CFFCommand> command);
    void AddCommand(CFFCommand command)
    {
        AddCommand(std::make_shared<const CFFCommand>(std::move(command)));
    }

    const CFFCommand* GetCommand(DWORD commandId) const;  // or null; valid until it is removed
    void RemoveCommand(DWORD commandId);

private:
    using Commands = std::vector<std::shared_ptr<const CFFCommand>>;
    Commands::const_iterator Find(DWORD commandId) const;  // the command, or the place where it would stand

    ICommonServices& m_commonServices;
    Commands m_commands;  // by id
    mutable CCriticalSection m_section;
};
