#pragma once

#include "DtmSpecific/methods/Procedure.h"

// Clears a record of the valve diagnosis by writing one value. The valve does not move, so any mode will do.
class CClearingProcedure : public CProcedure
{
public:
    using CProcedure::CProcedure;

protected:
    void Clear(Key question, ParameterID item, DWORD value);
};

class CDiagBlock__METHOD__clear_max_travel_speed_data : public CClearingProcedure
{
public:
    using CClearingProcedure::CClearingProcedure;

private:
    void RunSteps() override;
    Key GetFailureText() const override { return L"clear_max_travel_speed_aborted"; }
};

class CDiagBlock__METHOD__clear_stick_slip_count_method : public CClearingProcedure
{
public:
    using CClearingProcedure::CClearingProcedure;

private:
    void RunSteps() override;
    Key GetFailureText() const override { return L"clear_stick_slip_count_aborted"; }
};
