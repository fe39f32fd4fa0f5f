/*
 * Keeps a tree view in step with a list of entries that map tree items to view ids, and leaves it
 * to the controller whether the selection may move. A change of selection arrives as a
 * notification in OnReflected and goes through OnSelecting, which shows the view and tells the
 * tree whether to go on. The controller may rebuild the tree during that call, so m_removals is
 * compared before and after to detect stale item handles. View states become item images, either
 * set one by one or gathered upwards from the children. Create must come first, since it makes
 * both the window and the image list.
 */
#include "online_ui/areas/NavigationArea.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "online_ui/areas/Handlers.h"
#include "online_ui/common/AutoFlag.h"
#include "online_ui/common/IconCache.h"
#include "online_ui/common/UIEvents.h"

#include <windowsx.h>

#include <algorithm>

namespace
{
constexpr int IconSize = 16;

// The first one is also the image of a state that has none.
constexpr std::pair<ControlState, IconId> DefaultIcons[] = {
    {StateNormal,       IconEmpty       },
    {StateNotAvailable, IconNotAvailable},
    {StateRefreshing,   IconRefresh     },
    {StateModified,     IconModified    },
    {StateInvalid,      IconInvalid     },
    {StateDataSetValue, IconDataSet     },
};

// Gives the first match, or null if there is none. The constness of the container carries over, so
// const methods get a read-only entry while GatherState gets one it can change.
template <class Entries, class Value, class Projection>
auto* FindEntry(Entries& entries, const Value& value, Projection projection)
{
    const auto found = std::ranges::find(entries, value, projection);
    return found == entries.end() ? nullptr : &*found;
}

unsigned ReadNumber(IXMLDOMNode* element, const wchar_t* attribute)
{
    return CConversions::to_uint(CXMLUtilities::GetAttributeValue(element, L".", attribute, true), 10);
}
}  // namespace

void CNavigationArea::Create(HWND parent)
{
    CWindow::Create(parent, {.className = WC_TREEVIEWW,
                             .style = WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | WS_TABSTOP |
                                      TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS});
    // Handles of a former window mean nothing in the new tree, so no entry may survive into it.
    ForgetEntries();
    // A new tree has no image list attached. Without this reset, SetIconMode would take the
    // earlier mode for the current one and return before attaching it.
    m_iconMode = NavigationIconMode::None;
    // Starts with room for the six default icons and grows by one image at a time.
    m_images.reset(ImageList_Create(IconSize, IconSize, ILC_COLOR32 | ILC_MASK, std::size(DefaultIcons), 1));
    ResetStateIcons();
}

NavigationEntry& CNavigationArea::AddEntry(long viewId, const _bstr_t& label, HTREEITEM parent,
                                           HTREEITEM insertAfter)
{
    // The tree's structure wants a pointer to writable text, hence a copy that lives until the
    // insertion is done.
    std::wstring text(ToView(label));
    TVINSERTSTRUCTW insertion = {};
    insertion.hParent = parent;
    insertion.hInsertAfter = insertAfter;
    insertion.item.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE;
    insertion.item.pszText = text.data();
    insertion.item.iImage = insertion.item.iSelectedImage = GetImageOf(StateNormal);

    const HTREEITEM item = TreeView_InsertItem(GetHandle(), &insertion);
    // Nothing has been stored yet, so a failed insertion throws without leaving an entry that has
    // no item.
    if (!item) _com_issue_error(E_FAIL);
    return m_entries.emplace_back(NavigationEntry{.viewId = viewId, .item = item});
}

void CNavigationArea::RemoveAll()
{
    const CAutoFlag quiet(m_isSelectingQuietly);  // the selection hops from one dying item to the next
    // The entries go first, so that a lookup made while the tree deletes its items finds none of
    // them.
    ForgetEntries();
    Send(TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(TVI_ROOT));
}

// Refuses an unknown item and one that still has children. The tree would delete the whole branch
// along with its parent, and the entries of the children would stay behind with dead handles.
bool CNavigationArea::RemoveItem(HTREEITEM item)
{
    if (!GetEntry(item) || !GetChildren(item).empty()) return false;

    ++m_removals;
    std::erase_if(m_entries, [&](const NavigationEntry& entry) { return entry.item == item; });
    Send(TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(item));
    return true;
}

// Works from the bottom up: a child's own children are gone by the time RemoveItem sees it, as
// RemoveItem demands. The parent itself stays.
void CNavigationArea::RemoveChildren(HTREEITEM parent)
{
    for (const HTREEITEM child : GetChildren(parent))
    {
        RemoveChildren(child);
        RemoveItem(child);
    }
}

// Counts as a removal even if the list is already empty, so that a running OnSelecting or
// ExpandBelow notices that its handles may be stale.
void CNavigationArea::ForgetEntries()
{
    ++m_removals;
    m_entries.clear();
}

