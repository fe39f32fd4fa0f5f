#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "bench/positioner/Faults.h"
#include "bench/positioner/Session.h"
#include "platform/com/Object.h"
#include "platform/interfaces/FdtInterfaces.h"

namespace Bench
{
// The COM object of the parent. Clients reach it from any thread. Answers come from the one thread that calls
// Run, or else AnswerDue, again and again.
class CParentObject final : public CComObject<IFdtCommunication>
{
public:
    void Run();  // until Stop; then lets go of all clients
    void AnswerDue();
    void Stop();
    void LetGo();

    CPositioner& GetPositioner() { return m_device; }
    CFaultList& GetFaults() { return m_faults; }
    std::vector<std::string> TakeServices();
    void HoldAt(const std::string& service);
    bool IsHolding();
    void Resume();
    void EndConnections();

    STDMETHODIMP Abort(BSTR document) override;
    STDMETHODIMP ConnectRequest(IFdtCommunicationEvents* events, BSTR invokeId, BSTR protocolId,
                                BSTR document, VARIANT_BOOL* accepted) override;
    STDMETHODIMP DisconnectRequest(BSTR invokeId, BSTR document, VARIANT_BOOL* accepted) override;
    STDMETHODIMP TransactionRequest(BSTR invokeId, BSTR document, VARIANT_BOOL* accepted) override;
    STDMETHODIMP GetSupportedProtocols(BSTR* protocols) override;

    // Services run one after the other anyway.
    STDMETHODIMP SequenceBegin(BSTR, VARIANT_BOOL* accepted) override { return Accept(accepted); }
    STDMETHODIMP SequenceStart(BSTR, VARIANT_BOOL* accepted) override { return Accept(accepted); }
    STDMETHODIMP SequenceEnd(BSTR, VARIANT_BOOL* accepted) override { return Accept(accepted); }

private:
    struct Client
    {
        IFdtCommunicationEventsPtr events;
        CSession session;
    };
    using Clients = std::map<std::string, Client>;  // by the reference of the connection
    using Clock = std::chrono::steady_clock;
    using Answer = std::function<void(const Request& request, const Faults& faults)>;

    static HRESULT Accept(VARIANT_BOOL* accepted);
    HRESULT Refuse(const std::string& reason, VARIANT_BOOL* accepted);
    HRESULT Take(const char* expected, BSTR document, VARIANT_BOOL* accepted, const Answer& answer);
    void Log(const std::string& service);
    Clients::iterator FindClient(const std::string& reference);

    void AnswerConnect(const IFdtCommunicationEventsPtr& events, const _bstr_t& invokeId,
                       const Faults& faults);
    void AnswerService(const _bstr_t& invokeId, const Request& request, const Faults& faults);

    CPositioner m_device;
    CFaultList m_faults;

    std::mutex m_mutex;  // guards what follows; never held during a call to a client
    std::condition_variable m_changed;
    bool m_isStopped = false;
    bool m_isHolding = false;
    std::string m_holdAt;  // empty for never
    Clients m_clients;
    std::vector<std::string> m_services;
    std::multimap<Clock::time_point, std::function<void()>> m_answers;  // by the time when they are due
    Clock::time_point m_busFree;
};
}  // namespace Bench
