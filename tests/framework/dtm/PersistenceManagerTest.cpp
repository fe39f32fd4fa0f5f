/*
 * Checks how a persistence manager gathers the device type, some state values and the registered
 * objects into one stored image, writes it to a frame's stream and reads it back. CDtm surrounds
 * the manager with a fake frame and two text objects. Publish builds the image from the current
 * values, WriteToStream copies it out and ReadFromStream replaces it. The frame's lock runs
 * alongside: nested locks are counted, and a dirty data set holds the lock until a save. Many
 * tests enter the manager again from inside a frame call, an object's write or a second thread,
 * where waiting could block both sides for good.
 */
#include "framework/dtm/PersistenceManager.h"

#include <gmock/gmock.h>

#include <atomic>

#include "framework/dtm/FrameNotification.h"
#include "framework/dtm/InternalPersistenceAdapter.h"
#include "framework/dtm/StringObject.h"
#include "platform/com/Object.h"
#include "tests/framework/dtm/FramedDTM.h"
#include "tests/framework/dtm/OtherApartment.h"
#include "tests/support/Failure.h"
#include "tests/support/FakeContainer.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/RecordingSink.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The manager only hands it on, and this program holds no other class of the name.
class CDeviceType
{
public:
    _bstr_t xml;
};

namespace
{
constexpr WORD NoError = 0;

// ---- The stored form, written without the product's code ----

std::string Number(DWORD number)
{
    // Lowest octet first, whatever the machine's own order: 4 becomes 04 00 00 00.
    return {char(number), char(number >> 8), char(number >> 16), char(number >> 24)};
}

std::string Record(const std::string& text)
{
    // The length counts octets, not characters, and no terminator follows. "key" gives 06 00 00 00
    // and then six octets, ten in all. The zero after each character makes UTF-16 of plain ASCII
    // only.
    std::string record = Number(2 * text.size());
    for (char character : text) record += {character, 0};
    return record;
}

std::string Header(DWORD version, DWORD objectCount)
{
    // 84 octets: 4 for the length, 72 for the 36 characters of the identifier and 4 for each
    // number.
    return Record("786733B6-1A38-4008-8279-35199C31106C") + Number(version) + Number(objectCount);
}

const std::string Valve = Record("<Valve/>");
// One item: its key, its type in two octets and its value in four. The braces build a string of
// the two characters VT_I4 and 0, not a run of zeros.
const std::string Repository = Number(1) + Record("key") + std::string{VT_I4, 0} + Number(7);

std::string Image(const std::string& tag, const std::string& model)
{
    // The three zeros are the data set state, the flag for a change in the device and the count of
    // repository items. Image("tag", "model") has 84 + 20 + 12 + 10 + 14 = 140 octets.
    return Header(4, 2) + Valve + Number(0) + Number(0) + Number(0) + Record(tag) + Record(model);
}

// A frame's stream. It takes and gives only so many octets in all.
class CStream final : public CComObject<IStream>
{
public:
    explicit CStream(const std::string& octets = {}) : octets(octets) {}

    // Gives fewer octets than asked for at the end or when the allowance is used up, and still
    // returns S_OK. A reader notices the shortage only by the count.
    STDMETHODIMP Read(void* buffer, ULONG count, ULONG* read) override
    {
        *read = octets.copy(static_cast<char*>(buffer),
                            Allow(std::min<size_t>(count, octets.size() - position)), position);
        position += *read;
        return S_OK;
    }
    STDMETHODIMP Write(const void* buffer, ULONG count, ULONG* written) override
    {
        // Runs before the octets are taken, so a test can change the data set in the middle of a
        // save.
        if (onWrite) onWrite();
        *written = Allow(count);
        // Overwrites from the position on and lengthens the text only where it runs past the end.
        octets.replace(position, *written, static_cast<const char*>(buffer), *written);
        position += *written;
        return S_OK;
    }
    STDMETHODIMP Seek(LARGE_INTEGER move, DWORD origin, ULARGE_INTEGER* result) override
    {
        // Indexed by the origin: 0 is the start, 1 the current position, 2 the end.
        const size_t origins[] = {0, position, octets.size()};
        result->QuadPart = position = origins[origin] + move.QuadPart;
        return S_OK;
    }
    STDMETHODIMP SetSize(ULARGE_INTEGER) override { return E_NOTIMPL; }
    STDMETHODIMP CopyTo(IStream*, ULARGE_INTEGER, ULARGE_INTEGER*, ULARGE_INTEGER*) override
    {
        return E_NOTIMPL;
    }
    STDMETHODIMP Commit(DWORD) override { return E_NOTIMPL; }
    STDMETHODIMP Revert() override { return E_NOTIMPL; }
    STDMETHODIMP LockRegion(ULARGE_INTEGER, ULARGE_INTEGER, DWORD) override { return E_NOTIMPL; }
    STDMETHODIMP UnlockRegion(ULARGE_INTEGER, ULARGE_INTEGER, DWORD) override { return E_NOTIMPL; }
    STDMETHODIMP Stat(STATSTG*, DWORD) override { return E_NOTIMPL; }
    STDMETHODIMP Clone(IStream**) override { return E_NOTIMPL; }

