/*
 * Finds windows, reads them and operates them with posted mouse and key messages. Click is the
 * base of the mouse actions: it refuses a window that takes no input, posts the button messages
 * and dispatches until they are handled. Keys go to whatever window has the focus, so a click
 * often has to come first, as in Overwrite. The tree functions share one walk that gives an item
 * handle and a path for each entry.
 */
#include "bench/screen/User.h"

#include "bench/frame/Wait.h"
#include "platform/window/Window.h"

#include <algorithm>

namespace Bench
{
namespace
{
POINT MiddleOf(const RECT& rectangle)
{
    return {(rectangle.left + rectangle.right) / 2, (rectangle.top + rectangle.bottom) / 2};
}

// Changes the key table of the calling thread, where GetKeyState looks; its high bit, 0x80, means
// that the key is down.
void SetKeyHeld(UINT key, bool held)
{
    BYTE keys[256];
    GetKeyboardState(keys);
    keys[key] = held ? 0x80 : 0;
    SetKeyboardState(keys);
}

void PostToFocus(UINT message, WPARAM key)
{
    // Both carry a repeat count of 1; the upper two bits of a key-up say that the key was down and
    // is now released.
    constexpr LPARAM Down = 1, Up = static_cast<LONG>(0xC0000001);
    // The focus is asked for anew with each message, since the one before may have moved it.
    if (const HWND focus = GetFocus()) PostMessageW(focus, message, key, message == WM_KEYUP ? Up : Down);
    DispatchMessages();
}

struct TreeEntry
{
    HTREEITEM item;
    std::wstring path;
};

// Goes depth first, so a parent stands before its children; a null parent stands for the root.
// With the prefix "Setup/" the label "Limits" becomes "Setup/Limits". Labels are cut at 255
// characters.
void CollectEntries(HWND tree, HTREEITEM parent, const std::wstring& prefix, std::vector<TreeEntry>& entries)
{
    for (HTREEITEM item = TreeView_GetChild(tree, parent); item; item = TreeView_GetNextSibling(tree, item))
    {
        wchar_t label[256] = {};
        TVITEMW question = {};
        question.mask = TVIF_TEXT;
        question.hItem = item;
        question.pszText = label;
        question.cchTextMax = std::size(label);
        SendMessageW(tree, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&question));

        entries.push_back({item, prefix + label});
        CollectEntries(tree, item, prefix + label + L"/", entries);
    }
}

std::vector<TreeEntry> GetTreeEntries(HWND tree)
{
    std::vector<TreeEntry> entries;
    CollectEntries(tree, nullptr, {}, entries);
    return entries;
}
}  // namespace

std::vector<HWND> GetShownWindows(HWND parent, const wchar_t* className)
{
    std::vector<HWND> windows;
    if (!parent) return windows;
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
    {
        // What lies below a hidden window is skipped with it. The style is the window's own, so
        // nothing is said about whether the given parent is shown.
        if (!HasWindowStyle(child, WS_VISIBLE)) continue;
        if (!className || IsOfClass(child, className)) windows.push_back(child);
        // Searched even when the child itself is of another class.
        const std::vector<HWND> below = GetShownWindows(child, className);
        windows.insert(windows.end(), below.begin(), below.end());
    }
    return windows;
}

HWND FindShownWindow(HWND parent, const std::wstring& text, const wchar_t* className)
{
    for (HWND window : GetShownWindows(parent, className))
        if (ReadText(window) == text) return window;
    return nullptr;
}

std::wstring ReadText(HWND window)
{
    return static_cast<const wchar_t*>(GetTextOfWindow(window));
}

bool IsOfClass(HWND window, const wchar_t* className)
{
    wchar_t name[64] = {};
    GetClassNameW(window, name, std::size(name));
    return lstrcmpiW(name, className) == 0;
}

bool TakesInput(HWND window)
{
    if (!IsWindowVisible(window)) return false;
    // GA_PARENT leads to parents but not to owners, and ends with null above the desktop.
    for (; window; window = GetAncestor(window, GA_PARENT))  // a message box has a disabled owner
        if (!IsWindowEnabled(window)) return false;
    return true;
}

bool Click(HWND window, std::optional<POINT> at)
{
    if (!TakesInput(window)) return false;

    RECT client;
    GetClientRect(window, &client);
    const POINT point = at.value_or(MiddleOf(client));
    Sleep(Pace);
    PostMessageW(window, WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(point.x, point.y));
    PostMessageW(window, WM_LBUTTONUP, 0, MAKELPARAM(point.x, point.y));  // some wait for it in a loop
    DispatchMessages();
    return true;
}

