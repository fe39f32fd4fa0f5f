/*
 * Declares a service with two sides: defining calls grow trees of menu items, and requests turn
 * these trees into layout XML. The defining calls work on the current item and take no lock, while
 * the layout requests hold the lock of the base class. Both sides meet in the list of menus, which
 * owns all items; the other item pointers only refer into it.
 */
#pragma once

#include <map>

#include "DeviceModel/ui/MenuDefinition.h"
#include "DeviceModel/ui/UIServiceBase.h"

class INameLookup;

// The UI service whose layouts are menus that the program defines. The ProgID of a request names the menu; an
// unknown menu, or a view that the user may not see, gives a layout without entries and controls.
class CMenuBuilder : public CUIServiceBase, public IMenuBuilder
{
public:
    explicit CMenuBuilder(const UIEnvironment& environment) : CUIServiceBase(environment) {}

    _bstr_t GetLayoutDescription(const IUserInformation& user, const _bstr_t& menuName,
                                 DataSetId dataSet) override;
    _bstr_t GetDefaultLayoutDescription(const IUserInformation& user, const _bstr_t& menuName,
                                        DataSetId dataSet, long itemId) override;

    // The states of the views that show a parameter, for the user of the last GetLayoutDescription.
    _bstr_t BuildApplicationViewStates(DataSetId dataSet, const _bstr_t& menuName, ParameterID id) const;

    // For a derived builder that keeps data of its own under an id. Menus have none.
    virtual void* GetCustomData(DWORD) const { return nullptr; }

    void AddMenu(const _bstr_t& name, bool hide) override;
    void AddMenuItem(long id, const _bstr_t& name, const _bstr_t& label, bool inNavigation,
                     long helpContextId) override;
    void AddMenuItemAutoId(const _bstr_t& label, const _bstr_t& name, bool inNavigation) override;
    void AddTabContainer(long id, const _bstr_t& name, const _bstr_t& label, bool inNavigation,
                         long helpContextId) override;
    void AddTabContainerAutoId(const _bstr_t& label, const _bstr_t& name, bool inNavigation) override;
    void AddTab(long id, const _bstr_t& name, const _bstr_t& label, bool inNavigation,
                long helpContextId) override;
    void AddTabAutoId(const _bstr_t& label, const _bstr_t& name, bool inNavigation) override;
    void AddUserRoles(UserRoleMask roles) override;
    // Must be called once for each item that was really opened, or later items land one level too
    // deep.
    IMenuItem* EndMenuItem() override;

    void AddParameter(ParameterID id, bool visible, bool readOnly, bool autoSize, long helpContextId,
                      long controlWidth, bool showInstanceDatasetIcon) override;
    void AddParameterElement(ParameterID id, const MemberPath& path, bool visible, bool readOnly,
                             bool showInstanceDatasetIcon) override;
    void AddFloatBar(ParameterID id, bool horizontal, bool visible, bool showInstanceDatasetIcon) override;
    void AddCustomDialog(ParameterID id) override;
    void AddMethodButton(const _bstr_t& methodName, bool visible) override;
    void AddCaption(const _bstr_t& text, const _bstr_t& helpText, bool visible) override;
    void AddStaticText(const _bstr_t& text, bool visible) override;
    void AddImage(const _bstr_t& path) override;
    void AddLargeDevicePicture(ParameterID id, bool visible, bool readOnly, bool autoSize, long helpContextId,
                               long controlWidth, bool showInstanceDatasetIcon) override;

    void NextColumn() override;
    void NewRow() override;
    void SetDoubleColumnLayout(bool verticalDivider) override;

    IMenuItem* GetMenuItem(long id) const override;
    IMenuItem* FindMenuItemText(UserRoleMask roles, const _bstr_t& menuName,
                                const _bstr_t& itemName) const override;
    CPrimitiveParameter* GetPrimitiveParameter(DataSetId dataSet, ParameterID id) const override;

private:
    // Page and Tab create the same class of item; they differ in whether the parent keeps it as a
    // child or as a tab.
    enum class ItemKind
    {
        Page,
        TabContainer,
        Tab,
    };

    IMenuItem& GetCurrentItem() const;
    // To be asked before Open, which relies on the answer for tabs.
    bool CanOpen(ItemKind kind) const;
    // Hangs the item under the current one and makes it current. The reference stays valid as long
    // as the menu exists.
    IMenuItem& Open(ItemKind kind, long id, const _bstr_t& name, const _bstr_t& label, bool inNavigation);
    void AddItem(ItemKind kind, long id, const _bstr_t& name, const _bstr_t& label, bool inNavigation,
                 long helpContextId);
    // Such items are not entered in m_itemsById, so GetMenuItem does not find them.
    void AddItemAutoId(ItemKind kind, const _bstr_t& label, const _bstr_t& name, bool inNavigation);
    void AddEntry(CMenuControlEntry entry) { GetCurrentItem().AddControlEntry(std::move(entry)); }
    INameLookup* GetNameLookup() const;  // or null
    // The result points into m_menus and holds only until the next AddMenu; null if there is no
    // such menu.
    const CMenuDefinition* FindMenu(const _bstr_t& name) const;

    // Each root is a heap object, so growth of the vector moves the definitions but leaves the
    // items in place, and the raw pointers below stay valid.
    std::vector<CMenuDefinition> m_menus;
    // One map for all menus: the same id in two menus leads to the item added last.
    std::map<long, IMenuItem*> m_itemsById;
    IMenuItem* m_currentItem = nullptr;
    // Raised before use, so automatic ids start at 1000001, above MenuRootId.
    long m_lastAutomaticId = 1000000;
    // Stays 0 until the first GetLayoutDescription.
    UserRoleMask m_lastUserRoles = 0;
};
