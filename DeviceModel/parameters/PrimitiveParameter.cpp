/*
 * Holds what primitive parameters have in common: taking in raw values, and running what depends
 * on a value. A value from outside enters through SetRawValue, which stores it and lets
 * OnValueReceived run the updaters for a read; OnValueChanged runs those for an edit and also
 * invalidates related parameters. Each updater returns a number for the kind of change, and the
 * largest one decides which notification the user interface gets. Updaters, relations, edit
 * actions and the check sit in Links, which exists only once one of them has been set.
 */
#include "DeviceModel/parameters/PrimitiveParameter.h"

#include <algorithm>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/Operations.h"
#include "DeviceModel/parameters/Updater.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/UINotificationId.h"

namespace
{
struct EditAction
{
    ParameterID method = 0;
    IOperations* runner = nullptr;
};

// Without a method or a runner there is nothing to do, and that counts as success. Otherwise the
// first subscriber of the store is named as the user interface, or an empty text if there is none.
bool Execute(const EditAction& action, const IVirtualMemory& store, const CLocation& here)
{
    if (!action.method || !action.runner) return true;

    const std::vector<_bstr_t> subscribers = store.GetSubscribers();
    const _bstr_t userInterface = subscribers.empty() ? _bstr_t(L"") : subscribers.front();
    return GuardResult(here, false, [&] { return action.runner->StartMethod(action.method, userInterface); });
}
}  // namespace

// The updaters and the check belong to the parameter. The related parameters, the unit and the
// runners are plain pointers, so they must live as long as this parameter uses them.
struct CPrimitiveParameter::Links
{
    std::vector<std::unique_ptr<CUpdaterBase>> updaters;
    std::vector<CPrimitiveParameter*> relatedParameters;
    CPrimitiveParameter* unitRelation = nullptr;
    EditAction preEditAction;
    std::vector<EditAction> postEditActions;
    std::unique_ptr<ISemanticCheck> check;
};

CPrimitiveParameter::CPrimitiveParameter(const ParameterData& data, ParameterID id)
    : CParameterBase(data, id), m_handling(data.handling)
{
}

// Defined here because destroying the links needs the complete type, which the header does not
// have.
CPrimitiveParameter::~CPrimitiveParameter() = default;

// For setters only: it allocates on first use. Readers test m_links instead, so that a mere
// question allocates nothing.
CPrimitiveParameter::Links& CPrimitiveParameter::GetLinks()
{
    if (!m_links) m_links = std::make_unique<Links>();
    return *m_links;
}

void CPrimitiveParameter::SetRawValue(std::span<const BYTE> octets)
{
    const std::span<const BYTE> current = GetRawValue();
    // Too few octets count as a change, and testing this first keeps first() within its bounds.
    // Surplus octets are ignored: if the value has 4 octets and 6 arrive whose first 4 are equal,
    // nothing has changed. The comparison must come before the write, because current is a view of
    // the stored octets.
    const bool changed =
        octets.size() < current.size() || !std::ranges::equal(octets.first(current.size()), current);
    if (changed) GetValueWrapper()->SetRawBytes(octets);

    // Must be asked before the value is marked valid, which would hide the former state.
    const bool wasOutdated = !IsValueValid() && !IsUnread();  // what is unread has had its relations run
    SetValueValid(true);
    // An outdated value that comes back unchanged still has its updaters run, but the user
    // interface is notified only if the octets differ.
    if (changed || wasOutdated)
    {
        const long result = OnValueReceived();
        if (changed && result) GetStore().Notify(GetNotificationCode(result), GetId());
    }
    m_valueState = ValueReceived;
}

std::span<const BYTE> CPrimitiveParameter::GetRawValue() const
{
    return {GetValueWrapper()->GetDataPointer(), GetRawSize()};
}

const BYTE* CPrimitiveParameter::GetValueData() const
{
    return GetValueWrapper()->GetDataPointer();
}

size_t CPrimitiveParameter::GetRawSize() const
{
    return GetValueWrapper()->GetSize();
}

// Goes by the type, not the size: a number of a single octet, such as EUInt8, is also reported as
// not neutral.
bool CPrimitiveParameter::IsByteOrderNeutral() const
{
    const EValueType type = GetValueType();
    return !IsNumberType(type) && !IsEnumType(type) && !IsBitEnumType(type);
}

