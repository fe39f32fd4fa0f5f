/*
 * Walks a menu tree depth first and writes an XML element for the items that the user's roles
 * admit. One walk nests its elements like the menu itself, the other gives a flat list of the
 * views that show one parameter. Both take their children from GetShownChildren, so a hidden item
 * hides its whole branch, and both get status and error text from ComputeItemState, which folds
 * the states of the parameters on an item's page into one.
 */
#include "DeviceModel/ui/MenuNavigationWriter.h"

#include <algorithm>
#include <cmath>

#include "DeviceModel/parameters/VirtualMemory.h"
#include "DeviceModel/ui/UIElement.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
constexpr long EmptyViewId = 0;  // every layout has this view

// The device's way to say "beyond the limit" or "no value": nothing that the user has to put right.
bool IsSpecialValue(const CPrimitiveParameter& parameter)
{
    // The type is tested first, so GetFloat is reached for EFloat values alone. NaN and both
    // infinities count as special.
    return parameter.GetValueType() == EFloat && !std::isfinite(parameter.GetValueWrapper()->GetFloat());
}

std::vector<ParameterID> GetParameterIds(const IMenuItem& item)
{
    // Menu order and duplicates are kept, since ComputeItemState depends on the order. An id of 0
    // means that the entry has no parameter.
    std::vector<ParameterID> ids;
    for (long i = 0; i < item.GetControlEntryCount(); ++i)
        if (const CMenuControlEntry& entry = *item.GetControlEntry(i); entry.visible && entry.parameterId)
            ids.push_back(entry.parameterId);
    return ids;
}
}  // namespace

CMenuNavigationWriter::CMenuNavigationWriter(IVirtualMemory& store, UserRoleMask roles, DWORD ageLimit)
    : m_store(store), m_roles(roles), m_descriptions(&store)
{
    m_descriptions.SetAgeLimit(ageLimit);
}

bool CMenuNavigationWriter::WriteNavigationEntries(const IMenuItem& item, const CUIElement& parent) const
{
    bool written = false;
    // The |= does not short-circuit, so the later children are still written once one has
    // succeeded.
    for (const IMenuItem* const child : GetShownChildren(item))
        written |= WriteNavigationEntry(*child, parent);
    return written;
}

bool CMenuNavigationWriter::WriteNavigationEntry(const IMenuItem& item, const CUIElement& parent) const
{
    const ItemState state = ComputeItemState(item);
    const CUIElement entry = parent.Append(L"Entry");
    entry.SetTranslated(L"label", item.GetLabel());
    entry.SetNumber(L"assignedApplicationViewId", item.GetId());
    // The parent is used unchecked, so the item must not be the root itself.
    if (item.GetParent()->GetId() == MenuRootId) entry.Set(L"tag", L"RootItem");
    entry.SetNumber(L"dataStatus", state.status);
    entry.Set(L"semanticError", state.errorText);

    // The recursion has to stand first: with the operands swapped, an item with its own view would
    // never get its children written.
    if (WriteNavigationEntries(item, entry) || item.GetId() != EmptyViewId) return true;
    CXMLUtilities::RemoveXMLElement(entry.GetNode());  // it leads nowhere
    return false;
}

void CMenuNavigationWriter::WriteApplicationViewStates(const IMenuItem& item, const CUIElement& parent,
                                                       ParameterID id) const
{
    for (const IMenuItem* const child : GetShownChildren(item))
    {
        if (Shows(*child, id))
        {
            const ItemState state = ComputeItemState(*child, id);
            const CUIElement view = parent.Append(L"ApplicationView");
            view.SetNumber(L"viewID", child->GetId());
            view.SetNumber(L"state", state.status);
            view.Set(L"semanticError", state.errorText);
        }
        // The descent does not depend on Shows, because a page without the parameter may have
        // subpages with it.
        WriteApplicationViewStates(*child, parent, id);
    }
}

std::vector<const IMenuItem*> CMenuNavigationWriter::GetShownChildren(const IMenuItem& item) const
{
    std::vector<const IMenuItem*> children;
    // One common role bit is enough; an item without any role bit is never shown.
    for (long i = 0; i < item.GetChildCount(); ++i)
        if (const IMenuItem* const child = item.GetChild(i);
            child->GetFlag() && (child->GetUserRoles() & m_roles))
            children.push_back(child);
    return children;
}

CMenuNavigationWriter::ItemState CMenuNavigationWriter::ComputeItemState(const IMenuItem& item,
                                                                         ParameterID target) const
{
    ItemState result;
    // Without a target the walk may stop at once. Take ids 10, 20, 30 with 10 not available: with
    // target 0 it ends before 20, with target 20 it still evaluates 20 and ends before 30.
    bool isPastTarget = !target;
    for (const ParameterID id : GetParameterIds(item))
    {
        if (result.status == DataNotAvailable && isPastTarget) break;
        // This is set before the visibility test, so a hidden target ends the wait too.
        isPastTarget |= id == target;

        const auto* const parameter = dynamic_cast<const CPrimitiveParameter*>(m_store.GetParameter(id));
        if (!parameter || !parameter->IsVisible()) continue;

        const ParameterState state = m_descriptions.GetParameterState(*parameter);
        if (state.modified) result.status = std::max(result.status, DataModified);
        // A special value adds no error, but still counts as modified or not available.
        if (!IsSpecialValue(*parameter))
        {
            if (state.semanticError) result.status = std::max(result.status, DataInvalid);
            if (state.errorText.length() && result.errorText.length()) result.errorText += L"\n";
            if (state.errorText.length()) result.errorText += state.errorText;
        }
        if (!state.available) result.status = DataNotAvailable;
    }
    return result;
}

bool CMenuNavigationWriter::Shows(const IMenuItem& item, ParameterID id) const
{
    return m_store.HasParameter(id) && std::ranges::count(GetParameterIds(item), id);
}
