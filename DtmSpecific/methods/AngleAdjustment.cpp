/*
 * Lets the user shift the shut or the open angle of the valve in small steps. Each side runs in a
 * fixed order: shut the valve, bring the cutoff of that side out of range, trim the angle, then
 * ask for the cutoff again. Values are changed in the method's copy and sent from there.
 */
#include "DtmSpecific/methods/AngleAdjustment.h"

#include <iterator>

#include "DtmSpecific/ids/ParameterIds.h"

using Ids::AOTB;

namespace
{
// The values count from 0 in the order of the texts that WorkOnValve offers. Both must change
// together, or a choice starts the wrong side.
enum MainOption : DWORD
{
    ShutSide,
    OpenSide,
    Exit,
};

// Degrees, in the order of the options.
constexpr DWORD Done = 0;
// Option 5 adds 0.3, so an angle of 45 becomes 45.3.
constexpr float Steps[] = {0, +0.006f, -0.006f, +0.03f, -0.03f, +0.3f, -0.3f, +3, -3};

// Percent. A cutoff beyond these is switched off.
constexpr float FullyShut = 0;
constexpr float FullyOpen = 100;

constexpr DWORD PauseBeforeOpenAngle = 500;  // milliseconds
}  // namespace

void CAOTB__METHOD__angle_adjust_method::WorkOnValve()
{
    for (;;)
    {
        const DWORD option = Choose(L"angle_adjust_method_4", L"angle_adjust_method_5");
        if (option == ShutSide) AdjustShutSide();
        if (option == OpenSide) AdjustOpenSide();
        if (option == Exit) EndWith(L"exitAngelAdjust");
    }
}

void CAOTB__METHOD__angle_adjust_method::AdjustShutSide()
{
    constexpr ParameterID Cutoff = AOTB::FINAL_VALUE_CUTOFF_LO;

    Confirm(L"angle_adjust_method_6");
    ShutValve();

    Read(Cutoff);
    // Zero is still in range: only a negative cutoff read back from the device, such as -1, ends
    // the loop.
    while (GetFloat(Cutoff) >= FullyShut)
    {
        Confirm(L"angle_adjust_method_8");
        AskForValue(L"angle_adjust_method_9", Cutoff);
        GetStore().GetPrimitiveParameter(Cutoff)->GetValueWrapper()->CommitValue();
        Send(Cutoff);
        Read(Cutoff);
        Read(Cutoff);  // twice, as the device description has it
    }

    if (!Trim(AOTB::CAL_SHUT, L"angle_adjust_method_12", L"angle_adjust_method_13"))
        EndWith(L"angle_adjust_method_14");

    Read(Cutoff);
    if (GetFloat(Cutoff) < FullyShut)
    {
        Confirm(L"angle_adjust_method_16");
        AskForValue(L"angle_adjust_method_17", Cutoff);
        Send(Cutoff);
    }
}

void CAOTB__METHOD__angle_adjust_method::AdjustOpenSide()
{
    constexpr ParameterID Cutoff = AOTB::FINAL_VALUE_CUTOFF_HI;

    Confirm(L"angle_adjust_method_19");
    ShutValve();  // on this side too, as the page has said

    Read(Cutoff);
    // Exactly 100 is still in range; 101 ends the loop.
    while (GetFloat(Cutoff) <= FullyOpen)
    {
        Confirm(L"angle_adjust_method_21");
        AskForValue(L"angle_adjust_method_22", Cutoff);
        Send(Cutoff);
        TryRead(Cutoff);  // without an answer, what was sent counts
    }

    GetLibrary().Pause(PauseBeforeOpenAngle);
    // A step that fails here ends with the text of GetFailureText, which Perform shows.
    if (!Trim(AOTB::CAL_OPEN, L"angle_adjust_method_25", L"angle_adjust_method_26")) EndWithFailure();

    Read(Cutoff);
    if (GetFloat(Cutoff) > FullyOpen)
    {
        Confirm(L"angle_adjust_method_29");
        AskForValue(L"angle_adjust_method_30", Cutoff);
        Send(Cutoff);
    }
}

void CAOTB__METHOD__angle_adjust_method::ShutValve()
{
    PutFloatValue(AOTB::FINAL_VALUE_VALUE, FullyShut);
    SendSetPoint();
}

bool CAOTB__METHOD__angle_adjust_method::Trim(ParameterID angle, Key prompt, Key options)
{
    Read(angle);
    for (;;)
    {
        const DWORD option = Choose(prompt, options);
        // Done leaves the angle as it is, yet the angle is sent all the same. Steps add up in the
        // copy without another reading: two of +0.03 take 10 to 10.06.
        if (option != Done && option < std::size(Steps))
            PutFloatValue(angle, static_cast<float>(double{GetFloat(angle)} + Steps[option]));
        if (!TrySend(angle)) return false;
        if (option == Done) return true;
    }
}
