/*
 * Keeps one page visible beside a tab control. A click comes back as a reflected TCN_SELCHANGE,
 * SelectPage swaps the pages, and then the handler hears of it; the first page, which AddPage
 * selects by itself, is not reported. Create comes before AddPage, which inserts into the window.
 * m_current points to a page that m_pages owns.
 */
#include "online_ui/views/TabbedControl.h"

namespace
{
constexpr long PageMargin = 3;
constexpr long GapBesideTabs = 5;

CFont CreateMessageFont(long tenthsOfDegree)
{
    NONCLIENTMETRICSW metrics = {};
    metrics.cbSize = sizeof metrics;
    if (!SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0)) return nullptr;
    // GDI wants both angles equal in its default mode.
    metrics.lfMessageFont.lfEscapement = metrics.lfMessageFont.lfOrientation = tenthsOfDegree;
    return CFont(CreateFontIndirectW(&metrics.lfMessageFont));
}

void ShowPage(HWND page, bool show)
{
    // Disabled as well as hidden, so that a page out of sight takes no keyboard input.
    EnableWindow(page, show);
    SetWindowShown(page, show);
}
}  // namespace

void CTabbedControl::Create(HWND parent, DWORD side)
{
    CWindow::Create(parent,
                    {.className = WC_TABCONTROL, .style = WS_VISIBLE | WS_CLIPSIBLINGS | WS_TABSTOP | side});
    // Side tabs need turned text: 900 is 90 degrees and reads upwards on the left, 2700 reads
    // downwards on the right. TCS_VERTICAL is tested first because TCS_RIGHT alone means the
    // bottom.
    m_font = CreateMessageFont(!(side & TCS_VERTICAL) ? 0 : side & TCS_RIGHT ? 2700 : 900);
    Send(WM_SETFONT, reinterpret_cast<WPARAM>(m_font.get()));
}

void CTabbedControl::AddPage(const _bstr_t& label, std::unique_ptr<IApplicationView> page)
{
    TCITEMW tab = {};
    tab.mask = TCIF_TEXT;
    tab.pszText = label;
    // Inserting at the end keeps tab and page indexes equal, on which SelectPage depends.
    if (Send(TCM_INSERTITEMW, m_pages.size(), reinterpret_cast<LPARAM>(&tab)) < 0) _com_issue_error(E_FAIL);

    ShowPage(page->GetHwnd(), false);
    m_pages.push_back(std::move(page));
    if (!m_current) SelectPage(0);
}

MessageResult CTabbedControl::OnMessage(const WindowMessage& message)
{
    if (message.id != WM_WINDOWPOSCHANGED) return {};

    // The default goes first, so that the tab rows are laid out for the new size before they are
    // measured.
    const LRESULT result = CallDefault(message);
    PlaceCurrentPage();
    return result;
}

MessageResult CTabbedControl::OnReflected(const WindowMessage& message)
{
    if (message.id != WM_NOTIFY || reinterpret_cast<const NMHDR*>(message.lParam)->code != TCN_SELCHANGE)
        return {};

    IApplicationView* const previous = m_current;
    // No selection gives -1, which as size_t is beyond all pages and changes nothing.
    SelectPage(Send(TCM_GETCURSEL));
    // The change of focus may have closed the window; then there is nothing to report.
    if (GetHandle()) m_handler.OnTabChanged(m_current, previous);
    return 0;
}

void CTabbedControl::SelectPage(size_t index)
{
    if (index >= m_pages.size() || m_pages[index].get() == m_current) return;

    // Window handles are kept in locals, since SetFocus below may run code that closes the view.
    const HWND former = m_current ? m_current->GetHwnd() : nullptr;
    m_current = m_pages[index].get();
    const HWND page = m_current->GetHwnd();
    Send(TCM_SETCURSEL, index);
    PlaceCurrentPage();
    ShowPage(page, true);
    if (!former) return;

    // Focus moves after the new page is shown, as a hidden one offers no tab stop, and before the
    // former is disabled, which would strand it. Without a tab stop the tabs take it.
    if (GetFocus() == former || IsChild(former, GetFocus()))
    {
        const HWND first = GetNextDlgTabItem(page, nullptr, FALSE);
        SetFocus(IsChild(page, first) ? first : GetHandle());
    }
    ShowPage(former, false);
}

void CTabbedControl::PlaceCurrentPage()
{
    const SIZE size = GetClientSize(GetHandle());
    if (!m_current || size.cx <= 0 || size.cy <= 0) return;

    RECT tab = {};
    Send(TCM_GETITEMRECT, 0, reinterpret_cast<LPARAM>(&tab));
    const long rows = static_cast<long>(Send(TCM_GETROWCOUNT));
    const bool isVertical = HasWindowStyle(GetHandle(), TCS_VERTICAL);
    // Two rows of tabs 20 high give 45. In a client area of 400 by 300 the page then spans (3, 45)
    // to (397, 297), or with tabs at the bottom (3, 3) to (397, 255).
    const long band = (isVertical ? SizeOf(tab).cx : SizeOf(tab).cy) * rows + GapBesideTabs;

    RECT page = {PageMargin, PageMargin, size.cx - PageMargin, size.cy - PageMargin};
    if (!HasWindowStyle(GetHandle(), TCS_BOTTOM))  // the same bit as TCS_RIGHT
        (isVertical ? page.left : page.top) = band;
    else if (isVertical)
        page.right = size.cx - band;
    else
        page.bottom = size.cy - band;

    // Above the tab control, which would paint over it.
    SetWindowPos(m_current->GetHwnd(), HWND_TOP, page.left, page.top, SizeOf(page).cx, SizeOf(page).cy,
                 SWP_NOACTIVATE);
}
