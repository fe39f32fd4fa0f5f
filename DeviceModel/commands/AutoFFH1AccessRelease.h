#pragma once

#include "framework/FF/FFH1AccessSynchron.h"
#include "framework/foundation/BaseException.h"

// Owns the access to the device to the end of its scope.
class CAutoFFH1AccessRelease
{
public:
    static constexpr DWORD UsualTimeout = 5000;  // milliseconds

    explicit CAutoFFH1AccessRelease(CFFH1AccessSynchron& access, DWORD timeout = UsualTimeout)
        : m_access(access), m_hasAccess(access.ObtainOwnership(timeout))
    {
    }
    CAutoFFH1AccessRelease(const CAutoFFH1AccessRelease&) = delete;
    CAutoFFH1AccessRelease& operator=(const CAutoFFH1AccessRelease&) = delete;
    ~CAutoFFH1AccessRelease()
    {
        if (m_hasAccess) m_access.ReleaseOwnership();
    }

    bool HasAccess() const { return m_hasAccess; }  // false: another thread did not let go in time
    void CheckAccess(const CLocation& here) const   // throws without it
    {
        if (!m_hasAccess) throw CBaseException(here, ErrorBusy, L"Cannot get access to synchronizer!");
    }

    // Connects if need be and gives what the work gives. What it throws counts as a failure of the
    // connection.
    template <class Work>
    auto Communicate(const CLocation& here, Work work) const
    {
        CheckAccess(here);
        try
        {
            if (!m_access.IsConnected()) m_access.Connect();
            return work();
        }
        catch (...)
        {
            m_access.CountFailures(1);
            throw;
        }
    }

private:
    CFFH1AccessSynchron& m_access;
    const bool m_hasAccess;
};
