/*
 * Keeps account of the edits in the online data set that have not been applied, which several
 * views may share, and settles which of them wait, end or go to the device. Hold and Order copy a
 * view's edits into m_applies, Take hands them out when the request has its turn, and End removes
 * the entry. Cancel and the Drop methods put values back through Replace, which tells the views
 * and the audit trail. An ordered edit with empty octets has ended, but its entry stays so that
 * its apply can report it. All this state is guarded by the lock of the online data set.
 */
#include "framework/core/OpenEdits.h"

#include <algorithm>
#include <utility>

#include "DeviceModel/commands/CommunicationService.h"
#include "DeviceModel/model/DeviceModel.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/FFValueArray.h"
#include "DeviceModel/services/AuditService.h"
#include "DeviceModel/ui/ViewBuilder.h"
#include "framework/core/CommandRequest.h"
#include "framework/dtm/AuditTrailEvent.h"
#include "framework/dtm/UIManager.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/FunctionId.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
using Octets = COpenEdits::Octets;

// As long as it lives, relations that run in the store tell nobody.
class CSilence
{
public:
    explicit CSilence(IVirtualMemory& store) : m_store(store), m_sink(store.GetNotificationSink())
    {
        // The initializer has already saved the sink, so a nested object saves null and the
        // outermost one brings the real sink back.
        m_store.SetNotificationSink(nullptr);
    }
    CSilence(const CSilence&) = delete;
    CSilence& operator=(const CSilence&) = delete;
    ~CSilence() { m_store.SetNotificationSink(m_sink); }

private:
    IVirtualMemory& m_store;
    INotificationSink* const m_sink;
};

Octets GetCurrent(const CPrimitiveParameter& parameter)
{
    return parameter.GetValueWrapper()->TakeSnapshot().current;
}

Octets GetCommitted(const CPrimitiveParameter& parameter)
{
    return parameter.GetValueWrapper()->TakeSnapshot().committed;
}

// The text that these octets would have.
_bstr_t GetAuditValue(const CPrimitiveParameter& parameter, const Octets& octets)
{
    // The parameter can describe only the value it holds, so the octets are put there for the call
    // and the former snapshot returns afterwards. The caller needs the lock, or another thread
    // could take the temporary value for an edit.
    CValueWrapper& value = *parameter.GetValueWrapper();
    const CValueWrapper::Snapshot before = value.TakeSnapshot();
    value.Restore({before.committed, octets});  // an open number shows all its decimals
    const _bstr_t text = GuardResult("GetAuditValue", _bstr_t(), [&] { return parameter.GetAuditValue(); });
    value.Restore(before);
    return text;
}

// Empty where the view has named none.
Octets ReadName(const CUIElement& control)
{
    const _bstr_t name = control.Get(L"edit");
    if (!name.length()) return {};
    return GuardResult("ReadName", Octets(), [&] { return CConversions::to_byte_array(name, false); });
}
}  // namespace

COpenEdits::COpenEdits(IDeviceModel& model, CUIManager& views)
    : m_model(model), m_online(*model.GetParameters().Get(OnlineDataSet)), m_views(views)
{
}

CCriticalSection& COpenEdits::GetLock() const
{
    // It has to be re-entrant: Cancel, for example, holds it while ReturnToOrdered calls Drop and
    // GetAll, which both take it again.
    return *m_online.GetLock();
}

CPrimitiveParameter& COpenEdits::GetParameter(ParameterID id) const
{
    return *m_online.GetPrimitiveParameter(id);
}

bool COpenEdits::IsWritable(ParameterID id) const
{
    return m_model.GetCommunicationService().GetCommandSelector().HasWriteCommand(id);
}

COpenEdits::Edits COpenEdits::GetAll() const
{
    const CAutoLock lock(GetLock());
    Edits edits;
    // Modified parameters without a write command are left out: they can't be sent, so they count
    // as no edit of a user.
    for (const ParameterID id : m_online.GetModifiedParameterIds())
        if (IsWritable(id)) edits[id] = GetCurrent(GetParameter(id));
    return edits;
}

