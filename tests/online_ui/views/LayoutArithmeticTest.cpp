/*
 * Checks the placing of boxes in one or two columns by plain numbers, without any window. Each
 * table row goes through one of the two arranging functions, and Describe turns the result into a
 * text, so a single comparison covers positions, column widths and the size of the page.
 */
#include "online_ui/views/LayoutArithmetic.h"

#include <gtest/gtest.h>

namespace
{
struct Case
{
    const char* name;
    std::vector<LayoutBox> boxes;
    const char* expected;
};

// "x,y:column width" for each box, then the size of the page.
std::string Describe(const Arrangement& page)
{
    std::ostringstream text;
    for (const LayoutPlace& place : page.places)
        text << place.position.x << ',' << place.position.y << ':' << place.columnWidth << ' ';
    text << page.pageSize.cx << 'x' << page.pageSize.cy;
    return text.str();
}

// Group 0 means no group: such boxes get a row each.
LayoutBox InGroup(long group, long width, long height)
{
    return {
        .size = {width, height},
          .groupType = group
    };
}

LayoutBox Below(long column, long width, long height)
{
    return {
        .size = {width, height},
          .column = column
    };
}

LayoutBox Beside(long column, long width, long height)
{
    return {
        .size = {width, height},
          .column = column, .isNewRow = false
    };
}
}  // namespace

// Rows are 8 apart: 20 + 21 + 8 = 49, then 49 + 40 + 8 = 97. Within a group the gap is 22, so
// widths 50 and 60 make a column of 132. Groups join only neighbouring boxes.
TEST(LayoutArithmetic, StacksOneColumn)
{
    // clang-format off
    const Case cases[] = {
        {"empty", {}, "72x8"},
        {"rows", {InGroup(0, 100, 21), InGroup(0, 300, 40), InGroup(0, 100, 21)},
         "22,20:300 22,49:300 22,97:300 372x118"},
        {"a group shares a row as high as its tallest", {InGroup(3, 50, 40), InGroup(3, 60, 20), InGroup(0, 10, 10)},
         "22,20:132 94,20:132 22,68:132 204x78"},
        {"another group, another row", {InGroup(3, 50, 20), InGroup(4, 50, 20)},
         "22,20:50 22,48:50 122x68"},
        {"an interrupted group", {InGroup(3, 50, 20), InGroup(0, 50, 20), InGroup(3, 50, 20)},
         "22,20:50 22,48:50 22,76:50 122x96"},
        {"columns do not count", {Below(0, 50, 20), Beside(1, 50, 20)},
         "22,20:50 22,48:50 122x68"},
    };
    // clang-format on
    for (const Case& c : cases) EXPECT_EQ(Describe(ArrangeInOneColumn(c.boxes)), c.expected) << c.name;
}

// Each column runs on by itself until a new row, which starts below the taller one: 20 + 50 + 8 =
// 78. A box beside, in the left column, follows at 48 already.
TEST(LayoutArithmetic, FillsTwoColumns)
{
    // clang-format off
    const Case cases[] = {
        {"empty", {}, "122x8"},
        {"side by side", {Below(0, 200, 20), Beside(1, 100, 50), Beside(0, 50, 10)},
         "22,20:200 310,20:100 22,48:200 510x78"},
        {"a new row starts below both", {Below(0, 200, 20), Beside(1, 100, 50), Below(0, 50, 10), Below(1, 10, 10)},
         "22,20:200 310,20:100 22,78:200 310,96:100 510x114"},
        {"a third column is the right one, but not its measure", {Below(1, 100, 20), Beside(2, 300, 20)},
         "110,20:100 110,48:100 510x76"},
    };
    // clang-format on
    for (const Case& c : cases) EXPECT_EQ(Describe(ArrangeInTwoColumns(c.boxes)), c.expected) << c.name;
}
