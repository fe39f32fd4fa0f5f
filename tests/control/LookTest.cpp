/*
 * Walks through the pages of both levels and through the procedures, and reports texts, overlaps
 * and inputs that Inspection finds at fault. LookAtAllPages and LookAtProcedure both end in
 * LookAtPage, which checks the page on show and saves pictures if they are wanted. LookAtProcedure
 * goes from page to page by the count of pages shown so far, and gives an answer only where the
 * page asks for one. The last test watches which windows paint themselves when values are read
 * again.
 */
#include <algorithm>
#include <list>
#include <set>

#include "online_ui/views/IdentificationView.h"
#include "tests/control/Desk.h"
#include "tests/control/Inspection.h"
#include "tests/control/Places.h"

using namespace testing;

namespace
{
constexpr Bench::Item TransducerTarget = {1105, 1};
constexpr Bench::Item MeasurementStatus[] = {{1134}, {1508}};
constexpr Bench::Item Temperature = {1135};
constexpr Bench::Item ActuatorSize = {1141};
constexpr Bench::Item FlowCharacteristic = {1147};
constexpr double OutOfService = 1;
constexpr double CustomTuning = 0;
constexpr double CustomCurve = 3;

constexpr wchar_t TransducerBlock[] = L"Block Level UI/POSITIONER (AOTB)";
// Compared exactly, so a page that is added to the tree or taken from it has to be counted here
// too.
constexpr size_t DevicePages = 28;
constexpr size_t BlockPages = 7;
constexpr SIZE SmallWindow = {800, 600};

// To a page of a procedure: the button, and before it what is chosen or typed.
struct Answer
{
    const wchar_t* button;
    const wchar_t* entry = nullptr;
};

// The timers belong to the header and to a hidden dialog; the others pass them over.
BOOL CALLBACK PostTimerToDialog(HWND window, LPARAM timer)
{
    // Posted and not sent, so the timer is handled once messages are dispatched again. Returning
    // TRUE keeps the enumeration going to the windows that remain.
    if (Bench::IsOfClass(window, L"#32770")) PostMessageW(window, WM_TIMER, timer, 0);
    return TRUE;
}

// Notes its window when that is painted, or is told something at which it paints itself at once.
class CPaintWatch : public CWindow
{
public:
    CPaintWatch(HWND window, std::set<HWND>& painted) : m_painted(painted) { Subclass(window); }
    ~CPaintWatch() override { Destroy(); }

private:
    MessageResult OnMessage(const WindowMessage& message) override
    {
        // WM_SETTEXT counts even if the text is the same as before, so setting an unchanged value
        // is caught as well.
        constexpr UINT Painting[] = {WM_PAINT,    WM_ERASEBKGND, WM_SETTEXT, WM_ENABLE,
                                     BM_SETCHECK, CB_SETCURSEL,  STM_SETICON};
        if (std::ranges::count(Painting, message.id)) m_painted.insert(GetHandle());
        return {};
    }

    std::set<HWND>& m_painted;
};

class Look : public CControlTest
{
protected:
    void LookAtPage(const std::wstring& name);
    size_t LookAtAllPages();  // of the level that is shown; how many
    void LookAtProcedure(const std::wstring& page, const std::wstring& button,
                         const std::vector<Answer>& answers);

private:
    void SavePictures(std::wstring name);
    bool IsAsking() const;
    void Give(const Answer& answer);

