/*
 * Turns the DTM's notifications into calls on the frame application's COM interfaces. Plain events
 * go through SendEvent, which makes one CallByName on the events interface; the others build a
 * CFrameCall themselves, because they need an answer, another interface or work around the call.
 * The calls run inside Guard or GuardResult, so a failure becomes a log entry, and for methods
 * with an answer the result false. After a successful transfer the data set is published before
 * the finish event goes out.
 */
#include "framework/dtm/FrameNotification.h"

#include "framework/FF/DTMStatus.h"
#include "framework/FF/FdtInterfaceAccess.h"
#include "framework/dtm/BlockingWork.h"
#include "framework/dtm/Persistence.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/NotificationSink.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLLoader.h"
#include "platform/com/CallByName.h"

namespace
{
constexpr wchar_t ExplorerProgId[] = L"TopologyPane.ExplorerView";
// A response counts as a topology scan only in this namespace, which EmptyTopologyScan declares as
// well.
constexpr wchar_t TopologyScanSchema[] = L"x-schema:DTMTopologyScanSchema.xml";
// Only a root element: a topology scan that has found nothing.
constexpr wchar_t EmptyTopologyScan[] =
    L"<?xml version='1.0'?>\t\t\t\t\t\t\t\t"
    L"<TopologyScan xmlns='x-schema:DTMTopologyScanSchema.xml' "
    L"xmlns:dtmInfo='x-schema:DTMInformationSchema.xml' "
    L"xmlns:fdt='x-schema:FDTDataTypesSchema.xml' >\t\t\t\t\t\t\t\t</TopologyScan>";

// The test works by exception: LoadXml or CheckNamespace throws for text that is no XML or belongs
// to another namespace, and here that means false, not a failure to be logged.
bool IsTopologyScan(const _bstr_t& response)
{
    try
    {
        GetXMLLoader().CheckNamespace(LoadXml(response), TopologyScanSchema);
        return true;
    }
    catch (...)  // any other text is a response too
    {
        return false;
    }
}

// One notification on its way. It has all that its log entries need from the start: when the frame
// application returns, the DTM may be gone.
class CFrameCall
{
public:
    CFrameCall(const CLocation& here, const IDTMStatus& status)
        : m_here(here), m_context(status.GetInstanceText())
    {
    }

    template <class Body>
    void Run(Body&& body) const
    {
        Guard(m_here, body, m_context);
    }

    // The fallback is false, so a body that throws counts as a refusal by the frame application.
    template <class Body>
    bool Ask(Body&& body) const
    {
        return GuardResult(m_here, false, body, m_context);
    }

    // Without an events interface nothing is sent and nothing is logged. The arguments have been
    // evaluated by then in either case.
    void Send(IDtmEvents* events, const wchar_t* method, std::initializer_list<_variant_t> arguments) const
    {
        if (events) Check(method, CallByName(*events, method, arguments));
    }

    // Success codes other than S_OK, such as S_FALSE, pass without an entry.
    void Check(const wchar_t* method, HRESULT result) const
    {
        if (FAILED(result)) LogFailure(method, result);
    }

    // Separate from Check for callers that have judged the result themselves. OnProgress, for
    // instance, gives the message "OnProgress failed!" with the result code as details.
    void LogFailure(const wchar_t* method, HRESULT result) const
    {
        Log(_bstr_t(method) + L" failed!", CConversions::long_to_bstr(result));
    }

    void Log(const _bstr_t& message, const _bstr_t& details = {}) const
    {
        GetLogger().Log(LOG_LEVEL_ERROR, m_context, m_here, message, details);
    }

private:
    const CLocation m_here;
    const _bstr_t m_context;
    // Declared last, so it begins after the context has been read and ends before location and
    // context are destroyed. It covers the whole life of the call object, not just the COM call.
    const CStandingCall m_standing;
};
}  // namespace

// The four references are kept but not owned: the objects behind them must outlive this one.
CFrameNotification::CFrameNotification(IDTMStatus& status, IFdtInterfaceAccess& frame,
                                       IDataSetPublisher& publisher, INotificationSink& userInterfaces,
                                       PrintCallSource getPrintCall)
    : m_status(status), m_frame(frame), m_publisher(publisher), m_userInterfaces(userInterfaces),
      m_getPrintCall(std::move(getPrintCall))
{
}

// The interface is fetched inside the guarded body, so a failure to get it is handled like a
// failed call. The argument list only refers to values living in the caller's expression, which is
// enough because the body has run before Run returns.
void CFrameNotification::SendEvent(const CLocation& here, const wchar_t* method,
                                   std::initializer_list<_variant_t> arguments) const
{
    const CFrameCall call(here, m_status);
    call.Run([&] { call.Send(m_frame.GetDtmEvents(), method, arguments); });
}

