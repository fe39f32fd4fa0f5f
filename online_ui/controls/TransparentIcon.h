#pragma once

#include "platform/window/Window.h"

// Paints the icon of a static window (STM_SETICON) at 16 by 16 pixels on the background of its parent.
class CTransparentIcon : public CWindow
{
protected:
    MessageResult OnMessage(const WindowMessage& message) override;
};

// Fills a window as its parent would fill a label.
void PaintParentBackground(HWND window, HDC context);
