#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"

class CBinaryBuffer;
class IVirtualMemory;

enum ImageKind
{
    MainImage,
    CurrentImage,  // the working copy, or the main image where there is none
};

// The number types in which a value can be read and written, and the parts of dates and times.
enum NumberAccess : WORD
{
    AsInt8 = 0x0001,
    AsInt16 = 0x0002,
    AsInt32 = 0x0004,
    AsUInt8 = 0x0008,
    AsUInt16 = 0x0010,
    AsUInt32 = 0x0020,
    AsFloat = 0x0040,
    AsDouble = 0x0080,
    AsDayOfMonth = 0x0100,
    AsMonth = 0x0200,
    AsYear = 0x0400,
    AsMilliseconds = 0x0800,
    AsDays = 0x1000,
};

// One value in the images of a store, at a place that never changes. Typed values are read and written in the
// current image. A type that the value does not offer throws.
class CValueWrapper
{
public:
    CValueWrapper(const CValueWrapper&) = delete;
    CValueWrapper& operator=(const CValueWrapper&) = delete;
    virtual ~CValueWrapper() = default;

    int8_t GetInt8() const { return static_cast<int8_t>(GetNumber(AsInt8)); }
    int16_t GetInt16() const { return static_cast<int16_t>(GetNumber(AsInt16)); }
    int32_t GetInt32() const { return static_cast<int32_t>(GetNumber(AsInt32)); }
    uint8_t GetUInt8() const { return static_cast<uint8_t>(GetNumber(AsUInt8)); }
    uint16_t GetUInt16() const { return static_cast<uint16_t>(GetNumber(AsUInt16)); }
    uint32_t GetUInt32() const { return static_cast<uint32_t>(GetNumber(AsUInt32)); }
    virtual int64_t GetInt64() const;
    uint64_t GetUInt64() const { return static_cast<uint64_t>(GetInt64()); }
    float GetFloat() const { return static_cast<float>(GetNumber(AsFloat)); }
    double GetDouble() const { return GetNumber(AsDouble); }
    WORD GetDayOfMonth() const { return static_cast<WORD>(GetNumber(AsDayOfMonth)); }
    WORD GetMonth() const { return static_cast<WORD>(GetNumber(AsMonth)); }
    WORD GetYear() const { return static_cast<WORD>(GetNumber(AsYear)); }
    DWORD GetMilliseconds() const { return static_cast<DWORD>(GetNumber(AsMilliseconds)); }
    WORD GetDays() const { return static_cast<WORD>(GetNumber(AsDays)); }

    // A new value is announced to the store, which runs the relations of the parameter.
    void SetInt8(int8_t value) { SetNumber(AsInt8, value); }
    void SetInt16(int16_t value) { SetNumber(AsInt16, value); }
    void SetInt32(int32_t value) { SetNumber(AsInt32, value); }
    void SetUInt8(uint8_t value) { SetNumber(AsUInt8, value); }
    void SetUInt16(uint16_t value) { SetNumber(AsUInt16, value); }
    void SetUInt32(uint32_t value) { SetNumber(AsUInt32, value); }
    virtual void SetInt64(int64_t value);
    void SetUInt64(uint64_t value) { SetInt64(static_cast<int64_t>(value)); }
    void SetFloat(float value) { SetNumber(AsFloat, value); }
    void SetDouble(double value) { SetNumber(AsDouble, value); }
    void SetDayOfMonth(WORD day) { SetNumber(AsDayOfMonth, day); }
    void SetMonth(WORD month) { SetNumber(AsMonth, month); }
    void SetYear(WORD year) { SetNumber(AsYear, year); }
    void SetMilliseconds(DWORD milliseconds) { SetNumber(AsMilliseconds, milliseconds); }
    void SetDays(WORD days) { SetNumber(AsDays, days); }

    virtual _bstr_t ToString() const = 0;
    virtual void SetFromString(const _bstr_t& text);

    // The octets as they stand in the image.
    size_t GetSize() const { return m_size; }
    const BYTE* GetDataPointer() const { return GetOctets(MainImage).data(); }  // until the image grows
    virtual void SetRawBytes(std::span<const BYTE> octets);  // into both images, without announcing it

    bool IsNumeric() const
    {
        return IsNumberType(m_type);
    }                                                // so are enumerations: they are stored as numbers
    bool IsEqual(const CValueWrapper& other) const;  // in the main images
    bool IsEqualIn(const CBinaryBuffer& image) const;
    bool IsUnchanged() const;  // the working copy holds the committed value
    void CommitValue();
    void CommitFrom(const CBinaryBuffer& image);  // an open edit stays
    void RevertValue();

    // Takes back a change that did not hold; an edit that was open is open again. Nothing is announced.
    struct Snapshot
    {
        std::vector<BYTE> committed;
        std::vector<BYTE> current;
    };
    Snapshot TakeSnapshot() const;
    void Restore(const Snapshot& snapshot);

    IVirtualMemory& GetStore() const { return m_store; }

protected:
    // Reserves the octets at the end of the store's images, filled with zeros.
    CValueWrapper(EValueType type, size_t size, ParameterID parameterId, IVirtualMemory& store);

    virtual double GetNumber(NumberAccess access) const;
    virtual void SetNumber(NumberAccess access, double value);

    std::span<const BYTE> GetOctets(ImageKind kind) const;
    void Write(size_t start, std::span<const BYTE> octets);  // into the current image, without announcing it
    void Announce() const;
    void CheckLength(std::span<const BYTE> octets) const;  // too short throws
    EValueType GetType() const { return m_type; }

private:
    CBinaryBuffer& GetImage(ImageKind kind) const;

    IVirtualMemory& m_store;
    const ParameterID m_parameterId;
    const DWORD m_offset;
    const DWORD m_size;
    const EValueType m_type;
};

// As long as it lives, the value is the committed one: an open edit comes back after it. Under the store's
// lock.
class CWithoutEdit
{
public:
    explicit CWithoutEdit(CValueWrapper& value) : m_value(value), m_edited(value.TakeSnapshot())
    {
        value.RevertValue();
    }
    CWithoutEdit(const CWithoutEdit&) = delete;
    CWithoutEdit& operator=(const CWithoutEdit&) = delete;
    ~CWithoutEdit() { m_value.Restore(m_edited); }

private:
    CValueWrapper& m_value;
    const CValueWrapper::Snapshot m_edited;
};
