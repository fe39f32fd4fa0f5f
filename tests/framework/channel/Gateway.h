/*
 * Sets up a DTM whose channels can be tested inside a strict frame. CGatewayTest makes the COM
 * object, hands it to the frame and keeps a plain pointer to the DTM, which is good only while the
 * object lives. Channels made through it pass their requests to a CRecordingHandler, which notes
 * them as text and answers as the test has set it. Start has to run before any other helper, which
 * the constructor sees to, and a test may call it again for a new DTM.
 */
#pragma once

#include <gmock/gmock.h>

#include "framework/channel/BusInformationFactory.h"
#include "framework/channel/DTMProxy.h"
#include "framework/dtm/base/DTMObject.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/support/ComCalls.h"
#include "tests/support/ProcessLog.h"
#include "tests/support/StrictFrame.h"
#include "tests/support/Text.h"

// A DTM that has channels and nothing else.
class CGatewayDTM : public CDTMBase
{
public:
    bool Callback_IsDeviceTypeSupported(CDeviceType&) override { return true; }
    // The tests look for this text in the warnings.
    _bstr_t Callback_GetInstanceText() const override { return L"Gateway 3"; }

    const std::shared_ptr<void> life = std::make_shared<char>();  // a weak pointer to it sees the DTM end
};

class CGatewayObject : public CDTMObject<CGatewayDTM>
{
public:
    CGatewayDTM& GetDTM() { return m_dtm; }
};

// Writes down what it is asked, and gives one answer to everything.
class CRecordingHandler : public IChannelCommunicationHandler, public IChannelSubTopologyHandler
{
public:
    // Leaves the list empty, so the next expectation sees just the calls made after this one.
    std::vector<std::string> Take() { return std::exchange(m_calls, {}); }

    // The answer to requests, to SetChannelParameters and to ValidateChild.
    bool accepts = true;
    _bstr_t parameters;
    // Both run inside the channel's call, so a test can use the proxy or the list there or throw
    // from it.
    std::function<void(CDTMProxy&)> onChild = [](CDTMProxy&) {};
    std::function<void(CDtmDeviceList&)> onDevices = [](CDtmDeviceList&) {};

    // The events pointer is left out of the record.
    void ConnectRequest(IFdtCommunicationEvents*, BSTR a, BSTR b, BSTR c, VARIANT_BOOL* yes,
                        DWORD cookie) override
    {
        Request(L"Connect", {a, b, c}, yes, cookie);
    }
    void DisconnectRequest(BSTR a, BSTR b, VARIANT_BOOL* yes, DWORD cookie) override
    {
        Request(L"Disconnect", {a, b}, yes, cookie);
    }
    void TransactionRequest(BSTR a, BSTR b, VARIANT_BOOL* yes, DWORD cookie) override
    {
        Request(L"Transaction", {a, b}, yes, cookie);
    }
    void SubTopologyScanRequest(BSTR a, VARIANT_BOOL* yes, DWORD cookie) override
    {
        Request(L"TopologyScan", {a}, yes, cookie);
    }
    void ChannelScanRequest(BSTR a, BSTR b, VARIANT_BOOL* yes, DWORD cookie) override
    {
        Request(L"ChannelScan", {a, b}, yes, cookie);
    }
    void CancelAction(BSTR a, VARIANT_BOOL* yes, DWORD cookie) override
    {
        Request(L"Cancel", {a}, yes, cookie);
    }
    void Abort(BSTR a, DWORD cookie) override { Request(L"Abort", {a}, nullptr, cookie); }
    void SequenceBegin(BSTR a, VARIANT_BOOL* yes, DWORD cookie) override
    {
        Request(L"Begin", {a}, yes, cookie);
    }
    void SequenceEnd(BSTR a, VARIANT_BOOL* yes, DWORD cookie) override { Request(L"End", {a}, yes, cookie); }
    void SequenceStart(BSTR a, VARIANT_BOOL* yes, DWORD cookie) override
    {
        Request(L"Start", {a}, yes, cookie);
    }

