/*
 * Loads a private copy of the DTM's library from a temporary folder and makes DTMs from it without
 * asking the registry. The constructor copies the files and redirects the log before it loads the
 * library. The destructor waits until the library can unload, so a test releases the DTMs it got
 * from MakeDTM before the copy is destroyed.
 */
#pragma once

#include <filesystem>

#include <shlobj.h>

#include "Product.h"
#include "tests/support/TemporaryDirectory.h"
#include "tests/system/SystemTest.h"

// A second copy of the DTM's library, whose files a test may change. It has a log and a language of its own.
class CProductCopy
{
public:
    static constexpr wchar_t Capabilities[] = L"XML\\Qerit500.cff";
    static constexpr wchar_t Settings[] = L"XML\\DTMSettings.xml";
    static constexpr wchar_t Languages[] = L"NLS\\Language.xml";

    CProductCopy()
    {
        const std::filesystem::path built = std::filesystem::path(GetModulePath()).parent_path();
        // Without options, a folder is copied with the files directly in it but not with its
        // subfolders.
        std::filesystem::copy(built / L"XML", GetPath(L"XML"));
        std::filesystem::copy(built / L"NLS", GetPath(L"NLS"));
        std::filesystem::copy(built / L"Qerit_FF_DTM.dll", GetPath(L"Copy.dll"));
        Change(Settings, "\"Qerit_FF_DTM.log\"", "\"logs\\" + GetLogPath().filename().string() + "\"");
        m_library = LoadLibraryW(folder.GetPath(L"Copy.dll"));
    }

    ~CProductCopy()
    {
        WaitUntil([&] { return GetExport<HRESULT WINAPI()>(m_library, "DllCanUnloadNow")() == S_OK; });
        FreeLibrary(m_library);
        // FreeLibrary gives up one reference; the module has gone only when its name is no longer
        // found.
        WaitUntil([] { return !GetModuleHandleW(L"Copy.dll"); });
        std::error_code ignored;
        std::filesystem::remove(GetLogPath(), ignored);
    }

    std::filesystem::path GetPath(const wchar_t* name) const
    {
        return static_cast<const wchar_t*>(folder.GetPath(name));
    }

    // Tests that run side by side share the user's application data, so the log is named after the folder.
    std::filesystem::path GetLogPath() const
    {
        wchar_t applicationData[MAX_PATH] = {};
        SHGetFolderPathW(nullptr, CSIDL_APPDATA, nullptr, SHGFP_TYPE_CURRENT, applicationData);
        return std::filesystem::path(applicationData) / MAKER_FOLDER L"\\DTMs\\FF\\Qerit_FF_DTM\\DTMlogging" /
               GetPath(L"").parent_path().filename().concat(L".log");
    }

    // Replaces the first occurrence only. The text must be in the file: otherwise find returns
    // npos and replace throws std::out_of_range.
    void Change(const wchar_t* file, const std::string& what, const std::string& to) const
    {
        std::string content = folder.Read(file);
        folder.Write(file, content.replace(content.find(what), what.size(), to));
    }

    IDtmPtr MakeDTM() const
    {
        IClassFactoryPtr factory;
        IDtmPtr dtm;
        const auto getClassObject = GetExport<decltype(DllGetClassObject)>(m_library, "DllGetClassObject");
        _com_util::CheckError(getClassObject(__uuidof(DTMCore), IID_PPV_ARGS(&factory)));
        _com_util::CheckError(factory->CreateInstance(nullptr, IID_PPV_ARGS(&dtm)));
        return dtm;
    }

    const CTemporaryDirectory folder;

private:
    HMODULE m_library;
};
