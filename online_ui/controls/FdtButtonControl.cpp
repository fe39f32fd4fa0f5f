/*
 * Runs push buttons that either carry their label or stand beside it. A click reaches the nested
 * button as a reflected notification, goes on to the control and leaves as an action event. The
 * labelled kind shows a text or a picture, and ShowPicture keeps the button's style, its image and
 * the owned icon in step.
 */
#include "online_ui/controls/FdtButtonControl.h"

void CFdtButtonBase::CreateButton(const RECT& bounds)
{
    AddWindow(
        m_button,
        {.className = WC_BUTTONW, .style = WS_VISIBLE | WS_CLIPCHILDREN | WS_TABSTOP, .bounds = bounds});
}

void CFdtButtonBase::AttachDialogItems(HWND label, HWND icon, HWND input, HWND unit)
{
    // The input window is withheld from the base class because m_button subclasses it, which is
    // how its clicks arrive in OnReflected.
    CFdtControlBase::AttachDialogItems(label, icon, nullptr, unit);
    m_button.Subclass(input);
}

void CFdtButtonBase::ApplyControlData(IXMLDOMNode* data)
{
    ReadTooltipAttribute(data, GetButtonWindow());
    ReadEnabledAttribute(data);
    ReadLabelAttribute(data);
}

void CFdtButtonBase::UpdateEditState()
{
    EnableControlWindow(GetButtonWindow(), IsWritable());
}

MessageResult CFdtButtonBase::CButton::OnReflected(const WindowMessage& message)
{
    if (message.id != WM_COMMAND || HIWORD(message.wParam) != BN_CLICKED) return {};

    m_control.OnClicked();
    return 0;
}

void CFdtButtonBase::OnClicked()
{
    CActionEventImpl event(m_actionId);
    event.SetText(GetTag());
    Fire(event);
}

void CFdtButtonControl::CreateWindows()
{
    CreateButton(MakeRect(0, 0, m_metrics.inputWidth, m_metrics.inputHeight));
}

void CFdtLabelButtonControl::CreateWindows()
{
    CreateLabel();
    CreateButton(m_metrics.GetInputBounds());
}

void CFdtLabelButtonControl::ApplyControlData(IXMLDOMNode* data)
{
    CFdtButtonBase::ApplyControlData(data);
    // Data without the attribute leaves the button as it is; an empty attribute clears the text
    // but keeps a picture.
    if (const std::optional<_bstr_t> text = ReadAttribute(data, L"buttonText")) SetButtonText(*text);
}

void CFdtLabelButtonControl::SetIcon(const _bstr_t& path)
{
    constexpr int Size = ControlMetrics::IconSize;
    // LoadImageW returns null for a file it cannot load, and the present picture or text then
    // stays.
    CIcon picture(static_cast<HICON>(LoadImageW(nullptr, path, IMAGE_ICON, Size, Size, LR_LOADFROMFILE)));
    if (picture) ShowPicture(std::move(picture));
}

void CFdtLabelButtonControl::SetButtonText(const _bstr_t& text)
{
    constexpr double WidthFactor = 1.3;
    constexpr int WidthStep = 75;

    // A button with BS_ICON and an image shows that instead of its text, so the picture has to go
    // first.
    if (m_picture && text.length()) ShowPicture(nullptr);

    RECT bounds = GetWindowBounds(GetButtonWindow());
    // The button grows in steps of 75 and does not shrink again for a shorter text. A text 180
    // wide needs 234, so a button of 180 becomes 255.
    const double neededWidth = WidthFactor * GetTextWidth(text);
    while (SizeOf(bounds).cx < neededWidth) bounds.right += WidthStep;
    SetWindowBounds(GetButtonWindow(), bounds);
    SetTextOfWindow(GetButtonWindow(), text);
}

void CFdtLabelButtonControl::ShowPicture(CIcon picture)
{
    const HWND button = GetButtonWindow();
    const LONG style = GetWindowLongW(button, GWL_STYLE);
    SetWindowLongW(button, GWL_STYLE, picture ? style | BS_ICON : style & ~BS_ICON);
    SendMessageW(button, BM_SETIMAGE, IMAGE_ICON, reinterpret_cast<LPARAM>(picture.get()));
    // The former icon is given up after the button has received the new one, so the button is not
    // left with the handle of a released icon.
    m_picture = std::move(picture);
}
