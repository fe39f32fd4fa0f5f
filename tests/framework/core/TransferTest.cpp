/*
 * Runs whole uploads and downloads between a simulated positioner and the project, and compares
 * the outcome told to the control with what the device, both data sets and the frame then hold.
 * Upload and Download make the data sets differ, ask for the synchronisation and leave the waiting
 * to Finish. The control normally opens on the frame's OnEndTransaction call, so a transfer that
 * never gets there needs OpenControl from the test itself. Most download tests upload first, so
 * that the project starts from the device's values.
 */
#include "DeviceModel/services/DownloadService.h"
#include "DeviceModel/services/UploadService.h"
#include "tests/framework/core/OnlineTest.h"

using namespace testing;
using namespace Ids;

namespace
{
class Transfer : public COnlineTest
{
protected:
    static constexpr unsigned Strategy = 1103;  // the index of AOTB::STRATEGY

    void SetUp() override
    {
        Create();
        Connect();
        // The control opens at the end of a transfer: it is spared the thousands of notifications before.
        frame.On("OnEndTransaction", [this] { OpenControl(); });
        frame.Press("buttonYes");
        IVirtualMemory& project = *core->GetDeviceModel().GetParameters().Get(OfflineDataSet);
        for (const ParameterID id : project.GetReadableParameterIds())
            project.GetPrimitiveParameter(id)->SetWriteDelay(0);  // the bench needs no rest
    }

    // Each gives what the control is told.
    std::string Upload()
    {
        Set(OnlineDataSet, AOTB::ALERT_KEY, 201);  // nobody is asked while the data sets are alike
        core->GetDeviceModel().GetSynchroniseService().AskOnlineSynchronisation();
        return Finish(UINotifyUploadFinished);
    }
    std::string Download()
    {
        Set(OnlineDataSet, AOTB::ALERT_KEY, 202);
        core->GetDeviceModel().GetSynchroniseService().AskOfflineSynchronisation();
        return Finish(UINotifyDownloadFinished);
    }
    // Waits first for the control to open and then for the update with this id, whose text is the
    // outcome. The control is released and the worker is done before the frame is checked for a
    // leftover lock or progress display.
    std::string Finish(long id)
    {
        const auto countSteps = [&] { return frame.GetCalls("OnProgress").size(); };
        // The step count is taken anew for each wait. With 5 OnProgress calls so far, the wait
        // ends at the sixth or when the control opens; a wait that runs out is expected to record
        // a failure, which ends the loop.
        while (!control->IsOpen() && !HasFailure())  // each step has the whole patience
            WaitUntil([&, steps = countSteps()] { return control->IsOpen() || countSteps() > steps; });

        const std::string outcome = WaitForUpdate(id);
        Ask(control, &IDtmActiveXControl::PrepareToRelease);
        WaitForWorker();
        EXPECT_FALSE(frame.IsLocked());
        EXPECT_FALSE(frame.ShowsProgress());
        return outcome;
    }

    // SetUInt32 alone does not finish the change; CommitValue has to follow.
    // DownloadWaitsForTheUserWhoHasOpenEdits leaves it out on purpose.
    void Set(DataSetId dataSet, ParameterID id, DWORD value)
    {
        Item(dataSet, id).GetValueWrapper()->SetUInt32(value);
        Item(dataSet, id).GetValueWrapper()->CommitValue();
    }
    DWORD Get(DataSetId dataSet, ParameterID id) { return Item(dataSet, id).GetValueWrapper()->GetUInt32(); }

