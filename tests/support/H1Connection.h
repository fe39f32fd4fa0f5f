#pragma once

#include <stdexcept>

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
        // Each has an apartment that offers an interface. Wine hangs at the 63rd of a process.
        static int connections = 0;
        if (++connections > 60) throw std::runtime_error("Too many connections for one test program.");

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
