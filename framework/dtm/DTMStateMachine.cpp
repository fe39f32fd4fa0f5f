/*
 * Decides from two constant tables which state may follow another and in which states the frame's
 * calls are allowed. SetState checks a change against the transition table and makes it under one
 * lock, then tells the observers through the tracker after the lock is released. The queries read
 * the atomic state without taking the lock, so their answers hold only for the moment of reading.
 * A key without a row is refused, or gets a placeholder text where a name is asked for, so a new
 * state or condition needs its row here.
 */
#include "framework/dtm/DTMStateMachine.h"

#include <algorithm>

#include "framework/foundation/BaseException.h"

namespace
{
using enum DtmState;
using enum FdtCondition;

// One row for either table. What the set means depends on the table: in the transition table it
// holds the states that may come next, in the condition table the states in which the call is
// allowed.
template <class Key>
struct Row
{
    Key key;
    // Points to a string literal, so nobody owns or frees it. It goes into error texts and serves
    // no lookup.
    const wchar_t* name;
    CStateSet states;
};

// clang-format off
// Each state, and those that may follow it.
constexpr Row<DtmState> StateTransitionTable[] = {
    {Up,               L"Up",               {NewCreated, ExistingCreated}},
    {NewCreated,       L"NewCreated",       {NewEnabled}},
    {NewEnabled,       L"NewEnabled",       {Running, Zombie}},
    {ExistingCreated,  L"ExistingCreated",  {Running}},
    {Running,          L"Running",          {Configured}},
    {Configured,       L"Configured",       {Destroyed, CommunicationSet, Zombie}},
    {GoingOffline,     L"GoingOffline",     {Online, CommunicationSet}},
    {Online,           L"Online",           {GoingOffline, CommunicationSet}},
    {GoingOnline,      L"GoingOnline",      {Online, CommunicationSet}},
    {Destroyed,        L"Destroyed",        {Zombie}},
    {CommunicationSet, L"CommunicationSet", {Configured, GoingOnline}},
    {Zombie,           L"Zombie",           {NewCreated, ExistingCreated}},
};

// Each call, and the states that allow it.
constexpr Row<FdtCondition> ConditionStateTable[] = {
    {PersistInitNew,                L"IPersistXXX::InitNew",                          {Up, Zombie}},
    {PersistLoad,                   L"IPersistXXX::Load",                             {Up, Zombie}},
    {PersistSave,                   L"IPersistXXX::Save",                             FromConfigured},
    {Environment,                   L"IDtm::Environment",                             {NewCreated, ExistingCreated}},
    {InitNew,                       L"IDtm::InitNew",                                 {NewEnabled}},
    {Config,                        L"IDtm::Config",                                  {Running}},
    {SetCommunication,              L"IDtm::SetCommunication",                        {Configured}},
    {ReleaseCommunication,          L"IDtm::ReleaseCommunication",                    {CommunicationSet}},
    {PrepareToDelete,               L"IDtm::PreparedToDelete",                        {Configured}},
    {PrepareToRelease,              L"IDtm::PrepareToRelease",                        {NewEnabled, Configured, Destroyed}},
    {SetLanguage,                   L"IDtm::SetLanguage",                             {NewEnabled, Running, Configured, CommunicationSet}},
    {InvokeFunctionRequest,         L"IDtm::InvokeFunctionRequest",                   FromConfigured},
    {PrepareToReleaseCommunication, L"IDtm::PrepareToReleaseCommunication",           WithCommunication},
    {PrivateDialogEnabled,          L"IDtm::PrivateDialogEnabled",                    FromConfigured},
    {GetFunctions,                  L"IDtm::GetFunctions",                            FromRunning},
    {DtmActiveXInformation,         L"IDtmActiveXInformation",                        FromRunning},
    {DtmApplication,                L"IDtmApplication",                               FromConfigured},
    {DtmChannel,                    L"IDtmChannel",                                   FromRunning},
    {DtmDocumentation,              L"IDtmDocumentation",                             FromConfigured},
    {DtmDiagnosis,                  L"IDtmDiagnosis",                                 FromConfigured},
    {DtmInformation,                L"IDtmInformation",                               FromNewEnabled},
    {DtmImportExport,               L"IDtmImportExport",                              {Configured}},
    {ZodOvovidDiagnosis,            L"IZodOvovidDiagnosis",                           WhileDeviceIsReachable},
    {ZodOvovidParameter,            L"IZodOvovidParameter",                           WhileDeviceIsReachable},
    {DtmParameter,                  L"IDtmParameter",                                 FromConfigured},
    {FdtCommunicationEvents,        L"IFdtCommunicationEvents",                       WithCommunication},
    {FdtEvents,                     L"IFdtEvents",                                    FromRunning},
    {FdtChannel,                    L"IFdtChannel",                                   FromRunning},
    {FdtChannelActiveXInformation,  L"IFdtChannelActiveXInformation",                 FromRunning},
    {OnAddChild,                    L"IFdtChannelSubTopology::OnAddChild",            FromRunning},
    {OnRemoveChild,                 L"IFdtChannelSubTopology::OnRemoveChild",         FromRunning},
    {SubTopologyScanRequest,        L"IFdtChannelSubTopology::ScanRequest",           WhileDeviceIsReachable},
    {ValidateAddChild,              L"IFdtChannelSubTopology::ValidateAddChild",      FromRunning},
    {ValidateRemoveChild,           L"IFdtChannelSubTopology::ValidateRemoveChild",   FromRunning},
    {Abort,                         L"IFdtCommunication::Abort",                      WithCommunication},
    {ConnectRequest,                L"IFdtCommunication::ConnectRequest",             WithCommunication},
    {DisconnectRequest,             L"IFdtCommunication::DisconnectRequest",          WithCommunication},
    {TransactionRequest,            L"IFdtCommunication::TransactionRequest",         WithCommunication},
    {GetSupportedProtocols,         L"IFdtCommunication::GetSupportedProtocols",      FromConfigured},
    {SequenceBegin,                 L"IFdtCommunication::SequenceBegin",              WithCommunication},
    {SequenceStart,                 L"IFdtCommunication::SequenceStart",              WithCommunication},
    {SequenceEnd,                   L"IFdtCommunication::SequenceEnd",                WithCommunication},
    {FdtFunctionBlockData,          L"IFdtFunctionBlockData",                         FromConfigured},
    {Environment2,                  L"IDtm2::Environment2",                           {NewCreated, ExistingCreated}},
    {SetSystemGuiLabel,             L"IDtm2::SetSystemGuiLabel",                      FromNewEnabled},
    {DtmInformation2,               L"IDtmInformation2",                              FromNewEnabled},
    {DtmHardwareIdentification,     L"IDtmHardwareIdentification",                    WithCommunication},
    {FdtCommunicationEvents2,       L"IFdtCommunicationEvents2",                      WithCommunication},
    {SetChildrenAddresses,          L"IFdtChannelSubTopology2::SetChildrenAddresses", FromRunning},
    {ChannelScanRequest,            L"IFdtChannelScan::ScanRequest",                  WhileDeviceIsReachable},
    {ChannelScanCancelAction,       L"IFdtChannelScan::CancelAction",                 WhileDeviceIsReachable},
    {InstanceDataGetItemList,       L"IDtmSingleInstanceDataAccess::GetItemList",     FromConfigured},
    {InstanceDataRead,              L"IDtmSingleInstanceDataAccess::Read",            FromConfigured},
    {InstanceDataWrite,             L"IDtmSingleInstanceDataAccess::Write",           FromConfigured},
    {DeviceDataCancelRequest,       L"IDtmSingleDeviceDataAccess::CancelRequest",     WithCommunication},
    {DeviceDataItemListRequest,     L"IDtmSingleDeviceDataAccess::ItemListRequest",   FromConfigured},
    {DeviceDataReadRequest,         L"IDtmSingleDeviceDataAccess::ReadRequest",       WhileDeviceIsReachable},
    {DeviceDataWriteRequest,        L"IDtmSingleDeviceDataAccess::WriteRequest",      WhileDeviceIsReachable},
};
// clang-format on

// Null for a number that has no row.
template <class Key, size_t Count>
const Row<Key>* Find(const Row<Key> (&table)[Count], Key key)
{
    // A linear search by key, so the order of the rows is free. If a key stood in two rows, the
    // first would count and the second would have no effect. The pointer returned leads into a
    // constant table and stays valid.
    const auto row = std::ranges::find(table, key, &Row<Key>::key);
    return row != std::end(table) ? row : nullptr;
}
}  // namespace

