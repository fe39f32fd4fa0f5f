/*
 * Shows the device's tag, node address, block modes and two state icons, and keeps them fresh
 * while the device is online. Timers only queue reads; the answers arrive later through UpdateUI
 * and go to a field's control, a status word or a fault. Status words and faults are kept in the
 * view, and the icons are worked out from them. Going offline sets m_isOffline, which stops
 * further reads and keeps late answers from the icons. OnInitDialog has to run before Activate,
 * since it fills the intervals with which the timers start.
 */
#include "online_ui/views/IdentificationView.h"

#include <ranges>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/EditSession.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "online_ui/common/IconCache.h"
#include "online_ui/common/KnownParameters.h"
#include "online_ui/common/Resources.h"
#include "online_ui/controls/FdtComboBoxControl.h"
#include "online_ui/controls/FdtEnumTextControl.h"
#include "online_ui/controls/FdtNumericControl.h"
#include "online_ui/controls/TransparentIcon.h"
#include "online_ui/parameters/ParameterDescriptor.h"
#include "online_ui/views/BlockScheduleHelper.h"
#include "online_ui/views/PageItems.h"

using namespace KnownParameters;

namespace
{
// Takes only the value, and whether there is one.
class CPDTagControl : public CFdtTextControl
{
public:
    using CFdtTextControl::CFdtTextControl;

private:
    void ApplyControlData(IXMLDOMNode* data) override
    {
        if (const auto value = ReadAttribute(data, L"value")) SetTextOfWindow(GetInputWindow(), *value);
        ReadAvailableAttribute(data);
    }
};

// One parameter on the page: the text key of its label, the maker of its control and the dialog
// items that show it. The two node addresses name the same items, which is why GetFields drops
// one.
struct Field
{
    ParameterID parameter;
    const wchar_t* labelKey;
    CFixedPage::ControlMaker make;
    int label;
    int icon;
    int input;
};

// clang-format off
constexpr Field Fields[] = {
    {PDTag, L"PDTagParameter_Label", CFixedPage::Make<CPDTagControl>,
     IDC_PD_TAG_LABEL, IDC_PD_TAG_ICON, IDC_PD_TAG},
    {NodeAddress, L"NodeAddressParameter_Label", CFixedPage::Make<CFdtNumericControl>,
     IDC_NODE_ADDRESS_LABEL, IDC_NODE_ADDRESS_ICON, IDC_NODE_ADDRESS},
    {NodeAddressInDevice, L"NodeAddressParameter2_Label", CFixedPage::Make<CFdtNumericControl>,
     IDC_NODE_ADDRESS_LABEL, IDC_NODE_ADDRESS_ICON, IDC_NODE_ADDRESS},
    {HeaderTransducerMode, L"LABEL_TB_MODE_TARGET", CFixedPage::Make<CFdtComboBoxControl>,
     IDC_TRANSDUCER_TARGET_LABEL, IDC_TRANSDUCER_TARGET_ICON, IDC_TRANSDUCER_TARGET},
    {Transducer.actualMode, L"LABEL_TB_MODE_ACTUAL", CFixedPage::Make<CFdtEnumTextControl>,
     IDC_TRANSDUCER_ACTUAL_LABEL, IDC_TRANSDUCER_ACTUAL_ICON, IDC_TRANSDUCER_ACTUAL},
    {Diagnostics.targetMode, L"LABEL_DIAGNOSTIC_MODE_TARGET", CFixedPage::Make<CFdtComboBoxControl>,
     IDC_DIAGNOSTICS_TARGET_LABEL, IDC_DIAGNOSTICS_TARGET_ICON, IDC_DIAGNOSTICS_TARGET},
    {Diagnostics.actualMode, L"LABEL_DIAGNOSTIC_MODE_ACTUAL", CFixedPage::Make<CFdtEnumTextControl>,
     IDC_DIAGNOSTICS_ACTUAL_LABEL, IDC_DIAGNOSTICS_ACTUAL_ICON, IDC_DIAGNOSTICS_ACTUAL},
};
// clang-format on

// Only one of the two node addresses is there.
auto GetFields(bool showsDeviceAddress)
{
    // The view is evaluated after this function has returned, so the lambda keeps its own copy of
    // the id. When the device's address is shown, NodeAddress drops out and six of the seven
    // fields remain.
    const ParameterID other = showsDeviceAddress ? NodeAddress : NodeAddressInDevice;
    return Fields | std::views::filter([other](const Field& field) { return field.parameter != other; });
}

constexpr ParameterID AddressReads[] = {NodeAddressInDevice};
constexpr ParameterID IdentificationReads[] = {PDTag, HeaderTransducerMode, Transducer.actualMode,
                                               Diagnostics.targetMode, Diagnostics.actualMode};
constexpr ParameterID StatusReads[] = {MeasurementStatus, ValveDiagnosisStatus};
constexpr ParameterID ConditionReads[] = {Resource.actualMode,   Resource.error,         Transducer.error,
                                          Transducer.actualMode, Diagnostics.actualMode, Diagnostics.error};

// A timer, the DTM item that may set its interval, and what it reads. An interval of 0 sets no
// timer, yet RequestIdentificationData can still read the cycle's parameters.
struct Cycle
{
    CIdentificationView::Timer timer;
    const wchar_t* intervalItem;
    DWORD defaultInterval;  // milliseconds
    std::span<const ParameterID> reads;
};

using enum CIdentificationView::Timer;

// In the order of a first reading.
constexpr Cycle Cycles[] = {
    {NodeAddressTimer,    L"CyclicTimeIntervalForIdentificationNodeAddress", 30000, AddressReads       },
    {IdentificationTimer, L"CyclicTimeIntervalForIdentification",            30000, IdentificationReads},
    {StatusTimer,         L"CyclicTimeIntervalForDeviceStatusIcon",          10000, StatusReads        },
    {ConditionTimer,      L"CyclicTimeIntervalForDeviceConditionIcon",       60000, ConditionReads     },
};

constexpr bool IsOutOfService(DWORD mode)
{
    return mode == ModeOutOfService;
}

constexpr bool HasError(DWORD bits)
{
    return bits != 0;
}

// Ties a parameter to the fault that its value decides. The two schedule faults have no row, since
// TakeSchedule sets them.
struct FaultSource
{
    ParameterID parameter;
    bool (*showsFault)(DWORD value);
    bool BlockFaults::*fault;
};

constexpr FaultSource FaultSources[] = {
    {Resource.actualMode,    IsOutOfService, &BlockFaults::resourceOutOfService   },
    {Resource.error,         HasError,       &BlockFaults::resourceError          },
    {Transducer.actualMode,  IsOutOfService, &BlockFaults::transducerOutOfService },
    {Transducer.error,       HasError,       &BlockFaults::transducerError        },
    {Diagnostics.actualMode, IsOutOfService, &BlockFaults::diagnosticsOutOfService},
    {Diagnostics.error,      HasError,       &BlockFaults::diagnosticsError       },
};

IconId GetIconOf(DeviceStatus status)
{
    switch (status)
    {
    case DeviceStatus::Failure:
        return IconFailure;
    case DeviceStatus::FunctionCheck:
        return IconFunctionCheck;
    case DeviceStatus::OutOfSpecification:
        return IconOutOfSpecification;
    case DeviceStatus::MaintenanceRequired:
        return IconMaintenanceRequired;
    case DeviceStatus::Good:
        return IconGood;
    default:
        return IconEmpty;
    }
}

// None when it is not available, or cannot be had.
std::optional<DWORD> ReadValue(IDirectParameterAccess& descriptions, ParameterID id, int radix = 10)
{
    const auto read = [&]() -> std::optional<DWORD>
    {
        const IParameterDescription* const description =
            descriptions.GetParameterDescription(UIModeOnline, id);
        if (!description || !description->IsAvailable()) return std::nullopt;
        // The text "10" gives 10 with radix 10 and 16 with radix 16, which IsNodeAddressWrong
        // uses.
        return CConversions::to_ulong(description->GetValue(), radix);
    };
    return GuardResult<std::optional<DWORD>>("CIdentificationView::ReadValue", std::nullopt, read);
}

// Returns the XML of the control data element alone, with the error added. Without such an element
// the document comes back unchanged.
_bstr_t AddSemanticError(const _bstr_t& document, const _bstr_t& error)
{
    const IXMLDOMNodePtr controlData = FindControlData(document);
    if (!controlData) return document;

    CXMLUtilities::SetAttribute(controlData, L"semanticError", error);
    return GetXml(controlData);
}
}  // namespace

