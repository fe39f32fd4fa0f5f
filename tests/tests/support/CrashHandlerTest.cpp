/*
 * Checks that a crash in a test program is reported with its reason and source file, and ends in a
 * failing exit code. The disabled tests each go wrong in one way. The last test starts this same
 * program once for each of them and reads its output through a pipe.
 */
#include <windows.h>

#include <gmock/gmock.h>

#include <climits>
#include <cstdio>
#include <stdexcept>
#include <string>
#include <vector>

using testing::AllOf;
using testing::HasSubstr;

// These run in a second process, started by the tests below.

TEST(CrashHandler, DISABLED_Crash)
{
    // The pointer is volatile, so the compiler cannot foresee the bad address and drop the write.
    int* volatile nowhere = reinterpret_cast<int*>(16);
    *nowhere = 1;
}

TEST(CrashHandler, DISABLED_CallToNowhere)
{
    void (*volatile nowhere)() = nullptr;
    nowhere();
}

TEST(CrashHandler, DISABLED_SurvivedCrash)
{
    // The function catches the access violation itself and returns, so the test body goes on. The
    // run must fail all the same.
    IsBadReadPtr(reinterpret_cast<void*>(16), 1);
}

TEST(CrashHandler, DISABLED_UndefinedBehaviour)
{
    // Volatile keeps the sum from being computed at compile time. The expected c000001d is an
    // illegal instruction, as raised by a trap on overflow.
    volatile int number = INT_MAX;
    number = number + 1;
}

TEST(CrashHandler, DISABLED_Abort)
{
    std::terminate();
}

TEST(CrashHandler, DISABLED_CaughtThrow)
{
    // Handled as it should be, so the run passes, but with the setting on the throw is still
    // reported.
    EXPECT_THROW(throw std::runtime_error("caught"), std::runtime_error);
}

TEST(CrashHandler, NoCrashPassesForSuccess)
{
    struct Case
    {
        const wchar_t* test;
        const wchar_t* setting;
        bool passes;
        const char* reason;
    };
    const Case cases[] = {
        {L"Crash",              L"PRINT_THROWS=",  false, "crash c0000005"},
        {L"CallToNowhere",      L"PRINT_THROWS=",  false, "crash c0000005"},
        {L"SurvivedCrash",      L"PRINT_THROWS=",  false, "crash c0000005"},
        {L"UndefinedBehaviour", L"PRINT_THROWS=",  false, "crash c000001d"},
        {L"Abort",              L"PRINT_THROWS=",  false, "abort"         },
        {L"CaughtThrow",        L"PRINT_THROWS=1", true,  "throw 20474343"},
    };

    wchar_t program[MAX_PATH];
    GetModuleFileNameW(nullptr, program, MAX_PATH);
    std::vector<FILE*> outputs;  // all run at once: reading the debug information takes a while
    // No blank stands before the &&, as it would become part of the value. An empty setting
    // removes a variable inherited from this process.
    for (const Case& c : cases)
        outputs.push_back(_wpopen(
            (L"set " + std::wstring(c.setting) + L"&& \"" + program +
             L"\" --gtest_also_run_disabled_tests --gtest_filter=CrashHandler.DISABLED_" + c.test + L" 2>&1")
                .c_str(),
            L"r"));

    for (size_t i = 0; i < std::size(cases); ++i)
    {
        SCOPED_TRACE(cases[i].test);
        std::string output;
        char line[1024];
        while (fgets(line, sizeof(line), outputs[i])) output += line;
        // Closing waits for the process and gives its exit code, so the output is read to its end
        // first.
        EXPECT_EQ(_pclose(outputs[i]) == 0, cases[i].passes);
        EXPECT_THAT(output, AllOf(HasSubstr(cases[i].reason), HasSubstr("CrashHandlerTest.cpp:")));
    }
}
