#pragma once

#include "framework/foundation/AutoLock.h"

// Stands before the worker's queue. While the DTM lets go, nobody queues a request or starts the thread
// again.
class CWorkerGate
{
public:
    // The gate is open while none of these holds.
    enum Reason : unsigned
    {
        CommunicationEnds = 1,  // from PrepareToReleaseCommunication to ReleaseCommunication
        ReleaseThreadWorks = 2,
        DTMEnds = 4,  // from PrepareToRelease on
    };

    void Close(Reason reason)
    {
        const CAutoLock lock(m_section);
        m_reasons |= reason;
    }
    void Open(Reason reason)
    {
        const CAutoLock lock(m_section);
        m_reasons &= ~reason;
    }
    bool IsClosedFor(Reason reason) const { return (GetReasons() & reason) != 0; }
    bool IsOpen() const { return !GetReasons(); }

    // Takes the step if the gate is open, which it stays meanwhile. The step neither waits nor calls out.
    template <class Step>
    void Pass(Step step) const
    {
        const CAutoLock lock(m_section);
        if (!m_reasons) step();
    }

private:
    unsigned GetReasons() const
    {
        const CAutoLock lock(m_section);
        return m_reasons;
    }

    mutable CCriticalSection m_section;
    unsigned m_reasons = 0;
};
