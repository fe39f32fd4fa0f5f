#pragma once

#include <string>

#include "platform/com/Com.h"

// A text as googletest prints and compares it best.
inline std::string Text(const _bstr_t& text)
{
    return text.length() ? static_cast<const char*>(text) : std::string();
}
