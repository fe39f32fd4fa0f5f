// Whatever calls the edit model or a view may come back to other views, no windows, and no edit model.

#include "online_ui/host/UIController.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "online_ui/common/UIEditModel.h"
#include "online_ui/common/UIEvents.h"
#include "online_ui/common/XmlFunctions.h"
#include "online_ui/host/ControlWindows.h"
#include "online_ui/host/TabNavigation.h"
#include "online_ui/views/LayoutDescriptionParser.h"
#include "platform/com/CallScope.h"

namespace
{
// Null for an unknown id. The map keeps the ownership, so the pointer is good just as long as the
// entry stays.
template <class Item>
Item* Find(const std::map<long, std::unique_ptr<Item>>& items, long id)
{
    const auto found = items.find(id);
    return found == items.end() ? nullptr : found->second.get();
}

// In the order of the ids. The action may add and remove items.
template <class Item, class Action>
void ForEach(const std::map<long, std::unique_ptr<Item>>& items, Action action)
{
    for (auto item = items.begin(); item != items.end();)
    {
        // Taken before the action, which may remove this very entry and so invalidate the
        // iterator. With ids 1, 3 and 5, an action on 3 that removes 3 and adds 4 is followed by
        // 4, then 5. One added below the present id is not visited.
        const long id = item->first;
        action(*item->second);
        item = items.upper_bound(id);
    }
}
}  // namespace

// Notifications wait until the outermost has ended.
class CUIController::CBusyScope
{
public:
    // Only the outermost scope finds the flag false. When ShowView fires its event, the inner
    // scope puts back true and tells the host nothing.
    explicit CBusyScope(CUIController& controller)
        : m_controller(controller), m_wasBusy(std::exchange(controller.m_isBusy, true))
    {
    }
    CBusyScope(const CBusyScope&) = delete;
    CBusyScope& operator=(const CBusyScope&) = delete;
    ~CBusyScope()
    {
        // The flag must fall before the host is told, since the host looks at IsBusy to decide
        // whether a notification has to wait.
        m_controller.m_isBusy = m_wasBusy;
        if (!m_wasBusy) m_controller.m_host.OnEventEnded();
    }

private:
    // Declared first and so destroyed last, after the host has been told.
    const CCallScope m_call;
    CUIController& m_controller;
    const bool m_wasBusy;
};

bool CUIController::FireEvent(CUIEventBase& event)
{
    const CBusyScope busy(*this);
    return HandToEditModel(event);
}

// Opens no scope of its own: FireEvent and ShowView already hold one. False when there is no edit
// model.
bool CUIController::HandToEditModel(CUIEventBase& event)
{
    return m_editModel && GuardResult("CUIController::HandToEditModel", false,
                                      [&] { return m_editModel->HandleEvent(event); });
}

void CUIController::ShowHelp(long viewId, DWORD helpContextId)
{
    const CBusyScope busy(*this);
    if (m_editModel) m_editModel->ShowHelp(viewId, helpContextId);
}

void CUIController::ForwardToEditModel(long viewId)
{
    if (m_windows) m_windows->navigation.RefreshViewState(viewId);
    if (m_editModel) m_editModel->RefreshApplyState(viewId);
}

void CUIController::UpdateUI(UINotificationId id, const _bstr_t& text)
{
    // Before anyone else hears of it, so that areas and views that ask for texts or the user level
    // in response get the new ones.
    if (id == UINotifyDTMInfo) TakeDtmInfo(text);

    if (m_windows) m_windows->actions.UpdateUI(id, text);
    if (m_editModel) m_editModel->UpdateUI(id, text);
    if (m_windows) m_windows->identification.UpdateUI(id, text);
    if (m_windows) m_windows->status.UpdateUI(id, text);
    if (m_windows) m_windows->toolbar.UpdateUI(id, text);

    const auto update = [&](IInternalUpdateUI& receiver) { receiver.UpdateUI(id, text); };
    if (m_updatesAllViews)
        ForEach(m_views, update);
    else if (IApplicationView* const view = GetView(m_activeViewId))
        update(*view);
    // The dialogs get each notification, whether all views are updated or just the active one.
    ForEach(m_listeners, update);
}

