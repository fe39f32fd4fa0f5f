/*
 * Sends an edited page through the different ways of leaving it and checks whether the user is
 * asked, what happens to the edits and whether the way out succeeds. Ways lists them as functions
 * that perform the exit and answer whether it was reached, so one test body serves them all. The
 * expected order is question, then write or drop, then departure, with the edits held by the DTM
 * meanwhile. Later tests cover failures on the way, a control closed during the question,
 * connecting, and the number of views kept.
 */
#include "tests/online_ui/edit/EditModelFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
const std::string AskModified = "ask <ONLINEUI_VIEW_CHANGE_MESSAGE>";
const std::string AskBoth = "ask <ONLINEUI_VIEW_CHANGE_WITH_INVALID_PARAMETER_MESSAGE>";
const std::string AskInvalid = "ask <ONLINEUI_VIEW_CHANGE_WITH_INVALID_PARAMETER_MESSAGE_ONLY>";
// A yes leads to Write; a no, or an ok to losing invalid values, leads to Drop.
const std::string Write = "request 2";
const std::string Drop = "request 3";
constexpr wchar_t EditedList[] = L"<ListOfControls><Control tag='17' modified='1'/></ListOfControls>";

// Each answers whether the user has got there.
bool ChangeView(CEditBench& bench)
{
    bench.controller.tree.SelectView(CEditBench::OtherPageId);
    return bench.controller.activeViewId == CEditBench::OtherPageId;
}

// True for exactly one such call; none or two give false. The call is also removed from the
// record, so that TakeDecisions afterwards returns the same list whichever way was taken.
bool HasSet(CEditBench& bench, const std::string& item)
{
    return std::erase(bench.dtm.calls, "item " + item) == 1;
}

bool Print(CEditBench& bench)
{
    bench.model.PrintRequest();
    return HasSet(bench, "PrintRequest=3");
}

bool Close(CEditBench& bench)
{
    return bench.model.PrepareToClose();
}

// Judged by the level being set, not by the page that follows.
bool ToggleLevel(CEditBench& bench)
{
    bench.Press(ActionSwitchLevel);
    return HasSet(bench, "ShowBlockLevelUI=0");
}

bool ClickCondition(CEditBench& bench)
{
    bench.model.ShowBlockLevelUI(DeviceCondition::Failed);
    return HasSet(bench, "ShowBlockLevelUI=0");
}

bool ClickStatus(CEditBench& bench)
{
    // The tree needs an entry for the status page before the click can select it.
    bench.controller.tree.AddEntry(DeviceStatusViewId, {}, TVI_ROOT, TVI_LAST);
    bench.model.ShowDeviceLevelUI(DeviceStatus::Failure);
    return bench.controller.activeViewId == DeviceStatusViewId;
}

struct Way
{
    const char* name;
    bool (*leave)(CEditBench&);
    // Drop is sent even when nothing was edited, as on closing and on both icons.
    bool dropsWithoutEdits;
    // When the DTM cannot ask.
    bool leavesInvalid;
    // Applies to valid edits only. Leaving need not mean dropping: another page may be opened
    // without asking, and the edits are kept.
    bool leavesModified;
    bool dropsModified;
};

// The order matters: SurvivesAControlThatIsClosedDuringTheQuestion picks print, the level button
// and the condition icon by their indices 1, 3 and 4.
const Way Ways[] = {
    {"another page",   ChangeView,     false, false, true,  false},
    {"print",          Print,          false, true,  true,  true },
    {"close",          Close,          true,  true,  true,  true },
    {"level button",   ToggleLevel,    false, false, true,  true },
    {"condition icon", ClickCondition, true,  false, true,  true },
    {"status icon",    ClickStatus,    true,  false, false, false},
};

CEditBench::Calls DropIf(bool drops)
{
    return drops ? CEditBench::Calls{Drop} : CEditBench::Calls{};
}
}  // namespace

