#pragma once

#include "platform/com/Com.h"

// A text on one line in a window, in pixels. Without a font it is the device context's own.
int GetTextWidth(HWND window, const _bstr_t& text, HFONT font = nullptr);
int GetTextHeight(HWND window, const _bstr_t& text, HFONT font = nullptr);
