#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/com/Com.h"

// A person's eyes and hands on the windows of the calling thread. Each action goes through the message queue,
// and returns when that is empty. What is hidden or disabled takes no click: then they answer false.
namespace Bench
{
// Clicks and keys come so far apart, in milliseconds. With this as the double-click time, each counts by
// itself.
constexpr UINT Pace = 1;

// All windows below this one that can be seen, in the order of TAB; also those scrolled out of sight.
std::vector<HWND> GetShownWindows(HWND parent, const wchar_t* className = nullptr);
HWND FindShownWindow(HWND parent, const std::wstring& text, const wchar_t* className = nullptr);  // or null
std::wstring ReadText(HWND window);  // of a combo box its choice
bool IsOfClass(HWND window, const wchar_t* className);
bool TakesInput(HWND window);

bool Click(HWND window, std::optional<POINT> at = {});  // else in its middle
bool Choose(HWND comboBox, const std::wstring& entry);  // opens the list and clicks
std::vector<std::wstring> GetEntries(HWND comboBox);

// To the window with the focus.
void PressKey(UINT key, UINT heldKey = 0);  // PressKey(VK_TAB, VK_SHIFT)
void Type(const std::wstring& text);
bool Overwrite(HWND edit, const std::wstring& text);  // clicks, selects all and types; the focus stays

// The entries of a tree by their paths, "Setup/Limits", parents first.
std::vector<std::wstring> GetTreePaths(HWND tree);
std::wstring GetSelectedPath(HWND tree);
bool ClickTreeEntry(HWND tree, const std::wstring& path);

bool ClickToolButton(HWND toolbar, int command);
}  // namespace Bench
