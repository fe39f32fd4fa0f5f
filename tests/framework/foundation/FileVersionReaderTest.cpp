/*
 * Reads version texts from the test program itself, once as the current module and once through a
 * class that names it as its server. The expected texts therefore have to match the version
 * resource of this program.
 */
#include "framework/foundation/FileVersionReader.h"

#include <gtest/gtest.h>

namespace
{
// Has to stay equal to the class id spelled out in the registry path below.
constexpr CLSID ServerClass = {
    0x2E0A7B52, 0x7D5D, 0x4C0C, {0x9B, 0x5B, 0x0D, 0x6A, 0x83, 0x1F, 0x5C, 0x11}
};

// Registers the test program as a server, in a registry of its own.
class CRegisteredServer
{
public:
    CRegisteredServer()
    {
        wchar_t path[MAX_PATH];
        // The length leaves out the closing zero, which a REG_SZ value has to include; hence the +
        // 1 below.
        const DWORD length = GetModuleFileNameW(nullptr, path, MAX_PATH);
        RegCreateKeyW(HKEY_CURRENT_USER, Root, &m_root);
        // Redirects the root for this process alone, so lookups see only this key and the real
        // registrations stay untouched.
        RegOverridePredefKey(HKEY_CLASSES_ROOT, m_root);
        RegSetKeyValueW(HKEY_CLASSES_ROOT, L"CLSID\\{2E0A7B52-7D5D-4C0C-9B5B-0D6A831F5C11}\\LocalServer32",
                        nullptr, REG_SZ, path, (length + 1) * sizeof(wchar_t));
    }
    CRegisteredServer(const CRegisteredServer&) = delete;
    CRegisteredServer& operator=(const CRegisteredServer&) = delete;
    ~CRegisteredServer()
    {
        // The redirection ends first, then the handle is closed, and only then is the tree deleted
        // under its real path.
        RegOverridePredefKey(HKEY_CLASSES_ROOT, nullptr);
        RegCloseKey(m_root);
        RegDeleteTreeW(HKEY_CURRENT_USER, Root);
    }

private:
    static constexpr wchar_t Root[] = L"FileVersionReaderTest";
    HKEY m_root = nullptr;
};

TEST(FileVersionReader, ReadsTheTextsOfAFile)
{
    const auto reader = CreateFileVersionReader();
    ASSERT_TRUE(reader->LoadFromModule(nullptr));
    // The text is taken as written, blanks included, and not rebuilt from numbers.
    EXPECT_STREQ(reader->GetFileVersion(), L"1. 0. 0. 5");
    EXPECT_STREQ(reader->GetProductVersion(), L"2.1");
    EXPECT_STREQ(reader->GetProductName(), L"Foundation tests, all");

    EXPECT_FALSE(reader->LoadFromFile(L"C:\\no such file.dll"));
    // A failed load also drops the texts of the load before it.
    EXPECT_EQ(reader->GetProductName().length(), 0u);
}

TEST(FileVersionReader, FindsTheServerOfAClass)
{
    const CRegisteredServer registered;
    const auto reader = CreateFileVersionReader();
    EXPECT_TRUE(reader->LoadFromCLSID(ServerClass));
    EXPECT_STREQ(reader->GetProductVersion(), L"2.1");
    EXPECT_FALSE(reader->LoadFromCLSID(CLSID_NULL));
}
}  // namespace
