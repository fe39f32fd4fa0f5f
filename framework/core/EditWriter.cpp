#include "framework/core/EditWriter.h"

#include <algorithm>

#include "DeviceModel/commands/CommandData.h"
#include "DeviceModel/commands/CommunicationService.h"
#include "DeviceModel/model/DeviceModel.h"
#include "DeviceModel/parameters/FFValueArray.h"
#include "DeviceModel/services/AuditService.h"
#include "DeviceModel/services/PersistenceService.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/FF/FailureText.h"
#include "framework/core/CommandRequest.h"
#include "framework/dtm/AuditTrailEvent.h"
#include "framework/dtm/base/DTMBase.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/UINotificationId.h"

using Ids::AOTB;

namespace
{
void Notify(const CDTMBase& dtm, UINotificationId id, size_t number, const _bstr_t& view = {})
{
    const _bstr_t text = CConversions::ulong_to_bstr(static_cast<DWORD>(number));
    view.length() ? dtm.GetUIManager().NotifyControl(view, id, text)
                  : dtm.GetUIManager().NotifyAllControls(id, text);
}

// The octets as they would stand in the image: a time value turns them round. Under the lock.
std::vector<BYTE> ToImageOrder(const CPrimitiveParameter& parameter, std::span<const BYTE> received)
{
    CValueWrapper& value = *parameter.GetValueWrapper();
    const CValueWrapper::Snapshot before = value.TakeSnapshot();
    value.SetRawBytes(received);
    const CValueWrapper::Snapshot after = value.TakeSnapshot();
    value.Restore(before);
    return after.committed;
}

// Of an array that was edited as a whole, the elements that were left alone are the device's.
void RenewUntouchedElements(const CPrimitiveParameter& parameter, std::span<BYTE> value,
                            std::span<const BYTE> former, std::span<const BYTE> device)
{
    const auto* const array = dynamic_cast<const CFFValueArray*>(&parameter);
    if (!array) return;

    const size_t size = array->GetElementSize();
    for (size_t start = 0; start < value.size(); start += size)
        if (std::ranges::equal(value.subspan(start, size), former.subspan(start, size)))
            std::ranges::copy(device.subspan(start, size), value.begin() + start);
}
}  // namespace

ParameterID CEditWriter::Edit::GetId() const
{
    return parameter->GetId();
}

CEditWriter::CEditWriter(IDeviceModel& model, CDTMBase& dtm, COpenEdits& openEdits,
                         std::function<const wchar_t*()> findObstacle)
    : m_dtm(dtm), m_communication(model.GetCommunicationService()), m_openEdits(openEdits),
      m_audit(model.GetAuditService()), m_persistence(model.GetPersistenceService()),
      m_dataSet(*model.GetParameters().Get(OnlineDataSet)), m_scope(model.GetParameters(), OnlineDataSet),
      m_findObstacle(std::move(findObstacle))
{
    m_dataSet.GetBufferAdministration()->SetValueFilter(this);
}

CEditWriter::~CEditWriter()
{
    m_dataSet.GetBufferAdministration()->SetValueFilter(nullptr);
}

bool CEditWriter::Accept(CPrimitiveParameter& parameter, std::span<const BYTE> octets)
{
    // What cannot be written is the device's whatever was typed: its identity, for one.
    const bool isDevicesOwn = !FindWriteCommand(parameter.GetId());
    const Octets device = ToImageOrder(parameter, octets);
    const auto edit = std::ranges::find(m_edits, &parameter, &Edit::parameter);
    if (edit != m_edits.end() && edit->state == State::Waiting)
    {
        RenewUntouchedElements(parameter, edit->value, edit->former, device);
        edit->former = device;
        return isDevicesOwn;
    }

    CValueWrapper& value = *parameter.GetValueWrapper();
    if (isDevicesOwn || value.IsUnchanged()) return true;

    CValueWrapper::Snapshot open = value.TakeSnapshot();
    RenewUntouchedElements(parameter, open.current, open.committed, device);
    value.Restore(open);
    Put(parameter, device);
    return false;
}