void COpenEdits::NoteBegun(ParameterID id)
{
    const CAutoLock lock(GetLock());
    const auto* const ticks = dynamic_cast<const CBitEnumParameter*>(m_online.GetParameterUnchecked(id));
    // Only the first change of a set of ticks marks its beginning. Once the value differs from the
    // committed one, the start is kept, and Take can tell later which ticks the user has changed.
    if (!ticks || !ticks->HasIndependentBits() || !ticks->GetValueWrapper()->IsUnchanged()) return;
    m_ticks.erase(id);
    // The old record is gone by now, so an unread parameter has none: there is no known value to
    // compare its ticks with.
    if (ticks->IsUnread()) return;
    const Octets begun = GetCommitted(*ticks);
    m_ticks[id] = {begun, Octets(begun.size())};
}

void COpenEdits::NoteEntered(ParameterID id, bool isTaken)
{
    const CAutoLock lock(GetLock());
    const auto* const parameter =
        dynamic_cast<const CPrimitiveParameter*>(m_online.GetParameterUnchecked(id));
    if (!parameter || !IsWritable(id)) return;
    // This comes before the loop over the applies, because DropIfTypedOn judges by the flag that
    // is set here.
    if (const auto entered = m_entered.find(id); entered != m_entered.end())
        entered->second.isMistyped = !isTaken && !parameter->HoldsRefusedValue();
    for (Apply& apply : m_applies)
        if (const auto edit = apply.edits.find(id); edit != apply.edits.end())
            DropIfTypedOn(id, edit->second);
    if (parameter->GetValueWrapper()->IsUnchanged()) return;

    Entered& entered = m_entered[id];
    // The texts pile up as the user types. A view may name any of them later, and WasEntered still
    // recognizes it after the current value has moved on.
    entered.texts.insert(GetCurrent(*parameter));
    // A read brings the unit along where the number shows one.
    const bool hasComeWithScale = !parameter->IsUnread() && parameter->HasUnitRelation();
    for (const CPrimitiveParameter* const member : parameter->GetScale())
        if (!member->IsUnread() || hasComeWithScale) entered.scale[member->GetId()] = GetCommitted(*member);
    for (Apply& heir : m_heirs) heir.edits.erase(id);  // it is the edit of whoever has entered it
}

bool COpenEdits::WasEntered(ParameterID id, const Octets& octets) const
{
    const auto entered = m_entered.find(id);
    return entered != m_entered.end() && entered->second.texts.contains(octets);
}

// Another view has shown it, and whoever types there has gone on: it may be a part of a number.
void COpenEdits::DropIfTypedOn(ParameterID id, OrderedEdit& edit) const
{
    const auto entered = m_entered.find(id);
    const bool isMistyped = entered != m_entered.end() && entered->second.isMistyped;
    // Only an edit that its view has marked as another's ends here. One's own ordered value stays,
    // though the field now holds something else; Take then marks it as typed over.
    if (edit.isOthers && (isMistyped || edit.octets != GetCurrent(GetParameter(id)))) edit.octets.clear();
}

// ---- What a view asks for ----

_bstr_t COpenEdits::ReadInvokeId(const _bstr_t& listOfControls)
{
    if (!listOfControls.length()) return {};
    return CXMLUtilities::GetAttributeValue(LoadXml(listOfControls), L"/ListOfControls", L"invokeId", false);
}

// An empty text means everybody's.
COpenEdits::OrderedEdits COpenEdits::Select(const _bstr_t& listOfControls) const
{
    // Callers hold the lock already, since m_entered is read here as well and has to fit the edits
    // that GetAll gives.
    const Edits open = GetAll();
    OrderedEdits selected;
    if (!listOfControls.length())
        for (const auto& [id, octets] : open) selected[id].octets = octets;
    else
        for (const CUIElement& control : SelectListedControls(listOfControls))
        {
            const std::optional<ParameterID> id = ToParameterId(control.Get(L"tag"));
            if (!id) continue;
            const auto present = open.find(*id);
            const Octets name = ReadName(control);
            // A control without a name means whatever is open now. With a name, the current value
            // is taken if it matches, otherwise an earlier text of that name. Say 05 was entered
            // and then 07: a control that names 05 still gets 05. An unknown name of a writable
            // parameter gives an entry with empty octets, and a control without a name is skipped
            // if nothing is open.
            const bool isPresent = present != open.end() && (name.empty() || name == present->second);
            const bool isKnown = isPresent || WasEntered(*id, name);
            if (!isKnown && (name.empty() || !IsWritable(*id))) continue;
            OrderedEdit& edit = selected[*id];
            if (isKnown) edit.octets = isPresent ? present->second : name;  // else the view hears of its end
            edit.isOthers = ToView(control.Get(L"isOthers")) == L"1";
        }
    for (auto& [id, edit] : selected)
    {
        DropIfTypedOn(id, edit);
        edit.isRefused = GetParameter(id).HoldsRefusedValue() && edit.octets == GetCurrent(GetParameter(id));
    }
    DescribeScales(selected, open);
    return selected;
}

