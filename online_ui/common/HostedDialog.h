#pragma once

#include "online_ui/common/ApplicationView.h"

// A dialog that is registered with the controller under a number. A layout names that number to show the
// dialog on a page as if it were a control. It outlives the pages; deleting it destroys its window.
class IHostedDialog : public IInternalUpdateUI
{
public:
    virtual HWND GetWindow() const = 0;

    virtual bool IsActivated() const = 0;
    virtual void OnViewActivated() = 0;
    virtual void OnViewDeactivated() = 0;

    // Both give its window another parent.
    virtual void AttachToView(IApplicationView& view) = 0;
    virtual void DetachToWindow(HWND parent) = 0;
};
