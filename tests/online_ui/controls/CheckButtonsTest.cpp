/*
 * Checks option groups, where one choice holds, and bit boxes, where each box stands for bits of
 * one number. Both are built from XML, take their value through Update and send an event when a
 * click changes it. The controller can reject the event, which leaves the user's choice on display
 * with an error state. The tests also cover values that are unknown, locked or refused, since a
 * mark must not show a change that was never sent.
 */
#include "tests/online_ui/controls/WidgetFixture.h"

#include "online_ui/common/TextExtent.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
class CheckButtons : public CWidgetTest
{
protected:
    void BuildOptions(const std::string& attributes = {})
    {
        Build("<FdtOptionControl tag='7' label='Action' " + attributes +
              "><Choice caption='A' tag='1'/><Choice caption='B' tag='2'/><Choice caption='C' tag='3'/>"
              "<Choice caption='D' tag='4'/></FdtOptionControl>");
    }
    void BuildBoxes()
    {
        Build("<FdtBitEnumeratedControl tag='7' label='Options'><BitEnumerator label='One' value='1' "
              "tooltip='Help'/>"
              "<BitEnumerator label='Two' value='2'/><BitEnumerator label='Both' value='6'/>"
              "<BitEnumerator label='Top' value='2147483648'/></FdtBitEnumeratedControl>");
    }

    HWND GetButton(size_t index) const { return GetWindows(WC_BUTTONW).at(index); }
    // One character for each button on the page in window order, including those of a second
    // control.
    std::string GetMarks() const
    {
        std::string marks;
        for (HWND button : GetWindows(WC_BUTTONW))
            marks += SendMessageW(button, BM_GETCHECK, 0, 0) ? 'x' : '-';
        return marks;
    }
};
}  // namespace

TEST_F(CheckButtons, OptionsStandInLines)
{
    // Column and row of each.
    const std::pair<const char*, const char*> cases[] = {
        {"",                                 "00 01 02 03 "},
        {"itemsEachLine='0'",                "00 01 02 03 "},
        {"itemsEachLine='2'",                "00 01 10 11 "},
        {"horizontal='1'",                   "00 10 20 30 "},
        {"horizontal='1' itemsEachLine='2'", "00 10 01 11 "},
        {"horizontal='1' itemsEachLine='1'", "00 10 01 02 "},
    };
    for (const auto& [attributes, expected] : cases)
    {
        BuildOptions(attributes);
        std::string places;
        for (HWND button : GetWindows(WC_BUTTONW))
        {
            const RECT bounds = GetWindowBounds(button);
            places += std::to_string((bounds.left - 226) / 110) + std::to_string(bounds.top / 26) + " ";
        }
        EXPECT_EQ(places, expected) << attributes;
    }

    Build("<FdtOptionControl label='Nothing to choose'/>");
    // A value must not upset a group that has no buttons to mark.
    Update("value='1'");
    EXPECT_EQ(control->GetSize().cx, 216);
}

TEST_F(CheckButtons, ALongOptionIsNotCutOff)
{
    Build("<FdtOptionControl horizontal='1'><Choice caption='Close the valve when the air fails' tag='1'/>"
          "<Choice caption='B' tag='2'/></FdtOptionControl>");
    const wchar_t* const text = L"Close the valve when the air fails";
    const RECT caption = GetWindowBounds(Find(text));
    EXPECT_GE(SizeOf(caption).cx, GetTextWidth(page, text, GetDefaultFont()));
    EXPECT_GT(GetWindowBounds(GetButton(1)).left, caption.right);
}

TEST_F(CheckButtons, OptionsShowTheValueAndSendAnotherChoice)
{
    BuildOptions();
    Update("value='3'");
    EXPECT_EQ(GetMarks(), "--x-");
    // A click on the option already chosen is no change and sends nothing.
    Bench::Click(GetButton(2));
    EXPECT_THAT(controller.TakeEvents(), IsEmpty());

    controller.onEvent = [](CUIEventBase& event) { event.SetRejected(L"Not in this mode"); };
    Bench::Click(GetButton(1));
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("option 7=2"));
    // The rejected choice stays marked, so the user sees what the message refers to.
    EXPECT_EQ(GetMarks(), "-x--");
    EXPECT_EQ(control->GetState(), StateInvalid);
    EXPECT_EQ(IconTip(), "Not in this mode");

    Update("value='9'");
    EXPECT_EQ(GetMarks(), "----");
    // With no option marked, the first still takes the tab key; otherwise the keyboard couldn't
    // reach the group.
    EXPECT_TRUE(HasWindowStyle(GetButton(0), WS_TABSTOP));
    Update("enabled='0'");
    EXPECT_EQ(GetMarks(), "x---");
    EXPECT_FALSE(Bench::Click(GetButton(1)));
    EXPECT_THAT(controller.TakeEvents(), IsEmpty());
}

TEST_F(CheckButtons, TwoGroupsOfOptionsLeaveEachOtherAlone)
{
    BuildOptions();
    const std::unique_ptr<IFdtControl> first = std::move(control);
    BuildOptions();
    // Buttons 0 to 3 belong to the first group, 4 to 7 to the second.
    Bench::Click(GetButton(7));
    Bench::Click(GetButton(3));
    EXPECT_EQ(GetMarks(), "---x---x");
    // Moving on from the last option returns to the first of its own group rather than to button
    // 4.
    EXPECT_EQ(GetNextDlgGroupItem(page, GetButton(3), FALSE), GetButton(0));
}

