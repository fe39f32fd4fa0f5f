#include "platform/com/CallScope.h"

#include <deque>
#include <utility>

namespace
{
thread_local unsigned t_depth;

// Owned: a thread_local with a destructor would hang the DLL.
thread_local std::deque<std::shared_ptr<void>>* t_kept;
}  // namespace

CCallScope::CCallScope()
{
    ++t_depth;
}

CCallScope::~CCallScope()
{
    // What ends may keep more. First in, first out, so a control ends after its pages.
    if (t_depth == 1 && t_kept)
    {
        while (!t_kept->empty())
        {
            const std::shared_ptr<void> ended = std::move(t_kept->front());
            t_kept->pop_front();
        }
        delete t_kept;
        t_kept = nullptr;
    }
    --t_depth;
}

void KeepForCall(std::shared_ptr<void> object)
{
    if (!t_depth) return;
    if (!t_kept) t_kept = new std::deque<std::shared_ptr<void>>;
    t_kept->push_back(std::move(object));
}
