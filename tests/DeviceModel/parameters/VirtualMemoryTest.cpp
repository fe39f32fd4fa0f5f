/*
 * Tests the store that keeps the values of its parameters in one block of bytes. Edits go to a
 * working copy, seen as the current image, and reach the main image by a commit; values from the
 * device go to the main image. Changes run updaters, mark related parameters as outdated and
 * notify the subscribers. Two tests let threads compete with the start of a working copy, so they
 * depend on the locking of the store.
 */
#include "DeviceModel/parameters/VirtualMemory.h"

#include <array>
#include <atomic>
#include <bit>
#include <thread>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/Updater.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/UINotificationId.h"
#include "tests/DeviceModel/parameters/StoreTest.h"
#include "tests/support/RecordingServices.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
// Counts its runs and answers with a result.
class CCountingUpdater : public CUpdaterBase
{
public:
    CCountingUpdater(int& runs, long result) : CUpdaterBase(nullptr, nullptr), m_runs(runs), m_result(result)
    {
    }

private:
    long Update() override
    {
        m_runs++;
        return m_result;
    }

    // The counter belongs to the test, because the updater itself is handed over to a parameter.
    int& m_runs;
    const long m_result;
};
}  // namespace

class VirtualMemory : public CStoreTest
{
};

TEST_F(VirtualMemory, PutsValuesOneAfterTheOther)
{
    Create(7, {.type = EUInt16, .defaultValue = 0x1234});
    Create(3, {.type = EFloat, .defaultValue = 1.5});
    m_store.BeginWorkingCopy();
    // Created while a working copy is open, the parameter must appear in that copy as well.
    Create(5, {.type = EEnum8, .defaultValue = 2, .startsWithDefault = true});
    // The bytes follow the order of creation, with the low byte first: 0x1234 is 34 12, the float
    // 1.5 is 00 00 C0 3F and the enumeration is 02.
    EXPECT_EQ(GetImage(CurrentImage), "34120000C03F02");
    EXPECT_THAT(m_store.GetParameterIds(), ElementsAre(7, 3, 5));
    // This list is sorted by id, unlike the one above.
    EXPECT_THAT(m_store.GetReadableParameterIds(), ElementsAre(3, 5, 7));
}

TEST_F(VirtualMemory, ReportsUnknownAndDuplicateIds)
{
    GetLanguageSupport().SetText(L"PARAMETER_ID_NOT_FOUND", L"no %u");
    GetLanguageSupport().SetText(L"PARAMETER_ID_DUPLICATE", L"again %u");
    CRecordingServices services;
    CVirtualMemory store(nullptr, &services, L"Test", false);
    CParameterFactory factory(&store, &services);

    CPrimitiveParameter* const first = factory.CreateParameter(1, {.name = L"A", .type = EUInt8});
    CPrimitiveParameter* const second =
        factory.CreateParameter(1, {.name = L"B", .type = EFFVisible, .length = 2});
    // A duplicate id is reported but accepted: lookups find the newer parameter, while the older
    // object lives on and both stay in the list of ids.
    EXPECT_EQ(store.GetParameter(1), second);
    EXPECT_EQ(Text(first->GetName()), "A") << "others may still refer to it";
    EXPECT_THAT(store.GetParameterIds(), ElementsAre(1, 1));

    EXPECT_EQ(store.GetParameter(2), nullptr);
    EXPECT_EQ(store.GetParameterUnchecked(2), nullptr);
    EXPECT_THROW(store.GetPrimitiveParameter(2), std::runtime_error);
    EXPECT_THROW(store.GetNumericParameter(1), std::runtime_error) << "it is a text";
    // The three lookups of id 2 lead to only two reports, as one of them is silent.
    EXPECT_THAT(services.TakeErrors(),
                ElementsAre("Access violation!|again 1", "Access violation!|no 2", "Access violation!|no 2"));
    EXPECT_EQ(services.GetNameLookup()->GetIDForName(L"A"), 1u);
    EXPECT_FALSE(services.GetNameLookup()->HasName(L"B")) << "FF texts have no entry";
    // The texts are set through a free function and not in the fixture, so they could otherwise
    // reach later tests.
    GetLanguageSupport().Clear();
}