void CEditWriter::ApplyModifedOnlineParameters(const CommandRequest& apply)
{
    const CLocation here("CEditWriter::ApplyModifedOnlineParameters");
    // The events are taken right after the edits: those that are cached later tell of the next apply.
    const bool isAudited = m_audit.StartAuditTransaction();
    const auto log = [&](auto describe) { Guard(here, [&] { m_audit.LogAuditEvent(describe(), false); }); };
    const auto write = [&]
    {
        const std::set<ParameterID> open = GetModifiedOnlineParameters(apply);
        isAudited ? m_audit.CommitCachedEventsExcept(open) : m_audit.DiscardCachedEventsExcept(open);
        for (const Edit& edit : m_edits)
            if (isAudited && edit.isTypedOver)
                log([&] { return DescribeChange(edit, edit.former, edit.value); });
        WriteModifiedParameters(apply.requesterKey);
    };
    Guard(here, write);

    for (const Edit& edit : m_edits)
    {
        if (isAudited && !edit.audited.empty())
            log([&] { return DescribeChange(edit, edit.audited, edit.value); });
        if (isAudited && edit.IsTakenBack() && edit.value != edit.former)
            log([&] { return DescribeTakingBack(edit); });
        if (edit.isTypedOver || edit.IsTakenBack())  // what is open begins from another value now
            Guard(here, [&] { m_openEdits.AuditAnew(edit.GetId()); });
    }
    if (isAudited) m_audit.StopAuditTransaction();
}

// Limits, access and visibility follow what the device has and this apply brings.
std::set<ParameterID> CEditWriter::GetModifiedOnlineParameters(const CommandRequest& apply)
{
    const wchar_t* const obstacle = m_findObstacle();
    const CAutoLock lock(*m_dataSet.GetLock());
    const COpenEdits::OrderedEdits order = m_openEdits.Take(apply);
    std::set<ParameterID> shown;
    for (const auto& [id, edit] : order)
        if (m_dataSet.GetPrimitiveParameter(id)->IsVisible()) shown.insert(id);

    COpenEdits::CAway others(m_openEdits);
    others.Enter(order);
    CollectEdits(obstacle, order, shown);
    m_dataSet.GetBufferAdministration()->CommitWorkingCopy();

    for (Edit& edit : m_edits)
        if (edit.IsTakenBack()) TakeBack(edit, edit.state);
    TakeBackValuesBeyondLimits();
    for (Edit& edit : m_edits)
        if (edit.state == State::Waiting && !others.Get().empty()) TakeBackIfLocked(edit);

    std::set<ParameterID> open;
    for (const auto& [id, octets] : others.Get()) open.insert(id);
    return open;
}

void CEditWriter::CollectEdits(const wchar_t* obstacle, const COpenEdits::OrderedEdits& order,
                               const std::set<ParameterID>& shown)
{
    for (const ParameterID id : m_dataSet.GetModifiedParameterIds())
    {
        CPrimitiveParameter* const parameter = m_dataSet.GetPrimitiveParameter(id);
        const auto [former, value] = parameter->GetValueWrapper()->TakeSnapshot();
        Edit& edit = m_edits.emplace_back(parameter, former, value);
        const auto refuse = [&](const wchar_t* key)
        {
            edit.state = State::Refused;
            edit.refusalKey = key;
        };
        if (obstacle) refuse(obstacle);  // the project must not have them, not even for a moment
        if (const auto ordered = order.find(id); ordered != order.end())
        {
            edit.scale = ordered->second.scale;
            edit.touched = ordered->second.touched;
            edit.isTypedOver = ordered->second.isTypedOver;
            if (ordered->second.isRefused) refuse(L"ERROR_WRITING_BEYOND_LIMITS");
        }
        if (parameter->IsVisible()) continue;
        if (shown.contains(id))
            refuse(L"ERROR_WRITING_BEYOND_LIMITS");  // only an edit that waits elsewhere has shown it
        else
            edit.state = State::Hidden;
    }
    for (const auto& [id, ordered] : order)
    {
        if (!ordered.octets.empty()) continue;
        CPrimitiveParameter* const parameter = m_dataSet.GetPrimitiveParameter(id);
        const Octets former = parameter->GetValueWrapper()->TakeSnapshot().committed;
        Edit& edit = m_edits.emplace_back(parameter, former, former);
        edit.state = State::Refused;
        edit.refusalKey = L"ERROR_WRITING_CHANGED";
    }
    std::ranges::stable_sort(m_edits, std::greater(),
                             [](const Edit& edit) { return edit.parameter->GetUserWord(); });
}

