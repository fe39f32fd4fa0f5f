#pragma once

#include <string>
#include <vector>

#include "platform/window/Window.h"

// What a technician would stumble over in the shown windows below a parent, one line for each flaw.
using Flaws = std::vector<std::string>;

// Labels, units, captions, values and choices that are cut off, or show a language key or a placeholder.
Flaws FindBadTexts(HWND parent);

Flaws FindOverlaps(HWND page);
Flaws FindUnreachedInputs(HWND page);  // by TAB; moves the focus
