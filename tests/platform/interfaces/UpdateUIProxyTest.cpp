/*
 * Checks that notifications reach a control in both situations: where the registry names a proxy
 * class for IUpdateUI, which must then stay in use, and where it names none. CFdtLibraryAlone
 * redirects HKEY_CLASSES_ROOT to make the second situation. The order of the steps matters,
 * because what COM has once learned about an interface outlasts the redirection.
 */
#include "platform/interfaces/UpdateUIProxy.h"

#include <gmock/gmock.h>

#include "framework/dtm/UIManager.h"
#include "tests/support/RecordingControl.h"
#include "tests/support/RecordingNotification.h"

// COM keeps a proxy for the rest of the process, so this test has its program to itself.

namespace
{
// For this process alone, the registry of a machine with a frame application and no satellite library.
class CFdtLibraryAlone
{
public:
    CFdtLibraryAlone()
    {
        RegDeleteTreeW(HKEY_CURRENT_USER, Name);
        EXPECT_EQ(RegCreateKeyW(HKEY_CURRENT_USER, Name, &m_classes), ERROR_SUCCESS);
        if (RegOverridePredefKey(HKEY_CLASSES_ROOT, m_classes) != ERROR_SUCCESS)
            throw std::runtime_error("The registry of the other tests would be changed.");

        ITypeLibPtr library;
        // Registers the library's interfaces under the redirected root, so the override above has
        // to be in force by now.
        EXPECT_EQ(LoadTypeLibEx(L"C:\\Fdt.tlb", REGKIND_REGISTER, &library), S_OK);
    }
    ~CFdtLibraryAlone()
    {
        RegOverridePredefKey(HKEY_CLASSES_ROOT, nullptr);
        RegCloseKey(m_classes);
        RegDeleteTreeW(HKEY_CURRENT_USER, Name);
    }

private:
    static constexpr const wchar_t* Name = L"UpdateUIProxyTest";
    HKEY m_classes = nullptr;
};

// Stays CLSID_NULL when no class is registered, so two results can be compared in either case.
CLSID GetProxyClass(const IID& interfaceId)
{
    CLSID proxy = CLSID_NULL;
    CoGetPSClsid(interfaceId, &proxy);
    return proxy;
}

// Packs the interface for another thread without ever unpacking it, which works only if COM finds
// a way to marshal it. The data in the stream holds a reference to the object, so it has to be
// released explicitly.
bool CanLeaveItsApartment(IUnknown* object, const IID& interfaceId)
{
    IStreamPtr stream;
    if (FAILED(CoMarshalInterThreadInterfaceInStream(interfaceId, object, &stream))) return false;
    return SUCCEEDED(CoReleaseMarshalData(stream));
}

void ExpectNotificationsToArrive()
{
    CRecordingNotification frame;
    const CRecordingControl::CPointer control;
    CUIManager manager;
    manager.Initialize({}, frame);
    manager.RegisterControl(L"View", L"1", control);
    manager.NotifyAllControls(110, L"<Changed/>");
    // An empty text must arrive too, as the second update.
    manager.NotifyAllControls(-1, {});

    // Delivery may take a moment, so the updates are taken only after both have come.
    ASSERT_TRUE(control->WaitForUpdates(2));
    using Update = CRecordingControl::Update;
    EXPECT_THAT(control->TakeUpdates(), testing::ElementsAre(Update{110, "<Changed/>"}, Update{-1, ""}));
}

TEST(UpdateUIProxy, CarriesTheNotificationsOnlyWhereNoOtherIsRegistered)
{
    const CLSID registered = GetProxyClass(__uuidof(IUpdateUI));
    ExpectNotificationsToArrive();
    // Sending notifications must not replace a class that was already registered.
    EXPECT_TRUE(GetProxyClass(__uuidof(IUpdateUI)) == registered);
    {
        const CFdtLibraryAlone registry;
        // The first check shows that marshalling works under the redirected registry, so the
        // refusal in the second one is due to IUpdateUI alone. Both come before the notifications,
        // which could change the answer.
        ASSERT_TRUE(CanLeaveItsApartment(CRecordingControl::CPointer(), __uuidof(IDtmActiveXControl)));
        ASSERT_FALSE(CanLeaveItsApartment(CRecordingControl::CPointer(), __uuidof(IUpdateUI)));

        ExpectNotificationsToArrive();
        ExpectNotificationsToArrive();  // a second DTM object in the same apartment
    }
    SCOPED_TRACE("a satellite library has been installed meanwhile");
    // The redirection is over, so the registry may name a class of its own again, and the
    // notifications have to arrive all the same.
    ExpectNotificationsToArrive();
}
}  // namespace