void CEditWriter::WriteModifiedParameters(const _bstr_t& view)
{
    std::vector<Edit*> turns;
    for (Edit& edit : m_edits)
        if (edit.state != State::Hidden) turns.push_back(&edit);

    m_reads.emplace(m_communication, std::vector<ParameterID>());
    Notify(m_dtm, UINotifyApplyStarted, turns.size(), view);
    for (size_t i = 0; i < turns.size(); ++i)
    {
        const auto takeTurn = [&]
        {
            if (!Write(*turns[i], false)) return TakeBackValuesBeyondLimits();
            Notify(m_dtm, UINotifyApplyProgress, i + 1, view);
            FollowWrite(*turns[i]);
        };
        Guard("CEditWriter::WriteModifiedParameters", takeTurn);
    }
    m_reads.reset();
    ReadConvertedValues();
}

// With a new unit the device converts values. The page may be closed by now, and the project needs them too.
void CEditWriter::ReadConvertedValues()
{
    std::vector<ParameterID> ids;
    CAutoLock lock(*m_dataSet.GetLock());
    for (const Edit& edit : m_edits)
        if (edit.state == State::Written)
            for (CPrimitiveParameter* const each : edit.parameter->GetRelatedParameters())
            {
                each->SetUnread(true);
                ids.push_back(each->GetId());
            }
    m_openEdits.Drop(ids);  // they were entered in the former unit
    lock.Unlock();
    if (ids.empty()) return;

    const CLocation here("CEditWriter::ReadConvertedValues");
    const auto read = [&]
    {
        if (m_findObstacle()) return;
        CReadList list(m_communication, ids, CReadList::WithoutUnits);
        list.LetRefusalsPass();
        for (const ParameterID id : list.GetReads())
            if (m_dtm.GetState() == DtmState::Online) Guard(here, [&] { list.Read(id); });
    };
    Guard(here, read);
    ForgetUnread(ids);
    m_dtm.GetPersistenceManager().SetChanged();  // it may have been saved since the write
}

// What was in the former unit is wrong in the new one.
void CEditWriter::ForgetUnread(std::vector<ParameterID> ids)
{
    const CAutoLock lock(*m_dataSet.GetLock());
    std::erase_if(ids, [&](ParameterID id) { return !m_dataSet.GetPrimitiveParameter(id)->IsUnread(); });
    m_persistence.ForgetValues(ids);
}

void CEditWriter::FollowWrite(const Edit& edit)
{
    if (const DWORD delay = edit.parameter->GetWriteDelay()) Sleep(delay);
    if (edit.GetId() == Ids::RB::MODE_BLK_TARGET) m_communication.ReadParameter(Ids::RB::MODE_BLK_ACTUAL);
}

bool CEditWriter::WriteItem(ParameterID id, const std::function<bool()>& enter)
{
    const bool withEdit = id == AOTB::MODE_BLK_TARGET2 || id == Ids::DIAG::MODE_BLK_TARGET;
    CAutoLock lock(*m_dataSet.GetLock());
    if (enter && !enter()) return false;
    CPrimitiveParameter* const parameter = m_dataSet.GetPrimitiveParameter(id);
    CValueWrapper& value = *parameter->GetValueWrapper();
    const auto [committed, typed] = value.TakeSnapshot();
    Edit& edit = m_edits.emplace_back(parameter, committed, withEdit ? typed : committed);
    if (withEdit)
    {
        value.CommitValue();
        m_audit.DiscardCachedEvents(id);  // the write has its own, and what is entered from here on too
    }
    m_dataSet.GetBufferAdministration()->SetModified();  // until the next save: see TakeBack
    lock.Unlock();

    const bool isWritten = Write(edit, true);
    if (withEdit) ForgetOtherForms(id);
    if (withEdit && typed != committed) AuditMode(edit);
    return isWritten;
}

