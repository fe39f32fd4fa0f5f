/*
 * Drives the edit session of a DTM with the requests that views make: reads, writes, applies,
 * cancels, edit actions and consistency uploads. Online tests start with OpenOnline, queue
 * requests inside WhileWorkerWaits so that they wait together, and then compare the services at
 * the parent and the notifications at the control. Offline applies are done when the call returns.
 * An answer of false can mean refused, already covered by a waiting read, or finished within the
 * call, so the tests look at the effects as well.
 */
#include <set>

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/OnlineConsistencyService.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/framework/core/CoreTest.h"
#include "tests/framework/core/ThreadWatch.h"
#include "tests/support/MockOperations.h"

using namespace testing;

namespace
{
using Type = EditSessionRequestType;
using Update = CRecordingControl::Update;

constexpr ParameterID Strategy = Ids::AOTB::STRATEGY;                  // object 1103
constexpr ParameterID AlertKey = Ids::AOTB::ALERT_KEY;                 // 1104, from 1 to 255
constexpr ParameterID Temperature = Ids::AOTB::TEMP;                   // 1135
constexpr ParameterID RangeEnd = Ids::AOTB::FINAL_VALUE_RANGE_EU_100;  // 1114
constexpr ParameterID RangeStart = Ids::AOTB::FINAL_VALUE_RANGE_EU_0;  // 1114 too
constexpr DWORD Action = 4711;
constexpr bool Urgent = true;

_bstr_t IdText(ParameterID id)
{
    return CConversions::ulong_to_bstr(id);
}

// PreEditAction takes this document, whereas PostEditAction takes the bare text of the id.
_bstr_t ListOf(ParameterID id)
{
    return L"<ListOfControls><Control tag='" + IdText(id) + L"'/></ListOfControls>";
}

class CoreEditSession : public CCoreTest
{
protected:
    void SetUp() override { Create(); }

    // Runs no upload and sets no consistency, so a Read that is taken after OpenOnline can be
    // refused here.
    void Open()
    {
        Connect();
        control->locksDataSet = true;
        OpenControl();
    }

    // The order leaves both records empty for the test: TakeTraffic waits for the upload and drops
    // its services, then TakeUpdates drops what opening the control has caused.
    void OpenOnline()
    {
        Connect();
        GetConsistency().SetConsistent();  // the identity check is enough
        ASSERT_TRUE(Request(Type::ConsistencyUpload));
        TakeTraffic();
        OpenControl();
        TakeUpdates();
    }

    IOnlineConsistencyService& GetConsistency()
    {
        return core->GetDeviceModel().GetOnlineConsistencyService();
    }

    // Waits first, so that all that was queued before has reached the parent. It must not be
    // called in the body of WhileWorkerWaits, where the worker itself waits for the body to
    // return; TakeUpdates may be.
    std::vector<std::string> TakeTraffic()
    {
        WaitForWorker();
        return parent.TakeServices();
    }

    std::vector<long> TakeEndsAndStarts()  // of edit actions and applies
    {
        std::vector<long> ids;
        // Relies on the numeric order of the ids: whatever lies between the two bounds is kept,
        // and changed values fall out.
        for (const Update& update : TakeUpdates())
            if (update.id >= UINotifyEditActionStarted && update.id <= UINotifyApplyProgress)
                ids.push_back(update.id);
        return ids;
    }

    // The key names who asks, and a cancel with the same key takes back only what was asked under
    // it. True means that a new read was queued; false means that a waiting one covers it or that
    // nothing can be read now.
    bool Read(ParameterID id, bool urgent = false, const _bstr_t& key = L"view")
    {
        return Ask(frame.GetDtm(), &IParameterAccess::ReadWriteParameters, UIModeOnline, key, id,
                   CConversions::bool_to_variant_bool(urgent));
    }

    bool Write(ParameterID id, bool urgent = false, const _bstr_t& key = L"view")
    {
        return Ask(frame.GetDtm(), &IParameterAccess::QueueParameterWrite, UIModeOnline, key, id,
                   CConversions::bool_to_variant_bool(urgent));
    }

