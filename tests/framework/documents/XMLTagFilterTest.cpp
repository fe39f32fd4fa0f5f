/*
 * Feeds the 1.2 tag filter documents that mix markup it keeps with markup it drops or renames, and
 * compares what comes back. The filter methods rewrite the passed text in place, so a test reads
 * its result from the same variable. Where whole documents are compared, both sides go through
 * Parsed, because the filtered text and the expected one are laid out differently. The log is the
 * second thing checked, as the filter reports there what it removed, replaced or could not load.
 */
#include <gmock/gmock.h>

#include "framework/documents/XMLTagFilter.h"
#include "tests/framework/documents/Fixtures.h"
#include "tests/support/ScopedSchema.h"

using namespace testing;

namespace
{
// Matches a log line by how it begins, the number of the level followed by the tag, and by a part
// of its message. A right message at the wrong level therefore does not match.
auto Entry(LogLevel level, const std::string& message)
{
    return AllOf(StartsWith(std::to_string(level) + ", FV-2107"), HasSubstr(message));
}

class XMLTagFilter : public Test
{
protected:
    // Takes out whatever was logged before the test body runs. The last test depends on this,
    // since its ElementsAre allows exactly one entry.
    XMLTagFilter() { TakeLog(); }

    // Stands before the filter, which is constructed from it; members are initialized in the order
    // of their declaration.
    const CTestStatus status;
    const CXMLTagFilter_1_2 filter{status};
};

// Covers removals that depend on the surroundings. DtmDevice has two BusInformation elements and
// keeps the first, yet the one inside Module stays as well, so the limit of one counts for each
// parent. Of the four children of the first BusInformation only UserDefinedBus remains, while
// SlaveAddress remains in Module, where it stands alone.
TEST_F(XMLTagFilter, ParameterDocument)
{
    _bstr_t text = Document("DTMParameterSchema", R"(
        <fdt:DtmDeviceType dtmDevTypeID='1' deviceTypeId='2'/>
        <DtmDevice fdt:tag='{FV-101}'>
          <fdt:ChannelReference idref='a'><fdt:ChannelInformation/></fdt:ChannelReference>
          <fdt:ChannelReference idref='b'><fdt:ChannelInformation/></fdt:ChannelReference>
          <BusInformation fdt:busCategory='A' n='1'>
            <fdt:BusRedundancy/><UserDefinedBus/><SlaveAddress/><MasterSlaveBus/>
          </BusInformation>
          <BusInformation n='2'/>
          <Module><BusInformation fdt:busCategory='B'><SlaveAddress/></BusInformation></Module>
          <fdt:DtmVariable>
            <fdt:SemanticInformation/><fdt:SemanticInformation/><fdt:StringData/>
            <fdt:LowerRange><fdt:StringData/><fdt:TimeData/><fdt:NumberData/></fdt:LowerRange>
            <fdt:UpperRange><fdt:StringData/><fdt:TimeData/></fdt:UpperRange>
            <fdt:LowerRawValue/><fdt:UpperRawValue/>
          </fdt:DtmVariable>
        </DtmDevice>)",
                            "fdt:modifiedInDevice='1' fdt:dataSetState='default'");
    // An element that loses its content is kept: UpperRange held only StringData and TimeData and
    // is now empty, while LowerRange keeps its NumberData. StringData goes from the ranges but
    // stays directly under DtmVariable, so the parent decides and not the name alone.
    const _bstr_t expected = Document("DTMParameterSchema", R"(
        <fdt:DtmDeviceType deviceTypeId='2'/>
        <DtmDevice fdt:tag='{FV-101}'>
          <fdt:ChannelReference idref='a'/>
          <fdt:ChannelReference idref='b'/>
          <BusInformation n='1'><UserDefinedBus/></BusInformation>
          <Module><BusInformation><SlaveAddress/></BusInformation></Module>
          <fdt:DtmVariable>
            <fdt:StringData/>
            <fdt:LowerRange><fdt:NumberData/></fdt:LowerRange>
            <fdt:UpperRange/>
          </fdt:DtmVariable>
        </DtmDevice>)",
                                      "fdt:dataSetState='default'");
    filter.FilterParameterDocument(text);
    EXPECT_EQ(Parsed(text), Parsed(expected));

    const std::vector<std::string> log = TakeLog();
    EXPECT_THAT(
        log,
        Contains(Entry(LOG_LEVEL_INFO,
                       R"(Removed attribute "fdt:modifiedInDevice" from node "FDT" in ParameterDocument)")));
    EXPECT_THAT(log, Contains(Entry(LOG_LEVEL_INFO,
                                    R"("dtmDevTypeID" from node "fdt:DtmDeviceType" in fdt:DtmDeviceType)")));
    EXPECT_THAT(log, Contains(Entry(LOG_LEVEL_WARNING,
                                    R"(Removed element "BusInformation" from ParameterDocument)")));
    // No entry may begin with 1 here; the test of the information document expects two of that
    // kind for its missing FDTVersion.
    EXPECT_THAT(log, Not(Contains(StartsWith("1"))));
}

