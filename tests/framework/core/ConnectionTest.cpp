/*
 * Follows the connection to a device while it is made, checked, refused, lost and replaced. The
 * tests inject faults into the parent, go online and compare the course of notifications that
 * reached the control, in order. Taking a record also empties it, so a test takes and drops what
 * came earlier before the step it wants to look at.
 */
#include "DeviceModel/ui/ParameterDescriptionBuilder.h"
#include "DeviceModel/ui/UIService.h"
#include "tests/framework/core/OnlineTest.h"

using namespace testing;
using Ids::Device;

namespace
{
class Connection : public COnlineTest
{
protected:
    std::vector<std::string> TakeCourse()
    {
        // Only these four ids pass, so that other updates, such as changed values, do not disturb
        // the exact comparisons.
        return TakeUpdatesOf({UINotifyIdentityCheckStarted, UINotifyIdentityCheckFinished,
                              UINotifyConsistencyFinished, UINotifyMethodFinished});
    }
    std::string ValueOf(DataSetId dataSet, ParameterID id)
    {
        return Text(Item(dataSet, id).GetEngineeringValue());
    }
    void LoseConnection()
    {
        // The parent aborts once, and the status request gives it the occasion. The state falls
        // back only to CommunicationSet, so a later request can connect again without a new
        // Connect.
        parent.Inject("ParentAborts", 1);
        Request(Type::FMSStatus, L"FB_VFD");
        WaitForWorker();
        ASSERT_EQ(core->GetState(), DtmState::CommunicationSet);
    }
};

TEST_F(Connection, IsMadeAndCheckedOnceByTheFirstRequest)
{
    WaitForWorker();
    EXPECT_THAT(parent.TakeServices(), IsEmpty());

    GoOnline();
    EXPECT_THAT(TakeCourse(), ElementsAre("150", "151 1", "142 success"));
    EXPECT_EQ(core->GetState(), DtmState::Online);
    EXPECT_THAT(frame.GetCalls("UserDialog"), IsEmpty());
    EXPECT_EQ(ValueOf(OfflineDataSet, Device::PD_TAG), "FV-2107");
    EXPECT_EQ(ValueOf(OnlineDataSet, Device::DEVICE_ID), "7E05000500-Q500-0012345");
    EXPECT_TRUE(Item(OnlineDataSet, Device::DEVICE_ID).GetValueWrapper()->IsUnchanged()) << "it is no edit";

    // Once online, a further request neither repeats the check nor sends a service.
    parent.TakeServices();
    GoOnline();
    EXPECT_THAT(TakeCourse(), IsEmpty());
    EXPECT_THAT(parent.TakeServices(), IsEmpty());
}

TEST_F(Connection, IsClosedToADeviceThatIsNotTheRightOne)
{
    struct Case
    {
        const char* fault;
        bool hasAnswered;
    };
    // The tag of the first must not pass for that of the second.
    for (const Case& c : {
             Case{"WrongDevice",    true },
             Case{"Refuse Connect", false}
    })
    {
        SCOPED_TRACE(c.fault);
        const std::string projectTag = ValueOf(OfflineDataSet, Device::PD_TAG);
        parent.Inject(c.fault);
        frame.TakeCalls();
        GoOnline();
        GoOnline();  // the user is not told again

        EXPECT_THAT(TakeCourse(), ElementsAre("150", "151 2", "5001"));
        const auto dialogs = frame.GetCalls("UserDialog");
        ASSERT_EQ(dialogs.size(), 1u);
        EXPECT_THAT(dialogs[0].ToString(), AllOf(HasSubstr("messageStop"), Not(HasSubstr("##"))));
        EXPECT_EQ(core->GetState(), DtmState::CommunicationSet);
        EXPECT_EQ(ValueOf(OfflineDataSet, Device::PD_TAG), projectTag);
        // The course is the same in both cases, but only a wrong device has answered and left its
        // own tag and id in the online data set. The offline tag stays that of the project.
        EXPECT_EQ(Item(OnlineDataSet, Device::PD_TAG).IsValueValid(), c.hasAnswered);
        EXPECT_EQ(Item(OnlineDataSet, Device::DEVICE_ID).IsValueValid(), c.hasAnswered);

        // The refusal is remembered for this communication, so the frame has to disconnect and
        // connect again before the next case is checked anew.
        parent.ClearFaults();
        frame.Disconnect();
        Connect();
        TakeUpdates();
    }
    GoOnline();
    EXPECT_THAT(TakeCourse(), ElementsAre("150", "151 1", "142 success"));
}

TEST_F(Connection, IsCheckedAgainAfterItWasLost)
{
    GoOnline();
    EXPECT_EQ(core->GetDeviceModel().GetUIService().GetAgeLimit(), NoAgeLimit);
    LoseConnection();
    EXPECT_FALSE(IsConsistent());
    EXPECT_EQ(core->GetDeviceModel().GetUIService().GetAgeLimit(), 0u);

    TakeUpdates();
    GoOnline();
    EXPECT_THAT(TakeCourse(), ElementsAre("150", "151 1", "142 success"));

    LoseConnection();
    parent.Inject("WrongDevice");
    TakeUpdates();
    GoOnline();
    EXPECT_THAT(TakeCourse(), ElementsAre("150", "151 2", "5001"));
}

TEST_F(Connection, IsCheckedAgainAfterAFailedUpload)
{
    // The identity check passes and only the upload fails. The next request starts with the check
    // again, not just with the upload.
    parent.Inject("ServiceError FmsRead 1105", 1);
    GoOnline();
    GoOnline();
    EXPECT_THAT(TakeCourse(), ElementsAre("150", "151 1", "142 error", "150", "151 1", "142 success"));
}

TEST_F(Connection, GivesNoUploadTheValuesOfTwoDevices)
{
    // The device is exchanged in the middle of the upload. Going on would mix values of both
    // devices, so this upload ends with an error and the next one starts from the beginning.
    Once("OnProgress",
         [&]
         {
             LoseIdleConnection();
             ExchangeDevice();
         });
    GoOnline();
    GoOnline();
    EXPECT_THAT(TakeCourse(), ElementsAre("150", "151 1", "142 error", "150", "151 1", "142 success"));
}

TEST_F(Connection, ForgetsACancelThatHasMetNoUpload)
{
    GoOnline();
    // The cancel must not stay in force, or it would end the upload that follows the lost
    // connection.
    WhileWorkerWaits(
        [&]
        {
            Request(Type::ConsistencyUpload);
            Request(Type::CancelConsistencyUpload, L"CancelConsistencyUpload");
        });
    WaitForWorker();
    LoseConnection();
    TakeUpdates();
    GoOnline();
    EXPECT_THAT(TakeCourse(), ElementsAre("150", "151 1", "142 success"));
}

TEST_F(Connection, IsAbortedWhenItCannotBeClosed)
{
    GoOnline();
    parent.Inject("Refuse Disconnect");
    parent.TakeServices();
    TakeUpdates();
    frame.Disconnect();
    EXPECT_THAT(parent.TakeServices(), Contains("Abort"));
    EXPECT_THAT(TakeCourse(), ElementsAre("5001"));
    EXPECT_EQ(core->GetState(), DtmState::Configured);
}

TEST_F(Connection, CanBeReplacedFromInsideTheReportOfItsLoss)
{
    GoOnline();
    bool isReplaced = false;
    Once("OnOnlineStateChanged",  // the provider holds its lock
         [&]
         {
             EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::ReleaseCommunication));
             Connect();
             isReplaced = true;
         });
    LoseConnection();
    // The report may come after LoseConnection has returned, and going online before the
    // replacement would use the old communication.
    WaitUntil([&] { return isReplaced; });
    GoOnline();
    EXPECT_TRUE(IsConsistent());
}
}  // namespace