    // Only for values that must be accepted: the answer is empty then, and carries a text when the
    // value is refused.
    void Edit(long uiMode, ParameterID id, const _bstr_t& value)
    {
        EXPECT_EQ(Text(Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, uiMode, id, value)), "");
    }

    CPrimitiveParameter& Get(DataSetId dataSet, ParameterID id)
    {
        return *core->GetDeviceModel().GetParameters().Get(dataSet)->GetPrimitiveParameter(id);
    }
    std::string GetValue(DataSetId dataSet, ParameterID id)
    {
        return Text(Get(dataSet, id).GetEngineeringValue());
    }
    bool IsEdited(DataSetId dataSet, ParameterID id)
    {
        return !Get(dataSet, id).GetValueWrapper()->IsUnchanged();
    }

    // Gives Strategy the action 4711 before and 4712 after an edit. The mock is strict, so a
    // method started without an EXPECT_CALL fails the test.
    void AddEditActions()
    {
        Get(OnlineDataSet, Strategy).SetPreEditAction(Action, &operations);
        Get(OnlineDataSet, Strategy).SetPostEditAction(Action + 1, &operations);
    }

    // The parameters were given a pointer to the operations, which as a member of this class are
    // destroyed before the frame of the base class. Closing the frame here comes ahead of both.
    void TearDown() override { frame.Close(); }

    StrictMock<CMockOperations> operations;
};

TEST_F(CoreEditSession, AValueThatCannotBeReadNowIsStale)
{
    Open();
    TakeUpdates();
    EXPECT_FALSE(Read(Ids::Device::NODE_ID));  // never ages
    EXPECT_FALSE(Write(Ids::Device::NODE_ID));
    // The old value must not pass for a current one: it becomes invalid and the control is told,
    // while NODE_ID above stays valid without a notice.
    EXPECT_FALSE(Read(Temperature));

    EXPECT_TRUE(Get(OnlineDataSet, Ids::Device::NODE_ID).IsValueValid());
    EXPECT_FALSE(Get(OnlineDataSet, Temperature).IsValueValid());
    EXPECT_THAT(TakeUpdates(), ElementsAre(Update{UINotifyValueChanged, std::to_string(Temperature)}));
    EXPECT_THAT(TakeTraffic(), IsEmpty());
}

TEST_F(CoreEditSession, OneReadServesAllMembersOfAnObjectAndMayBeRepeated)
{
    OpenOnline();
    // The second round shows that a read, once served, does not count as waiting any more;
    // otherwise 34 would never arrive.
    for (const double end : {12, 34})
    {
        positioner.SetNumber({1114, 1}, end);
        WhileWorkerWaits(
            [&]
            {
                // Both ends are members of object 1114. The first read is queued, the second is
                // covered by it, and the item request is taken but adds no service, so one FmsRead
                // serves all three.
                EXPECT_TRUE(Read(RangeEnd));
                EXPECT_FALSE(Read(RangeStart));
                EXPECT_TRUE(Request(Type::ReadItem, IdText(RangeEnd)));
            });
        EXPECT_THAT(TakeTraffic(), ElementsAre("FmsRead 1114"));
        EXPECT_EQ(std::stod(GetValue(OnlineDataSet, RangeEnd)), end);
    }
}

TEST_F(CoreEditSession, AReadThatWaitsBeforeAWriteDoesNotServeWhoAsksAfterIt)
{
    OpenOnline();
    WhileWorkerWaits(
        [&]
        {
            EXPECT_TRUE(Read(Strategy));
            EXPECT_TRUE(Write(Strategy));
            // The first read stands ahead of the write and would bring the value from before it,
            // so this one is queued again. The next is covered by it, which makes read, write,
            // read out of four requests.
            EXPECT_TRUE(Read(Strategy));
            EXPECT_FALSE(Read(Strategy));
        });
    EXPECT_THAT(TakeTraffic(), ElementsAre("FmsRead 1103", "FmsWrite 1103", "FmsRead 1103"));
}

