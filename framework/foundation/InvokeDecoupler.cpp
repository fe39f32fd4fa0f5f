/*
 * Runs a function object on a new thread and forwards waits to the functions of the message pump.
 * The local thread handle closes on return while the thread goes on.
 */
#include "framework/foundation/InvokeDecoupler.h"

#include <memory>

#include "framework/foundation/Guard.h"
#include "framework/foundation/MessagePump.h"
#include "framework/foundation/Thread.h"

bool CInvokeDecoupler::ExecuteAsync(IDecoupledFunctionObject* object)
{
    if (!object) return false;

    Threading::CThreadHandle thread;
    Threading::BeginThread(thread,
                           [object]
                           {
                               // Ownership begins only inside the thread. If none starts, the
                               // caller still owns the object; if Execute throws, Guard logs it
                               // and the object is still deleted.
                               const std::unique_ptr<IDecoupledFunctionObject> owned(object);
                               Guard("CInvokeDecoupler::ExecuteAsync", [&] { owned->Execute(); });
                           });
    return thread.IsValid();
}

DWORD CInvokeDecoupler::WaitWithMessagePump(DWORD count, const HANDLE* handles, bool waitForAll,
                                            DWORD milliseconds)
{
    // The leading :: selects the free function; without it this method would call itself without
    // end.
    return ::WaitWithMessagePump(count, handles, waitForAll, milliseconds);
}

bool CInvokeDecoupler::WaitForHandle(HANDLE handle, DWORD milliseconds)
{
    return WaitForHandleWithMessagePump(handle, milliseconds);
}
