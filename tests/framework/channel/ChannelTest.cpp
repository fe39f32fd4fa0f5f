/*
 * Drives a channel through its COM interfaces and checks the answer, the calls that the handler
 * wrote down and the warnings in the process log. A typical test makes a channel with
 * CreateChannel or AddChannel, enters a DTM state, makes a call and then takes the log or the
 * handler's records. Taking empties them, so an expectation sees just what was added since the
 * last take. The last two tests let the DTM go while the channel is still held or in the middle of
 * a call, and the channel must still answer.
 */
#include "tests/framework/channel/Gateway.h"

#include "platform/com/CallByName.h"

namespace
{
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using Channel = CGatewayTest;

TEST_F(Channel, AnswersTheInterfacesOfItsFlags)
{
    // The order counts: a letter in the expected strings below stands for the interface at the
    // same position here.
    const IID* const interfaces[] = {&__uuidof(IChannelConfiguration),  &__uuidof(IFdtChannel),
                                     &__uuidof(IFdtCommunication),      &__uuidof(IFdtFunctionBlockData),
                                     &__uuidof(IFdtChannelSubTopology), &__uuidof(IFdtChannelSubTopology2),
                                     &__uuidof(IFdtChannelScan)};
    // The sets build on one another. Protection answers the first two interfaces, communication
    // adds the next two, and subtopology answers all seven although no other flag is named.
    const std::pair<long, const char*> cases[] = {
        {ChannelWithProtection,    "xx....."},
        {ChannelWithCommunication, "xxxx..."},
        {ChannelWithSubTopology,   "xxxxxxx"},
    };
    for (const auto& [flags, expected] : cases)
    {
        const IChannelConfigurationPtr channel = CreateChannel(flags);
        std::string answered;
        for (const IID* id : interfaces)
        {
            // Declared inside the loop, so that a reference gained from one interface is released
            // before the next one is asked for.
            IUnknownPtr answer;
            answered += channel->QueryInterface(*id, reinterpret_cast<void**>(&answer)) == S_OK ? 'x' : '.';
        }
        EXPECT_EQ(answered, expected);

        // Late binding has to work from the IFdtChannel side too: the flags read by name through
        // IDispatch must equal those given at creation.
        IDispatchPtr identity;
        IFdtChannelPtr(channel)->QueryInterface(__uuidof(IDispatch), reinterpret_cast<void**>(&identity));
        _variant_t told;
        ASSERT_EQ(CallByName(*identity, L"GetChannelFlags", {}, &told), S_OK);
        EXPECT_EQ(static_cast<long>(told), flags);
    }
}

TEST_F(Channel, ReachesTheFrameThroughCollectionAndParameterDocument)
{
    AddChannel(ChannelWithProtection);
    IFdtChannelCollectionPtr channels;
    IDtmChannelPtr(frame.GetDtm())->GetChannels(&channels);
    IFdtChannelPtr channel;
    // The collection counts from 1, so this is the one channel that was added.
    ASSERT_EQ(channels->Item(_variant_t(1L), &channel), S_OK);
    EXPECT_EQ(Text(Fetch(channel, &IFdtChannel::GetChannelPath)), "FV-101/Bus");

    const _bstr_t parameters = Fetch(frame.GetDtm(), &IDtmParameter::GetParameters, _bstr_t(L"FDT"));
    EXPECT_EQ(Read(parameters, L"//fdt:ChannelReference[@idref='Bus']//fdt:BusCategory/@busCategory"),
              Text(hart));

    // The same pointer now meets a state that forbids the call. The path becomes empty, and the
    // warning names both the DTM, by its instance text, and the state.
    Enter(DtmState::NewCreated);
    EXPECT_EQ(Text(Fetch(channel, &IFdtChannel::GetChannelPath)), "");
    EXPECT_THAT(TakeLog(), AllOf(HasSubstr("Gateway 3"), HasSubstr("IFdtChannel [State:NewCreated]")));
}

TEST_F(Channel, ForwardsARequestIfTheStateAllowsItAndThereIsAHandler)
{
    const _bstr_t a = L"a", b = L"b", p = L"p";
    // Abort has no yes or no to give, so it returns an empty optional. That differs from true as
    // well as from false, which lets it pass both kinds of EXPECT_NE below.
    const auto abort = [&](IUnknown* channel)
    {
        EXPECT_EQ(IFdtCommunicationPtr(channel)->Abort(a), S_OK);
        return std::optional<bool>();
    };
    // Method and inputs are captured by value, because the inner lambda is stored in the table and
    // runs long after ask has returned.
    const auto ask = [](auto method, auto... inputs)
    { return [=](IUnknown* channel) { return Ask(channel, method, inputs...); }; };
    // The condition is the name that the log gives a refused call, and forwarded is the handler's
    // record of an accepted one without the cookie.
    struct Case
    {
        std::string condition;
        std::string forwarded;
        std::function<std::optional<bool>(IUnknown*)> request;
    };
    // clang-format off
    const Case cases[] = {
        {"Abort",                 "Abort a",         abort},
        {"ConnectRequest",        "Connect a p b",   ask(&IFdtCommunication::ConnectRequest, nullptr, a, p, b)},
        {"DisconnectRequest",     "Disconnect a b",  ask(&IFdtCommunication::DisconnectRequest, a, b)},
        {"TransactionRequest",    "Transaction a b", ask(&IFdtCommunication::TransactionRequest, a, b)},
        {"SequenceBegin",         "Begin a",         ask(&IFdtCommunication::SequenceBegin, a)},
        {"SequenceStart",         "Start a",         ask(&IFdtCommunication::SequenceStart, a)},
        {"SequenceEnd",           "End a",           ask(&IFdtCommunication::SequenceEnd, a)},
        {"Topology::ScanRequest", "TopologyScan a",  ask(&IFdtChannelSubTopology::ScanRequest, a)},
        {"Scan::ScanRequest",     "ChannelScan a b", ask(&IFdtChannelScan::ScanRequest, a, b)},
        {"CancelAction",          "Cancel a",        ask(&IFdtChannelScan::CancelAction, a)},
    };
    // clang-format on
    const IFdtChannelPtr channel = AddChannel(ChannelWithSubTopology, &handler);
    // ConnectRequest passes p as its protocol and would be refused if the channel did not list it.
    IChannelConfigurationPtr(channel)->AddSupportedProtocol(p, p);
    // This channel does not list p, yet ConnectRequest must log the lack of a handler like the
    // other requests.
    const IFdtChannelPtr withoutHandler = CreateChannel(ChannelWithSubTopology);
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.condition);
        // First the right handler in the wrong state, then the right state without a handler, and
        // last both right.
        Enter(DtmState::Configured);
        EXPECT_NE(c.request(channel), true);
        EXPECT_THAT(TakeLog(), HasSubstr(c.condition + " [State:Configured]"));

