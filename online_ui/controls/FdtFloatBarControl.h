#pragma once

#include "online_ui/controls/FdtControlBase.h"
#include "platform/window/Gdi.h"

// Shows a number as a bar between its limits. It is invalid outside them.
class CFdtFloatBarControl : public CFdtControlBase
{
public:
    explicit CFdtFloatBarControl(const ControlContext& context)
        : CFdtControlBase(context, {.labelHeight = 24})
    {
    }

    void SetVertical(bool vertical) { m_isVertical = vertical; }  // before Create

    _bstr_t GetTypeName() const override { return L"FdtFloatBarControl"; }
    void UpdateEditState() override {}

protected:
    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;
    std::optional<_bstr_t> FindValueError() const override;

private:
    // The value or a limit.
    struct Figure
    {
        void Show(const std::optional<_bstr_t>& text, const _bstr_t& unit);  // stays without a text

        HWND window = nullptr;
        std::optional<double> number;
    };

    HWND AddText(const RECT& bounds, DWORD alignment);
    void CreateHorizontalBar();
    void CreateVerticalBar();
    bool HasNumbers() const { return m_value.number && m_minimum.number && m_maximum.number; }
    bool IsInRange() const;
    void UpdateBar();

    const CFont m_valueFont = CreateBoldFont();
    bool m_isVertical = false;
    Figure m_value;
    Figure m_minimum;
    Figure m_maximum;
};
