#include "framework/foundation/Path.h"

#include "framework/foundation/StringUtilities.h"
#include "platform/com/Module.h"

bool FileExists(const _bstr_t& path)
{
    return GetFileAttributesW(path) != INVALID_FILE_ATTRIBUTES;
}

_bstr_t CombinePath(const _bstr_t& directory, const _bstr_t& name)
{
    if (ToView(directory).empty()) return L".\\" + name;
    return ToView(directory).ends_with(L'\\') ? directory + name : directory + L"\\" + name;
}

_bstr_t CombineUrl(const _bstr_t& base, const _bstr_t& part)
{
    return ToView(base).ends_with(L'/') ? base + part : base + L"/" + part;
}

_bstr_t GetModuleDirectory(HMODULE module)
{
    const std::wstring path = GetModulePath(module);
    return ToBstr(path.substr(0, path.rfind(L'\\') + 1));
}