// Leads to the pages that explain it, while it shows trouble.
class CIdentificationView::CStateIcon : public CTransparentIcon
{
public:
    explicit CStateIcon(std::function<void()> onClick) : m_onClick(std::move(onClick)) {}

    void Show(HICON icon, bool showsTrouble)
    {
        // Kept before the early return, for trouble can change while the icon stays the same, or
        // before there is a window.
        m_showsTrouble = showsTrouble;
        if (!GetHandle() || icon == reinterpret_cast<HICON>(Send(STM_GETICON))) return;

        Send(STM_SETICON, reinterpret_cast<WPARAM>(icon));
        InvalidateRect(GetHandle(), nullptr, TRUE);
    }

private:
    MessageResult OnMessage(const WindowMessage& message) override
    {
        if (message.id != WM_SETCURSOR || !m_showsTrouble) return CTransparentIcon::OnMessage(message);

        SetCursor(LoadCursorW(nullptr, IDC_HAND));
        // TRUE ends the handling of the message; otherwise the default would set the usual cursor
        // again.
        return TRUE;
    }

    MessageResult OnReflected(const WindowMessage& message) override
    {
        // A static item reports clicks to its parent, and only with the SS_NOTIFY style; the
        // message then comes back here by reflection.
        if (message.id != WM_COMMAND || HIWORD(message.wParam) != STN_CLICKED) return {};

        if (m_showsTrouble) m_onClick();
        return 0;
    }