TEST(EditLeaving, AsksOnEveryWayOutAndDoesWhatTheUserSays)
{
    // One state of the page, the answer to its question and the outcome, which is the same for all
    // ways.
    struct Case
    {
        const char* name;
        bool isModified;
        bool isInvalid;
        UserMessageAnswer answer;
        bool goesOn;
        CEditBench::Calls calls;
    };
    // clang-format off
    const Case cases[] = {
        {"write them",         true,  false, AnswerYes,    true,  {AskModified, Write}},
        {"drop them",          true,  false, AnswerNo,     true,  {AskModified, Drop}},
        {"stay",               true,  false, AnswerCancel, false, {AskModified}},
        {"drop all",           true,  true,  AnswerOk,     true,  {AskBoth, Drop}},
        {"correct the one",    true,  true,  AnswerCancel, false, {AskBoth}},
        {"drop the invalid",   false, true,  AnswerOk,     true,  {AskInvalid, Drop}},
    };
    // clang-format on
    for (const Way& way : Ways)
        for (const Case& c : cases)
        {
            SCOPED_TRACE(std::string(way.name) + ", " + c.name);
            // A new bench for each pair, six ways by six cases, so that no answer or kept view
            // carries over.
            CEditBench bench;
            bench.Open();
            bench.View().isModified = c.isModified;
            bench.View().isInvalid = c.isInvalid;
            bench.View().list = EditedList;
            bench.dtm.answers = {c.answer};
            // No other control may drop them until the user has his will.
            bench.dtm.onCall = [&](const std::string& call)
            { EXPECT_TRUE(bench.dtm.holdsEdits || !std::ranges::count(c.calls, call)) << call; };

            EXPECT_EQ(way.leave(bench), c.goesOn);
            // The hold ends whether the user went on or stayed; otherwise the edits would remain
            // locked.
            EXPECT_FALSE(bench.dtm.holdsEdits);
            // The whole list is compared, so a way that drops without edits may not add a second
            // Drop after the one the answer caused.
            EXPECT_EQ(bench.TakeDecisions(), c.calls);
            // After closing there is no page left to look at, and after a yes the edits were
            // written, not dropped.
            if (way.leave == Close || c.answer == AnswerYes) continue;

            // No page goes on showing what has been dropped.
            const IApplicationView* const page = bench.controller.GetView(CEditBench::PageId);
            // When the user stays, the page is still there and marked as edited or invalid. When
            // the user goes on, it is either gone, where the null test gives false, or back to the
            // normal state.
            EXPECT_EQ(page && page->GetViewState() != StateNormal, !c.goesOn);
            EXPECT_NE(bench.model.GetActiveView(), nullptr);
        }
}

TEST(EditLeaving, GoesByItsRuleWhenThereIsNothingOrNobodyToAsk)
{
    for (const Way& way : Ways)
    {
        SCOPED_TRACE(way.name);
        // Runs one state of the page through the current way with nobody to ask, and compares both
        // the exit and the drop with the table.
        const auto check = [&](bool isModified, bool isInvalid, bool leaves, bool drops)
        {
            CEditBench bench;
            bench.dtm.hasUserInteraction = false;
            bench.Open();
            bench.View().isModified = isModified;
            bench.View().isInvalid = isInvalid;
            EXPECT_EQ(way.leave(bench), leaves) << isModified << isInvalid;
            EXPECT_EQ(bench.TakeDecisions(), DropIf(drops)) << isModified << isInvalid;
        };
        check(false, false, true, way.dropsWithoutEdits);
        // Invalid edits are not dropped without asking, not even where print and close let the
        // user leave.
        check(true, true, way.leavesInvalid, false);
        check(true, false, way.leavesModified, way.dropsModified);
    }
}

TEST(EditLeaving, StaysWhenTheDtmDoesNotTakeTheApply)
{
    for (const Way& way : Ways)
    {
        SCOPED_TRACE(way.name);
        CEditBench bench;
        bench.Open();
        bench.View().isModified = true;
        bench.dtm.answers = {AnswerYes};
        // The user says yes but the DTM refuses the write. The way out is then blocked, and Apply
        // and Cancel stay enabled so that the user can decide again.
        bench.dtm.refused = {Write};

        EXPECT_FALSE(way.leave(bench));
        EXPECT_TRUE(bench.IsEnabled(ActionApply));
        EXPECT_TRUE(bench.IsEnabled(ActionCancel));
    }
}

