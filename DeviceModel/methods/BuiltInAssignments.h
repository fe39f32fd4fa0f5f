#pragma once

#include "DeviceModel/methods/BuiltInBase.h"

class CPrimitiveParameter;
class IVirtualMemory;

// A number into a number or an enumeration. An integer keeps the low bits of the whole part.
class CBuiltInValueAssign : public CBuiltInBasicBase
{
public:
    CBuiltInValueAssign(IVirtualMemory& store, ParameterID id, double value)
        : m_store(store), m_id(id), m_value(value)
    {
    }
    void Execute() override;

private:
    IVirtualMemory& m_store;
    const ParameterID m_id;
    const double m_value;
};

// One parameter's value into another one of the same type, through the text that the user would see.
class CBuiltInVarAssign : public CBuiltInBasicBase
{
public:
    CBuiltInVarAssign(IVirtualMemory& store, ParameterID destination, ParameterID source)
        : m_store(store), m_destination(destination), m_source(source)
    {
    }
    void Execute() override;

private:
    IVirtualMemory& m_store;
    const ParameterID m_destination;
    const ParameterID m_source;
};

// What a value of an enumeration, or a bit, is called in the user's language.
class CBuiltInGetStatusString : public CBuiltInBasicBase
{
public:
    CBuiltInGetStatusString(IVirtualMemory& store, ParameterID id, DWORD status)
        : m_store(store), m_id(id), m_status(status)
    {
    }
    void Execute() override;  // throws for an unknown parameter
    _bstr_t GetStatusText() const { return m_statusText; }

private:
    IVirtualMemory& m_store;
    const ParameterID m_id;
    const DWORD m_status;
    _bstr_t m_statusText = L"";
};

// There is no dictionary beside the language texts, so this one does nothing.
class CBuiltInGetDictionaryString : public CBuiltInBasicBase
{
};

// Sets a parameter from a text. One that is refused changes nothing, although a number outside the range is
// written before it is checked.
bool SetFromTextOrKeep(CPrimitiveParameter& parameter, const _bstr_t& text);
