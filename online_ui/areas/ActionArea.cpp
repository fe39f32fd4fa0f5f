#include "online_ui/areas/ActionArea.h"

#include "online_ui/areas/Handlers.h"
#include "online_ui/common/IconCache.h"
#include "online_ui/common/Resources.h"
#include "online_ui/common/UIEvents.h"

#include <algorithm>

namespace
{
// Pixels.
constexpr long Gap = 10;          // at the edges, around the logo and between the buttons
constexpr long GapAfterLogo = 3;  // besides
constexpr long GapBetweenGroups = 20;

long GetWidth(const CWindow& window)
{
    return SizeOf(GetWindowBounds(window.GetHandle())).cx;
}

void PlaceOnLine(const CWindow& window, long left, long middle)
{
    const SIZE size = SizeOf(GetWindowBounds(window.GetHandle()));
    SetWindowBounds(window.GetHandle(), MakeRect(left, middle - size.cy / 2, size.cx, size.cy));
}
}  // namespace

void CActionArea::Create(HWND parent)
{
    RemoveAllButtons();
    CDialog::Create(IDD_ACTION_AREA, parent);
    KeepHeight();

    m_helpIcon.Create(GetHandle(), {.className = WC_STATICW, .style = WS_TABSTOP | SS_NOTIFY | SS_ICON});
    m_helpIcon.Send(STM_SETICON, reinterpret_cast<WPARAM>(GetCachedIcon(IconLargeHelp)));
    m_toolTip.Create(GetHandle());
}

bool CActionArea::AddButton(long id, const _bstr_t& text, ButtonGroup group, SIZE size)
{
    if (!GetHandle() || GetButton(id)) return false;

    auto window = std::make_unique<CAtlButtonBase>();
    window->CreateButton(GetHandle(), MakeRect(0, 0, size.cx, size.cy), text);
    SetWindowLongPtrW(window->GetHandle(), GWLP_ID, id);  // by this, tools find it in any language
    m_buttons.push_back({id, group, std::move(window)});
    Arrange();
    return true;
}

bool CActionArea::RemoveButton(long id)
{
    const auto button = std::ranges::find(m_buttons, id, &Button::id);
    if (button == m_buttons.end()) return false;

    m_toolTip.Remove(button->window->GetHandle());
    auto window = std::move(button->window);  // its end sends messages: the list is in order by then
    m_buttons.erase(button);
    window.reset();
    Arrange();
    return true;
}

void CActionArea::RemoveAllButtons()
{
    while (!m_buttons.empty()) RemoveButton(m_buttons.back().id);
}

HWND CActionArea::GetButton(long id) const
{
    const auto button = std::ranges::find(m_buttons, id, &Button::id);
    return button == m_buttons.end() ? nullptr : button->window->GetHandle();
}

void CActionArea::EnableButton(long id, bool enable)
{
    if (const HWND button = GetButton(id)) EnableWindow(button, enable);
}

void CActionArea::EnableAllButtons(bool enable)
{
    for (const Button& button : m_buttons) EnableWindow(button.window->GetHandle(), enable);
}

bool CActionArea::SetButtonText(const _bstr_t& text, long id)
{
    const HWND button = GetButton(id);
    SetTextOfWindow(button, text);
    return button;
}

void CActionArea::SetButtonToolTip(const _bstr_t& text, long id)
{
    m_toolTip.SetText(GetButton(id), text);
}

void CActionArea::ShowHelpButton(bool show)
{
    SetWindowShown(m_helpIcon.GetHandle(), show);
    Arrange();
}

bool CActionArea::SetLogoImage(const _bstr_t& bitmapPath)
{
    if (!m_logo.SetImage(bitmapPath, GetLogoHeight())) return false;

    OnLogoChanged();
    return true;
}

void CActionArea::SetLogoText(const _bstr_t& text, const LOGFONTW& font, COLORREF colour)
{
    m_logo.SetText(text, font, colour, GetLogoHeight());
    OnLogoChanged();
}

long CActionArea::GetLogoHeight() const
{
    return GetHeight() - 2 * Gap;
}

void CActionArea::OnLogoChanged()
{
    Arrange();
    if (GetHandle()) InvalidateRect(GetHandle(), nullptr, TRUE);
}

MessageResult CActionArea::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_SIZE:
        Arrange();
        return 0;
    case WM_PAINT:
        m_logo.Paint(CPaintDC(GetHandle()), {Gap, Gap});
        return 0;
    case WM_SETCURSOR:
        return ShowHandOver(m_helpIcon.GetHandle(), message);
    case WM_COMMAND:
        if (const HWND window = GetClickedWindow(message)) OnClick(window);
        return 0;
    case WM_HELP:
        return OnHelpRequest(m_controller, message);
    case WM_DESTROY:
        m_toolTip.Destroy();
        return {};
    default:
        return {};
    }
}

void CActionArea::OnClick(HWND window)
{
    if (window == m_helpIcon.GetHandle()) return ShowHelpOfActiveView(m_controller, 0);

    const auto button =
        std::ranges::find(m_buttons, window, [](const Button& b) { return b.window->GetHandle(); });
    if (button == m_buttons.end()) return;

    CActionEventImpl event(button->id);
    m_controller.FireEvent(event);
}

void CActionArea::Arrange()
{
    const SIZE client = GetClientSize(GetHandle());
    const long middle = client.cy / 2;

    long right = client.cx;
    const auto placeAtRight = [&](const CWindow& window)
    {
        right -= GetWidth(window) + Gap;
        PlaceOnLine(window, right, middle);
    };
    if (HasWindowStyle(m_helpIcon.GetHandle(), WS_VISIBLE)) placeAtRight(m_helpIcon);
    for (const Button& button : m_buttons)
        if (button.group == ButtonGroup::Right) placeAtRight(*button.window);

    long left = m_logo.GetWidth() ? Gap + m_logo.GetWidth() + GapAfterLogo : 0;
    for (const Button& button : m_buttons)
    {
        if (button.group != ButtonGroup::Left) continue;
        PlaceOnLine(*button.window, left + Gap, middle);
        left += Gap + GetWidth(*button.window);
        SetWindowShown(button.window->GetHandle(), left < right - GapBetweenGroups);
    }
}
