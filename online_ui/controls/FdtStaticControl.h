#pragma once

#include "online_ui/controls/FdtControlBase.h"
#include "platform/window/Gdi.h"

// Paints a static window as its text, in bold, on a band whose colour changes from left to right.
class CGradientStatic : public CWindow
{
public:
    CGradientStatic(COLORREF start, COLORREF end) : m_start(start), m_end(end) {}

protected:
    MessageResult OnMessage(const WindowMessage& message) override;

private:
    void Paint(HDC context) const;

    const COLORREF m_start;
    const COLORREF m_end;
    const CFont m_font = CreateBoldFont();
};

// A heading on a green band.
class CFdtStaticControl : public CFdtControlBase
{
public:
    explicit CFdtStaticControl(const ControlContext& context) : CFdtControlBase(context) {}

    _bstr_t GetTypeName() const override { return L"FdtStaticControl"; }
    void UpdateEditState() override;

protected:
    void CreateWindows() override;

private:
    CGradientStatic m_band{RGB(32, 151, 64), RGB(140, 200, 90)};
};
