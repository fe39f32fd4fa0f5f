#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/com/Com.h"

namespace Bench
{
// What a DTM has asked of the frame or told it. Methods have the names of the interfaces; that of
// IFrameScanEvents is "OnFrameScanResponse". Texts are UTF-8, flags "true", "false" or, if neither, a number.
struct Call
{
    std::string method;
    std::vector<std::string> arguments;  // without the DTM's own system tag, which the frame checks

    std::string ToString() const;  // "LockDataSet", "OnProgress(Loading, 50, true)"
};

// The frame's answer. A call that is refused or fails has no effect, but what the DTM gives back counts as
// given back.
struct Reply
{
    HRESULT result = S_OK;
    bool accepted = true;  // else the flag is VARIANT_FALSE, the text empty and the object null
    std::string text;      // what the frame would say, for methods that give a text
};

// Runs inside the call. It may change the reply, call the DTM and use the frame.
using Handler = std::function<void(const Call& call, Reply& reply)>;
}  // namespace Bench
