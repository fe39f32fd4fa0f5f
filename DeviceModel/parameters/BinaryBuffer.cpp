/*
 * Implements a growing row of octets with typed access at any offset. Numbers of every width pass
 * through WriteNumber and ReadOctets, the two places where the byte order of a number is applied,
 * while Read and Write move plain octets. Write is also where the buffer grows.
 */
#include "DeviceModel/parameters/BinaryBuffer.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <stdexcept>

#include "framework/foundation/Conversions.h"

namespace
{
// Derives from bad_alloc so that handlers for lack of memory catch it too. The text is a literal,
// as building one could need memory again.
class CNoMemory : public std::bad_alloc
{
public:
    const char* what() const noexcept override { return "No memory at CBinaryBuffer::EnsureSize"; }
};

constexpr uint32_t MaximumUInt24 = 0xFFFFFF;
constexpr int32_t MaximumInt24 = 0x7FFFFF;
constexpr size_t Width24 = 3;
}  // namespace

void ReverseBytes(BYTE* octets, size_t count)
{
    std::reverse(octets, octets + count);
}

_bstr_t ToHexString(std::span<const BYTE> octets)
{
    return octets.empty() ? _bstr_t(L"") : CConversions::to_hex_string(octets.data(), octets.size());
}

void CBinaryBuffer::Clear()
{
    // Swapping with an empty vector gives the memory back, which clear() would not do. The byte
    // order setting stays.
    std::vector<BYTE>().swap(m_data);
}

void CBinaryBuffer::EnsureSize(size_t capacity)
{
    try
    {
        // A capacity below the present one changes nothing. Both length_error and bad_alloc end up
        // as CNoMemory.
        m_data.reserve(capacity);
    }
    catch (const std::exception&)
    {
        throw CNoMemory();
    }
}

void CBinaryBuffer::Assign(std::span<const BYTE> octets)
{
    const std::vector<BYTE> copy(octets.begin(), octets.end());  // they can be its own
    m_data = copy;  // in its place: another thread may be reading from it
}

size_t CBinaryBuffer::Read(BYTE* destination, size_t count, size_t offset) const
{
    // An offset equal to the size throws as well, so reading from an empty buffer always does.
    if (offset >= m_data.size()) throw std::runtime_error("Invalid index at CBinaryBuffer::Read");

    // With 10 octets, a request for 4 at offset 8 copies 2 and returns 2.
    const size_t available = std::min(count, m_data.size() - offset);
    std::copy_n(m_data.begin() + offset, available, destination);
    return available;
}

size_t CBinaryBuffer::Write(const BYTE* octets, size_t count, size_t offset)
{
    if (offset + count > m_data.size())
    {
        // At least doubling the capacity keeps a series of small appends from reallocating each
        // time. With a capacity of 16, a need for 17 reserves 32, and a need for 40 reserves 40.
        if (offset + count > m_data.capacity()) EnsureSize(std::max(offset + count, 2 * m_data.capacity()));
        m_data.resize(offset + count);
    }
    // With a count of zero the pointers may be null, which memmove does not allow.
    if (count) std::memmove(m_data.data() + offset, octets, count);
    return m_data.size();
}

size_t CBinaryBuffer::AppendBytes(const BYTE* octets, size_t count)
{
    const size_t offset = GetSize();
    Write(octets, count, offset);
    // The block is reversed as a whole, like one long number: 01 02 03 is stored as 03 02 01.
    if (m_reverse) ReverseBytes(m_data.data() + offset, count);
    return offset;
}

size_t CBinaryBuffer::AppendUInt24(uint32_t value)
{
    // Tested before anything is written, so a value that is refused leaves the buffer as it was.
    if (value > MaximumUInt24) throw std::range_error("Value is too large for an UInt24");
    const size_t offset = GetSize();
    WriteUInt24(value, offset);
    return offset;
}

size_t CBinaryBuffer::AppendInt24(int32_t value)
{
    if (value > MaximumInt24) throw std::range_error("Value is too large for an Int24");
    const size_t offset = GetSize();
    WriteInt24(value, offset);
    return offset;
}

void CBinaryBuffer::WriteUInt24(uint32_t value, size_t offset)
{
    if (value > MaximumUInt24) throw std::range_error("Value is too large for UInt24");
    WriteNumber(&value, Width24, offset);
}

void CBinaryBuffer::WriteInt24(int32_t value, size_t offset)
{
    if (value > MaximumInt24) throw std::range_error("Value is too large for Int24");
    WriteNumber(&value, Width24, offset);
}

int32_t CBinaryBuffer::ReadInt24(size_t offset) const
{
    const int32_t value = static_cast<int32_t>(ReadUInt24(offset));
    // Restores the sign that three octets cannot carry into the fourth: 0xFFFFFE becomes -2 and
    // 0x800000 becomes -8388608.
    return value > MaximumInt24 ? value - 0x1000000 : value;
}

void CBinaryBuffer::FromHexString(const _bstr_t& text, bool ignoreBlanks)
{
    Assign(CConversions::to_byte_array(text, ignoreBlanks));
}

void CBinaryBuffer::WriteNumber(const void* value, size_t width, size_t offset)
{
    Write(static_cast<const BYTE*>(value), width, offset);
    // Reversed inside the buffer, so the caller's value is not changed.
    if (m_reverse) ReverseBytes(m_data.data() + offset, width);
}

void CBinaryBuffer::ReadOctets(void* value, size_t width, size_t offset) const
{
    BYTE* const octets = static_cast<BYTE*>(value);
    Read(octets, width, offset);
    // The full width is reversed even when fewer octets were left. If 12 is the last octet and two
    // are wanted, the value's octets 12 00 become 00 12, so the missing one still counts as the
    // zero at the end.
    if (m_reverse) ReverseBytes(octets, width);
}
