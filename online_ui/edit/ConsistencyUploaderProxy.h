#pragma once

#include "online_ui/common/ControlIds.h"
#include "online_ui/edit/PendingRebuild.h"

class CEditModel;

// They announce the two steps. The control tells itself the first when it opens; the DTM sends neither.
constexpr UINotificationId UINotifyUploadDue{999};
constexpr UINotificationId UINotifyUploadDueAtAnyLevel{998};  // the level may still be switched

enum class UploadState
{
    Idle,
    Started,  // expected, or over and being finished
    Running,
};

// Shows how the DTM checks the device's identity and then reads the values on which others depend, and builds
// the user interface anew from what has been read.
class CConsistencyUploaderProxy
{
public:
    explicit CConsistencyUploaderProxy(CEditModel& editModel) : m_editModel(editModel) {}

    UploadState GetState() const { return m_state; }
    bool IsDeviceBusy() const { return m_isDeviceBusy; }  // between the start and the end of either step
    bool LocksLevel() const { return m_locksLevel; }

    void StopWaiting();                                           // the step that was due has not begun
    bool HandleUpdate(UINotificationId id, const _bstr_t& text);  // true when it has taken the notification

    void RememberView(long viewId) { m_viewId = viewId; }
    void RestoreView();

private:
    void OnIdentityCheckFinished(const _bstr_t& outcome);
    void OnUploadProgress(const _bstr_t& percent);
    void OnUploadFinished(const _bstr_t& outcome);

    void AwaitFirstStep(bool locksLevel);
    void BeginStep(const wchar_t* textKey);
    void EndStep();
    void ReportFailure();
    void FinishUpload();
    void ShowStatus(const wchar_t* textKey);

    CEditModel& m_editModel;

    UploadState m_state = UploadState::Idle;
    bool m_isDeviceBusy = false;
    bool m_locksLevel = false;   // while the first step is awaited
    long m_viewId = RootViewId;  // the one that was activated last
    CPendingRebuild m_pendingRebuild;
};
