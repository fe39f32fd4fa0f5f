#include "DeviceModel/commands/CommandAssembler.h"

#include "DeviceModel/parameters/BinaryBuffer.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/UINotificationId.h"

const CFFCommand* CCommandAssembler::GetCommand(CCommandIdentifier identifier, CommandAccess access) const
{
    const CFFCommand* const command = GetCommand(identifier.commandId);
    return command && command->GetAccess() == access ? command : nullptr;
}

_bstr_t CCommandAssembler::AssembleRequest(CCommandIdentifier command, const _bstr_t& present) const
{
    const CTransaction* const transaction = GetTransaction(command);
    if (!transaction) return L"";

    CBinaryBuffer data;
    m_dataAssembler.AssembleData(transaction->GetWriteItems(), data,
                                 CConversions::to_byte_array(present, false));
    return data.ToHexString();
}

void CCommandAssembler::AnalyseHexStringByteArray(const _bstr_t& octets, CCommandIdentifier command,
                                                  DataSetId secondDataSet) const
{
    const CTransaction* const transaction = GetTransaction(command);
    if (!transaction || !transaction->GetReadItemCount()) return;

    m_dataDisassembler.DisassembleData(transaction->GetReadItems(), octets);
    if (secondDataSet == NoDataSet) return;
    const CScopedDataSet scope(m_parameters, secondDataSet);
    m_dataDisassembler.DisassembleData(transaction->GetReadItems(), octets);
}

void CCommandAssembler::ResetParameterStatus(CCommandIdentifier command) const
{
    const CTransaction* const transaction = GetTransaction(command);
    if (!transaction) return;

    const CAutoLock lock(*m_parameters.GetLock());
    IVirtualMemory& store = *m_parameters.GetCurrent();
    for (const CTransactionItem& item : transaction->GetReadItems())
    {
        CPrimitiveParameter* const parameter = FindParameter(store, item);
        if (!parameter) continue;
        parameter->SetUnread(true);
        store.Notify(UINotifyValueChanged, parameter->GetId());
    }
}

const CTransaction* CCommandAssembler::GetTransaction(CCommandIdentifier identifier) const
{
    const CFFCommand* const command = GetCommand(identifier.commandId);
    return command ? command->GetTransaction(identifier.transactionId) : nullptr;
}
