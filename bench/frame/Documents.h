#pragma once

#include <string>
#include <vector>

#include "platform/com/Com.h"

// What a DTM hands its frame to show, taken out of its documents. All texts are UTF-8. A document that is not
// what it should be throws std::runtime_error.
namespace Bench
{
struct Printout
{
    struct Row
    {
        std::string name;
        std::string value;  // with its unit
        std::string range;
    };
    struct Table
    {
        std::string name;  // may be empty, as may be the rows
        std::vector<Row> rows;
    };

    std::string device;  // its maker, name and version
    std::vector<Table> tables;
};
Printout ReadDocumentation(const std::string& document);

struct UserMessage
{
    std::string type;           // "messageQuestion"
    std::string buttons;        // "buttonsYesNo"
    std::string defaultButton;  // "buttonYes"
    std::string title;
    std::string text;  // of several lines
};
UserMessage ReadUserMessage(const std::string& document);

// An entry of the DTM's menu.
struct Function
{
    long id;  // of a submenu 0
    std::string label;
    bool isAvailable;
    bool isChecked;
    std::vector<Function> functions;  // of a submenu
};
std::vector<Function> ReadFunctions(const std::string& document);
long ReadFunctionId(const std::string& functionCall);

struct AuditEvent
{
    std::string name;  // of the variable; empty for something else that was done
    std::string from;
    std::string to;  // or what was done
};
AuditEvent ReadAuditEvent(const std::string& document);

std::string ReadStateTransition(const std::string& document);  // the new state's name, "online"
}  // namespace Bench
