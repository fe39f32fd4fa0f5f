#pragma once

#include <utility>
#include <vector>

#include "DeviceModel/commands/FFCommand.h"

class CPrimitiveParameter;
class ICommonServices;

// Tells which command reads a parameter and which one writes it.
class CCommandSelector
{
public:
    explicit CCommandSelector(ICommonServices& commonServices) : m_commonServices(commonServices) {}
    CCommandSelector(const CCommandSelector&) = delete;
    CCommandSelector& operator=(const CCommandSelector&) = delete;

    // A parameter is served by the first command that was registered for it.
    void AddCommandIdentifier(ParameterID id, CCommandIdentifier command, CommandAccess access);

    bool HasReadCommand(ParameterID id) const { return Find(id, CommandAccess::Read) != nullptr; }
    bool HasWriteCommand(ParameterID id) const { return Find(id, CommandAccess::Write) != nullptr; }
    // The device takes it, though a relation may hold it read-only now.
    bool CanBeWritten(const CPrimitiveParameter& parameter) const;

    // What is worked out from another parameter whenever that one is read. It is always read.
    void SetDerived(ParameterID id) { m_derived.push_back(id); }
    bool IsDerived(ParameterID id) const;
    const std::vector<ParameterID>& GetDerived() const { return m_derived; }

    // Throws when there is none.
    CCommandIdentifier GetCommandIdentifierForParameter(ParameterID id, CommandAccess access) const;

private:
    using Commands = std::vector<std::pair<ParameterID, CCommandIdentifier>>;  // by parameter

    const CCommandIdentifier* Find(ParameterID id, CommandAccess access) const;

    ICommonServices& m_commonServices;
    Commands m_readCommands;
    Commands m_writeCommands;
    std::vector<ParameterID> m_derived;
};