    const std::function<void()> m_onClick;
    bool m_showsTrouble = false;
};

// The icons' callbacks read m_status and m_condition when they are clicked, so they pass on the
// verdict that is then on show. The view keeps references to descriptions and callBack, and both
// have to outlive it.
CIdentificationView::CIdentificationView(IDirectParameterAccess& descriptions, IParameterAccess* dtm,
                                         ICallBack& callBack)
    : CFixedPage(IDD_IDENTIFICATION_VIEW, dtm), m_descriptions(descriptions), m_callBack(callBack),
      m_statusIcon(std::make_unique<CStateIcon>([this] { m_callBack.ShowDeviceLevelUI(m_status); })),
      m_conditionIcon(std::make_unique<CStateIcon>([this] { m_callBack.ShowBlockLevelUI(m_condition); }))
{
}

CIdentificationView::~CIdentificationView()
{
    Close();  // before the pictures that its items show
}

void CIdentificationView::Activate()
{
    CFixedPage::Activate();
    StartCyclicTimers();
}

// Parameter notices carry the id as decimal text. A changed value can alter a fault or a status as
// well as a field; changed attributes concern the field alone.
void CIdentificationView::UpdateUI(UINotificationId id, const _bstr_t& data)
{
    if (id == UINotifyDTMInfo)
        TakeDtmInfo(DtmInfo(data));
    else if (id == UINotifyBlockScheduleForIdentification)
        TakeSchedule(data);
    else if (id == UINotifyValueChanged && GetDtm())
        TakeValue(CConversions::to_ulong(data, 10));
    else if (id == UINotifyAttributesChanged && GetDtm())
        RefreshControl(CConversions::to_ulong(data, 10));
}

