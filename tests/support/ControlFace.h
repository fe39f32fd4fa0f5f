#pragma once

#include <string>
#include <vector>

#include "bench/screen/User.h"
#include "online_ui/common/ControlIds.h"

// What an engineer sees of a control, and works it with. The actions only begin their work.
class CControlFace
{
public:
    explicit CControlFace(HWND root = nullptr) : m_root(root) {}

    // The parts. The page is null while none is shown.
    HWND GetRoot() const { return m_root; }
    HWND GetHeader() const;
    HWND GetTree() const;
    HWND GetPage() const;
    HWND GetButton(UIActionId id) const;              // of the action area
    HWND FindInput(const std::wstring& label) const;  // the field or box beside that label, on page or header
    std::vector<std::wstring> ReadPage() const;       // all its texts
    std::vector<std::wstring> ReadStatus() const;     // those of the status bar

    bool ShowPage(const std::wstring& path) { return Bench::ClickTreeEntry(GetTree(), path); }
    std::wstring GetPath() const { return Bench::GetSelectedPath(GetTree()); }
    bool Enter(const std::wstring& label, const std::wstring& text);  // types or chooses
    bool Tick(const std::wstring& caption);                           // the check box or option before it
    std::wstring Read(const std::wstring& label) const { return Bench::ReadText(FindInput(label)); }
    bool Press(UIActionId id);                // in the action area, else in the toolbar
    bool Press(const std::wstring& caption);  // on the page
    bool Offers(UIActionId id) const { return Bench::TakesInput(GetButton(id)); }

protected:
    HWND m_root;
};