void COpenEdits::DescribeScales(OrderedEdits& order, const Edits& open) const
{
    for (auto& [id, edit] : order)
    {
        // A unit that has changed in the device since then is not the one beside which it was typed.
        if (const auto entered = m_entered.find(id); entered != m_entered.end())
            edit.scale = entered->second.scale;
        // Later sources win: first the scale noted at entry, then another open edit, and above
        // both what the same order contains. If the unit is ordered together with the lower end,
        // the noted values are dropped and only these two are set, along with any other member
        // that is open.
        const std::vector<CPrimitiveParameter*> scale = GetParameter(id).GetScale();
        // With a new unit the device converts the ends of the scale, unless they are ordered too.
        if (!scale.empty() && order.contains(scale.front()->GetId())) edit.scale.clear();
        for (const CPrimitiveParameter* const member : scale)
            if (const auto ordered = order.find(member->GetId()); ordered != order.end())
                edit.scale[member->GetId()] = ordered->second.octets;
            else if (const auto other = open.find(member->GetId()); other != open.end())
                edit.scale[member->GetId()] = other->second;
    }
}

void COpenEdits::Hold(const _bstr_t& listOfControls)
{
    const CAutoLock lock(GetLock());
    const _bstr_t view = ReadInvokeId(listOfControls);
    // A view has at most one hold, known by its null request. A new one replaces it, and a list
    // without controls merely ends it.
    std::erase_if(m_applies, [&](const Apply& each) { return !each.request && each.view == view; });
    if (!SelectListedControls(listOfControls).empty())
        m_applies.push_back({nullptr, view, Select(listOfControls)});
}

void COpenEdits::Order(const CommandRequest& apply)
{
    const CAutoLock lock(GetLock());
    // The request is recognized by its address from here on, so it must stay in place until End
    // has been called for it.
    Apply order{&apply, apply.requesterKey, Select(apply.data)};
    for (Apply& each : m_applies)  // what has gone since the question is reported
        if (!each.request && each.view == order.view) order.edits.merge(each.edits);
    m_applies.push_back(std::move(order));
}

void COpenEdits::Cancel(const _bstr_t& listOfControls, bool isDeviceAccepted)
{
    const CAutoLock lock(GetLock());
    const bool isShared = m_views.CountControls() > 1;
    const _bstr_t view = ReadInvokeId(listOfControls);
    // Also true for a mere hold, as the search goes by the view alone.
    const bool isWaiting = std::ranges::count(m_applies, view, &Apply::view);
    const Edits open = GetAll();
    const auto isOpen = [&](const auto& edit)  // another view may have applied it
    {
        return !edit.second.octets.empty() &&
               (isWaiting || (open.contains(edit.first) && !edit.second.isOthers));
    };
    const auto isHeir = [&](const Apply& heir)
    {
        const auto isLeft = [&](const auto& edit) { return open.contains(edit.first); };
        return heir.view == view && std::ranges::any_of(heir.edits, isLeft);
    };
    // With several views, a cancel that concerns nothing open must not touch the edits of the
    // others. An heir passes all the same: its hold was standing at the last cancel, and one of
    // those edits is still open.
    if (isShared && listOfControls.length() && std::ranges::none_of(m_heirs, isHeir) &&
        std::ranges::none_of(Select(listOfControls), isOpen))
        return;

    // A view that waits for its apply cancels nothing. It hears of a broken connection at any time: before
    // the DTM does, or when there is another.
    const bool givesUpOrder = view.length() || (!isDeviceAccepted && !HasClosed(view));
    bool isMissed = false;
    for (Apply& apply : m_applies)
    {
        if (!givesUpOrder || apply.view != view) continue;
        // An apply whose edits Take has already handed out has an empty list, which IsInDevice
        // answers with true. So it isn't given up in the middle of its write. Of the others, Take
        // refuses those that are marked here.
        if (apply.request && !IsInDevice(apply.edits)) isMissed = apply.isGivenUp = true;
        apply.edits.clear();
    }
    if (isMissed)  // an end without a start: the view tells its user
        m_views.NotifyAllControls(UINotifyApplyFinished, view);
    // Holds that outlast this cancel are remembered, so that their view can still cancel these
    // edits when the hold itself has gone.
    m_heirs.clear();
    for (const Apply& apply : m_applies)
        if (!apply.request && !apply.edits.empty()) m_heirs.push_back(apply);

    const auto waits = [](const Apply& apply) { return !apply.edits.empty(); };
    // The working copy is reverted as a whole only if a single view is left at most and no apply
    // waits. Otherwise that would also wipe out ordered values and what others are typing.
    if (isShared || std::ranges::any_of(m_applies, waits)) return ReturnToOrdered();
    m_entered.clear();
    m_online.GetBufferAdministration()->RevertWorkingCopy();
    m_model.GetAuditService().DiscardCachedEvents();
}

