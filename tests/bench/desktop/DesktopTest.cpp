#include "bench/desktop/Desktop.h"

#include <sstream>

#include "tests/control/Places.h"
#include "tests/support/ControlFace.h"
#include "tests/support/TemporaryDirectory.h"
#include "tests/system/SystemTest.h"

using namespace testing;

namespace
{
constexpr Bench::Item TransducerTarget = {1105, 1};
constexpr Bench::Item TransducerActual = {1105, 2};
constexpr Bench::Item SetPoint = {1208, 2};
constexpr Bench::Item CalibrationCommand = {1132, 1};
constexpr Bench::Item AngleOpen = {1148};
constexpr double OutOfService = 1;
constexpr double Automatic = 0x10;
const Bench::Octets AutomaticSetup = {110};

enum Menu
{
    ProjectMenu,
    DeviceMenu,
    UserMenu,
    FaultMenu,
};

// The shown windows of this thread that have no parent.
std::vector<HWND> GetTopWindows()
{
    std::vector<HWND> windows;
    const auto collect = [](HWND window, LPARAM list) -> BOOL
    {
        if (IsWindowVisible(window)) reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
        return TRUE;
    };
    EnumThreadWindows(GetCurrentThreadId(), collect, reinterpret_cast<LPARAM>(&windows));
    return windows;
}

// While it lives, a button is clicked in each message box. The box keeps its thread, but not from its timers.
class CAnswer
{
public:
    explicit CAnswer(const wchar_t* button)
    {
        s_button = button;
        s_texts.clear();
        s_meanwhile = [] {};
    }
    ~CAnswer() { KillTimer(nullptr, m_timer); }

    const std::vector<std::wstring>& GetTexts() const { return s_texts; }
    void DoMeanwhile(std::function<void()> action) { s_meanwhile = std::move(action); }  // before the click

private:
    static void CALLBACK Press(HWND, UINT, UINT_PTR, DWORD)
    {
        for (HWND window : GetTopWindows())
        {
            if (!Bench::IsOfClass(window, L"#32770")) continue;
            const HWND button = Bench::FindShownWindow(window, s_button, WC_BUTTONW);
            if (!button) continue;
            for (HWND text : Bench::GetShownWindows(window, WC_STATICW))
                if (!Bench::ReadText(text).empty()) s_texts.push_back(Bench::ReadText(text));
            s_meanwhile();
            Bench::Click(button);
        }
    }

    static inline std::wstring s_button;
    static inline std::vector<std::wstring> s_texts;
    static inline std::function<void()> s_meanwhile;
    const UINT_PTR m_timer = SetTimer(nullptr, 0, USER_TIMER_MINIMUM, Press);
};

class Desktop : public CLibraryTest
{
protected:
    Desktop() { desktop.emplace(static_cast<const wchar_t*>(directory.GetPath(L"project"))); }

    ~Desktop()
    {
        if (desktop->IsOpen()) Close();
        for (const std::string& breach : desktop->GetFrame().TakeBreaches())
            ADD_FAILURE() << "The frame complains: " << breach;
        desktop.reset();
    }

    // As the program's message loop does it.
    template <class Condition>
    void Until(Condition condition, std::source_location place = std::source_location::current())
    {
        const auto work = [&]
        {
            desktop->TakeSteps();
            return condition();
        };
        ::WaitUntil(work, place);
    }

    CControlFace GetControl() const { return CControlFace(desktop->GetControlWindow()); }

    void Show(const wchar_t* path)
    {
        Until([&] { return GetControl().ShowPage(path); });
    }
    void Enter(const wchar_t* label, const wchar_t* text)
    {
        Until([&] { return GetControl().Enter(label, text); });
    }
    template <class Button>
    void Press(Button button)
    {
        Until([&] { return GetControl().Press(button); });
    }

    // The menu is modal: its message comes as it does after a click. False while the command is grey.
    bool Choose(Menu menu, const std::wstring& text)
    {
        const bool isChosen = BeginToChoose(menu, text);
        Bench::DispatchMessages();
        desktop->TakeSteps();
        return isChosen;
    }
    bool BeginToChoose(Menu menu, const std::wstring& text)
    {
        const HMENU popup = GetSubMenu(GetMenu(desktop->GetHandle()), menu);
        for (int place = 0; place < GetMenuItemCount(popup); ++place)
        {
            wchar_t name[256] = {};
            GetMenuStringW(popup, place, name, std::size(name), MF_BYPOSITION);
            if (!std::wstring_view(name).starts_with(text)) continue;
            if (GetMenuState(popup, place, MF_BYPOSITION) & MF_GRAYED) return false;
            PostMessageW(desktop->GetHandle(), WM_COMMAND, GetMenuItemID(popup, place), 0);
            return true;
        }
        return false;
    }

