/*
 * Drives text, packed ASCII and numeric fields with keys, pastes and updates from the DTM, and
 * compares the shown text, the state and the recorded events. Many of the tests turn on one
 * conflict: data arrives while a text is being edited, was refused or is invalid, and the field
 * has to choose between its own text and the data. Typed text is sent key by key, while pasted
 * text waits for the next key or the loss of the focus. Events() takes what was recorded, so a
 * check sees what came since the one before.
 */
#include "online_ui/controls/FdtNumericControl.h"
#include "online_ui/common/TextExtent.h"
#include "tests/online_ui/controls/FieldFixture.h"

using namespace testing;

namespace
{
constexpr wchar_t UpToHundred[] = L"<Validator type='numericRange' min='0' max='100'/>";

// Replaces the whole text of the edit by way of the clipboard, whose former content is lost. A
// temporary edit window supplies the text, because WM_COPY copies the selection of an edit
// control.
void Paste(HWND edit, const std::wstring& text)
{
    const COwnedWindow source(
        CreateChildWindow(GetParent(edit), {.className = WC_EDITW, .style = ES_AUTOHSCROLL}));
    SetTextOfWindow(source.get(), text.c_str());
    SendMessageW(source.get(), EM_SETSEL, 0, -1);
    SendMessageW(source.get(), WM_COPY, 0, 0);

    // The focus is set before the selection and the paste, so that the field sees them as input by
    // the user.
    SetFocus(edit);
    SendMessageW(edit, EM_SETSEL, 0, -1);
    SendMessageW(edit, WM_PASTE, 0, 0);
}
}  // namespace

using TextControl = CFieldTest<CFdtTextControl>;
using TextControlPacked = CFieldTest<CFdtPackedAsciiControl>;
using NumericControl = CFieldTest<CFdtNumericControl>;

TEST_F(TextControl, SendsEveryKeystrokeThatChangesTheText)
{
    Make(false, true);
    Update(L"value='7'");
    controller.onEvent = [](CUIEventBase& event)
    {
        EXPECT_EQ(event.GetId(), 3);
        EXPECT_EQ(dynamic_cast<CSetEvent&>(event).GetSecondId(), 5);
        EXPECT_TRUE(dynamic_cast<CSetEvent&>(event).IsDirectWrite());
    };
    Bench::Overwrite(Input(), L"12");
    // Neither moving the caret nor leaving adds an event, since the text stays 12.
    Bench::PressKey(VK_LEFT);
    Leave();
    EXPECT_THAT(Events(), ElementsAre("text 17=1", "text 17=12"));
    EXPECT_EQ(control->GetState(), StateModified);
}

TEST_F(TextControl, IsEmptyWhereThereIsNoValue)
{
    Update(L"value='7'");
    const CTextChurn churn(Input());
    Update(L"value=''");
    EXPECT_EQ(Shown(), "");
}

TEST_F(TextControl, HandsOverAPastedTextWithTheFocus)
{
    Update(L"value='7'");
    Paste(Input(), L"pasted");
    // The data still names the old value, but the pasted text has not been sent yet and must
    // survive it.
    Update(L"value='7'");
    EXPECT_EQ(control->GetState(), StateModified);
    EXPECT_THAT(Events(), IsEmpty());
    Leave();
    EXPECT_THAT(Events(), ElementsAre("text 17=pasted"));
}

TEST_F(TextControl, CarriesOutTheCommandsOfAnEditMenu)
{
    constexpr WPARAM ClearAll = 0xE121, Undo = 0xE12B;
    Update(L"value='abc'");
    // The command goes to the edit window itself, not to its parent. Clearing must leave something
    // to undo, as the next command brings abc back.
    SendMessageW(Input(), WM_COMMAND, ClearAll, 0);
    EXPECT_EQ(Shown(), "");
    SendMessageW(Input(), WM_COMMAND, Undo, 0);
    EXPECT_EQ(Shown(), "abc");
}

TEST_F(TextControl, SendsAnInvalidTextAsSuch)
{
    Update(L"value='7'", UpToHundred);
    Bench::Overwrite(Input(), L"101");
    // 1 and 10 lie within 0 to 100 and are sent as valid on the way; the third key makes 101,
    // which is sent with its mark instead of being held back.
    EXPECT_THAT(Events(), ElementsAre("text 17=1", "text 17=10", "text 17=101 invalid"));
    EXPECT_EQ(IconTip(), "<UI_TEXT_20>");

    // Data that is locked because it is not available does not replace the invalid text, although
    // its own value 10 would pass the validator.
    Update(L"value='10' available='0' enabled='0'", UpToHundred);
    EXPECT_EQ(control->GetState(), StateInvalid);
    EXPECT_TRUE(control->BlocksApply());

    Update(L"value='10' modified='1'");  // without a validator, but the DTM has never taken this text
    EXPECT_EQ(Shown(), "101");
    EXPECT_EQ(control->GetState(), StateInvalid);
}