// ---- The turn of an apply ----

COpenEdits::OrderedEdits COpenEdits::Take(const CommandRequest& apply)
{
    const CAutoLock lock(GetLock());
    const auto order = std::ranges::find(m_applies, &apply, &Apply::request);
    if (order == m_applies.end()) return {};
    if (order->isGivenUp) throw CBaseException("COpenEdits::Take", L"The view has given up its apply.", {});
    // The entry itself stays until End, only without its edits. From now on HasNothingLeft is true
    // for this request, so its answer tells something only before this call.
    OrderedEdits taken = std::exchange(order->edits, {});
    for (auto& [id, edit] : taken)
    {
        // An edit that has ended is passed on empty, and the caller learns of it that way.
        if (edit.octets.empty()) continue;
        const CPrimitiveParameter& parameter = GetParameter(id);
        // Elements of an array that were left alone have followed the device since the window has shown them.
        if (dynamic_cast<const CFFValueArray*>(&parameter)) edit.octets = GetCurrent(parameter);
        edit.isTypedOver = edit.octets != GetCurrent(parameter);
        if (const auto ticks = m_ticks.find(id); ticks != m_ticks.end())
        {
            auto& [begun, touched] = ticks->second;
            // Differing bits mark the changed ticks, and they add up in m_ticks over several
            // applies. From 05 to an ordered 04 gives 01; if 05 is ordered next from the same
            // beginning, the difference is 00, but 01 stays marked. The edit must have at least as
            // many octets as the beginning.
            for (size_t i = 0; i < begun.size(); ++i) touched[i] |= edit.octets[i] ^ begun[i];
            edit.touched = touched;
        }
    }
    return taken;
}

bool COpenEdits::HasNothingLeft(const CommandRequest& apply) const
{
    const CAutoLock lock(GetLock());
    const auto order = std::ranges::find(m_applies, &apply, &Apply::request);
    return order != m_applies.end() && !order->isGivenUp && IsInDevice(order->edits);
}

// Another apply has brought the same.
bool COpenEdits::IsInDevice(const OrderedEdits& order) const
{
    // An edit that has ended doesn't count as being there: its empty octets differ from any
    // committed value that has octets.
    const auto isThere = [this](const auto& edit)
    { return edit.second.octets == GetCommitted(GetParameter(edit.first)); };
    return std::ranges::all_of(order, isThere);
}

// All views show what has been written. Each knows the end of its own apply by the invoke id.
void COpenEdits::End(const CommandRequest& apply)
{
    const CAutoLock lock(GetLock());
    const auto order = std::ranges::find(m_applies, &apply, &Apply::request);
    const bool isGivenUp = order != m_applies.end() && order->isGivenUp;
    if (order != m_applies.end()) m_applies.erase(order);
    // Cancel has already told the view of an apply that was given up, and a second message would
    // announce an end twice. A request without an entry is reported as well.
    if (!isGivenUp) m_views.NotifyAllControls(UINotifyApplyFinished, apply.requesterKey);
}

bool COpenEdits::HasClosed(const _bstr_t& view) const
{
    return view.length() ? !m_views.IsControlRegistered(view, FunctionOnlineParameterize)
                         : !m_views.HasOpenControls();
}

// ---- The end of edits ----

void COpenEdits::Drop(const std::vector<ParameterID>& ids)
{
    const CAutoLock lock(GetLock());
    for (const ParameterID id : ids)
    {
        // The octets are cleared but the entry is not erased: Replace looks for the id in
        // m_applies to decide whether the audit trail gets an event.
        for (Apply& apply : m_applies)  // its turn reports them, and no cancel brings them back
            if (const auto edit = apply.edits.find(id); edit != apply.edits.end())
                edit->second.octets.clear();
        // This has to precede Replace, because the notice also names the current value, which is
        // lost once the committed one is back.
        ForgetEntered(id);
        const CValueWrapper& value = *GetParameter(id).GetValueWrapper();
        if (!value.IsUnchanged()) Replace(id, value.TakeSnapshot().committed);
    }
}

