/*
 * Runs downloads from the offline data set to a simulated positioner and checks which values are
 * written, in which order, and what the user, the audit trail and the error log are told. A test
 * sets project values, puts parameter IDs on the download list and calls Run. Afterwards it
 * compares the write requests and the numbers in the device, where an object number such as 1103
 * stands for the value that the data set knows by its ParameterID.
 */
#include <gmock/gmock.h>

#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "tests/support/PositionerModel.h"

namespace
{
using testing::ElementsAre;
using testing::HasSubstr;

constexpr ParameterID Strategy = 0x01103000;
constexpr ParameterID AlertKey = 0x01104000;
constexpr ParameterID SetPointHighLimit = 0x05198000;
constexpr ParameterID OutputUnit = 0x0418F012;
constexpr ParameterID OutputHighLimit = 0x0419F000;

class Download : public testing::Test
{
protected:
    // With the values that the test has set as those of the project.
    bool Run()
    {
        // Value changes the working copy, which counts as modified until it is committed, so the
        // commit has to come before the download.
        m_model.offline.CommitWorkingCopy();
        return m_model.download.PerformDownloadToDevice(m_cancelled);
    }

    CValueWrapper& Value(ParameterID id)
    {
        return *m_model.offline.GetPrimitiveParameter(id)->GetValueWrapper();
    }

    // Empties the whole record of requests and keeps the writes. The reads are lost with it, so a
    // test that looks for a read has to call TakeServices itself.
    std::vector<std::string> TakeWrites()
    {
        std::vector<std::string> services = m_model.parent.TakeServices();
        std::erase_if(services, [](auto& service) { return !service.starts_with("FmsWrite"); });
        return services;
    }

