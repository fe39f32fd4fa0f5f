#pragma once

#include <source_location>

#include "platform/com/Com.h"

// A place in the code, as the log and the trail of an exception name it: "Class::Operation (file:line)".
// It becomes a text only when somebody reads it, so passing one on the good road costs nothing.
class CLocation
{
public:
    CLocation(const char* function, std::source_location place = std::source_location::current())
        : m_function(function), m_place(place)
    {
    }
    explicit CLocation(const _bstr_t& text) : m_text(text) {}  // a place that another module has named

    _bstr_t GetText() const;

private:
    const char* m_function = nullptr;
    std::source_location m_place;
    _bstr_t m_text;
};
