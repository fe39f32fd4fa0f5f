#pragma once

#include "platform/window/Window.h"

// A check box or an option button. Its caption is a window beside it, which stays readable when the button is
// disabled.
class CCheckButton : public CWindow
{
public:
    static constexpr int Width = 25;
    static constexpr int Height = 16;
    static constexpr int Spacing = 10;  // between two of a group

    static ChildWindow DescribeButton(POINT place, DWORD style);
    static ChildWindow DescribeCaption(POINT place, int width, const wchar_t* text);  // the button's place

    bool IsChecked() const { return Send(BM_GETCHECK) == BST_CHECKED; }
    void SetChecked(bool checked);

protected:
    virtual void OnClicked() = 0;

    MessageResult OnReflected(const WindowMessage& message) override;
};
