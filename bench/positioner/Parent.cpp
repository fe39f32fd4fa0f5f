/*
 * Hosts the simulated parent's COM object and settles which thread works through its answers. With
 * PARENT_IN_FRAME set, a timer on a message-only window drives the object in the creating thread;
 * otherwise a thread of its own runs the object's loop. Either way the interface is registered in
 * COM's global interface table, and GetCommunication turns the cookie from there into a pointer
 * for the calling thread. Stop halts the object first, then ends the thread or window, and
 * releases the object last.
 */
#include "bench/positioner/Parent.h"

#include <cstdio>
#include <cstdlib>
#include <process.h>

#include "bench/positioner/ParentObject.h"

namespace Bench
{
namespace
{
// COM keeps one such table per process, so a cookie registered through one pointer is valid
// through the next.
IGlobalInterfaceTablePtr GetInterfaceTable()
{
    IGlobalInterfaceTablePtr table;
    _com_util::CheckError(table.CreateInstance(CLSID_StdGlobalInterfaceTable, nullptr, CLSCTX_INPROC_SERVER));
    return table;
}

// The clients of a parent that has failed would wait for ever.
void RunOrEndProgram(CParentObject& object, void (CParentObject::*step)()) noexcept
{
    try
    {
        (object.*step)();
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "The simulated parent has failed: %s.\n", error.what());
        std::abort();
    }
}

// The timer's id is the object.
void CALLBACK OnTimer(HWND, UINT, UINT_PTR object, DWORD)
{
    RunOrEndProgram(*reinterpret_cast<CParentObject*>(object), &CParentObject::AnswerDue);
}
}  // namespace

ITypeLibPtr LoadFdtLibrary()
{
    constexpr GUID id = {
        0xa356a96d, 0x4dd6, 0x4fae, {0xa5, 0x98, 0xce, 0x23, 0x03, 0x9a, 0xdb, 0x5f}
    };
    ITypeLibPtr library;
    _com_util::CheckError(LoadRegTypeLib(id, 1, 20100, LOCALE_NEUTRAL, &library));
    return library;
}

CParent::CParent() : m_library(LoadFdtLibrary()), m_object(new CParentObject)
{
    // Only the presence of the variable counts: PARENT_IN_FRAME=0 also chooses the calling thread.
    if (_wgetenv(L"PARENT_IN_FRAME"))
        StartHere();
    else
        StartThread();
}

void CParent::StartThread()
{
    m_thread = reinterpret_cast<HANDLE>(_beginthreadex(nullptr, 0, RunThread, this, 0, nullptr));
    try
    {
        // Waits until RunThread has registered the object. A failure there is rethrown here, and
        // since no destructor runs after a constructor that throws, Stop has to be called by hand.
        m_registration = m_cookie.get_future().get();
    }
    catch (...)
    {
        Stop();
        throw;
    }
}

void CParent::StartHere()
{
    _com_util::CheckError(GetInterfaceTable()->RegisterInterfaceInGlobal(
        m_object, __uuidof(IFdtCommunication), &m_registration));
    m_window = CreateWindowW(L"STATIC", nullptr, 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr, nullptr, nullptr);
    // OnTimer runs only while this thread dispatches messages, so without them no answer comes.
    SetTimer(m_window, reinterpret_cast<UINT_PTR>(m_object), USER_TIMER_MINIMUM, OnTimer);
}

CParent::~CParent()
{
    Stop();
}

void CParent::Stop()
{
    m_object->Stop();
    if (m_thread)
    {
        DWORD index;  // clients on this thread are called meanwhile
        CoWaitForMultipleHandles(0, INFINITE, 1, &m_thread, &index);
        CloseHandle(m_thread);
    }
    else
    {
        // Takes the timer along, so OnTimer can't reach the object afterwards. Windows lets only
        // the creating thread destroy a window, so such a parent must end in the thread that made
        // it.
        DestroyWindow(m_window);
        GetInterfaceTable()->RevokeInterfaceFromGlobal(m_registration);
        // With a thread, Run does this at its end.
        m_object->LetGo();
    }
    m_object->Release();
}

unsigned WINAPI CParent::RunThread(void* parent)
{
    CParent& self = *static_cast<CParent*>(parent);
    // In the multithreaded apartment calls come in without a message loop, so Run may block in its
    // wait.
    CoInitializeEx(nullptr, COINIT_MULTITHREADED);
    try
    {
        // Lives inside the try, so that it is released before CoUninitialize.
        const IGlobalInterfaceTablePtr table = GetInterfaceTable();
        DWORD cookie;
        _com_util::CheckError(
            table->RegisterInterfaceInGlobal(self.m_object, __uuidof(IFdtCommunication), &cookie));
        // Lets StartThread return; from here on the constructor's thread and this one run side by
        // side.
        self.m_cookie.set_value(cookie);
        RunOrEndProgram(*self.m_object, &CParentObject::Run);
        table->RevokeInterfaceFromGlobal(cookie);
    }
    catch (...)
    {
        self.m_cookie.set_exception(std::current_exception());
    }
    CoUninitialize();
    return 0;
}

IFdtCommunicationPtr CParent::GetCommunication() const
{
    IFdtCommunicationPtr result;
    _com_util::CheckError(GetInterfaceTable()->GetInterfaceFromGlobal(
        m_registration, __uuidof(IFdtCommunication), reinterpret_cast<void**>(&result)));
    return result;
}

CPositioner& CParent::GetPositioner() const
{
    return m_object->GetPositioner();
}

void CParent::Inject(const std::string& fault, unsigned times)
{
    m_object->GetFaults().Add(fault, times);
}

void CParent::ClearFaults()
{
    m_object->GetFaults().Clear();
}

std::vector<std::string> CParent::GetUnusedFaults() const
{
    return m_object->GetFaults().GetUnused();
}

void CParent::HoldAt(const std::string& service)
{
    m_object->HoldAt(service);
}

bool CParent::IsHolding() const
{
    return m_object->IsHolding();
}

void CParent::Resume()
{
    m_object->Resume();
}

void CParent::EndConnections()
{
    m_object->EndConnections();
}

std::vector<std::string> CParent::TakeServices()
{
    return m_object->TakeServices();
}
}  // namespace Bench
