#pragma once

#include "framework/foundation/Conversions.h"
#include "online_ui/common/UIController.h"
#include "online_ui/common/UIEvents.h"
#include "online_ui/common/XmlFunctions.h"
#include "online_ui/controls/ControlStatus.h"
#include "online_ui/controls/FdtControl.h"
#include "online_ui/parameters/Validator.h"
#include "platform/com/CallScope.h"
#include "platform/window/Window.h"

#include <map>
#include <memory>
#include <vector>

// What every control is made from: CFdtTextControl control({id, view, controller}).
struct ControlContext
{
    long controlId;
    IApplicationView& view;
    IUIController& controller;
    bool hasIconTooltip = false;  // the status icon explains every state, not only the invalid one
    bool showInstanceDatasetIcon = false;
};

// The row of a value, in pixels:   label | icon | gap | input | gap | unit
struct ControlMetrics
{
    static constexpr int IconSize = 16;
    static constexpr int Gap = 10;
    static constexpr int LabelWidthOfPage = -1;

    int labelWidth = LabelWidthOfPage;
    int labelHeight = 32;
    int inputWidth = 150;
    int inputHeight = 24;

    int GetInputLeft() const { return labelWidth + IconSize + Gap; }
    RECT GetInputBounds() const { return MakeRect(GetInputLeft(), 0, inputWidth, inputHeight); }
};

// What all controls share. A class makes its windows in CreateWindows, takes its value in ApplyControlData
// and reports the user's with Fire. Whatever is as it should be is left alone, so that a refresh paints
// nothing.
class CFdtControlBase : public IFdtControl
{
public:
    explicit CFdtControlBase(const ControlContext& context, const ControlMetrics& metrics = {});
    ~CFdtControlBase() override;

    // Before Create.
    void SetControlWidth(int width) { m_metrics.inputWidth = width; }
    void SetControlHeight(int height) { m_metrics.inputHeight = height; }
    void SetLabelLines(unsigned lines);

    // Instead of Create: the items of a dialog, which stay the dialog's. Any may be null. An input that is
    // disabled makes the control read-only.
    virtual void AttachDialogItems(HWND label, HWND icon, HWND input, HWND unit = nullptr);

    // After either.
    void SetTag(const _bstr_t& tag) { m_tag = tag; }
    virtual void SetUnit(const _bstr_t& unit) { SetTextOfWindow(m_unit, unit); }
    void SetReadOnly(bool readOnly);  // whatever the DTM says; the windows follow
    void SetHelpContextId(DWORD id);
    void SetValidator(std::unique_ptr<IValidator> validator)
    {
        m_validator.swap(validator);
        KeepForCall(std::move(validator));
    }

    HWND GetLabelWindow() const { return m_label; }
    HWND GetIconWindow() const { return m_icon; }
    HWND GetInputWindow() const { return m_input.GetHandle(); }
    HWND GetUnitWindow() const { return m_unit; }

    void Create() final;
    void Destroy() final;
    long GetControlId() const final { return m_controlId; }
    _bstr_t GetTag() const final { return m_tag; }
    void SetLabel(const _bstr_t& label) override { SetTextOfWindow(m_label, label); }
    void SetGroupId(long viewId) final { m_viewId = viewId; }
    bool GetShowInstanceDatasetIcon() const final { return m_showInstanceDatasetIcon; }
    void SetShowInstanceDatasetIcon(bool show) final { m_showInstanceDatasetIcon = show; }
    void UpdateFromControlData(IXMLDOMNode* element) override;
    void UpdateEditState() override;  // enables the input exactly when it is writable
    ControlState GetState() const final { return m_reported.state; }
    bool IsModified() const override { return m_isModified || (m_openEdit.length() && KeepsUserInput()); }
    bool IsWritable() const override;
    _bstr_t GetOpenEdit() const final
    {
        return m_eventInHand ? m_eventInHand->GetOpenEdit().value_or(_bstr_t()) : m_openEdit;
    }
    bool BlocksApply() const final;
    std::vector<HWND> GetWindows() const final;

    // Of all its windows together.
    SIZE GetSize() const override;
    POINT GetPosition() const override;
    void MoveTo(int x, int y) override;

protected:
    virtual void CreateWindows() = 0;

    // No event is raised meanwhile, and the status icon follows.
    virtual void ApplyControlData(IXMLDOMNode*) {}

    // The messages of the input window, and what that has sent to the view.
    virtual MessageResult OnMessage(const WindowMessage&) { return {}; }
    virtual MessageResult OnReflected(const WindowMessage&) { return {}; }

    // Its edit was dropped, or the DTM has hidden or locked it: from here on it shows what the DTM says.
    virtual void GiveUpInput() {}

    // What is wrong with the value that it shows, as far as the control can tell; most use Validate.
    virtual std::optional<_bstr_t> FindValueError() const { return {}; }

    virtual ControlCondition GetCondition() const;  // a class takes out what its icon does not show

