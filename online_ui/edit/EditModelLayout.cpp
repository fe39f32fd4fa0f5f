// Builds the tree and its views, on the device level or the block level.

#include "online_ui/edit/EditModel.h"

#include "framework/foundation/Guard.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "online_ui/common/AutoFlag.h"
#include "online_ui/common/NavigationArea.h"
#include "online_ui/common/StatusArea.h"
#include "online_ui/edit/DrawingLock.h"

namespace
{
constexpr UINT UploadStatusTime = 5000;  // milliseconds
}

void CEditModel::BuildUserInterface(const _bstr_t& layout)
{
    IUIController& controller = GetController();
    const bool isDeviceLevel = m_deviceLevelShown;
    BuildActionButtons();
    GetStatusArea().SetDataSource(DataSourceState::Device);
    GetStatusArea().SetDirectMode(false);
    ApplyBranding();
    ReadDtmState();
    // Inside one of these calls the user may have gone to the other level, whose tree is there then.
    if (m_deviceLevelShown == isDeviceLevel) BuildLayout(layout);

    controller.HideToolbarArea(false);
    // The first build records whether the navigation area is hidden. Each later build restores
    // that, or what the user has chosen since with the toggle button.
    if (std::exchange(m_deviceLevelBuilt, true))
        controller.HideNavigationArea(m_navigationHiddenAtFirstBuild);
    else
        m_navigationHiddenAtFirstBuild = controller.IsNavigationAreaHidden();
    if (!controller.IsNavigationAreaHidden()) GetNavigationArea().ExpandAll();
    // Must follow the lines above, since the toggle button takes its state from the visibility of
    // the navigation area.
    BuildToolbar();
    UpdateLocks();
}

// The new tree selects the entry that the old one had selected.
void CEditModel::BuildLayout(const _bstr_t& layout)
{
    // An empty layout does not replace the remembered one, which SetLevel needs to get back to the
    // former tree.
    if (layout.length()) m_treeLayout = layout;
    // While this is set, OnViewChangingEvent does not settle edits, so a selection that changes
    // with the tree raises no question to the user.
    const CAutoFlag rebuilding(m_rebuildingLayout);
    GetController().BuildLayout(layout);
}

_bstr_t CEditModel::GetTreeLayout() const
{
    // Without parameter access, or after an exception, the layout is empty. Callers that cannot
    // work with that have to test it, as SetLevel does.
    const auto get = [&]
    { return GetDtm().GetParameterAccess() ? GetDtm().GetLayoutDescription() : _bstr_t(); };
    return GuardResult("CEditModel::GetTreeLayout", _bstr_t(), get);
}

void CEditModel::ReloadBlockLevelLayout()
{
    // On the device level nothing happens and the proxy is not asked. On the block level a true
    // from the proxy means that it has taken over the rebuild.
    if (!m_deviceLevelShown && !m_methodProxy.HandleUpdate(UINotifyRebuildUserInterface, L""))
        BuildLayout(GetTreeLayout());
}

void CEditModel::RebuildUserInterface()
{
    // Started before the proxy is asked, so the timer runs even if the rebuild is left to it.
    StartTimer(TimerClearStatus, UploadStatusTime);
    if (!m_methodProxy.HandleUpdate(UINotifyRebuildUserInterface, L"")) BuildUserInterface(GetTreeLayout());
}

void CEditModel::RebuildLayout(_bstr_t layout)
{
    const auto rebuild = [&]
    {
        if (m_methodProxy.HandleUpdate(UINotifyRebuildUserInterface, L"")) return;

        // A null layout means that the tree is still to be fetched. SetLevel has read it already
        // and passes it in.
        if (!layout) layout = GetTreeLayout();
        IUIController& controller = GetController();
        const CDrawingLock lock(controller.GetApplicationAreaWindow());
        // The id and the scroll offset are taken before the build, which may activate another
        // view.
        const long viewId = controller.GetActiveViewId();
        const std::optional<POINT> offset = GetScrollOffset(viewId);
        BuildUserInterface(layout);

        // The page that shows stays until there is another.
        RemoveViewsExcept(controller.GetActiveViewId());
        // If the new tree still has the page, it is shown again and scrolled to where it was. If
        // not, the root entry takes its place, and the old view is removed below once another one
        // is active.
        if (GetNavigationArea().GetItemOfView(viewId))
        {
            if (IsOwnPage(viewId)) controller.RemoveView(viewId);  // never reloaded
            ShowPage(viewId);
            // The reload is put off while the user types, as it could replace the text in the
            // field.
            if (!HoldWhileTyping(UINotifyReloadView)) ReloadActiveView();
            RestoreScrollOffset(viewId, offset);
        }
        else if (const NavigationEntry* const root = GetNavigationArea().FindEntryByTag(L"RootItem"))
            ShowPage(root->viewId);
        if (controller.GetActiveViewId() != viewId) controller.RemoveView(viewId);
        controller.SetNavigationAreaWidthRatio(NavigationWidthRatio);
    };
    KeepFocus("CEditModel::RebuildLayout", rebuild);
}

