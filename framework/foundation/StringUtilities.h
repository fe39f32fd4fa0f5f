#pragma once

#include <string_view>

#include "platform/com/Com.h"

// A text up to its first zero character; a null text is an empty one.
inline std::wstring_view ToView(const _bstr_t& text)
{
    const wchar_t* const characters = text;
    return characters ? std::wstring_view(characters) : std::wstring_view();
}

inline _bstr_t ToBstr(std::wstring_view text)
{
    const BSTR result = SysAllocStringLen(text.data(), static_cast<UINT>(text.size()));
    if (!result) _com_issue_error(E_OUTOFMEMORY);
    return _bstr_t(result, false);
}

class CStringUtilities
{
public:
    static bool IsEqual(const _bstr_t& a, const _bstr_t& b, bool ignoreCase);
    static _bstr_t ToLower(const _bstr_t& text);
    static _bstr_t TrimLeft(const _bstr_t& text);  // blanks, tabs, line feeds, carriage returns
    static _bstr_t TrimRight(const _bstr_t& text);
    static _bstr_t Trim(const _bstr_t& text);
    static _bstr_t AfterLast(const _bstr_t& text, const _bstr_t& separator);
    static _bstr_t BeforeFirst(const _bstr_t& text, const _bstr_t& separator);
    static _bstr_t Mid(const _bstr_t& text, size_t start, size_t count);  // empty when the text ends before
    static _bstr_t Replace(const _bstr_t& text, const _bstr_t& what, const _bstr_t& with);  // the first one
    static bool Contains(const _bstr_t& text, const _bstr_t& what);
    static bool StartsWith(const _bstr_t& text, const _bstr_t& what);
    static bool EndsWith(const _bstr_t& text, const _bstr_t& what);

    // One record: byte length (32 bits) and the UTF-16 code units. Failures are std::exceptions.
    static void WriteToStream(const _bstr_t& text, IStream* stream);
    static _bstr_t ReadFromStream(IStream* stream);
};
