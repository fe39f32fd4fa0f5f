/*
 * Turns state changes from the tracker into reports. Initialize registers this object for the
 * watched states and Terminate takes the registrations back. OnStateChanged first queues a message
 * for all user interfaces; then, unless Configured is involved, it tells the frame application,
 * with a simple online flag before FDT 1.2.1 and with a transition document from then on. Report
 * logs failures of these calls.
 */
#include "framework/dtm/OnlineStateObserver.h"

#include "framework/FF/FdtInterfaceAccess.h"
#include "framework/dtm/BlockingWork.h"
#include "framework/dtm/DTMStateMachine.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/NotificationSink.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/WordTable.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "platform/com/CallByName.h"

namespace
{
// With their words in the transition document.
constexpr CWord<DtmState> WatchedStates[] = {
    {DtmState::Online,           L"online"          },
    {DtmState::CommunicationSet, L"communicationSet"},
    {DtmState::GoingOffline,     L"goingOffline"    },
    {DtmState::GoingOnline,      L"goingOnline"     },
    {DtmState::Configured,       L""                },
};

// Both state attributes stay empty until MakeTransitionDocument fills them in. It finds the
// elements by name, so names here and paths there must change together.
constexpr wchar_t TransitionTemplate[] =
    L"<FDT xmlns='x-schema:DTMStateSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml' >"
    L"\t<DtmStateTransition>"
    L"\t\t<PreviousState fdt:dtmStateMachine='' />"
    L"\t\t<CurrentState fdt:dtmStateMachine='' /></DtmStateTransition></FDT>";

// The report gives the frame application's answer, or E_FAIL when that lacks the interface.
template <class Body>
void Report(const CLocation& here, const _bstr_t& context, Body&& report)
{
    // Failures reach the log in two ways: a failed result is logged here, an exception is left to
    // Guard. A missing interface arrives as E_FAIL and is therefore logged too.
    const auto reportAndLog = [&]
    {
        const CStandingCall call;
        const HRESULT result = report();
        if (FAILED(result))
            GetLogger().Log(LOG_LEVEL_ERROR, context, here, L"Failed!", CConversions::long_to_bstr(result));
    };
    Guard(here, reportAndLog, context);
}
}  // namespace

// Only pointers are kept, so all four objects must outlive the registrations. They are set before
// the first registration, because the tracker may call OnStateChanged from then on.
void COnlineStateObserver::Initialize(CStateTracker& tracker, IFdtInterfaceAccess& frame, IDTMStatus& status,
                                      INotificationSink& userInterfaces)
{
    m_tracker = &tracker;
    m_frame = &frame;
    m_status = &status;
    m_userInterfaces = &userInterfaces;
    for (const CWord<DtmState>& watched : WatchedStates)
        m_registrations.push_back(tracker.RegisterStateObserver(watched.value, this));
}

// The list is emptied, so a second call unregisters nothing; without Initialize the tracker
// pointer is not touched at all.
void COnlineStateObserver::Terminate()
{
    for (DWORD id : m_registrations) m_tracker->Unregister(id);
    m_registrations.clear();
}

void COnlineStateObserver::OnStateChanged(DtmState previous, DtmState current, const _bstr_t& text)
{
    // Queued first: the frame application may change the state again from inside its report.
    const bool isAborted = current == DtmState::CommunicationSet && text.length();
    // CommunicationSet that comes with a text counts as an aborted connection. Only the user
    // interfaces see this name; the frame application is told the state itself.
    const _bstr_t name = isAborted ? _bstr_t(L"Aborted") : CDTMStateMachine::GetStateName(current);
    m_userInterfaces->NotifyAllControls(UINotifyDTMInfo, L"<DTMInfo state='" + name + L"' />");

    // Configured has an empty word in the table and so cannot be named in a transition document.
    // Steps into or out of it concern the user interfaces only.
    if (previous == DtmState::Configured || current == DtmState::Configured) return;
    if (m_status->GetFdtVersion() >= FdtVersion_1_2_1)
        UseIDtmEvents2(previous, current, text);
    else
        UseIDtmEvents(previous, current);
}

// This interface knows only online or not, so intermediate steps are left out. Online,
// GoingOffline, CommunicationSet gives one report, at the second step. GoingOnline to
// CommunicationSet, an attempt that failed, gives none.
void COnlineStateObserver::UseIDtmEvents(DtmState previous, DtmState current) const
{
    const bool cameOnline = previous == DtmState::GoingOnline && current == DtmState::Online;
    const bool wentOffline = (previous == DtmState::Online || previous == DtmState::GoingOffline) &&
                             current == DtmState::CommunicationSet;
    if (!cameOnline && !wentOffline) return;

    Report("COnlineStateObserver::UseIDtmEvents", m_status->GetInstanceText(),
           [&]
           {
               const IDtmEventsPtr events = m_frame->GetDtmEvents();
               if (!events) return E_FAIL;
               // One of the two conditions holds here, so cameOnline being false means that the
               // connection has ended.
               return CallByName(*events, L"OnOnlineStateChanged", {m_status->GetSystemTag(), cameOnline});
           });
}

void COnlineStateObserver::UseIDtmEvents2(DtmState previous, DtmState current, const _bstr_t& text) const
{
    Report("COnlineStateObserver::UseIDtmEvents2", m_status->GetInstanceText(),
           [&]
           {
               const IDtmEvents2Ptr events = m_frame->GetDtmEvents2();
               if (!events) return E_FAIL;
               return events->OnStateTransition(m_status->GetSystemTag(),
                                                MakeTransitionDocument(previous, current, text));
           });
}

_bstr_t COnlineStateObserver::MakeTransitionDocument(DtmState previous, DtmState current,
                                                     const _bstr_t& text) const
{
    const CLocation here = "COnlineStateObserver::MakeTransitionDocument";
    const _bstr_t context = m_status->GetInstanceText();

    IXMLDOMNodePtr error;
    const auto findError = [&] { error = SelectNode(LoadFdtXml(text, false), L"//fdt:CommunicationError"); };
    // Guarded separately: if the text cannot be loaded or has no CommunicationError, error stays
    // null and the transition is still reported, just without it.
    if (text.length()) Guard(here, findError, context);

    const IXMLDOMDocument2Ptr document = LoadXml(TransitionTemplate);
    if (error) CXMLUtilities::InsertNodeAt(document, L"//DtmStateTransition", error, true, false);
    // A step from Online to GoingOffline gets the words online and goingOffline.
    CXMLUtilities::SetAttributeValue(document, L"//PreviousState", L"fdt:dtmStateMachine",
                                     FindWord(WatchedStates, previous));
    CXMLUtilities::SetAttributeValue(document, L"//CurrentState", L"fdt:dtmStateMachine",
                                     FindWord(WatchedStates, current));

    const _bstr_t xml = GetXml(document);
    GetLogger().Log(LOG_LEVEL_LIBRARY_TRACE, context, here, xml, {});
    return xml;
}
