/*
 * Uploads values from a modelled positioner into its offline data set. Ids are queued with
 * AddParameter, PerformUploadFromDevice reads them, and the tests compare the offline images with
 * what the model has recorded: services, progress, audit trail, errors and persistence calls. The
 * tests rely on the Take functions emptying their record. A successful upload publishes the new
 * values, while a failed or cancelled one must leave the data set as it was.
 */
#include <gmock/gmock.h>

#include "DeviceModel/parameters/NumericParameter.h"
#include "tests/support/PositionerModel.h"

namespace
{
using testing::ElementsAre;
using testing::HasSubstr;

// Filler for the image ahead of an upload. A value counts as read when at least one octet differs
// from it, so 21 in two octets is recognised and A5 A5 would not be.
constexpr BYTE Unknown = 0xA5;
constexpr ParameterID Strategy = 0x01103000;
constexpr ParameterID AlertKey = 0x01104000;
constexpr ParameterID CutoffHigh = 0x0110F000;
constexpr ParameterID CutoffLow = 0x01110000;  // limited by the other one

class Upload : public testing::Test
{
protected:
    // An empty list queues nothing more, which lets a test fill the queue itself before the call.
    bool Run(std::initializer_list<ParameterID> ids)
    {
        for (const ParameterID id : ids) m_model.upload.AddParameter(id);
        return m_model.upload.PerformUploadFromDevice(m_cancelled);
    }

    void Edit(double value)
    {
        m_model.offline.GetPrimitiveParameter(Strategy)->GetValueWrapper()->SetUInt16(value);
    }
    int GetEdited() const
    {
        return m_model.offline.GetPrimitiveParameter(Strategy)->GetValueWrapper()->GetUInt16();
    }

    CPositionerModel m_model;
    bool m_cancelled = false;
};

TEST_F(Upload, FillsTheOfflineDataSet)
{
    const std::vector<ParameterID> ids = m_model.offline.GetReadableParameterIds();
    for (const ParameterID id : ids) m_model.upload.AddParameter(id);
    CBinaryBuffer& image = *m_model.offline.GetImage(MainImage);
    // Wipes the offline values, so whatever holds something else afterwards must have been written
    // during the upload.
    image.Assign(std::vector<BYTE>(image.GetSize(), Unknown));
    EXPECT_TRUE(Run({}));
    EXPECT_FALSE(m_cancelled);

    // Stays in force to the end of the test, so the loop asks its questions with the offline data
    // set as the current one.
    const CScopedDataSet scope(m_model.parameters, OfflineDataSet);
    const CCommandSelector& selector = m_model.communication.GetCommandSelector();
    for (const ParameterID id : ids)
    {
        if (!m_model.communication.CanRead(id)) continue;
        const std::span<const BYTE> value = m_model.offline.GetPrimitiveParameter(id)->GetRawValue();
        const bool isRead = std::ranges::any_of(value, [](BYTE octet) { return octet != Unknown; });
        EXPECT_TRUE(isRead || selector.IsDerived(id)) << std::hex << id;  // these are set by methods
    }
    EXPECT_EQ(GetEdited(), 21);

    const std::vector<std::string> services = m_model.parent.TakeServices();
    const auto reads =
        std::ranges::count_if(services, [](auto& service) { return service.starts_with("FmsRead"); });
    EXPECT_LE(reads, 340) << "one for each object, not for each of the 760 parameters";

    const std::vector<int> progress = m_model.notification.TakeProgress();
    // The last entry is left out because -100 marks the end of the run and would break the rising
    // order.
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end() - 1));
    EXPECT_EQ(progress.front(), 0);
    EXPECT_EQ(progress.back(), -100);
    EXPECT_THAT(m_model.notification.TakeAuditTrail(), ElementsAre("start", HasSubstr("\"Upload started.\""),
                                                                   HasSubstr("\"Upload finished.\""), "end"));
    EXPECT_THAT(m_model.persistence.Take(), ElementsAre("dirty", "publish by force"));
    EXPECT_EQ(m_model.dtm.GetDataSetState(), 3);
    EXPECT_THAT(m_model.notification.TakeErrors(), testing::IsEmpty());
}

