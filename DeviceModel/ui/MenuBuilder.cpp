/*
 * Grows menu trees from a sequence of defining calls and turns them into layout XML on request.
 * AddMenu starts a tree, an opened item becomes the current one, control calls append entries to
 * it, and EndMenuItem steps back to the parent. A request determines the user's roles, takes the
 * lock, finds the menu by name and lets a writer fill a layout made from the template: one writer
 * for the navigation tree, another for the view of a single item. The roles of the last navigation
 * request are kept for BuildApplicationViewStates.
 */
#include "DeviceModel/ui/MenuBuilder.h"

#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/ui/MenuNavigationWriter.h"
#include "DeviceModel/ui/MenuViewWriter.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"

namespace
{
// Serves as the start of a layout and, unchanged and without a progId, as the answer when a menu
// or view is not found.
constexpr wchar_t LayoutTemplate[] =
    L"<UILayoutDescription><NavigationArea/><ApplicationArea enableIconTooltip='1'>\t"
    L"<GenericView viewId='0' layoutManager='SingleColumnLayout' /></ApplicationArea></UILayoutDescription>";

// The root of a layout that is yet without entries and controls.
CUIElement BeginLayout(const CMenuDefinition& menu)
{
    // The text is parsed anew for each layout, so nothing written for one request can turn up in
    // the next.
    const CUIElement layout(SelectNode(LoadXml(LayoutTemplate), L"/UILayoutDescription"));
    layout.Set(L"progId", menu.name);
    layout.FindOrAppend(L"NavigationArea").SetFlag(L"hide", menu.hide);
    return layout;
}

// The item itself or the first one below it. Tabs are not looked at.
IMenuItem* FindItem(IMenuItem& item, long id, UserRoleMask roles)
{
    // Depth first, a parent before its children. The id alone is not enough: an item whose roles
    // share no bit with the user's is passed over, and the search goes on below and beside it.
    // With roles 4, an item of mask 3 is skipped and one of mask 6 is found; mask 0 matches
    // nobody.
    if (item.GetId() == id && (item.GetUserRoles() & roles)) return &item;
    for (long i = 0; i < item.GetChildCount(); ++i)
        if (IMenuItem* const found = FindItem(*item.GetChild(i), id, roles)) return found;
    return nullptr;
}

void InheritRoles(IMenuItem& item, UserRoleMask roles)
{
    // Only an empty mask is filled. An item with roles of its own keeps them, yet its children are
    // still visited and get the roles passed in, not those of their parent.
    if (!item.GetUserRoles()) item.AddUserRoles(roles);
    for (long i = 0; i < item.GetChildCount(); ++i) InheritRoles(*item.GetChild(i), roles);
}
}  // namespace

_bstr_t CMenuBuilder::GetLayoutDescription(const IUserInformation& user, const _bstr_t& menuName,
                                           DataSetId dataSet)
{
    const UserRoleMask roles = GetUserRoles(user);
    const CAutoLock lock(GetLock());
    const CMenuNavigationWriter writer(GetDataSet(dataSet), roles, GetAgeLimit());
    // Stored before the menu is looked up, so a request for an unknown menu replaces the roles
    // too.
    m_lastUserRoles = roles;

    const CMenuDefinition* const menu = FindMenu(menuName);
    if (!menu) return LayoutTemplate;

    const CUIElement layout = BeginLayout(*menu);
    Guard("CMenuBuilder::GetLayoutDescription",
          [&] { writer.WriteNavigationEntries(*menu->root, layout.FindOrAppend(L"NavigationArea")); });
    return layout.GetXml();  // also after a failure: part of the tree is better than none
}

_bstr_t CMenuBuilder::GetDefaultLayoutDescription(const IUserInformation& user, const _bstr_t& menuName,
                                                  DataSetId dataSet, long itemId)
{
    const UserRoleMask roles = GetUserRoles(user);
    const CAutoLock lock(GetLock());
    CMenuViewWriter writer(*this, GetDataSet(dataSet));

    const CMenuDefinition* const menu = FindMenu(menuName);
    // The search includes the root. An unknown id and an item closed to the user both give null,
    // so the caller gets the same bare template for either.
    const IMenuItem* const item = menu ? FindItem(*menu->root, itemId, roles) : nullptr;
    if (!item) return LayoutTemplate;

    const auto write = [&]
    {
        const CUIElement layout = BeginLayout(*menu);
        writer.WriteView(*item, layout.FindOrAppend(L"ApplicationArea"));
        return layout.GetXml();
    };
    // The layout is created inside the guarded function, so a failure drops the half-written view,
    // whereas GetLayoutDescription keeps what it has written so far.
    return GuardResult<_bstr_t>("CMenuBuilder::GetDefaultLayoutDescription", LayoutTemplate, write);
}