void CUIController::TakeDtmInfo(const _bstr_t& text)
{
    const IXMLDOMDocument2Ptr information = LoadXml(text);
    // While a DTM is online, it is not told of the language that another one has chosen for the process.
    if (SelectNode(information, L"//@languageChanged | //@state")) m_texts.Forget();
    // An attribute that is absent or empty leaves the setting as it was. Any value other than 1
    // turns it off.
    if (const _bstr_t enabled = GetXPathValue(information, L"//@isPrivateDialogEnabled"); enabled.length())
        m_isPrivateDialogEnabled = enabled == _bstr_t(L"1");
    if (const _bstr_t level = GetXPathValue(information, L"//@userLevel"); level.length())
        SetUserLevel(level);
}

void CUIController::ReleaseAll()
{
    // First, so that a field that loses the focus on the way sends nothing.
    m_editModel = nullptr;

    RemoveAllViews();  // before the dialogs that they show
    while (!m_listeners.empty())
    {
        // Out of the map before it is called, so that a call coming back cannot find it there.
        // Starting from the first entry each time also catches dialogs added on the way.
        std::unique_ptr<IHostedDialog> dialog = std::move(m_listeners.extract(m_listeners.begin()).mapped());
        if (dialog->IsActivated()) Guard("CUIController::ReleaseAll", [&] { dialog->OnViewDeactivated(); });
        DestroyWindow(dialog->GetWindow());
        KeepForCall(std::move(dialog));
    }
    // Last, because DestroyView still needs the splitter to take the shown view out of its pane.
    m_windows = nullptr;
}

void CUIController::BuildLayout(const _bstr_t& layoutDescription)
{
    if (!layoutDescription.length() || !m_windows) return;
    CLayoutDescriptionParser(*this, m_windows->navigation, GetApplicationAreaWindow())
        .Parse(layoutDescription);
}

HWND CUIController::GetApplicationAreaWindow() const
{
    return m_windows ? m_windows->splitter.GetHandle() : nullptr;
}

bool CUIController::AddView(long viewId, std::unique_ptr<IApplicationView> view)
{
    // False for a null view, without windows, or for an id already in use. In that last case the
    // earlier view stays, and the new one is destroyed on return.
    return view && m_windows && m_views.try_emplace(viewId, std::move(view)).second;
}

void CUIController::RemoveView(long viewId)
{
    // An unknown id gives an empty node and nothing happens. A known view leaves the map before it
    // is closed, so GetView returns null for it during its own closing.
    if (auto entry = m_views.extract(viewId)) DestroyView(std::move(entry.mapped()));
}

void CUIController::RemoveAllViews()
{
    while (!m_views.empty()) RemoveView(m_views.begin()->first);
}

void CUIController::DestroyView(std::unique_ptr<IApplicationView> view)
{
    // The pane and the TAB slot belong to the shown view. Removing a hidden one must not clear
    // them.
    if (m_windows && m_windows->splitter.GetRightPane() == view->GetHwnd())
    {
        m_windows->splitter.SetRightPane(nullptr);
        UnregisterTabWindow(m_windows, TabSlotView);
    }
    // Each step has its own guard, so that a failure in one does not keep the next from running.
    if (view->IsActivated()) Guard("CUIController::DestroyView", [&] { view->Deactivate(); });
    Guard("CUIController::DestroyView", [&] { view->DetachHostedControls(); });
    Guard("CUIController::DestroyView", [&] { view->Close(); });
    KeepForCall(std::move(view));
}

IApplicationView* CUIController::GetView(long viewId) const
{
    return Find(m_views, viewId);
}

