/*
 * Checks the library of the control as a COM server: it is unloaded after its last control and can
 * be loaded again, it describes its class and carries its resources, and its failures reach a
 * debugger. For the last, a vectored exception handler collects the debug output, which Windows
 * raises as an exception inside the process.
 */
#include "tests/control/Desk.h"

#include "framework/foundation/UINotificationId.h"
#include "online_ui/common/Resources.h"

using namespace testing;

namespace
{
constexpr wchar_t LibraryName[] = L"Qerit_FF_ZODOvovid.dll";

// What a debugger of this process would show.
class CDebuggerOutput
{
public:
    CDebuggerOutput() { s_text.clear(); }
    ~CDebuggerOutput() { RemoveVectoredExceptionHandler(m_handler); }
    CDebuggerOutput(const CDebuggerOutput&) = delete;
    CDebuggerOutput& operator=(const CDebuggerOutput&) = delete;

    const std::string& Get() const { return s_text; }

private:
    static LONG CALLBACK Take(EXCEPTION_POINTERS* exception)
    {
        const EXCEPTION_RECORD& record = *exception->ExceptionRecord;
        if (record.ExceptionCode == DBG_PRINTEXCEPTION_C)
            s_text += reinterpret_cast<const char*>(record.ExceptionInformation[1]);
        // Passes the exception on, so that the system deals with the debug output as it would
        // without this handler.
        return EXCEPTION_CONTINUE_SEARCH;
    }

    // Static, as the handler is given no context pointer. Hence only one object may live at a
    // time, and the constructor clears what an earlier one has left.
    static inline std::string s_text;
    void* const m_handler = AddVectoredExceptionHandler(TRUE, Take);
};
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
    // The false takes over the reference that QueryInterface has added; another AddRef would never
    // be released.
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

TEST_F(Server, TellsTheDebuggerWhatFails)
{
    Create();
    OpenControl().Settle();
    const CDebuggerOutput output;
    const IUpdateUIPtr control = screen->window->GetControl();
    EXPECT_EQ(control->UpdateUI(UINotifyDTMInfo, _variant_t(L"<DTMInfo")), E_FAIL);
    EXPECT_THAT(output.Get(), HasSubstr("Invalid XML format"));
}
