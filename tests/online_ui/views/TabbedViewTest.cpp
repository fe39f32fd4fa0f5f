/*
 * Drives a tabbed container with three inner pages through real mouse and tab messages, and checks
 * which page is shown, told to the controller, updated and asked for its state. The constructor
 * parses and shows the container, then keeps its view and the handle of its tab control for the
 * tests. ClickTab changes the page and GetShownField finds the field of the current one, so its
 * result has to be fetched anew after each change. One test builds a tab control directly to try
 * the other sides.
 */
#include "tests/online_ui/views/LayoutFixture.h"

#include "online_ui/views/GenericViews.h"
#include "tests/support/Parsed.h"
#include "tests/support/Picture.h"

using namespace testing;

namespace
{
class TabbedView : public CLayoutFixture
{
protected:
    TabbedView()
    {
        // Pages 11 and 12 have one field each, with tags 1 and 2. Page 13 has neither a label nor
        // a field, for the cases where there is nothing to name, focus or edit.
        const std::string column = " layoutManager='SingleColumnLayout'>";
        ParseViews("<TabbedContainer viewId='1'><GenericView viewId='11' label='Travel'" + column + Field(1) +
                   "</GenericView><GenericView viewId='12' label='Limits'" + column + Field(2) +
                   "</GenericView><GenericView viewId='13'/></TabbedContainer>");
        view = &Show(1);
        tabs = Bench::GetShownWindows(view->GetHwnd(), WC_TABCONTROLW).at(0);
    }

    // Hidden pages do not count, so the first visible edit window belongs to the current page. On
    // page 13 there is none and at() throws.
    HWND GetShownField() const { return Bench::GetShownWindows(view->GetHwnd(), WC_EDITW).at(0); }

    void ClickTab(int index)
    {
        RECT tab = {};
        TabCtrl_GetItemRect(tabs, index, &tab);
        // Tab rectangles and mouse messages both use the client coordinates of the tab control, so
        // nothing has to be converted. Five pixels inwards is clear of the tab's border.
        const LPARAM at = MAKELPARAM(tab.left + 5, tab.top + 5);
        SendMessageW(tabs, WM_LBUTTONDOWN, MK_LBUTTON, at);
        SendMessageW(tabs, WM_LBUTTONUP, 0, at);
    }

    std::wstring ReadTab(int index) const
    {
        wchar_t text[50] = {};
        TCITEMW tab = {};
        tab.mask = TCIF_TEXT;
        tab.pszText = text;
        tab.cchTextMax = std::size(text);
        TabCtrl_GetItem(tabs, index, &tab);
        return text;
    }

    IApplicationView* view = nullptr;
    HWND tabs = nullptr;
};
}  // namespace

TEST_F(TabbedView, ShowsOnePageAtATime)
{
    // The controller knows the container alone; the inner pages are not in its map. Its event
    // nevertheless carries the id of the inner page, 11.
    EXPECT_THAT(controller.views, ElementsAre(Key(1)));
    EXPECT_EQ(ReadTab(1), L"Limits");
    // A page without a label shows its element name.
    EXPECT_EQ(ReadTab(2), L"GenericView");
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("activated 11"));
    SavePicture(view->GetHwnd(), L"tabs");

    // The text holds data for both fields while page 11 is shown. The value 'b' is for a hidden
    // page and is not there when that page is opened below.
    Update(*view, Data(1, "value='a'") + Data(2, "value='b'"));
    EXPECT_EQ(Bench::ReadText(GetShownField()), L"a");

    ClickTab(1);
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("activated 12"));
    EXPECT_THAT(Bench::GetShownWindows(view->GetHwnd(), WC_EDITW), SizeIs(1));
    EXPECT_EQ(Bench::ReadText(GetShownField()), L"");
    EXPECT_EQ(
        Parsed(view->GetListOfControls()),
        Parsed(L"<ListOfControls id='12'><Control tag='2' showInstanceDatasetIcon='0'/></ListOfControls>"));
}

TEST_F(TabbedView, ThePageFillsWhatTheTabsLeave)
{
    Show(1, {500, 300});

    RECT tab = {};
    TabCtrl_GetItemRect(tabs, 0, &tab);
    const RECT page = GetWindowBounds(GetParent(GetShownField()));
    // Three pixels are left free at the left, right and bottom: 500 - 3 = 497 and 300 - 3 = 297.
    // The top lies five pixels more than a tab's height down.
    const RECT expected = {3, SizeOf(tab).cy + 5, 497, 297};
    EXPECT_TRUE(EqualRect(&page, &expected));
}

