#include "DeviceModel/methods/BuiltInAssignments.h"

#include <cmath>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "framework/foundation/LanguageSupport.h"

namespace
{
constexpr size_t Size24 = 3;  // octets

// Null, and nothing logged, for an unknown id and for another kind.
CPrimitiveParameter* FindPrimitive(const IVirtualMemory& store, ParameterID id)
{
    return dynamic_cast<CPrimitiveParameter*>(store.GetParameterUnchecked(id));
}

bool CanAssign(EValueType type, const CNumberValueWrapper& target, double value)
{
    if (IsRealType(type)) return !std::isfinite(value) || target.Fits(value);
    if (target.GetSize() == Size24) return target.Fits(std::trunc(value));

    // The whole part must fit the integer through which it passes.
    const double limit = target.GetSize() == sizeof(DWORD) && !IsSignedType(type) ? 0x1p63 : 0x1p31;
    return std::trunc(value) >= -limit && value < limit;
}

DWORD CutToWidth(EValueType type, DWORD value)
{
    if (type == EEnum8) return LOBYTE(value);
    return type == EEnum16 ? LOWORD(value) : value;
}
}  // namespace

void CBuiltInValueAssign::Execute()
{
    m_result = BuiltInResult::NotDone;
    const CAutoLock lock(*m_store.GetLock());
    const CPrimitiveParameter* const parameter = FindPrimitive(m_store, m_id);
    if (!parameter) return;
    const EValueType type = parameter->GetValueType();
    if (!IsNumberType(type) && !IsEnumType(type)) return;

    auto& target = dynamic_cast<CNumberValueWrapper&>(*parameter->GetValueWrapper());
    if (!CanAssign(type, target, m_value)) return;
    target.SetValue(m_value);
    m_result = BuiltInResult::Done;
}

void CBuiltInVarAssign::Execute()
{
    m_result = BuiltInResult::NotDone;
    const CAutoLock lock(*m_store.GetLock());
    CPrimitiveParameter* const destination = FindPrimitive(m_store, m_destination);
    const CPrimitiveParameter* const source = FindPrimitive(m_store, m_source);
    if (!destination || !source || destination->GetValueType() != source->GetValueType()) return;

    if (SetFromTextOrKeep(*destination, source->GetEngineeringValue())) m_result = BuiltInResult::Done;
}

void CBuiltInGetStatusString::Execute()
{
    m_result = BuiltInResult::Refused;
    const CAutoLock lock(*m_store.GetLock());
    if (!m_store.HasParameter(m_id))
        throw std::runtime_error(
            "A parameter which does not exist is requested for get_status_string() builtin.");
    const auto* const choices = dynamic_cast<const CChoiceParameter*>(m_store.GetParameter(m_id));
    if (!choices) return;

    m_statusText =
        GetLanguageText(choices->GetDescriptionForValue(CutToWidth(choices->GetValueType(), m_status)));
    m_result = BuiltInResult::Success;
}

bool SetFromTextOrKeep(CPrimitiveParameter& parameter, const _bstr_t& text)
{
    CValueWrapper& value = *parameter.GetValueWrapper();
    const CAutoLock lock(*value.GetStore().GetLock());
    const CValueWrapper::Snapshot before = value.TakeSnapshot();
    _bstr_t reason;
    if (parameter.SetFromEngineeringValue(text, reason)) return true;

    value.Restore(before);
    value.GetStore().NotifyValueChanged(parameter.GetId());  // the relations have seen the refused value
    return false;
}
