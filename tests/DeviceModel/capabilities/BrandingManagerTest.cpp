/*
 * Checks what the branding manager answers and logs for small info files written into a temporary
 * directory. The fixture wraps a fragment in the root element and loads it, a test asks for paths
 * or nodes, and GetError takes what has been logged. The log belongs to the process and is emptied
 * by taking it, so an error check covers what has happened since the one before.
 */
#include <gmock/gmock.h>

#include "DeviceModel/capabilities/BrandingManager.h"
#include "DeviceModel/capabilities/DirectoryHelper.h"
#include "DeviceModel/capabilities/ShellHelper.h"
#include "framework/foundation/Path.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/TemporaryDirectory.h"
#include "tests/support/Text.h"

namespace
{
using testing::AllOf;
using testing::HasSubstr;

class BrandingManager : public testing::Test
{
protected:
    // Drops what earlier tests have logged, which would otherwise look like an error of this one.
    BrandingManager() { CProcessLog::Get().Take(); }

    bool Load(const std::string& content)
    {
        return m_branding.Initialize(
            m_directory.Write(L"info.xml", "<DTMBrandingData>" + content + "</DTMBrandingData>"));
    }

    // "" when nothing was logged, else the error.
    std::string GetError() const { return CProcessLog::Get().Take(); }

    static std::string Beside(const char* path)
    {
        return Text(CDirectoryHelper::GetModuleDirectory()) + path;
    }

    CTemporaryDirectory m_directory;
    CBrandingManager m_branding;
};

TEST_F(BrandingManager, KeepsWhatCouldBeLoaded)
{
    EXPECT_FALSE(m_branding.Initialize(m_directory.GetPath(L"missing.xml")));
    EXPECT_THAT(GetError(), HasSubstr("missing.xml"));
    EXPECT_FALSE(m_branding.Initialize(m_directory.Write(L"other.xml", "<Other/>")));
    EXPECT_THAT(GetError(), HasSubstr("other.xml"));
    EXPECT_EQ(Text(m_branding.GetCFFFilePath(L"x")), "");
    EXPECT_FALSE(m_branding.GetDTMInformation());
    EXPECT_EQ(GetError(), "") << "without a file nobody complains again";

    EXPECT_TRUE(Load("<AboutFile path='about'/>"));
    // The root element is not closed, so this cannot be parsed. The answer is still true, because
    // the document loaded before remains in use, as the about path shows.
    EXPECT_TRUE(m_branding.Initialize(m_directory.Write(L"broken.xml", "<DTMBrandingData>")))
        << "the first one stays";
    EXPECT_EQ(Text(m_branding.GetAboutFilePath()), Beside("about"));
}

TEST_F(BrandingManager, MakesPathsAbsolute)
{
    // The apostrophe in the name would end a text quoted with apostrophes in an XPath expression.
    // A path with a drive comes back as it is, while a relative one gets the module directory in
    // front.
    ASSERT_TRUE(Load(R"(<CompanyLogo path="C:\logo.bmp" homePage="a:\b"/>
        <SupportedDeviceTypes>
          <DeviceType name="it's"><CFFFile path=".\a.cff"/><DeviceIcon/><LargeDevicePicture path="1"/></DeviceType>
          <DeviceType name="B"><DevicePicture path=""/><LargeDevicePicture path="2"/></DeviceType>
        </SupportedDeviceTypes>)"));
    EXPECT_EQ(Text(m_branding.GetCompanyLogoPath()), "C:\\logo.bmp");
    EXPECT_EQ(Text(m_branding.GetCompanyHomePageURL()), "a:\\b");
    EXPECT_EQ(Text(m_branding.GetCFFFilePath(L"it's")), Beside(".\\a.cff"));
    EXPECT_EQ(Text(m_branding.GetDevicePicturePath(L"B")), Beside(""));
    // The same call gives the picture of the first type until a type has been set, and then that
    // of B. A name that is passed in goes before the one that was set.
    EXPECT_EQ(Text(m_branding.GetLargeDevicePicturePath(L"")), Beside("1"));
    m_branding.SetDeviceTypeName(L"B");
    EXPECT_EQ(Text(m_branding.GetLargeDevicePicturePath(L"")), Beside("2"));
    EXPECT_EQ(Text(m_branding.GetLargeDevicePicturePath(L"it's")), Beside("1"));
    EXPECT_EQ(GetError(), "");

    // Names are compared with case, so b does not find B, and the error names what was sought.
    EXPECT_EQ(Text(m_branding.GetCFFFilePath(L"b")), "");
    EXPECT_THAT(GetError(), AllOf(HasSubstr("Level: 1, b"), HasSubstr("CFFFile")));
    EXPECT_EQ(Text(m_branding.GetDeviceIconPath(L"it's")), "");
    EXPECT_THAT(GetError(), HasSubstr("Missing attribute"));
}

TEST_F(BrandingManager, CompletesTheInformationDocument)
{
    const std::string types = R"(<SupportedDeviceTypes xmlns:fdt="x-schema:FDTDataTypesSchema.xml">
        <DeviceType><DeviceTypeInfoXML><fdt:DtmDeviceType subDeviceType="1"/></DeviceTypeInfoXML></DeviceType>
        <DeviceType><DeviceTypeInfoXML><fdt:DtmDeviceType subDeviceType="2"/></DeviceTypeInfoXML></DeviceType>
        )";
    struct Case
    {
        const char* information;
        const char* moreTypes;
        const char* result;  // the device types in the document
        bool isLogged;
    };
    // The supported types are put into DtmDeviceTypes, which is made if it is not there. A type
    // already listed stays in front, hence 012. A device type without information is logged and
    // the other two still arrive; without DtmInfo a node comes back that has no types.
    const Case cases[] = {
        {"<FDT xmlns='x-schema:DTMInformationSchema.xml'><DtmInfo/></FDT>", "",              "12",   false},
        {"<FDT><DtmInfo><DtmDeviceTypes><fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml' "
         "subDeviceType='0'/></DtmDeviceTypes></DtmInfo></FDT>",   "",              "012",  false},
        {"<FDT><DtmInfo/></FDT>",                                           "<DeviceType/>", "12",   true },
        {"<FDT/>",                                                          "",              "",     true },
        {"",                                                                "",              "none", true },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.information);
        ASSERT_TRUE(Load(types + c.moreTypes + "</SupportedDeviceTypes><DTMInformationXML>" + c.information +
                         "</DTMInformationXML>"));

        // Stays if neither call returns a node. Otherwise the second call decides, and types added
        // again by it would give 1212 instead of 12.
        std::string result = "none";
        for (int call = 0; call < 2; ++call)  // the second time is no different
            if (const IXMLDOMNodePtr information = m_branding.GetDTMInformation())
            {
                result.clear();
                const IXMLDOMDocument2Ptr document = LoadFdtXml(GetXml(information), false);
                for (const IXMLDOMNodePtr& id :
                     SelectNodes(document, L"/FDT/DtmInfo/DtmDeviceTypes/fdt:DtmDeviceType/@subDeviceType"))
                    result += Text(GetNodeValue(id));
            }
        EXPECT_EQ(result, c.result);
        EXPECT_EQ(GetError() != "", c.isLogged);
    }
}

