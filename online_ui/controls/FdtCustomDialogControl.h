#pragma once

#include "online_ui/common/UIController.h"
#include "online_ui/controls/FdtControl.h"

// Shows a hosted dialog on a page. The dialog is the controller's and may go first: the control looks it up
// at each use, and without it does nothing.
class CFdtCustomDialogControl : public IFdtControl
{
public:
    CFdtCustomDialogControl(long dialogId, IApplicationView& view, IUIController& controller);

    void Create() override;
    void Destroy() override;  // the dialog stays the controller's
    _bstr_t GetTypeName() const override { return L"FdtCustomDialogControl"; }
    long GetControlId() const override { return m_dialogId; }

    bool IsHostedDialog() const override { return true; }
    void ShowHosted() override;
    void AttachHost(IApplicationView& view) override;
    void DetachHost(HWND newParent) override;
    void OnViewActivated() override;
    void OnViewDeactivated() override;

    SIZE GetSize() const override;
    POINT GetPosition() const override;
    void MoveTo(int x, int y) override;
    void OnMoved() override;

private:
    IHostedDialog* FindDialog() const { return m_controller.GetUpdateListener(m_dialogId); }
    HWND GetDialogWindow() const;
    POINT GetScrollOffset() const;

    const long m_dialogId;
    IApplicationView& m_view;
    IUIController& m_controller;
    POINT m_home = {};  // on the page that is not scrolled
};
