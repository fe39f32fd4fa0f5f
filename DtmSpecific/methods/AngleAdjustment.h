#pragma once

#include "DtmSpecific/methods/TransducerProcedure.h"

// Trims the angles at which the valve counts as shut and as open. The cutoff of that side would press the
// valve against its stop: the user switches it off before, and on again afterwards.
class CAOTB__METHOD__angle_adjust_method : public CTransducerProcedure
{
public:
    using CTransducerProcedure::CTransducerProcedure;

private:
    void WorkOnValve() override;
    Key GetFailureText() const override { return L"angle_adjust_method_aborted"; }

    void AdjustShutSide();
    void AdjustOpenSide();
    void ShutValve();
    bool Trim(ParameterID angle, Key prompt, Key options);  // false: a step could not be sent
};
