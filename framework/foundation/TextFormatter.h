#pragma once

#include <initializer_list>
#include <variant>

#include "platform/com/Com.h"

// A value for a placeholder.
class CTextArgument
{
public:
    CTextArgument(const _bstr_t& text) : m_value(text) {}
    CTextArgument(const wchar_t* text) : m_value(_bstr_t(text)) {}
    CTextArgument(int value) : m_value(static_cast<long long>(value)) {}
    CTextArgument(long value) : m_value(static_cast<long long>(value)) {}
    CTextArgument(long long value) : m_value(value) {}
    CTextArgument(unsigned value) : m_value(static_cast<unsigned long long>(value)) {}
    CTextArgument(unsigned long value) : m_value(static_cast<unsigned long long>(value)) {}
    CTextArgument(unsigned long long value) : m_value(value) {}
    CTextArgument(double value) : m_value(value) {}

    const auto& Get() const { return m_value; }

private:
    std::variant<_bstr_t, long long, unsigned long long, double> m_value;
};

// Fills the printf placeholders of a text in their order: %s %d %i %u %x %X %f %e %g and %%, with width,
// precision and the flags - + # 0 (not the blank: "100 % des Hubs" is plain text); the lengths h, l, ll and
// I64 are read over. The arguments say what a value is, never the text: a placeholder without an argument
// stays as it is written, surplus arguments are left out, and a value whose kind does not fit its placeholder
// is shown in its own form. Always in the "C" locale.
_bstr_t FormatText(const _bstr_t& pattern, std::initializer_list<CTextArgument> arguments);
