/*
 * Checks a field that shows an address as four edit windows, using keystrokes, focus changes and
 * updates from the DTM. The fixture finds the four windows by their place on the screen and joins
 * their texts with dots, so a test can compare the whole address. Events carry the whole address
 * too: they are sent at Return or when the focus leaves the four windows, not when it moves
 * between them.
 */
#include "online_ui/controls/FdtIPAddressControl.h"
#include "tests/online_ui/controls/FieldFixture.h"

#include <algorithm>

using namespace testing;

class IPAddressControl : public CFieldTest<CFdtIPAddressControl>
{
protected:
    HWND Field(size_t index) const
    {
        std::vector<HWND> fields = Bench::GetShownWindows(Input());
        // Sorting by the left edge makes index 0 the first number of the address, whatever order
        // the search returns.
        std::ranges::sort(fields, {}, [](HWND field) { return GetWindowBounds(field).left; });
        return fields.at(index);
    }

    std::wstring Address() const
    {
        std::wstring address = Bench::ReadText(Field(0));
        for (size_t index : {1, 2, 3}) address += L"." + Bench::ReadText(Field(index));
        return address;
    }
};

TEST_F(IPAddressControl, ShowsZerosForNoAddressAndSendsNothingForPassingThrough)
{
    for (const std::wstring value : {L"10.0.0", L"1.2.3.256", L"1..2.3", L"a.b.c.d"})
    {
        Update(L"value='192.168.0.10'");
        EXPECT_EQ(Address(), L"192.168.0.10");
        Update(L"value='" + value + L"'");
        EXPECT_EQ(Address(), L"0.0.0.0") << value;
        Bench::Click(Field(0));
        Leave();
    }
    EXPECT_THAT(Events(), IsEmpty());
}

TEST_F(IPAddressControl, SendsWhenTheFocusLeavesAllFourFields)
{
    EXPECT_FALSE(RepaintsFor(L"value='10.1.2.3' label='Address'"));
    Bench::Overwrite(Field(1), L"20");
    Update(L"value='10.1.2.3'");
    // An emptied field is sent as 0, hence the last number of 10.20.2.0.
    Bench::Overwrite(Field(3), L"");
    SendMessageW(Field(3), WM_PASTE, 0, 0);
    EXPECT_THAT(Events(), IsEmpty());
    Leave();
    EXPECT_THAT(Events(), ElementsAre("text 17=10.20.2.0"));
}

TEST_F(IPAddressControl, SendsAtReturnWhatItShows)
{
    Update(L"value='10.1.2.3'");
    Bench::Click(Field(0));
    Bench::PressKey(VK_RETURN);
    // 300 is above 255 and is brought down to it when Return sends the address; the field then
    // shows 255 too.
    Bench::Overwrite(Field(3), L"300");
    Bench::PressKey(VK_RETURN);
    EXPECT_THAT(Events(), ElementsAre("text 17=10.1.2.3", "text 17=10.1.2.255"));
    EXPECT_EQ(Address(), L"10.1.2.255");
}

TEST_F(IPAddressControl, KeepsARefusedAddressAndItsRefusal)
{
    Update(L"value='10.1.2.3'");
    RefuseAll();
    Bench::Overwrite(Field(0), L"11");
    Bench::PressKey(VK_RETURN);
    // The first pass runs with the focus still in the field, the second after Leave.
    for (int i = 0; i < 2; ++i, Leave())
    {
        Update(L"value='10.1.2.3'");
        EXPECT_EQ(Address(), L"11.1.2.3");
        EXPECT_EQ(IconTip(), "refused");
    }
    // Locking the control gives up the refused edit, so the address of the data is shown again.
    Update(L"value='10.1.2.3' enabled='0'");
    EXPECT_EQ(Address(), L"10.1.2.3");
    EXPECT_EQ(control->GetState(), StateNormal);
    EXPECT_FALSE(Bench::TakesInput(Field(0)));
}
