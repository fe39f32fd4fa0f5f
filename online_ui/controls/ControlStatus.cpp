/*
 * Chooses the one state, icon and explanation to show for a value from all the conditions that
 * hold at once, by a table in order of precedence.
 */
#include "online_ui/controls/ControlStatus.h"

#include <algorithm>

namespace
{
struct Rule
{
    bool holds;
    ControlStatus status;
};
}  // namespace

// An unavailable value with an error is shown as not available, but as invalid once it is also
// modified. The last row holds for any condition, so the search finds a row and its result can be
// dereferenced.
ControlStatus GetControlStatus(const ControlCondition& condition)
{
    // An error with an empty reason still counts as invalid.
    const bool isInvalid = condition.error.has_value();

    // The first that holds decides. Nothing hides that a change is invalid.
    // clang-format off
    const Rule rules[] = {
        {isInvalid && condition.isModified, {StateInvalid,      IconInvalid,      {}}},
        {!condition.isAvailable,            {StateNotAvailable, IconNotAvailable, UITextValueNotAvailable}},
        {isInvalid,                         {StateInvalid,      IconInvalid,      {}}},
        {condition.isModified,              {StateModified,     IconModified,     UITextValueModified}},
        {condition.isDataSetValue,          {StateDataSetValue, IconDataSet,      UITextDataSetValue}},
        {condition.isRefreshing,            {StateRefreshing,   IconRefresh,      UITextValueRefreshing}},
        {true,                              {StateNormal,       IconEmpty,        {}}},
    };
    // clang-format on
    return std::ranges::find(rules, true, &Rule::holds)->status;
}