    CPositionerModel m_model;
    bool m_cancelled = false;
};

TEST_F(Download, WritesTheListInItsOrder)
{
    Value(Strategy).SetUInt16(7);
    Value(AlertKey).SetUInt8(8);
    Value(SetPointHighLimit).SetFloat(90);
    // The list keeps duplicates, and RemoveParameter takes out the first match. AlertKey,
    // SetPointHighLimit, Strategy, AlertKey becomes SetPointHighLimit, Strategy, AlertKey, which
    // gives the writes 1220, 1103, 1104.
    for (const ParameterID id : {AlertKey, SetPointHighLimit, Strategy, AlertKey})
        m_model.download.AddParameter(id);
    m_model.download.RemoveParameter(AlertKey);
    EXPECT_TRUE(Run());

    EXPECT_THAT(TakeWrites(), ElementsAre("FmsWrite 1220", "FmsWrite 1103", "FmsWrite 1104"));
    EXPECT_EQ(m_model.parent.GetPositioner().GetNumber({1103}), 7);
    EXPECT_EQ(m_model.parent.GetPositioner().GetNumber({1104}), 8);
    EXPECT_EQ(m_model.parent.GetPositioner().GetNumber({1220}), 90);
    // The first 0 opens the download. Each successful write then reports the share of those before
    // it, 0/3, 1/3 and 2/3, hence 0, 33 and 66. The closing report is -100.
    EXPECT_THAT(m_model.notification.TakeProgress(), ElementsAre(0, 0, 33, 66, -100));
    EXPECT_THAT(m_model.notification.TakeAuditTrail(),
                ElementsAre("start", HasSubstr("Download started."), HasSubstr("Download finished."), "end"));
    EXPECT_THAT(m_model.persistence.Take(), ElementsAre("publish"));
    EXPECT_EQ(m_model.dtm.GetDataSetState(), 3);
    EXPECT_FALSE(m_model.dtm.IsModifiedInDevice()) << "the project has the same values";
}

TEST_F(Download, WaitsForTheDeviceAfterAWrite)
{
    constexpr ParameterID TargetMode = 0x0310506F;  // changes within 2 s
    const DWORD delay = m_model.offline.GetPrimitiveParameter(TargetMode)->GetWriteDelay();
    // With a delay of 0 the comparison at the end would hold without any waiting.
    ASSERT_GT(delay, 0u);

    ULONGLONG written = 0;
    m_model.download.AddParameter(TargetMode);
    // Each report overwrites the time, so what remains is the time of the last one, which has to
    // come at least the delay after the start.
    m_model.notification.onProgress = [&](short) { written = GetTickCount64(); };
    const ULONGLONG start = GetTickCount64();
    EXPECT_TRUE(Run());
    EXPECT_GE(written - start, delay);
}

TEST_F(Download, WritesTheProjectAlsoWhereTheDeviceConverts)
{
    Value(OutputHighLimit).SetFloat(80);  // 100 in the device, which tells it again once the unit is written
    // The unit comes first, so the device converts its limit before the limit is written. The
    // value read back in between must not replace the 80 of the project, neither in the write nor
    // in the offline data set.
    for (const ParameterID id : {OutputUnit, OutputHighLimit}) m_model.download.AddParameter(id);
    EXPECT_TRUE(Run());

    EXPECT_EQ(m_model.parent.GetPositioner().GetNumber({1328}), 80);
    EXPECT_EQ(Value(OutputHighLimit).GetFloat(), 80);
    const std::vector<std::string> services = m_model.parent.TakeServices();
    EXPECT_TRUE(std::ranges::count(services, "FmsRead 1328")) << "what the device has made of it";
}

TEST_F(Download, FailsWhenTheDeviceLacksWhatItCannotTakeNow)
{
    constexpr ParameterID TargetMode = 0x0110506F;
    constexpr ParameterID CutoffHigh = 0x0110F000;
    constexpr BYTE Automatic = 0x10, OutOfService = 0x01;
    const double inDevice = m_model.parent.GetPositioner().GetNumber({1115});
    struct Case
    {
        const char* name;
        BYTE targetMode;
        double cutoff;
        bool isDone;
        double inDeviceAfterwards;
    };
    // The device keeps its number from case to case, so the one case that changes it stands last.
    // The cutoffs are relative to the number found at the start: equal means there is nothing to
    // write, one less means a write is needed.
    const Case cases[] = {
        {"it has the value already", Automatic,    inDevice,     true,  inDevice    },
        {"it has another one",       Automatic,    inDevice - 1, false, inDevice    },
        {"it can take it",           OutOfService, inDevice - 1, true,  inDevice - 1},
    };
    m_model.download.AddParameter(CutoffHigh);
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        Value(CutoffHigh).SetFloat(c.cutoff);
        // The mode is set in the project but is not on the list. It decides whether the cutoff can
        // be written: not with Automatic, but with OutOfService.
        Value(TargetMode).SetUInt8(c.targetMode);
        EXPECT_EQ(Run(), c.isDone);
        EXPECT_EQ(m_model.parent.GetPositioner().GetNumber({1115}), c.inDeviceAfterwards);
        EXPECT_EQ(Value(CutoffHigh).GetFloat(), c.cutoff) << "the project stays as it is";
        EXPECT_EQ(m_model.notification.TakeErrors().size(), c.isDone ? 0u : 1u);
    }
}

TEST_F(Download, NamesWhatTheUserCanSeeInTheDevice)
{
    constexpr ParameterID PackingType = 0x01128000;  // hidden while the actuator has a tuning of its own
    constexpr ParameterID ActuatorSize = 0x01129000;
    Value(0x0110506F).SetUInt8(0x10);
    Value(PackingType).SetUInt8(2);
    Value(ActuatorSize).SetUInt8(3);
    m_model.parent.GetPositioner().SetNumber({1141}, 0);
    for (const ParameterID id : {PackingType, ActuatorSize}) m_model.download.AddParameter(id);
    EXPECT_FALSE(Run());
    // Two parameters are on the list, but a single error is expected, and it has to name the one
    // that is visible.
    EXPECT_THAT(m_model.notification.TakeErrors(), ElementsAre(HasSubstr("Actuator size")));
}

