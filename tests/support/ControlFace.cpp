#include "tests/support/ControlFace.h"

#include "platform/window/Window.h"

namespace
{
constexpr wchar_t DialogClass[] = L"#32770";

HWND FindFirst(HWND parent, const wchar_t* className)
{
    const std::vector<HWND> windows = Bench::GetShownWindows(parent, className);
    return windows.empty() ? nullptr : windows.front();
}

HWND FindInputBeside(HWND label)
{
    const RECT row = GetWindowBounds(label);
    HWND nearest = nullptr;
    for (HWND window : Bench::GetShownWindows(GetParent(label)))
    {
        const RECT bounds = GetWindowBounds(window);
        const long middle = (bounds.top + bounds.bottom) / 2;
        if (!Bench::IsOfClass(window, WC_EDITW) && !Bench::IsOfClass(window, WC_COMBOBOXW)) continue;
        if (GetParent(window) != GetParent(label) || bounds.left <= row.left) continue;
        if (middle < row.top || middle > row.bottom) continue;
        if (!nearest || bounds.left < GetWindowBounds(nearest).left) nearest = window;
    }
    return nearest;
}
}  // namespace

HWND CControlFace::GetHeader() const
{
    HWND topmost = nullptr;
    for (HWND dialog : Bench::GetShownWindows(GetRoot(), DialogClass))
        if (GetParent(dialog) == GetRoot() && GetWindowBounds(dialog).top == 0) topmost = dialog;
    return topmost;
}

HWND CControlFace::GetTree() const
{
    return FindFirst(GetRoot(), WC_TREEVIEWW);
}

HWND CControlFace::GetPage() const
{
    for (HWND dialog : Bench::GetShownWindows(GetRoot(), DialogClass))
        if (FindWindowExW(GetParent(dialog), nullptr, WC_TREEVIEWW, nullptr)) return dialog;
    return nullptr;
}

HWND CControlFace::GetButton(UIActionId id) const
{
    for (HWND dialog : Bench::GetShownWindows(GetRoot(), DialogClass))
        if (GetParent(dialog) == GetRoot() && dialog != GetHeader() && GetDlgItem(dialog, id))
            return GetDlgItem(dialog, id);
    return nullptr;
}

HWND CControlFace::FindInput(const std::wstring& label) const
{
    for (HWND parent : {GetPage(), GetHeader()})
        for (HWND text : Bench::GetShownWindows(parent, WC_STATICW))  // the page's title may be the same
            if (const HWND input = Bench::ReadText(text) == label ? FindInputBeside(text) : nullptr)
                return input;
    return nullptr;
}

std::vector<std::wstring> CControlFace::ReadPage() const
{
    std::vector<std::wstring> texts;
    for (HWND shown : Bench::GetShownWindows(GetPage()))
        if (std::wstring text = Bench::ReadText(shown); !text.empty()) texts.push_back(std::move(text));
    return texts;
}

std::vector<std::wstring> CControlFace::ReadStatus() const
{
    const HWND bar = FindFirst(GetRoot(), STATUSCLASSNAMEW);
    std::vector<std::wstring> texts;
    for (LRESULT pane = 0; pane < SendMessageW(bar, SB_GETPARTS, 0, 0); ++pane)
    {
        std::wstring text(LOWORD(SendMessageW(bar, SB_GETTEXTLENGTHW, pane, 0)), L'\0');
        SendMessageW(bar, SB_GETTEXTW, pane, reinterpret_cast<LPARAM>(text.data()));
        if (!text.empty()) texts.push_back(text);
    }
    return texts;
}

bool CControlFace::Tick(const std::wstring& caption)
{
    const std::vector<HWND> boxes = Bench::GetShownWindows(GetPage(), WC_BUTTONW);
    for (HWND text : Bench::GetShownWindows(GetPage(), WC_STATICW))
    {
        if (Bench::ReadText(text) != caption) continue;
        const RECT after = GetWindowBounds(text);
        for (HWND box : boxes)
            if (const RECT bounds = GetWindowBounds(box);
                bounds.right == after.left && bounds.top == after.top)
                if (Bench::Click(box)) return true;
    }
    return false;
}

bool CControlFace::Enter(const std::wstring& label, const std::wstring& text)
{
    const HWND input = FindInput(label);
    if (Bench::IsOfClass(input, WC_COMBOBOXW)) return Bench::Choose(input, text);
    return !HasWindowStyle(input, ES_READONLY) && Bench::Overwrite(input, text);
}

bool CControlFace::Press(UIActionId id)
{
    const HWND button = GetButton(id);
    return button ? Bench::Click(button)
                  : Bench::ClickToolButton(FindFirst(GetRoot(), TOOLBARCLASSNAMEW), id);
}

bool CControlFace::Press(const std::wstring& caption)
{
    return Bench::Click(Bench::FindShownWindow(GetPage(), caption, WC_BUTTONW));
}