TEST_F(TextControl, KeepsARefusalAsLongAsTheRefusedText)
{
    Update(L"value='7'");
    RefuseAll();
    Bench::Overwrite(Input(), L"300");

    // Neither update answers the refused 300: the first names another edit, the second locks the
    // field while its value is not available. Text, tip and block on applying must outlast both.
    for (const wchar_t* data : {L"value='30' modified='1'", L"value='7' available='0' enabled='0'"})
    {
        Update(data);
        EXPECT_EQ(Shown(), "300");
        EXPECT_EQ(IconTip(), "refused");
        EXPECT_TRUE(control->BlocksApply());
    }
    Leave();
    // An update without a value keeps the refusal too, also after the focus has gone.
    Update(L"modified='1'");
    EXPECT_EQ(IconTip(), "refused");
}

TEST_F(TextControl, GivesUpARefusedTextOnlyWithItsEditOrWhenTheDtmHidesOrLocksIt)
{
    struct Case
    {
        const wchar_t* data;
        const char* shown;
    };
    // The refused edit was named 3330 by the handler, so dropped='3330' ends it and dropped='34'
    // does not. Hiding the field ends it as well, and so does enabled='0', unless available='0'
    // comes with it. In the other rows 300 stays, even where modified='0' says that the DTM holds
    // no edit.
    const Case cases[] = {
        {L"value='30' modified='1'",                          "300"},
        {L"value='30' modified='1' semanticError='too high'", "300"},
        {L"value='7' modified='0'",                           "300"},
        {L"value='7' available='0' enabled='0'",              "300"}, // it is still to be read
        {L"value='7' dropped='3330'",                         "7"  },
        {L"value='7' dropped='34'",                           "300"}, // of a second control
        {L"value='30' modified='1' visible='0'",              "30" },
        {L"value='7' enabled='0'",                            "7"  },
    };
    // The outcome must not depend on the focus, so the table runs once with it and once without.
    for (const bool hasFocus : {false, true})
        for (const Case& c : cases)
        {
            SCOPED_TRACE(c.data);
            Make();
            Update(L"value='7'");
            controller.onEvent = [](CUIEventBase& event)
            {
                event.SetRejected(L"refused");
                dynamic_cast<CSetEvent&>(event).SetOpenEdit(L"3330");
            };
            Bench::Overwrite(Input(), L"300");
            if (!hasFocus) Leave();
            Update(c.data);
            EXPECT_EQ(Shown(), c.shown);
            // Applying is blocked exactly as long as the refused text is still shown.
            EXPECT_EQ(control->BlocksApply(), Shown() == "300");
        }
}

TEST_F(TextControl, NamesTheEditThatItShows)
{
    const auto name = [](CUIEventBase& event)  // by the text itself
    {
        auto& set = dynamic_cast<CTextDataSetEvent&>(event);
        set.SetOpenEdit(set.GetValueText());
    };
    controller.onEvent = name;
    Update(L"value='50'");
    Bench::Overwrite(Input(), L"70");
    // The character is sent without the rest of its keystroke: the field shows 700, but no event
    // has gone out and the open edit is still named 70.
    SendMessageW(Input(), WM_CHAR, L'0', 0);
    // The three updates name the edit sent last, an edit from elsewhere, and the end of that other
    // edit. None of them may overwrite the unsent 700.
    for (const wchar_t* data : {L"value='70' modified='1' edit='70'", L"value='6' modified='1' edit='6'",
                                L"value='50' modified='0' dropped='6'"})
    {
        Update(data);  // between the two halves of a keystroke
        EXPECT_EQ(Shown(), "700");
        EXPECT_EQ(Text(control->GetOpenEdit()), "70");
        EXPECT_TRUE(control->IsModified());
    }
    // A key that enters nothing is enough to send the waiting text, and the event names the edit
    // 700.
    Bench::PressKey(VK_NONAME);
    EXPECT_EQ(Text(control->GetOpenEdit()), "700");

    Leave();
    EXPECT_EQ(Text(control->GetOpenEdit()), "700");
    // Without the focus and with nothing left to send, the field takes over an edit of another
    // name together with its text.
    Update(L"value='6' modified='1' edit='6'");
    EXPECT_EQ(Shown(), "6");
    EXPECT_EQ(Text(control->GetOpenEdit()), "6");
}

