/*
 * Shows a popup menu at a point on the screen, and supplies the default menu, which expands or
 * collapses the whole navigation tree.
 */
#include "online_ui/common/PopupHandler.h"

#include "online_ui/common/NavigationArea.h"
#include "online_ui/common/TextResource.h"

#include <algorithm>

void CPopupHandler::TrackPopup(HWND owner, POINT onScreen) const
{
    MONITORINFO nearest = {};
    nearest.cbSize = sizeof nearest;
    // Only a point on no monitor is moved, and only sideways: with a work area from 0 to 1920, an
    // x of -20 becomes 0.
    if (!MonitorFromPoint(onScreen, MONITOR_DEFAULTTONULL) &&
        GetMonitorInfoW(MonitorFromPoint(onScreen, MONITOR_DEFAULTTONEAREST), &nearest))
        onScreen.x = std::clamp(onScreen.x, nearest.rcWork.left, nearest.rcWork.right);

    // The choice is not returned here; it goes to the owner as WM_COMMAND.
    TrackPopupMenu(m_menu.get(), TPM_RIGHTBUTTON, onScreen.x, onScreen.y, 0, owner, nullptr);
}

void CPopupHandler::AddCommand(int commandId, const _bstr_t& text)
{
    AppendMenuW(m_menu.get(), MF_STRING, commandId, text);
}

CDefaultPopupHandler::CDefaultPopupHandler(INavigationArea& area, const ITextResource& texts) : m_area(area)
{
    AddCommand(CollapseCommand, texts.GetTextById(UITextCollapse));
    AddCommand(ExpandCommand, texts.GetTextById(UITextExpand));
}

void CDefaultPopupHandler::OnCommand(int commandId)
{
    // Any other id collapses the tree, so a further command in this menu needs its own branch.
    if (commandId == ExpandCommand)
        m_area.ExpandAll();
    else
        m_area.CollapseAll();
}
