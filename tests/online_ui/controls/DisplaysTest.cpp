/*
 * Checks controls that only display something: captions, paragraphs, bands, icons, bars, lamps and
 * enumeration texts. A test builds the control from XML or attaches it to windows made by AddItem,
 * feeds it data through Update, and then reads places, texts, tooltips and single pixels from the
 * windows. Tables of cases run on one control in order, so a row can depend on what an earlier one
 * left behind.
 */
#include "tests/online_ui/controls/WidgetFixture.h"

#include "online_ui/common/TextExtent.h"
#include "online_ui/controls/FdtBlockErrorControl.h"
#include "online_ui/controls/FdtEnumTextControl.h"
#include "online_ui/controls/TransparentIcon.h"

using testing::ElementsAre;

namespace
{
class Displays : public CWidgetTest
{
protected:
    // Makes a 20 by 20 window at the top of the page, to be attached to a control as a dialog
    // item.
    HWND AddItem(const wchar_t* className, DWORD style, long x)
    {
        return CreateChildWindow(
            page, {.className = className, .style = WS_VISIBLE | style, .bounds = MakeRect(x, 0, 20, 20)});
    }

    // A letter for the colour of each lamp, "-" for one that is off.
    std::string GetLights() const
    {
        // Red, green and blue as digits from 0 to 2.
        const std::map<int, char> letters = {
            {222, '-'},
            {20,  'g'},
            {220, 'y'},
            {210, 'o'},
            {200, 'r'},
            {2,   'b'}
        };
        std::string lights;
        for (HWND led : GetWindows(CLed::GetWindowClass()))
        {
            // Dividing by 86 maps 0 to 255 onto 0, 1 and 2, so slightly different shades get the
            // same letter. Red 255, green 128, blue 0 gives 200 + 10 + 0 = 210, the letter o. A
            // colour outside the table makes at throw, which fails the test.
            const COLORREF colour = Bench::CPicture(led).GetColour(13, 13);
            lights += letters.at(GetRValue(colour) / 86 * 100 + GetGValue(colour) / 86 * 10 +
                                 GetBValue(colour) / 86);
        }
        return lights;
    }
};

std::string Bit(unsigned long value, const std::string& status = {})
{
    const std::string number = std::to_string(value);
    return "<BitEnumerator value='" + number + "' label='Bit " + number + "' tooltip='Help " + number +
           "' status='" + status + "'/>";
}
}  // namespace

TEST_F(Displays, ACaptionDrawsItsLineFromItsTextToTheEdgeOfTheColumn)
{
    Build("<FdtCaptionControl label='Limits' help='Of the travel'/>");
    const HWND line = GetWindows().at(1);
    EXPECT_EQ(view.toolTips[Find(L"Limits")], "Of the travel");
    EXPECT_EQ(GetClientSize(line).cx, 0);

    control->SetLayoutWidth(600);
    EXPECT_EQ(control->GetSize().cx, 600);
    EXPECT_EQ(GetWindowBounds(line).left, GetTextWidth(page, L"Limits ", CreateBoldFont().get()));
    EXPECT_EQ(GetWindowBounds(line).right, 600);
    const Bench::CPicture picture(line);
    // A dark row above a light one makes the line look engraved. It starts at x 2, so column 1
    // still has the colour of the ground.
    EXPECT_EQ(picture.GetColour(2, 9), GetSysColor(COLOR_3DSHADOW));
    EXPECT_EQ(picture.GetColour(2, 10), GetSysColor(COLOR_3DHILIGHT));
    EXPECT_EQ(picture.GetColour(1, 9), GetSysColor(COLOR_3DFACE));

    control->SetLayoutWidth(300);
    Update("label=''");
    // The size stays at 600, but the line follows the narrower column, and without a text it
    // starts at 0.
    EXPECT_EQ(control->GetSize().cx, 600);
    EXPECT_EQ(GetPlace(line), "0,0 300x20");
}

TEST_F(Displays, AParagraphGrowsUntilAllOfItShows)
{
    Build("<FdtStaticTextControl label='Short'/>");
    EXPECT_EQ(GetPlace(Find(L"Short")), "0,0 400x24");

    std::string words;
    while (GetTextWidth(page, words.c_str()) < 900) words += "valve ";
    // At least 900 pixels of text in a width of 400 need three lines, as 900 / 400 = 2.25.
    Update("label='" + words + "'");
    EXPECT_EQ(control->GetSize().cy, 3 * GetTextHeight(page, L"("));

    Update("label='1&#10;2&#10;3&#10;4&#10;5'");
    EXPECT_GE(control->GetSize().cy, 5 * GetTextHeight(page, L"(", GetDefaultFont()));
    // Both growths asked for one layout each; the short text needed none.
    EXPECT_EQ(view.layouts, 2);
}

