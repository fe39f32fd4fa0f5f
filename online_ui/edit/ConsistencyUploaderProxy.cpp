/*
 * Follows the two steps that the DTM announces, the identity check and the upload, and shows them
 * in the status area. HandleUpdate turns notifications into state: a due upload starts the
 * patience timer, BeginStep marks the device as busy, EndStep releases it, and FinishUpload
 * rebuilds the view and returns to Idle. Notifications that would rebuild the user interface are
 * held meanwhile and handed on together at the end. The locks of the edit model depend on this
 * state, so UpdateLocks follows its changes.
 */
#include "online_ui/edit/ConsistencyUploaderProxy.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "online_ui/common/NavigationArea.h"
#include "online_ui/common/StatusArea.h"
#include "online_ui/common/TextResource.h"
#include "online_ui/edit/EditModel.h"

namespace
{
// The DTM says nothing when it leaves a step out. One that begins later is shown all the same.
constexpr UINT Patience = 10000;  // milliseconds

constexpr wchar_t DeviceRefused[] = L"2";
constexpr int Complete = 100;  // percent
}  // namespace

void CConsistencyUploaderProxy::AwaitFirstStep(bool locksLevel)
{
    // A second announcement during an upload changes nothing, not even whether the level is
    // locked.
    if (m_state != UploadState::Idle) return;

    m_state = UploadState::Started;
    m_locksLevel = locksLevel;
    m_editModel.StartTimer(TimerUploadPatience, Patience);
    m_editModel.UpdateLocks();
    ShowStatus(L"ONLINE_CONSISTENCY_LOADING");
}

void CConsistencyUploaderProxy::StopWaiting()
{
    // Between the two steps the state is still Running, so only m_isDeviceBusy tells whether a
    // step is really under way.
    if (m_state == UploadState::Idle || m_isDeviceBusy) return;
    // Finishing rebuilds the user interface, so during an event of the user it is put off for
    // another 10 seconds.
    if (m_editModel.IsInUsersEvent()) return m_editModel.StartTimer(TimerUploadPatience, Patience);

    // No outcome will replace the loading text, so it is cleared here.
    m_editModel.GetStatusArea().SetText(L"");
    EndStep();
    FinishUpload();
}

bool CConsistencyUploaderProxy::HandleUpdate(UINotificationId id, const _bstr_t& text)
{
    if (id == UINotifyUploadDue || id == UINotifyUploadDueAtAnyLevel)
    {
        // Only the first of the two ids locks the level. The notification counts as taken even if
        // an upload is already running.
        AwaitFirstStep(id == UINotifyUploadDue);
        return true;
    }

    switch (id)
    {
    case UINotifyIdentityCheckStarted:
        BeginStep(L"ONLINE_CHECKING_IDENTITY_START");
        return true;
    case UINotifyIdentityCheckFinished:
        OnIdentityCheckFinished(text);
        return true;
    case UINotifyConsistencyStarted:
        BeginStep(L"ONLINE_CONSISTENCY_START");
        return true;
    case UINotifyConsistencyProgress:
        OnUploadProgress(text);
        return true;
    case UINotifyConsistencyFinished:
        OnUploadFinished(text);
        return true;
    default:
        // When idle, nothing is held and the caller handles the notification itself.
        return m_state != UploadState::Idle && m_pendingRebuild.Hold(id);
    }
}

void CConsistencyUploaderProxy::OnIdentityCheckFinished(const _bstr_t& outcome)
{
    const bool isRefused = ToView(outcome) == DeviceRefused;
    m_editModel.GetStatusArea().SetProgressPos(Complete);
    ShowStatus(isRefused ? L"ONLINE_IDENTITY_REFUSED" : L"ONLINE_CHECKING_IDENTITY_END");
    EndStep();
    if (isRefused)
        FinishUpload();
    else
        m_editModel.StartTimer(TimerUploadPatience, Patience);
}

