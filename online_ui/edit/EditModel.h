#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "online_ui/common/ControlIds.h"
#include "online_ui/controls/CustomControlFactory.h"
#include "online_ui/edit/ConsistencyUploaderProxy.h"
#include "online_ui/edit/EditModelBase.h"
#include "online_ui/edit/MethodProxy.h"
#include "online_ui/parameters/ParameterDescriptionFactory.h"
#include "online_ui/views/IdentificationView.h"
#include "online_ui/views/TimerView.h"

// The edit model of the online user interface. Each section names the source file of its subject.
//
// What the user types goes into the DTM's working copy at once. CommitEditSession has that written to the
// device and DiscardEdits drops it; nothing else sends these two requests.
class CEditModel : public CEditModelBase, public ICallBack
{
public:
    CEditModel();
    ~CEditModel() override;

    // EditModel.cpp: what the user may do, help and timers.
public:
    bool CanModifyParameters() const override;
    void RefreshApplyState(long viewId) override;
    void ShowHelp(long viewId, DWORD helpContextId) override;
    void OnTimer(long timerId) override;  // never throws

    bool IsMethodRunning() const;
    void StartTimer(UITimerId id, UINT milliseconds);  // one that runs starts anew
    bool StopTimer(UITimerId id);                      // false: it does not run

private:
    bool ActiveViewHasModifiedValidControl() const;
    bool ActiveViewHasInvalidWritableControl() const;
    CIdentificationView* GetIdentificationView() const;  // null while it has no window
    void CreateTimerView();
    void StartCyclicTimer();
    void StopCyclicTimer();

    // EditModelDtmState.cpp: the DTM's settings, and its state.
private:
    void ReadCyclicTimeInterval();
    void RunStartupChecks();
    void ApplyBranding();
    void ReadDtmState();
    void OnDtmStateChanged(const _bstr_t& state);
    bool ShowsOwnEdits() const;
    void Reconnect();
    void StartSession();     // never throws
    void ConnectOnDemand();  // the user has asked for values: connects also during the pause
    bool IsGuiResourceLow() const;
    static std::optional<DWORD> ReadRegistryDword(const wchar_t* key, const wchar_t* name);

    // EditModelButtons.cpp
public:
    void EnableApplyAndOk(bool enable);
    void EnableIdentificationView(bool enable);
    void EnableEditActions(bool enable);  // does nothing while a method runs

private:
    void BuildToolbar();
    void BuildActionButtons();  // those that exist get the texts of the present language and level

    // EditModelSession.cpp: the end of the user's edits, and the questions before it.
private:
    using Edits = std::map<ParameterID, _bstr_t>;  // each with the name that the DTM has given it

    [[nodiscard]] bool CommitEditSession();  // false: the active view is invalid, or the DTM has refused
    void DiscardEdits();                     // does nothing while an apply is in progress
    Edits CollectEditsToApply() const;
    _bstr_t ListEdits(const Edits& edits) const;
    void ForgetEndedEdits();
    UserMessageAnswer AskViewChange();
    UserMessageAnswer AskViewChangeWithInvalid();
    UserMessageAnswer AskViewChangeWithInvalidOnly();
    UserMessageAnswer Ask(const wchar_t* key, UserMessageButtons buttons);  // No or Cancel when nobody can

    // EditModelValues.cpp: a value on its way from a control to the DTM.
public:
    bool OnTextDataSetEvent(CTextDataSetEvent& event) override;
    bool OnGenericSetEvent(CGenericSetEvent& event) override;
    bool OnBitEnumSetEvent(CBitEnumSetEvent& event) override;
    bool OnOptionSetEvent(COptionSetEvent& event) override;
    bool OnComboBoxSetEvent(CComboBoxSetEvent& event) override;
    bool OnInputLostEvent(CInputLostEvent& event) override;

private:
    bool SetValue(CSetEvent& event, bool isValid, const _bstr_t& value);
    void ReportMistyped(const CSetEvent& event);
    _bstr_t PutIntoWorkingCopy(CSetEvent& event, ParameterID id, const _bstr_t& value);
    void ChangeTransducerMode(const CChoice& mode);
    bool IsTransducerMode(const CChoice& mode);
    bool ConfirmModeSetting(const CChoice& mode, const _bstr_t& deviceId);  // for which it was chosen
    void SetDiagnosticsMode(CComboBoxSetEvent& event);
    void RefreshParameterInHeader(ParameterID id);

    // EditModelViewData.cpp: keeps the active view in step with the DTM.
public:
    void ReloadActiveView();  // never throws

