#include "online_ui/common/ToolTipRelay.h"

#include "platform/window/MessageHook.h"

#include <commctrl.h>

#include <map>

namespace
{
void Relay(MSG& message);

struct ThreadRelay
{
    CMessageHook<Relay> hook;
    std::map<const HWND*, HWND> owners;  // by tooltip
    int useCount = 0;
};

// Owned through its use count: a thread_local object with a destructor would hang the DLL.
thread_local ThreadRelay* relay = nullptr;

void Relay(MSG& message)
{
    if (!relay || message.message < WM_MOUSEFIRST || message.message > WM_XBUTTONDBLCLK) return;

    for (const auto& [toolTip, owner] : relay->owners)
    {
        if (!IsChild(owner, message.hwnd)) continue;
        if (*toolTip) SendMessageW(*toolTip, TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&message));
        return;
    }
}
}  // namespace

void InstallToolTipRelayHook()
{
    if (!relay) relay = new ThreadRelay;
    ++relay->useCount;
}

void RemoveToolTipRelayHook()
{
    if (!relay || --relay->useCount > 0) return;
    delete relay;
    relay = nullptr;
}

bool RegisterToolTipRelay(HWND owner, const HWND* toolTip)
{
    return relay && relay->owners.emplace(toolTip, owner).second;
}

bool UnregisterToolTipRelay(const HWND* toolTip)
{
    return relay && relay->owners.erase(toolTip);
}
