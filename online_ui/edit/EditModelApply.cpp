// From the request to write the edits until the DTM has done so.

#include "online_ui/edit/EditModel.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "online_ui/common/ActionArea.h"
#include "online_ui/common/NavigationArea.h"
#include "online_ui/common/StatusArea.h"
#include "online_ui/common/TextResource.h"

// The three may overlap in any order, so the end of one cannot simply enable what its start has disabled.
void CEditModel::UpdateLocks()
{
    const bool isEngaged = IsMethodRunning() || IsApplying();
    const bool isFree = !isEngaged && !m_consistencyUploader.IsDeviceBusy();

    GetNavigationArea().Enable(isFree);
    EnableIdentificationView(!isEngaged);
    if (IsMethodRunning())
    {
        EnableApplyAndOk(false);
        GetActionArea().EnableButton(ActionSwitchLevel, false);
        return GetActionArea().EnableButton(ActionCancel, m_methodProxy.IsWaiting());
    }

    EnableEditActions(isFree);
    GetActionArea().EnableButton(ActionCancel, !IsApplying());
    if (m_consistencyUploader.LocksLevel()) GetActionArea().EnableButton(ActionSwitchLevel, false);

    // A window that is disabled loses the focus, and the keyboard would be left with nothing.
    const HWND frame = GetAncestor(GetController().GetApplicationAreaWindow(), GA_ROOT);
    if (isFree && frame && frame == GetActiveWindow() && !GetFocus()) GetNavigationArea().TakeFocus();
}

bool CEditModel::BeginApplyModifiedParameters(AfterApply next)
{
    if (IsMethodRunning() || IsApplying()) return false;

    HandOverFocusedText();
    DiscardQueuedRequests();                // the refresh after the apply asks for them again
    m_apply = {ApplyState::Waiting, next};  // before the request, whose end may be notified at once
    if (!CommitEditSession())
    {
        EndApply();
        if (const IApplicationView* const view = GetActiveView())
            RequestListedParameters(view->GetListOfControls());
        return false;
    }

    if (IsApplying()) Guard("CEditModel::ShowApplyInProgress", [&] { ShowApplyInProgress(); });
    return true;
}

void CEditModel::ShowApplyInProgress()
{
    IUIController& controller = GetController();
    if (GetFocusedField()) SetFocus(nullptr);  // else it would not take the value that is read back
    UpdateLocks();
    EnableApplyAndOk(false);
    controller.NotifyUserLevelChanged();
    const _bstr_t status = GetTextResource().GetText(L"applyModifiedParameters_label");
    GetStatusArea().SetText(status);

    const IApplicationView* const view = GetActiveView();
    if (!view) return;
    const _bstr_t data = GetDtm().GetControlsData(view->GetListOfControls());
    controller.SetViewControlData(controller.GetActiveViewId(), AdjustControlData(data, {}));
}

void CEditModel::OnApplyStarted(const _bstr_t& steps)
{
    const WORD count = CConversions::to_ushort(steps, 10);
    m_apply.stage = IsApplying() ? ApplyState::Writing : ApplyState::None;

    IStatusArea& status = GetStatusArea();
    status.SetProgressRange(0, count);
    status.SetProgressStep(1);
    status.SetProgressPos(0);
    status.ShowProgress(true);
}

void CEditModel::OnApplyProgress(const _bstr_t& step)
{
    GetStatusArea().SetProgressPos(CConversions::to_ushort(step, 10));
}

// Without a start before it nothing has been written, and the edits are still open.
void CEditModel::OnApplyFinished(const _bstr_t& invokeId)
{
    const bool isOwn = !invokeId.length() || invokeId == GetInvokeId();
    if (m_apply.stage != ApplyState::None && !isOwn) return;

    // Not from inside the notification: the DTM waits for its return, and the frame may release both at once.
    if (m_apply.stage == ApplyState::Writing && m_apply.next == AfterApply::Close)
    {
        m_isAskedToClose = true;  // unless the user goes on before the timer's turn
        StartTimer(TimerCloseAfterApply, 0);
    }
    const ApplyState::Stage stage = m_apply.stage;
    const bool areEditsOutOfSight = stage == ApplyState::Waiting && !ActiveViewHasModifiedValidControl();
    EndApply();
    if (stage == ApplyState::Waiting || stage == ApplyState::Stranded) StartTimer(TimerApplyMissed, 0);
    if (areEditsOutOfSight) DiscardEdits();  // else they would go with the apply of another page
    ForgetEndedEdits();
    RefreshActiveViewData(true);
}

void CEditModel::EndApply(ApplyState::Stage stage)
{
    m_apply = {stage};
    UpdateLocks();
    GetController().NotifyUserLevelChanged();
    GetStatusArea().ShowProgress(false);
    GetStatusArea().SetText(L"");
    RefreshApplyState(GetController().GetActiveViewId());
}

void CEditModel::CloseAfterApply()
{
    GetDtm().CloseRequest(GetInvokeId());
}

// Else the user would take the changes for written, and may be on another page by now.
void CEditModel::ReportUnwritten(const wchar_t* key)
{
    if (!GetDtm().HasUserInteraction()) return;

    const _bstr_t title = GetTextResource().GetText(L"ONLINEUI_MSGBOX_TITLE");
    GetDtm().ShowMessage(MessageExclamation, title, GetTextResource().GetText(key));
}