TEST_F(TextControl, TakesNoRestOfANumberWhoseEditWasDropped)
{
    controller.onEvent = [](CUIEventBase& event) { dynamic_cast<CSetEvent&>(event).SetOpenEdit(L"37"); };
    Update(L"value='50'");
    Bench::Overwrite(Input(), L"7");
    // The edit named 37 is the 7 just typed, so the field goes back to 50 while the user is still
    // typing.
    Update(L"value='50' dropped='37'");
    // This 0 was meant to follow the 7. Added to 50 it would make a number that nobody entered, so
    // it is swallowed.
    Bench::Type(L"0");
    EXPECT_EQ(Shown(), "50");
    EXPECT_EQ(control->GetState(), StateNormal);

    // Entering a text anew ends the swallowing: both keys of 70 arrive.
    Bench::Overwrite(Input(), L"70");
    EXPECT_EQ(Shown(), "70");
}

// The edit control reports a change when its whole text is selected by the keyboard.
TEST_F(TextControl, SendsWhatIsEnteredAnewButNoSelection)
{
    // Ctrl+A reaches a window as a key and as the character 1, so both are sent.
    const auto selectAll = []
    {
        Bench::PressKey('A', VK_CONTROL);
        Bench::Type(L"\x01");
    };
    Update(L"value='7'");
    SetFocus(Input());
    Bench::PressKey(VK_END);
    // The caret is at the end, so Delete removes nothing and must not count as an edit.
    Bench::PressKey(VK_DELETE);  // nothing
    selectAll();
    EXPECT_EQ(control->GetState(), StateNormal);
    // The field still counts as untouched here, so it takes the new value in spite of the focus.
    Update(L"value='8'");
    EXPECT_EQ(Shown(), "8");

    selectAll();
    // 8 typed over a selected 8 leaves the text as it was, yet it is sent: the user entered it.
    // The same holds for the paste below, once the focus leaves.
    Bench::Type(L"8");
    selectAll();
    EXPECT_THAT(Events(), ElementsAre("text 17=8"));
    Paste(Input(), L"8");
    Leave();
    EXPECT_THAT(Events(), ElementsAre("text 17=8"));
}

TEST_F(TextControl, LiftsARefusalWhenTheNextTextIsAccepted)
{
    Update(L"value='7'");
    RefuseAll();
    Bench::Overwrite(Input(), L"70");
    // Accepts the text and updates the field from within the event that the backspace causes.
    controller.onEvent = [&](CUIEventBase&) { Update(L"value='7.00' modified='0'"); };
    Bench::Type(L"\b");
    // The field has the focus and keeps 7 as it was typed, although the data says 7.00.
    EXPECT_EQ(Shown(), "7");
    EXPECT_EQ(control->GetState(), StateNormal);
}

TEST_F(TextControl, FollowsTheDeviceUntilTheUserTypes)
{
    Bench::Click(Input());
    Update(L"value='49.5'");
    // Puts the caret behind 49. It must stay at 2 when 50.5 comes in, so that the next 0 makes
    // 500.5.
    SendMessageW(Input(), EM_SETSEL, 2, 2);
    Update(L"value='50.5'");
    Bench::Type(L"0");
    // An edit has begun by now, so 51.5 is not shown, and the 1 goes behind the 0 just typed:
    // 5001.5.
    Update(L"value='51.5'");
    Bench::Type(L"1");
    EXPECT_THAT(Events(), ElementsAre("text 17=500.5", "text 17=5001.5"));
}

TEST_F(TextControl, PaintsNothingForTheSameData)
{
    EXPECT_FALSE(RepaintsFor(L"value='7' label='Tag' unit='%' tooltip='Name' enabled='0' semanticError='x'"));
    SetFocus(Input());
    // The field shows no more than three characters of this value. Comparing the uncut value with
    // the shown text would find a difference at each refresh and paint again.
    EXPECT_FALSE(RepaintsFor(L"value='too long' stringLength='3' refreshing='1'"));
}

TEST_F(TextControl, PaintsAllOfALongerUnit)
{
    Update(L"unit='%'");
    // Lets the short unit be painted first. Otherwise the window would still be waiting for its
    // first painting and a part left out could not show.
    Bench::DispatchMessages();
    Update(L"unit='kg/h'");
    const HWND unit = control->GetUnitWindow();
    // Taken before the window is invalidated: a part that the update failed to paint then differs
    // from the full painting below.
    const Bench::CPicture shown(unit);
    InvalidateRect(unit, nullptr, TRUE);
    const Bench::CPicture paintedAnew(unit);
    const SIZE size = GetClientSize(unit);
    for (int y = 0; y < size.cy; ++y)
        for (int x = 0; x < size.cx; ++x)
            ASSERT_EQ(shown.GetColour(x, y), paintedAnew.GetColour(x, y)) << x << ", " << y;
}

