/*
 * Decides what the user may change or apply at the moment, opens the help, and runs the timers of
 * the edit model. A tick travels from the timer view as an event through the controller to
 * OnTimer, which passes it to the part that started the timer. The answers rest on the connection,
 * a running method, an apply in progress and the active view.
 */
#include "online_ui/edit/EditModel.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "online_ui/common/StatusArea.h"

namespace
{
constexpr int HelpContents = 1;  // where the help opens when no topic is known
}  // namespace

CEditModel::CEditModel() = default;
CEditModel::~CEditModel() = default;

// A page of a method takes input in any state: it goes to the method, not to the working copy.
bool CEditModel::CanModifyParameters() const
{
    return CEditModelBase::CanModifyParameters() &&
           (IsMethodRunning() || (m_connection == Connection::Online && !IsApplying()));
}

void CEditModel::RefreshApplyState(long viewId)
{
    CEditModelBase::RefreshApplyState(viewId);

    const bool isInvalid = ActiveViewHasInvalidWritableControl();
    // A method has its own OK button, so Apply is left alone here. During an apply nothing is
    // enabled, or the user could order a second one.
    if (IsMethodRunning()) return m_methodProxy.EnableOk(!isInvalid);
    if (IsApplying()) return;

    const bool isObserver = ToView(GetUserLevel()) == ObserverUserLevel;
    // With one modified valid field and one invalid writable field the buttons are off, except for
    // an observer, whom the invalid field does not hold up.
    EnableApplyAndOk(ActiveViewHasModifiedValidControl() && (!isInvalid || isObserver));
}

void CEditModel::ShowHelp(long, DWORD helpContextId)
{
    const IApplicationView* const view = GetActiveView();
    // An ID of 0 means no topic: the window of the active view is asked next, and HelpContents is
    // the last resort.
    if (!helpContextId && view) helpContextId = GetWindowContextHelpId(view->GetHwnd());
    GetDtm().SetItem(L"ShowHelp", helpContextId ? _variant_t(helpContextId) : _variant_t(HelpContents));
}

void CEditModel::CreateTimerView()
{
    const auto fire = [this](UINT_PTR timerId)
    {
        CTimerEventImpl event([this, timerId] { OnTimer(static_cast<long>(timerId)); });
        GetController().FireEvent(event);
    };
    m_timerView = std::make_unique<CTimerView>(fire);
    m_timerView->SetUIController(&GetController());
    m_timerView->Create(GetController().GetApplicationAreaWindow());
}

void CEditModel::OnTimer(long timerId)
{
    const auto id = static_cast<UITimerId>(timerId);
    const auto tick = [&]
    {
        if (id == TimerCyclicRead) return ReadRefreshingParameters();

        // Stopped before its handler runs, so that a handler can start the same timer again, and
        // one that shows a message does not get further ticks meanwhile.
        StopTimer(id);  // all others tick once
        switch (id)
        {
        case TimerClearStatus:
        case TimerClearMethodStatus:
            return GetStatusArea().SetText(L"");
        case TimerReconnectPause:
            m_isReconnectPaused = false;
            return;
        case TimerHeldRebuild:
            return OnHeldRebuildTimer();
        case TimerCloseAfterApply:
            return CloseAfterApply();
        case TimerApplyMissed:
            return ReportUnwritten(L"ONLINEUI_APPLY_MISSED");
        case TimerEditsLost:
            return ReportUnwritten(L"ONLINEUI_EDITS_LOST");
        case TimerUploadPatience:
            return m_consistencyUploader.StopWaiting();
        default:
            return;
        }
    };
    Guard("CEditModel::OnTimer", tick);
}

bool CEditModel::IsMethodRunning() const
{
    return m_methodProxy.IsMethodRunning();
}

void CEditModel::StartTimer(UITimerId id, UINT milliseconds)
{
    // Before CreateTimerView has run, the request is dropped without an error.
    if (m_timerView) m_timerView->SetViewTimer(milliseconds, id);
}

bool CEditModel::StopTimer(UITimerId id)
{
    return m_timerView && m_timerView->KillViewTimer(id);
}

// A period of 0 means never. The system would take it for "as often as possible".
void CEditModel::StartCyclicTimer()
{
    if (m_cyclicRefreshPeriod && m_connection == Connection::Online)
        StartTimer(TimerCyclicRead, m_cyclicRefreshPeriod);
}

void CEditModel::StopCyclicTimer()
{
    StopTimer(TimerCyclicRead);
}

bool CEditModel::ActiveViewHasModifiedValidControl() const
{
    const IApplicationView* const view = GetActiveView();
    return view && view->HasModifiedValidControl();
}

bool CEditModel::ActiveViewHasInvalidWritableControl() const
{
    const IApplicationView* const view = GetActiveView();
    return view && view->HasInvalidWritableControl();
}

CIdentificationView* CEditModel::GetIdentificationView() const
{
    // The pointer can outlive the window, so callers get null unless both exist.
    return m_identificationView && m_identificationView->GetHwnd() ? m_identificationView : nullptr;
}
