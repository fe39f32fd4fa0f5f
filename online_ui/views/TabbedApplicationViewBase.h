#pragma once

#include "online_ui/common/UIController.h"
#include "online_ui/views/TabbedControl.h"
#include "platform/window/Dialog.h"

// A view made of pages behind tabs. Data and notifications go to the page that shows; its state is that of
// all.
class CTabbedApplicationViewBase : public CDialog, public IApplicationView, private ITabChangedHandler
{
public:
    explicit CTabbedApplicationViewBase(int dialogId) : m_dialogId(dialogId) {}

    void Create(HWND parent) { CDialog::Create(m_dialogId, parent); }
    void SetViewId(long viewId) { m_viewId = viewId; }
    void AddPage(const _bstr_t& label, std::unique_ptr<IApplicationView> page);  // a child of this window

    long GetViewId() const override { return m_viewId; }
    HWND GetHwnd() const override { return GetHandle(); }
    void SetUIController(IUIController* controller) override { m_controller = controller; }
    void UpdateUI(UINotificationId id, const _bstr_t& text) override;

    bool IsActivated() const override { return m_isActivated; }
    void Activate() override;
    void Deactivate() override;

    _bstr_t GetListOfControls() const override;
    void UpdateControls(const _bstr_t& viewData) override;
    void UpdateEditState() override;

    ControlState GetViewState() const override { return GetViewStateInfo().state; }
    ViewStateInfo GetViewStateInfo() const override;
    bool HasInvalidWritableControl() const override;
    bool HasModifiedValidControl() const override;

    // It has no controls of its own, and does not scroll: the pages do all this.
    void UpdateViewState() override {}
    void SetToolTip(HWND, const _bstr_t&) override {}
    void RemoveToolTip(HWND) override {}
    bool GetScrollOffset(POINT&) const override { return false; }
    void SetScrollOffset(POINT) override {}
    void RecalcLayout() override {}
    void DetachHostedControls() override {}
    void Close() override;

private:
    void OnInitDialog() override;
    MessageResult OnMessage(const WindowMessage& message) override;
    void OnTabChanged(IApplicationView* page, IApplicationView* previous) override;
    void FitTabs();

    const int m_dialogId;
    IUIController* m_controller = nullptr;
    long m_viewId = 0;
    bool m_isActivated = false;
    CTabbedControl m_tabs{*this};
};
