#include <gmock/gmock.h>

#include "bench/screen/User.h"
#include "online_ui/common/KnownParameters.h"
#include "online_ui/views/BlockRootMenu.h"
#include "online_ui/views/PageItems.h"
#include "tests/support/DescribingDTM.h"
#include "tests/support/RecordingController.h"

using namespace KnownParameters;
using testing::Contains;
using testing::ElementsAre;
using testing::StartsWith;

namespace
{
constexpr std::pair<int, Block> Rows[] = {
    {ROW_RESOURCE,      Resource    },
    {ROW_TRANSDUCER,    Transducer  },
    {ROW_ANALOG_OUTPUT, AnalogOutput},
    {ROW_PID1,          Pid1        },
    {ROW_PID2,          Pid2        },
    {ROW_DIAGNOSTICS,   Diagnostics },
};

class BlockOverview : public testing::Test
{
protected:
    // Each block has modes with words of its own.
    BlockOverview()
    {
        for (const auto& [row, block] : Rows)
        {
            const std::wstring name = std::to_wstring(row);
            const std::wstring modes = L"<ChoiceCollection><Choice tag='16' caption='Auto" + name +
                                       L"'/><Choice tag='1' caption='OOS" + name + L"'/></ChoiceCollection>";
            dtm.Describe(block.targetMode, DescriptionEnumeration, L"value='16'", modes);
            dtm.Describe(block.actualMode, DescriptionEnumeration, L"value='1'", modes);
            dtm.Describe(block.error, DescriptionBitEnumeration,
                         row == ROW_PID2 ? L"available='0'" : L"value='0'");
        }
    }

    void Open()
    {
        view = std::make_unique<CBlockRootMenu>(&dtm);
        view->SetUIController(&controller);
        view->Create(controller.GetApplicationAreaWindow());
        SetWindowShown(view->GetHwnd(), true);
        view->Send(WM_TIMER, CBlockRootMenu::OfflineTimer);
        dtm.TakeCalls();
    }

    bool Shows(int item, IconId icon) const
    {
        const auto shown = reinterpret_cast<HICON>(SendMessageW(view->GetItem(item), STM_GETICON, 0, 0));
        return shown && shown == GetCachedIcon(icon);
    }
    std::wstring Read(int item) const { return Bench::ReadText(view->GetItem(item)); }

    CRecordingController controller;
    CDescribingDTM dtm;
    std::unique_ptr<CBlockRootMenu> view;
};
}  // namespace

TEST_F(BlockOverview, ShowsAndSetsEachBlockInItsRow)
{
    Open();
    for (const auto& [row, block] : Rows)
    {
        SCOPED_TRACE(row);
        const std::wstring name = std::to_wstring(row);
        EXPECT_THAT(Read(row + COLUMN_NAME), StartsWith(L"<BLOCK_LEVEL_NAME_"));
        EXPECT_EQ(Read(row + COLUMN_TARGET), L"Auto" + name);
        EXPECT_EQ(Read(row + COLUMN_ACTUAL), L"OOS" + name);
        EXPECT_TRUE(Shows(row + COLUMN_ERROR_ICON, row == ROW_PID2 ? IconNotAvailable : IconEmpty));

        ASSERT_TRUE(Bench::Choose(view->GetItem(row + COLUMN_TARGET), L"OOS" + name));
        EXPECT_THAT(controller.TakeEvents(), Contains("combo " + std::to_string(block.targetMode) + "=1"));
    }
}

TEST_F(BlockOverview, LetsOnlyThePlanningEngineerSetModes)
{
    controller.userLevel = L"maintenance";
    Open();
    const HWND mode = view->GetItem(ROW_RESOURCE + COLUMN_TARGET);
    const auto isSent = [&](const std::wstring& choice)
    {
        Bench::Choose(mode, choice + std::to_wstring(ROW_RESOURCE));
        return testing::Matches(Contains(StartsWith("combo")))(controller.TakeEvents());
    };
    EXPECT_FALSE(isSent(L"OOS"));

    controller.userLevel = L"PlanningEngineer";
    view->UpdateEditState();
    EXPECT_TRUE(isSent(L"OOS"));

    view->Send(WM_TIMER, CBlockRootMenu::OfflineTimer);
    controller.userLevel = L"maintenance";
    view->UpdateEditState();
    EXPECT_FALSE(isSent(L"OOS"));
}

