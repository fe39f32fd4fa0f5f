#include "bench/positioner/Parent.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <future>
#include <map>
#include <memory>
#include <mutex>

#include "Product.h"
#include "platform/com/Object.h"

#include <gtest/gtest.h>

namespace
{
using namespace std::chrono_literals;

// An answer document, read by selections as a DTM reads it.
class CAnswer
{
public:
    explicit CAnswer(const std::wstring& text)
    {
        m_document.CreateInstance(__uuidof(DOMDocument30), nullptr, CLSCTX_INPROC_SERVER);
        m_document->setProperty(_bstr_t(L"SelectionNamespaces"),
                                _variant_t(L"xmlns:fdt='x-schema:FDTDataTypesSchema.xml' "
                                           L"xmlns:fftypes='x-schema:FdtFFDataTypesSchema.xml' "
                                           L"xmlns:fms='x-schema:FdtFFFmsSchema.xml'"));
        VARIANT_BOOL isLoaded = VARIANT_FALSE;
        m_document->loadXML(_bstr_t(text.c_str()), &isLoaded);
    }

    std::wstring Get(const wchar_t* selection) const
    {
        IXMLDOMNodePtr node;
        m_document->selectSingleNode(_bstr_t(selection), &node);
        if (!node) return L"(none)";
        _bstr_t text;
        node->get_text(text.GetAddress());
        return text.length() ? static_cast<const wchar_t*>(text) : L"";
    }

private:
    IXMLDOMDocument2Ptr m_document;
};

// A client that lives in the apartment of the thread that makes it, and serves COM calls while it waits.
class CClient final : public CComObject<IFdtCommunicationEvents, IFdtCommunicationEvents2>
{
public:
    explicit CClient(const Bench::CParent& parent) : m_parent(parent.GetCommunication()) { ++living; }
    ~CClient()
    {
        CloseHandle(m_arrival);
        --living;
        if (gone) SetEvent(gone);
    }

    static inline std::atomic<int> living = 0;

    // These give the request's invoke id, or an empty text when the parent refuses.
    std::wstring SendConnect(const wchar_t* protocol = L"036D1691-387B-11D4-86E1-00E0987270B9")
    {
        const wchar_t* const request = L"<?xml version=\"1.0\"?>\t\t"
                                       L"<FDT xmlns=\"x-schema:FdtFFH1CommunicationSchema.xml\">\t\t"
                                       L"<ConnectRequest/>\t\t</FDT>";
        return Call(
            [&](BSTR id, VARIANT_BOOL* accepted)
            { return m_parent->ConnectRequest(this, id, _bstr_t(protocol), _bstr_t(request), accepted); });
    }

    std::wstring SendDisconnect()
    {
        const _bstr_t request = Fill(L"<DisconnectRequest %r/>").c_str();
        return Call([&](BSTR id, VARIANT_BOOL* accepted)
                    { return m_parent->DisconnectRequest(id, request, accepted); });
    }

    std::wstring Send(const std::wstring& request)
    {
        const _bstr_t text = Fill(request).c_str();
        return Call([&](BSTR id, VARIANT_BOOL* accepted)
                    { return m_parent->TransactionRequest(id, text, accepted); });
    }

    void Abort(const std::wstring& document) { m_parent->Abort(_bstr_t(document.c_str())); }

    std::wstring GetProtocols()
    {
        _bstr_t result;
        m_parent->GetSupportedProtocols(result.GetAddress());
        return static_cast<const wchar_t*>(result);
    }

    // The answer, or an empty text when none comes in time. The parent's version and the reference of a
    // connection that the parent ends arrive as answers to "version" and "abort".
    std::wstring Await(const std::wstring& id, std::chrono::milliseconds limit = 60s)
    {
        const auto end = std::chrono::steady_clock::now() + limit;
        for (;;)
        {
            {
                const std::lock_guard lock(m_mutex);
                if (const auto answer = m_answers.extract(id)) return answer.mapped();
            }
            if (id.empty() || std::chrono::steady_clock::now() >= end) return L"";
            DWORD index;
            CoWaitForMultipleHandles(0, 10, 1, &m_arrival, &index);
        }
    }

    CAnswer Ask(const std::wstring& request) { return CAnswer(Await(Send(request))); }

    bool Connect()
    {
        m_reference = CAnswer(Await(SendConnect())).Get(L"//@fftypes:communicationReference");
        return m_reference.size() == 36;
    }

