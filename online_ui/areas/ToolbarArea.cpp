/*
 * Runs a Windows toolbar whose buttons carry small pictures and tooltips. The ways of adding a
 * button meet in AddButton, which takes the index of a picture already in the image list.
 * m_buttons runs parallel to that list: an entry's position is its picture's index, and
 * RemoveButton restores this after a removal. Clicks arrive as reflected WM_COMMAND messages and
 * leave as events to the controller, while tooltip texts are looked up when the tooltip window
 * asks. Create has to come first, since without a window no button is added.
 */
#include "online_ui/areas/ToolbarArea.h"

#include "framework/foundation/StringUtilities.h"
#include "online_ui/areas/Handlers.h"
#include "online_ui/common/Bitmaps.h"
#include "online_ui/common/TextResource.h"
#include "online_ui/common/UIController.h"
#include "online_ui/common/UIEvents.h"

#include <algorithm>

namespace
{
constexpr SIZE ImageSize = {16, 16};
constexpr COLORREF TransparentColour = RGB(0, 0, 0);
constexpr size_t LongestToolTip = 255;

TBBUTTON DescribeButton(long id, int image, ToolbarButtonKind kind)
{
    using enum ToolbarButtonKind;
    TBBUTTON button = {};
    button.idCommand = id;
    button.iBitmap = image;
    button.iString = -1;  // no label
    // With BTNS_CHECK the toolbar itself flips the checked state at a click; OnReflected relies on
    // that and only reads the state.
    button.fsStyle = kind == TogglePressed || kind == ToggleReleased ? BTNS_CHECK : BTNS_BUTTON;
    if (kind != PushDisabled) button.fsState |= TBSTATE_ENABLED;
    if (kind == TogglePressed) button.fsState |= TBSTATE_CHECKED;
    return button;
}

_bstr_t Shorten(const _bstr_t& toolTip)
{
    // A text of 300 characters becomes its first 255 and three dots; one of exactly 255 stays
    // whole.
    return toolTip.length() > LongestToolTip ? CStringUtilities::Mid(toolTip, 0, LongestToolTip) + L"..."
                                             : toolTip;
}
}  // namespace

void CToolbarArea::Create(HWND parent)
{
    CWindow::Create(parent, {.className = TOOLBARCLASSNAMEW,
                             .style = WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | TBSTYLE_TOOLTIPS,
                             .extendedStyle = WS_EX_CONTROLPARENT});
    // A second Create starts with an empty image list, so entries left from the first would point
    // at the wrong pictures.
    m_buttons.clear();
    m_images.reset(ImageList_Create(ImageSize.cx, ImageSize.cy, ILC_COLOR32 | ILC_MASK, 4, 4));
    // The toolbar must know the size of the structure before the first button is added.
    Send(TB_BUTTONSTRUCTSIZE, sizeof(TBBUTTON));
    Send(TB_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(m_images.get()));
    Send(TB_AUTOSIZE);
    KeepOwnHeight();

    // Without an owner, as a CToolTip: the control may be docked into another window of the frame.
    const auto toolTip = reinterpret_cast<HWND>(Send(TB_GETTOOLTIPS));
    SetWindowLongPtrW(toolTip, GWLP_HWNDPARENT, 0);
    AddWindowStyle(toolTip, TTS_ALWAYSTIP);
}

void CToolbarArea::AddButtonFromIcon(long id, HICON icon, ToolbarButtonKind kind, const _bstr_t& toolTip)
{
    // The image list copies the picture, so the icon stays the caller's.
    if (GetHandle() && icon) AddButton(id, ImageList_AddIcon(m_images.get(), icon), kind, toolTip);
}

void CToolbarArea::AddButtonFromResource(long id, WORD bitmapId, ToolbarButtonKind kind,
                                         const _bstr_t& toolTip)
{
    AddBitmapButton(id, LoadBitmapResource(bitmapId, ImageSize), kind, toolTip);
}

void CToolbarArea::AddButtonFromFile(long id, const _bstr_t& bitmapPath, ToolbarButtonKind kind,
                                     const _bstr_t& toolTip)
{
    AddBitmapButton(id, LoadBitmapFile(bitmapPath, ImageSize), kind, toolTip);
}

