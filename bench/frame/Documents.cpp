/*
 * Turns the XML documents of a DTM into plain structs and values for the frame. Each public reader
 * parses its text into an element tree, takes the parts it needs by namespace and name, and
 * returns copies, so that nothing refers to the tree once it is gone. Menus and printouts nest, so
 * their readers call themselves: menus stay a tree, while tables end up in one flat list. Optional
 * texts go through GetText or FindValue, which give empty text for what is not there.
 */
#include "bench/frame/Documents.h"

#include <algorithm>

#include "bench/positioner/Document.h"

namespace Bench
{
namespace
{
constexpr const char* Documentation = "x-schema:DTMDocumentationSchema.xml";
constexpr const char* Messages = "x-schema:FDTUserMessageSchema.xml";
constexpr const char* Functions = "x-schema:DTMFunctionsSchema.xml";
constexpr const char* FunctionCalls = "x-schema:DTMFunctionCallSchema.xml";
constexpr const char* AuditTrail = "x-schema:DTMAuditTrailSchema.xml";
constexpr const char* States = "x-schema:DTMStateSchema.xml";

// The DTM pads some numbers for a display of fixed width.
std::string Trim(const std::string& text)
{
    const size_t start = text.find_first_not_of(' ');
    // Blank or empty text has no start, and substr would throw for npos. For "  12 " the start is
    // 2 and the last digit stands at 3, so 3 + 1 - 2 = 2 characters remain. Only spaces go, not
    // tabs or line ends.
    return start == text.npos ? "" : text.substr(start, text.find_last_not_of(' ') + 1 - start);
}

std::string GetText(const Element& element, const Name& attribute)
{
    const std::string* const value = element.FindAttribute(attribute);
    return value ? Trim(*value) : "";
}

// Of the first element with this attribute, however deep it stands.
std::string FindValue(const Element& element, const Name& attribute)
{
    // An attribute that is present but blank ends the search below this element. To the caller one
    // level up it looks like nothing found, so that one goes on with its next child.
    if (element.FindAttribute(attribute)) return GetText(element, attribute);
    for (const Element& child : element.children)
        if (const std::string value = FindValue(child, attribute); !value.empty()) return value;
    return "";
}

Printout::Row ReadVariable(const Element& variable)
{
    Printout::Row row = {variable.GetAttribute({Fdt, "name"}), GetText(variable, {Fdt, "display"}), ""};
    // Must come before the loop, which appends the unit: a variable without a display text then
    // reads "-" and its unit.
    if (row.value.empty()) row.value = "-";
    for (const Element& child : variable.children)
    {
        if (child.name == Name{Fdt, "Unit"}) row.value += " " + FindValue(child, {"", "name"});
        if (child.name != Name{Fdt, "Ranges"}) continue;

        for (const Element& range : child.children)
        {
            // Several ranges are joined by commas, as in "0 to 10, 20 to 30".
            row.range += (row.range.empty() ? "" : ", ") +
                         FindValue(range.GetChild({Fdt, "LowerRange"}), {"", "number"}) + " to " +
                         FindValue(range.GetChild({Fdt, "UpperRange"}), {"", "number"});
        }
    }
    return row;
}

void ReadTables(const Element& list, std::vector<Printout::Table>& tables)
{
    Printout::Table table = {list.GetAttribute({Fdt, "name"}), {}};
    for (const Element& child : list.children)
        if (child.name == Name{Documentation, "DocumentVariable"}) table.rows.push_back(ReadVariable(child));
    // The table goes in before its nested lists are read, so a parent stands ahead of its children
    // in the flat result. The second loop keeps this order even where variables and nested lists
    // are mixed.
    tables.push_back(std::move(table));

    for (const Element& child : list.children)
        if (child.name == Name{Documentation, "DocumentVariables"}) ReadTables(child, tables);
}

std::vector<Function> ReadFunctions(const Element& list)
{
    std::vector<Function> functions;
    for (const Element& entry : list.children)
    {
        if (entry.name == Name{Functions, "Functions"})
        {
            // A submenu has no id or state of its own here: it gets 0, counts as available and
            // unchecked, and holds its entries one level down.
            functions.push_back({0, GetText(entry, {"", "label"}), true, false, ReadFunctions(entry)});
            continue;
        }
        const bool isStandard = entry.name == Name{Functions, "StandardFunction"};
        if (!isStandard && entry.name != Name{Functions, "Function"}) continue;

        const Element& status = entry.GetChild({Functions, "Status"});
        // A missing "hidden" reads as empty text and keeps the entry, whereas a missing "enabled"
        // below makes it unavailable.
        if (GetText(status, {"", "hidden"}) == "1") continue;
        functions.push_back({static_cast<long>(entry.GetNumber({"", "functionId"})),
                             GetText(entry, isStandard ? Name{Fdt, "name"} : Name{"", "label"}),
                             GetText(status, {"", "enabled"}) == "1",
                             GetText(status, {"", "checked"}) == "1",
                             {}});
    }
    return functions;
}
}  // namespace

Printout ReadDocumentation(const std::string& document)
{
    const Element root = ParseDocument(document);
    const Element& device = root.GetChild({Fdt, "VersionInformation"});
    Printout printout = {device.GetAttribute({"", "vendor"}) + " " + device.GetAttribute({"", "name"}) +
                             ", version " + device.GetAttribute({"", "version"}),
                         {}};
    ReadTables(root.GetChild({Documentation, "DocumentVariables"}), printout.tables);
    return printout;
}

UserMessage ReadUserMessage(const std::string& document)
{
    const Element root = ParseDocument(document);
    const Element& element = root.GetChild({Messages, "FDTUserMessage"});
    UserMessage message = {GetText(element, {"", "messageType"}),
                           GetText(element, {"", "messageButtons"}),
                           GetText(element, {"", "messageDefault"}),
                           GetText(element, {"", "title"}),
                           {}};
    // Each child is one line. The newline depends on the text so far, so empty lines at the start
    // vanish: "", "A", "", "B" becomes "A", an empty line and "B".
    for (const Element& line : element.children)
        message.text += (message.text.empty() ? "" : "\n") + line.GetAttribute({Fdt, "string"});
    return message;
}

std::vector<Function> ReadFunctions(const std::string& document)
{
    // The parsed tree is a temporary that lives to the end of this statement, long enough for the
    // other overload to copy from it.
    return ReadFunctions(ParseDocument(document).GetChild({Functions, "Functions"}));
}

long ReadFunctionId(const std::string& functionCall)
{
    const Element root = ParseDocument(functionCall);
    // The id has the namespace of the functions schema here, as WriteFunctionCall writes it, but
    // none in the menu that ReadFunctions takes.
    return root.GetChild({FunctionCalls, "FDTFunctionCall"}).GetNumber({Functions, "functionId"});
}

AuditEvent ReadAuditEvent(const std::string& document)
{
    const Element root = ParseDocument(document);
    const Element& event = root.GetChild({AuditTrail, "AuditTrailEvent"});
    const Name display = {Fdt, "display"};
    const std::string name = FindValue(event, {Fdt, "name"});
    // Without a variable's name there is no change to read, so the first display text found
    // anywhere in the event goes into the last field as what was done.
    if (name.empty()) return {"", "", FindValue(event, display)};

    const Element& change = event.GetChild({AuditTrail, "AuditTrailVariableEvent"});
    return {name, FindValue(change.GetChild({AuditTrail, "ChangedFrom"}), display),
            FindValue(change.GetChild({AuditTrail, "ChangedTo"}), display)};
}

std::string ReadStateTransition(const std::string& document)
{
    const Element root = ParseDocument(document);
    return FindValue(root.GetChild({States, "DtmStateTransition"}).GetChild({States, "CurrentState"}),
                     {Fdt, "dtmStateMachine"});
}
}  // namespace Bench
