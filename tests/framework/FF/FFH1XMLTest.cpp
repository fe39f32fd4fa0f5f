/*
 * Checks both directions of the FF H1 XML exchange: requests written by CFFH1XMLBuilder and
 * answers read by CFFH1XMLExtractor. The builder test makes its requests first, then looks up
 * single attributes with Find and compares their text, so layout and attribute order do not
 * matter. For the extractor, MakeAnswer wraps a fragment in a root element with the namespaces,
 * LoadXML takes the result, and a getter returns values or throws. The getters need a loaded
 * document, and a later LoadXML replaces the earlier one.
 */
#include <gtest/gtest.h>

#include "framework/FF/FFH1XMLBuilder.h"
#include "framework/FF/FFH1XMLExtractor.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "tests/support/Failure.h"
#include "tests/support/Text.h"

namespace
{
using H1 = CFFH1XMLBuilder;

// An XML parser turns a literal tab or line break inside an attribute value into a space, so this
// text survives only if both are written as character references. The ampersand, the less-than
// sign and the quote that encloses the value need escaping too.
constexpr wchar_t Hostile[] = L"<'R' & \"D\">\t\n[$]\u00e9";

// What a selection finds in a document; "-" when it finds nothing.
_bstr_t Find(const _bstr_t& xml, const wchar_t* selection)
{
    CNamespaceManager namespaces;
    // Selections take their prefixes from this list and not from the document, so they can say
    // fftypes whatever prefix the builder wrote.
    namespaces.AddNamespace(L"fdt", L"x-schema:FDTDataTypesSchema.xml");
    namespaces.AddNamespace(L"fftypes", L"x-schema:FdtFFDataTypesSchema.xml");
    namespaces.AddNamespace(L"fms", L"x-schema:FdtFFFmsSchema.xml");
    const IXMLDOMDocument2Ptr document = GetXMLLoader().LoadFromString(xml, false, namespaces);
    const IXMLDOMNodePtr node = SelectNode(document, selection);
    // A missing node gives a dash and an empty attribute gives an empty string; the table of the
    // builder test relies on the difference.
    return node ? GetNodeValue(node) : _bstr_t(L"-");
}

// Sets optional values at their edges: a negative version, 65535 as the largest 16-bit number, and
// a password that is present but empty. Connect option 3 has no word, so the test expects an empty
// attribute for it.
CFmsInitiateRequest MakeFullInitiate()
{
    CFmsInitiateRequest request(ConnectOption(3), {}, {}, {}, L"FB_VFD");
    request.SetVersionOdCalling(-1);
    request.SetProfileNumberCalling(65535);
    request.SetAccessProtectionSupportedCalling(true);
    request.SetPasswordAndAccessGroupsCallingAvailable(L"");
    return request;
}

// The prefix t stands for the namespace that the extractor's own paths call fftypes, so answers
// are read only if names are matched by namespace and not by prefix.
_bstr_t MakeAnswer(const wchar_t* content)
{
    return L"<FDT xmlns='x-schema:FdtFFH1CommunicationSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'"
           L" xmlns:t='x-schema:FdtFFDataTypesSchema.xml' xmlns:fms='x-schema:FdtFFFmsSchema.xml'>" +
           _bstr_t(content) + L"</FDT>";
}
}  // namespace

