/*
 * Puts test values on the valve, one after another, by a table of options that a shared loop works
 * through. Each WorkOnValve describes its signal and hands it to Test, which reads the item, asks
 * for a choice and calls the SendSignal of the derived class. The value passes between these steps
 * in the method's own copy of the item. The loop has no end of its own: the exit option, a cancel
 * or a failed transfer leaves it.
 */
#include "DtmSpecific/methods/SignalTest.h"

#include "DtmSpecific/ids/ParameterIds.h"

using Ids::AOTB;

namespace
{
constexpr float SpecialDrive = -1000;  // outside the range; the positioner's manual says what it does
}  // namespace

void CSignalTest::Test(const Signal& signal)
{
    Confirm(signal.warning);
    for (;;)
    {
        Read(signal.item);
        const DWORD chosen = Choose(signal.prompt, signal.optionTexts, {signal.item});
        // The index follows the table, so choice 2 puts 100 in both methods. An index past the
        // table puts nothing.
        if (chosen < signal.options.size()) Take(signal.options[chosen], signal);
        SendSignal();  // without a new value, the one just read
    }
}

void CSignalTest::Take(const Option& option, const Signal& signal)
{
    if (option.choice == Choice::FixedValue) PutFloatValue(signal.item, option.value);
    if (option.choice == Choice::EnteredValue) AskForValue(signal.inputPrompt, signal.item);
    // EndWith does not return, so no further send follows an exit.
    if (option.choice == Choice::Exit) EndWith(signal.exitText);
}

void CAOTB__METHOD__dmy_drive_sig_method::WorkOnValve()
{
    constexpr Option Options[] = {
        {Choice::FixedValue,   0           },
        {Choice::FixedValue,   50          },
        {Choice::FixedValue,   100         },
        {Choice::EnteredValue, {}          },
        {Choice::FixedValue,   SpecialDrive},
        {Choice::Exit,         {}          },
    };
    Test({
        .item = AOTB::EPM_DUTY,
        .warning = L"dmy_drive_sig_method_4",
        .prompt = L"dmy_drive_sig_method_7",
        .optionTexts = L"dummyDriveInputOptions_Msg1",
        .options = Options,
        .inputPrompt = L"dmy_drive_sig_method_8",
        .exitText = L"dmy_drive_sig_method_exit",
    });
}

void CAOTB__METHOD__dmy_drive_sig_method::SendSignal()
{
    CheckMode();
    Send(AOTB::EPM_DUTY);
}

void CAOTB__METHOD__dmy_input_sig_method::WorkOnValve()
{
    constexpr Option Options[] = {
        {Choice::FixedValue,   0  },
        {Choice::FixedValue,   50 },
        {Choice::FixedValue,   100},
        {Choice::EnteredValue, {} },
        {Choice::Exit,         {} },
    };
    Test({
        .item = AOTB::FINAL_VALUE_VALUE,
        .warning = L"dmy_input_sig_method_4",
        .prompt = L"dmy_input_sig_method_7",
        .optionTexts = L"dummySignalInputOptions_Msg1",
        .options = Options,
        .inputPrompt = L"dmy_input_sig_method_8",
        .exitText = L"dmy_input_sig_exit",
    });
}
