#pragma once

#include <functional>

#include "framework/foundation/Handles.h"

namespace Threading
{
// Starts every thread of ours: COM is initialised on it (a single-threaded apartment unless "withCom" is
// false), it holds a reference on this module to its end, and what its body throws goes to the log. The
// handle is not valid when no thread could be started. Whoever starts a thread waits for its end, or closes
// the handle and shares nothing.
void BeginThread(CThreadHandle& thread, std::function<void()> body, bool withCom = true);
}  // namespace Threading
