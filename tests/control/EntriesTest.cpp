/*
 * Follows typed text from the field to the octets written, above all where the text shown holds
 * less than the value behind it. The fixture goes online with the transducer out of service and an
 * empty list of writes, so a test sees just its own. OpenInputPage leads a procedure up to its
 * input page and leaves it there; the test has to end it with Cancel.
 */
#include "tests/control/Desk.h"
#include "tests/control/Places.h"

using namespace testing;
using namespace Places;

namespace
{
// Index and subindex; its writes are noted as "1113.2" and the octets.
constexpr Bench::Item SetPoint = {1113, 2};

// What the user types, on its way to the octets of the positioner.
class Entries : public CControlTest
{
protected:
    Entries()
    {
        frame.Press("buttonOk");
        GoOnline();
        screen->Enter(TransducerMode, L"OOS");
        screen->Settle();
        positioner.PassTime(std::chrono::seconds(1));
        positioner.TakeWrites();
    }

    void OpenInputPage()
    {
        screen->Visit(StrokeTests);
        screen->Proceed(L"Test input signal");
        WaitUntil([&] { return Value(screen->ReadPage(), Contains(StartsWith(std::wstring(L"WARNING")))); });
        // Changed while the warning is shown, before the input page takes its value. 33.337 has
        // more decimals than the field shows.
        positioner.SetNumber(SetPoint, 33.337);
        screen->Proceed(L"OK");
        EXPECT_TRUE(Bench::Choose(Find(WC_COMBOBOXW), L"Enter a value"));
        screen->Proceed(L"OK");
        positioner.TakeWrites();
    }

    // at() throws where no such window is shown, which fails the test instead of handing on a bad
    // handle.
    HWND Find(const wchar_t* className) { return Bench::GetShownWindows(screen->GetPage(), className).at(0); }
};

TEST_F(Entries, KeepAValueThatComesBackFromAnInputPageAsItWasShown)
{
    OpenInputPage();
    EXPECT_EQ(Bench::ReadText(Find(WC_EDITW)), L"33.3");
    // Taken from the positioner's own octets. Reading the shown 33.3 back as a number would give
    // others.
    const std::string unchanged = "1113.2 " + Bench::ToHex(positioner.Get(SetPoint));
    screen->Proceed(L"OK");
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1113.1 80", unchanged));
    screen->Proceed(L"Cancel");
}

// The page shows two decimals.
TEST_F(Entries, AreWhatIsTypedAlsoTheSameDigitsButNoSelection)
{
    constexpr wchar_t HighCutoff[] = L"High cutoff";
    positioner.SetNumber({1115}, 95.123);
    screen->Visit(Cutoffs);
    EXPECT_TRUE(Bench::Click(screen->FindInput(HighCutoff)));
    // Selecting the text is a keystroke but changes nothing, so no edit may come of it.
    Bench::PressKey('A', VK_CONTROL);
    EXPECT_FALSE(screen->Offers(ActionApply));

    EXPECT_TRUE(screen->Enter(HighCutoff, L"95.12"));
    screen->Use(ActionApply);
    // 42BE3D71 is 95.12. The positioner had 95.123, so typing the digits already on show is still
    // a change.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1115 42BE3D71"));
}

TEST_F(Entries, AreRefusedWithACommaSignOrPointThatDoesNotFit)
{
    for (const wchar_t* const typed : {L"7,5", L"-1", L"7.5"})
    {
        screen->Visit(ShutOff);
        EXPECT_TRUE(screen->Enter(Limit, typed));
        // The field keeps what was typed and does not mend it to a number nearby.
        EXPECT_EQ(screen->Read(Limit), typed);
        EXPECT_FALSE(screen->Press(ActionApply));
        EXPECT_FALSE(screen->Press(ActionOk));
        screen->Use(ActionRefresh);
    }

    OpenInputPage();
    EXPECT_TRUE(Bench::Overwrite(Find(WC_EDITW), L"2,5"));
    EXPECT_FALSE(screen->Press(L"OK"));
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    screen->Proceed(L"Cancel");
}

TEST_F(Entries, GoIntoTheBlanksWithWhichThePositionerFillsItsTexts)
{
    screen->Visit(Information);
    const HWND notes = screen->FindInput(L"Notes");
    EXPECT_EQ(Bench::ReadText(notes), L"Spare seat ring in store 4");
    EXPECT_TRUE(Bench::Click(notes));
    Bench::PressKey(VK_END);
    // Types a 2 and deletes it again, which brings back the original 26 characters.
    Bench::Type(L"2\b");
    EXPECT_FALSE(screen->Offers(ActionApply)) << "The text is the positioner's again";
    Bench::Type(L"2");
    screen->Use(ActionApply);
    // 27 characters and 5 blanks, the 32 octets of the object. The digit takes the place of one
    // blank instead of making the text longer.
    const std::string text = "Spare seat ring in store 42     ";
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1139 " + Bench::ToHex({text.begin(), text.end()})));
}
}  // namespace