TEST_F(Displays, ABandKeepsItsGradientWhenItsTextChanges)
{
    Build("<FdtStaticControl label='Heading'/>");
    const HWND band = Find(L"Heading");
    // Paints the band with its first text, so that the new label has to replace a picture already
    // drawn.
    UpdateWindow(band);
    control->SetLabel(L"Another");
    const Bench::CPicture picture(band);
    EXPECT_EQ(picture.GetColour(0, 0), RGB(32, 151, 64));
    EXPECT_EQ(picture.GetColour(399, 19), RGB(139, 199, 89));
}

TEST_F(Displays, ATransparentIconWipesTheOneBefore)
{
    CTransparentIcon icon;
    icon.Subclass(AddItem(WC_STATICW, SS_ICON, 0));
    const auto show = [&](IconId id)
    {
        icon.Send(STM_SETICON, reinterpret_cast<WPARAM>(GetCachedIcon(id)));
        return Bench::CPicture(icon.GetHandle()).GetColour(3, 8);
    };
    // The pixel under an empty icon serves as the ground. The last check fails if the failure icon
    // remains visible after the empty one is set.
    const COLORREF background = show(IconEmpty);
    EXPECT_NE(show(IconFailure), background);
    EXPECT_EQ(show(IconEmpty), background);
}

TEST_F(Displays, ABarShowsWhereItsValueLies)
{
    struct Case
    {
        const char* data;
        int position;
        ControlState state;
    };
    // min and max stay in force until data change them: -5 is judged by the 0 to 100 of the second
    // row. 33.9 is cut to 33, and x leaves the bar where it was. The span from -1e308 to 1e308
    // would overflow a double, yet 0 must land at 50. With min equal to max there is no span to
    // divide by, and the bar is full.
    const Case cases[] = {
        {"value='50'",                         0,   StateInvalid     },
        {"value='33.9' min='0' max='100'",     33,  StateNormal      },
        {"value='x'",                          33,  StateInvalid     },
        {"value='-5'",                         0,   StateInvalid     },
        {"value='150' available='0'",          100, StateNotAvailable},
        {"value='0' min='-1e308' max='1e308'", 50,  StateNormal      },
        {"value='7' min='7' max='7'",          100, StateNormal      },
        {"value='8'",                          100, StateInvalid     },
    };
    Build("<FdtFloatBarControl label='Travel'/>");
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.data);
        Update(c.data);
        EXPECT_EQ(SendMessageW(GetWindows(PROGRESS_CLASSW).at(0), PBM_GETPOS, 0, 0), c.position);
        EXPECT_EQ(control->GetState(), c.state);
    }
    EXPECT_EQ(IconTip(), "<FdtFloatBarControl_Value_Out_Of_Range>");
}

TEST_F(Displays, ABarLiesOrStands)
{
    const auto place = [&](const std::string& attributes)
    {
        Build("<FdtFloatBarControl label='Travel' " + attributes + "/>");
        Update("value='50' min='0' max='100' unit='%'");
        return std::vector{GetPlace(Find(L"Travel")), GetPlace(Find(L"50%")),
                           GetPlace(GetWindows(PROGRESS_CLASSW).at(0)), GetPlace(Find(L"100%"))};
    };
    // Lying, the rows are 5 apart: 0 + 24 + 5 = 29 for the bar and 29 + 24 + 5 = 58 for the
    // limits. The upper limit ends where the bar does, as 326 + 100 = 21 + 405.
    EXPECT_THAT(place(""), ElementsAre("21,0 200x24", "226,0 200x24", "21,29 405x24", "326,58 100x32"));
    EXPECT_EQ(GetPlace(Find(L"0%")), "21,58 100x32");
    // Standing, the upper limit moves beside the bar, at 21 + 24 + 5 = 50.
    EXPECT_THAT(place("horizontalBar='0'"),
                ElementsAre("21,0 200x24", "21,29 200x24", "21,58 24x300", "50,58 100x32"));

    Update("visible='0'");
    EXPECT_THAT(GetWindows(), testing::IsEmpty());
}

