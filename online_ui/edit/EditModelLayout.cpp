// Builds the tree and its views, on the device level or the block level.

#include "online_ui/edit/EditModel.h"

#include "framework/foundation/Guard.h"
#include "online_ui/common/AutoFlag.h"
#include "online_ui/common/NavigationArea.h"
#include "online_ui/common/StatusArea.h"
#include "online_ui/edit/DrawingLock.h"

namespace
{
constexpr UINT UploadStatusTime = 5000;  // milliseconds
}

void CEditModel::BuildUserInterface()
{
    IUIController& controller = GetController();
    BuildActionButtons();
    GetStatusArea().SetDataSource(DataSourceState::Device);
    GetStatusArea().SetDirectMode(false);
    ApplyBranding();
    ReadDtmState();
    BuildLayout();

    controller.HideToolbarArea(false);
    if (std::exchange(m_deviceLevelBuilt, true))
        controller.HideNavigationArea(m_navigationHiddenAtFirstBuild);
    else
        m_navigationHiddenAtFirstBuild = controller.IsNavigationAreaHidden();
    if (!controller.IsNavigationAreaHidden()) GetNavigationArea().ExpandAll();
    BuildToolbar();
    UpdateLocks();
}

// The new tree selects the entry that the old one had selected.
void CEditModel::BuildLayout()
{
    const CAutoFlag rebuilding(m_rebuildingLayout);
    if (GetDtm().GetParameterAccess()) GetController().BuildLayout(GetDtm().GetLayoutDescription());
}

void CEditModel::ReloadBlockLevelLayout()
{
    if (!m_deviceLevelShown && !m_methodProxy.HandleUpdate(UINotifyRebuildUserInterface, L"")) BuildLayout();
}

void CEditModel::RebuildUserInterface()
{
    StartTimer(TimerClearStatus, UploadStatusTime);
    if (!m_methodProxy.HandleUpdate(UINotifyRebuildUserInterface, L"")) BuildUserInterface();
}

void CEditModel::RebuildLayout()
{
    const auto rebuild = [&]
    {
        if (m_methodProxy.HandleUpdate(UINotifyRebuildUserInterface, L"")) return;

        IUIController& controller = GetController();
        const CDrawingLock lock(controller.GetApplicationAreaWindow());
        const long viewId = controller.GetActiveViewId();
        const std::optional<POINT> offset = GetScrollOffset(viewId);
        controller.RemoveAllViews();
        BuildUserInterface();

        if (GetNavigationArea().GetItemOfView(viewId))
        {
            ShowPage(viewId);
            ReloadActiveView();
            RestoreScrollOffset(viewId, offset);
        }
        else if (const NavigationEntry* const root = GetNavigationArea().FindEntryByTag(L"RootItem"))
            ShowPage(root->viewId);
        controller.SetNavigationAreaWidthRatio(NavigationWidthRatio);
    };
    KeepFocus("CEditModel::RebuildLayout", rebuild);
}

void CEditModel::ShowPage(long viewId)
{
    IUIController& controller = GetController();
    const CAutoFlag rebuilding(m_rebuildingLayout);
    if (!GetNavigationArea().SelectView(viewId)) viewId = controller.GetActiveViewId();

    // An entry that was selected already shows nothing, and its view may have been removed.
    if (viewId != NoViewId && (viewId != controller.GetActiveViewId() || !GetActiveView()))
        controller.ShowView(viewId);
}

void CEditModel::ShowDeviceLevelUI(DeviceStatus status)
{
    const auto show = [&]
    {
        if (!SettleEdits(Leaving::ShowDeviceLevel)) return;
        SetLevel(true);
        ShowPage(status <= DeviceStatus::OutOfSpecification ? DeviceStatusViewId : ValveDiagnosisViewId);
    };
    Guard("CEditModel::ShowDeviceLevelUI", show);
}

void CEditModel::ShowBlockLevelUI(DeviceCondition condition)
{
    const auto show = [&]
    {
        if (!SettleEdits(Leaving::ShowBlockLevel)) return;
        SetLevel(false);
        ShowPage(BlockRootMenuViewId);
    };
    if (condition != DeviceCondition::Normal) Guard("CEditModel::ShowBlockLevelUI", show);
}

void CEditModel::ToggleLevel()
{
    (m_deviceLevelShown ? m_lastDeviceLevelViewId : m_lastBlockLevelViewId) =
        GetController().GetActiveViewId();
    if (!SettleEdits(Leaving::ToggleLevel)) return;

    SetLevel(!m_deviceLevelShown);
    ShowPage(m_deviceLevelShown ? m_lastDeviceLevelViewId : m_lastBlockLevelViewId);
}

void CEditModel::SetLevel(bool deviceLevel)
{
    if (deviceLevel == m_deviceLevelShown) return;

    DiscardQueuedRequests();
    GetDtm().SetItem(deviceLevel ? L"ShowDeviceLevelUI" : L"ShowBlockLevelUI", 0);
    m_deviceLevelShown = deviceLevel;
    RebuildLayout();
    GetNavigationArea().TakeFocus();
}
