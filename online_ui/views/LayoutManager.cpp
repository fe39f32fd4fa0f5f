/*
 * Puts a page's controls in their places. Each Arrange starts from the items in the order they
 * were added. The two column layouts measure them into boxes, let the arithmetic work out a page
 * without scrolling, then move the items with the scroll offset taken off. The dummy layout only
 * measures. All three end by telling the view the unscrolled extent.
 */
#include "online_ui/views/LayoutManager.h"

#include "framework/foundation/StringUtilities.h"
#include "online_ui/views/LayoutArithmetic.h"
#include "platform/window/Window.h"

#include <algorithm>

namespace
{
// Box i belongs to item i. Place relies on the same order when it reads the places back by index.
std::vector<LayoutBox> Measure(const std::vector<ILayoutItem*>& items)
{
    std::vector<LayoutBox> boxes;
    for (const ILayoutItem* item : items)
        boxes.push_back({item->GetSize(), item->GetGroupType(), item->GetColumn(), item->IsNewRow()});
    return boxes;
}

// Needs a place for each item. With a place at (10, 250) and a scroll offset of (0, 100), the item
// goes to (10, 150).
void Place(const std::vector<ILayoutItem*>& items, const Arrangement& page, POINT scrollOffset)
{
    for (size_t i = 0; i < items.size(); ++i)
    {
        const LayoutPlace& place = page.places[i];
        items[i]->MoveTo(place.position.x - scrollOffset.x, place.position.y - scrollOffset.y);
        items[i]->OnMoved();
        items[i]->SetLayoutWidth(place.columnWidth);
    }
}
}  // namespace

void CSingleColumnLayout::Arrange(POINT scrollOffset)
{
    const Arrangement page = ArrangeInOneColumn(Measure(m_items));
    Place(m_items, page, scrollOffset);
    m_view.SetScrollSize(page.pageSize);
}

void CDoubleColumnLayout::Arrange(POINT scrollOffset)
{
    Arrangement page = ArrangeInTwoColumns(Measure(m_items));
    Place(m_items, page, scrollOffset);

    if (m_hasDivider)
    {
        constexpr DWORD style = WS_VISIBLE | WS_CLIPSIBLINGS | SS_ETCHEDVERT;
        // Made at the first Arrange and only moved by later ones, so repeated layouts do not pile
        // up dividers.
        if (!m_divider)
            m_divider = CreateChildWindow(m_view.GetHwnd(), {.className = WC_STATIC, .style = style});
        // The divider scrolls with the items; the page size stays unscrolled.
        OffsetRect(&page.divider, -scrollOffset.x, -scrollOffset.y);
        SetWindowBounds(m_divider, page.divider);
    }
    m_view.SetScrollSize(page.pageSize);
}

void CDummyLayout::Arrange(POINT)
{
    for (const ILayoutItem* item : m_items)
    {
        const POINT position = item->GetPosition();
        const SIZE size = item->GetSize();
        // An item at (100, 50) of size 80 by 20 raises the extent to at least (180, 70).
        m_extent = {std::max(m_extent.cx, position.x + size.cx), std::max(m_extent.cy, position.y + size.cy)};
    }
    m_view.SetScrollSize(m_extent);
}

std::unique_ptr<ILayoutManager> CLayoutManagerFactory::CreateLayoutManager(const _bstr_t& name,
                                                                           IApplicationViewLayout& view,
                                                                           bool hasVerticalDivider)
{
    if (ToView(name) == L"SingleColumnLayout") return std::make_unique<CSingleColumnLayout>(view);
    if (ToView(name) == L"DummyLayout") return std::make_unique<CDummyLayout>(view);
    // Past this line only the double column is left, the one layout that heeds the divider flag.
    if (ToView(name) != L"DoubleColumnLayout") return nullptr;

    auto layout = std::make_unique<CDoubleColumnLayout>(view);
    layout->SetVerticalDivider(hasVerticalDivider);
    return layout;
}
