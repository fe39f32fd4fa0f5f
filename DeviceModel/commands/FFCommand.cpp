#include "DeviceModel/commands/FFCommand.h"

#include "framework/foundation/Conversions.h"

void CTransaction::AddReadItem(ParameterID id, DWORD mask, long reserved, BYTE unitSize)
{
    m_readItems.push_back({.parameterId = id, .mask = mask, .unitSize = unitSize, .reserved = reserved});
}

void CTransaction::AddWriteItem(ParameterID id, DWORD mask, long reserved, BYTE unitSize)
{
    m_writeItems.push_back({.parameterId = id, .mask = mask, .unitSize = unitSize, .reserved = reserved});
}

DWORD CCommand::AddTransaction(DWORD id)
{
    if (id == 0) id = m_nextTransactionId++;
    m_transactions.insert_or_assign(id, CTransaction(id));
    return id;
}

CTransaction* CCommand::GetTransaction(DWORD id)
{
    const auto found = m_transactions.find(id);
    return found == m_transactions.end() ? nullptr : &found->second;
}

const CTransaction* CCommand::GetTransaction(DWORD id) const
{
    return const_cast<CCommand*>(this)->GetTransaction(id);
}

bool CCommand::HasReadItems(DWORD transactionId) const
{
    const CTransaction* const transaction = GetTransaction(transactionId);
    return transaction && !transaction->GetReadItems().empty();
}

bool CCommand::HasWriteItems(DWORD transactionId) const
{
    const CTransaction* const transaction = GetTransaction(transactionId);
    return transaction && !transaction->GetWriteItems().empty();
}

CFFCommand::CFFCommand(DWORD commandId, const _bstr_t& vfdTag, WORD objectIndex, CommandAccess access,
                       BYTE subIndex)
    : CCommand(CConversions::ulong_to_bstr(commandId)), m_vfdTag(vfdTag), m_commandId(commandId),
      m_objectIndex(objectIndex), m_subIndex(subIndex), m_access(access)
{
    AddTransaction(0);
}

void CFFCommand::AddReadItem(ParameterID id, DWORD transactionId, DWORD mask, long reserved, BYTE unitSize)
{
    GetTransaction(transactionId)->AddReadItem(id, mask, reserved, unitSize);
}

void CFFCommand::AddWriteItem(ParameterID id, DWORD transactionId, DWORD mask, long reserved, BYTE unitSize)
{
    GetTransaction(transactionId)->AddWriteItem(id, mask, reserved, unitSize);
}

void CFFCommand::AddItem(ParameterID id, DWORD mask)
{
    m_access == CommandAccess::Read ? AddReadItem(id, 0, mask) : AddWriteItem(id, 0, mask);
}

const CTransaction::Items& CFFCommand::GetItems() const
{
    const CTransaction& transaction = *GetTransaction(0);
    return m_access == CommandAccess::Read ? transaction.GetReadItems() : transaction.GetWriteItems();
}