    static std::set<ParameterID> CollectInstanceIconParameters(const _bstr_t& listOfControls);
    static _bstr_t AdjustControlData(const _bstr_t& viewData, const std::set<ParameterID>& iconParameters);
    static std::vector<ParameterID> CollectRefreshingParameters(const _bstr_t& viewData);

private:
    void ReloadOutdatedView();           // never throws
    static bool IsOwnPage(long viewId);  // the DTM has no layout for it
    void BuildPage(long viewId);         // throws when it cannot be had; the former one stays
    std::optional<POINT> GetScrollOffset(long viewId) const;
    void RestoreScrollOffset(long viewId, std::optional<POINT> offset);
    void ShowHeldValues();
    void RefreshParameterInView(ParameterID id);
    void RefreshParameterDescription(ParameterID id);  // of a new value; they wait for the end of an apply
    void OnEditDropped(const _bstr_t& notice);
    static void CorrectEdits(Edits& edits, const _bstr_t& document);
    void RequestListedParameters(const _bstr_t& listOfControls);
    void ReadRefreshingParameters();
    void DiscardQueuedRequests();  // never throws

    // EditModelLife.cpp: the first user interface, and the end.
public:
    void CreateInitialUI() override;
    bool PrepareToClose() override;
    void Shutdown() override;

private:
    static constexpr double NavigationWidthRatio = 0.25;

    void CreateContextMenu();
    void CreateIdentificationView();

    // EditModelNotifications.cpp: what the DTM tells, and the refresh in which most of it ends.
public:
    void UpdateUI(UINotificationId id, const _bstr_t& text) override;  // never throws
    void ReadWaitingPage();                                            // at the end of an upload
    void OnControlsDataChanged(bool readIdentificationParameters) override;

private:
    void HandleNotification(UINotificationId id, const _bstr_t& text);
    void HandleDtmInfo(const _bstr_t& document);
    void ShowViewStates(const _bstr_t& states);
    void RefreshActiveViewData(bool readFromDevice);  // never throws
    void ReportShownControls(const _bstr_t& listOfControls);

    // EditModelEvents.cpp: buttons, and views that do not exist yet.
public:
    bool HandleEvent(CUIEventBase& event) override;  // never throws
    bool OnActionEvent(CActionEvent& event) override;
    bool OnViewRequestEvent(CViewRequestEvent& event) override;
    bool IsInUsersEvent() const { return m_isInUsersEvent; }  // timers tick while it asks a question

private:
    void CancelAndClose();
    void RefreshActivePage();
    bool StartMethod(const _bstr_t& name);

    // EditModelApply.cpp: from the request to write the edits until the DTM has done so.
public:
    void UpdateLocks();  // disables what a method, an upload or an apply is in the way of, enables the rest

private:
    enum class AfterApply
    {
        Stay,
        Close,  // if it has written
    };
    struct ApplyState
    {
        enum Stage
        {
            None,
            Waiting,   // for its turn
            Writing,   // from now on the DTM itself reports what goes wrong
            Stranded,  // still waits, though the connection has ended
        };
        Stage stage = None;
        AfterApply next = AfterApply::Stay;
    };
    bool IsApplying() const
    {
        return m_apply.stage == ApplyState::Waiting || m_apply.stage == ApplyState::Writing;
    }
    bool BeginApplyModifiedParameters(AfterApply next = AfterApply::Stay);  // false: nothing is written
    void ShowApplyInProgress();
    void OnApplyStarted(const _bstr_t& steps);
    void OnApplyProgress(const _bstr_t& step);
    void OnApplyFinished(const _bstr_t& invokeId);  // of the control that has ordered it
    void EndApply(ApplyState::Stage stage = ApplyState::None);
    void CloseAfterApply();
    void ReportUnwritten(const wchar_t* key);

    // EditModelLeaving.cpp: what becomes of the edits when the user leaves a view, and the views that are
    // kept.
public:
    enum class Leaving
    {
        ChangeView,
        Print,
        Close,
        ShowDeviceLevel,
        ShowBlockLevel,
        ToggleLevel,
        ChangeMode,
    };
    bool OnViewChangingEvent(CViewChangingEvent& event) override;
    bool OnViewActivatedEvent(CViewActivatedEvent& event) override;
    void PrintRequest() override;

private:
    bool SettleEdits(Leaving why);  // true: go on
    void TrimViews();               // before a page is built