TEST_F(VirtualMemory, CommitsAndRevertsEdits)
{
    CPrimitiveParameter& a = Create(1, {.type = EUInt8, .defaultValue = 1});
    CPrimitiveParameter& b = Create(2, {.type = EUInt8, .defaultValue = 2});
    int runs = 0;
    b.AddUpdater(std::make_unique<CCountingUpdater>(runs, 0));
    EXPECT_FALSE(m_store.CommitWorkingCopy()) << "there is none";

    m_store.BeginWorkingCopy();
    a.GetValueWrapper()->SetUInt8(10);
    b.GetValueWrapper()->SetUInt8(20);
    EXPECT_EQ(GetImage(MainImage), "0102");
    EXPECT_EQ(GetImage(CurrentImage), "0A14");
    EXPECT_EQ(a.GetRawValue()[0], 1) << "the device side sees committed values";
    EXPECT_THAT(m_store.GetModifiedParameterIds(), ElementsAre(1, 2));

    // Commits this one value. The edit of b stays open, and the store does not yet count as
    // modified.
    a.GetValueWrapper()->CommitValue();
    EXPECT_EQ(GetImage(MainImage), "0A02");
    EXPECT_FALSE(m_store.WasModified());

    // The edit of b has already run its updater, so counting starts again for the revert.
    runs = 0;
    EXPECT_TRUE(m_store.RevertWorkingCopy());
    EXPECT_EQ(GetImage(CurrentImage), "0A02");
    EXPECT_EQ(runs, 1) << "what depends on the value follows it back";
    // Nothing is left to take back, which is not the same as a closed working copy: the next edit
    // and its commit work without a new BeginWorkingCopy.
    EXPECT_FALSE(m_store.RevertWorkingCopy());

    a.GetValueWrapper()->SetUInt8(11);
    EXPECT_TRUE(m_store.CommitWorkingCopy());
    EXPECT_EQ(GetImage(MainImage), "0B02");
    EXPECT_TRUE(m_store.WasModified());
    EXPECT_FALSE(m_store.CommitWorkingCopy());
}

TEST_F(VirtualMemory, ShowsItsValuesWhileEditsBegin)
{
    for (int round = 0; round < 50; round++)
    {
        CVirtualMemory store(nullptr, nullptr, L"Test", false);
        CFFParameterFactory factory(&store, nullptr);
        // The large text makes copying the image slow and puts the value behind it at the far end,
        // so that the reader is likely to meet a copy that is still being made.
        factory.CreateParameter(1, {.type = EFFVisible, .length = 50000});
        const CValueWrapper& value =
            *factory.CreateParameter(2, {.type = EUInt8, .defaultValue = 7})->GetValueWrapper();

        std::atomic<int> reads = 0;
        std::atomic<bool> isDone = false;
        // Needs no atomic, since the test reads it only after the join.
        bool isWhole = true;
        std::thread reader(
            [&]
            {
                for (; !isDone; reads++) isWhole &= value.GetUInt8() == 7;
            });
        while (reads == 0) std::this_thread::yield();
        store.BeginWorkingCopy();
        isDone = true;
        reader.join();
        ASSERT_TRUE(isWhole);
    }
}

TEST_F(VirtualMemory, TakesNoValueFromTheDeviceForAnEdit)
{
    Create(1, {.type = EUInt32});
    // The sink would otherwise record a notification for the many writes below.
    m_store.SetNotificationSink(nullptr);
    m_store.BeginWorkingCopy();

    std::atomic<int> drops = 0;
    std::atomic<bool> isDone = false;
    std::thread user(
        [&]
        {
            for (; !isDone; drops++) m_store.BeginWorkingCopy();
        });
    int edits = 0;
    // The loop ends by the number of copies begun by the other thread, not by the number of
    // writes, so both are sure to overlap. The value is a new one in each round, so a write that
    // reached only one of the two images would show up as an edit.
    for (DWORD value = 0; drops < 10000; value++)
    {
        m_store.WriteValue(1, std::bit_cast<std::array<BYTE, 4>>(value));
        edits += m_store.IsWorkingCopyModified();
    }
    isDone = true;
    user.join();
    EXPECT_EQ(edits, 0) << "applied, they would write old values to the device";
}

