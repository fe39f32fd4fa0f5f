#include "tests/online_ui/views/LayoutFixture.h"

#include "tests/support/Parsed.h"

using namespace testing;

namespace
{
class ApplicationView : public CLayoutFixture
{
protected:
    std::wstring ReadField(long id) const { return Bench::ReadText(GetControl(id).GetInputWindow()); }
};

// The thread's only tooltip window.
HWND FindToolTip()
{
    const auto isToolTip = [](HWND window, LPARAM found) CALLBACK -> BOOL
    {
        if (Bench::IsOfClass(window, TOOLTIPS_CLASSW) &&
            SendMessageW(window, TTM_GETMAXTIPWIDTH, 0, 0) == 300)
            *reinterpret_cast<HWND*>(found) = window;
        return TRUE;
    };
    HWND found = nullptr;
    EnumThreadWindows(GetCurrentThreadId(), isToolTip, reinterpret_cast<LPARAM>(&found));
    return found;
}

std::vector<std::wstring> ReadToolTips()
{
    std::vector<std::wstring> texts;
    wchar_t text[100] = {};
    TTTOOLINFOW tool = {};
    tool.cbSize = TTTOOLINFOW_V2_SIZE;
    tool.lpszText = text;
    while (SendMessageW(FindToolTip(), TTM_ENUMTOOLSW, texts.size(), reinterpret_cast<LPARAM>(&tool)))
        texts.push_back(text);
    return texts;
}
}  // namespace

TEST_F(ApplicationView, AsksForItsTaggedControlsInTheOrderOfTheirIds)
{
    const auto& page =
        ShowPage(Field(9, "showInstanceDatasetIcon='1'") + "<FdtCaptionControl label='Limits'/>" + Field(5) +
                 "<FdtTextControl tag='a&amp;b'/><FdtTextControl tag='A'/>");

    EXPECT_EQ(Parsed(page.GetListOfControls()), Parsed(L"<ListOfControls id='1'>"
                                                       L"<Control tag='5' showInstanceDatasetIcon='0'/>"
                                                       L"<Control tag='9' showInstanceDatasetIcon='1'/>"
                                                       L"<Control tag='a&amp;b' showInstanceDatasetIcon='0'/>"
                                                       L"<Control tag='A' showInstanceDatasetIcon='0'/>"
                                                       L"</ListOfControls>"));
}

TEST_F(ApplicationView, GivesEachControlTheFirstDataWithItsTag)
{
    auto& page = ShowPage(Field(1) + Field(2) + Field(3) + "<FdtTextControl controlId='4' tag=\"it's\"/>");
    Update(page, Data(3, "value='kept'"));

    Update(page, Data(1, "value='x' enabled='perhaps'") + "<Deep>" + Data(2, "value='first'") + "</Deep>" +
                     Data(2, "value='second'") + Data(77, "value='y'") +
                     "<ControlData tag=\"it's\" value='odd'/>");
    page.UpdateControls(L"no XML");

    EXPECT_EQ(ReadField(2), L"first") << "although the control before it has failed";
    EXPECT_EQ(ReadField(3), L"kept");
    EXPECT_EQ(ReadField(4), L"odd");
}

TEST_F(ApplicationView, ARefreshWithTheSameDataPaintsNothing)
{
    const std::string choices = "<ChoiceCollection><Choice caption='On' tag='1'/></ChoiceCollection>";
    auto& page = ShowPage(Field(1) + "<FdtNumericControl tag='2'/><FdtCustomComboBoxControl tag='3'/>"
                                     "<FdtBitEnumeratedControl tag='4'><BitEnumerator value='1' label='Low'/>"
                                     "</FdtBitEnumeratedControl>");
    const std::string common = "label='Travel' unit='mm' tooltip='Help' refreshing='1' value='1' ";
    const std::string data = Data(1, common) + Data(2, common + "valueType='EFloat'") + Data(4, common) +
                             "<ControlData tag='3' " + common + ">" + choices + "</ControlData>";
    Update(page, data);
    RedrawWindow(page.GetHwnd(), nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);

    Update(page, data);

    EXPECT_FALSE(GetUpdateRect(page.GetHwnd(), nullptr, FALSE));
    for (HWND window : Bench::GetShownWindows(page.GetHwnd()))
        EXPECT_FALSE(GetUpdateRect(window, nullptr, FALSE)) << Text(GetTextOfWindow(window));
}

