#include "DeviceModel/parameters/FFValueArray.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>
#include <utility>

#include "DeviceModel/parameters/VirtualMemory.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"

namespace
{
std::wstring_view TakeUpTo(std::wstring_view& text, wchar_t end)
{
    const size_t length = text.find(end);
    if (length == text.npos) throw std::invalid_argument("The end of an entry is missing");
    const std::wstring_view taken = text.substr(0, length);
    text.remove_prefix(length + 1);
    return taken;
}

const CPrimitiveParameter& GetTemplate(const ParameterData& data, ParameterID arrayId,
                                       const IVirtualMemory& store)
{
    return *store.GetPrimitiveParameter(data.elementTypeId ? data.elementTypeId : arrayId + 1);
}

// Between the order of an element and that of the array, which is the device's.
std::vector<BYTE> SwapByteOrder(const CPrimitiveParameter& element, std::span<const BYTE> octets)
{
    std::vector<BYTE> value(octets.begin(), octets.end());
    if (!element.IsByteOrderNeutral()) std::ranges::reverse(value);
    return value;
}
}  // namespace

CFFValueArrayValueWrapper::CFFValueArrayValueWrapper(const ParameterData& data, ParameterID id,
                                                     IVirtualMemory& store)
    : CValueWrapper(EFFValueArray, data.length * GetTemplate(data, id, store).GetRawSize(), id, store),
      m_elementSize(GetTemplate(data, id, store).GetRawSize())
{
}

std::span<const BYTE> CFFValueArrayValueWrapper::GetElementBytes(size_t index, ImageKind kind) const
{
    return GetOctets(kind).subspan(index * m_elementSize, m_elementSize);
}

void CFFValueArrayValueWrapper::SetElementBytes(size_t index, std::span<const BYTE> octets)
{
    if (octets.size() < m_elementSize) throw std::runtime_error("Invalid index at CBinaryBuffer::Read");
    Write(index * m_elementSize, octets.first(m_elementSize));
}

_bstr_t CFFValueArrayValueWrapper::ElementToString(size_t index) const
{
    return ToHexString(GetElementBytes(index, CurrentImage));
}

_bstr_t CFFValueArrayValueWrapper::ToString() const
{
    return ToHexString(GetOctets(CurrentImage));
}

CFFValueArray::CFFValueArray(const ParameterData& data, ParameterID id, IVirtualMemory& store)
    : CParameterWith(data, id, store), m_template(GetTemplate(data, id, store)), m_descriptions(data.length)
{
}

void CFFValueArray::UpdateValueFromCommunication(std::span<const BYTE> octets)
{
    CPrimitiveParameter::SetRawValue(octets);
    if (m_template.GetId() != GetId() + 1) return;

    for (size_t i = 0; i < GetElementCount(); i++)
    {
        const ParameterID id = GetFirstElementId() + static_cast<ParameterID>(i);
        const auto* const element =
            dynamic_cast<const CPrimitiveParameter*>(GetStore().GetParameterUnchecked(id));
        if (!element || element->GetRawSize() != GetElementSize()) continue;

        GetStore().WriteValue(
            id, SwapByteOrder(*element, octets.subspan(i * GetElementSize(), GetElementSize())));
    }
}

bool CFFValueArray::SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText)
{
    errorText = L"Invalid value string!";
    std::wstring_view rest = ToView(text);
    if (rest.find(L';') == rest.npos) return false;
    const int count = CConversions::to_int(ToBstr(TakeUpTo(rest, L';')), 10);

    std::vector<std::pair<size_t, std::vector<BYTE>>> elements;
    try
    {
        while (std::ssize(elements) < count)
        {
            auto& [index, octets] = elements.emplace_back();
            std::wstring_view entry = TakeUpTo(rest, L';');
            index = CConversions::to_ushort(ToBstr(TakeUpTo(entry, L':')), 10);
            octets = CConversions::to_byte_array(ToBstr(entry), false);
            if (octets.size() != GetElementSize())
                throw std::invalid_argument("The element has another size");
            CheckIndex(index);
        }
    }
    catch (const std::exception&)
    {
        return false;
    }
    for (const auto& [index, octets] : elements) SetElement(index, octets, GetElementDescription(index));
    errorText = L"";
    return true;
}

std::span<const BYTE> CFFValueArray::GetElementData(size_t index) const
{
    CheckIndex(index);
    return GetValueWrapper()->GetElementBytes(index, MainImage);
}

_bstr_t CFFValueArray::GetElementAt(size_t index) const
{
    CheckIndex(index);
    return GetValueWrapper()->ElementToString(index);
}

_bstr_t CFFValueArray::GetElementDescription(size_t index) const
{
    CheckIndex(index);
    return m_descriptions[index];
}

void CFFValueArray::SetElement(size_t index, std::span<const BYTE> octets, const _bstr_t& description)
{
    CheckIndex(index);
    GetValueWrapper()->SetElementBytes(index, octets);
    m_descriptions[index] = description;
}

void CFFValueArray::TakeElement(ParameterID id)
{
    const size_t index = id - GetFirstElementId();
    CheckIndex(index);
    const CPrimitiveParameter& element = *GetStore().GetPrimitiveParameter(id);
    const std::vector<BYTE> value = SwapByteOrder(element, element.GetRawValue());
    if (value.size() != GetElementSize()) throw std::runtime_error("The element has another size");
    std::vector<BYTE> octets(GetRawValue().begin(), GetRawValue().end());
    std::ranges::copy(value, octets.begin() + index * GetElementSize());
    GetValueWrapper()->SetRawBytes(octets);
}

void CFFValueArray::CheckIndex(size_t index) const
{
    if (index >= GetElementCount())
        throw std::out_of_range(static_cast<const char*>(GetLanguageText(L"INVALID_INDEX")));
}
