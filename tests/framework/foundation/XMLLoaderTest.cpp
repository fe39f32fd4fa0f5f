/*
 * Checks how XML gets into the program: loading from text or file, the error report, the refusal
 * of outside references, and validation against a cache of schemas. GetFailure catches what a call
 * throws, so that its code and additional text can be compared. Loaders made inside a test keep
 * their schemas and last error to themselves, while the tests with GetXMLLoader use the one the
 * program supplies. The last tests cover the communication error document and the translation
 * between numbers and the words used in XML.
 */
#include "framework/foundation/XMLLoader.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "framework/foundation/CommunicationError.h"
#include "framework/foundation/DeclaredAddress.h"
#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLSelection.h"
#include "tests/support/Failure.h"
#include "tests/support/TemporaryDirectory.h"
#include "tests/support/Text.h"

namespace
{
// An element "Fn" with a required number "id".
const char FunctionSchema[] = R"(<Schema name="F" xmlns="urn:schemas-microsoft-com:xml-data"
    xmlns:dt="urn:schemas-microsoft-com:datatypes">
  <ElementType name="Fn" content="empty" model="closed">
    <AttributeType name="id" dt:type="int"/><attribute type="id" required="yes"/>
  </ElementType>
</Schema>)";
}  // namespace

TEST(XMLLoader, ReportsATextThatIsNoXml)
{
    CXMLLoaderImpl loader;
    // An empty text is an error like a badly nested one and gets the same full report.
    for (const wchar_t* xml : {L"<a><b></a>", L""})
    {
        const CBaseException error =
            GetFailure([&] { loader.LoadFromString(xml, false, CNullNamespaceManager()); });
        EXPECT_EQ(error.GetErrorCode(), ErrorInvalidXml);
        const std::string report = Text(error.GetAdditionalText());
        EXPECT_EQ(report.find("Error #: "), 0u);
        EXPECT_NE(report.find("\n Line #: "), report.npos);
        EXPECT_NE(report.find("\n LinePos #: "), report.npos);
        EXPECT_NE(report.find("\n Position in File #: "), report.npos);
        // The report stays available in the loader after the exception.
        EXPECT_EQ(Text(loader.GetLastParseError()), report);
    }

    // A missing file has the same code as broken XML, so a caller cannot tell them apart by the
    // code.
    EXPECT_EQ(GetFailure([&] { loader.LoadFromFile(L"no such file", false, CNullNamespaceManager()); })
                  .GetErrorCode(),
              ErrorInvalidXml);
    // The last argument adds validation against schemas. Text that is not well formed fails even
    // without it.
    EXPECT_FALSE(loader.IsValid(L"Here", L"<a", false));
    EXPECT_TRUE(loader.IsValid(L"Here", L"<a/>", true));
    EXPECT_EQ(Text(GetFailure([&] { loader.Validate(L"Here", L"<a", false); }).GetAdditionalText())
                  .find("XML validation at -->Here<-- failed!\nError #: "),
              0u);
}

