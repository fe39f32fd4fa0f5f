// What the DTM tells, and the refresh in which most of it ends.

#include "online_ui/edit/EditModel.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "online_ui/common/NavigationArea.h"
#include "online_ui/common/XmlFunctions.h"
#include "online_ui/edit/DrawingLock.h"

namespace
{
constexpr UINT MethodStatusTime = 2000;  // milliseconds

ParameterID ToParameterId(const _bstr_t& text)
{
    return CConversions::to_ulong(text, 10);
}
}  // namespace

// The order decides who gets a notification: the uploader, the method proxy, the hold for a user
// who is typing, and last the table. OnHeldRebuildTimer sends a held id through here again with an
// empty text, so a notification that needs its text must not become one that is held.
void CEditModel::UpdateUI(UINotificationId id, const _bstr_t& text)
{
    const auto handle = [&]
    {
        if (m_consistencyUploader.HandleUpdate(id, text)) return;
        if (m_methodProxy.HandleUpdate(id, text))
        {
            // While the proxy waits, the short circuit leaves m_methodTimerPending set. The first
            // notification after that takes the flag, so the timer starts once.
            if (!m_methodProxy.IsWaiting() && std::exchange(m_methodTimerPending, false))
                StartTimer(TimerClearMethodStatus, MethodStatusTime);
            return;
        }
        if (!HoldWhileTyping(id)) HandleNotification(id, text);
    };
    Guard("CEditModel::UpdateUI", handle);
}

// An id without a row in the table is passed over in silence. The lambdas capture nothing, so they
// convert to plain function pointers and the table can be constexpr.
void CEditModel::HandleNotification(UINotificationId id, const _bstr_t& text)
{
    using Text = const _bstr_t&;
    struct Rule
    {
        UINotificationId id;
        void (*handle)(CEditModel& m, Text t);
    };
    // clang-format off
    static constexpr Rule Rules[] = {
        {UINotifyDTMInfo,              [](CEditModel& m, Text t) { m.HandleDtmInfo(t); }},
        {UINotifyValueChanged,         [](CEditModel& m, Text t) { m.RefreshParameterDescription(ToParameterId(t)); }},
        {UINotifyAttributesChanged,    [](CEditModel& m, Text t) { m.RefreshParameterInView(ToParameterId(t)); }},
        {UINotifyEditDropped,          [](CEditModel& m, Text t) { m.OnEditDropped(t); }},
        {UINotifyReloadView,           [](CEditModel& m, Text)   { m.ReloadActiveView(); }},
        {UINotifyRefreshViewData,      [](CEditModel& m, Text)   { m.RefreshActiveViewData(true); }},
        {UINotifyReloadLayout,         [](CEditModel& m, Text)   { m.ReloadBlockLevelLayout(); }},
        {UINotifyRebuildUserInterface, [](CEditModel& m, Text)   { m.RebuildLayout(); }},
        {UINotifyViewStates,           [](CEditModel& m, Text t) { m.ShowViewStates(t); }},
        {UINotifyDownloadFinished,     [](CEditModel& m, Text)   { m.RefreshActiveViewData(true); }},
        {UINotifyUploadFinished,       [](CEditModel& m, Text)   { m.RefreshActiveViewData(true); }},
        {UINotifyApplyStarted,         [](CEditModel& m, Text t) { m.OnApplyStarted(t); }},
        {UINotifyApplyProgress,        [](CEditModel& m, Text t) { m.OnApplyProgress(t); }},
        {UINotifyApplyFinished,        [](CEditModel& m, Text t) { m.OnApplyFinished(t); }},
    };
    // clang-format on
    for (const Rule& rule : Rules)
        if (rule.id == id) return rule.handle(*this, text);
}

void CEditModel::HandleDtmInfo(const _bstr_t& document)
{
    const IXMLDOMDocument2Ptr info = LoadXml(document);
    // The state is found at any depth, whereas the language flag must stand on DTMInfo itself. One
    // document may carry both.
    if (const _bstr_t state = GetXPathValue(info, L"//@state"); state.length())
    {
        OnDtmStateChanged(state);
        // Kept apart from the reload, since a running method prevents that but the page's edit
        // state must still follow.
        if (IApplicationView* const view = GetActiveView()) view->UpdateEditState();
        if (!IsMethodRunning()) ReloadActiveView();
    }

    if (ToView(GetXPathValue(info, L"/DTMInfo/@languageChanged")) != L"1") return;
    // The menu handler gets the text resource when it is created, so a new language calls for a
    // new one.
    CreateContextMenu();

    // This also renews the views that are kept, and waits for the end of a method.
    UpdateUI(UINotifyRebuildUserInterface, L"");
}

