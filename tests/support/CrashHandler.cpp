#include "tests/support/CrashHandler.h"

#include <windows.h>
#include <dbghelp.h>
#include <tlhelp32.h>

#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <mutex>

namespace
{
constexpr DWORD CppThrow = 0x20474343;
constexpr UINT CrashExitCode = 3;

std::atomic<long> g_crashCount;
std::mutex g_printing;  // dbghelp serves one thread at a time
const bool g_printThrows = std::getenv("PRINT_THROWS") != nullptr;

void PrintFrame(HANDLE process, DWORD64 address)
{
    struct : SYMBOL_INFO
    {
        char rest[512];
    } symbol{};
    symbol.SizeOfStruct = sizeof(SYMBOL_INFO);
    symbol.MaxNameLen = sizeof(symbol.rest);
    if (!SymFromAddr(process, address, nullptr, &symbol)) return;

    IMAGEHLP_LINE64 line{};
    line.SizeOfStruct = sizeof(line);
    DWORD offset = 0;
    if (SymGetLineFromAddr64(process, address, &offset, &line))
        fprintf(stderr, "  %s %s:%lu\n", symbol.Name, line.FileName, line.LineNumber);
    else
        fprintf(stderr, "  %s\n", symbol.Name);
}

void PrintStack(const char* reason, DWORD code, CONTEXT context, DWORD thread = GetCurrentThreadId())
{
    static thread_local bool printing = false;
    if (printing) return;  // a crash while a stack is printed
    printing = true;
    const std::lock_guard lock(g_printing);

    const HANDLE process = GetCurrentProcess();
    SymSetOptions(SYMOPT_LOAD_LINES | SYMOPT_UNDNAME | SYMOPT_DEFERRED_LOADS);
    static const bool loaded = SymInitialize(process, nullptr, TRUE);
    if (loaded) SymRefreshModuleList(process);

    fflush(stdout);
    fprintf(stderr, "%s %lx on thread %lu\n", reason, code, thread);
#ifdef _WIN64
    constexpr DWORD Machine = IMAGE_FILE_MACHINE_AMD64;
    auto &instruction = context.Rip, &base = context.Rbp, &stack = context.Rsp;
#else
    constexpr DWORD Machine = IMAGE_FILE_MACHINE_I386;
    auto &instruction = context.Eip, &base = context.Ebp, &stack = context.Esp;
#endif
    if (!SymGetModuleBase64(process, instruction))  // a call to nowhere: go on with its caller
    {
        instruction = *reinterpret_cast<DWORD_PTR*>(stack);
        stack += sizeof(DWORD_PTR);
    }
    STACKFRAME64 frame{};
    frame.AddrPC = {instruction, 0, AddrModeFlat};
    frame.AddrFrame = {base, 0, AddrModeFlat};
    frame.AddrStack = {stack, 0, AddrModeFlat};
    for (int depth = 0; depth < 64; ++depth)
    {
        if (!StackWalk64(Machine, process, GetCurrentThread(), &frame, &context, nullptr,
                         SymFunctionTableAccess64, SymGetModuleBase64, nullptr) ||
            !frame.AddrPC.Offset)
            break;
        PrintFrame(process,
                   frame.AddrPC.Offset - (depth ? 1 : 0));  // a caller's address is the one after the call
    }
    fflush(stderr);
    printing = false;
}

LONG CALLBACK OnException(EXCEPTION_POINTERS* info)
{
    const DWORD code = info->ExceptionRecord->ExceptionCode;
    switch (code)
    {
    case EXCEPTION_ACCESS_VIOLATION:
    case EXCEPTION_ILLEGAL_INSTRUCTION:  // undefined behaviour ends in one
    case EXCEPTION_INT_DIVIDE_BY_ZERO:
        ++g_crashCount;
        PrintStack("crash", code, *info->ContextRecord);
        break;
    case EXCEPTION_STACK_OVERFLOW:  // leaves no room to walk the stack
    {
        char text[64];
        const int length = wsprintfA(text, "stack overflow at %p\n", info->ExceptionRecord->ExceptionAddress);
        DWORD written = 0;
        WriteFile(GetStdHandle(STD_ERROR_HANDLE), text, length, &written, nullptr);
        TerminateProcess(GetCurrentProcess(), CrashExitCode);
        break;
    }
    case CppThrow:
        if (g_printThrows) PrintStack("throw", code, *info->ContextRecord);
        break;
    }
    return EXCEPTION_CONTINUE_SEARCH;
}

LONG WINAPI OnUnhandledException(EXCEPTION_POINTERS* info)
{
    fprintf(stderr, "the process ends of exception %lx\n", info->ExceptionRecord->ExceptionCode);
    fflush(stderr);
    TerminateProcess(GetCurrentProcess(), CrashExitCode);
    return EXCEPTION_EXECUTE_HANDLER;
}

void OnAbort(int)
{
    CONTEXT context{};
    RtlCaptureContext(&context);
    PrintStack("abort", 0, context);
    TerminateProcess(GetCurrentProcess(), CrashExitCode);
}
}  // namespace

void InstallCrashHandler()
{
    AddVectoredExceptionHandler(1, OnException);
    SetUnhandledExceptionFilter(OnUnhandledException);
    std::signal(SIGABRT, OnAbort);
}

// Each thread stands still only while its registers are read: it may own what the printing needs.
void PrintAllStacks()
{
    const HANDLE threads = CreateToolhelp32Snapshot(TH32CS_SNAPTHREAD, 0);
    THREADENTRY32 entry{};
    entry.dwSize = sizeof entry;
    for (BOOL isFound = Thread32First(threads, &entry); isFound; isFound = Thread32Next(threads, &entry))
    {
        const DWORD id = entry.th32ThreadID;
        if (entry.th32OwnerProcessID != GetCurrentProcessId() || id == GetCurrentThreadId()) continue;

        const HANDLE thread = OpenThread(THREAD_SUSPEND_RESUME | THREAD_GET_CONTEXT, FALSE, id);
        CONTEXT context{};
        context.ContextFlags = CONTEXT_FULL;
        SuspendThread(thread);
        const BOOL isKnown = GetThreadContext(thread, &context);
        ResumeThread(thread);
        CloseHandle(thread);
        if (isKnown) PrintStack("stack", 0, context, id);
    }
    CloseHandle(threads);
}

long GetCrashCount()
{
    return g_crashCount;
}
