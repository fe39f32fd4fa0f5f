/*
 * Follows a DTM from its start to its release: creation, loading and saving of stored data sets,
 * communication, deletion, language, and the resources shared within a process. The frame drives
 * the DTM through the states, the hooks record what reaches the device-specific side and can
 * refuse or fail, and the frame's project keeps the stored octets under a tag. Helpers write data
 * sets in the older formats by hand, so that loading and saving are compared octet by octet. The
 * order of the recorded calls is part of most expectations.
 */
#include "tests/framework/dtm/base/TestDTM.h"

#include "bench/positioner/Parent.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "tests/support/Failure.h"
#include "tests/support/RecordingControl.h"

using enum DtmState;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
struct LifeCycle : CDTMTest
{
    // Takes the DTM up to NewEnabled, the state in which IDtm::InitNew is accepted. The stream's
    // InitNew has to come first, because Environment is refused in Up. A failed assertion leaves
    // this function only, not the calling test.
    void Enable()
    {
        Make();
        ASSERT_EQ(Get<IPersistStreamInitPtr>()->InitNew(), S_OK);
        ASSERT_TRUE(Ask(frame.GetDtm(), &IDtm::Environment, frame.GetSystemTag(), frame.GetContainer()));
        ForgetRecords();
    }

    bool InitNew(const _bstr_t& deviceType) { return Ask(frame.GetDtm(), &IDtm::InitNew, deviceType); }
};

// The four octets of the number as they lie in memory, lowest first on Windows: 2 becomes 02 00 00
// 00.
std::string Number(DWORD number)
{
    return {reinterpret_cast<const char*>(&number), sizeof(number)};
}

// A stored text is its length in octets followed by the UTF-16 characters without a terminator.
// "Key" gives the length 6 and takes 10 octets in all.
std::string Record(std::wstring_view text)
{
    return Number(2 * text.size()) + std::string(reinterpret_cast<const char*>(text.data()), 2 * text.size());
}

// As the DTMs of each version have stored it: invalidModified, modified in the device, one item.
std::string WriteDataSet(DWORD version)
{
    // The format grows at fixed places. Version 0 has no header and starts with the device type;
    // from 1 on there is a header with the version, from 2 the data set state, from 3 the mark for
    // a modified device, and from 4 the items. Tag and device data come last in all of them.
    std::string octets;
    if (version >= 1) octets += Record(L"786733B6-1A38-4008-8279-35199C31106C") + Number(version) + Number(2);
    octets += Record(static_cast<const wchar_t*>(WriteDeviceType()));
    if (version >= 2) octets += Number(DataSetInvalidModified);
    if (version >= 3) octets += Number(1);
    // One item: its key, the variant type as two octets with the low one first, and the value 77
    // in four octets.
    if (version >= 4) octets += Number(1) + Record(L"Key") + std::string{VT_I4, 0} + Number(77);
    return octets + Record(L"Stored tag") + Record(L"Stored data");
}

// Counts the message-only windows of this class that belong to the current thread. The search
// covers the windows of other threads and processes too, so their owner has to be compared.
long CountDecouplerWindows()
{
    long count = 0;
    for (HWND window = nullptr;
         (window = FindWindowExW(HWND_MESSAGE, window, L"CMessageDecoupler", nullptr));)
        count += GetWindowThreadProcessId(window, nullptr) == GetCurrentThreadId();
    return count;
}
}  // namespace

