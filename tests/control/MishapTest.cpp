// At each step of the work the connection breaks, or the frame closes the control or destroys its window. The
// frame does so inside each kind of call that the control makes, too.

#include "tests/control/Desk.h"

#include <cmath>
#include <set>

#include "DtmSpecific/ids/ParameterIds.h"
#include "bench/frame/Container.h"
#include "framework/foundation/UINotificationId.h"
#include "online_ui/views/PageItems.h"
#include "tests/control/Places.h"
#include "tests/support/RelayedDTM.h"

using namespace testing;
using namespace Places;

namespace
{
constexpr Bench::Item CountObject = {1529};
constexpr Bench::Item TargetModeObject = {1105, 1};
// As a write to the target mode this appears as "1105.1 01" in the steps below.
constexpr double OutOfService = 1;
constexpr Bench::Item TransducerError = {1106};
constexpr Bench::Item MeasurementStatus = {1508};
constexpr Bench::Item DiagnosticsMode = {1505, 1};
constexpr double Auto = 16;
constexpr WPARAM StatusTimer = 1001;  // of the header

enum Mishap
{
    ConnectionBreaks,
    FrameCloses,
    WindowIsDestroyed,
};
// Indexed by the value of Mishap, so both lists must keep the same order.
constexpr const char* MishapNames[] = {"ConnectionBreaks", "FrameCloses", "WindowIsDestroyed"};

// A desk at which a mishap lies in wait. Each step begins where the last has ended, unless it calls Begin.
class CScene : public CDesk, private CWindow
{
public:
    explicit CScene(Mishap mishap) : m_mishap(mishap) {}

    void Create();

    void Strike();  // now
    // Strikes at the next call of this method to the frame. A button, if given, becomes the answer
    // to the dialog, after the mishap has happened.
    void StrikeInside(const std::string& method, const std::string& button = "");
    void StrikeAt(const std::string& service);  // while it is on the bus
    void AwaitStrike();

    void Begin();                     // with a new DTM, and without waiting for the upload
    void Reach(const wchar_t* page);  // from another one, so that it connects and is read
    void Edit();
    void StartProcedure();
    void ChangeLanguage();

    bool hasStruck = false;
    // Set only by a strike of FrameCloses and overwritten by the next one; under the other mishaps
    // it stays false.
    bool wasClosingRefused = false;
    CRelayedDTM* dtm = nullptr;  // the frame's

private:
    MessageResult OnMessage(const WindowMessage& message) override;

    const Mishap m_mishap;
};

void CScene::Create()
{
    dtm = new CRelayedDTM;
    // False takes over the reference that the new object comes with instead of adding one. The
    // member dtm is a plain pointer beside it and holds nothing, so it is replaced with each new
    // DTM.
    frame.Create(IUnknownPtr(dtm->GetOwnUnknown(), false));
}

void CScene::AwaitStrike()
{
    // Taking the flag back readies it for the next step. If the strike came while the step was
    // still being taken, this ends at once.
    WaitUntil([&] { return std::exchange(hasStruck, false); });
}

void CScene::Reach(const wchar_t* page)
{
    // The overview belongs to the block level, while the steps ask for pages of the other tree.
    if (screen->GetPath() == BlockOverview) screen->Use(ActionSwitchLevel);
    // Visiting the page that already shows would be no change of page, so it goes elsewhere first.
    if (screen->GetPath() == page) screen->Visit(L"Valve positioner");
    screen->Visit(page);
}

void CScene::Begin()
{
    // The old screen goes before its DTM is replaced. Until OpenControl has made the new one,
    // screen is null, which OnMessage has to allow for.
    screen.reset();
    Create();
    Connect();
    OpenControl();
}

void CScene::Edit()
{
    // An earlier step may have written 70000. Entering it again would then be no edit, so the
    // value is put back before the page is read.
    positioner.SetNumber(LimitObject, 50000);
    Reach(ShutOff);
    EXPECT_TRUE(screen->Enter(Limit, L"70000"));
}

void CScene::StartProcedure()
{
    Reach(StickSlip);
    screen->Proceed(ClearCount);
}

void CScene::ChangeLanguage()
{
    frame.Disconnect();
    for (const long language : {English, Latin})  // the process may speak either already
        EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::SetLanguage, language));
    Connect();
}

