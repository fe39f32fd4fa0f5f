/*
 * Checks the parameter document of a DTM, which is brought up to date at each GetParameters call
 * from an owner. The fixture is that owner: it supplies status, device type, dirty flag, channels
 * and bus information from plain members, so a test changes a member, asks again and compares the
 * parsed XML. The COM classes at the top stand in for channels and their collection, with answers
 * fixed in the constructor. Many tests ask twice, because old parts have to be replaced or removed
 * and not added again. The last ones load documents without an owner or with broken text.
 */
#include <gmock/gmock.h>

#include <optional>

#include "framework/documents/DTMParameterDocument.h"
#include "framework/documents/DeviceType.h"
#include "framework/dtm/BusInformation.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/XMLUtilities.h"
#include "platform/com/Object.h"
#include "tests/framework/documents/Fixtures.h"
#include "tests/support/ScopedSchema.h"

using namespace testing;

namespace
{
// A channel with these further interfaces.
template <class... Interfaces>
class CChannelWith : public CComObject<IFdtChannel, Interfaces...>
{
public:
    explicit CChannelWith(const wchar_t* path) : m_path(path) {}

    // The caller has to free the string it gets, so it is given a copy.
    STDMETHODIMP GetChannelPath(BSTR* path) override
    {
        *path = m_path.copy();
        return S_OK;
    }
    STDMETHODIMP GetChannelParameters(BSTR, BSTR, BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP SetChannelParameters(BSTR, BSTR, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }

private:
    const _bstr_t m_path;
};

// A channel that also tells its flags and protocols. The protocol text and the result code are set
// separately, so a test can let the query fail in a chosen way.
class CConfigurableChannel : public CChannelWith<IChannelConfiguration>
{
public:
    CConfigurableChannel(const wchar_t* path, long flags, const _bstr_t& protocols, HRESULT answer = S_OK)
        : CChannelWith(path), m_flags(flags), m_protocols(protocols), m_answer(answer)
    {
    }