_bstr_t CMenuBuilder::BuildApplicationViewStates(DataSetId dataSet, const _bstr_t& menuName,
                                                 ParameterID id) const
{
    // Created outside the guard, so an unknown menu or a failure still yields a document with its
    // navigation area.
    const CUIElement states = CUIElement::CreateDocument(L"UILayoutDescription");
    const CUIElement area = states.Append(L"NavigationArea");
    const auto write = [&]
    {
        // The lock also covers the read of m_lastUserRoles, which GetLayoutDescription writes
        // under the same lock.
        const CAutoLock lock(GetLock());
        if (const CMenuDefinition* const menu = FindMenu(menuName))
            CMenuNavigationWriter(GetDataSet(dataSet), m_lastUserRoles, GetAgeLimit())
                .WriteApplicationViewStates(*menu->root, area, id);
    };
    Guard("CMenuBuilder::BuildApplicationViewStates", write);
    return states.GetXml();
}

void CMenuBuilder::AddMenu(const _bstr_t& name, bool hide)
{
    m_currentItem = nullptr;  // after a failure, the items of this menu must not go into the one before
    const auto add = [&]
    {
        // The root starts with all roles, and these are what items without roles inherit later.
        m_menus.push_back({name, hide, std::make_unique<CMenuItemBase>(nullptr, MenuRootId, L"", true)});
        m_currentItem = m_menus.back().root->AddUserRoles(AllRoles);
    };
    Guard("CMenuBuilder::AddMenu", add);
}

void CMenuBuilder::AddMenuItem(long id, const _bstr_t& name, const _bstr_t& label, bool inNavigation,
                               long helpContextId)
{
    AddItem(ItemKind::Page, id, name, label, inNavigation, helpContextId);
}

// The label comes before the name here, the other way round than in the methods that take an id.
void CMenuBuilder::AddMenuItemAutoId(const _bstr_t& label, const _bstr_t& name, bool inNavigation)
{
    AddItemAutoId(ItemKind::Page, label, name, inNavigation);
}

void CMenuBuilder::AddTabContainer(long id, const _bstr_t& name, const _bstr_t& label, bool inNavigation,
                                   long helpContextId)
{
    // Until a tab is opened in it, the container is the current item and ignores the controls that
    // are added.
    AddItem(ItemKind::TabContainer, id, name, label, inNavigation, helpContextId);
}

void CMenuBuilder::AddTabContainerAutoId(const _bstr_t& label, const _bstr_t& name, bool inNavigation)
{
    AddItemAutoId(ItemKind::TabContainer, label, name, inNavigation);
}

void CMenuBuilder::AddTab(long id, const _bstr_t& name, const _bstr_t& label, bool inNavigation,
                          long helpContextId)
{
    // A refused tab does not become current, so the calls that follow, EndMenuItem included, act
    // on the item that was open before.
    AddItem(ItemKind::Tab, id, name, label, inNavigation, helpContextId);
}

void CMenuBuilder::AddTabAutoId(const _bstr_t& label, const _bstr_t& name, bool inNavigation)
{
    AddItemAutoId(ItemKind::Tab, label, name, inNavigation);
}

void CMenuBuilder::AddItem(ItemKind kind, long id, const _bstr_t& name, const _bstr_t& label,
                           bool inNavigation, long helpContextId)
{
    if (!CanOpen(kind)) return;
    // The right side is evaluated first, so an exception from Open leaves no null entry in the
    // map. An id used again now leads to the newer item.
    m_itemsById[id] = Open(kind, id, name, label, inNavigation).SetHelpContextId(helpContextId);
}

