/*
 * Uses a text field to check how a control treats its data: which state, icon and tip it shows,
 * when it blocks Apply or tells the view, when the user may write, and where its windows stand.
 * The tests feed attributes through Update and read the result from the control, its windows or
 * the recording view. Absent attributes matter too, since some keep the former setting and others
 * fall back to a default.
 */
#include "online_ui/controls/FdtTextControl.h"
#include "tests/online_ui/controls/FieldFixture.h"

using namespace testing;

using ControlBase = CFieldTest<CFdtTextControl>;

TEST_F(ControlBase, ShowsTheMostImportantState)
{
    struct Case
    {
        const wchar_t* attributes;
        bool showsDataSet;
        ControlState state;
        IconId icon;
        const char* tip;
    };
    // clang-format off
    const Case cases[] = {
        {L"",                                                 false, StateNormal,       IconEmpty,        ""},
        {L"available='false' modified='true'",                false, StateNormal,       IconEmpty,        ""},
        {L"refreshing='1'",                                   false, StateRefreshing,   IconRefresh,      "<UI_TEXT_29>"},
        {L"refreshing='1'",                                   true,  StateDataSetValue, IconDataSet,      "<UI_TEXT_36>"},
        {L"refreshing='1' modified='1'",                      true,  StateModified,     IconModified,     "<UI_TEXT_30>"},
        {L"semanticError=''",                                 true,  StateInvalid,      IconInvalid,      ""},
        {L"available='0' modified='1'",                       false, StateNotAvailable, IconNotAvailable, "<UI_TEXT_28>"},
        {L"available='0' semanticError='high'",               false, StateNotAvailable, IconNotAvailable, "<UI_TEXT_28>"},
        {L"available='0' semanticError='high' modified='1'",  false, StateInvalid,      IconInvalid,      "high"},
    };
    // clang-format on
    Make(true);
    // One control runs through all rows, so a row must also clear what the one before it set. The
    // last rows show the ranking: with an error, available='0' gives StateNotAvailable, but
    // modified='1' on top gives StateInvalid.
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.attributes);
        control->SetShowInstanceDatasetIcon(c.showsDataSet);
        Update(c.attributes);
        EXPECT_EQ(control->GetState(), c.state);
        EXPECT_EQ(IconTip(), c.tip);
        // Two null icons would compare equal below, so a missing icon has to stop the test here.
        ASSERT_NE(GetCachedIcon(c.icon), nullptr);
        EXPECT_EQ(reinterpret_cast<HICON>(SendMessageW(control->GetIconWindow(), STM_GETICON, 0, 0)),
                  GetCachedIcon(c.icon));
    }
}

TEST_F(ControlBase, ExplainsOnlyTheInvalidStateUnlessTheLayoutAsks)
{
    Update(L"semanticError='high'");
    EXPECT_EQ(IconTip(), "high");
    Update(L"refreshing='1'");
    EXPECT_EQ(IconTip(), "");
}

TEST_F(ControlBase, BlocksApplyWhileTheUserCanOrMustMendTheValue)
{
    // An error blocks while the field is enabled or its value is modified. With invalidInDevice,
    // being enabled no longer counts and the modified value alone decides.
    const std::pair<const wchar_t*, bool> cases[] = {
        {L"semanticError='x'",                                        true },
        {L"semanticError='x' enabled='0'",                            false},
        {L"semanticError='x' enabled='0' available='0' modified='1'", true },
        {L"modified='1'",                                             false},
        {L"semanticError='x' invalidInDevice='1'",                    false},
        {L"semanticError='x' invalidInDevice='1' modified='1'",       true },
    };
    for (const auto& [attributes, blocks] : cases)
    {
        Update(attributes);
        EXPECT_EQ(control->BlocksApply(), blocks) << attributes;
    }
}

TEST_F(ControlBase, TellsTheViewOfEachChangeOnce)
{
    Update(L"enabled='0'");
    EXPECT_EQ(view.stateChanges, 0);
    Update(L"available='0'");
    Update(L"available='0'");
    EXPECT_EQ(view.stateChanges, 1);
    Update(L"available='0' modified='1'");  // the state stays, but Apply comes on
    EXPECT_EQ(view.stateChanges, 2);
}

TEST_F(ControlBase, IsWritableWhenLayoutDtmAndUserLevelAgree)
{
    // 0 lets all three agree; 1, 2 and 3 make the layout, the controller or the data object in
    // turn.
    for (int against = 0; against <= 3; ++against)
    {
        control->SetReadOnly(against == 1);
        controller.canModifyParameters = against != 2;
        // Sets the text back to a, since round 0 leaves b behind.
        Update(against == 3 ? L"value='a' enabled='false'" : L"value='a'");

        Bench::Overwrite(Input(), L"b");
        Leave();
        EXPECT_EQ(control->IsWritable(), !against);
        EXPECT_EQ(Shown(), against ? "a" : "b") << against;
        EXPECT_EQ(Events().size(), against ? 0u : 1u);
    }
}

