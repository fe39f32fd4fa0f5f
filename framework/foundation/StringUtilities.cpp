#include "framework/foundation/StringUtilities.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "framework/foundation/StreamWrapper.h"

namespace
{
constexpr std::wstring_view Blanks = L" \t\n\r";

void CheckTransfer(const char* action, HRESULT result, ULONG transferred, ULONG expected)
{
    if (result == S_OK && transferred == expected) return;
    throw std::runtime_error(std::string("CStringUtilities::") + action +
                             " stream. HRESULT=" + std::to_string(result));
}

void Write(IStream* stream, const void* data, ULONG length)
{
    ULONG written = 0;
    const HRESULT result = stream->Write(data, length, &written);
    CheckTransfer("WriteToStream: Failed writing to", result, written, length);
}

void Read(IStream* stream, void* data, ULONG length)
{
    ULONG read = 0;
    const HRESULT result = ReadStream(stream, data, length, read);
    CheckTransfer("ReadFromStream: Failed reading from", result, read, length);
}
}  // namespace

bool CStringUtilities::IsEqual(const _bstr_t& a, const _bstr_t& b, bool ignoreCase)
{
    const std::wstring_view first = ToView(a);
    const std::wstring_view second = ToView(b);
    if (!ignoreCase || first.size() != second.size()) return first == second;
    return first.empty() || _wcsicmp(a, b) == 0;
}

_bstr_t CStringUtilities::ToLower(const _bstr_t& text)
{
    const _bstr_t result = ToBstr(ToView(text));
    CharLowerBuffW(result, result.length());
    return result;
}

_bstr_t CStringUtilities::TrimLeft(const _bstr_t& text)
{
    const std::wstring_view characters = ToView(text);
    return ToBstr(characters.substr(std::min(characters.find_first_not_of(Blanks), characters.size())));
}

_bstr_t CStringUtilities::TrimRight(const _bstr_t& text)
{
    const std::wstring_view characters = ToView(text);
    return ToBstr(characters.substr(0, characters.find_last_not_of(Blanks) + 1));
}

_bstr_t CStringUtilities::Trim(const _bstr_t& text)
{
    return TrimLeft(TrimRight(text));
}

_bstr_t CStringUtilities::AfterLast(const _bstr_t& text, const _bstr_t& separator)
{
    const std::wstring_view characters = ToView(text);
    const size_t position = characters.rfind(ToView(separator));
    return position == characters.npos ? text
                                       : ToBstr(characters.substr(position + ToView(separator).size()));
}

_bstr_t CStringUtilities::BeforeFirst(const _bstr_t& text, const _bstr_t& separator)
{
    const std::wstring_view characters = ToView(text);
    return ToBstr(characters.substr(0, characters.find(ToView(separator))));
}

_bstr_t CStringUtilities::Mid(const _bstr_t& text, size_t start, size_t count)
{
    const std::wstring_view characters = ToView(text);
    if (start > characters.size() || count > characters.size() - start) return L"";
    return ToBstr(characters.substr(start, count));
}

_bstr_t CStringUtilities::Replace(const _bstr_t& text, const _bstr_t& what, const _bstr_t& with)
{
    const std::wstring_view characters = ToView(text);
    const size_t position = characters.find(ToView(what));
    if (position == characters.npos) return text;

    std::wstring result(characters);
    result.replace(position, ToView(what).size(), ToView(with));
    return ToBstr(result);
}

bool CStringUtilities::Contains(const _bstr_t& text, const _bstr_t& what)
{
    return ToView(text).find(ToView(what)) != std::wstring_view::npos;
}

bool CStringUtilities::StartsWith(const _bstr_t& text, const _bstr_t& what)
{
    return ToView(text).starts_with(ToView(what));
}

bool CStringUtilities::EndsWith(const _bstr_t& text, const _bstr_t& what)
{
    return ToView(text).ends_with(ToView(what));
}

void CStringUtilities::WriteToStream(const _bstr_t& text, IStream* stream)
{
    if (!stream) throw std::invalid_argument("CStringUtilities::WriteToStream: Stream is null");

    const ULONG length = text.length() * sizeof(wchar_t);
    Write(stream, &length, sizeof(length));
    if (length) Write(stream, static_cast<const wchar_t*>(text), length);
}

_bstr_t CStringUtilities::ReadFromStream(IStream* stream)
{
    if (!stream) throw std::invalid_argument("CStringUtilities::ReadFromStream: Stream is null");

    ULONG length = 0;
    Read(stream, &length, sizeof(length));

    std::string bytes;  // grows with what is really there, not with what the length says
    while (bytes.size() < length)
    {
        constexpr size_t PieceSize = 0x10000;
        const size_t start = bytes.size();
        bytes.resize(start + std::min<size_t>(length - start, PieceSize));
        Read(stream, bytes.data() + start, static_cast<ULONG>(bytes.size() - start));
    }

    const BSTR result = SysAllocStringByteLen(bytes.data(), length);
    if (!result) throw std::runtime_error("CStringUtilities::ReadFromStream: Out of memory");
    return _bstr_t(result, false);
}
