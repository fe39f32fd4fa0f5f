#pragma once

#include "platform/window/Window.h"

#include <set>

// The tooltips of the windows below an owner.
class CToolTip : private CWindow
{
public:
    ~CToolTip() override { Destroy(); }

    void Create(HWND owner);  // awake
    void Destroy();
    void SetAwake(bool awake);  // whether it sees the mouse
    using CWindow::GetHandle;

    // Without a window of its own, or for a tool that is none, they do nothing.
    void SetText(HWND tool, const _bstr_t& text);
    void Remove(HWND tool);

private:
    HWND m_owner = nullptr;
    HWND m_relayed = nullptr;  // the relay holds its address
    std::set<HWND> m_tools;    // those that have a text
};
