/*
 * Writes and removes the HKEY_CLASSES_ROOT entries through which COM finds the class, and
 * registers the module's type library. Keys works out the key names once, so that registering and
 * unregistering touch the same ones. A failed status becomes a _com_error, which ends the work at
 * that step. Both public functions hold the system locale for their whole run, because the type
 * library calls come last.
 */
#include "platform/com/Registrar.h"
#include "platform/com/Module.h"

#include <string>

namespace
{
// Type libraries are registered for every language, not for that of the calling thread.
class CSystemLocale
{
public:
    CSystemLocale() { SetThreadLocale(LOCALE_SYSTEM_DEFAULT); }
    ~CSystemLocale() { SetThreadLocale(m_before); }
    CSystemLocale(const CSystemLocale&) = delete;
    CSystemLocale& operator=(const CSystemLocale&) = delete;

private:
    // Read before the constructor's body changes the locale, so the destructor puts the caller's
    // own back, also when an exception leaves the function.
    const LCID m_before = GetThreadLocale();
};

std::wstring ToText(const GUID& id)
{
    // A GUID in braces takes 38 characters, and the terminating null makes 39.
    wchar_t text[39];
    StringFromGUID2(id, text, 39);
    return text;
}

void Check(LSTATUS status)
{
    _com_util::CheckError(HRESULT_FROM_WIN32(status));
}

void Write(const std::wstring& key, const wchar_t* name, const std::wstring& text)
{
    // The registry counts bytes and wants the terminating null included: a text of 3 characters
    // gives (3 + 1) * 2 = 8.
    const DWORD size = static_cast<DWORD>((text.size() + 1) * sizeof(wchar_t));
    Check(RegSetKeyValueW(HKEY_CLASSES_ROOT, key.c_str(), name, REG_SZ, text.c_str(), size));
}

void MakeKey(const std::wstring& key)
{
    HKEY made = nullptr;
    Check(RegCreateKeyExW(HKEY_CLASSES_ROOT, key.c_str(), 0, nullptr, 0, KEY_WRITE, nullptr, &made, nullptr));
    RegCloseKey(made);
}

void Remove(const std::wstring& key)
{
    const LSTATUS status = RegDeleteTreeW(HKEY_CLASSES_ROOT, key.c_str());
    // A key that is not there is as good as removed. Without this the first registration would
    // fail, as it removes the class key before writing it.
    if (status != ERROR_FILE_NOT_FOUND) Check(status);
}

std::wstring WithModule(std::wstring text)
{
    // Only the first MODULE is replaced; a text without it goes through unchanged.
    const std::wstring name = L"MODULE";
    const size_t position = text.find(name);
    return position == std::wstring::npos ? text : text.replace(position, name.size(), GetModulePath());
}

struct Keys
{
    explicit Keys(const ServerRegistration& server)
        : versionedProgId(std::wstring(server.progId) + L".1"), classKey(L"CLSID\\" + ToText(server.classId)),
          appKey(L"AppID\\" + ToText(server.appId)),
          moduleKey(L"AppID\\" + std::wstring(server.application) + L".DLL")
    {
    }

    const std::wstring versionedProgId;
    const std::wstring classKey;
    const std::wstring appKey;
    const std::wstring moduleKey;
};
}  // namespace

void RegisterServer(const ServerRegistration& server)
{
    const CSystemLocale locale;
    const Keys keys(server);
    const std::wstring classId = ToText(server.classId);
    const std::wstring appId = ToText(server.appId);

    Write(keys.appKey, nullptr, server.application);
    Write(keys.moduleKey, L"AppID", appId);

    // Both names lead to the class, and CurVer leads from the plain name to the versioned one.
    for (const std::wstring& progId : {keys.versionedProgId, std::wstring(server.progId)})
    {
        Write(progId, nullptr, server.description);
        Write(progId + L"\\CLSID", nullptr, classId);
    }
    Write(std::wstring(server.progId) + L"\\CurVer", nullptr, keys.versionedProgId);

    Remove(keys.classKey);  // nothing of an older version stays
    Write(keys.classKey, nullptr, server.description);
    Write(keys.classKey, L"AppID", appId);
    Write(keys.classKey + L"\\ProgID", nullptr, keys.versionedProgId);
    Write(keys.classKey + L"\\VersionIndependentProgID", nullptr, server.progId);
    Write(keys.classKey + L"\\InprocServer32", nullptr, GetModulePath());
    Write(keys.classKey + L"\\InprocServer32", L"ThreadingModel", L"Apartment");
    Write(keys.classKey + L"\\TypeLib", nullptr, ToText(server.typeLibrary));
    MakeKey(keys.classKey + L"\\Programmable");
    for (const GUID& category : server.categories)
        MakeKey(keys.classKey + L"\\Implemented Categories\\" + ToText(category));
    for (const RegistryValue& value : server.more)
    {
        const std::wstring key = keys.classKey + L"\\" + value.key;
        // An empty text is still written as a value; only a null one makes a bare key.
        value.text ? Write(key, value.name, WithModule(value.text)) : MakeKey(key);
    }

    ITypeLibPtr library;
    std::wstring module = GetModulePath();
    // REGKIND_NONE only loads the library; the next call registers it, under the full path of this
    // module.
    _com_util::CheckError(LoadTypeLibEx(module.c_str(), REGKIND_NONE, &library));
    _com_util::CheckError(RegisterTypeLib(library, module.data(), nullptr));
}

void UnregisterServer(const ServerRegistration& server)
{
    const CSystemLocale locale;
    const Keys keys(server);
    for (const std::wstring& key :
         {keys.versionedProgId, std::wstring(server.progId), keys.classKey, keys.appKey, keys.moduleKey})
        Remove(key);

    _bstr_t path;
    // A type library that is not registered leaves nothing to do, so unregistering twice succeeds.
    if (FAILED(QueryPathOfRegTypeLib(server.typeLibrary, 1, 0, LOCALE_NEUTRAL, path.GetAddress()))) return;
    // The entry belongs to the bitness of this build: pointers of 8 bytes mean the 64-bit one.
    const SYSKIND system = sizeof(void*) == 8 ? SYS_WIN64 : SYS_WIN32;
    _com_util::CheckError(UnRegisterTypeLib(server.typeLibrary, 1, 0, LOCALE_NEUTRAL, system));
}
