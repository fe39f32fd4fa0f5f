#pragma once

#include "platform/com/Com.h"

// The numbers by which the parts of the control name things to each other.

// The views that the control itself knows. All others it learns from the DTM's layout.
enum KnownViewId : long
{
    RootViewId = 0,
    BlockRootMenuViewId = 1,
    BlockSwitchViewId = 8,
    IdentificationViewId = 1000,
    MethodViewId = 999999,
    DeviceStatusViewId = 1005030,    // explains a failure, a function check and out of specification
    ValveDiagnosisViewId = 1005033,  // explains that maintenance is required
};

// The buttons of the toolbar and the action area. A button with any other id starts a method.
enum UIActionId : long
{
    ActionToggleNavigation = 10,
    ActionPrint = 11,
    ActionHelp = 12,
    ActionRefresh = 13,
    ActionSwitchLevel = 14,
    ActionOk = 100,
    ActionCancel = 200,
    ActionApply = 300,
};

// The timers of the edit model.
enum UITimerId : long
{
    TimerCyclicRead = 10,
    TimerClearStatus = 11,
    TimerClearMethodStatus = 25,
    TimerReconnectPause = 30,
    TimerHeldRebuild = 31,
    TimerUploadPatience = 32,
    TimerCloseAfterApply = 33,
    TimerEditsLost = 34,
    TimerApplyMissed = 40,
};

// Posted to the control's window.
constexpr UINT WM_UPDATEUI_DEFERRED = WM_APP + 0x101F;  // a notification waits
constexpr UINT WM_PRINT_UI = WM_APP + 0x1020;           // the user wants a print, once the event is over

constexpr wchar_t ObserverUserLevel[] = L"observer";  // may change nothing