    std::string octets;
    size_t position = 0;
    // One budget for reading and writing together. Each octet that is moved uses it up for good,
    // and seeking back returns nothing.
    size_t allowance = SIZE_MAX;
    std::function<void()> onWrite;

private:
    size_t Allow(size_t count)
    {
        count = std::min(count, allowance);
        allowance -= count;
        return count;
    }
};

// A stored object that does something after it has taken its text.
class CModel : public CStringObject
{
public:
    _bstr_t WriteToXML() override
    {
        const _bstr_t text = GetValue();
        // The text is taken first, so a value set by the action misses this write and must wait
        // for the next. The action is removed before it runs, or a write that it starts itself
        // would call it again.
        if (const auto action = std::exchange(onNextWrite, nullptr)) action();
        return text;
    }

    std::function<void()> onNextWrite;
};

// A manager with all that stands around it in a DTM, and a frame that saves only when the test does.
class CDtm : public CFramedDTM, CFakeContainer, IDTMBaseCallback
{
public:
    CDtm()
    {
        tag.SetValue(L"tag");
        model.SetValue(L"model");
        // Done in the body because the notification is declared last and exists only once all
        // members are built.
        manager.Initialize(*this, m_notification, *this, *this, own);
    }
    // Runs while the manager, the notification and the frame are still whole, so the unlock can
    // reach the frame. A reaction left on "UnlockDataSet" would run here too, after the locals of
    // the test are gone.
    ~CDtm() override { manager.GiveBackLock(); }

    void InitNew()
    {
        Callback_Initialize(own.deviceType);
        own.deviceType.xml = L"<Valve/>";
        // The second argument has the image written even if nothing has changed. The first leaves
        // out the save request to the frame.
        manager.Publish(false, true);
    }

    std::string Save(bool clearDirty = true)
    {
        CStream stream;
        manager.WriteToStream(&stream, clearDirty);
        return stream.octets;
    }

    WORD Load(CStream&& stream)
    {
        // Reading starts at the stream's position, which is 0 for a stream just made. A failure
        // comes back as its code so that a test can compare it directly.
        const CBaseException failure = GetFailure([&] { manager.ReadFromStream(&stream); });
        return failure.HasError() ? failure.GetErrorCode() : NoError;
    }

    struct COwnData : IInternalPersistenceAdapter
    {
        bool IsDirty() const override { return isDirty; }
        void SetDirty() override { isDirty = true; }
        void ClearDirty() override { isDirty = false; }
        _bstr_t GetDeviceTypeXml() const override { return deviceType.xml; }
        long GetDataSetState() const override { return state; }
        bool IsModifiedInDevice() const override { return isModified; }
        void SetModifiedInDevice(bool modified) override { isModified = modified; }
        void SetDataSetState(long value) override { state = value; }
        void SetDeviceType(CDeviceType& source) override { deviceType = source; }
        bool IsDeviceTypeEmpty() const override { return !deviceType.xml.length(); }
        std::shared_ptr<CDeviceType> ReadDeviceType(const _bstr_t& xml) const override
        {
            // Takes any text as a device type. Whether the DTM supports it is decided later, in
            // Callback_IsDeviceTypeSupported.
            return std::make_shared<CDeviceType>(CDeviceType{xml});
        }

        CDeviceType deviceType;
        long state = 0;
        bool isModified = false;
        // True from the start, like a new text object, so a DTM that was never published counts as
        // changed.
        bool isDirty = true;
    } own;
    CStringObject tag;
    CModel model;
    CPersistenceManager manager;
    std::vector<long> events;
    bool failsInEvents = false;

private:
    bool Ask(HRESULT (STDMETHODCALLTYPE IFdtContainer::*method)(BSTR, VARIANT_BOOL*)) const
    {
        // Starts as a refusal, so a call that fails without giving an answer counts as "no".
        VARIANT_BOOL answer = VARIANT_FALSE;
        ((*CFramedDTM::GetContainer()).*method)(GetSystemTag(), &answer);
        return answer == VARIANT_TRUE;
    }
    bool LockDataSet() override { return Ask(&IFdtContainer::LockDataSet); }
    bool UnlockDataSet() override { return Ask(&IFdtContainer::UnlockDataSet); }