TEST_F(CoreEditSession, AUnitIsReadOnceForTheReadsThatWaitWithIt)
{
    const std::string unit = "FmsRead 1211", high = "FmsRead 1220", low = "FmsRead 1221";
    // Queues the reads of both limits together, with something of the caller's choice between
    // them, and returns the services that came of it.
    const auto readBoth = [&](const std::function<void()>& doBetween)
    {
        WhileWorkerWaits(
            [&]
            {
                EXPECT_TRUE(Read(Ids::AO::SP_HI_LIM));
                doBetween();
                EXPECT_TRUE(Read(Ids::AO::SP_LO_LIM));
            });
        return TakeTraffic();
    };
    OpenOnline();
    EXPECT_THAT(readBoth([] {}), ElementsAre(unit, high, low));
    // The write between them may change the unit, so the second limit reads it once more instead
    // of sharing the first reading.
    EXPECT_THAT(readBoth([&] { Write(Strategy); }), ElementsAre(unit, high, "FmsWrite 1103", unit, low));

    // The parent stops at the read of 1220, when the unit has already been read. A limit asked for
    // at this moment is too late to share that unit and gets its own.
    parent.HoldAt(high);
    EXPECT_TRUE(Read(Ids::AO::SP_HI_LIM));
    WaitUntil([&] { return parent.IsHolding(); });
    EXPECT_TRUE(Read(Ids::AO::SP_LO_LIM));  // its unit may have changed since
    parent.Resume();
    EXPECT_THAT(TakeTraffic(), ElementsAre(unit, high, unit, low));
}

// A view shows a value as not available until it hears of it.
TEST_F(CoreEditSession, EachValueOfABlockPageIsAnswered)
{
    OpenOnline();
    ASSERT_TRUE(
        Ask(frame.GetDtm(), &IDTMBaseServices::SetItem, _bstr_t(L"ShowBlockLevelUI"), _variant_t(0L)));
    for (long page = 2; page <= 7; ++page)
    {
        SCOPED_TRACE(page);
        const IXMLDOMDocument2Ptr layout =
            LoadXml(Fetch(frame.GetDtm(), &IParameterAccess::GetBlockLevelLayout,
                          _bstr_t(OnlineControlProgId), UIModeOnline, page));
        std::set<std::string> unanswered;
        WhileWorkerWaits(
            [&]
            {
                for (const IXMLDOMNodePtr& tag : SelectNodes(layout, L"//*[@showInstanceDatasetIcon]/@tag"))
                {
                    // The answer does not matter here, since a tag that shares an object with a
                    // waiting one gets false. What counts is that a notification comes for each
                    // tag.
                    Read(CConversions::to_ulong(GetNodeValue(tag), 10));
                    unanswered.insert(Text(GetNodeValue(tag)));
                }
                EXPECT_TRUE(
                    Request(Type::ReadItem, IdText(Temperature)));  // one page does not fill the queue
            });
        // Keeps the test from passing on nothing: if the selection found no tags, the set would be
        // empty from the start.
        EXPECT_THAT(unanswered, SizeIs(Gt(50u)));
        // WhileWorkerWaits returns when its body is done, with the queued reads still to be
        // served.
        WaitForWorker();
        for (const Update& update : TakeUpdates())
            if (update.id == UINotifyValueChanged) unanswered.erase(update.text);
        EXPECT_THAT(unanswered, IsEmpty());
    }
}

TEST_F(CoreEditSession, TagAndAddressAreReadThoughNoCommandCarriesThem)
{
    OpenOnline();
    // Each id goes both ways, as the read of a page and as a request for one item, and either has
    // to cause traffic by itself.
    for (const ParameterID id : {Ids::Device::PD_TAG, Ids::Device::DEVICE_ID, Ids::Device::NODE_ID_IN_DEVICE})
    {
        SCOPED_TRACE(id);
        EXPECT_TRUE(Read(id));
        EXPECT_THAT(TakeTraffic(), Not(IsEmpty()));
        EXPECT_TRUE(Request(Type::ReadItem, IdText(id)));
        EXPECT_THAT(TakeTraffic(), Not(IsEmpty()));
    }
}

