#pragma once

#include <map>
#include <vector>

#include "DeviceModel/parameters/ParameterReference.h"

// Names a transaction of a command in the store.
struct CCommandIdentifier
{
    CCommandIdentifier() = default;  // of none
    CCommandIdentifier(DWORD command, DWORD transaction = 0) : commandId(command), transactionId(transaction)
    {
    }
    bool operator==(const CCommandIdentifier&) const = default;

    DWORD commandId = static_cast<DWORD>(-1);
    DWORD transactionId = static_cast<DWORD>(-1);
};

// What stands at one place in the data of a command.
struct CTransactionItem
{
    enum Kind : BYTE
    {
        Parameter = 0,
        Constant = 1,
        Element = 2,  // of a record or an array
    };

    ParameterID parameterId = 0;
    // The bits of the value in octets that it shares with its neighbours. 0: it has octets of its own.
    DWORD mask = 0;
    BYTE unitSize = 0;  // the number of these octets; 0: as many as the mask needs
    Kind kind = Parameter;
    BYTE constant = 0;  // in an answer its octet is passed over
    long reserved = -1;
    MemberPath elementPath = {};
};

// The data of a request and those of its answer, in the order of the octets.
class CTransaction
{
public:
    using Items = std::vector<CTransactionItem>;

    explicit CTransaction(DWORD id) : m_id(id) {}

    void AddReadItem(ParameterID id, DWORD mask = 0, long reserved = -1, BYTE unitSize = 0);
    void AddWriteItem(ParameterID id, DWORD mask = 0, long reserved = -1, BYTE unitSize = 0);

    DWORD GetId() const { return m_id; }
    Items& GetReadItems() { return m_readItems; }
    Items& GetWriteItems() { return m_writeItems; }
    const Items& GetReadItems() const { return m_readItems; }
    const Items& GetWriteItems() const { return m_writeItems; }
    size_t GetReadItemCount() const { return m_readItems.size(); }
    size_t GetWriteItemCount() const { return m_writeItems.size(); }
    const CTransactionItem& GetReadItem(size_t index) const { return m_readItems.at(index); }
    const CTransactionItem& GetWriteItem(size_t index) const { return m_writeItems.at(index); }

private:
    DWORD m_id;
    Items m_readItems;
    Items m_writeItems;
};

class CCommand
{
public:
    explicit CCommand(const _bstr_t& name) : m_name(name) {}

    DWORD AddTransaction(DWORD id);          // 0: the next number, from 0 on; gives the number
    CTransaction* GetTransaction(DWORD id);  // or null
    const CTransaction* GetTransaction(DWORD id) const;
    bool HasReadItems(DWORD transactionId) const;
    bool HasWriteItems(DWORD transactionId) const;
    _bstr_t GetName() const { return m_name; }

private:
    std::map<DWORD, CTransaction> m_transactions;
    DWORD m_nextTransactionId = 0;
    _bstr_t m_name;
};

enum class CommandAccess : BYTE
{
    Read = 0,
    Write = 1,
};

// One FMS read or write: an object of the device, or one member of it. All its items stand in transaction 0.
class CFFCommand : public CCommand
{
public:
    CFFCommand(DWORD commandId, const _bstr_t& vfdTag, WORD objectIndex, CommandAccess access,
               BYTE subIndex = 0);

    void AddReadItem(ParameterID id, DWORD transactionId = 0, DWORD mask = 0, long reserved = -1,
                     BYTE unitSize = 0);
    void AddWriteItem(ParameterID id, DWORD transactionId = 0, DWORD mask = 0, long reserved = -1,
                      BYTE unitSize = 0);
    // The same for the direction of the command.
    void AddItem(ParameterID id, DWORD mask = 0);
    const CTransaction::Items& GetItems() const;

    DWORD GetCommandId() const { return m_commandId; }
    CCommandIdentifier GetIdentifier() const { return {m_commandId}; }
    _bstr_t GetVfdTag() const { return m_vfdTag; }
    WORD GetObjectIndex() const { return m_objectIndex; }
    BYTE GetSubIndex() const { return m_subIndex; }  // 0: the whole object
    CommandAccess GetAccess() const { return m_access; }

private:
    _bstr_t m_vfdTag;
    DWORD m_commandId;
    WORD m_objectIndex;
    BYTE m_subIndex;
    CommandAccess m_access;
};
