#pragma once

#include "DtmSpecific/methods/TransducerProcedure.h"

// Starts the positioner's automatic setup and waits for its result. Nothing stops the setup when the user
// stops waiting.
class CAOTB__METHOD__autosetup_method : public CTransducerProcedure
{
public:
    using CTransducerProcedure::CTransducerProcedure;

private:
    void WorkOnValve() override;
    Key GetFailureText() const override { return L"autosetup_method_2"; }

    [[noreturn]] void WaitForResult();
};