        Enter(DtmState::Online);
        EXPECT_NE(c.request(withoutHandler), true);
        EXPECT_THAT(TakeLog(), Tells(ErrorNotInitialized));

        // The record must be the single entry, for instance "Connect a p b #42". This also proves
        // that the request refused in the Configured state did not get through to the handler.
        EXPECT_NE(c.request(channel), false);
        EXPECT_THAT(handler.Take(), ElementsAre(c.forwarded + " #42"));
    }
    // With the state and the handler in order, the handler's own no has to reach the caller. A
    // null result pointer is an error and not a no.
    handler.accepts = false;
    EXPECT_FALSE(Ask(channel, &IFdtCommunication::TransactionRequest, a, b));
    EXPECT_EQ(IFdtCommunicationPtr(channel)->TransactionRequest(a, b, nullptr), E_POINTER);
}

TEST_F(Channel, AnswersNothingInAStateThatForbidsIt)
{
    const IFdtChannelSubTopologyPtr channel = AddChannel(ChannelWithSubTopology, &handler);
    const auto expectRefusal = [&](const std::string& condition)
    { EXPECT_THAT(TakeLog(), HasSubstr(condition + " [State:NewEnabled]")); };
    Enter(DtmState::NewEnabled);

    // EXPECT_STREQ tells an empty string from a null one, so a refused call must still hand out a
    // real, empty BSTR.
    EXPECT_STREQ(Fetch(channel, &IFdtChannel::GetChannelParameters, none, hart), L"");
    expectRefusal("IFdtChannel");
    EXPECT_STREQ(Fetch(channel, &IFdtCommunication::GetSupportedProtocols), L"");
    expectRefusal("GetSupportedProtocols");
    EXPECT_STREQ(Fetch(channel, &IFdtChannelSubTopology2::SetChildrenAddresses, none), L"");
    expectRefusal("SetChildrenAddresses");
    EXPECT_FALSE(Ask(channel, &IFdtChannelSubTopology::ValidateAddChild, none));
    expectRefusal("ValidateAddChild");
    EXPECT_FALSE(Ask(channel, &IFdtChannelSubTopology::ValidateRemoveChild, none));
    expectRefusal("ValidateRemoveChild");
    channel->OnAddChild(none);
    expectRefusal("OnAddChild");
    channel->OnRemoveChild(none);
    expectRefusal("OnRemoveChild");
    EXPECT_THAT(handler.Take(), IsEmpty());
}