TEST_F(Download, TellsHowItHasEnded)
{
    struct Case
    {
        const char* name;
        const char* fault;
        int cancelAt;  // percent of the progress
        size_t writes;
        std::vector<int> progress;
        const char* audit;
    };
    // Lies above every percentage that is reported, so Cancel is not called in these cases.
    constexpr int Never = 1000;
    // A refused write still counts, as the request has reached the device: Strategy and the
    // refused AlertKey make 2. The report of 33 follows the second write, so cancelling there
    // leaves out the third, and no -100 is sent. The last case shows that a cancelled download
    // does not stop the next one.
    const Case cases[] = {
        {"wrong device",         "WrongDevice",                    Never, 0, {0, -100},            "with error."},
        {"device refuses",       "ServiceError=603 FmsWrite 1104", Never, 2, {0, 0, -100},         "with error."},
        {"cancelled on the way", "",                               33,    2, {0, 0, 33},           "aborted."   },
        {"and again",            "",                               Never, 3, {0, 0, 33, 66, -100}, "finished."  },
    };
    for (const ParameterID id : {Strategy, AlertKey, SetPointHighLimit}) m_model.download.AddParameter(id);
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        if (*c.fault) m_model.parent.Inject(c.fault);
        m_model.notification.onProgress = [&](short percent)
        {
            if (percent == c.cancelAt) m_model.download.Cancel({});
        };
        EXPECT_EQ(Run(), c.writes == 3);
        // The member keeps its value between the cases, so the download itself has to set it back
        // to false after the cancelled one.
        EXPECT_EQ(m_cancelled, c.cancelAt != Never);
        EXPECT_EQ(TakeWrites().size(), c.writes);
        EXPECT_EQ(m_model.notification.TakeProgress(), c.progress);
        EXPECT_THAT(m_model.notification.TakeAuditTrail(),
                    ElementsAre("start", HasSubstr("Download started."), HasSubstr(c.audit), "end"));
        // One write is enough for the persistence to be called, even if the download then fails or
        // is cancelled. With no write it is left alone.
        EXPECT_EQ(m_model.persistence.Take().size(), c.writes ? 1u : 0u);
        EXPECT_EQ(m_model.parameters.GetCurrentId(), OnlineDataSet);
        m_model.parent.ClearFaults();
    }
    // The errors of all the cases have piled up here, so the expected one is searched for among
    // them.
    EXPECT_THAT(m_model.services.TakeErrors(),
                testing::Contains("Error during download|ALERT_KEY could not be written to the device."));
}

TEST_F(Download, AsksBeforeItDropsEdits)
{
    EXPECT_TRUE(m_model.download.AskForUnappliedData());
    EXPECT_THAT(m_model.container.TakeMessages(), testing::IsEmpty()) << "there are none";

    Value(Strategy).SetUInt16(7);
    // The answer is set before the question, because AskForUnappliedData returns only once it has
    // been answered.
    m_model.container.Press(L"buttonCancel");
    EXPECT_FALSE(m_model.download.AskForUnappliedData());
    EXPECT_EQ(Value(Strategy).GetUInt16(), 7);
    EXPECT_THAT(m_model.container.TakeMessages(),
                ElementsAre(testing::AllOf(HasSubstr("buttonsOkCancel"),
                                           HasSubstr("messageDefault=\"buttonCancel\""))));

    m_model.container.Press(L"buttonOk");
    // A cached event belongs to the edits. When the user agrees to drop them it must go too, so
    // the later commit adds nothing to "start".
    m_model.audit.LogAuditEvent(L"edit", true);
    EXPECT_TRUE(m_model.download.AskForUnappliedData());
    EXPECT_FALSE(m_model.offline.IsWorkingCopyModified());
    m_model.audit.StartAuditTransaction();
    m_model.audit.CommitCachedEvents();
    EXPECT_THAT(m_model.notification.TakeAuditTrail(), ElementsAre("start")) << "nobody will apply it";
}
}  // namespace
