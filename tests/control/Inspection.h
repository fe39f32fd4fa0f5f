#pragma once

#include <string>
#include <vector>

#include "platform/window/Window.h"

// What a technician would stumble over in the shown windows below a parent, one line for each flaw.
using Flaws = std::vector<std::string>;

Flaws FindCutTexts(HWND parent);      // labels, units, captions, values and the choices of lists
Flaws FindMissingTexts(HWND parent);  // a language key or a placeholder where words should stand
Flaws FindOverlaps(HWND page);

// Presses TAB once round, beginning at the page. An input counts as reached when it can then be seen.
Flaws FindUnreachedInputs(HWND page);
