/*
 * Checks how a channel configuration merges two sources: the document that the DTM passes to
 * SetParameterXML and the one that the frame passes to SetChannelParameters. AddDescribedChannel
 * prepares a channel with the DTM's values, and Get and Set play the part of the frame. The
 * channel needs its id before it takes parameters. The tag, the protection and the frame
 * application tag assigned by the frame are stored in the project and take precedence, while the
 * unit stays the DTM's. Refused parameters leave the tag as it was and are reported to the frame.
 */
#include "tests/framework/channel/Gateway.h"

namespace
{
using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

struct ChannelConfiguration : CGatewayTest
{
    static _bstr_t Document(const _bstr_t& attributes)
    {
        return L"<FDT xmlns='x-schema:FdtFFChannelParameterSchema.xml' "
               L"xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><FDTChannel " +
               attributes + L"/></FDT>";
    }

    IChannelConfigurationPtr AddDescribedChannel(DWORD flags = ChannelWithProtection)
    {
        // The channel's own id, Bus, stays in force: it is read back in place of the question mark
        // in described.
        const IChannelConfigurationPtr channel = AddChannel(flags, &handler);
        EXPECT_EQ(channel->SetParameterXML(described), S_OK);
        TakeLog();
        return channel;
    }

    _bstr_t Get(IUnknown* channel, const _bstr_t& protocol)
    {
        return Fetch(channel, &IFdtChannel::GetChannelParameters, none, protocol);
    }
    bool Set(IUnknown* channel, const _bstr_t& protocol, const _bstr_t& document)
    {
        return Ask(channel, &IFdtChannel::SetChannelParameters, none, protocol, document);
    }

