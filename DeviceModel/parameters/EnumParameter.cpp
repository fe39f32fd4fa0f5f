#include "DeviceModel/parameters/EnumParameter.h"

#include <algorithm>
#include <stdexcept>

#include "DeviceModel/parameters/VirtualMemory.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/UINotificationId.h"

void CChoiceParameter::ApplyDefaultValue()
{
    const std::optional<double> value =
        GetData().defaultValue ? GetData().defaultValue : GetImplicitDefault();
    if (value) GetValueWrapper()->SetValue(*value);
}

bool CChoiceParameter::SetFromEngineeringValue(const _bstr_t& text, _bstr_t& errorText)
{
    if (text.length() == 0)
    {
        errorText = GetLanguageText(L"ENUMPARAMETER_EMPTY_STRING");
        return false;
    }
    try
    {
        const DWORD value = CConversions::to_ulong(text, 10);
        if (!GetValueWrapper()->Fits(value)) throw std::range_error("The value is too large");
        if (const CLiteral refusal = FindRefusal(value); !refusal.IsEmpty())
        {
            errorText = GetLanguageText(refusal);
            return false;
        }
        GetValueWrapper()->SetValue(value);
        if (GetValueType() == EEnum8) SetValueState(ValueEntered);
        return true;
    }
    catch (...)  // also a relation that cannot live with the value
    {
        errorText = GetLanguageText(L"ENUMPARAMETER_INVALID_VALUE");
        return false;
    }
}

bool CChoiceParameter::GetPossibleValueAt(size_t index, DWORD& value) const
{
    if (index >= GetPossibleValueCount()) return false;
    value = GetPossibleValues()[index].value;
    return true;
}

void CChoiceParameter::ClearPossibleValues()
{
    ChangeData().possibleValues.clear();
    ChangeData().choices = {};
}

void CChoiceParameter::AddPossibleValue(DWORD value, CLiteral descriptionKey, CLiteral helpKey)
{
    const auto allBits = static_cast<DWORD>((1ull << 8 * GetRawSize()) - 1);
    ChangePossibleValues().push_back({value & allBits, descriptionKey, helpKey});
    ChangeData().choices = ChangeData().possibleValues;
}

std::vector<CPossibleEnumValue>& CChoiceParameter::ChangePossibleValues()
{
    OwnData& data = ChangeData();
    std::vector<CPossibleEnumValue>& own = data.possibleValues;
    if (data.choices.data() != own.data()) own.assign(data.choices.begin(), data.choices.end());
    data.choices = own;
    return own;
}

const CPossibleEnumValue* CChoiceParameter::FindPossibleValue(DWORD value) const
{
    const auto found = std::ranges::find(GetPossibleValues(), value, &CPossibleEnumValue::value);
    return found == GetPossibleValues().end() ? nullptr : &*found;
}

_bstr_t CChoiceParameter::GetDescriptionForValue(DWORD value) const
{
    const CPossibleEnumValue* const entry = FindPossibleValue(value);
    return entry ? entry->descriptionKey : L"UNKNOWN_VALUE";
}

_bstr_t CChoiceParameter::GetHelpForValue(DWORD value) const
{
    const CPossibleEnumValue* const entry = FindPossibleValue(value);
    return entry ? entry->helpKey : L"UNKNOWN_VALUE";
}

size_t CEnumParameter::GetCurrentIndex() const
{
    const CPossibleEnumValue* const entry = FindPossibleValue(GetCurrentValue());
    return entry ? entry - GetPossibleValues().data() : 0;
}

void CEnumParameter::GetLayout(bool& horizontal, long& itemsPerLine) const
{
    horizontal = GetData().horizontal;
    itemsPerLine = GetData().itemsPerLine;
}

void CEnumParameter::SetLayout(bool horizontal, long itemsPerLine)
{
    ChangeData().horizontal = horizontal;
    ChangeData().itemsPerLine = itemsPerLine;
}

std::optional<double> CEnumParameter::GetImplicitDefault() const
{
    return GetPossibleValues().empty() ? std::optional<double>() : GetPossibleValues().front().value;
}

void CEnumParameter::InvalidateRelated(CPrimitiveParameter& related)
{
    related.FollowUnit(GetValueWrapper()->IsUnchanged());
    GetStore().Notify(UINotifyValueChanged, related.GetId());
}

DWORD CBitEnumParameter::GetBitValueAt(size_t index) const
{
    DWORD bit = 0;
    if (!GetPossibleValueAt(index, bit)) throw std::runtime_error("Invalid index");
    return bit;
}

long CBitEnumParameter::GetValueCategory(DWORD bit) const
{
    const CPossibleEnumValue* const entry = FindPossibleValue(bit);
    return entry ? entry->category : 2;
}

void CBitEnumParameter::SetValueCategory(DWORD bit, long category)
{
    std::vector<CPossibleEnumValue>& entries = ChangePossibleValues();
    const auto entry = std::ranges::find(entries, bit, &CPossibleEnumValue::value);
    if (entry != entries.end()) entry->category = category;
}

_bstr_t CBitEnumParameter::GetAuditValue() const
{
    if (!GetData().getAuditNumber) return GetEngineeringValue();
    return CConversions::uint_to_bstr(GetData().getAuditNumber(GetValueWrapper()->GetUInt8()));
}