void CScene::Strike()
{
    frame.Press("buttonNo");  // to a question that the mishap itself brings
    if (m_mishap == ConnectionBreaks)
    {
        std::vector<Bench::Call> changes;
        // A strike may come while a connection is still being made, so it first waits until the
        // last reported state is online. Each try refreshes changes, which thus holds the count at
        // that very moment.
        const auto isOnline = [&]
        {
            changes = frame.GetCalls("OnOnlineStateChanged");
            return !changes.empty() && changes.back().arguments[0] == "true";
        };
        WaitUntil(isOnline);
        parent.EndConnections();
        // Waits for one report more than were seen. With a single "true" so far, that is the
        // second change, the news that the connection is gone.
        EXPECT_TRUE(frame.WaitFor("OnOnlineStateChanged", changes.size() + 1));
        screen->CatchUp();
    }
    if (m_mishap == FrameCloses) wasClosingRefused = !screen->Close();
    if (m_mishap == WindowIsDestroyed) screen->window->Destroy();
    // Lets go of the request that StrikeAt holds on the bus. It comes after the mishap, so that
    // the mishap falls while the service is still under way.
    parent.Resume();
    // Set last, so that whoever waits for it sees a mishap that is complete.
    hasStruck = true;
}

void CScene::StrikeInside(const std::string& method, const std::string& button)
{
    // Captures by value, because the call comes after this method has returned and its arguments
    // may be gone.
    frame.On(method,
             [=, this](const Bench::Call&, Bench::Reply& reply)
             {
                 // Comes before Strike, because closing inside a UserDialog can bring another
                 // UserDialog, and that one must not strike again.
                 frame.Accept(method);
                 Strike();
                 // Without a button the reply is left as it is, for calls such as
                 // CloseActiveXControlRequest that are not answered by one.
                 if (!button.empty()) reply.text = Bench::CContainer::WriteDialogAnswer(button);
             });
}

// From a timer, because the frame's thread may be standing in a print.
void CScene::StrikeAt(const std::string& service)
{
    parent.HoldAt(service);
    // A message-only window: it is not shown, and serves just to receive the timer in whatever
    // message loop happens to run.
    CWindow::Create(HWND_MESSAGE, {.className = WC_STATICW, .style = 0});
    // Ticks about every 10 ms and so polls until the service is held; OnMessage does the rest.
    SetTimer(GetHandle(), 1, USER_TIMER_MINIMUM, nullptr);
}

MessageResult CScene::OnMessage(const WindowMessage& message)
{
    // Ticks pass without effect until there is a screen to strike and the bus stands at the
    // awaited service.
    if (message.id != WM_TIMER || !screen || !parent.IsHolding()) return {};
    // Ends the timer with its window. Strike dispatches messages while it waits, and a further
    // tick would strike a second time. It also leaves the scene free to create the window for the
    // next StrikeAt.
    Destroy();
    Strike();
    return 0;
}

enum Trait : unsigned
{
    // Under FrameCloses, a step with this trait must see its closing refused.
    IsProcedure = 1,
    // Turns the permitted write into a required one in Survive, unless the connection breaks.
    WriteIsOnTheBus = 2,  // only a broken connection stops it
    Reconnects = 4,       // while the mishap lies in wait
};

struct Step
{
    const char* name;
    void (*take)(CScene& s);
    // Null means that the step must write nothing at all.
    const char* askedFor = nullptr;  // the one write that may come
    unsigned traits = 0;
};

