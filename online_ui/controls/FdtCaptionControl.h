#pragma once

#include "online_ui/controls/FdtControlBase.h"
#include "platform/window/Gdi.h"

// An etched horizontal line.
class CSeparator : public CWindow
{
protected:
    MessageResult OnMessage(const WindowMessage& message) override;

private:
    void Paint(HDC context) const;
};

// The heading of a group: a bold text, and a line from there to the edge of its column.
class CFdtCaptionControl : public CFdtControlBase
{
public:
    explicit CFdtCaptionControl(const ControlContext& context)
        : CFdtControlBase(context, {.inputWidth = 400, .inputHeight = 20})
    {
    }

    void SetTooltip(const _bstr_t& text) { SetToolTip(m_label, text); }  // after Create

    _bstr_t GetTypeName() const override { return L"FdtCaptionControl"; }
    void SetLabel(const _bstr_t& label) override;
    void SetLayoutWidth(int width) override;

protected:
    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override { ReadLabelAttribute(data); }

private:
    void PlaceLine();

    const CFont m_font = CreateBoldFont();
    CSeparator m_separator;  // a child of the heading
    int m_layoutWidth = 0;
};