    CAnswer Initiate(const std::wstring& vfdTag)
    {
        const CAnswer answer =
            Ask(L"<fms:FmsInitiateRequest connectOption='VCRSelector' %r fdt:tag='FV-2107'>%a"
                L"<fftypes:VfdTag vfdTag='" +
                vfdTag + L"'/></fms:FmsInitiateRequest>");
        m_fms = answer.Get(L"//@fftypes:communicationReference");
        return answer;
    }

    // The octets that came, or the error's class and code.
    std::wstring Read(unsigned index, unsigned element = 0)
    {
        return GetResult(
            Ask(L"<fms:FmsReadRequest %f>" + GetItem(index, element) + L"</fms:FmsReadRequest>"));
    }

    std::wstring Write(unsigned index, unsigned element, const std::wstring& octets)
    {
        return GetResult(Ask(L"<fms:FmsWriteRequest %f>" + GetItem(index, element) +
                             L"<fdt:CommunicationData byteArray='" + octets + L"'/></fms:FmsWriteRequest>"));
    }

    // Runs once, when the next answer comes. The parent's thread waits for it: until then no other answer
    // leaves.
    std::function<void()> onAnswer;
    HANDLE gone = nullptr;  // set when everybody has let go

    const std::wstring& GetReference() const { return m_reference; }
    HRESULT GetError() const { return m_error; }  // of the last call

private:
    std::wstring Call(const std::function<HRESULT(BSTR, VARIANT_BOOL*)>& request)
    {
        static std::atomic<int> last = 0;
        const std::wstring id = std::to_wstring(++last);
        VARIANT_BOOL accepted = VARIANT_FALSE;
        m_error = request(_bstr_t(id.c_str()), &accepted);
        return accepted == VARIANT_TRUE ? id : L"";
    }

    // Puts in the references of the connection (%r) and of the FMS connection (%f) and the device's address
    // (%a).
    std::wstring Fill(std::wstring request) const
    {
        const std::pair<const wchar_t*, std::wstring> values[] = {
            {L"%r", L"fftypes:communicationReference='" + m_reference + L"'"         },
            {L"%f", L"fftypes:communicationReference='" + m_fms + L"'"               },
            {L"%a", L"<fftypes:DataLinkAddress linkId='0' nodeId='32' selector='0'/>"},
        };
        for (const auto& [mark, value] : values)
            if (const size_t at = request.find(mark); at != std::wstring::npos) request.replace(at, 2, value);
        return L"<?xml version='1.0'?>\t\t<FDT xmlns='x-schema:FdtFFH1CommunicationSchema.xml' "
               L"xmlns:fftypes='x-schema:FdtFFDataTypesSchema.xml' "
               L"xmlns:fdt='x-schema:FDTDataTypesSchema.xml' "
               L"xmlns:fms='x-schema:FdtFFFmsSchema.xml'>\t\t" +
               request + L"\t\t</FDT>\r\n";
    }

    static std::wstring GetItem(unsigned index, unsigned element)
    {
        const std::wstring subIndex = L"<fftypes:SubIndex subIndex='" + std::to_wstring(element) + L"'/>";
        return L"<fms:AccessSpecificationVar><fftypes:Index fdt:index='" + std::to_wstring(index) +
               L"'/></fms:AccessSpecificationVar>" + (element ? subIndex : L"");
    }

    static std::wstring GetResult(const CAnswer& answer)
    {
        if (answer.Get(L"//fms:FmsStandardResponse/@responseType") == L"FmsWrite") return L"written";
        const std::wstring octets = answer.Get(L"//@byteArray");
        if (octets != L"(none)") return octets;
        return L"error " + answer.Get(L"//fms:FmsServiceError//@errorClass") + L"/" +
               answer.Get(L"//fms:FmsServiceError//@errorCode");
    }

    STDMETHODIMP OnAbort(BSTR reference) override { return Keep(L"abort", reference); }
    STDMETHODIMP OnConnectResponse(BSTR id, BSTR answer) override { return Keep(id, answer); }
    STDMETHODIMP OnDisconnectResponse(BSTR id, BSTR answer) override { return Keep(id, answer); }
    STDMETHODIMP OnTransactionResponse(BSTR id, BSTR answer) override { return Keep(id, answer); }
    STDMETHODIMP OnConnectResponse2(BSTR id, BSTR version, BSTR answer) override
    {
        Keep(L"version", version);
        return Keep(id, answer);
    }

