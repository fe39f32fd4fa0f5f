#include "online_ui/areas/ActionLogo.h"

#include "online_ui/common/Bitmaps.h"
#include "online_ui/common/TextExtent.h"

namespace
{
constexpr long Overhang = 3;  // pixels, for slanted letters
}

bool CActionLogo::SetImage(const _bstr_t& bitmapPath, long largestHeight)
{
    CBitmap bitmap = LoadBitmapFile(bitmapPath);
    const SIZE size = GetBitmapSize(bitmap.get());
    if (!size.cx || !size.cy) return false;

    m_bitmap = std::move(bitmap);
    m_size = ShrinkToHeight(size, largestHeight);
    return true;
}

void CActionLogo::SetText(const _bstr_t& text, LOGFONTW font, COLORREF colour, long height)
{
    font.lfHeight = height;
    m_bitmap.reset();
    m_text = text;
    m_font.reset(CreateFontIndirectW(&font));
    m_colour = colour;
    m_size = {text.length() ? GetTextWidth(nullptr, text, m_font.get()) + Overhang : 0, height};
}

void CActionLogo::Paint(HDC target, POINT corner) const
{
    if (m_bitmap)
    {
        const CMemoryDC source(CreateCompatibleDC(target));
        const CSelection bitmap(source.get(), m_bitmap.get());
        const SIZE whole = GetBitmapSize(m_bitmap.get());
        SetStretchBltMode(target, HALFTONE);
        GdiTransparentBlt(target, corner.x, corner.y, m_size.cx, m_size.cy, source.get(), 0, 0, whole.cx,
                          whole.cy, GetPixel(source.get(), 0, 0));
    }
    else if (m_text.length())
    {
        const CSelection font(target, m_font.get());
        RECT bounds = MakeRect(corner.x, corner.y, m_size.cx, m_size.cy);
        SetBkMode(target, TRANSPARENT);
        SetTextColor(target, m_colour);
        DrawTextW(target, m_text, -1, &bounds, DT_SINGLELINE | DT_NOPREFIX);
    }
}