void CMenuBuilder::AddItemAutoId(ItemKind kind, const _bstr_t& label, const _bstr_t& name, bool inNavigation)
{
    if (!CanOpen(kind)) return;
    // Counted only after the check, so a refused tab uses up no id. The first item gets 1000001
    // and, if its name is empty, is called MenuItem1000001.
    const long id = ++m_lastAutomaticId;
    Open(kind, id, name.length() ? name : FormatText(L"MenuItem%d", {id}), label, inNavigation);
}

bool CMenuBuilder::CanOpen(ItemKind kind) const
{
    // While no menu is open the cast of the null pointer gives null, so a tab is refused silently;
    // the other kinds pass and make GetCurrentItem throw.
    return kind != ItemKind::Tab || dynamic_cast<CTabContainerMenuItem*>(m_currentItem);
}

IMenuItem& CMenuBuilder::Open(ItemKind kind, long id, const _bstr_t& name, const _bstr_t& label,
                              bool inNavigation)
{
    // Fetched first, so that without an open menu the exception comes before anything has changed.
    IMenuItem& parent = GetCurrentItem();
    std::unique_ptr<IMenuItem> item =
        kind == ItemKind::TabContainer
            ? std::make_unique<CTabContainerMenuItem>(&parent, id, label, inNavigation)
            : std::make_unique<CMenuItemBase>(&parent, id, label, inNavigation);
    // Taken before the moves below, which hand over ownership but leave the object at its address.
    IMenuItem& opened = *item;
    // The cast to a reference would throw for any other parent; both callers have asked CanOpen
    // before.
    if (kind == ItemKind::Tab)
        dynamic_cast<CTabContainerMenuItem&>(parent).AddTabItem(std::move(item));
    else
        parent.AddChildItem(std::move(item));
    m_currentItem = &opened;

    // An id that is already known keeps its first name, and the one given here is then dropped.
    if (INameLookup* const names = GetNameLookup(); names && !names->HasID(id)) names->AddName(id, name);
    return opened;
}

void CMenuBuilder::AddUserRoles(UserRoleMask roles)
{
    // Repeated calls add up. Roles set before the top-level item is ended keep those of the root
    // away from this item.
    GetCurrentItem().AddUserRoles(roles);
}

IMenuItem* CMenuBuilder::EndMenuItem()
{
    IMenuItem* const parent = GetCurrentItem().GetParent();
    // Only a root has no parent, so the current item can never step out of its menu.
    if (!parent) throw CBaseException("CMenuBuilder::EndMenuItem", ErrorNotSpecified, L"No item is open.");
    // True for an item directly below the root. Waiting until then lets roles be added at any time
    // while the branch is open. If page A holds page B with roles 2, ending B changes no roles;
    // ending A gives A the root's roles and leaves B at 2.
    if (!parent->GetParent()) InheritRoles(*m_currentItem, parent->GetUserRoles());
    return m_currentItem = parent;
}

void CMenuBuilder::AddParameter(ParameterID id, bool visible, bool readOnly, bool autoSize,
                                long helpContextId, long controlWidth, bool showInstanceDatasetIcon)
{
    AddEntry({.kind = MenuControlKind::Parameter,
              .parameterId = id,
              .visible = visible,
              .readOnly = readOnly,
              .autoSize = autoSize,
              .helpContextId = helpContextId,
              .controlWidth = controlWidth,
              .showInstanceDatasetIcon = showInstanceDatasetIcon});
}

void CMenuBuilder::AddParameterElement(ParameterID id, const MemberPath& path, bool visible, bool readOnly,
                                       bool showInstanceDatasetIcon)
{
    // Fields not named here keep their defaults: no automatic size, no help context and no control
    // width.
    AddEntry({.kind = MenuControlKind::ParameterElement,
              .parameterId = id,
              .memberPath = path,
              .visible = visible,
              .readOnly = readOnly,
              .showInstanceDatasetIcon = showInstanceDatasetIcon});
}

void CMenuBuilder::AddFloatBar(ParameterID id, bool horizontal, bool visible, bool showInstanceDatasetIcon)
{
    AddEntry({.kind = MenuControlKind::FloatBar,
              .parameterId = id,
              .visible = visible,
              .horizontal = horizontal,
              .showInstanceDatasetIcon = showInstanceDatasetIcon});
}

