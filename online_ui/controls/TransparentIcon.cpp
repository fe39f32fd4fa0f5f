/*
 * Paints a static window's icon without a box of its own colour around it, by first filling the
 * window with its parent's brush.
 */
#include "online_ui/controls/TransparentIcon.h"

#include "platform/window/Gdi.h"

MessageResult CTransparentIcon::OnMessage(const WindowMessage& message)
{
    if (message.id != WM_PAINT) return {};

    constexpr int IconSize = 16;
    const CPaintDC context(GetHandle());
    PaintParentBackground(GetHandle(), context);
    // Without an icon only the background is painted.
    if (const auto icon = reinterpret_cast<HICON>(Send(STM_GETICON)))
        DrawIconEx(context, 0, 0, icon, IconSize, IconSize, 0, nullptr, DI_NORMAL);
    return 0;
}

void PaintParentBackground(HWND window, HDC context)
{
    // The parent is asked as for a label. If it returns no brush, the system's dialog colour is
    // used. Neither brush is deleted here, since neither was created here.
    const auto brush = reinterpret_cast<HBRUSH>(SendMessageW(GetParent(window), WM_CTLCOLORSTATIC,
                                                             reinterpret_cast<WPARAM>(context),
                                                             reinterpret_cast<LPARAM>(window)));
    RECT client = {};
    GetClientRect(window, &client);
    FillRect(context, &client, brush ? brush : GetSysColorBrush(COLOR_3DFACE));
}
