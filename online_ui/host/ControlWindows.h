#pragma once

#include "online_ui/areas/ActionArea.h"
#include "online_ui/areas/IdentificationArea.h"
#include "online_ui/areas/NavigationArea.h"
#include "online_ui/areas/StatusArea.h"
#include "online_ui/areas/ToolbarArea.h"
#include "platform/window/Splitter.h"

using CFdtSplitterWindow = CSplitterWindow;

// What fills the control's window, from the top. Its address is the control's anchor for TAB.
struct ControlWindows
{
    explicit ControlWindows(IUIController& controller)
        : identification(controller), toolbar(controller), navigation(controller), actions(controller),
          status(controller)
    {
    }

    CIdentificationArea identification;
    CToolbarArea toolbar;
    CFdtSplitterWindow splitter;  // the tree on the left, the active view on the right
    CNavigationArea navigation;
    CActionArea actions;
    CStatusArea status;
};
