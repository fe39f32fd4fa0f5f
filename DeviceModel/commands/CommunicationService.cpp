/*
 * Turns the id of a parameter into a command, has the derived class run it, and reports failures.
 * A read goes from ReadParameter through ReadUnreported, which asks CanRead, to
 * ExecuteReadCommand; a write goes from WriteParameter through SendParameter to
 * ExecuteWriteCommand, and may be followed by reads of related parameters. The ExecutePossible
 * methods are for the derived class to call around a transfer. A CReadList found for this service
 * changes which units are read and which failures the user hears of.
 */
#include "DeviceModel/commands/CommunicationService.h"

#include <algorithm>

#include "DeviceModel/commands/ReadList.h"
#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/FFValueArray.h"
#include "DeviceModel/parameters/Operations.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/FF/FailureText.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/NotificationSink.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/UINotificationId.h"

namespace
{
// Null for a whole record, which is no parameter of its own.
CPrimitiveParameter* FindPrimitive(const IParameters& parameters, ParameterID id)
{
    return dynamic_cast<CPrimitiveParameter*>(parameters.GetCurrent()->GetParameterUnchecked(id));
}
}  // namespace

// The optimizer keeps references to the selector and the assembler, so both must stay declared
// before it in the class: members are built in that order and destroyed in the reverse one.
CCommunicationService::CCommunicationService(const IParameters& parameters, IDTMNotification* notification,
                                             ICommonServices& commonServices,
                                             INotificationSink* userInterfaces)
    : m_parameters(parameters), m_notification(notification), m_commonServices(commonServices),
      m_userInterfaces(userInterfaces), m_selector(commonServices), m_assembler(commonServices, parameters),
      m_optimizer(std::make_unique<CCommunicationOptimizer>(m_selector, m_assembler, parameters))
{
}

void CCommunicationService::ReadParameter(ParameterID id)
{
    try
    {
        ReadUnreported(id);
    }
    catch (...)
    {
        if (IsNews())
            SignalFailure(id, L"Error reading parameter", L"COMMUNICATION_SERVICE_ERROR_READING_PARAM");
        RethrowCurrentFailure("CCommunicationService::ReadParameter");
    }
}

void CCommunicationService::ReadUnreported(ParameterID id)
{
    if (CanRead(id))
    {
        const CCommandIdentifier command = GetReadCommandIdentifier(id);
        ExecuteReadCommand(command);
        // Reached only when the command has not thrown. The next failure in a list can then be
        // news again, even with the same cause as the last.
        m_ongoingFailure = Failure::None;
        if (CReadList* const list = CReadList::Find(*this)) list->OnCommandRun(command);
    }
    else if (m_selector.HasReadCommand(id))
    {
        m_optimizer->ForgetCommandParameters(id);  // the others that it reads must not wait for this one
    }
    // Also for a parameter that was not read, or IsReadNeeded would go on treating it as under
    // way.
    m_optimizer->ForgetParameter(id);
}

// A page reads much at once, and much again and again: each object that cannot be read is told once, and
// of the reads that fail in a row for the same cause the first. A device may refuse all of a block.
bool CCommunicationService::IsNews()
{
    if (!LetsRefusalsPass()) return true;
    const Failure failure = CReadList::Find(*this)->m_hasRefusal ? Failure::Refusal : Failure::Loss;
    // The order of the two checks counts: an object already told leaves m_ongoingFailure as it is.
    // Otherwise the exchange compares with the failure before. Three losses in a row find None,
    // Loss and Loss, which gives true, false and false.
    return !HasToldFailure() && m_ongoingFailure.exchange(failure) != failure;
}

bool CCommunicationService::LetsRefusalsPass() const
{
    const CReadList* const list = CReadList::Find(*this);
    return list && list->m_letsRefusalsPass;
}

bool CCommunicationService::PassFailure(Failure failure, const _bstr_t& vfdTag, WORD objectIndex,
                                        BYTE subIndex)
{
    if (!LetsRefusalsPass()) return false;

    CReadList& list = *CReadList::Find(*this);
    const CAutoLock lock(m_unreadableSection);
    // IsNews reads both flags later, for the same read. The insertion below does two things: it
    // remembers the object, and it fails if the object was there already, which counts as told.
    list.m_hasRefusal = failure == Failure::Refusal;
    list.m_isFailureTold = !m_unreadable.emplace(vfdTag, objectIndex, subIndex).second;
    return true;
}

void CCommunicationService::NoteArrival(const _bstr_t& vfdTag, WORD objectIndex, BYTE subIndex)
{
    const CAutoLock lock(m_unreadableSection);
    // Once the object has come, a later failure of it counts as new and can be told again.
    m_unreadable.erase({vfdTag, objectIndex, subIndex});
}

