/*
 * Loads bitmaps from files or from the module's resources, and shows them scaled in a static
 * window. Show gives the window a reduced copy and keeps that copy itself, so the caller's bitmap
 * is neither changed nor needed afterwards.
 */
#include "online_ui/common/Bitmaps.h"

#include "platform/com/Module.h"

namespace
{
CBitmap Load(HMODULE module, const wchar_t* name, SIZE size, UINT flags)
{
    // A size of 0 by 0 makes LoadImageW take the bitmap's own.
    return CBitmap(static_cast<HBITMAP>(
        LoadImageW(module, name, IMAGE_BITMAP, size.cx, size.cy, flags | LR_CREATEDIBSECTION)));
}

// Smoothly, and without an alpha channel: of such a bitmap a static window would keep a copy of its own.
CBitmap CopyAtSize(HBITMAP original, SIZE size)
{
    BITMAPINFO format = {};
    format.bmiHeader = {sizeof format.bmiHeader, size.cx, size.cy, 1, 24, BI_RGB, 0, 0, 0, 0, 0};
    void* pixels = nullptr;
    CBitmap copy(CreateDIBSection(nullptr, &format, DIB_RGB_COLORS, &pixels, nullptr, 0));
    if (!copy) return nullptr;

    const CMemoryDC source(CreateCompatibleDC(nullptr));
    const CMemoryDC target(CreateCompatibleDC(nullptr));
    // Declared after the device contexts, the selections end before them.
    const CSelection from(source.get(), original);
    const CSelection to(target.get(), copy.get());
    const SIZE whole = GetBitmapSize(original);
    // HALFTONE averages the source pixels; the default mode would drop whole lines when shrinking.
    SetStretchBltMode(target.get(), HALFTONE);
    StretchBlt(target.get(), 0, 0, size.cx, size.cy, source.get(), 0, 0, whole.cx, whole.cy, SRCCOPY);
    return copy;
}
}  // namespace

CBitmap LoadBitmapFile(const _bstr_t& path, SIZE size)
{
    return path.length() ? Load(nullptr, path, size, LR_LOADFROMFILE) : nullptr;
}

CBitmap LoadBitmapResource(WORD id, SIZE size)
{
    return Load(GetModule(), MAKEINTRESOURCEW(id), size, 0);
}

SIZE GetBitmapSize(HBITMAP bitmap)
{
    // For null nothing is filled in, so the zeros stay and the size is 0 by 0.
    BITMAP description = {};
    GetObjectW(bitmap, sizeof description, &description);
    return {description.bmWidth, description.bmHeight};
}

void CPictureWindow::Show(HBITMAP bitmap, long largestHeight)
{
    // A bitmap of 400 by 100 with a largest height of 50 is shown as 200 by 50.
    const SIZE size = ShrinkToHeight(GetBitmapSize(bitmap), largestHeight);
    CBitmap copy = bitmap ? CopyAtSize(bitmap, size) : nullptr;
    // The window gets the new bitmap before the assignment below frees the old one, so it does not
    // refer to a deleted one.
    Send(STM_SETIMAGE, IMAGE_BITMAP, reinterpret_cast<LPARAM>(copy.get()));
    m_copy = std::move(copy);

    const RECT place = GetWindowBounds(GetHandle());
    SetWindowBounds(GetHandle(), MakeRect(place.left, place.top, size.cx, size.cy));
}
