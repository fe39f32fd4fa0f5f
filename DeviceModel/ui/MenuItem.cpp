/*
 * Keeps the state of one menu item; setters return the item so that calls can be chained, and
 * getters give null for what is not there.
 */
#include "DeviceModel/ui/MenuItem.h"

#include <algorithm>

namespace
{
IMenuItem* GetAt(const std::vector<std::unique_ptr<IMenuItem>>& items, long index)
{
    // The signed size keeps the comparison right for negative values: with three items, 0 to 2
    // give an item, -1 and 3 give null.
    return index >= 0 && index < std::ssize(items) ? items[index].get() : nullptr;
}
}  // namespace

IMenuItem* CMenuItemBase::AddUserRoles(UserRoleMask roles)
{
    // Bits are only added: 1 and then 4 gives 5.
    m_userRoles |= roles;
    return this;
}

IMenuItem* CMenuItemBase::SetFlag(bool inNavigation)
{
    m_inNavigation = inNavigation;
    return this;
}

IMenuItem* CMenuItemBase::GetChild(long index) const
{
    return GetAt(m_children, index);
}

const CMenuControlEntry* CMenuItemBase::GetControlEntry(long index) const
{
    return index >= 0 && index < std::ssize(m_entries) ? &m_entries[index] : nullptr;
}

CMenuControlEntry* CMenuItemBase::FindControlEntry(ParameterID id)
{
    // Entries without a parameter carry id 0, so 0 finds the first of those.
    const auto found = std::ranges::find(m_entries, id, &CMenuControlEntry::parameterId);
    return found == m_entries.end() ? nullptr : &*found;
}

IMenuItem* CMenuItemBase::SetDoubleColumn(bool doubleColumn)
{
    m_doubleColumn = doubleColumn;
    return this;
}

IMenuItem* CMenuItemBase::SetVerticalDivider(bool divider)
{
    m_verticalDivider = divider;
    return this;
}

IMenuItem* CMenuItemBase::SetHelpContextId(long id)
{
    m_helpContextId = id;
    return this;
}

IMenuItem* CTabContainerMenuItem::GetTab(long index) const
{
    return GetAt(m_tabs, index);
}
