/*
 * Declares the tree view window behind INavigationArea, with one entry for each item added through
 * AddEntry. The icon mode decides which state methods take effect: UpdateViewStates and
 * SetViewState work only under StatesOfDtm, RefreshViewState only under StatesOfViews, and outside
 * their mode they return without a word. The controller is held by reference and must outlive the
 * window.
 */
#pragma once

#include "online_ui/common/NavigationArea.h"
#include "platform/window/Window.h"

#include <list>
#include <map>
#include <vector>

class IUIController;

class CNavigationArea : public CWindow, public INavigationArea
{
public:
    explicit CNavigationArea(IUIController& controller) : m_controller(controller) {}
    // Destroyed here, the window can still deliver WM_DESTROY to OnMessage while the list that it
    // clears exists.
    ~CNavigationArea() override { Destroy(); }

    void Create(HWND parent);  // again once the former window is gone

    NavigationEntry& AddEntry(long viewId, const _bstr_t& label, HTREEITEM parent = TVI_ROOT,
                              HTREEITEM insertAfter = TVI_LAST) override;
    void RemoveAll() override;
    bool RemoveItem(HTREEITEM item) override;
    void RemoveChildren(HTREEITEM parent) override;

    const NavigationEntry* GetEntry(HTREEITEM item) const override;
    const NavigationEntry* GetRootEntry() const override;
    const NavigationEntry* GetSelectedEntry() const override;
    const NavigationEntry* FindEntryByTag(const _bstr_t& tag) const override;
    HTREEITEM GetItemOfView(long viewId) const override;

    bool SelectView(long viewId) override;
    void TakeFocus() override;
    void Enable(bool enable) override;
    void ExpandAll() override;
    void CollapseAll() override;
    void SetPopupHandler(std::unique_ptr<CPopupHandler> handler) override;

    void SetIconMode(NavigationIconMode mode) override;
    void UpdateViewStates(const _bstr_t& navigationStates) override;
    void SetViewState(long viewId, ControlState state);  // in the mode StatesOfDtm
    void RefreshViewState(long viewId) override;
    ControlState GetOverallState() const override;
    void SetStateIcon(ControlState state, int iconId) override;
    void ResetStateIcons() override;

private:
    MessageResult OnMessage(const WindowMessage& message) override;
    MessageResult OnReflected(const WindowMessage& message) override;
    bool OnSelecting(HTREEITEM item);  // whether the tree may go on
    void FollowSelection();
    void MarkActiveView();
    void OnRightClick();

    void ForgetEntries();
    HTREEITEM GetRelative(HTREEITEM item, UINT relation) const;  // a TVGN_…
    std::vector<HTREEITEM> GetChildren(HTREEITEM parent) const;
    void ExpandBelow(HTREEITEM parent, UINT action);
    ControlState GatherState(HTREEITEM item);
    ControlState GatherStatesBelow(HTREEITEM parent);
    void ShowState(HTREEITEM item, ControlState state);
    int GetImageOf(ControlState state) const;

    IUIController& m_controller;
    // List nodes do not move, so the reference from AddEntry and the pointers from GetEntry stay
    // good until that very entry is removed.
    std::list<NavigationEntry> m_entries;
    // Only compared for equality with a value saved earlier, so a wrap to zero does no harm.
    unsigned m_removals = 0;  // a new item may get the handle of a removed one
    // While set, OnSelecting accepts a change without asking the controller.
    bool m_isSelectingQuietly = false;
    // Checked before the quiet flag, so a selection made on getting the focus is refused in either
    // case.
    bool m_isGettingFocus = false;
    std::shared_ptr<CPopupHandler> m_popupHandler;  // shared with the open menu

    NavigationIconMode m_iconMode = NavigationIconMode::None;
    // The tree only borrows this list and does not free it.
    CImageList m_images;
    // Indices into m_images; the two are reset together.
    std::map<ControlState, int> m_imageOfState;
};