    bool Callback_IsDeviceTypeSupported(CDeviceType& type) override { return Text(type.xml) == "<Valve/>"; }
    void Callback_Initialize(CDeviceType&) override
    {
        // The order of registration is the order in the stored form: tag, then model. An empty tag
        // may be stored, while an empty model makes the publish fail.
        manager.RegisterPersistenceObject(tag);
        manager.RegisterPersistenceObject(model, EmptyText::IsFailure);
    }
    void Callback_OnPersistenceEvent(LibraryNotification event) override
    {
        // Recorded before the throw, so a test can see the event even when the hook fails.
        events.push_back(event);
        if (failsInEvents) throw std::runtime_error("the hook fails");
    }

    CRecordingSink m_controls;
    CFrameNotification m_notification{*this, *this, manager, m_controls, nullptr};
};

// A new DTM that has been saved and has just got the lock.
class PersistenceManager : public testing::Test
{
protected:
    // Leaves each test with a saved image of "tag" and "model", exactly one lock and empty
    // records. The checks on the way also show that the first save reports OnParameterChanged and
    // that InitNew asks for no save.
    void SetUp() override
    {
        dtm.InitNew();
        ASSERT_EQ(dtm.Save(), Image("tag", "model"));
        ASSERT_TRUE(manager.LockDataSet());
        ASSERT_THAT(frame.TakeMethods(), ElementsAre("OnParameterChanged", "LockDataSet"));
        dtm.events.clear();
        log.Take();
    }

    void Publish(const wchar_t* tag)
    {
        dtm.tag.SetValue(tag);
        manager.Publish(true, false);
    }

    // The frame gets an event from another thread of the DTM, as it may whenever it shows a dialog.
    void ServeAnotherThread(const std::function<void()>& reaction)
    {
        frame.On("OnFunctionChanged", reaction);
        // Join must serve messages while it waits. The other thread ends only after its call to
        // the frame has been answered, and the reaction runs inside that wait.
        COtherApartment([&] { dtm.GetDtmEvents()->OnFunctionChanged(dtm.GetSystemTag()); }).Join();
    }

