/*
 * Runs short layout texts through the parser and checks what comes of them in real windows: the
 * navigation tree and its selection, the pages in the controller's map, label widths, positions
 * and column dividers. Entry and ParseEntries build texts for the navigation area, while the
 * fixture's ParseViews, ShowPage and Field do the same for pages. Several tests parse more than
 * once against the same controller and tree, so a later text meets the state that an earlier one
 * left behind.
 */
#include "tests/online_ui/views/LayoutFixture.h"

#include "online_ui/common/TextExtent.h"
#include "tests/support/Picture.h"

using namespace testing;

namespace
{
class LayoutDescriptionParser : public CLayoutFixture
{
protected:
    // Children go inside the element, so nested calls make a tree: Entry(1, "Setup", Entry(2,
    // "Limits")) gives the paths Setup and Setup/Limits.
    static std::string Entry(long viewId, const std::string& label, const std::string& children = {})
    {
        return "<Entry label='" + label + "' assignedApplicationViewId='" + std::to_string(viewId) + "'>" +
               children + "</Entry>";
    }

    void ParseEntries(const std::string& entries)
    {
        Parse("<NavigationArea>" + entries + "</NavigationArea>");
    }
    std::wstring GetSelection() const { return Bench::GetSelectedPath(tree.GetHandle()); }

    // Measures the label's window, not its text, so the result is the width that the layout has
    // given it.
    long GetLabelWidth(long controlId, long viewId) const
    {
        return GetClientSize(GetControl(controlId, viewId).GetLabelWindow()).cx;
    }
};

std::vector<RECT> FindDividers(HWND page)
{
    std::vector<RECT> dividers;
    for (HWND window : Bench::GetShownWindows(page, WC_STATICW))
    {
        // The type of a static control is a number in the low bits, not a set of flags, so it is
        // masked out and compared as a whole. SS_ETCHEDVERT (0x11) shares a bit with
        // SS_ETCHEDFRAME (0x12), and a mere test for common bits would take both.
        if ((GetWindowLongW(window, GWL_STYLE) & SS_TYPEMASK) == SS_ETCHEDVERT)
            dividers.push_back(GetWindowBounds(window));
    }
    return dividers;
}
}  // namespace

TEST_F(LayoutDescriptionParser, BuildsTheTreeAndOpensItsFirstPage)
{
    ParseEntries(
        Entry(1, "Setup", Entry(2, "Limits", Entry(3, "Low")) + Entry(4, "Mode")) +
        "<Entry label='Alarms' assignedApplicationViewId='5' tag='T' dataStatus='4' semanticError='No'/>");

    EXPECT_THAT(Bench::GetTreePaths(tree.GetHandle()),
                ElementsAre(L"Setup", L"Setup/Limits", L"Setup/Limits/Low", L"Setup/Mode", L"Alarms"));
    // Nobody has selected an entry, so this single event comes from the parser opening the first
    // one by itself.
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("show 1"));
    EXPECT_EQ(GetFocus(), tree.GetHandle());

    // The last entry is written out because Entry has no room for a tag or a state. Its dataStatus
    // of 4 has to arrive as StateInvalid.
    const NavigationEntry* alarms = tree.FindEntryByTag(L"T");
    ASSERT_NE(alarms, nullptr);
    EXPECT_EQ(alarms->viewId, 5);
    EXPECT_EQ(alarms->ownState, StateInvalid);
    EXPECT_EQ(Text(alarms->semanticError), "No");
}

TEST_F(LayoutDescriptionParser, KeepsTheSelectionWhileItsPageHasAnEntry)
{
    ParseEntries(Entry(1, "Setup") + Entry(2, "Mode"));
    tree.SelectView(2);

    // An area without entries leaves the selection alone. The next text moves view 2 to another
    // level under another label, and the selection follows the view id, not the path. The last
    // text has no entry for view 2, so nothing is selected, not even the new first entry.
    ParseEntries("");
    EXPECT_EQ(GetSelection(), L"Mode");
    ParseEntries(Entry(1, "Einrichten", Entry(2, "Betriebsart")));
    EXPECT_EQ(GetSelection(), L"Einrichten/Betriebsart");
    ParseEntries(Entry(7, "Blocks"));
    EXPECT_EQ(GetSelection(), L"");
}

