/*
 * Runs a status bar of ten panes, with a progress bar laid over one of them as a child window. The
 * setters look a value up in a table of signs and pass the result on one of two ways: ShowLabel
 * writes text into the pane and remembers its id for a change of language, while ShowMarker shows
 * an icon with a tooltip and skips a sign that is already there. UpdateUI feeds some of these
 * setters from an XML document. A click on the device status travels the other way, through
 * OnReflected to the controller as an event.
 */
#include "online_ui/areas/StatusArea.h"

#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/WordTable.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"
#include "online_ui/common/IconCache.h"
#include "online_ui/common/TextResource.h"
#include "online_ui/common/UIController.h"
#include "online_ui/common/UIEvents.h"

#include <windowsx.h>

#include <vector>

namespace
{
constexpr int StatusBarId = 59393;
constexpr UINT AfterglowTime = 100;  // ms; one transaction after the other does not flicker
constexpr int ProgressBarInset = 2;

// Pixels, in the order of StatusPane; the message takes the rest.
constexpr int PaneWidths[PaneMessage] = {120, 24, 160, 24, 24, 24, 24, 140, 100};

// Ties a value to what its pane shows. The icon is optional because the user levels appear as text
// alone.
template <class Value>
struct SignRow
{
    Value value;
    std::optional<IconId> icon;
    UITextId words;
};

constexpr SignRow<ConnectionDisplayState> ConnectionSigns[] = {
    {ConnectionDisplayState::Connected,     IconConnected,     UITextConnected    },
    {ConnectionDisplayState::Disconnected,  IconDisconnected,  UITextDisconnected },
    {ConnectionDisplayState::Connecting,    IconConnecting,    UITextConnecting   },
    {ConnectionDisplayState::Disconnecting, IconDisconnecting, UITextDisconnecting},
    {ConnectionDisplayState::StandBy,       IconStandBy,       UITextStandBy      },
    {ConnectionDisplayState::Disturbed,     IconDisturbed,     UITextDisturbed    },
};

constexpr SignRow<DataSourceState> DataSourceSigns[] = {
    {DataSourceState::DataSet,                IconDataSet,                UITextDataSet               },
    {DataSourceState::DataSetLocked,          IconDataSetLocked,          UITextDataSetLocked         },
    {DataSourceState::Device,                 IconDevice,                 UITextDevice                },
    {DataSourceState::DeviceLocked,           IconDeviceLocked,           UITextDeviceLocked          },
    {DataSourceState::DeviceAndDataSet,       IconDeviceAndDataSet,       UITextDeviceAndDataSet      },
    {DataSourceState::DeviceAndDataSetLocked, IconDeviceAndDataSetLocked, UITextDeviceAndDataSetLocked},
};

constexpr SignRow<ModificationState> ModificationSigns[] = {
    {ModificationState::Insecure, IconNotAvailable, UITextInsecureValue},
    {ModificationState::Invalid,  IconInvalid,      UITextValueInvalid },
    {ModificationState::Modified, IconModified,     UITextModified     },
};

// Each row needs an icon, because SetDeviceStatus tells by the icon whether a status was found
// here.
constexpr SignRow<DeviceDiagnosticStatus> DeviceStatusSigns[] = {
    {DeviceDiagnosticStatus::Deactivated,         IconDiagnosisOff,        UITextDiagnosisDeactivated},
    {DeviceDiagnosticStatus::Failure,             IconFailure,             UITextFailure             },
    {DeviceDiagnosticStatus::FunctionCheck,       IconFunctionCheck,       UITextFunctionalCheck     },
    {DeviceDiagnosticStatus::OutOfSpecification,  IconOutOfSpecification,  UITextOffSpecification    },
    {DeviceDiagnosticStatus::MaintenanceRequired, IconMaintenanceRequired, UITextMaintenanceRequired },
    {DeviceDiagnosticStatus::Good,                IconGood,                UITextOk                  },
};

constexpr SignRow<UIUserLevel> UserLevelSigns[] = {
    {UIUserLevel::Observer,         std::nullopt, UITextObserver            },
    {UIUserLevel::Operator,         std::nullopt, UITextOperator            },
    {UIUserLevel::Maintenance,      std::nullopt, UITextMaintenancePersonnel},
    {UIUserLevel::PlanningEngineer, std::nullopt, UITextPlanningEngineer    },
    {UIUserLevel::Administrator,    std::nullopt, UITextAdministrator       },
    {UIUserLevel::OemService,       std::nullopt, UITextOemService          },
};

// Every other state of the DTM is a disconnected one.
constexpr CWord<ConnectionDisplayState> DtmStates[] = {
    {ConnectionDisplayState::Connected,     L"Online"          },
    {ConnectionDisplayState::Connecting,    L"GoingOnline"     },
    {ConnectionDisplayState::Disconnecting, L"GoingOffline"    },
    {ConnectionDisplayState::StandBy,       L"CommunicationSet"},
    {ConnectionDisplayState::Disturbed,     L"Aborted"         },
};

constexpr CWord<UIUserLevel> UserLevels[] = {
    {UIUserLevel::Observer,         L"observer"        },
    {UIUserLevel::Operator,         L"operator"        },
    {UIUserLevel::Maintenance,      L"maintenance"     },
    {UIUserLevel::PlanningEngineer, L"planningEngineer"},
    {UIUserLevel::Administrator,    L"administrator"   },
    {UIUserLevel::OemService,       L"oemService"      },
};

// A value without a row yields the default sign, which empties the pane. That is how states such
// as None clear what was shown before.
template <class Value, size_t Count>
StatusSign FindSign(const SignRow<Value> (&rows)[Count], Value value)
{
    for (const SignRow<Value>& row : rows)
        if (row.value == value) return {row.icon, row.words};
    return {};
}

// A null handle makes the bar remove the icon from the pane.
LPARAM GetPicture(const StatusSign& sign)
{
    return reinterpret_cast<LPARAM>(sign.icon ? GetCachedIcon(*sign.icon) : nullptr);
}

// An empty _bstr_t can hold a null pointer, so the bar gets an empty literal instead. The result
// points into the argument and is valid only as long as that lives; a temporary is enough within a
// single Send call.
LPARAM ToParameter(const _bstr_t& text)
{
    return reinterpret_cast<LPARAM>(text.length() ? static_cast<const wchar_t*>(text) : L"");
}
}  // namespace