TEST_F(CoreEditSession, WhatIsUrgentOvertakes)
{
    OpenOnline();
    WhileWorkerWaits(
        [&]
        {
            EXPECT_TRUE(Read(Temperature));
            EXPECT_TRUE(Write(Ids::RB::STRATEGY));
            EXPECT_TRUE(Request(Type::ReadItem, IdText(Ids::AOTB::EPM_DUTY)));
            EXPECT_TRUE(Read(RangeEnd, Urgent));
            EXPECT_TRUE(Write(Strategy, Urgent));
            EXPECT_TRUE(Request(Type::WriteItem, IdText(AlertKey)));
        });
    // What is urgent goes to the very front, so the last one queued is served first: 1104, 1103,
    // 1114. The others keep their order: 1135, 1003, 1137. WriteItem overtakes without being
    // marked as urgent, ReadItem does not.
    EXPECT_THAT(TakeTraffic(), ElementsAre("FmsWrite 1104", "FmsWrite 1103", "FmsRead 1114", "FmsRead 1135",
                                           "FmsWrite 1003", "FmsRead 1137"));
}

TEST_F(CoreEditSession, WaitingReadsAndWritesCanBeTakenBack)
{
    // Both helpers return a function that runs later, inside the loop, so it captures by copy;
    // references to the helper's parameters would dangle by then. VARIANT_FALSE limits the cancel
    // to the key "mine", VARIANT_TRUE extends it to all keys.
    const auto cancel = [&](auto method, VARIANT_BOOL all)
    { return [=, this] { return Ask(frame.GetDtm(), method, _bstr_t(L"mine"), all); }; };
    const auto request = [&](Type type, long uiMode)
    { return [=, this] { return Request(type, {}, uiMode); }; };
    const std::string myRead = "FmsRead 1135", read = "FmsRead 1114", myWrite = "FmsWrite 1103",
                      write = "FmsWrite 1104";
    struct Case
    {
        const char* name;
        std::function<bool()> cancel;
        std::vector<std::string> left;
    };
    // The queue holds 1135 and 1103 under "mine", then 1114 and 1104 under the default key.
    // Cancelling my reads, for example, removes 1135 and leaves the other three in their order.
    // Each row also shows that reads and writes are cancelled apart, and the last that an offline
    // view cannot stop online reads.
    const Case cases[] = {
        {"my reads",        cancel(&IParameterAccess::CancelParameterReads,  VARIANT_FALSE), {myWrite, read, write}        },
        {"all reads",       cancel(&IParameterAccess::CancelParameterReads,  VARIANT_TRUE),  {myWrite, write}              },
        {"my writes",       cancel(&IParameterAccess::CancelParameterWrites, VARIANT_FALSE), {myRead, read, write}         },
        {"all writes",      cancel(&IParameterAccess::CancelParameterWrites, VARIANT_TRUE),  {myRead, read}                },
        {"stop reads",      request(Type::StopItemReads,                     UIModeOnline),  {myWrite, write}              },
        {"stop writes",     request(Type::StopItemWrites,                    UIModeOnline),  {myRead, read}                },
        {"an offline view", request(Type::StopItemReads,                     UIModeOffline), {myRead, myWrite, read, write}},
    };
    OpenOnline();
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        WhileWorkerWaits(
            [&]
            {
                EXPECT_TRUE(Read(Temperature, false, L"mine"));
                EXPECT_TRUE(Write(Strategy, false, L"mine"));
                EXPECT_TRUE(Read(RangeEnd));
                EXPECT_TRUE(Write(AlertKey));
                EXPECT_TRUE(c.cancel());
            });
        EXPECT_EQ(TakeTraffic(), c.left);
    }
}

TEST_F(CoreEditSession, AReadIsTakenBackOnlyByAllWhoHaveAskedForIt)
{
    OpenOnline();
    const auto cancel = [&](const wchar_t* key)
    { Ask(frame.GetDtm(), &IParameterAccess::CancelParameterReads, _bstr_t(key), VARIANT_FALSE); };
    for (const bool byAll : {false, true})
    {
        SCOPED_TRACE(byAll);
        WhileWorkerWaits(
            [&]
            {
                EXPECT_TRUE(Read(RangeEnd, false, L"page"));
                // Nothing new is queued, but the header now counts as waiting for the same read.
                // If only the page cancels, one service remains; if both do, none.
                EXPECT_FALSE(Read(RangeStart, false, L"header"));  // comes with it
                cancel(L"page");
                if (byAll) cancel(L"header");
            });
        EXPECT_THAT(TakeTraffic(), SizeIs(byAll ? 0 : 1));
    }
}

