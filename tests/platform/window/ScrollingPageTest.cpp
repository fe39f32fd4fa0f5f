#include "platform/window/ScrollingPage.h"

#include <gtest/gtest.h>

#include "bench/screen/TopWindow.h"

namespace
{
class ScrollingPage : public testing::Test
{
protected:
    static constexpr int DialogId = 2;

    ScrollingPage()
    {
        page.Create(DialogId, top.GetHandle());
        Resize(300, 200);
        child =
            CreateChildWindow(page.GetHandle(), {.className = WC_EDIT, .bounds = MakeRect(10, 500, 50, 20)});
    }

    void Resize(long width, long height) { SetWindowBounds(page.GetHandle(), MakeRect(0, 0, width, height)); }
    long GetVisibleHeight() const { return GetClientSize(page.GetHandle()).cy; }

    // Where the page, its bar and its child say that it stands, if they agree.
    long GetScrolled() const
    {
        EXPECT_EQ(GetWindowBounds(child).top, 500 - page.GetOffset().y);
        EXPECT_EQ(GetScrollPos(page.GetHandle(), SB_VERT), page.GetOffset().y);
        return page.GetOffset().y;
    }

    Bench::CTopWindow top{
        {400, 300}
    };
    CScrollingPage page;
    HWND child = nullptr;
};
}  // namespace

TEST_F(ScrollingPage, ShowsTheBarsThatItNeeds)
{
    struct Case
    {
        const char* name;
        SIZE content;
        bool horizontal;
        bool vertical;
    };
    const Case cases[] = {
        {"too high",                      {100, 201}, false, true },
        {"too wide",                      {301, 100}, true,  false},
        {"no room beside the other bar",  {295, 201}, true,  true },
        {"no room above the other bar",   {301, 195}, true,  true },
        {"just fits once both bars went", {300, 200}, false, false},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        page.SetContentSize(c.content);
        EXPECT_EQ(HasWindowStyle(page.GetHandle(), WS_HSCROLL), c.horizontal);
        EXPECT_EQ(HasWindowStyle(page.GetHandle(), WS_VSCROLL), c.vertical);
    }
}

TEST_F(ScrollingPage, FollowsBarAndWheelWithinItsContent)
{
    page.SetContentSize({100, 1000});

    page.Send(WM_VSCROLL, SB_PAGEDOWN);
    EXPECT_EQ(GetScrolled(), 200);
    page.Send(WM_VSCROLL, SB_LINEDOWN);
    const long line = GetScrolled() - 200;
    EXPECT_GT(line, 0);
    page.Send(WM_MOUSEWHEEL, MAKEWPARAM(0, -WHEEL_DELTA));
    EXPECT_EQ(GetScrolled(), 200 + 4 * line);

    page.Send(WM_VSCROLL, SB_BOTTOM);
    page.Send(WM_VSCROLL, SB_LINEDOWN);
    EXPECT_EQ(GetScrolled(), 800);
    page.Send(WM_VSCROLL, SB_TOP, reinterpret_cast<LPARAM>(child));  // a child's bar
    EXPECT_EQ(GetScrolled(), 800);
    page.ScrollTo({50, -5});
    EXPECT_EQ(GetScrolled(), 0);
    EXPECT_EQ(page.GetOffset().x, 0);
}

TEST_F(ScrollingPage, ScrollsBackAsItGrows)
{
    page.SetContentSize({100, 600});
    page.ScrollTo({0, 400});

    Resize(300, 250);
    EXPECT_EQ(GetScrolled(), 350);
    Resize(300, 600);
    EXPECT_EQ(GetScrolled(), 0);
}

TEST_F(ScrollingPage, BringsAChildIntoView)
{
    page.SetContentSize({100, 1000});
    for (const long from : {0, 800})
    {
        page.ScrollTo({0, from});
        page.ScrollIntoView(child);
        EXPECT_EQ(GetScrolled(), 520 - GetVisibleHeight());
    }

    page.ScrollTo({0, 450});
    page.ScrollIntoView(child);
    EXPECT_EQ(GetScrolled(), 450);
}