    std::string GetMessages() const
    {
        const std::vector<HWND> panes = Bench::GetShownWindows(desktop->GetHandle(), L"RICHEDIT50W");
        return Text(Bench::ReadText(panes.at(0)).c_str());
    }

    // What the DTM has told of in one transaction, as the window lists it.
    std::vector<std::string> List(const std::vector<Bench::AuditEvent>& changes)
    {
        const size_t start = GetMessages().size();
        const _bstr_t tag = desktop->GetFrame().GetSystemTag();
        const IDtmAuditTrailEventsPtr events = desktop->GetFrame().GetContainer();
        VARIANT_BOOL isTaken = VARIANT_FALSE;
        events->OnStartTransaction(tag, &isTaken);
        for (const Bench::AuditEvent& change : changes)
            events->OnAuditTrailEvent(tag, _bstr_t(WriteAuditEvent(change).c_str()));
        events->OnEndTransaction(tag, &isTaken);

        std::vector<std::string> lines;
        std::istringstream messages(GetMessages().substr(start));
        for (std::string line; std::getline(messages, line, '\r'); messages.ignore())
            if (line.find("Change") != line.npos) lines.push_back(line.substr(line.rfind('\t') + 1));
        return lines;
    }
    static std::string WriteAuditEvent(const Bench::AuditEvent& change)
    {
        return "<FDT xmlns='x-schema:DTMAuditTrailSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
               "<AuditTrailEvent><AuditTrailVariableEvent fdt:name='" +
               change.name + "'><ChangedFrom fdt:display='" + change.from + "'/><ChangedTo fdt:display='" +
               change.to + "'/></AuditTrailVariableEvent></AuditTrailEvent></FDT>";
    }

    void AwaitMessage(const char* text)
    {
        Until([&] { return GetMessages().find(text) != std::string::npos; });
    }

    void ClickCloseBox() { PostMessageW(desktop->GetHandle(), WM_CLOSE, 0, 0); }
    void Close()
    {
        ClickCloseBox();
        Until([&] { return !desktop->IsOpen(); });
    }

    CAnswer ok = CAnswer(L"OK");
    const CTemporaryDirectory directory;
    std::optional<Bench::CDesktop> desktop;
};
}  // namespace

TEST_F(Desktop, SetsUpAValve)
{
    Bench::CPositioner& positioner = desktop->GetPositioner();
    positioner.RunClock(20);
    positioner.SetNumber(AngleOpen, 12);
    Enter(Places::TransducerMode, L"OOS");
    Until([&] { return positioner.GetNumber(TransducerActual) == OutOfService; });
    EXPECT_THAT(ok.GetTexts(), ElementsAre(HasSubstr(L"out of service")));

    Show(L"Valve positioner/Basic setup/Automatic setup");
    for (const wchar_t* button : {L"Run automatic setup", L"Continue", L"Start"}) Press(button);
    Until([&] { return positioner.GetNumber(AngleOpen) == 20; });
    Press(L"OK");  // once the countdown has ended and the DTM has asked for the result

    Show(Places::ShutOff);
    Enter(Places::Limit, L"70000");
    Press(ActionApply);
    AwaitMessage("from 50000 to 70000");
    EXPECT_EQ(positioner.GetNumber(Places::LimitObject), 70000);

    Enter(Places::TransducerMode, L"Auto");
    Until([&] { return positioner.GetNumber(TransducerActual) == Automatic; });
    Press(ActionPrint);
    std::wstring page;
    const auto isPrinted = [&]
    {
        for (HWND window : GetTopWindows())
            if (window != desktop->GetHandle())
                for (HWND pane : Bench::GetShownWindows(window, L"RICHEDIT50W")) page = Bench::ReadText(pane);
        return !page.empty();
    };
    Until(isPrinted);
    EXPECT_THAT(page, HasSubstr(L"70000 times"));
}

TEST_F(Desktop, ShowsAndMovesTheValve)
{
    Bench::CPositioner& positioner = desktop->GetPositioner();
    positioner.RunClock(0);
    Show(Places::ProcessValues);  // from now on the control leaves the focus alone
    EXPECT_TRUE(Bench::Click(Bench::GetShownWindows(desktop->GetHandle(), TRACKBAR_CLASSW).at(0)));
    positioner.SetNumber(SetPoint, 50);  // wherever the click has moved it
    Until([&] { return Bench::FindShownWindow(desktop->GetHandle(), L"50.0 %"); });
    Bench::PressKey(VK_NEXT);
    EXPECT_EQ(positioner.GetNumber(SetPoint), 60);

    const auto showsTravel = [&]
    {
        const std::vector<HWND> labels = Bench::GetShownWindows(desktop->GetHandle(), WC_STATICW);
        return std::ranges::count(labels, L"60.0 %", Bench::ReadText) == 2;
    };
    positioner.PassTime(std::chrono::seconds(10));
    Until(showsTravel);

    positioner.SetNumber(TransducerTarget, OutOfService);
    positioner.PassTime(std::chrono::seconds(1));
    positioner.Write(CalibrationCommand, AutomaticSetup);
    positioner.PassTime(std::chrono::seconds(1));
    Until([&] { return Bench::FindShownWindow(desktop->GetHandle(), L"The automatic setup is running"); });
}

