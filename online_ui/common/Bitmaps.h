#pragma once

#include "platform/window/Gdi.h"
#include "platform/window/Window.h"

// Null when there is no such bitmap. Without a size it has its own.
CBitmap LoadBitmapFile(const _bstr_t& path, SIZE size = {});
CBitmap LoadBitmapResource(WORD id, SIZE size = {});

SIZE GetBitmapSize(HBITMAP bitmap);  // null has none

// In proportion; what is low enough stays as it is.
constexpr SIZE ShrinkToHeight(SIZE size, long height)
{
    return size.cy > height && height > 0 ? SIZE{size.cx * height / size.cy, height} : size;
}

// A static window with the style SS_BITMAP, which owns what it shows and has that size.
class CPictureWindow : public CWindow
{
public:
    ~CPictureWindow() override { Destroy(); }

    void Show(HBITMAP bitmap, long largestHeight);  // a copy; null shows nothing

private:
    CBitmap m_copy;
};
