#pragma once

#include "DeviceModel/commands/CommandData.h"
#include "DeviceModel/commands/CommandStore.h"

// The commands and their data: hexadecimal text for the device, the current data set for us. A command that
// does not exist or carries nothing has no data.
class CCommandAssembler : public CCommandStore
{
public:
    CCommandAssembler(ICommonServices& commonServices, const IParameters& parameters)
        : CCommandStore(commonServices), m_parameters(parameters), m_dataAssembler(parameters),
          m_dataDisassembler(parameters)
    {
    }

    using CCommandStore::GetCommand;
    // Null when there is no such command, or when it has the other direction.
    const CFFCommand* GetCommand(CCommandIdentifier command, CommandAccess access) const;

    // A command with masks needs the octets that the device holds at present.
    _bstr_t AssembleRequest(CCommandIdentifier command, const _bstr_t& present = {}) const;
    // A second data set gets the same values.
    void AnalyseHexStringByteArray(const _bstr_t& octets, CCommandIdentifier command,
                                   DataSetId secondDataSet = NoDataSet) const;
    void ResetParameterStatus(CCommandIdentifier command) const;  // what it reads is unread again

private:
    const CTransaction* GetTransaction(CCommandIdentifier command) const;  // or null

    const IParameters& m_parameters;
    CFFCommandDataAssembler m_dataAssembler;
    CFFCommandDataDisassembler m_dataDisassembler;
};
