#pragma once

#include <algorithm>
#include <chrono>
#include <cstddef>

// Octets that the program holds on the heap.
size_t GetUsedMemory();

// The shortest of several runs, in milliseconds. What prepares a run does not count.
template <class Run, class Prepare = void (*)()>
double MeasureTime(
    Run run, Prepare prepare = [] {})
{
    using std::chrono::steady_clock;
    std::chrono::duration<double, std::milli> shortest = std::chrono::hours(1);
    for (int i = 0; i < 20; i++)
    {
        prepare();
        const steady_clock::time_point start = steady_clock::now();
        run();
        shortest = std::min<std::chrono::duration<double, std::milli>>(shortest, steady_clock::now() - start);
    }
    return shortest.count();
}

void PrintFigure(const char* what, double value, const char* unit);

// One function for each room that has figures; Main.cpp calls them.
void MeasureBlocks();
void MeasureCommands();
void MeasureControl();
void MeasureDTM();
void MeasureFF();
void MeasureUI();
