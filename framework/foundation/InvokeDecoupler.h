#pragma once

#include "platform/com/Com.h"

// Work for a thread of its own.
class IDecoupledFunctionObject
{
public:
    virtual ~IDecoupledFunctionObject() = default;
    virtual void Execute() = 0;
};

class CInvokeDecoupler
{
public:
    virtual ~CInvokeDecoupler() = default;

    // The new thread owns the object and deletes it. False: no thread; the object stays with the caller.
    bool ExecuteAsync(IDecoupledFunctionObject* object);

    static DWORD WaitWithMessagePump(DWORD count, const HANDLE* handles, bool waitForAll, DWORD milliseconds);
    static bool WaitForHandle(HANDLE handle, DWORD milliseconds);
};