bool CCommunicationService::HasToldFailure() const
{
    const CReadList* const list = CReadList::Find(*this);
    return list && list->m_isFailureTold;
}

void CCommunicationService::ForgetToldFailures()
{
    const CAutoLock lock(m_unreadableSection);
    m_unreadable.clear();
}

void CCommunicationService::WriteParameter(ParameterID id, bool readRelated)
{
    const auto isLocked = [&] { return !CanWrite(id); };
    // A locked parameter is left alone without an error. The guard gives false when the check
    // itself fails, so the write then goes on to SendParameter, which reports its own failures.
    if (!GuardResult("CCommunicationService::WriteParameter", false, isLocked))
        SendParameter(id, readRelated);
}

void CCommunicationService::SendParameter(ParameterID id, bool readRelated)
{
    try
    {
        const CCommandIdentifier command = GetWriteCommandIdentifier(id);
        // The array must hold the new element before the command runs, as the array is what the
        // command carries.
        UpdateArray(id, command);
        ExecuteWriteCommand(command);
        if (readRelated) ReadRelatedParameters(id);
    }
    catch (...)
    {
        const CLocation here("CCommunicationService::WriteParameter");
        // SignalSyncronizerCommunicationError throws this code when the value may have reached the
        // device before the failure. The user then reads that the write is unconfirmed, not that
        // it failed.
        const bool mayBeWritten = CCurrentFailure(here).exception.GetErrorCode() == ErrorWriteUnconfirmed;
        SignalFailure(id, L"Error writing parameter",
                      mayBeWritten ? L"ERROR_WRITING_UNCONFIRMED" : L"ERROR_WRITING_PARAM");
        RethrowCurrentFailure(here);
    }
}

void CCommunicationService::HandleCommunicationRequest(const CCommunicationEvent& request)
{
    switch (request.kind)
    {
    case 0:
        return ReadParameter(request.parameterId);
    case 1:
        return WriteParameter(request.parameterId, true);
    default:
        LogError(L"Unknown request", L"CCommunicationService::HandleCommunicationRequest");
    }
}

void CCommunicationService::SetCommunicationOptimizer(std::unique_ptr<ICommunicationOptimizer> optimizer)
{
    // The former optimizer is destroyed here, so a reference from GetCommunicationOptimizer must
    // not be kept across this call.
    m_optimizer = std::move(optimizer);
}

bool CCommunicationService::CanRead(ParameterID id) const
{
    // A whole record has a command but no parameter of its own, so it has to be settled before the
    // parameter is fetched.
    if (IsReadCommandOnly(id)) return true;
    const CReadList* const list = CReadList::Find(*this);
    // Held until the return, so that visibility and handling are both asked while the effect of
    // m_withoutEdits lasts.
    const std::shared_ptr<void> away = list ? list->m_withoutEdits() : nullptr;
    const CPrimitiveParameter& parameter = *m_parameters.GetCurrent()->GetPrimitiveParameter(id);
    const EParameterHandling handling = parameter.GetHandling();
    return parameter.IsVisible() &&
           (handling == ParameterHandlingRead || handling == ParameterHandlingBoth) &&
           m_selector.HasReadCommand(id);
}

// No command is asked for here, unlike in CanRead: a visible, writable parameter without one
// passes this check and fails in SendParameter, with a message.
bool CCommunicationService::CanWrite(ParameterID id) const
{
    if (IsWriteCommandOnly(id)) return true;
    const CPrimitiveParameter& parameter = *m_parameters.GetCurrent()->GetPrimitiveParameter(id);
    const EParameterHandling handling = parameter.GetHandling();
    return parameter.IsVisible() && handling != ParameterHandlingRead && handling != ParameterHandlingNone;
}

bool CCommunicationService::IsReadCommandOnly(ParameterID id) const
{
    return m_selector.HasReadCommand(id) && !m_parameters.GetCurrent()->HasParameter(id);
}

bool CCommunicationService::IsWriteCommandOnly(ParameterID id) const
{
    return m_selector.HasWriteCommand(id) && !m_parameters.GetCurrent()->HasParameter(id);
}

CCommandIdentifier CCommunicationService::GetReadCommandIdentifier(ParameterID id) const
{
    return m_selector.GetCommandIdentifierForParameter(id, CommandAccess::Read);
}

CCommandIdentifier CCommunicationService::GetWriteCommandIdentifier(ParameterID id) const
{
    return m_selector.GetCommandIdentifierForParameter(id, CommandAccess::Write);
}

