#pragma once

#include "online_ui/controls/FdtControlBase.h"

// Shows the word for the value of an enumeration in a static item of a dialog, the input of
// AttachDialogItems. It makes no windows of its own.
class CFdtEnumTextControl : public CFdtControlBase
{
public:
    explicit CFdtEnumTextControl(const ControlContext& context) : CFdtControlBase(context) {}

    _bstr_t GetTypeName() const override { return L"FdtEnumTextControl"; }
    void SetLabel(const _bstr_t&) override {}
    void UpdateEditState() override {}

protected:
    void CreateWindows() override {}
    void ApplyControlData(IXMLDOMNode* data) override;
};
