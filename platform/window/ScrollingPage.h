#pragma once

#include "platform/window/Dialog.h"

// A dialog whose children may need more room than it has. It shows scroll bars while they do, and moves the
// children by the bars and the mouse wheel. All numbers are pixels.
class CScrollingPage : public CDialog
{
public:
    void SetContentSize(SIZE size);  // it stays where it is, as far as the content reaches
    SIZE GetContentSize() const { return m_content; }

    void ScrollTo(POINT offset);  // as far as the content reaches
    POINT GetOffset() const { return m_offset; }

    // Along an axis on which the child is not wholly visible, its far edge comes to the page's far edge.
    void ScrollIntoView(HWND child);

protected:
    MessageResult OnMessage(const WindowMessage& message) override;

private:
    void FitScrollBars();
    void ScrollAlong(int bar, long position);
    void OnScrollBar(int bar, int request);
    MessageResult OnWheel(int bar, int turn);

    SIZE m_content = {};
    POINT m_offset = {};
};
