#pragma once

#include "platform/com/Com.h"

#include <span>
#include <vector>

// Where the controls of a page stand. All numbers are pixels on the whole page, whatever part of it is
// visible.

struct LayoutBox
{
    SIZE size;
    long groupType = 0;    // in one column
    long column = 0;       // in two: any but 0 is the right one
    bool isNewRow = true;  // in two: it starts below both
};

struct LayoutPlace
{
    POINT position;
    long columnWidth;  // how far a line in it may stretch
};

struct Arrangement
{
    std::vector<LayoutPlace> places;  // one for each box
    SIZE pageSize = {};
    RECT divider = {};  // between two columns
};

Arrangement ArrangeInOneColumn(std::span<const LayoutBox> boxes);
Arrangement ArrangeInTwoColumns(std::span<const LayoutBox> boxes);
