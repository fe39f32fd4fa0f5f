/*
 * Checks the services that the DTM base gets from its frame, namely controls, dialogs, the dataset
 * lock and child DTMs, and the channel collection that it offers in return. The frame here can
 * answer, refuse, fail or lack an interface, and it lists the calls it gets. Create joins the DTM
 * to this frame, so whatever must differ from the start, such as a missing interface or another
 * collection class, is arranged before it.
 */
#include "tests/framework/dtm/base/TestDTM.h"

#include "framework/dtm/base/ChannelCollection.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"
#include "platform/com/ClassFactory.h"
#include "tests/support/Failure.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
// A child DTM that offers nothing but its parameters, from which the parent reads the protocols
// that it requires.
class CChild : public CComObject<IDtmParameter>
{
public:
    STDMETHODIMP GetParameters(BSTR, BSTR* result) override
    {
        *result = WriteParameters(L"Child").copy();
        return S_OK;
    }
    STDMETHODIMP SetParameters(BSTR, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
};

// The satellite library's class, which does not know how we add channels.
class CSatelliteCollection : public CComObject<IFdtChannelCollection>
{
public:
    STDMETHODIMP Item(VARIANT, IFdtChannel**) override { return E_INVALIDARG; }
    STDMETHODIMP get_Count(long* count) override
    {
        *count = 0;
        return S_OK;
    }
    STDMETHODIMP get__NewEnum(IUnknown**) override { return E_NOTIMPL; }
};

class CCountingAdministration : public CComObject<IFdtChannelCollection, IChannelDictionaryAdmin>
{
public:
    STDMETHODIMP Item(VARIANT, IFdtChannel**) override { return E_NOTIMPL; }
    STDMETHODIMP get_Count(long*) override { return E_NOTIMPL; }
    STDMETHODIMP get__NewEnum(IUnknown**) override { return E_NOTIMPL; }
    STDMETHODIMP Add(BSTR, IUnknown*) override { return E_NOTIMPL; }
    // The one method that CallChannelDictionaryAdmin should reach. The others return an error, as
    // the test does not need them.
    STDMETHODIMP Reserved8() override
    {
        ++calls;
        return S_OK;
    }

    long calls = 0;
};

struct ContainerServices : CDTMTest
{
    IFdtChannelPtr AddChannel(const _bstr_t& name)
    {
        IFdtChannelPtr channel;
        dtm->CreateChannel(channel, ChannelWithProtection, *dtm, nullptr, nullptr, 0);
        // Throws a _com_error if the name is already taken.
        dtm->AddChannel(name, channel);
        return channel;
    }

    // The false hands over the new object's first reference without adding another. The child is
    // put below the channel path, which is the tag FV-101 followed by the channel's name.
    void AddChild() { frame.AddChild("Child", IDtmParameterPtr(new CChild, false), "FV-101/Out"); }

    std::vector<std::string> GetChildren()
    {
        std::vector<_bstr_t> tags;
        // Takes the channel's name alone, not the whole path, and throws if there is no such
        // channel.
        dtm->GetChildren(L"Out", tags);
        return {tags.begin(), tags.end()};
    }
};
using Channels = ContainerServices;
}  // namespace

