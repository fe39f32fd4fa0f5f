/*
 * Joins several pages into one view behind a tab control that fills the dialog. Tab clicks,
 * activation and deactivation all run through OnTabChanged, which switches the pages and tells the
 * controller. Updates of controls go to the current page, while edit state, validity and closing
 * concern each page, hidden ones too.
 */
#include "online_ui/views/TabbedApplicationViewBase.h"

#include "framework/foundation/XMLDocumentWriter.h"
#include "online_ui/common/UIEvents.h"

#include <algorithm>

void CTabbedApplicationViewBase::OnInitDialog()
{
    // The tabs need the dialog's window as parent, so they cannot exist earlier, and AddPage has
    // to wait for them.
    m_tabs.Create(GetHandle());
    FitTabs();
}

MessageResult CTabbedApplicationViewBase::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_SIZE:
        FitTabs();
        return 0;
    case WM_ERASEBKGND:
        return TRUE;  // the tabs cover it
    case WM_HELP:
        if (m_controller)
            m_controller->ShowHelp(m_viewId, reinterpret_cast<const HELPINFO*>(message.lParam)->dwContextId);
        return TRUE;
    default:
        return {};
    }
}

void CTabbedApplicationViewBase::FitTabs()
{
    const SIZE size = GetClientSize(GetHandle());
    SetWindowBounds(m_tabs.GetHandle(), MakeRect(0, 0, size.cx, size.cy));
}

void CTabbedApplicationViewBase::AddPage(const _bstr_t& label, std::unique_ptr<IApplicationView> page)
{
    m_tabs.AddPage(label, std::move(page));
}

void CTabbedApplicationViewBase::Close()
{
    // Pages close while their windows still exist; Destroy takes the child windows along.
    for (const auto& page : m_tabs.GetPages()) page->Close();
    Destroy();
}

void CTabbedApplicationViewBase::Activate()
{
    m_isActivated = true;
    // No previous page: the current one is activated and announced without any being deactivated.
    OnTabChanged(m_tabs.GetCurrentPage(), nullptr);
}

void CTabbedApplicationViewBase::Deactivate()
{
    m_isActivated = false;
    OnTabChanged(nullptr, m_tabs.GetCurrentPage());
}

// The old page is deactivated before the new one is activated. A null page, as Deactivate passes,
// ends it there with no event.
void CTabbedApplicationViewBase::OnTabChanged(IApplicationView* page, IApplicationView* previous)
{
    if (previous) previous->Deactivate();
    if (!page) return;

    page->Activate();
    // Carries the id of the page, not that of this tabbed view.
    CViewActivatedEventImpl event(page->GetViewId());
    if (m_controller) m_controller->FireEvent(event);
}

void CTabbedApplicationViewBase::UpdateUI(UINotificationId id, const _bstr_t& text)
{
    if (IApplicationView* page = m_tabs.GetCurrentPage()) page->UpdateUI(id, text);
}

_bstr_t CTabbedApplicationViewBase::GetListOfControls() const
{
    if (const IApplicationView* page = m_tabs.GetCurrentPage()) return page->GetListOfControls();

    // Without pages the answer is still a well-formed list, empty and with this view's id.
    CXMLDocumentWriter list;
    list.AddElement(L"ListOfControls");
    list.SetAttribute(L"id", m_viewId);
    return list.GetXml();
}

void CTabbedApplicationViewBase::UpdateControls(const _bstr_t& viewData)
{
    if (IApplicationView* page = m_tabs.GetCurrentPage()) page->UpdateControls(viewData);
}

void CTabbedApplicationViewBase::UpdateEditState()
{
    for (const auto& page : m_tabs.GetPages()) page->UpdateEditState();
}

ViewStateInfo CTabbedApplicationViewBase::GetViewStateInfo() const
{
    ViewStateInfo largest;
    for (const auto& page : m_tabs.GetPages())
    {
        // Only a greater state replaces the one found, so the first page wins a tie: with states
        // 1, 3, 3 the second page's details are given.
        if (page->GetViewState() > largest.state) largest = page->GetViewStateInfo();
    }
    // Callers know only this view, so the page's own id is replaced.
    largest.viewId = m_viewId;
    return largest;
}

bool CTabbedApplicationViewBase::HasInvalidWritableControl() const
{
    return std::ranges::any_of(m_tabs.GetPages(), &IApplicationView::HasInvalidWritableControl);
}

bool CTabbedApplicationViewBase::HasModifiedValidControl() const
{
    return std::ranges::any_of(m_tabs.GetPages(), &IApplicationView::HasModifiedValidControl);
}
