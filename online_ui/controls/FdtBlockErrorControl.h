#pragma once

#include "online_ui/controls/FdtControlBase.h"
#include "online_ui/controls/Led.h"

// The errors of a block as one lamp: green without any, else red with their names as its tooltip.
class CFdtBlockErrorControl : public CFdtControlBase
{
public:
    explicit CFdtBlockErrorControl(const ControlContext& context)
        : CFdtControlBase(context, {.labelWidth = 0, .inputWidth = CLed::Size, .inputHeight = CLed::Size})
    {
    }

    void AttachDialogItems(HWND label, HWND icon, HWND led, HWND unit = nullptr) override;
    _bstr_t GetTypeName() const override { return L"FdtBlockErrorControl"; }
    void UpdateEditState() override {}

protected:
    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;

private:
    _bstr_t DescribeErrors(IXMLDOMNode* data, unsigned long errors) const;

    CLed m_led;
};