// Not where somebody has gone on typing, or waits for an apply.
void COpenEdits::Drop(const _bstr_t& listOfControls)
{
    const CAutoLock lock(GetLock());
    std::vector<ParameterID> ids;
    const Edits open = GetAll();
    for (const auto& [id, edit] : Select(listOfControls))
    {
        const auto isOrdered = [id](const Apply& apply) { return apply.edits.contains(id); };
        const auto present = open.find(id);
        // Even an ended edit in an apply protects the parameter here, since only the id is looked
        // for.
        if (present != open.end() && present->second == edit.octets &&
            std::ranges::none_of(m_applies, isOrdered))
            ids.push_back(id);
    }
    Drop(ids);
}

void COpenEdits::DropUnordered()
{
    const CAutoLock lock(GetLock());
    m_heirs.clear();
    // Holds have to go first, as ReturnToOrdered would keep their values like those of a request.
    std::erase_if(m_applies, [](const Apply& each) { return !each.request; });
    ReturnToOrdered();
}

// What waits for an apply stays, with the value that was ordered.
void COpenEdits::ReturnToOrdered()
{
    // If one apply has ordered 05 and a later one 07 for the same parameter, "ordered" has both
    // and "latest" has 07. The parameter then shows 07, and both texts remain known.
    std::map<ParameterID, std::set<Octets>> ordered;
    Edits latest;
    for (const Apply& apply : m_applies)
        for (const auto& [id, edit] : apply.edits)
            if (!edit.octets.empty()) ordered[id].insert(latest[id] = edit.octets);

    std::set<ParameterID> others;
    for (const auto& [id, octets] : GetAll()) others.insert(id);
    // Texts count even where the value is back at the committed one, so that views still showing
    // them hear of their end. The ids are gathered first because Drop changes m_entered.
    for (const auto& [id, entered] : m_entered) others.insert(id);
    std::erase_if(others, [&](ParameterID id) { return ordered.contains(id); });
    Drop({others.begin(), others.end()});

    for (const auto& [id, octets] : latest)
    {
        ForgetEntered(id, ordered[id]);
        if (GetCurrent(GetParameter(id)) != octets) Replace(id, octets);
    }
}

// Tells the views, which may go on showing them: a field keeps what its user types.
void COpenEdits::ForgetEntered(ParameterID id, const std::set<Octets>& kept)
{
    // With texts 05 and 07, a current value of 09 and 07 to be kept, the entry is left with 07 and
    // the notice names 05 and 09. The index may create an empty entry, which is erased again
    // below.
    std::set<Octets> dropped = std::exchange(m_entered[id].texts, {});
    if (const CPrimitiveParameter& parameter = GetParameter(id); !parameter.GetValueWrapper()->IsUnchanged())
        dropped.insert(GetCurrent(parameter));
    std::wstring names;
    for (const Octets& octets : dropped)
        if (kept.contains(octets))
            m_entered[id].texts.insert(octets);
        else
            names += (names.empty() ? L"" : L" ") + std::wstring(ToView(ToHexString(octets)));
    if (m_entered[id].texts.empty()) m_entered.erase(id);
    if (names.empty()) return;

    const CUIElement notice = CUIElement::CreateDocument(L"ControlData");
    notice.SetNumber(L"tag", id);
    notice.Set(L"dropped", ToBstr(names));
    m_views.NotifyAllControls(UINotifyEditDropped, notice.GetXml());
}

void COpenEdits::ForgetMode(ParameterID id)
{
    const CAutoLock lock(GetLock());
    const Octets written = GetCurrent(GetParameter(id));
    for (Apply& apply : m_applies)  // after the next one a cancel would bring it back
        std::erase_if(apply.edits,
                      [&](const auto& edit) { return edit.first == id && edit.second.octets == written; });
}

