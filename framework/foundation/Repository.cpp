#include "framework/foundation/Repository.h"

#include <stdexcept>

#include "framework/foundation/StringUtilities.h"

void CRepository::SetItem(const _bstr_t& key, const _variant_t& value)
{
    _variant_t copy;  // without a reference into the caller's memory
    _com_util::CheckError(VariantCopyInd(&copy, const_cast<_variant_t*>(&value)));
    m_items[std::wstring(ToView(key))] = copy;
    m_dirty = true;
}

_variant_t CRepository::GetItem(const _bstr_t& key) const
{
    const auto item = m_items.find(std::wstring(ToView(key)));
    if (item == m_items.end()) throw std::runtime_error("CRepository: Item not found");
    return item->second;
}

void CRepository::Save(CStreamWrapper& stream) const
{
    stream.WriteDWORD(static_cast<DWORD>(m_items.size()));
    for (const auto& [key, value] : m_items)
    {
        stream.WriteString(ToBstr(key));
        stream.WriteVariant(value);
    }
}

void CRepository::Load(CStreamWrapper& stream)
{
    for (DWORD count = stream.ReadDWORD(); count; --count)
    {
        const _bstr_t key = stream.ReadString();
        SetItem(key, stream.ReadVariant());
    }
    m_dirty = false;
}