// One complete life without disturbance. The two lists below fix the order of the calls on both
// sides.
TEST_F(LifeCycle, NewDTMGoesOnlineAndIsSavedAtItsRelease)
{
    const Bench::CParent parent;
    Make();
    frame.Create(frame.GetDtm());
    EXPECT_EQ(dtm->GetState(), Configured);
    // S_OK means changed: a new DTM has not been stored yet, which is why its release leads to a
    // SaveRequest.
    EXPECT_EQ(Get<IPersistStreamInitPtr>()->IsDirty(), S_OK);

    frame.Connect(parent.GetCommunication());
    EXPECT_TRUE(dtm->GetCommunication());
    // Four changes of state, but the frame hears of two: that the DTM is online and that it no
    // longer is.
    for (DtmState state : {GoingOnline, Online, GoingOffline, CommunicationSet})
        dtm->SetState(state, false, {});
    frame.Disconnect();
    EXPECT_FALSE(dtm->GetCommunication());
    frame.Release();

    EXPECT_THAT(hooks.Take(), ElementsAre("CreateChannelCollection", "SetLanguage 1033", "Initialize Valve",
                                          "SetCommunication", "PrepareToReleaseCommunication",
                                          "ReleaseCommunication", "PrepareToRelease", "Event 4", "Event 5"));
    EXPECT_THAT(frame.TakeCalls(),
                ElementsAre("GetXMLSchemaPath", "OnOnlineStateChanged(true)", "OnOnlineStateChanged(false)",
                            "OnPreparedToReleaseCommunication", "LockDataSet", "SaveRequest",
                            "OnParameterChanged()", "UnlockDataSet", "OnPreparedToRelease"));
    // The data set ends with tag and device data, so the end of the stored octets shows that both
    // were saved during the release.
    EXPECT_THAT(frame.GetProject().Get("FV-101"),
                testing::EndsWith(Record(L"New tag") + Record(L"New data")));
    EXPECT_EQ(hooks.livingDTMs, 0);
    EXPECT_EQ(TakeLog(), "");
}

// An old data set must keep its format as long as nothing is changed, and be written as version 4
// after a change.
TEST_F(LifeCycle, DataSetOfEachVersionIsLoadedChangedAndLoadedAgain)
{
    const Bench::CParent parent;
    for (DWORD version = 0; version <= 4; ++version)
    {
        SCOPED_TRACE(version);
        const std::string stored = WriteDataSet(version);
        frame.GetProject().Put("FV-101", stored);
        // Used twice for each version. The second time it reads the converted data set, and the
        // state and the device mark must still be those of the original version: a conversion adds
        // the fields, but not other values.
        const auto open = [&]
        {
            Make();
            // Drops the records of the start, so that the list below holds just the calls caused
            // by opening.
            hooks.Take();
            frame.Open(frame.GetDtm());
            EXPECT_THAT(hooks.Take(), ElementsAre("Initialize Valve", "Event 2", "Event 3"));
            EXPECT_EQ(Text(dtm->tag.GetValue()), "Stored tag");
            EXPECT_EQ(Text(dtm->GetDeviceType().GetVerInfo_Name()), "Valve");
            EXPECT_EQ(dtm->GetDataSetState(), version >= 2 ? DataSetInvalidModified : DataSetDefault);
            EXPECT_EQ(dtm->IsModifiedInDevice(), version >= 3);
            EXPECT_EQ(Get<IPersistStreamInitPtr>()->IsDirty(), S_FALSE);
        };

        open();
        ULARGE_INTEGER size;
        EXPECT_EQ(Get<IPersistStreamInitPtr>()->GetSizeMax(&size), S_OK);
        // The announced size is exact, and it is the size of the old format, not of the one that a
        // changed data set would get.
        EXPECT_EQ(size.QuadPart, stored.size());
        frame.Save();
        EXPECT_EQ(frame.GetProject().Get("FV-101"), stored);

        frame.Connect(parent.GetCommunication());
        dtm->deviceData.SetValue(L"Changed data");
        frame.Release();
        const std::string saved = frame.GetProject().Get("FV-101");
        // The header takes 84 octets: 4 for the length, 72 for the 36 characters of the
        // identifier, and two numbers of 4 each. It has to be that of version 4, whichever version
        // was loaded.
        EXPECT_EQ(saved.substr(0, 84), WriteDataSet(4).substr(0, 84));
        // Earlier formats hold no items, so there is none to carry over.
        EXPECT_EQ(saved.find(Record(L"Key")) != saved.npos, version >= 4);
        EXPECT_EQ(TakeLog(), "");

        open();
        EXPECT_EQ(Text(dtm->deviceData.GetValue()), "Changed data");
        frame.Release();
        EXPECT_TRUE(frame.GetCalls("SaveRequest").empty()) << "nothing has changed";
    }
}