TEST_F(ContainerServices, RequestsReachTheFrameAndItsAnswersComeBack)
{
    Create();
    frame.Answer("UserDialog", "<Answer/>");
    EXPECT_TRUE(dtm->OpenActiveXControlRequest(L"<Call/>"));
    EXPECT_TRUE(dtm->CloseActiveXRequest(L"Control", false));
    EXPECT_EQ(Text(dtm->UserDialog(L"<Question/>")), "<Answer/>");
    EXPECT_THAT(frame.TakeCalls(),
                ElementsAre("OpenActiveXControlRequest(<Call/>)", "CloseActiveXControlRequest(Control)",
                            "UserDialog(<Question/>)"));

    // To refuse is to answer no in a call that succeeds; to fail is to return an error. The caller
    // of these services sees false or an empty result in both cases, and the log tells what went
    // wrong.
    for (const char* method : {"OpenActiveXControlRequest", "CloseActiveXControlRequest", "LockDataSet"})
        frame.Refuse(method);
    for (const char* method : {"UserDialog", "GetChildNodes"}) frame.Fail(method);
    std::vector<_bstr_t> children;
    dtm->GetLinkedDTMs(frame.GetSystemTag(), L"Path", children);
    EXPECT_FALSE(dtm->OpenActiveXControlRequest(L"<Call/>"));
    EXPECT_FALSE(dtm->CloseActiveXRequest(L"Control", false));
    EXPECT_FALSE(dtm->LockDataSet());
    EXPECT_EQ(Text(dtm->UserDialog(L"<Question/>")), "");
    EXPECT_FALSE(dtm->GetDTMForSystemTag(L"Nobody"));
    EXPECT_THAT(TakeLog(LOG_LEVEL_WARNING),
                AllOf(HasSubstr("GetChildNodes failed!"), HasSubstr("CloseActiveXControlRequest failed!"),
                      HasSubstr("Cannot lock DTM dataset"), HasSubstr("UserDialog failed!"),
                      HasSubstr("SystemTag not found!")));
}

TEST_F(ContainerServices, FrameMayLackItsOptionalInterfaces)
{
    for (const IID& id : {__uuidof(IFdtActiveX), __uuidof(IFdtDialog), __uuidof(IFdtTopology)})
        frame.LeaveOut(id);
    Create();
    // The channel has to exist, or GetChildren would end with ErrorChannelNotFound before it needs
    // the missing interface.
    AddChannel(L"Out");

    std::vector<_bstr_t> children;
    dtm->GetLinkedDTMs(frame.GetSystemTag(), L"Path", children);
    EXPECT_FALSE(dtm->OpenActiveXControlRequest(L"<Call/>"));
    EXPECT_FALSE(dtm->CloseActiveXRequest(L"Control", false));
    EXPECT_EQ(Text(dtm->UserDialog(L"<Question/>")), "");
    EXPECT_FALSE(dtm->IsProtocolRequired(L"Child", ProtocolId));
    EXPECT_FALSE(dtm->ReleaseDTMForSystemTag(L"Child"));
    // Here a missing interface is an error, while the services above just answer false or nothing.
    // None of them writes to the log.
    EXPECT_EQ(GetFailure([&] { GetChildren(); }).GetErrorCode(), ErrorInterfaceNotSupported);
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(ContainerServices, DecoupledCloseComesAfterThePresentCall)
{
    Create();
    // The answer is true before the frame has been asked, so it says nothing about whether the
    // frame will close the control.
    EXPECT_TRUE(dtm->CloseActiveXRequest(L"Control", true));
    EXPECT_THAT(frame.TakeCalls(), IsEmpty());

    // The request waits in this thread's message queue, so it goes out only when messages are
    // handled.
    Bench::DispatchMessages();
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("CloseActiveXControlRequest(Control)"));
}

TEST_F(ContainerServices, ChildIsAskedForItsProtocolsAndGivenBack)
{
    Create();
    AddChild();

    EXPECT_TRUE(dtm->IsProtocolRequired(L"Child", L"036d1691-387b-11d4-86e1-00e0987270b9"));
    // The child is fetched just for the question and given back at once.
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("GetDtmForSystemTag(Child)", "ReleaseDtmForSystemTag(Child)"));
    EXPECT_FALSE(dtm->IsProtocolRequired(L"Child", L"Other"));

    std::vector<_bstr_t> children;
    dtm->GetLinkedDTMs(frame.GetSystemTag(), L"FV-101/Out", children);
    EXPECT_THAT(children, ElementsAre(_bstr_t(L"Child")));
    // By then each child that was fetched, also by GetLinkedDTMs, must have been given back, or
    // the end of the DTM would log the imbalance.
    frame.Release();
    EXPECT_THAT(TakeLog(LOG_LEVEL_WARNING), testing::Not(HasSubstr("Imbalance")));
}

