#include "online_ui/common/ToolTip.h"

#include "online_ui/common/Registry.h"
#include "online_ui/common/ToolTipRelay.h"

namespace
{
constexpr int LineWidth = 300;  // pixels

TTTOOLINFOW Describe(HWND tool)
{
    TTTOOLINFOW description = {};
    description.cbSize = TTTOOLINFOW_V2_SIZE;
    description.uFlags = TTF_IDISHWND;
    description.hwnd = GetParent(tool);
    description.uId = reinterpret_cast<UINT_PTR>(tool);
    return description;
}
}  // namespace

void CToolTip::Create(HWND owner)
{
    Destroy();
    // Owned, it would end with the frame's window, which the control outlives when it is docked elsewhere.
    Adopt(CreateToolTipWindow(nullptr, GetToolTipStyle() | TTS_NOPREFIX | TTS_ALWAYSTIP));
    m_owner = owner;
    m_relayed = GetHandle();
    Send(TTM_SETMAXTIPWIDTH, 0, LineWidth);
    SetAwake(true);
}

void CToolTip::Destroy()
{
    UnregisterToolTipRelay(&m_relayed);
    CWindow::Destroy();
    m_tools.clear();
}

void CToolTip::SetAwake(bool awake)
{
    Send(TTM_ACTIVATE, awake);
    if (awake && GetHandle())
        RegisterToolTipRelay(m_owner, &m_relayed);
    else
        UnregisterToolTipRelay(&m_relayed);
}

void CToolTip::SetText(HWND tool, const _bstr_t& text)
{
    Remove(tool);
    if (!IsWindow(tool) || !text.length()) return;

    TTTOOLINFOW description = Describe(tool);
    description.lpszText = text;
    Send(TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&description));
    m_tools.insert(tool);
}

void CToolTip::Remove(HWND tool)
{
    if (!m_tools.erase(tool)) return;

    const TTTOOLINFOW description = Describe(tool);
    Send(TTM_DELTOOLW, 0, reinterpret_cast<LPARAM>(&description));
}
