#pragma once

#include "platform/com/Com.h"

// Tooltip windows do not see the mouse over their tools. One hook for each thread passes it on to them, from
// the first control's window to the last one's end.
void InstallToolTipRelayHook();
void RemoveToolTipRelayHook();

// From now on the tooltip sees the mouse over all windows below the owner. The variable is read at each
// message, and must stay until it is unregistered. False when nothing changes.
bool RegisterToolTipRelay(HWND owner, const HWND* toolTip);
bool UnregisterToolTipRelay(const HWND* toolTip);