TEST_F(CheckButtons, ABoxChangesOnlyItsOwnBits)
{
    BuildBoxes();
    EXPECT_EQ(view.toolTips[GetButton(0)], "Help");
    EXPECT_EQ(view.toolTips[Find(L"One")], "Help");
    // 258 is 256 + 2. The box with value 6 needs both 2 and 4 and stays clear; no box stands for
    // 256.
    Update("value='258'");
    EXPECT_EQ(GetMarks(), "-x--");
    Update("value='no number'");
    // A text that is no number leaves the marks alone.
    EXPECT_EQ(GetMarks(), "-x--");

    Update("value='263'");
    EXPECT_EQ(GetMarks(), "xxx-");
    Bench::Click(GetButton(2));
    Bench::Click(GetButton(1));  // its bit is gone already
    Bench::Click(GetButton(3));
    Bench::PressKey(VK_SPACE);
    // From 263, clearing 6 leaves 257, and bit 256 survives although it has no box. Setting the
    // top bit gives 2147483905, and the space bar on the same box takes it back to 257.
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("bits 7=257", "bits 7=2147483905", "bits 7=257"));
}

TEST_F(CheckButtons, RefusedBitsAreHandedOverAgainUnlessTheDtmHoldsOthersMeanwhile)
{
    BuildBoxes();
    Update("value='1'");
    controller.onEvent = [](CUIEventBase& event) { event.SetRejected(L"Not permitted"); };
    Bench::Click(GetButton(1));
    // The value is no longer the 1 that the refused 3 was based on, so nothing is sent again.
    Update("value='8'");
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("bits 7=3"));

    controller.onEvent = nullptr;
    Update("value='1'");
    // Now 1 is back, and the refused 3 goes out once more, this time as a generic event.
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("generic 7=3"));
    EXPECT_EQ(control->GetState(), StateNormal);
}

// The object lives to the end of the call in which its page is removed.
TEST_F(CheckButtons, RefusedBitsAreNotHandedOverOnceTheirWindowsHaveGone)
{
    BuildBoxes();
    Update("value='1'");
    controller.onEvent = [](CUIEventBase& event) { event.SetRejected(L"Not permitted"); };
    Bench::Click(GetButton(1));
    // Drops the event of the click, so that what is counted later can come from the update alone.
    controller.TakeEvents();
    control->Destroy();
    Update("value='1'");
    EXPECT_EQ(controller.TakeEvents().size(), 0u);
}

TEST_F(CheckButtons, BoxesTakeNoClickUnlessTheirValueIsKnownAndWritable)
{
    BuildBoxes();
    // No value has arrived yet, so there are no bits that a click could change.
    EXPECT_FALSE(Bench::Click(GetButton(0)));
    Update("value='no number'");
    EXPECT_FALSE(Bench::Click(GetButton(0)));

    Update("value='7'");
    SetFocus(GetButton(0));
    Update("value='7' available='0'");
    EXPECT_EQ(GetMarks(), "----");
    EXPECT_EQ(control->GetState(), StateNotAvailable);
    // The focused box is no longer usable, and the focus passes to the page.
    EXPECT_EQ(GetFocus(), page);
    // Renewing the edit state must not unlock boxes whose value isn't available.
    control->UpdateEditState();
    EXPECT_FALSE(Bench::Click(GetButton(0)));

    Update("value='7' enabled='0'");
    EXPECT_FALSE(Bench::Click(GetButton(0)));
    Update("value='7'");
    EXPECT_TRUE(Bench::Click(GetButton(0)));
    // The one click that got through takes bit 1 from 7.
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("bits 7=6"));
}

TEST_F(CheckButtons, AMarkThatIsNotSentDoesNotStay)
{
    Build("<FdtBitEnumeratedControl><BitEnumerator label='Nothing' value='0'/></FdtBitEnumeratedControl>");
    Update("value='1'");
    Bench::Click(GetButton(0));
    // A box without bits is marked at any value, and clicking it can't change the number.
    EXPECT_EQ(GetMarks(), "x");

    // Windows ends a press of the space bar with a click when the button is locked meanwhile.
    for (const bool hasBoxes : {true, false})
    {
        // The first round ends with changes locked, so the second has to unlock them before it
        // builds.
        controller.canModifyParameters = true;
        hasBoxes ? BuildBoxes() : BuildOptions();
        Update("value='1'");
        controller.canModifyParameters = false;
        Bench::Click(GetButton(1));
        EXPECT_EQ(GetMarks(), "x---");
    }
    EXPECT_THAT(controller.TakeEvents(), IsEmpty());
}

TEST_F(CheckButtons, BitsAreValidatedAsAnUnsignedNumber)
{
    BuildBoxes();
    // 2147483648 has the top bit set; read as a signed 32-bit number it would be negative and fall
    // below the minimum of 1.
    Update("value='2147483648' valueType='EUInt32'",
           "<Validator type='numericRange' min='1' max='2147483648'/>");
    EXPECT_EQ(control->GetState(), StateNormal);
    Bench::Click(GetButton(0));
    // Adding bit 1 goes one beyond the maximum. The event is still sent, but marked as invalid.
    EXPECT_THAT(controller.TakeEvents(), ElementsAre("bits 7=2147483649 invalid"));
    EXPECT_EQ(control->GetState(), StateInvalid);

    Update("value='1' inconsistentFlag='Contradicts the mode'");
    EXPECT_EQ(IconTip(), "Contradicts the mode");
    Update("value='1' semanticError='Not read' modified='1'");
    // A modified value shows as modified even when a semantic error is reported with it.
    EXPECT_EQ(control->GetState(), StateModified);
}