// clang-format off
const Step Steps[] = {
    {"IdentityCheck",   [](CScene& s) { s.StrikeAt("FmsRead 1010"); s.Begin(); }},
    {"WrongDevice",     [](CScene& s) { s.parent.Inject("WrongDevice FmsRead 1010", 1); s.StrikeInside("UserDialog"); s.Begin(); }},
    {"Upload",          [](CScene& s) { s.StrikeAt("FmsRead 1115"); s.Begin(); }},
    {"UploadFailure",   [](CScene& s) { s.parent.Inject("ServiceError FmsRead 1105", 1); s.StrikeInside("UserDialog"); s.Begin(); },
     nullptr, Reconnects},
    {"Reading",         [](CScene& s) { s.StrikeAt("FmsRead 1521"); s.screen->ShowPage(StickSlip); }},
    {"Typing",          [](CScene& s) { s.Edit(); s.Strike(); }},
    {"PageQuestion",    [](CScene& s) { s.Edit(); s.StrikeInside("UserDialog", "buttonYes"); s.screen->ShowPage(StickSlip); },
     LimitOf70000},
    {"LevelQuestion",   [](CScene& s) { s.Edit(); s.StrikeInside("UserDialog", "buttonNo"); s.screen->Press(ActionSwitchLevel); }},
    {"PrintQuestion",   [](CScene& s) { s.Edit(); s.StrikeInside("UserDialog", "buttonNo"); s.screen->Press(ActionPrint); }},
    {"CloseQuestion",   [](CScene& s) { s.Edit(); s.StrikeInside("UserDialog", "buttonCancel"); s.screen->Close(); }},
    {"ModeQuestion",    [](CScene& s) { s.StrikeInside("UserDialog", "buttonOk"); s.screen->Enter(TransducerMode, L"OOS"); },
     "1105.1 01"},
    {"Apply",           [](CScene& s) { s.Edit(); s.StrikeAt("FmsWrite"); s.screen->Press(ActionApply); },
     LimitOf70000, WriteIsOnTheBus},
    {"OK",              [](CScene& s) { s.Edit(); s.StrikeAt("FmsWrite"); s.screen->Press(ActionOk); },
     LimitOf70000, WriteIsOnTheBus},
    {"Cancel",          [](CScene& s) { s.Edit(); s.StrikeInside("CloseActiveXControlRequest"); s.screen->Press(ActionCancel); }},
    {"LevelSwitch",     [](CScene& s) { s.StrikeAt("FmsRead 1005"); s.screen->Press(ActionSwitchLevel); }},
    {"Language",        [](CScene& s) { s.Edit(); s.ChangeLanguage(); s.Strike(); }},
    {"ProcedurePage",   [](CScene& s) { s.StartProcedure(); s.Strike(); }, nullptr, IsProcedure},
    {"ProcedureWrite",  [](CScene& s) { s.StartProcedure(); s.StrikeAt("FmsWrite"); s.screen->Press(L"OK"); },
     "1520 00000000", IsProcedure | WriteIsOnTheBus},
    {"Print",           [](CScene& s) { s.StrikeAt("FmsRead 1530"); s.screen->Press(ActionPrint); }},
};
// clang-format on

void LeaveProcedure(CScreen& screen)
{
    WaitUntil(
        [&]
        {
            // Prefers Cancel and presses OK only where Cancel cannot be pressed. A procedure may
            // need several answers, so this repeats until none is running; if none was, nothing is
            // pressed.
            if (screen.IsMethodRunning() && !screen.Press(L"Cancel")) screen.Press(L"OK");
            return !screen.IsMethodRunning();
        });
    screen.Settle();
}

// An edit that was left in the DTM would be written here.
void ExpectThatWorkGoesOn(CScene& scene)
{
    CScreen& screen = *scene.screen;
    // Makes the 7 entered below a real change, also when the step before has already written it.
    scene.positioner.SetNumber(CountObject, 112);
    scene.Reach(ShutOff);
    EXPECT_THAT(screen.ReadStatus(), Contains(L"Connected"));
    // Compares with what the device holds rather than a constant, since a step may have written
    // 70000 or left 50000. Rounding gives the digits without decimals that the field shows.
    EXPECT_EQ(screen.Read(Limit), std::to_wstring(std::lround(scene.positioner.GetNumber(LimitObject))));
    // The step ModeQuestion may have put the block out of service, so either mode can be right
    // here.
    EXPECT_EQ(screen.Read(TransducerMode),
              scene.positioner.GetNumber(TargetModeObject) == OutOfService ? L"OOS" : L"Auto");
    EXPECT_TRUE(screen.Enter(Count, L"7"));
    screen.Use(ActionApply);
    // Exactly one write: an edit of the limit left over from the step would appear beside the
    // count.
    EXPECT_THAT(scene.positioner.TakeWrites(), ElementsAre(CountOf7));
    EXPECT_TRUE(screen.Offers(ActionCancel));
}

void Survive(CScene& scene, const Step& step, Mishap mishap)
{
    step.take(scene);
    // The strike may come from the timer, after the step itself has returned.
    scene.AwaitStrike();
    // The frame may not close the control during a procedure. For every other pairing the flag
    // must be false.
    EXPECT_EQ(scene.wasClosingRefused, mishap == FrameCloses && (step.traits & IsProcedure));

    // The mishap took only the window; the frame still has to close the control before it can be
    // opened anew.
    if (mishap == WindowIsDestroyed) scene.screen->Close();
    // A procedure can outlive the mishap, for one when its closing was refused. Settling in there
    // also gives late writes time to arrive before they are counted.
    LeaveProcedure(*scene.screen);
    const std::vector<std::string> writes = scene.positioner.TakeWrites();
    // A write already on the bus is completed when only the control goes. Thus Apply under
    // FrameCloses must yield LimitOf70000, while under ConnectionBreaks the next branch accepts
    // that write or none.
    if (step.traits & WriteIsOnTheBus && mishap != ConnectionBreaks)
        EXPECT_THAT(writes, ElementsAre(step.askedFor));
    else if (step.askedFor)
        EXPECT_THAT(writes, AnyOf(IsEmpty(), ElementsAre(step.askedFor)));
    else
        EXPECT_THAT(writes, IsEmpty());

    // After a broken connection, the same screen has to go on; only a closed one is replaced.
    if (!scene.screen->IsOpen()) scene.OpenControl().Settle();
    ExpectThatWorkGoesOn(scene);
}