TEST_F(ApplicationView, SumsUpItsWritableControls)
{
    struct Case
    {
        const char* name;
        const char* first;
        const char* second;
        ControlState state;
        const char* tag;
        bool isInvalid;
        bool isModified;
    };
    // clang-format off
    const Case cases[] = {
        {"at rest",             "",                              "",                               StateNormal,       "",  false, false},
        {"equals: the first",   "modified='1'",                  "modified='1'",                   StateModified,     "5", false, true },
        {"the larger",          "modified='1'",                  "semanticError='No'",             StateInvalid,      "9", true,  true },
        {"invalid is not valid", "modified='1' semanticError=''", "",                              StateInvalid,      "5", true,  false},
        {"read-only",           "refreshing='1'",                "enabled='0' semanticError='No'", StateRefreshing,   "5", false, false},
        {"beside an unread one", "available='0'",                "semanticError='No'",             StateNotAvailable, "5", true,  false},
        {"refused, then locked", "", "modified='1' semanticError='No' available='0' enabled='0'",  StateNormal,       "",  true,  false},
    };
    // clang-format on
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        auto& page = ShowPage(Field(9) + Field(5));
        Update(page, Data(5, c.first) + Data(9, c.second));

        EXPECT_EQ(page.GetViewState(), c.state);
        EXPECT_EQ(Text(page.GetViewStateInfo().tag), c.tag);
        EXPECT_EQ(page.HasInvalidWritableControl(), c.isInvalid);
        EXPECT_EQ(page.HasModifiedValidControl(), c.isModified);
    }
}

TEST_F(ApplicationView, ReportsEachChangeOfAControlsStateOnce)
{
    auto& page = ShowPage(Field(1) + Field(2) + Field(3));
    const std::string data = Data(1, "available='0'") + Data(2, "refreshing='1'") + Data(3, "value='a'");

    Update(page, data);
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("state 1"));
    Update(page, data);
    page.UpdateViewState();
    EXPECT_THAT(controller.TakeEvents(), IsEmpty());

    controller.onEvent = [](CUIEventBase& event) { event.SetRejected(L"No"); };
    Bench::Overwrite(GetControl(3).GetInputWindow(), L"b");
    EXPECT_THAT(controller.TakeEvents(),
                ElementsAre("state 1", "text 3=b", "state 1"));  // modified, then invalid
    EXPECT_EQ(page.GetViewState(), StateNotAvailable) << "the largest state has not changed";
    EXPECT_TRUE(page.HasInvalidWritableControl());
}

TEST_F(ApplicationView, LocksItsControlsWhenTheUserMayNotWrite)
{
    auto& page = ShowPage(Field(1));

    controller.canModifyParameters = false;
    page.UpdateEditState();

    Bench::Overwrite(GetControl(1).GetInputWindow(), L"b");
    EXPECT_EQ(ReadField(1), L"");
}

TEST_F(ApplicationView, DropsAControlWhoseIdIsTaken)
{
    const auto& page = ShowPage(Field(1) + "<FdtTextControl controlId='1' tag='2' label='Twin'/>");

    EXPECT_EQ(Text(GetControl(1).GetTag()), "1");
    EXPECT_EQ(Bench::FindShownWindow(page.GetHwnd(), L"Twin"), nullptr);
}

TEST_F(ApplicationView, KeepsOneToolTipForEachWindow)
{
    auto& page = ShowPage(Field(1));
    const HWND label = GetControl(1).GetLabelWindow();

    page.SetToolTip(label, L"Former");
    page.SetToolTip(label, L"Latter");
    page.SetToolTip(nullptr, L"Nobody's");
    EXPECT_THAT(ReadToolTips(), ElementsAre(L"Latter"));

    page.RemoveToolTip(label);
    EXPECT_THAT(ReadToolTips(), IsEmpty());

    controller.RemoveView(1);
    EXPECT_EQ(FindToolTip(), nullptr);
}

