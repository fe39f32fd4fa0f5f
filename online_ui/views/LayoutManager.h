#pragma once

#include "online_ui/controls/FdtControl.h"

#include <memory>
#include <vector>

class ILayoutManager;

// A page, as its layout manager sees it.
class IApplicationViewLayout
{
public:
    virtual ~IApplicationViewLayout() = default;

    virtual HWND GetHwnd() const = 0;
    virtual ILayoutManager* GetLayoutManager() const = 0;  // or null
    virtual void SetLayoutManager(std::unique_ptr<ILayoutManager> manager) = 0;
    virtual void SetScrollSize(SIZE size) = 0;  // of all that it holds
};

// Places the controls of one page, in the order in which they were added, and tells the page how much room
// they take. It moves them and never sizes them.
class ILayoutManager
{
public:
    virtual ~ILayoutManager() = default;

    virtual void AddItem(ILayoutItem& item) = 0;  // stays the page's
    virtual void Arrange(POINT scrollOffset) = 0;
};

class CLayoutManagerBase : public ILayoutManager
{
public:
    explicit CLayoutManagerBase(IApplicationViewLayout& view) : m_view(view) {}

    void AddItem(ILayoutItem& item) final { m_items.push_back(&item); }

protected:
    IApplicationViewLayout& m_view;
    std::vector<ILayoutItem*> m_items;
};

// One below the other; neighbours of the same group type share a row.
class CSingleColumnLayout : public CLayoutManagerBase
{
public:
    using CLayoutManagerBase::CLayoutManagerBase;

    void Arrange(POINT scrollOffset) override;
};

class CDoubleColumnLayout : public CLayoutManagerBase
{
public:
    using CLayoutManagerBase::CLayoutManagerBase;

    void Arrange(POINT scrollOffset) override;

    void SetVerticalDivider(bool hasDivider) { m_hasDivider = hasDivider; }
    bool HasVerticalDivider() const { return m_hasDivider; }

private:
    bool m_hasDivider = false;
    HWND m_divider = nullptr;  // ends with the page
};

// Leaves the controls where they are, and only measures.
class CDummyLayout : public CLayoutManagerBase
{
public:
    using CLayoutManagerBase::CLayoutManagerBase;

    void Arrange(POINT scrollOffset) override;

private:
    SIZE m_extent = {};  // never shrinks
};

class CLayoutManagerFactory
{
public:
    // Null for a name that it does not know.
    static std::unique_ptr<ILayoutManager>
    CreateLayoutManager(const _bstr_t& name, IApplicationViewLayout& view, bool hasVerticalDivider);
};