TEST(EditLeaving, StaysOnAPageWhereTheNextOneCannotBeShown)
{
    // When true, only page 6 fails, so page 5 can be built again without the edits. When false,
    // page 5 fails as well, so the old view stays and keeps its edit flag.
    for (const bool isBuiltAnew : {true, false})
    {
        SCOPED_TRACE(isBuiltAnew);
        CEditBench bench;
        bench.Open();
        bench.View().isModified = true;
        // Emptied so that whatever is found here at the end was delivered after the drop.
        bench.View().data.clear();
        bench.dtm.answers = {AnswerNo};
        bench.dtm.failing = {"layout 6"};
        if (!isBuiltAnew) bench.dtm.failing.insert("layout 5");
        EXPECT_FALSE(ChangeView(bench));
        ASSERT_NE(bench.model.GetActiveView(), nullptr);
        EXPECT_EQ(bench.View().isModified, !isBuiltAnew);
        EXPECT_THAT(bench.View().data, Not(IsEmpty()));  // in place of what has been dropped
    }
}

TEST(EditLeaving, NeitherAsksNorDropsWhileTheEditsAreBeingWritten)
{
    for (const Way& way : Ways)
    {
        SCOPED_TRACE(way.name);
        CEditBench bench;
        bench.Open();
        bench.View().isModified = true;
        // From here the edits are on their way to the device. Leaving needs no question, and even
        // the ways that drop without edits must not send Drop, which would undo the write.
        bench.Press(ActionApply);

        EXPECT_TRUE(way.leave(bench));
        EXPECT_THAT(bench.TakeDecisions(), ElementsAre(Write));
    }
}

TEST(EditLeaving, SurvivesAControlThatIsClosedDuringTheQuestion)
{
    for (const Way& way : {Ways[1], Ways[3], Ways[4]})
    {
        SCOPED_TRACE(way.name);
        CEditBench bench;
        bench.Open();
        bench.View().isModified = true;
        bench.View().list = EditedList;
        bench.dtm.answers = {AnswerYes};
        // Closes the model and takes its windows while the question is still open. The yes then
        // returns to a model that has been shut down.
        bench.dtm.onCall = [&](const std::string& call)
        {
            if (call != AskModified) return;
            bench.model.Shutdown();
            bench.controller.LoseWindows();
        };

        EXPECT_FALSE(way.leave(bench));
        EXPECT_FALSE(bench.dtm.holdsEdits);
        // The yes is no longer acted on: no write follows, and the drop comes from the shutdown.
        EXPECT_THAT(bench.TakeDecisions(), ElementsAre(AskModified, "request 3"));
    }
}

TEST(EditLeaving, ConnectsForAPageThatTheUserChoosesButNotForARebuild)
{
    CEditBench bench;
    bench.Open();
    bench.ReportState(L"CommunicationSet");
    bench.TakeCalls();
    // Items asked while opening would hide whether the rebuild asks for the identity check.
    bench.dtm.askedItems.clear();

    bench.Notify(UINotifyRebuildUserInterface);
    EXPECT_FALSE(bench.dtm.askedItems.contains("IsIdentityCheckNeeded"));
    EXPECT_THAT(bench.TakeCalls({"request 0"}), IsEmpty());
    ChangeView(bench);
    EXPECT_THAT(bench.TakeCalls({"request 0"}), ElementsAre("request 0"));
    EXPECT_TRUE(
        bench.dtm.askedItems.contains("IsIdentityCheckNeeded"));  // also to a device that was given up

    // A failed connection must not keep the user from the chosen page.
    bench.dtm.failing = {"request 0"};
    bench.controller.tree.SelectView(CEditBench::PageId);
    EXPECT_EQ(bench.controller.activeViewId, CEditBench::PageId);
}

TEST(EditLeaving, KeepsTheFiveLatestViewsOnceThereAreTwenty)
{
    CEditBench bench;
    bench.Open();  // has shown two
    // Seventeen more views make nineteen with the two from opening. Showing PageId again adds none
    // but makes it one of the latest.
    for (long id = 101; id <= 117; ++id) bench.controller.ShowView(id);
    bench.controller.ShowView(CEditBench::PageId);
    EXPECT_EQ(bench.controller.views.size(), 19u);

    // The twentieth view triggers the clearing. By last use 118, PageId, 117, 116 and 115 remain;
    // the root and 101 to 114 go. The list below is in order of id, not of use.
    bench.controller.ShowView(118);
    using testing::Key;
    EXPECT_THAT(bench.controller.views,
                ElementsAre(Key(CEditBench::PageId), Key(115), Key(116), Key(117), Key(118)));
}
