#pragma once

#include "DeviceModel/parameters/TypedParameter.h"
#include "DeviceModel/parameters/ValueWrapper.h"

// A text in a fixed number of octets. Each derived class knows one coding.
class CStringValueWrapper : public CValueWrapper
{
public:
    CStringValueWrapper(const ParameterData& data, ParameterID id, IVirtualMemory& store);

    _bstr_t ToString() const override { return Decode(GetOctets(CurrentImage)); }
    void SetFromString(const _bstr_t& text) override;

    virtual _bstr_t Normalise(const _bstr_t& typed) const { return typed; }

protected:
    virtual _bstr_t Decode(std::span<const BYTE> octets) const = 0;
    // A text that is too long is cut; hexadecimal digits of another number throw.
    virtual std::vector<BYTE> Encode(const _bstr_t& text) const = 0;
};

// Capital letters, digits and signs, four characters in three octets.
class CStringPackedAsciiValueWrapper : public CStringValueWrapper
{
public:
    using CStringValueWrapper::CStringValueWrapper;
    _bstr_t Normalise(const _bstr_t& typed) const override;

protected:
    _bstr_t Decode(std::span<const BYTE> octets) const override;
    std::vector<BYTE> Encode(const _bstr_t& text) const override;
};

// One octet a character. A change is not announced.
class CStringAsciiValueWrapper : public CStringValueWrapper
{
public:
    using CStringValueWrapper::CStringValueWrapper;

protected:
    _bstr_t Decode(std::span<const BYTE> octets) const override;
    std::vector<BYTE> Encode(const _bstr_t& text) const override;
};

// Printable ASCII characters, one octet each.
class CStringFFVisibleValueWrapper : public CStringAsciiValueWrapper
{
public:
    using CStringAsciiValueWrapper::CStringAsciiValueWrapper;

protected:
    _bstr_t Decode(std::span<const BYTE> octets) const override;
};

// Octets as hexadecimal digits, the first octet first.
class CStringFFOctetValueWrapper : public CStringValueWrapper
{
public:
    using CStringValueWrapper::CStringValueWrapper;
    _bstr_t Normalise(const _bstr_t& typed) const override;

protected:
    _bstr_t Decode(std::span<const BYTE> octets) const override;
    std::vector<BYTE> Encode(const _bstr_t& text) const override;
};

// Bits as 0x and hexadecimal digits, the last octet first.
class CStringBitStringValueWrapper : public CStringValueWrapper
{
public:
    using CStringValueWrapper::CStringValueWrapper;
    _bstr_t Normalise(const _bstr_t& typed) const override;  // without the 0x

protected:
    _bstr_t Decode(std::span<const BYTE> octets) const override;
    std::vector<BYTE> Encode(const _bstr_t& text) const override;
};

class CStringParameter : public CPrimitiveParameter
{
public:
    CStringValueWrapper* GetValueWrapper() const override = 0;

    DWORD GetMaxLength() const { return GetData().length; }  // in characters, octets or bits
    DWORD GetFieldLength() const;  // the characters for which a field of a page must have room
    bool SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText) override;

    void SetDefaultValue(CLiteral text);  // throws unless the text can be stored as it stands
    _bstr_t GetDefaultValue() const;
    void ApplyDefaultValue() override;

protected:
    using CPrimitiveParameter::CPrimitiveParameter;

private:
    bool CanStore(const _bstr_t& text, _bstr_t& errorText) const;
};

using CStringPackedAsciiParameter = CParameterWith<CStringPackedAsciiValueWrapper, CStringParameter>;
using CStringAsciiParameter = CParameterWith<CStringAsciiValueWrapper, CStringParameter>;
using CStringFFVisibleParameter = CParameterWith<CStringFFVisibleValueWrapper, CStringParameter>;
using CStringBitStringParameter = CParameterWith<CStringBitStringValueWrapper, CStringParameter>;

class COctetStringParameter : public CParameterWith<CStringFFOctetValueWrapper, CStringParameter>
{
public:
    using CParameterWith::CParameterWith;
    _bstr_t GetUnit() const override;  // "hex" unless it has another
};