TEST_F(ContainerServices, EachEndWarnsOfAChildThatIsNotGivenBack)
{
    Create();
    AddChild();
    ASSERT_TRUE(dtm->GetDTMForSystemTag(L"Child"));
    // The count of fetched children is shared by the DTMs of the process: another one, which has
    // fetched nothing itself, warns when it ends. The second round shows that the warning does not
    // reset the count.
    for (int round = 0; round < 2; ++round)
    {
        CDTMBase other;
        other.Initialize(nullptr, nullptr);
        other.Terminate();
        EXPECT_THAT(TakeLog(LOG_LEVEL_WARNING), HasSubstr("Imbalance between GetDTMForSystemTag"));
    }
    // Brings the shared count back to even, so that later tests get no warning from this one.
    EXPECT_TRUE(dtm->ReleaseDTMForSystemTag(L"Child"));
}

TEST_F(ContainerServices, ChildrenComeAndGoBelowAChannel)
{
    Create();
    // There is no channel yet, and this is reported before the frame is asked for children.
    EXPECT_EQ(GetFailure([&] { GetChildren(); }).GetErrorCode(), ErrorChannelNotFound);
    AddChannel(L"Out");
    AddChild();

    EXPECT_EQ(Text(dtm->CreateChild(L"Out", L"<Description/>")), "Child-1");
    EXPECT_THAT(GetChildren(), ElementsAre("Child", "Child-1"));
    dtm->DeleteChild(L"Out", L"Child");
    EXPECT_THAT(GetChildren(), ElementsAre("Child-1"));

    // The same elements under a prefix instead of a default namespace. The reader must go by the
    // namespace and not by the names as written.
    frame.Answer("GetChildNodes", "<p:FDT xmlns:p='x-schema:DTMSystemTagListSchema.xml'><p:DtmSystemTagList>"
                                  "<p:DtmSystemTag systemTag='Child-2'/></p:DtmSystemTagList></p:FDT>");
    EXPECT_THAT(GetChildren(), ElementsAre("Child-2")) << "whatever the prefix";

    frame.Refuse("CreateChild");
    frame.Fail("GetChildNodes", E_FAIL);
    const auto getReason = [](const auto& call) { return Text(GetFailure(call).GetAdditionalText()); };
    // A refusal shows hr=0, because the call itself succeeded. The failed call below shows E_FAIL,
    // 0x80004005, as a signed number: -2147467259.
    EXPECT_EQ(getReason([&] { dtm->CreateChild(L"Out", {}); }), "IFdtTopology::CreateChild hr=0");
    EXPECT_EQ(getReason([&] { dtm->DeleteChild(L"Out", L"Nobody"); }), "IFdtTopology::DeleteChild hr=0");
    EXPECT_EQ(getReason([&] { GetChildren(); }), "IFdtTopology::GetChildren hr=-2147467259");
}

TEST_F(Channels, FrameFindsThemByNameAndPositionAndInTheParameters)
{
    Create();
    AddChannel(L"In");
    AddChannel(L"Out");
    EXPECT_THROW(AddChannel(L"Out"), _com_error);

    IFdtChannelCollectionPtr channels;
    Get<IDtmChannelPtr>()->GetChannels(&channels);
    // A number is a position that starts at 1 and a string is a name. So 0 and 3 lie outside the
    // two channels, the string "1" is no position, and an empty key finds nothing.
    const auto getPath = [&](const _variant_t& key)
    {
        IFdtChannelPtr channel;
        return SUCCEEDED(channels->Item(key, &channel)) ? Text(Fetch(channel, &IFdtChannel::GetChannelPath))
                                                        : "none";
    };
    EXPECT_EQ(getPath(1L), "FV-101/In");
    EXPECT_EQ(getPath(2L), "FV-101/Out");
    EXPECT_EQ(getPath(L"Out"), "FV-101/Out");
    for (const _variant_t& key : {_variant_t(0L), _variant_t(3L), _variant_t(L"1"), _variant_t()})
        EXPECT_EQ(getPath(key), "none");

    const _bstr_t parameters = Fetch(frame.GetDtm(), &IDtmParameter::GetParameters, nullptr);
    EXPECT_EQ(
        Text(CXMLUtilities::GetNodeValue(LoadXml(parameters), L"//fdt:ChannelReference[1]/@idref", false)),
        "Out");
}

