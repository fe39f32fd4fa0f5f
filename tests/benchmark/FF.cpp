/*
 * Compares an FMS read through the communication service with a bare client that does only the
 * necessary work. Both talk to the same parent, each over its own connection, and read the same
 * index. The bare client sends a request and blocks until the event callback has stored the answer
 * and set an event; then it parses the answer. The two are measured alternately and the shortest
 * time of each is kept.
 */
#include "framework/FF/FFH1XMLBuilder.h"
#include "framework/foundation/StringUtilities.h"
#include "tests/benchmark/Benchmark.h"
#include "tests/support/H1Connection.h"

namespace
{
// Does what a read cannot do without: it writes the request, calls the parent, takes the call with the answer
// and parses it.
class CBareClient : private _IFdtCommunicationEvents2
{
public:
    explicit CBareClient(const IFdtCommunicationPtr& parent) : m_parent(parent)
    {
        // The events have to be started first, as the connect request hands their interface to the
        // parent.
        m_events.Start(this);
        VARIANT_BOOL accepted;
        m_parent->ConnectRequest(m_events.GetInterface(), _bstr_t(L"connect"),
                                 _bstr_t(L"036D1691-387B-11D4-86E1-00E0987270B9"),
                                 CFFH1XMLBuilder::BuildConnectRequest(), &accepted);
        // The initiate request below needs the communication reference from this answer.
        WaitForAnswer();

        const CFmsInitiateRequest initiate(ConnectOption::VCRSelector, m_answer.GetCommunicationReference(),
                                           L"FV-2107", {0, 32, 0}, L"FB_VFD");
        Ask(CFFH1XMLBuilder::BuildFmsInitiateRequest(initiate));
        // Kept as a string of its own, because each later answer is loaded into m_answer and
        // replaces what it held.
        m_reference = ToView(m_answer.GetCommunicationReference());
    }

    void Read(unsigned index)
    {
        Ask((L"<?xml version='1.0'?><FDT xmlns='x-schema:FdtFFH1CommunicationSchema.xml'"
             L" xmlns:fdt='x-schema:FDTDataTypesSchema.xml' xmlns:fftypes='x-schema:FdtFFDataTypesSchema.xml'"
             L" xmlns:fms='x-schema:FdtFFFmsSchema.xml'><fms:FmsReadRequest "
             L"fftypes:communicationReference='" +
             m_reference + L"'><fms:AccessSpecificationVar><fftypes:Index fdt:index='" +
             std::to_wstring(index) + L"'/></fms:AccessSpecificationVar></fms:FmsReadRequest></FDT>")
                .c_str());
    }

private:
    void Ask(const _bstr_t& request)
    {
        VARIANT_BOOL accepted;
        m_parent->TransactionRequest(_bstr_t(L"read"), request, &accepted);
        WaitForAnswer();
    }

    void WaitForAnswer()
    {
        WaitForSingleObject(m_answered.GetHandle(), INFINITE);
        m_answer.LoadXML(m_text);
    }

    void OnAbort(BSTR) override {}
    // Answers to a connect take the same way as answers to a read, so that WaitForAnswer serves
    // both.
    void OnConnectResponse(BSTR invokeId, BSTR response) override
    {
        OnTransactionResponse(invokeId, response);
    }
    void OnConnectResponse2(BSTR invokeId, BSTR, BSTR response) override
    {
        OnTransactionResponse(invokeId, response);
    }
    void OnDisconnectResponse(BSTR, BSTR) override {}
    void OnTransactionResponse(BSTR, BSTR response) override
    {
        // The text is stored before the event is set, so it is complete when the waiting thread
        // goes on to parse it.
        m_text = response;
        m_answered.Set();
    }

    const IFdtCommunicationPtr m_parent;
    std::wstring m_reference;
    _bstr_t m_text;
    CFFH1XMLExtractor m_answer;
    Threading::CEvent m_answered{false, false};
    // Declared last and so destroyed first, while the text and the event that the callbacks use
    // still exist.
    CCommunicationEvents m_events;
};
}  // namespace

void MeasureFF()
{
    CH1Connection h1;
    CBareClient client(h1.parent.GetCommunication());
    _bstr_t data;
    CFmsServiceError error;

    constexpr int Reads = 20;
    const auto readBare = [&]
    {
        for (int i = 0; i < Reads; i++) client.Read(1010);
    };
    const auto read = [&]
    {
        for (int i = 0; i < Reads; i++) h1.access.FMSRead(L"FB_VFD", 1010, data, error);
    };
    double bare = MeasureTime(readBare);
    double service = MeasureTime(read);
    // With the first measurement, each side is the shortest of 31 times 20 runs, and each run
    // makes 20 reads.
    for (int i = 0; i < 30; i++)  // in turns, so that both meet the same machine
    {
        bare = std::min(bare, MeasureTime(readBare));
        service = std::min(service, MeasureTime(read));
    }
    PrintSubject("The way to the bus");
    PrintFigure("An FMS read from a parent that answers at once takes", service / Reads, "ms");
    PrintFigure("The same by a bare loop takes", bare / Reads, "ms");
    // Both times are for 20 reads, so the ratio needs no division: 3 ms against 2 ms gives 1.5.
    PrintFigure("...which is as many times as long", service / bare, "", "under 1.5");
}
