/*
 * Offers zero and span adjustment in a menu that returns after each one. Both run through the same
 * Adjust, which takes its texts, its command and the expected results from an Adjustment, so a
 * difference between them belongs in that data and not in the steps.
 */
#include "DtmSpecific/methods/ManualAdjustment.h"

#include "DtmSpecific/ids/ParameterIds.h"

using Ids::AOTB;

namespace
{
// Must keep the order of the texts in the menu, counted from 0.
enum MainOption : DWORD
{
    ZeroOption,
    SpanOption,
    Exit,
};

constexpr int MostPolls = 4;
constexpr DWORD SecondsBeforePoll = 1;
}  // namespace

void CAOTB__METHOD__manual_adjust_method::WorkOnValve()
{
    constexpr Adjustment Zero = {
        .instruction = L"manual_adjust_method_5",
        .positionText = L"manual_adjust_method_7",
        .command = AdjustZero,
        .success = ZeroAdjusted,
        .failure = ZeroFailed,
        .successText = L"zeroAdjustmenetCompleted",
        .failureText = L"zeroAdjustmenetFailed",
    };
    constexpr Adjustment Span = {
        .instruction = L"manual_adjust_method_13",
        .positionText = L"manual_adjust_method_15",
        .command = AdjustSpan,
        .success = SpanAdjusted,
        .failure = SpanFailed,
        .successText = L"manual_adjust_method_20",
        .failureText = L"spanAdjustmenetFailed",
    };

    for (;;)
    {
        const DWORD option = Choose(L"manual_adjust_method_3", L"manual_adjust_method_4");
        if (option == ZeroOption) Adjust(Zero);
        if (option == SpanOption) Adjust(Span);
        if (option == Exit) EndWith(L"exitManualAdjust");
    }
}

void CAOTB__METHOD__manual_adjust_method::Adjust(const Adjustment& adjustment)
{
    Confirm(adjustment.instruction);
    Read(AOTB::FINAL_POSITION_VALUE_VALUE);
    Confirm(adjustment.positionText, {AOTB::FINAL_POSITION_VALUE_VALUE});
    // The pages above wait for the user, and the mode can change meanwhile; so the check stands
    // right before the command.
    CheckMode();
    SendUnsigned(AOTB::CAL_ENUM, adjustment.command);
    Tell(WaitForSuccess(adjustment) ? adjustment.successText : adjustment.failureText);
}

bool CAOTB__METHOD__manual_adjust_method::WaitForSuccess(const Adjustment& adjustment)
{
    // Four polls, each after one second. A result that is neither the success nor the failure of
    // this adjustment keeps the loop going.
    for (int poll = 0; poll < MostPolls; ++poll)
    {
        CountDown(SecondsBeforePoll, L"autosetup_method_1");
        Read(AOTB::CAL_STATUS);
        const DWORD result = GetUnsigned(AOTB::CAL_STATUS);
        if (result == adjustment.success) return true;
        if (result == adjustment.failure) return false;
    }
    // No verdict in time gives the same text as a reported failure.
    return false;
}