TEST_F(VirtualMemory, LivesWithTheShorterImageOfAnOlderDataSet)
{
    Create(1, {.type = EUInt8, .defaultValue = 1});
    CPrimitiveParameter& added = Create(2, {.type = EUInt16, .defaultValue = 2});
    // This image holds only the first parameter; the two bytes of the second are absent.
    CBinaryBuffer old;
    old.AppendUInt8(5);
    m_store.CopyImageFrom(old);
    EXPECT_EQ(GetImage(MainImage), "05");
    // The comparison has to notice that the value lies past the end and answer false instead of
    // reading there.
    EXPECT_FALSE(added.GetValueWrapper()->IsEqualIn(old));

    m_store.CopyImageFrom(old);
    // Beginning an edit extends both images with zeros. The added parameter then reads 0 and not
    // its default of 2.
    m_store.BeginWorkingCopy();
    EXPECT_EQ(Text(added.GetEngineeringValue()), "0");
    EXPECT_EQ(GetImage(MainImage), "050000");
    EXPECT_EQ(GetImage(CurrentImage), "050000");
}

TEST_F(VirtualMemory, TakesValuesFromTheDevice)
{
    CPrimitiveParameter& value = Create(1, {.type = EUInt16});
    CPrimitiveParameter& related = Create(2, {.type = EUInt8});
    int runs = 0;
    value.AddUpdater(std::make_unique<CCountingUpdater>(runs, 3));
    value.AddRelatedParameter(&related);
    value.SetValueValid(false);

    // A UInt16 takes two bytes. The surplus FF is dropped and must not reach the neighbour, whose
    // byte stays 00.
    m_store.WriteValue(1, std::vector<BYTE>{0x34, 0x12, 0xFF});
    EXPECT_EQ(GetImage(MainImage), "341200");
    EXPECT_TRUE(value.IsValueValid());
    EXPECT_EQ(value.GetValueState(), ValueReceived);
    EXPECT_THAT(m_sink.Take(), ElementsAre("UI 120 1", "UI 100 1", "UI 100 2"));

    m_store.WriteValue(1, std::vector<BYTE>{0x34, 0x12});
    // The user interface still learns that a value has arrived, but the updater and the related
    // parameter are left alone.
    EXPECT_THAT(m_sink.Take(), ElementsAre("UI 100 1")) << "nothing has changed";
    EXPECT_EQ(runs, 1);

    // Too few bytes are refused before anything is stored or announced.
    EXPECT_THROW(m_store.WriteValue(1, std::vector<BYTE>{0x56}), std::runtime_error);
    EXPECT_EQ(GetImage(MainImage), "341200");
    EXPECT_THAT(m_sink.Take(), IsEmpty());
}

TEST_F(VirtualMemory, RunsRelationsOfAnEditedValue)
{
    CPrimitiveParameter& value = Create(1, {.type = EUInt8});
    CPrimitiveParameter& related = Create(2, {.type = EUInt8});
    CPrimitiveParameter& constant = Create(3, {.type = EUInt8, .dynamic = false});
    CPrimitiveParameter& choice = Create(4, {.type = EEnum8, .userWord = 1000});
    int runs = 0;
    value.AddUpdater(std::make_unique<CCountingUpdater>(runs, 0));
    value.AddUpdater(std::make_unique<CCountingUpdater>(runs, 6));
    related.AddUpdater(std::make_unique<CCountingUpdater>(runs, 0));
    choice.AddUpdater(std::make_unique<CDummyUpdater>(nullptr, nullptr));
    // Parameter 4 comes first although it was created last, and parameter 3 is absent because it
    // has no updater.
    EXPECT_THAT(m_store.GetParameterIdsWithUpdaters(), ElementsAre(4, 1, 2));

    value.AddRelatedParameter(&related);
    value.AddRelatedParameter(&constant);
    value.GetValueWrapper()->SetUInt8(5);
    // Two updaters of the value itself and one of the related parameter make three runs.
    EXPECT_EQ(runs, 3);
    EXPECT_FALSE(related.IsValueValid());
    // The relation does not outdate a parameter that is created as not dynamic.
    EXPECT_TRUE(constant.IsValueValid());
    EXPECT_THAT(m_sink.Take(), ElementsAre("UI 130 1"));

    value.GetValueWrapper()->SetUInt8(5);
    EXPECT_EQ(runs, 3) << "the value is the same";

    // An enumeration judges by its own value and tells the user interfaces at once.
    choice.AddRelatedParameter(&constant);
    choice.AddRelatedParameter(&related);
    m_store.BeginWorkingCopy();
    related.SetValueValid(true);
    choice.GetValueWrapper()->SetUInt8(1);
    EXPECT_FALSE(related.IsValueValid());
    // Zero is the committed value, so going back to it makes the related parameter valid again.
    choice.GetValueWrapper()->SetUInt8(0);
    EXPECT_TRUE(related.IsValueValid());
    // Both changes announce the related parameter 2; the constant one is not announced.
    EXPECT_THAT(m_sink.Take(), ElementsAre("UI 100 2", "UI 100 2"));

    m_store.EvaluateAllRelations();
    EXPECT_THAT(m_sink.Take(), ElementsAre("UI 130 1"));
}