TEST_F(Channels, ForEachGoesThroughThem)
{
    Create();
    // Fetched once, before there are channels. The collection must show those added later.
    IFdtChannelCollectionPtr channels;
    Get<IDtmChannelPtr>()->GetChannels(&channels);
    const auto getPaths = [&]
    {
        std::vector<std::string> paths;
        DISPPARAMS none{};
        _variant_t found;
        // Asks for the enumerator in the way a scripting language does for its For Each loop.
        channels->Invoke(DISPID_NEWENUM, IID_NULL, 0, DISPATCH_METHOD | DISPATCH_PROPERTYGET, &none, &found,
                         nullptr, nullptr);
        const _com_ptr_t<_com_IIID<IEnumVARIANT, &__uuidof(IEnumVARIANT)>> enumerator = IUnknownPtr(found);
        // Next returns S_FALSE at the end. The variant is cleared after each round, because Next
        // overwrites it without releasing what it holds.
        for (_variant_t channel; enumerator->Next(1, &channel, nullptr) == S_OK; channel.Clear())
            paths.push_back(Text(Fetch(channel, &IFdtChannel::GetChannelPath)));
        return paths;
    };
    EXPECT_THAT(getPaths(), IsEmpty());
    AddChannel(L"In");
    AddChannel(L"Out");
    EXPECT_THAT(getPaths(), ElementsAre("FV-101/In", "FV-101/Out"));
}

TEST_F(Channels, SatellitesCollectionGoesBeforeOurs)
{
    IUnknownPtr factory;
    GetClassFactory<CSatelliteCollection>(IID_PPV_ARGS(&factory));
    DWORD registration = 0;
    // A class object registered in the process is found before the one in the registry, so a
    // request for the channel dictionary gets the class above.
    ASSERT_EQ(CoRegisterClassObject(CLSID_ChannelDictionary, factory, CLSCTX_INPROC_SERVER,
                                    REGCLS_MULTIPLEUSE, &registration),
              S_OK);
    Create();
    // The DTM already has its collection after Create, so the registration can go before the
    // channel is added.
    CoRevokeClassObject(registration);

    // This collection lacks the administration interface. Neither adding a channel nor the
    // administration call may throw because of that.
    AddChannel(L"Out");
    dtm->CallChannelDictionaryAdmin();
    long count = -1;
    dtm->GetChannelCollection()->get_Count(&count);
    // The DTM's own collection would count 1 here, so 0 shows that the satellite's is in use.
    EXPECT_EQ(count, 0);
}

TEST_F(Channels, CallReachesTheCollectionsAdministration)
{
    struct : CDTMBase
    {
        // A member initializer, so the collection exists before Initialize can ask for it. The
        // pointer returned below takes over its first reference, and this one is only for looking
        // at the count.
        CCountingAdministration* const collection = new CCountingAdministration;
        IFdtChannelCollectionPtr OnCreateChannelCollection() override { return {collection, false}; }
    } base;
    ASSERT_TRUE(base.Initialize(nullptr, nullptr));

    base.CallChannelDictionaryAdmin();
    // Read before Terminate, after which the collection may no longer exist.
    EXPECT_EQ(base.collection->calls, 1);
    base.Terminate();
}