void CMenuBuilder::AddCustomDialog(ParameterID id)
{
    AddEntry({.kind = MenuControlKind::CustomDialog, .parameterId = id});
}

void CMenuBuilder::AddMethodButton(const _bstr_t& methodName, bool visible)
{
    // The text field carries the method name; parameterId stays 0, as in the other entries without
    // a parameter.
    AddEntry({.kind = MenuControlKind::MethodButton, .text = methodName, .visible = visible});
}

void CMenuBuilder::AddCaption(const _bstr_t& text, const _bstr_t& helpText, bool visible)
{
    AddEntry({.kind = MenuControlKind::Caption, .text = text, .helpText = helpText, .visible = visible});
}

void CMenuBuilder::AddStaticText(const _bstr_t& text, bool visible)
{
    AddEntry({.kind = MenuControlKind::StaticText, .text = text, .visible = visible});
}

void CMenuBuilder::AddImage(const _bstr_t& path)
{
    AddEntry({.kind = MenuControlKind::Image, .text = path});
}

void CMenuBuilder::AddLargeDevicePicture(ParameterID id, bool visible, bool readOnly, bool autoSize,
                                         long helpContextId, long controlWidth, bool showInstanceDatasetIcon)
{
    AddEntry({.kind = MenuControlKind::LargeDevicePicture,
              .parameterId = id,
              .visible = visible,
              .readOnly = readOnly,
              .autoSize = autoSize,
              .helpContextId = helpContextId,
              .controlWidth = controlWidth,
              .showInstanceDatasetIcon = showInstanceDatasetIcon});
}

void CMenuBuilder::NextColumn()
{
    // The step goes into the same list as the controls, so it must be called between the controls
    // it is to separate.
    AddEntry({.kind = MenuControlKind::NextColumn});
    GetCurrentItem().SetDoubleColumn(true);
}

void CMenuBuilder::NewRow()
{
    AddEntry({.kind = MenuControlKind::NewRow});
    GetCurrentItem().SetDoubleColumn(true);
}

void CMenuBuilder::SetDoubleColumnLayout(bool verticalDivider)
{
    // The divider is on by default; NextColumn and NewRow leave it as it is.
    GetCurrentItem().SetVerticalDivider(verticalDivider)->SetDoubleColumn(true);
}

IMenuItem* CMenuBuilder::GetMenuItem(long id) const
{
    // A lookup with brackets would insert a null entry for an unknown id.
    const auto found = m_itemsById.find(id);
    return found == m_itemsById.end() ? nullptr : found->second;
}

IMenuItem* CMenuBuilder::FindMenuItemText(UserRoleMask roles, const _bstr_t& menuName,
                                          const _bstr_t& itemName) const
{
    const CMenuDefinition* const menu = FindMenu(menuName);
    const INameLookup* const names = GetNameLookup();
    // The lookup is asked for an id only when it knows the name.
    if (!menu || !names || !names->HasName(itemName)) return nullptr;
    // The name leads to an id, and the id to an item of this menu; labels are not compared. An id
    // that exists only in another menu gives null.
    return FindItem(*menu->root, static_cast<long>(names->GetIDForName(itemName)), roles);
}

CPrimitiveParameter* CMenuBuilder::GetPrimitiveParameter(DataSetId dataSet, ParameterID id) const
{
    return FindPrimitiveParameter(dataSet, id);
}

IMenuItem& CMenuBuilder::GetCurrentItem() const
{
    // Null before the first AddMenu and after one that failed.
    if (!m_currentItem)
        throw CBaseException("CMenuBuilder::GetCurrentItem", ErrorNotSpecified, L"No menu is open.");
    return *m_currentItem;
}

INameLookup* CMenuBuilder::GetNameLookup() const
{
    const ICommonServices* const services = GetEnvironment().commonServices;
    return services ? services->GetNameLookup() : nullptr;
}

const CMenuDefinition* CMenuBuilder::FindMenu(const _bstr_t& name) const
{
    // Searched in the order of definition, so the earliest of several menus with one name is
    // taken.
    for (const CMenuDefinition& menu : m_menus)
        if (ToView(menu.name) == ToView(name)) return &menu;
    return nullptr;
}