    unsigned m_pictures = 0;
};

// A timed page of a procedure can go whenever messages are dispatched: what needs none comes first.
void Look::LookAtPage(const std::wstring& name)
{
    SCOPED_TRACE(Text(_bstr_t(name.c_str())));
    const HWND page = screen->GetPage();
    ASSERT_NE(page, nullptr);

    const auto expectNone = [](const Flaws& flaws)
    {
        for (const std::string& flaw : flaws) ADD_FAILURE() << flaw;
    };
    expectNone(FindBadTexts(screen->GetRoot()));
    if (name != Places::BlockOverview) expectNone(FindOverlaps(page));  // its icons have wide empty margins

    // Decided before the pictures take their time. A page that goes by itself is spared the TAB
    // check, which dispatches messages and could lose the page halfway.
    const bool stays = !screen->IsMethodRunning() || IsAsking();
    SavePictures(name);
    if (stays) expectNone(FindUnreachedInputs(page));
}

// One for each screenful.
void Look::SavePictures(std::wstring name)
{
    if (!_wgetenv(L"PICTURES")) return;

    // Keeps the last part of a path. Without a slash rfind gives npos, which plus 1 is 0, so
    // nothing is erased.
    name.erase(0, name.rfind(L'/') + 1);
    const std::string test = UnitTest::GetInstance()->current_test_info()->name();
    const HWND page = screen->GetPage();
    // Starting at -1 lets the first screenful through at position 0. The loop ends when paging
    // down no longer moves the page, so a page that cannot scroll gets one picture.
    for (int seen = -1; GetScrollPos(page, SB_VERT) > seen;)
    {
        seen = GetScrollPos(page, SB_VERT);
        // Adding 1000 and cutting off the first digit gives three digits: the first picture is
        // 001, so files sort in the order they were taken.
        SavePicture(screen->GetRoot(), std::wstring(test.begin(), test.end()) + L"/" +
                                           std::to_wstring(1000 + ++m_pictures).substr(1) + L" " + name);
        SendMessageW(page, WM_VSCROLL, SB_PAGEDOWN, 0);
    }
}

size_t Look::LookAtAllPages()
{
    const std::vector<std::wstring> paths = Bench::GetTreePaths(screen->GetTree());
    for (const std::wstring& path : paths)
    {
        screen->Visit(path);
        LookAtPage(path);
    }
    return paths.size();
}

// A countdown has Cancel too, and goes by itself.
bool Look::IsAsking() const
{
    const auto asks = [](HWND button)
    { return Bench::TakesInput(button) && Bench::ReadText(button) != L"Cancel"; };
    return std::ranges::any_of(Bench::GetShownWindows(screen->GetPage(), WC_BUTTONW), asks);
}

// The page must show exactly one list or field if there is something to enter. The assertions end
// just this method, so the caller has to check for a fatal failure.
void Look::Give(const Answer& answer)
{
    if (answer.entry)
    {
        const std::vector<HWND> lists = Bench::GetShownWindows(screen->GetPage(), WC_COMBOBOXW);
        const std::vector<HWND> fields = Bench::GetShownWindows(screen->GetPage(), WC_EDITW);
        ASSERT_EQ(lists.size() + fields.size(), 1u);
        ASSERT_TRUE(lists.empty() ? Bench::Overwrite(fields[0], answer.entry)
                                  : Bench::Choose(lists[0], answer.entry));
    }
    ASSERT_TRUE(screen->Press(answer.button));
}

void Look::LookAtProcedure(const std::wstring& page, const std::wstring& button,
                           const std::vector<Answer>& answers)
{
    if (HasFatalFailure()) return;  // the procedure before still waits for an answer

    SCOPED_TRACE(Text(_bstr_t(button.c_str())));
    screen->Visit(page);
    // Noted before the button is pressed, or a first page that comes quickly would be waited for
    // in vain.
    unsigned seen = screen->GetMethodPageCount();
    ASSERT_TRUE(screen->Press(button));
    WaitUntil([&] { return screen->GetMethodPageCount() > seen; });

    auto answer = answers.begin();
    while (screen->IsMethodRunning())
    {
        seen = screen->GetMethodPageCount();
        // Asked once before the page is examined and remembered, since a timed page may have
        // changed by the time the answer is due.
        const bool isAsking = IsAsking();
        LookAtPage(button);
        if (isAsking)
        {
            ASSERT_NE(answer, answers.end()) << PrintToString(screen->ReadPage());
            ASSERT_NO_FATAL_FAILURE(Give(*answer++)) << PrintToString(screen->ReadPage());
        }
        // If the next page has come during the look, the count is already higher and the wait ends
        // at once.
        WaitUntil([&] { return screen->GetMethodPageCount() > seen || !screen->IsMethodRunning(); });
    }
    // Answers left over mean that the procedure asked less than expected.
    EXPECT_EQ(answer, answers.end());
    screen->Settle();
}
}  // namespace

TEST_F(Look, ChecksFindTheirFlaws)
{
    const HWND page = GoOnline().GetPage();
    const auto add = [&](const wchar_t* className, const wchar_t* text, const RECT& bounds)
    { CreateChildWindow(page, {.className = className, .bounds = bounds, .text = text}); };
    // The first two windows share ten pixels, from 590 to 600, and the text is too long for its
    // 100. The button asks for no tab stop. One window thus serves each check, and exact matches
    // show that the page itself adds no flaw.
    add(WC_STATICW, L"Too many words for one line", MakeRect(500, 100, 100, 20));
    add(WC_STATICW, L"##key", MakeRect(590, 100, 100, 20));
    add(WC_BUTTONW, L"Go", MakeRect(500, 200, 100, 30));

    EXPECT_THAT(FindBadTexts(page), UnorderedElementsAre(EndsWith("is cut off"), StartsWith("'##key'")));
    EXPECT_THAT(FindOverlaps(page), SizeIs(1));
    EXPECT_THAT(FindUnreachedInputs(page), ElementsAre(HasSubstr("'Go'")));
}

TEST_F(Look, InService)
{
    GoOnline();
    EXPECT_EQ(LookAtAllPages(), DevicePages);
    screen->Use(ActionSwitchLevel);
    EXPECT_EQ(LookAtAllPages(), BlockPages);
}