TEST_F(BlockOverview, HasTheExecutionColumnOnlyOnRequest)
{
    Open();
    const size_t without = Bench::GetShownWindows(view->GetHwnd()).size();
    dtm.items["IsShowingBlockExecution"] = true;
    Open();
    EXPECT_EQ(Bench::GetShownWindows(view->GetHwnd()).size(), without + 9)
        << "a heading, four icons, four texts";
}

TEST_F(BlockOverview, ShowsTheScheduleThatItAsksFor)
{
    constexpr wchar_t Scheduled[] = L"<BLOCK_LEVEL_BLOCKEXECUTION_SCHEDULED>";
    constexpr wchar_t NotScheduled[] = L"<BLOCK_LEVEL_BLOCKEXECUTION_NOT_SCHEDULED>";
    Open();
    view->Activate();
    EXPECT_THAT(dtm.TakeCalls(), ElementsAre("request 26 RequestBlockScheduleFromViews"));

    view->UpdateUI(UINotifyBlockScheduleForViews, LR"(<BlockScheduleList>
        <BlockSchedule blockProfile='264' blockIndex='1400'/>
        <BlockSchedule blockProfile='264' blockIndex='1300' IsScheduled='true'/>
        <BlockSchedule blockProfile='258' blockIndex='1200' IsScheduled='0'/>
        <BlockSchedule blockProfile='258' blockIndex='1200' IsScheduled='1'/>
        <BlockSchedule blockProfile='257' blockIndex='1000' IsScheduled='1'/></BlockScheduleList>)");
    EXPECT_THROW(view->UpdateUI(UINotifyBlockScheduleForViews, LR"(<BlockScheduleList>
        <BlockSchedule blockProfile='258' blockIndex='1'/><BlockSchedule blockProfile='65536'/></BlockScheduleList>)"),
                 std::exception);

    EXPECT_EQ(Read(ROW_ANALOG_OUTPUT + COLUMN_EXECUTION), Scheduled);
    EXPECT_EQ(Read(ROW_PID1 + COLUMN_EXECUTION), Scheduled);
    EXPECT_EQ(Read(ROW_PID2 + COLUMN_EXECUTION), NotScheduled);
    EXPECT_EQ(Read(ROW_DIAGNOSTICS + COLUMN_EXECUTION), L"");
    EXPECT_TRUE(Shows(ROW_PID2 + COLUMN_EXECUTION_ICON, IconEmpty));
    EXPECT_TRUE(Shows(ROW_DIAGNOSTICS + COLUMN_EXECUTION_ICON, IconNotAvailable));
}

TEST_F(BlockOverview, LooksOnceMoreWhenTheConnectionHasEnded)
{
    Open();
    const auto takeTimer = [&] { return KillTimer(view->GetHwnd(), CBlockRootMenu::OfflineTimer); };
    for (const wchar_t* info : {L"<DTMInfo state='Online'/>", L"<DTMInfo isCommunicating='1'/>"})
    {
        view->UpdateUI(UINotifyDTMInfo, info);
        EXPECT_FALSE(takeTimer()) << info;
    }

    view->UpdateUI(UINotifyDTMInfo, L"<DTMInfo state='Configured'/>");
    EXPECT_TRUE(Shows(ROW_PID1 + COLUMN_EXECUTION_ICON, IconNotAvailable));
    EXPECT_TRUE(takeTimer());

    view->UpdateUI(UINotifyDTMInfo, L"<DTMInfo state='Configured'/>");
    dtm.onCall = [&]
    {
        EXPECT_FALSE(takeTimer()) << "a failure must not leave it running";
        EXPECT_TRUE(controller.IsBusy()) << "notifications wait";
        Remove(view);
    };
    view->Send(WM_TIMER, CBlockRootMenu::OfflineTimer);
    EXPECT_THAT(dtm.TakeCalls(), ElementsAre("controls"));
}
