#pragma once

#include <future>
#include <string>
#include <vector>

#include "bench/positioner/Positioner.h"
#include "platform/interfaces/FdtInterfaces.h"

namespace Bench
{
class CParentObject;

ITypeLibPtr LoadFdtLibrary();  // the type library of the FDT interfaces, as the bench registers it

// A parent communication DTM with a simulated positioner on its FF H1 segment:
//
//     Bench::CParent parent;
//     IFdtCommunicationPtr communication = parent.GetCommunication();
//     parent.Inject("ServiceError=603 FmsRead 1105");
//     parent.GetPositioner().SetNumber({1208, 2}, 75);
//
// It has an apartment of its own, so that nobody need dispatch messages for it. With PARENT_IN_FRAME=1 it
// lives in the thread that makes it, as most communication DTMs do in the frame's.
class CParent
{
public:
    CParent();
    ~CParent();  // serves COM calls until all clients are let go
    CParent(const CParent&) = delete;
    CParent& operator=(const CParent&) = delete;

    IFdtCommunicationPtr GetCommunication() const;  // for the calling thread, which has initialised COM
    CPositioner& GetPositioner() const;

    // Makes something go wrong (Faults.cpp has the list), so many times or until it is cleared.
    void Inject(const std::string& fault, unsigned times = 0);
    void ClearFaults();
    std::vector<std::string> GetUnusedFaults() const;  // no client asked for what they are meant for

    // The bus stands still from the next request for that service on, until one of the last two is called.
    void HoldAt(const std::string& service);
    bool IsHolding() const;
    void Resume();
    void EndConnections();  // soon; what still waits never reaches the positioner

    // What clients asked for since the last call: "Connect", "FmsInitiate FB_VFD", "FmsRead 1105" and so on.
    std::vector<std::string> TakeServices();

private:
    static unsigned WINAPI RunThread(void* parent);
    void StartThread();
    void StartHere();
    void Stop();

    const ITypeLibPtr m_library;  // unless somebody holds it, COM reads it anew for each proxy
    CParentObject* const m_object;
    std::promise<DWORD> m_cookie;  // of the object in the global interface table
    DWORD m_registration = 0;
    HANDLE m_thread = nullptr;
    HWND m_window = nullptr;  // has the timer of a parent without a thread
};
}  // namespace Bench