TEST_F(Look, OutOfServiceWithCustomSettingsAndFaults)
{
    // Set before going online, so the first reading already finds these values.
    positioner.SetNumber(TransducerTarget, OutOfService);
    positioner.SetNumber(FlowCharacteristic, CustomCurve);
    positioner.SetNumber(ActuatorSize, CustomTuning);
    positioner.PassTime(std::chrono::seconds(1));
    // Sets the ten lowest bits of both status objects at once.
    for (Bench::Item status : MeasurementStatus) positioner.SetNumber(status, 0x3FF);

    GoOnline();
    EXPECT_EQ(LookAtAllPages(), DevicePages);
    screen->Use(ActionSwitchLevel);
    LookAtPage(Places::BlockOverview);
    screen->Visit(TransducerBlock);  // the only block with more to show
    LookAtPage(TransducerBlock);
}

TEST_F(Look, OfflineInSmallWindow)
{
    Create();
    // The control is opened without going online, and made small before the pages are laid out for
    // the look.
    OpenControl().window->Resize(SmallWindow);
    screen->Settle();
    EXPECT_TRUE(screen->Offers(ActionSwitchLevel));
    EXPECT_THAT(screen->ReadStatus(), Not(Contains(L"Reading from the device")));

    EXPECT_EQ(LookAtAllPages(), DevicePages);
    screen->Use(ActionSwitchLevel);
    LookAtPage(Places::BlockOverview);
}

TEST_F(Look, ProceduresInSmallWindow)
{
    const wchar_t* const setup = L"Valve positioner/Basic setup/Automatic setup";
    const wchar_t* const calibration = L"Valve positioner/Device/Zero and span calibration";
    const std::wstring diagnostics = L"Valve positioner/Diagnostics/Diagnostics setup/";
    const Answer ok = {L"OK"};
    // An answer that fills in or chooses something before pressing OK.
    const auto enter = [](const wchar_t* entry) { return Answer{L"OK", entry}; };

    positioner.SetNumber(TransducerTarget, OutOfService);
    positioner.RunClock(10);
    GoOnline().window->Resize(SmallWindow);

    // The answers stand in the order in which the pages ask. Pages that pass by themselves have no
    // entry here.
    LookAtProcedure(setup, L"Run automatic setup",
                    {{L"Continue"}, {L"Do not start"}});  // it counts down 25 s
    LookAtProcedure(calibration, L"Adjust angles",
                    {enter(L"Shut angle"), ok, ok, enter(L"-1"), enter(L"Done"), ok, enter(L"0.5"),
                     enter(L"Open angle"), ok, ok, enter(L"101"), enter(L"Done"), ok, enter(L"99.5"),
                     enter(L"Exit"), ok});
    LookAtProcedure(
        calibration, L"Adjust zero and span",
        {enter(L"Zero (0 %)"), ok, ok, ok, enter(L"Span (100 %)"), ok, ok, ok, enter(L"Exit"), ok});
    for (const wchar_t* test : {L"Test input signal", L"Test drive signal"})
        LookAtProcedure(Places::StrokeTests, test,
                        {ok, enter(L"Enter a value"), enter(L"50"), enter(L"Exit"), ok});
    LookAtProcedure(Places::StickSlip, Places::ClearCount, {ok});
    LookAtProcedure(diagnostics + L"Travel histogram", L"Clear histogram", {ok, ok});
    LookAtProcedure(diagnostics + L"Travel speed", L"Clear speeds", {ok, ok});
}

TEST_F(Look, PeriodicReadingPaintsOnlyWhatHasChanged)
{
    GoOnline().Visit(Places::ProcessValues);
    // Fires the timers by hand instead of waiting for them; Settle then lets the posted messages
    // and the readings they start run to their end.
    const auto readAgain = [&]
    {
        for (UINT_PTR timer : {CIdentificationView::IdentificationTimer, CIdentificationView::StatusTimer,
                               CIdentificationView::ConditionTimer})
            EnumChildWindows(screen->GetRoot(), PostTimerToDialog, timer);
        EnumChildWindows(screen->GetRoot(), PostTimerToDialog, TimerCyclicRead);
        screen->Settle();
    };

    std::set<HWND> painted;
    // A list never moves its elements, which matters because each watch is tied to a window by its
    // subclassing. Declared after the set, the watches are also destroyed before it.
    std::list<CPaintWatch> watches;
    for (HWND part : {screen->GetPage(), screen->GetHeader()})
    {
        watches.emplace_back(part, painted);
        for (HWND window : Bench::GetShownWindows(part)) watches.emplace_back(window, painted);
    }

    readAgain();
    // With the same values read again, not one of the watched windows may paint itself.
    EXPECT_THAT(painted, IsEmpty());

    positioner.SetNumber(Temperature, 44.5);
    readAgain();
    EXPECT_EQ(screen->Read(L"Temperature"), L"44.50");
    // One changed value repaints its own field and neither its neighbours nor the page around it.
    EXPECT_THAT(painted, ElementsAre(screen->FindInput(L"Temperature")));
}
