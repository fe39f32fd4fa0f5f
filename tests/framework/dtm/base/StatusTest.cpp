/*
 * Checks what a DTM passes on when its status changes: to open controls, to the frame's save
 * requests and to the hooks of the device DTM. Values are set through the DTM, and the records of
 * the control, the frame and the hooks then show who heard of it. Setting a value again that is
 * already in force must cause nothing, which several tests check with a second round. The last
 * test reads a text on one thread while another replaces it.
 */
#include "tests/framework/dtm/base/TestDTM.h"

#include <atomic>
#include <thread>

#include "tests/support/Failure.h"
#include "tests/support/RecordingControl.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using Update = CRecordingControl::Update;

using Status = CDTMTest;

TEST_F(Status, ControlsHearOfEachChangeOnce)
{
    Create();
    const CRecordingControl::CPointer control;
    frame.OpenControl(control, {});
    frame.TakeCalls();

    // Round one gives five updates and round two none, as the values are the same. The call after
    // the loop makes the sixth.
    for (int round = 0; round < 2; ++round)
    {
        dtm->SetDataSetState(DataSetValidModified);
        dtm->SetIsCommunicating(true);
        dtm->SetIsModifiedInDevice(true);
        dtm->SetState(DtmState::CommunicationSet, false, {});
        Ask(frame.GetDtm(), &IDtm::PrivateDialogEnabled, VARIANT_TRUE);
    }
    // VARIANT_TRUE is -1, so 1 is not the same value; the last expected update shows that it
    // switches the dialogs off.
    Ask(frame.GetDtm(), &IDtm::PrivateDialogEnabled, VARIANT_BOOL(1));

    EXPECT_TRUE(control->WaitForUpdates(6));
    EXPECT_THAT(control->TakeUpdates(), ElementsAre(Update{1, "<DTMInfo dataSetState='validModified' />"},
                                                    Update{1, "<DTMInfo isCommunicating='1' />"},
                                                    Update{1, "<DTMInfo modifiedInDevice='1' />"},
                                                    Update{1, "<DTMInfo state='CommunicationSet' />"},
                                                    Update{1, "<DTMInfo isPrivateDialogEnabled='1' />"},
                                                    Update{1, "<DTMInfo isPrivateDialogEnabled='0' />"}));
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("OnFunctionChanged", "OnFunctionChanged"));
}

TEST_F(Status, OnlyAChangedDataSetStateOrDeviceFlagIsSaved)
{
    Create();
    // TakeMethods() empties the records, so each answer covers just the sequence run here and not
    // an earlier save.
    const auto isSaved = [&]
    {
        dtm->LockPublishUnlockSequence();
        return std::ranges::count(frame.TakeMethods(), "SaveRequest") != 0;
    };
    for (const bool isChange : {true, false})
    {
        dtm->SetDataSetState(DataSetAllDataLoaded);
        EXPECT_EQ(isSaved(), isChange);
        dtm->SetIsModifiedInDevice(true);
        EXPECT_EQ(isSaved(), isChange);
    }
}

TEST_F(Status, DeviceDTMHearsOnlyWhatItHasRegisteredFor)
{
    Create();
    // These two changes come before the registration and must leave no event.
    dtm->SetState(DtmState::CommunicationSet, false, {});
    dtm->SetSystemGuiLabel(L"Label");
    dtm->RegisterLibraryNotification(LibraryStateChanged, 1);
    dtm->RegisterLibraryNotification(LibrarySystemGuiLabelChanged, 1);
    dtm->SetState(DtmState::Configured, false, {});
    dtm->SetSystemGuiLabel(L"Another label");

    // With false as second argument the step from Configured to Online fails, and no third event
    // follows. The location names both functions that the failure passed through.
    const CBaseException failure = GetFailure([&] { dtm->SetState(DtmState::Online, false, {}); });
    EXPECT_THAT(Text(failure.GetLocation()),
                AllOf(HasSubstr("CDTMBaseImpl::SetState"), HasSubstr("CDTMBase::SetState")));
    EXPECT_THAT(hooks.Take(), ElementsAre("Event 1", "Event 6"));
}

TEST_F(Status, OnlyALaterFdtVersionRefusesOutgoingCalls)
{
    Create();
    // Without an exception the failure returned has no error, which is how an allowed call shows.
    const auto verify = [&]
    { return GetFailure([&] { dtm->VerifyOutgoingCondition(FdtOutgoingCall::OnScanResponse); }); };
    EXPECT_FALSE(verify().HasError());

    dtm->SetFdtVersion(FdtVersion_1_2_1);
    EXPECT_EQ(Text(verify().GetAdditionalText()), "IDtmEvents::OnScanResponse [State:Configured]");
    dtm->SetState(DtmState::Destroyed, false, {});
    EXPECT_FALSE(dtm->LockDataSet());
    // Clears the log, so that the warning below can come only from the unknown version.
    TakeLog();

    dtm->SetFdtVersion(7);
    EXPECT_EQ(dtm->GetFdtVersion(), FdtVersion_1_2);
    EXPECT_THAT(TakeLog(LOG_LEVEL_WARNING), HasSubstr("Unknown Fdt Version, fall back to 1.2"));
}

TEST_F(Status, AnotherThreadReadsWholeTexts)
{
    Create();
    // Two lengths that differ make a mixed text visible: a read must give 200 or 300.
    const std::string texts[] = {std::string(200, 'a'), std::string(300, 'b')};
    // Must precede the reader, which would otherwise meet a label of another length.
    dtm->SetSystemGuiLabel(texts[0].c_str());
    std::atomic<bool> isDone = false;
    std::thread reader(
        [&]
        {
            for (int i = 0; i < 20000; ++i)
                EXPECT_THAT(dtm->GetSystemGuiLabel().length(), testing::AnyOf(200u, 300u));
            isDone = true;
        });
    for (size_t i = 0; !isDone; ++i) dtm->SetSystemGuiLabel(texts[i % 2].c_str());
    reader.join();
}
