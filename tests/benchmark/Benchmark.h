#pragma once

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <string>

// Octets that the program holds on the heap.
size_t GetUsedMemory();

class Stopwatch
{
public:
    double GetTime() const  // milliseconds since it was made
    {
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - m_start).count();
    }

private:
    const std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
};

// The shortest of several runs, in milliseconds. What prepares a run does not count.
template <class Run, class Prepare = void (*)()>
double MeasureTime(
    Run run, Prepare prepare = [] {})
{
    double shortest = 1e9;
    for (int i = 0; i < 20; i++)
    {
        prepare();
        const Stopwatch watch;
        run();
        shortest = std::min(shortest, watch.GetTime());
    }
    return shortest;
}

void PrintSubject(const std::string& subject);  // of the figures that follow
void PrintFigure(const std::string& what, double value, const std::string& unit,
                 const std::string& goal = "");

// One function for each room that has figures; Main.cpp calls them.
void MeasureBlocks();
void MeasureCommands();
void MeasureControl();
void MeasureDTM();
void MeasureFF();
void MeasureLeftovers();
void MeasurePlant();
void MeasureUI();