void CConsistencyUploaderProxy::OnUploadProgress(const _bstr_t& percent)
{
    if (!m_isDeviceBusy) BeginStep(L"ONLINE_CONSISTENCY_START");  // it began before the control opened
    m_editModel.GetStatusArea().SetProgressPos(CConversions::to_ushort(percent, 10));
    ShowStatus(L"ONLINE_CONSISTENCY_INPROGRESS");
}

void CConsistencyUploaderProxy::OnUploadFinished(const _bstr_t& outcome)
{
    // Still not Idle, so that notifications are held until FinishUpload is through.
    m_state = UploadState::Started;
    if (ToView(outcome) == L"success") ShowStatus(L"ONLINE_CONSISTENCY_SUCCESS");
    // Guarded, so that a failed report does not keep the step from ending. An outcome other than
    // these two shows no new text but finishes the upload all the same.
    if (ToView(outcome) == L"error")
        Guard("CConsistencyUploaderProxy::ReportFailure", [&] { ReportFailure(); });
    EndStep();
    FinishUpload();
}

void CConsistencyUploaderProxy::ReportFailure()
{
    const ITextResource& texts = m_editModel.GetTextResource();
    const _bstr_t message = texts.GetText(L"ERROR_CREATING_ONLINE_CONSISTENCY");
    ShowStatus(L"ONLINE_CONSISTENCY_FAILURE");
    m_editModel.GetDtm().ShowMessage(MessageExclamation, texts.GetText(L"ONLINEUI_MSGBOX_TITLE"), message);
    m_editModel.GetDtm().ManageEditSession(EditSessionRequestType::AuditEvent, message);
}

void CConsistencyUploaderProxy::BeginStep(const wchar_t* textKey)
{
    // State and flag are set before UpdateLocks, which has to see them.
    m_state = UploadState::Running;
    m_isDeviceBusy = true;
    m_editModel.StopTimer(TimerUploadPatience);
    m_editModel.UpdateLocks();

    IStatusArea& status = m_editModel.GetStatusArea();
    status.ShowProgress(true);
    status.SetProgressRange(0, Complete);
    status.SetProgressPos(0);
    ShowStatus(textKey);
}

void CConsistencyUploaderProxy::EndStep()
{
    m_isDeviceBusy = m_locksLevel = false;
    m_editModel.UpdateLocks();
    m_editModel.GetStatusArea().ShowProgress(false);
    // A running method keeps the toolbar as it is.
    if (!m_editModel.IsMethodRunning()) m_editModel.GetController().HideToolbarArea(false);
}

void CConsistencyUploaderProxy::FinishUpload()
{
    m_editModel.StopTimer(TimerUploadPatience);
    // The rebuild runs before the state becomes Idle, so notifications that arrive during it are
    // still held. It is guarded because an exception here would leave the upload unfinished and
    // the locks in place.
    Guard("CConsistencyUploaderProxy::RestoreView", [&] { RestoreView(); });
    m_state = UploadState::Idle;
    m_editModel.UpdateLocks();
    // Take comes after the rebuild, so it also yields what was held while that ran.
    m_editModel.UpdateUI(m_pendingRebuild.Take(), L"");
    m_editModel.ReadWaitingPage();
    m_editModel.OnControlsDataChanged(true);
}

void CConsistencyUploaderProxy::RestoreView()
{
    const long viewId = m_viewId;  // the new tree activates a view of its own
    m_editModel.RebuildUserInterface();
    if (m_editModel.IsMethodRunning()) return;  // its page stays

    const INavigationArea& tree = m_editModel.GetNavigationArea();
    // A view that the new tree no longer has is replaced by the root's; without a root entry no
    // page is chosen.
    if (tree.GetItemOfView(viewId))
        m_editModel.ShowPage(viewId);
    else if (const NavigationEntry* const root = tree.GetRootEntry())
        m_editModel.ShowPage(root->viewId);
}

void CConsistencyUploaderProxy::ShowStatus(const wchar_t* textKey)
{
    const _bstr_t text = m_editModel.GetTextResource().GetText(textKey);
    m_editModel.GetStatusArea().SetText(text);
}
