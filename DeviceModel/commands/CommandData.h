#pragma once

#include <span>

#include "DeviceModel/commands/FFCommand.h"

class CBinaryBuffer;
class CPrimitiveParameter;
class IParameters;
class IVirtualMemory;

BYTE ReverseBitsOfOctet(BYTE octet);

// What an item carries: null for a constant and for an element that does not exist. An unknown parameter
// throws.
CPrimitiveParameter* FindParameter(const IVirtualMemory& store, const CTransactionItem& item);

// The octets of a command are those of its items, one after the other. Numbers and enumerations travel with
// the most significant octet first, all other values as they are stored.
class CCommandDataBase
{
public:
    CCommandDataBase(const CCommandDataBase&) = delete;
    CCommandDataBase& operator=(const CCommandDataBase&) = delete;
    virtual ~CCommandDataBase() = default;

protected:
    // Octets that successive items with masks share: one number with the most significant octet first.
    // Another unit begins where an item needs bits that are taken, or more octets than there are.
    struct BitUnit
    {
        size_t size = 0;
        DWORD usedMask = 0;
        DWORD number = 0;  // that the device has sent

        bool HasRoomFor(const CTransactionItem& item) const;
    };

    explicit CCommandDataBase(const IParameters& parameters) : m_parameters(parameters) {}

    static size_t GetUnitSize(const CTransactionItem& item);

    const IParameters& m_parameters;
};

// Packs values of the current data set. In octets that are shared by masks, the bits of no item stay as they
// are in "present", which is what the device holds. Where it ends too early, it throws.
class CCommandDataAssembler : public CCommandDataBase
{
public:
    explicit CCommandDataAssembler(const IParameters& parameters) : CCommandDataBase(parameters) {}

    void AssembleData(std::span<const CTransactionItem> items, CBinaryBuffer& data,
                      std::span<const BYTE> present = {}) const;

protected:
    virtual void AssembleItem(const CTransactionItem& item, const CPrimitiveParameter& parameter,
                              BitUnit& unit, CBinaryBuffer& data, std::span<const BYTE> present) const;
};

// Writes what the device has sent into the current data set. Where the octets end too early it throws; the
// parameters before that keep their new values.
class CCommandDataDisassembler : public CCommandDataBase
{
public:
    explicit CCommandDataDisassembler(const IParameters& parameters) : CCommandDataBase(parameters) {}

    void DisassembleData(std::span<const CTransactionItem> items, const _bstr_t& octets) const;

protected:
    // Takes the octets of the item from the front of the data.
    virtual void DisassembleItem(const CTransactionItem& item, const CPrimitiveParameter& parameter,
                                 BitUnit& unit, std::span<const BYTE>& data) const;
};

// FF counts bits from the other end: bit enumerations and bit strings travel as they are stored, but with the
// bits of each octet mirrored. They never share octets.
class CFFCommandDataAssembler : public CCommandDataAssembler
{
public:
    using CCommandDataAssembler::CCommandDataAssembler;

protected:
    void AssembleItem(const CTransactionItem& item, const CPrimitiveParameter& parameter, BitUnit& unit,
                      CBinaryBuffer& data, std::span<const BYTE> present) const override;
};

class CFFCommandDataDisassembler : public CCommandDataDisassembler
{
public:
    using CCommandDataDisassembler::CCommandDataDisassembler;

protected:
    void DisassembleItem(const CTransactionItem& item, const CPrimitiveParameter& parameter, BitUnit& unit,
                         std::span<const BYTE>& data) const override;
};