void CEditModel::ShowViewStates(const _bstr_t& states)
{
    GetNavigationArea().UpdateViewStates(states);
    GetController().ForwardToEditModel(GetController().GetActiveViewId());
}

// Values that are read anew are shown as not available until they arrive, but the user goes on typing.
void CEditModel::RefreshActiveViewData(bool readFromDevice)
{
    const CLocation here("CEditModel::RefreshActiveViewData");
    const auto refresh = [&]
    {
        const IApplicationView* const view = GetActiveView();
        if (!view || !GetDtm().GetParameterAccess()) return;

        IUIController& controller = GetController();
        // Taken before the calls to the DTM: should the user change pages inside one, the data
        // still goes to the page whose controls were listed.
        const long viewId = controller.GetActiveViewId();
        const CDrawingLock lock(controller.GetApplicationAreaWindow());
        const _bstr_t list = view->GetListOfControls();
        const _bstr_t data = GetDtm().GetControlsData(list);
        const std::set<ParameterID> ofProject = CollectInstanceIconParameters(list);
        // Take tag 12, whose showInstanceDatasetIcon is 1, and tag 34 without it, both readable.
        // ofProject holds 12, so 34 is marked not available and then read, while 12 keeps its
        // value because RequestListedParameters passes over it too.
        const _bstr_t shown = readFromDevice ? AdjustControlData(data, ofProject) : data;
        // Not over the calls: inside them the user may go to another field.
        KeepFocus(here, [&] { controller.SetViewControlData(viewId, shown); });
        m_outdatedViewId = NoViewId;  // the user goes on with this view
        RefreshApplyState(viewId);    // a view that was kept reports no change

        ReportShownControls(list);
        if (readFromDevice)
        {
            // Unless the upload is idle, the reads wait for ReadWaitingPage. With a method running
            // nothing is put off: the flag is cleared and the reads are requested at once.
            m_pageAwaitsUpload = !IsMethodRunning() && m_consistencyUploader.GetState() != UploadState::Idle;
            if (!m_pageAwaitsUpload) RequestListedParameters(list);
        }
        if (!CollectRefreshingParameters(data).empty()) StartCyclicTimer();
    };
    Guard(here, refresh);
}

// Repeats the whole refresh and not just the reads, since the page may be another by now. The
// refresh also decides anew whether the page has to wait.
void CEditModel::ReadWaitingPage()
{
    if (m_pageAwaitsUpload) RefreshActiveViewData(true);
}

// Does for the header what RefreshActiveViewData does for the page. Device values are marked not
// available even when readIdentificationParameters is false; the argument decides just about the
// reads.
void CEditModel::OnControlsDataChanged(bool readIdentificationParameters)
{
    if (!GetIdentificationView() || !GetDtm().GetParameterAccess()) return;

    const _bstr_t list = GetIdentificationView()->GetListOfControls();
    const _bstr_t data =
        AdjustControlData(GetDtm().GetControlsData(list), CollectInstanceIconParameters(list));
    if (CIdentificationView* const header = GetIdentificationView()) header->UpdateControls(data);
    ReportShownControls(list);

    // The end of an upload comes back to this: the reads that wait behind it would all run twice.
    const bool isUploading = m_consistencyUploader.GetState() != UploadState::Idle;
    CIdentificationView* const header = GetIdentificationView();
    if (header && readIdentificationParameters && !isUploading) header->RequestIdentificationData();
}

// The DTM answers whether it runs an action before these parameters are edited.
void CEditModel::ReportShownControls(const _bstr_t& listOfControls)
{
    // Unless the proxy is idle the DTM is not asked, so method mode is not entered on top of a
    // method.
    if (!m_methodProxy.IsIdle()) return;
    if (GetDtm().ManageEditSession(EditSessionRequestType::PreEditAction, listOfControls))
        m_methodProxy.EnterMethodMode();
}
