/*
 * Checks the order in which two open controls hear of changes, when the first control causes
 * further changes from inside its own update.
 */
#include "tests/system/SystemTest.h"

namespace
{
using Notifications = CSystemTest;

TEST_F(Notifications, ForTwoControlsDoNotGoToAndFro)
{
    Create();
    OpenControl();
    const CRecordingControl::CPointer other;
    frame.OpenControl(other, Bench::WriteFunctionCall(Bench::OnlineParameterization));

    std::string told;
    const auto change = [&](VARIANT_BOOL value) { Ask(frame.GetDtm(), &IDtm::PrivateDialogEnabled, value); };
    control->onUpdate = [&](const CRecordingControl::Update&)
    {
        told += 'A';
        // Without this condition each update would cause two more. The test's change and these
        // two, told to two controls, make the six letters.
        if (told == "A")  // all others wait until it returns
            for (const VARIANT_BOOL value : {VARIANT_FALSE, VARIANT_TRUE}) change(value);
    };
    other->onUpdate = [&](const CRecordingControl::Update&) { told += 'B'; };
    change(VARIANT_TRUE);
    WaitUntil([&] { return told.size() == 6; });
    EXPECT_EQ(told, "ABBBAA");
}
}  // namespace