    _bstr_t GetChannelParameters(const _bstr_t&, const _bstr_t&) override { return parameters; }
    bool SetChannelParameters(const _bstr_t&, const _bstr_t&, const _bstr_t&) override { return accepts; }
    void SetChildrenAddresses(const _bstr_t&, CDtmDeviceList& devices) override { onDevices(devices); }
    void OnChildAddedOrRemoved(const _bstr_t& id, CDTMProxy& child, bool added) override
    {
        // Written down before the callback runs, so the entry is there even if onChild throws.
        m_calls.push_back(Text(id) + (added ? " added" : " removed"));
        onChild(child);
    }
    bool ValidateChild(const _bstr_t& id, CDTMProxy& child, bool toBeAdded) override
    {
        m_calls.push_back(Text(id) + (toBeAdded ? " may add" : " may remove"));
        onChild(child);
        return accepts;
    }

private:
    // Joins the name, the inputs and the cookie with spaces: TransactionRequest with a, b and
    // cookie 42 becomes "Transaction a b #42".
    void Request(_bstr_t call, std::initializer_list<BSTR> inputs, VARIANT_BOOL* yes, DWORD cookie)
    {
        for (const BSTR input : inputs) call += L" " + _bstr_t(input);
        m_calls.push_back(Text(call) + " #" + std::to_string(cookie));
        // A no leaves the caller's value as it was. Abort passes a null pointer because it has no
        // answer.
        if (yes && accepts) *yes = VARIANT_TRUE;
    }

    std::vector<std::string> m_calls;
};

// The DTM, configured, in its frame.
class CGatewayTest : public testing::Test
{
protected:
    // Given to the channel when it is made and expected back with each forwarded request.
    static constexpr DWORD Cookie = 42;

    CGatewayTest() { Start(); }
    ~CGatewayTest() override
    {
        // After frame.Release the plain pointer dtm no longer leads to a DTM, so the frame is
        // asked first. Going back to Configured lets Close start from the same state wherever the
        // test ended.
        if (frame.GetDtm()) Enter(DtmState::Configured);
        frame.Close();
    }

    void Start()
    {
        TakeLog();
        frame.Create(Make(), L"<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
                             L"<fdt:VersionInformation name='Gateway'/><fdt:BusCategories><fdt:BusCategory "
                             L"busCategory='036D1691-387B-11D4-86E1-00E0987270B9'/></fdt:BusCategories>"
                             L"</fdt:DtmDeviceType>");
        // Creating and saving call the frame and may log. Both records are emptied, so a test
        // begins with its own.
        frame.Save();
        frame.TakeCalls();
        TakeLog();
    }

    IUnknownPtr Make()
    {
        auto* const object = new CGatewayObject;
        // Passing false attaches the pointer without AddRef. An extra reference would keep the DTM
        // alive after the frame has let it go, and the tests that watch life would fail.
        const IUnknownPtr own(object->GetOwnUnknown(), false);
        EXPECT_EQ(object->FinalConstruct(), S_OK);
        dtm = &object->GetDTM();
        return own;
    }

    IFdtChannelPtr CreateChannel(DWORD flags, CRecordingHandler* handlers = nullptr)
    {
        IFdtChannelPtr channel;
        // One object serves as both kinds of handler, and null makes a channel without any. The
        // channel is not yet among those of the DTM; AddChannel does that.
        dtm->CreateChannel(channel, flags, *dtm, handlers, handlers, Cookie);
        return channel;
    }

    // The channel "Bus", which speaks HART.
    IFdtChannelPtr AddChannel(DWORD flags, CRecordingHandler* handlers = nullptr)
    {
        const IFdtChannelPtr channel = CreateChannel(flags, handlers);
        IChannelConfigurationPtr(channel)->AddSupportedProtocol(hart, _bstr_t(L"HART & Co"));
        dtm->AddChannel(L"Bus", channel);
        return channel;
    }

    // Sets the state directly, without the frame calls that would lead there, so dtm must still be
    // alive.
    void Enter(DtmState state) { dtm->SetState(state, true, {}); }

    static std::string TakeLog() { return CProcessLog::Get(LOG_LEVEL_WARNING).Take(); }
    // Matches the description that belongs to the code, so the tests need not repeat the wording.
    static auto Tells(ErrorCode code)
    {
        return testing::HasSubstr(Text(CBaseException("", code).GetDescription()));
    }
    static std::string Read(const _bstr_t& document, const wchar_t* selection)
    {
        return Text(CXMLUtilities::GetNodeValue(LoadXml(document), selection, true));
    }

    const _bstr_t hart = HartBusCategory;
    const _bstr_t profibus = ProfibusBusCategory;
    // A null string, for arguments that do not matter to a test.
    const _bstr_t none;
    // Declared before the frame and so destroyed after it, because channels hold a plain pointer
    // to it.
    CRecordingHandler handler;
    CStrictFrame frame;
    // Set by Make and owned by the COM object, not by the fixture.
    CGatewayDTM* dtm = nullptr;
};