const NavigationEntry* CNavigationArea::GetEntry(HTREEITEM item) const
{
    return FindEntry(m_entries, item, &NavigationEntry::item);
}

// This is the first top-level item; further items beside it are not considered.
const NavigationEntry* CNavigationArea::GetRootEntry() const
{
    return GetEntry(GetRelative(nullptr, TVGN_ROOT));
}

const NavigationEntry* CNavigationArea::GetSelectedEntry() const
{
    return GetEntry(GetRelative(nullptr, TVGN_CARET));
}

// Searches in the order in which the entries were added, which need not be the order in the tree.
// The first of several equal tags wins.
const NavigationEntry* CNavigationArea::FindEntryByTag(const _bstr_t& tag) const
{
    return FindEntry(m_entries, ToView(tag), [](const NavigationEntry& entry) { return ToView(entry.tag); });
}

// If several items share a view, the one added first stands for it, and so SelectView and
// RefreshViewState work with that one.
HTREEITEM CNavigationArea::GetItemOfView(long viewId) const
{
    const NavigationEntry* const entry = FindEntry(m_entries, viewId, &NavigationEntry::viewId);
    return entry ? entry->item : nullptr;
}

HTREEITEM CNavigationArea::GetRelative(HTREEITEM item, UINT relation) const
{
    return reinterpret_cast<HTREEITEM>(Send(TVM_GETNEXTITEM, relation, reinterpret_cast<LPARAM>(item)));
}

// Returns a snapshot, so callers can delete or collapse items while they walk through it. TVI_ROOT
// is no real item, which is why its first child has to be asked for with TVGN_ROOT instead of
// TVGN_CHILD.
std::vector<HTREEITEM> CNavigationArea::GetChildren(HTREEITEM parent) const
{
    std::vector<HTREEITEM> children;
    HTREEITEM child = parent == TVI_ROOT ? GetRelative(nullptr, TVGN_ROOT) : GetRelative(parent, TVGN_CHILD);
    for (; child; child = GetRelative(child, TVGN_NEXT)) children.push_back(child);
    return children;
}

// The result only tells that the view has an item. The selection itself still passes through
// OnSelecting, which can refuse it.
bool CNavigationArea::SelectView(long viewId)
{
    const HTREEITEM item = GetItemOfView(viewId);
    if (item) Send(TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(item));
    return item;
}

void CNavigationArea::TakeFocus()
{
    if (IsWindowVisible(GetHandle())) SetFocus(GetHandle());
}

void CNavigationArea::Enable(bool enable)
{
    EnableWindow(GetHandle(), enable);
}

void CNavigationArea::ExpandAll()
{
    const HTREEITEM selected = GetRelative(nullptr, TVGN_CARET);
    ExpandBelow(TVI_ROOT, TVE_EXPAND);
    // The opened branches may have pushed the selected item out of sight.
    if (selected) Send(TVM_ENSUREVISIBLE, 0, reinterpret_cast<LPARAM>(selected));
}

void CNavigationArea::CollapseAll()
{
    ExpandBelow(TVI_ROOT, TVE_COLLAPSE);
    // Closing a branch can move the selection to the parent that was closed, whose view must then
    // be shown.
    FollowSelection();
}

// Acts on a child before its descendants. A collapse can move the selection and so reach the
// controller, which may remove items; the handles in the snapshot are then unusable, and the
// changed counter ends the walk on every level of the recursion.
void CNavigationArea::ExpandBelow(HTREEITEM parent, UINT action)
{
    const unsigned removals = m_removals;
    for (const HTREEITEM child : GetChildren(parent))
    {
        Send(TVM_EXPAND, action, reinterpret_cast<LPARAM>(child));  // a collapse may move the selection
        if (m_removals == removals) ExpandBelow(child, action);
        if (m_removals != removals) return;
    }
}

void CNavigationArea::SetPopupHandler(std::unique_ptr<CPopupHandler> handler)
{
    m_popupHandler = std::move(handler);
}