class AtEachStep : public CControlLibraryTest, public WithParamInterface<Mishap>
{
};

TEST_P(AtEachStep, NothingIsHarmed)
{
    CScene scene(GetParam());
    for (const Step& step : Steps)
    {
        // The dialog of such a frame stands inside a call that holds up the next connection until its answer.
        if (step.traits & Reconnects && GetParam() == ConnectionBreaks && _wgetenv(L"DISPATCH_IN_CALLS"))
            continue;
        SCOPED_TRACE(step.name);
        Survive(scene, step, GetParam());
        if (HasFailure()) return;  // the next step would begin in the ruins
    }
}

// What leads to calls of the control into the DTM.
struct Work
{
    const char* name;
    // Runs before the DTM's calls are watched, so that no strike falls into the preparation.
    void (*prepare)(CScene& s);
    void (*take)(CScene& s);
    // Empty by default, which matches no write that the works expect, so that in effect none is
    // allowed.
    const char* askedFor = "";  // the one write that may come
};

// Looks only among the shown static controls of the header. The answer is null when the icon is
// hidden.
HWND FindIcon(const CScene& s, int id = IDC_DEVICE_CONDITION)
{
    for (const HWND item : Bench::GetShownWindows(s.screen->GetHeader(), WC_STATICW))
        if (GetDlgCtrlID(item) == id) return item;
    return nullptr;
}

void LoseConnection(CScene& s)
{
    s.parent.EndConnections();
    // The flag is asked first: once a strike has come, the header may be gone and there is no
    // status left to read.
    WaitUntil([&] { return s.hasStruck || Value(s.screen->ReadStatus(), Contains(L"Connection lost")); });
}

// clang-format off
const Work Works[] = {
    {"Timer",      [](CScene&) {},
                   [](CScene& s) { SendMessageW(GetParent(FindIcon(s)), WM_TIMER, StatusTimer, 0); }},
    {"Icon",       [](CScene&) {},
                   [](CScene& s) { EXPECT_TRUE(Bench::Click(FindIcon(s))); }},
    {"News",       [](CScene& s) { s.screen->Visit(ShutOff); },
                   LoseConnection},
    {"Typing",     [](CScene& s) { s.screen->Visit(ShutOff); },
                   [](CScene& s) { s.screen->Enter(Limit, L"70000"); }},
    {"Page",       [](CScene&) {},
                   [](CScene& s) { s.screen->Visit(ShutOff); }},
    {"Level",      [](CScene&) {},
                   [](CScene& s) { s.screen->Use(ActionSwitchLevel); }},
    {"Apply",      [](CScene& s) { s.Edit(); },
                   [](CScene& s) { s.screen->Use(ActionApply); },
     LimitOf70000},
    {"Cancel",     [](CScene& s) { s.Edit(); },
                   [](CScene& s) { s.screen->Press(ActionCancel); }},
    {"Mode",       [](CScene& s) { s.frame.Press("buttonCancel"); },
                   [](CScene& s) { s.screen->Enter(TransducerMode, L"OOS"); }},
    {"OtherMode",  [](CScene&) {},
                   [](CScene& s) { s.screen->Enter(L"Diagnostics target", L"OOS"); s.screen->Settle(); },
     "1505.1 01"},
    {"Waiting",    [](CScene& s) { s.screen->Visit(StickSlip); s.OccupyBus(); s.screen->Press(ClearCount); },
                   [](CScene& s) { s.screen->Press(ActionCancel); s.parent.Resume(); s.screen->Settle(); }},
    {"Procedure",  [](CScene& s) { s.screen->Visit(StickSlip); },
                   [](CScene& s) { s.screen->Press(ClearCount); s.screen->Settle(); }},
    {"Answer",     [](CScene& s) { s.StartProcedure(); },
                   [](CScene& s) { s.screen->Press(L"OK"); s.screen->Settle(); },
     "1520 00000000"},
    {"Closing",    [](CScene& s) { s.StartProcedure(); },
                   [](CScene& s) { s.screen->Close(); }},
};
// clang-format on

