#pragma once

#include "online_ui/common/ApplicationView.h"
#include "online_ui/common/PopupHandler.h"

// What an item of the tree stands for. It lives as long as the item.
struct NavigationEntry
{
    long viewId = 0;
    HTREEITEM item = nullptr;
    ControlState aggregatedState = StateNormal;  // the largest of its own and of all below it
    ControlState ownState = StateNormal;
    _bstr_t semanticError = {};
    _bstr_t tag = {};
};

enum class NavigationIconMode
{
    None,
    StatesOfDtm,    // what UpdateViewStates brings
    StatesOfViews,  // what the pages report, gathered up the tree
};

// The tree of pages. Where several entries match, the one that was added first is meant.
class INavigationArea
{
public:
    virtual ~INavigationArea() = default;

    virtual NavigationEntry& AddEntry(long viewId, const _bstr_t& label, HTREEITEM parent = TVI_ROOT,
                                      HTREEITEM insertAfter = TVI_LAST) = 0;
    virtual void RemoveAll() = 0;
    virtual bool RemoveItem(HTREEITEM item) = 0;  // not one with children
    virtual void RemoveChildren(HTREEITEM parent) = 0;

    // Null when there is none.
    virtual const NavigationEntry* GetEntry(HTREEITEM item) const = 0;
    virtual const NavigationEntry* GetRootEntry() const = 0;  // the topmost
    virtual const NavigationEntry* GetSelectedEntry() const = 0;
    virtual const NavigationEntry* FindEntryByTag(const _bstr_t& tag) const = 0;
    virtual HTREEITEM GetItemOfView(long viewId) const = 0;

    // As a click does: the edit model may refuse, else the view is shown. False when it has no entry.
    virtual bool SelectView(long viewId) = 0;
    virtual void TakeFocus() = 0;
    virtual void Enable(bool enable) = 0;
    virtual void ExpandAll() = 0;
    virtual void CollapseAll() = 0;
    virtual void SetPopupHandler(std::unique_ptr<CPopupHandler> handler) = 0;

    virtual void SetIconMode(NavigationIconMode mode) = 0;
    virtual void UpdateViewStates(const _bstr_t& navigationStates) = 0;  // in the mode StatesOfDtm
    virtual void RefreshViewState(long viewId) = 0;                      // in the mode StatesOfViews
    virtual ControlState GetOverallState() const = 0;
    virtual void SetStateIcon(ControlState state, int iconId) = 0;
    virtual void ResetStateIcons() = 0;
};
