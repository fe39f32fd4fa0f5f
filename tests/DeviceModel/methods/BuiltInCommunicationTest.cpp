/*
 * Runs the built-in calls that transfer values from inside a method body and compares three
 * places: the method's own store, the online data set with its open edits, and the octets that
 * reach the simulated positioner. A put stays in the store until a send succeeds or the method
 * asks for its values to be saved; a read updates both the store and the data set. A method that
 * works directly on the data set is the exception and exchanges nothing with the device. The
 * SavingValues test covers what is carried over when a method ends.
 */
#include "DeviceModel/methods/BuiltInCommunication.h"

#include <cmath>

#include "DeviceModel/methods/MethodCopy.h"
#include "tests/DeviceModel/methods/MethodFixture.h"

namespace
{
using Transfer = CMethodFixture;
using SavingValues = CMethodFixture;
using Ids::DIAG;

constexpr BuiltInResult Success = BuiltInResult::Success;
constexpr BuiltInResult Failure = BuiltInResult::CommunicationFailure;

// Object index and, for a part of a record, the element. The same indexes open the texts that
// TakeWrites returns.
constexpr Bench::Item TargetMode{1105, 1};
constexpr Bench::Item CalibrationStatus{1133};
constexpr Bench::Item DriveSignal{1137};
constexpr Bench::Item ShutAngle{1149};
constexpr BYTE OutOfService = 0x01;
constexpr BYTE Automatic = 0x10;

TEST_F(Transfer, SendsTheOctetsThatWerePut)
{
    // The second text is the object index and the four octets of the float, highest first:
    // 33.333332 is 42055555. The value must not be rounded, limited or rejected on its way.
    const std::pair<float, const char*> cases[] = {
        {33.333332f, "1137 42055555"}, // more digits than are shown
        {-1000,      "1137 C47A0000"}, // outside the range
        {NAN,        "1137 7FC00000"},
    };
    for (const auto& [value, sent] : cases)
    {
        EXPECT_TRUE(RunBody(
            [value = value](CBuiltInLibraryBase& library)
            {
                library.PutFloatValue(AOTB::EPM_DUTY, value);
                EXPECT_EQ(library.SendValue(AOTB::EPM_DUTY), Success);
                // The second send changes nothing and still has to go out, which is why two equal
                // writes are expected.
                EXPECT_EQ(library.SendValue(AOTB::EPM_DUTY), Success);
            }));
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(sent, sent));
        // NaN is unequal to itself, so an ordinary comparison would fail for the last case.
        EXPECT_THAT(Value(online, AOTB::EPM_DUTY).GetFloat(), testing::NanSensitiveFloatEq(value));
        EXPECT_FALSE(online.IsWorkingCopyModified());
    }
}

TEST_F(Transfer, ReadsTheOctetsOfAllThatTheCommandBrings)
{
    positioner.SetNumber(ShutAngle, -20.006);
    positioner.SetNumber(DriveSignal, NAN);
    positioner.SetNumber(CalibrationStatus, 222);  // in no list
    EXPECT_TRUE(RunBody(
        [](CBuiltInLibraryBase& library)
        {
            // COUNT2 is left out on purpose: it is checked below and must arrive with the command
            // that reads COUNT1.
            for (const ParameterID id : {AOTB::CAL_SHUT, AOTB::EPM_DUTY, AOTB::CAL_STATUS, DIAG::COUNT1})
                EXPECT_EQ(library.ReadValue(id), Success);
            EXPECT_EQ(Value(library.GetStore(), AOTB::CAL_SHUT).GetFloat(), -20.006f);
            EXPECT_TRUE(std::isnan(Value(library.GetStore(), AOTB::EPM_DUTY).GetFloat()));
            EXPECT_EQ(Value(library.GetStore(), AOTB::CAL_STATUS).GetUInt32(), 222u);
            EXPECT_EQ(Value(library.GetStore(), DIAG::COUNT2).GetFloat(), 20);
        }));
    EXPECT_EQ(Value(online, AOTB::CAL_SHUT).GetFloat(), -20.006f);
}

