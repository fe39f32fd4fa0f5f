/*
 * Shows the device's blocks as a grid, one row per block, whose dialog items are found by adding a
 * column's offset to a row's base id. The value cells are controls bound to parameters; the
 * execution cells are plain items that the page fills itself. Activation marks them as not
 * available and asks for the schedule, which comes back later through UpdateUI. A notice that the
 * device is offline marks them again and starts a one-shot timer, after which the values are
 * fetched once more.
 */
#include "online_ui/views/BlockRootMenu.h"

#include "framework/foundation/EditSession.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/UINotificationId.h"
#include "online_ui/common/IconCache.h"
#include "online_ui/common/KnownParameters.h"
#include "online_ui/common/Resources.h"
#include "online_ui/controls/FdtBlockErrorControl.h"
#include "online_ui/controls/FdtComboBoxControl.h"
#include "online_ui/controls/FdtEnumTextControl.h"
#include "online_ui/views/BlockScheduleHelper.h"
#include "online_ui/views/PageItems.h"

namespace
{
using KnownParameters::Block;

constexpr UINT OfflineDelay = 1500;  // milliseconds
constexpr WORD FirstPidIndex = 1300;

struct BlockRow
{
    int row;
    const wchar_t* nameKey;
    Block parameters;
};

constexpr BlockRow Blocks[] = {
    {ROW_RESOURCE,      L"BLOCK_LEVEL_NAME_RB",   KnownParameters::Resource    },
    {ROW_TRANSDUCER,    L"BLOCK_LEVEL_NAME_AOTB", KnownParameters::Transducer  },
    {ROW_ANALOG_OUTPUT, L"BLOCK_LEVEL_NAME_AO",   KnownParameters::AnalogOutput},
    {ROW_PID1,          L"BLOCK_LEVEL_NAME_PID1", KnownParameters::Pid1        },
    {ROW_PID2,          L"BLOCK_LEVEL_NAME_PID2", KnownParameters::Pid2        },
    {ROW_DIAGNOSTICS,   L"BLOCK_LEVEL_NAME_DIAG", KnownParameters::Diagnostics },
};

// Rows whose execution cells are used. FindRow returns no others, so the resource and transducer
// rows are left out.
constexpr int ExecutedRows[] = {ROW_ANALOG_OUTPUT, ROW_PID1, ROW_PID2, ROW_DIAGNOSTICS};

constexpr std::pair<int, const wchar_t*> Headings[] = {
    {COLUMN_NAME,      L"BLOCK_LEVEL_HEADER_FUNCTIONBLOCK" },
    {COLUMN_TARGET,    L"BLOCK_LEVEL_HEADER_MODETARGET"    },
    {COLUMN_ACTUAL,    L"BLOCK_LEVEL_HEADER_MODEACTUAL"    },
    {COLUMN_ERROR,     L"BLOCK_LEVEL_HEADER_ERROR"         },
    {COLUMN_EXECUTION, L"BLOCK_LEVEL_HEADER_BLOCKEXECUTION"},
};

// One value column. The parameter is a member pointer, so the same entry serves the block of each
// row, and make builds the type of control that the column needs.
struct ValueColumn
{
    int column;
    int iconColumn;
    ParameterID Block::*parameter;
    CFixedPage::ControlMaker make;
};

constexpr ValueColumn ValueColumns[] = {
    {COLUMN_TARGET, COLUMN_TARGET_ICON, &Block::targetMode, CFixedPage::Make<CFdtCustomComboBoxControl>},
    {COLUMN_ERROR,  COLUMN_ERROR_ICON,  &Block::error,      CFixedPage::Make<CFdtBlockErrorControl>    },
    {COLUMN_ACTUAL, COLUMN_ACTUAL_ICON, &Block::actualMode, CFixedPage::Make<CFdtEnumTextControl>      },
};

std::optional<int> FindRow(const OnlineUI::CBlockSchedule& block)
{
    switch (block.GetBlockProfile())
    {
    case ProfileAnalogOutput:
        return ROW_ANALOG_OUTPUT;
    case ProfilePid:
        // The two PID blocks share a profile, so the index tells them apart: 1300 gives the first
        // row, anything else the second.
        return block.GetBlockIndex() == FirstPidIndex ? ROW_PID1 : ROW_PID2;
    case ProfileDiagnostics:
        return ROW_DIAGNOSTICS;
    default:
        return std::nullopt;
    }
}

void ShowIcon(HWND window, IconId icon)
{
    SendMessageW(window, STM_SETICON, reinterpret_cast<WPARAM>(GetCachedIcon(icon)), 0);
}
}  // namespace

CBlockRootMenu::CBlockRootMenu(IParameterAccess* dtm) : CFixedPage(IDD_BLOCK_ROOT_MENU, dtm) {}

void CBlockRootMenu::Activate()
{
    CFixedPage::Activate();
    ResetBlockExecutionIcons();
    RequestBlockScheduleFromViews();
}