// An apply must not tell of the same mode as it was entered in another form, which has followed the device.
void CEditWriter::ForgetOtherForms(ParameterID id)
{
    using Form = Ids::AnyBlock<0>;
    const ParameterID block = id & 0xFF000000;
    const CAutoLock lock(*m_dataSet.GetLock());
    for (const ParameterID form : {block + Form::MODE_BLK_TARGET, block + Form::MODE_BITS_TARGET})
        if (m_dataSet.GetPrimitiveParameter(form)->GetValueWrapper()->IsUnchanged())
            m_audit.DiscardCachedEvents(form);
}

// A mode waits for no apply, and no cancel may take it from the audit trail.
void CEditWriter::AuditMode(const Edit& edit)
{
    const _bstr_t change = DescribeChange(edit, edit.former, edit.value);
    const _bstr_t takingBack = DescribeTakingBack(edit);
    if (!m_audit.StartAuditTransaction()) return;
    m_audit.LogAuditEvent(change, false);
    if (edit.IsTakenBack()) m_audit.LogAuditEvent(takingBack, false);
    m_audit.StopAuditTransaction();
}

// The turn of an edit. It may have been taken back already, or have travelled with another.
bool CEditWriter::Write(Edit& edit, bool readRelated)
{
    if (edit.state == State::Waiting) Guard("CEditWriter::Write", [&] { Send(edit, readRelated); });
    if (edit.state == State::Waiting) TakeBack(edit, State::Refused);
    const wchar_t* const key = edit.mayBeWritten ? L"ERROR_WRITING_UNCONFIRMED" : L"ERROR_WRITING_PARAM";
    if (edit.state == State::Refused)
        m_dtm.SignalError(FormatText(GetLanguageText(key), {edit.parameter->GetFullLabel()}) + L" " +
                          GetLanguageText(edit.refusalKey) +
                          (edit.reason.length() ? L" " + edit.reason : L""));
    return edit.state == State::Written;
}

// Where it does not come to a write, the edit can still be waiting.
void CEditWriter::Send(Edit& edit, bool readRelated)
{
    if (TakeBackIfLocked(edit)) return;
    if (const wchar_t* const obstacle = m_findObstacle())
    {
        edit.refusalKey = obstacle;
        return;
    }
    if (!HasShownScale(edit) || !ReadIfShared(edit)) return;
    ReadAccess(edit);
    const std::vector<Edit*> carried = LoadCommand(edit);
    if (edit.state != State::Waiting) return;

    const auto send = [&] { m_communication.SendParameter(edit.GetId(), readRelated); };
    const HRESULT result = Guard("CEditWriter::Send", send);
    for (Edit* const each : carried)
    {
        if (SUCCEEDED(result)) each->state = State::Written;
        if (result == ErrorCodeHResult(ErrorWriteUnconfirmed)) each->mayBeWritten = true;
    }
    if (FAILED(result)) TakeBack(edit, State::Failed);  // those that it carried still have their own turns
}

// A number means something only in the unit and on the scale with which its window has shown it. Their turns
// came before.
bool CEditWriter::HasShownScale(Edit& edit)
{
    for (const auto& [id, shown] : edit.scale)
    {
        const auto ordered = std::ranges::find(m_edits, id, &Edit::GetId);
        const bool isOrdered = ordered != m_edits.end();
        if (isOrdered && ordered->IsTakenBack())
        {
            edit.refusalKey = L"ERROR_WRITING_SCALE";
            return false;
        }
        if (!isOrdered && !m_reads->HasRun(id)) ReadFirst(edit, id);  // another tool may have changed it

        const CAutoLock lock(*m_dataSet.GetLock());
        const auto [committed, open] = m_dataSet.GetPrimitiveParameter(id)->GetValueWrapper()->TakeSnapshot();
        if (committed == shown) continue;
        edit.refusalKey = open == shown ? L"ERROR_WRITING_SCALE_OPEN" : L"ERROR_WRITING_CHANGED";
        return false;
    }
    return true;
}

