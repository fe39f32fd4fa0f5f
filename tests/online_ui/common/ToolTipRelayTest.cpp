#include "online_ui/common/ToolTipRelay.h"

#include <gtest/gtest.h>

#include "bench/frame/Wait.h"
#include "bench/screen/TopWindow.h"

namespace
{
class CCountingToolTip : public CWindow
{
public:
    int relayed = 0;

private:
    MessageResult OnMessage(const WindowMessage& message) override
    {
        relayed += message.id == TTM_RELAYEVENT && reinterpret_cast<MSG*>(message.lParam)->wParam == MK_SHIFT;
        return {};
    }
};
}  // namespace

TEST(ToolTipRelay, PassesOnTheMouseOverTheChildrenOfARegisteredOwner)
{
    const Bench::CTopWindow top({100, 100});
    const HWND page = CreateChildWindow(top.GetHandle(), {.className = WC_STATICW});
    const HWND tool = CreateChildWindow(page, {.className = WC_STATICW});
    CCountingToolTip toolTip;
    toolTip.Create(top.GetHandle(), {.className = WC_STATICW});
    const HWND handle = toolTip.GetHandle();
    const auto isRelayed = [&](HWND window, UINT message)
    {
        PostMessageW(window, message, MK_SHIFT, 0);  // the key tells ours from those of the real mouse
        Bench::DispatchMessages();
        // Resets the count for the next call. Exactly one is asked for, since a hook installed
        // twice must not relay twice.
        return std::exchange(toolTip.relayed, 0) == 1;
    };

    InstallToolTipRelayHook();
    InstallToolTipRelayHook();
    EXPECT_TRUE(RegisterToolTipRelay(page, &handle));
    // The same handle is already registered for page, so a second owner is refused.
    EXPECT_FALSE(RegisterToolTipRelay(top.GetHandle(), &handle));
    RemoveToolTipRelayHook();  // one of two controls ends
    EXPECT_TRUE(isRelayed(tool, WM_MOUSEMOVE));
    EXPECT_FALSE(isRelayed(page, WM_MOUSEMOVE));
    EXPECT_FALSE(isRelayed(tool, WM_KEYUP));

    EXPECT_TRUE(UnregisterToolTipRelay(&handle));
    EXPECT_FALSE(isRelayed(tool, WM_MOUSEMOVE));

    EXPECT_TRUE(RegisterToolTipRelay(page, &handle));
    RemoveToolTipRelayHook();
    EXPECT_FALSE(isRelayed(tool, WM_MOUSEMOVE));
    // Removing the last hook has dropped the registration as well.
    EXPECT_FALSE(UnregisterToolTipRelay(&handle));
}
