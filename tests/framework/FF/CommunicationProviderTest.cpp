/*
 * Drives the communication provider and the H1 access against simulated parents and a fake DTM,
 * and checks error codes, wait results, DTM states and the services that reach the parent. Some
 * tests use the connection fixture, whose parent can be told to refuse, hold or drop single
 * services. Others use a parent that calls back into the client before its request returns, either
 * directly or with a script of answers. Lists of states and services are emptied when taken, so
 * each expectation covers what happened since the last take. Several tests need a second thread or
 * a served message queue to bring about the order of events they check.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <iterator>

#include "framework/FF/FFH1XMLBuilder.h"
#include "framework/foundation/Thread.h"
#include "platform/com/Object.h"
#include "tests/support/Failure.h"
#include "tests/support/H1Connection.h"
#include "tests/support/Text.h"
#include "tests/support/WaitUntil.h"

using testing::ElementsAre;

namespace
{
constexpr wchar_t Protocol[] = L"036D1691-387B-11D4-86E1-00E0987270B9";

// Taking the changes empties the fake's list, so a test sees just the transitions since its
// previous call.
std::vector<DtmState> TakeStates(CFakeDTM& dtm)
{
    std::vector<DtmState> states;
    for (const CFakeDTM::Change& change : dtm.TakeChanges()) states.push_back(change.state);
    return states;
}

// The code of what a request throws; 0 when it is accepted.
template <class Request>
int Try(Request&& request)
{
    const CBaseException failure = GetFailure(request);
    return failure.HasError() ? failure.GetErrorCode() : 0;
}

// A failed answer is folded into Cancelled, whatever the wait itself returned, so tests compare a
// single value. With 0 milliseconds it merely polls for an answer that is already there.
WaitResult Wait(CCommunicationProvider& provider, const wchar_t* invokeId, DWORD milliseconds = INFINITE)
{
    CPendingRequest answer;
    const WaitResult result = provider.WaitForResponse(invokeId, answer, milliseconds);
    return answer.IsFailed() ? WaitResult::Cancelled : result;
}
}  // namespace

TEST(CommunicationProvider, AnswersAFrameThatAsksWhileItHearsOfTheConnection)
{
    CH1Connection h1;
    const auto ask = [&provider = h1.provider]
    {
        EXPECT_TRUE(provider.IsInitialized() && provider.IsConnected());
        EXPECT_EQ(provider.GetConnectionState(), ConnectionState::Connected);
        EXPECT_NE(provider.GetCommunicationReference().length(), 0u);
        EXPECT_EQ(provider.GetParentVersion().GetMinor(), 2);
    };
    Threading::CThreadHandle frame;
    // Starts as a failure, so the test also fails if the DTM never hears of Online.
    DWORD answered = WAIT_FAILED;
    h1.dtm.onStateChanged = [&](DtmState state)
    {
        // The callback runs inside Connect and blocks it while a second thread questions the
        // provider. If the provider held a lock during the callback that its getters need, the
        // thread could not finish and the wait would time out after a minute.
        if (state != DtmState::Online) return;
        Threading::BeginThread(frame, ask);
        answered = WaitForSingleObject(frame.GetHandle(), 60000);
    };
    h1.access.Connect();
    EXPECT_EQ(answered, WAIT_OBJECT_0);
    // The thread uses h1 by reference, so it has to end before h1 goes. After a timeout above it
    // can go on here, since Connect has returned by now.
    WaitForSingleObject(frame.GetHandle(), INFINITE);
    h1.dtm.onStateChanged = nullptr;
}

TEST(CommunicationProvider, MovesTheDtmsState)
{
    CH1Connection h1;
    CCommunicationProvider& provider = h1.provider;
    const auto connect = [&]
    { provider.ConnectRequest(L"1", Protocol, CFFH1XMLBuilder::BuildConnectRequest()); };
    const auto disconnect = [&]
    {
        provider.DisconnectRequest(
            L"2", CFFH1XMLBuilder::BuildDisconnectRequest(provider.GetCommunicationReference()));
    };
    using enum DtmState;

    connect();
    EXPECT_EQ(Wait(provider, L"1"), WaitResult::Answered);
    EXPECT_THAT(TakeStates(h1.dtm), ElementsAre(GoingOnline, Online));
    EXPECT_EQ(provider.GetConnectionState(), ConnectionState::Connected);
    EXPECT_EQ(provider.GetParentVersion().GetMinor(), 2);

    // The count of 1 spends the fault on one request. A disconnect answered with an error still
    // counts as answered, but the connection stays and the DTM goes from GoingOffline back to
    // Online.
    h1.parent.Inject("CommunicationError Disconnect", 1);
    disconnect();
    EXPECT_EQ(Wait(provider, L"2"), WaitResult::Answered);
    EXPECT_THAT(TakeStates(h1.dtm), ElementsAre(GoingOffline, Online));

    h1.parent.Inject("NoAnswer Disconnect", 1);
    disconnect();
    // No answer will come, so a wait of 0 is enough. Giving up brings the DTM back to Online, and
    // the third disconnect can then succeed.
    EXPECT_EQ(Wait(provider, L"2", 0), WaitResult::Timeout);
    EXPECT_THAT(TakeStates(h1.dtm), ElementsAre(GoingOffline, Online));

    disconnect();
    EXPECT_EQ(Wait(provider, L"2"), WaitResult::Answered);
    EXPECT_THAT(TakeStates(h1.dtm), ElementsAre(GoingOffline, CommunicationSet));
    EXPECT_EQ(provider.GetCommunicationReference().length(), 0u);

    // A refusal is thrown by the request itself, so there is nothing to wait for. The DTM has
    // already gone to GoingOnline and must be taken back.
    h1.parent.Inject("Refuse Connect", 1);
    EXPECT_EQ(Try(connect), ErrorRequestDenied);
    EXPECT_THAT(TakeStates(h1.dtm), ElementsAre(GoingOnline, CommunicationSet));
    EXPECT_EQ(provider.GetConnectionState(), ConnectionState::Failed);

    h1.parent.Inject("NoAnswer Connect", 1);
    connect();
    // The test plays the parent here, because the injected fault keeps the real answer away. The
    // wait ends as Answered all the same; the missing connection shows in the DTM's state.
    provider.HandleConnectResponse(
        L"1", L"<FDT communicationReference='00000000-0000-0000-0000-000000000000'/>");  // none at all
    EXPECT_EQ(Wait(provider, L"1"), WaitResult::Answered);
    EXPECT_THAT(TakeStates(h1.dtm), ElementsAre(GoingOnline, CommunicationSet));
}

TEST(CommunicationProvider, SendsOnlyWhatIsPossible)
{
    CH1Connection h1;
    CCommunicationProvider& provider = h1.provider;
    const auto connect = [&]
    { provider.ConnectRequest(L"1", Protocol, CFFH1XMLBuilder::BuildConnectRequest()); };
    const auto ask = [&] { provider.TransactionRequest(L"2", L"<FDT/>"); };
    const auto beginSequence = [&] { provider.SequenceBegin(L"<FDT/>"); };
    const auto getProtocols = [&] { provider.GetSupportedProtocols(); };

    // Without a connection both calls fail for want of a reference, before the DTM's state is of
    // interest.
    EXPECT_EQ(Try(ask), ErrorInvalidCommunicationReference);
    EXPECT_EQ(Try(beginSequence), ErrorInvalidCommunicationReference);
    connect();
    Wait(provider, L"1");
    h1.dtm.TakeChanges();
    EXPECT_EQ(Try(connect), ErrorAlreadyConnected);
    EXPECT_EQ(Try(beginSequence), 0);
    // One Connect in the list and no change of state show that the second attempt was turned down
    // before it touched the parent or the DTM.
    EXPECT_THAT(h1.parent.TakeServices(), ElementsAre("Connect"));
    EXPECT_TRUE(h1.dtm.TakeChanges().empty());

    // A transaction depends on the DTM's state, while the question for the protocols does not.
    h1.dtm.SetState(DtmState::Configured, true, {});
    EXPECT_EQ(Try(ask), ErrorRejectedByStateMachine);
    EXPECT_EQ(Try(getProtocols), 0);

    // This DTM has no communication to give. Optimized access is ended first, because a parent
    // kept from the former DTM could otherwise answer in its place.
    CFakeDTM orphan([] { return nullptr; });
    provider.EndOptimizedAccess();
    provider.Initialize(&orphan, nullptr);
    EXPECT_EQ(Try(getProtocols), ErrorInvalidCommunicationPointer);

    provider.Terminate();
    EXPECT_EQ(Try(getProtocols), ErrorNotInitialized);
    EXPECT_EQ(Try([&] { provider.Initialize(nullptr, nullptr); }), ErrorInvalidArgument);
}

namespace
{
// A parent in the apartment of its caller. What it does to the client it does before the request returns.
class CDirectParent : public CComObject<IFdtCommunication>
{
public:
    using Answer = std::function<bool(IFdtCommunicationEvents& client, BSTR invokeId)>;  // is it accepted?

    explicit CDirectParent(Answer answer) : m_answer(std::move(answer)) {}

    STDMETHODIMP Abort(BSTR) override { return S_OK; }
    STDMETHODIMP ConnectRequest(IFdtCommunicationEvents* client, BSTR invokeId, BSTR, BSTR,
                                VARIANT_BOOL* accepted) override
    {
        // Held in a smart pointer, so the client's events object stays alive for the answers to
        // later transactions.
        m_client = client;
        *accepted = VARIANT_TRUE;
        // Answers within the request, so the client has its reference before its own
        // ConnectRequest returns.
        return client->OnConnectResponse(invokeId, _bstr_t(L"<FDT communicationReference='1'/>"));
    }
    STDMETHODIMP DisconnectRequest(BSTR, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    // The call succeeds either way; acceptance is told through the flag alone. The answer goes to
    // the client kept by ConnectRequest, so a connect has to come first.
    STDMETHODIMP TransactionRequest(BSTR invokeId, BSTR, VARIANT_BOOL* accepted) override
    {
        *accepted = m_answer(*m_client, invokeId) ? VARIANT_TRUE : VARIANT_FALSE;
        return S_OK;
    }
    STDMETHODIMP GetSupportedProtocols(BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP SequenceBegin(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP SequenceStart(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP SequenceEnd(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }

private:
    const Answer m_answer;
    IFdtCommunicationEventsPtr m_client;
};
}  // namespace

TEST(CommunicationProvider, TakesWhatComesBeforeTheRequestReturns)
{
    // The callbacks below are made before there is a client, so they reach it through this
    // pointer, which is set anew in each case.
    CCommunicationProvider* provider = nullptr;
    const auto answer = [](IFdtCommunicationEvents& client, BSTR invokeId)
    { return client.OnTransactionResponse(invokeId, _bstr_t(L"<FDT/>")) == S_OK; };
    // Delivers the answer and then turns success into a refusal: OnTransactionResponse gives S_OK,
    // answer gives true, and the negation makes the parent report VARIANT_FALSE.
    const auto refuse = [&](auto& client, BSTR invokeId) { return !answer(client, invokeId); };
    const auto abort = [](auto& client, BSTR) { return client.OnAbort(nullptr) == S_OK; };
    // The comma expression yields true, so the parent accepts the request although the
    // communication has just ended within it.
    const auto giveUp = [&](auto&, BSTR) { return provider->Abort(L"<FDT/>"), true; };
    const auto terminate = [&](auto&, BSTR) { return provider->Terminate(), true; };
    struct Case
    {
        const char* name;
        CDirectParent::Answer answer;
        int error;
        WaitResult result;
        DtmState state;
    };
    using enum WaitResult;
    using enum DtmState;
    // A refusal outweighs an answer that came before it: the request throws, the early answer is
    // dropped and the later wait finds nothing. The three endings throw nothing in the request;
    // they show as a cancelled wait and in the DTM's state.
    const Case cases[] = {
        {"the answer",                   answer,    0,                  Answered,  Online          },
        {"an answer, then a refusal",    refuse,    ErrorRequestDenied, Timeout,   Online          },
        {"an abort",                     abort,     0,                  Cancelled, CommunicationSet},
        {"an abort of our own",          giveUp,    0,                  Cancelled, CommunicationSet},
        {"the end of the communication", terminate, 0,                  Cancelled, CommunicationSet},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        const IFdtCommunicationPtr parent(new CDirectParent(c.answer), false);
        CFakeDTM dtm([&] { return parent; });
        CCommunicationProvider client;
        provider = &client;
        client.Initialize(&dtm, nullptr);
        client.ConnectRequest(L"1", Protocol, L"<FDT/>");
        // The parent has answered within the request, so the result must be there without waiting.
        EXPECT_EQ(Wait(client, L"1", 0), Answered);
        EXPECT_EQ(Try([&] { client.TransactionRequest(L"2", L"<FDT/>"); }), c.error);
        EXPECT_EQ(Wait(client, L"2", 0), c.result);
        EXPECT_EQ(dtm.GetState(), c.state);
        // For the last case this is the second Terminate in a row, which has to be harmless.
        client.Terminate();
    }
}

namespace
{
// A connected access whose parent gives these answers, one for each request.
class CScriptedAccess
{
public:
    // The connect takes no answer from the script, because the parent answers connects by itself.
    // The first scripted answer therefore goes to the first transaction.
    explicit CScriptedAccess(std::vector<const wchar_t*> answers) : m_answers(std::move(answers))
    {
        m_provider.Initialize(&m_dtm, nullptr);
        access.SetCommunicationProvider(&m_provider);
        access.Connect();
    }
    // Ends the provider while the DTM and the parent it works with still exist.
    ~CScriptedAccess() { m_provider.Terminate(); }

    // Declared first and therefore destroyed last, after the provider it has been given.
    CFFH1AccessSynchron access;

private:
    // Wraps the next fragment in a root that declares the prefixes t, fdt and fms, so the scripts
    // can use them undeclared. If a test sends more requests than it has answers, at() throws.
    bool Answer(IFdtCommunicationEvents& client, BSTR invokeId)
    {
        const _bstr_t document = L"<FDT xmlns:t='x-schema:FdtFFDataTypesSchema.xml'"
                                 L" xmlns:fdt='x-schema:FDTDataTypesSchema.xml'"
                                 L" xmlns:fms='x-schema:FdtFFFmsSchema.xml'>" +
                                 _bstr_t(m_answers.at(m_next++)) + L"</FDT>";
        return client.OnTransactionResponse(invokeId, document) == S_OK;
    }

    const std::vector<const wchar_t*> m_answers;
    size_t m_next = 0;
    const IFdtCommunicationPtr m_parent{
        new CDirectParent([this](auto& client, BSTR invokeId) { return Answer(client, invokeId); }), false};
    CFakeDTM m_dtm{[this] { return m_parent; }};
    CCommunicationProvider m_provider;
};

constexpr wchar_t Initiated[] = L"<fms:FmsInitiateResponse t:communicationReference='2'/>";
constexpr wchar_t Written[] = L"<fms:FmsStandardResponse responseType='FmsWrite'/>";
constexpr wchar_t Aborted[] = L"<fms:FmsStandardResponse responseType='FmsAbort'/>";
}  // namespace

TEST(FFH1Access, TakesNoOtherAnswerForAWriteOrAnAbort)
{
    // The first write opens the FMS connection with Initiated and then gets Aborted, which does
    // not fit a write. The first abort gets Written, which does not fit an abort, and the second
    // gets the last answer.
    CScriptedAccess h1({Initiated, Aborted, Written, Aborted});
    // With a tag set by hand no identify is sent, for which the script has no answer.
    h1.access.SetPhysicalDeviceTag(L"FV-2107");
    const auto abort = [&] { h1.access.FMSAbort(L"FB_VFD", AbortIdentifier::FmsUser, 0, {}); };

    CFmsServiceError error;
    EXPECT_EQ(Try([&] { h1.access.FMSWrite(L"FB_VFD", 1208, L"00", error); }), ErrorUnexpectedResponse);
    EXPECT_EQ(Try(abort), ErrorUnexpectedResponse);
    EXPECT_EQ(Try(abort), 0) << "the connection has stayed";
    // The script is used up by now, so this error has to arise without a request to the parent.
    EXPECT_EQ(Try(abort), ErrorNoConnection);
}

TEST(FFH1Access, AsksADeviceWithoutATagAgainBeforeTheRetry)
{
    // In order: an identify without a tag, a failed initiate, a second identify that now tells
    // FV-1, the repeated initiate and the write. Without the second identify the third answer
    // would go to the initiate and the test would fail.
    CScriptedAccess h1({
        L"<R t:communicationReference='1'><SmIdentifyResponseEntry fdt:tag='' t:devID='1'/></R>",
        L"<fms:FmsInitiateError errorClass='1' errorCode='1'/>",
        L"<R t:communicationReference='1'><SmIdentifyResponseEntry fdt:tag='FV-1' t:devID='1'/></R>",
        Initiated,
        Written,
    });
    CFmsServiceError error;
    EXPECT_EQ(Try([&] { h1.access.FMSWrite(L"FB_VFD", 1208, L"00", error); }), 0);
    EXPECT_EQ(Text(h1.access.GetPhysicalDeviceTag()), "FV-1");
}

TEST(FFH1Access, MissesTheIndexOfABlockBeforeItReadsTheList)
{
    CScriptedAccess h1({L"<SmReplyFB vfdRef='7' t:versionOd='3' listCount='0' moreVCRL='1'/>"});
    CSmReplyFB reply;
    CSmStandardResponse error;
    // The reply lacks its index. Attributes read before it keep their values, 7 and 3, while
    // moreVCRL comes after it and stays empty although the document has it.
    EXPECT_EQ(Try([&] { h1.access.SMFindTag(CSmQueryFB(L"AO"), reply, error); }), ErrorMissingAttribute);
    EXPECT_EQ(reply.GetVfdRef(), 7u);
    EXPECT_EQ(reply.GetVersionOd(), 3);
    EXPECT_FALSE(reply.GetMoreVCRL().has_value());
}

namespace
{
// As long as it lives, no other apartment can reach an events object.
class CNoWayBack
{
public:
    // Remembers the registered proxy class and puts CLSID_NULL in its place, so COM finds no proxy
    // to marshal the interface with. The registration holds for the whole process, so the
    // destructor must put it back for the tests that follow.
    CNoWayBack()
    {
        CoGetPSClsid(__uuidof(IFdtCommunicationEvents), &m_proxy);
        CoRegisterPSClsid(__uuidof(IFdtCommunicationEvents), CLSID_NULL);
    }
    ~CNoWayBack() { CoRegisterPSClsid(__uuidof(IFdtCommunicationEvents), m_proxy); }

private:
    CLSID m_proxy = CLSID_NULL;
};
}  // namespace

TEST(CommunicationProvider, StartsAnewAfterAFailedStart)
{
    CFakeDTM dtm([] { return nullptr; });
    CCommunicationProvider provider;
    const auto initialize = [&] { provider.Initialize(&dtm, nullptr); };
    {
        // The inner scope ends before the second attempt, so that attempt finds the proxy
        // registered again.
        const CNoWayBack noWayBack;
        EXPECT_EQ(Try(initialize), ErrorCreateThread);
        EXPECT_FALSE(provider.IsInitialized());
    }
    EXPECT_EQ(Try(initialize), 0);
    provider.Terminate();
}

TEST(CommunicationProvider, UndoesAConnectWithoutAWayBack)
{
    // The parent has no answer function, which is fine as long as no transaction is sent to it.
    const IFdtCommunicationPtr parent(new CDirectParent({}), false);
    CFakeDTM dtm([&] { return parent; });
    CCommunicationProvider provider;
    provider.Initialize(&dtm, nullptr);

    // Comes after Initialize, which needs the way back itself and would fail here.
    const CNoWayBack noWayBack;
    EXPECT_EQ(Try([&] { provider.ConnectRequest(L"1", Protocol, L"<FDT/>"); }), ErrorCreateThread);
    // The failed connect must leave neither the DTM on its way online nor the provider waiting for
    // an answer.
    EXPECT_EQ(dtm.GetState(), DtmState::CommunicationSet);
    EXPECT_EQ(provider.GetConnectionState(), ConnectionState::Failed);
}

TEST(CommunicationProvider, ClosesAConnectionThatComesTooLate)
{
    CH1Connection h1;
    // The timeouts are those for connect, transaction and disconnect. With 0 for the first,
    // Connect gives up while the parent is still held at the request.
    h1.access.SetTimeouts(0, 30000, 30000);
    h1.parent.HoldAt("Connect");
    EXPECT_EQ(Try([&] { h1.access.Connect(); }), ErrorNoResponse);
    h1.parent.Resume();
    std::vector<std::string> services;
    // Each take empties the parent's list, so Connect and Abort may turn up in different polls and
    // have to be gathered.
    const auto isClosed = [&]
    {
        std::ranges::move(h1.parent.TakeServices(), std::back_inserter(services));
        return services.size() >= 2;
    };
    WaitUntil(isClosed);
    EXPECT_THAT(services, ElementsAre("Connect", "Abort"));

    h1.access.SetTimeouts(30000, 30000, 30000);
    h1.access.Connect();
    const _bstr_t reference = h1.provider.GetCommunicationReference();
    // The invoke id is unknown but the reference is that of the open connection. Treating it as a
    // late connection, as above, would abort the one in use.
    h1.provider.HandleConnectResponse(L"again", L"<FDT communicationReference='" + reference + L"'/>");
    EXPECT_THAT(h1.parent.TakeServices(), ElementsAre("Connect")) << "the same answer twice ends nothing";
}

TEST(CommunicationProvider, TellsTheDtmOfAnAbort)
{
    CH1Connection h1;
    h1.access.Connect();
    h1.dtm.TakeChanges();
    h1.parent.Inject("ParentAborts");
    // The raw service reports the abort as an empty document instead of an exception.
    EXPECT_EQ(h1.access.SMIdentifyRaw().length(), 0u);

    const std::vector<CFakeDTM::Change> changes = h1.dtm.TakeChanges();
    ASSERT_EQ(changes.size(), 1u);
    EXPECT_EQ(changes[0].state, DtmState::CommunicationSet);
    EXPECT_THAT(Text(changes[0].text), testing::HasSubstr("communicationError=\"abort\""));

    h1.dtm.SetState(DtmState::Configured, true, {});  // the frame takes its communication back
    // A second abort must not lift the DTM from Configured back to CommunicationSet, as it has no
    // communication any more.
    h1.provider.OnAbort(nullptr);
    EXPECT_EQ(h1.dtm.GetState(), DtmState::Configured) << "the parent says it once more";
}

TEST(CommunicationProvider, KeepsNoCommunicationThatTheFrameTakesBackMeanwhile)
{
    CH1Connection h1;
    bool isTakenBack = false;
    h1.dtm.onStateChanged = [&](DtmState state)
    {
        // Acts on the first CommunicationSet alone; exchange is not reached for other states. If
        // the provider set CommunicationSet once more afterwards, nothing here would correct it
        // and the last expectation would fail.
        if (state != DtmState::CommunicationSet || std::exchange(isTakenBack, true)) return;
        h1.dtm.SetState(DtmState::Configured, true, {});
    };
    h1.parent.Inject("Refuse Connect", 1);
    EXPECT_EQ(Try([&] { h1.access.Connect(); }), ErrorRequestDenied);
    EXPECT_EQ(h1.dtm.GetState(), DtmState::Configured);
    h1.dtm.onStateChanged = nullptr;
}

TEST(CommunicationProvider, EndsAllWaitsWhenItTerminates)
{
    CH1Connection h1;
    // Connects if need be, so the same call waits for the connect in one case and for the identify
    // in the other.
    const auto identify = [&]
    {
        CSmIdentifyResponse response;
        CSmStandardResponse error;
        if (!h1.access.IsConnected()) h1.access.Connect();
        h1.access.SMIdentify(response, error);
    };
    struct Case
    {
        const char* fault;
        std::vector<std::string> lastWords;
    };
    // Without an established connection there is nothing to abort. With one, the parent must still
    // hear an Abort when the provider terminates.
    const Case cases[] = {
        {"NoAnswer Connect",    {}       },
        {"NoAnswer SmIdentify", {"Abort"}},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.fault);
        h1.parent.Inject(c.fault);
        const auto terminate = [&]
        {
            // Terminate has to meet a wait in progress, so it is held back until the request has
            // reached the parent. The take also removes that request, which leaves the last words
            // alone in the list.
            WaitUntil([&] { return !h1.parent.TakeServices().empty(); });
            h1.provider.Terminate();
        };
        Threading::CThreadHandle thread;
        Threading::BeginThread(thread, terminate);
        EXPECT_EQ(Try(identify), ErrorNoResponse);
        WaitForSingleObject(thread.GetHandle(), INFINITE);
        EXPECT_EQ(h1.parent.TakeServices(), c.lastWords);
        EXPECT_EQ(h1.dtm.GetState(), DtmState::CommunicationSet)
            << "the frame cannot take its communication back";

        // The same provider must work again after Terminate and a new Initialize.
        h1.parent.ClearFaults();
        h1.provider.Initialize(&h1.dtm, nullptr);
        EXPECT_EQ(Try(identify), 0);
        // The connection stays open for the next case, whose first service is then the SmIdentify
        // that gets no answer.
        h1.parent.TakeServices();
    }
}

TEST(CommunicationProvider, ServesItsThreadWhileItWaits)
{
    // The timer callback is a plain function pointer and cannot capture, so it finds the provider
    // through a static.
    static CCommunicationProvider* waiting;
    CH1Connection h1;
    waiting = &h1.provider;
    h1.access.Connect();
    // Timer messages are dispatched by the thread's own message loop, so the wait has to pump
    // them.
    h1.provider.GetResponseWaiter().SetPumpMessages(true);
    h1.parent.Inject("NoAnswer SmIdentify");

    // The wait ends only because this thread serves its timer.
    const UINT_PTR timer =
        SetTimer(nullptr, 0, 10, [](HWND, UINT, UINT_PTR, DWORD) CALLBACK { waiting->HandleAbort(); });
    EXPECT_EQ(h1.access.SMIdentifyRaw().length(), 0u);
    EXPECT_FALSE(h1.access.IsConnected());
    KillTimer(nullptr, timer);
}

TEST(CommunicationProvider, HasOneOwner)
{
    CCommunicationProvider provider;
    Threading::CEvent owned(false, false), end(false, false);
    Threading::CThreadHandle thread;
    Threading::BeginThread(thread,
                           [&]
                           {
                               // The thread holds the ownership until end is set and then exits
                               // without releasing it.
                               provider.ObtainOwnership(INFINITE);
                               owned.Set();
                               WaitForSingleObject(end.GetHandle(), INFINITE);
                           });
    WaitForSingleObject(owned.GetHandle(), INFINITE);
    // A release by a thread that is not the owner must change nothing, which the failed attempt
    // with 0 milliseconds then shows.
    provider.ReleaseOwnership();  // it is not ours
    EXPECT_FALSE(provider.ObtainOwnership(0));
    end.Set();
    EXPECT_TRUE(provider.ObtainOwnership(INFINITE)) << "the owner ended without a release";
}

TEST(CommunicationProvider, KeepsTheParentForOneThread)
{
    Bench::CParent parent;
    int fetched = 0;
    CFakeDTM dtm(
        [&]
        {
            // Counts how often the provider asks the DTM for its parent.
            fetched++;
            return parent.GetCommunication();
        });
    CCommunicationProvider provider;
    provider.Initialize(&dtm, nullptr);
    provider.BeginOptimizedAccess();
    // The first fetch, made while this thread has optimized access; the pointer is kept from here
    // on.
    provider.GetSupportedProtocols();

    Threading::CThreadHandle thread;
    // Optimized access belongs to the thread that began it, so ending it elsewhere must leave the
    // pointer kept here untouched.
    Threading::BeginThread(thread, [&] { provider.EndOptimizedAccess(); });
    WaitForSingleObject(thread.GetHandle(), INFINITE);
    provider.GetSupportedProtocols();
    EXPECT_EQ(fetched, 1) << "another thread has released it";

    provider.EndOptimizedAccess();
    // With the kept pointer given up, the provider has to fetch again, which makes 2.
    provider.GetSupportedProtocols();
    EXPECT_EQ(fetched, 2);
    provider.Terminate();
}

namespace
{
// Lets an event run until it is released.
class CSlowSink : public _IFdtCommunicationEvents2
{
public:
    void OnAbort(BSTR) override
    {
        // Tells the test that the event is running before it blocks. The count goes up after the
        // release, so it tells finished events from started ones.
        entered.Set();
        WaitForSingleObject(release.GetHandle(), INFINITE);
        finished++;
    }
    void OnConnectResponse(BSTR, BSTR) override {}
    void OnConnectResponse2(BSTR, BSTR, BSTR) override {}
    void OnDisconnectResponse(BSTR, BSTR) override {}
    void OnTransactionResponse(BSTR, BSTR) override {}

    Threading::CEvent entered{false, false}, release{false, false};
    std::atomic<int> finished = 0;
};
}  // namespace

TEST(CommunicationEvents, WaitForTheRunningOneBeforeTheyStop)
{
    static CSlowSink* slowSink;
    CSlowSink sink;
    slowSink = &sink;
    CCommunicationEvents events;
    ASSERT_TRUE(events.Start(&sink));

    HRESULT result = E_FAIL;
    Threading::CEvent stopped(false, false);
    Threading::CThreadHandle thread;
    Threading::BeginThread(thread,
                           [&]
                           {
                               // Fetched in the thread that uses it, so the calls are made through
                               // an interface valid for that thread.
                               const IFdtCommunicationEventsPtr parentsOwn = events.GetInterface();
                               parentsOwn->OnAbort(nullptr);
                               // The second call must not start before Stop has returned.
                               WaitForSingleObject(stopped.GetHandle(), INFINITE);
                               result = parentsOwn->OnAbort(nullptr);
                           });
    // Makes sure that Stop finds an event under way rather than none.
    WaitForSingleObject(sink.entered.GetHandle(), INFINITE);

    // The event ends only because this thread serves its timer.
    const UINT_PTR timer =
        SetTimer(nullptr, 0, 10, [](HWND, UINT, UINT_PTR, DWORD) CALLBACK { slowSink->release.Set(); });
    // Has to serve messages while it waits, or the timer would never release the sink. A count of
    // 1 right afterwards shows that it did not return ahead of the event.
    events.Stop();
    KillTimer(nullptr, timer);
    EXPECT_EQ(sink.finished, 1);

    stopped.Set();
    WaitForSingleObject(thread.GetHandle(), INFINITE);
    // A call after the end still succeeds for the parent but no longer reaches the sink, whose
    // count stays at 1.
    EXPECT_EQ(result, S_OK);
    EXPECT_EQ(sink.finished, 1) << "it came after the end";
}
