#pragma once

#include <source_location>

#include <gtest/gtest.h>

#include "bench/frame/Wait.h"

// For a change that no event announces. Serves COM calls meanwhile; a wait in vain fails the test.
template <class Condition>
void WaitUntil(Condition condition, std::source_location place = std::source_location::current())
{
    if (!Bench::WaitUntil(condition)) ADD_FAILURE_AT(place.file_name(), place.line()) << "Waited in vain";
}
