#include "online_ui/areas/IdentificationArea.h"

#include "framework/foundation/StringUtilities.h"
#include "online_ui/areas/Handlers.h"
#include "online_ui/common/Resources.h"
#include "online_ui/common/UIController.h"

#include <shellapi.h>

namespace
{
constexpr long Margin = 3;  // pixels around a picture

// Empty for what is no web address: the shell would run a program as readily as it opens a page.
_bstr_t ToWebAddress(const _bstr_t& text)
{
    const _bstr_t lower = CStringUtilities::ToLower(text);
    const std::wstring_view address = ToView(lower);
    if (address.starts_with(L"http://") || address.starts_with(L"https://")) return text;
    return address.starts_with(L"www.") ? L"http://" + text : _bstr_t();  // a file may have such a name, too
}
}  // namespace

void CIdentificationArea::Create(HWND parent)
{
    CDialog::Create(IDD_IDENTIFICATION_AREA, parent);
    KeepHeight();
    for (CPictureWindow* const window : {&m_picture, &m_logo})
        window->Create(GetHandle(), {.className = WC_STATICW, .style = WS_VISIBLE | SS_NOTIFY | SS_BITMAP});
    Arrange();
}

void CIdentificationArea::UpdateUI(UINotificationId id, const _bstr_t& text)
{
    if (m_view) m_view->UpdateUI(id, text);
}

void CIdentificationArea::SetView(std::unique_ptr<IApplicationView> view)
{
    m_view = std::move(view);
    if (m_view) m_view->Activate();
    ShowView(true);
}

void CIdentificationArea::ShowView(bool show)
{
    Arrange();
    if (m_view) SetWindowShown(m_view->GetHwnd(), show);
}

void CIdentificationArea::SetLogoFile(const _bstr_t& path)
{
    ShowBitmap(m_logo, LoadBitmapFile(path).get());
}

void CIdentificationArea::SetLogoResource(WORD id)
{
    ShowBitmap(m_logo, LoadBitmapResource(id).get());
}

void CIdentificationArea::SetLogoBitmap(HBITMAP bitmap)
{
    if (bitmap) ShowBitmap(m_logo, bitmap);
}

void CIdentificationArea::SetPictureFile(const _bstr_t& path)
{
    ShowBitmap(m_picture, LoadBitmapFile(path).get());
}

void CIdentificationArea::SetPictureResource(WORD id)
{
    ShowBitmap(m_picture, LoadBitmapResource(id).get());
}

void CIdentificationArea::SetPictureBitmap(HBITMAP bitmap)
{
    if (bitmap) ShowBitmap(m_picture, bitmap);
}

void CIdentificationArea::ShowBitmap(CPictureWindow& window, HBITMAP bitmap)
{
    window.Show(bitmap, GetHeight() - 2 * Margin);
    Arrange();
}

void CIdentificationArea::SetHomePage(const _bstr_t& address)
{
    m_homePage = ToWebAddress(address);
}

void CIdentificationArea::OpenInBrowser(const _bstr_t& address)
{
    ShellExecuteW(nullptr, L"open", address, nullptr, nullptr, SW_SHOWNORMAL);
}

MessageResult CIdentificationArea::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_SIZE:
        Arrange();
        return 0;
    case WM_ERASEBKGND:
        return EraseBackground(message, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
    case WM_SETCURSOR:
        if (!m_homePage.length()) return {};
        return ShowHandOver(m_logo.GetHandle(), message);
    case WM_COMMAND:
        if (GetClickedWindow(message) != m_logo.GetHandle()) return {};
        if (m_homePage.length() && m_controller.IsPrivateDialogEnabled()) OpenInBrowser(m_homePage);
        return 0;
    default:
        return {};
    }
}

void CIdentificationArea::Arrange()
{
    const SIZE client = GetClientSize(GetHandle());
    const HWND view = m_view ? m_view->GetHwnd() : nullptr;
    const long viewWidth = SizeOf(GetWindowBounds(view)).cx;
    SetWindowBounds(view, MakeRect(0, 0, viewWidth, client.cy));

    const SIZE logo = SizeOf(GetWindowBounds(m_logo.GetHandle()));
    SetWindowShown(m_logo.GetHandle(), client.cx - viewWidth > logo.cx);
    SetWindowBounds(m_logo.GetHandle(), MakeRect(client.cx - logo.cx - Margin, Margin, logo.cx, logo.cy));
}