// Without force, the new state must be in the row of the present one. No row lists its own state,
// so setting the present state again throws as well. With force, the table is not consulted and
// any state can follow any other, for example Online after Up. The text is only passed on to the
// observers.
void CDTMStateMachine::SetState(DtmState state, bool force, const _bstr_t& text)
{
    // Declared outside the block because the notification needs it after the lock is gone.
    DtmState previous;
    {
        const CAutoLock lock(m_section);
        // Check and exchange stay under the same lock. Otherwise two threads could both find
        // Configured, and one could go to CommunicationSet and the other to Destroyed, although
        // CommunicationSet does not allow Destroyed. The lock also makes the state named in the
        // error the one that was checked.
        if (!force && !IsTransitionAllowed(state))
            throw CBaseException("CDTMBase::SetState", ErrorInvalidStateTransition,
                                 GetStateName(m_state) + L" -> " + GetStateName(state));
        // The exchange yields the old state for the notification. The variable is atomic although
        // the lock is held here, because the getters read it without the lock.
        previous = m_state.exchange(state);
    }
    // Called without the lock, so an observer that takes its time, or waits for another thread
    // that changes the state, does not block that change. Setting the same state again, which only
    // force permits, is not reported.
    if (previous != state) m_tracker.NotifyStateChange(previous, state, text);
}

// Looks up the call's row and tests the present state against it. SetCommunication, for example,
// is allowed in Configured; once that has led to CommunicationSet the same question gives false,
// and ReleaseCommunication is allowed instead. A condition without a row is never allowed.
bool CDTMStateMachine::IsConditionAllowed(FdtCondition condition) const
{
    const auto* row = Find(ConditionStateTable, condition);
    return row && row->states.Contains(m_state);
}

// Starts from the row of the present state. From Configured, Online gives false: the way there
// leads through CommunicationSet and GoingOnline. SetState calls this under its lock; for other
// callers the answer may be outdated when they act on it, so SetState tests again.
bool CDTMStateMachine::IsTransitionAllowed(DtmState state) const
{
    const auto* row = Find(StateTransitionTable, GetState());
    return row && row->states.Contains(state);
}

// Gives a placeholder instead of failing, so it can be used to report a number that has no row.
_bstr_t CDTMStateMachine::GetConditionName(FdtCondition condition)
{
    const auto* row = Find(ConditionStateTable, condition);
    return row ? row->name : L"? Unknown Condition ?";
}

// Takes the name from the transition table, so a state needs a row there even if nothing may
// follow it.
_bstr_t CDTMStateMachine::GetStateName(DtmState state)
{
    const auto* row = Find(StateTransitionTable, state);
    return row ? row->name : L"?Unknown State?";
}
