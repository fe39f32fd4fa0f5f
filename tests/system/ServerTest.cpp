/*
 * Checks the DTM's library as a COM server: creation by ProgID, interfaces and identity,
 * aggregation, unloading, and the version resource. Most objects come through the registry by way
 * of GetFactory or a ProgID; one test calls the library's export directly. The library may unload
 * once its objects and locks are gone, so tests that look into the module itself hold a factory
 * meanwhile.
 */
#include "tests/system/SystemTest.h"

#include "Product.h"

namespace
{
using Server = CSystemTest;

// Gives the pointer exactly as the object returned it, which a test can compare or cast to the
// interface asked for. The reference from QueryInterface is taken over, not added to, and a failed
// query gives null.
IUnknownPtr Query(IUnknown* object, const IID& id)
{
    void* found = nullptr;
    object->QueryInterface(id, &found);
    return IUnknownPtr(static_cast<IUnknown*>(found), false);
}

IClassFactoryPtr GetFactory()
{
    void* factory = nullptr;
    _com_util::CheckError(CoGetClassObject(__uuidof(DTMCore), CLSCTX_INPROC_SERVER, nullptr,
                                           __uuidof(IClassFactory), &factory));
    return IClassFactoryPtr(static_cast<IClassFactory*>(factory), false);
}

// An object that has a DTM as its part.
class COuter : public CComObject<IUnknown>
{
public:
    // Answers for IUnknown itself and passes other requests to the part's inner IUnknown. The part
    // must be attached before anybody asks for another interface.
    STDMETHODIMP QueryInterface(REFIID id, void** object) override
    {
        return id == __uuidof(IUnknown) ? CComObject::QueryInterface(id, object)
                                        : part->QueryInterface(id, object);
    }

    IUnknownPtr part;
};
}  // namespace

TEST_F(Server, IsCreatedByEitherProgIdAndKnowsItsClass)
{
    for (const wchar_t* progId : {L"Merolin500Qerit.DTMCore", L"Merolin500Qerit.DTMCore.1"})
    {
        frame.Create(IUnknownPtr(progId, nullptr, CLSCTX_INPROC_SERVER));
        CLSID registered{}, own{};
        ASSERT_EQ(CLSIDFromProgID(progId, &registered), S_OK);
        ASSERT_EQ(IPersistStreamInitPtr(frame.GetDtm())->GetClassID(&own), S_OK);
        EXPECT_TRUE(own == registered);
    }
}

TEST_F(Server, HasItsInterfacesAndOneIdentity)
{
    const std::pair<const char*, IID> interfaces[] = {
        {"IDTMCore",                __uuidof(IDTMCore)               },
        {"IDtm",                    __uuidof(IDtm)                   },
        {"IDtmActiveXInformation",  __uuidof(IDtmActiveXInformation) },
        {"IDTMBaseServices",        __uuidof(IDTMBaseServices)       },
        {"IDtmInformation",         __uuidof(IDtmInformation)        },
        {"IDtmParameter",           __uuidof(IDtmParameter)          },
        {"IFdtEvents",              __uuidof(IFdtEvents)             },
        {"IPersistStreamInit",      __uuidof(IPersistStreamInit)     },
        {"IDtmChannel",             __uuidof(IDtmChannel)            },
        {"IDtmDocumentation",       __uuidof(IDtmDocumentation)      },
        {"IFdtCommunicationEvents", __uuidof(IFdtCommunicationEvents)},
        {"IParameterAccess",        __uuidof(IParameterAccess)       },
        {"IUserInteraction",        __uuidof(IUserInteraction)       },
        {"IMethodInteraction",      __uuidof(IMethodInteraction)     },
        {"IDtmInformation2",        __uuidof(IDtmInformation2)       },
        {"IObserveUIAccess",        __uuidof(IObserveUIAccess)       },
        {"IDataAccess",             __uuidof(IDataAccess)            },
    };
    Create();
    const IUnknownPtr dtm = frame.GetDtm();
    // The temporary pointer gives up its reference at the end of this line; dtm keeps the object
    // alive, so the bare pointer stays valid for comparison.
    IUnknown* const identity = Query(dtm, __uuidof(IDTMCore));
    for (const auto& [name, id] : interfaces)
    {
        SCOPED_TRACE(name);
        const IUnknownPtr part = Query(dtm, id);
        ASSERT_TRUE(part);
        // COM demands that a query for IUnknown gives the same pointer from whichever interface it
        // starts.
        EXPECT_EQ(Query(part, __uuidof(IUnknown)).GetInterfacePtr(), identity);
        // This interface does not derive from IDispatch, so the cast below would be wrong for it.
        if (id == __uuidof(IPersistStreamInit)) continue;

        // Each is described by one of the type libraries in the DLL.
        ITypeInfoPtr type;
        _bstr_t typeName;
        ASSERT_EQ(static_cast<IDispatch*>(part.GetInterfacePtr())->GetTypeInfo(0, 0, &type), S_OK);
        type->GetDocumentation(MEMBERID_NIL, typeName.GetAddress(), nullptr, nullptr, nullptr);
        EXPECT_EQ(Text(typeName), name);
    }
    // Several interfaces here derive from IDispatch, but a client that asks for IDispatch itself
    // can get only one of them, and it has to be IDtm.
    EXPECT_EQ(Query(dtm, __uuidof(IDispatch)).GetInterfacePtr(),
              Query(dtm, __uuidof(IDtm)).GetInterfacePtr());
    // Not offered by itself, although IPersistStreamInit derives from it.
    EXPECT_FALSE(Query(dtm, __uuidof(IPersist)));
}