void CStatusArea::Create(HWND parent)
{
    CWindow::Create(parent, {.className = STATUSCLASSNAMEW,
                             .style = WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | SBARS_TOOLTIPS,
                             .id = StatusBarId});
    KeepOwnHeight();
    // Created without WS_VISIBLE, so it stays hidden until ShowProgress asks for it.
    m_progressBar.Create(GetHandle(), {.className = PROGRESS_CLASSW, .style = PBS_SMOOTH});
    // Has to follow the creation of the progress bar, which it also puts in place.
    DivideIntoPanes();
    m_deviceStatus = DeviceDiagnosticStatus::None;
    // The new bar is still empty. Signs remembered from a former one would make ShowMarker skip
    // them as already shown.
    m_markers.clear();
}

void CStatusArea::MoveTo(const RECT& bounds)
{
    CFrameArea::MoveTo(bounds);
    // The progress bar is a child window and does not follow its pane by itself, so it is placed
    // again after each move.
    DivideIntoPanes();
}

// The bar wants the right edge of each pane, not its width, so the widths are summed up with the
// gaps between them. With a gap of 2, the widths 120, 24 and 160 give the edges 120, 146 and 308.
void CStatusArea::DivideIntoPanes()
{
    struct
    {
        int horizontal, vertical, betweenPanes;
    } borders = {};
    // The message fills three integers in exactly this order, which the structure has to match.
    Send(SB_GETBORDERS, 0, reinterpret_cast<LPARAM>(&borders));

    std::vector<int> edges;
    for (const int width : PaneWidths)
        edges.push_back(edges.empty() ? width : edges.back() + borders.betweenPanes + width);
    // An edge of -1 extends the last pane to the end of the bar.
    edges.push_back(-1);
    Send(SB_SETPARTS, edges.size(), reinterpret_cast<LPARAM>(edges.data()));

    // Asked for only now, because the bar knows the rectangle once the parts are set. The inset
    // then takes 2 pixels off each side, so that the border of the pane stays visible.
    RECT progress = GetPaneBounds(PaneProgress);
    InflateRect(&progress, -ProgressBarInset, -ProgressBarInset);
    SetWindowBounds(m_progressBar.GetHandle(), progress);
}

