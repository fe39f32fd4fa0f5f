/*
 * Gives tests a fake DTM with its own recording frame. The frame's container is registered in the
 * global interface table, and every getter for a frame interface fetches it by cookie, so each
 * caller gets a pointer for its own thread.
 */
#pragma once

#include <utility>

#include "framework/foundation/GIT.h"
#include "tests/support/FakeDTM.h"
#include "tests/support/StrictFrame.h"

// The status of a DTM that reaches its frame from any thread.
class CFramedDTM : public CFakeDTM
{
public:
    CFramedDTM() : CFakeDTM(nullptr) {}
    ~CFramedDTM() override { LeaveFrame(); }

    // Clears the cookie as it revokes, so the destructor does not revoke the same registration
    // again after an explicit call.
    void LeaveFrame() { CGIT::GetInstance().RevokeInterface(std::exchange(m_cookie, 0)); }

    IFdtContainerPtr GetContainer() const override
    {
        return CGIT::GetInstance().Get<IFdtContainer>(m_cookie);
    }
    IDtmEventsPtr GetDtmEvents() const override { return GetContainer(); }
    IDtmEvents2Ptr GetDtmEvents2() const override { return GetContainer(); }
    IFrameScanEventsPtr GetScanEvents() const override { return GetContainer(); }
    IDtmAuditTrailEventsPtr GetAuditTrailEvents() const override { return GetContainer(); }
    _bstr_t GetSystemTag() const override { return frame.GetSystemTag(); }
    long GetFdtVersion() const override { return fdtVersion; }

    // Must stay before m_cookie, whose initializer asks it for the container.
    CStrictFrame frame;
    FdtVersion fdtVersion = FdtVersion_1_2;

private:
    DWORD m_cookie = CGIT::GetInstance().RegisterInterface(frame.GetContainer(), __uuidof(IFdtContainer));
};