std::vector<std::wstring> GetEntries(HWND comboBox)
{
    std::vector<std::wstring> entries;
    for (LRESULT index = 0; index < SendMessageW(comboBox, CB_GETCOUNT, 0, 0); ++index)
    {
        // The length leaves out the closing null, which CB_GETLBTEXT writes over the string's own.
        std::wstring entry(SendMessageW(comboBox, CB_GETLBTEXTLEN, index, 0), L'\0');
        SendMessageW(comboBox, CB_GETLBTEXT, index, reinterpret_cast<LPARAM>(entry.data()));
        entries.push_back(entry);
    }
    return entries;
}

bool Choose(HWND comboBox, const std::wstring& entry)
{
    const std::vector<std::wstring> entries = GetEntries(comboBox);
    // Of equal entries the first is taken; the index equals the size when there is none.
    const size_t index = std::ranges::find(entries, entry) - entries.begin();
    COMBOBOXINFO box = {};
    box.cbSize = sizeof box;
    if (index == entries.size() || !GetComboBoxInfo(comboBox, &box)) return false;
    if (!Click(comboBox, MiddleOf(box.rcButton)) || !SendMessageW(comboBox, CB_GETDROPPEDSTATE, 0, 0))
        return false;

    RECT line = {};
    // Scrolled before the rectangle is asked for, because scrolling moves the line.
    SendMessageW(box.hwndList, LB_SETTOPINDEX, index, 0);
    SendMessageW(box.hwndList, LB_GETITEMRECT, index, reinterpret_cast<LPARAM>(&line));
    RECT list = {};
    GetClientRect(box.hwndList, &list);
    if (PtInRect(&list, MiddleOf(line))) return Click(box.hwndList, MiddleOf(line));

    // Setting the selection does not close the list; Enter does.
    SendMessageW(comboBox, CB_SETCURSEL, index, 0);  // below the edge of the screen the list has no height
    PressKey(VK_RETURN);
    return true;
}

void PressKey(UINT key, UINT heldKey)
{
    Sleep(Pace);
    // The held key is only marked in the key table and gets no message of its own. The mark must
    // outlast both messages, as their handlers may ask for it.
    if (heldKey) SetKeyHeld(heldKey, true);
    PostToFocus(WM_KEYDOWN, key);
    PostToFocus(WM_KEYUP, key);
    if (heldKey) SetKeyHeld(heldKey, false);
}

void Type(const std::wstring& text)
{
    for (wchar_t character : text)
    {
        PostToFocus(WM_KEYDOWN, VK_NONAME);  // a key that makes no character of its own
        // Posted as a finished character, so the keyboard layout plays no part.
        PostToFocus(WM_CHAR, character);
        PostToFocus(WM_KEYUP, VK_NONAME);
    }
}

bool Overwrite(HWND edit, const std::wstring& text)
{
    if (!Click(edit)) return false;

    // With all selected, the first character typed replaces the old text. An empty text has no
    // first character, so Delete has to clear the field.
    SendMessageW(edit, EM_SETSEL, 0, -1);
    if (text.empty()) PressKey(VK_DELETE);
    Type(text);
    return true;
}

std::vector<std::wstring> GetTreePaths(HWND tree)
{
    std::vector<std::wstring> paths;
    for (const TreeEntry& entry : GetTreeEntries(tree)) paths.push_back(entry.path);
    return paths;
}

std::wstring GetSelectedPath(HWND tree)
{
    for (const TreeEntry& entry : GetTreeEntries(tree))
        if (entry.item == TreeView_GetSelection(tree)) return entry.path;
    return {};
}

bool ClickTreeEntry(HWND tree, const std::wstring& path)
{
    for (const TreeEntry& entry : GetTreeEntries(tree))
    {
        if (entry.path != path) continue;

        RECT label;
        // Unfolds the parents and scrolls; an entry under a folded parent has no rectangle to ask
        // for.
        TreeView_EnsureVisible(tree, entry.item);
        // TVM_GETITEMRECT reads the item's handle from the start of the rectangle that it then
        // fills.
        memcpy(&label, &entry.item, sizeof entry.item);  // so the tree is told which
        SendMessageW(tree, TVM_GETITEMRECT, TRUE, reinterpret_cast<LPARAM>(&label));
        // The left end is used because the middle of a long label may lie beyond the tree's edge.
        return Click(tree, POINT{label.left + 2, MiddleOf(label).y});
    }
    return false;
}

bool ClickToolButton(HWND toolbar, int command)
{
    RECT button;
    // TB_GETRECT takes the command, whereas TB_GETITEMRECT would take the button's index.
    return SendMessageW(toolbar, TB_ISBUTTONENABLED, command, 0) > 0 &&
           SendMessageW(toolbar, TB_GETRECT, command, reinterpret_cast<LPARAM>(&button)) &&
           Click(toolbar, MiddleOf(button));
}
}  // namespace Bench
