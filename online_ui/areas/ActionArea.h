#pragma once

#include "online_ui/areas/ActionLogo.h"
#include "online_ui/areas/FrameArea.h"
#include "online_ui/common/ActionArea.h"
#include "online_ui/common/AtlButtonBase.h"
#include "online_ui/common/ToolTip.h"
#include "platform/window/Dialog.h"

#include <vector>

class IUIController;

class CActionArea : public CFrameArea<CDialog>, public IActionArea
{
public:
    explicit CActionArea(IUIController& controller) : m_controller(controller) {}
    ~CActionArea() override { Destroy(); }

    void Create(HWND parent) override;

    bool AddButton(long id, const _bstr_t& text, ButtonGroup group, SIZE size = ButtonSize) override;
    bool RemoveButton(long id) override;
    void RemoveAllButtons() override;
    void EnableButton(long id, bool enable) override;
    void EnableAllButtons(bool enable) override;
    bool SetButtonText(const _bstr_t& text, long id) override;
    void SetButtonToolTip(const _bstr_t& text, long id) override;
    void ShowHelpButton(bool show) override;
    bool SetLogoImage(const _bstr_t& bitmapPath) override;
    void SetLogoText(const _bstr_t& text, const LOGFONTW& font, COLORREF colour) override;

    HWND GetButton(long id) const;  // or null

private:
    struct Button
    {
        long id;
        ButtonGroup group;
        std::unique_ptr<CAtlButtonBase> window;
    };

    MessageResult OnMessage(const WindowMessage& message) override;
    void OnClick(HWND window);
    void OnLogoChanged();
    long GetLogoHeight() const;
    void Arrange();

    IUIController& m_controller;
    std::vector<Button> m_buttons;
    CWindow m_helpIcon;
    CActionLogo m_logo;
    CToolTip m_toolTip;
};