TEST_F(Transfer, ReadsAnElementOutOfItsArray)
{
    constexpr ParameterID Element = AOTB::COLLECTION_DIRECTORY_2;
    // A marker that the device does not hold. Once committed it is no open edit, so the read is
    // free to replace it.
    Value(online, Element).SetUInt32(77);
    online.CommitWorkingCopy();
    EXPECT_TRUE(RunBody(
        [&](CBuiltInLibraryBase& library)
        {
            EXPECT_EQ(library.ReadValue(Element), Success);
            EXPECT_NE(Value(online, Element).GetUInt32(), 77u);
            EXPECT_EQ(Value(library.GetStore(), Element).GetUInt32(), Value(online, Element).GetUInt32());
        }));
}

TEST_F(Transfer, AnUnappliedEditIsNeitherReadNorCommitted)
{
    communication.ReadParameter(AOTB::MODE_BLK_TARGET);
    // The device says Automatic and the open edit says OutOfService. The method must see the
    // device's value, and the edit must still be listed as modified afterwards.
    Value(online, AOTB::MODE_BLK_TARGET).SetUInt8(OutOfService);
    EXPECT_TRUE(RunBody(
        [](CBuiltInLibraryBase& library)
        {
            EXPECT_EQ(library.ReadValue(AOTB::MODE_BLK_TARGET), Success);
            EXPECT_EQ(Value(library.GetStore(), AOTB::MODE_BLK_TARGET).GetUInt8(), Automatic);
        }));
    EXPECT_THAT(online.GetModifiedParameterIds(), ElementsAre(AOTB::MODE_BLK_TARGET));
}

TEST_F(Transfer, RunsTheRelationsAlsoForEqualOctets)
{
    positioner.SetNumber(TargetMode, OutOfService);
    communication.ReadParameter(AOTB::MODE_BLK_TARGET);
    online.EvaluateAllRelations();  // the second form of the mode, which was not read, has the last word
    ASSERT_FALSE(communication.CanWrite(AOTB::FINAL_VALUE_CUTOFF_LO));

    EXPECT_TRUE(RunBody(
        [](CBuiltInLibraryBase& library)
        {
            // Brings the same octets as the read before the method. The relations have to run even
            // so, because they are what makes the cutoff writable in the method's store; without
            // them the send below would fail.
            library.ReadValue(AOTB::MODE_BLK_TARGET);
            EXPECT_EQ(library.GetStore().GetPrimitiveParameter(AOTB::FINAL_VALUE_CUTOFF_LO)->GetHandling(),
                      ParameterHandlingBoth);
            library.PutFloatValue(AOTB::FINAL_VALUE_CUTOFF_LO, -1);
            EXPECT_EQ(library.SendValue(AOTB::FINAL_VALUE_CUTOFF_LO), Success);
        }));
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1116 BF800000"));
}

TEST_F(Transfer, AFailedSendLeavesTheDataSetAsItWasAndTheMethodGoesOn)
{
    // Three different values tell the layers apart: 12.3456 came from the device, 70 is the open
    // edit and 100 is put by the method.
    positioner.SetNumber(DriveSignal, 12.3456);
    communication.ReadParameter(AOTB::EPM_DUTY);
    Value(online, AOTB::EPM_DUTY).SetFloat(70);
    parent.Inject("ServiceError FmsWrite");
    EXPECT_TRUE(RunBody(
        [](CBuiltInLibraryBase& library)
        {
            library.PutFloatValue(AOTB::EPM_DUTY, 100);
            EXPECT_EQ(library.SendValue(AOTB::EPM_DUTY), Failure);
            // The method's store keeps the value that could not be sent.
            EXPECT_EQ(Value(library.GetStore(), AOTB::EPM_DUTY).GetFloat(), 100);
        }));

    EXPECT_THAT(log.Take(), HasSubstr("CFFBuiltInLibrary::RunBuiltIn"));
    EXPECT_EQ(Value(online, AOTB::EPM_DUTY).GetFloat(), 70);  // the user's edit is still open
    // Dropping the edit uncovers the value below it, which the failed send must not have replaced.
    online.RevertWorkingCopy();
    EXPECT_EQ(Value(online, AOTB::EPM_DUTY).GetFloat(), 12.3456f);
}

