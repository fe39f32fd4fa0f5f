#include "framework/dtm/BlockingWork.h"

#include <algorithm>
#include <map>
#include <vector>

#include "framework/foundation/LogicalThreadLock.h"
#include "framework/foundation/MessagePump.h"

namespace
{
// Counted, not timed: a dialog that is served between two looks takes as long as the user likes.
constexpr int Looks = 150;
constexpr DWORD LookInterval = 20;  // milliseconds

// Of all DTM objects: the frame may release one inside the call that is marked.
CCriticalSection g_section;
std::vector<const CBlockingWork*> g_underWay;
std::map<ULONGLONG, DWORD> g_standingCalls;  // the calling thread, by the number of the call
ULONGLONG g_callCount = 0;

bool StandsInCall(DWORD thread, ULONGLONG latest)
{
    return std::any_of(g_standingCalls.begin(), g_standingCalls.upper_bound(latest),
                       [thread](const auto& call) { return call.second == thread; });
}
}  // namespace

CBlockingWork::CBlockingWork(const IDTMStatus& dtm)
    : m_dtm(&dtm), m_thread(GetCurrentThreadId()), m_logicalThread(GetCurrentLogicalThreadId())
{
    const CAutoLock lock(g_section);
    g_underWay.push_back(this);
}

CBlockingWork::~CBlockingWork()
{
    const CAutoLock lock(g_section);
    std::erase(g_underWay, this);
}

// The logical thread tells, unless the frame has let a third party's call in between. So a call that was
// under way already counts as well, if pumping does not end it: it is not waiting for its turn, but being
// served.
bool CBlockingWork::WaitsForThisThread(const IDTMStatus& dtm)
{
    const GUID chain = GetCurrentLogicalThreadId();
    ULONGLONG latest = 0;
    for (int look = 0; look < Looks; ++look)
    {
        if (look) WaitWithMessagePump(0, nullptr, false, LookInterval);

        const CAutoLock lock(g_section);
        if (!look) latest = g_callCount;
        bool stands = false;
        for (const CBlockingWork* const work : g_underWay)
        {
            if (work->m_dtm != &dtm || work->m_thread == GetCurrentThreadId()) continue;
            if (work->m_logicalThread == chain) return true;
            stands = stands || StandsInCall(work->m_thread, latest);
        }
        if (!stands) return false;
    }
    return true;
}

CStandingCall::CStandingCall()
{
    const CAutoLock lock(g_section);
    m_number = ++g_callCount;
    g_standingCalls[m_number] = GetCurrentThreadId();
}

CStandingCall::~CStandingCall()
{
    const CAutoLock lock(g_section);
    g_standingCalls.erase(m_number);
}