void CBlockRootMenu::UpdateUI(UINotificationId id, const _bstr_t& data)
{
    if (id == UINotifyDTMInfo)
        TakeDtmInfo(DtmInfo(data));
    else if (id == UINotifyBlockScheduleForViews)
        ShowSchedule(data);
}

void CBlockRootMenu::UpdateEditState()
{
    const bool maySetModes =
        CStringUtilities::IsEqual(GetController().GetUserLevel(), L"planningEngineer", true);
    for (CFdtControlBase* const targetMode : m_targetModes) targetMode->SetReadOnly(!maySetModes);
    CFixedPage::UpdateEditState();
}

void CBlockRootMenu::RequestBlockScheduleFromViews() const
{
    RequestBlockSchedule(L"RequestBlockScheduleFromViews");
}

void CBlockRootMenu::ResetBlockExecutionIcons() const
{
    for (const int row : ExecutedRows) ShowIcon(GetItem(row + COLUMN_EXECUTION_ICON), IconNotAvailable);
}

void CBlockRootMenu::OnInitDialog()
{
    CFixedPage::OnInitDialog();
    // The size that the template gave the dialog becomes the scrollable area.
    SetScrollSize(SizeOf(GetWindowBounds(GetHwnd())));
    ShowTexts();
    AttachControls();
    ShowExecutionColumn(IsShowingBlockExecution());
    // Comes after AttachControls, which fills m_targetModes; before that the list is empty and no
    // target mode would be set.
    UpdateEditState();
}

MessageResult CBlockRootMenu::OnMessage(const WindowMessage& message)
{
    if (message.id != WM_TIMER || message.wParam != OfflineTimer) return CFixedPage::OnMessage(message);

    // A Windows timer repeats until it is killed, so it goes before the work and the reload runs
    // once even if it throws.
    KillTimer(GetHwnd(), OfflineTimer);
    RunAtTimer([this] { ReloadControls(); });
    return 0;
}

void CBlockRootMenu::AttachControls()
{
    // Numbers the controls column by column from 1: with six blocks the target modes get 1 to 6,
    // the errors 7 to 12 and the actual modes 13 to 18.
    long controlId = 0;
    for (const ValueColumn& value : ValueColumns)
        for (const BlockRow& block : Blocks)
        {
            CFdtControlBase& control =
                Attach(value.make({++controlId, *this, GetController()}), block.row + value.iconColumn,
                       block.row + value.column, block.parameters.*value.parameter);
            // The page owns the control, so the pointer stays good as long as the page keeps it.
            if (value.column == COLUMN_TARGET) m_targetModes.push_back(&control);
        }
}

void CBlockRootMenu::ShowTexts() const
{
    for (const auto& [column, key] : Headings) ShowText(ROW_HEADINGS + column, key);
    for (const BlockRow& block : Blocks) ShowText(block.row + COLUMN_NAME, block.nameKey);
}

void CBlockRootMenu::ShowExecutionColumn(bool show) const
{
    SetWindowShown(GetItem(ROW_HEADINGS + COLUMN_EXECUTION), show);
    for (const int row : ExecutedRows)
        for (const int column : {COLUMN_EXECUTION_ICON, COLUMN_EXECUTION})
            SetWindowShown(GetItem(row + column), show);
}

void CBlockRootMenu::ShowSchedule(const _bstr_t& document) const
{
    CBlockScheduleHelper schedule;
    schedule.Parse(document);
    // Blocks that the document does not name keep what their row shows.
    for (const auto& [index, block] : schedule.GetSchedules())
    {
        const std::optional<int> row = FindRow(block);
        if (!row) continue;

        ShowIcon(GetItem(*row + COLUMN_EXECUTION_ICON), IconEmpty);
        ShowText(*row + COLUMN_EXECUTION, block.IsScheduled() ? L"BLOCK_LEVEL_BLOCKEXECUTION_SCHEDULED"
                                                              : L"BLOCK_LEVEL_BLOCKEXECUTION_NOT_SCHEDULED");
    }
}

void CBlockRootMenu::TakeDtmInfo(const DtmInfo& info)
{
    if (info.hasNewLanguage) ShowTexts();
    // A notice without a state counts as online here, so only an explicit offline goes on.
    if (info.isOnline.value_or(true)) return;

    // Setting a running timer again restarts it, so a second offline notice puts the reload off by
    // another 1.5 seconds.
    if (GetHwnd()) SetTimer(GetHwnd(), OfflineTimer, OfflineDelay, nullptr);
    ResetBlockExecutionIcons();
}

void CBlockRootMenu::ReloadControls()
{
    _bstr_t viewData;
    // A failed call throws before UpdateControls, and the old values stay on show.
    _com_util::CheckError(
        GetDtm()->GetControlsData(UIModeOnline, GetListOfControls(), viewData.GetAddress()));
    UpdateControls(viewData);
}