TEST_F(TabbedView, HasItsTabsOnAnySide)
{
    struct Case
    {
        const wchar_t* name;
        DWORD side;
        // In tenths of a degree: 900 is text that runs upwards, 2700 text that runs downwards.
        long escapement;
        LONG RECT::*edge;  // of the page, at the tabs
    };
    const Case cases[] = {
        {L"bottom", TCS_BOTTOM,               0,    &RECT::bottom},
        {L"left",   TCS_VERTICAL,             900,  &RECT::left  },
        {L"right",  TCS_VERTICAL | TCS_RIGHT, 2700, &RECT::right },
    };
    struct : ITabChangedHandler
    {
        void OnTabChanged(IApplicationView*, IApplicationView*) override {}
    } nobody;

    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        const Bench::CTopWindow top({300, 200});
        CTabbedControl control(nobody);
        control.Create(top.GetHandle(), c.side);
        auto page = std::make_unique<CGenericTabbedPage>();
        page->Create(top.GetHandle());
        control.AddPage(L"Travel", std::move(page));
        // With the control at 0, 0 of its parent, the page's bounds and the tab's rectangle can be
        // compared directly.
        SetWindowBounds(control.GetHandle(), {0, 0, 300, 200});
        SavePicture(top.GetHandle(), c.name);

        LOGFONTW font = {};
        GetObjectW(reinterpret_cast<HFONT>(control.Send(WM_GETFONT)), sizeof font, &font);
        EXPECT_EQ(font.lfEscapement, c.escapement);

        RECT tab = {}, overlap = {};
        TabCtrl_GetItemRect(control.GetHandle(), 0, &tab);
        const RECT bounds = GetWindowBounds(control.GetCurrentPage()->GetHwnd());
        RECT expected = {3, 3, 297, 197};
        // The shorter side of a tab is its thickness, whichever way it is turned. With a thickness
        // of 20 the band is 25, so a left edge moves from 3 to 25 and a bottom edge from 197 to
        // 175. The other three edges keep their margin of 3.
        const long band = std::min(SizeOf(tab).cx, SizeOf(tab).cy) + 5;
        expected.*c.edge += c.edge == &RECT::left ? band - 3 : 3 - band;
        EXPECT_TRUE(EqualRect(&bounds, &expected));
        EXPECT_FALSE(IntersectRect(&overlap, &bounds, &tab));
    }
}

TEST_F(TabbedView, TakesTheFocusAlong)
{
    Bench::Click(GetShownField());

    TabCtrl_SetCurFocus(tabs, 1);  // a click may take the focus itself
    // The focus was in the field of page 11 and must move to the field of page 12, not stay in a
    // hidden window. Page 13 has no field to take it, so it goes to the tabs.
    EXPECT_EQ(GetFocus(), GetShownField());
    TabCtrl_SetCurFocus(tabs, 2);
    EXPECT_EQ(GetFocus(), tabs);
}

TEST_F(TabbedView, AnswersForItsHiddenPagesToo)
{
    // Field 1 is modified while its page is shown and then hidden by the click, so the container
    // can answer true only by asking its hidden pages as well.
    Update(*view, Data(1, "modified='1'"));
    ClickTab(1);
    EXPECT_TRUE(view->HasModifiedValidControl());
    EXPECT_FALSE(view->HasInvalidWritableControl());

    Update(*view, Data(2, "semanticError='No'"));
    ClickTab(2);
    EXPECT_TRUE(view->HasInvalidWritableControl());
    EXPECT_EQ(view->GetViewState(), StateInvalid);
    EXPECT_EQ(Text(view->GetViewStateInfo().tag), "2");
    // The tag comes from the field on page 12, but the view id is that of the container, since
    // that is the view the controller knows.
    EXPECT_EQ(view->GetViewStateInfo().viewId, 1);

    // The permission goes away while page 13 is shown. When page 11 comes back its field must
    // already refuse input, so the overwritten text stays empty.
    controller.canModifyParameters = false;
    view->UpdateEditState();
    ClickTab(0);
    Bench::Overwrite(GetShownField(), L"b");
    EXPECT_EQ(Bench::ReadText(GetShownField()), L"");
}

TEST_F(TabbedView, MayEndWhileItsTabChanges)
{
    // The click's own event destroys the container while the tab control is still handling the
    // mouse. After that the view pointer must not be used, so just the old window handle is
    // checked.
    controller.onEvent = [&](CUIEventBase&) { controller.RemoveAllViews(); };

    ClickTab(1);

    EXPECT_FALSE(IsWindow(tabs));
}

TEST_F(TabbedView, AsksForNothingWithoutPages)
{
    ParseViews("<TabbedContainer viewId='2'/>");
    // Drops the events of the fixture's container, so that the last check sees those of the empty
    // one alone.
    controller.TakeEvents();
    IApplicationView& empty = Show(2);
    Update(empty, Data(1, "value='a'"));
    empty.Deactivate();

    // With no inner page to name, the list carries the container's own id.
    EXPECT_EQ(Parsed(empty.GetListOfControls()), Parsed(L"<ListOfControls id='2'/>"));
    EXPECT_THAT(controller.TakeEvents(), IsEmpty());
}