TEST_F(CoreEditSession, AReadThatTheWorkerSkipsDoesNotHoldBackTheNext)
{
    OpenOnline();
    // The request is taken, but the worker passes over it because of its offline mode. If object
    // 1114 still counted as waiting afterwards, the Read below would be taken for covered and
    // never be served.
    EXPECT_TRUE(Request(Type::ReadItem, IdText(RangeEnd), UIModeOffline));
    EXPECT_THAT(TakeTraffic(), IsEmpty());

    EXPECT_TRUE(Read(RangeStart));
    EXPECT_THAT(TakeTraffic(), ElementsAre("FmsRead 1114"));
}

TEST_F(CoreEditSession, WhenTheDTMLetsGoNoViewIsLeftWaiting)
{
    OpenOnline();
    AddEditActions();
    Edit(UIModeOnline, Strategy, L"99");
    WhileWorkerWaits(
        [&]
        {
            EXPECT_TRUE(Read(Temperature));
            // This action never starts, as the strict mock confirms, but the view that waits for
            // it still has to hear of an end.
            EXPECT_TRUE(Request(Type::PreEditAction, ListOf(Strategy)));
            EXPECT_TRUE(Request(Type::Apply));
            TakeUpdates();

            // Of what waits only the apply stays, and nothing more is taken.
            EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToReleaseCommunication));
            EXPECT_THAT(TakeEndsAndStarts(), ElementsAre(UINotifyEditActionFinished));

            // Even refused requests are answered to the control: the action with a start and an
            // end, the apply with an end.
            EXPECT_FALSE(Request(Type::PostEditAction, IdText(Strategy)));
            EXPECT_FALSE(Request(Type::Apply));
            EXPECT_THAT(TakeEndsAndStarts(), ElementsAre(UINotifyEditActionStarted,
                                                         UINotifyEditActionFinished, UINotifyApplyFinished));

            EXPECT_FALSE(Request(Type::ConsistencyUpload));
            EXPECT_FALSE(Request(Type::ReadItem, IdText(Temperature)));
            EXPECT_FALSE(Write(Strategy));
            EXPECT_FALSE(Read(RangeEnd));
            EXPECT_FALSE(Read(Ids::Device::PD_TAG));
        });
    frame.Disconnect();

    EXPECT_FALSE(IsEdited(OnlineDataSet, Strategy));
    // The waiting apply is still written before the connection is closed, and the read of 1135 is
    // dropped.
    EXPECT_THAT(parent.TakeServices(), ElementsAre("FmsWrite 1103", "FmsAbort", "Disconnect"));
    // The refused reads have made these values stale. RangeStart was not asked for, but it shares
    // object 1114 with RangeEnd.
    for (const ParameterID id : {RangeEnd, RangeStart, Ids::Device::PD_TAG})
        EXPECT_FALSE(Get(OnlineDataSet, id).IsValueValid()) << id;
}

TEST_F(CoreEditSession, AFullQueueRefusesAndEndsAnApply)
{
    OpenOnline();
    Edit(UIModeOnline, Strategy, L"99");
    WhileWorkerWaits(
        [&]
        {
            constexpr Type Unknown{10};
            // These requests fill the queue without leaving traffic, so that the check below sees
            // only the one read. The hundredth is still taken, and the next is refused.
            for (int i = 0; i < 100; ++i) ASSERT_TRUE(Request(Unknown, {}, UIModeOffline));
            EXPECT_FALSE(Request(Unknown));
            EXPECT_FALSE(Request(Type::ReadItem, IdText(Temperature)));
            EXPECT_FALSE(Request(Type::Apply));
            EXPECT_TRUE(Request(Type::Probe));
            EXPECT_TRUE(Read(Temperature));  // the reads of a page have no limit
        });
    EXPECT_THAT(frame.GetCalls("OnErrorMessage"), SizeIs(1)) << "Only the apply was the user's";
    EXPECT_THAT(TakeTraffic(), ElementsAre("FmsRead 1135"));
    EXPECT_THAT(TakeEndsAndStarts(), ElementsAre(UINotifyApplyFinished));
    // The refused apply has ended for the view, but the edit is kept and can be applied later.
    EXPECT_TRUE(IsEdited(OnlineDataSet, Strategy));
}

