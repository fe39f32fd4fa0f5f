/*
 * Exchanges the parameter document with a DTM as a frame does: fetches it, changes selected nodes,
 * hands it back and looks at what became of it. The bus address and the tag stand in several
 * places of the document and also in the offline and online data sets, and the tests demand that
 * these agree after an accepted document and stay as they were after a refused one. Reopening the
 * project with frame.Open(MakeDTM()) shows what was really saved. Other tests hand over the
 * document while connected, during a worker's read, or while the DTM is being released.
 */
#include "tests/framework/core/CoreTest.h"

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/support/Leaks.h"
#include "tests/support/Parsed.h"

using namespace testing;

namespace
{
constexpr wchar_t Tag[] = L"//DtmDevice/@fdt:tag";
constexpr wchar_t TagVariable[] = L"//fdt:DtmVariable[@name='Vfd.0.PdTag']//fdt:StringData/@string";
// The address has three places in the document: this one, NodeId and AddressVariable. A frame may
// change one of them and leave the others, so a document can contradict itself on its way in.
constexpr wchar_t ThisNode[] = L"//ThisNode/@thisNode";
constexpr wchar_t NodeId[] = L"//H1NmaVfd/@fftypes:nodeId";
constexpr wchar_t AddressVariable[] = L"//fdt:DtmVariable[@name='Vfd.0.Address']//fdt:NumberData/@number";
constexpr wchar_t FirstUnpolled[] = L"(//FirstUnpolledNodeId)[0]/@firstUnpolledNodeId";
constexpr wchar_t State[] = L"/FDT/@fdt:dataSetState";

constexpr Bench::Item AddressOfDevice = {334, 4};

// What the frame does to the document: a selection and its new value. Without one the element is removed.
using Change = std::pair<const wchar_t*, const wchar_t*>;
using Changes = std::vector<Change>;

class ParameterDocument : public CCoreTest
{
protected:
    ParameterDocument() { Create(); }

    _bstr_t GetParameters() { return Fetch(frame.GetDtm(), &IDtmParameter::GetParameters, _bstr_t(L"FDT")); }
    std::string Get(const wchar_t* selection)
    {
        // Fetches a new document for each question, so the answer is the present state of the DTM
        // and not that of a document changed by the test.
        return Text(CXMLUtilities::GetNodeValue(LoadXml(GetParameters()), selection, true));
    }

    bool SetParameters(const _bstr_t& text)
    {
        return Ask(frame.GetDtm(), &IDtmParameter::SetParameters, _bstr_t(L"FDT"), text);
    }
    // Starts from the present export, so whatever is not in the changes goes back as it came; with
    // no changes the DTM gets its own document again. The result tells whether the DTM accepted
    // it.
    bool Set(const Changes& changes)
    {
        const IXMLDOMDocument2Ptr document = LoadXml(GetParameters());
        for (const auto& [selection, value] : changes)
        {
            EXPECT_TRUE(SelectNode(document, selection));
            if (value)
                CXMLUtilities::SetNodeValue(document, selection, value);
            else
                CXMLUtilities::RemoveXMLElement(SelectNode(document, selection));
        }
        // Drops the calls made so far. AskedToSave() and ExpectMessage() then speak of this one
        // SetParameters.
        frame.TakeCalls();
        return SetParameters(GetXml(document));
    }

    IVirtualMemory& GetDataSet(DataSetId id) { return *core->GetDeviceModel().GetParameters().Get(id); }

    void ExpectAddress(DWORD address)
    {
        // Three places in the document and one parameter in each data set have to show the same
        // address.
        for (const wchar_t* place : {ThisNode, NodeId, AddressVariable})
            EXPECT_EQ(Get(place), std::to_string(address));
        for (const DataSetId id : {OfflineDataSet, OnlineDataSet})
            EXPECT_EQ(*GetDataSet(id).GetParameter(Ids::Device::NODE_ID)->GetValueData(), address);
    }

    // The two can differ: the document keeps the tag as the frame gave it, while the parameters
    // show it only if it is fit for a device.
    void ExpectTag(const std::string& tag, const std::string& shown)
    {
        EXPECT_EQ(Get(Tag), tag);
        EXPECT_EQ(Get(TagVariable), tag);
        for (const DataSetId id : {OfflineDataSet, OnlineDataSet})
            EXPECT_EQ(Text(GetDataSet(id).GetParameter(Ids::Device::PD_TAG)->GetEngineeringValue()), shown);
    }

