/*
 * Checks which calls a DTM accepts in which state. GetMethods builds a table in which a row has a
 * name, a pattern with one character for each entry of States, and a deferred call that reports
 * whether it did its work. The main test prepares a fresh DTM for each pair of row and state,
 * forces the state and compares the outcome with the pattern; a second test runs the same rows
 * against a released DTM. Two smaller tests cover null result pointers and calls by name.
 */
#include "tests/framework/dtm/base/TestDTM.h"

#include "framework/foundation/StreamWrapper.h"
#include "platform/com/CallByName.h"
#include "tests/support/Failure.h"

using enum DtmState;
using testing::HasSubstr;

namespace
{
// clang-format off
constexpr DtmState States[] = {Up, NewCreated, NewEnabled, ExistingCreated, Running, Configured,
                               GoingOffline, Online, GoingOnline, Destroyed, CommunicationSet, Zombie};
// clang-format on

struct Method
{
    const char* name;
    // The position in the text is the index in States, so a new or moved state needs the same
    // change in each pattern.
    std::string allowed;         // an x for each of the states above
    std::function<bool()> call;  // whether it has done its work
};

struct Entry : CDTMTest
{
    // The three helpers turn a method and its arguments into a call for the table. They differ in
    // what counts as done: an accepting answer here, a text that is not empty for Fetching, and
    // S_OK for Persisting.
    template <class... Arguments>
    std::function<bool()> Asking(auto method, Arguments... arguments)
    {
        // The arguments are copied, since the call runs long after the table was built. The DTM is
        // looked up at the time of the call, so the row reaches the one that the latest Prepare
        // has created.
        return [=, this] { return Ask(frame.GetDtm(), method, arguments...); };
    }

    template <class... Arguments>
    std::function<bool()> Fetching(auto method, Arguments... arguments)
    {
        return [=, this] { return Fetch(frame.GetDtm(), method, arguments...).length() != 0; };
    }

    template <class... Arguments>
    std::function<bool()> Persisting(auto method, Arguments... arguments)
    {
        return [=, this]
        {
            // The method pointer needs a plain interface pointer on its left. The temporary smart
            // pointer holds the reference until the full expression ends, and so for the whole
            // call.
            const HRESULT result = (Get<IPersistStreamInitPtr>().GetInterfacePtr()->*method)(arguments...);
            // A refused stream method has to answer E_FAIL; another error code fails the test even
            // where a refusal is expected.
            EXPECT_THAT(result, testing::AnyOf(S_OK, E_FAIL));
            return result == S_OK;
        };
    }

    // A DTM that has all it needs for each call. Only the state is forced.
    void Prepare(DtmState state)
    {
        Create();
        // These requests come before the state is forced, because several states would refuse
        // GetFunctions and Save.
        Fetch(frame.GetDtm(), &IDtm::GetFunctions, _bstr_t(OperationPhaseDocument));
        // The stream is shared by all runs of a test. It is rewound once so that Save overwrites
        // the previous data set, and again afterwards so that a Load under test reads from the
        // start.
        CStreamWrapper(stream).ResetSeekPointer();
        Get<IPersistStreamInitPtr>()->Save(stream, TRUE);
        CStreamWrapper(stream).ResetSeekPointer();
        dtm->SetState(state, true, {});
    }

    std::vector<Method> GetMethods();

