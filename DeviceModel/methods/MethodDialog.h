#pragma once

#include <optional>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Handles.h"

class CBuiltInUIBase;
class CMethodEnvironment;

// Where a method's thread and the user meet: pages go out, answers and a cancel come in from another thread.
// A cancel is kept until the next page or wait, which then throws cancel_exception.
class CMethodDialog
{
public:
    explicit CMethodDialog(const CMethodEnvironment& environment) : m_environment(environment) {}

    // On the method's thread. Without a name the pages go to all user interfaces.
    void SetUIName(const _bstr_t& name) { m_userInterface = name; }
    void ForgetCancel();
    void Run(CBuiltInUIBase& page);  // sends it, waits, and executes it
    void Send(const CBuiltInUIBase& page) const;
    void Wait(DWORD milliseconds);

    // On any thread. An answer that is no XML throws, and the page goes on waiting.
    void SetResponse(const _bstr_t& answer);
    void SignalAbort();

private:
    class COpenPage;
    class CWakeUp;

    _bstr_t WaitForAnswer();
    void ThrowIfCancelled();

    const CMethodEnvironment& m_environment;
    _bstr_t m_userInterface;

    CCriticalSection m_section;  // for all below
    const CBuiltInUIBase* m_page = nullptr;
    std::optional<_bstr_t> m_answer;
    bool m_isCancelled = false;
    Threading::CEvent* m_wakeUp = nullptr;  // during a wait only: a frame holds thousands of idle methods
};
