#pragma once

#include "bench/positioner/Parent.h"
#include "framework/FF/CommunicationProvider.h"
#include "framework/FF/FFH1AccessSynchron.h"
#include "tests/support/FakeDTM.h"

// The access to the simulated positioner, set up as the DTM does it for its worker thread, which is this one.
class CH1Connection
{
public:
    CH1Connection()
    {
        provider.Initialize(&dtm, nullptr);
        provider.BeginOptimizedAccess();
        access.SetCommunicationProvider(&provider);
        access.SetTimeouts(30000, 30000, 30000);
        access.SetDeviceNodeId(32);
        access.SetVfdKind(L"FB_VFD", VfdKind::FunctionBlock);
        access.SetVfdKind(L"MG_VFD", VfdKind::Management);
    }
    ~CH1Connection() { provider.Terminate(); }

    Bench::CParent parent;
    CFakeDTM dtm{[this] { return parent.GetCommunication(); }};
    CCommunicationProvider provider;
    CFFH1AccessSynchron access;
};