    HRESULT Keep(const std::wstring& id, BSTR answer)
    {
        if (onAnswer) std::exchange(onAnswer, nullptr)();
        const std::lock_guard lock(m_mutex);
        m_answers[id] = answer;
        SetEvent(m_arrival);
        return S_OK;
    }

    const IFdtCommunicationPtr m_parent;
    HANDLE m_arrival = CreateEventW(nullptr, FALSE, FALSE, nullptr);
    HRESULT m_error = S_OK;
    std::wstring m_reference;
    std::wstring m_fms;
    std::mutex m_mutex;
    std::map<std::wstring, std::wstring> m_answers;  // by invoke id
};

// The parent may hold the client for longer than the test.
using ClientPtr = std::unique_ptr<CClient, decltype([](CClient* client) { client->Release(); })>;

class ParentTest : public testing::Test
{
protected:
    void SetUp() override
    {
        ASSERT_TRUE(client.Connect());
        client.Initiate(L"FB_VFD");
        parent.TakeServices();
    }

    Bench::CParent parent;
    const ClientPtr owner{new CClient(parent)};
    CClient& client = *owner;
};

TEST_F(ParentTest, AnswersEveryService)
{
    const auto getOd = [](const std::wstring& place)
    {
        return L"<fms:FmsGetOdRequest %f allAttributes='0' startFlag='1'><fms:AccessSpecificationOd>" +
               place + L"</fms:AccessSpecificationOd></fms:FmsGetOdRequest>";
    };
    const std::wstring identify = L"<SmIdentifyRequest %r>%a</SmIdentifyRequest>";
    const std::wstring identifyNobody =
        L"<SmIdentifyRequest %r><fftypes:DataLinkAddress linkId='0' nodeId='33' selector='0'/>"
        L"</SmIdentifyRequest>";
    const std::wstring findDevice =
        L"<SmFindTagQuery %r>%a<SmQueryPhysicalDevice fdt:tag='FV-2107'/></SmFindTagQuery>";
    const std::wstring findVfd =
        L"<SmFindTagQuery %r>%a<SmQueryVFD fdt:tag='FV-2107' fftypes:vfdTag='MG_VFD'/></SmFindTagQuery>";
    const std::wstring findBlock = L"<SmFindTagQuery %r>%a<SmQueryFB fdt:tag='POSITIONER'/></SmFindTagQuery>";
    const std::wstring findNobody = L"<SmFindTagQuery %r>%a<SmQueryFB fdt:tag='NOBODY'/></SmFindTagQuery>";
    const std::wstring getStatus = L"<fms:FmsStatusRequest %f/>";
    const std::wstring getMaker = L"<fms:FmsIdentifyRequest %f/>";
    const std::wstring describeOne = getOd(L"<fftypes:Index fdt:index='1105'/>");
    const std::wstring describeRest = getOd(L"<fms:StartIndex fdt:index='6503'/>");
    const std::wstring describeAll = getOd(L"<fftypes:Index fdt:index='0'/>");
    const std::wstring readWithoutFms = L"<fms:FmsReadRequest %r/>";
    const std::wstring unknown = L"<fms:FmsStrangeRequest %f/>";
    const std::wstring abort = L"<fms:FmsAbortRequest %f abortIdentifier='FMSUSER' abortReason='0'/>";
    const wchar_t indexes1000To6504[] = L"00000000000000000100000000000000000000"
                                        L"03E81581"
                                        L"0000000000000000000000000000000000000000";
    struct Case
    {
        const std::wstring& request;
        const wchar_t* selection;
        const wchar_t* text;
    };
    const Case cases[] = {
        {identify,       L"//SmIdentifyResponseEntry[0]/@fdt:tag",        L"FV-2107"                      },
        {identify,       L"//SmIdentifyResponseEntry[0]/@fftypes:devID",  L"7E05000500-Q500-0012345"      },
        {identify,       L"//SmIdentifyResponseEntry[1]",                 L"(none)"                       },
        {identifyNobody, L"//SmStandardResponse/@reasonCode",             L"deviceFailedRespondIdentify"  },
        {identifyNobody, L"//@fftypes:smServiceID",                       L"SmIdentify"                   },
        {findDevice,     L"//@fftypes:devID",                             L"7E05000500-Q500-0012345"      },
        {findVfd,        L"//@fftypes:vfdRef",                            L"1"                            },
        {findVfd,        L"//@fftypes:versionOd",                         L"1"                            },
        {findVfd,        L"//@fftypes:listCount",                         L"0"                            },
        {findBlock,      L"//@fftypes:vfdRef",                            L"2"                            },
        {findBlock,      L"//@fdt:index",                                 L"1100"                         },
        {findNobody,     L"//SmStandardResponse/@fftypes:smServiceID",    L"SmFindTagQuery"               },
        {getStatus,      L"//@logicalStatus",                             L"stateChangesAllowed"          },
        {getStatus,      L"//@physicalStatus",                            L"operational"                  },
        {getMaker,       L"//@fdt:vendor",                                L"" MAKER_TEXT                  },
        {getMaker,       L"//@modelName",                                 L"Qerit500"                     },
        {getMaker,       L"//@revision",                                  L"2.1.5"                        },
        {describeOne,    L"//@numberOfObjectDescriptions",                L"1"                            },
        {describeOne,    L"//@moreFollows",                               L"0"                            },
        {describeOne,    L"//@byteArray",                                 L"045109040004"                 },
        {describeRest,   L"//@numberOfObjectDescriptions",                L"2"                            },
        {describeRest,   L"//@moreFollows",                               L"0"                            },
        {describeAll,    L"//@byteArray",                                 indexes1000To6504               },
        {readWithoutFms, L"//@communicationError",                        L"invalidCommunicationReference"},
        {unknown,        L"//fdt:CommunicationError/@communicationError", L"notSupportedFeature"          },
        {abort,          L"//fms:FmsStandardResponse/@responseType",      L"FmsAbort"                     },
        {getStatus,      L"//@communicationError",                        L"invalidCommunicationReference"}, // after the abort
    };
    for (const Case& c : cases)
        EXPECT_EQ(client.Ask(c.request).Get(c.selection), c.text) << c.request << "\n" << c.selection;
}

TEST_F(ParentTest, InitiatesByTag)
{
    EXPECT_EQ(client.Initiate(L"MIB").Get(L"//fms:FmsInitiateResponse/@fftypes:versionOd"), L"1");
    EXPECT_EQ(client.Read(271).substr(0, 14), L"46562D32313037") << "the PD tag is in the management VFD";
    EXPECT_EQ(client.Read(1105), L"error 6/7") << "the positioner's values are not";
    EXPECT_EQ(client.Initiate(L"OTHER_VFD").Get(L"//fms:FmsInitiateError//@errorClass"), L"2");
}

TEST_F(ParentTest, ReadsAndWritesOctets)
{
    struct Case
    {
        unsigned index;
        unsigned element;
        const wchar_t* before;
        const wchar_t* octets;
        const wchar_t* result;
        const wchar_t* after;
    };
    const Case cases[] = {
        {1122, 0, L"007E0500",   L"00000000",   L"error 6/3",           L"007E0500"  }, // who made it stays
        {1105, 0, L"10101110",   L"01021101",   L"written",             L"01101101"  }, // ACTUAL is the device's own
        {1105, 1, L"01",         L"10",         L"written",             L"10"        },
        {1113, 0, L"8042480000", L"8042960000", L"written",             L"8042960000"},
        {1113, 2, L"42960000",   L"4296",       L"error 6/8",           L"42960000"  },
        {1113, 2, L"42960000",   L"XY",         L"error (none)/(none)",
         L"42960000"                                                                 }, // no octets: never reaches the device
        {1214, 0, L"4040",       L"8001",       L"written",             L"8001"      },
        {1562, 0, L"FF000000",   L"04000000",   L"written",             L"04000000"  },
        {1532, 2, L"41480000",   L"00000000",   L"written",             L"00000000"  },
        {1113, 3, L"error 6/4",  L"00",         L"error 6/4",           L"error 6/4" },
        {1099, 0, L"error 6/7",  L"00",         L"error 6/7",           L"error 6/7" },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(testing::Message() << c.index << ", element " << c.element);
        EXPECT_EQ(client.Read(c.index, c.element), c.before);
        EXPECT_EQ(client.Write(c.index, c.element, c.octets), c.result);
        EXPECT_EQ(client.Read(c.index, c.element), c.after);
    }
}

TEST_F(ParentTest, ViewsShowTheValuesOfTheirObjects)
{
    std::wstring values;
    for (unsigned index : {1101, 1105, 1106, 1110, 1111, 1113, 1117}) values += client.Read(index);
    EXPECT_EQ(client.Read(6101), values);
    EXPECT_EQ(client.Write(6101, 0, values), L"error 6/3");
}

TEST_F(ParentTest, MakesFaultsOnRequest)
{
    parent.Inject("ServiceError=305 FmsRead 1105", 1);
    EXPECT_EQ(client.Read(1101), L"000B") << "another object";
    EXPECT_EQ(client.Read(1105), L"error 3/5");
    EXPECT_EQ(client.Read(1105), L"10101110") << "only once";
    EXPECT_EQ(parent.TakeServices(),
              (std::vector<std::string>{"FmsRead 1101", "FmsRead 1105", "FmsRead 1105"}));

    parent.Inject("ShortAnswer=3");
    EXPECT_EQ(client.Read(1105), L"101011");
    const auto deviceType = client.Read(1011);
    parent.Inject("WrongDevice");
    EXPECT_EQ(client.Read(1011), L"4242");
    parent.ClearFaults();
    EXPECT_EQ(client.Read(1011), deviceType);

    parent.Inject("CommunicationError", 1);
    EXPECT_EQ(client.Ask(L"<fms:FmsStatusRequest %f/>").Get(L"//fdt:CommunicationError/@communicationError"),
              L"timeout");
    parent.Inject("Refuse", 1);
    EXPECT_EQ(client.Send(L"<fms:FmsStatusRequest %f/>"), L"");
    parent.Inject("Fail", 1);
    EXPECT_EQ(client.Send(L"<fms:FmsStatusRequest %f/>"), L"");
    EXPECT_EQ(client.GetError(), E_FAIL);

    EXPECT_THROW(parent.Inject("Earthquake"), std::invalid_argument);
    EXPECT_THROW(parent.Inject("SlowBus=-5"), std::invalid_argument);
    parent.Inject("Refuse FmsRead 1105");
    parent.Inject("Refuse FmsReed");
    client.Read(1105);
    EXPECT_EQ(parent.GetUnusedFaults(), std::vector<std::string>{"Refuse FmsReed"});
}

TEST_F(ParentTest, RefusesBadDocuments)
{
    for (const wchar_t* request : {
             L"<fms:FmsStatusRequest %f>",
             L"<fms:FmsStatusRequest %f/><fms:FmsStatusRequest %f/>",
             L"<other:FmsStatusRequest %f/>",
             L"<fms:FmsStatusRequest %f a='1' a='2'/>",
             L"<fms:FmsStatusRequest %f a='&nbsp;'/>",
             L"<fms:FmsStatusRequest/>",
             L"<fms:FmsStatusRequest fftypes:communicationReference='00000000-0000-0000-0000-000000000000'/>",
         })
    {
        SCOPED_TRACE(request);
        EXPECT_EQ(client.Send(request), L"");
        EXPECT_TRUE(parent.TakeServices().back().starts_with("refused: "));
    }
}

TEST_F(ParentTest, DelaysAnswers)
{
    const wchar_t* const status = L"<fms:FmsStatusRequest %f/>";
    for (const char* fault : {"LateAnswer=600000", "NoAnswer"})
    {
        SCOPED_TRACE(fault);
        parent.Inject(fault, 1);
        const std::wstring missing = client.Send(status);
        EXPECT_NE(client.Await(client.Send(status)), L"") << "the next answer does not wait for it";
        EXPECT_EQ(client.Await(missing, 0ms), L"");
    }

    const auto start = std::chrono::steady_clock::now();
    parent.Inject("LateAnswer=50", 1);
    EXPECT_NE(client.Await(client.Send(status)), L"");
    EXPECT_GE(std::chrono::steady_clock::now() - start, 50ms);

    parent.Inject("SlowBus=50");
    client.Send(status);
    EXPECT_NE(client.Await(client.Send(status)), L"");
    EXPECT_GE(std::chrono::steady_clock::now() - start, 150ms) << "one service after the other";
}

TEST_F(ParentTest, EndsConnections)
{
    parent.Inject("ParentAborts", 1);
    client.Send(L"<fms:FmsStatusRequest %f/>");
    EXPECT_EQ(client.Await(L"abort"), client.GetReference());
    EXPECT_EQ(client.SendDisconnect(), L"") << "it is gone";

    ASSERT_TRUE(client.Connect());
    parent.Inject("CommunicationError", 1);
    EXPECT_EQ(CAnswer(client.Await(client.SendDisconnect())).Get(L"//@communicationError"), L"timeout");
    EXPECT_EQ(CAnswer(client.Await(client.SendDisconnect())).Get(L"//@communicationError"), L"(none)");
    EXPECT_EQ(client.SendDisconnect(), L"");

    ASSERT_TRUE(client.Connect());
    const wchar_t* const identify = L"<SmIdentifyRequest %r>%a</SmIdentifyRequest>";
    std::wstring pending;
    client.onAnswer = [&]
    {
        pending = client.Send(identify);
        client.Abort(L"<?xml version='1.0' ?><FDT>\t<Abort communicationReference='" + client.GetReference() +
                     L"' /></FDT>");
    };
    client.Ask(identify);
    EXPECT_NE(pending, L"");
    EXPECT_EQ(client.SendDisconnect(), L"");
    ASSERT_TRUE(client.Connect()) << "answered after what was pending";
    EXPECT_EQ(client.Await(pending, 0ms), L"");
}

TEST_F(ParentTest, ConnectsInManyWays)
{
    struct Case
    {
        const char* fault;
        bool hasReference;
        const wchar_t* build;
    };
    const Case cases[] = {
        {"SlowBus=1",   true,  L"0"     },
        {"NoBuild",     true,  L"(none)"},
        {"NoReference", false, L"0"     },
        {"OldParent",   true,  L"(none)"},
    };
    client.Await(L"version");
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.fault);
        parent.Inject(c.fault, 1);
        EXPECT_EQ(client.Connect(), c.hasReference);
        EXPECT_EQ(CAnswer(client.Await(L"version", 0ms)).Get(L"//ParentVersion//@build"), c.build);
    }
    EXPECT_NE(client.GetProtocols().find(L"036D1691-387B-11D4-86E1-00E0987270B9"), std::wstring::npos);
    EXPECT_EQ(client.SendConnect(L"036D1691-387B-11D4-86E1-000000000000"), L"") << "another protocol";
}

