#pragma once

#include <span>

#include "DeviceModel/parameters/ParameterTypes.h"

// Parameters of a block that the device publishes together. The first one is ST_REV; wherever it stands
// again, another object begins, with the next index.
struct FFViewRow
{
    const wchar_t* name;
    std::span<const ParameterID> members;  // without the block
};

struct FFBlockRow
{
    ParameterID firstId;  // added to the ids of the members
    WORD blockIndex;
    WORD viewsIndex;                   // of the first view object; the others follow
    std::span<const FFViewRow> views;  // 1 to 4
};

// The blocks of the device and their views, in the order of their declaration.
std::span<const FFBlockRow> GetViewTable();
