#pragma once

#include <gtest/gtest.h>

#include "bench/frame/Frame.h"

// The frame for tests: each breach that the test has not taken fails it.
class CStrictFrame : public Bench::CFrame
{
public:
    using CFrame::CFrame;

    ~CStrictFrame()
    {
        Close();
        for (const std::string& breach : TakeBreaches()) ADD_FAILURE() << "The frame complains: " << breach;
    }
};
