#pragma once

#include "DeviceModel/ui/MenuItem.h"

class CPrimitiveParameter;

// The menu of one user interface.
struct CMenuDefinition
{
    _bstr_t name;       // mostly the ProgID of the user interface
    bool hide = false;  // its navigation area
    std::unique_ptr<IMenuItem> root;
};

// Defines menus, item by item: a new item is the current one until it is ended, and gets the controls and the
// items that are added meanwhile. Labels and texts may be language keys in braces. Adding anything before the
// first menu throws, and so does ending a menu's root. One thread defines; it is done before anybody asks.
class IMenuBuilder
{
public:
    virtual ~IMenuBuilder() = default;

    virtual void AddMenu(const _bstr_t& name, bool hide) = 0;  // of two with one name, the first holds

    // The name becomes known to the name lookup. An item is seen by nobody until its top-level item has been
    // ended: then all items without roles of their own get those of the menu's root.
    virtual void AddMenuItem(long id, const _bstr_t& name, const _bstr_t& label, bool inNavigation,
                             long helpContextId) = 0;
    virtual void AddMenuItemAutoId(const _bstr_t& label, const _bstr_t& name, bool inNavigation) = 0;
    virtual void AddTabContainer(long id, const _bstr_t& name, const _bstr_t& label, bool inNavigation,
                                 long helpContextId) = 0;
    virtual void AddTabContainerAutoId(const _bstr_t& label, const _bstr_t& name, bool inNavigation) = 0;
    // These two do nothing unless the current item is a tab container.
    virtual void AddTab(long id, const _bstr_t& name, const _bstr_t& label, bool inNavigation,
                        long helpContextId) = 0;
    virtual void AddTabAutoId(const _bstr_t& label, const _bstr_t& name, bool inNavigation) = 0;
    virtual void AddUserRoles(UserRoleMask roles) = 0;
    virtual IMenuItem* EndMenuItem() = 0;  // gives the parent, which is current again
    IMenuItem* EndCurrentItem() { return EndMenuItem(); }

    virtual void AddParameter(ParameterID id, bool visible, bool readOnly, bool autoSize, long helpContextId,
                              long controlWidth, bool showInstanceDatasetIcon) = 0;
    virtual void AddParameterElement(ParameterID id, const MemberPath& path, bool visible, bool readOnly,
                                     bool showInstanceDatasetIcon) = 0;
    virtual void AddFloatBar(ParameterID id, bool horizontal, bool visible, bool showInstanceDatasetIcon) = 0;
    virtual void AddCustomDialog(ParameterID id) = 0;
    virtual void AddMethodButton(const _bstr_t& methodName, bool visible) = 0;
    virtual void AddCaption(const _bstr_t& text, const _bstr_t& helpText, bool visible) = 0;
    virtual void AddStaticText(const _bstr_t& text, bool visible) = 0;
    virtual void AddImage(const _bstr_t& path) = 0;
    virtual void AddLargeDevicePicture(ParameterID id, bool visible, bool readOnly, bool autoSize,
                                       long helpContextId, long controlWidth,
                                       bool showInstanceDatasetIcon) = 0;

    // Each of these gives the view two columns.
    virtual void NextColumn() = 0;
    virtual void NewRow() = 0;
    virtual void SetDoubleColumnLayout(bool verticalDivider) = 0;

    // What is not found gives null.
    virtual IMenuItem* GetMenuItem(long id) const = 0;  // the last one that was given this id by its caller
    virtual IMenuItem* FindMenuItemText(UserRoleMask roles, const _bstr_t& menuName,
                                        const _bstr_t& itemName) const = 0;
    virtual CPrimitiveParameter* GetPrimitiveParameter(DataSetId dataSet, ParameterID id) const = 0;
};
