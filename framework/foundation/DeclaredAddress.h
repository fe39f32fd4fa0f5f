#pragma once

#include <string_view>

// Whether a parser could open any file or address for this document: it has a document type, or declares a
// namespace that is more than a schema's name. Values, texts and comments may quote such declarations.
bool DeclaresAddress(std::wstring_view document);
