/*
 * Asks two questions, checks the mode, resets the command and then orders the automatic setup.
 * WaitForResult polls the status until there is a result or the user gives up; it has no normal
 * return.
 */
#include "DtmSpecific/methods/AutomaticSetup.h"

#include "DtmSpecific/ids/ParameterIds.h"

using Ids::AOTB;

namespace
{
constexpr DWORD SecondsBeforeStart = 5;
constexpr DWORD SecondsBetweenPolls = 20;

// So many polls without a result pass before the one that asks the user.
constexpr int FirstPatience = 15;
constexpr int FurtherPatience = 3;
}  // namespace

void CAOTB__METHOD__autosetup_method::WorkOnValve()
{
    if (Ask(L"autosetup_method_4", L"autosetup_method_5") == Answer::Stop)
        return ShowLast(L"autosetup_method_6");
    if (Ask(L"autosetup_method_7", L"autosetup_method_8") == Answer::Stop)
        return ShowLast(L"autosetup_method_9");

    CheckMode();
    SendUnsigned(AOTB::CAL_ENUM, NoCommand);
    // Still outside the try: a cancel here comes before the order to start, so the warning below
    // would not fit.
    CountDown(SecondsBeforeStart, L"autosetup_method_10");
    SendUnsigned(AOTB::CAL_ENUM, RunAutomaticSetup);
    try
    {
        WaitForResult();
    }
    catch (const cancel_exception&)  // also one that came while the order was on its way
    {
        Warn(L"autosetup_method_16");
    }
}

void CAOTB__METHOD__autosetup_method::WaitForResult()
{
    for (int patience = FirstPatience;;)
    {
        CountDown(SecondsBetweenPolls, L"autosetup_method_11");
        if (!TryRead(AOTB::CAL_STATUS))
        {
            if (Ask(L"newAutoSetupMessage_1", L"autosetup_method_5") == Answer::Stop)
                EndWith(L"newAutoSetupMessage_2");
            // Replaces what was left of the patience, even if the first fifteen polls were not
            // used up.
            patience = FurtherPatience;
            continue;
        }

        const DWORD result = GetUnsigned(AOTB::CAL_STATUS);
        if (result == AutomaticSetupCompleted) EndWith(L"autosetup_method_17");
        if (result != NoResultYet) EndWith(L"autosetup_method_18");
        // With 15, the sixteenth poll asks, after 320 seconds of counting down; with 3 it is the
        // fourth, after 80.
        if (patience-- > 0) continue;

        if (Ask(L"autosetup_method_13", L"autosetup_method_14") != Answer::GoOn)
            EndWith(L"autosetup_method_16");
        Show(L"autosetup_method_15");
        patience = FurtherPatience;
    }
}
