#pragma once

#include <memory>

#include "platform/com/CallScope.h"
#include "platform/window/Window.h"

// As the product removes a part of its user interface: the windows go at once, the object with the call under
// way.
template <class Part>
void Remove(std::unique_ptr<Part>& part)
{
    if constexpr (requires { part->Close(); })
        part->Close();  // a page
    else if constexpr (requires { part->GetControlId(); })
        part->Destroy();
    else
        DestroyWindow(part->GetHandle());  // an area
    KeepForCall(std::move(part));
}
