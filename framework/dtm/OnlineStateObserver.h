#pragma once

#include <vector>

#include "framework/dtm/StateTracker.h"

class IFdtInterfaceAccess;
class INotificationSink;

// Reports how the connection to the device changes: to the frame application in the form of its FDT version,
// and to all user interfaces.
class COnlineStateObserver : public IStateObserver
{
public:
    void Initialize(CStateTracker& tracker, IFdtInterfaceAccess& frame, IDTMStatus& status,
                    INotificationSink& userInterfaces);
    void Terminate();  // while the tracker lives; the destructor does not unregister

    void OnStateChanged(DtmState previous, DtmState current, const _bstr_t& text) override;

private:
    void UseIDtmEvents(DtmState previous, DtmState current) const;
    void UseIDtmEvents2(DtmState previous, DtmState current, const _bstr_t& text) const;
    _bstr_t MakeTransitionDocument(DtmState previous, DtmState current, const _bstr_t& text) const;

    CStateTracker* m_tracker = nullptr;
    IFdtInterfaceAccess* m_frame = nullptr;
    IDTMStatus* m_status = nullptr;
    INotificationSink* m_userInterfaces = nullptr;
    std::vector<DWORD> m_registrations;
};
