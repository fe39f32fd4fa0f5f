#pragma once

#include <vector>

#include "framework/foundation/StringUtilities.h"

// What the control needs beyond CStringUtilities.

// With one separator between the two, also when either brings its own.
_bstr_t JoinWithSeparator(const _bstr_t& first, const _bstr_t& second, const _bstr_t& separator);

// The pieces between any of the delimiters, the empty ones too: there is always at least one.
std::vector<_bstr_t> Split(const _bstr_t& text, std::wstring_view delimiters);
