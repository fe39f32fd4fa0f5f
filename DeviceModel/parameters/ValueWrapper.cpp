#include "DeviceModel/parameters/ValueWrapper.h"

#include <algorithm>
#include <stdexcept>

#include "DeviceModel/parameters/BinaryBuffer.h"
#include "DeviceModel/parameters/VirtualMemory.h"

CValueWrapper::CValueWrapper(EValueType type, size_t size, ParameterID parameterId, IVirtualMemory& store)
    : m_store(store), m_parameterId(parameterId),
      m_offset(static_cast<DWORD>(store.GetImage(MainImage)->GetSize())), m_size(static_cast<DWORD>(size)),
      m_type(type)
{
    GetImage(MainImage);
}

int64_t CValueWrapper::GetInt64() const
{
    throw std::exception();
}
void CValueWrapper::SetInt64(int64_t)
{
    throw std::exception();
}
void CValueWrapper::SetFromString(const _bstr_t&)
{
    throw std::exception();
}
double CValueWrapper::GetNumber(NumberAccess) const
{
    throw std::exception();
}
void CValueWrapper::SetNumber(NumberAccess, double)
{
    throw std::exception();
}

void CValueWrapper::SetRawBytes(std::span<const BYTE> octets)
{
    CheckLength(octets);
    GetImage(CurrentImage).Write(octets.data(), m_size, m_offset);
    GetImage(MainImage).Write(octets.data(), m_size, m_offset);
}

bool CValueWrapper::IsEqual(const CValueWrapper& other) const
{
    return std::ranges::equal(GetOctets(MainImage), other.GetOctets(MainImage));
}

bool CValueWrapper::IsEqualIn(const CBinaryBuffer& image) const
{
    const std::span<const BYTE> octets = GetOctets(MainImage);
    return image.GetSize() >= m_offset + m_size &&
           std::ranges::equal(octets, image.GetOctets().subspan(m_offset, m_size));
}

bool CValueWrapper::IsUnchanged() const
{
    return std::ranges::equal(GetOctets(CurrentImage), GetOctets(MainImage));
}

void CValueWrapper::CommitValue()
{
    GetImage(MainImage).Write(GetOctets(CurrentImage).data(), m_size, m_offset);
}

void CValueWrapper::CommitFrom(const CBinaryBuffer& image)
{
    auto [committed, current] = TakeSnapshot();
    const bool isOpen = committed != current;
    image.Read(committed.data(), m_size, m_offset);
    Restore({committed, isOpen ? current : committed});
}

void CValueWrapper::RevertValue()
{
    GetImage(CurrentImage).Write(GetOctets(MainImage).data(), m_size, m_offset);
}

CValueWrapper::Snapshot CValueWrapper::TakeSnapshot() const
{
    const std::span<const BYTE> committed = GetOctets(MainImage);
    const std::span<const BYTE> current = GetOctets(CurrentImage);
    return {std::vector(committed.begin(), committed.end()), std::vector(current.begin(), current.end())};
}

void CValueWrapper::Restore(const Snapshot& snapshot)
{
    Write(0, snapshot.current);
    GetImage(MainImage).Write(snapshot.committed.data(), m_size, m_offset);
}

std::span<const BYTE> CValueWrapper::GetOctets(ImageKind kind) const
{
    return GetImage(kind).GetOctets().subspan(m_offset, m_size);
}

void CValueWrapper::Write(size_t start, std::span<const BYTE> octets)
{
    GetImage(CurrentImage).Write(octets.data(), octets.size(), m_offset + start);
}

void CValueWrapper::Announce() const
{
    m_store.NotifyValueChanged(m_parameterId);
}

void CValueWrapper::CheckLength(std::span<const BYTE> octets) const
{
    if (octets.size() < m_size) throw std::runtime_error("Invalid index at CBinaryBuffer::Read");
}

CBinaryBuffer& CValueWrapper::GetImage(ImageKind kind) const
{
    const size_t end = m_offset + m_size;
    // An older data set can be shorter than the layout.
    for (const ImageKind each : {MainImage, CurrentImage})
        if (CBinaryBuffer* const image = m_store.GetImage(each); image->GetSize() < end)
            image->Write(nullptr, 0, end);
    return *m_store.GetImage(kind);
}
