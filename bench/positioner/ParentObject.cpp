/*
 * Queues requests as closures under the time when they are due, and calls the clients back from
 * whichever thread works off the queue. Take reads the document, applies the faults and fills
 * m_answers; Run or AnswerDue takes the entries out by time and runs them. AnswerConnect creates
 * the client entry that later requests must refer to, and AnswerService has that client's session
 * work out the answer. One mutex guards the queue, clients, log and hold state; it is given up
 * before a client's callback runs, since the client may call back in from there.
 */
#include "bench/positioner/ParentObject.h"

#include <algorithm>
#include <utility>

namespace Bench
{
namespace
{
constexpr const char* FfH1 = "036D1691-387B-11D4-86E1-00E0987270B9";

std::string WriteVersion(const Faults& faults)
{
    const std::string build = faults.count(Fault::NoBuild) ? "" : " build=\"0\"";
    return "<?xml version=\"1.0\"?><FDT xmlns=\"x-schema:FDTConnectResponseSchema.xml\" "
           "xmlns:dtmInfo=\"x-schema:DTMInformationSchema.xml\"><ParentVersion>"
           "<dtmInfo:FDTVersion major=\"1\" minor=\"2\" release=\"1\"" +
           build + "/></ParentVersion></FDT>";
}
}  // namespace

void CParentObject::Run()
{
    std::unique_lock lock(m_mutex);
    while (!m_isStopped)
    {
        // With nothing to do, or while held, only a notification ends the wait. With an answer in
        // the future the wait ends at its time at the latest, and an earlier entry put in
        // meanwhile wakes the loop to look again.
        if (m_answers.empty() || m_isHolding)
            m_changed.wait(lock);
        else if (m_answers.begin()->first > Clock::now())
            m_changed.wait_until(lock, m_answers.begin()->first);
        else
        {
            // AnswerDue takes the mutex itself, and std::mutex is not recursive.
            lock.unlock();
            AnswerDue();
            lock.lock();
        }
    }
    lock.unlock();
    LetGo();
}

void CParentObject::AnswerDue()
{
    std::unique_lock lock(m_mutex);
    // Everything is tested anew after each answer, because the lock was open meanwhile and
    // somebody may have stopped, held or refilled the queue.
    while (!m_isStopped && !m_isHolding && !m_answers.empty() && m_answers.begin()->first <= Clock::now())
    {
        // Taken out before the lock opens, so that it runs once. Entries with equal times keep the
        // order in which they were put in, so requests due together are answered as they came.
        const auto answer = m_answers.extract(m_answers.begin());
        lock.unlock();
        answer.mapped()();
        lock.lock();
    }
}

void CParentObject::LetGo()
{
    std::unique_lock lock(m_mutex);
    const auto clients = std::exchange(m_clients, {});  // let go after the lock
    const auto answers = std::exchange(m_answers, {});
    // Unlocked by hand, because the locals are destroyed before the lock, which was declared
    // first.
    lock.unlock();
}

void CParentObject::Stop()
{
    // Answers that still wait are not run: Run leaves its loop and LetGo drops them.
    const std::lock_guard lock(m_mutex);
    m_isStopped = true;
    m_changed.notify_all();
}

std::vector<std::string> CParentObject::TakeServices()
{
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_services, {});
}

void CParentObject::HoldAt(const std::string& service)
{
    const std::lock_guard lock(m_mutex);
    // Compared as a prefix: "FmsRead" also stops at "FmsRead 1105".
    m_holdAt = service;
}

bool CParentObject::IsHolding()
{
    const std::lock_guard lock(m_mutex);
    return m_isHolding;
}

void CParentObject::Resume()
{
    const std::lock_guard lock(m_mutex);
    // Called before the awaited request, this drops the planned hold. Called during a hold, it
    // ends that one and keeps a HoldAt set in the meantime for the next.
    if (!std::exchange(m_isHolding, false)) m_holdAt.clear();  // a late request must not wait for ever
    m_changed.notify_all();
}

void CParentObject::EndConnections()
{
    const auto end = [this]
    {
        std::unique_lock lock(m_mutex);
        const Clients clients = std::exchange(m_clients, {});
        lock.unlock();
        for (const auto& [reference, client] : clients) client.events->OnAbort(ToBstr(reference));
    };
    {
        const std::lock_guard lock(m_mutex);
        m_answers.emplace(Clock::time_point::min(), end);  // before all that wait
    }
    // A hold would keep the new entry waiting too. Resume locks for itself, hence the closed block
    // above.
    Resume();
}

