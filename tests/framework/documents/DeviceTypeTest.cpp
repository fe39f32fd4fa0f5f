/*
 * Checks how CDeviceType reads, changes and stores one fdt:DtmDeviceType element. Make builds an
 * object from a fragment and clears its dirty flag, so that a later IsDirty speaks only of the
 * change under test. Expected wraps the wanted content in the same element, and both sides of a
 * comparison go through Parsed, so XML is compared in parsed form instead of as raw text. Where
 * log entries matter, TakeLog is called beforehand to discard what earlier steps wrote, because
 * the log is shared by the process.
 */
#include <gmock/gmock.h>

#include <functional>

#include "framework/documents/DeviceType.h"
#include "tests/framework/documents/Fixtures.h"
#include "tests/support/ScopedSchema.h"

using namespace testing;

namespace
{
// Without an owner the object has no status to ask for the FDT version; only the test that
// switches versions passes one.
CDeviceType Make(const std::string& content, const std::string& attributes = "",
                 const IDTMStatus* owner = nullptr)
{
    // The pointer from c_str() stays valid until the constructor returns, because the temporary
    // string lives to the end of the full expression.
    CDeviceType type(DeviceTypeXml(content, attributes).c_str(), owner);
    type.ResetDirty();
    return type;
}

// Takes the same arguments as Make, so a test can state the wanted result in the form it used for
// the input.
std::string Expected(const std::string& content, const std::string& attributes = "")
{
    return Parsed(DeviceTypeXml(content, attributes).c_str());
}

// An empty list of types gives a category without a communication entry, a case that the code
// under test treats specially. The values are inserted unescaped and must not contain quotes or
// markup.
std::string Category(const std::string& id, const std::vector<std::string>& types)
{
    std::string xml = "<fdt:BusCategory busCategory='" + id + "'>";
    for (const std::string& type : types)
        xml += "<fdt:CommunicationTypeEntry communicationType='" + type + "'/>";
    return xml + "</fdt:BusCategory>";
}

std::string Categories(const std::string& content)
{
    return "<fdt:BusCategories>" + content + "</fdt:BusCategories>";
}

// The input has an FDT root with two device types. Only the one with id 1 is taken, and it is
// written without the root or its sibling.
TEST(DeviceType, TheFirstOfADocumentIsStoredAloneAndLoadsAgain)
{
    CDeviceType type(Document("DTMInformationSchema",
                              "<fdt:DtmDeviceType deviceTypeId='1'><fdt:VersionInformation name='a &lt; b'/>"
                              "</fdt:DtmDeviceType><fdt:DtmDeviceType deviceTypeId='2'/>"),
                     nullptr);
    // Constructing from text counts as an unsaved change, whereas ReadFromXML below leaves the
    // object unchanged.
    EXPECT_TRUE(type.IsDirty());
    EXPECT_EQ(Parsed(type.WriteToXML()),
              Expected("<fdt:VersionInformation name='a &lt; b'/>", "deviceTypeId='1'"));

    // An object without a document differs from a loaded one. After reading the stored text both
    // are equal, until one attribute is changed.
    CDeviceType loaded;
    EXPECT_FALSE(loaded.IsEqual(type));
    loaded.ReadFromXML(type.WriteToXML());
    EXPECT_FALSE(loaded.IsDirty());
    EXPECT_EQ(Text(loaded.GetVerInfo_Name()), "a < b");
    EXPECT_TRUE(loaded.IsEqual(type));
    loaded.SetDeviceTypeId(2);
    EXPECT_FALSE(loaded.IsEqual(type));
}

// The object is built outside the measured call, so only what WriteToXML itself keeps would show
// up.
TEST(DeviceType, StoringLeavesNothingBehind)
{
    const std::string categories = Categories(Category("A", {"required"}) + Category("B", {"supported"}));
    CDeviceType type(Document("DTMInformationSchema", DeviceTypeXml(categories)), nullptr);
    EXPECT_FALSE(Leaks([&] { type.WriteToXML(); }));
}

TEST(DeviceType, IsKnownByItsNamespaceWhateverItsPrefix)
{
    // One text uses a default namespace and the other the prefix q, so a search for the literal
    // prefix fdt would find nothing in either.
    const wchar_t* const texts[] = {
        L"<FDT xmlns='x-schema:FDTDataTypesSchema.xml'><DtmDeviceType><VersionInformation "
        L"name='V'/></DtmDeviceType></FDT>",
        L"<FDT xmlns:q='x-schema:FDTDataTypesSchema.xml'><q:DtmDeviceType><q:VersionInformation "
        L"name='V'/></q:DtmDeviceType></FDT>",
    };
    for (const wchar_t* text : texts)
    {
        SCOPED_TRACE(Text(text));
        CDeviceType type(text, nullptr);
        // The icon is added before storing, so the reload also proves that a newly created element
        // gets the namespace of the existing ones.
        type.AddDeviceIcon(GraphicStateNone, L"valve.ico");
        const CDeviceType loaded(type.WriteToXML(), nullptr);
        EXPECT_EQ(Text(loaded.GetVerInfo_Name()), "V");
        // The icon was stored without a state but is asked for by the device state: a single icon
        // without a state serves all states.
        EXPECT_EQ(Text(loaded.GetDeviceIcon(GraphicStateDevice)), "valve.ico");
    }
}

TEST(DeviceType, AFailedReadKeepsWhatWasThere)
{
    CDeviceType type = Make("");
    type.SetSubDeviceType(L"kept");
    // Three ways to fail: well-formed but outside the namespace, cut off in the middle of a tag,
    // and empty. They all end in the same error code and location.
    for (const wchar_t* text : {L"<FDT><DtmDeviceType/></FDT>", L"<FDT", L""})
    {
        const CBaseException failure = GetFailure([&] { type.ReadFromXML(text); });
        EXPECT_EQ(failure.GetErrorCode(), ErrorInvalidXml);
        EXPECT_THAT(Text(failure.GetLocation()), StartsWith("CDeviceType::ReadFromXML"));
    }
    EXPECT_EQ(Text(type.GetSubDeviceType()), "kept");
    // The flag comes from SetSubDeviceType above. A failed read must not clear it, or the change
    // would count as saved.
    EXPECT_TRUE(type.IsDirty());
}

TEST(DeviceType, ACloneSharesTheElementAndANodeDoesNot)
{
    const CDeviceType type = Make("");
    // The node is taken before the change below, so it can show whether it is tied to the element
    // or is a copy.
    const IXMLDOMNodePtr node = type.GetNode();
    CDeviceType clone;
    type.Clone(clone);
    EXPECT_FALSE(clone.IsDirty());

    // Writing through the clone shows up in the original, even though that one is const here,
    // because both refer to one element. The node taken earlier still has the old content.
    clone.SetSubDeviceType(L"rotary");
    EXPECT_EQ(Text(type.GetSubDeviceType()), "rotary");
    EXPECT_EQ(Parsed(GetXml(node)), Expected(""));
}

TEST(DeviceType, ReadsItsAttributes)
{
    // The device type id is the largest unsigned 32-bit number, which a signed conversion could
    // not hold. The old data set format stands before the current one, so taking simply the first
    // child would be noticed.
    const CDeviceType type =
        Make("<fdt:VersionInformation name='N' vendor='V' version='1.2' date='2009-05-31'/>" +
                 Categories(Category("036D1691-AB", {})) +
                 "<fdt:DataSetFormats><fdt:Supported dataSetID='old'/><fdt:Current "
                 "dataSetID='new'/></fdt:DataSetFormats>",
             "manufacturerId='1234' deviceTypeId='4294967295' subDeviceType='S' deviceTypeInformation='I'"
             " deviceTypeInformationPath='P' dtmDevTypeID='D' dtmDevTypeIDVersion='7'");
    EXPECT_EQ(Text(type.GetVerInfo_Vendor()), "V");
    EXPECT_EQ(Text(type.GetVerInfo_Version()), "1.2");
    EXPECT_EQ(Text(type.GetVerInfo_Date(false)), "2009-05-31");
    // The converted date depends on the regional settings, so only two things are checked: it
    // differs from the stored form and still contains the day. Day 31 cannot be confused with the
    // month.
    EXPECT_THAT(Text(type.GetVerInfo_Date(true)), AllOf(HasSubstr("31"), Ne("2009-05-31")));
    EXPECT_EQ(type.GetManufacturerId(), 1234u);
    EXPECT_EQ(type.GetDeviceTypeId(), 4294967295u);
    EXPECT_EQ(type.GetDtmDevTypeIDVersion(), 7u);
    EXPECT_EQ(Text(type.GetSubDeviceType()), "S");
    EXPECT_EQ(Text(type.GetDeviceTypeInformation()), "I");
    EXPECT_EQ(Text(type.GetDeviceTypeInformationPath()), "P");
    EXPECT_EQ(Text(type.GetDtmDevTypeID()), "D");
    EXPECT_EQ(Text(type.GetCurrentDataSetFormat()), "new");
    // Protocol ids match regardless of case but only as a whole; the leading part 036d1691 alone
    // is not enough.
    EXPECT_TRUE(type.HasProtocol(L"036d1691-ab"));
    EXPECT_FALSE(type.HasProtocol(L"036d1691"));

    // Missing parts are handled differently: the name throws, while vendor, date and data set
    // format come back empty. A missing number and an unreadable one also throw different types,
    // and 0x1A is refused instead of being read as 0.
    const CDeviceType bare = Make("", "deviceTypeId='0x1A'");
    EXPECT_EQ(GetErrorCode([&] { bare.GetVerInfo_Name(); }), ErrorInvalidXPath);
    EXPECT_EQ(Text(bare.GetVerInfo_Vendor() + bare.GetVerInfo_Date(true) + bare.GetCurrentDataSetFormat()),
              "");
    EXPECT_THROW(bare.GetManufacturerId(), std::invalid_argument);
    EXPECT_THROW(bare.GetDeviceTypeId(), std::runtime_error);
    // With true the date has to be converted, so a text that is no date fails there.
    EXPECT_THROW(Make("<fdt:VersionInformation date='soon'/>").GetVerInfo_Date(true), _com_error);
}

// The methods of an object without a document fall into two groups. Storing, asking for a
// protocol, setting the version and adding an icon throw; the two getters and the setter further
// down only log and carry on.
TEST(DeviceType, AnEmptyOneThrowsOrLogs)
{
    CDeviceType type;
    EXPECT_EQ(GetErrorCode([&] { type.WriteToXML(); }), ErrorNotInitialized);
    EXPECT_EQ(GetErrorCode([&] { type.HasProtocol(L"a"); }), ErrorNotInitialized);
    EXPECT_EQ(GetErrorCode([&] { type.SetVersionInfo({}, {}, {}, {}); }), ErrorNotInitialized);
    EXPECT_EQ(GetErrorCode([&] { type.AddDeviceIcon(GraphicStateNone, L"a"); }), ErrorNotInitialized);

    TakeLog();
    EXPECT_EQ(Text(type.GetDeviceIcon(GraphicStateDevice) + type.GetCurrentDataSetFormat()), "");
    type.SetDtmDevTypeID(L"a");
    // Three calls were made since the log was emptied, so three entries are expected, one for each
    // call.
    EXPECT_THAT(TakeLog(), AllOf(SizeIs(3), Each(AllOf(StartsWith("1"), HasSubstr("not initialized")))));
}

// A picture is found by its exact state. Only icons have a fallback: if there is just one and it
// names no state, it is used for all of them.
TEST(DeviceType, FindsThePictureOfAState)
{
    // The results are strings with one character per state: the one-letter path that was found, or
    // a dash for none. The string --b- means that only oem has a picture, with path b.
    struct Case
    {
        const char* name;
        std::string pictures;
        const char* icons;  // for device, diagnosis, oem and none
        const char* bitmaps;
    };
    const std::string icon = "<fdt:DeviceIcon path='a'/>";
    const std::string oemIcon = "<fdt:DeviceIcon path='b' deviceGraphicState='oem'/>";
    const std::string bitmap = "<fdt:DeviceBitmap path='c'/>";
    const std::string deviceBitmap = "<fdt:DeviceBitmap path='d' deviceGraphicState='device'/>";
    // In the second row the lone icon a answers four times, but the lone bitmap c only for none.
    // In the last row there are two icons, so a no longer stands in for device and diagnosis,
    // giving --ba.
    const Case cases[] = {
        {"none",                "",                                     "----", "----"},
        {"one without a state", icon + bitmap,                          "aaaa", "---c"},
        {"one with a state",    oemIcon + deviceBitmap,                 "--b-", "d---"},
        {"two",                 icon + oemIcon + bitmap + deviceBitmap, "--ba", "d--c"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        const CDeviceType type = Make(c.pictures);
        const auto show = [](const _bstr_t& path) { return path.length() ? Text(path) : "-"; };
        std::string icons, bitmaps;
        // This order must match the order of the characters in the expected strings.
        for (DeviceGraphicState state :
             {GraphicStateDevice, GraphicStateDiagnosis, GraphicStateOem, GraphicStateNone})
        {
            icons += show(type.GetDeviceIcon(state));
            bitmaps += show(type.GetDeviceBitmap(state));
        }
        EXPECT_EQ(icons, c.icons);
        EXPECT_EQ(bitmaps, c.bitmaps);
    }
}

// The language only matters once a document of the class names one. Until then a request for
// language 1031 gets the document without a language.
TEST(DeviceType, FindsTheNewestDocumentOfAClassAndLanguage)
{
    CDeviceType type = Make("");
    const auto find = [&](DocumentClassification classification, unsigned long language)
    {
        // The outputs start with marker values, so a dash in the result shows that the call left
        // that output alone. The kind is only printed on success.
        DtmDocumentKind kind{-1};
        _bstr_t label = L"-", location = L"-", parameters = L"-";
        const bool found = type.GetDtmDocument(classification, language, kind, label, location, parameters);
        return (found ? std::to_string(kind) : "none") + " " +
               Text(label + L" " + location + L" " + parameters);
    };
    // Parameters are kept for an executable but not for a file, which is why the text passed here
    // never comes back.
    type.AddDtmDocument(DocumentHelp, 0, DocumentKindFile, L"old", L"a.chm", L"ignored");
    type.AddDtmDocument(DocumentMiscellaneous, 0, DocumentKindExe, L"tool", L"b.exe", L"/x");
    // The value 5 is none of the known kinds, so no location is stored. The lookup then returns
    // false, although it has already filled in the label.
    type.AddDtmDocument(DocumentOrderingInformation, 0, DtmDocumentKind{5}, L"formless", L"c", {});
    EXPECT_EQ(find(DocumentHelp, 1031), "0 old a.chm -") << "no document names a language";
    EXPECT_EQ(find(DocumentMiscellaneous, 0), "2 tool b.exe /x");
    EXPECT_EQ(find(DocumentOrderingInformation, 0), "none formless - -");
    EXPECT_EQ(find(DocumentTechnicalDocumentation, 0), "none - - -");

    // Now a help document names language 1033. Language 0 returns this newest one, and 1031 finds
    // nothing, since the document without a language no longer stands in.
    type.AddDtmDocument(DocumentHelp, 1033, DocumentKindUrl, L"new", L"help.htm", {});
    EXPECT_EQ(find(DocumentHelp, 0), "1 new help.htm -");
    EXPECT_EQ(find(DocumentHelp, 1033), "1 new help.htm -");
    EXPECT_EQ(find(DocumentHelp, 1031), "none - - -");
}

TEST(DeviceType, KeepsItsChildrenInTheOrderOfTheSchema)
{
    // The calls deliberately run against the order of the schema, so each new child has to find
    // its own place. One order is required: the current data set format must exist before a
    // supported one is added.
    const std::function<void(CDeviceType&)> changes[] = {
        [](CDeviceType& t) { t.AddCurrentDataSetFormat(L"2", L""); },
        [](CDeviceType& t) { t.AddSupportedDataSetFormat(L"1", SupportPartial, L""); },
        [](CDeviceType& t) { t.AddDeviceIcon(GraphicStateNone, L"replaced"); },
        [](CDeviceType& t) { t.AddDeviceBitmap(GraphicStateNone, L"a.bmp"); },
        [](CDeviceType& t) { t.AddDeviceBitmap(GraphicStateOem, L"b.bmp"); },
        [](CDeviceType& t) { t.AddDtmDocument(DocumentHelp, 1033, DocumentKindUrl, L"", L"u", L"p"); },
        [](CDeviceType& t) { t.AddDeviceIcon(GraphicStateDiagnosis, L"b.ico"); },
        [](CDeviceType& t) { t.AddDeviceIcon(GraphicStateNone, L"a.ico"); },
        [](CDeviceType& t) { t.AddBusCategory(L"A", L"", BusCategorySupportedAndRequired); },
        [](CDeviceType& t) { t.AddBusCategory(L"B", L"Bus", BusCategoryUsage{3}); },
        [](CDeviceType& t) { t.SetVersionInfo(L"N", L"V", L"1", {}); },
        [](CDeviceType& t) { t.SetDeviceTypeId(4294967295); },
        [](CDeviceType& t) { t.SetDtmDevTypeID(L"D"); },
        [](CDeviceType& t) { t.SetDtmDevTypeIDVersion(-1); },
        [](CDeviceType& t) { t.SetDeviceTypeInformationFromString(L"<a b='c'/>"); },
    };
    // The XML comment is not an element but must stay first, and the two elements serve as
    // landmarks between which the new children are inserted.
    CDeviceType type = Make("<!--note--><fdt:SupportedLanguages/><fdt:ClassificationIds/>");
    for (const auto& change : changes)
    {
        // Clearing the flag each time makes every change prove that it sets the flag itself.
        type.ResetDirty();
        change(type);
        // The loop variable must be a reference, because the subtraction yields the index only for
        // an element of the array.
        EXPECT_TRUE(type.IsDirty()) << "change " << &change - changes;
    }

    // Bus category B was added after A but stands before it. The icon path replaced is gone,
    // because a second icon for the same state overwrites the first in place. Unknown usage 3
    // writes no communication entry, and the parameters of a URL document are dropped.
    const std::string content = R"(<!--note-->
        <fdt:VersionInformation name='N' vendor='V' version='1' date=''/>
        <fdt:SupportedLanguages/>
        <fdt:BusCategories>
          <fdt:BusCategory busCategory='B' busCategoryName='Bus'/>
          <fdt:BusCategory busCategory='A'>
            <fdt:CommunicationTypeEntry communicationType='supported'/>
            <fdt:CommunicationTypeEntry communicationType='required'/>
          </fdt:BusCategory>
        </fdt:BusCategories>
        <fdt:DeviceIcon deviceGraphicState='diagnosis' path='b.ico'/>
        <fdt:DeviceIcon path='a.ico'/>
        <fdt:DtmDocuments>
          <fdt:DtmDocument label='' documentClassification='help' documentLanguageId='1033'>
            <fdt:DocumentUrl url='u'/>
          </fdt:DtmDocument>
        </fdt:DtmDocuments>
        <fdt:DeviceBitmap deviceGraphicState='oem' path='b.bmp'/>
        <fdt:DeviceBitmap deviceGraphicState='' path='a.bmp'/>
        <fdt:ClassificationIds/>
        <fdt:DataSetFormats>
          <fdt:Current dataSetID='2'/>
          <fdt:Supported dataSetID='1' levelOfSupport='partial' description=''/>
        </fdt:DataSetFormats>)";
    EXPECT_EQ(Parsed(type.WriteToXML()),
              Expected(content, "deviceTypeId='4294967295' dtmDevTypeID='D' dtmDevTypeIDVersion='-1'"
                                " deviceTypeInformation=\"&lt;a b='c'/>\""));
}

TEST(DeviceType, HasOneCurrentDataSetFormatAndItComesFirst)
{
    CDeviceType type = Make("");
    TakeLog();
    // Without a current format the call is refused with a log entry, and the object stays
    // unchanged.
    type.AddSupportedDataSetFormat(L"1", SupportFull, L"");
    EXPECT_THAT(TakeLog(),
                ElementsAre(HasSubstr("You should call CDeviceType::AddCurrentDataSetFormat first.")));
    EXPECT_FALSE(type.IsDirty());

    type.AddCurrentDataSetFormat(L"1", L"first");
    // The second call updates the existing element: the id becomes 2 and the empty text overwrites
    // the description first, leaving an empty attribute.
    type.AddCurrentDataSetFormat(L"2", L"");
    EXPECT_EQ(
        Parsed(type.WriteToXML()),
        Expected("<fdt:DataSetFormats><fdt:Current dataSetID='2' description=''/></fdt:DataSetFormats>"));
}

TEST(DeviceType, TakesItsInformationFromAFile)
{
    const CTemporaryDirectory directory;
    CTestStatus status;
    // The type asks its owner for the FDT version when a file is set, so changing status below
    // takes effect without a new object. status is declared first and therefore outlives type.
    CDeviceType type = Make("", "", &status);

    TakeLog();
    type.SetDeviceTypeInformationFromFile(directory.GetPath(L"missing.cff"));
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Missing File")));
    // An empty file changes nothing, like a missing one, so the flag is checked after both.
    type.SetDeviceTypeInformationFromFile(directory.Write(L"empty.cff", ""));
    EXPECT_FALSE(type.IsDirty());

    // The byte B0 has to arrive as the character U+00B0. The line breaks test the storing as well:
    // XML turns literal ones in an attribute into spaces, so they survive only if written as
    // character references.
    type.SetDeviceTypeInformationFromFile(directory.Write(L"valve.cff", "[Header]\r\n20 \xB0\r\n"));
    EXPECT_STREQ(CDeviceType(type.WriteToXML(), nullptr).GetDeviceTypeInformation(),
                 L"[Header]\r\n20 \u00B0\r\n");
    EXPECT_EQ(Text(type.GetDeviceTypeInformationPath()), "");

    // From here the frame reports 1.2.1, and the path is stored instead of being left empty. The
    // file has no content, which does not matter for the path.
    status.fdtVersion = FdtVersion_1_2_1;
    type.SetDeviceTypeInformationFromFile(directory.GetPath(L"empty.cff"));
    EXPECT_EQ(Text(type.GetDeviceTypeInformationPath()), Text(directory.GetPath(L"empty.cff")));
}

// A category with no communication entry counts as required. Extracting the required protocols
// also writes the missing entry into the stored element, without making the object dirty.
TEST(DeviceType, AProtocolWithoutAnEntryIsRequired)
{
    const std::string both = Category("both", {"supported", "required"});
    const std::string supported = Category("supported", {"supported"});
    const std::string marked = Category("silent", {"required"});
    // marked is what silent should look like once its entry has been added.
    CDeviceType type = Make(Categories(Category("silent", {}) + supported + both));

    EXPECT_EQ(Parsed(type.ExtractSupportedProtocols()),
              Parsed(Document("DTMProtocolsSchema", Categories(supported + both))));
    // silent is first in the source but last here, behind the category that had its entry from the
    // start. The stored document below keeps the source order.
    EXPECT_EQ(Parsed(type.ExtractRequiredProtocols()),
              Parsed(Document("DTMProtocolsSchema", Categories(both + marked))));
    EXPECT_EQ(Parsed(type.WriteToXML()), Expected(Categories(marked + supported + both)));
    EXPECT_FALSE(type.IsDirty());

    // An extraction that would yield no protocol throws instead of returning an empty document.
    EXPECT_EQ(GetErrorCode([&] { Make(Categories(marked)).ExtractSupportedProtocols(); }), ErrorNoProtocols);
    EXPECT_EQ(GetErrorCode([&] { Make(Categories(supported)).ExtractRequiredProtocols(); }),
              ErrorNoProtocols);

    // This schema allows no children below FDT, so a result with categories fails validation. It
    // is set up last because the extractions above need a schema that accepts them.
    const CScopedSchema refusing(L"DTMProtocolsSchema.xml",
                                 "<ElementType name='FDT' content='empty' model='closed'/>");
    const CBaseException failure = GetFailure([&] { type.ExtractRequiredProtocols(); });
    EXPECT_EQ(failure.GetErrorCode(), ErrorInvalidXml);
    EXPECT_THAT(Text(failure.GetAdditionalText()), HasSubstr("CDeviceType::ExtractRequiredProtocols"));
}
}  // namespace