TEST_F(Server, LivesAsPartOfAnotherObject)
{
    COuter* const outer = new COuter;
    // Takes over the reference that the new object starts with, without adding one.
    const IUnknownPtr whole(outer, false);
    void* part = nullptr;
    // An aggregated object may be asked only for IUnknown at its creation, since the outer object
    // needs the inner one that does not delegate.
    EXPECT_EQ(GetFactory()->CreateInstance(outer, __uuidof(IDtm), &part), CLASS_E_NOAGGREGATION);
    ASSERT_EQ(GetFactory()->CreateInstance(outer, __uuidof(IUnknown), &part), S_OK);
    outer->part.Attach(static_cast<IUnknown*>(part));

    frame.Create(whole);
    // An interface of the part has to lead back to the outer object, or a client would see two
    // identities.
    EXPECT_EQ(Query(IDtmPtr(whole), __uuidof(IUnknown)).GetInterfacePtr(), whole.GetInterfacePtr());
    frame.Save();
    frame.Release();
    EXPECT_FALSE(CanUnload());  // the whole still holds its part
}

TEST_F(Server, StaysForItsObjectsAndLocksAndThenUnloads)
{
    Create();
    Connect();
    OpenControl();
    EXPECT_FALSE(CanUnload());

    // The lock outlasts the factory, which is released at the end of this line, and now has to
    // keep the library loaded without any object.
    GetFactory()->LockServer(TRUE);
    frame.Release();
    EXPECT_FALSE(CanUnload());

    GetFactory()->LockServer(FALSE);
    WaitUntil(
        []
        {
            // A delay of zero lets COM free the library without its usual waiting time. The call
            // is repeated until the module has really gone.
            CoFreeUnusedLibrariesEx(0, 0);
            return !GetLibrary();
        });
    Create();  // loads it again
}

TEST_F(Server, HasNoOtherClass)
{
    // Keeps the library loaded while its export is called without COM.
    const IClassFactoryPtr loaded = GetFactory();
    const auto getClassObject = GetExport<decltype(DllGetClassObject)>(GetLibrary(), "DllGetClassObject");
    // Starts with something other than null, so that the check below shows that the failing call
    // has cleared it.
    void* factory = this;
    EXPECT_EQ(getClassObject(__uuidof(UICtrl), __uuidof(IClassFactory), &factory), CLASS_E_CLASSNOTAVAILABLE);
    EXPECT_EQ(factory, nullptr);
}

TEST_F(Server, TellsItsVersion)
{
    const IClassFactoryPtr loaded = GetFactory();
    const std::wstring path = GetModulePath(GetLibrary());
    // The pointers that find returns lead into this block, so it has to live as long as they are
    // used.
    std::vector<BYTE> block(GetFileVersionInfoSizeW(path.c_str(), nullptr));
    ASSERT_TRUE(GetFileVersionInfoW(path.c_str(), 0, static_cast<DWORD>(block.size()), block.data()));
    const auto find = [&](const std::wstring& name)
    {
        // Stays null if the resource has no such entry.
        void* value = nullptr;
        UINT length = 0;
        VerQueryValueW(block.data(), name.c_str(), &value, &length);
        return value;
    };
    const auto text = [&](const std::wstring& name)
    { return static_cast<const wchar_t*>(find(L"\\StringFileInfo\\040904B0\\" + name)); };

    const auto* const numbers = static_cast<const VS_FIXEDFILEINFO*>(find(L"\\"));
    ASSERT_TRUE(numbers);
    constexpr WORD Version[] = {VERSION_NUMBERS};
    // MAKELONG takes the low word first. A version 1, 2, 3, 4 gives 0x00010002 here and 0x00030004
    // below, as the resource stores it.
    const DWORD major = MAKELONG(Version[1], Version[0]);
    const DWORD minor = MAKELONG(Version[3], Version[2]);
    EXPECT_THAT((std::vector{numbers->dwFileVersionMS, numbers->dwFileVersionLS, numbers->dwProductVersionMS,
                             numbers->dwProductVersionLS}),
                testing::ElementsAre(major, minor, major, minor));
    // The empty wide literal in front turns the narrow text of the macro into a wide one.
    EXPECT_STREQ(text(L"FileVersion"), L"" VERSION_TEXT);
    EXPECT_STREQ(text(L"ProductVersion"), L"" VERSION_TEXT);
    EXPECT_STREQ(text(L"CompanyName"), L"" MAKER_TEXT);
    EXPECT_STREQ(text(L"ProductName"), L"Qerit_FF_DTM");
    EXPECT_STREQ(text(L"OriginalFilename"), L"Qerit_FF_DTM.dll");
}