TEST(XMLLoader, RefusesATextThatNamesAFileOrAnAddress)
{
    struct Case
    {
        const wchar_t* xml;
        bool isRefused;
    };
    // A document type is refused even if it names no file, as in the second case. In the third the
    // comment ends at the later "-->"; a scanner that took "<!-->" for a whole comment would see
    // an open CDATA section and miss the document type. The next ones hide the address behind a
    // ">" inside a value, line breaks around "=", capitals, the character references for ":" and
    // "/", or an apostrophe in plain text.
    const Case cases[] = {
        {L"<!DOCTYPE FDT SYSTEM 'file:///C:/secret.txt'><FDT/>",                              true },
        {L"<?xml version='1.0'?>\n<!-- a --> <!DOCTYPE FDT [<!ENTITY e '1'>]><FDT>&e;</FDT>", true },
        {L"<!--><![CDATA[ --><!DOCTYPE FDT SYSTEM 'a.dtd'><FDT/>",                            true },
        {L"<FDT xmlns='x-schema:\\\\server\\share\\s.xml'/>",                                 true },
        {L"<FDT><a b='>' xmlns:q\n=\n\"X-Schema:file:s.xml\"/></FDT>",                        true },
        {L"<FDT xmlns:q='x-schema&#58;&#47;'/>",                                              true },
        {L"<a><b a=''/>it's<b\txmlns='x-schema:http://s/s.xml'/></a>",                        true },
        {L"<FDT xmlns='x-schema:A.xml' xmlns:fdt=\"x-schema:B.xml\" xmlns:h='http://s/x'/>",  false},
        {L"<FDT text=\"&lt;a xmlns='x-schema:a/b'/>\" path='x-schema:a/b'>xmlns='a:/'</FDT>", false},
        {L"<FDT><![CDATA[<!DOCTYPE a><a xmlns='x-schema:a/b'>]]><!-- <!DOCTYPE a> --></FDT>", false},
        {L"<a b=' xmlns=' c=\" xmlns='x-schema:a/b'\"/>",                                     false},
    };
    CXMLLoaderImpl loader;
    for (const Case& c : cases)
    {
        // CutDeclaredAddresses takes the addresses out of namespace declarations, after which the
        // text loads. It does not remove a document type, so those cases must still fail. The last
        // cases hold DOCTYPE only in CDATA or a comment and are not refused, hence the test of
        // isRefused.
        const bool hasDocumentType = c.isRefused && wcsstr(c.xml, L"DOCTYPE");
        EXPECT_EQ(loader.IsValid(L"Here", CutDeclaredAddresses(c.xml), false), !hasDocumentType)
            << Text(c.xml);
        // The refusal must not depend on validation being asked for. An accepted text is expected
        // to leave the additional text empty in both rounds.
        for (const bool validate : {false, true})
        {
            const CBaseException failure =
                GetFailure([&] { loader.LoadFromString(c.xml, validate, CNullNamespaceManager()); });
            EXPECT_EQ(Text(failure.GetAdditionalText()),
                      c.isRefused ? "The document refers to a file or an address." : "")
                << Text(c.xml);
        }
    }
}

TEST(XMLLoader, ReadsAFileInItsOwnEncoding)
{
    const CTemporaryDirectory directory;
    CXMLLoaderImpl loader;
    // The same letter, once as the two UTF-8 bytes C3 A4 behind a byte order mark and once as the
    // single byte E4 with a declared encoding. Both must arrive as U+00E4, so the encoding has to
    // be taken from the file's own content.
    for (const char* content :
         {"\xEF\xBB\xBF<a b='\xC3\xA4'/>", "<?xml version='1.0' encoding='ISO-8859-1'?><a b='\xE4'/>"})
    {
        const _bstr_t path = directory.Write(L"file.xml", content);
        const IXMLDOMDocument2Ptr document = loader.LoadFromFile(path, false, CNullNamespaceManager());
        EXPECT_TRUE(GetNodeValue(SelectNode(document, L"/a/@b")) == _bstr_t(L"\u00E4")) << content;
    }

    const _bstr_t damaged = directory.Write(L"file.xml", "<a><b></a>");
    EXPECT_EQ(
        GetFailure([&] { loader.LoadFromFile(damaged, false, CNullNamespaceManager()); }).GetErrorCode(),
        ErrorInvalidXml);
}

