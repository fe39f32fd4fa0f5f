#include "online_ui/host/TabNavigation.h"
#include "online_ui/common/ApplicationView.h"
#include "platform/window/MessageHook.h"
#include "platform/window/Window.h"

#include <algorithm>
#include <array>
#include <map>
#include <utility>
#include <vector>

namespace
{
using Slots = std::array<HWND, TabSlotCount>;

void OnMessageTaken(MSG& message);

struct Registry
{
    std::map<const void*, Slots> anchors;
    CMessageHook<OnMessageTaken> hook;
};

// Owned, from the thread's first anchor to its last. A thread_local with a destructor would hang the DLL.
thread_local Registry* ThreadRegistry = nullptr;

void DropEmptyRegistry()
{
    if (ThreadRegistry->anchors.empty()) delete std::exchange(ThreadRegistry, nullptr);
}

bool Contains(HWND outer, HWND window)
{
    return outer && (outer == window || IsChild(outer, window));
}

bool IsHeld(int key)
{
    return GetKeyState(key) < 0;
}

bool IsTabStop(HWND window)
{
    return HasWindowStyle(window, WS_TABSTOP);
}

// What can be seen and used in a window, in the order of TAB. One that is no container is its own item.
void CollectItems(HWND window, std::vector<HWND>& items)
{
    if (!IsWindowVisible(window) || !IsWindowEnabled(window)) return;
    if (!(GetWindowLongW(window, GWL_EXSTYLE) & WS_EX_CONTROLPARENT)) return items.push_back(window);

    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        CollectItems(child, items);
}

std::vector<HWND> GetItems(HWND window, bool backwards)
{
    std::vector<HWND> items;
    CollectItems(window, items);
    if (backwards) std::ranges::reverse(items);
    return items;
}

// The item of another slot to which TAB leads. Null when it leads to one of this slot, or nowhere.
HWND FindItemBeyond(const Slots& slots, size_t slot, HWND focus, bool backwards)
{
    const std::vector<HWND> items = GetItems(slots[slot], backwards);
    const auto focused = std::ranges::find_if(items, [&](HWND item) { return Contains(item, focus); });
    if (std::any_of(focused == items.end() ? items.begin() : focused + 1, items.end(), IsTabStop))
        return nullptr;

    for (size_t step = 1; step <= slots.size(); ++step)
    {
        const size_t next = (backwards ? slot + slots.size() - step : slot + step) % slots.size();
        for (HWND item : GetItems(slots[next], backwards))
            if (IsTabStop(item)) return item;
    }
    return nullptr;
}

void FocusAsDialogsDo(HWND item)
{
    if (SendMessageW(item, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL) SendMessageW(item, EM_SETSEL, 0, -1);
    SetFocus(item);
}

// True when nothing is left to do with the message.
bool HandleKey(const Slots& slots, size_t slot, MSG& message)
{
    const bool isTab = message.message == WM_KEYDOWN && message.wParam == VK_TAB;
    const HWND beyond =
        isTab && !IsHeld(VK_CONTROL) ? FindItemBeyond(slots, slot, message.hwnd, IsHeld(VK_SHIFT)) : nullptr;
    if (beyond)
        FocusAsDialogsDo(beyond);
    else if (!IsDialogMessageW(slots[slot], &message))
        return false;

    if (const HWND focus = GetFocus(); isTab && focus)
        SendMessageW(GetParent(focus), WM_SCROLL_CHILD_INTO_VIEW, reinterpret_cast<WPARAM>(focus), 0);
    return true;
}

bool IsMenuOpen()
{
    GUITHREADINFO thread = {};
    thread.cbSize = sizeof thread;
    return GetGUIThreadInfo(GetCurrentThreadId(), &thread) && (thread.flags & GUI_INMENUMODE);
}

void OnMessageTaken(MSG& message)
{
    if (message.message < WM_KEYFIRST || message.message >= WM_UNICHAR || IsMenuOpen()) return;

    for (const auto& [anchor, slots] : ThreadRegistry->anchors)
    {
        const auto slot =
            std::ranges::find_if(slots, [&](HWND window) { return Contains(window, message.hwnd); });
        if (slot == slots.end()) continue;

        // A hidden tab of the frame may have kept the focus. An arrow key there would set a block's mode
        // unseen.
        if (!IsWindowVisible(*slot))
        {
            message.hwnd = GetAncestor(*slot, GA_ROOT);
            return;
        }

        // With a copy, and then away: the key may close the control.
        if (HandleKey(Slots(slots), slot - slots.begin(), message)) message = {};
        return;
    }
}
}  // namespace

bool RegisterTabWindow(const void* anchor, TabSlot slot, HWND window)
{
    if (slot >= TabSlotCount) return false;
    if (!ThreadRegistry) ThreadRegistry = new Registry;

    const bool isHooked = ThreadRegistry->hook.IsInstalled();
    if (isHooked) ThreadRegistry->anchors[anchor][slot] = window;
    DropEmptyRegistry();
    return isHooked;
}

void UnregisterTabWindow(const void* anchor, TabSlot slot)
{
    if (slot >= TabSlotCount || !ThreadRegistry || !ThreadRegistry->anchors.contains(anchor)) return;

    Slots& slots = ThreadRegistry->anchors[anchor];
    slots[slot] = nullptr;
    if (std::ranges::none_of(slots, IsWindow)) ThreadRegistry->anchors.erase(anchor);
    DropEmptyRegistry();
}