TEST(FFH1XMLBuilder, PutsEveryValueWhereItBelongs)
{
    // The disconnect request writes this string as an empty attribute, while the abort request
    // leaves abortDetail out for it.
    const _bstr_t none;
    const CDataLinkAddress address = {0, 17, 0};
    const _bstr_t disconnect = H1::BuildDisconnectRequest(none);
    const _bstr_t findVfd = H1::BuildSmFindTagQuery(L"R", address, CSmQueryVFD(L"T", Hostile));
    const _bstr_t findBlock = H1::BuildSmFindTagQuery(L"R", address, CSmQueryFB(Hostile));
    // The element id is optional: 4294967295, the largest DWORD, must be written unsigned, and
    // findBlock, which gives none, must have no elementID attribute.
    const _bstr_t findElement = H1::BuildSmFindTagQuery(L"R", address, CSmQueryFB(L"T", 4294967295));
    const _bstr_t abort = H1::BuildFmsAbortRequest(L"R", AbortIdentifier(4), 255, none);
    const _bstr_t detailedAbort = H1::BuildFmsAbortRequest(L"R", AbortIdentifier::Dll, 0, Hostile);
    const _bstr_t read = H1::BuildFmsReadRequest(L"R", 4127);
    // A sub-index of 0 is a value and not a missing one: readElement must contain it, whereas read
    // must have no SubIndex element.
    const _bstr_t readElement = H1::BuildFmsReadRequest(L"R", 4127, 0);
    const _bstr_t write = H1::BuildFmsWriteRequest(L"R", 1, 3, L"00FF");
    const _bstr_t initiate = H1::BuildFmsInitiateRequest({ConnectOption::VCRSelector, {}, {}, {}, L"FB_VFD"});
    const _bstr_t fullInitiate = H1::BuildFmsInitiateRequest(MakeFullInitiate());
    const _bstr_t getByName = H1::BuildFmsGetOdRequest(L"R", true, false, GetOdNameKind::Event, Hostile);
    // Kind 5 has no element to carry the name, so no fdt:name may appear in the request.
    const _bstr_t getUnknown = H1::BuildFmsGetOdRequest(L"R", true, false, GetOdNameKind(5), L"E");
    const _bstr_t getFrom = H1::BuildFmsGetOdRequest(L"R", false, true, GetOdIndexKind::StartIndex, 9);

    struct Case
    {
        const _bstr_t& request;
        const wchar_t* selection;
        const wchar_t* value;
    };
    const Case cases[] = {
        {disconnect,    L"//DisconnectRequest/@fftypes:communicationReference",   L""           },
        {findVfd,       L"//fftypes:DataLinkAddress/@nodeId",                     L"17"         },
        {findVfd,       L"//SmQueryVFD/@fftypes:vfdTag",                          Hostile       },
        {findBlock,     L"//SmQueryFB/@fdt:tag",                                  Hostile       },
        {findBlock,     L"//@elementID",                                          L"-"          },
        {findElement,   L"//@elementID",                                          L"4294967295" },
        {abort,         L"//@abortIdentifier",                                    L""           },
        {abort,         L"//@abortReason",                                        L"255"        },
        {abort,         L"//@abortDetail",                                        L"-"          },
        {detailedAbort, L"//@abortDetail",                                        Hostile       },
        {read,          L"//fms:AccessSpecificationVar/fftypes:Index/@fdt:index", L"4127"       },
        {read,          L"//fftypes:SubIndex",                                    L"-"          },
        {readElement,   L"//fftypes:SubIndex/@subIndex",                          L"0"          },
        {write,         L"//fftypes:SubIndex/@subIndex",                          L"3"          },
        {write,         L"//fdt:CommunicationData/@byteArray",                    L"00FF"       },
        {initiate,      L"//@connectOption",                                      L"VCRSelector"},
        {initiate,      L"//@versionOdCalling",                                   L"-"          },
        {initiate,      L"//fftypes:VfdTag/@vfdTag",                              L"FB_VFD"     },
        {fullInitiate,  L"//@connectOption",                                      L""           },
        {fullInitiate,  L"//@versionOdCalling",                                   L"-1"         },
        {fullInitiate,  L"//@profileNumberCalling",                               L"65535"      },
        {fullInitiate,  L"//@accessProtectionSupportedCalling",                   L"1"          },
        {fullInitiate,  L"//@passwordAndAccessGroupsCallingAvailable",            L""           },
        {fullInitiate,  L"//fftypes:VfdTag/@vfdTag",                              L"FB_VFD"     },
        {getByName,     L"//fms:AccessSpecificationOd/fms:EventName/@fdt:name",   Hostile       },
        {getUnknown,    L"//@fdt:name",                                           L"-"          },
        {getFrom,       L"//fms:AccessSpecificationOd/fms:StartIndex/@fdt:index", L"9"          },
        {getFrom,       L"//@startFlag",                                          L"1"          },
    };
    for (const Case& c : cases) EXPECT_EQ(Find(c.request, c.selection), _bstr_t(c.value)) << c.selection;
}

