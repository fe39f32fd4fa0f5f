#include "framework/dtm/base/DTMBaseImpl.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/UINotificationId.h"

void CDTMBaseImpl::SetState(DtmState state, bool force, const _bstr_t& text)
{
    if (state == GetState()) return;

    Convert("CDTMBaseImpl::SetState",
            [&]
            {
                m_stateMachine.SetState(state, force, text);
                NotifyLibrary(LibraryStateChanged);
            });
}

void CDTMBaseImpl::VerifyCondition(FdtCondition condition) const
{
    if (!m_stateMachine.IsConditionAllowed(condition))
        Refuse("CDTMBaseImpl::VerifyCondition", CDTMStateMachine::GetConditionName(condition));
}

void CDTMBaseImpl::VerifyOutgoingCondition(FdtOutgoingCall call) const
{
    if (m_versionExtender && !m_versionExtender->IsOutgoingCallAllowed(call))
        Refuse("CDTMBaseImpl::VerifyCondition (outgoing)", m_versionExtender->GetConditionName(call));
}

void CDTMBaseImpl::Refuse(const CLocation& here, const _bstr_t& call) const
{
    throw CBaseException(here, ErrorRejectedByStateMachine,
                         call + L" [State:" + CDTMStateMachine::GetStateName(GetState()) + L"]");
}

void CDTMBaseImpl::SetDataSetState(long state)
{
    if (m_dataSetState.exchange(state) == state) return;

    m_persistenceAdapter.SetDirty();
    Convert("CDTMBaseImpl::SetDataSetState",
            [&] { NotifyDTMInfo(L"dataSetState", DataSetStateToString(m_dataSetState)); });
}

void CDTMBaseImpl::SetIsModifiedInDevice(bool modified)
{
    if (m_isModifiedInDevice.exchange(modified) == modified) return;

    m_persistenceAdapter.SetDirty();
    Convert("CDTMBaseImpl::SetIsModifiedInDevice",
            [&] { NotifyDTMInfo(L"modifiedInDevice", CConversions::bool_to_bstr(modified)); });
}

void CDTMBaseImpl::SetIsCommunicating(bool communicating)
{
    if (m_isCommunicating.exchange(communicating) == communicating) return;

    Convert("CDTMBaseImpl::SetIsCommunicating",
            [&] { NotifyDTMInfo(L"isCommunicating", CConversions::bool_to_bstr(communicating)); });
}

void CDTMBaseImpl::CanOpenPrivateDialog(bool enabled)
{
    if (m_isPrivateDialogEnabled.exchange(enabled) == enabled) return;

    Convert("CDTMBaseImpl::CanOpenPrivateDialog",
            [&]
            {
                NotifyDTMInfo(L"isPrivateDialogEnabled", CConversions::bool_to_bstr(enabled));
                SignalFunctionChanged();
            });
}

// The values are fixed words, which need no escaping.
void CDTMBaseImpl::NotifyDTMInfo(const wchar_t* attribute, const _bstr_t& value)
{
    m_uiManager.NotifyAllControls(UINotifyDTMInfo,
                                  L"<DTMInfo " + _bstr_t(attribute) + L"='" + value + L"' />");
}

long CDTMBaseImpl::GetFdtVersion() const
{
    return m_versionExtender ? m_versionExtender->GetVersionId() : FdtVersion_1_2;
}

_bstr_t CDTMBaseImpl::GetVersionInfo() const
{
    return GetCallback("CDTMBaseImpl::GetVersionInfo").Callback_GetVersionInfo();
}

// Locked, because a thread that comes back from the frame may log while the device DTM is being deleted.
_bstr_t CDTMBaseImpl::GetInstanceText() const
{
    const CAutoLock lock(m_section);
    const IDTMBaseCallback* const callback = m_callback;
    return callback ? callback->Callback_GetInstanceText() : m_lastInstanceText;
}

_bstr_t CDTMBaseImpl::GetSystemTag() const
{
    const CAutoLock lock(m_section);
    return m_systemTag;
}

void CDTMBaseImpl::SetSystemTag(const _bstr_t& systemTag)
{
    const CAutoLock lock(m_section);
    m_systemTag = systemTag;
}

_bstr_t CDTMBaseImpl::GetSystemGuiLabel() const
{
    const CAutoLock lock(m_section);
    return m_systemGuiLabel;
}

void CDTMBaseImpl::SetSystemGuiLabel(const _bstr_t& label)
{
    {
        const CAutoLock lock(m_section);
        m_systemGuiLabel = label;
    }
    NotifyLibrary(LibrarySystemGuiLabelChanged);
}

_bstr_t CDTMBaseImpl::GetLanguage() const
{
    const CAutoLock lock(m_section);
    return m_language;
}

void CDTMBaseImpl::SetLanguage(const _bstr_t& language)
{
    const CAutoLock lock(m_section);
    m_language = language;
}