TEST_F(LayoutDescriptionParser, HidesTheTreeOnlyForAOne)
{
    // The text 'true' does not count as a one. After '1' has hidden the tree, a later '0' does not
    // bring it back, so the order of these calls matters.
    Parse("<NavigationArea hide='true'/>");
    EXPECT_FALSE(controller.isNavigationHidden);
    Parse("<NavigationArea hide='1'/>");
    Parse("<NavigationArea hide='0'/>");
    EXPECT_TRUE(controller.isNavigationHidden);
}

TEST_F(LayoutDescriptionParser, ReplacesOnlyThePagesThatComeAgain)
{
    // The remark and the OverwriteSize element between the views must not become pages or stop the
    // parser: the keys checked below are just 1 and 2.
    ParseViews("<GenericView viewId='1'/><!-- a remark --><OverwriteSize/><GenericView viewId='2'/>");
    const HWND first = GetPage(1).GetHwnd();
    const HWND second = GetPage(2).GetHwnd();

    // Page 2 comes again with a field and gets a new window, while page 1 is not mentioned and
    // keeps its own. Element names are case-sensitive, so the lower-case one adds no page 3.
    ParseViews("<GenericView viewId='2'>" + Field(8) + "</GenericView><genericview viewId='3'/>");
    // This text is not well-formed XML. It must neither throw nor touch page 1, whose id it names.
    ParseViews("<GenericView viewId='1'");

    EXPECT_THAT(controller.views, ElementsAre(Key(1), Key(2)));
    EXPECT_TRUE(IsWindow(first));
    EXPECT_FALSE(IsWindow(second));
    EXPECT_NE(GetPage(2).GetControl(8), nullptr);
}

TEST_F(LayoutDescriptionParser, SizesTheLabelsOfOnePageOnly)
{
    ParseViews("<GenericView viewId='1' autoSizeLables='true'>" + Field(1) +
               "<FdtTextControl label='Longer label'/></GenericView><GenericView viewId='2'>" + Field(1) +
               "</GenericView>");

    // Field 1 has the short label "1" but gets the width of the widest label on its page. Page 2
    // did not ask for this and stays at 200.
    EXPECT_EQ(GetLabelWidth(1, 1), GetTextWidth(GetPage(1).GetHwnd(), L"Longer label"));
    EXPECT_EQ(GetLabelWidth(1, 2), 200);
}

TEST_F(LayoutDescriptionParser, APageThatIsBuiltMeanwhileHasLabelsOfItsOwnWidth)
{
    struct CFactory : ICustomFdtControlFactory
    {
        std::unique_ptr<IFdtControl> CreateControl(IXMLDOMNode*, IApplicationView&, IUIController&) override
        {
            build();
            return nullptr;
        }
        std::function<void()> build;
    } factory;
    // Building page 1 reaches the Other element first, which asks this factory, and page 2 is then
    // parsed from start to end before field 1 of page 1 exists. Label widths kept in one place for
    // both pages would get mixed up here. The function is set from outside because a local class
    // cannot use the test's own this.
    factory.build = [&] { ParseViews("<GenericView viewId='2'>" + Field(1) + "</GenericView>"); };
    controller.customControlFactory = &factory;

    ParseViews("<GenericView viewId='1' autoSizeLables='1'><Other/>" + Field(1) + "</GenericView>");
    EXPECT_EQ(GetLabelWidth(1, 1), GetTextWidth(GetPage(1).GetHwnd(), L"1"));
    EXPECT_EQ(GetLabelWidth(1, 2), 200);
}

