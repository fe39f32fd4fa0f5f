/*
 * Checks the page that lists the blocks, with a box for the target mode and a lamp for each, and
 * the pages below it. Lamps are read from a picture of the page, as their state is visible only in
 * their colour. The fixture goes online and switches the level first, so its tests start on that
 * page. The test of the settings builds a desk of its own instead, because the settings must be
 * changed before the DTM is made.
 */
#include "bench/screen/Picture.h"
#include "online_ui/views/PageItems.h"
#include "tests/control/Desk.h"
#include "tests/control/Places.h"
#include "tests/system/ProductCopy.h"

using namespace testing;

namespace
{
// What one row of the page must offer, the mode the test chooses there, and the write that has to
// result. The byte is hexadecimal: Auto goes out as 10, while Cas (30) and ROut (90) carry that
// bit along with another.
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

// From the top: g for green, r for red, - for a lamp that is out.
std::string ReadLamps(HWND page)
{
    const Bench::CPicture picture(page);
    std::string lamps;
    for (const HWND lamp : Bench::GetShownWindows(page, L"QeritLed"))
    {
        const RECT bounds = GetWindowBounds(lamp);
        const COLORREF colour =
            picture.GetColour((bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2);
        // Only red and green at the centre are compared. Equal shares, as in a grey of 128, 128,
        // 128, count as out; 200, 0, 0 gives r.
        lamps += GetRValue(colour) == GetGValue(colour)  ? '-'
                 : GetRValue(colour) > GetGValue(colour) ? 'r'
                                                         : 'g';
    }
    return lamps;
}
}  // namespace

class Overview : public CControlTest
{
protected:
    Overview() { GoOnline().Use(ActionSwitchLevel); }
};

TEST_F(Overview, OffersThePermittedModesOfEachBlockAndSendsTheChosenOne)
{
    for (const Row& row : Rows)
    {
        SCOPED_TRACE(row.write);
        const HWND box = GetDlgItem(screen->GetPage(), row.row + COLUMN_TARGET);
        EXPECT_EQ(Bench::GetEntries(box), row.modes);
        ASSERT_TRUE(Bench::Choose(box, row.choice));
        // Applied row by row, so that the log taken next holds the write of this row alone.
        screen->Use(ActionApply);
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(row.write));
    }
}

TEST_F(Overview, HasItsLampsOnOnlyWhileItIsConnected)
{
    EXPECT_EQ(ReadLamps(screen->GetPage()), "gggggg");

    frame.Disconnect();
    WaitUntil([&] { return ReadLamps(screen->GetPage()) == "------"; });

    // Changed while disconnected and after all lamps have gone out, so the red fourth lamp must
    // stem from the reading that follows Connect.
    positioner.SetNumber({1306}, 2);
    Connect();
    screen->Settle();
    EXPECT_EQ(ReadLamps(screen->GetPage()), "gggrgg");
}

TEST_F(CControlTest, ShowsWhatTheSettingsAskFor)
{
    const CProductCopy product;
    for (const std::string key :
         {"ShowFunctionsForTesting", "UseDeviceAddressAsNodeAddress", "ShowBlockExecution"})
        product.Change(product.Settings, key + "\" TurnedOn=\"false\"", key + "\" TurnedOn=\"true\"");

    CDesk desk;  // ends before the copy
    desk.frame.Create(product.MakeDTM());
    desk.Connect();
    CScreen& control = desk.OpenControl();
    control.Settle();
    // 40 is 2 * 16 + 8, which the header has to show as 0x28.
    desk.positioner.SetNumber(Places::ReportedAddress, 40);
    control.Use(ActionRefresh);
    EXPECT_EQ(control.Read(L"Node address"), L"0x28");

    control.Use(ActionSwitchLevel);
    EXPECT_THAT(control.ReadPage(),
                AllOf(Contains(L"Scheduled").Times(3), Contains(L"Unscheduled").Times(1)));

    constexpr long DiagnosticsErrorOn = 211;
    EXPECT_TRUE(Ask(desk.frame.GetDtm(), &IDtm::InvokeFunctionRequest, _bstr_t(L"test"),
                    Bench::WriteFunctionCall(DiagnosticsErrorOn)));
    control.Settle();
    EXPECT_EQ(ReadLamps(control.GetPage()), "gggggr");
}

// Windows gives a process 10,000 windows, and the frame needs some of them.
TEST_F(Overview, KeepsOnlyTheLatestOfThePagesBelowIt)
{
    constexpr int MostWindows = 2400;
    // The count doubles as the result: it is never zero here, and a zero would end the enumeration
    // early.
    const auto count = [](HWND, LPARAM counter) -> BOOL { return ++*reinterpret_cast<int*>(counter); };
    HWND former = nullptr;
    HWND latest = nullptr;
    const std::vector<std::wstring> paths = Bench::GetTreePaths(screen->GetTree());
    for (const std::wstring& path : paths)
    {
        screen->Visit(path);
        // After the loop latest is the page of the last path and former that of the one before.
        // With the paths A, B and C, former belongs to B, and going back to B must show the same
        // window, not a new one.
        former = std::exchange(latest, screen->GetPage());
        int windows = 0;
        EnumChildWindows(screen->GetRoot(), count, reinterpret_cast<LPARAM>(&windows));
        EXPECT_LT(windows, MostWindows) << Text(path.c_str());
    }
    screen->Visit(paths[paths.size() - 2]);
    EXPECT_EQ(screen->GetPage(), former);
}
