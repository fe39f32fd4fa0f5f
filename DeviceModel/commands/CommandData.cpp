#include "DeviceModel/commands/CommandData.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <stdexcept>

#include "DeviceModel/parameters/BinaryBuffer.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"

namespace
{
size_t GetMaskOctetCount(DWORD mask)
{
    return (std::bit_width(mask) + 7) / 8;
}

bool IsBitValueType(EValueType type)
{
    return IsBitEnumType(type) || type == EBitString;
}

void MirrorOctets(std::vector<BYTE>& octets)
{
    std::ranges::transform(octets, octets.begin(), ReverseBitsOfOctet);
}

// Into the last octets of the data, whose other bits stay.
void InsertBits(DWORD value, DWORD mask, CBinaryBuffer& data)
{
    DWORD bits = value << std::countr_zero(mask) & mask;
    for (size_t place = data.GetSize(); mask; bits >>= 8, mask >>= 8)
    {
        --place;
        data.WriteUInt8(static_cast<BYTE>((data.ReadUInt8(place) & ~mask) | bits), place);
    }
}

std::vector<BYTE> Take(std::span<const BYTE>& data, size_t count)
{
    if (count > data.size()) throw std::runtime_error("Invalid index at CBinaryBuffer::Read");
    const std::vector<BYTE> octets(data.begin(), data.begin() + count);
    data = data.subspan(count);
    return octets;
}

std::vector<BYTE> CopyRawValue(const CPrimitiveParameter& parameter)
{
    const std::span<const BYTE> value = parameter.GetRawValue();
    return {value.begin(), value.end()};
}

void Trace(const CLocation& here, const CPrimitiveParameter& parameter)
{
    if (!GetLogger().IsLogged(LOG_LEVEL_TRACE)) return;
    GetLogger().Log(LOG_LEVEL_TRACE, {}, here, L"Parameter name" + parameter.GetName(),
                    parameter.GetEngineeringValue());
}

void Trace(const CLocation& here, const wchar_t* message, BYTE constant)
{
    if (!GetLogger().IsLogged(LOG_LEVEL_TRACE)) return;
    GetLogger().Log(LOG_LEVEL_TRACE, {}, here, message, CConversions::char_to_bstr(constant));
}
}  // namespace

BYTE ReverseBitsOfOctet(BYTE octet)
{
    BYTE reversed = 0;
    for (int bit = 0; bit < 8; ++bit) reversed |= (octet >> bit & 1) << (7 - bit);
    return reversed;
}

CPrimitiveParameter* FindParameter(const IVirtualMemory& store, const CTransactionItem& item)
{
    switch (item.kind)
    {
    case CTransactionItem::Parameter:
        return store.GetPrimitiveParameter(item.parameterId);
    case CTransactionItem::Element:
        return dynamic_cast<CPrimitiveParameter*>(
            ResolveParameterReference(store, item.parameterId, item.elementPath));
    default:
        return nullptr;
    }
}

size_t CCommandDataBase::GetUnitSize(const CTransactionItem& item)
{
    return std::max<size_t>(item.unitSize, GetMaskOctetCount(item.mask));
}

bool CCommandDataBase::BitUnit::HasRoomFor(const CTransactionItem& item) const
{
    return !(item.mask & usedMask) && GetUnitSize(item) <= size;
}

void CCommandDataAssembler::AssembleData(std::span<const CTransactionItem> items, CBinaryBuffer& data,
                                         std::span<const BYTE> present) const
{
    const CLocation here("CCommandDataAssembler::AssembleData");
    const CAutoLock lock(*m_parameters.GetLock());  // edits applied meanwhile travel whole or not at all
    const IVirtualMemory& store = *m_parameters.GetCurrent();
    BitUnit unit;
    for (const CTransactionItem& item : items)
    {
        if (item.kind == CTransactionItem::Constant)
        {
            unit = {};
            data.AppendUInt8(item.constant);
            Trace(here, L"A constant is added", item.constant);
        }
        else if (const CPrimitiveParameter* const parameter = FindParameter(store, item))
        {
            Trace(here, *parameter);
            AssembleItem(item, *parameter, unit, data, present);
        }
    }
}

