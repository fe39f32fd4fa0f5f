/*
 * Checks how a channel and the DTM's list of linked DTMs deal with children: whether one may be
 * added, when it is fetched from the frame, how it is listed and how it gets a new address. The
 * fixture registers children with the frame under system tags, and the code under test finds them
 * there and reads their parameter documents. A test therefore shapes a child by changing its
 * document first and calling the channel or Refresh afterwards. The last two tests need no frame
 * and check the device list and the bus information factory by themselves.
 */
#include "tests/framework/channel/Gateway.h"

#include "framework/HART/SlaveAddressInfo.h"
#include "framework/Profibus/MasterSlaveBusInfo.h"
#include "framework/channel/DtmDeviceList.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLSelection.h"
#include "tests/support/Failure.h"
#include "tests/support/ScopedSchema.h"

namespace
{
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// A child DTM is its parameter document.
class CChild final : public CComObject<IDtmParameter>
{
public:
    CChild(const _bstr_t& tag, const _bstr_t& address) { Describe(tag, address, L""); }

    // The arguments go into the document as they are, so they must already be valid XML text. The
    // address is a whole element such as <SlaveAddress slaveAddress='7'/>, and categories is a run
    // of elements from Category or empty.
    void Describe(const _bstr_t& tag, const _bstr_t& address, const _bstr_t& categories)
    {
        document =
            L"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
            L"<fdt:DtmDeviceType><fdt:VersionInformation name='Transmitter'/><fdt:BusCategories>" +
            categories + L"</fdt:BusCategories></fdt:DtmDeviceType><DtmDevice fdt:tag='" + tag +
            L"'><BusInformation>" + address + L"</BusInformation></DtmDevice></FDT>";
    }

    STDMETHODIMP GetParameters(BSTR path, BSTR* result) override
    {
        EXPECT_STREQ(path, L"FDT");
        *result = document.copy();
        // The caller owns the copy. A null document has nothing to copy and makes the call fail,
        // which is how a test gets a child that cannot be read.
        return *result ? S_OK : E_FAIL;
    }
    STDMETHODIMP SetParameters(BSTR, BSTR text, VARIANT_BOOL* accepted) override
    {
        *accepted = accepts ? VARIANT_TRUE : VARIANT_FALSE;
        // The answer and the deed are separate: with accepts set and keeps cleared, the child says
        // yes and still has its old document.
        if (accepts && keeps) document = text;
        return S_OK;
    }

    _bstr_t document;
    bool accepts = true;
    bool keeps = true;
};

// Before the frame, which holds them to its end.
struct Transmitters
{
    CChild first{L"{PT-7}", L"<SlaveAddress slaveAddress='7'/>"};
    CChild second{L"PT-8", L"<SlaveAddress slaveAddress='8'/>"};
};

// The order of the bases matters. They are destroyed in reverse, so the fixture closes the frame
// while the two children still exist.
struct Children : Transmitters, CGatewayTest
{
    Children()
    {
        // The two entries that cannot be read stand between the two that can, so a list that
        // stopped at the first failure would lose the second transmitter. "no DTM" has no object
        // at all, and "no parameters" has one without IDtmParameter.
        frame.AddChild("first", first.GetOwnUnknown(), "FV-101/Bus");
        frame.AddChild("no DTM", nullptr, "FV-101/Bus");
        frame.AddChild("no parameters", frame.GetContainer(), "FV-101/Bus");
        frame.AddChild("second", second.GetOwnUnknown(), "FV-101/Bus");
    }

    // Without a type the category gets no CommunicationTypeEntry. Category(hart) gives a bare
    // BusCategory element, while Category(hart, L"required") has the entry inside.
    static _bstr_t Category(const _bstr_t& id, const _bstr_t& type = {})
    {
        const _bstr_t entry = L"<fdt:CommunicationTypeEntry communicationType='" + type + L"'/>";
        return L"<fdt:BusCategory busCategory='" + id + L"'>" + (type.length() ? entry : type) +
               L"</fdt:BusCategory>";
    }

    // Returns the DTM's own list and not a copy, so a later Refresh also changes what an earlier
    // result shows.
    CLinkedDTMList& Refresh(const _bstr_t& category)
    {
        dtm->GetLinkedDTMList().Refresh(frame.GetSystemTag(), L"FV-101/Bus", category);
        return dtm->GetLinkedDTMList();
    }