TEST_F(LifeCycle, UserHearsOfValuesThatCouldNotBeLoaded)
{
    frame.GetProject().Put("FV-101", WriteDataSet(4));
    Make();
    // Signalled before the project is opened, so it must be missing from the calls expected below.
    dtm->SignalError(L"Of no concern to the project");
    hooks.answers["Event"] = [&]
    {
        // This answer serves all events, so the last recorded call tells which one is running. The
        // error is raised in the second of the two events that opening causes.
        if (hooks.calls.back() == "Event 3") dtm->SignalError(L"Damaged");
        return true;
    };
    frame.Open(frame.GetDtm());
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("GetXMLSchemaPath", "OnErrorMessage(Damaged)"));
}

TEST_F(LifeCycle, DataSetThatIsCutShortIsNotLoaded)
{
    const std::string stored = WriteDataSet(4);
    // The last record still announces 22 octets for "Stored data", but only 21 are left.
    frame.GetProject().Put("FV-101", stored.substr(0, stored.size() - 1));
    Make();

    EXPECT_THROW(frame.Open(frame.GetDtm()), std::runtime_error);
    // The failed load leaves the DTM where it was, in a state that still accepts Load or InitNew.
    EXPECT_EQ(dtm->GetState(), Up);
}

TEST_F(LifeCycle, UnknownDeviceTypeIsReportedAndAnotherMayFollow)
{
    Enable();
    EXPECT_FALSE(InitNew(WriteDeviceType(L"Pump")));
    EXPECT_THAT(frame.TakeCalls(), ElementsAre(ErrorEvent(ErrorDeviceTypeNotSupported)));
    EXPECT_THAT(TakeLog(), AllOf(HasSubstr("Device type was not accepted!"), HasSubstr("Pump")));
    EXPECT_EQ(dtm->GetState(), NewEnabled);

    EXPECT_TRUE(InitNew(WriteDeviceType()));
    EXPECT_EQ(dtm->GetState(), Running);
}

// Without device data InitNew fails and stays in NewEnabled. The second attempt succeeds, and over
// both attempts the device-specific side is initialized just once.
TEST_F(LifeCycle, InitNewThatCannotPublishMayBeRepeated)
{
    Enable();
    dtm->deviceData.SetValue({});
    EXPECT_FALSE(InitNew(WriteDeviceType()));
    EXPECT_EQ(dtm->GetState(), NewEnabled);

    dtm->deviceData.SetValue(L"Data");
    EXPECT_TRUE(InitNew(WriteDeviceType()));
    EXPECT_THAT(hooks.Take(), ElementsAre("Initialize Valve"));
}

// A document of another schema must not grant its user level: the level stays at observer and
// Config does not leave Running.
TEST_F(LifeCycle, UserOfAWrongSchemaConfiguresNothing)
{
    Enable();
    InitNew(WriteDeviceType());

    EXPECT_FALSE(Ask(frame.GetDtm(), &IDtm::Config,
                     _bstr_t(L"<FDT xmlns='x-schema:Other.xml' userLevel='maintenance'/>")));
    EXPECT_EQ(dtm->GetState(), Running);
    EXPECT_EQ(dtm->GetUserInfo().GetUserLevel(), LevelObserver);
    EXPECT_THAT(TakeLog(), HasSubstr("CDTMBaseImpl::SetUserInfo"));
}

// Whether the hook declines or throws, the DTM has to let go of the communication again and stay
// Configured, so that another attempt is possible.
TEST_F(LifeCycle, CommunicationThatTheDeviceDTMDoesNotTakeIsGivenBack)
{
    const Bench::CParent parent;
    Create();
    for (const auto disturb : {&Hooks::Refuse, &Hooks::Fail})
    {
        (hooks.*disturb)("SetCommunication");
        EXPECT_FALSE(Ask(frame.GetDtm(), &IDtm::SetCommunication, parent.GetCommunication()));
        EXPECT_EQ(dtm->GetState(), Configured);
        EXPECT_FALSE(dtm->GetCommunication());
    }
    EXPECT_THAT(TakeLog(),
                AllOf(HasSubstr("New tag"), HasSubstr("C++ Exception"), HasSubstr("the hook has failed")));
}

