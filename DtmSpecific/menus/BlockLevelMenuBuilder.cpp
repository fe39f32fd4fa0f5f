/*
 * Builds the menu of the block-level user interface: one top item and, below it, the pages of the
 * blocks in two variants. The two layout methods answer from the menu that BuildMenu leaves in
 * m_menu; one rebuilds it first, the other takes what is there.
 */
#include "DtmSpecific/menus/BlockLevelMenuBuilder.h"

#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/ui/MenuBuilder.h"
#include "DtmSpecific/menus/MenuTable.h"
#include "framework/foundation/StringUtilities.h"

using namespace MenuTables;

namespace
{
constexpr wchar_t MenuName[] = L"Dummy";
constexpr wchar_t TopLabel[] = L"Block Level UI";
constexpr long TopId = 1;
constexpr long TopHelpContext = 127;
constexpr bool HideNavigation = false;
constexpr bool InNavigation = true;

// Each page exists twice under one id; every user sees one of the two.
struct Variant
{
    PageUse use;
    UserRoleMask roles;
};
constexpr Variant Variants[] = {
    {PageUse::Screen,   RolePlanningEngineer                         },
    {PageUse::LookOnly, RoleOperator | RoleMaintenance | RoleObserver},
};

// Such as "FV-2107 (AO)", with the tag that was last read.
_bstr_t GetLabel(const BlockPage& page, const IParameters& dataSets)
{
    // Covers both the search for the tag parameter and the read of its value in the return
    // statement.
    const CAutoLock lock(*dataSets.GetLock());
    const CParameterBase* const tag = dataSets.Get(OnlineDataSet)->GetParameter(page.tag);
    // The tag is trimmed before the short name is added; without a tag parameter the label is just
    // " (AO)".
    return CStringUtilities::TrimRight(tag ? tag->GetEngineeringValue() : L"") + L" (" + page.shortName +
           L")";
}
}  // namespace

CBlockLevelMenuBuilder::CBlockLevelMenuBuilder(const IUIService& deviceService)
    : m_deviceService(deviceService)
{
}

CBlockLevelMenuBuilder::~CBlockLevelMenuBuilder() = default;

_bstr_t CBlockLevelMenuBuilder::BuildBlockLevelMenus(const IUserInformation& user)
{
    BuildMenu();
    return m_menu->GetLayoutDescription(user, MenuName, OnlineDataSet);
}

_bstr_t CBlockLevelMenuBuilder::GetLayoutDescription(const IUserInformation& user, long itemId)
{
    // A page may be asked for before the tree. A menu that exists is kept, even if a tag has
    // changed since.
    if (!m_menu) BuildMenu();
    return m_menu->GetDefaultLayoutDescription(user, MenuName, OnlineDataSet, itemId);
}

void CBlockLevelMenuBuilder::BuildMenu()
{
    const UIEnvironment& environment = m_deviceService.GetEnvironment();
    // Filled as a local and moved to m_menu at the end, so an exception halfway leaves the former
    // menu in place.
    auto menu = std::make_unique<CMenuBuilder>(environment);
    menu->SetBrandingManager(m_deviceService.GetBrandingManager());
    menu->SetCustomBuilderValue(m_deviceService.GetAgeLimit());

    menu->AddMenu(MenuName, HideNavigation);
    menu->AddMenuItem(TopId, TopLabel, TopLabel, InNavigation, TopHelpContext);
    for (const BlockPage& page : GetBlockPages())
    {
        const _bstr_t label = GetLabel(page, *environment.parameters);
        for (const Variant& variant : Variants)
        {
            menu->AddMenuItem(page.id, page.name, label, InNavigation, page.helpContextId);
            AddRows(*menu, page.rows, variant.use);
            menu->AddUserRoles(variant.roles);
            menu->EndMenuItem();
        }
    }
    // Closes the top item, which stays open during the loop so that the pages nest in it.
    menu->EndMenuItem();
    m_menu = std::move(menu);
}
