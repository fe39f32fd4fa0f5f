// The control's windows, from their creation to their end.

#include "online_ui/host/FdtActiveXImpl.h"
#include "framework/foundation/Guard.h"
#include "online_ui/common/ControlIds.h"
#include "online_ui/common/IconCache.h"
#include "online_ui/common/ToolTipRelay.h"
#include "online_ui/common/UIEditModel.h"
#include "online_ui/host/TabNavigation.h"

#include <algorithm>

// Builds the frame while no DTM is bound. The order counts: the splitter must have its window
// before the navigation can become its child, and the slots need finished handles.
void CFdtActiveXImpl::CreateFrameWindows()
{
    if (IsBound()) return;  // the pages have gone with the former window, and only Init builds them

    LoadCachedIcons();
    InstallToolTipRelayHook();
    // Set ahead of the windows, because OnDestroy goes by this flag and not by m_isCreated when it
    // gives the icons and the hook back.
    m_usesSharedParts = true;
    m_controller.SetWindows(m_windows);

    const HWND control = GetControlWindow();
    m_windows.splitter.Create(control);
    m_windows.navigation.Create(m_windows.splitter.GetHandle());
    m_windows.splitter.SetLeftPane(m_windows.navigation.GetHandle());
    m_windows.status.Create(control);
    m_windows.toolbar.Create(control);
    m_windows.identification.Create(control);
    m_windows.actions.Create(control);

    // The address of m_windows is the anchor. The controller registers the shown view under the
    // same one, so TAB passes through the areas and the view as one ring.
    RegisterTabWindow(&m_windows, TabSlotNavigation, m_windows.navigation.GetHandle());
    RegisterTabWindow(&m_windows, TabSlotActions, m_windows.actions.GetHandle());
    RegisterTabWindow(&m_windows, TabSlotIdentification, m_windows.identification.GetHandle());

    // Until now LayoutAreas has returned at once, so a WM_SIZE during the creation moved nothing.
    m_isCreated = true;
    LayoutAreas();
}

MessageResult CFdtActiveXImpl::OnControlMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_SIZE:
        LayoutAreas();
        return 0;
    case WM_ERASEBKGND:
        return m_isCreated ? MessageResult(1) : std::nullopt;  // the areas cover all of it
    case WM_UPDATEUI_DEFERRED:
        OnDeferredUpdateUI();
        return 0;
    case WM_PRINT_UI:
        if (m_dtm) Guard("CFdtActiveXImpl::OnControlMessage", [&] { m_editModel->PrintRequest(); });
        return 1;
    case WM_DESTROY:
        OnDestroy();
        return {};
    default:
        return {};
    }
}

void CFdtActiveXImpl::LayoutAreas()
{
    if (!m_isCreated) return;

    // In a window that is too low, those that ask first are served first.
    const SIZE size = GetClientSize(GetControlWindow());
    int rest = size.cy;
    const auto grant = [&](const IFrameArea& area)
    {
        const int height = area.IsVisible() ? std::min(area.GetHeight(), rest) : 0;
        rest -= height;
        return height;
    };
    // With 100 pixels and wishes of 20, 30, 60 and 40, the status gets 20, the toolbar 30, the
    // actions the last 50, and the identification and the splitter 0.
    const int status = grant(m_windows.status);
    const int toolbar = grant(m_windows.toolbar);
    const int actions = grant(m_windows.actions);
    const int identification = grant(m_windows.identification);

    // Placement runs from top to bottom, in another order than the granting. Each call takes the
    // present top and moves it on by the height.
    int top = 0;
    const auto next = [&](int height)
    { return MakeRect(0, std::exchange(top, top + height), size.cx, height); };
    m_windows.identification.MoveTo(next(identification));
    m_windows.toolbar.MoveTo(next(toolbar));
    SetWindowBounds(m_windows.splitter.GetHandle(), next(rest));
    m_windows.actions.MoveTo(next(actions));
    m_windows.status.MoveTo(next(status));

    RedrawWindow(GetControlWindow(), nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

void CFdtActiveXImpl::UpdateSplitterPosition()
{
    // A ratio of 0 means that none is set, and the width in pixels counts. A ratio of 0.25 in 800
    // pixels gives 200. A negative width leaves the splitter where it is.
    const double ratio = m_controller.GetNavigationAreaWidthRatio();
    const int pixels = ratio ? static_cast<int>(ratio * GetClientSize(GetControlWindow()).cx)
                             : m_controller.GetNavigationAreaWidth();
    m_windows.splitter.SetShare(ratio ? ratio : 0.5);  // all that a control without a size can keep
    if (pixels >= 0) m_windows.splitter.SetPosition(pixels);
}

void CFdtActiveXImpl::OnDestroy()
{
    // A container that closes the control when its window ends brings this message a second time.
    if (!std::exchange(m_usesSharedParts, false)) return;

    m_isCreated = false;
    m_deferred.clear();
    for (TabSlot slot : {TabSlotNavigation, TabSlotActions, TabSlotIdentification})
        UnregisterTabWindow(&m_windows, slot);
    // WM_DESTROY reaches a parent before its children are destroyed, so the views are closed while
    // the areas still have windows. This also clears the slot of the shown view, which the loop
    // above leaves out.
    m_controller.ReleaseAll();
    ReleaseCachedIcons();
    RemoveToolTipRelayHook();
}
