#pragma once

#include "platform/window/Gdi.h"

// A bitmap or a line of text at the left edge of the action area; at first nothing.
class CActionLogo
{
public:
    bool SetImage(const _bstr_t& bitmapPath, long largestHeight);  // false changes nothing
    void SetText(const _bstr_t& text, LOGFONTW font, COLORREF colour, long height);

    long GetWidth() const { return m_size.cx; }
    void Paint(HDC target, POINT corner) const;

private:
    SIZE m_size = {};
    CBitmap m_bitmap;  // without it, the text counts
    _bstr_t m_text;
    CFont m_font;
    COLORREF m_colour = 0;
};