// Locks for itself, so no caller may hold the mutex.
void CParentObject::Log(const std::string& service)
{
    constexpr size_t Most = 100000;  // nobody may ever ask
    const std::lock_guard lock(m_mutex);
    if (m_services.size() == Most) m_services.clear();
    m_services.push_back(service);
}

HRESULT CParentObject::Accept(VARIANT_BOOL* accepted)
{
    if (!accepted) return E_POINTER;
    *accepted = VARIANT_TRUE;
    return S_OK;
}

// A refusal is a successful COM call with accepted set to false; the reason goes to the log only.
HRESULT CParentObject::Refuse(const std::string& reason, VARIANT_BOOL* accepted)
{
    if (!accepted) return E_POINTER;
    Log("refused: " + reason);
    *accepted = VARIANT_FALSE;
    return S_OK;
}

// What all requests have in common: the document is read, faults are looked up, the answer comes when it is
// due.
HRESULT CParentObject::Take(const char* expected, BSTR document, VARIANT_BOOL* accepted, const Answer& answer)
{
    try
    {
        const Request request(FromBstr(document));
        // A null expected lets any request through, as TransactionRequest needs; Run then sorts
        // out the names.
        if (expected && request.body.name.local != expected)
            return Refuse("no " + std::string(expected), accepted);
        Log(request.service);

        const Faults faults = m_faults.Take(request.service);
        if (faults.count(Fault::Fail)) return E_FAIL;
        if (faults.count(Fault::Refuse)) return Refuse("on request", accepted);

        const std::lock_guard lock(m_mutex);
        // The throw releases the lock on its way to the catch below, where Refuse can log without
        // a deadlock.
        if (m_isStopped || (!request.reference.empty() && FindClient(request.reference) == m_clients.end()))
            throw std::runtime_error("unknown communication reference " + request.reference);

        // SlowBus occupies the bus, LateAnswer delays one answer alone. Of two requests at 0 ms,
        // the first with SlowBus=200, both are due at 200. With LateAnswer=200 instead, the second
        // is due at 0 and overtakes the first.
        Clock::time_point due = std::max(Clock::now(), m_busFree);
        if (faults.count(Fault::SlowBus)) due += std::chrono::milliseconds(faults.at(Fault::SlowBus));
        m_busFree = due;
        if (faults.count(Fault::LateAnswer)) due += std::chrono::milliseconds(faults.at(Fault::LateAnswer));
        // Copies the request, faults and handler, as the originals are gone when the answer is
        // due.
        if (!faults.count(Fault::NoAnswer)) m_answers.emplace(due, [=] { answer(request, faults); });
        // The request that triggers the hold is already queued and the lock still held, so it
        // stays unanswered as well.
        if (!m_holdAt.empty() && request.service.starts_with(m_holdAt))
        {
            m_isHolding = true;
            m_holdAt.clear();
        }
        m_changed.notify_all();
        return Accept(accepted);
    }
    catch (const std::exception& error)
    {
        return Refuse(error.what(), accepted);
    }
}

CParentObject::Clients::iterator CParentObject::FindClient(const std::string& reference)
{
    // The map's key is not enough: a reference may also be one that a session opened with
    // FmsInitiate. The caller must hold the mutex.
    return std::find_if(m_clients.begin(), m_clients.end(),
                        [&](const auto& entry) { return entry.second.session.Owns(reference); });
}

STDMETHODIMP CParentObject::Abort(BSTR document)
{
    IFdtCommunicationEventsPtr events;  // let go of after the lock
    try
    {
        const Request request(FromBstr(document));
        Log(request.service);

        const std::lock_guard lock(m_mutex);
        // Takes effect at once, not through the queue: services of this client that still wait
        // find no client and end without a call.
        const auto client = FindClient(request.reference);
        if (client == m_clients.end()) return S_OK;
        events = client->second.events;
        m_clients.erase(client);
    }
    catch (const std::exception& error)
    {
        Log(std::string("refused: ") + error.what());
    }
    return S_OK;
}