TEST_F(TextControl, HoldsNoMoreThanItsLength)
{
    Update(L"value='abcde' stringLength='3'");
    EXPECT_EQ(Shown(), "abc");
    EXPECT_FALSE(control->IsModified());

    // A length of -1 does not lift the limit of 3 set before, so the fourth key is not taken.
    Update(L"value='abc' stringLength='-1'");
    Bench::Overwrite(Input(), L"wxyz");
    EXPECT_EQ(Shown(), "wxy");
}

TEST_F(TextControl, HasRoomForItsLengthAndItsLabelLines)
{
    CFdtTextControl roomy({6, view, controller});
    roomy.SetStringLength(32);
    roomy.SetAutoSize(true);
    roomy.SetLabelLines(4);
    roomy.Create();
    // Measured with W as a wide letter: 32 of them must fit into the input with space to spare.
    EXPECT_GT(SizeOf(GetWindowBounds(roomy.GetInputWindow())).cx,
              GetTextWidth(Input(), std::wstring(32, L'W').c_str(), GetDefaultFont()));
    EXPECT_EQ(roomy.GetSize().cy, 4 * GetTextHeight(view.GetHwnd(), L"("));
}

TEST_F(TextControl, GrowsForALongValueAndNeverShrinks)
{
    Update(L"value='" + std::wstring(20, L'W') + L"' unit='kilograms per square metre'");
    // The short value leaves the widths as they were, and the view is asked for a new layout just
    // once, by the first update.
    Update(L"value='W'");
    const RECT input = GetWindowBounds(Input());
    const RECT unit = GetWindowBounds(control->GetUnitWindow());
    EXPECT_EQ(SizeOf(input).cx, 250);
    EXPECT_EQ(unit.left, input.right + 10);
    EXPECT_GT(SizeOf(unit).cx, 100);
    EXPECT_EQ(view.layouts, 1);
}

TEST_F(TextControl, MayEndInsideItsEventAndSendsNothingWhenItEnds)
{
    controller.onEvent = [&](CUIEventBase& event)
    {
        event.SetRejected(L"refused");
        Remove(control);
        // Reset after the control is gone, so that any later count would come from a control that
        // still reports its state after its end.
        view.stateChanges = 0;
    };
    Bench::Overwrite(Input(), L"a");
    Make();
    Paste(Input(), L"b");
    // The paste is still unsent, so here the event, and with it the deletion, comes from the loss
    // of the focus.
    Leave();
    EXPECT_THAT(Events(), ElementsAre("text 17=a", "text 17=b"));
    EXPECT_EQ(view.stateChanges, 0);

    Make();
    Paste(Input(), L"c");
    // Deleting the control from outside discards the waiting text instead of sending it.
    control.reset();
    EXPECT_THAT(Events(), IsEmpty());
}

TEST_F(TextControlPacked, TakesOnlyItsCharacters)
{
    // The letters become capitals, the signs `, {, ~ and the umlaut are dropped, and the backspace
    // removes the x again, which leaves A-Z_.
    Bench::Overwrite(Input(), L"a`{~\u00E4-Z_x\b");
    EXPECT_EQ(Shown(), "A-Z_");
    // One character that does not belong refuses the whole paste; it is not filtered as typed keys
    // are.
    Paste(Input(), L"fv~1");
    EXPECT_EQ(Shown(), "A-Z_");
    Paste(Input(), L"fv 1");
    EXPECT_EQ(Shown(), "FV 1");
}