    // The parent refuses a request for another address than the device's.
    bool ReachesDeviceAt(BYTE address)
    {
        // The device gets its address before the connection is opened. The upload request is
        // accepted in either case, so the proof is an FmsRead among the services: it takes place
        // only if the DTM asked for this address.
        positioner.SetNumber(AddressOfDevice, address);
        Connect();
        EXPECT_TRUE(Request(EditSessionRequestType::ConsistencyUpload));
        WaitForWorker();
        return Value(parent.TakeServices(), Contains(StartsWith("FmsRead")));
    }

    // Looks at the calls without taking them. ExpectMessage() does take them, so this question has
    // to be asked first.
    bool AskedToSave() { return !frame.GetCalls("SaveRequest").empty(); }
    void ExpectMessage(const wchar_t* key)
    {
        EXPECT_THAT(frame.TakeCalls(), Contains(AllOf(StartsWith("OnErrorMessage("),
                                                      EndsWith(Text(GetLanguageText(key)) + ")"))));
    }

    // Inside the next progress event of the DTM, and no later one.
    void OnceInProgress(const std::function<void()>& action)
    {
        frame.On("OnProgress",
                 [=, this]
                 {
                     // Accepting comes before the action, because the action may itself bring
                     // progress events, and these must not run it again. The handler holds a copy
                     // of the action, as it runs after this method has returned.
                     frame.Accept("OnProgress");
                     action();
                 });
    }
};

TEST_F(ParameterDocument, OfANewDtmExportsItsTagAndAddressOnce)
{
    ExpectAddress(32);

    const _bstr_t expected =
        L"<ExportedVariables xmlns='x-schema:DTMParameterSchema.xml' "
        L"xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
        L"<fdt:DtmVariables name='DTM Variables'>"
        L"<fdt:DtmVariable name='Vfd.0.PdTag'><fdt:Value><fdt:Variant dataType='ascii'>"
        L"<fdt:StringData string='Qerit500'/></fdt:Variant></fdt:Value></fdt:DtmVariable>"
        L"<fdt:DtmVariable name='Vfd.0.Address'><fdt:Value><fdt:Variant dataType='int'>"
        L"<fdt:NumberData number='32'/></fdt:Variant></fdt:Value></fdt:DtmVariable>"
        L"</fdt:DtmVariables></ExportedVariables>";
    const std::vector<IXMLDOMNodePtr> parts = SelectNodes(LoadXml(GetParameters()), L"/FDT/DtmDevice/*");
    // The order counts as well: the bus information first, then the exported variables. These are
    // compared as parsed outlines, so the way the text is written does not matter.
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(Text(GetNodeName(parts[0])), "BusInformation");
    EXPECT_EQ(Outline::Of(parts[1], ""), Parsed(expected));
}

TEST_F(ParameterDocument, TakesTheFirstAddressThatDiffers)
{
    // The cases build on each other, starting from 32. The first changes all three places, and
    // ThisNode wins with 16. In the second ThisNode still says 16, which is no difference, so
    // NodeId decides with 43. In the third only the variable differs, and 255 is the highest
    // address accepted.
    const std::pair<Changes, DWORD> cases[] = {
        {{Change(ThisNode, L"16"), Change(NodeId, L"41"), Change(AddressVariable, L"42")}, 16 },
        {{Change(NodeId, L"43"), Change(AddressVariable, L"44")},                          43 },
        {{Change(AddressVariable, L"255")},                                                255},
    };
    for (const auto& [changes, address] : cases)
    {
        SCOPED_TRACE(address);
        EXPECT_TRUE(Set(changes));
        EXPECT_TRUE(AskedToSave());
        ExpectAddress(address);
    }
}

TEST_F(ParameterDocument, IsSavedOnlyWhenSomethingHasChanged)
{
    EXPECT_TRUE(Set({}));
    frame.Save();
    // The exported variables are derived from the tag and the address, so a document without them
    // is still accepted and counts as unchanged.
    EXPECT_TRUE(Set({Change(L"//ExportedVariables", nullptr)}));
    EXPECT_FALSE(AskedToSave());
    EXPECT_EQ(Get(State), "default");

    // An attribute that has no parameter in the data sets still makes the project modified, and it
    // must survive the reopening.
    EXPECT_TRUE(Set({Change(FirstUnpolled, L"77")}));
    EXPECT_TRUE(AskedToSave());
    EXPECT_EQ(Get(State), "validModified");
    frame.Open(MakeDTM());
    EXPECT_EQ(Get(FirstUnpolled), "77");
}

TEST_F(ParameterDocument, IsSavedWhenEntriesOfAListHaveChangedPlaces)
{
    const auto setEntries = [&](const wchar_t* first, const wchar_t* second)
    {
        const IXMLDOMDocument2Ptr document = LoadXml(GetParameters());
        const IXMLDOMNodePtr list = SelectNode(document, L"//ListOfVcrStaticEntries");
        // SelectNodes() returns a vector of its own, so entries can be removed from the list while
        // it is walked.
        for (const IXMLDOMNodePtr& entry : SelectNodes(list, L"*")) CXMLUtilities::RemoveXMLElement(entry);
        CXMLDocumentWriter writer(document, list);
        for (const wchar_t* address : {first, second})
        {
            writer.AddElement(L"VcrStaticEntry");
            writer.SetAttribute(L"fasDllLocalAddr", address);
            writer.EndElement();
        }
        EXPECT_TRUE(SetParameters(GetXml(document)));
    };
    setEntries(L"247", L"248");
    // The same two entries in the other order. A comparison that ignored the order would find no
    // change, and the reopened project would show 247 first.
    setEntries(L"248", L"247");

    frame.Open(MakeDTM());
    EXPECT_EQ(Get(L"//VcrStaticEntry/@fasDllLocalAddr"), "248");
}

TEST_F(ParameterDocument, ThatIsRefusedChangesNothing)
{
    // The limits lie between 15 and 16 and between 255 and 256. The large numbers would look valid
    // if they were cut to fewer bits: 65576 is 65536 + 40. The last case removes the element that
    // holds the address.
    const Change cases[] = {
        {ThisNode,        L"15"        },
        {NodeId,          L"256"       },
        {AddressVariable, L"0"         },
        {AddressVariable, L"65576"     }, // 40 in 16 bits
        {AddressVariable, L"4294967295"},
        {AddressVariable, L"forty"     },
        {L"//ThisNode",   nullptr      },
    };
    Set({Change(Tag, L"FV-101")});
    const std::string before = Parsed(GetParameters());
    for (const Change& change : cases)
    {
        SCOPED_TRACE(Text(change.second));
        // The acceptable changes stand before the bad one. If the DTM took over values while still
        // checking, the new tag or the 77 would remain after the refusal.
        EXPECT_FALSE(Set({Change(Tag, L"FV-102"), Change(FirstUnpolled, L"77"), change}));
        EXPECT_FALSE(AskedToSave());
        ExpectMessage(L"ERR_TEXT_ADDRESS_INVALID");
        EXPECT_EQ(Parsed(GetParameters()), before);
        ExpectAddress(32);
        ExpectTag("FV-101", "FV-101");
    }

    // Handing back the present document must be no change, which shows that the refused ones left
    // nothing behind.
    EXPECT_TRUE(Set({}));
    EXPECT_FALSE(AskedToSave());
}

TEST_F(ParameterDocument, IsRefusedWithoutTheBusInformationOfItsDevice)
{
    Set({Change(Tag, L"FV-101"), Change(ThisNode, L"40")});
    const _bstr_t whole = GetParameters();
    const auto rename = [](const _bstr_t& text)
    { return CStringUtilities::Replace(text, L"BusInformation", L"Other"); };
    // In the first document the element has another name; the second consists of the element
    // alone, without the device around it.
    const _bstr_t documents[] = {
        rename(rename(whole)),  // both tags of the element
        GetXml(CXMLUtilities::CloneNode(SelectNode(LoadXml(whole), L"//BusInformation"), L"")),
    };
    for (const _bstr_t& document : documents)
    {
        EXPECT_FALSE(SetParameters(document));
        ExpectMessage(L"ERR_TEXT_BUS_INFORMATION_MISSING");
        // The reopened project must equal the whole document, so the refusal has damaged neither
        // the DTM nor what was saved.
        frame.Open(MakeDTM());
        EXPECT_EQ(Parsed(GetParameters()), Parsed(whole));
    }
}

TEST_F(ParameterDocument, KeepsItsAddressWhileCommunicationIsSet)
{
    Connect();
    EXPECT_TRUE(Set({Change(Tag, L"FV-101")}));

    // The tag alone was accepted a moment ago. Together with a new address it is refused too,
    // since a document is taken as a whole or not at all.
    EXPECT_FALSE(Set({Change(Tag, L"FV-102"), Change(ThisNode, L"40")}));
    ExpectMessage(L"ERR_TEXT_ADDRESS_CHANGING_WHILE_ONLINE");
    ExpectAddress(32);
    ExpectTag("FV-101", "FV-101");

    frame.Disconnect();
    EXPECT_TRUE(Set({Change(ThisNode, L"40")}));
    EXPECT_TRUE(ReachesDeviceAt(40));
}

TEST_F(ParameterDocument, MeetsTheWorkerInAReadOfTheBusInformation)
{
    // Made before the upload, so the document is older than what the worker is about to read from
    // the device. Its address is still 32, which is why it can be accepted during the connection.
    const IXMLDOMDocument2Ptr document = LoadXml(GetParameters());
    CXMLUtilities::SetNodeValue(document, Tag, L"FV-101");
    CXMLUtilities::SetNodeValue(document, FirstUnpolled, L"77");
    ASSERT_TRUE(ReachesDeviceAt(32));

    bool isTaken = false;
    OnceInProgress([&] { isTaken = SetParameters(GetXml(document)); });
    EXPECT_TRUE(Request(EditSessionRequestType::ReadBusInformation));
    WaitForWorker();
    EXPECT_TRUE(isTaken);
    // The value from the frame must outlast the read that was under way when it arrived.
    EXPECT_EQ(Get(FirstUnpolled), "77");

    frame.Open(MakeDTM());
    EXPECT_EQ(Get(FirstUnpolled), "77");
    ExpectAddress(32);
    ExpectTag("FV-101", "FV-101");
}

TEST_F(ParameterDocument, ShowsATagOnlyIfADeviceCanHaveIt)
{
    // One character more than the 32 that the next test has accepted. The document keeps such a
    // tag, but the parameter shows nothing and is invalid. The first case holds characters that
    // XML has to escape.
    const std::string tooLong(33, 'x');
    const std::pair<std::string, std::string> cases[] = {
        {"<FV> & {101}", "<FV> & {101}"},
        {tooLong,        ""            },
        {"FV-101",       "FV-101"      },
        {"",             ""            },
    };
    for (const auto& [tag, shown] : cases)
    {
        SCOPED_TRACE(tag);
        EXPECT_TRUE(Set({Change(Tag, _bstr_t(tag.c_str()))}));
        EXPECT_TRUE(AskedToSave());
        ExpectTag(tag, shown);
        EXPECT_EQ(GetDataSet(OnlineDataSet).GetPrimitiveParameter(Ids::Device::PD_TAG)->IsValueValid(),
                  !shown.empty());
        frame.Open(MakeDTM());
        ExpectTag(tag, shown);
    }
}

TEST_F(ParameterDocument, ATagOfBlanksIsNone)
{
    // 6 characters and 26 blanks make 32, so the padded tag just fits and is valid.
    const std::string filledUp = "FV-101" + std::string(26, ' ');
    for (const std::string& tag : {filledUp, std::string()})
    {
        EXPECT_TRUE(Set({Change(Tag, _bstr_t(tag.c_str()))}));
        EXPECT_EQ(GetDataSet(OnlineDataSet).GetPrimitiveParameter(Ids::Device::PD_TAG)->IsValueValid(),
                  !tag.empty());
    }
}

TEST_F(ParameterDocument, TellsTheControlAndLeavesItsEditsOpen)
{
    Connect();
    OpenControl();
    // The connection was needed for the control only; with it the new address below would be
    // refused.
    frame.Disconnect();
    for (const DataSetId id : {OfflineDataSet, OnlineDataSet})
    {
        // Leaves an edit open in both data sets. The tag and the address then have to enter them
        // without ending the working copy, and without being listed as edits themselves.
        GetDataSet(id).GetBufferAdministration()->BeginWorkingCopy();
        GetDataSet(id).GetParameter(Ids::AOTB::STRATEGY)->GetValueWrapper()->SetUInt32(77);
    }

    EXPECT_TRUE(Set({Change(Tag, L"FV-101"), Change(ThisNode, L"40")}));
    for (const DataSetId id : {OfflineDataSet, OnlineDataSet})
        EXPECT_THAT(GetDataSet(id).GetModifiedParameterIds(), ElementsAre(Ids::AOTB::STRATEGY));
    const std::vector<CRecordingControl::Update> updates = TakeUpdates();
    for (const ParameterID id : {Ids::Device::NODE_ID, Ids::Device::PD_TAG})
        EXPECT_THAT(updates, Contains(CRecordingControl::Update{UINotifyValueChanged, std::to_string(id)}));
}

TEST_F(ParameterDocument, ComesBackWithTheProject)
{
    // The address is given in the exported variable alone and must come back in all places.
    EXPECT_TRUE(Set({Change(Tag, L"FV-101"), Change(AddressVariable, L"40")}));
    const std::string saved = Parsed(GetParameters());

    frame.Open(MakeDTM());
    EXPECT_EQ(Parsed(GetParameters()), saved);
    ExpectAddress(40);
    ExpectTag("FV-101", "FV-101");
    EXPECT_TRUE(Set({}));
    EXPECT_FALSE(AskedToSave());
    EXPECT_TRUE(ReachesDeviceAt(40));
}

TEST_F(ParameterDocument, GivesTheItemsOfALoadedProjectTheAddressOfItsBusInformation)
{
    // Produces a project whose parameters contradict its bus information. The new tag makes the
    // DTM ask for saving, so the wrong 128 goes into the project; at loading, the 32 of the bus
    // information has to win.
    for (const DataSetId id : {OfflineDataSet, OnlineDataSet})
        GetDataSet(id).GetParameter(Ids::Device::NODE_ID)->SetRawValue(std::array<BYTE, 1>{128});
    EXPECT_TRUE(Set({Change(Tag, L"FV-101")}));

    frame.Open(MakeDTM());
    ExpectAddress(32);
}

TEST_F(ParameterDocument, IsRefusedWhenTheReleaseBeginsInItsProgress)
{
    const IXMLDOMDocument2Ptr document = LoadXml(GetParameters());
    CXMLUtilities::SetNodeValue(document, Tag, L"FV-101");
    // Keeps the DTM alive beyond the release, as core is still asked for the tag afterwards.
    const IDtmPtr dtm = frame.GetDtm();
    OnceInProgress([&] { frame.Release(); });

    EXPECT_FALSE(SetParameters(GetXml(document)));
    EXPECT_EQ(Text(core->GetInstanceText()), "Qerit500");
    frame.Close();
    EXPECT_THAT(frame.TakeBreaches(), Each(HasSubstr("progress")));  // a released DTM says nothing more
}

TEST_F(ParameterDocument, SurvivesTheLastReleaseInItsProgress)
{
    // The smart pointer is a temporary and gives its reference back at the end of this statement.
    // The release inside the progress event is then the last one, and the DTM has to keep itself
    // alive until GetParameters() returns. Nothing may use dtm after that call.
    IDtmParameter* const dtm = IDtmParameterPtr(frame.GetDtm());  // without a reference
    OnceInProgress([&] { frame.Release(); });

    _bstr_t text;
    EXPECT_EQ(dtm->GetParameters(_bstr_t(L"FDT"), text.GetAddress()), S_OK);
    EXPECT_THAT(frame.TakeBreaches(), Each(HasSubstr("progress")));
}

TEST_F(ParameterDocument, GoesToAndFroWithoutGrowth)
{
    bool isFirst = false;
    const auto exchange = [&]
    {
        // Alternates between two tags and two addresses, so that each round is a real change; an
        // unchanged document would not exercise the taking over.
        isFirst = !isFirst;
        EXPECT_TRUE(
            Set({Change(Tag, isFirst ? L"FV-101" : L"FV-102"), Change(ThisNode, isFirst ? L"40" : L"41")}));
    };
    // Wine itself loses 200 bytes with each new attribute that has a prefix, and a build makes four.
    EXPECT_FALSE(Leaks(exchange, 50, 6 * 1024));
}
}  // namespace
