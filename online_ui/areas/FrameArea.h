#pragma once

#include "online_ui/common/InternalUpdateUI.h"
#include "platform/window/Window.h"

// Whether the layout of the control gives an area its height. The window itself is not hidden.
class IWindowVisibility
{
public:
    virtual ~IWindowVisibility() = default;

    virtual void SetVisible(bool visible) = 0;
    virtual bool IsVisible() const = 0;
};

// One of the bands across the control, as its host sees it.
class IFrameArea : public IWindowVisibility, public IInternalUpdateUI
{
public:
    virtual void Create(HWND parent) = 0;  // again once the former window is gone
    virtual int GetHeight() const = 0;     // what it asks for
    virtual void MoveTo(const RECT& bounds) = 0;
};

// What the bands share. Window is CWindow or CDialog.
template <class Window>
class CFrameArea : public Window, public IFrameArea
{
public:
    void Create(HWND parent) override = 0;
    void SetVisible(bool visible) override { m_isVisible = visible; }
    bool IsVisible() const override { return m_isVisible; }
    int GetHeight() const override { return m_height; }
    void MoveTo(const RECT& bounds) override { SetWindowBounds(this->GetHandle(), bounds); }
    void UpdateUI(UINotificationId, const _bstr_t&) override {}

protected:
    void KeepHeight() { m_height = SizeOf(GetWindowBounds(this->GetHandle())).cy; }  // of the new window

    // For a common control that has sized and placed itself: from here on the host does that.
    void KeepOwnHeight()
    {
        KeepHeight();
        const HWND window = this->GetHandle();
        SetWindowLongW(window, GWL_STYLE,
                       GetWindowLongW(window, GWL_STYLE) | CCS_NORESIZE | CCS_NOPARENTALIGN);
    }

private:
    bool m_isVisible = true;
    int m_height = 0;
};