// Two pages of a PID block are enough, or a user who looks through pages while the connection is closed.
TEST_F(CoreEditSession, WhatTheViewsReadLeavesRoomForWhatTheUserOrders)
{
    OpenOnline();
    WhileWorkerWaits(
        [&]
        {
            // Counts the reads that were taken. More than 100 of them shows that they are not
            // bound by the limit that stops other requests.
            long reads = 0;
            for (const ParameterID id : core->GetDeviceModel().GetParameters().GetParameterIds())
                reads += Read(id);
            EXPECT_GT(reads, 100);
            // The answers are ignored, because the uploads only have to crowd the queue. The mode
            // of the user must still find room behind them and reach the positioner.
            for (int i = 0; i < 100; ++i) Request(Type::ConsistencyUpload);
            EXPECT_TRUE(Request(Type::ConfirmMode, L"1"));
        });
    WaitForWorker();
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1105.1 01"));
}

TEST_F(CoreEditSession, WithoutAWorkerAnApplyEndsAndACancelWorks)
{
    OpenControl();
    TakeUpdates();
    Edit(UIModeOnline, Strategy, L"99");
    CThreadWatch threads;
    // With no thread to be had, no worker can start, and the requests must be finished in the
    // calling thread. TakeTraffic would wait in vain here, as it needs the worker.
    threads.refuses = true;

    EXPECT_FALSE(Request(Type::Apply));
    EXPECT_THAT(TakeEndsAndStarts(), ElementsAre(UINotifyApplyFinished));
    EXPECT_TRUE(IsEdited(OnlineDataSet, Strategy));
    EXPECT_FALSE(Request(Type::Cancel));
    EXPECT_FALSE(IsEdited(OnlineDataSet, Strategy));
}

TEST_F(CoreEditSession, AnEditActionIsAnnouncedRunAndEnded)
{
    OpenOnline();
    AddEditActions();
    // AlertKey has no action and 12345 is not answered either, so nothing may be announced: a
    // start without an end would keep the view waiting.
    EXPECT_FALSE(Request(Type::PreEditAction, ListOf(AlertKey)));
    EXPECT_FALSE(Request(Type::PostEditAction, IdText(AlertKey)));
    EXPECT_FALSE(Request(Type::PostEditAction, L"12345"));
    EXPECT_THAT(TakeUpdates(), IsEmpty());

    EXPECT_CALL(operations, StartMethod(Action, _)).WillOnce(Return(true));
    EXPECT_TRUE(Request(Type::PreEditAction, ListOf(Strategy)));
    WaitForWorker();
    const std::vector<Update> updates = TakeUpdates();
    ASSERT_THAT(updates, ElementsAre(Field(&Update::id, UINotifyEditActionStarted),
                                     Update{UINotifyEditActionFinished, ""}));
    EXPECT_EQ(CXMLUtilities::GetNodeValue(LoadXml(updates[0].text.c_str()),
                                          L"/MethodPage//GenericView/FdtCaptionControl/@label", true),
              GetLanguageText(L"DTMCOREIMPL_EDITACTION_RUN"));

    // A method that throws must still be followed by the end, or the view would stay on the page
    // of the action.
    EXPECT_CALL(operations, StartMethod(Action + 1, _)).WillOnce(Throw(std::runtime_error("no air")));
    EXPECT_TRUE(Request(Type::PostEditAction, IdText(Strategy)));
    WaitForWorker();
    EXPECT_THAT(TakeEndsAndStarts(), ElementsAre(UINotifyEditActionStarted, UINotifyEditActionFinished));
}

TEST_F(CoreEditSession, AnotherDeviceGetsNoActionAfterAnEdit)
{
    OpenOnline();
    AddEditActions();
    parent.Inject("WrongDevice");
    // The device turns out to be a wrong one when the action is due. Start and end are reported
    // all the same, the user gets a message, and the strict mock proves that no method was
    // started.
    EXPECT_TRUE(Request(Type::PostEditAction, IdText(Strategy)));
    WaitForWorker();
    EXPECT_THAT(TakeEndsAndStarts(), ElementsAre(UINotifyEditActionStarted, UINotifyEditActionFinished));
    EXPECT_THAT(frame.TakeCalls(),
                Contains(HasSubstr(Text(GetLanguageText(L"POSTEDIT_ACTION_DEVICE_DISCONNECT")))));
}