// For each step the hook refuses, once while the DTM is idle and once while it is busy. The answer
// is false in both cases, so the record of the hooks has to show who refused.
TEST_F(LifeCycle, StepIsRefusedByItsHookAndWhileBusy)
{
    struct Case
    {
        const char* hook;
        // The calling convention belongs to the type of the method pointer, so the interface
        // methods would not fit without it on 32-bit builds.
        HRESULT (STDMETHODCALLTYPE IDtm::*step)(VARIANT_BOOL*);
        DtmState state;
        bool mindsBusy;
    };
    const Case cases[] = {
        {"PrepareToReleaseCommunication", &IDtm::PrepareToReleaseCommunication, CommunicationSet, true },
        {"ReleaseCommunication",          &IDtm::ReleaseCommunication,          CommunicationSet, false},
        {"PrepareToDelete",               &IDtm::PrepareToDelete,               Configured,       true },
        {"PrepareToRelease",              &IDtm::PrepareToRelease,              Configured,       true },
    };
    Create();
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.hook);
        dtm->SetState(c.state, true, {});
        hooks.Refuse(c.hook);
        for (const bool busy : {false, true})
        {
            dtm->SetBusy(busy);
            EXPECT_FALSE(Ask(frame.GetDtm(), c.step));
            // A busy DTM refuses before it asks the hook, except in ReleaseCommunication: there
            // busy && mindsBusy is false, so the hook must have been called.
            EXPECT_EQ(hooks.Take().empty(), busy && c.mindsBusy);
            EXPECT_EQ(dtm->GetState(), c.state);
        }
        EXPECT_THAT(frame.TakeCalls(), IsEmpty());
    }
}

TEST_F(LifeCycle, DeviceDTMMaySignalTheEndOfCommunicationItself)
{
    Create();
    dtm->SetState(CommunicationSet, false, {});
    // The hook agrees but undertakes to signal the end itself. The step is accepted, and the DTM
    // must not send OnPreparedToReleaseCommunication on its own.
    hooks.signalsLater = true;

    EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToReleaseCommunication));
    EXPECT_THAT(frame.TakeCalls(), IsEmpty());
}

TEST_F(LifeCycle, DTMIsDeletedOnlyWithoutOpenControlsAndThenNotSaved)
{
    Create();
    // An empty control pointer will do, since what blocks the deletion is that a control counts as
    // open.
    const _bstr_t invokeId = frame.OpenControl(CRecordingControl::CPointer(), {});
    EXPECT_FALSE(Ask(frame.GetDtm(), &IDtm::PrepareToDelete));

    frame.CloseControl(invokeId);
    dtm->deviceData.SetValue(L"Changed data");
    EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::PrepareToDelete));
    frame.TakeCalls();
    frame.Release();
    // The changed data would normally cause a SaveRequest at the release. After PrepareToDelete
    // there is neither a lock nor a save.
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("OnPreparedToRelease"));
}

TEST_F(LifeCycle, OnlyAnotherLanguageIsPassedOn)
{
    Create();
    // The DTM starts with 1033, so the first call brings nothing new, the second changes the
    // language, and the third repeats it. All are accepted, but one reaches the hook and the
    // frame.
    for (const long language : {1033L, 1031L, 1031L})
        EXPECT_TRUE(Ask(frame.GetDtm(), &IDtm::SetLanguage, language));

    EXPECT_THAT(hooks.Take(), ElementsAre("SetLanguage 1031"));
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("OnFunctionChanged"));
    EXPECT_EQ(Text(dtm->GetLanguage()), "1031");
}

