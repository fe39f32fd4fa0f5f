#include "tests/control/Desk.h"

#include "online_ui/common/Resources.h"

using namespace testing;

namespace
{
constexpr wchar_t LibraryName[] = L"Qerit_FF_ZODOvovid.dll";
}  // namespace

using Server = CControlTest;

TEST_F(Server, UnloadsAfterTheLastControlAndOpensAgain)
{
    GoOnline();
    CoFreeUnusedLibrariesEx(0, 0);
    EXPECT_TRUE(GetModuleHandleW(LibraryName));

    screen.reset();
    WaitUntil(
        []
        {
            CoFreeUnusedLibrariesEx(0, 0);
            return !GetModuleHandleW(LibraryName);
        });

    OpenControl().Settle();  // no hook and no window class points into the former copy
    EXPECT_NE(screen->GetPage(), nullptr);
}

TEST_F(Server, DescribesItself)
{
    const IUnknownPtr control(L"Qerit_FF_ZODOvovid.UICtrl", nullptr, CLSCTX_INPROC_SERVER);
    IProvideClassInfo* provider = nullptr;
    ASSERT_EQ(control->QueryInterface(&provider), S_OK);
    const IUnknownPtr owner(static_cast<IUnknown*>(provider), false);

    ITypeInfoPtr type;
    _bstr_t name;
    ASSERT_EQ(provider->GetClassInfo(&type), S_OK);
    type->GetDocumentation(MEMBERID_NIL, name.GetAddress(), nullptr, nullptr, nullptr);
    EXPECT_EQ(Text(name), "UICtrl");

    const HMODULE library = GetModuleHandleW(LibraryName);
    EXPECT_TRUE(FindResourceW(library, MAKEINTRESOURCEW(VS_VERSION_INFO), RT_VERSION));
    EXPECT_TRUE(FindResourceW(library, MAKEINTRESOURCEW(IDB_TOOLBOX), RT_BITMAP));
}