TEST_F(Desktop, SavesAndOpensItsProjectAndChangesTheUser)
{
    AwaitMessage("The DTM is online");
    EXPECT_THAT(desktop->GetFrame().GetCalls("OnOnlineStateChanged"), IsEmpty())
        << "the record would only grow";
    EXPECT_FALSE(Choose(ProjectMenu, L"&Open"));
    EXPECT_TRUE(Choose(ProjectMenu, L"&Save"));
    AwaitMessage("The project is saved");

    EXPECT_TRUE(Choose(UserMenu, L"&Observer"));
    Until([&] { return GetControl().Read(Places::TransducerMode) == L"Auto"; });
    EXPECT_FALSE(Bench::TakesInput(GetControl().FindInput(Places::TransducerMode)));

    EXPECT_TRUE(Choose(ProjectMenu, L"&Open"));
    AwaitMessage("The project is open as it was saved");
    EXPECT_NE(GetControl().GetPage(), nullptr);

    directory.Write(L"project", "no data set");
    EXPECT_TRUE(Choose(ProjectMenu, L"&Open"));
    AwaitMessage("is no project, or a damaged one");
    EXPECT_NE(GetControl().GetPage(), nullptr);
}

TEST_F(Desktop, ShowsWhatTheDtmSaysOfAFault)
{
    Show(Places::ProcessValues);
    Until([&] { return GetControl().Read(L"Temperature") == L"31.50"; });
    EXPECT_TRUE(Choose(FaultMenu, L"The device refuses"));
    Press(ActionRefresh);
    AwaitMessage("Error");
}

TEST_F(Desktop, ListsWhatHasBecomeOfEachValue)
{
    const Bench::AuditEvent edit = {"LIMIT", "5", "7"};
    const Bench::AuditEvent nextKey = {"LIMIT", "7", "70"};
    const Bench::AuditEvent refusal = {"LIMIT", "7", "5"};
    const Bench::AuditEvent mode = {"TARGET", "16", "1"};
    EXPECT_THAT(List({edit, nextKey}), ElementsAre("LIMIT: from 5 to 70"));
    EXPECT_THAT(List({edit, refusal}), IsEmpty());
    EXPECT_THAT(List({mode, mode}), ElementsAre("TARGET: from 16 to 1", "TARGET: from 16 to 1"))
        << "two blocks have one";
}

TEST_F(Desktop, SaysThatThereIsNoHelp)
{
    const auto clickIcon = [&]
    {
        const HWND button = GetControl().GetButton(ActionApply);  // the icon stands beside it
        const std::vector<HWND> icons = Bench::GetShownWindows(GetParent(button), WC_STATICW);
        return button && !icons.empty() && Bench::Click(icons[0]);
    };
    Until(clickIcon);
    AwaitMessage("This DTM has no help");
}

TEST_F(Desktop, ClosesBeforeTheFirstConnectionStands)
{
    Close();
}

TEST_F(Desktop, ClosesOnlyAfterTheProcedure)
{
    Show(Places::StickSlip);
    Press(Places::ClearCount);
    Until([&] { return Bench::FindShownWindow(GetControl().GetPage(), L"Cancel", WC_BUTTONW); });

    ClickCloseBox();
    Until([&] { return !ok.GetTexts().empty(); });
    EXPECT_THAT(ok.GetTexts(), ElementsAre(HasSubstr(L"still running")));
    EXPECT_TRUE(desktop->IsOpen());
    Press(L"Cancel");
    const auto hasEnded = [&]
    {
        const HWND start = Bench::FindShownWindow(GetControl().GetPage(), Places::ClearCount, WC_BUTTONW);
        return Bench::TakesInput(start);
    };
    Until(hasEnded);
    Close();
}

TEST_F(Desktop, QueuesWhatIsChosenWhileTheDtmAsks)
{
    ok.DoMeanwhile(
        [&]
        {
            EXPECT_TRUE(BeginToChoose(DeviceMenu, L"&Disconnect"));
            ClickCloseBox();
        });
    Enter(Places::TransducerMode, L"OOS");
    Until([&] { return !desktop->IsOpen(); });
    EXPECT_THAT(ok.GetTexts(), SizeIs(1));
}