// In the first call of a kind that has not been struck yet. Answers whether there was one.
bool StrikeInCall(CScene& scene, const Work& work, std::set<std::string>& struck)
{
    // Earlier rounds may have written the limit or the diagnostics mode; each round starts from
    // the same values.
    scene.positioner.SetNumber(LimitObject, 50000);
    scene.positioner.SetNumber(DiagnosticsMode, Auto);
    scene.frame.Press("buttonNo");
    scene.OpenControl().Settle();
    work.prepare(scene);

    // Cleared after the preparation, so that the result speaks of this round alone.
    scene.hasStruck = false;
    bool isStriking = false;
    scene.dtm->onCall = [&](const std::string& method)
    {
        // The order of the two conditions matters. During and after a strike, the first one
        // returns before the insert, so methods called then are not marked as struck and still get
        // their own turn in a later round.
        if (isStriking || !struck.insert(method).second) return;
        isStriking = true;
        SCOPED_TRACE(method);
        scene.Strike();
    };
    work.take(scene);
    // The handler refers to locals of this function and must not outlive it.
    scene.dtm->onCall = nullptr;

    scene.screen->window->Destroy();  // so that it also closes during a procedure
    // Must hold as well when the strike has closed the control already.
    EXPECT_TRUE(scene.screen->Close());
    EXPECT_THAT(scene.positioner.TakeWrites(), AnyOf(IsEmpty(), ElementsAre(work.askedFor)));
    // False tells the caller that every kind of call in this work has had its strike.
    return scene.hasStruck;
}

// A suite of its own only so that it can be instantiated with other mishaps than AtEachStep.
class InEachCall : public AtEachStep
{
};

TEST_P(InEachCall, NothingIsHarmed)
{
    CScene scene(GetParam());
    scene.positioner.SetNumber(TransducerError, 2);  // so that an icon of the header takes a click
    scene.Begin();
    // Shared by all works, so a method struck in one is passed over in the next, except for
    // GetText.
    std::set<std::string> struck;
    for (const Work& work : Works)
    {
        SCOPED_TRACE(work.name);
        struck.erase("GetText");  // fields, pages and areas ask on their own
        // Under FrameCloses, a work that calls A and then B runs three times: struck in A, struck
        // in B, and once without a strike, which ends the loop. Under WindowIsDestroyed, it runs
        // once.
        while (StrikeInCall(scene, work, struck) && GetParam() == FrameCloses && !HasFailure())
            ;
        if (HasFailure()) return;
    }
    scene.OpenControl().Settle();
    ExpectThatWorkGoesOn(scene);
}

// Off a page on which something has been edited.
struct WayOut
{
    const char* name;
    void (*reach)(CScene& s);
    void (*edit)(CScene& s);
    void (*leave)(CScene& s);
    const char* failing;  // the call that would bring the next page
};

void ReachLimit(CScene& s)
{
    s.screen->Visit(ShutOff);
}

void EditLimit(CScene& s)
{
    EXPECT_TRUE(s.screen->Enter(Limit, L"70000"));
}

void SwitchLevel(CScene& s)
{
    s.screen->Use(ActionSwitchLevel);
}

void ReachBlock(CScene& s)
{
    SwitchLevel(s);
    s.screen->Visit(ResourceBlock);
}

void EditBlock(CScene& s)
{
    EXPECT_TRUE(s.screen->Enter(L"ALERT_KEY", L"200"));
}

void EditMode(CScene& s)
{
    // The cell's control id is the sum of its row and its column.
    EXPECT_TRUE(Bench::Choose(GetDlgItem(s.screen->GetPage(), ROW_ANALOG_OUTPUT + COLUMN_TARGET), L"Cas"));
}

void ClickStatus(CScene& s)
{
    EXPECT_TRUE(Bench::Click(FindIcon(s, IDC_DEVICE_STATUS)));
}

void ClickCondition(CScene& s)
{
    EXPECT_TRUE(Bench::Click(FindIcon(s)));
}

// Between them the rows let either layout call fail, so that a way can break off at both.
const WayOut WaysOut[] = {
    {"status",                   ReachLimit,  EditLimit, ClickStatus,    "GetBlockLevelLayout" },
    {"condition",                ReachLimit,  EditLimit, ClickCondition, "GetLayoutDescription"},
    {"level",                    ReachLimit,  EditLimit, SwitchLevel,    "GetLayoutDescription"},
    {"status from the overview", SwitchLevel, EditMode,  ClickStatus,    "GetLayoutDescription"},
    {"level without a page",     SwitchLevel, EditMode,  SwitchLevel,    "GetBlockLevelLayout" },
    {"the same, from a block",   ReachBlock,  EditBlock, SwitchLevel,    "GetBlockLevelLayout" },
};