TEST(FFH1XMLExtractor, ReadsLists)
{
    CFFH1XMLExtractor answer;
    // The two counts disagree, and the one in the namespace wins. Taking 9 would make the reader
    // ask for a third index and fail, as NamesWhatIsMissing shows for a list shorter than its
    // count.
    answer.LoadXML(MakeAnswer(L"<R t:listCount='2' listCount='9'><t:IndexList><t:Index fdt:index='257'/>"
                              L"<t:Index fdt:index='258'/></t:IndexList></R>"));
    EXPECT_EQ(answer.GetIndexList(), (std::vector<DWORD>{257, 258}));

    answer.LoadXML(MakeAnswer(L"<R><SmIdentifyResponseEntry fdt:tag='A' t:devID='1'/>"
                              L"<SmIdentifyResponseEntry fdt:tag='B' t:devID='2'/></R>"));
    const auto entries = answer.GetSmIdentifyResponseEntries();
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[1].GetPdTag(), _bstr_t(L"B"));
    EXPECT_EQ(entries[1].GetDeviceId(), _bstr_t(L"2"));

    // With a count of 0 the absence of IndexList is no failure.
    answer.LoadXML(MakeAnswer(L"<R listCount='0'/>"));
    EXPECT_TRUE(answer.GetIndexList().empty());
    EXPECT_TRUE(answer.GetSmIdentifyResponseEntries().empty());
}

TEST(FFH1XMLExtractor, ReadsALongListInOnePass)
{
    std::wstring entries;  // searched anew for each entry, it would outlast the test's time limit
    // A search that starts at the first entry each time would pass 1 + 2 + ... + 20000 entries,
    // about 200 million; a single pass meets 20000.
    for (int i = 0; i < 20000; ++i)
        entries += L"<SmIdentifyResponseEntry fdt:tag='A' t:devID='" + std::to_wstring(i) + L"'/>";
    CFFH1XMLExtractor answer;
    answer.LoadXML(MakeAnswer(entries.c_str()));
    EXPECT_EQ(answer.GetSmIdentifyResponseEntries().at(19999).GetDeviceId(), _bstr_t(L"19999"));
}

TEST(FFH1XMLExtractor, NamesWhatIsMissing)
{
    using Read = void (*)(const CFFH1XMLExtractor&);
    const Read readEntries = [](auto& answer) { answer.GetSmIdentifyResponseEntries(); };
    const Read readIndexes = [](auto& answer) { answer.GetIndexList(); };
    const Read readInitiate = [](auto& answer) { answer.GetFmsInitiateResponse(); };
    struct Case
    {
        const wchar_t* answer;
        Read read;
        const wchar_t* missing;
    };
    const wchar_t device[] = L"<SmIdentifyResponseEntry fdt:tag='A'/>";
    // The plain listCount is read when there is none in the namespace: it announces two indexes,
    // the list holds one, so the second is missing.
    const wchar_t list[] = L"<R listCount='2'><t:IndexList><t:Index fdt:index='1'/></t:IndexList></R>";
    // Positions in the reported paths count from zero, so Index[1] is the second index. The paths
    // say fftypes although the document says t.
    const Case cases[] = {
        {device, readEntries,  L"//SmIdentifyResponseEntry[0]/@fftypes:devID"    },
        {list,   readIndexes,  L"//fftypes:IndexList/fftypes:Index[1]/@fdt:index"},
        {L"",    readInitiate, L"//@fftypes:communicationReference"              },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.answer);
        CFFH1XMLExtractor answer;
        answer.LoadXML(MakeAnswer(c.answer));
        try
        {
            c.read(answer);
            // Reached only when the getter returned; without it a getter that overlooks the gap
            // would pass.
            ADD_FAILURE() << "nothing was missed";
        }
        catch (const CBaseException& error)
        {
            EXPECT_EQ(error.GetErrorCode(), ErrorMissingAttribute);
            EXPECT_EQ(error.GetAdditionalText(), _bstr_t(c.missing));
        }
    }
}

