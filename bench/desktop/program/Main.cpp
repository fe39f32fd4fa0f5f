/*
 * Runs the desktop on the project file of the first argument, with the other arguments as faults
 * that are switched before the loop begins. The exit code is 0 when the desktop has closed, 2 for
 * wrong arguments and 1 for a runtime error.
 */
#include <cstdio>
#include <span>
#include <stdexcept>

#include "bench/desktop/Desktop.h"
#include "bench/frame/Wait.h"

// Shows the bench's frame application: bench_desktop_program PROJECT-FILE [FAULT...].
int main(int argumentCount, char** arguments)
{
    if (argumentCount < 2) return 2;
    OleInitialize(nullptr);
    try
    {
        Bench::CDesktop desktop(arguments[1]);
        for (const char* const fault : std::span(arguments, argumentCount).subspan(2))
            desktop.SwitchFault(fault);
        // Steps that wait already are taken before the first WaitMessage, which would otherwise
        // sleep until some message came.
        for (desktop.TakeSteps(); desktop.IsOpen(); Bench::DispatchMessages(), desktop.TakeSteps())
            WaitMessage();
        return 0;
    }
    catch (const std::invalid_argument& error)
    {
        std::fprintf(stderr, "%s. ./run --help lists what can go wrong.\n", error.what());
        return 2;
    }
    catch (const std::runtime_error& error)
    {
        std::fprintf(stderr, "%s.\n", error.what());
        return 1;
    }
}