TEST_F(CControlLibraryTest, APageStaysWithWhatTheDtmHoldsUntilTheNextOneIsThere)
{
    CScene scene(FrameCloses);
    for (const Bench::Item status : {TransducerError, MeasurementStatus})
        scene.positioner.SetNumber(status, 2);  // so that both icons take a click
    scene.Begin();
    for (const WayOut& way : WaysOut)
    {
        SCOPED_TRACE(way.name);
        scene.OpenControl().Settle();
        way.reach(scene);
        // Path and texts are taken before the edit, so they show what the DTM holds.
        const std::wstring path = scene.screen->GetPath();
        const std::vector<std::wstring> page = scene.screen->ReadPage();

        way.edit(scene);
        // Answers the question about the open edit with No. The edit is dropped, and the page that
        // stays must show the values read above.
        scene.frame.Press("buttonNo");
        scene.dtm->failing = {way.failing};
        way.leave(scene);
        scene.dtm->failing.clear();
        scene.screen->Settle();
        SavePicture(scene.screen->GetRoot(), L"page that stays");
        EXPECT_EQ(scene.screen->GetPath(), path);
        EXPECT_EQ(scene.screen->ReadPage(), page);
        // The page must not only look right: a new edit has to be taken and offered for applying.
        way.edit(scene);
        EXPECT_TRUE(scene.screen->Offers(ActionApply));
    }
}

TEST_F(CControlLibraryTest, APageThatStayedKeepsWhatIsEnteredNext)
{
    constexpr wchar_t StickSlipLimit[] = L"Stick-slip limit";
    CScene scene(FrameCloses);
    scene.Begin();
    scene.screen->Settle();
    scene.Reach(StickSlip);
    EXPECT_TRUE(scene.screen->Enter(StickSlipLimit, L"2"));
    scene.frame.Press("buttonNo");
    scene.dtm->failing = {"GetBlockLevelLayout"};
    // The next page cannot be laid out, so the stick-slip page stays, and its edit has been
    // declined.
    scene.screen->Visit(ShutOff);

    EXPECT_TRUE(scene.screen->Enter(StickSlipLimit, L"9,5"));
    scene.screen->Proceed(ClearCount);
    LeaveProcedure(*scene.screen);
    SavePicture(scene.screen->GetRoot(), L"page that stayed after a procedure");
    // The text is one that is refused as a value, so it lives in the field alone. It must outlast
    // the procedure, which takes the page's place for a while.
    EXPECT_EQ(scene.screen->Read(StickSlipLimit), L"9,5");
}

TEST_F(CControlLibraryTest, TreeAndPageAreOfOneLevel)
{
    CScene scene(FrameCloses);
    scene.Create();
    scene.Connect();
    scene.dtm->failing = {"GetBlockLevelLayout"};
    scene.OpenControl().Settle();
    // Without the layout the control still opens, but with an empty page, and it can be switched
    // from there.
    EXPECT_THAT(scene.screen->ReadPage(), IsEmpty());
    SwitchLevel(scene);
    EXPECT_EQ(scene.screen->GetPath(), BlockOverview);  // which needs no layout

    // The other tree comes, but no page, and the former tree does not come again.
    scene.dtm->onCall = [&](const std::string& method)
    {
        // GetBlockLevelLayout is still failing from above. Adding this method at its first call
        // lets the other tree through and stops the attempt to fetch the former one, so the
        // overview has to remain without help from the DTM.
        if (method == "GetLayoutDescription") scene.dtm->failing.insert(method);
    };
    SwitchLevel(scene);
    scene.dtm->onCall = nullptr;
    EXPECT_EQ(scene.screen->GetPath(), BlockOverview);

    for (const char* const call : {"SetItem", "GetDTMInfo"})
    {
        SCOPED_TRACE(call);
        scene.dtm->failing = {call};
        SwitchLevel(scene);
        scene.dtm->failing.clear();
        // Whichever level the broken switch has ended on, Reach finds the page from there, and its
        // value must be read properly.
        scene.Reach(ShutOff);
        EXPECT_EQ(scene.screen->Read(Limit), L"50000");
    }

    // The second click of a user whose frame dispatches messages in the DTM's answer.
    bool hasClicked = false;
    scene.dtm->onCall = [&](const std::string& method)
    {
        // Only the first such call clicks; otherwise the switch caused by this click would click
        // again.
        if (method == "GetDTMInfo" && !std::exchange(hasClicked, true))
            scene.screen->Press(ActionSwitchLevel);
    };
    SwitchLevel(scene);
    EXPECT_TRUE(hasClicked);
    // One switch from this page leads to the overview. With the second click inside the first,
    // tree and page must both be back where they began.
    EXPECT_EQ(scene.screen->GetPath(), ShutOff);
    EXPECT_EQ(scene.screen->Read(Limit), L"50000");
}

