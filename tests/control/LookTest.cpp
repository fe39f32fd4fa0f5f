#include <algorithm>
#include <list>
#include <set>

#include "tests/control/Desk.h"
#include "tests/control/Inspection.h"

using namespace testing;

namespace
{
constexpr Bench::Item TransducerTarget = {1105, 1};
constexpr Bench::Item FlowCharacteristic = {1147};
constexpr Bench::Item Temperature = {1135};
constexpr unsigned ResourceMode = 1005;
constexpr double OutOfService = 1;
constexpr double CustomCurve = 3;

// To a page of a procedure: the button, and before it what is chosen or typed.
struct Answer
{
    const wchar_t* button;
    const wchar_t* entry = nullptr;
};

struct Procedure
{
    std::wstring page;
    std::wstring button;
    std::vector<Answer> answers;
};

// Notes its window when that is painted, or is told something at which it paints itself at once.
class CPaintWatch : public CWindow
{
public:
    CPaintWatch(HWND window, std::set<HWND>& painted) : m_painted(painted) { Subclass(window); }
    ~CPaintWatch() override { Destroy(); }

private:
    MessageResult OnMessage(const WindowMessage& message) override
    {
        constexpr UINT Painting[] = {WM_PAINT,    WM_ERASEBKGND, WM_SETTEXT,  WM_ENABLE,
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
    size_t LookAtAllPages(const std::wstring& prefix);
    void LookAtProcedure(const Procedure& procedure);

    void Show(const std::wstring& path)
    {
        EXPECT_TRUE(screen->ShowPage(path));
        screen->Settle();
    }

    void SwitchLevel()
    {
        EXPECT_TRUE(screen->Press(ActionSwitchLevel));
        screen->Settle();
    }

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
    expectNone(FindCutTexts(screen->GetRoot()));
    expectNone(FindMissingTexts(screen->GetRoot()));
    const bool isBlockOverview = !Bench::GetShownWindows(page, L"QeritLed").empty() &&
                                 Bench::GetSelectedPath(screen->GetTree()) == L"Block Level UI";
    if (!isBlockOverview) expectNone(FindOverlaps(page));  // its icons are larger than their pictures

    const bool stays = !screen->IsMethodRunning() || IsAsking();
    SavePictures(name);
    if (stays) expectNone(FindUnreachedInputs(page));
}

// One for each screenful.
void Look::SavePictures(std::wstring name)
{
    if (!_wgetenv(L"PICTURES")) return;

    std::ranges::replace(name, L'/', L'-');
    const std::string test = UnitTest::GetInstance()->current_test_info()->name();
    const HWND page = screen->GetPage();
    for (int seen = -1; GetScrollPos(page, SB_VERT) > seen;)
    {
        seen = GetScrollPos(page, SB_VERT);
        SavePicture(screen->GetRoot(), std::wstring(test.begin(), test.end()) + L"/" +
                                           std::to_wstring(1000 + ++m_pictures).substr(1) + L" " + name);
        SendMessageW(page, WM_VSCROLL, SB_PAGEDOWN, 0);
    }
}

size_t Look::LookAtAllPages(const std::wstring& prefix)
{
    const std::vector<std::wstring> paths = Bench::GetTreePaths(screen->GetTree());
    for (const std::wstring& path : paths)
    {
        Show(path);
        LookAtPage(prefix + path.substr(path.rfind(L'/') + 1));
    }
    return paths.size();
}

bool Look::IsAsking() const
{
    return std::ranges::any_of(Bench::GetShownWindows(screen->GetPage(), WC_BUTTONW), Bench::TakesInput);
}

void Look::Give(const Answer& answer)
{
    if (answer.entry)
    {
        const std::vector<HWND> lists = Bench::GetShownWindows(screen->GetPage(), WC_COMBOBOXW);
        const std::vector<HWND> fields = Bench::GetShownWindows(screen->GetPage(), WC_EDITW);
        ASSERT_EQ(lists.size() + fields.size(), 1u);
        ASSERT_TRUE(lists.empty() ? Bench::Overwrite(fields[0], answer.entry) : Bench::Choose(lists[0], answer.entry));
    }
    ASSERT_TRUE(screen->Press(answer.button));
}

void Look::LookAtProcedure(const Procedure& procedure)
{
    SCOPED_TRACE(Text(_bstr_t(procedure.button.c_str())));
    Show(procedure.page);
    unsigned seen = screen->GetMethodPageCount();
    ASSERT_TRUE(screen->Press(procedure.button));
    WaitUntil([&] { return screen->GetMethodPageCount() > seen; });

    auto answer = procedure.answers.begin();
    while (screen->IsMethodRunning())
    {
        seen = screen->GetMethodPageCount();
        const bool isAsking = IsAsking();
        LookAtPage(procedure.button);
        if (isAsking)
        {
            ASSERT_NE(answer, procedure.answers.end()) << PrintToString(screen->ReadPage());
            ASSERT_NO_FATAL_FAILURE(Give(*answer++)) << PrintToString(screen->ReadPage());
        }
        WaitUntil([&] { return screen->GetMethodPageCount() > seen || !screen->IsMethodRunning(); });
    }
    EXPECT_EQ(answer, procedure.answers.end());
    screen->Settle();
}

constexpr size_t DevicePages = 28;
constexpr size_t BlockPages = 7;
}  // namespace

TEST_F(Look, InService)
{
    GoOnline();
    EXPECT_EQ(LookAtAllPages(L""), DevicePages);
    SwitchLevel();
    EXPECT_EQ(LookAtAllPages(L""), BlockPages);
}

TEST_F(Look, OutOfServiceWithCustomCurve)
{
    for (unsigned block : Bench::Blocks) positioner.SetNumber({block + 5, 1}, OutOfService);
    positioner.SetNumber(FlowCharacteristic, CustomCurve);
    positioner.PassTime(std::chrono::seconds(1));

    GoOnline();
    EXPECT_EQ(LookAtAllPages(L""), DevicePages);
    SwitchLevel();
    EXPECT_EQ(LookAtAllPages(L""), BlockPages);
}

TEST_F(Look, OfflineInSmallWindow)
{
    Create();
    OpenControl().window->Resize({800, 600});
    screen->Settle();
    EXPECT_EQ(LookAtAllPages(L""), DevicePages);
    SwitchLevel();
    EXPECT_EQ(LookAtAllPages(L""), BlockPages);
}

TEST_F(Look, Procedures)
{
    const std::wstring device = L"Valve positioner/Device/";
    const std::wstring diagnostics = L"Valve positioner/Diagnostics/Diagnostics setup/";
    const Answer ok = {L"OK"};
    const auto enter = [](const wchar_t* entry) { return Answer{L"OK", entry}; };
    const Procedure procedures[] = {
        {L"Valve positioner/Basic setup/Automatic setup", L"Start automatic setup", {{L"Continue"}, {L"Start"}, ok}},
        {device + L"Zero and span calibration", L"Adjust angles",
         {enter(L"Shut angle"), ok, ok, enter(L"-1"), enter(L"Done"), ok, enter(L"0.5"),
          enter(L"Open angle"), ok, ok, enter(L"101"), enter(L"Done"), ok, enter(L"99.5"), enter(L"Exit"), ok}},
        {device + L"Zero and span calibration", L"Adjust zero and span",
         {enter(L"Zero (0 %)"), ok, ok, ok, enter(L"Span (100 %)"), ok, ok, ok, enter(L"Exit"), ok}},
        {device + L"Stroke tests", L"Test input signal", {ok, enter(L"Enter a value"), enter(L"33.3"), enter(L"Exit"), ok}},
        {device + L"Stroke tests", L"Test drive signal", {ok, enter(L"Enter a value"), enter(L"50"), enter(L"Exit"), ok}},
        {diagnostics + L"Stick-slip", L"Clear count", {ok}},
        {diagnostics + L"Travel histogram", L"Clear histogram", {ok, ok}},
        {diagnostics + L"Travel speed", L"Clear speeds", {ok, ok}},
    };

    positioner.SetNumber(TransducerTarget, OutOfService);
    positioner.RunClock(10);
    GoOnline();
    for (const Procedure& procedure : procedures) ASSERT_NO_FATAL_FAILURE(LookAtProcedure(procedure));
}

TEST_F(Look, PeriodicReadingPaintsOnlyWhatHasChanged)
{
    GoOnline();
    Show(L"Valve positioner/Process values");

    std::set<HWND> painted;
    std::list<CPaintWatch> watches;
    for (HWND part : {screen->GetPage(), screen->GetHeader()})
    {
        watches.emplace_back(part, painted);
        for (HWND window : Bench::GetShownWindows(part)) watches.emplace_back(window, painted);
    }

    // The timers belong to the header and to a hidden dialog.
    const auto tick = [](HWND window, LPARAM) -> BOOL
    {
        if (Bench::IsOfClass(window, L"#32770"))
            for (WPARAM timer = 1; timer <= TimerCyclicRead; ++timer) PostMessageW(window, WM_TIMER, timer, 0);
        return TRUE;
    };
    const auto readAgain = [&]
    {
        EnumChildWindows(screen->GetRoot(), tick, 0);
        screen->Settle();
    };

    readAgain();
    for (HWND w : painted) { char c[64]; GetClassNameA(w, c, 64); printf("  %s %ls %d\n", c, Bench::ReadText(w).c_str(), GetParent(w) == screen->GetPage()); }
    EXPECT_THAT(painted, IsEmpty());

    positioner.SetNumber(Temperature, 44.5);
    readAgain();
    EXPECT_EQ(screen->Read(L"Temperature"), L"44.5");
    EXPECT_THAT(painted, ElementsAre(screen->FindInput(L"Temperature")));
}
