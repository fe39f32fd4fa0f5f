// The edits that the device does not have yet. All views share them, and each names its own.

#include "framework/core/DTMCoreImpl.h"

#include <algorithm>
#include <set>

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/AuditService.h"
#include "DeviceModel/ui/ViewBuilder.h"
#include "framework/dtm/AuditTrailEvent.h"
#include "framework/foundation/FunctionId.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"

_bstr_t CDTMCoreImpl::ReadInvokeId(const _bstr_t& listOfControls)
{
    if (!listOfControls.length()) return {};
    return CXMLUtilities::GetAttributeValue(LoadXml(listOfControls), L"/ListOfControls", L"invokeId", false);
}

// Those that the list names. An empty text means everybody's, and so does any while only one view is open.
CEditsSetAside::Edits CDTMCoreImpl::GetEdits(const _bstr_t& listOfControls) const
{
    IDeviceModel& model = GetDeviceModel();
    const CAutoLock lock(*model.GetParameters().GetLock());
    const IVirtualMemory& online = *model.GetParameters().Get(OnlineDataSet);
    CEditsSetAside::Edits edits = m_editsSetAside;
    for (const ParameterID id : online.GetModifiedParameterIds())
        if (model.GetCommunicationService().GetCommandSelector().HasWriteCommand(id))
            edits[id] = online.GetPrimitiveParameter(id)->GetValueWrapper()->TakeSnapshot().current;
    if (!listOfControls.length() || GetUIManager().CountControls() < 2) return edits;

    std::set<ParameterID> named;
    for (const CUIElement& control : SelectListedControls(listOfControls))
        if (const std::optional<ParameterID> id = ToParameterId(control.Get(L"tag"))) named.insert(*id);
    std::erase_if(edits, [&](const auto& edit) { return !named.contains(edit.first); });
    return edits;
}

// As if they were ordered already: the user is being asked about them.
void CDTMCoreImpl::HoldEdits(const _bstr_t& listOfControls)
{
    const CAutoLock lock(*GetDeviceModel().GetParameters().GetLock());
    const _bstr_t view = ReadInvokeId(listOfControls);
    std::erase_if(m_applies, [&](const OrderedApply& each) { return !each.request && each.view == view; });
    if (!SelectListedControls(listOfControls).empty())
        m_applies.push_back({nullptr, view, GetEdits(listOfControls)});
}

// It has a write of its own. After the next one a cancel would bring it back.
void CDTMCoreImpl::ReleaseMode(ParameterID id)
{
    const CPrimitiveParameter& mode =
        *GetDeviceModel().GetParameters().Get(OnlineDataSet)->GetPrimitiveParameter(id);
    const CEditsSetAside::Edits::value_type written(id, mode.GetValueWrapper()->TakeSnapshot().current);
    for (OrderedApply& apply : m_applies)
        std::erase_if(apply.edits, [&](const auto& edit) { return edit == written; });
}

// Locked, so that the apply cannot take the edits before they are noted.
bool CDTMCoreImpl::QueueApply(std::unique_ptr<CommandRequest> request)
{
    const CAutoLock lock(*GetDeviceModel().GetParameters().GetLock());
    OrderedApply apply{request.get(), request->requesterKey, GetEdits(request->data)};
    for (OrderedApply& each : m_applies)  // what has gone since the question is reported
        if (!each.request && each.view == apply.view) apply.edits.merge(each.edits);
    if (!PushBackRequest(std::move(request))) return false;
    std::erase(m_heirs, apply.view);
    m_applies.push_back(std::move(apply));
    return true;
}

CEditsSetAside::Edits CDTMCoreImpl::TakeOrderedEdits(const CommandRequest& apply)
{
    CEditsSetAside::Edits taken;
    for (OrderedApply& each : m_applies)
    {
        if (each.request != &apply) continue;
        if (each.isGivenUp)
            throw CBaseException("CDTMCoreImpl::TakeOrderedEdits", L"The view has given up its apply.", {});
        taken.swap(each.edits);
    }
    for (OrderedApply& each : m_applies)  // another may have named the same
        std::erase_if(each.edits, [&](const auto& edit) { return taken.contains(edit.first); });
    return taken;
}

// Another apply has named the same, and had its turn.
bool CDTMCoreImpl::HasNothingLeft(const CommandRequest& apply) const
{
    const CAutoLock lock(*GetDeviceModel().GetParameters().GetLock());
    const auto order = std::ranges::find(m_applies, &apply, &OrderedApply::request);
    return order != m_applies.end() && order->edits.empty() && !order->isGivenUp;
}

// All views show what has been written. Each knows the end of its own apply by the invoke id.
void CDTMCoreImpl::EndApply(const CommandRequest& apply)
{
    const CAutoLock lock(*GetDeviceModel().GetParameters().GetLock());
    const auto order = std::ranges::find(m_applies, &apply, &OrderedApply::request);
    const bool isGivenUp = order != m_applies.end() && order->isGivenUp;
    if (order != m_applies.end()) m_applies.erase(order);
    if (!isGivenUp) GetUIManager().NotifyAllControls(UINotifyApplyFinished, apply.requesterKey);
}

bool CDTMCoreImpl::HasClosed(const _bstr_t& view) const
{
    const CUIManager& views = GetUIManager();
    return view.length() ? !views.IsControlRegistered(view, FunctionOnlineParameterize)
                         : !views.HasOpenControls();
}

