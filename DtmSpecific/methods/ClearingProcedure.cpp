/*
 * Asks the user, puts the clearing value into the method's copy and sends it. The methods differ
 * only in question, parameter and value.
 */
#include "DtmSpecific/methods/ClearingProcedure.h"

#include "DtmSpecific/ids/ParameterIds.h"

using Ids::DIAG;

void CClearingProcedure::Clear(Key question, ParameterID item, DWORD value)
{
    Confirm(question);
    // Ends before Send, so a value that was not accepted is not sent.
    if (PutUnsignedValue(item, value) != BuiltInResult::Success) EndWith(L"manual_adjust_method_6");
    Send(item);
}

void CDiagBlock__METHOD__clear_max_travel_speed_data::RunSteps()
{
    constexpr DWORD OrderToClear = 255;
    Clear(L"dp_max_travel_data_clear_method_3", DIAG::MAX_TRAVEL_SPEED_CLEAR, OrderToClear);
}

void CDiagBlock__METHOD__clear_stick_slip_count_method::RunSteps()
{
    Clear(L"dp_clear_stick_slip_count_method_3", DIAG::STICK_SLIP_COUNT, 0);
}
