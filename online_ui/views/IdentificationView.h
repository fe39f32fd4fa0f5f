#pragma once

#include <map>
#include <set>

#include "framework/foundation/IdGenerator.h"
#include "online_ui/common/Bitmaps.h"
#include "online_ui/parameters/ParameterDescription.h"
#include "online_ui/views/DeviceState.h"
#include "online_ui/views/FixedPage.h"

// What the header asks of the edit model.
class ICallBack
{
public:
    virtual ~ICallBack() = default;

    // Fills the header's controls anew, and for true calls its RequestIdentificationData.
    virtual void OnControlsDataChanged(bool readIdentificationParameters) = 0;

    // The user has clicked an icon that shows trouble.
    virtual void ShowDeviceLevelUI(DeviceStatus status) = 0;
    virtual void ShowBlockLevelUI(DeviceCondition condition) = 0;
};

class IMethodRunner
{
public:
    virtual ~IMethodRunner() = default;

    virtual bool IsMethodRunning() const = 0;
};

// The header: which device this is, its two main modes, and whether all is well with it. It has the DTM read
// these values periodically.
class CIdentificationView : public CFixedPage
{
public:
    enum Timer : UINT_PTR
    {
        IdentificationTimer = 1000,
        StatusTimer = 1001,
        ConditionTimer = 1002,
        NodeAddressTimer = 1003,
    };

    CIdentificationView(IDirectParameterAccess& descriptions, IParameterAccess* dtm, ICallBack& callBack);
    ~CIdentificationView() override;

    void Activate() override;
    void UpdateUI(UINotificationId id, const _bstr_t& data) override;
    void UpdateViewState() override;
    ControlState GetViewState() const override { return m_viewState.state; }
    ViewStateInfo GetViewStateInfo() const override { return m_viewState; }

    void SetDeviceImage(const _bstr_t& path);  // a bitmap file
    void SetDtmInfoText(const _bstr_t& text);
    void SetDeviceCategoryText(const _bstr_t& text);
    void SetEnabled(bool enabled);
    void SetMethodRunner(const IMethodRunner* runner) { m_methodRunner = runner; }

    void RequestIdentificationData();
    void StartCyclicTimers();
    void StopCyclicTimers();

    DeviceStatus GetStatus() const { return m_status; }
    DeviceCondition GetCondition() const { return m_condition; }

private:
    class CStateIcon;

    void OnInitDialog() override;
    MessageResult OnMessage(const WindowMessage& message) override;

    void AttachControls();
    void ShowLabels() const;
    void ShowStatus(DeviceStatus status);
    void ShowCondition();

    void OnTimer(UINT_PTR timer);
    void AwaitStatus();
    void ForgetStatus();
    void RequestReads(const std::set<UINT_PTR>& timers);  // what these read, each parameter once
    bool IsInUse(UINT_PTR timer) const { return timer != NodeAddressTimer || m_showsDeviceAddress; }

    void TakeDtmInfo(const DtmInfo& info);
    void TakeValue(ParameterID id);
    void TakeStatus(ParameterID id, std::optional<DWORD> bits);
    void TakeSchedule(const _bstr_t& document);
    void RefreshControl(ParameterID id);
    bool IsNodeAddressWrong() const;

    IDirectParameterAccess& m_descriptions;
    ICallBack& m_callBack;
    const IMethodRunner* m_methodRunner = nullptr;
    const _bstr_t m_requester = CIdGenerator().GetUuid();  // of reads: a change of the page leaves them alone

    bool m_showsDeviceAddress = false;  // in place of the project's
    bool m_showsBlockExecution = false;
    std::map<UINT_PTR, DWORD> m_intervals;  // milliseconds, by timer
    bool m_isOffline = false;               // also once the control has let its DTM go
    ViewStateInfo m_viewState;

    // As each was when it was read; a moment later the DTM may call it too old.
    std::optional<DWORD> m_measurementStatus;
    std::optional<DWORD> m_valveDiagnosisStatus;
    std::set<ParameterID> m_awaitedStatus;  // of these two, what has not come since the last tick
    BlockFaults m_faults;
    DeviceStatus m_status = DeviceStatus::Unknown;
    DeviceCondition m_condition = DeviceCondition::Normal;

    CPictureWindow m_picture;
    CIcon m_failedIcon;
    CIcon m_restrictedIcon;
    const std::unique_ptr<CStateIcon> m_statusIcon;
    const std::unique_ptr<CStateIcon> m_conditionIcon;
};
