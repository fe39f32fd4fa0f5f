#pragma once

#include "platform/window/Gdi.h"
#include "platform/window/Window.h"

// Two panes side by side, and between them a bar that the user drags. They keep their shares of the width.
class CSplitterWindow : public CWindow
{
public:
    static constexpr int BarWidth = 4;

    ~CSplitterWindow() override { Destroy(); }

    void Create(HWND parent);

    // The panes are its children, and stay their owners'. Null is an empty pane.
    void SetLeftPane(HWND window);
    void SetRightPane(HWND window);
    HWND GetRightPane() const { return m_right; }

    void HideLeftPane(bool hide);  // the right one then fills the window
    bool IsLeftPaneHidden() const { return m_isLeftHidden; }

    // Of the bar's left edge, in pixels or as a share of the width.
    int GetPosition() const;
    void SetPosition(int position);
    void SetShare(double share);

protected:
    MessageResult OnMessage(const WindowMessage& message) override;

private:
    struct Drag
    {
        int grip;            // from the bar's left edge to the mouse
        COwnedWindow ghost;  // moves in place of the bar
    };

    void Layout();
    int KeepInside(int position) const;
    bool IsOnBar(int x) const;
    RECT GetBarAt(int position) const;
    bool ShowDragCursor() const;
    void BeginDrag(int x);
    void EndDrag(int x);

    HWND m_left = nullptr;
    HWND m_right = nullptr;
    bool m_isLeftHidden = false;
    double m_share = 0.5;
    std::optional<Drag> m_drag;
};
