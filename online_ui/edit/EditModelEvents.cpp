// Buttons, and views that do not exist yet.

#include "online_ui/edit/EditModel.h"

#include "framework/foundation/Guard.h"
#include "online_ui/common/ActionArea.h"
#include "online_ui/common/AutoFlag.h"
#include "online_ui/common/NavigationArea.h"
#include "online_ui/views/BlockRootMenu.h"
#include "online_ui/views/BlockSwitchUI.h"

namespace
{
constexpr DWORD BlockRootMenuHelpContextId = 127;

// The window must exist before the help id can be attached to it. AddView comes last and takes the
// ownership; if an earlier step throws, the unique_ptr destroys the view.
void AddFixedView(IUIController& controller, long viewId, std::unique_ptr<CApplicationViewBase> view,
                  DWORD helpContextId = 0)
{
    view->SetUIController(&controller);
    view->SetViewId(viewId);
    view->Create(controller.GetApplicationAreaWindow());
    SetWindowContextHelpId(view->GetHwnd(), helpContextId);
    controller.AddView(viewId, std::move(view));
}
}  // namespace

// Offers an event to the method proxy first, then to the On...Event handlers by way of the base
// class, and then refreshes the active view unless the handler has set m_skipFollowUpRefresh. An
// exception on the way counts as not handled.
bool CEditModel::HandleEvent(CUIEventBase& event)
{
    const auto handle = [&]
    {
        // Timers are not the user's doing: they do not set m_isInUsersEvent, bypass the proxy and
        // get no refresh afterwards.
        if (event.GetKind() == UIEventKind::Timer) return CEditModelBase::HandleEvent(event);

        const CAutoFlag inEvent(m_isInUsersEvent);
        if (m_methodProxy.HandleEvent(event)) return true;
        // Noted before the handlers run, as they may move the focus.
        if (event.GetKind() == UIEventKind::TextDataSet) m_typedField = GetFocusedField();
        if (!CEditModelBase::HandleEvent(event)) return false;

        if (!m_skipFollowUpRefresh) RefreshActiveViewData(m_viewJustActivated);
        return true;
    };
    return GuardResult("CEditModel::HandleEvent", false, handle);
}

bool CEditModel::OnActionEvent(CActionEvent& event)
{
    IUIController& controller = GetController();
    bool needsRefresh = false;
    switch (event.GetId())
    {
    case ActionOk:
        BeginApplyModifiedParameters(AfterApply::Close);
        break;
    case ActionCancel:
        CancelAndClose();
        break;
    case ActionApply:
        BeginApplyModifiedParameters();
        break;
    case ActionToggleNavigation:
        // A pressed button means a visible area, the same relation that BuildToolbar uses for the
        // toggle.
        controller.HideNavigationArea(event.GetState() != ButtonPressed);
        // Asks the controller for the result instead of trusting the request. BuildUserInterface
        // restores this value at the next rebuild.
        m_navigationHiddenAtFirstBuild = controller.IsNavigationAreaHidden();
        break;
    case ActionPrint:  // the frame prints with a message pump, so not inside this event
        PostMessageW(GetParent(controller.GetApplicationAreaWindow()), WM_PRINT_UI, 0, 0);
        event.SetState(ButtonPlain);
        break;
    case ActionHelp:
        ShowHelp(controller.GetActiveViewId(), 0);
        needsRefresh = true;
        break;
    case ActionRefresh:
        RefreshActivePage();
        break;
    case ActionSwitchLevel:
        ToggleLevel();
        break;
    default:
        // Any other id is taken as a method whose name is the event's text. Only if none was
        // started is the page refreshed.
        needsRefresh = !StartMethod(event.GetText());
    }
    m_skipFollowUpRefresh = !needsRefresh;  // last, as the events that were raised meanwhile have their own
    return true;
}

void CEditModel::CancelAndClose()
{
    // While edits are being applied the proxy is not even asked. If it takes the cancel for
    // itself, the control stays open.
    if (IsApplying() || m_methodProxy.TakeCancel()) return;
    // Any answer but Yes leaves the method, the edits and the control as they are.
    if (IsMethodRunning() && Ask(L"ONLINEUI_CANNOT_CLOSE_UI", ButtonsYesNo) != AnswerYes) return;

    HandOverFocusedText();  // else it would follow the discard
    DiscardEdits();
    // Guarded, so that a failure to show the old values does not keep the control from closing.
    if (!IsMethodRunning()) Guard("CEditModel::ShowHeldValues", [&] { ShowHeldValues(); });
    m_isAskedToClose = true;
    GetActionArea().EnableButton(ActionCancel, false);  // until the user goes on, should the frame not close
    if (!GetFocus()) GetNavigationArea().TakeFocus();   // the button has lost it
    // Last, because the frame may close the control during this call and the areas are gone then.
    GetDtm().CloseRequest(GetInvokeId());
}

void CEditModel::RefreshActivePage()
{
    HandOverFocusedText();  // else it would follow the discard
    DiscardEdits();
    // A closed or broken connection gets its session before the page reads again.
    ConnectOnDemand();
    ReloadActiveView();
    OnControlsDataChanged(true);

    // Null for every other page, and also when there is no active view.
    if (const auto* const overview = dynamic_cast<const CBlockRootMenu*>(GetActiveView()))  // never reloaded
    {
        overview->ResetBlockExecutionIcons();
        overview->RequestBlockScheduleFromViews();
        RefreshActiveViewData(true);
    }
    // After the discard, so that the status area no longer reports the edits that are gone.
    RefreshApplyState(GetController().GetActiveViewId());
}

bool CEditModel::StartMethod(const _bstr_t& name)
{
    // IsApplying is tested first, so no method starts in the middle of an apply. The false makes
    // OnActionEvent ask for a refresh.
    if (IsApplying() || !m_methodProxy.StartMethod(name)) return false;
    m_methodTimerPending = true;
    // Starting a method means that the user goes on, which ends an earlier wish to close.
    m_isAskedToClose = false;
    return true;
}

// The controller shows the view afterwards, and that refreshes it.
bool CEditModel::OnViewRequestEvent(CViewRequestEvent& event)
{
    const long viewId = event.GetId();
    // May be null. The two fixed views are made all the same, while a page is built only with
    // access. If that build fails, ReloadOutdatedView follows.
    const IParameterAccessPtr access = GetDtm().GetParameterAccess();

    if (viewId == BlockSwitchViewId)
        AddFixedView(GetController(), viewId, std::make_unique<CBlockSwitchUI>());
    else if (viewId == BlockRootMenuViewId)
        AddFixedView(GetController(), viewId, std::make_unique<CBlockRootMenu>(access),
                     BlockRootMenuHelpContextId);
    else if (access && FAILED(Guard("CEditModel::BuildPage", [&] { BuildPage(viewId); })))
        ReloadOutdatedView();
    m_skipFollowUpRefresh = true;
    return true;
}
