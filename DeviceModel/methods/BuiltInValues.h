#pragma once

#include "DeviceModel/methods/BuiltInBase.h"
#include "DeviceModel/parameters/NumericParameter.h"

class CLocation;
class IVirtualMemory;

// Moves a value into or out of one parameter of a store. A parameter of a type that the built-in does not
// know is left alone; a failure is logged. Both show in the result only.
class CBuiltInValueBase : public CBuiltInBasicBase
{
protected:
    CBuiltInValueBase(IVirtualMemory& store, ParameterID id) : m_store(store), m_id(id) {}

    using IsSupportedType = bool (*)(EValueType);
    template <class Transfer>
    void TransferNumber(const CLocation& here, IsSupportedType isSupported, Transfer transfer);
    template <class Transfer>
    void TransferString(const CLocation& here, Transfer transfer);

private:
    IVirtualMemory& m_store;
    const ParameterID m_id;
};

// With the value to put, or the variable to fill.
template <class Operand>
class CBuiltInValueWith : public CBuiltInValueBase
{
public:
    CBuiltInValueWith(IVirtualMemory& store, ParameterID id, Operand operand)
        : CBuiltInValueBase(store, id), m_operand(operand)
    {
    }

protected:
    Operand m_operand;
};

class CBuiltInPutFloatValue : public CBuiltInValueWith<float>
{
public:
    using CBuiltInValueWith::CBuiltInValueWith;
    void Execute() override;
};

class CBuiltInGetFloatValue : public CBuiltInValueWith<CFloatParameter&>
{
public:
    using CBuiltInValueWith::CBuiltInValueWith;
    void Execute() override;
};

class CBuiltInPutSignedValue : public CBuiltInValueWith<const CInt32Parameter&>
{
public:
    using CBuiltInValueWith::CBuiltInValueWith;
    void Execute() override;
};

class CBuiltInGetSignedValue : public CBuiltInValueWith<CInt32Parameter&>
{
public:
    using CBuiltInValueWith::CBuiltInValueWith;
    void Execute() override;
};

// These two also serve indexes, enumerations and bits.
class CBuiltInPutUnsignedValue : public CBuiltInValueWith<DWORD>
{
public:
    using CBuiltInValueWith::CBuiltInValueWith;
    void Execute() override;
};

class CBuiltInGetUnsignedValue : public CBuiltInValueWith<CUInt32Parameter&>
{
public:
    using CBuiltInValueWith::CBuiltInValueWith;
    void Execute() override;
};

// Visible, bit and octet strings. They reach as many octets as the present value's text has characters.
class CBuiltInPutStringValue : public CBuiltInValueBase
{
public:
    CBuiltInPutStringValue(IVirtualMemory& store, ParameterID id, const BYTE* octets, LONG length)
        : CBuiltInValueBase(store, id), m_octets(octets), m_length(length)
    {
    }
    void Execute() override;

private:
    const BYTE* const m_octets;
    const LONG m_length;
};

class CBuiltInGetStringValue : public CBuiltInValueBase
{
public:
    // The length is that of the buffer, and afterwards the number of octets in it.
    CBuiltInGetStringValue(IVirtualMemory& store, ParameterID id, BYTE* buffer, LONG& length)
        : CBuiltInValueBase(store, id), m_buffer(buffer), m_length(length)
    {
    }
    void Execute() override;

private:
    BYTE* const m_buffer;
    LONG& m_length;
};
