/*
 * Builds three menus through the menu builder: the device's page tree, an empty one and the print
 * page. The page table holds levels, not nesting, so the code turns levels into matched
 * AddMenuItem and EndMenuItem calls. The menus are defined one after the other, so an exception in
 * one leaves the later ones undefined.
 */
#include "DtmSpecific/menus/MenuInitializer.h"

#include "DeviceModel/ui/MenuDefinition.h"
#include "DtmSpecific/menus/MenuTable.h"
#include "framework/foundation/Guard.h"

using namespace MenuTables;

namespace
{
constexpr bool HideNavigation = false;
constexpr bool InNavigation = true;

void OpenPage(IMenuBuilder& builder, const DevicePage& page, const wchar_t* name, PageUse use)
{
    builder.AddMenuItem(page.id, name, page.label, InNavigation, NoHelpContext);
    AddRows(builder, {{Caption(page.label)}}, use);
    AddRows(builder, page.rows, use);
}

void DefineDeviceMenu(IMenuBuilder& builder)
{
    builder.AddMenu(DeviceMenuName, HideNavigation);
    int openPages = 0;
    for (const DevicePage& page : GetDevicePages())
    {
        // Closes items until the new page's parent is the innermost open one: with levels 1, 2, 2,
        // 1 the third page closes one item and the fourth closes two. A level may exceed the one
        // before by at most 1, or openPages stops matching the level.
        for (; openPages >= page.level; --openPages) builder.EndMenuItem();
        OpenPage(builder, page, page.label, PageUse::Screen);
        ++openPages;
    }
    for (; openPages > 0; --openPages) builder.EndMenuItem();
}

void DefineEmptyMenu(IMenuBuilder& builder)
{
    builder.AddMenu(L"", HideNavigation);
    builder.AddMenuItemAutoId(L"", L"", InNavigation);
    AddRows(builder, {{Gap}}, PageUse::Screen);
    builder.EndMenuItem();
}

void DefinePrintMenu(IMenuBuilder& builder)
{
    builder.AddMenu(PrintMenuName, HideNavigation);
    OpenPage(builder, GetPrintPage(), L"{online_review_print_Label}", PageUse::Print);
    builder.EndMenuItem();
}
}  // namespace

void CMenuInitializer::Initialize()
{
    const CLocation here("CMenuInitializer::Initialize");
    const auto define = [this]
    {
        DefineDeviceMenu(m_builder);
        DefineEmptyMenu(m_builder);
        DefinePrintMenu(m_builder);
    };
    Guard(here, [&] { Convert(here, define); });  // the log names the table as well as the place that failed
}
