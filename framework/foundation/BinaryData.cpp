#include "framework/foundation/BinaryData.h"

#include <algorithm>
#include <stdexcept>

#include "framework/foundation/Conversions.h"

namespace
{
template <class Number>
Number ReadNumber(const CBinaryData& data, DWORD offset, bool bigEndian)
{
    BYTE octets[sizeof(Number)] = {};  // what is missing at the end counts as zero
    data.Read(octets, sizeof(octets), offset);
    if (bigEndian) CBinaryData::SwapBytes(octets, sizeof(octets));

    Number result;
    memcpy(&result, octets, sizeof(result));
    return result;
}
}  // namespace

void CBinaryData::Clear()
{
    m_data.clear();
    m_data.shrink_to_fit();
}

void CBinaryData::SetData(const BYTE* data, DWORD length)
{
    if (data && length)
        m_data.assign(data, data + length);
    else
        Clear();
}

void CBinaryData::SetFromHexString(const _bstr_t& text, bool ignoreBlanks)
{
    m_data = CConversions::to_byte_array(text, ignoreBlanks);
}

_bstr_t CBinaryData::ToHexString() const
{
    return CConversions::to_hex_string(GetData(), GetSize());
}

DWORD CBinaryData::Read(BYTE* destination, DWORD count, DWORD offset) const
{
    if (offset >= GetSize()) throw std::runtime_error("Invalid index at CBinaryData::Read");

    const DWORD available = std::min(count, GetSize() - offset);
    std::copy_n(m_data.begin() + offset, available, destination);
    return available;
}

WORD CBinaryData::ReadWord(DWORD offset) const
{
    return ReadNumber<WORD>(*this, offset, m_byteOrder == 1);
}

DWORD CBinaryData::ReadDWord(DWORD offset) const
{
    return ReadNumber<DWORD>(*this, offset, m_byteOrder == 1);
}

void CBinaryData::SwapBytes(BYTE* data, DWORD length)
{
    std::reverse(data, data + length);
}