void CToolbarArea::AddBitmapButton(long id, const CBitmap& bitmap, ToolbarButtonKind kind,
                                   const _bstr_t& toolTip)
{
    // Black pixels become transparent. The list copies the bitmap, so the caller's temporary may
    // go right after.
    if (GetHandle() && bitmap)
        AddButton(id, ImageList_AddMasked(m_images.get(), bitmap.get(), TransparentColour), kind, toolTip);
}

void CToolbarArea::AddButton(long id, int image, ToolbarButtonKind kind, const _bstr_t& toolTip)
{
    // The image list answers -1 on failure. An entry without a picture would shift the index of
    // each later one.
    if (image < 0) return;

    m_buttons.push_back({id, Shorten(toolTip)});
    const TBBUTTON button = DescribeButton(id, image, kind);
    Send(TB_ADDBUTTONSW, 1, reinterpret_cast<LPARAM>(&button));
}

void CToolbarArea::AddSeparator()
{
    // A separator has no picture and gets no entry in m_buttons, so positions in the toolbar and
    // in m_buttons can differ.
    TBBUTTON separator = {};
    separator.fsStyle = BTNS_SEP;
    Send(TB_ADDBUTTONSW, 1, reinterpret_cast<LPARAM>(&separator));
}

void CToolbarArea::RemoveButton(long id)
{
    const auto button = std::ranges::find(m_buttons, id, &Button::id);
    if (button == m_buttons.end()) return;

    // The toolbar's own index counts separators too, so it is asked for; the picture's index is
    // the position in m_buttons and must be taken before the entry is erased.
    Send(TB_DELETEBUTTON, Send(TB_COMMANDTOINDEX, id));
    ImageList_Remove(m_images.get(), button - m_buttons.begin());
    m_buttons.erase(button);
    // Removing a picture moves the later ones down by one. With pictures 0 to 3, removing 1 turns
    // 2 and 3 into 1 and 2, and the buttons have to be told.
    for (size_t image = 0; image < m_buttons.size(); ++image)
        Send(TB_CHANGEBITMAP, m_buttons[image].id, image);
}

void CToolbarArea::EnableButton(long id, bool enable)
{
    Send(TB_ENABLEBUTTON, id, enable);
}

bool CToolbarArea::GetToolTipText(long id, NMTTDISPINFOW& request)
{
    const auto button = std::ranges::find(m_buttons, id, &Button::id);
    if (button == m_buttons.end()) return false;

    // A disabled button explains that it is disabled instead of showing its own text.
    m_shownToolTip = Send(TB_ISBUTTONENABLED, id)
                         ? button->toolTip
                         : m_controller.GetTextResource().GetTextById(UITextButtonDisabled);
    request.lpszText = m_shownToolTip.length() ? static_cast<wchar_t*>(m_shownToolTip) : nullptr;
    // Null marks lpszText as a text, not as a string resource of a module.
    request.hinst = nullptr;
    return true;
}

MessageResult CToolbarArea::OnMessage(const WindowMessage& message)
{
    if (message.id == WM_ERASEBKGND)  // a themed toolbar leaves this to its parent, which paints nothing
        return EraseBackground(message, GetSysColorBrush(COLOR_BTNFACE));

    auto* const request = reinterpret_cast<NMTTDISPINFOW*>(message.lParam);
    // The message id is tested first, because lParam points to a notification only with WM_NOTIFY.
    if (message.id == WM_NOTIFY && request->hdr.code == TTN_GETDISPINFOW)
        return GetToolTipText(request->hdr.idFrom, *request);
    return {};
}

MessageResult CToolbarArea::OnReflected(const WindowMessage& message)
{
    if (message.id != WM_COMMAND || HIWORD(message.wParam) != BN_CLICKED) return {};

    // The message carries 16 bits of the id, so an id has to lie within 0 to 65535 to reach the
    // event unchanged.
    const long id = LOWORD(message.wParam);
    TBBUTTON button = {};
    Send(TB_GETBUTTON, Send(TB_COMMANDTOINDEX, id), reinterpret_cast<LPARAM>(&button));

    CActionEventImpl event(id);
    // The toggle has already flipped: a click on a released one reports ButtonPressed. A plain
    // push button sets no state.
    if (button.fsStyle & BTNS_CHECK)
        event.SetState(button.fsState & TBSTATE_CHECKED ? ButtonPressed : ButtonReleased);
    m_controller.FireEvent(event);
    return 0;
}
