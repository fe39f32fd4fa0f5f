#pragma once

#include "DtmSpecific/methods/TransducerProcedure.h"

// Orders the positioner to adjust its zero or its span, and waits for the result.
class CAOTB__METHOD__manual_adjust_method : public CTransducerProcedure
{
public:
    using CTransducerProcedure::CTransducerProcedure;

private:
    struct Adjustment
    {
        Key instruction;
        Key positionText;
        CalibrationCommand command;
        CalibrationResult success;
        CalibrationResult failure;
        Key successText;
        Key failureText;
    };

    void WorkOnValve() override;
    Key GetFailureText() const override { return L"manual_adjust_method_aborted"; }

    void Adjust(const Adjustment& adjustment);
    bool WaitForSuccess(const Adjustment& adjustment);
};
