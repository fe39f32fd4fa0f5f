/*
 * Registers one window class at the first use, creates the window without a size, fits it to the
 * client area asked for and then shows it in the foreground.
 */
#include "bench/screen/TopWindow.h"

#include "platform/com/Module.h"

namespace Bench
{
namespace
{
constexpr DWORD Style = WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN;
}

CTopWindow::CTopWindow(SIZE client, const wchar_t* title)
{
    static const CWindowClass windowClass(L"BenchWindow", 0, COLOR_BTNFACE);
    Adopt(CheckCreated(CreateWindowW(windowClass.GetName(), title, Style, 0, 0, 0, 0, nullptr, nullptr,
                                     GetModule(), nullptr)));
    Resize(client);
    ShowWindow(GetHandle(), SW_SHOW);
    SetForegroundWindow(GetHandle());
}

void CTopWindow::Resize(SIZE client)
{
    RECT bounds = MakeRect(0, 0, client.cx, client.cy);
    // Adds caption and borders; left and top turn negative, so only the size is used.
    AdjustWindowRect(&bounds, Style, FALSE);
    const SIZE size = SizeOf(bounds);
    SetWindowPos(GetHandle(), nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}
}  // namespace Bench