// Standard functions become plain ones when their application id is one that the filter converts.
// The id moves into the label and the ApplicationId child goes, so fdtCalibration turns into a
// Function with label='fdtCalibration', and printableStandardFunction='1' into printable='1'. An
// id that is not converted, such as fdtOnlineParameterize, leaves its element untouched,
// attributes included.
TEST_F(XMLTagFilter, FunctionsDocument)
{
    _bstr_t text = Document("DTMFunctionsSchema", R"(
        <Functions moduleId='1'>
          <StandardFunction fdt:name='a' printableStandardFunction='1' resizableStandardFunction='0'>
            <Status enabled='1'/><appId:ApplicationId applicationId='fdtCalibration'/>
          </StandardFunction>
          <StandardFunction printableStandardFunction='1'>
            <appId:ApplicationId applicationId='fdtOnlineParameterize'/>
          </StandardFunction>
          <StandardFunctions moduleId='2' label='old'>
            <appId:ApplicationId applicationId='fdtIdentify'/>
            <StandardFunctions><appId:ApplicationId applicationId='fdtMainOperation'/></StandardFunctions>
            <StandardFunction><appId:ApplicationId applicationId='fdtNetworkManagement'/></StandardFunction>
          </StandardFunctions>
          <Function><appId:FDTApplicationIds>
            <appId:ApplicationId applicationId='fdtIdentify'/><appId:ApplicationId applicationId='fdtObserve'/>
          </appId:FDTApplicationIds></Function>
        </Functions>)",
                            "defaultFunctionId='3'");
    // The outer group shows that the id wins over an existing label: 'old' gives way to
    // 'fdtIdentify'. Groups and functions nested in it are converted too, so replacing a parent
    // must not lose or skip its children. In a plain Function only the entry fdtIdentify is
    // dropped from the id list, and fdtObserve stays.
    const _bstr_t expected = Document("DTMFunctionsSchema", R"(
        <Functions>
          <Function fdt:name='a' label='fdtCalibration' printable='1' resizable='0'>
            <Status enabled='1'/>
          </Function>
          <StandardFunction printableStandardFunction='1'>
            <appId:ApplicationId applicationId='fdtOnlineParameterize'/>
          </StandardFunction>
          <Functions label='fdtIdentify'>
            <Functions label='fdtMainOperation'/>
            <Function label='fdtNetworkManagement'/>
          </Functions>
          <Function><appId:FDTApplicationIds>
            <appId:ApplicationId applicationId='fdtObserve'/>
          </appId:FDTApplicationIds></Function>
        </Functions>)");
    filter.FilterFunctionsDocument(text);
    EXPECT_EQ(Parsed(text), Parsed(expected));
    EXPECT_THAT(
        TakeLog(),
        Contains(Entry(LOG_LEVEL_WARNING,
                       R"(Replaced element "StandardFunctions" with "Functions" from FunctionsDocument)")));
}