    STDMETHODIMP GetChannelFlags(long* flags) override
    {
        *flags = m_flags;
        return S_OK;
    }
    STDMETHODIMP GetSupportedProtocolsXML(BSTR* protocols) override
    {
        *protocols = m_protocols.copy();
        return m_answer;
    }
    STDMETHODIMP SetParameterXML(BSTR) override { return E_NOTIMPL; }
    STDMETHODIMP GetParameterXML(BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP IsChannelProtected(VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP GetChannelId(BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP SetChannelId(BSTR) override { return E_NOTIMPL; }
    STDMETHODIMP GetChannelTag(BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP SetChannelTag(BSTR) override { return E_NOTIMPL; }
    STDMETHODIMP AddSupportedProtocol(BSTR, BSTR) override { return E_NOTIMPL; }
    STDMETHODIMP Reserved17(BSTR, BSTR, BSTR, BSTR, BSTR) override { return E_NOTIMPL; }
    STDMETHODIMP Reserved18(BSTR, BSTR) override { return E_NOTIMPL; }

private:
    const long m_flags;
    const _bstr_t m_protocols;
    const HRESULT m_answer;
};

class CCollection : public CComObject<IFdtChannelCollection>
{
public:
    explicit CCollection(std::vector<IFdtChannelPtr> channels) : m_channels(std::move(channels)) {}

    STDMETHODIMP Item(VARIANT key, IFdtChannel** channel) override
    {
        // COM collections count from 1: key 1 gives the first element, and with two channels 0 and
        // 3 are refused. Detach below hands the new reference to the caller. An empty entry is
        // handed out as null with S_OK.
        if (key.vt != VT_I4 || key.lVal < 1 || key.lVal > std::ssize(m_channels)) return E_INVALIDARG;
        *channel = IFdtChannelPtr(m_channels[key.lVal - 1]).Detach();
        return S_OK;
    }
    STDMETHODIMP get_Count(long* count) override
    {
        *count = static_cast<long>(m_channels.size());
        return S_OK;
    }
    STDMETHODIMP get__NewEnum(IUnknown**) override { return E_NOTIMPL; }

private:
    const std::vector<IFdtChannelPtr> m_channels;
};

// Bus information reduced to one address, which it can read from a document and write as an
// element.
class CSlaveAddress : public CBusInformation
{
public:
    void Parse(const _bstr_t& text) override
    {
        address = Text(CXMLUtilities::GetNodeValue(LoadXml(text), L"//BusInformation/@address", true));
    }
    // The node is made by writing the XML and loading it again, so both ways of output have the
    // same content.
    IXMLDOMNodePtr GetClonedNode() const override
    {
        return CXMLUtilities::CloneNode(SelectNode(LoadXml(WriteBusInformation()), L"/*"), {});
    }
    _bstr_t WriteBusInformation() const override
    {
        return ("<BusInformation xmlns='x-schema:DTMParameterSchema.xml' address='" + address + "'/>")
            .c_str();
    }
    bool IsEqual(const CBusInformation&) const override { return false; }
    std::unique_ptr<CBusInformation> Clone() const override { return nullptr; }

    std::string address = "32";
};

_bstr_t Parameters(const std::string& content, const std::string& attributes = "")
{
    return Document("DTMParameterSchema", content, attributes);
}

// The device type element which the fixture's DTM has unless a test changes it, and which Expected
// puts in front of the device.
const std::string Valve = DeviceTypeXml("<fdt:VersionInformation name='Valve'/>");
// The attributes expected while nothing is dirty and the data set state is the default.
const std::string Stored = "fdt:storageState='persistent' fdt:dataSetState='default'";

class ParameterDocument : public Test, public IParameterDocumentOwner
{
protected:
    // All members are constructed by now, so the document can be given this object as its owner.
    // The empty text means that no template is passed.
    ParameterDocument() { document.Init(this, {}); }

    IDTMStatus& GetStatus() override { return status; }
    CDeviceType& GetDeviceType() override { return deviceType; }
    bool IsDataSetDirty() override { return isDirty; }
    // The false lets the pointer take over the reference that the new object starts with; adding
    // another would leak the collection. Each request gets a fresh one, filled with the channels
    // of that moment.
    IFdtChannelCollectionPtr GetChannelCollection() override
    {
        return hasCollection ? IFdtChannelCollectionPtr(new CCollection(channels), false) : nullptr;
    }
    // Called back by the document in the course of a request, to let the owner add its own part.
    // Without a bus set by the test nothing is added.
    void UpdateParameterDocument(CDTMParameterDocument& own) override
    {
        if (bus) own.SetBusInformation(*bus);
    }

    // Takes over the first reference of a channel just made with new. Null is allowed and gives an
    // empty entry.
    void Add(IFdtChannel* channel) { channels.emplace_back(channel, false); }

    static std::string Expected(const std::string& device, const std::string& attributes = Stored)
    {
        return Parsed(
            Parameters(Valve + "<DtmDevice fdt:tag='FV-2107'>" + device + "</DtmDevice>", attributes));
    }

    CTestStatus status;
    CDeviceType deviceType{Valve.c_str(), nullptr};
    bool isDirty = false;
    bool hasCollection = true;
    std::vector<IFdtChannelPtr> channels;
    std::optional<CSlaveAddress> bus;
    // Declared last and so destroyed first, while the members that its owner answers from still
    // exist.
    CDTMParameterDocumentImpl document;
};

TEST_F(ParameterDocument, FollowsTheDTMFromRequestToRequest)
{
    // Has no effect on the text yet: the attribute for it appears only once the frame's version is
    // 1.2.1.
    status.SetIsModifiedInDevice(true);
    EXPECT_EQ(Parsed(document.GetParameters()), Expected(""));

    isDirty = true;
    // Three sources change at once: the dirty flag turns "persistent" into "transient", the state
    // gives allDataLoaded, and the newer version lets modifiedInDevice appear.
    status.SetDataSetState(DataSetAllDataLoaded);
    status.fdtVersion = FdtVersion_1_2_1;
    EXPECT_EQ(
        Parsed(document.GetParameters()),
        Expected("",
                 "fdt:storageState='transient' fdt:dataSetState='allDataLoaded' fdt:modifiedInDevice='1'"));
    EXPECT_EQ(document.GetDataSetState(), DataSetAllDataLoaded);
    EXPECT_TRUE(document.GetModifiedInDevice());

    isDirty = false;
    status.SetDataSetState(DataSetDefault);
    status.SetIsModifiedInDevice(false);
    deviceType.ReadFromXML(Valve.c_str());  // the document of the former one ends
    // With the newer version the attribute is written even when false, as '0', and does not
    // vanish.
    EXPECT_EQ(Parsed(document.GetParameters()), Expected("", Stored + " fdt:modifiedInDevice='0'"));
}

TEST_F(ParameterDocument, ADeviceTypeOfAnotherPrefixIsReplacedToo)
{
    // The element is in the same namespace by default declaration instead of the fdt prefix. A
    // search by the prefixed name would miss it.
    const std::string other = "<DtmDeviceType xmlns='x-schema:FDTDataTypesSchema.xml'/>";
    deviceType.ReadFromXML(other.c_str());
    // The first request puts the element in; the second has to find and replace it, or there would
    // be two.
    document.GetParameters();
    EXPECT_EQ(Parsed(document.GetParameters()),
              Parsed(Parameters(other + "<DtmDevice fdt:tag='FV-2107'/>", Stored)));
}

TEST_F(ParameterDocument, DescribesTheChannelsBeforeTheBusInformation)
{
    bus.emplace();
    // Puts the bus information in while there are no channels, so the channel list has to be
    // inserted before an element that already exists.
    document.GetParameters();

    const std::string categories = "<fdt:BusCategories><fdt:BusCategory busCategory='A'/><fdt:BusCategory "
                                   "busCategory='B'/></fdt:BusCategories>";
    // The reference takes what follows the last slash, here "two protocols", or the whole path if
    // there is none. The flags 5, that is 1 + 4, give two modes, and the 2 of the next channel
    // gives moduleSlot.
    Add(new CConfigurableChannel(L"system/tag/two protocols", 5, Document("DTMProtocolsSchema", categories)));
    Add(new CConfigurableChannel(L"empty list", 2, Document("DTMProtocolsSchema", "")));
    // An empty entry in the collection is passed over and leaves no reference.
    Add(nullptr);
    // This particular error means that there is no list of protocols: the channel is still listed,
    // but without any information, so even its flags 7 do not show. A plain channel without the
    // configuration interface looks the same.
    Add(new CConfigurableChannel(L"/no list", 7, {}, ErrorCodeHResult(ErrorNotInitialized)));
    Add(new CChannelWith<>(L"/plain"));
    const std::string references = R"(<fdt:ChannelReferences>
        <fdt:ChannelReference idref='two protocols'><fdt:ChannelInformation>)" +
                                   categories + R"(
          <fdt:ChannelModes>
            <fdt:ChannelMode channelMode='communication'/><fdt:ChannelMode channelMode='processValue'/>
          </fdt:ChannelModes>
        </fdt:ChannelInformation></fdt:ChannelReference>
        <fdt:ChannelReference idref='empty list'><fdt:ChannelInformation>
          <fdt:ChannelModes><fdt:ChannelMode channelMode='moduleSlot'/></fdt:ChannelModes>
        </fdt:ChannelInformation></fdt:ChannelReference>
        <fdt:ChannelReference idref='no list'/>
        <fdt:ChannelReference idref='plain'/>
      </fdt:ChannelReferences>)";
    // The second round shows that the list is built anew and does not grow with each request.
    for (int request = 0; request < 2; request++)
        EXPECT_EQ(Parsed(document.GetParameters()), Expected(references + "<BusInformation address='32'/>"));

    // Without channels the whole list element must go, not just its entries.
    channels.clear();
    EXPECT_EQ(Parsed(document.GetParameters()), Expected("<BusInformation address='32'/>"));
}

TEST_F(ParameterDocument, AChannelOfTheInternalTopologyIsNotListedAgain)
{
    // The apostrophe in the name checks that the search for an existing reference copes with a
    // quote inside the value.
    const std::string topology =
        "<InternalTopology><fdt:ChannelReference idref=\"it's\"/></InternalTopology>";
    // The tag is empty in the template; the expected text has FV-2107, so the request fills it in
    // from the status.
    document.LoadTemplate(Parameters("<DtmDevice fdt:tag=''>" + topology + "</DtmDevice>", Stored));
    Add(new CChannelWith<>(L"tag/it's"));
    // The path "tag/it's" shortens to "it's", which the topology has already, so no channel list
    // is made at all.
    EXPECT_EQ(Parsed(document.GetParameters()), Expected(topology));

    // Now one channel is new: the list appears in front of the topology and names only "other".
    Add(new CChannelWith<>(L"tag/other"));
    EXPECT_EQ(
        Parsed(document.GetParameters()),
        Expected("<fdt:ChannelReferences><fdt:ChannelReference idref='other'/></fdt:ChannelReferences>" +
                 topology));
}

TEST_F(ParameterDocument, AFailedRequestDoesNotSpoilTheNext)
{
    const auto request = [&] { document.GetParameters(); };
    // The requests below fail at different points, one cause at a time, and each cause is removed
    // before the next. Only the final request shows that none of them has left anything in the
    // document.
    deviceType = CDeviceType();
    EXPECT_EQ(GetErrorCode(request), ErrorNotInitialized);
    deviceType.ReadFromXML(Valve.c_str());

    hasCollection = false;
    EXPECT_EQ(GetErrorCode(request), ErrorCom);
    hasCollection = true;

    // For the time of this object the protocol schema allows only an empty FDT element, so the
    // text with Unknown inside is refused when it is loaded.
    const CScopedSchema schema(L"DTMProtocolsSchema.xml",
                               "<ElementType name='FDT' content='empty' model='closed'/>");
    Add(new CConfigurableChannel(L"refused", 1, Document("DTMProtocolsSchema", "<Unknown/>")));
    EXPECT_EQ(GetErrorCode(request), ErrorInvalidXml);

    channels.clear();
    // Unlike ErrorNotInitialized, which DescribesTheChannelsBeforeTheBusInformation shows to be
    // tolerated, another failure of the protocol query ends the request.
    Add(new CConfigurableChannel(L"broken", 1, {}, E_OUTOFMEMORY));
    EXPECT_EQ(GetErrorCode(request), ErrorCom);

    channels.clear();
    EXPECT_EQ(Parsed(document.GetParameters()), Expected(""));
}

TEST_F(ParameterDocument, RequestsLeaveNothingBehind)
{
    // Bus information and a channel are both present, so the request goes through the code that
    // creates, replaces and hands over nodes for each.
    bus.emplace();
    Add(new CChannelWith<>(L"tag/plain"));
    EXPECT_FALSE(Leaks([&] { document.GetParameters(); }));
}

TEST_F(ParameterDocument, OnlyTheDTMsOwnIsTranslated)
{
    GetLanguageSupport().SetText(L"FV-101", L"translated");
    const _bstr_t text = Parameters("<DtmDevice fdt:tag='{FV-101}'/>");
    const CTemporaryDirectory directory;
    // Made by the factory and never given an owner, so the key in braces stays as it is, whether
    // loaded from a file or from a text. The fixture's document has an owner and translates the
    // same text.
    const std::unique_ptr<CDTMParameterDocument> foreign = CreateDTMParameterDocument();
    foreign->LoadTemplateFromFile(directory.Write(L"Parameters.xml", Text(text)));
    EXPECT_EQ(Text(foreign->GetTag()), "{FV-101}");
    foreign->LoadTemplate(text);
    EXPECT_EQ(Parsed(foreign->GetParameters()), Parsed(text));

    document.LoadTemplate(text);
    EXPECT_EQ(Text(document.GetTag()), "translated");
}

TEST_F(ParameterDocument, AChildsBusInformationIsReadAndReplacedInItsPlace)
{
    const auto child = [](const std::string& address)
    {
        return Parameters("<DtmDevice><fdt:ChannelReferences/><BusInformation address='" + address +
                          "'/><ExportedVariables/></DtmDevice>");
    };
    EXPECT_FALSE(document.HasExportedVariables());
    // A second Init replaces both owner and content. The document is now that of a child and is
    // not filled from the fixture any more.
    document.Init(nullptr, child("5"));
    EXPECT_TRUE(document.HasExportedVariables());

    CSlaveAddress slave;
    document.GetBusInformation(slave);
    EXPECT_EQ(slave.address, "5");
    slave.address = "6";
    // The new address must land between the channel references and the exported variables, where
    // the old element was, and not at the end.
    document.SetBusInformation(slave);
    // The child's text has neither a tag nor a data set state. Setting them creates no attributes,
    // as the comparison shows, and the state is still read as the default.
    document.SetTag(L"not created");
    document.SetDataSetState(DataSetValidModified);
    EXPECT_EQ(Parsed(document.GetXML()), Parsed(child("6")));
    EXPECT_EQ(document.GetDataSetState(), DataSetDefault);
    EXPECT_FALSE(document.GetModifiedInDevice());
}

TEST_F(ParameterDocument, AFailedLoadLeavesNoDocument)
{
    EXPECT_EQ(GetErrorCode([&] { document.LoadTemplate(L"<FDT"); }), ErrorInvalidXml);
    // Without a document the setter does nothing and GetXML gives an empty text, while the getters
    // fail. HasExportedVariables differs from them in that its failure arrives as a _com_error.
    document.SetTag(L"nowhere");
    EXPECT_EQ(Text(document.GetXML()), "");
    EXPECT_EQ(GetErrorCode([&] { document.GetTag(); }), ErrorInvalidArgument);
    EXPECT_EQ(GetErrorCode([&] { document.GetParameters(); }), ErrorNotInitialized);
    EXPECT_THROW(document.HasExportedVariables(), _com_error);
}
}  // namespace
