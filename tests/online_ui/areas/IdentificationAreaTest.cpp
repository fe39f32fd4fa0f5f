#include "online_ui/areas/IdentificationArea.h"

#include "tests/online_ui/areas/AreaTest.h"

namespace
{
class CAreaWithoutBrowser : public CIdentificationArea
{
public:
    using CIdentificationArea::CIdentificationArea;

    std::string opened;

private:
    void OpenInBrowser(const _bstr_t& address) override { opened += Text(address); }
};

class IdentificationArea : public CAreaTest<CAreaWithoutBrowser>
{
protected:
    IdentificationArea() { area->SetLogoFile(WriteBitmap(directory, {100, 40})); }

    CBlankView& SetView(long width)
    {
        auto view = std::make_unique<CBlankView>(1000, area->GetHwnd(), width);
        CBlankView& kept = *view;
        area->SetView(std::move(view));
        return kept;
    }

    const CTemporaryDirectory directory;
    const HWND logo = Bench::GetShownWindows(GetWindow()).back();
};

TEST_F(IdentificationArea, HostsItsView)
{
    area->UpdateUI(UINotifyValueChanged, L"1");
    const CBlankView& view = SetView(300);
    area->UpdateUI(UINotifyValueChanged, L"2");
    EXPECT_EQ(view.notifications, Events{"100 2"});
    EXPECT_TRUE(view.IsActivated() && IsWindowVisible(view.GetHwnd()));
    const RECT bounds = GetWindowBounds(view.GetHwnd()), expected = {0, 0, 300, area->GetHeight()};
    EXPECT_TRUE(EqualRect(&bounds, &expected));

    area->ShowView(false);
    SetWidth(700);
    EXPECT_FALSE(IsWindowVisible(view.GetHwnd()));
}

TEST_F(IdentificationArea, ShowsTheLogoWhereTheViewLeavesRoom)
{
    SetView(300);
    SetWidth(400);
    EXPECT_FALSE(IsWindowVisible(logo));

    SetWidth(500);
    const Bench::CPicture picture(GetWindow());
    EXPECT_EQ(picture.GetColour(397, 42), Red);
    EXPECT_EQ(picture.GetColour(396, 42), RGB(255, 255, 255));
}

TEST_F(IdentificationArea, ShrinksALogoThatIsTooHigh)
{
    const long height = area->GetHeight() - 6;
    area->SetLogoFile(WriteBitmap(directory, {100, 2 * height}));
    EXPECT_EQ(GetClientSize(logo).cx, 50);
    EXPECT_EQ(GetClientSize(logo).cy, height);
    EXPECT_EQ(Bench::CPicture(GetWindow()).GetColour(790, height), Red);

    area->SetLogoFile(directory.GetPath(L"missing.bmp"));
    EXPECT_EQ(Bench::CPicture(GetWindow()).GetColour(790, height), RGB(255, 255, 255));
}

TEST_F(IdentificationArea, OpensWebAddressesOnly)
{
    const std::pair<const wchar_t*, std::string> cases[] = {
        {L"http://example.com/A",       "http://example.com/A"  },
        {L"HTTPS://example.com",        "HTTPS://example.com"   },
        {L"www.example.com",            "http://www.example.com"},
        {L"",                           ""                      },
        {L"cmd.exe",                    ""                      },
        {L"file://server/http://a.exe", ""                      },
    };
    for (const auto& [homePage, opened] : cases)
    {
        SCOPED_TRACE(Text(homePage));
        area->SetHomePage(homePage);
        EXPECT_EQ(ShowsHand(logo), !opened.empty());
        Bench::Click(logo);
        EXPECT_EQ(std::exchange(area->opened, {}), opened);
    }

    area->SetHomePage(L"www.example.com");
    controller.isPrivateDialogEnabled = false;
    Bench::Click(logo);
    EXPECT_EQ(area->opened, "");
}
}  // namespace