MessageResult CNavigationArea::OnMessage(const WindowMessage& message)
{
    switch (message.id)
    {
    case WM_HELP:
        return OnHelpRequest(m_controller, message);
    case WM_COMMAND:
        // These two are what the dialog manager makes of Return and Escape.
        if (message.wParam == IDOK || message.wParam == IDCANCEL) return 0;
        // The local copy shares ownership, so the handler outlives its own command even if that
        // command sets another one.
        if (const auto handler = m_popupHandler) handler->OnCommand(LOWORD(message.wParam));
        return 0;
    case WM_SETFOCUS:
    {
        const CAutoFlag focusing(m_isGettingFocus);
        return CallDefault(message);
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    {
        // The tree has to finish with the click first, because FollowSelection compares the
        // selection it leaves behind with the active view.
        const LRESULT result = CallDefault(message);
        FollowSelection();
        return result;
    }
    case WM_DESTROY:
        ForgetEntries();
        return {};
    default:
        return {};
    }
}

MessageResult CNavigationArea::OnReflected(const WindowMessage& message)
{
    if (message.id != WM_NOTIFY) return {};

    switch (reinterpret_cast<const NMHDR*>(message.lParam)->code)
    {
    case TVN_SELCHANGINGW:
        // The tree stops the change on a result of TRUE, so the permission is inverted.
        return !OnSelecting(reinterpret_cast<const NMTREEVIEWW*>(message.lParam)->itemNew.hItem);
    case NM_RCLICK:
        OnRightClick();
        // A nonzero result keeps the tree from its own handling of the right click.
        return TRUE;
    default:
        return {};
    }
}

// Decides whether the tree may move to the item, and shows the item's view on the way. With view 3
// active and an item of view 7, the event carries 3 and 7; unless it is refused, ShowView(7)
// follows, and the answer is true only if 7 is then the active view. An item without an entry
// counts as NoViewId: it still passes the check, but nothing is shown for it.
bool CNavigationArea::OnSelecting(HTREEITEM item)
{
    if (m_isGettingFocus) return false;  // without a selection the tree would choose its first item
    if (m_isSelectingQuietly) return true;

    const NavigationEntry* const entry = GetEntry(item);
    const long viewId = entry ? entry->viewId : NoViewId;
    const unsigned removals = m_removals;
    const auto changeView = [&]
    {
        if (m_controller.IsViewChangeCheckEnabled())
        {
            CViewChangingEventImpl event(m_controller.GetActiveViewId(), viewId);
            const bool isRefused = m_controller.FireEvent(event) && !event.IsChangeAllowed();
            // The event may have led to the destruction of the window, in which case no further
            // view is shown.
            if (isRefused || !GetHandle()) return false;
        }
        if (viewId == NoViewId) return true;

        m_controller.ShowView(viewId);  // says nothing when the view cannot be built
        return m_controller.GetActiveViewId() == viewId;
    };
    const bool isChanged = GuardResult("CNavigationArea::OnSelecting", false, changeView);
    if (m_removals == removals) return isChanged;

    MarkActiveView();  // the tree has been rebuilt meanwhile, and must not go on with its former item
    return false;
}

// A branch that closes takes the selection from the items in it, and the tree need not tell of that.
void CNavigationArea::FollowSelection()
{
    const NavigationEntry* const entry = GetSelectedEntry();
    // After an ordinary click OnSelecting has already switched the view, so the ids agree and
    // nothing is left to do.
    if (!entry || entry->viewId == NoViewId || entry->viewId == m_controller.GetActiveViewId()) return;
    if (!IsWindowEnabled(GetHandle())) return;  // a procedure shows its own pages

    // The selection has already moved here, so a refusal cannot hold it back and has to be undone
    // instead.
    if (!OnSelecting(entry->item)) MarkActiveView();
}

// The quiet flag makes OnSelecting agree at once; otherwise putting the mark back would itself
// fire the event and call ShowView again.
void CNavigationArea::MarkActiveView()
{
    const CAutoFlag quiet(m_isSelectingQuietly);
    SelectView(m_controller.GetActiveViewId());
}

void CNavigationArea::OnRightClick()
{
    const DWORD position = GetMessagePos();
    const POINT onScreen = {GET_X_LPARAM(position), GET_Y_LPARAM(position)};
    TVHITTESTINFO hit = {};
    hit.pt = onScreen;
    ScreenToClient(GetHandle(), &hit.pt);

    // Selecting first makes the menu apply to the clicked item, provided that OnSelecting lets the
    // change pass. A click beside the items leaves the selection alone.
    if (TreeView_HitTest(GetHandle(), &hit)) TreeView_SelectItem(GetHandle(), hit.hItem);
    if (!IsWindowEnabled(GetHandle())) return;  // the new page may have begun a procedure
    if (onScreen.x < 0 || onScreen.y < 0) return;

    if (const auto handler = m_popupHandler) handler->TrackPopup(GetHandle(), onScreen);
}

void CNavigationArea::SetIconMode(NavigationIconMode mode)
{
    if (mode == m_iconMode) return;

    m_iconMode = mode;
    // Null only detaches the list from the tree; the images stay in m_images for a later mode.
    const HIMAGELIST images = mode == NavigationIconMode::None ? nullptr : m_images.get();
    Send(TVM_SETIMAGELIST, TVSIL_NORMAL, reinterpret_cast<LPARAM>(images));
    // The states of the views can be asked for at once. In the other modes the items begin with
    // the normal image, and under StatesOfDtm they keep it until states are reported.
    if (mode == NavigationIconMode::StatesOfViews)
        GatherStatesBelow(TVI_ROOT);
    else
        for (const NavigationEntry& entry : m_entries) ShowState(entry.item, StateNormal);
}

void CNavigationArea::UpdateViewStates(const _bstr_t& navigationStates)
{
    if (m_iconMode != NavigationIconMode::StatesOfDtm) return;

    // Views that the document does not mention keep the state they have.
    for (const IXMLDOMNodePtr& view : SelectNodes(LoadXml(navigationStates), L"//ApplicationView"))
        SetViewState(ReadNumber(view, L"viewID"), static_cast<ControlState>(ReadNumber(view, L"state")));
}

// Changes every item that stands for the view, not just the first. Nothing is passed on to parents
// in this mode, so the aggregated state equals the own one.
void CNavigationArea::SetViewState(long viewId, ControlState state)
{
    if (m_iconMode != NavigationIconMode::StatesOfDtm) return;

    for (NavigationEntry& entry : m_entries)
    {
        if (entry.viewId != viewId) continue;
        entry.ownState = entry.aggregatedState = state;
        ShowState(entry.item, state);
    }
}

// A changed state can affect all ancestors, so the climb ends at the topmost one and its whole
// branch is gathered again. For an item C below B below A that means starting at A. A view without
// an item refreshes the entire tree.
void CNavigationArea::RefreshViewState(long viewId)
{
    if (m_iconMode != NavigationIconMode::StatesOfViews) return;

    HTREEITEM topmost = nullptr;
    for (HTREEITEM item = GetItemOfView(viewId); item; item = GetRelative(item, TVGN_PARENT)) topmost = item;
    if (topmost)
        GatherState(topmost);
    else
        GatherStatesBelow(TVI_ROOT);
}

// Visits the children before it settles the item, whose state becomes the largest of its own and
// theirs. The numeric order of ControlState thus serves as the ranking: a normal parent of a child
// with a larger state shows the child's. If the controller has no view for the id, the last known
// own state stays.
ControlState CNavigationArea::GatherState(HTREEITEM item)
{
    NavigationEntry* const entry = FindEntry(m_entries, item, &NavigationEntry::item);
    if (!entry) return StateNormal;

    if (const IApplicationView* const view = m_controller.GetView(entry->viewId))
        entry->ownState = view->GetViewState();
    entry->aggregatedState = std::max(entry->ownState, GatherStatesBelow(item));
    ShowState(item, entry->aggregatedState);
    return entry->aggregatedState;
}

ControlState CNavigationArea::GatherStatesBelow(HTREEITEM parent)
{
    ControlState largest = StateNormal;
    // No early exit at a large state, because each call also refreshes the icon of its item.
    for (const HTREEITEM child : GetChildren(parent)) largest = std::max(largest, GatherState(child));
    return largest;
}

// Reads what is stored and gathers nothing anew. Top-level items suffice under StatesOfViews,
// where each one already covers its branch.
ControlState CNavigationArea::GetOverallState() const
{
    ControlState largest = StateNormal;
    for (const HTREEITEM item : GetChildren(TVI_ROOT))
        if (const NavigationEntry* const entry = GetEntry(item))
            largest = std::max(largest, entry->aggregatedState);
    return largest;
}

void CNavigationArea::ShowState(HTREEITEM item, ControlState state)
{
    TVITEMW change = {};
    change.mask = TVIF_IMAGE | TVIF_SELECTEDIMAGE;
    change.hItem = item;
    // The tree draws a selected item with the second image, so both must agree or the state would
    // vanish on selection.
    change.iImage = change.iSelectedImage = GetImageOf(state);
    TreeView_SetItem(GetHandle(), &change);
}

int CNavigationArea::GetImageOf(ControlState state) const
{
    const auto found = m_imageOfState.find(state);
    return found == m_imageOfState.end() ? 0 : found->second;
}

void CNavigationArea::SetStateIcon(ControlState state, int iconId)
{
    const HICON icon = GetCachedIcon(iconId);
    if (!icon) return;

    constexpr int Append = -1;
    // A state that already has an image keeps its index, so the items that refer to it need no
    // update. A new state is appended: with six images in the list it gets index 6.
    const int image = ImageList_ReplaceIcon(
        m_images.get(), m_imageOfState.contains(state) ? GetImageOf(state) : Append, icon);
    if (image < 0) return;

    m_imageOfState[state] = image;
    // The items hold only the index and do not notice a replaced image, so the tree has to be
    // painted again.
    if (GetHandle()) InvalidateRect(GetHandle(), nullptr, TRUE);
}

// Emptying the list makes the indices start from 0 again, so the map has to be cleared with it.
// The order of DefaultIcons then decides the new indices.
void CNavigationArea::ResetStateIcons()
{
    ImageList_RemoveAll(m_images.get());
    m_imageOfState.clear();
    for (const auto& [state, icon] : DefaultIcons) SetStateIcon(state, icon);
}
