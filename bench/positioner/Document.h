#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/com/Com.h"

namespace Bench
{
// The namespaces of the documents.
constexpr const char* H1 = "x-schema:FdtFFH1CommunicationSchema.xml";
constexpr const char* FfTypes = "x-schema:FdtFFDataTypesSchema.xml";
constexpr const char* Fms = "x-schema:FdtFFFmsSchema.xml";
constexpr const char* Fdt = "x-schema:FDTDataTypesSchema.xml";

struct Name
{
    std::string space;
    std::string local;

    bool operator==(const Name&) const = default;
};

// An element of a request. It is read strictly, as a customer's parent would: what is not well-formed, or
// carries a prefix that nobody declared, throws std::runtime_error. All texts are UTF-8.
struct Element
{
    Name name;
    std::vector<std::pair<Name, std::string>> attributes;
    std::vector<Element> children;

    const Element& GetChild(const Name& child) const;              // throws when there is none
    const std::string& GetAttribute(const Name& attribute) const;  // throws when there is none
    unsigned GetNumber(const Name& attribute) const;
    const std::string* FindAttribute(const Name& attribute) const;
};

Element ParseDocument(const std::string& text);

// One element of an answer as text. Attributes are names and values in turn; names carry the prefixes fms,
// fdt and fftypes.
std::string Write(const std::string& name, const std::vector<std::string>& attributes,
                  const std::string& content = "");
std::string WriteDocument(const std::string& content);

// The same document with prefixes that nobody else uses. They change from element to element.
std::string UseOtherPrefixes(const std::string& document);

_bstr_t ToBstr(const std::string& text);
std::string FromBstr(BSTR text);
}  // namespace Bench