// What a command carries beside the edits must be what the device has now. False: that cannot be known.
bool CEditWriter::ReadIfShared(Edit& edit)
{
    const CTransaction::Items& items = FindWriteCommand(edit.GetId())->GetItems();
    if (items.size() == 1 && !FindArray(edit.GetId()) && edit.touched.empty()) return true;
    if (!m_communication.CanRead(edit.GetId())) return false;
    ReadFirst(edit, edit.GetId());
    RenewUntouchedTicks(edit);
    return true;
}

// Of several ticks, those that were left alone are the device's: another tool may have changed them.
void CEditWriter::RenewUntouchedTicks(Edit& edit)
{
    if (edit.touched.empty()) return;
    const CAutoLock lock(*m_dataSet.GetLock());
    Octets value = edit.former;
    for (size_t i = 0; i < value.size(); ++i)
        value[i] = static_cast<BYTE>((value[i] & ~edit.touched[i]) | (edit.value[i] & edit.touched[i]));
    if (value == edit.value) return;
    edit.audited = std::exchange(edit.value, value);
    Put(*edit.parameter, value);
}

// Another tool may have changed the mode that decides on it. Each apply asks once, and again where its own
// write of the mode has failed.
void CEditWriter::ReadAccess(Edit& edit)
{
    if (!edit.parameter->HasVaryingAccess() || (m_hasReadMode && KnowsTransducerMode())) return;

    const auto read = [&]
    {
        CReadList list(m_communication, {});
        list.LetRefusalsPass();  // that costs the set-up alone
        for (const ParameterID form : {AOTB::MODE_BITS_TARGET, AOTB::MODE_BLK_TARGET, AOTB::MODE_BLK_TARGET2})
            ReadFirst(edit, form);
        m_hasReadMode = true;
    };
    if (SUCCEEDED(Guard("CEditWriter::ReadAccess", read))) return;

    for (Edit& each : m_edits)  // if the next one had an answer, the valve would get half a set-up
    {
        if (each.state != State::Waiting || !each.parameter->HasVaryingAccess()) continue;
        each.reason = edit.reason;
        TakeBack(each, each.parameter->IsVisible() ? State::Refused : State::Hidden);
    }
}

// Each page reads and writes one of its forms. Where they differ, the latest counts, and nobody knows which.
bool CEditWriter::KnowsTransducerMode() const
{
    const CAutoLock lock(*m_dataSet.GetLock());
    const auto get = [&](ParameterID form) -> std::optional<BYTE>
    {
        const CPrimitiveParameter& mode = *m_dataSet.GetPrimitiveParameter(form);
        if (!mode.IsValueValid()) return std::nullopt;
        return mode.GetValueWrapper()->TakeSnapshot().committed.front();
    };
    const std::optional<BYTE> ticks = get(AOTB::MODE_BITS_TARGET);
    const std::optional<BYTE> mode = get(AOTB::MODE_BLK_TARGET);
    return ticks && mode == ReverseBitsOfOctet(*ticks) && mode == get(AOTB::MODE_BLK_TARGET2);
}

void CEditWriter::ReadFirst(Edit& edit, ParameterID id)
{
    try
    {
        m_communication.ReadUnreported(id);
    }
    catch (const CBaseException& failure)
    {
        edit.reason = DescribeFailure(failure);
        throw;
    }
}

// Puts the waiting edits of the same write command where it takes its octets from, and gives them.
std::vector<CEditWriter::Edit*> CEditWriter::LoadCommand(const Edit& edit)
{
    const CAutoLock lock(*m_dataSet.GetLock());
    const CFFCommand* const command = FindWriteCommand(edit.GetId());
    std::vector<Edit*> carried;
    for (Edit& each : m_edits)
    {
        if (each.state != State::Waiting || FindWriteCommand(each.GetId()) != command ||
            TakeBackIfLocked(each))
            continue;

        // The write of a mode sets the other forms of that mode: this one has followed the device.
        const Octets committed = each.parameter->GetValueWrapper()->TakeSnapshot().committed;
        if (committed != each.value && !FindArray(each.GetId())) each.former = committed;
        Put(*each.parameter, each.value);
        carried.push_back(&each);
    }
    return carried;
}