TEST(XMLLoader, ValidatesWithTheSchemasOfADirectory)
{
    const CTemporaryDirectory directory;
    // All five hold the same schema, so only name and place decide. Without subdirectories A.XML
    // and b.xml are taken, which makes the count of 2 below; the other extension, the leading dot
    // and the broken file are passed over without an error.
    for (const wchar_t* name : {L"A.XML", L"b.xml", L"c.xsd", L".hidden.xml", L"sub\\d.xml"})
        directory.Write(name, FunctionSchema);
    directory.Write(L"broken.xml", "<Schema");

    CXMLLoaderImpl loader;
    EXPECT_TRUE(loader.AddSchemasFromDirectory(directory.GetPath(L""), false));
    // The result tells whether a schema was added, not whether the directory could be read.
    EXPECT_FALSE(loader.AddSchemasFromDirectory(directory.GetPath(L""), false)) << "all are known";
    long count = 0;
    loader.GetSchemaCache()->get_length(&count);
    EXPECT_EQ(count, 2);
    EXPECT_TRUE(loader.AddSchemasFromDirectory(directory.GetPath(L""), true)) << "d.xml is new";
    // Here d.xml is already known and missing.xml does not exist. Neither adds anything, and the
    // missing file does not throw.
    EXPECT_FALSE(loader.AddSchemas(directory.GetPath(L"sub"), {L"d.xml", L"missing.xml"}));

    // A schema is found under "x-schema:" and its bare file name; the subdirectory of d.xml does
    // not appear in it. The second text fails because "x" is no number, the third because the
    // required id is absent.
    EXPECT_TRUE(loader.IsValid(L"", L"<Fn xmlns='x-schema:A.XML' id='1'/>", true));
    EXPECT_FALSE(loader.IsValid(L"", L"<Fn xmlns='x-schema:A.XML' id='x'/>", true));
    EXPECT_FALSE(loader.IsValid(L"", L"<Fn xmlns='x-schema:d.xml'/>", true));
    EXPECT_TRUE(loader.IsValid(L"", L"<Fn xmlns='x-schema:A.XML'/>", false)) << "not asked to validate";
    EXPECT_TRUE(loader.IsValid(L"", L"<Fn xmlns='x-schema:unknown.xml'/>", true)) << "no schema refuses it";

    EXPECT_FALSE(loader.AddSchemasFromDirectory({}, false)) << "the working directory has none";

    // Reset drops the cache with its schemas. The element without an id, which a schema would
    // refuse, then passes even with validation.
    loader.Reset();
    EXPECT_FALSE(loader.GetSchemaCache());
    EXPECT_TRUE(loader.IsValid(L"", L"<Fn xmlns='x-schema:A.XML'/>", true));
}

TEST(XMLLoader, CheckNamespaceWantsTheNamespaceInUse)
{
    const IXMLDOMDocument2Ptr document =
        GetXMLLoader().LoadFromString(L"<FDT xmlns='x-schema:A.xml' xmlns:b='x-schema:B.xml'><b:C/></FDT>",
                                      false, GetNullNamespaceManager());
    EXPECT_NO_THROW(GetXMLLoader().CheckNamespace(document, L"x-schema:B.xml"));
    // Differs from the namespace in the document just by the case of one letter, which is enough
    // to fail. The error names the namespace that was wanted.
    const CBaseException error =
        GetFailure([&] { GetXMLLoader().CheckNamespace(document, L"x-schema:b.xml"); });
    EXPECT_EQ(error.GetErrorCode(), ErrorInvalidXml);
    EXPECT_EQ(Text(error.GetAdditionalText()), "x-schema:b.xml");
}

TEST(XMLLoader, ManyThreadsLoadAtOnce)
{
    std::atomic<int> loaded = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++)
        threads.emplace_back(
            [&]
            {
                // COM is initialised per thread, so each one does it for itself. The documents are
                // temporaries that are released within the loop, before CoUninitialize.
                CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
                for (int j = 0; j < 100; j++)
                    loaded += SelectNode(GetXMLLoader().LoadFromString(L"<a><b c='1'/></a>", false,
                                                                       GetFdtCommonNamespaceManager()),
                                         L"/a/b/@c") != nullptr;
                CoUninitialize();
            });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(loaded, 400);
}

