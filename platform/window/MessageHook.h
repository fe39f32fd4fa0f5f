#pragma once

#include "platform/com/Com.h"
#include "platform/window/Callback.h"

// While it lives, the handler sees every message that the calling thread takes out of its queue, before the
// frame application does. It may change the message.
template <void (*Handler)(MSG&)>
class CMessageHook
{
public:
    CMessageHook() : m_hook(SetWindowsHookExW(WH_GETMESSAGE, Procedure, nullptr, GetCurrentThreadId())) {}
    CMessageHook(const CMessageHook&) = delete;
    CMessageHook& operator=(const CMessageHook&) = delete;
    ~CMessageHook()
    {
        if (m_hook) UnhookWindowsHookEx(m_hook);
    }

    bool IsInstalled() const { return m_hook; }

private:
    static LRESULT CALLBACK Procedure(int code, WPARAM removal, LPARAM message)
    {
        if (code >= 0 && (removal & PM_REMOVE))
            RunCallback([&] { Handler(*reinterpret_cast<MSG*>(message)); });
        return CallNextHookEx(nullptr, code, removal, message);
    }

    const HHOOK m_hook;
};