TEST_F(ControlBase, KeepsWhatControlDataDoNotMention)
{
    Update(L"label='Tag' unit='bar' tooltip='Name' helpContextID='12' modified='1'");
    // -1 leaves the help context at 12, and label, unit and tooltip stay because they are absent.
    // An absent modified is different: it counts as not modified. An empty tooltip, as further
    // down, is a mention and clears the text.
    Update(L"helpContextID='-1'");
    EXPECT_EQ(Bench::ReadText(control->GetLabelWindow()), L"Tag");
    EXPECT_EQ(Bench::ReadText(control->GetUnitWindow()), L"bar");
    EXPECT_EQ(view.toolTips[control->GetLabelWindow()], "Name");
    EXPECT_EQ(GetWindowContextHelpId(Input()), 12u);
    EXPECT_FALSE(control->IsModified());

    Update(L"tooltip=''");
    EXPECT_EQ(view.toolTips[control->GetLabelWindow()], "");
}

TEST_F(ControlBase, StillSendsAfterDataThatDoNotConvert)
{
    // The bad visible makes the update throw. Typing must still be sent afterwards, even before
    // the field is left.
    EXPECT_ANY_THROW(Update(L"value='a' visible='perhaps'"));
    Bench::Overwrite(Input(), L"b");
    EXPECT_THAT(Events(), ElementsAre("text 17=b"));
}

TEST_F(ControlBase, MovesHidesAndEndsAsOneRow)
{
    control->MoveTo(30, 40);
    EXPECT_EQ(control->GetPosition().x, 30);
    EXPECT_EQ(control->GetPosition().y, 40);
    // With a label 200 wide, the icon starts at 30 + 200 = 230, the input 26 further on and the
    // unit at 416. The row ends at 30 + 436 = 466.
    EXPECT_EQ(control->GetSize().cx, 436);
    EXPECT_EQ(control->GetSize().cy, 32);
    EXPECT_EQ(GetWindowBounds(control->GetIconWindow()).left, 230);
    EXPECT_EQ(GetWindowBounds(Input()).left, 256);
    EXPECT_EQ(GetWindowBounds(control->GetUnitWindow()).left, 416);

    Update(L"visible='0'");
    EXPECT_THAT(Bench::GetShownWindows(view.GetHwnd()), IsEmpty());
    Update(L"");
    EXPECT_THAT(Bench::GetShownWindows(view.GetHwnd()), SizeIs(4));
    control.reset();
    EXPECT_EQ(GetWindow(view.GetHwnd(), GW_CHILD), nullptr);
}

TEST_F(ControlBase, BreaksAWordThatIsTooLongForTheLabel)
{
    // The control from the fixture was built for a label of 200, so it is made anew for this
    // width.
    view.labelWidth = 100;
    Make();
    control->SetLabel(L"STICK_SLIP_COUNT_THRESHOLD");

    const Bench::CPicture picture(control->GetLabelWindow());
    int inkInSecondLine = 0;
    // Counts pixels in rows 16 to 25 that differ from the one at 99, 31, which serves as the
    // ground. The name has no space to break at, so ink there proves a break inside the word.
    for (int y = 16; y < 26; ++y)
        for (int x = 0; x < 100; ++x) inkInSecondLine += picture.GetColour(x, y) != picture.GetColour(99, 31);
    EXPECT_GT(inkInSecondLine, 20);
}

TEST_F(ControlBase, WorksOnTheItemsOfADialogAndLeavesThemThere)
{
    const HWND edit =
        CreateChildWindow(view.GetHwnd(), {
                                              .className = WC_EDITW, .bounds = {0, 50, 60, 70}
    });
    // Make would call Create before the item is attached, so the steps are written out here.
    control = std::make_unique<CFdtTextControl>(ControlContext{5, view, controller});
    control->AttachDialogItems(nullptr, nullptr, edit);
    control->SetTag(L"17");
    control->Create();
    Update(L"value='" + std::wstring(40, L'W') + L"'");
    // An attached window keeps its width, even for a longer text.
    EXPECT_EQ(GetWindowBounds(edit).right, 60);

    RefuseAll();
    Bench::Overwrite(edit, L"b");
    EXPECT_THAT(Events(), ElementsAre("text 17=b"));
    EXPECT_TRUE(control->BlocksApply());

    control.reset();
    // The edit outlives the control and still has the focus, so c lands behind b.
    Bench::Type(L"c");
    EXPECT_EQ(Bench::ReadText(edit), L"bc");
}
