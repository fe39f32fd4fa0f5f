#include "DtmSpecific/methods/TransducerProcedure.h"

#include "DtmSpecific/ids/ParameterIds.h"

using Ids::AOTB;

namespace
{
constexpr DWORD OutOfService = 0x01;
constexpr DWORD StatusGood = 0x80;  // no cascade, not limited
}  // namespace

void CTransducerProcedure::RunSteps()
{
    Show(L"checkingDeviceMode");
    CheckMode(L"autosetup_method_3");
    WorkOnValve();
}

void CTransducerProcedure::CheckMode(Key refusal)
{
    Read(AOTB::MODE_BLK_TARGET2);  // the form of it that the control's header shows
    if (GetUnsigned(AOTB::MODE_BLK_TARGET2) != OutOfService) EndWith(refusal);
    GetLibrary().Pause(0);  // a cancel that came meanwhile holds the order back
}

void CTransducerProcedure::SendSetPoint()
{
    CheckMode();
    SendUnsigned(AOTB::FINAL_VALUE_STATUS, StatusGood);
    Send(AOTB::FINAL_VALUE_VALUE);
}
