#pragma once

#include "online_ui/common/ToolTip.h"
#include "online_ui/common/UIController.h"
#include "online_ui/views/LayoutManager.h"
#include "platform/window/ScrollingPage.h"

#include <map>

// What all pages share: a dialog that owns its controls, scrolls when they do not fit, shows their tooltips
// and sums up their states. It needs its controller before it is shown.
class CApplicationViewBase : public CScrollingPage, public IApplicationView, public IApplicationViewLayout
{
public:
    explicit CApplicationViewBase(int dialogId) : m_dialogId(dialogId) {}
    ~CApplicationViewBase() override;

    void Create(HWND parent) { CDialog::Create(m_dialogId, parent); }
    void SetViewId(long viewId) { m_viewId = viewId; }
    void SetLabelWidth(int width) { m_labelWidth = width; }  // before its controls are made

    void AddControl(std::unique_ptr<IFdtControl> control);  // null, or one whose id is taken, is dropped
    IFdtControl* GetControl(long controlId) const;          // or null

    long GetViewId() const override { return m_viewId; }
    HWND GetHwnd() const override { return GetHandle(); }
    void SetUIController(IUIController* controller) override { m_controller = controller; }
    void UpdateUI(UINotificationId, const _bstr_t&) override {}

    bool IsActivated() const override { return m_isActivated; }
    void Activate() override;
    void Deactivate() override;

    _bstr_t GetListOfControls() const override;
    void UpdateControls(const _bstr_t& viewData) override;
    void UpdateEditState() override;

    void UpdateViewState() override;
    ControlState GetViewState() const override { return m_state.state; }
    ViewStateInfo GetViewStateInfo() const override { return m_state; }
    bool HasInvalidWritableControl() const override;
    bool HasModifiedValidControl() const override;

    void SetToolTip(HWND control, const _bstr_t& text) override { m_toolTip.SetText(control, text); }
    void RemoveToolTip(HWND control) override { m_toolTip.Remove(control); }

    bool GetScrollOffset(POINT& offset) const override;
    void SetScrollOffset(POINT offset) override { ScrollTo(offset); }
    void RecalcLayout() override;
    int GetLabelWidth() const override { return m_labelWidth; }
    void Close() override;
    void DetachHostedControls() override;
    std::optional<FieldFocus> GetFieldFocus() const override;
    bool SetFieldFocus(const FieldFocus& focus) override;

    ILayoutManager* GetLayoutManager() const override { return m_layoutManager.get(); }
    void SetLayoutManager(std::unique_ptr<ILayoutManager> manager) override;
    void SetScrollSize(SIZE size) override { SetContentSize(size); }

protected:
    void OnInitDialog() override;
    MessageResult OnMessage(const WindowMessage& message) override;

    IUIController& GetController() const;  // throws before there is one

private:
    // What the controller's answers to a control's state depend on.
    struct ControlReport
    {
        ControlState state = StateNormal;
        bool isModified = false;
        bool blocksApply = false;

        bool operator==(const ControlReport&) const = default;
    };

    std::vector<HWND> GetWindowsOf(const _bstr_t& tag) const;  // of all controls with that tag
    void ApplyViewData(IXMLDOMNode* viewData);
    bool SumUpStates();  // whether anything has changed since the last time

    const int m_dialogId;
    IUIController* m_controller = nullptr;
    long m_viewId = 0;
    int m_labelWidth = IApplicationView::GetLabelWidth();
    bool m_isActivated = false;
    bool m_isFilled = false;  // it has had view data

    std::map<long, std::unique_ptr<IFdtControl>> m_controls;  // by control id
    std::unique_ptr<ILayoutManager> m_layoutManager;

    ViewStateInfo m_state;
    std::map<long, ControlReport> m_reports;  // of the controls that have anything to report

    // While view data are applied, controls are arranged and states summed up only once, at the end.
    bool m_isUpdating = false;
    bool m_isLayoutDue = false;

    CToolTip m_toolTip;
};
