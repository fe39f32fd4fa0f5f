#include "online_ui/views/ApplicationViewBase.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "online_ui/common/AutoFlag.h"
#include "online_ui/common/XmlFunctions.h"

#include <algorithm>
#include <ranges>
#include <string>

namespace
{
// While it lives a shown page paints nothing, and afterwards all at once: quicker where most of it changes.
class CPaintPause
{
public:
    explicit CPaintPause(HWND page) : m_page(HasWindowStyle(page, WS_VISIBLE) ? page : nullptr)
    {
        if (m_page) SendMessageW(m_page, WM_SETREDRAW, FALSE, 0);
    }
    CPaintPause(const CPaintPause&) = delete;
    CPaintPause& operator=(const CPaintPause&) = delete;
    ~CPaintPause()
    {
        if (!IsWindow(m_page)) return;

        SendMessageW(m_page, WM_SETREDRAW, TRUE, 0);
        RedrawWindow(m_page, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
    }

private:
    const HWND m_page;
};

// The state first: a page asks all its controls at each new value, and the other answer may come from a
// window.
bool IsModified(const IFdtControl& control)
{
    return control.GetState() >= StateModified && control.IsModified();
}

using ControlDataByTag = std::map<std::wstring, IXMLDOMNodePtr, std::less<>>;

// Of several with one tag, the first.
ControlDataByTag ReadControlData(IXMLDOMNode* viewData)
{
    ControlDataByTag elements;
    for (const IXMLDOMNodePtr& element : SelectNodes(viewData, L"//ControlData"))
    {
        if (const auto tag = ReadAttribute(element, L"tag")) elements.emplace(ToView(*tag), element);
    }
    return elements;
}
}  // namespace

CApplicationViewBase::~CApplicationViewBase()
{
    CApplicationViewBase::Close();
}

void CApplicationViewBase::Close()
{
    if (!GetHandle()) return;

    const CAutoFlag updating(m_isUpdating);
    const CPaintPause pause(GetHandle());
    m_toolTip.Destroy();

    // The last one first: the dialog hands a lost focus to its first control, so it moves only once.
    for (const auto& control : m_controls | std::views::values | std::views::reverse) control->Destroy();
    Destroy();
}

void CApplicationViewBase::OnInitDialog()
{
    m_toolTip.Create(GetHandle());
    m_toolTip.SetAwake(m_isActivated);
}

MessageResult CApplicationViewBase::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_SCROLL_CHILD_INTO_VIEW:
        ScrollIntoView(reinterpret_cast<HWND>(message.wParam));
        return 0;
    case WM_HELP:
        GetController().ShowHelp(m_viewId, reinterpret_cast<const HELPINFO*>(message.lParam)->dwContextId);
        return TRUE;
    default:
        return CScrollingPage::OnMessage(message);
    }
}

IUIController& CApplicationViewBase::GetController() const
{
    if (!m_controller) _com_issue_error(E_POINTER);
    return *m_controller;
}

void CApplicationViewBase::AddControl(std::unique_ptr<IFdtControl> control)
{
    if (!control || m_controls.contains(control->GetControlId())) return;

    IFdtControl& added = *control;
    m_controls[added.GetControlId()] = std::move(control);
    added.SetGroupId(m_viewId);
    if (m_layoutManager) m_layoutManager->AddItem(added);
}

IFdtControl* CApplicationViewBase::GetControl(long controlId) const
{
    const auto found = m_controls.find(controlId);
    return found == m_controls.end() ? nullptr : found->second.get();
}

void CApplicationViewBase::Activate()
{
    if (m_isActivated) return;

    for (const auto& control : m_controls | std::views::values)
    {
        control->AttachHost(*this);
        control->ShowHosted();
    }
    for (const auto& control : m_controls | std::views::values) control->OnViewActivated();
    m_isActivated = true;
    m_toolTip.SetAwake(true);
}

void CApplicationViewBase::Deactivate()
{
    if (!m_isActivated) return;

    m_toolTip.SetAwake(false);
    for (const auto& control : m_controls | std::views::values) control->OnViewDeactivated();
    m_isActivated = false;
}

void CApplicationViewBase::DetachHostedControls()
{
    for (const auto& control : m_controls | std::views::values)
    {
        if (control->IsHostedDialog()) control->DetachHost(GetController().GetApplicationAreaWindow());
    }
}

_bstr_t CApplicationViewBase::GetListOfControls() const
{
    CXMLDocumentWriter list;
    list.AddElement(L"ListOfControls");
    list.SetAttribute(L"id", m_viewId);
    for (const auto& control : m_controls | std::views::values)
    {
        const _bstr_t tag = control->GetTag();
        if (!tag.length()) continue;

        list.AddElement(L"Control");
        list.SetAttribute(L"tag", tag);
        list.SetAttribute(L"showInstanceDatasetIcon",
                          CConversions::bool_to_bstr(control->GetShowInstanceDatasetIcon()));
        if (IsModified(*control))
        {
            list.SetAttribute(L"modified", L"1");
            if (const _bstr_t edit = control->GetOpenEdit(); edit.length()) list.SetAttribute(L"edit", edit);
        }
        list.EndElement();
    }
    return list.GetXml();
}

