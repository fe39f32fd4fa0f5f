#pragma once

#include "online_ui/common/ApplicationView.h"
#include "online_ui/common/IconCache.h"
#include "online_ui/common/TextResource.h"

#include <optional>

// All that bears on the icon beside a value.
struct ControlCondition
{
    bool isAvailable = true;
    std::optional<_bstr_t> error;  // why the value is invalid; the reason may be empty
    bool isModified = false;
    bool isDataSetValue = false;
    bool isRefreshing = false;
};

struct ControlStatus
{
    ControlState state;
    IconId icon;
    std::optional<UITextId> explanation;  // an invalid value has its reason instead
};

ControlStatus GetControlStatus(const ControlCondition& condition);