TEST(CommunicationError, IsRecognisedInAnAnswer)
{
    // With all texts empty just two attributes are written: the tag appears even when empty, the
    // others are left out.
    const _bstr_t xml = BuildCommunicationErrorXml(CommunicationErrorNoConnection, L"", L"", L"", L"");
    const IXMLDOMDocument2Ptr document = GetXMLLoader().LoadFromString(xml, false, GetNullNamespaceManager());
    const std::vector<IXMLDOMNodePtr> attributes = SelectNodes(document, L"/FDT/CommunicationError/@*");
    ASSERT_EQ(attributes.size(), 2u);
    EXPECT_EQ(Text(GetXml(attributes[0])), "communicationError=\"noConnection\"");
    EXPECT_EQ(Text(GetXml(attributes[1])), "tag=\"\"");

    EXPECT_TRUE(IsCommunicationError(xml));
    // The tag holds all the characters that need escaping, and the schema has another name.
    // Neither may keep the answer from being recognised.
    EXPECT_TRUE(
        IsCommunicationError(BuildCommunicationErrorXml(1, L"<&'\">", L"5", L"d", L"x-schema:Other.xml")));
    // The namespace decides, not the prefix: q is as good as a default declaration, but the same
    // element without a namespace is no communication error. Text that is no XML throws instead of
    // giving false.
    EXPECT_TRUE(IsCommunicationError(
        L"<FDT xmlns:q='x-schema:FDTDataTypesSchema.xml'><q:CommunicationError/></FDT>"));
    EXPECT_FALSE(IsCommunicationError(L"<FDT><CommunicationError/></FDT>"));
    EXPECT_EQ(GetFailure([] { IsCommunicationError(L"timeout"); }).GetErrorCode(), ErrorInvalidXml);
}

TEST(FdtEnumerations, NumbersAndWords)
{
    struct Case
    {
        _bstr_t result;
        const char* expected;
    };
    // A number without a word does not throw: a communication error of 12 gives an empty text. The
    // FDT versions do not rise with their numbers, as 1 stands for 1.2.1 and 2 for 1.2.
    const Case cases[] = {
        {CommunicationErrorToString(11),             "sequenceTimeExpired"  },
        {CommunicationErrorToString(12),             ""                     },
        {MessageTypeToString(3),                     "messageStop"          },
        {MessageTypeToString(1),                     "messageInformation"   },
        {MessageButtonsToString(5),                  "buttonsYesNoCancel"   },
        {MessageButtonsToString(9),                  "buttonsOk"            },
        {MessageButtonToString(6),                   "buttonNo"             },
        {OperationPhaseToString(3),                  "runtime"              },
        {OperationPhaseToString(5),                  "notSupported"         },
        {UserLevelToString(7),                       "observer"             },
        {DataSetStateToString(DataSetAllDataLoaded), "allDataLoaded"        },
        {DataSetStateToString(-1),                   "default"              },
        {FdtVersionToString(1),                      "Fdt 1.2.1"            },
        {FdtVersionToString(2),                      "Fdt 1.2"              },
        {DeviceGraphicStateToString(2),              "oem"                  },
        {DocumentClassificationToString(3),          "miscellaneous"        },
        {SupportLevelToString(1),                    "required"             },
        {LevelOfSupportToString(1),                  "partial"              },
        {StatusFlagToString(0),                      ""                     },
        {StatusFlagToString(4),                      "invalid"              },
        {ApplicationIdToString(12),                  "fdtOnlineParameterize"},
        {DataTypeToString(20),                       "dtmSpecific"          },
    };
    for (const Case& c : cases) EXPECT_EQ(Text(c.result), c.expected);

    EXPECT_EQ(StringToMessageButton(L"buttonYes"), 6) << "answers count from 1";
    // An unknown word gives 0 and no exception. "Operator" with its capital is unknown too.
    EXPECT_EQ(StringToMessageButton(L"nobutton"), 0);
    EXPECT_EQ(StringToUserLevel(L"maintenance"), LevelMaintenance);
    EXPECT_EQ(StringToUserLevel(L"Operator"), 0);
    EXPECT_EQ(StringToOperationPhase(L"service"), PhaseService);
    EXPECT_EQ(StringToDataSetState(L"validModified"), DataSetValidModified);
}
