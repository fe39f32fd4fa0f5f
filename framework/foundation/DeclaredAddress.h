#pragma once

#include <string_view>

#include "platform/com/Com.h"

// Whether a parser could open any file or address for this document: it has a document type, or declares a
// namespace that is more than a schema's name. Values, texts and comments may quote such declarations.
bool DeclaresAddress(std::wstring_view document);

// Cuts each such namespace down to the schema's name. No parser takes the result if there is a document type.
_bstr_t CutDeclaredAddresses(const _bstr_t& document);
