#pragma once

#include <string>

#include "platform/com/Com.h"

// A window for texts with colours and tables, which a person can scroll, select and copy. The texts are rich
// text (RTF) with these colours.
namespace Bench
{
constexpr char Red[] = "\\cf1 ";
constexpr char Green[] = "\\cf2 ";
constexpr char Grey[] = "\\cf3 ";

HWND CreateTextPane(HWND parent);
void AppendText(HWND pane, const std::string& richText);  // as paragraphs of their own
std::string Escape(const std::string& text);              // plain UTF-8 as rich text
}  // namespace Bench