    // Differs from assigned in each attribute, so a value read back tells which of the two it came
    // from.
    const _bstr_t described = Document(
        L"fdt:id='?' fdt:tag='PV' protectedByChannelAssignment='0' frameApplicationTag='' unit='bar'");
    const _bstr_t assigned = Document(L"fdt:id='Bus' fdt:tag='PT-7' protectedByChannelAssignment='true' "
                                      L"frameApplicationTag='AI 3' unit='psi'");
};

TEST_F(ChannelConfiguration, TakesItsIdOnceAndBeforeTheParameters)
{
    const IChannelConfigurationPtr channel = CreateChannel(0);
    _bstr_t text;
    EXPECT_EQ(channel->SetParameterXML(described), ErrorCodeHResult(ErrorNotInitialized));
    EXPECT_EQ(channel->GetParameterXML(text.GetAddress()), ErrorCodeHResult(ErrorNotInitialized));

    // An empty id is ignored, the first A is taken, and the second A changes nothing; unlike a
    // different id, none of them is logged.
    for (const wchar_t* id : {L"", L"A", L"A"}) channel->SetChannelId(_bstr_t(id));
    EXPECT_EQ(TakeLog(), "");
    channel->SetChannelId(_bstr_t(L"B"));
    EXPECT_THAT(TakeLog(), HasSubstr("Channel ID ignored. Already set!"));
    EXPECT_EQ(Text(Fetch(channel, &IChannelConfiguration::GetChannelId)), "A");
    EXPECT_EQ(Text(Fetch(channel, &IChannelConfiguration::GetChannelTag)), "CHANNEL_TAG");

    // The tag is stored under a key that contains the channel id. SetChannelTag takes a slash
    // here, while SetParameterXML refuses one.
    channel->SetChannelTag(_bstr_t(L"a/b"));
    EXPECT_EQ(Text(dtm->GetPersistenceManager().GetRepository().GetItem(L"ChannelProperty::A::tag")), "a/b");
}

TEST_F(ChannelConfiguration, KeepsItsDocumentWhenTheDtmBringsABadOne)
{
    const IChannelConfigurationPtr channel = AddDescribedChannel();
    EXPECT_EQ(channel->SetParameterXML(_bstr_t(L"no XML")), ErrorCodeHResult(ErrorInvalidXml));
    // The caller gets the general error; the actual cause, the slash in the tag, goes to the log.
    EXPECT_EQ(channel->SetParameterXML(Document(L"fdt:tag='a/b'")), ErrorCodeHResult(ErrorInvalidXml));
    EXPECT_THAT(TakeLog(), Tells(ErrorInvalidTag));

    const _bstr_t document = Fetch(channel, &IChannelConfiguration::GetParameterXML);
    EXPECT_EQ(Read(document, L"//@fdt:tag"), "PV");
    EXPECT_EQ(Read(document, L"//@fdt:id"), "Bus");
}

TEST_F(ChannelConfiguration, StoresWhatTheFrameAssignsInTheProject)
{
    EXPECT_TRUE(Set(AddDescribedChannel(), hart, assigned));
    EXPECT_FALSE(frame.IsLocked());
    frame.SaveLate();  // the project must have it by now, not through the release
    frame.Release();
    frame.SaveLate(false);

    // A new DTM describes its channel with the old tag and no protection; after Open the values
    // assigned by the frame must show instead.
    frame.Attach(Make());
    const IChannelConfigurationPtr channel = AddDescribedChannel();
    frame.Open(frame.GetDtm());
    const _bstr_t document = Get(channel, hart);
    EXPECT_EQ(Read(document, L"//@fdt:tag"), "PT-7");
    EXPECT_EQ(Read(document, L"//@protectedByChannelAssignment"), "1");
    EXPECT_EQ(Read(document, L"//@frameApplicationTag"), "AI 3");
    EXPECT_EQ(Read(document, L"//@unit"), "bar") << "the rest stays the DTM's";

    // Once the frame has protected the channel, the DTM can no longer replace its parameters.
    EXPECT_EQ(channel->SetParameterXML(described), ErrorCodeHResult(ErrorChannelProtected));
    // Attributes left out of the document keep their stored value, so AI 3 outlives the end of the
    // protection.
    EXPECT_TRUE(Set(channel, hart, Document(L"fdt:id='Bus' protectedByChannelAssignment='0'")));
    EXPECT_FALSE(Ask(channel, &IChannelConfiguration::IsChannelProtected));
    EXPECT_EQ(Read(Get(channel, hart), L"//@frameApplicationTag"), "AI 3");
}

TEST_F(ChannelConfiguration, TakesParametersWithPrefixesOfTheFrameItself)
{
    const IChannelConfigurationPtr channel = AddDescribedChannel();
    EXPECT_TRUE(
        Set(channel, hart,
            L"<p:FDT xmlns:p='x-schema:FdtFFChannelParameterSchema.xml' "
            L"xmlns:q='x-schema:FDTDataTypesSchema.xml'><p:FDTChannel q:id='Bus' q:tag='PT-7'/></p:FDT>"));
    EXPECT_EQ(Read(Get(channel, hart), L"//@fdt:tag"), "PT-7");
}

TEST_F(ChannelConfiguration, KeepsOnlyTheTagWithoutTheProtectionFlag)
{
    const IChannelConfigurationPtr channel = AddDescribedChannel(ChannelWithCommunication);
    // Without ChannelWithProtection the call still succeeds, but the protection and the frame
    // application tag are dropped.
    EXPECT_TRUE(Set(channel, hart, assigned));
    EXPECT_FALSE(Ask(channel, &IChannelConfiguration::IsChannelProtected));
    EXPECT_EQ(Read(Get(channel, hart), L"//@fdt:tag"), "PT-7");
    EXPECT_EQ(Read(Get(channel, hart), L"//@frameApplicationTag"), "");
}

TEST_F(ChannelConfiguration, TellsTheFrameWhenItRefusesParameters)
{
    const IChannelConfigurationPtr channel = AddDescribedChannel();
    const auto expectRefusal =
        [&](const testing::Matcher<std::string>& reason, const _bstr_t& protocol, const _bstr_t& document)
    {
        SCOPED_TRACE(Text(document));
        EXPECT_FALSE(Set(channel, protocol, document));
        EXPECT_THAT(TakeLog(), reason);
        EXPECT_THAT(frame.TakeCalls(), Contains(Tells(ErrorChannelParametersRefused)).Times(1));
        EXPECT_FALSE(frame.IsLocked());
        // Even a valid tag next to a bad flag is not taken over, so the document must be checked
        // before its tag is applied.
        EXPECT_EQ(Text(Fetch(channel, &IChannelConfiguration::GetChannelTag)), "PV");
    };
    expectRefusal(Tells(ErrorInvalidXml), hart, L"no XML");
    expectRefusal(Tells(ErrorInvalidXml), hart, Document(L"fdt:id='bus' fdt:tag='T'"));
    expectRefusal(Tells(ErrorInvalidTag), hart, Document(L"fdt:id='Bus' fdt:tag='a/b'"));
    expectRefusal(HasSubstr("Input format"), hart,
                  Document(L"fdt:id='Bus' fdt:tag='T' protectedByChannelAssignment='yes'"));
    expectRefusal(Tells(ErrorProtocolNotSupported), profibus, assigned);
    // The handler goes on refusing in the two cases after its own, so their errors show that the
    // lock and the state are decided before its answer counts.
    handler.accepts = false;
    expectRefusal(Tells(ErrorChannelParametersRefused), hart, assigned);
    frame.Refuse("LockDataSet");
    expectRefusal(Tells(ErrorCannotLockDataSet), hart, assigned);
    Enter(DtmState::NewEnabled);
    expectRefusal(Tells(ErrorRejectedByStateMachine), hart, assigned);
}

TEST_F(ChannelConfiguration, DescribesItselfUnlessTheHandlerDoes)
{
    const IChannelConfigurationPtr channel = AddDescribedChannel();
    // The handler supplies nothing here, so the channel builds a basic document from its tag and
    // id and logs a hint.
    const _bstr_t basic = Get(channel, profibus);
    EXPECT_EQ(Read(basic, L"/FDT/FDTBasicChannel/@fdt:tag"), "PV");
    EXPECT_EQ(Read(basic, L"/FDT/FDTBasicChannel/@fdt:id"), "Bus");
    EXPECT_THAT(TakeLog(), AllOf(HasSubstr("Did you forget"), Not(HasSubstr("Level: 1"))));

    handler.parameters = L"Its own";
    EXPECT_STREQ(Get(channel, hart), L"Its own");
    // This word from the handler reaches the frame as an empty text, whereas the text before it
    // was passed on unchanged.
    handler.parameters = L"unSupported";
    EXPECT_STREQ(Get(channel, hart), L"");
}
}  // namespace
