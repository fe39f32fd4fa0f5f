/*
 * Registers and unregisters a made-up server and compares the resulting keys with the expected
 * ones. The fixture points HKEY_CLASSES_ROOT at an empty key of the current user for the length of
 * a test, so the registrar writes there. Read flattens that key into a map of paths and texts,
 * which turns the checks into plain comparisons of strings. Registering also covers the type
 * library, which has a test of its own.
 */
#include "platform/com/Registrar.h"

#include <gmock/gmock.h>

#include <map>
#include <string>

using testing::Contains;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;
using testing::Pair;
using testing::StartsWith;

namespace
{
constexpr GUID ClassId = {
    0x6f6e0ed1, 0x5b3c, 0x4b7e, {0x9a, 0x51, 0x0c, 0x3f, 0x2e, 0x8d, 0x77, 0x10}
};
constexpr GUID AppId = {
    0x6f6e0ed2, 0x5b3c, 0x4b7e, {0x9a, 0x51, 0x0c, 0x3f, 0x2e, 0x8d, 0x77, 0x10}
};
constexpr GUID Category[] = {
    {0x6f6e0ed3, 0x5b3c, 0x4b7e, {0x9a, 0x51, 0x0c, 0x3f, 0x2e, 0x8d, 0x77, 0x10}}
};
constexpr GUID FirstLibrary = {
    0x0f71fcee, 0xc0f0, 0x450b, {0x99, 0x9b, 0xb1, 0xab, 0xd1, 0xb7, 0xa5, 0x0a}
};

// The text form of FirstLibrary; the two have to be changed together.
constexpr wchar_t LibraryId[] = L"{0F71FCEE-C0F0-450B-999B-B1ABD1B7A50A}";

// Additional keys under the class. A row without a text gives an empty key, and MODULE stands for
// the path of the module: "MODULE, 102" is expected as that path followed by ", 102".
constexpr RegistryValue More[] = {
    {L"Control",         nullptr, nullptr       },
    {L"ToolboxBitmap32", nullptr, L"MODULE, 102"},
};
const ServerRegistration Server = {ClassId,     L"Lamp Class", L"House.Lamp", AppId,
                                   L"HouseApp", FirstLibrary,  Category,      More};

using Registry = std::map<std::wstring, std::wstring>;  // "key" or "key:name", and the text

// Goes through the values of a key first and then, recursively, through its subkeys. A default
// value has no name and is stored under the path alone, a named one under "path:name".
void Read(HKEY parent, const std::wstring& path, Registry& registry)
{
    wchar_t name[256];
    wchar_t text[1024];
    for (DWORD i = 0;; ++i)
    {
        // Both sizes are overwritten with the actual lengths by each call, so they have to be set
        // to the full buffers again every time.
        DWORD nameLength = 256;
        DWORD size = sizeof(text);
        if (RegEnumValueW(parent, i, name, &nameLength, nullptr, nullptr, reinterpret_cast<BYTE*>(text),
                          &size))
            break;
        registry[path + (nameLength ? L":" + std::wstring(name) : L"")] = text;
    }
    for (DWORD i = 0; !RegEnumKeyW(parent, i, name, 256); ++i)
    {
        // The root has an empty path and must not contribute a backslash: the keys become "CLSID",
        // then "CLSID\{...}".
        const std::wstring childPath = path.empty() ? name : path + L"\\" + name;
        HKEY child = nullptr;
        RegOpenKeyExW(parent, name, 0, KEY_READ, &child);
        // Makes an entry with an empty text, so that a key without any value shows up too. The
        // call below fills in the default value if there is one.
        registry[childPath];
        Read(child, childPath, registry);
        RegCloseKey(child);
    }
}

// HKEY_CLASSES_ROOT is an empty key for the time of a test.
class Registrar : public testing::Test
{
protected:
    void SetUp() override
    {
        // A run that was broken off may have left its key, and its contents would mix with those
        // of this test.
        RegDeleteTreeW(HKEY_CURRENT_USER, L"RegistrarTest");
        ASSERT_EQ(RegCreateKeyW(HKEY_CURRENT_USER, L"RegistrarTest", &m_classes), ERROR_SUCCESS);
        // Applies to the whole process: from here on, whatever it opens under HKEY_CLASSES_ROOT
        // lies below the test's key.
        ASSERT_EQ(RegOverridePredefKey(HKEY_CLASSES_ROOT, m_classes), ERROR_SUCCESS);
    }

    void TearDown() override
    {
        // The redirection ends before its key is closed and deleted, so that HKEY_CLASSES_ROOT
        // does not refer to a key that is gone.
        RegOverridePredefKey(HKEY_CLASSES_ROOT, nullptr);
        RegCloseKey(m_classes);
        RegDeleteTreeW(HKEY_CURRENT_USER, L"RegistrarTest");
    }

