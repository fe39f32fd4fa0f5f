#pragma once

#include "DtmSpecific/methods/Procedure.h"

// A procedure that moves the valve. It runs only while the AO transducer block is out of service; the user
// puts the block there, and back.
class CTransducerProcedure : public CProcedure
{
public:
    using CProcedure::CProcedure;

protected:
    // What CAL_ENUM orders, and what CAL_STATUS then tells.
    enum CalibrationCommand : DWORD
    {
        NoCommand = 0,
        AdjustSpan = 1,
        AdjustZero = 2,
        RunAutomaticSetup = 110,
    };
    enum CalibrationResult : DWORD
    {
        NoResultYet = 0,
        SpanAdjusted = 1,
        ZeroAdjusted = 2,
        SpanFailed = 11,
        ZeroFailed = 12,
        AutomaticSetupCompleted = 110,
    };

    virtual void WorkOnValve() = 0;

    // Reads it again, as a page can stand for hours. In another one than out of service the procedure ends.
    void CheckMode(Key refusal = L"deviceModeChanged");
    void SendSetPoint();  // as the method's copy has it, with a good status

private:
    void RunSteps() final;
};