// In client coordinates of the bar, which fit both the placing of a child window and the mouse
// positions in OnMessage.
RECT CStatusArea::GetPaneBounds(StatusPane pane) const
{
    RECT bounds = {};
    Send(SB_GETRECT, pane, reinterpret_cast<LPARAM>(&bounds));
    return bounds;
}

// The document may carry only some of the attributes; a missing one leaves its pane as it is.
void CStatusArea::UpdateUI(UINotificationId id, const _bstr_t& text)
{
    if (id != UINotifyDTMInfo) return;

    const IXMLDOMDocument2Ptr changes = LoadXml(text);
    const _bstr_t state = CXMLUtilities::GetNodeValue(changes, L"//@state", false);
    if (state.length()) SetConnectionStateText(state);

    const _bstr_t communicating = CXMLUtilities::GetNodeValue(changes, L"//@isCommunicating", false);
    // Only the text 1 counts as communicating; other text that is not empty ends the sign.
    if (communicating.length()) SetCommunicating(ToView(communicating) == L"1");

    if (ToView(CXMLUtilities::GetNodeValue(changes, L"//@languageChanged", false)) != L"1") return;
    // With the markers forgotten, ShowMarker sends the next sign even if it is the same, and with
    // it the tooltip in the new language. The labels are rewritten right here from their text ids;
    // their icons do not depend on the language.
    m_markers.clear();
    for (const auto& [pane, words] : m_labels) Send(SB_SETTEXTW, pane, ToParameter(GetWords({{}, words})));
}

void CStatusArea::SetConnectionStateText(const _bstr_t& state)
{
    SetConnectionState(FindValue(DtmStates, ToView(state)).value_or(ConnectionDisplayState::Disconnected));
}

// An unknown word becomes None, which has no row among the signs, so the pane is emptied rather
// than left with the former level.
void CStatusArea::SetUserLevelText(const _bstr_t& level)
{
    SetUserLevel(FindValue(UserLevels, ToView(level)).value_or(UIUserLevel::None));
}

// Free text has no id and is not remembered, so a change of language leaves it alone.
void CStatusArea::SetText(const _bstr_t& message)
{
    Send(SB_SETTEXTW, PaneMessage, ToParameter(message));
}

void CStatusArea::SetConnectionState(ConnectionDisplayState state)
{
    ShowLabel(PaneConnection, FindSign(ConnectionSigns, state));
}

void CStatusArea::SetCommunicating(bool communicating)
{
    // Without a window, SetTimer would start a timer that belongs to none and never reaches
    // OnMessage.
    if (!GetHandle()) return;

    // The sign comes at once but goes with a delay. If communication ends and starts again 60 ms
    // later, the timer is killed before its 100 ms are over and the sign stays without a break.
    // Another end while the timer runs starts its time afresh.
    if (communicating)
    {
        KillTimer(GetHandle(), AfterglowTimer);
        ShowMarker(PaneCommunication, {IconRefresh, UITextCommunicating});
    }
    else
        SetTimer(GetHandle(), AfterglowTimer, AfterglowTime, nullptr);
}

void CStatusArea::SetDataSource(DataSourceState source)
{
    ShowLabel(PaneDataSource, FindSign(DataSourceSigns, source));
}

void CStatusArea::SetModificationState(ModificationState state)
{
    ShowMarker(PaneModification, FindSign(ModificationSigns, state));
}

void CStatusArea::SetDirectMode(bool direct)
{
    ShowMarker(PaneDirectMode, direct ? StatusSign{IconDirectMode, UITextDirectMode} : StatusSign{});
}

void CStatusArea::SetDeviceStatus(DeviceDiagnosticStatus status)
{
    const StatusSign sign = FindSign(DeviceStatusSigns, status);
    // A sign without an icon means that no row was found. Such a status is kept as None, which
    // also stops the pane from being clickable.
    m_deviceStatus = sign.icon ? status : DeviceDiagnosticStatus::None;
    ShowMarker(PaneDeviceStatus, sign);
}

