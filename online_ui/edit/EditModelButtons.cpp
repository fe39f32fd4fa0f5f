/*
 * Fills the toolbar and the action area from two constant tables and enables or locks their
 * buttons. Both build methods skip the rows that do not belong to m_deviceLevelShown, so they have
 * to run again after each change of the level, as BuildUserInterface does. Texts come from the
 * text resource by key, and the areas are fetched from the controller where they are used.
 */
#include "online_ui/edit/EditModel.h"

#include "online_ui/common/ActionArea.h"
#include "online_ui/common/IconCache.h"
#include "online_ui/common/Resources.h"
#include "online_ui/common/TextResource.h"
#include "online_ui/common/ToolbarArea.h"
#include "platform/com/Module.h"

namespace
{
enum class Level
{
    Both,
    Device,
    Block,
};

constexpr int NoIcon = 0;

// Each row names one icon, either cachedIcon or ownIcon, and has NoIcon in the other column.
struct ToolbarRow
{
    UIActionId id;
    Level shownAt;
    int cachedIcon;
    int ownIcon;  // of this library
    const wchar_t* toolTipKey;
};

// From left to right. There is no button for ActionHelp: the action area has one.
constexpr ToolbarRow ToolbarButtons[] = {
    {ActionToggleNavigation, Level::Both,   IconNavigationTree, NoIcon,              L"TOOLBAR_SHOW_NAV_TREE"         },
    {ActionPrint,            Level::Both,   NoIcon,             IDI_PRINT,           L"TOOLBAR_PRINT_UI"              },
    {ActionRefresh,          Level::Both,   IconRefresh,        NoIcon,              L"TOOLBAR_REFRESH_ACTIVE_PAGE"   },
    {ActionSwitchLevel,      Level::Device, NoIcon,             IDI_TO_BLOCK_LEVEL,  L"TOOLBAR_SWITCH_TO_BLOCK_LEVEL" },
    {ActionSwitchLevel,      Level::Block,  NoIcon,             IDI_TO_DEVICE_LEVEL, L"TOOLBAR_SWITCH_TO_DEVICE_LEVEL"},
};

struct ActionRow
{
    UIActionId id;
    Level shownAt;
    ButtonGroup group;
    const wchar_t* textKey;
    const wchar_t* toolTipKey;  // or null
};

// clang-format off
constexpr ActionRow ActionButtons[] = {
    {ActionOk,          Level::Both,   ButtonGroup::Right, L"BUTTON_LABEL_OK",            nullptr},
    {ActionCancel,      Level::Both,   ButtonGroup::Right, L"BUTTON_LABEL_CANCEL",        nullptr},
    {ActionApply,       Level::Both,   ButtonGroup::Right, L"BUTTON_LABEL_APPLY",         nullptr},
    {ActionSwitchLevel, Level::Device, ButtonGroup::Left,  L"BUTTON_UI_SWITCH_TO_BLOCK",  L"TOOLTIP_SWITCH_TO_BLOCK_LEVEL_UI"},
    {ActionSwitchLevel, Level::Block,  ButtonGroup::Left,  L"BUTTON_UI_SWITCH_TO_DEVICE", L"TOOLTIP_SWITCH_TO_DEVICE_LEVEL_UI"},
};
// clang-format on

bool IsShown(Level shownAt, bool isDeviceLevel)
{
    // Rejects only the rows of the opposite level. On the device level that is Level::Block, so
    // rows with Both or Device pass.
    return shownAt != (isDeviceLevel ? Level::Block : Level::Device);
}
}  // namespace

void CEditModel::BuildToolbar()
{
    // The button is pressed while the navigation area is visible, so the area must have its final
    // visibility before this runs.
    const ToolbarButtonKind toggle = GetController().IsNavigationAreaHidden()
                                         ? ToolbarButtonKind::ToggleReleased
                                         : ToolbarButtonKind::TogglePressed;

    // All buttons go first, because the two ActionSwitchLevel rows share one id and the other one
    // may be due now. Adding them anew also keeps the order of the table.
    for (const ToolbarRow& row : ToolbarButtons) GetToolbarArea().RemoveButton(row.id);
    for (const ToolbarRow& row : ToolbarButtons)
    {
        if (!IsShown(row.shownAt, m_deviceLevelShown)) continue;

        const _bstr_t toolTip = GetTextResource().GetText(row.toolTipKey);
        // A row with NoIcon here is expected to give an empty icon, and the line below then takes
        // the cached one.
        const CIcon ownIcon = LoadOwnIcon(row.ownIcon);
        GetToolbarArea().AddButtonFromIcon(
            row.id, ownIcon ? ownIcon.get() : GetCachedIcon(row.cachedIcon),
            row.id == ActionToggleNavigation ? toggle : ToolbarButtonKind::Push, toolTip);
    }
}

void CEditModel::BuildActionButtons()
{
    for (const ActionRow& row : ActionButtons)
    {
        if (!IsShown(row.shownAt, m_deviceLevelShown)) continue;

        // Both texts are there before the area is fetched, so no reference to it is held during
        // the lookups.
        const _bstr_t text = GetTextResource().GetText(row.textKey);
        const _bstr_t toolTip = row.toolTipKey ? GetTextResource().GetText(row.toolTipKey) : _bstr_t();
        IActionArea& area = GetActionArea();
        // When AddButton returns false, the text goes to the button that has this id. So the
        // button for ActionSwitchLevel can change from BUTTON_UI_SWITCH_TO_BLOCK to
        // BUTTON_UI_SWITCH_TO_DEVICE without being removed.
        if (!area.AddButton(row.id, text, row.group)) area.SetButtonText(text, row.id);
        if (row.toolTipKey) area.SetButtonToolTip(toolTip, row.id);
    }
    GetActionArea().ShowHelpButton(true);
    EnableApplyAndOk(false);
}

void CEditModel::EnableApplyAndOk(bool enable)
{
    // The two go together, as both start BeginApplyModifiedParameters; OK only adds the closing.
    for (const UIActionId id : {ActionApply, ActionOk}) GetActionArea().EnableButton(id, enable);
}

void CEditModel::EnableIdentificationView(bool enable)
{
    CIdentificationView* const header = GetIdentificationView();
    if (!header) return;
    header->SetEnabled(enable);
    header->UpdateEditState();  // a box that got its value while nothing could be changed is locked
}

void CEditModel::EnableEditActions(bool enable)
{
    // During a method the buttons keep the state they have, whatever the caller asks for.
    if (IsMethodRunning()) return;

    GetActionArea().EnableButton(ActionSwitchLevel, enable);
    // Includes rows of the other level, and ActionSwitchLevel twice with the same value. The
    // action area has its own button for that id, which the line above sets.
    for (const ToolbarRow& row : ToolbarButtons) GetToolbarArea().EnableButton(row.id, enable);
}