    const _bstr_t firstTag = L"first";
};

TEST_F(Children, MayBeAddedWhenTheyNeedAProtocolOfTheChannel)
{
    const IFdtChannelPtr channel = AddChannel(ChannelWithSubTopology, &handler);
    // Rewrites the first child's document and then asks by its system tag, so each question meets
    // the categories just given.
    const auto mayAdd = [&](const _bstr_t& categories)
    {
        first.Describe(L"", L"", categories);
        return Ask(channel, &IFdtChannelSubTopology::ValidateAddChild, firstTag);
    };
    EXPECT_FALSE(mayAdd(L""));
    // HART is what this child offers and Profibus what it needs, so the HART of the channel is no
    // match.
    EXPECT_FALSE(mayAdd(Category(hart, L"supported") + Category(profibus, L"required")));
    EXPECT_THAT(TakeLog(), Tells(ErrorProtocolNotSupported));
    // A child without an object and one without the needed interface are told apart by their error
    // codes.
    EXPECT_FALSE(Ask(channel, &IFdtChannelSubTopology::ValidateAddChild, _bstr_t(L"no DTM")));
    EXPECT_THAT(TakeLog(), Tells(ErrorDtmNotInTopology));
    EXPECT_FALSE(Ask(channel, &IFdtChannelSubTopology::ValidateAddChild, _bstr_t(L"no parameters")));
    EXPECT_THAT(TakeLog(), Tells(ErrorInterfaceNotSupported));
    // These refusals were all the channel's own: the handler is asked only once the protocol fits.
    EXPECT_THAT(handler.Take(), IsEmpty());

    // A category without an entry counts as a need.
    EXPECT_TRUE(mayAdd(Category(hart)));
    EXPECT_THAT(handler.Take(), ElementsAre("Bus may add"));
    // One fitting protocol is enough, even if it comes second.
    EXPECT_TRUE(mayAdd(Category(profibus) + Category(hart, L"required")));
    // A fitting protocol does not overrule the handler's no.
    handler.accepts = false;
    EXPECT_FALSE(mayAdd(Category(hart)));
}

TEST_F(Children, AreTakenFromTheFrameOnlyWhenTheHandlerNeedsThem)
{
    const IFdtChannelSubTopologyPtr channel = AddChannel(ChannelWithSubTopology, &handler);
    // The handler's default callback leaves the proxy alone, so neither call may cost the frame
    // anything. The channel without a handler must refuse without a warning.
    channel->OnAddChild(firstTag);
    EXPECT_TRUE(Ask(channel, &IFdtChannelSubTopology::ValidateRemoveChild, firstTag));
    EXPECT_FALSE(
        Ask(CreateChannel(ChannelWithSubTopology), &IFdtChannelSubTopology::ValidateRemoveChild, firstTag));
    EXPECT_THAT(frame.TakeMethods(), IsEmpty());
    EXPECT_EQ(TakeLog(), "");

    // The second LoadDTM must reuse the first one's DTM, and the exception must not keep it from
    // being given back. The frame therefore sees one fetch and one release.
    handler.onChild = [](CDTMProxy& child)
    {
        child.LoadDTM();
        child.LoadDTM();
        throw std::runtime_error("the handler has failed");
    };
    // The handler's exception must not cross the COM boundary, so the caller still gets S_OK.
    EXPECT_EQ(channel->OnRemoveChild(firstTag), S_OK);
    EXPECT_THAT(frame.TakeCalls(), ElementsAre("GetDtmForSystemTag(first)", "ReleaseDtmForSystemTag(first)"));
    EXPECT_THAT(handler.Take(), ElementsAre("Bus added", "Bus may remove", "Bus removed"));
}

TEST_F(Children, AreListedAsFarAsTheyCanBeRead)
{
    // The second Refresh has to replace the entries of the first: the size stays 2 and does not
    // become 4.
    Refresh(hart);
    const CLinkedDTMList& list = Refresh(hart);
    ASSERT_EQ(list.GetSize(), 2);
    EXPECT_EQ(Text(list.GetAt(0)->GetTag()), "{PT-7}");
    EXPECT_EQ(Text(list.GetAt(0)->GetDeviceTypeName()), "Transmitter");
    EXPECT_EQ(Read(list.GetAt(1)->GetBusInformation(), L"//@slaveAddress"), "8");
    // An index past the end carries an error code, and a negative one can be caught as
    // std::out_of_range.
    EXPECT_EQ(GetFailure([&] { list.GetAt(2); }).GetErrorCode(), ErrorInvalidIndex);
    EXPECT_THROW(list.GetAt(-1), std::out_of_range);

    // With a null document GetParameters fails. This child drops out with a warning, and the other
    // stays listed.
    first.document = _bstr_t();
    EXPECT_EQ(Refresh(hart).GetSize(), 1);
    EXPECT_THAT(TakeLog(), Tells(ErrorInvalidXml));

    // A category without a known form fails as a whole instead of giving an empty list, and so
    // does a list that belongs to no DTM.
    EXPECT_EQ(GetFailure([&] { Refresh(L"Ethernet"); }).GetErrorCode(), ErrorProtocolNotSupported);
    EXPECT_EQ(GetFailure([&] { CLinkedDTMListImpl().Refresh({}, {}, hart); }).GetErrorCode(),
              ErrorNotInitialized);
}

TEST_F(Children, GetANewAddressOnlyIfTheyKeepIt)
{
    const auto address = [](const _bstr_t& number)
    {
        return L"<BusInformation xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><MasterSlaveBus busAddress='" +
               number + L"' busMasterConfigurationPart='0A' fdt:readAccess='1'/></BusInformation>";
    };
    first.Describe(L"{PT-7}", L"<MasterSlaveBus busAddress='3' busMasterConfigurationPart=''/>", L"");
    CLinkedDTM& entry = *Refresh(profibus).GetAt(0);
    // The new address has to arrive in the child's document while the rest, such as the tag, stays
    // as it was.
    entry.SetBusInformation(address(L"12"));
    EXPECT_EQ(Read(first.document, L"/FDT/DtmDevice/BusInformation/MasterSlaveBus/@busAddress"), "12");
    EXPECT_EQ(Read(first.document, L"//DtmDevice/@fdt:tag"), "{PT-7}");
    EXPECT_EQ(Read(entry.GetBusInformation(), L"//@fdt:readAccess"), "1");

    // The first round has a child that says yes but keeps its old document, which shows only when
    // the document is read again. In the second the child says no. Both give the same error code,
    // but just the second has SetParameterDocument in its location, and the entry must stay at 12
    // both times.
    for (bool* lacks : {&first.keeps, &first.accepts})
    {
        *lacks = false;
        const CBaseException failure = GetFailure([&] { entry.SetBusInformation(address(L"13")); });
        EXPECT_EQ(failure.GetErrorCode(), ErrorParameterDocumentRefused);
        EXPECT_EQ(Text(failure.GetLocation()).find("SetParameterDocument") == std::string::npos,
                  first.accepts);
        EXPECT_EQ(Read(entry.GetBusInformation(), L"//@busAddress"), "12");
    }
}

TEST_F(Children, GetTheirAddressesInAListThatIsValidBeforeAndAfter)
{
    // The address is an int under this schema, so "x" makes a document invalid.
    const CScopedSchema schema(
        L"DTMDeviceListSchema.xml",
        "<ElementType name='Device' content='empty' model='closed'>"
        "<AttributeType name='address' dt:type='int'/><attribute type='address'/></ElementType>"
        "<ElementType name='DeviceList' content='eltOnly'><element type='Device'/></ElementType>"
        "<ElementType name='FDT' content='eltOnly'><element type='DeviceList'/></ElementType>");

    // The first address goes into the document passed in, and the handler writes the second one
    // over it. The channel's validation can thus be made to fail before the handler's change or
    // after it.
    const auto assign = [&](IUnknown* channel, const _bstr_t& before, const _bstr_t& after)
    {
        // The lambda refers to the argument after, which lives as long as this call, so it is set
        // anew each time.
        handler.onDevices = [&](CDtmDeviceList& list)
        { CXMLUtilities::SetAttribute(list.GetDevices().at(0)->GetNode(), L"address", after); };
        return Fetch(channel, &IFdtChannelSubTopology2::SetChildrenAddresses,
                     L"<FDT xmlns='x-schema:DTMDeviceListSchema.xml'><DeviceList><Device address='" + before +
                         L"'/></DeviceList></FDT>");
    };
    const IFdtChannelPtr channel = AddChannel(ChannelWithSubTopology, &handler);
    EXPECT_EQ(Read(assign(channel, L"0", L"5"), L"//Device/@address"), "5");
    EXPECT_STREQ(assign(channel, L"x", L"5"), L"");
    EXPECT_STREQ(assign(channel, L"0", L"x"), L"");
    EXPECT_THAT(TakeLog(), HasSubstr("XML validation at -->CChannel::SetChildrenAdresses<-- failed!"));
    EXPECT_STREQ(assign(CreateChannel(ChannelWithSubTopology), L"0", L"5"), L"");
}

TEST(DtmDeviceList, FindsItsDevicesUnderAnyPrefix)
{
    // The $ stands for the namespace of the device list schema. Devices count without a namespace
    // or in this one under any prefix, but not in a foreign one or outside a DeviceList. The
    // expected text joins the digits found, so two devices give "12".
    const std::pair<const wchar_t*, const char*> cases[] = {
        {L"<FDT><DeviceList><Device>1</Device><Device>2</Device></DeviceList></FDT>",       "12"},
        {L"<FDT xmlns='$'><DeviceList><!-- 3 --><Device>4</Device></DeviceList></FDT>",     "4" },
        {L"<x:FDT xmlns:x='$'><x:DeviceList><x:Device>5</x:Device></x:DeviceList></x:FDT>", "5" },
        {L"<FDT xmlns='other'><DeviceList><Device>6</Device></DeviceList></FDT>",           ""  },
        {L"<FDT><Device>7</Device><List><Device>8</Device></List><DeviceList/></FDT>",      ""  },
    };
    CDtmDeviceList list;  // nothing may stay from the case before
    for (const auto& [document, expected] : cases)
    {
        list.SetXML(CStringUtilities::Replace(document, L"$", L"x-schema:DTMDeviceListSchema.xml"));
        std::string found;
        for (const auto& device : list.GetDevices()) found += Text(GetText(device->GetNode()));
        EXPECT_EQ(found, expected);
    }
    // The failed load also drops the document of the last case, so GetXML has nothing to return
    // afterwards.
    EXPECT_EQ(GetFailure([&] { list.SetXML(L"no XML"); }).GetErrorCode(), ErrorInvalidXml);
    EXPECT_EQ(GetFailure([&] { list.GetXML(); }).GetErrorCode(), ErrorNotInitialized);
    EXPECT_EQ(GetFailure([&] { list.AddDtmDevice(nullptr); }).GetErrorCode(), ErrorInvalidArgument);
}

TEST(BusInformationFactory, MakesTheFormOfABusCategory)
{
    // A category is found in either case, but not with braces around it.
    const auto hart = CreateBusInformation(L"036d1498-387b-11d4-86e1-00e0987270b9");
    const auto profibus = CreateBusInformation(L"036D1499-387B-11D4-86E1-00E0987270B9");
    ASSERT_TRUE(dynamic_cast<CSlaveAddressInfo*>(hart.get()));
    ASSERT_TRUE(dynamic_cast<CMasterSlaveBusInfo*>(profibus.get()));
    // Asked both ways, because each form has to notice that the other is of a different kind.
    EXPECT_FALSE(hart->IsEqual(*profibus));
    EXPECT_FALSE(profibus->IsEqual(*hart));
    EXPECT_FALSE(CreateBusInformation(L"{036D1498-387B-11D4-86E1-00E0987270B9}"));

    // Other names can be registered with a prototype, and here the case of the letters does count.
    BusInfoPrototypes[L"WirelessHART"] = hart->Clone();
    EXPECT_TRUE(CreateBusInformation(L"WirelessHART"));
    EXPECT_FALSE(CreateBusInformation(L"wirelesshart"));
    // The prototypes live outside this test, so the entry must not stay for the next one.
    BusInfoPrototypes.clear();
}
}  // namespace