    CProcessLog& log = CProcessLog::Get();
    CDtm dtm;
    CStrictFrame& frame = dtm.frame;
    CPersistenceManager& manager = dtm.manager;
};

// ---- The lock ----

TEST_F(PersistenceManager, ShowsTheFrameOnlyTheFirstLockAndTheLastUnlock)
{
    // SetUp took the first lock, so this is the second. The count goes 2, 1, 0, and the frame
    // hears only of the last step. One unlock more than there were locks changes nothing.
    EXPECT_TRUE(manager.LockDataSet());
    manager.UnlockDataSet();
    EXPECT_TRUE(manager.HasLock());
    EXPECT_THAT(frame.TakeMethods(), IsEmpty());

    manager.UnlockDataSet();
    manager.UnlockDataSet();
    EXPECT_FALSE(manager.HasLock());
    EXPECT_THAT(frame.TakeMethods(), ElementsAre("UnlockDataSet"));
}

TEST_F(PersistenceManager, HasNoLockAfterARefusal)
{
    // The manager gives up its lock even if the frame refuses to take it back, and tells the user
    // through an error message.
    frame.Refuse("UnlockDataSet");
    manager.UnlockDataSet();
    EXPECT_FALSE(manager.HasLock());
    EXPECT_THAT(frame.TakeCalls(),
                ElementsAre("UnlockDataSet", HasSubstr("OnErrorMessage(DataSet cannot be unlocked.")));

    frame.Refuse("LockDataSet");
    EXPECT_FALSE(manager.LockDataSet());
    EXPECT_FALSE(manager.HasLock());
}

TEST_F(PersistenceManager, KeepsTheLockOfADirtyDataSetUntilTheNextSave)
{
    // The unlock of a dirty data set asks for a save and keeps the frame's lock waiting. The next
    // lock takes it over without a call to the frame, and a save ends the wait only when nobody
    // uses the lock. Save(false) stores the image but leaves it dirty, so the second unlock asks
    // again.
    manager.SetDirty();
    manager.UnlockDataSet();
    EXPECT_TRUE(manager.LockDataSet()) << "takes the waiting lock over";
    dtm.Save(false);
    EXPECT_THAT(frame.TakeMethods(), ElementsAre("SaveRequest"));

    manager.UnlockDataSet();
    dtm.Save(false);
    EXPECT_TRUE(manager.IsDirty());
    EXPECT_THAT(frame.TakeMethods(), ElementsAre("SaveRequest", "UnlockDataSet"));
}

TEST_F(PersistenceManager, LetsTheFrameSaveInsideTheRequestOfAnotherThread)
{
    std::string saved;
    Publish(L"new");
    frame.TakeMethods();
    // The frame may save before SaveRequest returns. The unlock then happens inside that save, and
    // the thread that asked must not unlock a second time when it goes on.
    frame.On("SaveRequest", [&] { saved = dtm.Save(); });
    COtherApartment([&] { manager.UnlockDataSet(); }).Join();

    EXPECT_EQ(saved, Image("new", "model"));
    EXPECT_THAT(frame.TakeMethods(), ElementsAre("SaveRequest", "OnParameterChanged", "UnlockDataSet"));
}

TEST_F(PersistenceManager, LetsTheFrameSaveForAnotherThreadInsideEachOfItsCalls)
{
    // One round that makes the manager call the frame in four ways: a message during a publish,
    // the save request of a dirty unlock, the unlock itself and a new lock. A save must get
    // through inside each of them, so the manager may hold nothing during these calls that a save
    // needs.
    const auto converse = [&]
    {
        dtm.model.onNextWrite = [&]
        { dtm.GetDtmEvents()->OnErrorMessage(dtm.GetSystemTag(), _bstr_t(L"Oh")); };
        manager.Publish(false, true);
        manager.UnlockDataSet();
        EXPECT_TRUE(manager.LockDataSet());
    };
    const std::string methods[] = {"OnErrorMessage", "SaveRequest", "UnlockDataSet", "LockDataSet"};
    std::vector<std::string> savedInside;
    for (const std::string& method : methods)
        frame.On(method,
                 [&]
                 {
                     savedInside.push_back(method);
                     ServeAnotherThread([&] { EXPECT_EQ(dtm.Save(), Image("tag", "model")); });
                 });

    converse();
    EXPECT_THAT(std::exchange(savedInside, {}), testing::ElementsAreArray(methods));
    COtherApartment(converse).Join();
    EXPECT_THAT(savedInside, testing::ElementsAreArray(methods));
    // Removes the reaction before the locals it refers to are gone, because the DTM's destructor
    // unlocks once more.
    frame.Accept("UnlockDataSet");
}

TEST_F(PersistenceManager, AsksTheFrameForOneThreadAtATime)
{
    const auto useLock = [&]
    {
        for (int i = 0; i < 30; ++i)
        {
            // A refusal is allowed here, but then there is nothing to give back. An unlock without
            // a lock of its own could take away that of another thread.
            if (!manager.LockDataSet()) continue;
            EXPECT_TRUE(manager.HasLock());
            manager.UnlockDataSet();
        }
    };
    // Gives back the lock from SetUp. Otherwise the count would never reach zero, and the three
    // threads would not reach the frame at all.
    manager.UnlockDataSet();
    {
        const COtherApartment first(useLock);
        const COtherApartment second(useLock);
        useLock();
    }
    EXPECT_FALSE(manager.HasLock() || frame.IsLocked());
    EXPECT_THAT(frame.GetCalls("LockDataSet"), testing::Not(IsEmpty()));
    EXPECT_THAT(frame.TakeBreaches(), IsEmpty());
}

TEST_F(PersistenceManager, RefusesALockThatWouldWaitForTheCallThatItCameFrom)
{
    manager.UnlockDataSet();
    // The inner lock comes in while the frame is still answering the outer one. Waiting would
    // never end, since the outer call returns only after this reaction. So the inner lock is
    // refused at once and the outer one still succeeds.
    frame.On("LockDataSet", [&] { ServeAnotherThread([&] { EXPECT_FALSE(manager.LockDataSet()); }); });
    EXPECT_TRUE(manager.LockDataSet());
    EXPECT_THAT(frame.TakeMethods(), ElementsAre("UnlockDataSet", "LockDataSet", "OnFunctionChanged"));
}

TEST_F(PersistenceManager, LetsTheFrameLockAgainFromInsideTheUnlock)
{
    // The new lock comes before the frame has returned from the unlock. The end of the outer call
    // must not wipe it out, or the manager and the frame would disagree about who holds the lock.
    frame.On("UnlockDataSet", [&] { EXPECT_TRUE(manager.LockDataSet()); });
    COtherApartment([&] { manager.UnlockDataSet(); }).Join();
    EXPECT_TRUE(manager.HasLock() && frame.IsLocked());
    // Otherwise the unlock in the DTM's destructor would lock the data set again.
    frame.Accept("UnlockDataSet");
}

TEST_F(PersistenceManager, GivesAllLocksBackAtOnceAtTheEnd)
{
    // Two locks and a dirty data set still end in a single unlock without a save request. The
    // second call finds nothing to give back.
    manager.LockDataSet();
    manager.SetDirty();
    manager.GiveBackLock();
    manager.GiveBackLock();
    EXPECT_THAT(frame.TakeMethods(), ElementsAre("UnlockDataSet"));
}

// ---- Publishing ----

TEST_F(PersistenceManager, WritesTheStoredForm)
{
    dtm.own.state = 3;
    dtm.own.isModified = true;
    manager.GetRepository().SetItem(L"key", 7L);
    Publish(L"");

    // 150 octets: 84 + 20 for header and type, 4 + 4 for the two values, 20 for the repository, 4
    // for the empty tag and 14 for the model.
    const std::string expected =
        Header(4, 2) + Valve + Number(3) + Number(1) + Repository + Record("") + Record("model");
    EXPECT_EQ(manager.GetImageSize(), expected.size());
    EXPECT_EQ(dtm.Save(), expected);
    EXPECT_THAT(dtm.events, ElementsAre(LibraryBeginExport, LibraryEndExport));
}

TEST_F(PersistenceManager, AsksForASaveAfterEachKindOfChangeUntilItIsSaved)
{
    const std::function<void()> changes[] = {
        [&] { dtm.own.SetDirty(); },
        [&] { manager.GetRepository().SetItem(L"key", 7L); },
        [&] { dtm.model.SetValue(L"other"); },
        [&] { manager.Publish(false, true); },
    };
    for (const auto& change : changes)
    {
        SCOPED_TRACE(&change - changes);
        change();
        manager.Publish(true, false);
        // The second publish must not write the objects again, but it repeats the save request
        // because the image is not yet saved. After the save, neither the publish nor another save
        // calls the frame.
        dtm.model.onNextWrite = [] { ADD_FAILURE() << "written without a change"; };
        manager.Publish(true, false);
        dtm.Save();
        manager.Publish(true, false);
        dtm.Save();
        // Takes the failing action away, since the next change has to be written.
        dtm.model.onNextWrite = nullptr;
        EXPECT_THAT(frame.TakeMethods(), ElementsAre("SaveRequest", "SaveRequest", "OnParameterChanged"));
    }
}

TEST_F(PersistenceManager, PublishesNothingWhileSomebodyElseHasTheDataSet)
{
    manager.SetExternalLock(true);
    Publish(L"new");
    EXPECT_THAT(log.Take(), HasSubstr("Publish was called without having a lock!"));
    EXPECT_EQ(dtm.Save(), Image("tag", "model"));
    EXPECT_THAT(frame.TakeMethods(), IsEmpty());

    // The change was only put off: the tag stays changed, so the next publish with a free data set
    // picks it up.
    manager.SetExternalLock(false);
    manager.Publish(true, false);
    EXPECT_EQ(dtm.Save(), Image("new", "model"));
}

TEST_F(PersistenceManager, KeepsTheOldImageAfterAFailureAndTriesAgain)
{
    // The tag is written before the model fails, so this publish breaks off halfway. The old image
    // must stay whole and the tag must still count as changed, or the publish below would store
    // nothing new.
    dtm.model.onNextWrite = [] { throw CBaseException("", ErrorInvalidXml); };
    EXPECT_EQ(GetFailure([&] { Publish(L"a longer tag"); }).GetErrorCode(), ErrorInvalidXml);
    EXPECT_EQ(dtm.Save(), Image("tag", "model"));
    EXPECT_THAT(frame.TakeMethods(), IsEmpty());

    manager.Publish(true, false);
    EXPECT_EQ(dtm.Save(), Image("a longer tag", "model"));

    dtm.model.SetValue(L"");
    EXPECT_EQ(GetFailure([&] { Publish(L"new"); }).GetErrorCode(), ErrorStream);
    EXPECT_EQ(dtm.Save(), Image("a longer tag", "model"));
}

TEST_F(PersistenceManager, LosesNoChangeThatComesDuringAPublish)
{
    // "later" arrives after the model has given its text, so this image holds "model". The model
    // must stay changed, or "later" would never be stored.
    dtm.model.onNextWrite = [&] { dtm.model.SetValue(L"later"); };
    Publish(L"new");
    EXPECT_EQ(dtm.Save(), Image("new", "model"));
    manager.Publish(true, false);
    EXPECT_EQ(dtm.Save(), Image("new", "later"));

    // The outer publish has already collected "outer" when the inner one completes a newer image.
    // It must drop its own result instead of putting the older tag back.
    dtm.model.onNextWrite = [&] { Publish(L"inner"); };
    Publish(L"outer");
    EXPECT_EQ(dtm.Save(), Image("inner", "later"));
}

TEST_F(PersistenceManager, AnswersTheFrameWhileAnObjectCallsItDuringAPublish)
{
    frame.On("OnErrorMessage",
             [&]
             {
                 // The new image is not ready yet, so the frame still sees the saved one as clean
                 // and can store it again without waiting for the publish.
                 EXPECT_FALSE(manager.IsDirty());
                 EXPECT_EQ(dtm.Save(), Image("tag", "model"));
             });
    dtm.model.onNextWrite = [&] { dtm.GetDtmEvents()->OnErrorMessage(dtm.GetSystemTag(), _bstr_t(L"Oh")); };
    COtherApartment([&] { Publish(L"new"); }).Join();

    EXPECT_THAT(frame.TakeMethods(), ElementsAre("OnErrorMessage", "SaveRequest"));
    EXPECT_EQ(dtm.Save(), Image("new", "model"));
}

TEST_F(PersistenceManager, BringsItsImageUpToDateUnlessThatMustWait)
{
    const auto expectUpdate = [&](const char* tag)
    {
        manager.UpdateImage();
        // The longer tag would bring the image from 140 to 158 octets, so the size alone shows
        // whether an update took place.
        EXPECT_EQ(manager.GetImageSize(), Image(tag, "model").size());
        EXPECT_EQ(dtm.Save(), Image(tag, "model"));
    };
    const auto expectNone = [&]
    {
        expectUpdate("tag");
        EXPECT_TRUE(manager.HasUnsavedChanges());
    };
    EXPECT_FALSE(manager.HasUnsavedChanges());
    dtm.tag.SetValue(L"a longer tag");
    EXPECT_TRUE(manager.HasUnsavedChanges());

    manager.SetExternalLock(true);
    expectNone();
    manager.SetExternalLock(false);
    // UpdateImage keeps this failure to itself, unlike Publish, and leaves the old image and the
    // unsaved change in place.
    dtm.model.onNextWrite = [] { throw CBaseException("", ErrorInvalidXml); };
    expectNone();
    // From inside a message of the object, also of the same chain of calls.
    dtm.model.onNextWrite = [&]
    {
        expectNone();
        ServeAnotherThread(expectNone);
    };
    COtherApartment([&] { manager.Publish(true, false); }).Join();

    expectUpdate("a longer tag");
    EXPECT_FALSE(manager.HasUnsavedChanges());
    manager.SetChanged();
    EXPECT_TRUE(manager.HasUnsavedChanges());
}

// ---- Saving ----

TEST_F(PersistenceManager, StaysDirtyAndLockedWhenTheStreamTakesTooLittle)
{
    Publish(L"new");
    manager.UnlockDataSet();
    frame.TakeMethods();

    CStream full;
    // One octet short: the stream reports success for each write, and only the count shows that
    // the image was not stored whole.
    full.allowance = manager.GetImageSize() - 1;
    EXPECT_EQ(GetFailure([&] { manager.WriteToStream(&full, true); }).GetErrorCode(), ErrorStream);
    EXPECT_TRUE(manager.IsDirty());
    EXPECT_THAT(frame.TakeMethods(), IsEmpty());
    EXPECT_THAT(dtm.events, ElementsAre(LibraryBeginExport, LibraryEndExport));

    // The failed save left the lock waiting since the unlock above. This one finishes the job and
    // releases it.
    EXPECT_EQ(dtm.Save(), Image("new", "model"));
    EXPECT_THAT(frame.TakeMethods(), ElementsAre("OnParameterChanged", "UnlockDataSet"));
}

TEST_F(PersistenceManager, StaysDirtyAndLockedWhenANewerImageComesDuringASave)
{
    CStream stream;
    // The save goes on with the image it began with, so the stream never holds a mixture. As a
    // newer image exists by then, the end of the save may neither clear the dirty state nor
    // release the lock.
    stream.onWrite = [&]
    {
        Publish(L"new");
        manager.UnlockDataSet();
    };
    manager.WriteToStream(&stream, true);
    EXPECT_EQ(stream.octets, Image("tag", "model"));
    EXPECT_TRUE(manager.IsDirty());
    EXPECT_TRUE(frame.IsLocked());

    EXPECT_EQ(dtm.Save(), Image("new", "model"));
    EXPECT_FALSE(frame.IsLocked());
}

TEST_F(PersistenceManager, IsDirtyAgainWhenAnOlderSaveEndsAfterANewerOne)
{
    Publish(L"older");
    frame.On("OnParameterChanged",
             [&]
             {
                 // Goes back to a plain answer first, or the inner save would run this reaction
                 // again.
                 frame.Accept("OnParameterChanged");
                 Publish(L"newer");
                 EXPECT_EQ(dtm.Save(), Image("newer", "model"));
             });
    // The outer save ends last with the older octets, although the inner one has already stored
    // "newer". A frame that keeps what it got last would lose the change, so the data set has to
    // be dirty again.
    EXPECT_EQ(dtm.Save(), Image("older", "model"));
    EXPECT_TRUE(manager.IsDirty());
}

TEST_F(PersistenceManager, SavesAndLoadsAlthoughTheEventsFail)
{
    // The events are only a courtesy to the DTM: an exception from the hook goes to the log and
    // stops neither the load nor the save.
    dtm.failsInEvents = true;
    EXPECT_EQ(dtm.Load(CStream(Image("other", "model"))), NoError);
    EXPECT_TRUE(manager.IsDirty()) << "the DTM held a data set before";
    EXPECT_EQ(dtm.Save(), Image("other", "model"));
    EXPECT_THAT(log.Take(), HasSubstr("the hook fails"));
}

// ---- Loading ----

TEST(StoredDataSet, IsReadInEveryVersionAndSavedAsItCame)
{
    const std::string objects = Record("A") + Record("B");
    const std::string all = Valve + Number(2) + Number(5) + Repository;
    // Version 0 has no header. Version 2 adds the state, version 3 the flag for a change in the
    // device and version 4 the repository. A later version is read like version 4. Only objects
    // that are both stored and registered are read, so with a count of 1 the model keeps its first
    // value, and with a count of 3 reading ends after two.
    struct Case
    {
        const char* name;
        std::string octets;
        long state;
        bool isModified;
        bool hasItem;
        const char* model;
    };
    // clang-format off
    const Case cases[] = {
        {"version 0",     Valve + objects,                                        0, false, false, "B"},
        {"version 1",     Header(1, 2) + Valve + objects,                         0, false, false, "B"},
        {"version 2",     Header(2, 2) + Valve + Number(2) + objects,             2, false, false, "B"},
        {"version 3",     Header(3, 2) + Valve + Number(2) + Number(1) + objects, 2, true,  false, "B"},
        {"version 4",     Header(4, 2) + all + objects,                           2, true,  true,  "B"},
        {"a later one",   Header(5, 2) + all + objects,                           2, true,  true,  "B"},
        {"fewer objects", Header(4, 1) + all + Record("A"),                       2, true,  true,  "model"},
        {"more objects",  Header(4, 3) + all + objects,                           2, true,  true,  "B"},
    };
    // clang-format on
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        CDtm dtm;
        CStream stream("before" + c.octets + Record("behind"));
        // The data set begins at the stream's position, not at its start. The texts around it show
        // that the manager reads from there and stops right behind its own last octet.
        stream.position = 6;
        dtm.manager.ReadFromStream(&stream);

        EXPECT_EQ(Text(dtm.own.deviceType.xml), "<Valve/>");
        EXPECT_EQ(dtm.own.state, c.state);
        EXPECT_EQ(dtm.own.isModified, c.isModified);
        if (c.hasItem)
            EXPECT_EQ(static_cast<long>(dtm.manager.GetRepository().GetItem(L"key")), 7);
        else
            EXPECT_ANY_THROW(dtm.manager.GetRepository().GetItem(L"key"));
        EXPECT_EQ(Text(dtm.tag.GetValue()), "A");
        EXPECT_EQ(Text(dtm.model.GetValue()), c.model);
        EXPECT_THAT(dtm.events, ElementsAre(LibraryBeginImport, LibraryEndImport));
        EXPECT_FALSE(dtm.manager.IsDirty() || dtm.own.isDirty || dtm.tag.IsDirty());
        EXPECT_FALSE(dtm.manager.HasUnsavedChanges());
        // Nothing has changed since the load, so this must not rebuild the image. The save below
        // then returns the octets as they came, old version and object count included.
        dtm.manager.UpdateImage();
        EXPECT_EQ(stream.position, 6 + c.octets.size());
        EXPECT_EQ(dtm.Save(), c.octets);
    }
}

