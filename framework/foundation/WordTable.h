#pragma once

#include <optional>
#include <string_view>
#include <type_traits>

// A value of an enumeration and the word that documents and files write for it. A table is a constant array
// of these, in any order.
template <class Value = long>
struct CWord
{
    Value value;
    const wchar_t* text;
};

template <class Value, size_t Count>
constexpr const wchar_t* FindWord(const CWord<Value> (&words)[Count], std::type_identity_t<Value> value,
                                  const wchar_t* otherwise = L"")
{
    for (const CWord<Value>& word : words)
        if (word.value == value) return word.text;
    return otherwise;
}

// Words are compared exactly.
template <class Value, size_t Count>
constexpr std::optional<Value> FindValue(const CWord<Value> (&words)[Count], std::wstring_view text)
{
    for (const CWord<Value>& word : words)
        if (word.text == text) return word.value;
    return std::nullopt;
}