TEST_F(ApplicationView, AsksForTheHelpOfAFieldOrElseItsOwn)
{
    const auto& page = ShowPage(Field(1, "helpContextID='42'"), "helpContextId='7'");

    for (HWND window : {GetControl(1).GetInputWindow(), page.GetHwnd()})
    {
        HELPINFO help = {};
        help.dwContextId = GetWindowContextHelpId(window);
        SendMessageW(window, WM_HELP, 0, reinterpret_cast<LPARAM>(&help));
    }
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("help 1 42", "help 1 7"));
}

TEST_F(ApplicationView, StaysScrolledWhenAValueWidensItsField)
{
    std::string fields;
    for (long id = 1; id <= 30; ++id) fields += Field(id);
    auto& page = ShowPage(fields);
    const HWND input = GetControl(25).GetInputWindow();

    page.Send(WM_SCROLL_CHILD_INTO_VIEW, reinterpret_cast<WPARAM>(input));
    EXPECT_EQ(GetWindowBounds(input).bottom, GetClientSize(page.GetHwnd()).cy);

    const long top = GetWindowBounds(input).top;
    const long width = page.GetContentSize().cx;
    Update(page, Data(2, "value='" + std::string(32, 'W') + "'"));
    EXPECT_GT(page.GetContentSize().cx, width);
    EXPECT_EQ(GetWindowBounds(input).top, top);
    page.SetScrollOffset({0, 0});
    EXPECT_EQ(GetControl(1).GetPosition().y, 20);
}

TEST_F(ApplicationView, KeepsItsWidthWhenItIsArrangedAgain)
{
    for (const char* layout : {"SingleColumnLayout", "DoubleColumnLayout"})
    {
        auto& page = ShowPage("<FdtCaptionControl label='Limits'/>" + Field(1),
                              "layoutManager='" + std::string(layout) + "'");
        const long width = page.GetContentSize().cx;
        page.RecalcLayout();
        EXPECT_EQ(page.GetContentSize().cx, width) << layout;
    }
}

TEST_F(ApplicationView, SendsNothingWhileItIsDestroyed)
{
    auto& page = ShowPage(Field(1) + Field(2) + Field(3));
    Update(page, Data(3, "modified='1'"));
    const HWND input = GetControl(2).GetInputWindow();
    Bench::Click(input);
    SendMessageW(input, WM_CHAR, 'x', 0);  // the key is still down
    controller.TakeEvents();

    controller.RemoveView(1);

    EXPECT_THAT(controller.TakeEvents(), IsEmpty());
    EXPECT_FALSE(IsWindow(input));
}

TEST_F(ApplicationView, ThePageInItsPlaceGivesTheFocusToTheSameParameter)
{
    const std::string low = "<BitEnumerator value='1' label='Low'/>";
    const std::string high = "<BitEnumerator value='2' label='High'/>";
    const auto boxes = [](const std::string& bits)
    { return "<FdtBitEnumeratedControl controlId='7' tag='7'>" + bits + "</FdtBitEnumeratedControl>"; };
    const std::string twins = Field(5) + "<FdtTextControl controlId='7' tag='5'/>";

    struct Case
    {
        const char* name;
        std::string former;
        std::string next;
        size_t window;  // of control 7
        bool isFound;
    };
    const Case cases[] = {
        {"moves down",        Field(5) + Field(7), Field(4) + Field(5) + Field(7), 2, true },
        {"has gone",          Field(5) + Field(7), Field(5),                       2, false},
        {"is there twice",    twins,               Field(4) + twins,               2, true },
        {"second check box",  boxes(low + high),   Field(4) + boxes(low + high),   4, true },
        {"other check boxes", boxes(low + high),   boxes(high),                    4, false},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        auto& page = ShowPage(c.former);
        Update(page, Data(7, "value='3'"));
        SetFocus(GetControl(7).GetWindows().at(c.window));
        const std::optional<FieldFocus> focus = page.GetFieldFocus();
        ASSERT_TRUE(focus);

        auto& next = ShowPage(c.next);
        Update(next, Data(7, "value='3'"));
        EXPECT_EQ(next.SetFieldFocus(*focus), c.isFound);
        if (c.isFound)
        {
            EXPECT_EQ(GetFocus(), GetControl(7).GetWindows().at(c.window));
        }

        SetWindowShown(next.GetHwnd(), false);  // as in a hidden tab of the frame
        EXPECT_FALSE(next.SetFieldFocus(*focus));
    }
}