void CCommunicationService::ExecutePossiblePreReadActions(const CFFCommand& command)
{
    // Actions come before the reads of units. If one fails, the exception ends the command before
    // any unit is read.
    if (!ExecuteForAll(command, &CCommunicationService::ExecutePreReadAction))
        throw CBaseException("CCommunicationService::ExecutePossiblePreReadActions", {},
                             L"Error executing action");
    ReadUnitParameters(command);
}

void CCommunicationService::ExecutePossiblePostReadActions(const CFFCommand& command)
{
    if (!ExecuteForAll(command, &CCommunicationService::ExecutePostReadAction))
        throw CBaseException("CCommunicationService::ExecutePossiblePostReadActions", ErrorNotSpecified);
}

void CCommunicationService::ExecutePossiblePreWriteActions(const CFFCommand& command)
{
    if (!ExecuteForAll(command, &CCommunicationService::ExecutePreWriteAction))
        throw CBaseException("CCommunicationService::ExecutePossiblePreWriteActions", ErrorNotSpecified);
}

void CCommunicationService::ExecutePossiblePostWriteActions(const CFFCommand& command)
{
    if (!ExecuteForAll(command, &CCommunicationService::ExecutePostWriteAction))
        throw CBaseException("CCommunicationService::ExecutePossiblePostWriteActions", ErrorNotSpecified);
}

bool CCommunicationService::ExecuteForAll(const CFFCommand& command, Execute execute) const
{
    for (const CTransactionItem& item : command.GetItems())
        if (item.kind == CTransactionItem::Parameter && !(this->*execute)(item.parameterId)) return false;
    return true;
}

bool CCommunicationService::ExecutePreReadAction(ParameterID id) const
{
    return ExecuteAction(id, &CPrimitiveParameter::GetPreReadAction,
                         "CCommunicationService::ExecutePreReadAction");
}

bool CCommunicationService::ExecutePostReadAction(ParameterID id) const
{
    return ExecuteAction(id, &CPrimitiveParameter::GetPostReadAction,
                         "CCommunicationService::ExecutePostReadAction");
}

bool CCommunicationService::ExecutePreWriteAction(ParameterID id) const
{
    return ExecuteAction(id, &CPrimitiveParameter::GetPreWriteAction,
                         "CCommunicationService::ExecutePreWriteAction");
}

bool CCommunicationService::ExecutePostWriteAction(ParameterID id) const
{
    return ExecuteAction(id, &CPrimitiveParameter::GetPostWriteAction,
                         "CCommunicationService::ExecutePostWriteAction");
}

bool CCommunicationService::ExecuteAction(ParameterID id, GetAction getAction, const CLocation& here) const
{
    const CPrimitiveParameter* const parameter = FindPrimitive(m_parameters, id);
    // Nothing to run counts as success: no operations set, no primitive parameter behind the id,
    // or 0 as the id of the action.
    const ParameterID action = m_operations && parameter ? (parameter->*getAction)() : 0;
    if (!action) return true;
    try
    {
        return m_operations->StartMethod(action, {});
    }
    catch (...)
    {
        // The exception ends here as false, at which ExecuteForAll stops; the ExecutePossible
        // methods turn that into an exception of their own.
        LogError(L"Error executing action", CCurrentFailure(here).exception.GetDescription());
        return false;
    }
}

void CCommunicationService::ReadUnitParameters(const CFFCommand& command)
{
    const CReadList* const list = CReadList::Find(*this);
    // Without a list each unit is read. ReadUnreported gives no message of its own, so a failure
    // passes up to the read that needed the unit.
    for (const ParameterID unit : CollectUnitParameters(command))
        if (!list || list->IsUnitNeeded(unit)) ReadUnreported(unit);
}

std::set<ParameterID> CCommunicationService::CollectUnitParameters(const CFFCommand& command) const
{
    std::set<ParameterID> units;
    for (const CTransactionItem& item : command.GetItems())
        if (const CPrimitiveParameter* const parameter = FindPrimitive(m_parameters, item.parameterId);
            parameter && parameter->HasUnitRelation())
            units.insert(parameter->GetUnitRelation()->GetId());
    // A second pass is needed, since a unit may stand before or after its value. If items 10 and
    // 11 both have unit 12, the set holds 12 once; if 12 is an item too, nothing is left to read.
    for (const CTransactionItem& item : command.GetItems()) units.erase(item.parameterId);  // come along
    return units;
}