// By a user whose frame dispatches messages in the DTM's answer.
TEST_F(CControlLibraryTest, AnApplyInsideAnInputWritesWhatShowsAndNothingThatWasRefused)
{
    const struct
    {
        const char* name;
        const wchar_t* page;
        // Leaves an edit open and the focus in the field, so that the key typed by goOn follows
        // the text: 7000 and 0 give 70000.
        void (*begin)(CScreen& s);
        void (*goOn)(CScreen& s);
        // The writes expected from the apply that is pressed inside goOn. For the tick, 1562
        // starts as FFFFFFFF and loses one bit, 40000000, which gives BFFFFFFF.
        std::vector<std::string> writes;
    } inputs[] = {
        {"a number",
         ShutOff,     [](CScreen& s) { s.Enter(Limit, L"7000"); },
         [](CScreen&) { Bench::Type(L"0"); },
         {LimitOf70000}             },
        {"a choice beside an edit",
         ShutOff,     [](CScreen& s) { s.Enter(Count, L"7"); },
         [](CScreen& s) { s.Tick(L"Disabled"); },
         {CountOf7, "1562 BFFFFFFF"}},
        {"a refused letter",
         Information, [](CScreen& s) { s.Enter(L"Notes", L"Seat"); },
         [](CScreen&) { Bench::Type(L"\u0436"); },
         {}                         },
    };
    CScene scene(FrameCloses);
    scene.positioner.SetNumber(TargetModeObject, OutOfService);  // else it takes no notes
    scene.Create();
    scene.Connect();
    scene.OpenControl().Settle();
    for (const auto& input : inputs)
        for (const char* const call : {"SetEngineeringValue", "GetParameterDescription"})
        {
            SCOPED_TRACE(std::string(input.name) + " in " + call);
            // The same input runs once for each call, and the first run has written these objects,
            // so all three are put back.
            scene.positioner.SetNumber(LimitObject, 50000);
            scene.positioner.SetNumber(CountObject, 112);
            scene.positioner.Set({1562}, {0xFF, 0xFF, 0xFF, 0xFF});
            scene.Reach(input.page);
            input.begin(*scene.screen);

            bool hasPressed = false;
            scene.dtm->onCall = [&](const std::string& method)
            {
                // The name is compared first, so the flag falls only at the awaited call. It also
                // keeps calls made by the apply itself from pressing again.
                if (method != call || std::exchange(hasPressed, true)) return;
                EXPECT_TRUE(scene.screen->Press(ActionApply));
            };
            input.goOn(*scene.screen);
            scene.dtm->onCall = nullptr;
            // Without the press, the writes below would say nothing about an apply inside an
            // input.
            EXPECT_TRUE(hasPressed);
            scene.screen->Settle();
            EXPECT_THAT(scene.positioner.TakeWrites(), UnorderedElementsAreArray(input.writes));
            scene.screen->Use(ActionRefresh);
        }
}

