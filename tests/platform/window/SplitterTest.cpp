#include "platform/window/Splitter.h"

#include <gmock/gmock.h>

#include "bench/screen/TopWindow.h"

namespace
{
class Splitter : public testing::Test
{
protected:
    Splitter()
    {
        splitter.Create(top.GetHandle());
        left = CreateChildWindow(splitter.GetHandle(), {.className = WC_EDITW});
        right = CreateChildWindow(splitter.GetHandle(), {.className = WC_EDITW});
        splitter.SetLeftPane(left);
        splitter.SetRightPane(right);
        SetWidth(400);
        splitter.SetPosition(100);
    }

    void SetWidth(int client)
    {
        SetWindowBounds(splitter.GetHandle(), {0, 0, client + 2 * GetSystemMetrics(SM_CXEDGE), 100});
    }
    void Mouse(UINT id, int x) { splitter.Send(id, 0, MAKELPARAM(x, 50)); }
    void ExpectBarAt(long x) const
    {
        EXPECT_EQ(GetWindowBounds(left).right, x);
        EXPECT_EQ(GetWindowBounds(right).left, x + CSplitterWindow::BarWidth);
        EXPECT_EQ(GetWindowBounds(right).right, GetClientSize(splitter.GetHandle()).cx);
    }

    const Bench::CTopWindow top{
        {900, 100}
    };
    CSplitterWindow splitter;
    HWND left;
    HWND right;
};
}  // namespace

TEST_F(Splitter, MovesThePanesWhenTheBarIsLetGo)
{
    struct Case
    {
        const char* name;
        int from, to;
        long bar;
    };
    const Case cases[] = {
        {"to the right",     102, 252, 250                            },
        {"a click",          102, 102, 100                            },
        {"beside the bar",   110, 300, 100                            },
        {"out on the left",  100, -30, 0                              },
        {"out on the right", 100, 700, 400 - CSplitterWindow::BarWidth},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        splitter.SetPosition(100);
        Mouse(WM_LBUTTONDOWN, c.from);
        Mouse(WM_MOUSEMOVE, c.to);
        ExpectBarAt(100);
        Mouse(WM_LBUTTONUP, c.to);
        ExpectBarAt(c.bar);
        EXPECT_EQ(GetCapture(), nullptr);
    }
}

TEST_F(Splitter, StaysAfterADoubleClickOrAnInterruptedDrag)
{
    Mouse(WM_LBUTTONDBLCLK, 101);
    Mouse(WM_LBUTTONUP, 101);
    Mouse(WM_LBUTTONDOWN, 101);
    ReleaseCapture();
    Mouse(WM_LBUTTONUP, 300);
    ExpectBarAt(100);
    EXPECT_EQ(FindWindowExW(splitter.GetHandle(), nullptr, WC_STATICW, nullptr), nullptr)
        << "The ghost is left";
}

TEST_F(Splitter, KeepsTheSharesThroughAnySizeAndWhileAPaneIsHidden)
{
    SetWidth(0);
    SetWidth(800);
    ExpectBarAt(200);

    splitter.HideLeftPane(true);
    EXPECT_FALSE(IsWindowVisible(left));
    EXPECT_EQ(SizeOf(GetWindowBounds(right)).cx, 800);
    SetWidth(600);
    splitter.HideLeftPane(false);
    EXPECT_TRUE(IsWindowVisible(left));
    ExpectBarAt(150);
}