// With size 1 offline, Gain is hidden, and what the device holds has to bring it into view while
// the upload is running.
TEST_F(Upload, ReadsWhatAnotherValueHasMadeVisible)
{
    constexpr ParameterID Gain = 0x01124068;
    constexpr ParameterID ActuatorSize = 0x01129000;
    m_model.offline.GetPrimitiveParameter(ActuatorSize)->GetValueWrapper()->SetUInt8(1);
    m_model.offline.CommitWorkingCopy();
    ASSERT_FALSE(m_model.offline.GetPrimitiveParameter(Gain)->IsVisible());
    m_model.parent.GetPositioner().SetNumber({1141}, 0);

    // Gain is queued ahead of the value that decides its visibility, so a single pass that judged
    // visibility as it went would leave it out.
    EXPECT_TRUE(Run({Gain, ActuatorSize}));
    EXPECT_EQ(m_model.offline.GetPrimitiveParameter(Gain)->GetValueWrapper()->GetFloat(), 2.5);
}

// The first upload brings a new value and is published by force, without any edit. The second
// finds nothing new, so an ordinary publish follows.
TEST_F(Upload, IsPublishedAlthoughNobodyHasEdited)
{
    EXPECT_TRUE(Run({Strategy}));
    EXPECT_THAT(m_model.persistence.Take(), ElementsAre("dirty", "publish by force"));
    EXPECT_TRUE(Run({}));
    EXPECT_THAT(m_model.persistence.Take(), ElementsAre("dirty", "publish")) << "nothing new";
}

// Persistence refuses the result, so the image has to return to the snapshot, and the data set
// state is 0 where a success gives 3.
TEST_F(Upload, FailsWhenItCannotBePublished)
{
    const CDataSetImages before(m_model.offline);
    m_model.persistence.fails = true;
    // Set in advance, so that a failed upload which cleared the mark would be noticed.
    m_model.dtm.SetIsModifiedInDevice(true);
    EXPECT_FALSE(Run({Strategy}));
    EXPECT_TRUE(CDataSetImages(m_model.offline).image.IsEqual(before.image));
    EXPECT_EQ(m_model.dtm.GetDataSetState(), 0);
    EXPECT_TRUE(m_model.dtm.IsModifiedInDevice());
}

TEST_F(Upload, OfNothingSucceeds)
{
    EXPECT_TRUE(Run({}));
    EXPECT_THAT(m_model.notification.TakeProgress(), ElementsAre(0, 50, -100));
}

// AskForUnappliedData discards the edits, but the service has to remember them in case the upload
// fails. Then 10 comes back, unless the user has entered something since: 30 stays, and the
// remembered 10 must not overwrite it.
TEST_F(Upload, GivesBackTheEditsThatItDropped)
{
    struct Case
    {
        const char* name;
        bool isAsked;
        int editedLater;
        int expected;
    };
    const Case cases[] = {
        {"dropped by the question",  true,  0,  10},
        {"the user went on editing", true,  30, 30},
        {"there was no question",    false, 0,  10},
        {"no question, other edits", false, 30, 30},
    };
    // One service goes through all four cases, so edits remembered in one must not turn up in the
    // next.
    CUploadService upload({m_model.communication, m_model.parameters, m_model.services, m_model.notification,
                           nullptr, m_model.dtm, m_model.persistence, m_model.audit,
                           m_model.container});  // identifies nothing
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        m_model.offline.BeginWorkingCopy();
        Edit(10);
        if (c.isAsked)
        {
            EXPECT_TRUE(upload.AskForUnappliedData());
            EXPECT_FALSE(m_model.offline.IsWorkingCopyModified());
        }
        if (c.editedLater) Edit(c.editedLater);

        EXPECT_FALSE(upload.PerformUploadFromDevice(m_cancelled));
        EXPECT_EQ(GetEdited(), c.expected);
        EXPECT_EQ(m_model.notification.TakeErrors().size(), 1u);
    }
}

// Cached audit events share the fate of the edits they describe: a failed upload gives both back,
// a successful one replaces the edits, and their events must vanish too.
TEST_F(Upload, ForgetsTheAuditEventsOfEditsThatItReplaced)
{
    for (const bool succeeds : {false, true})
    {
        m_model.offline.BeginWorkingCopy();
        Edit(10);
        m_model.audit.LogAuditEvent(L"edit", true);
        EXPECT_TRUE(m_model.upload.AskForUnappliedData());
        if (!succeeds) m_model.upload.Cancel({});
        EXPECT_EQ(Run({Strategy}), succeeds);

        // Throws away the upload's own entries, so that only what the commit below writes is
        // counted.
        m_model.notification.TakeAuditTrail();
        m_model.audit.StartAuditTransaction();
        m_model.audit.CommitCachedEvents();
        m_model.audit.StopAuditTransaction();
        EXPECT_EQ(std::ranges::count(m_model.notification.TakeAuditTrail(), "edit"), succeeds ? 0 : 1);
    }
}