TEST_F(ParentTest, ServesClientsInOtherApartments)
{
    const auto countGoodAnswers = [&](DWORD apartment, unsigned index, const wchar_t* value)
    {
        int result = 0;
        CoInitializeEx(nullptr, apartment);
        HANDLE gone = CreateEventW(nullptr, TRUE, FALSE, nullptr);
        {
            const ClientPtr client(new CClient(parent));
            client->gone = gone;
            client->Connect();
            client->Initiate(L"FB_VFD");
            for (int i = 0; i < 100; ++i) result += client->Read(index) == value;
            client->Await(client->SendDisconnect());
        }
        // A Release that is on its way into an apartment that ends would never return.
        DWORD first;
        EXPECT_EQ(CoWaitForMultipleHandles(0, 10000, 1, &gone, &first), S_OK) << "the parent lets go";
        CloseHandle(gone);
        CoUninitialize();
        return result;
    };
    auto first =
        std::async(std::launch::async, countGoodAnswers, COINIT_APARTMENTTHREADED, 1105, L"10101110");
    auto second = std::async(std::launch::async, countGoodAnswers, COINIT_MULTITHREADED, 1101, L"000B");
    EXPECT_EQ(first.get(), 100) << "although nobody dispatches messages here";
    EXPECT_EQ(second.get(), 100);
}

TEST(Parent, LeavesNothingBehind)
{
    const auto live = []
    {
        Bench::CParent parent;
        const ClientPtr client(new CClient(parent));
        EXPECT_TRUE(client->Connect());
        parent.Inject("LateAnswer=60000");
        client->Send(L"<SmIdentifyRequest %r/>");
    };
    const auto newHandle = []
    {
        const HANDLE event = CreateEventW(nullptr, FALSE, FALSE, nullptr);
        CloseHandle(event);
        return reinterpret_cast<uintptr_t>(event);
    };
    live();
    const uintptr_t before = newHandle();
    for (int i = 0; i < 50; ++i) live();
    EXPECT_LT(newHandle(), before + 50 * 4) << "less than one handle each time";
    EXPECT_EQ(CClient::living, 0);
}
}  // namespace
