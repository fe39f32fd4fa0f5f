#pragma once

#include "platform/window/Window.h"

namespace Bench
{
// A shown and active window of the frame's own, in the screen's corner.
class CTopWindow : public CWindow
{
public:
    explicit CTopWindow(SIZE client = {1000, 700}, const wchar_t* title = L"Bench");

    void Resize(SIZE client);
};
}  // namespace Bench
