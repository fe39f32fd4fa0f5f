/*
 * Declares the toolbar area, which joins a window with the interface that the rest of the program
 * uses to fill it. The object exists before its window: the constructor only keeps the controller,
 * and Create makes the control.
 */
#pragma once

#include "online_ui/areas/FrameArea.h"
#include "online_ui/common/ToolbarArea.h"
#include "platform/window/Gdi.h"

#include <vector>

class IUIController;

class CToolbarArea : public CFrameArea<CWindow>, public IToolbarArea
{
public:
    explicit CToolbarArea(IUIController& controller) : m_controller(controller) {}
    // Destroys the window while the members are still alive, since its last messages may reach
    // OnMessage, and the control still refers to the image list.
    ~CToolbarArea() override { Destroy(); }

    void Create(HWND parent) override;

    void AddButtonFromIcon(long id, HICON icon, ToolbarButtonKind kind, const _bstr_t& toolTip) override;
    void AddButtonFromResource(long id, WORD bitmapId, ToolbarButtonKind kind,
                               const _bstr_t& toolTip) override;
    void AddButtonFromFile(long id, const _bstr_t& bitmapPath, ToolbarButtonKind kind,
                           const _bstr_t& toolTip) override;
    void AddSeparator() override;
    void RemoveButton(long id) override;
    void EnableButton(long id, bool enable) override;

private:
    struct Button
    {
        long id;
        _bstr_t toolTip;
    };

    MessageResult OnMessage(const WindowMessage& message) override;
    MessageResult OnReflected(const WindowMessage& message) override;
    bool GetToolTipText(long id, NMTTDISPINFOW& request);

    void AddBitmapButton(long id, const CBitmap& bitmap, ToolbarButtonKind kind, const _bstr_t& toolTip);
    void AddButton(long id, int image, ToolbarButtonKind kind, const _bstr_t& toolTip);

    // Only referred to, so it has to outlive the toolbar.
    IUIController& m_controller;
    // A toolbar does not free its image list; this member does.
    CImageList m_images;
    std::vector<Button> m_buttons;  // in the order of their images
    _bstr_t m_shownToolTip;         // the tooltip window points into it
};
