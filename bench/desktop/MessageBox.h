#pragma once

#include <string>

#include "bench/frame/Documents.h"

namespace Bench
{
// Asks the user what a DTM wants to know, and gives the button: "buttonYes".
std::string ShowMessageBox(HWND owner, const UserMessage& message);
}  // namespace Bench