// A start that fails half way has to undo what it has done: the object, its window, its place in
// the count of DTMs and any pending release.
TEST_F(LifeCycle, FailedStartLeavesNothingBehind)
{
    hooks.Fail("CreateChannelCollection");
    GetLanguageSupport().SetText(L"key", L"text");
    EXPECT_EQ(Make(), E_FAIL);

    EXPECT_EQ(hooks.livingDTMs, 0);
    EXPECT_EQ(CountDecouplerWindows(), 0);
    // The texts are dropped when the last DTM of the process ends, so their absence shows that the
    // failed one was taken off the count.
    EXPECT_FALSE(GetLanguageSupport().HasText(L"key")) << "it still counts as one of the process's DTMs";
    // A release that was posted would run now and appear in the log.
    Bench::DispatchMessages();
    EXPECT_THAT(TakeLog(LOG_LEVEL_LIBRARY_TRACE), testing::Not(HasSubstr("AsynchronousReleaseDTM")));
}

TEST_F(LifeCycle, DTMStartsWithoutItsLanguage)
{
    hooks.Fail("SetLanguage");
    EXPECT_EQ(Make(), S_OK);
    // The window exists, so the start went through although the language hook failed.
    EXPECT_EQ(CountDecouplerWindows(), 1);
}

TEST_F(LifeCycle, TextsStayUntilTheLastDTMOfTheProcessEnds)
{
    CDTMBase other;
    // A second DTM without a device, which only has to count as one of the process's DTMs.
    ASSERT_TRUE(other.Initialize(nullptr, nullptr));
    Create();
    GetLanguageSupport().SetText(L"key", L"text");
    EXPECT_EQ(Text(Fetch(frame.GetDtm(), &IDTMBaseServices::GetText, _bstr_t(L"key"))), "text");

    frame.Release();
    EXPECT_TRUE(GetLanguageSupport().HasText(L"key"));
    other.Terminate();
    EXPECT_FALSE(GetLanguageSupport().HasText(L"key"));
    // A repeated Terminate has no effect and gives no warning, unlike the one without a start in
    // the next test.
    other.Terminate();
    EXPECT_EQ(TakeLog(LOG_LEVEL_WARNING), "");
}

TEST_F(LifeCycle, EndWithoutAStartIsWarnedOfAndNotCounted)
{
    // This object was never initialized, so its end must not lower the count. The DTM created next
    // has to be both the first and the last one, or the texts would not be dropped at its release.
    CDTMBaseImpl().Terminate();
    EXPECT_THAT(TakeLog(LOG_LEVEL_WARNING), HasSubstr("Imbalance between Initialize and Terminate"));

    Create();
    GetLanguageSupport().SetText(L"key", L"text");
    frame.Release();
    EXPECT_FALSE(GetLanguageSupport().HasText(L"key"));
}

TEST_F(LifeCycle, BareBaseKnowsNoDeviceAndSaysGoodbyeAtOnce)
{
    CDTMBase base;
    EXPECT_EQ(Text(base.GetSystemTag()), "");
    EXPECT_EQ(GetFailure([&] { base.GetState(); }).GetErrorCode(), ErrorNotInitialized);
    ASSERT_TRUE(base.Initialize(nullptr, nullptr));

    VARIANT_BOOL accepted;
    // The three calls follow the order that the states demand. Their answers share one variable,
    // and the one checked is that of _InitNew, which fails because the bare base accepts no device
    // type.
    base._PersistInitNew();
    base._Environment(frame.GetSystemTag(), frame.GetContainer(), &accepted);
    base._InitNew(WriteDeviceType(), &accepted);
    EXPECT_EQ(accepted, VARIANT_FALSE);
    // There is no device to supply a tag, so the log uses a substitute text.
    EXPECT_THAT(TakeLog(), HasSubstr("_tag_not_available"));
    base._PrepareToRelease(&accepted);
    // The announcement is already there without waiting for it or dispatching messages, in
    // contrast to the released DTM in EntryTest.
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("GetXMLSchemaPath", ErrorEvent(ErrorDeviceTypeNotSupported),
                                               "OnPreparedToRelease"));
    base.Terminate();
}
