#include "framework/foundation/Thread.h"

#include <process.h>

#include <memory>

#include "framework/foundation/Guard.h"

namespace
{
// A 32-bit frame has address space for some hundred stacks of the usual size, and its own may be larger
// still.
constexpr unsigned StackSize = 256 * 1024;

struct CThreadStart
{
    std::function<void()> body;
    bool withCom;
    HMODULE module;  // the thread's own reference on the module of this code
};

void Run(CThreadStart& start)
{
    const bool initialised = start.withCom && SUCCEEDED(CoInitialize(nullptr));
    Guard("Threading::BeginThread", [&] { start.body(); });
    start.body = nullptr;  // what it holds may need COM to go
    if (initialised) CoUninitialize();
}

unsigned __stdcall ThreadProcedure(void* parameter)
{
    std::unique_ptr<CThreadStart> start(static_cast<CThreadStart*>(parameter));
    const HMODULE module = start->module;
    Run(*start);
    start.reset();
    FreeLibraryAndExitThread(module, 0);  // returning here would run code that may be gone
}
}  // namespace

void Threading::BeginThread(CThreadHandle& thread, std::function<void()> body, bool withCom)
{
    auto start = std::make_unique<CThreadStart>(CThreadStart{std::move(body), withCom, nullptr});
    GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS,
                       reinterpret_cast<const wchar_t*>(&ThreadProcedure), &start->module);

    unsigned id = 0;
    const auto handle =
        reinterpret_cast<HANDLE>(_beginthreadex(nullptr, StackSize, ThreadProcedure, start.get(),
                                                CREATE_SUSPENDED | STACK_SIZE_PARAM_IS_A_RESERVATION, &id));
    thread.Attach(handle, id);
    if (!handle)
    {
        FreeLibrary(start->module);
        return;
    }
    start.release();
    ResumeThread(handle);  // only now, so that the thread finds its own handle in place
}