TEST_F(Transfer, FailsWheneverNoValueHasTravelled)
{
    struct Case
    {
        const char* name;
        // A pointer to the member function lets one loop run both directions.
        BuiltInResult (CBuiltInLibraryBase::*transfer)(ParameterID);
        ParameterID id;
        const char* fault;
    };
    constexpr auto Send = &CBuiltInLibraryBase::SendValue;
    constexpr auto Read = &CBuiltInLibraryBase::ReadValue;
    const Case cases[] = {
        {"read only in this mode", Send, AOTB::FINAL_VALUE_CUTOFF_LO, nullptr                },
        {"send of an unknown id",  Send, 0x01999000,                  nullptr                },
        {"read of an unknown id",  Read, 0x01999000,                  nullptr                },
        {"no read command",        Read, DIAG::RATIO1,                nullptr                },
        {"refused read",           Read, AOTB::EPM_DUTY,              "ServiceError FmsRead" },
        {"short answer",           Read, AOTB::EPM_DUTY,              "ShortAnswer=2 FmsRead"},
        {"empty answer",           Read, AOTB::EPM_DUTY,              "ShortAnswer=0 FmsRead"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        parent.ClearFaults();
        if (c.fault) parent.Inject(c.fault);
        EXPECT_TRUE(RunBody(
            [&](CBuiltInLibraryBase& library)
            {
                // Also runs for the unknown id, where the put must do no harm. In the read cases
                // it leaves -7 behind as a change that must not reach the data set.
                library.PutFloatValue(c.id, -7);
                EXPECT_EQ((library.*c.transfer)(c.id), Failure);
            }));
        EXPECT_THAT(positioner.TakeWrites(), IsEmpty());
        // An unused fault would mean that the call had failed before it got to the device, for
        // another reason than the one under test.
        EXPECT_THAT(parent.GetUnusedFaults(), IsEmpty());
        EXPECT_THAT(online.GetDifferingParameterIds(offline), IsEmpty());
    }
}

TEST_F(Transfer, SendsAllChangesByIdUpToTheFirstFailure)
{
    CMethodCopy copy(environment, online, L"");
    CBuiltInSendAllValues sendAll(copy, environment);
    // Without changes the call succeeds and does not contact the device.
    sendAll.Execute();
    EXPECT_EQ(sendAll.GetResult(), Success);
    EXPECT_THAT(parent.TakeServices(), IsEmpty());

    // Set in the reverse of the order in which they are expected to go out: 1103, 1104, 1137,
    // 1149.
    Value(copy, AOTB::CAL_SHUT).SetFloat(-2);
    Value(copy, AOTB::EPM_DUTY).SetFloat(2);
    Value(copy, AOTB::ALERT_KEY).SetUInt8(9);
    Value(copy, AOTB::STRATEGY).SetUInt16(0x1234);
    // Hits the third write, once. The first two have gone out by then, and 1149 is not attempted.
    parent.Inject("CommunicationError FmsWrite 1137", 1);
    EXPECT_THAT([&] { sendAll.Execute(); },
                testing::Throws<CBuiltInAbortException>(
                    testing::Property(&CBuiltInAbortException::GetCode, AbortCode::CommunicationFailure)));
    EXPECT_EQ(sendAll.GetResult(), Failure);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1103 1234", "1104 09"));

    // Sends just the two values still outstanding, 2 as 40000000 and -2 as C0000000. What got
    // through before the failure is not repeated.
    sendAll.Execute();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1137 40000000", "1149 C0000000"));
}

TEST_F(Transfer, StaysWithItsDataSetWhenAnotherIsSelected)
{
    EXPECT_TRUE(RunBody(
        [&](CBuiltInLibraryBase& library)
        {
            // Switches the current data set in the middle of the method. The value must still go
            // to the device of the online set, and the offline set must not receive it.
            parameters.Select(OfflineDataSet);
            library.PutUnsignedValue(AOTB::STRATEGY, 0x1234);
            library.SendValue(AOTB::STRATEGY);
        }));
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1103 1234"));
    EXPECT_NE(Value(offline, AOTB::STRATEGY).GetUInt32(), 0x1234u);
}

TEST_F(Transfer, AMethodWithoutACopyChangesTheDataSetAndSendsNothing)
{
    const auto body = [](CBuiltInLibraryBase& library)
    {
        library.PutUnsignedValue(AOTB::STRATEGY, 77);
        // Sends and reads report success here although no service is used; the put alone has
        // changed the data set.
        EXPECT_EQ(library.SendValue(AOTB::STRATEGY), Success);
        EXPECT_EQ(library.SendAllValues(), Success);
        EXPECT_EQ(library.ReadValue(AOTB::STRATEGY), Success);
        library.SetSaveValuesFlag();
    };
    AddTestMethod(environment, 2, L"Direct", body, WorksOn::DataSet);
    CPositionerModel::Run(L"Direct");
    EXPECT_EQ(Value(online, AOTB::STRATEGY).GetUInt32(), 77u);
    EXPECT_THAT(parent.TakeServices(), IsEmpty());
}

TEST_F(Transfer, AnActionCanAskTheDeviceInsideTheTransactionThatStartedIt)
{
    // Reading STRATEGY now starts the method, whose own read of CAL_SHUT then takes place while
    // the outer read is still under way.
    online.GetPrimitiveParameter(AOTB::STRATEGY)->SetPostReadAction(MethodId);
    method.body = [](CBuiltInLibraryBase& library) { EXPECT_EQ(library.ReadValue(AOTB::CAL_SHUT), Success); };
    communication.ReadParameter(AOTB::STRATEGY);
    EXPECT_EQ(Value(online, AOTB::CAL_SHUT).GetFloat(), -20);
}

TEST_F(SavingValues, CopiesOnlyWhatTheMethodHasChanged)
{
    Value(online, AOTB::CAL_OPEN).SetFloat(33);  // an edit that is open when the copy is taken
    EXPECT_TRUE(RunBody(
        [&](CBuiltInLibraryBase& library)
        {
            // Three kinds of value: CAL_SHUT is merely read, EPM_DUTY is put and sent, STRATEGY is
            // put and not sent. Of these, saving may carry over just STRATEGY.
            library.ReadValue(AOTB::CAL_SHUT);
            library.PutFloatValue(AOTB::EPM_DUTY, 10);
            library.SendValue(AOTB::EPM_DUTY);
            library.PutUnsignedValue(AOTB::STRATEGY, 77);
            library.SetSaveValuesFlag();

            // Others go on with the data set.
            positioner.SetNumber(ShutAngle, -19);
            // By the end the data set holds newer values, -19 and 11, than the method's store with
            // -20 and 10. Copying the whole store would bring the old ones back.
            positioner.SetNumber(DriveSignal, 11);
            for (const ParameterID id : {AOTB::CAL_SHUT, AOTB::EPM_DUTY, AOTB::ST_REV})
                communication.ReadParameter(id);
            userInterfaces.Take();
        }));

    EXPECT_EQ(Value(online, AOTB::STRATEGY).GetUInt32(), 77u);
    EXPECT_EQ(Value(online, AOTB::CAL_SHUT).GetFloat(), -19);
    EXPECT_EQ(Value(online, AOTB::EPM_DUTY).GetFloat(), 11);
    EXPECT_EQ(Value(online, AOTB::ST_REV).GetUInt32(), positioner.GetNumber({1101}));
    EXPECT_THAT(online.GetModifiedParameterIds(), ElementsAre(AOTB::CAL_OPEN));
    EXPECT_THAT(notifications, IsEmpty());
    // The float 10 from the method's own send. Saving STRATEGY changes the data set but writes
    // nothing to the device.
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1137 41200000"));
}
}  // namespace