_bstr_t CPrimitiveParameter::GetEngineeringValue() const
{
    return GetValueWrapper()->ToString();
}

// The result is true in any case; what the check has to say goes into errorText.
bool CPrimitiveParameter::CheckSemantics(_bstr_t& errorText) const
{
    if (m_links && m_links->check) m_links->check->Check(*this, errorText);
    return true;
}

void CPrimitiveParameter::SetRuntimeEvaluation(std::unique_ptr<ISemanticCheck> check)
{
    GetLinks().check = std::move(check);
}

// The parameter's own unit key goes before the unit relation. A unit that is an enumeration gives
// the description of its current choice, another one its value as text. The text is empty without
// a relation, or when showsUnit is false.
_bstr_t CPrimitiveParameter::GetUnitText() const
{
    if (const _bstr_t key = GetUnit(); key.length()) return GetLanguageText(key);

    const CPrimitiveParameter* const unit = GetUnitRelation();
    if (!unit) return L"";
    const auto* const choice = dynamic_cast<const CEnumParameter*>(unit);
    return choice ? GetLanguageText(choice->GetCurrentDescription()) : unit->GetEngineeringValue();
}

// Only a valid value is marked as being in the former unit. When the device's unit returns, just
// that mark is taken back; other states of freshness stay as they are.
void CPrimitiveParameter::FollowUnit(bool isDevicesUnit)
{
    if (!isDevicesUnit && IsValueValid()) m_freshness = Freshness::InFormerUnit;
    if (isDevicesUnit && m_freshness == Freshness::InFormerUnit) m_freshness = Freshness::Current;
}

void CPrimitiveParameter::AddUpdater(std::unique_ptr<CUpdaterBase> updater)
{
    GetLinks().updaters.push_back(std::move(updater));
}

bool CPrimitiveParameter::DecidesOnAccess() const
{
    return m_links && std::ranges::any_of(m_links->updaters,
                                          [](const auto& updater) { return updater->DecidesOnAccess(); });
}

bool CPrimitiveParameter::HasUpdaters() const
{
    return m_links && !m_links->updaters.empty();
}

// Every updater runs, whatever the earlier ones returned: results of 0, 3 and 1 give 3. Without
// updaters the result is 0. An updater must not add another one to this parameter meanwhile, as
// that could invalidate the loop.
template <class Run>
long CPrimitiveParameter::RunEachUpdater(Run run)
{
    long result = 0;
    if (m_links)
        for (const auto& updater : m_links->updaters) result = std::max(result, run(*updater));
    return result;
}

long CPrimitiveParameter::RunUpdaters()
{
    return RunEachUpdater([](CUpdaterBase& updater) { return updater.UpdateAfterEdit(); });
}

long CPrimitiveParameter::RunUpdatersAfterRead()
{
    return RunEachUpdater([](CUpdaterBase& updater) { return updater.UpdateAfterRead(); });
}

// Each updater gets the context right before its own run, and it is not reset afterwards.
long CPrimitiveParameter::RunUpdatersWithContext(void* context)
{
    return RunEachUpdater(
        [context](CUpdaterBase& updater)
        {
            updater.SetUpdateContext(context);
            return updater.UpdateAfterEdit();
        });
}

void CPrimitiveParameter::UpdateLimits()
{
    if (m_links)
        for (const auto& updater : m_links->updaters) updater->UpdateLimits();
}

// The result is compared as a whole and not as a set of bits, so a number without an entry gives
// UINotifyNothing.
long CPrimitiveParameter::GetNotificationCode(long result)
{
    constexpr std::pair<long, UINotificationId> codes[] = {
        {ValuesChanged,     UINotifyRefreshViewData     },
        {AccessChanged,     UINotifyReloadView          },
        {ViewLayoutChanged, UINotifyRefreshViewLayout   },
        {LayoutChanged,     UINotifyReloadLayout        },
        {VisibilityChanged, UINotifyRebuildUserInterface},
    };
    for (const auto& [change, code] : codes)
        if (change == result) return code;
    return UINotifyNothing;
}