// Every control counts, and the tree is not told: the header is not in it.
void CIdentificationView::UpdateViewState()
{
    m_viewState = {.viewId = GetViewId(), .tag = {}};
    // AttachControls numbers the controls from 1 without gaps, so the first missing id ends the
    // loop. Among equal states the first control keeps its tag in the result.
    for (long controlId = 1; const IFdtControl* const control = GetControl(controlId); ++controlId)
        if (control->GetState() > m_viewState.state)
            m_viewState = {control->GetState(), GetViewId(), control->GetTag()};
}

// The window

void CIdentificationView::SetDeviceImage(const _bstr_t& path)
{
    m_picture.Show(LoadBitmapFile(path).get(), SizeOf(GetWindowBounds(GetHwnd())).cy);
}

void CIdentificationView::SetDtmInfoText(const _bstr_t& text)
{
    SetTextOfWindow(GetItem(IDC_DTM_INFO), text);
}

void CIdentificationView::SetDeviceCategoryText(const _bstr_t& text)
{
    SetTextOfWindow(GetItem(IDC_DEVICE_CATEGORY), text);
}

void CIdentificationView::SetEnabled(bool enabled)
{
    // A disabled parent window shuts out its child items too, though they are not drawn grey.
    EnableWindow(GetHwnd(), enabled);
}

void CIdentificationView::OnInitDialog()
{
    CFixedPage::OnInitDialog();
    // These answers come first: GetFields needs the address choice before controls and labels are
    // made, and ShowCondition needs the block execution flag.
    m_showsBlockExecution = IsShowingBlockExecution();
    m_showsDeviceAddress = GetDtmItem(L"IsUseDeviceAddressAsNodeAddress", false);
    for (const Cycle& cycle : Cycles)
        m_intervals[cycle.timer] = GetDtmItem(cycle.intervalItem, cycle.defaultInterval);

    AttachControls();
    ShowLabels();

    // Icons and subclassing precede the first ShowStatus and ShowCondition, since CStateIcon::Show
    // sets no icon without a window.
    m_failedIcon = LoadOwnIcon(IDI_BLOCKS_FAILED);
    m_restrictedIcon = LoadOwnIcon(IDI_BLOCKS_RESTRICTED);
    m_picture.Subclass(GetItem(IDC_DEVICE_PICTURE));
    m_statusIcon->Subclass(GetItem(IDC_DEVICE_STATUS));
    m_conditionIcon->Subclass(GetItem(IDC_DEVICE_CONDITION));
    ShowStatus(DeviceStatus::Unknown);
    ShowCondition();
}

MessageResult CIdentificationView::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_TIMER:
        RunAtTimer([&] { OnTimer(message.wParam); });
        return 0;
    case WM_CTLCOLORSTATIC:
        // A read-only field asks too, and stays grey.
        if (SendMessageW(reinterpret_cast<HWND>(message.lParam), WM_GETDLGCODE, 0, 0) != DLGC_STATIC)
            return {};
        [[fallthrough]];
    case WM_CTLCOLORDLG:
        // The returned brush fills the area, while text is drawn on the background colour, so both
        // have to be white.
        SetBkColor(reinterpret_cast<HDC>(message.wParam), RGB(255, 255, 255));
        return reinterpret_cast<LRESULT>(GetStockObject(WHITE_BRUSH));
    case WM_HELP:
        return CFixedPage::OnMessage(message);
    default:
        return {};  // it does not scroll
    }
}

void CIdentificationView::AttachControls()
{
    long controlId = 0;
    for (const Field& field : GetFields(m_showsDeviceAddress))
    {
        const ControlContext context = {
            .controlId = ++controlId, .view = *this, .controller = GetController(), .hasIconTooltip = true};
        Attach(field.make(context), field.icon, field.input, field.parameter);
    }
}

void CIdentificationView::ShowLabels() const
{
    for (const Field& field : GetFields(m_showsDeviceAddress)) ShowText(field.label, field.labelKey);
}