TEST(StoredDataSet, IsRefusedForAnotherDeviceAndAfterTheRelease)
{
    CDtm dtm;
    // Both loads are refused before the import begins, so each gives only the end event. The
    // second stream has a supported type, which leaves the DTM's state as the reason.
    EXPECT_EQ(dtm.Load(CStream(Header(1, 1) + Record("<Pump/>") + Record("A"))), ErrorDeviceTypeNotSupported);
    dtm.SetState(DtmState::Zombie, true, {});
    EXPECT_EQ(dtm.Load(CStream(Image("A", "B"))), ErrorRejectedByStateMachine);

    EXPECT_THAT(dtm.events, ElementsAre(LibraryEndImport, LibraryEndImport));
    EXPECT_TRUE(dtm.own.IsDeviceTypeEmpty());
    EXPECT_EQ(dtm.manager.GetImageSize(), 0u);
}

TEST_F(PersistenceManager, KeepsItsImageWhenAStreamEndsEarly)
{
    const std::string whole =
        Header(4, 2) + Valve + Number(1) + Number(1) + Repository + Record("A") + Record("B");
    // Cuts the data set at each place from 0 to 143 of its 144 octets. No cut may pass as a
    // shorter data set or touch the image.
    for (size_t size = 0; size < whole.size(); ++size)
        EXPECT_NE(dtm.Load(CStream(whole.substr(0, size))), NoError) << size << " octets";

    CStream once(whole);  // not enough for the copy that becomes the image
    // 287 octets: reading the contents uses 144 and leaves 143 for the copy, one too few.
    once.allowance = 2 * whole.size() - 1;
    EXPECT_EQ(dtm.Load(std::move(once)), ErrorStream);
    EXPECT_EQ(dtm.Save(), Image("tag", "model"));
}