void CPrimitiveParameter::SetUnitRelation(CPrimitiveParameter* unit)
{
    GetLinks().unitRelation = unit;
}

CPrimitiveParameter* CPrimitiveParameter::GetUnitRelation() const
{
    return m_links && GetData().showsUnit ? m_links->unitRelation : nullptr;
}

// Reads the relation directly, because GetUnitRelation hides it when showsUnit is false, and the
// scale is needed then too. With a unit of id 50 and scaleEnds 2, firstEnd is 48: parameter 60
// gets the unit, 48 and 49, while 48 and 49 themselves get the unit alone. Without a unit the list
// is empty.
std::vector<CPrimitiveParameter*> CPrimitiveParameter::GetScale() const
{
    CPrimitiveParameter* const unit = m_links ? m_links->unitRelation : nullptr;
    if (!unit) return {};

    std::vector<CPrimitiveParameter*> scale{unit};
    const ParameterID firstEnd = unit->GetId() - unit->GetData().scaleEnds;
    if (GetId() >= firstEnd && GetId() < unit->GetId()) return scale;  // an end itself
    for (ParameterID id = firstEnd; id < unit->GetId(); ++id)
        scale.push_back(GetStore().GetPrimitiveParameter(id));
    return scale;
}

void CPrimitiveParameter::AddRelatedParameter(CPrimitiveParameter* parameter)
{
    GetLinks().relatedParameters.push_back(parameter);
}

const std::vector<CPrimitiveParameter*>& CPrimitiveParameter::GetRelatedParameters() const
{
    static const std::vector<CPrimitiveParameter*> none;
    return m_links ? m_links->relatedParameters : none;
}

ParameterID CPrimitiveParameter::GetPreEditAction() const
{
    return m_links ? m_links->preEditAction.method : 0;
}

// Tells only the action added last, although all of them run.
ParameterID CPrimitiveParameter::GetPostEditAction() const
{
    return m_links && !m_links->postEditActions.empty() ? m_links->postEditActions.back().method : 0;
}

void CPrimitiveParameter::SetPreEditAction(ParameterID method, IOperations* runner)
{
    GetLinks().preEditAction = {method, runner};
}

// Adds to the earlier actions, whereas SetPreEditAction replaces the one before.
void CPrimitiveParameter::SetPostEditAction(ParameterID method, IOperations* runner)
{
    GetLinks().postEditActions.push_back({method, runner});
}

bool CPrimitiveParameter::ExecutePreEditAction()
{
    return !m_links ||
           Execute(m_links->preEditAction, GetStore(), "CPrimitiveParameter::ExecutePreEditAction");
}

// The &= does not stop at a failure: the remaining actions still run, in the order in which they
// were added, and one failure makes the result false.
bool CPrimitiveParameter::ExecutePostEditAction()
{
    bool succeeded = true;
    if (m_links)
        for (const EditAction& action : m_links->postEditActions)
            succeeded &= Execute(action, GetStore(), "CPrimitiveParameter::ExecutePostEditAction");
    return succeeded;
}

// Related parameters are invalidated only if the device can change them by itself; the others keep
// their values. Unlike SetRawValue, this sends no notification for the result but leaves that to
// the caller.
long CPrimitiveParameter::OnValueChanged()
{
    const long result = RunUpdaters();
    for (CPrimitiveParameter* const related : GetRelatedParameters())
        if (related->IsDynamic()) InvalidateRelated(*related);

    _bstr_t errorText;
    CheckSemantics(errorText);
    return result;
}

// Leaves the related parameters valid, unlike OnValueChanged.
long CPrimitiveParameter::OnValueReceived()
{
    const long result = RunUpdatersAfterRead();
    _bstr_t errorText;
    CheckSemantics(errorText);
    return result;
}

IVirtualMemory& CPrimitiveParameter::GetStore() const
{
    return GetValueWrapper()->GetStore();
}

// The value is marked invalid first, so that whoever is notified already finds it so. The id goes
// to this parameter's store, so both must be in the same one.
void CPrimitiveParameter::InvalidateRelated(CPrimitiveParameter& related)
{
    related.SetValueValid(false);
    GetStore().NotifyValueChanged(related.GetId());
}