void CFrameNotification::SignalParameterChanged()
{
    SendEvent("CDTMBaseImpl::SignalParameterChanged", L"OnParameterChanged", {m_status.GetSystemTag(), L""});
}

void CFrameNotification::SignalFunctionChanged()
{
    SendEvent("CDTMBaseImpl::SignalFunctionChanged", L"OnFunctionChanged", {m_status.GetSystemTag()});
}

// Here the invokeId, not the system tag, tells the frame application what has ended.
void CFrameNotification::SignalFunctionFinished(const _bstr_t& invokeId, bool success)
{
    SendEvent("CDTMBaseImpl::SignalFunctionFinished", L"OnInvokedFunctionFinished", {invokeId, success});
}

void CFrameNotification::SingalApplicationClosed(const _bstr_t& invokeId)
{
    SendEvent("CDTMBaseImpl::SingalApplicationClosed", L"OnApplicationClosed", {invokeId});
}

void CFrameNotification::SignalPreparedToRelease()
{
    const CFrameCall call("CDTMBaseImpl::SignalPreparedToRelease", m_status);
    const auto sayGoodbye = [&]
    {
        // Tag and interface are taken before LeaveFrame, since an override may let go of what they
        // come from. The local smart pointer keeps the interface alive for the one call that
        // follows.
        const _bstr_t systemTag = m_status.GetSystemTag();
        const IDtmEventsPtr events = m_frame.GetDtmEvents();
        LeaveFrame();
        call.Send(events, L"OnPreparedToRelease", {systemTag});
    };
    call.Run(sayGoodbye);
}

void CFrameNotification::SignalError(const _bstr_t& text)
{
    SendEvent("CDTMBaseImpl::SignalError", L"OnErrorMessage", {m_status.GetSystemTag(), text});
}

void CFrameNotification::SignalOnlineStateChanged(bool online)
{
    SendEvent("CDTMBaseImpl::SignalOnlineStateChanged", L"OnOnlineStateChanged",
              {m_status.GetSystemTag(), online});
}

void CFrameNotification::SignalPreparedToReleaseCommunication()
{
    SendEvent("CDTMBaseImpl::SignalPreparedToReleaseCommunication", L"OnPreparedToReleaseCommunication",
              {m_status.GetSystemTag()});
}

void CFrameNotification::SignalProgress(const _bstr_t& text, short percent, bool show)
{
    SendEvent("CDTMBaseImpl::SignalProgress", L"OnProgress", {m_status.GetSystemTag(), text, percent, show});
}

// Publishing comes first, so that the save request reaches the frame application before it hears
// that the upload is over. A failed upload leaves the published data as it was.
void CFrameNotification::SignalUploadFinished(const _bstr_t& invokeId, bool success)
{
    if (success) PublishTransferredData();
    SendEvent("CDTMBaseImpl::SignalUploadFinished", L"OnUploadFinished", {invokeId, success});
}

void CFrameNotification::SignalDownloadFinished(const _bstr_t& invokeId, bool success)
{
    if (success) PublishTransferredData();
    SendEvent("CDTMBaseImpl::SignalDownloadFinished", L"OnDownloadFinished", {invokeId, success});
}

// After a transfer in either direction device and data set agree, hence the cleared flag and the
// state for fully loaded data. Both are set before Publish, because the image it writes records
// them.
void CFrameNotification::PublishTransferredData()
{
    m_status.SetIsModifiedInDevice(false);
    m_status.SetDataSetState(DataSetAllDataLoaded);
    // Asks for a save but does not force a rewrite: the parts are written anew only if one is
    // dirty. The data set must be locked, otherwise Publish just logs an error.
    m_publisher.Publish(true, false);
}

void CFrameNotification::SignalPrint(long functionId, bool checkPrintable)
{
    const CFrameCall call("CDTMBaseImpl::SignalPrint", m_status);
    call.Run(
        [&]
        {
            // Built inside the guard because the source throws for a function that cannot be
            // printed; OnPrint is then not sent.
            const _bstr_t functionCall = m_getPrintCall(functionId, checkPrintable);
            call.Send(m_frame.GetDtmEvents(), L"OnPrint", {m_status.GetSystemTag(), functionCall});
        });
}

// True only if the call succeeded and the answer was VARIANT_TRUE. A missing container gives false
// without a log entry, while a failed call and a refusal are logged with different messages.
bool CFrameNotification::SignalSaveRequest()
{
    const CFrameCall call("CDTMBaseImpl::SignalSaveRequest", m_status);
    return call.Ask(
        [&]
        {
            const IFdtContainerPtr container = m_frame.GetContainer();
            if (!container) return false;

            VARIANT_BOOL answer = VARIANT_FALSE;
            const HRESULT result = container->SaveRequest(m_status.GetSystemTag(), &answer);
            if (FAILED(result))
                call.LogFailure(L"SaveRequest", result);
            else if (answer != VARIANT_TRUE)
                call.Log(L"SaveRequest was not accepted!");
            return SUCCEEDED(result) && answer == VARIANT_TRUE;
        });
}

