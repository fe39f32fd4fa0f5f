/*
 * Lays out the DTM's documents as plain text, after ReadDocumentation and ReadUserMessage have
 * taken them apart. Tables get padded columns under a heading, and Indent breaks long lines for
 * messages.
 */
#include "bench/console/Documents.h"

#include <algorithm>
#include <sstream>

#include "bench/frame/Documents.h"

namespace Bench
{
namespace
{
constexpr size_t LineWidth = 100;
constexpr size_t WidestValue = 24;  // a longer one pushes its range aside, not the ranges of all

// Counts characters by leaving out the continuation octets of UTF-8: "°C" has three octets but a
// width of 2.
size_t GetWidth(const std::string& text)
{
    return std::ranges::count_if(text, [](char octet) { return (octet & 0xC0) != 0x80; });
}

std::string Pad(const std::string& text, size_t width)
{
    // The minimum keeps the unsigned difference from wrapping when the text is wider than the
    // column; such a text gets no padding.
    return text + std::string(width - std::min(width, GetWidth(text)), ' ');
}

std::string TrimEnd(const std::string& text)
{
    // A text of blanks alone becomes empty, since npos + 1 is 0.
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

std::string FormatTable(std::vector<Printout::Row> rows)
{
    if (rows.empty()) return "";

    rows.insert(rows.begin(), {"Parameter", "Value", "Allowed"});
    size_t nameWidth = 0;
    for (const Printout::Row& row : rows) nameWidth = std::max(nameWidth, GetWidth(row.name));
    // Inserted after measuring, because the dashes take their number from the widest name, heading
    // included.
    rows.insert(rows.begin() + 1,
                {std::string(nameWidth, '-'), std::string(WidestValue, '-'), std::string(WidestValue, '-')});

    std::string table;
    for (const Printout::Row& row : rows)
        table +=
            TrimEnd("  " + Pad(row.name, nameWidth) + "  " + Pad(row.value, WidestValue) + "  " + row.range) +
            "\n";
    return table;
}
}  // namespace

std::string FormatDocumentation(const std::string& document)
{
    const Printout printout = ReadDocumentation(document);
    std::string text = printout.device + "\n";
    for (const Printout::Table& table : printout.tables)
        text += (table.name.empty() ? "" : "\n" + table.name + "\n\n") + FormatTable(table.rows);
    return text;
}

std::string FormatUserMessage(const std::string& document)
{
    const UserMessage message = ReadUserMessage(document);
    return message.title + "\n" + message.text;
}

std::string Indent(const std::string& text, size_t indent)
{
    std::string result;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);)
    {
        while (indent + line.size() > LineWidth)
        {
            // With an indent of 2 the search goes back from position 98, so a piece fills at most
            // 100 columns. The indent must not exceed LineWidth, as the difference is unsigned.
            const size_t blank = line.rfind(' ', LineWidth - indent);
            // A word that is too long by itself stays whole.
            if (blank == line.npos) break;
            result += std::string(indent, ' ') + line.substr(0, blank) + "\n";
            line.erase(0, blank + 1);
        }
        result += TrimEnd(std::string(indent, ' ') + line) + "\n";
    }
    return result;
}
}  // namespace Bench
