/*
 * Declares the octet buffer and two helpers for octets. The typed methods are thin: Append,
 * WriteNumber and ReadNumber do the work, and the argument or result type sets the width. The
 * 24-bit methods stand apart because C++ has no such type. Byte order is applied at the moment of
 * access and is not stored with the data, so whoever reads must use the setting under which the
 * data was written.
 */
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/com/Com.h"

void ReverseBytes(BYTE* octets, size_t count);
_bstr_t ToHexString(std::span<const BYTE> octets);  // capital letters

// Octets that grow as values are appended: the image of a data set, or the data of a command. Numbers stand
// in the machine's order unless the buffer reverses them.
class CBinaryBuffer
{
public:
    CBinaryBuffer() = default;
    // Reserves memory only; the size is still 0 and the first append goes to offset 0.
    explicit CBinaryBuffer(size_t capacity) { EnsureSize(capacity); }

    void Clear();
    // Null when empty. The pointer is good until the buffer grows, is cleared or gets new content.
    const BYTE* GetData() const { return m_data.empty() ? nullptr : m_data.data(); }
    size_t GetSize() const { return m_data.size(); }
    // A view, not a copy, with the same lifetime as the pointer from GetData.
    std::span<const BYTE> GetOctets() const { return m_data; }
    // Compares size and octets. Byte order setting and capacity do not count, so two buffers can
    // be equal and still read as different numbers.
    bool IsEqual(const CBinaryBuffer& other) const { return m_data == other.m_data; }
    bool Differs(const CBinaryBuffer& other) const { return !IsEqual(other); }
    // Applies to later calls only; octets already stored are not turned round.
    void SetReverseByteOrder(bool reverse) { m_reverse = reverse; }

    void EnsureSize(size_t capacity);  // room for as many octets; the size stays
    void Assign(std::span<const BYTE> octets);
    // Gives the number of octets that were there.
    size_t Read(BYTE* destination, size_t count, size_t offset) const;
    // Gives the new size. Writing past the end leaves zeros in between.
    size_t Write(const BYTE* octets, size_t count, size_t offset);

    // Each gives the offset of the new value.
    size_t AppendBytes(const BYTE* octets, size_t count);
    // The parameter type picks the width: this appends one octet, AppendInt16 two, AppendDouble
    // eight.
    size_t AppendInt8(int8_t value) { return Append(value); }
    size_t AppendInt16(int16_t value) { return Append(value); }
    // Takes a 32-bit value but stores three octets, so it cannot use the Append template, which
    // would write four.
    size_t AppendInt24(int32_t value);
    size_t AppendInt32(int32_t value) { return Append(value); }
    size_t AppendInt64(int64_t value) { return Append(value); }
    size_t AppendUInt8(uint8_t value) { return Append(value); }
    size_t AppendUInt16(uint16_t value) { return Append(value); }
    size_t AppendUInt24(uint32_t value);
    size_t AppendUInt32(uint32_t value) { return Append(value); }
    size_t AppendFloat(float value) { return Append(value); }
    size_t AppendDouble(double value) { return Append(value); }

    // Overwrites what is at the offset and extends the buffer if the value reaches past the end. A
    // 32-bit value written at offset 2 of an empty buffer makes it 6 octets long.
    void WriteInt8(int8_t value, size_t offset) { WriteNumber(&value, sizeof(value), offset); }
    void WriteInt16(int16_t value, size_t offset) { WriteNumber(&value, sizeof(value), offset); }
    void WriteInt24(int32_t value, size_t offset);
    void WriteInt32(int32_t value, size_t offset) { WriteNumber(&value, sizeof(value), offset); }
    void WriteInt64(int64_t value, size_t offset) { WriteNumber(&value, sizeof(value), offset); }
    void WriteUInt8(uint8_t value, size_t offset) { WriteNumber(&value, sizeof(value), offset); }
    void WriteUInt16(uint16_t value, size_t offset) { WriteNumber(&value, sizeof(value), offset); }
    void WriteUInt24(uint32_t value, size_t offset);
    void WriteUInt32(uint32_t value, size_t offset) { WriteNumber(&value, sizeof(value), offset); }
    void WriteFloat(float value, size_t offset) { WriteNumber(&value, sizeof(value), offset); }
    void WriteDouble(double value, size_t offset) { WriteNumber(&value, sizeof(value), offset); }

    // An offset past the end throws; octets missing at the end count as zero.
    int8_t ReadInt8(size_t offset) const { return ReadNumber<int8_t>(offset); }
    int16_t ReadInt16(size_t offset) const { return ReadNumber<int16_t>(offset); }
    // Unlike ReadUInt24 it has to extend the sign, so it is more than a call of ReadNumber.
    int32_t ReadInt24(size_t offset) const;
    int32_t ReadInt32(size_t offset) const { return ReadNumber<int32_t>(offset); }
    int64_t ReadInt64(size_t offset) const { return ReadNumber<int64_t>(offset); }
    uint8_t ReadUInt8(size_t offset) const { return ReadNumber<uint8_t>(offset); }
    uint16_t ReadUInt16(size_t offset) const { return ReadNumber<uint16_t>(offset); }
    // Fills three octets of the result; the fourth keeps the zero it was initialised with.
    uint32_t ReadUInt24(size_t offset) const { return ReadNumber<uint32_t>(offset, 3); }
    uint32_t ReadUInt32(size_t offset) const { return ReadNumber<uint32_t>(offset); }
    float ReadFloat(size_t offset) const { return ReadNumber<float>(offset); }
    double ReadDouble(size_t offset) const { return ReadNumber<double>(offset); }

    // The leading colons are needed: inside the class the member's name hides the free function.
    _bstr_t ToHexString() const { return ::ToHexString(m_data); }
    void FromHexString(const _bstr_t& text, bool ignoreBlanks);

private:
    template <class Number>
    size_t Append(Number value)
    {
        // Taken before the write, because the old size is where the new value begins.
        const size_t offset = GetSize();
        WriteNumber(&value, sizeof(value), offset);
        return offset;
    }
    template <class Number>
    Number ReadNumber(size_t offset, size_t width = sizeof(Number)) const
    {
        // Must start at zero, because a read near the end fills only part of it and the rest
        // counts as zero octets.
        Number value{};
        ReadOctets(&value, width, offset);
        return value;
    }
    void WriteNumber(const void* value, size_t width, size_t offset);
    void ReadOctets(void* value, size_t width, size_t offset) const;

    std::vector<BYTE> m_data;
    // Clear and Assign leave it as it is, so a buffer can be reused without setting it again.
    bool m_reverse = false;
};
