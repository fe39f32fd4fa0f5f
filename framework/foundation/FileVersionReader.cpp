#include "framework/foundation/FileVersionReader.h"

#include <algorithm>
#include <string>
#include <vector>

#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"
#include "platform/com/Module.h"

namespace
{
// The file that a class is registered with; empty when there is none.
_bstr_t GetServerPath(const CLSID& classId)
{
    wchar_t id[39];
    if (!StringFromGUID2(classId, id, 39)) return {};

    for (const wchar_t* key : {L"InprocServer32", L"LocalServer32", L"InprocServer", L"LocalServer"})
    {
        wchar_t path[MAX_PATH];
        DWORD size = sizeof(path);
        const _bstr_t name = _bstr_t(L"CLSID\\") + id + L"\\" + key;
        if (!RegGetValueW(HKEY_CLASSES_ROOT, name, nullptr, RRF_RT_REG_SZ, nullptr, path, &size)) return path;
    }
    return {};
}

class CFileVersionReaderImpl : public CFileVersionReader
{
public:
    bool LoadFromCLSID(const CLSID& classId) override { return LoadFromFile(GetServerPath(classId)); }
    bool LoadFromModule(HMODULE module) override { return LoadFromFile(ToBstr(GetModulePath(module))); }
    bool LoadFromFile(const _bstr_t& path) override;
    _bstr_t GetFileVersion() const override { return GetVersion(L"FileVersion"); }
    _bstr_t GetProductVersion() const override { return GetVersion(L"ProductVersion"); }
    _bstr_t GetProductName() const override { return ToBstr(GetString(L"ProductName")); }

private:
    std::wstring GetString(const wchar_t* name) const;
    _bstr_t GetVersion(const wchar_t* name) const;

    std::vector<BYTE> m_data;  // empty when nothing is loaded
    _bstr_t m_prefix;          // of the texts in their language
};

bool CFileVersionReaderImpl::LoadFromFile(const _bstr_t& path)
{
    struct CTranslation
    {
        WORD language;
        WORD codePage;
    };
    CTranslation* translation = nullptr;
    UINT size = 0;

    m_data.resize(GetFileVersionInfoSizeW(path, nullptr));
    if (!m_data.empty() && GetFileVersionInfoW(path, 0, static_cast<DWORD>(m_data.size()), m_data.data()) &&
        VerQueryValueW(m_data.data(), L"\\VarFileInfo\\Translation", reinterpret_cast<void**>(&translation),
                       &size) &&
        size >= sizeof(CTranslation))
    {
        m_prefix =
            FormatText(L"\\StringFileInfo\\%04x%04x\\", {translation->language, translation->codePage});
        return true;
    }
    m_data.clear();
    return false;
}

std::wstring CFileVersionReaderImpl::GetString(const wchar_t* name) const
{
    wchar_t* text = nullptr;
    UINT length = 0;
    if (m_data.empty() ||
        !VerQueryValueW(m_data.data(), m_prefix + name, reinterpret_cast<void**>(&text), &length))
        return {};
    return std::wstring(text, wcsnlen(text, length));
}

_bstr_t CFileVersionReaderImpl::GetVersion(const wchar_t* name) const
{
    std::wstring version = GetString(name);
    std::replace(version.begin(), version.end(), L',', L'.');
    return ToBstr(version);
}
}  // namespace

std::unique_ptr<CFileVersionReader> CreateFileVersionReader()
{
    return std::make_unique<CFileVersionReaderImpl>();
}
