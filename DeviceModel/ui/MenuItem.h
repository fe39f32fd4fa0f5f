#pragma once

#include <memory>
#include <vector>

#include "DeviceModel/parameters/ParameterReference.h"
#include "DeviceModel/ui/UserInformation.h"

constexpr long MenuRootId = 999999;
constexpr long NoHelpContext = -1;
constexpr long NoControlWidth = -1;

enum class MenuControlKind : long
{
    None = 0,
    Parameter = 1,
    MethodButton = 2,
    Caption = 3,
    StaticText = 4,
    ParameterElement = 5,
    Image = 6,
    FloatBar = 7,
    NextColumn = 8,
    NewRow = 9,
    CustomDialog = 10,
    LargeDevicePicture = 11,  // takes a place and shows nothing
};

// One control of a view, or a step to the place of the next one.
struct CMenuControlEntry
{
    MenuControlKind kind = MenuControlKind::None;
    ParameterID parameterId = 0;
    MemberPath memberPath = {};
    _bstr_t text = {};  // of a caption or a static text; the name of a method; the path of an image
    _bstr_t helpText = {};
    bool visible = true;
    bool readOnly = false;
    bool autoSize = false;   // a text control is as wide as its longest text
    bool horizontal = true;  // of a bar
    long helpContextId = NoHelpContext;
    long controlWidth = NoControlWidth;
    bool showInstanceDatasetIcon = false;
};

// An entry of the navigation tree together with its view.
class IMenuItem
{
public:
    virtual ~IMenuItem() = default;

    virtual void AddChildItem(std::unique_ptr<IMenuItem> item) = 0;
    virtual void AddControlEntry(CMenuControlEntry entry) = 0;
    virtual IMenuItem* AddUserRoles(UserRoleMask roles) = 0;  // gives the item itself, as the setters do
    virtual UserRoleMask GetUserRoles() const = 0;
    virtual long GetId() const = 0;
    virtual IMenuItem* GetParent() const = 0;  // null for the root of a menu
    virtual _bstr_t GetLabel() const = 0;      // a text, or a language key in braces
    virtual void SetLabel(const _bstr_t& label) = 0;
    virtual bool GetFlag() const = 0;  // the item stands in the navigation tree
    virtual IMenuItem* SetFlag(bool inNavigation) = 0;

    // What is not there gives null. An entry stays where it is until the next one is added.
    virtual long GetChildCount() const = 0;
    virtual IMenuItem* GetChild(long index) const = 0;
    virtual long GetControlEntryCount() const = 0;
    virtual const CMenuControlEntry* GetControlEntry(long index) const = 0;
    virtual CMenuControlEntry* FindControlEntry(ParameterID id) = 0;  // the first one

    virtual IMenuItem* SetDoubleColumn(bool doubleColumn) = 0;
    virtual bool IsDoubleColumn() const = 0;
    virtual IMenuItem* SetVerticalDivider(bool divider) = 0;
    virtual bool HasVerticalDivider() const = 0;
    virtual IMenuItem* SetHelpContextId(long id) = 0;
    virtual long GetHelpContextId() const = 0;
};

class CMenuItemBase : public IMenuItem
{
public:
    CMenuItemBase(IMenuItem* parent, long id, const _bstr_t& label, bool inNavigation)
        : m_id(id), m_parent(parent), m_label(label), m_inNavigation(inNavigation)
    {
    }

    void AddChildItem(std::unique_ptr<IMenuItem> item) override { m_children.push_back(std::move(item)); }
    void AddControlEntry(CMenuControlEntry entry) override { m_entries.push_back(std::move(entry)); }
    IMenuItem* AddUserRoles(UserRoleMask roles) override;
    UserRoleMask GetUserRoles() const override { return m_userRoles; }
    long GetId() const override { return m_id; }
    IMenuItem* GetParent() const override { return m_parent; }
    _bstr_t GetLabel() const override { return m_label; }
    void SetLabel(const _bstr_t& label) override { m_label = label; }
    bool GetFlag() const override { return m_inNavigation; }
    IMenuItem* SetFlag(bool inNavigation) override;

    long GetChildCount() const override { return static_cast<long>(m_children.size()); }
    IMenuItem* GetChild(long index) const override;
    long GetControlEntryCount() const override { return static_cast<long>(m_entries.size()); }
    const CMenuControlEntry* GetControlEntry(long index) const override;
    CMenuControlEntry* FindControlEntry(ParameterID id) override;

    IMenuItem* SetDoubleColumn(bool doubleColumn) override;
    bool IsDoubleColumn() const override { return m_doubleColumn; }
    IMenuItem* SetVerticalDivider(bool divider) override;
    bool HasVerticalDivider() const override { return m_verticalDivider; }
    IMenuItem* SetHelpContextId(long id) override;
    long GetHelpContextId() const override { return m_helpContextId; }

private:
    const long m_id;
    IMenuItem* const m_parent;
    _bstr_t m_label;
    bool m_inNavigation;
    UserRoleMask m_userRoles = 0;
    std::vector<std::unique_ptr<IMenuItem>> m_children;
    std::vector<CMenuControlEntry> m_entries;
    bool m_doubleColumn = false;
    bool m_verticalDivider = true;
    long m_helpContextId = NoHelpContext;
};

// An item whose view consists of tabs. They are items too, but not its children.
class CTabContainerMenuItem : public CMenuItemBase
{
public:
    using CMenuItemBase::CMenuItemBase;

    void AddControlEntry(CMenuControlEntry) override {}  // controls belong on a tab
    void AddTabItem(std::unique_ptr<IMenuItem> tab) { m_tabs.push_back(std::move(tab)); }
    long GetTabCount() const { return static_cast<long>(m_tabs.size()); }
    IMenuItem* GetTab(long index) const;  // or null

private:
    std::vector<std::unique_ptr<IMenuItem>> m_tabs;
};