    // Takes the first argument of each error message, then clears the frame's recorded calls, so
    // the next check sees new errors only. The other recorded calls go with them.
    std::vector<std::string> TakeErrors()
    {
        std::vector<std::string> errors;
        for (const Bench::Call& call : frame.GetCalls("OnErrorMessage")) errors.push_back(call.arguments[0]);
        frame.TakeCalls();
        return errors;
    }
};

TEST_F(Transfer, UploadFillsBothDataSetsAndIsSaved)
{
    positioner.SetNumber({Strategy}, 77);
    positioner.SetNumber({1141}, 0);  // custom tuning, which hides the packing type
    Set(OfflineDataSet, AOTB::ACTUATOR_SIZE, 0);
    Set(OnlineDataSet, AOTB::PACKING_TYPE, 2);
    // Marked valid beforehand, so that the last expectation can only hold if the upload has
    // withdrawn the mark.
    Item(OnlineDataSet, AOTB::PACKING_TYPE).SetValueValid(true);
    EXPECT_EQ(Upload(), "Success");
    EXPECT_THAT(frame.GetCalls("SaveRequest"), Not(IsEmpty()));
    EXPECT_TRUE(IsConsistent());
    // An upload reads only: nothing may have been written to the device.
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    for (const DataSetId dataSet : {OfflineDataSet, OnlineDataSet})
    {
        EXPECT_EQ(Get(dataSet, AOTB::STRATEGY), 77u);
        EXPECT_EQ(Get(dataSet, AOTB::MODE_BLK_TARGET), 0x10u) << "automatic";
        EXPECT_EQ(Get(dataSet, AOTB::MODE_BITS_TARGET), 0x08u) << "automatic";
    }
    EXPECT_FALSE(Item(OnlineDataSet, AOTB::PACKING_TYPE).IsValueValid()) << "it is the project's";
}

TEST_F(Transfer, DownloadWritesTheProject)
{
    ASSERT_EQ(Upload(), "Success");
    EXPECT_TRUE(Item(OnlineDataSet, AOTB::ST_REV).IsValueValid());
    Set(OfflineDataSet, AOTB::STRATEGY, 78);
    // 999 is a value that the device did not give; the download has to leave the item marked as
    // not valid.
    Set(OnlineDataSet, AOTB::ST_REV, 999);
    EXPECT_EQ(Download(), "Success");
    EXPECT_THAT(TakeErrors(), IsEmpty());
    EXPECT_EQ(positioner.GetNumber({Strategy}), 78);
    EXPECT_EQ(Get(OnlineDataSet, AOTB::STRATEGY), 78u);
    EXPECT_FALSE(Item(OnlineDataSet, AOTB::ST_REV).IsValueValid()) << "it is the project's";

    // A new DTM that opens what was saved shows that the downloaded value is in the stored project
    // and not just in memory.
    frame.Save();
    frame.Open(MakeDTM());
    EXPECT_EQ(Get(OnlineDataSet, AOTB::STRATEGY), 78u);
}

// A device converts its numbers with a new unit.
TEST_F(Transfer, DownloadWritesAScaleBeforeWhatIsMeasuredInIt)
{
    ASSERT_EQ(Upload(), "Success");
    // Drops whatever was recorded before, so that the list below holds the writes of the download
    // alone.
    positioner.TakeWrites();
    EXPECT_EQ(Download(), "Success");
    std::vector<std::string> scaleAndSetPoint;
    // Six characters are enough for block and item: a write that begins with "1208.2" is kept as
    // just that, and of the block 1211 all items are kept in the order of their writing.
    for (const std::string& write : positioner.TakeWrites())
        if (const std::string item = write.substr(0, 6); item.starts_with("1211") || item == "1208.2")
            scaleAndSetPoint.push_back(item);
    EXPECT_THAT(scaleAndSetPoint, ElementsAre("1211.3", "1211.1", "1211.2", "1208.2", "1211.4"));
}

TEST_F(Transfer, DownloadFailsOverAValueThatTheModeKeepsFromTheDevice)
{
    ASSERT_EQ(Upload(), "Success");
    CValueWrapper& cutoff = *Item(OfflineDataSet, AOTB::FINAL_VALUE_CUTOFF_HI).GetValueWrapper();
    // One less than the uploaded value, so the project differs from the device in an item that
    // cannot be written. The failure must give exactly one message.
    cutoff.SetFloat(cutoff.GetFloat() - 1);
    cutoff.CommitValue();
    EXPECT_EQ(Download(), "Error");
    EXPECT_THAT(TakeErrors(), SizeIs(1));
}

TEST_F(Transfer, DownloadDoesNotGoOnWithAnotherDevice)
{
    ASSERT_EQ(Upload(), "Success");
    frame.On("OnProgress",
             [&]
             {
                 // Nothing happens until the first write has been recorded. Taking the writes also
                 // empties the list, so the last expectation shows that nothing reached the
                 // exchanged device.
                 if (positioner.TakeWrites().empty()) return;
                 frame.Accept("OnProgress");
                 LoseIdleConnection();
                 ExchangeDevice();
             });
    EXPECT_EQ(Download(), "Error");
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
}

TEST_F(Transfer, DownloadWaitsForTheUserWhoHasOpenEdits)
{
    // The working copy stays open and 79 is not committed, which is what brings up the second
    // question. Download() is not used, because Finish would wait for a control that no transfer
    // opens here.
    core->GetDeviceModel().GetParameters().Get(OfflineDataSet)->GetBufferAdministration()->BeginWorkingCopy();
    Item(OfflineDataSet, AOTB::STRATEGY).GetValueWrapper()->SetUInt16(79);
    Set(OnlineDataSet, AOTB::ALERT_KEY, 202);
    frame.TakeCalls();
    // The frame presses "Yes", which is not the "OK" of the second question.
    core->GetDeviceModel().GetSynchroniseService().AskOfflineSynchronisation();
    WaitForWorker();
    EXPECT_THAT(frame.GetCalls("UserDialog"), SizeIs(2));
    EXPECT_THAT(frame.GetCalls("LockDataSet"), IsEmpty());
    EXPECT_EQ(Get(OfflineDataSet, AOTB::STRATEGY), 79u);
}

TEST_F(Transfer, TellsWhyItHasNotHappened)
{
    frame.Refuse("LockDataSet");
    // Without the lock the test does not rely on an OnEndTransaction call, so it opens the control
    // by hand before each of the two attempts.
    OpenControl();
    EXPECT_EQ(Upload(), "Failed");
    EXPECT_THAT(TakeErrors(), ElementsAre(StartsWith("Nothing was read")));
    OpenControl();
    EXPECT_EQ(Download(), "Error");
    EXPECT_THAT(TakeErrors(), ElementsAre(StartsWith("Nothing was written")));
    EXPECT_THAT(parent.TakeServices(), IsEmpty());
    frame.Accept("LockDataSet");

    // Cancelling comes before the start and still ends the next transfer as "Canceled", without an
    // error message.
    core->GetDeviceModel().GetUploadService().Cancel({});
    EXPECT_EQ(Upload(), "Canceled");
    core->GetDeviceModel().GetDownloadService().Cancel({});
    EXPECT_EQ(Download(), "Canceled");
    EXPECT_THAT(TakeErrors(), IsEmpty());

    parent.Inject("WrongDevice");
    EXPECT_EQ(Upload(), "Failed");
    EXPECT_EQ(Download(), "Error");
    EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
    EXPECT_FALSE(IsConsistent());
}
}  // namespace