void CUIController::ShowView(long viewId)
{
    if (!m_windows) return;

    const CBusyScope busy(*this);
    // Views are built on demand: the edit model answers the request by adding the view, which is
    // why it is looked up again below.
    if (!GetView(viewId))
    {
        CViewRequestEventImpl request(viewId);
        HandToEditModel(request);
    }
    if (const IApplicationView* const next = GetView(viewId)) LeaveShownView(next->GetHwnd());

    // Looked up once more, since deactivating the former view may have removed this one. AddView
    // demands windows and ReleaseAll removes the views before it drops them, so a view found here
    // also means that m_windows is still set.
    IApplicationView* const view = GetView(viewId);
    if (!view || !IsWindow(view->GetHwnd())) return;

    m_windows->splitter.SetRightPane(view->GetHwnd());
    SetWindowShown(view->GetHwnd(), true);
    RegisterTabWindow(m_windows, TabSlotView, view->GetHwnd());
    // Set before the activation, so that whatever the view calls from there already sees it as the
    // active one.
    m_activeViewId = viewId;
    view->Activate();

    // Takes the member and not the parameter: the activation may have led to another view.
    CViewActivatedEventImpl activated(m_activeViewId);
    FireEvent(activated);
}

void CUIController::LeaveShownView(HWND next)
{
    const HWND shown = m_windows->splitter.GetRightPane();
    if (!shown) return;

    // A view shown again is deactivated as well, to pair with the activation that follows, but its
    // window is not hidden. Null if the view has been removed since.
    if (IApplicationView* const view = GetView(m_activeViewId)) view->Deactivate();
    if (shown != next) SetWindowShown(shown, false);
}

void CUIController::SetViewControlData(long viewId, const _bstr_t& viewData)
{
    if (IApplicationView* const view = GetView(viewId)) view->UpdateControls(viewData);
}

bool CUIController::AddUpdateListener(long id, std::unique_ptr<IHostedDialog> dialog)
{
    // Unlike a view, a dialog can be added without windows. A second one with the same id is
    // refused and destroyed.
    return dialog && m_listeners.try_emplace(id, std::move(dialog)).second;
}

IHostedDialog* CUIController::GetUpdateListener(long id) const
{
    return Find(m_listeners, id);
}

IActionArea* CUIController::GetActionArea() const
{
    return m_windows ? &m_windows->actions : nullptr;
}

IIdentificationArea* CUIController::GetIdentificationArea() const
{
    return m_windows ? &m_windows->identification : nullptr;
}

INavigationArea* CUIController::GetNavigationArea() const
{
    return m_windows ? &m_windows->navigation : nullptr;
}

IStatusArea* CUIController::GetStatusArea() const
{
    return m_windows ? &m_windows->status : nullptr;
}

IToolbarArea* CUIController::GetToolbarArea() const
{
    return m_windows ? &m_windows->toolbar : nullptr;
}

void CUIController::HideActionArea(bool hide)
{
    if (!m_windows) return;
    HideArea(m_windows->actions, hide);
    SetWindowShown(m_windows->actions.GetHandle(), !hide);  // TAB passes its buttons over
}

void CUIController::HideIdentificationArea(bool hide)
{
    if (m_windows) HideArea(m_windows->identification, hide);
}

void CUIController::HideStatusArea(bool hide)
{
    if (m_windows) HideArea(m_windows->status, hide);
}

void CUIController::HideToolbarArea(bool hide)
{
    if (m_windows) HideArea(m_windows->toolbar, hide);
}

void CUIController::HideArea(IFrameArea& area, bool hide)
{
    area.SetVisible(!hide);
    // Posted, so the layout follows once the present call is over. The zeros do no harm, as the
    // host's handler reads the client size itself.
    PostMessageW(m_host.GetControlWindow(), WM_SIZE, 0, 0);
}

void CUIController::HideNavigationArea(bool hide)
{
    // Without effect once ReleaseAll has begun, as the edit model goes first.
    if (m_editModel && m_windows) m_windows->splitter.HideLeftPane(hide);
}

bool CUIController::IsNavigationAreaHidden() const
{
    return m_windows && m_windows->splitter.IsLeftPaneHidden();
}

void CUIController::SetUserLevel(const _bstr_t& level)
{
    if (CStringUtilities::IsEqual(level, m_userLevel, false)) return;
    // Stored before the views are told, so that they read the new level when they work out their
    // edit state.
    m_userLevel = level;
    NotifyUserLevelChanged();
}

void CUIController::NotifyUserLevelChanged()
{
    ForEach(m_views, [](IApplicationView& view) { view.UpdateEditState(); });
}

bool CUIController::CanModifyParameters() const
{
    // Without an edit model nothing forbids a change.
    return !m_editModel || m_editModel->CanModifyParameters();
}