// Three ways, tried in order. A topology scan goes to the ordinary events interface, other text to
// the scan events interface. If that is missing and the frame application has version 1.2, it gets
// an empty scan instead; with another version nothing is sent.
void CFrameNotification::SignalScanResponse(const _bstr_t& invokeId, const _bstr_t& response)
{
    const wchar_t* const method = L"OnScanResponse";
    const CFrameCall call("CDTMBaseImpl::SignalScanResponse", m_status);
    call.Run(
        [&]
        {
            if (IsTopologyScan(response))
                return call.Send(m_frame.GetDtmEvents(), method, {invokeId, response});

            if (const IFrameScanEventsPtr scanEvents = m_frame.GetScanEvents())
                return call.Check(method, scanEvents->OnScanResponse(invokeId, response));

            // A frame application of FDT 1.2 could not read the response, and still waits for one.
            if (m_status.GetFdtVersion() != FdtVersion_1_2) return;
            if (const IDtmEventsPtr events = m_frame.GetDtmEvents())
                CallByName(*events, method, {invokeId, EmptyTopologyScan});
        });
}

bool CFrameNotification::SignalAuditTrailTransaction(bool start)
{
    const CFrameCall call("CDTMBaseImpl::SignalAuditTrailTransaction", m_status);
    return call.Ask(
        [&]
        {
            const IDtmAuditTrailEventsPtr events = m_frame.GetAuditTrailEvents();
            if (!events) return false;

            const _bstr_t systemTag = m_status.GetSystemTag();
            VARIANT_BOOL answer = VARIANT_FALSE;
            // Both calls share signature and answer, so start decides only which one is made. A
            // refusal is handled like a failed call: it is logged under the method's name and
            // gives false, but the logged result is then a success code.
            const HRESULT result = start ? events->OnStartTransaction(systemTag, &answer)
                                         : events->OnEndTransaction(systemTag, &answer);
            if (SUCCEEDED(result) && answer == VARIANT_TRUE) return true;

            call.LogFailure(start ? L"OnStartTransaction" : L"OnEndTransaction", result);
            return false;
        });
}

void CFrameNotification::SignalAuditTrailEvent(const _bstr_t& event)
{
    const CFrameCall call("CDTMBaseImpl::SignalAuditTrailEvent", m_status);
    call.Run(
        [&]
        {
            // Comes before the interface is fetched, so the event is checked even where the frame
            // application takes no audit trail.
            GetXMLLoader().Validate(L"CDTMBaseImpl::SignalAuditTrailEvent", event, true);
            if (const IDtmAuditTrailEventsPtr events = m_frame.GetAuditTrailEvents())
                events->OnAuditTrailEvent(m_status.GetSystemTag(), event);
        });
}

// The public methods differ only in their location and in the interface method passed as open. The
// template can be defined here because it is private and its callers follow below.
template <class Method>
void CFrameNotification::OpenExplorerView(const CLocation& here, Method open, const _bstr_t& first,
                                          const _bstr_t& second)
{
    const CFrameCall call(here, m_status);
    call.Run(
        [&]
        {
            // The conversion queries the container for IFrameExplorerView. A container that lacks
            // it gives null, and then neither a view is opened nor the control notified.
            const IFrameExplorerViewPtr explorer = m_frame.GetContainer();
            if (!explorer) return;

            (explorer.GetInterfacePtr()->*open)(first, second);
            // Follows the open call, so that the control hears only of a view that has already
            // been requested.
            m_userInterfaces.NotifyControl(ExplorerProgId, UINotifyExplorerView, second);
        });
}

void CFrameNotification::OpenExplorerViewA(const _bstr_t& first, const _bstr_t& second)
{
    OpenExplorerView("CDTMBaseImpl::OpenExplorerViewA", &IFrameExplorerView::OpenViewA, first, second);
}

void CFrameNotification::OpenExplorerViewB(const _bstr_t& first, const _bstr_t& second)
{
    OpenExplorerView("CDTMBaseImpl::OpenExplorerViewB", &IFrameExplorerView::OpenViewB, first, second);
}

void CFrameNotification::OpenExplorerViewC(const _bstr_t& first, const _bstr_t& second)
{
    OpenExplorerView("CDTMBaseImpl::OpenExplorerViewC", &IFrameExplorerView::OpenViewC, first, second);
}
