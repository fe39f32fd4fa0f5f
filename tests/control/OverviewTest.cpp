#include "bench/screen/Picture.h"
#include "online_ui/views/PageItems.h"
#include "tests/control/Desk.h"

using namespace testing;

namespace
{
struct Row
{
    int row;
    std::vector<std::wstring> modes;
    const wchar_t* choice;
    const char* write;
};

const std::vector<std::wstring> SimpleModes = {L"Auto", L"OOS"};
const std::vector<std::wstring> OutputModes = {L"RCas", L"Cas", L"Auto", L"Man", L"OOS"};
const std::vector<std::wstring> PidModes = {L"ROut", L"RCas", L"Cas", L"Auto", L"Man", L"OOS"};

const Row Rows[] = {
    {ROW_TRANSDUCER,    SimpleModes, L"OOS",  "1105.1 01"},
    {ROW_ANALOG_OUTPUT, OutputModes, L"Cas",  "1205.1 30"},
    {ROW_PID1,          PidModes,    L"Auto", "1305.1 10"},
    {ROW_PID2,          PidModes,    L"ROut", "1405.1 90"},
    {ROW_DIAGNOSTICS,   SimpleModes, L"OOS",  "1505.1 01"},
    {ROW_RESOURCE,      SimpleModes, L"OOS",  "1005.1 01"},
};
}  // namespace

class Overview : public CControlTest
{
protected:
    Overview() { GoOnline().Use(ActionSwitchLevel); }

    // From the top: g for green, r for red, - for a lamp that is out.
    std::string ReadLamps() const
    {
        const Bench::CPicture picture(screen->GetPage());
        std::string lamps;
        for (const HWND lamp : Bench::GetShownWindows(screen->GetPage(), L"QeritLed"))
        {
            const RECT bounds = GetWindowBounds(lamp);
            const COLORREF colour =
                picture.GetColour((bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2);
            lamps += GetRValue(colour) == GetGValue(colour)  ? '-'
                     : GetRValue(colour) > GetGValue(colour) ? 'r'
                                                             : 'g';
        }
        return lamps;
    }
};

TEST_F(Overview, OffersThePermittedModesOfEachBlockAndSendsTheChosenOne)
{
    for (const Row& row : Rows)
    {
        SCOPED_TRACE(row.write);
        const HWND box = GetDlgItem(screen->GetPage(), row.row + COLUMN_TARGET);
        EXPECT_EQ(Bench::GetEntries(box), row.modes);
        ASSERT_TRUE(Bench::Choose(box, row.choice));
        screen->Use(ActionApply);
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(row.write));
    }
}

TEST_F(Overview, HasItsLampsOnOnlyWhileItIsConnected)
{
    EXPECT_EQ(ReadLamps(), "gggggg");

    frame.Disconnect();
    WaitUntil([&] { return ReadLamps() == "------"; });

    positioner.SetNumber({1306}, 2);
    Connect();
    screen->Settle();
    EXPECT_EQ(ReadLamps(), "gggrgg");
}
