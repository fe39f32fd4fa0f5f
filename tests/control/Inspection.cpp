/*
 * Looks over the shown windows of a page and returns a line of text for each flaw, so an empty
 * list means that none was found. Texts are measured with the window's own font against the room
 * its class leaves for them. Overlaps and tab stops are judged among the direct children of the
 * page, and reaching an input is tried with real TAB keys unless the page is long.
 */
#include "tests/control/Inspection.h"

#include <algorithm>
#include <set>

#include "bench/screen/User.h"
#include "platform/window/Gdi.h"
#include "tests/support/Text.h"

using Bench::IsOfClass;

namespace
{
std::string Describe(HWND window, const std::wstring& text)
{
    const RECT bounds = GetWindowBounds(window);
    return "'" + Text(_bstr_t(text.c_str())) + "' at " + std::to_string(bounds.left) + "," +
           std::to_string(bounds.top);
}

std::string Describe(HWND window)
{
    return Describe(window, Bench::ReadText(window));
}

// A list yields each of its entries and not just the chosen one, since a choice that is cut off is
// a flaw even while another is selected.
std::vector<std::wstring> GetTexts(HWND window)
{
    if (IsOfClass(window, WC_COMBOBOXW)) return Bench::GetEntries(window);
    if (IsOfClass(window, WC_TREEVIEWW)) return Bench::GetTreePaths(window);
    return {Bench::ReadText(window)};
}

// A static text wraps if it is aligned left, centred or right and has neither an ellipsis nor
// vertical centring. Whatever else there is gets measured as one line.
UINT GetTextFormat(HWND window)
{
    const LONG style = GetWindowLongW(window, GWL_STYLE);
    const bool wraps = IsOfClass(window, WC_STATICW) && (style & SS_TYPEMASK) <= SS_RIGHT &&
                       !(style & (SS_ELLIPSISMASK | SS_CENTERIMAGE));
    if (!wraps) return DT_SINGLELINE;
    return style & SS_EDITCONTROL ? DT_WORDBREAK | DT_EDITCONTROL : DT_WORDBREAK;
}

// Nothing for a window that shows no text of its own.
std::optional<SIZE> GetRoomForText(HWND window)
{
    constexpr int ButtonMargins = 8;

    SIZE room = GetClientSize(window);
    if (IsOfClass(window, WC_STATICW)) return room;
    if (IsOfClass(window, WC_BUTTONW)) return SIZE{room.cx - ButtonMargins, room.cy};
    if (IsOfClass(window, WC_EDITW))
    {
        RECT text = {};
        // The formatting rectangle gives the width, without borders and margins. The height is
        // that of the whole client area.
        SendMessageW(window, EM_GETRECT, 0, reinterpret_cast<LPARAM>(&text));
        return SIZE{SizeOf(text).cx, room.cy};
    }
    COMBOBOXINFO box = {};
    // GetComboBoxInfo fails unless the size is filled in first. The item rectangle it returns
    // leaves out the arrow button.
    box.cbSize = sizeof box;
    if (IsOfClass(window, WC_COMBOBOXW) && GetComboBoxInfo(window, &box)) return SizeOf(box.rcItem);
    return {};
}

// DT_CALCRECT draws nothing but stretches the rectangle to what the text needs: downwards when it
// wraps, to the right when a line or a single word is too wide. Because of DT_NOPREFIX an
// ampersand takes up room like any other character.
bool Fits(HDC context, const std::wstring& text, UINT format, SIZE room)
{
    RECT needed = MakeRect(0, 0, room.cx, 0);
    DrawTextW(context, text.c_str(), -1, &needed, format | DT_CALCRECT | DT_NOPREFIX);
    return needed.right <= room.cx && needed.bottom <= room.cy;
}

std::vector<HWND> GetChildren(HWND page)
{
    std::vector<HWND> children = Bench::GetShownWindows(page);
    // Drops windows inside other controls, which would otherwise overlap the control they belong
    // to.
    std::erase_if(children, [&](HWND window) { return GetParent(window) != page; });
    return children;
}

bool IsOption(HWND window)
{
    return SendMessageW(window, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON;
}

// Among options the arrow keys lead on from the marked one.
bool NeedsTabStop(HWND window)
{
    if (!Bench::TakesInput(window)) return false;
    if (IsOfClass(window, WC_EDITW)) return !HasWindowStyle(window, ES_READONLY);
    if (IsOfClass(window, WC_BUTTONW)) return !IsOption(window) || SendMessageW(window, BM_GETCHECK, 0, 0);
    return IsOfClass(window, WC_COMBOBOXW);
}

// From top to bottom the window must be wholly visible, while sideways a part of it is enough.
bool IsInSight(HWND window)
{
    const RECT bounds = GetWindowBounds(window);
    const SIZE visible = GetClientSize(GetParent(window));
    return bounds.top >= 0 && bounds.bottom <= visible.cy && bounds.right > 0 && bounds.left < visible.cx;
}

// The windows that had the focus and could then be seen.
std::set<HWND> PressTabOnceRound(HWND page)
{
    std::set<HWND> passed, seen;
    SetFocus(page);
    // Ends when the focus comes to a window for the second time, so a ring that does not lead back
    // to its start ends too.
    for (Bench::PressKey(VK_TAB); passed.insert(GetFocus()).second; Bench::PressKey(VK_TAB))
        if (IsInSight(GetFocus())) seen.insert(GetFocus());
    return seen;
}

// Without the keys, which would scroll hundreds of windows each.
std::set<HWND> AskForTabStops(HWND page)
{
    std::set<HWND> stops;
    // A null result goes into the set like a window and ends the loop when it comes again.
    HWND stop = GetNextDlgTabItem(page, nullptr, FALSE);
    while (stops.insert(stop).second) stop = GetNextDlgTabItem(page, stop, FALSE);
    return stops;
}
}  // namespace

Flaws FindBadTexts(HWND parent)
{
    const CMemoryDC context(CreateCompatibleDC(nullptr));
    Flaws flaws;
    for (HWND window : Bench::GetShownWindows(parent))
    {
        // Widths depend on the font, so it is selected anew for each window before its texts are
        // measured.
        const CSelection font(context.get(), reinterpret_cast<HFONT>(SendMessageW(window, WM_GETFONT, 0, 0)));
        const std::optional<SIZE> room = GetRoomForText(window);
        const UINT format = GetTextFormat(window);
        for (const std::wstring& text : GetTexts(window))
        {
            if (text.find(L"##") != text.npos || text.find(L'{') != text.npos)
                flaws.push_back(Describe(window, text) + " lacks its words");
            // Where the room is unknown, as for a tree, only the words are checked.
            if (room && !text.empty() && !Fits(context.get(), text, format, *room))
                flaws.push_back(Describe(window, text) + " is cut off");
        }
    }
    return flaws;
}

Flaws FindOverlaps(HWND page)
{
    const std::vector<HWND> windows = GetChildren(page);
    std::vector<RECT> bounds;
    for (HWND window : windows) bounds.push_back(GetWindowBounds(window));

    Flaws flaws;
    for (size_t i = 0; i < windows.size(); ++i)
    {
        // Looks at earlier windows only, so a pair is reported once and no window is compared with
        // itself. Windows that merely touch share no area and pass.
        for (size_t k = 0; k < i; ++k)
            if (RECT common; IntersectRect(&common, &bounds[i], &bounds[k]))
                flaws.push_back(Describe(windows[i]) + " overlaps " + Describe(windows[k]));
    }
    return flaws;
}

Flaws FindUnreachedInputs(HWND page)
{
    constexpr size_t LongPage = 200;  // windows

    const std::vector<HWND> windows = GetChildren(page);
    // At 200 windows the keys are still pressed; from 201 on the dialog manager is asked, which
    // tells nothing about whether the stop can be seen.
    const std::set<HWND> reached = windows.size() > LongPage ? AskForTabStops(page) : PressTabOnceRound(page);

    Flaws flaws;
    for (HWND window : windows)
        if (NeedsTabStop(window) && !reached.contains(window))
            flaws.push_back("TAB does not reach " + Describe(window));
    return flaws;
}
