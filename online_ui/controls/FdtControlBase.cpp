/*
 * Gives the controls their windows, their state from control data and the way back for the user's
 * input. Create calls the derived CreateWindows, and the windows gathered in m_windows are then
 * measured, moved and destroyed together. UpdateFromControlData applies new data with events
 * blocked, decides whether the user's input survives, and refreshes the status icon. Fire goes the
 * other way: it sends an event and keeps the answer as m_refusal and m_openEdit. Both paths end in
 * UpdateStatusIcon, which derives the state from these fields and tells the view when it has
 * changed.
 */
#include "online_ui/controls/FdtControlBase.h"

#include "framework/foundation/StringUtilities.h"
#include "online_ui/common/AutoFlag.h"
#include "online_ui/common/TextExtent.h"

#include <utility>

namespace
{
constexpr int UnitWidth = 50;
constexpr int UnitHeight = 24;

void MoveWindowBy(HWND window, int dx, int dy)
{
    if (!window || (!dx && !dy)) return;

    const RECT bounds = GetWindowBounds(window);
    SetWindowPos(window, nullptr, bounds.left + dx, bounds.top + dy, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void SetStatusIcon(HWND window, IconId id)
{
    const auto icon = reinterpret_cast<LRESULT>(GetCachedIcon(id));
    // An icon that is already shown is not set again, for STM_SETICON would repaint it.
    if (window && SendMessageW(window, STM_GETICON, 0, 0) != icon) SendMessageW(window, STM_SETICON, icon, 0);
}

bool ContainsFocus(HWND window)
{
    const HWND focus = GetFocus();
    return window && focus && (focus == window || IsChild(window, focus));
}
}  // namespace

CFdtControlBase::CFdtControlBase(const ControlContext& context, const ControlMetrics& metrics)
    : m_view(context.view), m_controller(context.controller), m_metrics(metrics),
      m_controlId(context.controlId), m_hasIconTooltip(context.hasIconTooltip),
      m_showInstanceDatasetIcon(context.showInstanceDatasetIcon)
{
    // The placeholder is resolved here once, so the view must know its label width before the
    // control is constructed.
    if (m_metrics.labelWidth == ControlMetrics::LabelWidthOfPage)
        m_metrics.labelWidth = m_view.GetLabelWidth();
}

CFdtControlBase::~CFdtControlBase()
{
    // The derived parts are gone by now, so messages that the windows receive while they are
    // destroyed reach OnMessage and OnReflected of this class.
    Destroy();
}

void CFdtControlBase::SetLabelLines(unsigned lines)
{
    // Three lines of 13 pixels make 39. For 0 or 1 the height stays as it was, 32 by default.
    if (lines > 1) m_metrics.labelHeight = lines * GetTextHeight(m_view.GetHwnd(), L"(");
}

void CFdtControlBase::SetReadOnly(bool readOnly)
{
    m_isReadOnly = readOnly;
    UpdateEditState();
}

void CFdtControlBase::SetHelpContextId(DWORD id)
{
    // Kept also when there is no window yet; Create then passes it on.
    m_helpContextId = id;
    if (GetInputWindow()) SetWindowContextHelpId(GetInputWindow(), id);
}

// The windows

void CFdtControlBase::Create()
{
    if (m_isAttached) return;

    Destroy();
    // Must follow Destroy, which sets the flag; left set, it would block the events of the new
    // windows for good.
    m_hasEnded = false;
    // Windows can send notifications while they are being made, and those are not the user's.
    const CBlockEvents block(m_areEventsBlocked);
    CreateWindows();
    if (m_helpContextId) SetHelpContextId(m_helpContextId);
}

void CFdtControlBase::Destroy()
{
    // Set for attached items too: their windows live on with the dialog, but nothing they report
    // is sent any more.
    m_hasEnded = true;
    if (m_isAttached) return;

    const CBlockEvents block(m_areEventsBlocked);
    // The input is destroyed through its own object on the next line and must not be destroyed a
    // second time in the loop.
    std::erase(m_windows, GetInputWindow());
    m_input.Destroy();
    // The list is emptied first, so that whatever runs during the destruction finds no dying
    // windows in it.
    for (HWND window : std::exchange(m_windows, {})) DestroyWindow(window);
    m_label = m_icon = m_unit = nullptr;
    m_toolTips.clear();
}

void CFdtControlBase::AttachDialogItems(HWND label, HWND icon, HWND input, HWND unit)
{
    // From here on Create and Destroy leave the windows alone, since they belong to the dialog.
    m_isAttached = true;
    m_label = label;
    m_icon = icon;
    m_unit = unit;
    m_input.Subclass(input);
    m_windows = {label, icon, input, unit};
    std::erase(m_windows, nullptr);

    AddWindowStyle(label, SS_NOTIFY);  // else the mouse passes through, and there is no tooltip
    AddWindowStyle(icon, SS_NOTIFY);
    if (input && !IsWindowEnabled(input)) m_isReadOnly = true;
}

HWND CFdtControlBase::AddWindow(const ChildWindow& child)
{
    const HWND window = CreateChildWindow(m_view.GetHwnd(), child);
    Register(window);
    return window;
}

void CFdtControlBase::AddWindow(CWindow& window, const ChildWindow& child)
{
    window.Create(m_view.GetHwnd(), child);
    Register(window.GetHandle());
}

void CFdtControlBase::Register(HWND window)
{
    m_windows.push_back(window);
    SendMessageW(window, WM_SETFONT, reinterpret_cast<WPARAM>(GetDefaultFont()), FALSE);
}

void CFdtControlBase::RemoveWindow(HWND window)
{
    // The view lets go of the tooltip while the window still exists. The entry goes as well,
    // because Windows may reuse the handle, and a remembered text would then keep a new window
    // from getting the same one.
    SetToolTip(window, L"");
    m_toolTips.erase(window);
    std::erase(m_windows, window);
    DestroyWindow(window);
}

void CFdtControlBase::CreateLabel()
{
    // SS_EDITCONTROL breaks a word that is too long for the line, such as the name of a parameter.
    m_label = AddWindow({.className = WC_STATICW,
                         .style = WS_VISIBLE | WS_CLIPCHILDREN | SS_NOTIFY | SS_NOPREFIX | SS_EDITCONTROL,
                         .bounds = MakeRect(0, 0, m_metrics.labelWidth, m_metrics.labelHeight)});
}

void CFdtControlBase::CreateStatusIcon()
{
    constexpr int Size = ControlMetrics::IconSize;
    m_icon = AddWindow({.className = WC_STATICW,
                        .style = WS_VISIBLE | SS_ICON | SS_NOTIFY,
                        .bounds = MakeRect(m_metrics.labelWidth, 0, Size, Size)});
}

void CFdtControlBase::CreateRow(const wchar_t* inputClass, DWORD inputStyle)
{
    CreateLabel();
    CreateStatusIcon();
    CreateInput({.className = inputClass,
                 .style = WS_VISIBLE | WS_CLIPCHILDREN | WS_TABSTOP | inputStyle,
                 .extendedStyle = WS_EX_CLIENTEDGE,
                 .bounds = m_metrics.GetInputBounds()});
}

void CFdtControlBase::CreateUnit()
{
    // With a label of 200 the input starts at 200 + 16 + 10 = 226, ends at 376 with the default
    // width of 150, and the unit starts at 386.
    const int left = m_metrics.GetInputBounds().right + ControlMetrics::Gap;
    m_unit = AddWindow({.className = WC_STATICW,
                        .style = WS_VISIBLE | WS_CLIPCHILDREN | SS_NOPREFIX,
                        .bounds = MakeRect(left, 0, UnitWidth, UnitHeight)});
}

bool CFdtControlBase::WidenInput(double neededWidth, int step)
{
    // The step must be positive, or the loop below would not end. For a needed width of 230 and a
    // step of 50, 150 becomes 250, and the unit moves by 100.
    if (m_isAttached || m_metrics.inputWidth >= neededWidth) return false;  // a dialog has no room to spare

    const int formerWidth = m_metrics.inputWidth;
    while (m_metrics.inputWidth < neededWidth) m_metrics.inputWidth += step;

    RECT bounds = GetWindowBounds(GetInputWindow());
    bounds.right = bounds.left + m_metrics.inputWidth;
    MoveWindowBy(m_unit, m_metrics.inputWidth - formerWidth, 0);
    SetWindowBounds(GetInputWindow(), bounds);
    return true;
}

void CFdtControlBase::ShowControl(bool show)
{
    for (HWND window : m_windows) SetWindowShown(window, show);
}

void CFdtControlBase::EnableControlWindow(HWND window, bool enable)
{
    // A disabled style that differs from "enable" means that the window already is as asked.
    if (!window || HasWindowStyle(window, WS_DISABLED) != enable) return;

    // The focus is looked up before the window is disabled and then goes to the parent; a disabled
    // window that kept it would leave the keyboard without a target.
    const bool losesFocus = !enable && ContainsFocus(window);
    const HWND parent = GetParent(window);
    EnableWindow(window, enable);
    if (losesFocus) SetFocus(parent);
}

void CFdtControlBase::SetToolTip(HWND window, const _bstr_t& text)
{
    // The lookup adds an empty entry for an unknown window, so removing a tooltip that was never
    // set does nothing.
    if (!window || ToView(m_toolTips[window]) == ToView(text)) return;  // one that is open stays open

    m_toolTips[window] = text;
    if (text.length())
        m_view.SetToolTip(window, text);
    else
        m_view.RemoveToolTip(window);
}

std::vector<HWND> CFdtControlBase::GetWindows() const
{
    std::vector<HWND> windows;
    for (HWND window : m_windows)
    {
        windows.push_back(window);
        // Goes one level deep: the direct children of a window are listed, not theirs.
        for (HWND part = GetWindow(window, GW_CHILD); part; part = GetWindow(part, GW_HWNDNEXT))
            windows.push_back(part);
    }
    return windows;
}

LRESULT CFdtControlBase::Send(UINT id, WPARAM wParam, LPARAM lParam) const
{
    return m_input.Send(id, wParam, lParam);
}

LRESULT CFdtControlBase::CallDefault(const WindowMessage& message) const
{
    return m_input.CallDefault(message);
}

bool CFdtControlBase::HasFocus() const
{
    return ContainsFocus(GetInputWindow());
}

int CFdtControlBase::GetTextWidth(const _bstr_t& text) const
{
    return ::GetTextWidth(m_view.GetHwnd(), text, GetDefaultFont());
}

// The place in the view

RECT CFdtControlBase::GetBoundingRect() const
{
    RECT all = {};
    for (HWND window : m_windows)
    {
        const RECT bounds = GetWindowBounds(window);
        // UnionRect ignores an empty rectangle, so the zero one at the start does not stretch the
        // result to the origin. Without windows the result stays empty.
        UnionRect(&all, &all, &bounds);
    }
    return all;
}

SIZE CFdtControlBase::GetSize() const
{
    return SizeOf(GetBoundingRect());
}

POINT CFdtControlBase::GetPosition() const
{
    const RECT bounds = GetBoundingRect();
    return {bounds.left, bounds.top};
}

void CFdtControlBase::MoveTo(int x, int y)
{
    // All windows move by the same distance, which keeps the gaps between them; the corner of the
    // common rectangle lands on the given point.
    const RECT bounds = GetBoundingRect();
    for (HWND window : m_windows) MoveWindowBy(window, x - bounds.left, y - bounds.top);
}

// Control data

void CFdtControlBase::UpdateFromControlData(IXMLDOMNode* element)
{
    _bstr_t formerEdit;  // of a refused text that ends here
    {
        // Covers giving up the input as well as applying the data, since both may change the
        // windows as a user would. The block ends with this scope, before the event at the end.
        const CBlockEvents block(m_areEventsBlocked);
        if (EndsInput(element))
        {
            // Remembered only for a refused input, because m_openEdit may be overwritten below.
            if (m_refusal) formerEdit = m_openEdit;
            m_refusal.reset();
            GiveUpInput();
        }
        ApplyControlData(element);
    }
    // Asked after the data have been applied, for they may have ended the input. If it stands, its
    // refusal and the name of its edit stay with it.
    if (!KeepsUserInput())
    {
        m_refusal.reset();
        m_openEdit = ReadAttribute(element, L"edit", L"");
    }
    UpdateStatusIcon();
    // The event is needed when the refused text is gone from the screen but the data still name
    // the same edit as open. If they name another or none, there is nothing to tell.
    if (!formerEdit.length() || m_openEdit != formerEdit || AreEventsBlocked()) return;

    CInputLostEventImpl event(GetEventSource(), m_openEdit);
    m_controller.FireEvent(event);
}

// Tells whether the user's input must give way to these data: because its edit was dropped, or
// because the control is hidden or locked. It reads the state from before the data are applied, so
// it has to run ahead of ApplyControlData.
bool CFdtControlBase::EndsInput(IXMLDOMNode* data) const
{
    const _bstr_t dropped = ReadAttribute(data, L"dropped", L"");  // names, all of one length
    if (m_openEdit.length() && ToView(dropped).find(ToView(m_openEdit)) != std::wstring_view::npos)
        return true;
    if (dropped.length() && !m_openEdit.length() && !m_refusal && !IsModified())
        return true;  // it may have been dropped before the DTM has named it
    if (IsAttribute(data, L"visible", L"0")) return true;

    // One that is also not available is only locked until its value has been read.
    return IsAttribute(data, L"enabled", L"0") && !IsAttribute(data, L"available", L"0");
}

// Flags and the semantic error fall back to their defaults when the attribute is missing, whereas
// label, tooltip and unit then stay as they are. The status icon is not touched here;
// UpdateFromControlData refreshes it once at the end.
void CFdtControlBase::ReadCommonAttributes(IXMLDOMNode* data)
{
    ReadAvailableAttribute(data);
    ReadSemanticErrorAttribute(data);
    ReadRefreshingAttribute(data);
    ReadModifiedAttribute(data);
    ReadLabelAttribute(data);
    ReadTooltipAttribute(data, m_label);
    ReadUnitAttribute(data);
    ReadEnabledAttribute(data);
}

void CFdtControlBase::ReadAvailableAttribute(IXMLDOMNode* data)
{
    m_isAvailable = !IsAttribute(data, L"available", L"0");
}

void CFdtControlBase::ReadSemanticErrorAttribute(IXMLDOMNode* data)
{
    m_semanticError = ReadAttribute(data, L"semanticError");
    m_isInvalidInDevice = IsAttribute(data, L"invalidInDevice", L"1");
}

void CFdtControlBase::ReadInconsistentFlagAttribute(IXMLDOMNode* data)
{
    // Shares its field with the semantic error, so it has to run after ReadCommonAttributes, which
    // would overwrite it.
    m_semanticError = ReadAttribute(data, L"inconsistentFlag");
}

void CFdtControlBase::ReadRefreshingAttribute(IXMLDOMNode* data)
{
    m_isRefreshing = IsAttribute(data, L"refreshing", L"1");
}

void CFdtControlBase::ReadModifiedAttribute(IXMLDOMNode* data)
{
    m_isModified = IsAttribute(data, L"modified", L"1");
}

void CFdtControlBase::ReadLabelAttribute(IXMLDOMNode* data)
{
    if (const std::optional<_bstr_t> label = ReadAttribute(data, L"label")) SetLabel(*label);
}

void CFdtControlBase::ReadTooltipAttribute(IXMLDOMNode* data, HWND window)
{
    if (const std::optional<_bstr_t> tooltip = ReadAttribute(data, L"tooltip")) SetToolTip(window, *tooltip);
}

void CFdtControlBase::ReadUnitAttribute(IXMLDOMNode* data)
{
    if (const std::optional<_bstr_t> unit = ReadAttribute(data, L"unit")) SetUnit(*unit);
}

void CFdtControlBase::ReadEnabledAttribute(IXMLDOMNode* data)
{
    m_isEnabled = CConversions::to_bool(ReadAttribute(data, L"enabled", L"1"));
    // Comes after the flag has been set, because IsWritable reads it.
    UpdateEditState();
}

void CFdtControlBase::ReadVisibleAttribute(IXMLDOMNode* data)
{
    ShowControl(CConversions::to_bool(ReadAttribute(data, L"visible", L"1")));
}

void CFdtControlBase::ReadHelpContextIdAttribute(IXMLDOMNode* data)
{
    constexpr wchar_t Unchanged[] = L"-1";
    const _bstr_t id = ReadAttribute(data, L"helpContextID", Unchanged);
    // A missing attribute and an explicit -1 both leave the present id in place.
    if (ToView(id) != Unchanged) SetHelpContextId(CConversions::to_ulong(id, 10));
}

void CFdtControlBase::ReadValidator(IXMLDOMNode* data)
{
    SetValidator(CValidatorFactory::CreateValidator(data, m_controller.GetTextResource()));
}

// The state

bool CFdtControlBase::IsWritable() const
{
    return !m_isReadOnly && m_isEnabled && m_controller.CanModifyParameters();
}

void CFdtControlBase::UpdateEditState()
{
    EnableControlWindow(GetInputWindow(), IsWritable());
}

bool CFdtControlBase::BlocksApply() const
{
    // A rejection counts as soon as the event has it, before Fire has brought the reported state
    // up to date.
    if (m_eventInHand && m_eventInHand->IsRejected()) return true;
    // An invalid value that is modified blocks even when the control is locked. An unmodified one
    // blocks only if the user can write it and the device does not already hold it so.
    return m_reported.state == StateInvalid &&
           (m_reported.isModified || (IsWritable() && !m_isInvalidInDevice));
}

std::optional<_bstr_t> CFdtControlBase::Validate(const _bstr_t& text) const
{
    if (!m_validator || m_validator->Validate(text)) return {};
    return m_validator->GetErrorText();
}

ControlCondition CFdtControlBase::GetCondition() const
{
    std::optional<_bstr_t> error = FindValueError();
    // The control's own finding comes first, then the refusal of the last input, then the error
    // from the control data. A refusal also counts as modified below, since the shown value was
    // not accepted.
    if (!error) error = m_refusal ? m_refusal : m_semanticError;

    return {.isAvailable = m_isAvailable,
            .error = error,
            .isModified = IsModified() || HasRefusal(),
            .isDataSetValue = m_showInstanceDatasetIcon,
            .isRefreshing = m_isRefreshing};
}

void CFdtControlBase::UpdateStatusIcon()
{
    // Attached items may lack an icon and still report their state to the view.
    if (!m_icon && !m_isAttached) return;  // a decoration has no state

    const ControlCondition condition = GetCondition();
    const ControlStatus status = GetControlStatus(condition);

    _bstr_t tooltip;
    // Relies on GetControlStatus returning StateInvalid only for a condition that has an error,
    // which is dereferenced here.
    if (status.state == StateInvalid)
        tooltip = *condition.error;
    else if (status.explanation && m_hasIconTooltip)
        tooltip = m_controller.GetTextResource().GetTextById(*status.explanation);
    SetStatusIcon(m_icon, status.icon);
    SetToolTip(m_icon, tooltip);

    const Report report = {status.state, condition.isModified, status.state != StateNormal && IsWritable()};
    // The new report is stored before the view is called, so that a view which asks back gets the
    // new state. An unchanged report does not reach the view.
    if (std::exchange(m_reported, report) != report) m_view.UpdateViewState();
}

// Events

void CFdtControlBase::Fire(CSetEvent& event, const std::optional<_bstr_t>& refusal)
{
    if (AreEventsBlocked()) return;

    m_refusal = refusal;  // that of an earlier input is over
    // The pointer refers to the caller's event and must not outlive this call. FireEvent may lead
    // to a second Fire, which takes over the pointer. If that one gets an open edit, it leaves
    // null and the outer call stops below; if not, it puts the outer event back, whose answer is
    // then used.
    const CSetEvent* const former = std::exchange(m_eventInHand, &event);
    m_controller.FireEvent(event);
    if (m_eventInHand != &event) return;  // the user has gone on meanwhile
    // What the DTM has not got replaces nothing there, so the answer to the input before still counts.
    m_eventInHand = event.GetOpenEdit() ? nullptr : former;
    if (event.GetOpenEdit()) m_openEdit = *event.GetOpenEdit();
    // An event that is not rejected leaves the refusal that the caller passed in.
    if (event.IsRejected()) m_refusal = event.GetErrorText();
    UpdateStatusIcon();
}

void CFdtControlBase::Fire(CActionEvent& event)
{
    if (!AreEventsBlocked()) m_controller.FireEvent(event);
}

void CFdtControlBase::Refuse(const _bstr_t& reason)
{
    // No event goes out, and m_openEdit keeps naming the edit of the last input that was sent.
    m_refusal = reason;
    UpdateStatusIcon();
}