// Uses two device types because the filter must treat each by itself. In the first, icon 'b' is
// kept as the first one without deviceGraphicState, although 'a' precedes it. In the second every
// icon has that attribute, so the first, 'a', is kept and loses the attribute.
TEST_F(XMLTagFilter, EveryDeviceTypeOfAnInformationDocument)
{
    _bstr_t text = Document("DTMInformationSchema", R"(<DtmDeviceTypes>
        <fdt:DtmDeviceType classificationId='controlValve' deviceTypeInformationPath='p' dtmDevTypeIDVersion='1'>
          <fdt:DeviceIcon path='a' deviceGraphicState='device'/>
          <fdt:DeviceIcon path='b'/>
          <fdt:DeviceIcon path='c'/>
        </fdt:DtmDeviceType>
        <fdt:DtmDeviceType classificationId='valve'>
          <fdt:BusCategories><fdt:BusCategory><fdt:PhysicalLayer/></fdt:BusCategory></fdt:BusCategories>
          <fdt:DeviceIcon path='a' deviceGraphicState='device'/>
          <fdt:DeviceIcon path='b' deviceGraphicState='oem'/>
          <fdt:DtmDocuments/><fdt:DeviceBitmap/><fdt:DeviceBitmap/><fdt:ClassificationIds/>
          <fdt:DataSetFormats/><fdt:DeviceTypeVariants><fdt:DeviceTypeVariant/></fdt:DeviceTypeVariants>
        </fdt:DtmDeviceType>
      </DtmDeviceTypes>)");
    // The value decides about classificationId: 'valve' stays, whereas 'controlValve' costs the
    // element its attribute.
    const _bstr_t expected = Document("DTMInformationSchema", R"(<DtmDeviceTypes>
        <fdt:DtmDeviceType><fdt:DeviceIcon path='b'/></fdt:DtmDeviceType>
        <fdt:DtmDeviceType classificationId='valve'>
          <fdt:BusCategories><fdt:BusCategory/></fdt:BusCategories>
          <fdt:DeviceIcon path='a'/>
        </fdt:DtmDeviceType>
      </DtmDeviceTypes>)");
    filter.FilterInformationDocument(text);
    EXPECT_EQ(Parsed(text), Parsed(expected));
    EXPECT_THAT(TakeLog(), Contains(StartsWith("1")).Times(2))
        << "release and build of the missing FDTVersion";
}

// Checks the result against a schema instead of an expected text. Both content models are closed,
// so the release and build attributes and the DtmSchemaPaths element each make the document
// invalid until the filter has removed them.
TEST_F(XMLTagFilter, MakesADocumentThatTheOlderSchemaAccepts)
{
    const CScopedSchema schema(L"DTMInformationSchema.xml", R"(
        <ElementType name='FDTVersion' content='empty' model='closed'>
          <AttributeType name='major' dt:type='int'/><attribute type='major' required='yes'/>
        </ElementType>
        <ElementType name='FDT' content='eltOnly' model='closed'>
          <element type='FDTVersion'/>
        </ElementType>)");
    _bstr_t text =
        Document("DTMInformationSchema", "<FDTVersion major='1' release='1' build='0'/><DtmSchemaPaths/>");
    // Shows that the schema is in force; without this check the later success could also come from
    // a validation that accepts everything.
    EXPECT_FALSE(GetXMLLoader().IsValid({}, text, true));
    filter.FilterInformationDocument(text);
    EXPECT_TRUE(GetXMLLoader().IsValid({}, text, true)) << Text(text);
}

TEST_F(XMLTagFilter, ATextThatDoesNotLoadStaysAsItIs)
{
    // The end tag is missing, so the text cannot be loaded. Its attribute is one that the filter
    // removes from a loadable document, which makes an unwanted change visible.
    _bstr_t text = L"<FDT defaultFunctionId='3'>";
    filter.FilterFunctionsDocument(text);
    // A null node must be passed over silently, for the two calls together may leave only one
    // entry in the log.
    filter.FilterDtmDeviceType(nullptr);
    EXPECT_EQ(Text(text), "<FDT defaultFunctionId='3'>");
    EXPECT_THAT(TakeLog(), ElementsAre(Entry(LOG_LEVEL_ERROR, "Invalid XML format")));
}
}  // namespace