TEST_F(Channel, ConnectsOnlyWithAProtocolThatItLists)
{
    const IFdtChannelPtr channel = AddChannel(ChannelWithCommunication, &handler);
    const auto connect = [&](const _bstr_t& protocol)
    { return Ask(channel, &IFdtCommunication::ConnectRequest, nullptr, none, protocol, none); };
    Enter(DtmState::Online);
    // AddChannel has listed HART alone. The refusal must come before the handler is asked, and the
    // warning has to name the protocol.
    EXPECT_FALSE(connect(profibus));
    EXPECT_THAT(TakeLog(), AllOf(Tells(ErrorProtocolNotSupported), HasSubstr(Text(profibus))));
    EXPECT_THAT(handler.Take(), IsEmpty());

    IChannelConfigurationPtr(channel)->AddSupportedProtocol(profibus, _bstr_t(L"Profibus"));
    // The category is written out in lower case here: the channel has to find it in its list
    // whatever case the constant uses.
    EXPECT_TRUE(connect(L"036d1499-387b-11d4-86e1-00e0987270b9"));
    const _bstr_t protocols = Fetch(channel, &IFdtCommunication::GetSupportedProtocols);
    // The indexes in these selections start at 0, so [0] is the HART entry from AddChannel and [1]
    // the one added above. The ampersand in the name shows that names are escaped when the
    // document is built.
    EXPECT_EQ(Read(protocols, L"/FDT/fdt:BusCategories/fdt:BusCategory[0]/@busCategoryName"), "HART & Co");
    EXPECT_EQ(Read(protocols, L"//fdt:BusCategory[1]/fdt:CommunicationTypeEntry/@communicationType"),
              "supported");

    // Without any protocol the two interfaces differ: the configuration method returns the error
    // as its HRESULT, while the FDT method answers with an empty string.
    const IChannelConfigurationPtr mute = CreateChannel(ChannelWithCommunication);
    _bstr_t text;
    EXPECT_EQ(mute->GetSupportedProtocolsXML(text.GetAddress()), ErrorCodeHResult(ErrorNotInitialized));
    EXPECT_STREQ(Fetch(mute, &IFdtCommunication::GetSupportedProtocols), L"");
}

