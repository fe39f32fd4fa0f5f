#pragma once

#include "online_ui/common/AtlButtonBase.h"
#include "online_ui/controls/FdtControlBase.h"
#include "platform/window/Gdi.h"

// A push button whose click is an action of the edit model. The event carries the control's tag.
class CFdtButtonBase : public CFdtControlBase
{
public:
    void SetActionId(long id) { m_actionId = id; }
    HWND GetButtonWindow() const { return m_button.GetHandle(); }

    void AttachDialogItems(HWND label, HWND icon, HWND input, HWND unit = nullptr) override;
    void UpdateEditState() override;

protected:
    using CFdtControlBase::CFdtControlBase;

    void CreateButton(const RECT& bounds);
    void ApplyControlData(IXMLDOMNode* data) override;

private:
    class CButton final : public CAtlButtonBase
    {
    public:
        explicit CButton(CFdtButtonBase& control) : m_control(control) {}

    private:
        MessageResult OnReflected(const WindowMessage& message) override;

        CFdtButtonBase& m_control;
    };

    void OnClicked();

    CButton m_button{*this};
    long m_actionId = NoActionId;
};

// Its label stands on the button.
class CFdtButtonControl : public CFdtButtonBase
{
public:
    explicit CFdtButtonControl(const ControlContext& context) : CFdtButtonBase(context, {.inputWidth = 180})
    {
    }

    _bstr_t GetTypeName() const override { return L"FdtButtonControl"; }
    void SetLabel(const _bstr_t& label) override { SetTextOfWindow(GetButtonWindow(), label); }

protected:
    void CreateWindows() override;
};

// It stands beside its label like the input of a value, and shows a text or a picture.
class CFdtLabelButtonControl : public CFdtButtonBase
{
public:
    explicit CFdtLabelButtonControl(const ControlContext& context) : CFdtButtonBase(context) {}

    // After Create.
    void SetIcon(const _bstr_t& path);        // a file that is no icon changes nothing
    void SetButtonText(const _bstr_t& text);  // replaces the picture, unless it is empty

    _bstr_t GetTypeName() const override { return L"FdtLabelButtonControl"; }

protected:
    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;

private:
    void ShowPicture(CIcon picture);

    CIcon m_picture;
};
