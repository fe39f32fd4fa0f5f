#pragma once

#include <functional>
#include <memory>

#include "platform/com/Com.h"

// Does the waiting of a release, so that the frame's thread need not. First comes its work, which the owner
// has to outlive. Then comes a last call, for which nobody waits: the frame may release everything inside it.
// For the frame's thread.
class CReleaseThread
{
public:
    using Task = std::function<void()>;

    bool Start(Task work, Task lastCall);  // not during the former work; false: the system has no thread
    bool ReplaceLastCall(Task lastCall);   // false: there is no work that it could follow

    bool IsWorking() const;
    bool WaitForWork(DWORD milliseconds) const;  // pumps messages; false: it goes on

private:
    struct Run;
    std::shared_ptr<Run> m_run;  // the latest
};
