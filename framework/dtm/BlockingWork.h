#pragma once

#include "platform/com/Com.h"

class IDTMStatus;

// Marks, to the end of its scope, work before whose end the worker of a DTM takes no further request. When
// such work calls the frame, a call that the frame makes from in there must not wait for the worker.
class CBlockingWork
{
public:
    explicit CBlockingWork(const IDTMStatus& dtm);
    CBlockingWork(const CBlockingWork&) = delete;
    CBlockingWork& operator=(const CBlockingWork&) = delete;
    ~CBlockingWork();  // the DTM may be gone

    // Such work of another thread stands in a call that the calling thread is serving. May pump messages for
    // a few seconds to find that out.
    static bool WaitsForThisThread(const IDTMStatus& dtm);

private:
    const IDTMStatus* const m_dtm;
    const DWORD m_thread;
    const GUID m_logicalThread;
};

// Marks, to the end of its scope, a call of this thread to the frame application.
class CStandingCall
{
public:
    CStandingCall();
    CStandingCall(const CStandingCall&) = delete;
    CStandingCall& operator=(const CStandingCall&) = delete;
    ~CStandingCall();

private:
    ULONGLONG m_number;
};