TEST_F(Displays, LampsShowTheirBitsInTheColourOfTheirStatus)
{
    const std::string bits = Bit(0) + Bit(1, "warning") + Bit(2, "failure") + Bit(4, "function_check") +
                             Bit(0x80000000, "maintenance_required");
    Build("<FdtLEDControl label='Status'>" + bits + "</FdtLEDControl>");
    // Lamps are 20 high and start 25 apart, so five take 4 * 25 + 20 = 120.
    EXPECT_EQ(control->GetSize().cy, 120);

    // The entry for 0 lights only when the value is 0. 5 is 4 + 1; 2147483650 is 0x80000000 + 2,
    // which does not fit a signed 32-bit number. An unavailable value puts all lamps out, even the
    // one for 0.
    const std::pair<const char*, const char*> cases[] = {
        {"value='0'",                                   "g----"},
        {"value='5'",                                   "-y-o-"},
        {"value='2147483650' enabled='0' modified='1'", "--r-b"},
        {"value='0' available='0'",                     "-----"},
    };
    for (const auto& [data, lights] : cases)
    {
        Update(data, bits);
        EXPECT_EQ(GetLights(), lights) << data;
        EXPECT_NE(control->GetState(), StateModified);
    }
    EXPECT_EQ(view.toolTips[GetWindows(CLed::GetWindowClass()).at(1)], "Help 1");
    EXPECT_EQ(view.toolTips[Find(L"Bit 1")], "Help 1");

    Update("inconsistentFlag='Contradicts the mode'", bits);
    EXPECT_EQ(IconTip(), "Contradicts the mode");
}

TEST_F(Displays, OtherBitsGetOtherLampsAtTheSamePlace)
{
    Build("<FdtLEDControl label='Status'>" + Bit(1) + Bit(2) + "</FdtLEDControl>");
    control->MoveTo(10, 40);
    // 8 is the second of the new entries, so the middle lamp lights. The third stands two steps of
    // 25 below 40, at 90.
    Update("value='8'", Bit(4) + Bit(8) + Bit(1));
    EXPECT_EQ(GetLights(), "-g-");
    EXPECT_FALSE(Find(L"Bit 2"));
    EXPECT_EQ(GetPlace(GetWindows(CLed::GetWindowClass()).at(2)), "236,90 20x20");
    EXPECT_EQ(view.layouts, 1);
}

TEST_F(Displays, ABlockErrorIsOneLampThatNamesTheErrors)
{
    const HWND led = AddItem(CLed::GetWindowClass(), 0, 30);
    auto errors = std::make_unique<CFdtBlockErrorControl>(ControlContext{7, view, controller});
    errors->AttachDialogItems(nullptr, AddItem(WC_STATICW, SS_ICON, 0), led);
    control = std::move(errors);
    // The value 129 below is 128 + 1. The entry 3 consists of the bits 2 and 1, and as 2 is not
    // set, the tooltip does not name it.
    const std::string bits = Bit(1) + Bit(2) + Bit(3) + Bit(128);
    EXPECT_EQ(GetLights(), "-");

    Update("value='129'", bits);
    EXPECT_EQ(GetLights(), "r");
    EXPECT_EQ(view.toolTips[led], "<block_error_tooltip>\n- Bit 1\n- Bit 128\n");
    Update("value='0' refreshing='1'", bits);
    EXPECT_EQ(GetLights(), "g");
    EXPECT_EQ(view.toolTips[led], "");
    EXPECT_EQ(control->GetState(), StateRefreshing);
    Update("value='' available='0'", bits);
    EXPECT_EQ(GetLights(), "-");
    EXPECT_EQ(control->GetState(), StateNotAvailable);
}

TEST_F(Displays, AnEnumerationShowsItsWord)
{
    const HWND item = AddItem(WC_STATICW, 0, 30);
    auto word = std::make_unique<CFdtEnumTextControl>(ControlContext{7, view, controller});
    word->AttachDialogItems(nullptr, AddItem(WC_STATICW, SS_ICON, 0), item);
    word->SetTag(L"17");
    control = std::move(word);

    struct Case
    {
        const char* data;
        const wchar_t* text;
        ControlState state;
    };
    // The error and the lock in the first row leave the state normal and the window enabled. A
    // value without a matching choice shows an empty text.
    const Case cases[] = {
        {"value='16' enabled='0' semanticError='Not read'", L"Auto", StateNormal      },
        {"value='3'",                                       L"",     StateNormal      },
        {"value='1' available='0'",                         L"OOS",  StateNotAvailable},
        {"value='' available='0'",                          L"",     StateNotAvailable},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.data);
        Update(c.data, "<ChoiceCollection><Choice caption='OOS' tag='1'/><Choice caption='Auto' "
                       "tag='16'/></ChoiceCollection>");
        EXPECT_EQ(Bench::ReadText(item), c.text);
        EXPECT_EQ(control->GetState(), c.state);
        EXPECT_TRUE(IsWindowEnabled(item));
    }
}
