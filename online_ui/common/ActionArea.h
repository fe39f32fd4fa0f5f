#pragma once

#include "platform/com/Com.h"

// Each fills from its edge of the strip inwards.
enum class ButtonGroup
{
    Right,
    Left,
};

// The strip of push buttons below the pages. A click fires a CActionEvent with the button's id. An id without
// a button is ignored, and answered with false.
class IActionArea
{
public:
    static constexpr SIZE ButtonSize = {100, 28};

    virtual ~IActionArea() = default;

    // False when the id is taken.
    virtual bool AddButton(long id, const _bstr_t& text, ButtonGroup group, SIZE size = ButtonSize) = 0;
    virtual bool RemoveButton(long id) = 0;
    virtual void RemoveAllButtons() = 0;
    virtual void EnableButton(long id, bool enable) = 0;
    virtual void EnableAllButtons(bool enable) = 0;
    virtual bool SetButtonText(const _bstr_t& text, long id) = 0;
    virtual void SetButtonToolTip(const _bstr_t& text, long id) = 0;
    virtual void ShowHelpButton(bool show) = 0;

    // At the left edge. The colour of a bitmap's first pixel is transparent.
    virtual bool SetLogoImage(const _bstr_t& bitmapPath) = 0;
    virtual void SetLogoText(const _bstr_t& text, const LOGFONTW& font, COLORREF colour) = 0;
};
