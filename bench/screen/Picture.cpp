/*
 * Copies the pixels of a shown window into a bitmap, reads single colours from it and writes it to
 * a PNG file through the Windows Imaging Component. The constructor takes the copy once. Reading
 * and saving work on that bitmap, so later changes of the window do not show in them.
 */
#include "bench/screen/Picture.h"

#include "bench/frame/Wait.h"
#include "platform/window/Window.h"

#include <wincodec.h>

namespace Bench
{
namespace
{
using _com_util::CheckError;

template <class Interface>
using CPointer = _com_ptr_t<_com_IIID<Interface, &__uuidof(Interface)>>;
}  // namespace

CPicture::CPicture(HWND window)
{
    const HWND top = GetAncestor(window, GA_ROOT);
    DispatchMessages();
    // Paints at once what is still invalid; the messages go first because they may invalidate
    // more.
    RedrawWindow(top, nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);

    RECT bounds, topBounds;
    GetWindowRect(window, &bounds);
    GetWindowRect(top, &topBounds);
    const SIZE size = SizeOf(bounds);

    const HDC source = GetDCEx(top, nullptr, DCX_WINDOW | DCX_CACHE);  // with its children
    const CMemoryDC target(CreateCompatibleDC(source));
    m_bitmap.reset(CreateCompatibleBitmap(source, size.cx, size.cy));
    const CSelection selection(target.get(), m_bitmap.get());
    // The source counts from the outer corner of the top window, so screen positions are made
    // relative to it: a window at 150 in a top window at 100 is copied from 50.
    BitBlt(target.get(), 0, 0, size.cx, size.cy, source, bounds.left - topBounds.left,
           bounds.top - topBounds.top, SRCCOPY);
    ReleaseDC(top, source);
}

COLORREF CPicture::GetColour(int x, int y) const
{
    const CMemoryDC context(CreateCompatibleDC(nullptr));
    const CSelection selection(context.get(), m_bitmap.get());
    // Counts from the window's outer corner, as the copy does; a point outside the bitmap gives
    // CLR_INVALID.
    return GetPixel(context.get(), x, y);
}

void CPicture::Save(const std::filesystem::path& file) const
{
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());

    const CPointer<IWICImagingFactory> factory(CLSID_WICImagingFactory);
    CPointer<IWICBitmap> bitmap;
    CPointer<IWICStream> stream;
    CPointer<IWICBitmapEncoder> encoder;
    CPointer<IWICBitmapFrameEncode> frame;
    CheckError(factory->CreateBitmapFromHBITMAP(m_bitmap.get(), nullptr, WICBitmapIgnoreAlpha, &bitmap));
    CheckError(factory->CreateStream(&stream));
    CheckError(stream->InitializeFromFilename(file.c_str(), GENERIC_WRITE));
    CheckError(factory->CreateEncoder(GUID_ContainerFormatPng, nullptr, &encoder));
    CheckError(encoder->Initialize(stream, WICBitmapEncoderNoCache));
    CheckError(encoder->CreateNewFrame(&frame, nullptr));
    CheckError(frame->Initialize(nullptr));
    CheckError(frame->WriteSource(bitmap, nullptr));
    // The frame has to be committed before its encoder.
    CheckError(frame->Commit());
    CheckError(encoder->Commit());
}
}  // namespace Bench