// The frame dispatches a part of the keys before the control has what it asks for.
TEST_F(CControlLibraryTest, ATextThatIsTypedInsideAnAnswerStaysWhole)
{
    const struct
    {
        const char* call;
        UINotificationId cause;  // UINotifyNothing: the first digit
        // The keys are split in three: before the call, inside its answer, and after it. Put
        // together they are a tab into the limit, the text, and in most rows a tab out of it:
        // "\t7" and "0000\t" make 70000.
        const wchar_t* before;
        const wchar_t* inside;
        const wchar_t* after;
        // Empty where the text ends as 7,5, which is refused and must stay in the field unwritten.
        std::vector<std::string> writes;
    } cases[] = {
        {"GetParameterDescription", UINotifyNothing,              L"\t7", L"0000\t", L"",        {LimitOf70000}},
        {"GetParameterDescription", UINotifyValueChanged,         L"\t7", L"0000\t", L"",        {LimitOf70000}},
        {"GetControlsData",         UINotifyRefreshViewData,      L"\t7", L"0000\t", L"",        {LimitOf70000}},
        {"GetControlsData",         UINotifyRefreshViewData,      L"",    L"\t7",    L"0000\t",  {LimitOf70000}},
        {"GetBlockLevelLayout",     UINotifyReloadView,           L"",    L"\t",     L"70000\t", {LimitOf70000}},
        {"GetBlockLevelLayout",     UINotifyReloadView,           L"",    L"\t7,",   L"5",       {}            },
        {"GetLayoutDescription",    UINotifyRebuildUserInterface, L"",    L"\t7,",   L"5",       {}            },
    };
    const auto type = [](const std::wstring& keys)
    {
        // A tab has to arrive as a key press to move the focus; the other characters are typed as
        // text.
        for (const wchar_t key : keys) key == L'\t' ? Bench::PressKey(VK_TAB) : Bench::Type({key});
    };
    const _variant_t id = std::to_wstring(Ids::DIAG::SHUT_OFF_COUNT_THRESHOLD).c_str();
    CScene scene(FrameCloses);
    scene.Create();
    scene.Connect();
    scene.OpenControl().Settle();
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.call + std::string(" after ") + std::to_string(c.cause));
        scene.positioner.SetNumber(LimitObject, 50000);
        scene.Reach(ShutOff);
        // The limit follows the count in the tab order, so the first tab of each case leads into
        // it.
        SetFocus(scene.screen->FindInput(Count));
        // With a notification as the cause, these keys come before the DTM is watched. Otherwise
        // they are the cause themselves and are typed further below.
        if (c.cause) type(c.before);

        bool hasTyped = false;
        scene.dtm->onCall = [&](const std::string& method)
        {
            // Types once, at the first matching call; the keys typed here may lead to the same
            // call again.
            if (method == c.call && !std::exchange(hasTyped, true)) type(c.inside);
        };
        if (c.cause)
            EXPECT_EQ(IUpdateUIPtr(scene.screen->window->GetControl())->UpdateUI(c.cause, id), S_OK);
        else
            type(c.before);
        scene.dtm->onCall = nullptr;
        type(c.after);
        EXPECT_TRUE(hasTyped);
        // The halves must have met in one field in the right order, whether or not the page was
        // rebuilt between them.
        EXPECT_EQ(scene.screen->Read(Limit), c.writes.empty() ? L"7,5" : L"70000");
        scene.screen->Press(ActionApply);
        scene.screen->Settle();
        EXPECT_EQ(scene.positioner.TakeWrites(), c.writes);
        scene.screen->Use(ActionRefresh);
    }
}

TEST_F(CControlLibraryTest, WhatAnotherWindowDropsInsideAKeystrokeIsGone)
{
    CScene scene(FrameCloses);
    scene.Create();
    scene.Connect();
    scene.OpenControl().Settle();
    CScreen other(scene.frame);
    scene.SettleWith(other);
    // Both windows show the same page, and so the same edits of the one DTM.
    for (CScreen* const control : {&other, scene.screen.get()}) control->Visit(ShutOff);
    EXPECT_TRUE(other.Enter(Count, L"7"));
    // Comes after the other window's edit, so that the focus is here and the last digit lands
    // behind 7000.
    EXPECT_TRUE(scene.screen->Enter(Limit, L"7000"));

    bool hasPressed = false;
    scene.dtm->onCall = [&](const std::string& method)
    {
        // The refresh in the other window falls between the keystroke and the DTM's answer to it.
        if (method == "SetEngineeringValue" && !std::exchange(hasPressed, true)) other.Press(ActionRefresh);
    };
    Bench::Type(L"0");
    scene.dtm->onCall = nullptr;
    scene.SettleWith(other);
    // Neither 7000 nor 70000 may come back: the keystroke that was under way must not revive what
    // the refresh has dropped.
    EXPECT_EQ(scene.screen->Read(Limit), L"50000");
    EXPECT_FALSE(scene.screen->Offers(ActionApply));
}

// The last argument names each instance after its mishap, as in
// Mishap/AtEachStep.NothingIsHarmed/FrameCloses.
INSTANTIATE_TEST_SUITE_P(Mishap, AtEachStep, Values(ConnectionBreaks, FrameCloses, WindowIsDestroyed),
                         [](const auto& info) { return MishapNames[info.param]; });
INSTANTIATE_TEST_SUITE_P(Mishap, InEachCall, Values(FrameCloses, WindowIsDestroyed),
                         [](const auto& info) { return MishapNames[info.param]; });
}  // namespace