void CIdentificationView::ShowStatus(DeviceStatus status)
{
    m_status = status;
    // The order of the enumeration counts: the four verdicts before Good are trouble, Good and
    // Unknown are not.
    m_statusIcon->Show(GetCachedIcon(GetIconOf(status)), status < DeviceStatus::Good);
}

void CIdentificationView::ShowCondition()
{
    m_condition = GetDeviceCondition(m_faults, m_showsBlockExecution);
    if (m_condition == DeviceCondition::Normal)
        m_conditionIcon->Show(GetCachedIcon(IconEmpty), false);
    else
        m_conditionIcon->Show(
            (m_condition == DeviceCondition::Failed ? m_failedIcon : m_restrictedIcon).get(), true);
}

// Reading

void CIdentificationView::RequestIdentificationData()
{
    RequestReads({NodeAddressTimer, IdentificationTimer, StatusTimer, ConditionTimer});
}

void CIdentificationView::StartCyclicTimers()
{
    m_isOffline = false;
    // Setting a running timer again only restarts its interval, so a repeated online notice makes
    // no second one. The first tick comes after a full interval.
    for (const auto& [timer, interval] : m_intervals)
        if (interval && IsInUse(timer) && GetHwnd()) SetTimer(GetHwnd(), timer, interval, nullptr);
    m_callBack.OnControlsDataChanged(true);
}

void CIdentificationView::StopCyclicTimers()
{
    // Set first, so that RequestReads stops if the connection ends during one of its calls.
    m_isOffline = true;
    for (const Cycle& cycle : Cycles)
        if (GetHwnd()) KillTimer(GetHwnd(), cycle.timer);
    ForgetStatus();
    m_faults = {};
    ShowCondition();

    VARIANT_BOOL isDone = VARIANT_FALSE;
    // The outcome is not looked at: an answer that still arrives finds m_isOffline set and leaves
    // status and faults alone.
    if (const IParameterAccessPtr dtm = GetDtm())
        dtm->CancelParameterReads(m_requester, VARIANT_FALSE, &isDone);
    m_callBack.OnControlsDataChanged(false);
}

void CIdentificationView::OnTimer(UINT_PTR timer)
{
    // Runs even while a method holds back the reads, so that an old Good still expires.
    if (timer == StatusTimer) AwaitStatus();
    if (!m_methodRunner || !m_methodRunner->IsMethodRunning()) RequestReads({timer});
}

// Nobody tells of a read that has failed, was dropped or waits for a method. "Good" must not outlast it.
void CIdentificationView::AwaitStatus()
{
    // An answer takes its id out of the set. If the tick at 10 seconds asks for both words and
    // only one has come by the tick at 20, the set is not empty and Good gives way to Unknown;
    // graver verdicts stay.
    if (m_status == DeviceStatus::Good && !m_awaitedStatus.empty()) ForgetStatus();
    m_awaitedStatus = {MeasurementStatus, ValveDiagnosisStatus};
}

void CIdentificationView::ForgetStatus()
{
    // Both words go, so that a single answer afterwards cannot bring back Good.
    m_measurementStatus = m_valveDiagnosisStatus = std::nullopt;
    ShowStatus(DeviceStatus::Unknown);
}

void CIdentificationView::RequestReads(const std::set<UINT_PTR>& timers)
{
    const IParameterAccessPtr dtm = GetDtm();
    if (m_isOffline || !dtm) return;

    std::set<ParameterID> requested;
    for (const Cycle& cycle : Cycles)
    {
        if (!timers.contains(cycle.timer) || !IsInUse(cycle.timer)) continue;
        for (const ParameterID id : cycle.reads)
        {
            // Identification and condition share two parameters, so the 14 listed reads make at
            // most 12 requests when all cycles are due.
            if (!requested.insert(id).second) continue;

            VARIANT_BOOL isQueued = VARIANT_FALSE;
            _com_util::CheckError(
                dtm->ReadWriteParameters(UIModeOnline, m_requester, id, VARIANT_FALSE, &isQueued));
            if (m_isOffline) return;  // the connection may end during the call, or the control
        }
    }
    // The schedule counts towards the condition icon too; its answer goes to TakeSchedule.
    if (timers.contains(ConditionTimer)) RequestBlockSchedule(L"RequestBlockScheduleFromIdentification");
}