void CCommunicationService::ReadRelatedParameters(ParameterID id)
{
    const CPrimitiveParameter* const parameter = FindPrimitive(m_parameters, id);
    if (!parameter) return;

    std::vector<ParameterID> ids;
    for (const CPrimitiveParameter* const related : parameter->GetRelatedParameters())
    {
        if (related->GetValueState() == ValueEntered) continue;  // a read would undo what the user has typed
        ids.push_back(related->GetId());
    }
    std::ranges::sort(ids);

    CReadList list(*this, ids, CReadList::WithoutUnits);
    for (const ParameterID each : list.GetReads()) list.Read(each);
}

// An element of a value array travels within the array, which has octets of its own.
void CCommunicationService::UpdateArray(ParameterID elementId, CCommandIdentifier identifier) const
{
    const CFFCommand* const command = m_assembler.GetCommand(identifier, CommandAccess::Write);
    if (!command || command->GetItems().empty()) return;
    // The first item alone decides: if it is a value array, the element is put into it. For a
    // plain parameter, or when the array itself is being written, there is nothing to do.
    const ParameterID arrayId = command->GetItems().front().parameterId;
    auto* const array = dynamic_cast<CFFValueArray*>(FindPrimitive(m_parameters, arrayId));
    if (!array || elementId == arrayId) return;

    const CAutoLock lock(*m_parameters.GetLock());
    array->TakeElement(elementId);
}

void CCommunicationService::SetIsCommunicating(bool communicating)
{
    // The exchange makes test and change one step. When two threads report the same new state,
    // only one gets past this line, so the user interfaces are told once.
    if (m_isCommunicating.exchange(communicating) == communicating) return;
    try
    {
        NotifyUserInterfaces(UINotifyDTMInfo, communicating ? L"<DTMInfo isCommunicating='1' />"
                                                            : L"<DTMInfo isCommunicating='0' />");
    }
    catch (...)
    {
        LogError(L"Unknown Error", L"CCommunicationService::SetIsCommunicating");
    }
}

void CCommunicationService::LogCommunicationError(const CBaseException& error) const
{
    LogError(L"Error during communication with synchronizer!", error.Format(L"%s %m %d"));
}

void CCommunicationService::ReportCommunicationError(const CBaseException& error) const
{
    LogCommunicationError(error);
    SignalError(AddReason(GetLanguageText(L"DEVICE_COMMUNICATION_ERROR"), error));
}

void CCommunicationService::SignalSyncronizerCommunicationError(const CBaseException& error,
                                                                bool mayBeWritten)
{
    const CLocation here("CCommunicationService::SignalSyncronizerCommunicationError");
    LogCommunicationError(error);
    // The answers that were awaited may not come. Left in the optimizer, their parameters would be
    // taken for under way, and IsReadNeeded could go on giving false for them.
    m_optimizer->ForgetAll();
    SetIsCommunicating(false);
    // The error's own code gives way to ErrorWriteUnconfirmed, by which SendParameter picks its
    // text; the cause lives on in the description.
    if (mayBeWritten) throw CBaseException(here, ErrorWriteUnconfirmed, DescribeFailure(error));
    throw CBaseException(here, error);
}

// Only inside a catch clause. The one message for the user, with the reason that the layers below have found.
void CCommunicationService::SignalFailure(ParameterID id, const wchar_t* message, const wchar_t* textKey)
{
    const bool isKnown = m_parameters.GetCurrent()->HasParameter(id);
    // GetParameterText needs the parameter, so an unknown id is named by its number, and its
    // message goes out without a reason.
    const _bstr_t text = isKnown
                             ? FormatText(GetLanguageText(textKey), {GetParameterText(id)})
                             : FormatText(GetLanguageText(L"COMMUNICATION_SERVICE_PARAM_NOT_EXIST"), {id});
    LogError(message, text);
    const CCurrentFailure failure("CCommunicationService::SignalFailure");
    SignalError(isKnown ? AddReason(text, failure.exception) : text);
    m_optimizer->ForgetAll();
}

_bstr_t CCommunicationService::GetParameterText(ParameterID id) const
{
    return m_parameters.GetCurrent()->GetPrimitiveParameter(id)->GetFullLabel();
}

void CCommunicationService::SignalError(const _bstr_t& text) const
{
    if (m_notification) m_notification->SignalError(text);
}

void CCommunicationService::NotifyUserInterfaces(long id, const _bstr_t& text) const
{
    if (m_userInterfaces) m_userInterfaces->NotifyAllControls(id, text);
}

void CCommunicationService::LogError(const _bstr_t& message, const _bstr_t& details) const
{
    m_commonServices.GetLogger()->Log(SeverityError, message, details);
}