void CStatusArea::SetDeviceStatusClickable(bool clickable)
{
    m_isDeviceStatusClickable = clickable;
}

// The permission alone is not enough: an empty pane neither shows the hand nor reacts to a click.
bool CStatusArea::IsDeviceStatusClickable() const
{
    return m_isDeviceStatusClickable && m_deviceStatus != DeviceDiagnosticStatus::None;
}

void CStatusArea::SetUserLevel(UIUserLevel level)
{
    ShowLabel(PaneUserLevel, FindSign(UserLevelSigns, level));
}

void CStatusArea::ShowLabel(StatusPane pane, const StatusSign& sign)
{
    const _bstr_t words = GetWords(sign);
    Send(SB_SETICON, pane, GetPicture(sign));
    Send(SB_SETTEXTW, pane, ToParameter(words));
    // An empty sign is remembered as well, so that a change of language does not bring back the
    // words it replaced.
    m_labels[pane] = sign.words;
}

// Compares icon and words with what the pane shows, and sends nothing if both agree. Since
// m_markers stands for the contents of the bar, these panes must be changed only through here.
void CStatusArea::ShowMarker(StatusPane pane, const StatusSign& sign)
{
    if (const auto shown = m_markers.find(pane); shown != m_markers.end() && shown->second == sign) return;

    m_markers[pane] = sign;
    const _bstr_t words = GetWords(sign);
    Send(SB_SETICON, pane, GetPicture(sign));
    Send(SB_SETTIPTEXTW, pane, ToParameter(words));
}

_bstr_t CStatusArea::GetWords(const StatusSign& sign) const
{
    return sign.words ? m_controller.GetTextResource().GetTextById(*sign.words) : _bstr_t();
}

void CStatusArea::ShowProgress(bool show)
{
    SetWindowShown(m_progressBar.GetHandle(), show);
}

void CStatusArea::SetProgressRange(WORD minimum, WORD maximum)
{
    m_progressBar.Send(PBM_SETRANGE32, minimum, maximum);
}

// Like the next two methods, it returns the former value of the control, not the new one: going
// from 30 to 40 gives 30.
int CStatusArea::SetProgressPos(int position)
{
    return m_progressBar.Send(PBM_SETPOS, position);
}

int CStatusArea::OffsetProgressPos(int increment)
{
    return m_progressBar.Send(PBM_DELTAPOS, increment);
}

int CStatusArea::SetProgressStep(int step)
{
    return m_progressBar.Send(PBM_SETSTEP, step);
}

MessageResult CStatusArea::OnMessage(const WindowMessage& message)
{
    if (message.id == WM_TIMER && message.wParam == AfterglowTimer)
    {
        // A window timer repeats until it is killed, but the sign has to be cleared only once.
        KillTimer(GetHandle(), AfterglowTimer);
        ShowMarker(PaneCommunication, {});
        return 0;
    }
    if (message.id == WM_MOUSEMOVE && IsDeviceStatusClickable())
    {
        const RECT pane = GetPaneBounds(PaneDeviceStatus);
        // The cursor is set on every move, because the default handling of WM_SETCURSOR puts the
        // usual one back before each of them.
        if (PtInRect(&pane, {GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)}))
            SetCursor(LoadCursorW(nullptr, IDC_HAND));
    }
    return {};
}

MessageResult CStatusArea::OnReflected(const WindowMessage& message)
{
    const auto* const click = reinterpret_cast<const NMMOUSE*>(message.lParam);
    // The pointer means something only for WM_NOTIFY, so the message is tested before the code is
    // read. The fields beyond the header are touched only once NM_CLICK is certain.
    if (message.id != WM_NOTIFY || click->hdr.code != NM_CLICK) return {};

    // For a status bar this field is the index of the clicked pane, which equals its StatusPane
    // value.
    if (click->dwItemSpec == PaneDeviceStatus && IsDeviceStatusClickable())
    {
        CStatusAreaEventImpl event(PaneDeviceStatus);
        event.SetState(static_cast<long>(m_deviceStatus));
        m_controller.FireEvent(event);
    }
    return 0;
}
