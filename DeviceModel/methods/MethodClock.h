#pragma once

#include "framework/foundation/MessagePump.h"

// All time that a method waits passes through here.
class IMethodClock
{
public:
    virtual ~IMethodClock() = default;
    // Ends early when the event is set, and leaves the event as it is.
    virtual void Wait(DWORD milliseconds, HANDLE cancelEvent) = 0;
};

class CSystemClock : public IMethodClock
{
public:
    void Wait(DWORD milliseconds, HANDLE cancelEvent) override
    {
        WaitForHandleWithMessagePump(cancelEvent, milliseconds);
    }
};