TEST_F(CoreEditSession, OnlyAPendingConsistencyUploadIsCancelled)
{
    const auto cancel = [&]
    { EXPECT_FALSE(Request(Type::CancelConsistencyUpload, L"CancelConsistencyUpload")); };
    Connect();
    const _bstr_t invokeId = frame.OpenControl(control, Bench::WriteFunctionCall(3));
    WhileWorkerWaits(
        [&]
        {
            EXPECT_TRUE(Request(Type::ConsistencyUpload));
            cancel();
        });
    TakeTraffic();
    EXPECT_THAT(TakeUpdates(), Contains(Update{UINotifyConsistencyFinished, "canceled"}));
    frame.CloseControl(invokeId);

    // Nothing is pending now, so this cancel must leave no trace that could end the upload queued
    // next.
    cancel();
    WhileWorkerWaits(
        [&]
        {
            EXPECT_TRUE(Request(Type::ConsistencyUpload));
            // Only the exact text cancels. With any other the request is taken, but the upload
            // runs to its end.
            EXPECT_TRUE(Request(Type::CancelConsistencyUpload, L"something else"));
        });
    EXPECT_THAT(TakeTraffic(), Contains("FmsRead 1010"));  // the identity once more
    EXPECT_TRUE(GetConsistency().IsConsistent());
}

TEST_F(CoreEditSession, AnOfflineApplyAuditsAndSavesWhatWasAccepted)
{
    Open();
    const std::string alertKey = GetValue(OfflineDataSet, AlertKey);
    // 0 lies below the range of 1 to 255 and is refused with a text. The old value has to survive
    // the apply and the reload.
    EXPECT_NE(Text(Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, UIModeOffline, AlertKey,
                         _bstr_t(L"0"))),
              "");
    Edit(UIModeOffline, Strategy, L"99");
    // With a mode that is neither online nor offline the apply touches nothing, and the edit stays
    // open.
    EXPECT_FALSE(Request(Type::Apply, {}, 4));
    EXPECT_TRUE(IsEdited(OfflineDataSet, Strategy));

    frame.TakeCalls();
    EXPECT_FALSE(Request(Type::Apply, {}, UIModeOffline));
    EXPECT_THAT(frame.TakeMethods(), IsSupersetOf({"OnAuditTrailEvent", "OnEndTransaction", "SaveRequest"}));
    EXPECT_EQ(core->GetDataSetState(), DataSetValidModified);

    // Nothing is edited any more, so there is a transaction but neither an audit event nor a
    // request to save.
    EXPECT_FALSE(Request(Type::Apply, {}, UIModeOffline));
    EXPECT_THAT(frame.TakeMethods(), ElementsAre("OnStartTransaction", "OnEndTransaction"));

    // A new DTM gets what the frame has stored, which shows that the value was saved and not just
    // kept in memory.
    frame.Open(MakeDTM());
    EXPECT_EQ(GetValue(OfflineDataSet, Strategy), "99");
    EXPECT_EQ(GetValue(OfflineDataSet, AlertKey), alertKey);
}

TEST_F(CoreEditSession, AValueThatOnlyARefusedLimitLetPassIsNotSaved)
{
    using Ids::DIAG;
    Open();
    // Begins with the highest point, so that each one has room below the point above it.
    for (ParameterID point = DIAG::FP16; point >= DIAG::FP2; --point)  // 160 down to 20
        Edit(UIModeOffline, point, CConversions::ulong_to_bstr((point - DIAG::FP1 + 1) * 10));
    Request(Type::Apply, {}, UIModeOffline);

    EXPECT_NE(Text(Fetch(frame.GetDtm(), &IParameterAccess::SetEngineeringValue, UIModeOffline, DIAG::FP4,
                         _bstr_t(L"55"))),
              "");
    // 45 is above the 40 of FP4 and passes only because of the refused 55; 35 in turn passes only
    // because of 45. None of them may be saved, so the apply returns all three to 40, 30 and 20.
    Edit(UIModeOffline, DIAG::FP3, L"45");
    Edit(UIModeOffline, DIAG::FP2, L"35");
    Request(Type::Apply, {}, UIModeOffline);
    EXPECT_EQ(std::stod(GetValue(OfflineDataSet, DIAG::FP4)), 40);
    EXPECT_EQ(std::stod(GetValue(OfflineDataSet, DIAG::FP3)), 30);
    EXPECT_EQ(std::stod(GetValue(OfflineDataSet, DIAG::FP2)), 20);
}

