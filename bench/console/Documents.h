#pragma once

#include <string>

// What a DTM hands its frame to show, as text for a terminal. All texts are UTF-8; a document that is not
// what it should be throws std::runtime_error.
namespace Bench
{
std::string FormatDocumentation(const std::string& document);  // a table for each list of variables
std::string FormatUserMessage(const std::string& document);    // the title, then the lines

// Each line after the indent, and broken between words where it would get too long.
std::string Indent(const std::string& text, size_t indent);
}  // namespace Bench