STDMETHODIMP CParentObject::ConnectRequest(IFdtCommunicationEvents* events, BSTR invokeId, BSTR protocolId,
                                           BSTR document, VARIANT_BOOL* accepted)
{
    if (!events || FromBstr(protocolId) != FfH1) return Refuse("no events or another protocol", accepted);
    // The closure keeps a reference to the client's interface and a copy of the invoke id, since
    // the caller's BSTR is only good during this call.
    return Take("ConnectRequest", document, accepted,
                [this, client = IFdtCommunicationEventsPtr(events),
                 id = _bstr_t(invokeId)](auto&, auto& faults) { AnswerConnect(client, id, faults); });
}

STDMETHODIMP CParentObject::DisconnectRequest(BSTR invokeId, BSTR document, VARIANT_BOOL* accepted)
{
    return Take("DisconnectRequest", document, accepted,
                [this, id = _bstr_t(invokeId)](auto& request, auto& faults)
                { AnswerService(id, request, faults); });
}

STDMETHODIMP CParentObject::TransactionRequest(BSTR invokeId, BSTR document, VARIANT_BOOL* accepted)
{
    return Take(nullptr, document, accepted,
                [this, id = _bstr_t(invokeId)](auto& request, auto& faults)
                { AnswerService(id, request, faults); });
}

// The caller gets a BSTR of its own to free; the temporary string ends with the statement.
STDMETHODIMP CParentObject::GetSupportedProtocols(BSTR* protocols)
{
    if (!protocols) return E_POINTER;
    *protocols = ToBstr("<?xml version=\"1.0\"?><FDT xmlns=\"x-schema:DTMProtocolsSchema.xml\" "
                        "xmlns:fdt=\"x-schema:FDTDataTypesSchema.xml\"><fdt:BusCategories><fdt:BusCategory "
                        "busCategory=\"" +
                        std::string(FfH1) + "\"/></fdt:BusCategories></FDT>")
                     .copy();
    return S_OK;
}

void CParentObject::AnswerConnect(const IFdtCommunicationEventsPtr& events, const _bstr_t& invokeId,
                                  const Faults& faults)
{
    const std::string reference = MakeReference();
    {
        const std::lock_guard lock(m_mutex);
        // Entered before the client is called, so that it can send requests from within the
        // callback.
        m_clients.emplace(reference, Client{events, CSession(m_device, reference)});
    }

    std::vector<std::string> attributes = {"fftypes:communicationReference", reference};
    if (faults.count(Fault::NoReference)) attributes.clear();
    std::string answer = WriteDocument(Write("ConnectResponse", attributes));
    std::string version = WriteVersion(faults);
    if (faults.count(Fault::OtherPrefixes))
    {
        answer = UseOtherPrefixes(answer);
        version = UseOtherPrefixes(version);
    }
    // The assignment asks for the newer interface and stays null if the client lacks it. Then, as
    // under OldParent, the plain response is used, which has no place for the version.
    IFdtCommunicationEvents2Ptr events2;
    if (!faults.count(Fault::OldParent)) events2 = events;
    if (events2)
        events2->OnConnectResponse2(invokeId, ToBstr(version), ToBstr(answer));
    else
        events->OnConnectResponse(invokeId, ToBstr(answer));
}

void CParentObject::AnswerService(const _bstr_t& invokeId, const Request& request, const Faults& faults)
{
    const bool aborts = faults.count(Fault::ParentAborts);
    const bool disconnects = request.service == "Disconnect";
    IFdtCommunicationEventsPtr events;
    std::string reference;
    std::string answer;
    {
        const std::lock_guard lock(m_mutex);
        const auto client = FindClient(request.reference);
        if (client == m_clients.end()) return;  // it has left meanwhile

        events = client->second.events;
        // The connection's own reference, whereas the request may name an FMS one. It is copied
        // because erasing the client destroys the session.
        reference = client->second.session.GetReference();
        // Runs under the mutex, which thereby guards the session's state too. It runs even when
        // the parent aborts: a write may reach the positioner though its answer is dropped.
        answer = client->second.session.Run(request, faults);
        if (faults.count(Fault::OtherPrefixes)) answer = UseOtherPrefixes(answer);
        // A disconnect answered with a communication error leaves the client connected, so that it
        // can try again.
        if (aborts || (disconnects && !faults.count(Fault::CommunicationError))) m_clients.erase(client);
    }
    if (aborts)
        events->OnAbort(ToBstr(reference));
    else if (disconnects)
        events->OnDisconnectResponse(invokeId, ToBstr(answer));
    else
        events->OnTransactionResponse(invokeId, ToBstr(answer));
}
}  // namespace Bench