void CApplicationViewBase::UpdateControls(const _bstr_t& viewData)
{
    const IXMLDOMDocument2Ptr document = CreateXmlDocument(viewData);
    if (!document) return;

    ApplyViewData(document);
    UpdateViewState();
}

void CApplicationViewBase::ApplyViewData(IXMLDOMNode* viewData)
{
    const ControlDataByTag elements = ReadControlData(viewData);
    if (elements.empty()) return;

    std::optional<CPaintPause> pause;
    if (!std::exchange(m_isFilled, true)) pause.emplace(GetHandle());

    const bool wasUpdating = std::exchange(m_isUpdating, true);
    for (const auto& control : m_controls | std::views::values)
    {
        const auto found = elements.find(ToView(control->GetTag()));
        if (found == elements.end()) continue;

        Guard("CApplicationViewBase::ApplyViewData", [&] { control->UpdateFromControlData(found->second); });
        if (!GetHandle()) return;  // a locked field gives up the focus, and its event may close the page
    }
    m_isUpdating = wasUpdating;
    if (m_isLayoutDue) RecalcLayout();
}

void CApplicationViewBase::UpdateEditState()
{
    for (const auto& control : m_controls | std::views::values) control->UpdateEditState();
}

void CApplicationViewBase::UpdateViewState()
{
    if (m_controller && !m_isUpdating && SumUpStates()) m_controller->ForwardToEditModel(m_viewId);
}

bool CApplicationViewBase::SumUpStates()
{
    ViewStateInfo largest = {StateNormal, m_viewId, {}};
    std::map<long, ControlReport> reports;
    for (const auto& [id, control] : m_controls)
    {
        const ControlReport report = {control->GetState(), IsModified(*control), control->BlocksApply()};
        if (report != ControlReport{}) reports.emplace(id, report);
        if (report.state > largest.state && control->IsWritable())
            largest = {report.state, m_viewId, control->GetTag()};
    }

    const bool hasChanged = largest.state != m_state.state || reports != m_reports;
    if (largest.state != m_state.state) m_state = largest;
    m_reports = std::move(reports);
    return hasChanged;
}

bool CApplicationViewBase::HasInvalidWritableControl() const
{
    return std::ranges::any_of(m_controls | std::views::values, &IFdtControl::BlocksApply);
}

bool CApplicationViewBase::HasModifiedValidControl() const
{
    const auto isModifiedAndValid = [](const auto& control)
    { return IsModified(*control) && control->GetState() != StateInvalid && !control->BlocksApply(); };
    return std::ranges::any_of(m_controls | std::views::values, isModifiedAndValid);
}

bool CApplicationViewBase::GetScrollOffset(POINT& offset) const
{
    offset = GetOffset();
    return true;
}

std::vector<HWND> CApplicationViewBase::GetWindowsOf(const _bstr_t& tag) const
{
    std::vector<HWND> windows;
    for (const auto& control : m_controls | std::views::values)
        if (ToView(control->GetTag()) == ToView(tag))
            std::ranges::copy(control->GetWindows(), std::back_inserter(windows));
    return windows;
}

std::optional<FieldFocus> CApplicationViewBase::GetFieldFocus() const
{
    const HWND focused = GetFocus();
    const auto hasFocus = [&](const auto& control)
    { return std::ranges::count(control->GetWindows(), focused) > 0; };
    const auto controls = m_controls | std::views::values;
    const auto control = std::ranges::find_if(controls, hasFocus);
    if (control == controls.end()) return {};

    const std::vector<HWND> windows = GetWindowsOf((*control)->GetTag());
    FieldFocus focus = {.viewId = m_viewId,
                        .tag = (*control)->GetTag(),
                        .window = static_cast<size_t>(std::ranges::find(windows, focused) - windows.begin()),
                        .windowCount = windows.size(),
                        .isInUse = (*control)->IsInUse()};
    SendMessageW(focused, EM_GETSEL, reinterpret_cast<WPARAM>(&focus.selectionStart),
                 reinterpret_cast<LPARAM>(&focus.selectionEnd));
    if (focus.selectionEnd - focus.selectionStart == GetTextOfWindow(focused).length())
        focus.selectionEnd = static_cast<DWORD>(-1);
    return focus;
}

// A hidden tab of the frame takes no focus from the user's other work.
bool CApplicationViewBase::SetFieldFocus(const FieldFocus& focus)
{
    const std::vector<HWND> windows = GetWindowsOf(focus.tag);
    if (focus.viewId != m_viewId || windows.size() != focus.windowCount) return false;

    const HWND window = windows[focus.window];
    if (!IsWindowVisible(window) || !IsWindowEnabled(window)) return false;
    SetFocus(window);
    SendMessageW(window, EM_SETSEL, focus.selectionStart, focus.selectionEnd);
    return true;
}

void CApplicationViewBase::SetLayoutManager(std::unique_ptr<ILayoutManager> manager)
{
    m_layoutManager = std::move(manager);
}

void CApplicationViewBase::RecalcLayout()
{
    m_isLayoutDue = m_isUpdating;
    if (m_layoutManager && !m_isUpdating) m_layoutManager->Arrange(GetOffset());
}
