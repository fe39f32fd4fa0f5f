#pragma once

#include "DeviceModel/ui/MenuItem.h"
#include "DeviceModel/ui/ParameterDescriptionBuilder.h"

// Writes the items of a menu that stand in a user's navigation tree, each with the state of the values on its
// page. It serves one request, whose caller holds the lock of the store.
class CMenuNavigationWriter
{
public:
    CMenuNavigationWriter(IVirtualMemory& store, UserRoleMask roles, DWORD ageLimit);

    // Both write all items below this one: as nested Entry elements, or as a list of those views that show a
    // parameter. The first tells whether it has written any.
    bool WriteNavigationEntries(const IMenuItem& item, const CUIElement& parent) const;
    void WriteApplicationViewStates(const IMenuItem& item, const CUIElement& parent, ParameterID id) const;

private:
    // Of several values, the largest holds.
    enum DataStatus : long
    {
        DataUnchanged = 0,
        DataModified = 3,
        DataInvalid = 4,
        DataNotAvailable = 5,
    };
    struct ItemState
    {
        DataStatus status = DataUnchanged;
        _bstr_t errorText;  // one line for each parameter that has one
    };

    std::vector<const IMenuItem*> GetShownChildren(const IMenuItem& item) const;
    bool WriteNavigationEntry(const IMenuItem& item, const CUIElement& parent) const;  // false: left out
    // The texts end at the first value that is not available, but not before the target.
    ItemState ComputeItemState(const IMenuItem& item, ParameterID target = 0) const;
    bool Shows(const IMenuItem& item, ParameterID id) const;

    const IVirtualMemory& m_store;
    const UserRoleMask m_roles;
    CParameterDescriptionBuilder m_descriptions;
};