void CEditModel::RemoveViewsExcept(long keptId)
{
    const IUIController::ViewMap& views = GetController().GetViewMap();
    for (auto view = views.begin(); view != views.end();)
    {
        const long id = view->first;
        if (id != keptId) GetController().RemoveView(id);
        // Looks up the next id anew, because RemoveView may have taken the element of the iterator
        // out of the map. With the ids 3, 5 and 8 and 5 to be kept, 3 goes, upper_bound(3) finds
        // 5, upper_bound(5) finds 8, and that goes as well.
        view = views.upper_bound(id);
    }
}

void CEditModel::ShowPage(long viewId)
{
    IUIController& controller = GetController();
    // Callers settle the edits beforehand where that is needed. Without the flag the selection
    // would start SettleEdits again.
    const CAutoFlag rebuilding(m_rebuildingLayout);
    GetNavigationArea().SelectView(viewId);

    // An entry that was selected already shows nothing, and its view may have been removed.
    const NavigationEntry* const entry = GetNavigationArea().GetSelectedEntry();
    // The selected entry decides, not the requested id: if the tree has no such entry, the
    // selection may be another one. With no selection at all, the active view remains the target.
    viewId = entry ? entry->viewId : controller.GetActiveViewId();
    if (viewId != NoViewId && (viewId != controller.GetActiveViewId() || !GetActiveView()))
        controller.ShowView(viewId);
    ReloadOutdatedView();
}

void CEditModel::ShowDeviceLevelUI(DeviceStatus status)
{
    const auto show = [&]
    {
        // The edits come first, as they belong to the level that is about to go. If the user stays
        // or the switch fails, no page is shown.
        if (!SettleEdits(Leaving::ShowDeviceLevel) || !SetLevel(true)) return;
        // Depends on the order of DeviceStatus: values up to and including OutOfSpecification lead
        // to the status page, higher ones to the valve diagnosis.
        ShowPage(status <= DeviceStatus::OutOfSpecification ? DeviceStatusViewId : ValveDiagnosisViewId);
    };
    CClickEventImpl click(show);
    // show and click are locals, so the event has to be finished when FireEvent returns.
    GetController().FireEvent(click);
}

void CEditModel::ShowBlockLevelUI(DeviceCondition condition)
{
    const auto show = [&]
    {
        if (!SettleEdits(Leaving::ShowBlockLevel) || !SetLevel(false)) return;
        ShowPage(BlockRootMenuViewId);
    };
    CClickEventImpl click(show);
    // A device in normal condition gives no reason to leave the present page.
    if (condition != DeviceCondition::Normal) GetController().FireEvent(click);
}

void CEditModel::ToggleLevel()
{
    (m_deviceLevelShown ? m_lastDeviceLevelViewId : m_lastBlockLevelViewId) =
        GetController().GetActiveViewId();
    // The present page has been remembered above under the level that is still shown, because
    // SetLevel changes m_deviceLevelShown.
    if (!SettleEdits(Leaving::ToggleLevel) || !SetLevel(!m_deviceLevelShown)) return;

    // The flag has changed by now, so coming from the device level this picks
    // m_lastBlockLevelViewId.
    ShowPage(m_deviceLevelShown ? m_lastDeviceLevelViewId : m_lastBlockLevelViewId);
}

// Switches completely or goes back. It returns true only if the wanted level is shown at the end,
// and true at once if it was shown already.
bool CEditModel::SetLevel(bool deviceLevel)
{
    if (deviceLevel == m_deviceLevelShown) return true;

    DiscardQueuedRequests();
    // Before the tree is read, since GetTreeLayout asks the DTM for the level that is set there.
    SetDtmLevel(deviceLevel);
    _bstr_t layout;
    const auto findTree = [&]
    {
        layout = GetTreeLayout();
        // A tree without entries is treated like a failed read, so both end in the branch below
        // while the old tree still stands.
        if (!SelectNode(LoadXml(layout), L"//Entry")) throw _com_error(E_UNEXPECTED);
    };
    if (FAILED(Guard("CEditModel::SetLevel", findTree)))
    {
        // m_deviceLevelShown has not been changed yet, so it still names the former level.
        SetDtmLevel(m_deviceLevelShown);
        m_outdatedViewId = GetController().GetActiveViewId();  // its reads have been dropped, too
        ReloadOutdatedView();
        return false;
    }

    const auto belongsToTree = [this]
    { return bool(GetNavigationArea().GetItemOfView(GetController().GetActiveViewId())); };
    // Asked while the old tree is there. If the active view was in no tree before, its absence
    // from the new one proves nothing.
    const bool cameFromPage = belongsToTree();
    // A copy, as BuildLayout overwrites m_treeLayout during the rebuild.
    const _bstr_t former = m_treeLayout;
    m_deviceLevelShown = deviceLevel;
    RebuildLayout(layout);
    // The old page is still active although the new tree does not have it, so no page of the new
    // level could be shown. Flag, DTM and tree then all return to the former level.
    if (cameFromPage && !belongsToTree())
    {
        m_deviceLevelShown = !deviceLevel;  // where the page that has stayed is from
        SetDtmLevel(m_deviceLevelShown);
        RebuildLayout(former);
        return false;
    }
    GetNavigationArea().TakeFocus();
    return true;
}