void CCommandDataAssembler::AssembleItem(const CTransactionItem& item, const CPrimitiveParameter& parameter,
                                         BitUnit& unit, CBinaryBuffer& data,
                                         std::span<const BYTE> present) const
{
    std::vector<BYTE> octets = CopyRawValue(parameter);
    if (!item.mask)
    {
        unit = {};
        if (!parameter.IsByteOrderNeutral()) ReverseBytes(octets.data(), octets.size());
        data.AppendBytes(octets.data(), octets.size());
        return;
    }
    if (!unit.HasRoomFor(item))
    {
        unit = {GetUnitSize(item)};
        present = present.subspan(std::min(data.GetSize(), present.size()));
        data.AppendBytes(Take(present, unit.size).data(), unit.size);
    }
    unit.usedMask |= item.mask;
    DWORD value = 0;
    std::memcpy(&value, octets.data(), std::min(octets.size(), sizeof(value)));
    InsertBits(value, item.mask, data);
}

void CFFCommandDataAssembler::AssembleItem(const CTransactionItem& item, const CPrimitiveParameter& parameter,
                                           BitUnit& unit, CBinaryBuffer& data,
                                           std::span<const BYTE> present) const
{
    if (!IsBitValueType(parameter.GetValueType()))
        return CCommandDataAssembler::AssembleItem(item, parameter, unit, data, present);

    unit = {};
    std::vector<BYTE> octets = CopyRawValue(parameter);
    MirrorOctets(octets);
    data.AppendBytes(octets.data(), octets.size());
}

void CCommandDataDisassembler::DisassembleData(std::span<const CTransactionItem> items,
                                               const _bstr_t& octets) const
{
    const CLocation here("CCommandDataDisassembler::DisassembleData");
    const CAutoLock lock(*m_parameters.GetLock());  // nobody sees a new status with the old value
    const IVirtualMemory& store = *m_parameters.GetCurrent();
    CBinaryBuffer buffer;
    buffer.FromHexString(octets, false);
    std::span<const BYTE> data = buffer.GetOctets();
    BitUnit unit;
    for (const CTransactionItem& item : items)
    {
        if (item.kind == CTransactionItem::Constant)
        {
            unit = {};
            Trace(here, L"A constant was in the response", Take(data, 1).front());
        }
        else if (const CPrimitiveParameter* const parameter = FindParameter(store, item))
        {
            DisassembleItem(item, *parameter, unit, data);
            Trace(here, *parameter);
        }
    }
}

void CCommandDataDisassembler::DisassembleItem(const CTransactionItem& item,
                                               const CPrimitiveParameter& parameter, BitUnit& unit,
                                               std::span<const BYTE>& data) const
{
    std::vector<BYTE> value(parameter.GetRawSize());
    if (item.mask)
    {
        if (!unit.HasRoomFor(item))
        {
            unit = {GetUnitSize(item)};
            for (const BYTE octet : Take(data, unit.size)) unit.number = unit.number << 8 | octet;
        }
        unit.usedMask |= item.mask;
        const DWORD bits = (unit.number & item.mask) >> std::countr_zero(item.mask);
        std::memcpy(value.data(), &bits, std::min(value.size(), sizeof(bits)));
    }
    else
    {
        unit = {};
        value = Take(data, value.size());
        if (!parameter.IsByteOrderNeutral()) ReverseBytes(value.data(), value.size());
    }
    m_parameters.GetCurrent()->WriteValue(parameter.GetId(), value);
}

void CFFCommandDataDisassembler::DisassembleItem(const CTransactionItem& item,
                                                 const CPrimitiveParameter& parameter, BitUnit& unit,
                                                 std::span<const BYTE>& data) const
{
    if (!IsBitValueType(parameter.GetValueType()))
        return CCommandDataDisassembler::DisassembleItem(item, parameter, unit, data);

    unit = {};
    std::vector<BYTE> value = Take(data, parameter.GetRawSize());
    MirrorOctets(value);
    m_parameters.GetCurrent()->WriteValue(parameter.GetId(), value);
}
