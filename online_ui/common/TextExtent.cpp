#include "online_ui/common/TextExtent.h"

#include "platform/window/Gdi.h"

namespace
{
SIZE Measure(HWND window, const _bstr_t& text, HFONT font)
{
    const CClientDC context(window);
    const CSelection selection(context, font);
    SIZE size = {};
    GetTextExtentPoint32W(context, text, text.length(), &size);
    return size;
}
}  // namespace

int GetTextWidth(HWND window, const _bstr_t& text, HFONT font)
{
    return Measure(window, text, font).cx;
}

int GetTextHeight(HWND window, const _bstr_t& text, HFONT font)
{
    return Measure(window, text, font).cy;
}