    // Rows of the table keep a reference to this stream, and Prepare fills it with a valid data
    // set for the Load row.
    const IStreamPtr stream = CStreamWrapper::CreateMemoryStream();
    // Receives the result of the GetClassID row, as size does for GetSizeMax. Both are members
    // because the rows keep their addresses after GetMethods has returned.
    CLSID classId;
    ULARGE_INTEGER size;
};

std::vector<Method> Entry::GetMethods()
{
    const _bstr_t text = L"Text";
    const _bstr_t command = Bench::WriteFunctionCall(CommandFunction);
    const _bstr_t control = Bench::WriteFunctionCall(ControlFunction);
    // GetChannels answers S_OK even when it is refused, so the collection that stays null is what
    // gives the refusal away.
    const auto getChannels = [this]
    {
        IFdtChannelCollectionPtr channels;
        EXPECT_EQ(Get<IDtmChannelPtr>()->GetChannels(&channels), S_OK);
        return channels != nullptr;
    };
    // The text is thrown away. The temporary lives until the end of the full expression, which is
    // long enough for the call to write into it.
    const auto getInfo = [this]
    { return Get<IDTMBaseServicesPtr>()->GetDTMInfo(_bstr_t().GetAddress()) == S_OK; };
    const auto getItem = [=, this]
    { return Get<IDTMBaseServicesPtr>()->GetItem(text, _variant_t().GetAddress()) == S_OK; };
    const auto setItem = [=, this]
    {
        VARIANT_BOOL accepted;
        // accepted has no initial value and is read only after S_OK, when the call has filled it
        // in.
        return Get<IDTMBaseServicesPtr>()->SetItem(text, _variant_t(text), &accepted) == S_OK && accepted;
    };
    // OnChildParameterChanged also answers S_OK in either case, so the hook's record has to show
    // that the event was passed on. Taking the record keeps an earlier event from being counted
    // again.
    const auto reportChild = [=, this]
    {
        EXPECT_EQ(Get<IFdtEventsPtr>()->OnChildParameterChanged(text), S_OK);
        return std::ranges::count(hooks.Take(), "ChildChanged Text") == 1;
    };

    // clang-format off
    return {
        {"stream InitNew",                "x..........x", Persisting(&IPersistStreamInit::InitNew)},
        {"Load",                          "x..........x", Persisting(&IPersistStreamInit::Load, stream)},
        {"Save",                          ".....xxxx.x.", Persisting(&IPersistStreamInit::Save, stream, TRUE)},
        {"Environment",                   ".x.x........", Asking(&IDtm::Environment, frame.GetSystemTag(), frame.GetContainer())},
        {"InitNew",                       "..x.........", Asking(&IDtm::InitNew, WriteDeviceType())},
        {"Config",                        "....x.......", Asking(&IDtm::Config, Bench::WriteUserInformation())},
        {"SetCommunication",              ".....x......", Asking(&IDtm::SetCommunication, nullptr)},
        {"ReleaseCommunication",          "..........x.", Asking(&IDtm::ReleaseCommunication)},
        {"PrepareToDelete",               ".....x......", Asking(&IDtm::PrepareToDelete)},
        {"PrepareToRelease",              "..x..x...x..", Asking(&IDtm::PrepareToRelease)},
        {"SetLanguage",                   "..x.xx....x.", Asking(&IDtm::SetLanguage, 1031L)},
        {"InvokeFunctionRequest",         ".....xxxx.x.", Asking(&IDtm::InvokeFunctionRequest, text, command)},
        {"PrepareToReleaseCommunication", "......xxx.x.", Asking(&IDtm::PrepareToReleaseCommunication)},
        {"PrivateDialogEnabled",          ".....xxxx.x.", Asking(&IDtm::PrivateDialogEnabled, VARIANT_TRUE)},
        {"GetFunctions",                  "....xxxxx.x.", Fetching(&IDtm::GetFunctions, _bstr_t(OperationPhaseDocument))},
        {"GetActiveXGuid",                "....xxxxx.x.", Fetching(&IDtmActiveXInformation::GetActiveXGuid, control)},
        {"GetActiveXProgId",              "....xxxxx.x.", Fetching(&IDtmActiveXInformation::GetActiveXProgId, control)},
        {"GetChannels",                   "....xxxxx.x.", getChannels},
        {"GetInformation",                "..x.xxxxx.x.", Fetching(&IDtmInformation::GetInformation)},
        {"GetDeviceIdentification",       "..x.xxxxx.x.", Fetching(&IDtmInformation2::GetDeviceIdentificationInformation, WriteDeviceType(), _bstr_t(ProtocolId))},
        {"GetParameters",                 ".....xxxx.x.", Fetching(&IDtmParameter::GetParameters, text)},
        {"SetParameters",                 ".....xxxx.x.", Asking(&IDtmParameter::SetParameters, text, WriteParameters(text))},
        {"GetClassID",                    "xxxxxxxxxxxx", Persisting(&IPersistStreamInit::GetClassID, &classId)},
        {"GetSizeMax",                    "xxxxxxxxxxxx", Persisting(&IPersistStreamInit::GetSizeMax, &size)},
        {"LockDataSet",                   "xxxxxxxxxxxx", Asking(&IDTMBaseServices::LockDataSet)},
        {"UnlockDataSet",                 "xxxxxxxxxxxx", Asking(&IDTMBaseServices::UnlockDataSet)},
        {"GetVersionInfo",                "xxxxxxxxxxxx", Fetching(&IDTMBaseServices::GetVersionInfo)},
        {"GetDTMInfo",                    "xxxxxxxxxxxx", getInfo},
        {"GetItem",                       "xxxxxxxxxxxx", getItem},
        {"SetItem",                       "xxxxxxxxxxxx", setItem},
        {"RegisterActiveXControl",        "xxxxxxxxxxxx", Asking(&IDTMBaseServices::RegisterActiveXControl, text, text, nullptr, VARIANT_FALSE)},
        {"UnregisterActiveXControl",      "xxxxxxxxxxxx", Asking(&IDTMBaseServices::UnregisterActiveXControl, text, VARIANT_FALSE)},
        {"OnChildParameterChanged",       "xxxxxxxxxxxx", reportChild},
    };
    // clang-format on
}
}  // namespace

