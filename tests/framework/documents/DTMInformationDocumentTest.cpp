/*
 * Loads, fills and reads back the document in which a DTM describes itself: version, schema paths
 * and device types. Results are compared as parsed XML with a document built by the small helpers
 * at the top, so only the content counts. The implementation class is used directly where a test
 * needs a status object or the device type methods; the other goes through the factory. The last
 * test records which error code belongs to which missing part.
 */
#include <gmock/gmock.h>

#include <array>

#include "framework/documents/DTMInformationDocument.h"
#include "framework/documents/DeviceType.h"
#include "framework/foundation/LanguageSupport.h"
#include "tests/framework/documents/Fixtures.h"
#include "tests/support/TemporaryDirectory.h"

using namespace testing;

namespace
{
_bstr_t Information(const std::string& content)
{
    return Document("DTMInformationSchema", "<DtmInfo>" + content + "</DtmInfo>");
}

// Name and id together identify a device type for HasDeviceType, so both are parameters; the
// content goes inside the element after its version information.
std::string Named(const std::string& name, const std::string& id, const std::string& content = "")
{
    return DeviceTypeXml("<fdt:VersionInformation name='" + name + "'/>" + content,
                         "dtmDevTypeID='" + id + "'");
}

CDeviceType MakeType(const std::string& xml)
{
    return {xml.c_str(), nullptr};
}

TEST(DTMInformationDocument, ATemplateIsTranslatedAndCompleted)
{
    GetLanguageSupport().SetText(L"INFORMATION_KEY", L"Positioner");
    const CTemporaryDirectory directory;
    // Only a value that consists entirely of a key in braces is translated. The lone "{" and the
    // key with an "x" before it must come through as they are.
    const _bstr_t text = Information("<FDTVersion/><fdt:VersionInformation descriptor='{INFORMATION_KEY}'/>"
                                     "<DtmDeviceTypes a='{' b='x{INFORMATION_KEY}'/>");
    const std::unique_ptr<CDTMInformationDocument> document = CreateDTMInformationDocument();
    // The same object is loaded twice. The second result again has just two schema paths, so
    // loading replaces the former document.
    for (bool fromFile : {false, true})
    {
        SCOPED_TRACE(fromFile ? "from a file" : "from a text");
        if (fromFile)
            document->LoadTemplateFromFile(directory.Write(L"Information.xml", Text(text)));
        else
            document->LoadTemplate(text);

        document->SetVersionInformation(L"N", L"A & B", L"1.0", L"2009-05-31");
        // Each new path goes in front of those already there, so "second" is expected before
        // "first". Their list is created ahead of the device types, which were in the template
        // already.
        document->AddSchemaPath(L"first", L"a");
        document->AddSchemaPath(L"second", L"b");
        EXPECT_EQ(Parsed(document->GetXML()), Parsed(Information(R"(
            <FDTVersion/>
            <fdt:VersionInformation descriptor='Positioner' name='N' vendor='A &amp; B' version='1.0' date='2009-05-31'/>
            <DtmSchemaPaths>
              <DtmSchemaPath fdt:busCategory='second' fdt:path='b'/>
              <DtmSchemaPath fdt:busCategory='first' fdt:path='a'/>
            </DtmSchemaPaths>
            <DtmDeviceTypes a='{' b='x{INFORMATION_KEY}'/>)")));
    }
}

TEST(DTMInformationDocument, ReleaseAndBuildAreForTheNewerFrameOnly)
{
    CTestStatus status;
    CDTMInformationDocumentImpl document(&status);
    document.LoadTemplate(Information("<FDTVersion release='9'/>"));
    const auto getVersion = [&]
    {
        // Filled with 7, so that a zero in the result must have been written by the call.
        std::array<unsigned, 4> v = {7, 7, 7, 7};
        document.GetFdtVersion(v[0], v[1], v[2], v[3]);
        return v;
    };
    // The template has a release but neither major nor minor, and reading the version then fails.
    EXPECT_EQ(GetErrorCode(getVersion), ErrorStandardException);

    document.SetFdtVersion(1, 2, 3, 4);
    // For the older frame the release and build passed in are dropped: the template's 9 stays in
    // the document, yet reading gives 0 for both.
    EXPECT_EQ(Parsed(document.GetXML()),
              Parsed(Information("<FDTVersion major='1' minor='2' release='9'/>")));
    EXPECT_THAT(getVersion(), ElementsAre(1, 2, 0, 0));

    // The document asks the status at each call, so the change takes effect without loading anew.
    status.fdtVersion = FdtVersion_1_2_1;
    document.SetFdtVersion(1, 2, 3, 4);
    EXPECT_EQ(Parsed(document.GetXML()),
              Parsed(Information("<FDTVersion major='1' minor='2' release='3' build='4'/>")));
    EXPECT_THAT(getVersion(), ElementsAre(1, 2, 3, 4));
}

TEST(DTMInformationDocument, DeviceTypesAreAddedAsCopiesAndChangedInPlace)
{
    CDTMInformationDocumentImpl document;
    document.LoadTemplate(Information("<DtmDeviceTypes>" + Named("Linear", "1") + "</DtmDeviceTypes>"));
    {
        CDeviceType rotary = MakeType(Named("Rotary", "2"));
        EXPECT_FALSE(document.HasDeviceType(rotary));
        document.AddDeviceType(&rotary);
        document.AddDeviceType(nullptr);
        // The copy was made by AddDeviceType, so this later change must not show in the document.
        // The null pointer before it is ignored, which leaves a count of 2.
        rotary.SetSubDeviceType(L"not in the document");
    }
    EXPECT_EQ(document.GetDeviceTypeCount(), 2);
    EXPECT_TRUE(document.HasDeviceType(MakeType(Named("Rotary", "2"))));
    // The name is that of one entry and the id that of the other; such a mixture is no match.
    EXPECT_FALSE(document.HasDeviceType(MakeType(Named("Rotary", "1"))));

    CDeviceType type;
    // Indexes run from 0 to the count less one, here 1. Outside of that the call returns false and
    // the passed object stays empty.
    EXPECT_FALSE(document.GetDeviceType(-1, type));
    EXPECT_FALSE(document.GetDeviceType(2, type));
    EXPECT_TRUE(type.IsEmpty());
    ASSERT_TRUE(document.GetDeviceType(1, type));
    // The type fetched by index is bound to its element, so the icon appears in the document
    // without being added again.
    type.AddDeviceIcon(GraphicStateNone, L"valve.ico");
    EXPECT_EQ(Parsed(document.GetXML()),
              Parsed(Information("<DtmDeviceTypes>" + Named("Linear", "1") +
                                 Named("Rotary", "2", "<fdt:DeviceIcon path='valve.ico'/>") +
                                 "</DtmDeviceTypes>")));

    document.LoadTemplate(Information(""));
    EXPECT_EQ(Text(type.GetVerInfo_Name()), "Rotary") << "a handle keeps its document";
}

TEST(DTMInformationDocument, AnAttachedDeviceTypeIsWrittenWithItsNamespace)
{
    CDTMInformationDocumentImpl document;
    document.LoadTemplate(Information("<DtmDeviceTypes><fdt:DtmDeviceType/></DtmDeviceTypes>"));
    CDeviceType type;
    ASSERT_TRUE(document.GetDeviceType(0, type));
    // The element inherits the fdt prefix from the root of its document; written out alone it has
    // to declare the namespace itself.
    EXPECT_EQ(Parsed(type.WriteToXML()), Parsed(DeviceTypeXml("").c_str()));
}

TEST(DTMInformationDocument, ReportsWhatIsMissing)
{
    CDTMInformationDocumentImpl document;
    const CDeviceType type = MakeType(Named("Linear", "1"));
    // A valid root without DtmInfo inside: adding fails, each method with its own code, but
    // setting the version passes silently.
    document.LoadTemplate(Document("DTMInformationSchema", ""));
    EXPECT_EQ(GetErrorCode([&] { document.AddSchemaPath(L"a", L"b"); }), ErrorInvalidXml);
    EXPECT_EQ(GetErrorCode([&] { document.AddDeviceType(&type); }), ErrorCom);
    EXPECT_EQ(GetErrorCode([&] { document.SetFdtVersion(1, 2, 0, 0); }), 0);

    EXPECT_EQ(GetErrorCode([&] { document.LoadTemplate(L"<FDT"); }), ErrorInvalidXml);
    // The failed load has also discarded the former document, so what passed above now fails as
    // well.
    EXPECT_EQ(GetErrorCode([&] { document.GetXML(); }), ErrorNotInitialized);
    EXPECT_EQ(GetErrorCode([&] { document.SetFdtVersion(1, 2, 0, 0); }), ErrorInvalidArgument);
    EXPECT_EQ(GetErrorCode([&] { document.HasDeviceType(type); }), ErrorCom);
}
}  // namespace