TEST_F(VirtualMemory, AUnitThatIsChosenAndChosenBackLeavesAValueAsItWas)
{
    CPrimitiveParameter& unit = Create(1, {.type = EEnum8});
    CPrimitiveParameter& value = Create(2, {.type = EUInt8});
    unit.AddRelatedParameter(&value);
    m_store.BeginWorkingCopy();
    // The state before the first choice has to be remembered. Simply marking the value valid on
    // the way back would turn an outdated or unread value into a current one.
    const struct
    {
        const char* name;
        bool isValid;
        bool isUnread;
    } cases[] = {
        {"current",  true,  false},
        {"outdated", false, false},
        {"unread",   false, true },
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.name);
        value.SetValueValid(c.isValid);
        value.SetUnread(c.isUnread);
        unit.GetValueWrapper()->SetUInt8(1);
        EXPECT_FALSE(value.IsValueValid());
        unit.GetValueWrapper()->SetUInt8(0);
        EXPECT_EQ(value.IsValueValid(), c.isValid);
        EXPECT_EQ(value.IsUnread(), c.isUnread);
    }
}

TEST_F(VirtualMemory, NotifiesItsSubscribers)
{
    class CFilter : public INotificationFilter
    {
        bool Accept(ParameterID id, const _bstr_t& subscriber) override
        {
            // Parameter 1 passes for both subscribers, other ids only for "UI".
            return id == 1 || Text(subscriber) == "UI";
        }
    } filter;
    m_store.AddSubscriber(L"Second");
    m_store.SetNotificationFilter(&filter);
    m_store.Notify(UINotifyAttributesChanged, 1);
    // The text is a number, so it is filtered as an id: it is not 1 and reaches "UI" alone. The
    // text 12a below is no number and goes to both subscribers without the filter.
    m_store.NotifyByText(UINotifyAttributesChanged, L"4294967295");
    m_store.NotifyByText(UINotifyValueChanged, L"12a");
    EXPECT_THAT(m_sink.Take(),
                ElementsAre("UI 110 1", "Second 110 1", "UI 110 4294967295", "UI 100 12a", "Second 100 12a"));
}

TEST_F(VirtualMemory, FindsValuesThatDifferFromAnotherStore)
{
    Create(1, {.type = EUInt8, .defaultValue = 1});
    Create(2, {.type = EFFTimeValue});
    CVirtualMemory other(nullptr, nullptr, L"Other", false);
    CParameterFactory factory(&other, nullptr);
    factory.CreateParameter(1, {.type = EUInt8, .defaultValue = 1});
    CPrimitiveParameter& time = *factory.CreateParameter(2, {.type = EFFTimeValue});
    // Parameter 1 has the same value in both stores, so only parameter 2 may be listed.
    time.GetValueWrapper()->SetInt64(0x0102030405060708);
    EXPECT_EQ(Text(time.GetValueWrapper()->ToString()), "+72623859790382856");
    EXPECT_THAT(m_store.GetDifferingParameterIds(other), ElementsAre(2));

    EXPECT_THAT(time.GetRawValue(), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8)) << "the device's order";
    // Raw bytes are accepted in the same order in which GetRawValue returns them, high byte first,
    // so the value can be carried over unchanged.
    m_store.GetPrimitiveParameter(2)->GetValueWrapper()->SetRawBytes(time.GetRawValue());
    EXPECT_THAT(m_store.GetDifferingParameterIds(other), IsEmpty());
}