    Registry ReadAll() const
    {
        Registry registry;
        Read(m_classes, L"", registry);
        return registry;
    }

private:
    HKEY m_classes = nullptr;
};
}  // namespace

TEST_F(Registrar, WritesAndRemovesTheKeysOfAServer)
{
    using namespace std::string_literals;
    wchar_t module[MAX_PATH];
    // A null module means the running program, which is the file expected under InprocServer32
    // here.
    GetModuleFileNameW(nullptr, module, MAX_PATH);
    const std::wstring id = L"{6F6E0ED1-5B3C-4B7E-9A51-0C3F2E8D7710}";
    const std::wstring appId = L"{6F6E0ED2-5B3C-4B7E-9A51-0C3F2E8D7710}";
    const std::wstring key = L"CLSID\\" + id;
    const std::wstring category = key + L"\\Implemented Categories\\{6F6E0ED3-5B3C-4B7E-9A51-0C3F2E8D7710}";

    const std::wstring outdated = key + L"\\Outdated";
    // Creates the key as well. The size counts the terminating null, which belongs to the data of
    // a REG_SZ value. Registering has to clear such a remnant away, not just write over its own
    // keys.
    RegSetKeyValueW(HKEY_CLASSES_ROOT, outdated.c_str(), nullptr, REG_SZ, L"", sizeof(wchar_t));
    RegisterServer(Server);
    EXPECT_THAT(ReadAll(), Not(Contains(Pair(outdated, testing::_))));
    // A superset is enough, since registering also writes the keys of the type library. Note that
    // "House.Lamp" from the description appears both as it is and with ".1" as the current
    // version.
    EXPECT_THAT(ReadAll(), IsSupersetOf(Registry{
                               {L"AppID\\" + appId,                       L"HouseApp"       },
                               {L"AppID\\HouseApp.DLL:AppID",             appId             },
                               {L"House.Lamp.1",                          L"Lamp Class"     },
                               {L"House.Lamp.1\\CLSID",                   id                },
                               {L"House.Lamp",                            L"Lamp Class"     },
                               {L"House.Lamp\\CLSID",                     id                },
                               {L"House.Lamp\\CurVer",                    L"House.Lamp.1"   },
                               {key,                                      L"Lamp Class"     },
                               {key + L":AppID",                          appId             },
                               {key + L"\\ProgID",                        L"House.Lamp.1"   },
                               {key + L"\\VersionIndependentProgID",      L"House.Lamp"     },
                               {key + L"\\Programmable",                  L""               },
                               {key + L"\\InprocServer32",                module            },
                               {key + L"\\InprocServer32:ThreadingModel", L"Apartment"      },
                               {key + L"\\TypeLib",                       LibraryId         },
                               {key + L"\\Control",                       L""               },
                               {key + L"\\ToolboxBitmap32",               module + L", 102"s},
                               {category,                                 L""               },
    }));

    UnregisterServer(Server);
    const Registry left = ReadAll();
    // The two parent keys are shared with other servers, so they must remain, while the server's
    // own keys below them go. "House" covers both program names.
    EXPECT_THAT(left, Contains(Pair(L"CLSID", L"")));
    EXPECT_THAT(left, Contains(Pair(L"AppID", L"")));
    EXPECT_THAT(left, Not(Contains(Pair(StartsWith(L"CLSID\\{6F"), testing::_))));
    EXPECT_THAT(left, Not(Contains(Pair(StartsWith(L"AppID\\"), testing::_))));
    EXPECT_THAT(left, Not(Contains(Pair(StartsWith(L"House"), testing::_))));

    // Nothing is left to remove this time, and that must not count as an error.
    EXPECT_NO_THROW(UnregisterServer(Server));
}

TEST_F(Registrar, RegistersOnlyTheModulesOwnTypeLibrary)
{
    RegisterServer(Server);

    std::vector<std::wstring> libraries, interfaces;
    for (const auto& [key, text] : ReadAll())
    {
        // The lengths pick the keys directly below and leave out their subkeys and named values:
        // an id in braces has 38 characters, so 8 + 38 = 46 here and 10 + 38 = 48 in the next
        // line. The comparison is case-sensitive, unlike the registry, so it depends on the
        // spelling "Typelib".
        if (key.starts_with(L"Typelib\\") && key.size() == 46) libraries.push_back(key.substr(8));
        if (key.starts_with(L"Interface\\") && key.size() == 48) interfaces.push_back(text);
    }
    EXPECT_THAT(libraries, testing::ElementsAre(LibraryId));
    // The map is sorted by interface id, not by name, so the order of the names means nothing.
    EXPECT_THAT(interfaces, testing::UnorderedElementsAre(L"IDTMCore", L"IDataAccess"));
}
