#pragma once

#include <span>
#include <string_view>

#include "framework/foundation/Logger.h"

// The selection finds something; where values are given, one of them.
struct FilterCondition
{
    const wchar_t* selection;
    std::span<const std::wstring_view> values = {};
};

// One change that turns a document of FDT 1.2.1 into one of FDT 1.2.
struct FilterStep
{
    enum Take
    {
        All,
        First,
        AllButFirst,
        TheOne,      // the first; that there is none is an error
        InnerFirst,  // all, from the end: a rewritten element takes its rewritten children along
    };

    enum class Action
    {
        RemoveAttribute,  // that of this name
        RemoveElement,
        CopyValue,  // the source's, if there is one, into the attribute of this name
        RunSteps,
        Rewrite,  // a copy of this name goes through the steps and takes the element's place
        FilterDeviceType,
    };

    Take take;
    const wchar_t* selection;
    Action action;
    const wchar_t* name = nullptr;
    const wchar_t* source = nullptr;
    std::span<const FilterStep> steps = {};
    const FilterCondition* when = nullptr;  // asked of each node that is taken
    LogLevel level = LOG_LEVEL_INFO;
};

extern const std::span<const FilterStep> ParameterDocumentSteps;
extern const std::span<const FilterStep> InformationDocumentSteps;
extern const std::span<const FilterStep> FunctionsDocumentSteps;
extern const std::span<const FilterStep> DeviceTypeSteps;