// Goes through the whole table, both the calls that must work and those that must be refused.
TEST_F(Entry, EachStateAllowsItsMethodsAndRefusesTheOthers)
{
    for (const Method& method : GetMethods())
        for (size_t column = 0; column < std::size(States); ++column)
        {
            const std::string state = Text(CDTMStateMachine::GetStateName(States[column]));
            // The parentheses make the first addition one with a std::string; two plain character
            // pointers cannot be added.
            SCOPED_TRACE(method.name + (" in " + state));
            // Needed for each pair, since a call that succeeds may move the DTM to another state
            // or use up the stream.
            Prepare(States[column]);

            // For example, SetCommunication has its one x at index 5, which is Configured in
            // States, so it has to work there and be refused in the other states.
            const bool allowed = method.allowed[column] == 'x';
            EXPECT_EQ(method.call(), allowed);
            if (allowed)
                EXPECT_EQ(TakeLog(), "");
            else
            {
                // A refusal has to name the state in the log and must leave that state as it was.
                EXPECT_THAT(TakeLog(), HasSubstr(" [State:" + state + "]"));
                EXPECT_EQ(dtm->GetState(), States[column]);
            }
        }
}

// Once released, the DTM refuses even the rows that are allowed in every state, and the reason is
// no longer the state but that it is not initialized.
TEST_F(Entry, ReleasedDTMGivesOnlyTexts)
{
    Prepare(Configured);
    Ask(frame.GetDtm(), &IDtm::PrepareToRelease);
    // The announcement is waited for because it need not have arrived when PrepareToRelease
    // returns. Without it the calls below could still meet a living DTM.
    ASSERT_TRUE(frame.WaitFor("OnPreparedToRelease"));
    // Drops what the release itself has logged, so that the refusals found below come from the
    // calls under test.
    ForgetRecords();

    const std::string refusal = Text(CBaseException("", ErrorNotInitialized).GetDescription());
    for (const Method& method : GetMethods())
    {
        SCOPED_TRACE(method.name);
        EXPECT_FALSE(method.call());
        EXPECT_THAT(TakeLog(), HasSubstr(refusal));
    }
    // These calls have harmless answers instead of an error: not changed, done, and for an unknown
    // text the key with ## in front.
    EXPECT_EQ(Get<IPersistStreamInitPtr>()->IsDirty(), S_FALSE);
    EXPECT_EQ(Get<IDTMBaseServicesPtr>()->CloseRequest(nullptr), S_OK);
    EXPECT_EQ(Get<IFdtEventsPtr>()->OnLockDataSet(nullptr, nullptr), S_OK);
    EXPECT_EQ(Text(Fetch(frame.GetDtm(), &IDTMBaseServices::GetText, _bstr_t(L"key"))), "##key");
    EXPECT_EQ(Text(dtm->GetSystemTag()), "");
    // Methods called directly from C++ have no HRESULT to return, so they report the same error by
    // throwing.
    EXPECT_EQ(GetFailure([&] { dtm->SignalFunctionChanged(); }).GetErrorCode(), ErrorNotInitialized);
    EXPECT_EQ(GetFailure([&] { dtm->GetUIManager(); }).GetErrorCode(), ErrorNotInitialized);
}

TEST_F(Entry, CallWithoutAPlaceForItsResultIsLoggedAndDoesNothing)
{
    Create();
    // The methods behind the interfaces are called directly with a null place for the result. Each
    // has to notice it before the hooks or the frame are involved, and answer E_POINTER.
    const HRESULT results[] = {dtm->_PrepareToRelease(nullptr),
                               dtm->_GetParameters(nullptr, nullptr),
                               dtm->_SetParameters(nullptr, WriteParameters(L"Tag"), nullptr),
                               dtm->_GetChannels(nullptr),
                               dtm->_GetLanguageText(nullptr, nullptr),
                               dtm->_GetDTMInfo(nullptr),
                               dtm->_GetItem(nullptr, nullptr),
                               dtm->_SetItem(nullptr, {}, nullptr),
                               dtm->_GetClassID(nullptr),
                               dtm->_GetSizeMax(nullptr),
                               dtm->_Load(nullptr),
                               dtm->_Save(nullptr, TRUE)};

    EXPECT_THAT(results, testing::Each(E_POINTER));
    EXPECT_THAT(hooks.Take(), testing::IsEmpty());
    EXPECT_THAT(frame.TakeCalls(), testing::IsEmpty());
    // The entry is looked for at trace level; finding the first method's name shows that such a
    // call leaves a mark in the log.
    EXPECT_THAT(TakeLog(LOG_LEVEL_LIBRARY_TRACE), HasSubstr("CDTMBase::_PrepareToRelease"));
}

TEST_F(Entry, ScriptReachesIDtmByName)
{
    Create();
    _variant_t accepted;
    // The call goes through IDispatch, where the number travels as a variant and the answer comes
    // back as one.
    EXPECT_EQ(CallByName(*Get<IDispatchPtr>(), L"SetLanguage", {1031L}, &accepted), S_OK);
    EXPECT_TRUE(static_cast<bool>(accepted));
    EXPECT_EQ(Text(dtm->GetLanguage()), "1031");
}
