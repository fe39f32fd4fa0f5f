/*
 * Declares a frame area built on a dialog, with a picture window, a logo window, a home page
 * address and at most one application view, which it owns. Picture and logo can each be set by
 * file path, by resource id or by bitmap handle. The controller is held by reference, so it must
 * outlive the area.
 */
#pragma once

#include "online_ui/areas/FrameArea.h"
#include "online_ui/common/Bitmaps.h"
#include "online_ui/common/IdentificationArea.h"
#include "platform/window/Dialog.h"

class IUIController;

class CIdentificationArea : public CFrameArea<CDialog>, public IIdentificationArea
{
public:
    explicit CIdentificationArea(IUIController& controller) : m_controller(controller) {}
    /* Destroying here, while the members still live, lets virtual calls made meanwhile reach this
       class's overrides; from a base destructor they no longer would. */
    ~CIdentificationArea() override { Destroy(); }

    void Create(HWND parent) override;
    void UpdateUI(UINotificationId id, const _bstr_t& text) override;

    HWND GetHwnd() const override { return GetHandle(); }
    void SetView(std::unique_ptr<IApplicationView> view) override;
    void ShowView(bool show) override;
    void SetLogoFile(const _bstr_t& path) override;
    void SetLogoResource(WORD id) override;
    void SetLogoBitmap(HBITMAP bitmap) override;
    void SetPictureFile(const _bstr_t& path) override;
    void SetPictureResource(WORD id) override;
    void SetPictureBitmap(HBITMAP bitmap) override;
    void SetHomePage(const _bstr_t& address) override;

protected:
    virtual void OpenInBrowser(const _bstr_t& address);

private:
    MessageResult OnMessage(const WindowMessage& message) override;
    void ShowBitmap(CPictureWindow& window, HBITMAP bitmap);
    void Arrange();

    IUIController& m_controller;
    std::unique_ptr<IApplicationView> m_view;
    CPictureWindow m_picture;
    CPictureWindow m_logo;
    _bstr_t m_homePage;
};