// The DTM's answers

void CIdentificationView::TakeDtmInfo(const DtmInfo& info)
{
    if (info.hasNewLanguage) ShowLabels();
    if (info.hasUserLevel) UpdateEditState();
    // No state in the notice means no change, so the timers are left as they are.
    if (!info.isOnline) return;

    if (*info.isOnline)
        StartCyclicTimers();
    else
        StopCyclicTimers();
}

void CIdentificationView::TakeValue(ParameterID id)
{
    const auto source = std::ranges::find(FaultSources, id, &FaultSource::parameter);
    const bool isStatus = id == MeasurementStatus || id == ValveDiagnosisStatus;
    if (!m_isOffline && (isStatus || source != std::end(FaultSources)))
    {
        const std::optional<DWORD> value = ReadValue(m_descriptions, id);
        // A status word has no field, so it ends here; past this line source points to a row of
        // the table.
        if (isStatus) return TakeStatus(id, value);

        // A value that cannot be read clears the fault instead of keeping the last one.
        m_faults.*source->fault = value && source->showsFault(*value);
        ShowCondition();
    }
    RefreshControl(id);
}

// Stores one status word, and shows the verdict if this word can change it. With a measurement
// status of 0x100 the icon shows FunctionCheck, and a valve alarm of 0x1 is only stored.
void CIdentificationView::TakeStatus(ParameterID id, std::optional<DWORD> bits)
{
    (id == MeasurementStatus ? m_measurementStatus : m_valveDiagnosisStatus) = bits;
    m_awaitedStatus.erase(id);

    // While the measurement has anything to report, the valve's alarms wait for its next reading.
    if (id == MeasurementStatus || m_measurementStatus == 0u || !bits || m_status == DeviceStatus::Unknown)
        ShowStatus(GetDeviceStatus(m_measurementStatus, m_valveDiagnosisStatus));
}

void CIdentificationView::TakeSchedule(const _bstr_t& document)
{
    if (m_isOffline) return;

    CBlockScheduleHelper schedule;
    schedule.Parse(document);
    // A block that is not listed keeps its last fault. If several blocks have one profile, that
    // with the highest index decides, as the map is sorted by index.
    for (const auto& [index, block] : schedule.GetSchedules())
    {
        if (block.GetBlockProfile() == ProfileAnalogOutput)
            m_faults.outputNotScheduled = !block.IsScheduled();
        if (block.GetBlockProfile() == ProfileDiagnostics)
            m_faults.diagnosticsNotScheduled = !block.IsScheduled();
    }
    ShowCondition();
}

void CIdentificationView::RefreshControl(ParameterID id)
{
    auto fields = GetFields(m_showsDeviceAddress);
    // Parameters that feed only the icons have no field and stop here, as does the node address
    // that GetFields left out.
    if (std::ranges::find(fields, id, &Field::parameter) == fields.end()) return;

    _bstr_t document = DescribeParameter(GetDtm(), UIModeOnline, id);
    if (id == NodeAddressInDevice && IsNodeAddressWrong())
        document = AddSemanticError(document, GetText(L"NODE_ADDRESS_MISMATCH_ERROR"));
    UpdateControls(document);
}

bool CIdentificationView::IsNodeAddressWrong() const
{
    const std::optional<DWORD> inDevice = ReadValue(m_descriptions, NodeAddressInDevice, 16);
    // Without a DTM address the device's own is compared with itself, so no mismatch shows. Device
    // text "1A" is 26, and a DTM value of 27 is a mismatch.
    return inDevice && GetDtmItem(L"DTMNodeAddress", *inDevice) != *inDevice;
}
