#include "bench/console/Documents.h"

#include <algorithm>
#include <sstream>
#include <vector>

#include "bench/positioner/Document.h"

namespace Bench
{
namespace
{
constexpr const char* Documentation = "x-schema:DTMDocumentationSchema.xml";
constexpr const char* UserMessage = "x-schema:FDTUserMessageSchema.xml";
constexpr size_t LineWidth = 100;
constexpr size_t WidestValue = 24;  // a longer one pushes its range aside, not the ranges of all

struct Row
{
    std::string name;
    std::string value;  // with its unit
    std::string range;
};

size_t GetWidth(const std::string& text)
{
    return std::ranges::count_if(text, [](char octet) { return (octet & 0xC0) != 0x80; });
}

std::string Pad(const std::string& text, size_t width)
{
    return text + std::string(width - std::min(width, GetWidth(text)), ' ');
}

std::string TrimEnd(const std::string& text)
{
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

// The DTM pads some numbers for a display of fixed width.
std::string Trim(const std::string& text)
{
    return TrimEnd(text.substr(std::min(text.find_first_not_of(' '), text.size())));
}

// Of the first element with this attribute, however deep it stands.
std::string FindValue(const Element& element, const std::string& attribute)
{
    if (const std::string* const value = element.FindAttribute({"", attribute})) return Trim(*value);
    for (const Element& child : element.children)
        if (const std::string value = FindValue(child, attribute); !value.empty()) return value;
    return "";
}

Row ReadVariable(const Element& variable)
{
    Row row = {variable.GetAttribute({Fdt, "name"}), Trim(variable.GetAttribute({Fdt, "display"})), ""};
    if (row.value.empty()) row.value = "-";
    for (const Element& child : variable.children)
    {
        if (child.name == Name{Fdt, "Unit"}) row.value += " " + FindValue(child, "name");
        if (child.name != Name{Fdt, "Ranges"}) continue;

        for (const Element& range : child.children)
        {
            row.range += (row.range.empty() ? "" : ", ") +
                         FindValue(range.GetChild({Fdt, "LowerRange"}), "number") + " to " +
                         FindValue(range.GetChild({Fdt, "UpperRange"}), "number");
        }
    }
    return row;
}

std::string FormatTable(std::vector<Row> rows)
{
    if (rows.empty()) return "";

    rows.insert(rows.begin(), {"Parameter", "Value", "Allowed"});
    size_t nameWidth = 0;
    for (const Row& row : rows) nameWidth = std::max(nameWidth, GetWidth(row.name));
    rows.insert(rows.begin() + 1,
                {std::string(nameWidth, '-'), std::string(WidestValue, '-'), std::string(WidestValue, '-')});

    std::string table;
    for (const Row& row : rows)
        table +=
            TrimEnd("  " + Pad(row.name, nameWidth) + "  " + Pad(row.value, WidestValue) + "  " + row.range) +
            "\n";
    return table;
}

std::string FormatList(const Element& list)
{
    std::vector<Row> rows;
    std::string innerLists;
    for (const Element& child : list.children)
    {
        if (child.name == Name{Documentation, "DocumentVariable"}) rows.push_back(ReadVariable(child));
        if (child.name == Name{Documentation, "DocumentVariables"}) innerLists += FormatList(child);
    }
    const std::string& name = list.GetAttribute({Fdt, "name"});
    return (name.empty() ? "" : "\n" + name + "\n\n") + FormatTable(rows) + innerLists;
}
}  // namespace

std::string FormatDocumentation(const std::string& document)
{
    const Element root = ParseDocument(document);
    const Element& device = root.GetChild({Fdt, "VersionInformation"});
    return device.GetAttribute({"", "vendor"}) + " " + device.GetAttribute({"", "name"}) + ", version " +
           device.GetAttribute({"", "version"}) + "\n" +
           FormatList(root.GetChild({Documentation, "DocumentVariables"}));
}

std::string FormatUserMessage(const std::string& document)
{
    const Element root = ParseDocument(document);
    const Element& message = root.GetChild({UserMessage, "FDTUserMessage"});
    std::string text = message.GetAttribute({"", "title"});
    for (const Element& line : message.children) text += "\n" + line.GetAttribute({Fdt, "string"});
    return text;
}

std::string Indent(const std::string& text, size_t indent)
{
    std::string result;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);)
    {
        while (indent + line.size() > LineWidth)
        {
            const size_t blank = line.rfind(' ', LineWidth - indent);
            if (blank == line.npos) break;
            result += std::string(indent, ' ') + line.substr(0, blank) + "\n";
            line.erase(0, blank + 1);
        }
        result += TrimEnd(std::string(indent, ' ') + line) + "\n";
    }
    return result;
}
}  // namespace Bench
