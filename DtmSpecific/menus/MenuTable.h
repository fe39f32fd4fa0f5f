#pragma once

#include <span>

#include "DeviceModel/parameters/ParameterTypes.h"

class IMenuBuilder;

// The pages of the menus as data: a row for each control, from the top. A text in braces is a language key.
namespace MenuTables
{
// One list of rows can give several pages.
enum class PageUse
{
    Screen,
    Print,     // has no help
    LookOnly,  // on the screen, for a user who may change nothing
};

struct Row
{
    enum class Kind
    {
        Parameter,
        ReadOnly,
        ReadOnlyOnScreen,
        Caption,
        GapInPrint,
        Button,
        NewRow,
        NextColumn,
    };

    Kind kind;
    ParameterID parameter = 0;
    const wchar_t* text = L"";
    const wchar_t* help = L"";
};

// Editable as far as the parameter itself is.
constexpr Row Parameter(ParameterID id)
{
    return {Row::Kind::Parameter, id};
}
constexpr Row ReadOnly(ParameterID id)
{
    return {Row::Kind::ReadOnly, id};
}
constexpr Row ReadOnlyOnScreen(ParameterID id)
{
    return {Row::Kind::ReadOnlyOnScreen, id};
}
constexpr Row Caption(const wchar_t* text, const wchar_t* help = L"")
{
    return {.kind = Row::Kind::Caption, .text = text, .help = help};
}
constexpr Row Button(const wchar_t* methodName)
{
    return {.kind = Row::Kind::Button, .text = methodName};
}
constexpr Row Gap = Caption(L"");  // between two groups
constexpr Row GapInPrint = {Row::Kind::GapInPrint};

// Either one gives its page two columns.
constexpr Row NewRow = {Row::Kind::NewRow};
constexpr Row NextColumn = {Row::Kind::NextColumn};

void AddRows(IMenuBuilder& builder, std::span<const Row> rows, PageUse use);  // to the current item

// A page of the device's own tree. Its label comes first, as a caption; without rows the device's picture
// follows.
struct DevicePage
{
    int level;  // 1 is the top; a page stands under the last one of the level above
    long id;
    const wchar_t* label;
    std::span<const Row> rows;
};

// The page that lists all parameters of a block.
struct BlockPage
{
    long id;
    const wchar_t* name;
    const wchar_t* shortName;  // follows the block's tag in the label
    ParameterID tag;
    long helpContextId;
    std::span<const Row> rows;
};

// Both in the order of the navigation tree.
std::span<const DevicePage> GetDevicePages();
std::span<const BlockPage> GetBlockPages();

const DevicePage& GetPrintPage();
}  // namespace MenuTables