    // EditModelLayout.cpp: builds the tree and its views, on the device level or the block level.
public:
    void RebuildUserInterface() override;
    void ShowDeviceLevelUI(DeviceStatus status) override;
    void ShowBlockLevelUI(DeviceCondition condition) override;
    void ShowPage(long viewId);  // without a question; for one that the tree lacks the active view stays

private:
    void BuildUserInterface(const _bstr_t& layout);
    void BuildLayout(const _bstr_t& layout);
    _bstr_t GetTreeLayout() const;            // empty when it cannot be had; then the former tree stays
    void RebuildLayout(_bstr_t layout = {});  // never throws; asks for the tree's unless it is there
    void ReloadBlockLevelLayout();
    void RemoveViewsExcept(long keptId);
    bool SetLevel(bool deviceLevel);  // false: it has no tree, and the former level stays
    void ToggleLevel();

    // EditModelTyping.cpp: the field in which the user types.
public:
    void HandOverFocusedText();

private:
    void NoteFocus();
    void KeepFocus(const CLocation& here, const std::function<void()>& change);  // never throws

    HWND GetFocusedField() const;  // of the active view, or null
    bool IsUserTyping() const;
    bool HoldWhileTyping(UINotificationId id);
    void OnHeldRebuildTimer();

private:
    CMethodProxy m_methodProxy{*this};
    CConsistencyUploaderProxy m_consistencyUploader{*this};
    CCustomControlFactory m_customControlFactory;
    std::unique_ptr<CParameterDescriptionFactory> m_descriptionFactory;
    std::unique_ptr<CTimerView> m_timerView;
    CIdentificationView* m_identificationView = nullptr;  // the identification area owns it

    // The DTM.
    enum class Connection
    {
        Impossible,  // the frame has given it no communication
        Closed,
        Broken,  // only the user asks for a new one
        Changing,
        Online,
    };
    static constexpr UINT DefaultRefreshPeriod = 5000;
    Connection m_connection = Connection::Impossible;
    bool m_sessionStartPending = false;                 // the next state, whichever it is, starts the session
    bool m_isReconnectPaused = false;                   // until TimerReconnectPause
    UINT m_cyclicRefreshPeriod = DefaultRefreshPeriod;  // milliseconds

    // The edits. The DTM takes them only when an apply has its turn, so until its end nothing may touch them.
    Edits m_ownEdits;                  // made or ordered here; other controls have theirs
    Edits m_typedEdits;                // made here, so they are whole when they are ordered
    long m_editedViewId = NoViewId;    // where the user has entered what is neither ordered nor dropped
    long m_outdatedViewId = NoViewId;  // which shows edits that have been dropped, until there is another
    bool m_holdsEdits = false;         // while it asks; the frame may want to close it then, which asks again
    ApplyState m_apply;                // of the last that was ordered here
    _bstr_t m_requestedMode;           // the last choice for the transducer block; its write may still wait

    // The frame has been asked to close the control, and the user has entered or started nothing since.
    bool m_isAskedToClose = false;

    // The event in hand.
    bool m_isInUsersEvent = false;
    bool m_skipFollowUpRefresh = false;  // its handler has brought the view up to date
    bool m_viewJustActivated = false;    // the refresh that follows also reads from the device
    bool m_pageAwaitsUpload = false;     // with its reads: the end of an upload may replace it
    bool m_methodTimerPending = false;

    // The views.
    std::deque<long> m_createdViewIds;  // the one that was activated last comes first
    bool m_deviceLevelShown = true;
    bool m_deviceLevelBuilt = false;
    _bstr_t m_treeLayout;  // of the tree that shows
    bool m_navigationHiddenAtFirstBuild = false;
    bool m_rebuildingLayout = false;
    long m_lastDeviceLevelViewId = RootViewId;
    long m_lastBlockLevelViewId = BlockRootMenuViewId;

    // Each keystroke reaches the DTM, whose relations may ask for a rebuild in the middle of a number.
    HWND m_typedField = nullptr;
    bool m_hasRefusedText = false;  // or ticks, at some time since the user has come to the view
    long m_typedViewId = NoViewId;
    CPendingRebuild m_heldRebuild;

    // What the DTM is taking, by tag. Whoever acts meanwhile needs its answers.
    std::map<_bstr_t, std::function<void()>> m_enterAgain;

    // Taken from the user by a change of the page, until the field can have it again.
    std::optional<FieldFocus> m_lostFocus;
    HWND m_focusMeanwhile = nullptr;
    bool m_isKeepingFocus = false;
};