bool CEditWriter::TakeBackIfLocked(Edit& edit)
{
    const COpenEdits::CAway others(m_openEdits);  // nobody knows whether they will be applied
    if (m_communication.CanWrite(edit.GetId()) && FindWriteCommand(edit.GetId())) return false;
    edit.refusalKey = L"ERROR_WRITING_LOCKED";
    TakeBack(edit, edit.parameter->IsVisible() ? State::Refused : State::Hidden);
    return true;
}

// A value may have passed only because another, which has gone back since, had moved its limits.
void CEditWriter::TakeBackValuesBeyondLimits()
{
    const COpenEdits::CAway others(m_openEdits);
    const auto isBeyond = [](const Edit& edit)
    {
        _bstr_t reason;
        return edit.state == State::Waiting && !edit.parameter->CheckValidity(reason);
    };
    for (;;)  // each one moves the limits of its neighbours in turn
    {
        const auto edit = std::ranges::find_if(m_edits, isBeyond);
        if (edit == m_edits.end()) return;
        edit->refusalKey = L"ERROR_WRITING_BEYOND_LIMITS";
        TakeBack(*edit, State::Refused);
    }
}

void CEditWriter::TakeBack(Edit& edit, State reason)
{
    const CAutoLock lock(*m_dataSet.GetLock());
    edit.state = reason;
    Put(*edit.parameter, edit.former);
    edit.parameter->SetValueValid(false);  // the device may have taken a write whose answer was lost
    const bool isInProject = !m_dataSet.GetBufferAdministration()->WasModified();  // saved meanwhile
    if (isInProject) m_dtm.GetPersistenceManager().SetChanged();
    Notify(m_dtm, UINotifyValueChanged, edit.GetId());
}

// Changes the committed value, also where an array holds it once more. An open edit stays. Under the lock.
void CEditWriter::Put(CPrimitiveParameter& parameter, const Octets& octets)
{
    CValueWrapper& value = *parameter.GetValueWrapper();
    const auto [committed, current] = value.TakeSnapshot();
    const bool isOpen = current != committed;
    value.Restore({octets, isOpen ? current : octets});

    CFFValueArray* const array = FindArray(parameter.GetId());
    if (array && array != &parameter) array->TakeElement(parameter.GetId());
    if (!isOpen && octets != current) m_dataSet.NotifyValueChanged(parameter.GetId());
}

_bstr_t CEditWriter::DescribeChange(const Edit& edit, const Octets& from, const Octets& to) const
{
    const CAutoLock lock(*m_dataSet.GetLock());
    return COpenEdits::DescribeChange(*edit.parameter, from, to);
}

_bstr_t CEditWriter::DescribeTakingBack(const Edit& edit) const
{
    if (!edit.mayBeWritten) return DescribeChange(edit, edit.value, edit.former);
    CAuditTrailEvent event;
    event.InitFunctionEvent(
        FormatText(GetLanguageText(L"AUDIT_WRITING_UNCONFIRMED"), {edit.parameter->GetAuditName()}));
    return event.GetXML();
}

const CFFCommand* CEditWriter::FindWriteCommand(ParameterID id) const
{
    if (!m_communication.GetCommandSelector().HasWriteCommand(id)) return nullptr;
    return m_communication.GetCommandAssembler().GetCommand(m_communication.GetWriteCommandIdentifier(id),
                                                            CommandAccess::Write);
}

CFFValueArray* CEditWriter::FindArray(ParameterID id) const
{
    const CFFCommand* const command = FindWriteCommand(id);
    if (!command || command->GetItems().empty()) return nullptr;
    return dynamic_cast<CFFValueArray*>(
        m_dataSet.GetParameterUnchecked(command->GetItems().front().parameterId));
}