TEST_F(NumericControl, TakesOnlyTheKeysOfItsNumber)
{
    struct Case
    {
        const wchar_t* data;
        const wchar_t* keys;
        const char* shown;
    };
    // With '%6.2f' the keys 1234567.789 lose the seventh digit before the point and the third
    // behind it, leaving 123456.78. For EUInt8 three digits fit besides the sign, so -255 can be
    // typed although the type has no negative numbers. '%3d' limits the digits and '%3u' does not.
    // The first row has no valueType and takes no key.
    const Case cases[] = {
        {L"",                                      L"1",            ""           },
        {L"valueType='EUInt8'",                    L"-2x555",       "-255"       },
        {L"valueType='EUInt8'",                    L"7.5",          "7.5"        },
        {L"valueType='EInt16'",                    L"--5-.",        "--5-."      },
        {L"valueType='EFloat'",                    L"x1.5e-3",      "1.5e-3"     },
        {L"valueType='EDouble'",                   L"1e39",         "1e3"        },
        {L"valueType='EFloat' editFormat='%6.2f'", L"1234567,.789", "123456,.789"},
        {L"valueType='EFloat' editFormat='%6.2f'", L"1234567.789",  "123456.78"  },
        {L"valueType='EFloat' editFormat='%6.2f'", L"123456,789x",  "123456,789" },
        {L"valueType='EFloat' editFormat='%.2f'",  L"-.5e-2",       "-.5e-2"     },
        {L"valueType='EUInt32' editFormat='%3d'",  L"12345",        "123"        },
        {L"valueType='EUInt32' editFormat='%3u'",  L"12345",        "12345"      },
        {L"valueType='EUInt16' editFormat='%4X'",  L"1gE9\u06619A", "1E99"       },
        {L"valueType='EUInt16' editFormat='%4X'",  L"-1.F",         "-1.F"       },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.data);
        Make();
        Update(c.data + std::wstring(L" value='0'"));
        Bench::Overwrite(Input(), L"");
        Bench::Type(c.keys);
        EXPECT_EQ(Shown(), c.shown);
    }
}

TEST_F(NumericControl, JudgesAKeyWhereItGoesIn)
{
    Update(L"value='  1.25 ' valueType='EFloat' editFormat='%.2f'");
    EXPECT_EQ(Shown(), "1.25");
    SetFocus(Input());
    SendMessageW(Input(), EM_SETSEL, 4, 4);
    // Both decimals of '%.2f' are there, so this digit is refused.
    Bench::Type(L"7");
    SendMessageW(Input(), EM_SETSEL, 0, 1);
    // The same field takes two digits in front of the point, where they replace the selected 1.
    Bench::Type(L"34");
    EXPECT_EQ(Shown(), "34.25");
}

TEST_F(NumericControl, SendsWhatAPastedTextMeansOrSaysThatItIsInvalid)
{
    struct Case
    {
        const wchar_t* format;
        const wchar_t* text;
        const char* event;  // or none
        bool isValid;
    };
    // Hexadecimal text is sent as a decimal number: 1F becomes 31, and 12345, one digit too long
    // for '%4X', becomes 74565 and is invalid. Where no event is given the text yields no number
    // that could be sent, as with 1FFFFFFFF, which exceeds 32 bits; the field is invalid all the
    // same.
    const Case cases[] = {
        {L"%6.2f", L"123456.78", "text 17=123456.78",       true },
        {L"%6.2f", L"1234567",   "text 17=1234567 invalid", false},
        {L"%6.2f", L"1.234",     "text 17=1.234 invalid",   false},
        {L"%6.2f", L"1,5",       "text 17=1,5 invalid",     false},
        {L"%6.2f", L"1e39",      "text 17=1e39 invalid",    false},
        {L"%6.2f", L"-",         "text 17=- invalid",       false},
        {L"%4X",   L"1F",        "text 17=31",              true },
        {L"%#4x",  L"0x1f",      "text 17=31",              true },
        {L"%#2X",  L"0X80",      "text 17=128",             true },
        {L"%4X",   L"12345",     "text 17=74565 invalid",   false},
        {L"%4X",   L"#1F",       nullptr,                   false},
        {L"%4X",   L"10x5",      nullptr,                   false},
        {L"%X",    L"1FFFFFFFF", nullptr,                   false},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.text);
        Make();
        Update(L"value='0' editFormat='" + std::wstring(c.format) + L"'");
        Paste(Input(), c.text);
        // The focus stays in the field, so this key is what gets the pasted text sent.
        Bench::PressKey(VK_SHIFT);
        Update(L"value='0'");
        EXPECT_EQ(Events(), c.event ? std::vector<std::string>{c.event} : std::vector<std::string>{});
        EXPECT_EQ(control->BlocksApply(), !c.isValid);
        EXPECT_EQ(IconTip(), c.isValid ? "" : "<VALIDATION_ERROR_NOTMATCH_EDITFORMAT>");
    }
}

TEST_F(NumericControl, ShowsTheMarkersOfTheDtmAsValid)
{
    for (const std::wstring marker : {L"&gt;&gt;&gt;", L"&lt;&lt;&lt;", L"-/-"})
    {
        // The markers are no numbers and would fail the range from 0 to 100, but they come from
        // the DTM and must not be shown as an error.
        Update(L"valueType='EFloat' value='" + marker + L"'", UpToHundred);
        EXPECT_EQ(control->GetState(), StateNormal) << marker;
    }
    Update(L"valueType='EFloat'", UpToHundred);
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(IconTip(), "<UI_TEXT_22>");
}
