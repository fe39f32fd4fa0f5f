/*
 * Computes where the controls of a page go from their sizes alone. Both functions walk the boxes
 * once in the order given and push one place per box, so a place belongs to the box with the same
 * index. The extent grows along the way and gives the page size once a right margin is added.
 */
#include "online_ui/views/LayoutArithmetic.h"

#include <algorithm>

namespace
{
constexpr long LeftMargin = 22;
constexpr long TopMargin = 20;
constexpr long RowGap = 8;
constexpr SIZE EmptyExtent = {LeftMargin, RowGap};

long GetColumnWidth(std::span<const LayoutBox> boxes, long column)
{
    long width = 0;
    for (const LayoutBox& box : boxes)
    {
        if (box.column == column) width = std::max(width, box.size.cx);
    }
    return width;
}
}  // namespace

Arrangement ArrangeInOneColumn(std::span<const LayoutBox> boxes)
{
    constexpr long GapInRow = 22;
    constexpr long RightMargin = 50;

    Arrangement page;
    SIZE extent = EmptyExtent;
    POINT next = {};  // beside the box before
    long nextRow = TopMargin;
    long rowGroup = 0;
    for (const LayoutBox& box : boxes)
    {
        // Only neighbours with the same group, other than 0, share a row. Two boxes of 100 by 20
        // in group 1 stand at (22, 20) and (144, 20), and the next row starts at 48.
        const bool joinsRow = box.groupType != 0 && box.groupType == rowGroup;
        const POINT position = joinsRow ? next : POINT{LeftMargin, nextRow};
        page.places.push_back({position, 0});

        const POINT end = {position.x + box.size.cx, position.y + box.size.cy};
        extent = {std::max(extent.cx, end.x), std::max(extent.cy, end.y)};
        next = {end.x + GapInRow, position.y};
        // The maximum keeps a low box from pulling the next row up into a taller one beside it.
        nextRow = std::max(nextRow, end.y + RowGap);
        rowGroup = box.groupType;
    }

    // A line that reached beyond the widest box would widen the page each time it is arranged.
    for (LayoutPlace& place : page.places) place.columnWidth = extent.cx - LeftMargin;
    page.pageSize = {extent.cx + RightMargin, extent.cy};
    return page;
}

Arrangement ArrangeInTwoColumns(std::span<const LayoutBox> boxes)
{
    constexpr long ColumnGap = 88;
    constexpr long RightMargin = 100;

    struct Column
    {
        long x;
        long width;
        long nextY = TopMargin;
    };
    Column left = {LeftMargin, GetColumnWidth(boxes, 0)};
    // With a left column 200 wide, the right one starts at 22 + 200 + 88 = 310 and the divider at
    // 266.
    Column right = {left.x + left.width + ColumnGap, GetColumnWidth(boxes, 1)};
    const auto getBottom = [&] { return std::max(left.nextY, right.nextY); };

    Arrangement page;
    SIZE extent = EmptyExtent;
    for (const LayoutBox& box : boxes)
    {
        // Both columns go on below the longer one, so that a new row starts level.
        if (box.isNewRow) left.nextY = right.nextY = getBottom();

        Column& column = box.column == 0 ? left : right;
        page.places.push_back({
            {column.x, column.nextY},
            column.width
        });
        column.nextY += box.size.cy + RowGap;
        extent = {std::max(extent.cx, column.x + box.size.cx), getBottom()};
    }

    const long middle = right.x - ColumnGap / 2;
    page.divider = {middle, TopMargin, middle + 2, getBottom()};  // a dark and a light line
    page.pageSize = {extent.cx + RightMargin, extent.cy};
    return page;
}