TEST_F(Channel, HasNoFunctionBlockData)
{
    const IFdtChannelPtr channel = AddChannel(ChannelWithCommunication);
    // Having no data is a regular answer and not a failure: the request is declined, the document
    // has just its frame, and nothing may be logged.
    EXPECT_FALSE(Ask(channel, &IFdtFunctionBlockData::FunctionBlockDataRequest, none));
    EXPECT_THAT(Text(Fetch(channel, &IFdtFunctionBlockData::GetFailSafeData, none)),
                HasSubstr("<FDT xmlns='x-schema:FDTFailSafeDataSchema.xml'"));
    EXPECT_EQ(TakeLog(), "");

    // In this state the result is a null BSTR, unlike the empty strings that other refused calls
    // give.
    Enter(DtmState::Running);
    EXPECT_EQ(Fetch(channel, &IFdtFunctionBlockData::GetFailSafeData, none).GetBSTR(), nullptr);
}

TEST_F(Channel, OutlivesItsDtm)
{
    const IFdtChannelPtr channel = AddChannel(ChannelWithSubTopology | ChannelWithProtection, &handler);
    // The test still holds the channel when the DTM goes. Messages are dispatched and the log is
    // emptied first, so that the expectations below see the channel's own warnings.
    frame.Release();
    Bench::DispatchMessages();
    TakeLog();

    EXPECT_STREQ(Fetch(channel, &IFdtChannel::GetChannelPath), L"");
    EXPECT_THAT(TakeLog(), Tells(ErrorNotInitialized));
    EXPECT_STREQ(Fetch(channel, &IFdtChannel::GetChannelParameters, none, hart), L"");
    EXPECT_STREQ(Fetch(channel, &IChannelConfiguration::GetChannelTag), L"");
    EXPECT_FALSE(Ask(channel, &IFdtChannel::SetChannelParameters, none, hart, none));
    EXPECT_FALSE(Ask(channel, &IChannelConfiguration::IsChannelProtected));
    EXPECT_FALSE(Ask(channel, &IFdtChannelSubTopology::ValidateRemoveChild, none));
    // A notification has no answer to withhold, so it succeeds, but the handler must not hear of
    // it.
    EXPECT_EQ(IFdtChannelSubTopologyPtr(channel)->OnAddChild(none), S_OK);
    EXPECT_THAT(handler.Take(), IsEmpty());
}

// SetChannelParameters calls the frame several times on its way. In each round one of these calls
// drops the channel and the DTM, and the running call must still finish on live objects.
TEST_F(Channel, EndsACallInWhichTheFrameReleasesEverything)
{
    const _bstr_t document =
        L"<FDT xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><FDTChannel fdt:id='Bus' fdt:tag='T'/></FDT>";
    for (const std::string event : {"LockDataSet", "SaveRequest", "OnParameterChanged", "UnlockDataSet"})
    {
        SCOPED_TRACE(event);
        // The round before has released its DTM, so each round needs a new one.
        Start();
        const std::weak_ptr<void> life = dtm->life;
        // A refused lock makes the whole call answer false. At the three later events the frame
        // agrees, so the answer must be true although the DTM has been released by then.
        const bool getsLock = event != "LockDataSet";
        IFdtChannelPtr channel = AddChannel(ChannelWithProtection);
        frame.On(event,
                 [&](const Bench::Call&, Bench::Reply& reply)
                 {
                     reply.accepted = getsLock;
                     frame.Accept(event);  // the release calls the frame too
                     channel = nullptr;
                     frame.Release();
                     // The references of the test and the frame are gone here, so the running call
                     // itself has to keep the DTM alive.
                     EXPECT_FALSE(life.expired());
                 });
        VARIANT_BOOL accepted = VARIANT_FALSE;
        // The callback sets channel to null during this call, so the test keeps no reference that
        // would hide a channel ending too early.
        EXPECT_EQ(channel.GetInterfacePtr()->SetChannelParameters(none, hart, document, &accepted), S_OK);
        EXPECT_EQ(accepted == VARIANT_TRUE, getsLock);
        // What the call held must be gone once it returns; a DTM still alive here would be a
        // leaked reference.
        EXPECT_TRUE(life.expired());
        frame.Accept(event);  // in case it has not come
    }
}
}  // namespace