TEST_F(CoreEditSession, ACancelDropsTheEditsOfItsModeAndTheirAuditEvents)
{
    const std::string before = GetValue(OnlineDataSet, Strategy);
    Edit(UIModeOnline, Strategy, L"99");
    Edit(UIModeOffline, Strategy, L"98");
    EXPECT_FALSE(Request(Type::Cancel));
    EXPECT_EQ(GetValue(OnlineDataSet, Strategy), before);
    EXPECT_EQ(GetValue(OfflineDataSet, Strategy), "98");

    // Drops 98 together with its audit event. If the event stayed, the apply of 97 would report
    // both.
    EXPECT_FALSE(Request(Type::Cancel, {}, UIModeOffline));
    Edit(UIModeOffline, Strategy, L"97");
    Request(Type::Apply, {}, UIModeOffline);
    EXPECT_THAT(frame.GetCalls("OnAuditTrailEvent"),
                ElementsAre(Property(&Bench::Call::ToString, HasSubstr("97"))));
}

TEST_F(CoreEditSession, ApplyDataCommitsAnAcceptedValueOffline)
{
    const _bstr_t id = L"parameterId='" + IdText(AlertKey) + L"'";
    // The rows build on each other. The first commits 7, the second takes only the first of its
    // two elements and commits 8, and all the others must leave that 8 alone.
    const std::pair<_bstr_t, const char*> cases[] = {
        {L"<ApplyData " + id + L" newValue='7'/>",                                             "7"},
        {L"<a><ApplyData " + id + L" newValue='8'/><ApplyData " + id + L" newValue='9'/></a>", "8"},
        {L"<ApplyData " + id + L" newValue='0'/>",                                             "8"},
        {L"<ApplyData " + id + L"/>",                                                          "8"},
        {L"<ApplyData parameterId='key' newValue='9'/>",                                       "8"},
        {L"<Other/>",                                                                          "8"},
        {L"no document",                                                                       "8"},
    };
    const std::string online = GetValue(OnlineDataSet, AlertKey);
    for (const auto& [document, committed] : cases)
    {
        SCOPED_TRACE(Text(document));
        EXPECT_FALSE(Request(Type::ApplyData, document, UIModeOnline));
        // The cancel would undo a value that was only edited, so what remains after it has been
        // committed. The request came in online mode, yet only the offline data set changes.
        Request(Type::Cancel, {}, UIModeOffline);
        EXPECT_EQ(GetValue(OfflineDataSet, AlertKey), committed);
        EXPECT_EQ(GetValue(OnlineDataSet, AlertKey), online);
    }
}

TEST_F(CoreEditSession, AnIdThatIsNoNumberFailsAndAReleasedDTMSaysNo)
{
    const IParameterAccessPtr access = frame.GetDtm();
    for (const Type type : {Type::ReadItem, Type::WriteItem, Type::PostEditAction})
    {
        // Starts as true, so that the check below proves that the failing call has set it to
        // false.
        VARIANT_BOOL answer = VARIANT_TRUE;
        EXPECT_EQ(access->ManageEditSession(UIModeOnline, static_cast<long>(type), _bstr_t(L"12ab"), &answer),
                  E_FAIL);
        EXPECT_EQ(answer, VARIANT_FALSE);
    }
    EXPECT_TRUE(Request(Type::Probe));
    EXPECT_FALSE(Request(Type::None));

    // The interface pointer held above keeps the object callable after the frame has let go.
    // Probe, answered with true before, must now be answered with false and not fail.
    frame.Release();
    EXPECT_FALSE(Ask(access, &IParameterAccess::ManageEditSession, UIModeOnline,
                     static_cast<long>(Type::Probe), _bstr_t()));
}
}  // namespace
