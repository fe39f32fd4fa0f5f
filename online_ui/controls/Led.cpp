/*
 * Draws a round lamp with smooth edges as a window of its own. SetLight stores the colour and asks
 * for a repaint; on WM_PAINT the window fills itself like its parent, computes the lamp pixel by
 * pixel in DrawLamp, puts the pixels into a bitmap and blends that over the background. The
 * picture is computed anew for each paint, so the size of the window and m_light are all that it
 * depends on.
 */
#include "online_ui/controls/Led.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "online_ui/controls/TransparentIcon.h"
#include "platform/window/Gdi.h"

namespace
{
// Both styles repaint the whole window after a change of size, since diameter and centre depend on
// it.
const CWindowClass LedClass(L"QeritLed", CS_HREDRAW | CS_VREDRAW);

constexpr COLORREF Black = RGB(0, 0, 0);
constexpr COLORREF Unlit = RGB(208, 208, 208);  // a white ring would pass for an option button
constexpr COLORREF White = RGB(255, 255, 255);

COLORREF Mix(COLORREF from, COLORREF to, double share)
{
    // The share is clamped, so callers may pass distances outside 0 to 1. Mixing Unlit with a
    // tenth of black gives 208 * 0.9 = 187.
    const auto mix = [&](int a, int b) { return std::lround(std::lerp(a, b, std::clamp(share, 0.0, 1.0))); };
    return RGB(mix(GetRValue(from), GetRValue(to)), mix(GetGValue(from), GetGValue(to)),
               mix(GetBValue(from), GetBValue(to)));
}

// Row by row, with premultiplied alpha. GDI's own circles have ragged edges.
std::vector<RGBQUAD> DrawLamp(int diameter, std::optional<COLORREF> light)
{
    const double radius = diameter / 2.0;
    const COLORREF glass = Mix(light.value_or(Unlit), Black, 0.1);
    const COLORREF rim = Mix(glass, Black, light ? 0.45 : 0.15);

    std::vector<RGBQUAD> pixels;
    // Runs over the centres of the pixels: a diameter of 18 gives -8.5 to 8.5, which is 18 steps.
    for (double y = 0.5 - radius; y < radius; y++)
        for (double x = 0.5 - radius; x < radius; x++)
        {
            const double inside = radius - std::hypot(x, y);  // pixels from the edge
            // The highlight is centred up and to the left, where the share of white reaches 0.8.
            const double gleam = 0.8 - std::hypot(x / radius + 0.3, y / radius + 0.35);
            const COLORREF face = Mix(glass, White, gleam);
            // The rim is pure up to 1.2 pixels from the edge and has turned into the face at 2.2.
            // The outer Mix multiplies by the coverage: half a pixel inside halves the colour, and
            // outside it is 0.
            const COLORREF colour = Mix(Black, Mix(rim, face, inside - 1.2), inside);
            pixels.push_back({GetBValue(colour), GetGValue(colour), GetRValue(colour),
                              GetRValue(Mix(Black, White, inside))});
        }
    return pixels;
}

// A device-independent one: a remote desktop may have fewer than 32 bits for a pixel.
CBitmap CreateSquareBitmap(int side, const std::vector<RGBQUAD>& pixels)
{
    BITMAPINFO format = {};
    // The negative height puts the top row first, as DrawLamp delivers it. Rows of 32-bit pixels
    // have no padding, so one copy fills the bitmap.
    format.bmiHeader = {sizeof format.bmiHeader, side, -side, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    void* bits = nullptr;
    CBitmap bitmap(CreateDIBSection(nullptr, &format, DIB_RGB_COLORS, &bits, nullptr, 0));
    if (bitmap) std::ranges::copy(pixels, static_cast<RGBQUAD*>(bits));
    return bitmap;
}
}  // namespace

const wchar_t* CLed::GetWindowClass()
{
    return LedClass.GetName();
}

void CLed::SetLight(std::optional<COLORREF> light)
{
    if (light == m_light) return;

    m_light = light;
    // FALSE is enough, because Paint fills the background itself. Before the window exists the
    // colour is only stored.
    if (GetHandle()) InvalidateRect(GetHandle(), nullptr, FALSE);
}

MessageResult CLed::OnMessage(const WindowMessage& message)
{
    if (message.id != WM_PAINT) return {};

    Paint(CPaintDC(GetHandle()));
    return 0;
}

void CLed::Paint(HDC context) const
{
    constexpr int Margin = 1;
    PaintParentBackground(GetHandle(), context);

    const SIZE size = GetClientSize(GetHandle());
    // A window of 30 by 20 gets a lamp of 18, placed at 6, 1.
    const int diameter = std::min(size.cx, size.cy) - 2 * Margin;
    if (diameter <= 0) return;

    const CBitmap lamp = CreateSquareBitmap(diameter, DrawLamp(diameter, m_light));
    const CMemoryDC source(CreateCompatibleDC(context));
    // Declared last and so destroyed first: the bitmap is out of the context before either is
    // deleted.
    const CSelection selection(source.get(), lamp.get());
    GdiAlphaBlend(context, (size.cx - diameter) / 2, (size.cy - diameter) / 2, diameter, diameter,
                  source.get(), 0, 0, diameter, diameter, {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA});
}
