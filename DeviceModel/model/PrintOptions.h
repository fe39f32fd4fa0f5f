#pragma once

#include <functional>
#include <memory>
#include <span>

#include "DeviceModel/parameters/ParameterTypes.h"
#include "framework/dtm/UserInfo.h"

// A label or a range that a parameter has on paper. The parameter itself is not touched.
struct PrintedLabel
{
    ParameterID id;
    const wchar_t* key;
};

struct PrintedRange
{
    ParameterID firstId;
    ParameterID lastId;
    double minimum;  // in the units that are shown
    double maximum;
};

// How the pages of a user interface are printed.
struct PrintOptions
{
    bool online = false;  // what they show of the online data set is read first
    CUserInfo user = {};  // whose pages they are

    // Reads a dynamic parameter that has no read command, where there is another way. False: it has failed.
    std::function<bool(ParameterID)> readItem = [](ParameterID) { return true; };
    std::function<bool()> isCancelled = [] { return false; };  // ends the reading like a failure
    // As long as its answer lives, the data set is locked and holds no open edit.
    std::function<std::shared_ptr<void>()> withoutEdits = [] { return nullptr; };

    std::span<const PrintedLabel> labels = {};
    std::span<const PrintedRange> ranges = {};
};
