#pragma once

#include "online_ui/common/ApplicationView.h"

#include <memory>

// The band at the top: the identification view at its left, the company's logo at its right.
class IIdentificationArea
{
public:
    virtual ~IIdentificationArea() = default;

    virtual HWND GetHwnd() const = 0;  // the parent of the view

    // Activates and shows the view. It is deleted with the area, or by the next one; that may be null.
    virtual void SetView(std::unique_ptr<IApplicationView> view) = 0;
    virtual void ShowView(bool show) = 0;

    // Bitmaps, shrunk to the height of the band. A handle stays the caller's.
    virtual void SetLogoFile(const _bstr_t& path) = 0;
    virtual void SetLogoResource(WORD id) = 0;
    virtual void SetLogoBitmap(HBITMAP bitmap) = 0;
    virtual void SetPictureFile(const _bstr_t& path) = 0;  // the picture stands in the left corner
    virtual void SetPictureResource(WORD id) = 0;
    virtual void SetPictureBitmap(HBITMAP bitmap) = 0;

    virtual void SetHomePage(const _bstr_t& address) = 0;  // a click on the logo opens it
};
