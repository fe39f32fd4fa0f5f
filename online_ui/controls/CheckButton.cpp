/*
 * Describes the button and caption windows of a check box or option button, and turns the button's
 * click notification into a call of OnClicked.
 */
#include "online_ui/controls/CheckButton.h"

ChildWindow CCheckButton::DescribeButton(POINT place, DWORD style)
{
    return {.className = WC_BUTTONW,
            .style = WS_VISIBLE | WS_CLIPCHILDREN | style,
            .bounds = MakeRect(place.x, place.y, Width, Height)};
}

ChildWindow CCheckButton::DescribeCaption(POINT place, int width, const wchar_t* text)
{
    constexpr int CaptionHeight = 24;
    // The caption starts where the button ends: a button at x 100 has its caption at 125.
    // SS_NOTIFY lets the static window receive the mouse, and SS_NOPREFIX shows an ampersand as it
    // is.
    return {.className = WC_STATICW,
            .style = WS_VISIBLE | WS_CLIPCHILDREN | WS_GROUP | SS_NOTIFY | SS_NOPREFIX,
            .bounds = MakeRect(place.x + Width, place.y, width, CaptionHeight),
            .text = text};
}

void CCheckButton::SetChecked(bool checked)
{
    if (IsChecked() != checked) Send(BM_SETCHECK, checked ? BST_CHECKED : BST_UNCHECKED);
}

MessageResult CCheckButton::OnReflected(const WindowMessage& message)
{
    if (message.id != WM_COMMAND || HIWORD(message.wParam) != BN_CLICKED) return {};

    OnClicked();
    return 0;
}
