/*
 * Writes a printout as rich text and shows it in a window of its own. FormatPage puts the device
 * first and then the tables, whose rows FormatRow lays out in three columns. The text pane fills
 * the window and follows its size.
 */
#include "bench/desktop/Page.h"

#include "bench/desktop/TextPane.h"

namespace Bench
{
namespace
{
constexpr SIZE PageSize = {820, 760};
constexpr int Offset = 60;                         // from the frame's window
constexpr int ColumnEnds[] = {5200, 8600, 11600};  // twips

std::string FormatRow(const Printout::Row& row)
{
    std::string text = "\\trowd\\trgaph80";
    // brdrcf4 takes the fourth colour of the table that AppendText puts before the text.
    for (int end : ColumnEnds) text += "\\clbrdrb\\brdrs\\brdrw10\\brdrcf4\\cellx" + std::to_string(end);
    text += "\\pard\\intbl ";
    for (const std::string* const cell : {&row.name, &row.value, &row.range})
        text += Escape(*cell) + "\\cell ";
    return text + "\\row ";
}

std::string FormatPage(const Printout& printout)
{
    std::string text = "{\\fs28 " + Escape(printout.device) + "\\par}";
    for (const Printout::Table& table : printout.tables)
    {
        if (!table.name.empty()) text += "\\pard\\par{\\b " + Escape(table.name) + "\\par}";
        // A table without rows keeps its name but gets no column headings.
        if (table.rows.empty()) continue;
        text += Grey + FormatRow({"Parameter", "Value", "Allowed"}) + "\\cf0 ";
        for (const Printout::Row& row : table.rows) text += FormatRow(row);
    }
    return text + "\\pard\\par";
}
}  // namespace

CPage::CPage(const Printout& printout)
    : CTopWindow(PageSize, L"Printed page"), m_text(CreateTextPane(GetHandle()))
{
    SetWindowPos(GetHandle(), nullptr, Offset, Offset, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    // The move above keeps the size, so the pane gets its first bounds through this message.
    Send(WM_SIZE);
    AppendText(m_text, FormatPage(printout));
    // AppendText leaves the caret at the end, but a page is read from its top.
    SendMessageW(m_text, EM_SETSEL, 0, 0);
    SendMessageW(m_text, EM_SCROLLCARET, 0, 0);
}

MessageResult CPage::OnMessage(const WindowMessage& message)
{
    if (message.id != WM_SIZE) return {};

    const SIZE size = GetClientSize(GetHandle());
    SetWindowBounds(m_text, MakeRect(0, 0, size.cx, size.cy));
    return 0;
}
}  // namespace Bench
