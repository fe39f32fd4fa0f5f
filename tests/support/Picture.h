#pragma once

#include <cstdlib>
#include <string>

#include "bench/screen/Picture.h"

// For a person to look at: writes NAME.png when the variable PICTURES names a folder.
inline void SavePicture(HWND window, const std::wstring& name)
{
    if (const wchar_t* folder = _wgetenv(L"PICTURES"))
        Bench::CPicture(window).Save(std::filesystem::path(folder) / (name + L".png"));
}