// Every view shows the new value at once. The audit trail gets what has become of an edit that was ordered,
// and hears nothing of any other.
void COpenEdits::Replace(ParameterID id, const Octets& octets)
{
    CPrimitiveParameter& parameter = GetParameter(id);
    CValueWrapper& value = *parameter.GetValueWrapper();
    const CValueWrapper::Snapshot replaced = {.committed = GetCommitted(parameter), .current = octets};
    // The text is made before Restore, while the value that is about to go can still be read.
    const _bstr_t change = DescribeChange(parameter, GetCurrent(parameter), octets);
    value.Restore(replaced);
    if (parameter.HoldsRefusedValue())  // the refused number was the one that has gone
    {
        _bstr_t reason;
        parameter.SetFromEngineeringValue(parameter.GetEngineeringValue(), reason);
        // Setting the number anew may leave other octets than the wanted ones, so the snapshot is
        // put in once more before anybody is told.
        value.Restore(replaced);
    }
    m_online.NotifyValueChanged(id);
    m_online.Notify(UINotifyValueChanged, id);

    IAuditService& audit = m_model.GetAuditService();
    const auto holdsIt = [id](const Apply& apply) { return apply.edits.contains(id); };
    if (std::ranges::none_of(m_applies, holdsIt)) return audit.DiscardCachedEvents(id);
    audit.LogAuditEvent(change, true, id);
}

// ---- The audit trail ----

_bstr_t COpenEdits::DescribeChange(const CPrimitiveParameter& parameter, const Octets& from, const Octets& to)
{
    CAuditTrailEvent event;
    event.InitVariableEvent(parameter.GetAuditName(), GetAuditValue(parameter, from),
                            GetAuditValue(parameter, to));
    return event.GetXML();
}

void COpenEdits::AuditAnew(ParameterID id)
{
    const CAutoLock lock(GetLock());
    IAuditService& audit = m_model.GetAuditService();
    const CPrimitiveParameter& parameter = GetParameter(id);
    // Several steps become one event. After 3 was committed and 5 and then 7 were entered, the
    // trail has a single change from 3 to 7, or none if the value is back at 3.
    audit.DiscardCachedEvents(id);
    if (parameter.GetValueWrapper()->IsUnchanged()) return;
    audit.LogAuditEvent(DescribeChange(parameter, GetCommitted(parameter), GetCurrent(parameter)), true, id);
}

void COpenEdits::ForgetReplaced(const Edits& former) const
{
    const Edits open = GetAll();
    // "former" is an earlier state of the open edits. Whatever has ceased to be open since then
    // loses its cached events.
    for (const auto& [id, octets] : former)
        if (!open.contains(id)) m_model.GetAuditService().DiscardCachedEvents(id);
}

// ---- A data set without them ----

COpenEdits::CAway::CAway(COpenEdits& edits) : m_edits(edits), m_lock(edits.GetLock()), m_away(edits.GetAll())
{
    const CSilence silence(edits.m_online);
    // All values are reverted before the first updater runs, so no relation is worked out from a
    // mixture of edits and device values.
    for (const auto& [id, octets] : m_away) edits.GetParameter(id).GetValueWrapper()->RevertValue();
    for (const auto& [id, octets] : m_away) edits.GetParameter(id).RunUpdaters();
}

COpenEdits::CAway::~CAway()
{
    const auto putBack = [this]
    {
        const CSilence silence(m_edits.m_online);
        for (const auto& [id, octets] : m_away)
        {
            const CPrimitiveParameter& parameter = m_edits.GetParameter(id);
            // The committed value is taken afresh, so whatever was read in the meantime stays
            // beneath the edit. The lock is a member and is released only after this body.
            parameter.GetValueWrapper()->Restore({.committed = GetCommitted(parameter), .current = octets});
        }
        for (const auto& [id, octets] : m_away) m_edits.GetParameter(id).RunUpdaters();
    };
    Guard("COpenEdits::CAway::~CAway", putBack);
}

void COpenEdits::CAway::Enter(const OrderedEdits& order)
{
    const CSilence silence(m_edits.m_online);
    for (const auto& [id, edit] : order)
    {
        const CPrimitiveParameter& parameter = m_edits.GetParameter(id);
        if (edit.octets.empty()) continue;
        parameter.GetValueWrapper()->Restore({.committed = GetCommitted(parameter), .current = edit.octets});
        // An edit that goes out as it stands is not put back at the end. If 05 was ordered and 07
        // has been typed since, 05 is entered here, while 07 stays in m_away and is open again
        // afterwards.
        if (const auto open = m_away.find(id); open != m_away.end() && open->second == edit.octets)
            m_away.erase(open);
    }
    for (const auto& [id, edit] : order) m_edits.GetParameter(id).RunUpdaters();
}
