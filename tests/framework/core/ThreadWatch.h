/*
 * Redirects the program's import entry for _beginthreadex to Begin as long as a CThreadWatch
 * exists. Begin runs on whichever thread starts another, finds the object through s_watch, passes
 * the call on to the saved function and keeps a handle of its own for each thread. The count
 * methods read that list under the same mutex.
 */
#pragma once

#include <process.h>

#include <atomic>
#include <mutex>
#include <vector>

#include "framework/foundation/Handles.h"

// The program's entry in its import table.
extern "C" decltype(&_beginthreadex) __MINGW_IMP_SYMBOL(_beginthreadex);

// While it lives it sees each thread that the product starts, but none of COM's, and can refuse them.
class CThreadWatch
{
public:
    CThreadWatch()
    {
        s_watch = this;
        Redirect(Begin);
    }
    CThreadWatch(const CThreadWatch&) = delete;
    CThreadWatch& operator=(const CThreadWatch&) = delete;
    ~CThreadWatch() { Redirect(m_begin); }

    std::atomic<bool> refuses = false;

    size_t CountStarted()
    {
        const std::lock_guard lock(m_mutex);
        return m_threads.size();
    }
    size_t CountRunning()
    {
        const std::lock_guard lock(m_mutex);
        size_t count = 0;
        for (const auto& thread : m_threads)
            count += WaitForSingleObject(thread.GetHandle(), 0) == WAIT_TIMEOUT;
        return count;
    }

private:
    static void Redirect(decltype(&_beginthreadex) begin)
    {
        // The page of the entry may be read-only, so it is made writable for the one assignment;
        // the second call puts back the protection saved here.
        DWORD protection;
        VirtualProtect(&s_import, sizeof begin, PAGE_READWRITE, &protection);
        s_import = begin;
        VirtualProtect(&s_import, sizeof begin, protection, &protection);
    }

    static uintptr_t Begin(void* security, unsigned stack, unsigned(__stdcall* procedure)(void*),
                           void* argument, unsigned flags, unsigned* id)
    {
        // Zero is how _beginthreadex itself reports a failure.
        if (s_watch->refuses) return 0;
        const std::lock_guard lock(s_watch->m_mutex);
        const uintptr_t thread = s_watch->m_begin(security, stack, procedure, argument, flags, id);
        // A separate handle can still be waited on after the starter has closed its own.
        s_watch->m_threads.emplace_back().Attach(OpenThread(SYNCHRONIZE, FALSE, *id), *id);
        return thread;
    }

    static constexpr auto& s_import = __MINGW_IMP_SYMBOL(_beginthreadex);
    static inline CThreadWatch* s_watch = nullptr;
    // Initialised before the constructor's body redirects the entry, so it holds the function
    // found there.
    const decltype(&_beginthreadex) m_begin = s_import;
    std::mutex m_mutex;
    std::vector<Threading::CThreadHandle> m_threads;
};