TEST_F(PersistenceManager, KeepsItsImageWhenALengthIsDamaged)
{
    const std::string state = Valve + Number(0) + Number(0);
    const std::string objects = Record("A") + Record("B");
    // The largest even length that is still positive as a signed number, the first that would turn
    // negative, and an odd one with all bits set. None may wrap around in a calculation or be
    // believed before the octets are there.
    for (const DWORD length : {0x7FFFFFFEul, 0x80000000ul, 0xFFFFFFFFul})
    {
        const std::string rest = Number(length) + objects;
        const std::string streams[] = {
            rest, // identifier
            Header(4, 2) + rest, // device type
            Header(4, 2) + state + rest, // repository
            Header(4, 2) + state + Number(1) + Record("key") + std::string{VT_BSTR, 0}
                     + rest, // its value
            Header(4, length) + state + Number(0) + Record("A") + rest, // object
        };
        for (const std::string& octets : streams)
            EXPECT_NE(dtm.Load(CStream(octets)), NoError) << length << " in " << &octets - streams;
    }
    EXPECT_EQ(dtm.Save(), Image("tag", "model"));
}

// ---- The stored text ----

TEST(StringObject, IsDirtyOnlyAfterAChange)
{
    CStringObject object;
    EXPECT_TRUE(object.IsDirty());
    object.ResetDirty();
    // Setting the same text is no change, even when both are empty.
    object.SetValue(L"");
    EXPECT_FALSE(object.IsDirty());

    // A text that was read comes from the stored form, so it does not make the object dirty. The
    // comparison minds upper and lower case, as the last change shows.
    object.ReadFromXML(L"FV-101");
    object.SetValue(L"FV-101");
    EXPECT_FALSE(object.IsDirty());
    object.SetValue(L"fv-101");
    EXPECT_TRUE(object.IsDirty());
    EXPECT_EQ(Text(object.WriteToXML()), "fv-101");
}

TEST(StringObject, GivesAWholeTextWhileAnotherThreadChangesIt)
{
    // Two lengths, 6 and 200, so a read that mixes old and new text or length would match neither.
    const std::string texts[] = {"FV-101", std::string(200, 'x')};
    CStringObject object;
    object.SetValue(texts[0].c_str());
    std::atomic<bool> isDone = false;
    // Declared after the object and the flag, so its destructor waits for the thread before they
    // are destroyed, even if the ASSERT below leaves the test early.
    const COtherApartment writer(
        [&]
        {
            for (int i = 0; i < 20000; ++i) object.SetValue(texts[i % 2].c_str());
            isDone = true;
        });
    do ASSERT_THAT(texts, testing::Contains(Text(object.GetValue())));
    while (!isDone);
}
}  // namespace