void CDTMCoreImpl::CancelEditSession(long uiMode, const _bstr_t& listOfControls)
{
    IDeviceModel& model = GetDeviceModel();
    const CAutoLock lock(*model.GetParameters().GetLock());
    if (GetDataSetIdForMode(uiMode) == OnlineDataSet)
    {
        const bool isShared = GetUIManager().CountControls() > 1;
        const _bstr_t view = ReadInvokeId(listOfControls);
        const bool isHeir = std::ranges::count(m_heirs, view);
        if (isShared && listOfControls.length() && !isHeir && GetEdits(listOfControls).empty()) return;

        // A view that waits for its apply cancels nothing. It hears of a broken connection at any time:
        // before this object does, or when there is another.
        const bool givesUpOrder =
            view.length() || (m_identity != IdentityState::Accepted && !HasClosed(view));
        bool isMissed = false;
        for (OrderedApply& apply : m_applies)
        {
            if (!givesUpOrder || apply.view != view) continue;
            if (apply.request && !apply.edits.empty()) isMissed = apply.isGivenUp = true;
            apply.edits.clear();
        }
        if (isMissed)  // an end without a start: the view tells its user
            GetUIManager().NotifyAllControls(UINotifyApplyFinished, view);
        m_heirs.clear();
        for (const OrderedApply& apply : m_applies)
            if (!apply.request && !apply.edits.empty()) m_heirs.push_back(apply.view);

        const auto waits = [](const OrderedApply& apply) { return !apply.edits.empty(); };
        if (isShared || std::ranges::any_of(m_applies, waits)) return ReturnToOrderedEdits();
        m_editsSetAside.clear();
    }
    model.GetParameters().Get(GetDataSetIdForMode(uiMode))->GetBufferAdministration()->RevertWorkingCopy();
    model.GetAuditService().DiscardCachedEvents();
}

// What waits for an apply stays, with the value that was ordered.
void CDTMCoreImpl::ReturnToOrderedEdits()
{
    const IVirtualMemory& online = *GetDeviceModel().GetParameters().Get(OnlineDataSet);
    CEditsSetAside::Edits ordered;
    for (const OrderedApply& apply : m_applies)
        for (const auto& [id, octets] : apply.edits)
            if (!octets.empty()) ordered[id] = octets;

    std::vector<ParameterID> others;
    for (const auto& [id, octets] : GetEdits({}))
        if (!ordered.contains(id)) others.push_back(id);
    DropEdits(others);

    for (const auto& [id, octets] : ordered)
    {
        const auto [committed, current] = online.GetPrimitiveParameter(id)->GetValueWrapper()->TakeSnapshot();
        const bool isSetAside = current == committed && m_editsSetAside.contains(id);  // and will come back
        if (current != octets && !isSetAside) ReplaceEdit(id, octets);
    }
}

void CDTMCoreImpl::DropEdits(const std::vector<ParameterID>& ids)
{
    const IVirtualMemory& online = *GetDeviceModel().GetParameters().Get(OnlineDataSet);
    for (const ParameterID id : ids)
    {
        for (OrderedApply& apply : m_applies)  // its turn reports them, and no cancel brings them back
            if (const auto edit = apply.edits.find(id); edit != apply.edits.end()) edit->second.clear();
        const CValueWrapper& value = *online.GetPrimitiveParameter(id)->GetValueWrapper();
        if (m_editsSetAside.erase(id) || !value.IsUnchanged())
            ReplaceEdit(id, value.TakeSnapshot().committed);
    }
}

// A procedure has put the device's values in their place, and the next apply must not audit them.
void CDTMCoreImpl::ForgetReplacedEdits(const CEditsSetAside::Edits& former) const
{
    const CEditsSetAside::Edits open = GetEdits({});
    for (const auto& [id, octets] : former)
        if (!open.contains(id)) GetDeviceModel().GetAuditService().DiscardCachedEvents(id);
}

// Every view shows the new value at once. The audit trail gets what has become of an edit that was ordered,
// and hears nothing of any other.
void CDTMCoreImpl::ReplaceEdit(ParameterID id, const std::vector<BYTE>& octets)
{
    IDeviceModel& model = GetDeviceModel();
    IVirtualMemory& online = *model.GetParameters().Get(OnlineDataSet);
    CPrimitiveParameter& parameter = *online.GetPrimitiveParameter(id);
    CValueWrapper& value = *parameter.GetValueWrapper();
    const _bstr_t dropped = parameter.GetEngineeringValue();
    const CValueWrapper::Snapshot replaced = {.committed = value.TakeSnapshot().committed, .current = octets};
    value.Restore(replaced);
    if (parameter.HoldsRefusedValue())  // the refused number was the one that has gone
    {
        _bstr_t reason;
        parameter.SetFromEngineeringValue(parameter.GetEngineeringValue(), reason);
        value.Restore(replaced);
    }
    online.NotifyValueChanged(id);
    online.Notify(UINotifyValueChanged, id);

    const auto holdsIt = [id](const OrderedApply& apply) { return apply.edits.contains(id); };
    if (std::ranges::none_of(m_applies, holdsIt)) return model.GetAuditService().DiscardCachedEvents(id);
    CAuditTrailEvent event;
    event.InitVariableEvent(parameter.GetName(), dropped, parameter.GetEngineeringValue());
    model.GetAuditService().LogAuditEvent(event.GetXML(), true, id);
}
