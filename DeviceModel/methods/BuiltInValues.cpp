/*
 * Moves single values between a method and one parameter of a store. Each Execute hands a lambda
 * to TransferNumber or TransferString, which locks the store, looks the parameter up, tests its
 * type and then runs the lambda on the value wrapper. Numbers end in Success or Refused, strings
 * in Done or NotDone. An unsuitable type and an exception give the same negative result, so a
 * caller cannot tell them apart by it.
 */
#include "DeviceModel/methods/BuiltInValues.h"

#include <algorithm>

#include "DeviceModel/parameters/VirtualMemory.h"
#include "framework/foundation/Guard.h"

namespace
{
bool IsFloat(EValueType type)
{
    return type == EFloat;
}

bool IsSigned32(EValueType type)
{
    // A range test on the enumerators, so it relies on their order in EValueType; a type inserted
    // between EInt8 and EInt32 would be accepted too.
    return type >= EInt8 && type <= EInt32;
}

bool IsUnsigned32(EValueType type)
{
    return (type >= EUInt8 && type <= EUInt32) || (type >= EIndex8 && type <= EIndex32) || IsEnumType(type) ||
           IsBitEnumType(type);
}

bool IsSupportedParameterType(EValueType type)
{
    return type == EFFVisible || type == EBitString || type == EOctetString;
}
}  // namespace

template <class Transfer>
void CBuiltInValueBase::TransferNumber(const CLocation& here, IsSupportedType isSupported, Transfer transfer)
{
    const auto execute = [&]
    {
        // One lock spans the type test and the transfer, so the value cannot change hands between
        // the two. It is released before the result is set.
        const CAutoLock lock(*m_store.GetLock());
        const CPrimitiveParameter& parameter = *m_store.GetPrimitiveParameter(m_id);
        if (!isSupported(parameter.GetValueType())) return false;
        transfer(*parameter.GetValueWrapper());
        return true;
    };
    m_result = GuardResult(here, false, execute) ? BuiltInResult::Success : BuiltInResult::Refused;
}

// The transfer gets the value and the number of its octets that count, and tells whether it was possible.
template <class Transfer>
void CBuiltInValueBase::TransferString(const CLocation& here, Transfer transfer)
{
    const auto execute = [&]
    {
        const CAutoLock lock(*m_store.GetLock());
        const CPrimitiveParameter& parameter = *m_store.GetPrimitiveParameter(m_id);
        if (!IsSupportedParameterType(parameter.GetValueType())) return false;
        CValueWrapper& value = *parameter.GetValueWrapper();
        // The text can be shorter than the storage: with 16 octets of storage and a text of 5
        // characters, the transfer gets 5.
        return transfer(value,
                        static_cast<LONG>(std::min<size_t>(value.ToString().length(), value.GetSize())));
    };
    m_result = GuardResult(here, false, execute) ? BuiltInResult::Done : BuiltInResult::NotDone;
}

void CBuiltInPutFloatValue::Execute()
{
    TransferNumber("CBuiltInPutFloatValue::Execute", IsFloat,
                   [this](CValueWrapper& value) { value.SetFloat(m_operand); });
}

void CBuiltInGetFloatValue::Execute()
{
    TransferNumber("CBuiltInGetFloatValue::Execute", IsFloat,
                   [this](const CValueWrapper& value) { m_operand = value.GetFloat(); });
}

void CBuiltInPutSignedValue::Execute()
{
    // The operand is a reference, so the value written is the one it has when Execute runs, not
    // when the built-in was created.
    TransferNumber("CBuiltInPutSignedValue::Execute", IsSigned32,
                   [this](CValueWrapper& value) { value.SetInt32(m_operand); });
}

void CBuiltInGetSignedValue::Execute()
{
    TransferNumber("CBuiltInGetSignedValue::Execute", IsSigned32,
                   [this](const CValueWrapper& value) { m_operand = value.GetInt32(); });
}

void CBuiltInPutUnsignedValue::Execute()
{
    TransferNumber("CBuiltInPutUnsignedValue::Execute", IsUnsigned32,
                   [this](CValueWrapper& value) { value.SetUInt32(m_operand); });
}

void CBuiltInGetUnsignedValue::Execute()
{
    TransferNumber("CBuiltInGetUnsignedValue::Execute", IsUnsigned32,
                   [this](const CValueWrapper& value) { m_operand = value.GetUInt32(); });
}

void CBuiltInPutStringValue::Execute()
{
    const auto put = [this](CValueWrapper& value, LONG used)
    {
        if (m_length < 0 || m_length > used) return false;
        std::vector<BYTE> octets(value.GetDataPointer(), value.GetDataPointer() + value.GetSize());
        // Clears the old text first, so that a shorter one leaves no tail. With 5 octets in use
        // and 2 given, octets 0 and 1 are new, 2 to 4 become zero, and those from 5 on stay as
        // they were.
        std::fill_n(octets.begin(), used, 0);
        std::copy_n(m_octets, m_length, octets.begin());
        value.SetRawBytes(octets);
        return true;
    };
    TransferString("CBuiltInPutStringValue::Execute", put);
}

void CBuiltInGetStringValue::Execute()
{
    const auto get = [this](const CValueWrapper& value, LONG used)
    {
        // A buffer that is too small gets nothing, not a part, and the caller's length stays
        // unchanged.
        if (m_length < used) return false;
        std::copy_n(value.GetDataPointer(), used, m_buffer);
        m_length = used;
        return true;
    };
    TransferString("CBuiltInGetStringValue::Execute", get);
}