TEST_F(LayoutDescriptionParser, AFailureKeepsThePagesBeforeItAndNothingElse)
{
    // The failures come at different depths: at a page's own attribute, at its second field when
    // the first one exists, and at the second inner page of a container when the first one exists.
    const std::string failures[] = {
        "<GenericView viewId='2' autoSizeLables='yes'/>",
        "<GenericView viewId='2' autoSizeLables='1'>" + Field(1) + Field(2, "groupType='x'") +
            "</GenericView>",
        "<TabbedContainer viewId='2' autoSizeLables='1'><GenericView/><GenericView autoSizeLables='yes'/>"
        "</TabbedContainer>",
    };
    for (const std::string& failure : failures)
    {
        SCOPED_TRACE(failure);
        // Without this, page 1 of the previous round would still be there and could satisfy the
        // check below.
        controller.RemoveAllViews();
        EXPECT_THROW(ParseViews("<GenericView viewId='1'/>" + failure + "<GenericView viewId='3'/>"),
                     std::runtime_error);

        EXPECT_THAT(controller.views, ElementsAre(Key(1)));
        // #32770 is the window class of dialogs. The search starts behind page 1 among its
        // siblings, so it would find the window of a half-built page even though the map does not
        // know it.
        EXPECT_EQ(FindWindowExW(controller.window.GetHandle(), GetPage(1).GetHwnd(), L"#32770", nullptr),
                  nullptr);
    }
    // An empty number fails with another type: std::invalid_argument is a std::logic_error, so a
    // handler for the std::runtime_error above would not catch it.
    EXPECT_THROW(ParseEntries("<Entry dataStatus=''/>"), std::invalid_argument);
}

TEST_F(LayoutDescriptionParser, ChoosesTheLayoutManagerByItsExactName)
{
    struct Case
    {
        const char* attributes;
        long top;
        bool isMeasured;
    };
    // The field asks for y = 90. Both column layouts ignore that and put it at 20, while a page
    // without the attribute obeys it. The lower-case name also leaves the field at 90, but then
    // the content height does not reach down to the field's lower edge.
    const Case cases[] = {
        {"layoutManager='SingleColumnLayout'", 20, true },
        {"layoutManager='DoubleColumnLayout'", 20, true },
        {"",                                   90, true },
        {"layoutManager='singlecolumnlayout'", 90, false},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.attributes);
        const auto& page = ShowPage(Field(1, "", "<Location y='90'/>"), c.attributes);

        EXPECT_EQ(GetControl(1).GetPosition().y, c.top);
        EXPECT_EQ(page.GetContentSize().cy >= c.top + GetControl(1).GetSize().cy, c.isMeasured);
    }
}

TEST_F(LayoutDescriptionParser, DividesTwoColumnsUnlessItReadsZero)
{
    // Field 2 goes to the second column without a new row, so it has to end up at the same height
    // as field 1.
    const std::string controls =
        "<FdtCaptionControl label='Travel'><OverwriteSize controlWidth='99'/></FdtCaptionControl>" +
        Field(1) + Field(2, "", "<Location column='1' newRow='0'/>");
    // A missing attribute means no divider, just like '0', but an attribute that is there and
    // empty gives one.
    const std::pair<const char*, size_t> cases[] = {
        {"",                    0},
        {"verticalDivider='0'", 0},
        {"verticalDivider=''",  1},
        {"verticalDivider='2'", 1},
    };
    for (const auto& [attribute, count] : cases)
    {
        auto& page = ShowPage(controls, std::string("layoutManager='DoubleColumnLayout' ") + attribute);
        // Asking for the layout explicitly must leave one divider, not add another to one that is
        // already there.
        page.RecalcLayout();
        EXPECT_THAT(FindDividers(page.GetHwnd()), SizeIs(count)) << attribute;
    }

    // Page 1 is still the one from the last case, which has a divider. It is now made wide enough
    // for measuring both columns.
    SavePicture(Show(1, {1000, 200}).GetHwnd(), L"two columns");
    const RECT divider = FindDividers(GetPage(1).GetHwnd()).at(0);
    EXPECT_EQ(divider.left, GetControl(1).GetSize().cx + 66);
    EXPECT_EQ(divider.top, 20);
    EXPECT_EQ(divider.bottom, GetPage(1).GetContentSize().cy);
    EXPECT_EQ(GetControl(2).GetPosition().y, GetControl(1).GetPosition().y);
}
