#pragma once

#include <optional>
#include <vector>

#include "framework/foundation/NamespaceManager.h"

// Reads the values that a selection finds in a document, one after the other.
class CXMLNodeReader
{
public:
    void Load(const _bstr_t& xml, const wchar_t* selection, bool validate,
              const INamespaceManager& namespaces);
    bool MoveNext();
    _variant_t GetValue() const;

private:
    std::optional<std::vector<IXMLDOMNodePtr>> m_nodes;  // none before Load
    size_t m_next = 0;
    IXMLDOMNodePtr m_current;
};