TEST_F(BrandingManager, FindsTheIdentificationByProtocol)
{
    ASSERT_TRUE(Load(R"(<SupportedDeviceTypes><DeviceType name="A">
        <DTMDeviceIdentInfoXML><FDT id="0"/></DTMDeviceIdentInfoXML>
        <DTMDeviceIdentInfoXML protocolId="ff"><FDT id="1"/></DTMDeviceIdentInfoXML>
        <DTMDeviceIdentInfoXML protocolId="FF"><FDT id="2"/></DTMDeviceIdentInfoXML>
        <DTMDeviceIdentInfoXML protocolId="x"/></DeviceType></SupportedDeviceTypes>)"));
    // The protocol is compared without case and the first match wins: FF finds ff with id 1, not
    // FF with id 2. The entry without a protocol is passed over.
    const IXMLDOMNodePtr information = m_branding.GetDeviceIdentInformation(L"A", L"FF");
    ASSERT_TRUE(information);
    EXPECT_EQ(Text(GetNodeValue(SelectNode(information, L"@id"))), "1");
    // The entry for x has no content, so there is no node to return. Unlike a missing path, none
    // of these misses is logged.
    EXPECT_FALSE(m_branding.GetDeviceIdentInformation(L"A", L"x"));
    EXPECT_FALSE(m_branding.GetDeviceIdentInformation(L"A", L"other"));
    EXPECT_FALSE(m_branding.GetDeviceIdentInformation(L"B", L"FF"));
    EXPECT_EQ(GetError(), "");
}

TEST_F(BrandingManager, CreatesFoldersOnce)
{
    EXPECT_TRUE(FileExists(CShellHelper::GetAppDataFolder()));
    const _bstr_t folder = m_directory.GetPath(L"a\\b\\c");
    // All three levels are made by one call. The second call answers false since it has nothing to
    // create, so false does not mean that the folder is missing.
    EXPECT_TRUE(CShellHelper::CreateDirectoryTree(folder));
    EXPECT_FALSE(CShellHelper::CreateDirectoryTree(folder));
    EXPECT_TRUE(FileExists(folder));
}
}  // namespace
