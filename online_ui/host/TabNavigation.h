#pragma once

#include "platform/com/Com.h"

// The keys of a dialog for the windows of a control, whatever the frame's message loop does. TAB goes round
// through the slots in this order.
enum TabSlot : unsigned
{
    TabSlotNavigation = 0,
    TabSlotView = 1,
    TabSlotActions = 2,
    TabSlotIdentification = 4,
    TabSlotCount = 6,
};

// The anchor is any address that stands for one control. False for a slot that does not exist, and when the
// thread's messages cannot be hooked.
bool RegisterTabWindow(const void* anchor, TabSlot slot, HWND window);
void UnregisterTabWindow(const void* anchor, TabSlot slot);