TEST(FFH1XMLExtractor, NeedsAnAnswer)
{
    // A fresh extractor holds no document, so even the question whether a path exists throws
    // instead of answering no.
    const CBaseException failure = GetFailure([] { CFFH1XMLExtractor().Contains(L"//FDT"); });
    EXPECT_EQ(failure.GetErrorCode(), ErrorNotInitialized);
    EXPECT_NE(Text(failure.GetLocation()).find("CFFH1XMLExtractor::Contains"), std::string::npos);
}

TEST(FFH1XMLExtractor, ReadsErrors)
{
    CFFH1XMLExtractor answer;
    // The class and the additional code are signed. The first entry must come back as the
    // description of the class and the second as that of the code; there is no third, so
    // HasAdditionalDescription is false.
    answer.LoadXML(MakeAnswer(L"<fms:FmsServiceError errorClass='-6' errorCode='3' additionalCode='-300'>"
                              L"<fms:ErrorDescription><fdt:EnumeratorEntry index='6' name='access'/>"
                              L"<fdt:EnumeratorEntry index='3' name='denied' descriptor='Write protected'/>"
                              L"</fms:ErrorDescription></fms:FmsServiceError>"));
    const CErrorInfo error = answer.GetErrorInfo();
    EXPECT_EQ(error.GetErrorClass(), -6);
    EXPECT_EQ(error.GetAdditionalCode(), -300);
    EXPECT_FALSE(error.HasAdditionalDescription());
    EXPECT_EQ(error.GetErrorClassDescription().name, _bstr_t(L"access"));
    EXPECT_EQ(error.GetErrorCodeDescription().descriptor, _bstr_t(L"Write protected"));

    // A signed octet ends at 127, so 200 is refused and not wrapped round to -56.
    answer.LoadXML(MakeAnswer(L"<fms:FmsServiceError errorClass='200' errorCode='3'/>"));
    EXPECT_THROW(answer.GetErrorInfo(), std::runtime_error) << "the class does not fit into its octet";
}

TEST(FFH1XMLExtractor, DoesWithoutOptionalValuesThatDoNotConvert)
{
    // Values that miss their type: 65536 is one above 16 bits, 256 one above an octet, 40000 above
    // the signed 16-bit limit of 32767, -1 below an unsigned range, and 'yes' is no flag.
    const wchar_t* const attributes[] = {
        L"t:versionOd='x'",
        L"profileNumberCalled='65536'",
        L"accessProtectionSupportedCalled='yes'",
        L"passwordAndAccessGroupsCalled=''",
        L"maxFmsPduSendingCalled='256'",
        L"maxFmsPduReceivingCalled='-1'",
        L"additionalCode='40000'",
    };
    for (const wchar_t* const attribute : attributes)
    {
        SCOPED_TRACE(Text(attribute));
        CFFH1XMLExtractor answer;
        // The reference, class and code are valid, and both readers below must still return them:
        // a bad optional value may not end the reading.
        answer.LoadXML(MakeAnswer(L"<R t:communicationReference='C' errorClass='1' errorCode='2' " +
                                  _bstr_t(attribute) + L"/>"));
        EXPECT_EQ(answer.GetFmsInitiateResponse().GetCommunicationReference(), _bstr_t(L"C"));
        EXPECT_EQ(answer.GetFmsInitiateError().GetErrorInfo().GetErrorCode(), 2);
    }
}

TEST(FFH1XMLExtractor, TakesUnknownWordsForTheLastOne)
{
    EXPECT_EQ(ParseSmReasonCode(L"success"), SmReasonCode::Success);
    // The comparison is case-sensitive: the capital letter makes this an unknown word, which gives
    // 21 instead of Success.
    EXPECT_EQ(ParseSmReasonCode(L"Success"), SmReasonCode(21));
    EXPECT_EQ(SmReasonCodeToText(SmReasonCode(10)), _bstr_t(L"deviceFailedRespondIdentify"));
    EXPECT_EQ(ParseSmServiceId(L"?"), SmServiceId::Unknown);
    EXPECT_EQ(ParseFmsResponseType(L"?"), FmsResponseType::Abort);
    EXPECT_EQ(ParseLogicalStatus(L"?"), LogicalStatus::Unknown);
    EXPECT_EQ(ParsePhysicalStatus(L"inoperable"), PhysicalStatus::Inoperable);
}
