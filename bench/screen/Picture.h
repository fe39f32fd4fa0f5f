#pragma once

#include <filesystem>

#include "platform/window/Gdi.h"

namespace Bench
{
// A shown window as it stands on the screen, once all that waits is painted.
class CPicture
{
public:
    explicit CPicture(HWND window);

    COLORREF GetColour(int x, int y) const;
    void Save(const std::filesystem::path& file) const;  // as PNG; makes the folder

private:
    CBitmap m_bitmap;
};
}  // namespace Bench