    // The windows: children of the view, in the default font. They are measured, moved, hidden and destroyed
    // together.
    HWND AddWindow(const ChildWindow& child);
    void AddWindow(CWindow& window, const ChildWindow& child);  // one with a procedure of its own
    void RemoveWindow(HWND window);                             // destroys it
    void CreateLabel();
    void CreateStatusIcon();
    void CreateInput(const ChildWindow& child) { AddWindow(m_input, child); }
    void CreateRow(const wchar_t* inputClass, DWORD inputStyle);  // label, icon, and an input for the user
    void CreateUnit();
    bool WidenInput(double neededWidth, int step);  // whether it has grown; the unit follows
    void ShowControl(bool show);
    void EnableControlWindow(HWND window, bool enable);  // a disabled one does not keep the focus
    void SetToolTip(HWND window, const _bstr_t& text);   // an empty text removes it
    LRESULT Send(UINT id, WPARAM wParam = 0, LPARAM lParam = 0) const;  // to the input
    LRESULT CallDefault(const WindowMessage& message) const;            // inside OnMessage
    bool HasFocus() const;                                              // the input, or a part of it
    int GetTextWidth(const _bstr_t& text) const;                        // in the default font

    // Control data. ReadCommonAttributes runs those up to ReadEnabledAttribute, with the tooltip on the
    // label.
    void ReadCommonAttributes(IXMLDOMNode* data);
    void ReadAvailableAttribute(IXMLDOMNode* data);
    void ReadSemanticErrorAttribute(IXMLDOMNode* data);
    void ReadRefreshingAttribute(IXMLDOMNode* data);
    void ReadModifiedAttribute(IXMLDOMNode* data);
    void ReadLabelAttribute(IXMLDOMNode* data);  // through SetLabel
    void ReadTooltipAttribute(IXMLDOMNode* data, HWND window);
    void ReadUnitAttribute(IXMLDOMNode* data);
    void ReadEnabledAttribute(IXMLDOMNode* data);  // UpdateEditState follows
    void ReadVisibleAttribute(IXMLDOMNode* data);
    void ReadInconsistentFlagAttribute(IXMLDOMNode* data);  // in the place of the semantic error
    void ReadHelpContextIdAttribute(IXMLDOMNode* data);
    void ReadValidator(IXMLDOMNode* data);

    bool IsAvailable() const { return m_isAvailable; }
    bool HasRefusal() const { return m_refusal.has_value(); }
    std::optional<_bstr_t> Validate(const _bstr_t& text) const;  // what the validator has against it

    // The status icon shows the outcome of a set event; "refusal" is what the control itself has against the
    // value.
    void Fire(CSetEvent& event, const std::optional<_bstr_t>& refusal = {});
    void Fire(CActionEvent& event);
    void Refuse(const _bstr_t& reason);  // an input that cannot even be sent
    void UpdateStatusIcon();

    EventSource GetEventSource() const { return {m_viewId, m_controlId, m_tag, m_showInstanceDatasetIcon}; }
    bool AreEventsBlocked() const { return m_areEventsBlocked || m_hasEnded; }  // no change is the user's

    IApplicationView& m_view;
    IUIController& m_controller;
    ControlMetrics m_metrics;

    // A class whose row looks otherwise says here which windows play these parts.
    HWND m_label = nullptr;
    HWND m_icon = nullptr;
    HWND m_unit = nullptr;

private:
    class CInputWindow final : public CWindow
    {
    public:
        explicit CInputWindow(CFdtControlBase& control) : m_control(control) {}
        using CWindow::CallDefault;

    private:
        MessageResult OnMessage(const WindowMessage& message) override
        {
            return m_control.OnMessage(message);
        }
        MessageResult OnReflected(const WindowMessage& message) override
        {
            return m_control.OnReflected(message);
        }

        CFdtControlBase& m_control;
    };

    // What the view has been told.
    struct Report
    {
        ControlState state = StateNormal;
        bool isModified = false;
        bool counts = false;  // towards the state of the view

        bool operator==(const Report&) const = default;
    };

    bool EndsInput(IXMLDOMNode* data) const;
    RECT GetBoundingRect() const;
    void Register(HWND window);

    const long m_controlId;
    long m_viewId = 0;
    _bstr_t m_tag;
    const bool m_hasIconTooltip;
    bool m_showInstanceDatasetIcon;
    DWORD m_helpContextId = 0;

    CInputWindow m_input{*this};
    std::vector<HWND> m_windows;
    std::map<HWND, _bstr_t> m_toolTips;
    bool m_isAttached = false;
    bool m_areEventsBlocked = false;
    bool m_hasEnded = false;

    bool m_isReadOnly = false;  // says the layout
    bool m_isEnabled = true;    // says the DTM, as the next four
    bool m_isAvailable = true;
    bool m_isRefreshing = false;
    bool m_isModified = false;
    std::optional<_bstr_t> m_semanticError;
    bool m_isInvalidInDevice = false;          // whatever the user edits
    std::optional<_bstr_t> m_refusal;          // of the user's last input
    _bstr_t m_openEdit;                        // stays with the text that a field keeps through a refresh
    const CSetEvent* m_eventInHand = nullptr;  // has the last word on the two
    std::unique_ptr<IValidator> m_validator;
    Report m_reported;
};