// Each case has a model of its own, in which the upload ends early. Images, dependent limit and
// current data set have to be as before, and the next upload has to succeed.
TEST(UploadEnds, LeavingTheDataSetAsItWas)
{
    struct Case
    {
        const char* name;
        const char* fault;
        int cancelAt;  // percent of the progress, or before all that
        bool cancelled;
        // Decides about the error message too: where nothing is published, no parameter is
        // expected to be reported as unreadable.
        std::vector<std::string> published;
    };
    constexpr int Never = 1000, Before = -1;
    const std::vector<std::string> Published = {"dirty", "publish"};
    // With three parameters queued, the progress passes 0, 33 and 66. The faults on FmsRead 1115
    // strike the read of CutoffHigh, and the other two values must not be kept either.
    const Case cases[] = {
        {"wrong device",           "WrongDevice",                   Never,  false, {}       },
        {"no connection",          "Refuse",                        Never,  false, {}       },
        {"device refuses",         "ServiceError=603 FmsRead 1115", Never,  false, Published},
        {"short answer",           "ShortAnswer=1 FmsRead 1115",    Never,  false, Published},
        {"no octets",              "ShortAnswer=0 FmsRead 1115",    Never,  false, Published},
        {"connection breaks",      "ParentAborts FmsRead 1115",     Never,  false, Published},
        {"no answer",              "NoAnswer FmsRead 1115",         Never,  false, Published},
        {"cancelled before",       "",                              Before, true,  {}       },
        {"cancelled at the start", "",                              0,      true,  {}       },
        {"cancelled on the way",   "",                              33,     true,  {}       },
        {"cancelled at the end",   "",                              66,     true,  {}       },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        CPositionerModel model;
        const bool isSilent = std::string(c.fault).starts_with("NoAnswer");
        for (const ParameterID id : {Strategy, AlertKey, CutoffHigh}) model.upload.AddParameter(id);
        model.offline.GetPrimitiveParameter(AlertKey)->GetValueWrapper()->SetUInt8(99);
        const CDataSetImages before(model.offline);
        const auto& limited =
            dynamic_cast<CNumericParameter&>(*model.offline.GetPrimitiveParameter(CutoffLow));
        // The maximum of CutoffLow follows CutoffHigh. Restoring the images without working it out
        // again would leave a limit that belongs to the dropped value.
        const std::string limit = Text(limited.GetMaximumText());

        if (*c.fault) model.parent.Inject(c.fault);
        model.notification.onProgress = [&](short percent)
        {
            if (percent == c.cancelAt) model.upload.Cancel({});
            if (percent == 33 && isSilent) model.access.SetTimeouts(50, 50, 50);  // for the read that fails
        };
        if (c.cancelAt == Before) model.upload.Cancel({});
        // Starts with the opposite of what is expected, so the call has to write it in either
        // case.
        bool cancelled = !c.cancelled;
        EXPECT_FALSE(model.upload.PerformUploadFromDevice(cancelled));
        EXPECT_EQ(cancelled, c.cancelled);

        const CDataSetImages after(model.offline);
        EXPECT_TRUE(after.image.IsEqual(before.image));
        EXPECT_TRUE(after.workingCopy.IsEqual(before.workingCopy));
        EXPECT_EQ(Text(limited.GetMaximumText()), limit);
        EXPECT_EQ(model.parameters.GetCurrentId(), OnlineDataSet);
        EXPECT_EQ(model.persistence.Take(), c.published);
        // 17887232 is CutoffHigh, 0x0110F000, in decimal.
        EXPECT_EQ(std::ranges::count(model.services.TakeErrors(),
                                     "Error during upload|FINAL_VALUE_CUTOFF_HI could not be read from the "
                                     "device (id 17887232)."),
                  c.published.empty() ? 0 : 1);
        EXPECT_EQ(std::ranges::count(model.notification.TakeProgress(), -100), 1);
        EXPECT_THAT(model.notification.TakeAuditTrail(),
                    ElementsAre("start", HasSubstr("Upload started."), HasSubstr("Before image was applied."),
                                "end"));

        model.parent.ClearFaults();
        model.access.SetTimeouts(30000, 30000, 30000);
        // Left in place, the callback would cancel the next upload at the same percentage.
        model.notification.onProgress = nullptr;
        EXPECT_TRUE(model.upload.PerformUploadFromDevice(cancelled)) << "the next one";
    }
}
}  // namespace
