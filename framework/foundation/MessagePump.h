#pragma once

#include "platform/com/Com.h"

// Waits for a thread that must go on serving its windows and COM calls. Keyboard and mouse input is thrown
// away meanwhile. A WM_QUIT that arrives is posted again when the whole wait is over.

void PumpWaitingMessages();
DWORD WaitWithMessagePump(DWORD count, const HANDLE* handles, bool waitForAll, DWORD milliseconds);
bool WaitForHandleWithMessagePump(HANDLE handle, DWORD milliseconds);

// Keeps a WM_QUIT for the end of a wait that pumps in several steps. The functions above use it themselves.
class CQuitKeeper
{
public:
    CQuitKeeper();
    CQuitKeeper(const CQuitKeeper&) = delete;
    CQuitKeeper& operator=(const CQuitKeeper&) = delete;
    ~CQuitKeeper();  // the outermost one on its thread posts WM_QUIT again, once, with its exit code
};
